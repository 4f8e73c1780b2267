// Single pixel kernels beside the libraries that do the same, in one process.
#include <benchmarks/Case.h>
#include <benchmarks/Ffmpeg.h>
#include <edgecrisp/tests/PlainGaussian.h>
#include <pixman.h>
#include <rasterdeck/tests/PlainFormulas.h>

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
            // Made once for all repetitions; kernels work in place, and their speed doesn't depend on what the frames show.
            static std::map<Frames (*)(), Frames> made;
            auto &frames = made.try_emplace (make).first->second, &others = made.try_emplace (nullptr).first->second;
            for (auto [known, source] : { std::pair (&frames, make), { &others, layers } })
                if (known->empty())
                    *known = source();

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
        const auto image = [] (pixman_format_code_t format, Canvas& c)
        {
            return pixman_image_create_bits (format, width, height, c._frameData, width * 4);
        };

        auto *source = image (PIXMAN_a8r8g8b8, above), *target = image (PIXMAN_x8r8g8b8, below);
        pixman_image_composite32 (PIXMAN_OP_OVER, source, nullptr, target, 0, 0, 0, 0, 0, 0, width, height);
        pixman_image_unref (source);
        pixman_image_unref (target);
    }

    //==============================================================================
    // A kernel that is wrong has no speed: each case first compares a small picture with the formula as it is written down.
    Case::Side checked (bool (*isRight)(), Case::Side side)
    {
        return [=] (benchmark::State& state)
        {
            if (! isRight())
                return state.SkipWithError ("the result is wrong");
            side (state);
        };
    }

    constexpr int smallWidth = 310, smallHeight = 200;

    test::Pixels smallPicture (int seed, bool opaque)
    {
        auto pixels = test::randomPixels (smallWidth * smallHeight, seed);
        for (auto& p : pixels)
            p |= opaque ? 0xff000000 : 0;
        return pixels;
    }

    template <BlendMode mode>
    bool blendIsRight()
    {
        auto below = smallPicture (1, true), above = smallPicture (2, false), wanted = below;
        for (size_t i = 0; i < wanted.size(); ++i)
            for (int shift = 0; shift < 24; shift += 8)
            {
                const auto d = below[i] >> shift & 255, s = above[i] >> shift & 255, k = above[i] >> 24;
                const auto mixed = ((mode == BlendMultiply ? d * s / 255 : s) * k + d * (255 - k)) / 255;
                wanted[i] = (wanted[i] & ~(255u << shift)) | mixed << shift;
            }

        blendFunction function;
        CanvasFunctions::SetBlendMode_32_LE (mode, function) (below.data(), smallWidth, smallHeight, above.data(), 100, 0, 0, 0,
                                                              0, nullptr);
        return below == wanted;
    }

    bool blurIsRight()
    {
        auto pixels = smallPicture (3, false);
        const auto wanted = test::plainBlur (pixels, smallWidth, smallHeight, 3, true, 10, 10);
        CanvasFunctions::FastBlur_32_LE (pixels.data(), smallWidth, smallHeight, true, 10, 10);
        return pixels == wanted;
    }

    bool sharpeningIsRight()
    {
        const auto pixels = smallPicture (4, true), blurred = test::plainGaussian (pixels, smallWidth, smallHeight, 1, 1);
        test::Pixels sharp (pixels.size()), wanted (pixels.size());
        CanvasFunctions::UnsharpenMask (pixels.data(), smallWidth, smallHeight, sharp.data(), smallWidth, smallHeight, 1, 0, 100);
        for (size_t i = 0; i < wanted.size(); ++i)
            for (int shift = 0; shift < 32; shift += 8)
            {
                const auto c = (int) (pixels[i] >> shift & 255);
                wanted[i] |= (uint32_t) std::clamp (2 * c - (int) (blurred[i] >> shift & 255), 0, 255) << shift;
            }
        return sharp == wanted;
    }

    bool halvingIsRight()
    {
        const auto pixels = smallPicture (5, true);
        const auto wanted = test::rescaledByFreeImage (pixels, smallWidth, smallHeight, smallWidth / 2, smallHeight / 2, FILTER_BICUBIC);
        const auto half = CanvasFunctions::Rescale (pixels.data(), smallWidth, smallHeight, smallWidth / 2, smallHeight / 2,
                                                    FILTER_BICUBIC, 4);
        return test::largestDifference (half.get(), wanted.data(), (long) wanted.size()) <= 1;
    }

    //==============================================================================
    Case copy { "C0", "copy of a frame, the unit", 1.1, copyFrames, copyFrames };      // both sides are the same, but for chance

    Case normal { "C1", "normal blend, opaque background", 0.5,
                        checked (blendIsRight<BlendNormal>,
                                 eachFrame (backgrounds, [] (Canvas& below, Canvas& above) { below.BlendNormal (&above, 100); })),
                        eachFrame (backgrounds, pixmanOver) };

    Case multiply { "C2", "multiply blend, opaque background", 0.5,
                          checked (blendIsRight<BlendMultiply>, eachFrame (backgrounds, [] (Canvas& below, Canvas& above)
                          {
                              below.SetBlendMode (BlendMultiply);
                              below.Blend (&above, 100);
                          })),
                          ffmpeg::filter ("blend=all_mode=multiply", AV_PIX_FMT_GBRP, 2) };

    Case blur { "C3", "Fast Blur 10", 0.35,
                      checked (blurIsRight, eachFrame (layers, [] (Canvas& frame, Canvas&) { frame.fastBlur (true, 10, 10); })),
                      ffmpeg::filter ("gblur=sigma=10", AV_PIX_FMT_GBRP) };

    Case sharpen { "C4", "unsharp mask, radius 1", 0.07,
                         checked (sharpeningIsRight, eachFrame (backgrounds, [] (Canvas& frame, Canvas& target)
                                                                { frame.UnsharpenMask (target._frameData, width, height, 1, 0, 100); })),
                         ffmpeg::filter ("unsharp=7:7:1:7:7:1", AV_PIX_FMT_YUV444P) };

    Case halve { "C5", "bicubic to half size", 0.2,
                       checked (halvingIsRight, eachFrame (layers, [] (Canvas& frame, Canvas&)
                       {
                           benchmark::DoNotOptimize (CanvasFunctions::Rescale (frame._frameData, width, height, width / 2, height / 2,
                                                                               FILTER_BICUBIC, 4));
                       })),
                       ffmpeg::scaler (width / 2, height / 2, SWS_BICUBIC) };

    [[maybe_unused]] const auto allAreBrief = []
    {
        for (auto* c : { &copy, &normal, &multiply, &blur, &sharpen, &halve })
            c->brief();

        return true;
    }();
}
