/*
 * Serves a movie from a container entry in one of two ways, chosen once in initWithMedia by the
 * entry's first bytes. If they are a frame stream's, stream is set and its pictures are decoded
 * here; otherwise it stays null, and each override passes its call to QuickTimeImporter.
 */
#include <mediagate/CGMImporter.h>
#include <mediagate/ImportManager.h>
#include <platform/media/Still.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/FrameStream.h>
#include <rasterdeck/Canvas.h>

// Defined here because the header only declares FrameStream, and destroying its unique_ptr needs
// the whole type.
CGMImporter::CGMImporter() = default;
CGMImporter::~CGMImporter() = default;

static media::Still decode (const juce::MemoryBlock& picture)
{
    juce::MemoryInputStream in (picture, false);
    return media::readStill (in);
}

bool CGMImporter::initWithMedia (const MediaAttribute& source)
{
    auto entry = std::make_unique<EntryStream> (source._qffDesc);
    char start[FrameStream::minBytesToRecognise];
    const auto count = entry->read (start, sizeof (start));

    if (! FrameStream::recognises (start, count))
        return QuickTimeImporter::initWithMedia (source);

    // Recognising has used up the first bytes, which the stream has to read again.
    entry->setPosition (0);
    stream = FrameStream::open (std::move (entry), source._qffDesc.isEncrypted);

    if (stream == nullptr)
        return false;

    _mediaAttribute = source;
    _mediaAttribute.width = _mediaAttribute.height = -1;
    describe (stream->getWidth(), stream->getHeight(), (long) stream->getNumFrames(), 0.0);

    // The size in the header costs the file nothing, but the reader that much memory for each frame.
    try
    {
        const auto first = decode (stream->readColours (0));
        return first.width == stream->getWidth() && first.height == stream->getHeight();
    }
    catch (const media::Error& error)
    {
        return ImportManager::GetInstance().Refuse (source, error.text());
    }
}

void CGMImporter::setMovieBox (long width, long height, bool asPercent)
{
    if (stream == nullptr)
        QuickTimeImporter::setMovieBox (width, height, asPercent);
}

long CGMImporter::frameAt (long position) const
{
    // Adding numFrames before the second remainder brings negative positions into range too: of 10
    // frames, -1 gives 9 and 12 gives 2.
    return stream == nullptr ? QuickTimeImporter::frameAt (position) : ((position % numFrames) + numFrames) % numFrames;
}

bool CGMImporter::readFrame (Canvas& out, long frame)
{
    if (stream == nullptr)
        return QuickTimeImporter::readFrame (out, frame);

    try
    {
        const auto draw = [] (const media::Still& picture, Canvas& canvas)
        {
            CanvasFunctions::ScaleNN_32_LE (picture.pixels.data(), picture.width, picture.height, canvas.getWidth(), canvas.getHeight(),
                                            canvas.getFrameBuffer());
        };

        draw (decode (stream->readColours (frame)), out);

        if (stream->hasAlpha())
        {
            // The alpha is scaled to the size of the output like the colours, so that the matte
            // fits them pixel for pixel.
            Canvas alpha (out.getWidth(), out.getHeight(), (short) 32);
            draw (decode (stream->readAlpha (frame)), alpha);
            out.setMatte (&alpha, RedChannel, false, false, false, Alpha, true, 0, 0, 0, 0);
        }

        return true;
    }
    catch (const media::Error& error)
    {
        // One unreadable frame is logged and reported by the result, while a first frame that
        // fails makes the whole source refused.
        juce::Logger::writeToLog (error.text());
        return false;
    }
}
