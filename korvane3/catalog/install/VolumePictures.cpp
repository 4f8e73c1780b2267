#include <korvane3/catalog/install/VolumePictures.h>
#include <kit/ProgramFolders.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

static juce::Image findPicture (std::initializer_list<File> folders, const juce::StringArray& names)
{
    for (const auto& folder : folders)
        for (const auto& name : names)
            for (auto* extension : { ".jpg", ".png" })
                if (const auto file = folder.getChildFile (File::createLegalFileName (name) + extension); name.isNotEmpty() && file.existsAsFile())
                    if (const auto picture = juce::ImageFileFormat::loadFrom (file); picture.isValid())
                        return picture;

    return {};
}

juce::Image getBanner (const ProductDetail& detail)
{
    return findPicture ({ File (detail.catalogFileFolder) }, { detail.volumeName + "_ver", detail.previewDiscId + "_ver", detail.productName + "_ver" });
}

juce::Image getThumbnail (const ProductDetail& volume)
{
    const auto folder = File (volume.catalogFileFolder).getChildFile (volume.previewDiscId);
    const auto picture = findPicture ({ folder }, { volume.previewDiscId });
    return picture.isValid() ? picture.rescaled (85, 60, juce::Graphics::highResamplingQuality) : juce::Image ("dummy_thumbnail.png"_skin);
}

juce::Image getPoster (const MyProductData& volume, const File& previewsOnDisc)
{
    const File ofLine (Utilities::getProductSpecificFolder() + "/" + ProductNames::getProductSpecificFolderNameOnProduct (volume.productName));
    const auto ownName = volume.volumeName.contains (":") ? volume.volumeName.fromFirstOccurrenceOf (":", false, false).trim() : volume.volumeName;
    return findPicture ({ ofLine, previewsOnDisc, previewsOnDisc.getChildFile ("Posters"), previewsOnDisc.getParentDirectory(),
                          previewsOnDisc.getSiblingFile ("Korvane3") },
                        { ownName, volume.previewDiscId });
}
