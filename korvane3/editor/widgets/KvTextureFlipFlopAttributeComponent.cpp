/*
 * Shows the textures of a flip-flop as buttons that can be dragged onto each other or filled from
 * a menu. A swatch knows just its index and its picture; drops and clicks go to the editor, which
 * alters the effect inside change. Textures pass between swatches as copies that the effect takes
 * over, so no two swatches share one. The pictures follow when loadDataFromEngine hands each
 * swatch its fill again.
 */
#include <korvane3/editor/widgets/KvTextureFlipFlopAttributeComponent.h>
#include <korvane3/presets/LibraryFills.h>

static const KvAttributeComponent::Registration<KvTextureFlipFlopAttributeComponent> known { EffectWidget<TextureFlipFlopEffect>::suits };

//---- A swatch

void TextureSwatchComp::show (ImageFillEffect* fill)
{
    // The picture is made anew when the file differs from the last one. For null the file is empty
    // and doesn't exist, so the fill isn't asked for its picture.
    if (const auto file = fill != nullptr ? Fill::of (fill)->getFile() : juce::File(); std::exchange (shownFile, file) != file)
    {
        picture = file.existsAsFile() ? LibraryFills::thumbnailOf (*Fill::of (fill)) : juce::Image();
        repaint();
    }
}

void TextureSwatchComp::paintButton (juce::Graphics& g, bool isOver, bool)
{
    g.drawImage (picture, getLocalBounds().toFloat(), juce::RectanglePlacement::fillDestination);
    g.setColour (isOver ? juce::Colour (54, 153, 254) : juce::Colour (62, 68, 82));
    g.drawRect (getLocalBounds(), 2);
}

void TextureSwatchComp::mouseDrag (const juce::MouseEvent& e)
{
    // The button has to see the drag too, to keep its own pressed state right.
    Button::mouseDrag (e);

    if (auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this); container != nullptr && e.mouseWasDraggedSinceMouseDown())
        container->startDragging ("Texture flip flop swatch dragged", this);
}

bool TextureSwatchComp::isInterestedInDragSource (const SourceDetails& drag)
{
    const auto* source = dynamic_cast<TextureSwatchComp*> (drag.sourceComponent.get());
    // Only the index is passed on at a drop, and it means something just among swatches of the
    // same editor.
    return source != nullptr && source != this && source->getParentComponent() == getParentComponent();
}

void TextureSwatchComp::itemDropped (const SourceDetails& drag)
{
    // Shift counts at the moment of the drop, not when the drag began.
    if (const auto* source = dynamic_cast<TextureSwatchComp*> (drag.sourceComponent.get()))
        onDrop (source->index, juce::ModifierKeys::currentModifiers.isShiftDown());
}

//---- All nine

KvTextureFlipFlopAttributeComponent::KvTextureFlipFlopAttributeComponent (Attribute& a) : FlipFlopWidget (a, 60)
{
    for (int i = 0; i < FlipFlopEffect::numberOfSwatches; ++i)
    {
        auto& button = *buttons.add (new TextureSwatchComp (i));
        button.onClick = [this, i] { showMenu (i); };
        button.onDrop = [this, i] (int from, bool copies) { move (from, i, copies); };
        // Swatches are laid out in the order they are added, so this order must match their
        // indexes.
        addSwatch (button);
    }

    KvTextureFlipFlopAttributeComponent::loadDataFromEngine();
}

void KvTextureFlipFlopAttributeComponent::loadDataFromEngine()
{
    FlipFlopWidget::loadDataFromEngine();

    for (auto* button : buttons)
        button->show (textures.GetTextureFillEffectAtSwatch (button->index));
}

std::unique_ptr<ImageFillEffect> KvTextureFlipFlopAttributeComponent::copyOf (int swatch) const
{
    // An empty swatch gives null, which empties the swatch it is later set on.
    return std::unique_ptr<ImageFillEffect> (isEmpty (swatch) ? nullptr : static_cast<ImageFillEffect*> (textures.GetTextureFillEffectAtSwatch (swatch)->CreateCopy().release()));
}

void KvTextureFlipFlopAttributeComponent::move (int from, int to, bool copies)
{
    change ([&]
    {
        // Has to be taken before the next line overwrites it. Dropping 2 on 5 puts a copy of 2 in
        // 5 and the old 5 in 2; with copies set, 2 stays as it was.
        auto replaced = copyOf (to);
        textures.SetTextureFillEffectAtSwatch (copyOf (from), to);

        if (! copies)
            textures.SetTextureFillEffectAtSwatch (std::move (replaced), from);
    });
}

void KvTextureFlipFlopAttributeComponent::assign (int swatch, const juce::File& package)
{
    change ([&]
    {
        // Starts from a copy of the present fill, so that what choose doesn't touch is kept.
        auto fill = isEmpty (swatch) ? std::make_unique<ImageFillEffect>() : copyOf (swatch);
        fill->ShowTextureControls();
        LibraryFills::choose (*Fill::of (fill.get()), package);
        textures.SetTextureFillEffectAtSwatch (std::move (fill), swatch);
    });
}

void KvTextureFlipFlopAttributeComponent::showMenu (int swatch)
{
    juce::PopupMenu library, menu;

    for (const juce::File package : K4LibraryManager::textures().GetAllItems())
        addItem (library, package.getFileNameWithoutExtension(), true, [this, swatch, package] { assign (swatch, package); });

    addItem (menu, "Copy", true, [this, swatch] { copiedSwatch = swatch; });
    // What was copied is a swatch's number, not its texture: pasting takes whatever that swatch
    // holds by then.
    addItem (menu, "Paste", copiedSwatch >= 0, [this, swatch] { move (copiedSwatch, swatch, true); });
    menu.addSeparator();
    menu.addSubMenu ("Assign texture..", library, library.getNumItems() > 0);
    addItem (menu, "Clear texture..", ! isEmpty (swatch), [this, swatch] { change ([&] { textures.SetTextureFillEffectAtSwatch (nullptr, swatch); }); });
    menu.showMenuAsync (juce::PopupMenu::Options().withMousePosition());
}
