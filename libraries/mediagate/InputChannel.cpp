/*
 * Builds the picture for a composition frame. getFrameAtIndex turns the frame into a position
 * counted from the start frame, dissolveAt says whether a second position is mixed in, and
 * drawFrame draws each position from the source frames that FrameTiming names, then applies the
 * matte. The kept canvases are reused from call to call, which is why one channel can't serve two
 * threads.
 */
#include <mediagate/FrameTiming.h>
#include <rasterdeck/Canvas.h>

InputChannel::InputChannel() = default;
InputChannel::~InputChannel() = default;

template <typename Change>
void InputChannel::changeChain (Change&& change)
{
    for (auto* channel = this; channel != nullptr; channel = channel->matteChannel.get())
        change (*channel);
}

void InputChannel::setImporter (std::shared_ptr<Importer> i)                { importer = std::move (i); }
void InputChannel::setMatteImporter (std::unique_ptr<InputChannel> matte)   { matteChannel = std::move (matte); }
void InputChannel::SetUseCustomStretch (bool custom)                        { customStretch = custom; }

void InputChannel::Initiallize (const PlaybackSettings& s)
{
    // Reaches the matte channels attached now; one attached later has default settings until the
    // next call.
    changeChain ([&] (auto& channel)
    {
        channel.settings = s;
        channel.initialised = true;
    });
}

void InputChannel::SetPseudoDimensions (int width, int height)
{
    changeChain ([=] (auto& c) { c.pseudoSize = { width, height }; });
}

void InputChannel::setResolution (long width, long height, bool asPercent)
{
    // The importer is shared, so this changes the size for every channel on the same source.
    changeChain ([=] (auto& c) { if (c.importer != nullptr) c.importer->setMovieBox (width, height, asPercent); });
}

FrameTiming InputChannel::timing() const
{
    // Needs an importer; callers check for one first.
    return { importer->_mediaAttribute, importer->ShouldEmulate60FPS(), settings, customStretch, settings.countsFields };
}

long InputChannel::GetTotalFrmesForOutput() const
{
    return importer != nullptr ? timing().framesForOutput() : 0;
}

// The seam of a loop, or the start or end of a clip that doesn't loop, is mixed with frames from outside the used range. The wish
// for a length stays as it is, so that it holds again when the range gives more room.
std::optional<InputChannel::Dissolve> InputChannel::dissolveAt (long position) const
{
    if (! settings.crossDissolve)
        return {};

    const auto in = settings.inPoint - settings.startFrame, out = settings.outPoint - settings.startFrame;
    // With fields, the in and out points and the position count fields, so the total is doubled to
    // match.
    const auto total = GetTotalFrmesForOutput() * (settings.countsFields ? 2 : 1);
    // The unused frames outside the range, plus one because the dissolve's unmixed end needs no
    // partner. With 100 frames, in 10 and out 79, a loop has room for 31.
    const auto room = settings.loopable ? in + total - out : std::max (in, total - out);
    const auto length = std::min ({ settings.dissolveFrames, out - in + 1, room });

    // A single frame has no steps to fade over, and percent would divide by zero.
    if (length <= 1)
        return {};

    const auto percent = [&] (long framesToEdge) { return (int) ((float) (framesToEdge * 100) / (float) (length - 1)); };

    // Too few frames lie before the in point, so the clip's start is mixed with what follows the
    // out point. With in 0, out 49 and length 11, position 0 shows frame 50 alone, and position 10
    // is itself again.
    if (! settings.loopable && length > in)
    {
        if (position >= length + in)
            return {};

        return Dissolve { position + out - in + 1, percent (position - in) };
    }

    if (position <= out - length)
        return {};

    // The out point meets the frame just before the in point, so the jump back runs on smoothly.
    // With in 10, out 79, total 100 and length 21, position 64 gives -6, which wraps to 94, with
    // 75 percent kept.
    const auto partner = position + in - out - 1;
    return Dissolve { settings.loopable && partner < 0 ? partner + total : partner, percent (out - position) };
}

static Canvas& scratch (std::unique_ptr<Canvas>& kept, long width, long height)
{
    // A reused canvas may still hold its last picture, so whoever asks for it must fill it whole.
    if (kept == nullptr || ! kept->setFrameSize (width, height))
        kept = std::make_unique<Canvas> (width, height, (short) 32);

    return *kept;
}

void InputChannel::getFrameAtIndex (Canvas& out, long frame, float scaleX, float scaleY)
{
    if (! initialised || importer == nullptr)
        return;

    const FrameRequest request { .scaleX = scaleX, .scaleY = scaleY, .glyph = glyphProperties };
    // A freeze frame is already counted from the start frame, so nothing is taken off.
    const auto position = freezeFrame > 0 ? freezeFrame : frame - settings.startFrame;
    const auto dissolve = dissolveAt (position);

    // At either end one picture is enough, and the partner of an unmixed frame may lie outside the
    // source.
    if (! dissolve || dissolve->percentKept >= 100)
        return drawFrame (out, position, request);

    if (dissolve->percentKept <= 0)
        return drawFrame (out, dissolve->partner, request);

    drawFrame (out, position, request);
    // Needs a canvas of its own, because drawFrame uses the other two while it draws the partner.
    auto& partner = scratch (dissolvedFrame, out.getWidth(), out.getHeight());
    drawFrame (partner, dissolve->partner, request);
    out.BlendNormalWithOpacity (dissolve->percentKept, &partner, 100 - dissolve->percentKept);
}

void InputChannel::drawFrame (Canvas& out, long position, FrameRequest request)
{
    const auto mix = timing().mixAt (position);

    for (size_t i = 0; i < mix.size(); ++i)
    {
        request.index = mix[i].index;

        if (i == 0)
        {
            importer->getFrameAtIndex (out, request);
            continue;
        }

        auto& other = scratch (blendedFrame, out.getWidth(), out.getHeight());
        importer->getFrameAtIndex (other, request);
        // The first share is applied when the second picture arrives; after that, out holds a
        // weighted sum and goes in whole. Shares of 50, 30 and 20 give 50 with 30, then 100 with
        // 20.
        out.BlendNormalWithOpacity (i == 1 ? mix[0].percent : 100, &other, mix[i].percent);
    }

    if (matteChannel != nullptr && matteChannel->importer != nullptr)
        applyMatte (out, position, request);
}

void InputChannel::applyMatte (Canvas& out, long position, const FrameRequest& request)
{
    auto& matte = scratch (matteFrame, matteChannel->getTrimmedWidth(), matteChannel->getTrimmedHeight());
    // changeChain isn't used for this flag, so it is passed on here.
    matteChannel->customStretch = customStretch;
    // The position already contains start frame, freeze and dissolve; getFrameAtIndex would apply
    // them a second time.
    matteChannel->drawFrame (matte, position, request);
    out.setMatte (&matte, LuminanceChannel, false, false, false, Alpha, true, 0, 0, 0, 0);

    // Movies that come with a matte show their colours against a background; one colour is itself.
    const auto& source = importer->_mediaAttribute;
    const auto background = source.premulColor;

    if (source.mediaType == ImporterMediaTypeSolid)
        return;

    // The mask drops alpha, so black counts as no background colour whatever its opacity.
    if ((background.getARGB() & 0xffffff) != 0)
        out.removeColorMatting (background.getRed(), background.getGreen(), background.getBlue());
    else
        out.unPremultiply();
}
