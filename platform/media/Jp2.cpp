/*
 * Packs pixels into JPEG 2000 and unpacks them with OpenJPEG, which reads and writes a Buffer in
 * memory as if it were a file. Unpacking is handed to a ReadingProcess if one can be had:
 * decodeJp2() asks it for a size, decodeFor() answers there by having decodeHere() fill the shared
 * room, and the pixels are copied from it. Without a process, decodeHere() fills the destination
 * directly. Both directions use the same order of bytes in a pixel word, so what one writes the
 * other can read.
 */
#include <platform/media/Jp2Header.h>
#include <platform/media/ReadingProcess.h>
#include <platform/media/Still.h>
#include <platform/media/StillFormats.h>
#include <toolkit/WorkPool.h>
#include <openjpeg.h>

namespace media
{
    namespace
    {
        using Codec = std::unique_ptr<opj_codec_t, decltype (&opj_destroy_codec)>;
        using Stream = std::unique_ptr<opj_stream_t, decltype (&opj_stream_destroy)>;
        using Image = std::unique_ptr<opj_image_t, decltype (&opj_image_destroy)>;

        // Which byte of a pixel word, the lowest first, lies in the red, green, blue and alpha component. The first program
        // handed its words over as if they began with alpha, and the documents in use are made like that.
        constexpr int byteOfComponent[] = { 1, 2, 3, 0 };

        // The compressed picture in memory, as the library wants to see a file.
        struct Buffer
        {
            // Used only for writing; `data` and `size` only for reading. That `data` is null tells
            // seek() which of the two it is.
            std::vector<uint8_t> written;
            const uint8_t* data = nullptr;
            size_t size = 0, at = 0;

            static OPJ_SIZE_T read (void* to, OPJ_SIZE_T wanted, void* user)
            {
                auto& b = *static_cast<Buffer*> (user);
                // Can't wrap around, because seek() lets no reader get past `size`.
                const auto n = std::min (wanted, b.size - b.at);

                // The library takes -1, not 0, for the end of the file.
                if (n == 0)
                    return (OPJ_SIZE_T) -1;

                std::memcpy (to, b.data + b.at, n);
                b.at += n;
                return n;
            }

            static OPJ_SIZE_T write (void* from, OPJ_SIZE_T n, void* user)
            {
                auto& b = *static_cast<Buffer*> (user);
                // The library goes back to fill in lengths that it learns later. With 100 bytes
                // written, 4 more at place 40 leave the size at 100; cutting it to 44 would lose
                // the rest.
                b.written.resize (std::max (b.written.size(), b.at + n));
                std::memcpy (b.written.data() + b.at, from, n);
                b.at += n;
                return n;
            }

            static OPJ_BOOL seek (OPJ_OFF_T to, void* user)
            {
                auto& b = *static_cast<Buffer*> (user);

                // A reader must stay within its data. A writer may go beyond the end, and the next
                // write fills the gap with zeros.
                if (to < 0 || (b.data != nullptr && (size_t) to > b.size))
                    return OPJ_FALSE;

                b.at = (size_t) to;
                return OPJ_TRUE;
            }

            static OPJ_OFF_T skip (OPJ_OFF_T n, void* user)
            {
                return seek ((OPJ_OFF_T) static_cast<Buffer*> (user)->at + n, user) ? n : -1;
            }

            Stream stream (bool input)
            {
                Stream s (opj_stream_create (1 << 20, input), opj_stream_destroy);
                // The stream keeps this address, so the Buffer must outlive it and stay where it
                // is. No function to free it is given, since the caller owns it.
                opj_stream_set_user_data (s.get(), this, nullptr);
                opj_stream_set_user_data_length (s.get(), size);
                opj_stream_set_read_function (s.get(), read);
                opj_stream_set_write_function (s.get(), write);
                opj_stream_set_seek_function (s.get(), seek);
                opj_stream_set_skip_function (s.get(), skip);
                return s;
            }
        };

