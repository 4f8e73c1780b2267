/*
 * Finds a large picture for a fill while the dialog is being built, then paints it in a fixed
 * square with a caption above. The fill's own file is tried first, and a render of its source
 * composition is the fallback. The caption and the image are kept as members, so painting doesn't
 * need the fill any more. runModally() puts the dialog in a window and returns when the modal loop
 * ends.
 */
#include <korvane3/editor/widgets/PatternPreviewComp.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/preview/ThumbnailRenderer.h>
#include <motionstage/effects/textures/FillPicture.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/packages/Fill.h>
#include <motionstage/packages/PackagePictures.h>
#include <platform/media/InTime.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

PatternPreviewComp::PatternPreviewComp (const Fill& fill)
    : DialogContent ("Pattern Preview"),
    caption ((fill.isPattern() ? "Choose Pattern   " : "Texture Name: ") + fill.getFile().getFileNameWithoutExtension())
{
    constexpr int longestMs = 3000;
    // Lives until the end of the constructor, so it spans the reading of the file as well as the
    // render.
    const media::Patience patience (media::Patience::ofWindow (longestMs));

    // A package goes through the importer, other files are read as pixels. If reading fails, the
    // image stays invalid, which leads to the fallback below.
    if (Canvas pixels; fill.isFromPackage())
        previewImage = TextureImporter (fill.getFile()).GetPreviewImageForTzX();
    else if (FillPicture::readFile (fill.getFile(), pixels))
        previewImage = PackagePictures::imageOf (pixels);

    // A fill may have no texture, and a texture no source composition, so both are tested before
    // rendering. The size asked for equals the 500 pixel square in paint().
    if (! previewImage.isValid() && fill.texture != nullptr && fill.texture->GetSourceComposition() != nullptr)
    {
        ThumbnailRenderer renderer;
        renderer.thumbnailWidth = renderer.thumbnailHeight = 500;
        renderer.backgroundColour = juce::Colours::black;
        renderer.LoadComposition (fill.texture->GetSourceComposition());
        previewImage = renderer.Render();
    }

    addButton ("Apply", 1, juce::KeyPress (juce::KeyPress::returnKey));
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
}

// Nothing can be changed in it, so both buttons leave the fill as it is.
void PatternPreviewComp::runModally (const Fill& fill)
{
    FakeWindow window ("Korvane 3", true);
    // The constructor runs here, so the picture has been looked for before the modal loop starts.
    window.setContentComponent (std::make_unique<PatternPreviewComp> (fill));
    window.setBounds (Utilities::getXY (594, 678));

    // Held for the length of the modal loop and released on return, before the window is
    // destroyed.
    const MenuBarLock lock;
    window.runModalLoop();
}

void PatternPreviewComp::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    auto& skin = SkinSelector::getSkinInstance();
    const juce::Rectangle place ((getWidth() - 500) / 2, 52, 500, 500);

    g.setColour (skin.getBrowserBackgroundColour());
    g.fillRect (place);
    g.setColour (skin.getLabelTextColour());
    g.setFont (skin.getFont (12));
    g.drawText (caption, place.withY (14).withHeight (18), juce::Justification::centredLeft);

    if (! previewImage.isValid())
        return g.drawText ("Nothing is chosen yet. \"Browse Library...\" offers what there is.", place, juce::Justification::centred);

    // drawImage() takes its opacity from the current colour, so whatever alpha the label colour
    // has must not carry over to the picture.
    g.setOpacity (1);
    // Large pictures shrink to fit and small ones keep their size: 1000 x 500 becomes 500 x 250,
    // while 200 x 100 stays and is centred.
    g.drawImage (previewImage, place.toFloat(), juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
}
