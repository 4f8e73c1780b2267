/*
 * Shows one entry of a container as a stream that starts at 0, by adding the entry's begin to each
 * position in the file. If the start of the entry is enciphered, the constructor deciphers it once
 * and keeps it; `read` then lays it over the stored bytes. An entry held in memory is read as it
 * is.
 */
#include <qffcodec/Ciphers.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/FrameStream.h>

EntryStream::EntryStream (const QFFDescriptor& entry)
{
    if (entry.begin < 0 || entry.end < entry.begin)
        return;

    if (entry.filedata != nullptr)
    {
        length = entry.end - entry.begin;
        // The bytes aren't copied, so they must outlive this stream. `begin` stays 0 because the
        // pointer already leads to the entry.
        source = std::make_unique<juce::MemoryInputStream> (entry.filedata, (size_t) length, false);
        return;
    }

    auto file = std::make_unique<juce::FileInputStream> (juce::File::getCurrentWorkingDirectory().getChildFile (entry.fileName));

    if (file->failedToOpen() || entry.end > file->getTotalLength())
        return;

    source = std::move (file);
    begin = entry.begin;
    length = entry.end - entry.begin;

    if (! entry.isEncrypted || length <= cipheredBytes)
        return;

    std::vector<char> start (cipheredBytes);

    // The pictures of a frame stream are enciphered one by one, the stream itself isn't.
    if (read (start.data(), cipheredBytes) == cipheredBytes && ! FrameStream::recognises (start.data(), cipheredBytes))
    {
        // The cipher gets the length of the whole entry: told of 64 bytes, it would change
        // nothing.
        DecryptFrame (start.data(), (unsigned long long) length);
        clearStart = std::move (start);
    }

    position = 0;
}

bool EntryStream::setPosition (juce::int64 newPosition)
{
    // Seeking to 150 in an entry of 100 bytes stops at 100 and returns false.
    position = std::clamp<juce::int64> (newPosition, 0, length);
    return position == newPosition;
}

int EntryStream::read (void* dest, int maxBytes)
{
    const auto wanted = (int) std::min<juce::int64> (maxBytes, length - position);

    if (source == nullptr || wanted <= 0 || ! source->setPosition (begin + position))
        return 0;

    const auto count = std::max (0, source->read (dest, wanted));

    // Reading 100 bytes from position 60 replaces the first 4 with clear ones; the rest comes from
    // the file unchanged.
    if (position < (juce::int64) clearStart.size())
        std::copy_n (clearStart.begin() + position, std::min<juce::int64> (count, (juce::int64) clearStart.size() - position),
                     static_cast<char*> (dest));

    position += count;
    return count;
}
