#include <korvane3/products/type/LettrifyThumbnails.h>

static juce::File getPreview (const KvProductData& typeface)
{
    if (juce::File::isAbsolutePath (typeface.catalogFolder))    // while it is listed
        return juce::File (typeface.catalogFolder);

    juce::String folder;
    auto option = kPreviewsOnWeb;
    typeface.getPreviewsInstallPath (folder, option);
    return juce::File::isAbsolutePath (folder) ? juce::File (folder).getChildFile (typeface.getPreviewFileName()) : juce::File();
}

ThumbnailPlace LettrifyThumbnailCell::findThumbnail()
{
    const auto* record = getRecord();
    return record != nullptr ? ThumbnailPlace { getPreview (*record) } : ThumbnailPlace();
}

juce::Image LettrifyBatchImages::findImage (const KvProductData& typeface) const    { return juce::ImageFileFormat::loadFrom (getPreview (typeface)); }
