#include <mediagate/FieldWeaver.h>

// With the upper field first, rows 0, 2, 4 ... are the earlier ones.
FieldWeaver::FieldWeaver (FieldOptions first, PullDownOption pullDown, int width, int height)
    : firstRowOfLater (first == UpperField ? 1 : 0), cadence (pullDown == WSSWW), kept (width, height) {}

int FieldWeaver::framesFrom (int rendered, FieldOptions fields, PullDownOption pullDown)
{
    if (fields == NoField)
        return rendered;

    // Renderers count fields twice over here, for the range and for the output. A single frame must not vanish by that.
    return pullDown == WSSWW ? (int) (rendered * 1.25) : std::max (1, rendered / 4);
}

void FieldWeaver::weave (Canvas& earlier, const Canvas& later) const
{
    const auto width = (size_t) earlier.getWidth();

    for (auto y = (size_t) firstRowOfLater; y < (size_t) earlier.getHeight(); y += 2)
        std::copy_n (later.getFrameBuffer() + y * width, width, earlier.getFrameBuffer() + y * width);
}

void FieldWeaver::add (Canvas&& rendered, const std::function<void (Canvas&&)>& write)
{
    const int place = number++ % (cadence ? 4 : 2);

    if (place == 1 || place == 2)
    {
        weave (kept, rendered);
        write (std::move (kept));
    }

    if (cadence && place == 0)
        kept = std::as_const (rendered);

    if (cadence && place != 1)
        write (std::move (rendered));
    else if (cadence || place == 0)
        kept = std::move (rendered);
}
