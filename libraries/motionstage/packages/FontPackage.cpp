/*
 * Adds a font preset's or layout's pictures to a package and writes the preset's description into
 * the package's info. Each of the three pictures is optional, and two of them also get a thumbnail
 * made here. fill does both steps, while addPictures can be used alone. layOutSample is separate
 * from these: it prepares an editor with sample words and touches no package.
 */
#include <motionstage/packages/FontPackage.h>
#include <motionstage/text/editor/CgTextEditor.h>
#include <rasterdeck/CanvasFunctions.h>

static juce::Image thumbnailOf (const juce::Image& picture)
{
    juce::Image thumbnail (juce::Image::RGB, 160, 120, true, juce::SoftwareImageType());
    // Keeps the proportions and centres, enlarging small pictures too: 800 x 400 becomes 160 x 80
    // and stands 20 pixels below the top. What stays free is black.
    const auto place = juce::RectanglePlacement().appliedTo (picture.getBounds().toFloat(), thumbnail.getBounds().toFloat()).toNearestInt();
    // A very flat picture would round to nothing: 2000 x 4 gives a height of 0.32, so at least one
    // pixel is asked for.
    juce::Graphics (thumbnail).drawImageAt (CanvasFunctions::Rescale (picture, std::max (1, place.getWidth()),
                                                                      std::max (1, place.getHeight()), FILTER_LANCZOS3),
                                            place.getX(), place.getY());
    return thumbnail;
}

void FontPackage::addPictures (PackageWriter& package, bool isLayout) const
{
    constexpr float best = 1;

    if (standard.isValid())
    {
        package.addPicture ("Thumbnail.jpg", QFFContentType::thumbnail, thumbnailOf (standard), best);
        package.addPicture (isLayout ? "Preview.jpg" : "Standard.jpg", QFFContentType::preview, standard, best);
    }

    if (poster.isValid())
        package.addPicture ("Preset.jpg", QFFContentType::preview, poster, best);

    if (flat.isValid())
    {
        package.addPicture ("FlatPreview.jpg", QFFContentType::preview, flat, best);
        package.addPicture ("FlatThumbnail.jpg", QFFContentType::thumbnail, thumbnailOf (flat), best);
    }
}

void FontPackage::fill (PackageWriter& package, const juce::String& fileName, bool isLayout) const
{
    addPictures (package, isLayout);

    constexpr int typeLine = 24;
    // Taken before the attributes are cleared and written back below.
    const auto id = package.getUniqueId();
    auto& info = package.info;
    // Attributes that a caller set earlier are lost here; its own must be added after fill.
    info.removeAllAttributes();
    info.setAttribute ("productType", typeLine);
    info.setAttribute ("volumeName", volumeName);
    info.setAttribute ("volumeVersion", volumeVersion);
    info.setAttribute ("presetName", name);
    info.setAttribute ("designedBy", designedBy);
    info.setAttribute ("description", description);
    info.setAttribute ("keywords", keywords);
    info.setAttribute ("TypeFace", typeface);
    info.setAttribute ("UniqueID", id);
    info.setAttribute ("FileName", fileName);
}

void FontPackage::layOutSample (CgTextEditor& editor, const juce::String& words, int width, int height)
{
    // The order matters: words, canvas and indents must all stand before the text is fitted, as
    // they decide how large it can get.
    editor.setText (words);
    editor.SetCanvasSize (width, height, false);
    editor.ResetBoundingBoxToFitCanvas (false);
    editor.setIndents (0, 0, 0, false);    // with the same ones at the sides, the text would keep its own above
    editor.setIndents (40, 40, 10, false);
    editor.AutoFitText (juce::Justification::centred);
}