        void check (bool ok, const char* text)
        {
            if (! ok)
                throw Error (Error::failed, text);
        }
    }

    // Expects the pixels without gaps between rows. A quality of 100 or more loses nothing, less
    // is lossy, and below 0 counts as 0. Throws if the library fails at any step.
    juce::MemoryBlock encodeJp2 (const Pixels& pixels, int quality)
    {
        constexpr auto failure = "The picture cannot be compressed.";
        opj_image_cmptparm_t components[4] = {};

        for (auto& c : components)
        {
            c.dx = c.dy = 1;
            c.w = (OPJ_UINT32) pixels.width;
            c.h = (OPJ_UINT32) pixels.height;
            c.prec = 8;
        }

        const Image image (opj_image_create (4, components, OPJ_CLRSPC_SRGB), opj_image_destroy);
        check (image != nullptr, failure);
        // The components' sizes don't set the area of the whole image, so it is given here. Its
        // left and top stay zero.
        image->x1 = (OPJ_UINT32) pixels.width;
        image->y1 = (OPJ_UINT32) pixels.height;
        image->comps[3].alpha = 1;

        for (int c = 0; c < 4; ++c)
            for (size_t i = 0, n = (size_t) pixels.width * (size_t) pixels.height; i < n; ++i)
                image->comps[c].data[i] = (OPJ_INT32) (pixels.data[i] >> (8 * byteOfComponent[c]) & 255);

        opj_cparameters_t parameters;
        // Has to come first, as it overwrites all parameters.
        opj_set_default_encoder_parameters (&parameters);
        // Mixes red, green and blue for better packing; the fourth component, alpha, stays as it
        // is.
        parameters.tcp_mct = 1;
        parameters.tcp_numlayers = 1;
        parameters.irreversible = quality < 100;

        if (quality < 100)
        {
            parameters.cp_fixed_quality = 1;
            // The wanted likeness in decibels: 20 for quality 0, 48 for 80.
            parameters.tcp_distoratio[0] = 20 + 0.35f * (float) std::max (0, quality);
        }
        else
        {
            parameters.cp_disto_alloc = 1;
            // A rate of 0 means no limit to the size, so that nothing is dropped.
            parameters.tcp_rates[0] = 0;
        }

        // Each resolution halves the picture, which has to leave something.
        while (parameters.numresolution > 1 && std::min (pixels.width, pixels.height) < 1 << (parameters.numresolution - 1))
            --parameters.numresolution;

        // Declared before the stream, and therefore destroyed after it. By now the resolutions fit
        // the shorter side: with 20 pixels at most 5 are left, as 1 << 4 is 16 but 1 << 5 is 32.
        Buffer buffer;
        const Codec codec (opj_create_compress (OPJ_CODEC_JP2), opj_destroy_codec);
        const auto stream = buffer.stream (false);
        check (opj_setup_encoder (codec.get(), &parameters, image.get()), failure);
        opj_codec_set_threads (codec.get(), WorkPool::numThreads());
        check (opj_start_compress (codec.get(), image.get(), stream.get()) && opj_encode (codec.get(), stream.get())
                && opj_end_compress (codec.get(), stream.get()), failure);

        // What the library still held has come only now.
        return { buffer.written.data(), buffer.written.size() };
    }

