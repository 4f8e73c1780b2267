/*
 * Shows the swatches of a texture flip-flop as buttons and turns clicks, drops and menu choices
 * into changes of the effect. The selected swatch is state of this widget, with -1 for none, and
 * the pages for assigning and customising open for it. The copied swatch is likewise just an
 * index, so pasting takes what that swatch holds at that moment. Fills are replaced inside
 * change(), and loadDataFromEngine() brings the buttons in line with the effect and the selection.
 */
#include <korvane3/editor/widgets/TextureFlipFlop.h>

static const KvAttributeComponent::Registration<KvTextureFlipFlopAttributeComponent> known { EffectWidget<TextureFlipFlopEffect>::suits };

KvTextureFlipFlopAttributeComponent::KvTextureFlipFlopAttributeComponent (Attribute& a) : FlipFlopWidget (a)
{
    showLibraryLine ("Browse Library", "Save as Preset to Texture flip flop Library");

    for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
    {
        auto& button = *buttons.add (new TextureSwatchComp (i));
        button.onClick = [this, i] { UpdateButtonClickedStatus (i, false); };
        button.onDrop = [this, i] (int from, bool copies) { move (from, i, copies); };

        button.onPopupMenu = [this, i]
        {
            // Selecting comes before the menu, since its page entries work on the selected swatch.
            // Keeping it on stops a second right-click from deselecting it.
            UpdateButtonClickedStatus (i, true);
            showMenu (i);
        };

        addSwatch (button);
    }

    assignButton.onClick = [this] { openSwatchPage (SettingsMessage::assignTextures); };
    customiseButton.onClick = [this] { openSwatchPage (SettingsMessage::customiseTexture); };
    addAndMakeVisible (assignButton);
    addAndMakeVisible (customiseButton);
    KvTextureFlipFlopAttributeComponent::loadDataFromEngine();
}

void KvTextureFlipFlopAttributeComponent::loadDataFromEngine()
{
    FlipFlopWidget::loadDataFromEngine();

    for (auto* button : buttons)
    {
        button->show (textures.GetTextureFillEffectAtSwatch (button->index));
        button->setToggleState (button->index == selectedSwatch, juce::dontSendNotification);
    }

    // Without a selection the first swatch decides, because that is the one openSwatchPage() would
    // choose.
    customiseButton.setEnabled (textures.GetTextureFillEffectAtSwatch (std::max (0, selectedSwatch)) != nullptr);
}

void KvTextureFlipFlopAttributeComponent::UpdateButtonClickedStatus (int swatch, bool keepOn)
{
    // Clicking swatch 4 twice selects it and then gives -1; with keepOn it stays 4.
    selectedSwatch = swatch == selectedSwatch && ! keepOn ? -1 : swatch;
    loadDataFromEngine();
}

// Without a choice they begin with the first one.
void KvTextureFlipFlopAttributeComponent::openSwatchPage (VIDEOSETTINGS_MSG page)
{
    // Afterwards the selection is at least 0, so the page gets a real index.
    UpdateButtonClickedStatus (std::max (0, selectedSwatch), true);
    openPage (page, selectedSwatch);
}

// Puts a copy of one swatch's fill into another, and unless it copies, the target's former fill
// goes back to the source. An empty source empties the target.
void KvTextureFlipFlopAttributeComponent::move (int from, int to, bool copies)
{
    UpdateButtonClickedStatus (to, true);

    change ([&]
    {
        // Taken before the next line overwrites the target, or a swap would lose its fill.
        auto replaced = TextureSwatches::copyOf (textures, to);
        textures.SetTextureFillEffectAtSwatch (TextureSwatches::copyOf (textures, from), to);

        if (! copies)
            textures.SetTextureFillEffectAtSwatch (std::move (replaced), from);
    });
}

// The menu is asynchronous: its entries are enabled by the state at opening, while their actions
// run later and so capture the swatch by value.
void KvTextureFlipFlopAttributeComponent::showMenu (int swatch)
{
    const bool isFilled = textures.GetTextureFillEffectAtSwatch (swatch) != nullptr;
    juce::PopupMenu menu;
    addItem (menu, "Copy", true, [this, swatch] { copiedSwatch = swatch; });
    addItem (menu, "Paste", copiedSwatch >= 0, [this, swatch] { if (copiedSwatch != swatch) move (copiedSwatch, swatch, true); });
    menu.addSeparator();
    addItem (menu, "Assign texture..", true, [this] { openSwatchPage (SettingsMessage::assignTextures); });
    addItem (menu, "Customize texture", isFilled, [this] { openSwatchPage (SettingsMessage::customiseTexture); });

    addItem (menu, "Clear texture..", isFilled, [this, swatch]
    {
        if (copiedSwatch == swatch)
            copiedSwatch = -1;

        change ([&] { textures.SetTextureFillEffectAtSwatch (nullptr, swatch); });
    });

    menu.showMenuAsync (juce::PopupMenu::Options().withMousePosition());
}

//---- Layout

int KvTextureFlipFlopAttributeComponent::getSwatchHeight() const
{
    // Before the first layout the width is 0, which would give a negative height. The usual width
    // stands in for it: (300 - 30) / 3 = 90.
    constexpr int usualWidth = 300;
    return ((getWidth() > 0 ? getWidth() : usualWidth) - 30) / 3;
}

void KvTextureFlipFlopAttributeComponent::paint (juce::Graphics& g)
{
    FlipFlopWidget::paint (g);
    g.setColour (juce::Colour (53, 57, 66));
    g.fillRect (0, assignButton.getY() - 2, getWidth(), 1);
}

void KvTextureFlipFlopAttributeComponent::resized()
{
    FlipFlopWidget::resized();
    // At a width of 260 both buttons are 115 wide with a gap of 10 between them; from 290 on they
    // stay at 130.
    const int width = std::min (getWidth() / 2 - 15, 130);
    assignButton.setBounds (10, getMiddleY(), width, 17);
    customiseButton.setBounds (getWidth() - width - 10, getMiddleY(), width, 17);
}
