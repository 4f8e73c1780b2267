// Single pixel kernels beside the libraries that do the same, in one process.
#include <benchmarks/Case.h>
#include <benchmarks/Ffmpeg.h>
#include <pixman.h>
#include <rasterdeck/Canvas.h>

namespace
{
    constexpr int width = 1920, height = 1080, frameCount = 12;     // more frames than the caches hold
    using Frames = std::vector<Canvas>;

    // Transparent, opaque and half-transparent pixels in runs, as in layers.
    Frames layers()
    {
        Frames frames;
        juce::Random random (1);
        for (int i = 0; i < frameCount; ++i)
        {
            Canvas frame (width, height);
            uint32_t alpha = 0;
            for (long p = 0, left = 0; p < frame._numPixels; ++p, --left)
            {
                if (left <= 0)
                {
                    const auto kind = random.nextInt (4);
                    alpha = kind == 0 ? 0 : kind == 1 ? (uint32_t) random.nextInt (256) : 255;
                    left = 20 + random.nextInt (400);
                }
                frame._frameData[p] = alpha << 24 | ((uint32_t) (p * 2654435761) >> 8);
            }
            frames.push_back (std::move (frame));
        }
        return frames;
    }

    Frames backgrounds()
    {
        auto frames = layers();
        for (auto& frame : frames)
            frame.setOpacity (255);
        return frames;
    }

    Case::Side eachFrame (Frames (*make)(), std::function<void (Canvas&, Canvas&)> work)
    {
        return [=] (benchmark::State& state)
        {
            auto frames = make(), others = layers();
            size_t i = 0;
            for (auto _ : state)
            {
                work (frames[i], others[i]);
                i = (i + 1) % frameCount;
            }
        };
    }

    // The unit in which speeds of different machines compare: one thread copies a frame that isn't in the cache.
    void copyFrames (benchmark::State& state)
    {
        eachFrame (backgrounds, [] (Canvas& to, Canvas& from) { std::copy_n (from._frameData, from._numPixels, to._frameData); }) (state);
    }

    //==============================================================================
    void pixmanOver (Canvas& below, Canvas& above)
    {
        const auto image = [] (pixman_format_code_t format, Canvas& c) { return pixman_image_create_bits (format, width, height, c._frameData, width * 4); };
        auto *source = image (PIXMAN_a8r8g8b8, above), *target = image (PIXMAN_x8r8g8b8, below);
        pixman_image_composite32 (PIXMAN_OP_OVER, source, nullptr, target, 0, 0, 0, 0, 0, 0, width, height);
        pixman_image_unref (source);
        pixman_image_unref (target);
    }

    const Case copy { "C0", "copy of a frame, the unit", 1, copyFrames, copyFrames };

    const Case normal { "C1", "normal blend, opaque background", 0.5,
                        eachFrame (backgrounds, [] (Canvas& below, Canvas& above) { below.BlendNormal (&above, 100); }),
                        eachFrame (backgrounds, pixmanOver) };

    const Case multiply { "C2", "multiply blend, opaque background", 0.5,
                          eachFrame (backgrounds, [] (Canvas& below, Canvas& above)
                          {
                              below.SetBlendMode (BlendMultiply);
                              below.Blend (&above, 100);
                          }),
                          ffmpeg::filter ("blend=all_mode=multiply", AV_PIX_FMT_GBRP, 2) };

    const Case blur { "C3", "Fast Blur 10", 0.5, eachFrame (layers, [] (Canvas& frame, Canvas&) { frame.fastBlur (true, 10, 10); }),
                      ffmpeg::filter ("gblur=sigma=10", AV_PIX_FMT_GBRP) };

    const Case sharpen { "C4", "unsharp mask, radius 1", 0.3,
                         eachFrame (backgrounds, [] (Canvas& frame, Canvas& target) { frame.UnsharpenMask (target._frameData, width, height, 1, 0, 100); }),
                         ffmpeg::filter ("unsharp=7:7:1:7:7:1", AV_PIX_FMT_YUV444P) };

    const Case halve { "C5", "bicubic to half size", 0.2, eachFrame (layers, [] (Canvas& frame, Canvas&)
                       {
                           benchmark::DoNotOptimize (CanvasFunctions::Rescale (frame._frameData, width, height, width / 2, height / 2, FILTER_BICUBIC, 4));
                       }),
                       ffmpeg::scaler (width / 2, height / 2, SWS_BICUBIC) };
}
