#include <korvane3/browser/grid/ThumbnailPack.h>
#include <platform/media/Still.h>
#include <toolkit/WorkPool.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

juce::Image decodeThumbnail (const void* data, size_t size)
{
    auto image = media::decodeJpeg (data, size);
    return image.isValid() ? image : juce::ImageFileFormat::loadFrom (data, size);
}

namespace
{
    // Several threads read at once, each at its own place.
    class Pack
    {
    public:
        explicit Pack (const juce::File& file)
            : handle (::open (file.getFullPathName().toRawUTF8(), O_RDONLY | O_CLOEXEC | O_NONBLOCK))    // a pipe must not stop us
        {
            struct stat about {};

            if (handle >= 0 && ::fstat (handle, &about) == 0 && S_ISREG (about.st_mode))
                size = about.st_size;
        }

        ~Pack()
        {
            if (handle >= 0)
                ::close (handle);
        }

        JUCE_DECLARE_NON_COPYABLE (Pack)

        juce::Image read (int entry) const
        {
            using Length = int32_t;
            constexpr int64_t tableStart = 4, lengthSize = sizeof (Length);
            constexpr size_t usual = 16 << 10;    // nearly every picture comes with its length
            std::vector<char> data (usual);
            int64_t offset = 0;

            if (entry < 0 || size == 0 || readAt (tableStart + (int64_t) sizeof (offset) * entry, &offset, sizeof (offset)) < sizeof (offset)
                 || offset <= 0 || offset > size - lengthSize)
                return {};

            const auto there = readAt (offset, data.data(), usual);
            Length length = 0;
            std::memcpy (&length, data.data(), sizeof (length));

            if (there < sizeof (length) || length <= 0 || length > size - offset - lengthSize)
                return {};

            const auto whole = sizeof (length) + (size_t) length;
            data.resize (std::max (usual, whole));
            const bool isWhole = there >= whole || readAt (offset + (int64_t) there, data.data() + there, whole - there) == whole - there;
            return isWhole ? decodeThumbnail (data.data() + sizeof (length), (size_t) length) : juce::Image();
        }

    private:
        size_t readAt (int64_t place, void* to, size_t bytes) const
        {
            return (size_t) std::max<ssize_t> (0, ::pread (handle, to, bytes, place));
        }

        const int handle;
        int64_t size = 0;
    };
}

juce::Image ThumbnailPack::getImage (int entry) const    { return Pack (file).read (entry); }

std::vector<juce::Image> ThumbnailPack::getImages (const std::vector<int>& entries) const
{
    std::vector<juce::Image> images (entries.size());
    const Pack pack (file);
    WorkPool::run ((int) entries.size(), [&] (int i) { images[(size_t) i] = pack.read (entries[(size_t) i]); });
    return images;
}
