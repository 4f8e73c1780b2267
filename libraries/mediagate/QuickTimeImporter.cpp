#include <mediagate/FieldInterpolation.h>
#include <mediagate/ImportManager.h>
#include <mediagate/QuickTimeImporter.h>
#include <mediagate/PictureImporter.h>
#include <platform/media/InTime.h>
#include <platform/media/Movie.h>
#include <platform/media/OpenedMovie.h>
#include <qffcodec/EntryStream.h>
#include <rasterdeck/Canvas.h>

struct QuickTimeImporter::Frame
{
    Canvas canvas;
    long index = 0;
    bool isSlow = false;
};

QuickTimeImporter::QuickTimeImporter() = default;
QuickTimeImporter::~QuickTimeImporter() = default;

// Movies are measured a little off; whole rates and the television one are meant.
static float nominalRate (double measured)
{
    constexpr float television = 29.970001f;
    const auto rate = (float) measured;
    return rate > 29.96f && rate < television ? television : std::floor (rate + 0.5f);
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
    const auto self = weak_from_this().lock();
    const bool isForWindow = ! media::Patience::isEndless();

    if (self == nullptr || ! media::Patience::mayEnd())
        return drawFrame (out, request, isForWindow);

    constexpr juce::uint32 noticedMs = 100;
    const auto draw = [self, request, isForWindow, width = out.getWidth(), height = out.getHeight()]
    {
        media::readersEndWhen = [&] { return self.use_count() == 1; };    // the movie was closed meanwhile
        const juce::ScopeGuard forget { [] { media::readersEndWhen = nullptr; } };
        const auto begun = juce::Time::getMillisecondCounter();
        const auto frame = std::make_shared<Frame>();
        frame->canvas = Canvas (width, height, (short) 32);
        frame->index = request.index;
        self->drawFrame (frame->canvas, request, isForWindow);
        frame->isSlow = juce::Time::getMillisecondCounter() - begun > noticedMs;
        return frame;
    };
    const auto name = "Frame " + juce::String (number);

    // Such a thread may wait for minutes, and no window for that.
    if (! isForWindow)
    {
        const auto which = juce::String (request.index) + " " + juce::String (out.getWidth()) + " x " + juce::String (out.getHeight());
        const auto frame = media::inTime<Frame> (name + ": " + which, draw);
        return showPicture (frame != nullptr ? &frame->canvas : nullptr, out);
    }

    const std::scoped_lock lock (showing);
    const auto findWanted = [&]
    {
        return std::ranges::find_if (shown, [&] (auto& frame)
        {
            return frame->index == request.index && frame->canvas.getWidth() == out.getWidth()
                && frame->canvas.getHeight() == out.getHeight();
        });
    };

    // What was asked for before may have come only now.
    for (int attempts = 0; attempts < 2 && findWanted() == shown.end(); ++attempts)
        if (const auto frame = media::inTime<Frame> (name, draw))
            keep (frame);

    const auto wanted = findWanted();
    showPicture (wanted != shown.end() ? &(*wanted)->canvas : shown.empty() ? nullptr : &shown.back()->canvas, out);
}

// Several layers can show the movie, and some mix two of its frames. Those that take long aren't decoded again for each of them.
void QuickTimeImporter::keep (std::shared_ptr<const Frame> frame)
{
    constexpr size_t most = 3;
    std::erase_if (shown, [] (auto& earlier) { return ! earlier->isSlow; });

    if (shown.size() == most)
        shown.erase (shown.begin());

    shown.push_back (std::move (frame));
}

void QuickTimeImporter::drawFrame (Canvas& out, const FrameRequest& request, bool isForWindow)
{
    const auto order = _mediaAttribute.fieldSeparation;
    const auto frame = frameAt (order != NoField ? request.index >> 1 : request.index);

    {
        const std::scoped_lock lock (mutex);
        const bool isThere = readFrame (out, frame), endedReaders = ! isThere && movie != nullptr && movie->hasEndedReaders();

        // A damaged frame shows the last one that was sound.
        if (isThere)
            lastGoodFrame = frame;
        else if (! readFrame (out, lastGoodFrame))
            out.Fill (0);

        // A render would go on with that to its end.
        if (! isForWindow && endedReaders && ! media::shouldReadersEnd())
        {
            auto& importers = ImportManager::GetInstance();
            importers.Refuse (_mediaAttribute, "The file can't be read: it takes more time or memory than there is, or is damaged.");
            throw std::runtime_error (importers.GetProblem (_mediaAttribute.sourceId).toStdString());
        }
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
        if (! media::shouldReadersEnd())
            juce::Logger::writeToLog (error.text());

        return false;
    }

    if (_mediaAttribute.alphaType == Ignored)
        out.setOpacity (255);
    else if (_mediaAttribute.alphaType == Premultiplied)
        out.unPremultiply();

    return true;
}
