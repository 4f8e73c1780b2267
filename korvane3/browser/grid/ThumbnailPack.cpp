#include <korvane3/browser/grid/ThumbnailPack.h>
#include <platform/media/Still.h>
#include <toolkit/WorkPool.h>

juce::Image decodeThumbnail (const void* data, size_t size)
{
    auto image = media::decodeJpeg (data, size);
    return image.isValid() ? image : juce::ImageFileFormat::loadFrom (data, size);
}

namespace
{
    class Reader
    {
    public:
        explicit Reader (const juce::File& file) : in (file), size (in.openedOk() ? in.getTotalLength() : 0) {}

        juce::Image read (int entry)
        {
            constexpr juce::int64 tableStart = 4, offsetSize = 8, lengthSize = 4;

            if (entry < 0 || ! in.openedOk() || ! in.setPosition (tableStart + offsetSize * entry))
                return {};

            const auto offset = in.readInt64();

            if (offset <= 0 || offset > size - lengthSize || ! in.setPosition (offset))
                return {};

            const auto length = in.readInt();

            if (length <= 0 || length > size - offset - lengthSize)
                return {};

            data.ensureSize ((size_t) length);
            return in.read (data.getData(), length) == length ? decodeThumbnail (data.getData(), (size_t) length) : juce::Image();
        }

    private:
        juce::FileInputStream in;
        const juce::int64 size;
        juce::MemoryBlock data;
    };
}

juce::Image ThumbnailPack::getImage (int entry) const    { return Reader (file).read (entry); }

std::vector<juce::Image> ThumbnailPack::getImages (const std::vector<int>& entries) const
{
    constexpr size_t inPiece = 4;
    std::vector<juce::Image> images (entries.size());

    WorkPool::run ((int) ((entries.size() + inPiece - 1) / inPiece), [&] (int piece)
    {
        Reader reader (file);

        for (auto i = (size_t) piece * inPiece; i < std::min (entries.size(), ((size_t) piece + 1) * inPiece); ++i)
            images[i] = reader.read (entries[i]);
    });

    return images;
}
