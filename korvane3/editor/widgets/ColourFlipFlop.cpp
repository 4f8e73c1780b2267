/*
 * Shows the swatches of a colour flip-flop as buttons, with a box for the way they are applied.
 * The effect holds the colours: loadDataFromEngine() copies them to the buttons, and a drop, a
 * picked colour, a menu item or the box writes to the effect inside change(), which then loads
 * again. A button's place in the array is the number of its swatch throughout.
 */
#include <korvane3/editor/widgets/ColourFlipFlop.h>

static const KvAttributeComponent::Registration<KvColorFlipFlopAttributeComponent> known { EffectWidget<ColourFlipFlopEffect>::suits };

KvColorFlipFlopAttributeComponent::KvColorFlipFlopAttributeComponent (Attribute& a) : FlipFlopWidget (a)
{
    showLibraryLine ("Browse Library", "Save as Preset to Color Flip Flop Library");

    for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
    {
        // The array owns the button. Its index has to stay equal to i, as the menu, the loading
        // and the painting find a swatch by it.
        auto& button = *buttons.add (new RGBColorPickerButton ({}, true));
        button.SetDraggable (true);
        button.addChangeListener (this);
        button.onPopupMenu = [this, i] { showMenu (i); };
        addSwatch (button);
    }

    // The ids are the values of the enum, counted up from simpleColorize. So the value for "Fill"
    // has to be the next one, and neither may be 0, which a ComboBox keeps for no selection.
    kindBox.addItemList ({ "Simple Colorize", "Fill" }, (int) EnumColorFlipFlopEffect::simpleColorize);
    kindBox.onChange = [this] { change ([this] { colours.setFlipFlopEffect ((EnumColorFlipFlopEffect) kindBox.getSelectedId()); }); };
    addLine (kindBox.getName(), kindBox);
    KvColorFlipFlopAttributeComponent::loadDataFromEngine();
}

void KvColorFlipFlopAttributeComponent::loadDataFromEngine()
{
    FlipFlopWidget::loadDataFromEngine();
    // With a notification onChange would start another change while this one is loading.
    kindBox.setSelectedId ((int) colours.getFlipFlopEffect(), juce::dontSendNotification);

    for (int i = 0; i < buttons.size(); ++i)
        buttons[i]->setCurrentColor (colours.getSwatchColor (i));
}

// A drop changes two of them.
void KvColorFlipFlopAttributeComponent::changeListenerCallback (juce::ChangeBroadcaster* source)
{
    // Other sources that the base class listens to are left to it.
    if (dynamic_cast<RGBColorPickerButton*> (source) == nullptr)
        return FlipFlopWidget::changeListenerCallback (source);

    // All buttons are written, not just the source. change() loads the buttons from the effect
    // afterwards, so a second colour moved by the drop would be set back if it were left out.
    change ([this]
    {
        for (int i = 0; i < buttons.size(); ++i)
            colours.setSwatchColor (i, buttons[i]->getColour());
    });
}

void KvColorFlipFlopAttributeComponent::showMenu (int swatch)
{
    // The menu is shown asynchronously and its items run after showMenu() has returned, so they
    // take set and shown by value. The inner lambda may capture by reference, since change() runs
    // it at once.
    const auto set = [this, swatch] (juce::Colour colour) { change ([&] { colours.setSwatchColor (swatch, colour); }); };
    const auto shown = buttons[swatch]->getColour();

    juce::PopupMenu menu;
    addItem (menu, "Copy", true, [this, shown] { copied = shown; });
    addItem (menu, "Paste", copied.has_value(), [this, set] { set (*copied); });
    menu.addSeparator();
    addItem (menu, "Set Color..", true, [this, swatch] { buttons[swatch]->clickedShow(); });
    // Alpha 0 is what counts as an empty swatch; paintOverChildren() writes "NONE" on it.
    addItem (menu, "Clear Swatch", true, [set, shown] { set (shown.withAlpha (0.0f)); });
    menu.showMenuAsync (juce::PopupMenu::Options().withMousePosition());
}

void KvColorFlipFlopAttributeComponent::paintOverChildren (juce::Graphics& g)
{
    g.setFont (SkinSelector::getSkinInstance().getFont (12));

    for (int i = 0; i < buttons.size(); ++i)
    {
        const auto colour = colours.getSwatchColor (i);
        // Dark and empty swatches get light text. Pure blue has a perceived brightness of about
        // 0.26, below 0.35, so its number is light grey.
        g.setColour (colour.isTransparent() || colour.getPerceivedBrightness() < 0.35f ? juce::Colours::lightgrey : juce::Colours::black);
        g.drawText (colour.isTransparent() ? juce::String ("NONE") : juce::String (i + 1), buttons[i]->getBounds().withTrimmedLeft (6),
                    juce::Justification::centredLeft);
    }
}
