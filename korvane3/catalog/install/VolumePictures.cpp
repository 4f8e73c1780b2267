#include <korvane3/catalog/install/VolumePictures.h>
#include <kit/ProgramFolders.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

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
    static constexpr std::pair<ProductTypes, SkinImage> ofLines[]
    {
        { kTzFonts, "Fonts_Livetype01.png"_skin }, { kCutoutia, "CTA_Projects.png"_skin }, { kAnimbench, "ABK2_vertical.png"_skin },
        { kGrainbench, "GB_Image_Vertical.png"_skin }, { kTunecrate, "TC_vertical.png"_skin }, { kSlidewisps, "TC_vertical.png"_skin },
        { kTextures, "V1 Texture_ver.jpg"_skin }, { kQuilloraCollections, "V1 Texture_ver.jpg"_skin }
    };

    const auto folder = ProductNames::getProductSpecificFolderNameOnProduct (detail.productName);
    auto& skin = SkinSelector::getSkinInstance();
    const auto own = findPicture ({ SkinSelector::getSkinsFolder().getChildFile (skin.getSkinType() + "/Resource/" + folder), File (detail.catalogFileFolder) },
                                  { detail.volumeName + "_ver", detail.previewDiscId + "_ver", detail.productName + "_ver" });

    for (const auto& [line, banner] : ofLines)
        if (! own.isValid() && line == ProductNames::getProductTypeOnProductName (detail.productName))
            return banner.in (folder.toRawUTF8());

    return own;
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
