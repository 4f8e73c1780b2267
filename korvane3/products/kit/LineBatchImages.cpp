#include <korvane3/products/kit/LineBatchImages.h>
#include <korvane3/data/KvBatchItemDS.h>
#include <korvane3/data/KvVideoProductData.h>
#include <korvane3/data/VolumeQueries.h>
#include <kit/ProgramFolders.h>
#include <widgetry/skin/SkinImage.h>

juce::File getThumbnailPack (const KvVideoProductData& item)
{
    const auto line = ProductNames::getProductSpecificFolderNameOnProduct (ProductNames::getProductNameOnProductType (item.productType));
    const auto number = item.volumeNumber != 0 ? item.volumeNumber : KorvaneDB::getVolNumberOnVolume (item.volumeName);    // batch lists don't keep it
    return juce::File (Utilities::getProductSpecificFolder()).getChildFile (line).getChildFile (juce::String (number) + ".tpk");
}

static juce::Image readThumbnail (const juce::File& pack, int contentIndex)
{
    juce::FileInputStream in (pack);

    if (contentIndex < 1 || in.failedToOpen() || ! in.setPosition (8 * (juce::int64) contentIndex - 4))
        return {};

    const auto place = in.readInt64();
    const auto size = place > 0 && in.setPosition (place) ? in.readInt() : 0;
    juce::MemoryBlock picture;
    return size > 0 && size <= in.getNumBytesRemaining() && in.readIntoMemoryBlock (picture, size) > 0
            ? juce::ImageFileFormat::loadFrom (picture.getData(), picture.getSize()) : juce::Image();
}

void LineBatchImages::loadImages (KvBatchItemDS& item)
{
    const auto* data = dynamic_cast<const KvVideoProductData*> (item.productData.get());

    if (image.isValid() || data == nullptr)
        return;

    auto thumbnail = readThumbnail (getThumbnailPack (*data), data->contentIndex);

    if (thumbnail.isNull())
        thumbnail = "dummy_thumbnail.png"_skin;

    const auto size = fit (thumbnail.getWidth(), thumbnail.getHeight());
    image = convert24To32 (thumbnail).rescaled (size.x, size.y, juce::Graphics::mediumResamplingQuality);
}

juce::Point<int> LineBatchImages::fit (int width, int height) const
{
    constexpr int widest = 118, highest = 88;

    if (width > height)
        return width > widest ? juce::Point<int> (widest, height * widest / width) : juce::Point<int> (width, height);

    return height > highest ? juce::Point<int> (width * highest / height, highest) : juce::Point<int> (width, height);
}
