/*
 * Gives a video decoder a callback that puts the planes of a larger picture one behind the other
 * in a single FrameMemory. The frame's counted buffer owns that memory and deletes it with the
 * last reference. Small pictures, and formats whose sizes can't be reckoned, go to the library's
 * default instead, before anything in the frame has changed.
 */
#include <platform/media/DecoderMemory.h>
#include <platform/media/FFmpeg.h>
#include <toolkit/FrameMemory.h>

namespace media::ffmpeg
{
    static constexpr size_t smallest = 1 << 20;    // frames below that are kept by the decoder itself

    // As the library's own rule, but all planes in one piece.
    static int takeMemory (AVCodecContext* context, AVFrame* frame, int flags)
    {
        const MemoryBudget::Pause ours;
        constexpr size_t padding = 128;    // decoders read and write a little beyond the rows
        const auto format = (AVPixelFormat) frame->format;
        int width = frame->width, height = frame->height, alignment[AV_NUM_DATA_POINTERS] {}, rowBytes[4] {};
        // Only these local copies grow; the frame keeps its own size.
        avcodec_align_dimensions2 (context, &width, &height, alignment);

        // Adds the lowest set bit until each row length fits its alignment: with one byte a pixel
        // and 64 wanted, 1936 becomes 1952, then 1984.
        for (bool isAligned = false; ! isAligned; width += isAligned ? 0 : width & ~(width - 1))
        {
            if (av_image_fill_linesizes (rowBytes, format, width) < 0)
                return avcodec_default_get_buffer2 (context, frame, flags);

            isAligned = true;

            for (size_t i = 0; i < 4; ++i)
                isAligned = isAligned && rowBytes[i] % std::max (1, alignment[i]) == 0;
        }

        const ptrdiff_t rows[] { rowBytes[0], rowBytes[1], rowBytes[2], rowBytes[3] };
        size_t planes[4] {}, total = 0;

        if (av_image_fill_plane_sizes (planes, format, height, rows) < 0)
            return avcodec_default_get_buffer2 (context, frame, flags);

        for (auto& bytes : planes)
            total += bytes > 0 ? (bytes + 2 * padding - 1) / padding * padding : 0;

        if (total < smallest)
            return avcodec_default_get_buffer2 (context, frame, flags);

        // The extra 128 bytes make room for moving the start up to an aligned address.
        auto memory = std::make_unique<FrameMemory> (FrameMemory::scratch ((total + padding) / sizeof (uint32_t)));

        if (memory->data() == nullptr)
            return AVERROR (ENOMEM);

        auto* const start = (uint8_t*) (((size_t) memory->data() + padding - 1) / padding * padding);
        frame->buf[0] = av_buffer_create (start, total, [] (void* owner, uint8_t*) { delete static_cast<FrameMemory*> (owner); },
                                          memory.get(), 0);

        if (frame->buf[0] == nullptr)
            return AVERROR (ENOMEM);

        // Only now does the buffer own the memory; on the failure above, the unique_ptr still
        // frees it.
        memory.release();
        frame->extended_data = frame->data;
        auto* place = start;

        for (size_t i = 0; i < 4; ++i)
            if (planes[i] > 0)
            {
                frame->data[i] = place;
                frame->linesize[i] = rowBytes[i];
                // Must round exactly as the sum for total does, or the last plane would run past
                // the end.
                place += (planes[i] + 2 * padding - 1) / padding * padding;
            }

        return 0;
    }

    void useFrameMemory (AVCodecContext& context, const AVCodec& decoder)
    {
        // Without DR1 a decoder may not be given buffers from a callback of one's own.
        if (decoder.type != AVMEDIA_TYPE_VIDEO || (decoder.capabilities & AV_CODEC_CAP_DR1) == 0)
            return;

        context.get_buffer2 = takeMemory;
       #if LIBAVCODEC_VERSION_MAJOR < 60
        JUCE_BEGIN_IGNORE_WARNINGS_GCC_LIKE ("-Wdeprecated-declarations")
        context.thread_safe_callbacks = 1;
        JUCE_END_IGNORE_WARNINGS_GCC_LIKE
       #endif
    }
}
