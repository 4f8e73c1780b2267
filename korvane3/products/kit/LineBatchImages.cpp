/*
 * Makes an item's thumbnail for the batch list once and keeps it. loadImages asks findImage for a
 * picture, takes a dummy if there is none, and draws it on black at the size that fit() returns;
 * subclasses can replace either step.
 */
#include <korvane3/products/kit/LineBatchImages.h>
#include <korvane3/browser/grid/ThumbnailPack.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/skin/SkinImage.h>

static constexpr int widest = 118, highest = 88;

juce::Image LineBatchImages::findImage (const KvProductData& data) const
{
    const auto* record = dynamic_cast<const KvVideoProductData*> (&data);

    if (record == nullptr)
        return {};

    const auto pack = record->getThumbnailPack();

    // contentIndex counts from 1 and the pack's images from 0, so the item with index 3 has image
    // 2.
    return pack.hasFileExtension ("jpg") ? media::loadThumbnail (pack)    // of this item alone
                                         : ThumbnailPack (pack).getImage (record->contentIndex - 1);
}

void LineBatchImages::loadImages (KvBatchItemDS& item)
{
    if (image.isValid() || item.productData == nullptr)
        return;

    auto thumbnail = findImage (*item.productData);

    // This has to come before the sizes are read: a null image is 0 wide and would be divided by
    // below.
    if (thumbnail.isNull())
        thumbnail = "dummy_thumbnail.png"_skin;

    const auto size = fit (thumbnail.getWidth(), thumbnail.getHeight());
    // It needn't be cleared, as the black fill covers it all. Transparent parts of a thumbnail
    // turn black, too.
    juce::Image fitted (juce::Image::ARGB, size.x, size.y, false);
    {
        juce::Graphics g (fitted);
        g.fillAll (juce::Colours::black);
        g.setImageResamplingQuality (juce::Graphics::mediumResamplingQuality);
        g.drawImageTransformed (thumbnail, juce::AffineTransform::scale ((float) size.x / (float) thumbnail.getWidth(),
                                                                         (float) size.y / (float) thumbnail.getHeight()));
    }
    image = fitted;
}

juce::Point<int> LineBatchImages::fit (int width, int height) const
{
    // Only the longer side is held to its limit, and the other follows: 236 by 100 becomes 118 by
    // 50. A square counts as tall, so 100 by 100 becomes 88 by 88. Smaller pictures aren't
    // enlarged.
    if (width > height)
        return width > widest ? juce::Point<int> (widest, height * widest / width) : juce::Point<int> (width, height);

    return height > highest ? juce::Point<int> (width * highest / height, highest) : juce::Point<int> (width, height);
}

juce::Point<int> BoundedBatchImages::fit (int width, int height) const
{
    const auto size = LineBatchImages::fit (width, height);
    // 120 by 110 first becomes 118 by 108, then 118 by 88: the height is cut down without the
    // width, which squeezes the picture.
    return width > widest ? size.withY (std::min (size.y, highest)) : size;
}