    // Fills `dest`, whose size the caller has fixed beforehand; a picture of another size is
    // refused rather than scaled. Throws if anything doesn't fit.
    static void decodeHere (const void* data, size_t size, Pixels dest)
    {
        constexpr auto failure = "The compressed picture is damaged.";
        constexpr size_t bytesOfPixel = 16;    // while it is unpacked
        // Comes before the library sees a byte, so that sizes and divisions which aren't credible
        // cost no memory.
        check (hasCredibleJp2Header (data, size, dest.width, dest.height), failure);
        // Four components of four bytes each: 4000 x 3000 pixels need 192 million bytes.
        needMemoryFor ((size_t) dest.width * (size_t) dest.height * bytesOfPixel);    // a picture of one colour takes no room in its file
        Buffer buffer;
        buffer.data = static_cast<const uint8_t*> (data);
        buffer.size = size;

        const Codec codec (opj_create_decompress (OPJ_CODEC_JP2), opj_destroy_codec);
        const auto stream = buffer.stream (true);
        opj_dparameters_t parameters;
        opj_set_default_decoder_parameters (&parameters);
        check (opj_setup_decoder (codec.get(), &parameters), failure);
        opj_codec_set_threads (codec.get(), WorkPool::numThreads());

        opj_image_t* opened = nullptr;
        const bool hasHeader = opj_read_header (stream.get(), codec.get(), &opened);
        // Takes over the image before the result is checked, so that it is freed even if reading
        // the header failed halfway.
        const Image image (opened, opj_image_destroy);
        check (hasHeader && opj_decode (codec.get(), stream.get(), image.get()) && opj_end_decompress (codec.get(), stream.get()), failure);

        const auto number = (size_t) dest.width * (size_t) dest.height;
        const int numComponents = (int) std::min<OPJ_UINT32> (4, image->numcomps);

        for (int c = 0; c < numComponents; ++c)
        {
            const auto& component = image->comps[c];
            // The loop below uses one index for all components, so each must have exactly as many
            // values as `dest` has pixels. Components of reduced size are refused for that reason.
            check (component.data != nullptr && (int) component.w == dest.width && (int) component.h == dest.height && component.prec == 8,
                   failure);
        }

        for (size_t i = 0; i < number; ++i)
        {
            // Without a fourth component the picture is opaque. Red 0x10, green 0x20 and blue 0x30
            // then give 0x302010ff.
            juce::uint32 word = numComponents == 4 ? 0 : 255u << (8 * byteOfComponent[3]);

            for (int c = 0; c < numComponents; ++c)
                word |= (juce::uint32) juce::jlimit (0, 255, image->comps[c].data[i]) << (8 * byteOfComponent[c]);

            dest.data[i] = word;
        }
    }

    // The question put to the reading process. Both sides work out the room from it, so they agree
    // on its length: 1920 x 1080 pixels take 8,294,400 bytes.
    struct SizeOfPicture
    {
        int width = 0, height = 0;
        size_t getBytes() const    { return (size_t) width * (size_t) height * sizeof (juce::uint32); }
    };

    static void decodeFor (const ReadingProcess::Program& program)
    {
        const auto bytes = program.readFile();
        program.serve<SizeOfPicture> ([&] (const SizeOfPicture& size)
        {
            constexpr double bytesInASecond = 500'000;    // a fast processor has ten times as many
            // The time allowed grows with the packed size: 5,000,000 bytes add 10 seconds.
            ReadingProcess::beginStep (ReadingProcess::longestStep + (double) bytes.getSize() / bytesInASecond);
            auto* const pixels = reinterpret_cast<juce::uint32*> (program.getRoom (size.getBytes()));
            decodeHere (bytes.getData(), bytes.getSize(), { pixels, size.width, size.height });
            return true;
        });
    }

    void decodeJp2 (const void* data, size_t size, Pixels dest)
    {
        juce::MemoryInputStream file (data, size, false);
        // Empty data needs no process: decodeHere() refuses it at once.
        const auto process = size > 0 ? ReadingProcess::begin (decodeFor, file) : nullptr;

        if (process == nullptr)
            return decodeHere (data, size, dest);

        const SizeOfPicture wanted { dest.width, dest.height };
        // Must come before the room is read, for the pixels are there only once the answer has
        // come.
        process->ask<bool> (wanted);
        copyBytes (dest.data, process->getRoom (wanted.getBytes()), wanted.getBytes());
    }
}
