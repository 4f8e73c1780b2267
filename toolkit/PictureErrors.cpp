/*
 * Makes errors of libpng and libjpeg leave the library by longjmp. For PNG it is enough to put in
 * another handler, which jumps to the caller's buffer. For JPEG each call runs in guarded(), which
 * sets up a jump target and a handler for that one call, and turns an error into a return value
 * and a flag for the caller.
 */
#include <toolkit/ClaimedSize.h>
#include <csetjmp>
#include <cstdio>
#include <png.h>
#include <jpeglib.h>

// libpng and libjpeg must not be returned to after an error, yet JUCE's handlers return. These functions stand between
// JUCE and the libraries, so that a damaged picture ends in an empty image.

extern "C" void toolkit_png_set_error_fn (png_structrp png, png_voidp jumpBuffer, png_error_ptr, png_error_ptr warning)
{
    // The caller's own error handler is dropped, its warning handler kept. The buffer must have
    // been filled by setjmp, in a function that is still running, before libpng meets an error.
    png_set_error_fn (png, jumpBuffer,
                      [] (png_structp p, png_const_charp) { std::longjmp (*static_cast<std::jmp_buf*> (png_get_error_ptr (p)), 1); },
                          warning);
}

namespace
{
    // The handler is a plain C function and can capture nothing, so it finds its target here; one
    // for each thread, as several may decode at once.
    thread_local std::jmp_buf* jpegFailure = nullptr;

    // client_data must point to a bool, which is set on failure. The jump runs no destructors, so
    // `call` mustn't hold or create anything that needs one.
    template <typename Result, typename Call>
    Result guarded (jpeg_decompress_struct* info, Result failed, Call call)
    {
        std::jmp_buf here;
        auto* const outer = jpegFailure;
        auto* const handler = info->err->error_exit;

        // setjmp returns 0 at first and 1 after the jump. `outer` and `handler` can still be
        // relied on then, because they aren't changed after it.
        if (setjmp (here) != 0)
        {
            // Both ways out restore these, or the next error would jump into a function that has
            // ended.
            jpegFailure = outer;
            info->err->error_exit = handler;
            *static_cast<bool*> (info->client_data) = true;
            return failed;
        }

        jpegFailure = &here;
        info->err->error_exit = [] (j_common_ptr) { std::longjmp (*jpegFailure, 1); };
        const Result result = call();
        jpegFailure = outer;
        info->err->error_exit = handler;
        return result;
    }
}

extern "C"
{
    int toolkit_jpeg_read_header (j_decompress_ptr p, boolean requireImage)
    {
        return guarded (p, 0, [=]
        {
            // Kept from before the header is read, since reading moves both on.
            const auto* const file = p->src->next_input_byte;    // all of it lies there
            const auto bytes = p->src->bytes_in_buffer;
            const int result = jpeg_read_header (p, requireImage);

            // The handler is the one that guarded() has set, so this ends like an error of the
            // library: the result is 0.
            if (hasTooManyPasses (file, bytes, (int64_t) p->image_width * p->image_height))
                p->err->error_exit ((j_common_ptr) p);

            return result;
        });
    }

    void toolkit_jpeg_calc_output_dimensions (j_decompress_ptr p)
    {
        // guarded() needs a result, so a 0 is made up that nobody reads.
        guarded (p, 0, [=] { jpeg_calc_output_dimensions (p); return 0; });
    }

    boolean toolkit_jpeg_start_decompress (j_decompress_ptr p)
    {
        return guarded (p, boolean (0), [=] { return jpeg_start_decompress (p); });
    }

    JDIMENSION toolkit_jpeg_read_scanlines (j_decompress_ptr p, JSAMPARRAY rows, JDIMENSION count)
    {
        // No rows is the answer after an error.
        return guarded (p, JDIMENSION (0), [=] { return jpeg_read_scanlines (p, rows, count); });
    }

    boolean toolkit_jpeg_finish_decompress (j_decompress_ptr p)
    {
        return guarded (p, boolean (0), [=] { return jpeg_finish_decompress (p); });
    }
}
