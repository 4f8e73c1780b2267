#include <korvane3/browser/grid/ThumbnailPack.h>
#include <platform/Still.h>
#include <toolkit/WorkPool.h>

juce::Image decodeThumbnail (const juce::MemoryBlock& data)
{
    auto image = media::decodeJpeg (data.getData(), data.getSize());
    return image.isValid() ? image : juce::ImageFileFormat::loadFrom (data.getData(), data.getSize());
}

static juce::Image read (juce::FileInputStream& in, int entry)
{
    constexpr juce::int64 tableStart = 4, offsetSize = 8, lengthSize = 4;

    if (entry < 0 || ! in.openedOk() || ! in.setPosition (tableStart + offsetSize * entry))
        return {};

    const auto offset = in.readInt64();

    if (offset <= 0 || offset > in.getTotalLength() - lengthSize || ! in.setPosition (offset))
        return {};

    const auto length = in.readInt();
    juce::MemoryBlock data;

    if (length <= 0 || length > in.getTotalLength() - in.getPosition() || in.readIntoMemoryBlock (data, length) != (size_t) length)
        return {};

    return decodeThumbnail (data);
}

juce::Image ThumbnailPack::getImage (int entry) const
{
    juce::FileInputStream in (file);
    return read (in, entry);
}

std::vector<juce::Image> ThumbnailPack::getImages (const std::vector<int>& entries) const
{
    constexpr size_t inPiece = 8;
    std::vector<juce::Image> images (entries.size());

    WorkPool::run ((int) ((entries.size() + inPiece - 1) / inPiece), [&] (int piece)
    {
        juce::FileInputStream in (file);

        for (auto i = (size_t) piece * inPiece; i < std::min (entries.size(), ((size_t) piece + 1) * inPiece); ++i)
            images[i] = read (in, entries[i]);
    });

    return images;
}
