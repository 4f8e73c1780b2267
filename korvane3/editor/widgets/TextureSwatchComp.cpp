/*
 * Draws one numbered swatch and handles its mouse and drag events, then provides the operations
 * that copy, fill and synchronise swatches in an effect. The button doesn't change the effect
 * itself: it reports drops and menu requests through callbacks that its owner sets. Which
 * callbacks are set also decides what it accepts, since a neighbour needs onDrop and a library
 * package needs onTextureDrop.
 */
#include <korvane3/editor/widgets/TextureSwatchComp.h>
#include <korvane3/editor/library/LibraryBrowser.h>
#include <korvane3/presets/LibraryFills.h>
#include <widgetry/skin/SkinSelector.h>

static const juce::Colour chosenColour (54, 153, 254), frameColour (62, 68, 82), faceColour (33, 33, 33);

void TextureSwatchComp::show (ImageFillEffect* fill)
{
    // The picture is renewed just when the file differs from the one shown last. The remembered
    // file starts without a value, so the first call always differs, even for an empty swatch.
    if (const auto file = fill != nullptr ? Fill::of (fill)->getFile() : juce::File(); std::exchange (shownFile, file) != file)
        fill != nullptr ? picture.show (*Fill::of (fill)) : picture.show (juce::Image());
}

//---- Look

void TextureSwatchComp::paintButton (juce::Graphics& g, bool, bool)
{
    g.fillAll (faceColour);
    g.drawImage (picture.getImage(), getLocalBounds().reduced (3).toFloat(), juce::RectanglePlacement::fillDestination);
}

// The frame and number are painted here so that they lie on top of the picture. The index counts
// from 0 and the label from 1.
void TextureSwatchComp::paintOverChildren (juce::Graphics& g)
{
    const auto tag = getLocalBounds().removeFromBottom (14).removeFromLeft (14);
    const bool isLit = getToggleState() || isDragOver;
    g.setColour (isLit ? chosenColour : frameColour);
    g.drawRect (getLocalBounds(), 2);
    g.fillRect (tag);
    g.setColour (isLit ? juce::Colours::black : juce::Colours::white);
    g.setFont (SkinSelector::getSkinInstance().getFont (11));
    g.drawText (juce::String (index + 1), tag, juce::Justification::centred);
}

//---- Mouse

void TextureSwatchComp::mouseDown (const juce::MouseEvent& e)
{
    // Button doesn't get this press, so asking for the menu doesn't begin a click.
    if (e.mods.isPopupMenu() && onPopupMenu != nullptr)
        onPopupMenu();
    else
        Button::mouseDown (e);
}

void TextureSwatchComp::mouseDrag (const juce::MouseEvent& e)
{
    Button::mouseDrag (e);

    // A drag begins after real movement, and just where the owner has set onDrop; a swatch without
    // it can still be clicked.
    if (auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this); onDrop != nullptr && container != nullptr
         && e.mouseWasDraggedSinceMouseDown())
        container->startDragging ("Texture flip flop swatch dragged", this);
}

// A swatch is accepted from the same parent and not from itself, as indices mean something among
// siblings alone. Anything else has to carry a library package. The callback needed is tested
// here, which is why itemDropped() can call it without asking again.
bool TextureSwatchComp::isInterestedInDragSource (const SourceDetails& drag)
{
    const auto* source = dynamic_cast<TextureSwatchComp*> (drag.sourceComponent.get());
    return source != nullptr ? onDrop != nullptr && source != this && source->getParentComponent() == getParentComponent()
                             : onTextureDrop != nullptr && K4SettingsBrowserController::getDragged (drag) != juce::File();
}

void TextureSwatchComp::itemDragEnter (const SourceDetails&)
{
    isDragOver = true;
    repaint();
}

void TextureSwatchComp::itemDragExit (const SourceDetails&)
{
    isDragOver = false;
    repaint();
}

void TextureSwatchComp::itemDropped (const SourceDetails& drag)
{
    // A drop isn't followed by an exit event, so the highlight is taken off here.
    itemDragExit (drag);

    // Shift is read at the moment of the drop, so it can be pressed or let go during the drag.
    if (const auto* source = dynamic_cast<TextureSwatchComp*> (drag.sourceComponent.get()))
        onDrop (source->index, juce::ModifierKeys::currentModifiers.isShiftDown());
    else if (const auto package = K4SettingsBrowserController::getDragged (drag); package != juce::File())
        onTextureDrop (package);
}

//---- The textures themselves

std::unique_ptr<ImageFillEffect> TextureSwatches::copyOf (const TextureFlipFlopEffect& effect, int swatch)
{
    const auto* fill = effect.GetTextureFillEffectAtSwatch (swatch);
    // CreateCopy() returns a more general owner. Its pointer is released and wrapped again at
    // once, so the caller becomes the sole owner of the copy.
    return std::unique_ptr<ImageFillEffect> (fill != nullptr ? static_cast<ImageFillEffect*> (fill->CreateCopy().release()) : nullptr);
}

void TextureSwatches::assign (TextureFlipFlopEffect& effect, int swatch, const juce::File& package)
{
    // An empty swatch needs a fill before a package can be chosen for it. The new one is handed
    // over to the effect, which is why it is fetched from there again below.
    if (effect.GetTextureFillEffectAtSwatch (swatch) == nullptr)
    {
        auto made = std::make_unique<ImageFillEffect>();
        made->ShowTextureControls();
        effect.SetTextureFillEffectAtSwatch (std::move (made), swatch);
    }

    LibraryFills::choose (*Fill::of (effect.GetTextureFillEffectAtSwatch (swatch)), package);
}

void TextureSwatches::UpdateTexFlipFlopEffect (TextureFlipFlopEffect& effect, const TextureFlipFlopEffect& source, int swatch)
{
    // A negative swatch runs through the whole set, while 4 runs from 4 to below 5, a single pass.
    for (int i = std::max (0, swatch); i < (swatch < 0 ? FlipFlopEffect::numberOfSwatches : swatch + 1); ++i)
    {
        auto* fill = effect.GetTextureFillEffectAtSwatch (i);

        if (const auto* other = source.GetTextureFillEffectAtSwatch (i); fill != nullptr && other != nullptr)
            fill->UpdateEffectAttributes (*other);
        else
            effect.SetTextureFillEffectAtSwatch (copyOf (source, i), i);
    }
}
