// A print document of twenty layers becomes a small picture.
#include <benchmarks/Case.h>
#include <platform/media/Still.h>
#include <qdfcore/Compositor.h>
#include <qdfcore/ImageWriter.h>
#include <qdfcore/PSDImage.h>
#include <rasterdeck/CanvasFunctions.h>
#include <toolkit/WorkPool.h>

namespace
{
    juce::File fixture (const char* name)
    {
        return juce::File::getCurrentWorkingDirectory().getChildFile ("build/release/fixtures").getChildFile (name);
    }

    // Noise without edges, and an ellipse with a soft edge as alpha.
    LayerData makeLayer (juce::Rectangle<int> bounds, LayerData::BlendMode mode)
    {
        constexpr int cell = 200;
        const int width = bounds.getWidth(), height = bounds.getHeight(), columns = width / cell + 2;
        juce::Random random (mode * 100 + bounds.getX());
        std::vector<std::array<int, 3>> grid ((size_t) (columns * (height / cell + 2)));

        for (auto& colour : grid)
            for (auto& channel : colour)
                channel = random.nextInt (256);

        FrameMemory pixels ((size_t) width * (size_t) height);

        inBands (height, 64, [&] (long first, long end)
        {
            for (auto y = (int) first; y < (int) end; ++y)
                for (int x = 0; x < width; ++x)
                {
                    const auto* corner = &grid[(size_t) (y / cell * columns + x / cell)];
                    const int right = x % cell, down = y % cell;
                    const auto dx = 2.0 * x / width - 1, dy = 2.0 * y / height - 1;
                    auto word = (uint32_t) juce::jlimit (0.0, 255.0, 255 * 12 * (0.95 - std::hypot (dx, dy)));

                    for (size_t c = 0; c < 3; ++c)
                    {
                        const int above = corner[0][c] * (cell - right) + corner[1][c] * right;
                        const int below = corner[columns][c] * (cell - right) + corner[columns + 1][c] * right;
                        word = word << 8 | (uint32_t) ((above * (cell - down) + below * down) / (cell * cell));
                    }

                    pixels.data()[(size_t) y * (size_t) width + (size_t) x] = word;
                }
        });

        LayerData layer;
        layer.bounds = bounds;
        layer.blendMode = mode;
        layer.setImageData (std::move (pixels));
        return layer;
    }

    juce::File document()
    {
        const auto file = fixture ("layers.psd");

        if (file.existsAsFile())
            return file;

        constexpr LayerData::BlendMode others[] = { LayerData::MODE_MULTIPLY, LayerData::MODE_SCREEN, LayerData::MODE_OVERLAY,
                                                    LayerData::MODE_DARKEN, LayerData::MODE_LIGHTEN,
                                                    LayerData::MODE_SOFTLIGHT, LayerData::MODE_HARDLIGHT, LayerData::MODE_DIFFERENCE,
                                                    LayerData::MODE_COLORDODGE };
        PSDImage image;
        image.width = 5000;
        image.height = 3400;

        for (int i = 0; i < 20; ++i)
        {
            const auto bounds = i < 7 ? juce::Rectangle<int> (5000, 3400) : juce::Rectangle<int> ((i - 7) * 150, (i - 7) * 90, 2000, 1500);
            image.layers.push_back (makeLayer (bounds, i % 5 < 2 ? LayerData::MODE_NORMAL : others[i % std::size (others)]));
        }

        PSDWriter().exportImage (image, file);
        return file;
    }

    void flatten (benchmark::State& state)
    {
        const auto file = document();

        for (auto _ : state)
        {
            PSDImage image;

            if (image.loadFile (file) != 0 || image.getLayerCount() != 20)
                return state.SkipWithError ("the document can't be read");

            const auto picture = composite (image);
            const auto small = CanvasFunctions::Rescale (picture->data(), image.width, image.height, 1000, 680, FILTER_LANCZOS3, 4);
            media::writeStill (fixture ("ours.png"), 'PNGf', { small.get(), 1000, 680 }, {});
        }
    }

    void flattenWithImageMagick (benchmark::State& state)
    {
        document();
        Case::command ("cd build/release/fixtures && MAGICK_CONFIGURE_PATH=magick convert 'layers.psd[1-20]' -background none -flatten "
                       "-resize 1000x peer.png") (state);
    }

    const Case layers { "B", "layered document, flattened, 1000 wide", 0.08, flatten, flattenWithImageMagick };
    [[maybe_unused]] const bool isLong = (const_cast<Case&> (layers).once(), true);
}
