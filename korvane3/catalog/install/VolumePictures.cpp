/*
 * Finds the pictures that stand for a volume, its banner, thumbnail and poster, and draws the
 * banner. The getters pass folders and names in order of preference to findPicture(), and each has
 * its own way out: the line's banner, a dummy thumbnail, or a poster shared by a whole line, which
 * goes first.
 */
#include <korvane3/catalog/install/VolumePictures.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <widgetry/skin/FinePictures.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;

// Folders count before names and names before extensions, so a PNG in the first folder beats a JPG
// in the second. Empty names and files that don't load are passed over; if nothing is left, the
// image is invalid.
static juce::Image findPicture (std::initializer_list<File> folders, const juce::StringArray& names)
{
    for (const auto& folder : folders)
        for (const auto& name : names)
            for (auto* extension : { ".jpg", ".png" })
                if (const auto file = folder.getChildFile (File::createLegalFileName (name) + extension); name.isNotEmpty()
                     && file.existsAsFile())
                    if (const auto picture = loadSkinPicture (file); picture.isValid())
                        return picture;

    return {};
}

juce::Image getBanner (const ProductDetail& detail)
{
    const auto folder = ProductNames::getProductSpecificFolderNameOnProduct (detail.productName);
    auto& skin = SkinSelector::getSkinInstance();
    // The skin's folder goes before the volume's own, and in each the volume's name before the
    // disc id and the product.
    const auto own = findPicture ({ SkinSelector::getSkinsFolder().getChildFile (skin.getSkinType() + "/Resource/" + folder),
                                    File (detail.catalogFileFolder) },
                                  { detail.volumeName + "_ver", detail.previewDiscId + "_ver", detail.productName + "_ver" });

    const auto& ofLine = ProductLine::named (detail.productName).install.banner;
    return own.isValid() || ! ofLine ? own : ofLine->in (folder.toRawUTF8()).get();
}

void drawBanner (juce::Graphics& g, const juce::Image& banner, int pageHeight)
{
    // Shrinks but never enlarges. A page 324 high leaves 300 between the margins of 12, so a
    // banner of 200 by 600 is drawn 100 by 300.
    const juce::RectanglePlacement placement (juce::RectanglePlacement::xLeft | juce::RectanglePlacement::onlyReduceInSize);

    if (banner.isValid())
        g.drawImage (banner, juce::Rectangle<int> (18, 12, banner.getWidth(), pageHeight - 24).toFloat(), placement);
}

juce::Image getThumbnail (const ProductDetail& volume)
{
    const auto folder = File (volume.catalogFileFolder).getChildFile (volume.previewDiscId);
    const auto picture = findPicture ({ folder }, { volume.previewDiscId });
    // The picture is brought to 85 by 60 whatever its proportions.
    return picture.isValid() ? picture.rescaled (85, 60, juce::Graphics::highResamplingQuality) : juce::Image ("dummy_thumbnail.png"_skin);
}

juce::Image getPoster (const MyProductData& volume, const File& previewsOnDisc)
{
    const File ofLine (Utilities::getProductSpecificFolder() + "/"
                       + ProductNames::getProductSpecificFolderNameOnProduct (volume.productName));
    // "Series: Name" is looked up as "Name".
    const auto ownName = volume.volumeName.contains (":") ? volume.volumeName.fromFirstOccurrenceOf (":", false, false).trim()
                                                          : volume.volumeName;

    // Some lines have one picture for all volumes, or for all downloads.
    const auto ofAll = ofLine.findChildFiles (File::findFiles, false, "*_install_poster.jpg;" + volume.productName + " Downloads.jpg");

    // A shared picture wins even if the volume has a poster of its own.
    if (! ofAll.isEmpty())
        return loadSkinPicture (ofAll[0]);

    return findPicture ({ ofLine, previewsOnDisc, previewsOnDisc.getChildFile ("Posters"), previewsOnDisc.getParentDirectory(),
                          previewsOnDisc.getSiblingFile ("Korvane3") },
                        { ownName, volume.previewDiscId });
}
