/*
 * Opens a content container on demand, looks up entries by name and type, and decodes one into a
 * glyph picture: read() asks find(), which asks getReader() for the reader that all callers share.
 */
#include <motionstage/text/glyphs/ContainerPictures.h>
#include <mediagate/StillConversion.h>
#include <platform/media/Still.h>
#include <qffcodec/EntryStream.h>

std::shared_ptr<const QFFileReader> ContainerPictures::getReader() const
{
    std::unique_lock lock (mutex);

    if (reader != nullptr || containerPath.isEmpty())
        return reader;

    lock.unlock();    // the window may ask meanwhile
    auto opened = std::make_shared<QFFileReader>();
    const bool isOpen = opened->LoadFile (containerPath);
    lock.lock();

    // Two threads may have opened the container at once: the first to lock again stores its
    // reader, and the other drops its own and returns the stored one.
    if (isOpen && reader == nullptr)
        reader = std::move (opened);

    return reader;
}

std::optional<QFFDescriptor> ContainerPictures::find (const juce::StringArray& names, Types types) const
{
    // Names count before types: the second name is tried when the first exists in none of the
    // types.
    if (const auto container = getReader())
        for (auto& name : names)
            for (auto type : types)
                if (auto entry = container->Describe (name, type))
                    return entry;

    return {};
}

GlyphPicture ContainerPictures::read (const juce::StringArray& names, Types types) const
{
    const auto entry = find (names, types);

    if (! entry)
        return {};

    try
    {
        EntryStream stream (*entry);
        const auto still = media::readStill (stream);
        return GlyphPicture::from ({ still.pixels.data(), still.width, still.height });
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return {};
    }
}
