// Reads all that can be read of a container made of any bytes: what the fuzz target and the test of its corpus do.
#pragma once

#include <qffcodec/EncodedStill.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/FrameStream.h>
#include <qffcodec/QFFileReader.h>

// The folder must be empty at first, as at the end nothing but the container may be left in it. A
// refusal counts as a good answer to damaged bytes, so results are dropped; only a broken bound
// aborts.
inline void readEverything (const juce::File& folder, const void* data, size_t size)
{
    // `open` makes a new stream for each of the two readers, as the first takes ownership of its
    // own. A picture can't be larger than the `length` bytes it was read from; a still holds two
    // pictures, hence twice that.
    const auto readMedia = [] (juce::int64 length, const std::function<std::unique_ptr<juce::InputStream>()>& open)
    {
        if (auto stream = FrameStream::open (open(), true))
            for (juce::int64 i = 0; i < std::min<juce::int64> (stream->getNumFrames(), 4); ++i)
                if (stream->readColours (i).getSize() > (size_t) length
                     || (stream->hasAlpha() && stream->readAlpha (i).getSize() > (size_t) length))
                    std::abort();

        if (const auto still = EncodedStill::read (*open()))
            if (still->alpha.getSize() + still->colours.getSize() > 2 * (size_t) length)
                std::abort();
    };

    readMedia ((juce::int64) size, [&] { return std::make_unique<juce::MemoryInputStream> (data, size, false); });

    const auto container = folder.getChildFile ("container");
    const auto path = container.getFullPathName();
    QFFileReader reader;
    container.replaceWithData (data, size);
    QFFileReader::GetQFFFileName (path, "password");

    if (! reader.LoadFile (path))
        return;

    reader.ValidateCheckSum (true);
    reader.GetFileName ("password");

    unsigned long long begin = 0, end = 0;
    reader.GetUserData (begin, end);

    if (end < begin || end > size)
        std::abort();

    const auto target = folder.getChildFile ("out");

    for (auto& entry : reader.getContentDescription())
    {
        if (entry.end < entry.begin || entry.end > size)
            std::abort();

        // Lookup goes by the last part of the name. Among duplicates it yields the first, not
        // necessarily this entry, so the length comes from `found`.
        const auto name = entry.name.fromLastOccurrenceOf ("\\", false, false);
        const auto found = reader.Describe (name, entry.contentType);
        readMedia (found->end - found->begin, [&] { return std::make_unique<EntryStream> (*found); });
        reader.ExtractDataFiletoLocation (name, target.getFullPathName(), entry.contentType, true);
    }

    target.deleteRecursively();

    if (folder.getNumberOfChildFiles (juce::File::findFilesAndDirectories) != 1)        // something left its folder
        std::abort();
}
