#include <mediagate/FieldInterpolation.h>
#include <mediagate/ImportManager.h>
#include <mediagate/QuickTimeImporter.h>
#include <platform/LeftBehind.h>
#include <platform/media/Movie.h>
#include <qffcodec/EntryStream.h>
#include <rasterdeck/Canvas.h>

QuickTimeImporter::QuickTimeImporter() = default;
QuickTimeImporter::~QuickTimeImporter() = default;

// Movies are measured a little off; whole rates and the television one are meant.
static float nominalRate (double measured)
{
    constexpr float television = 29.970001f;
    const auto rate = (float) measured;
    return rate > 29.96f && rate < television ? television : std::floor (rate + 0.5f);
}

// The window stands still while its preview draws, and a decoder can't be stopped in the midst of a large picture. Null: the first one
// takes too long. The reader keeps it, so it isn't decoded twice.
static std::unique_ptr<media::MovieReader> giveUpIfSlow (std::unique_ptr<media::MovieReader> movie)
{
    struct FirstPicture : juce::Thread
    {
        explicit FirstPicture (std::unique_ptr<media::MovieReader> m) : Thread ("First picture"), movie (std::move (m))
        {
            startThread();
        }

        ~FirstPicture() override    { stopThread (-1); }

        void run() override
        {
            constexpr int side = 16;
            std::vector<juce::uint32> pixels (side * side);

            try
            {
                if (LeftBehind::awaitRoom (*this))    // each that is given up works on
                    movie->frame (0, { pixels.data(), side, side });
            }
            catch (const media::Error&)    // whoever shows it finds out again
            {
            }
        }

        std::unique_ptr<media::MovieReader> movie;
    };

    constexpr juce::int64 usual = 1 << 21;    // pixels

    if (juce::int64 (movie->info().width) * movie->info().height <= usual || QuickTimeImporter::patienceMs < 0
         || ! juce::MessageManager::existsAndIsCurrentThread())
        return movie;

    auto first = std::make_unique<FirstPicture> (std::move (movie));

    if (first->waitForThreadToExit (QuickTimeImporter::patienceMs))
        return std::move (first->movie);

    LeftBehind::end (std::move (first));
    return nullptr;
}

bool QuickTimeImporter::initWithMedia (const MediaAttribute& source)
{
    _mediaAttribute = source;

    try
    {
        if (source._usesQFFDescriptor)
            movie = std::make_unique<media::MovieReader> (std::make_unique<EntryStream> (source._qffDesc));
        else
            movie = std::make_unique<media::MovieReader> (juce::File (source.filePath));
    }
    catch (const media::Error& error)
    {
        return ImportManager::GetInstance().Refuse (source, error.text());
    }

    movie = giveUpIfSlow (std::move (movie));

    if (movie == nullptr)
        return ImportManager::GetInstance().Refuse (source, "Its pictures take too long to be decoded for a preview.");

    const auto& info = movie->info();

    if (info.frames <= 0)
        return false;

    describe (info.width, info.height, info.frames, info.frameRate);

    // Positions are counted at one rate. Where the frames last differently, each position shows what is seen at its time.
    if (! info.isSteady)
        secondsOfPosition = std::max (1 / info.frameRate, movie->timeOf (info.frames - 1) / info.frames);

    return true;
}

void QuickTimeImporter::describe (int width, int height, long frames, double rate)
{
    auto& source = _mediaAttribute;
    numFrames = frames;

    if (source.nativeRate < 0)
        source.nativeRate = nominalRate (rate);

    // Previews of sources with 60 frames a second have 30.
    _emulate60FPS = source.fps == 60.0f && std::abs (source.nativeRate - 30.0f) < 1.0f;

    if (source.duration == -1)
        source.duration = (int) frames * (_emulate60FPS ? 2 : 1);

    if (source.fieldSeparation != NoField)
        source.duration *= 2;

    setOriginalSize (source.width > 0 ? source.width : width, source.height > 0 ? source.height : height);
}

// A layer that repeats its source asks for frames beyond the first run, frame blending for some before the start.
long QuickTimeImporter::frameAt (long position) const
{
    const long run = _mediaAttribute.duration / (_emulate60FPS ? 2 : 1) / (_mediaAttribute.fieldSeparation != NoField ? 2 : 1);
    return std::clamp (run > 0 ? position % run : position, 0L, numFrames - 1);
}

void QuickTimeImporter::getFrameAtIndex (Canvas& out, const FrameRequest& request)
{
    const auto order = _mediaAttribute.fieldSeparation;
    const auto frame = frameAt (order != NoField ? request.index >> 1 : request.index);

    {
        const std::scoped_lock lock (mutex);

        // A damaged frame shows the last one that was sound.
        if (readFrame (out, frame))
            lastGoodFrame = frame;
        else if (! readFrame (out, lastGoodFrame))
            out.Fill (0);
    }

    if (order == NoField)
        return;

    const bool isSecondField = (request.index & 1) != 0;

    if (isSecondField == (order == LowerField))
        UpperFieldedInterpolate (out);
    else
        LowerFieldedInterpolate (out);
}

bool QuickTimeImporter::readFrame (Canvas& out, long frame)
{
    try
    {
        constexpr double unsteadiness = 0.25;       // of cameras, in positions
        const bool goesByTime = secondsOfPosition > 0 && frame < numFrames - 1;     // the last one may be short, but ends the clip
        const int shown = goesByTime ? movie->frameAt (((double) frame + unsteadiness) * secondsOfPosition) : (int) frame;

        if (! movie->frame (shown, { out.getFrameBuffer(), (int) out.getWidth(), (int) out.getHeight() }))
            return false;
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return false;
    }

    if (_mediaAttribute.alphaType == Ignored)
        out.setOpacity (255);
    else if (_mediaAttribute.alphaType == Premultiplied)
        out.unPremultiply();

    return true;
}
