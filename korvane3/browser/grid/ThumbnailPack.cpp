#include <korvane3/browser/grid/ThumbnailPack.h>
#include <platform/media/ForeignPicture.h>
#include <toolkit/RegularFile.h>
#include <toolkit/WorkPool.h>
#include <widgetry/grid/ThumbnailLoader.h>
#include <sys/stat.h>
#include <unistd.h>

juce::Image decodeThumbnail (const void* data, size_t size)
{
    return asThumbnail ([=] { return media::loadForeignPicture (data, size); });
}

ThumbnailPack::ThumbnailPack (const juce::File& file)
    : handle (openRegularFile (file.getFullPathName().toRawUTF8()))
{
    struct stat about {};

    if (handle >= 0 && ::fstat (handle, &about) == 0)
        size = about.st_size;
}

ThumbnailPack::~ThumbnailPack()
{
    if (handle >= 0)
        ::close (handle);
}

size_t ThumbnailPack::readAt (int64_t place, void* to, size_t bytes) const
{
    return (size_t) std::max<ssize_t> (0, ::pread (handle, to, bytes, place));
}

juce::Image ThumbnailPack::getImage (int entry) const
{
    using Length = int32_t;
    constexpr int64_t tableStart = 4, lengthSize = sizeof (Length);
    int64_t offset = 0;

    if (entry < 0 || size == 0 || readAt (tableStart + (int64_t) sizeof (offset) * entry, &offset, sizeof (offset)) < sizeof (offset)
         || offset <= 0 || offset > size - lengthSize)
        return {};

    char start[16 << 10];    // nearly every picture comes with its length
    const auto there = readAt (offset, start, sizeof (start));
    Length length = 0;
    std::memcpy (&length, start, std::min (there, sizeof (length)));

    if (there < sizeof (length) || length <= 0 || length > std::min<int64_t> (largestThumbnail, size - offset - lengthSize))
        return {};

    const auto bytes = (size_t) length;

    if (there >= sizeof (length) + bytes)
        return decodeThumbnail (start + sizeof (length), bytes);

    std::vector<char> whole (bytes);
    return readAt (offset + lengthSize, whole.data(), bytes) == bytes ? decodeThumbnail (whole.data(), bytes) : juce::Image();
}

std::vector<juce::Image> ThumbnailPack::getImages (const std::vector<int>& entries) const
{
    std::vector<juce::Image> images (entries.size());
    WorkPool::run ((int) entries.size(), [&] (int i) { images[(size_t) i] = getImage (entries[(size_t) i]); });
    return images;
}
