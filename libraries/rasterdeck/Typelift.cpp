/*
 * Turns a picture into a solid body, row by row. ExtrudeRenderer finds for the pixels of a row
 * which visible pixel casts them and notes that origin; ShadeRenderer then lights the sides by the
 * slope at those origins, and the face by its own. The face is laid over the depth, and the
 * finished row goes to a separate buffer, because other rows still read the untouched picture.
 * Both renderers are built once, refer to the configuration and are only read while rows are
 * drawn. The picture is replaced at the very end.
 */
#include <rasterdeck/BlendFormulas.h>
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/ChannelPlane.h>
#include <rasterdeck/Typelift.h>

using namespace pixel;
using Config = StructTypeliftConfigParams_tag;

namespace
{
    using Row = std::vector<uint32_t>;

    // The alpha stays the picture's own; only the colour may change. Without a texture the pixel
    // keeps its colour, and so it does with a fill other than fillsFaceAndDepth, damaged numbers
    // included.
    uint32_t faceColour (const Config& config, long at)
    {
        const auto p = config.pixels[at];
        const auto colour = config.fill != Config::fillsFaceAndDepth ? p
                          : config.fillType == Config::solid ? config.fillColour
                          : config.texture != nullptr ? config.texture[at] : p;
        return (p & 0xff000000) | (colour & 0xffffff);
    }

    //==============================================================================
    // One step along the body, for a row: each key becomes the larger of itself and that of the pixel that the step brings there. A key
    // is an alpha and, below it, how early the step comes.
    template <typename Key>
    struct StepLoop
    {
        WIDEST_VECTORS static void run (Key* keys, const uint32_t* pixels, long count, Key earliness)
        {
            // The alpha stands in bits 16 to 23 and so decides first: 255 at a late step beats 100
            // at an early one, and between equal alphas the nearer step wins. The earliness must
            // fit into the 16 bits below.
            for (long i = 0; i < count; ++i)
                keys[i] = std::max (keys[i], (pixels[i] & 0xff000000) >> 8 | earliness);
        }
    };

    // Follows each pixel back along the body to the shape that casts it.
    class ExtrudeRenderer
    {
    public:
        explicit ExtrudeRenderer (const Config& c) : config (c)
        {
            const auto radians = config.angle * juce::MathConstants<double>::pi / 180, dx = std::sin (radians), dy = -std::cos (radians);
            // Steps begin at 1, as 0 would be the shape itself, and end where their number no
            // longer fits a key. Rounding can bring the same step twice: at 45 degrees, j = 1 and
            // j = 2 both give (1, -1).
            for (int j = 1; j <= std::min (config.depth, (int) lastStep); ++j)
                steps.emplace_back ((long) std::floor (j * dx + 0.5), (long) std::floor (j * dy + 0.5));

            CanvasFunctions::GetVisibleBounds (config.pixels, config.width, config.height, left, top, right, bottom);
            // Until here right and bottom hold a width and a height; from now on they are the
            // first column and row past what is visible.
            right += left;
            bottom += top;
        }

        // `origins` gets the place in the picture from which each pixel was cast.
        void render (long y, Row& row, std::vector<long>& origins) const
        {
            row.assign ((size_t) config.width, 0);
            if (y < top - config.depth || y >= bottom + config.depth)
                return;

            for (size_t step = 0; step < steps.size(); ++step)
            {
                const auto [dx, dy] = steps[step];
                // The visible columns move by dx, and only those that land in the picture are
                // walked. With left = 10, right = 20 and dx = 3, columns 13 to 22 read from 10 to
                // 19.
                const auto first = std::max (0L, left + dx), end = std::min (config.width, right + dx);
                if (const auto from = y - dy; from >= top && from < bottom && first < end)
                    StepLoop<uint32_t>::run (row.data() + first, config.pixels + from * config.width + first - dx, end - first,
                                             lastStep - (uint32_t) step);
            }

            for (long x = 0; x < config.width; ++x)
            {
                auto& p = row[(size_t) x];
                const auto cast = (int) (p >> 16);
                // A transparent source still leaves its earliness in the key, so the word may not
                // be 0 yet.
                if (cast == 0)
                {
                    p = 0;
                    continue;
                }

                // The low bits hold lastStep less the index: 65533 leads back to steps[2]. Places
                // without a body keep whatever origin they had, so origins may be read only where
                // the row has alpha.
                const auto [dx, dy] = steps[lastStep - (p & lastStep)];
                const auto origin = origins[(size_t) x] = (y - dy) * config.width + x - dx;
                const bool hasTexture = config.fillType == Config::textured && config.texture != nullptr;
                // The texture is read where the body pixel lies, the edge colour where it was
                // cast. The edge is made opaque because its alpha is already in `cast`; otherwise
                // 128 would count twice and end near 64. Unknown fill types are drawn as a
                // repeated edge, and so is a missing texture.
                const auto fill = config.fillType == Config::solid ? config.fillColour
                                : hasTexture ? config.texture[y * config.width + x]
                                : faceColour (config, origin) | 0xff000000;
                p = (fill & 0xffffff) | (uint32_t) over255 (alphaAt (cast, percentage (config.opacity)) * alpha (fill)) << 24;
            }
        }

    private:
        static constexpr uint32_t lastStep = 0xffff;

        const Config& config;
        std::vector<std::pair<long, long>> steps;
        long left, top, right, bottom;          // of what is visible
    };

    //==============================================================================
    blendFunction functionFor (CompositeOperator composite)
    {
        static const std::map<CompositeOperator, BlendMode> modes
        {
            { AddCompositeOp, BlendAdd }, { ColorBurnCompositeOp, BlendColorBurn }, { ColorDodgeCompositeOp, BlendColorDodge },
            { ColorizeCompositeOp, BlendColor }, { DarkenCompositeOp, BlendDarken }, { DifferenceCompositeOp, BlendDifference },
            { ExclusionCompositeOp, BlendExclusion }, { HardLightCompositeOp, BlendHardLight }, { HueCompositeOp, BlendHue },
            { LightenCompositeOp, BlendLighten }, { LinearLightCompositeOp, BlendLinearLight }, { LuminizeCompositeOp, BlendLuminosity },
            { MultiplyCompositeOp, BlendMultiply }, { OverlayCompositeOp, BlendOverlay }, { SaturateCompositeOp, BlendSaturation },
            { ScreenCompositeOp, BlendScreen }, { SoftLightCompositeOp, BlendSoftLight }, { LinearDodgeCompositeOp, BlendLinearDodge },
            { LinearBurnCompositeOp, BlendLinearBurn }
        };
        // Operators without an entry, OverCompositeOp among them, blend normally.
        const auto found = modes.find (composite);
        blendFunction function;
        return CanvasFunctions::SetBlendMode_32_LE (found != modes.end() ? found->second : BlendNormal, function);
    }

    // Lights the body. Its relief is the blurred alpha of the shape.
    class ShadeRenderer
    {
    public:
        explicit ShadeRenderer (const Config& c)
            : config (c), relief (c.width, c.height),
              highlight (c.highlightOn, c.highlightColour, c.highlightOpacity, c.highlightLevels, c.highlightOperator),
              shadow (c.shadowOn, c.shadowColour, c.shadowOpacity, c.shadowLevels, c.shadowOperator)
        {
            const auto radians = [] (float degrees) { return degrees * juce::MathConstants<double>::pi / 180; };
            const auto y = radians (config.lightY), z = radians (config.lightZ);
            // A vector of length 1: lightY = 90 points straight at the viewer, lightY = 0 with
            // lightZ = 90 straight up.
            light = { std::cos (y) * std::cos (z), std::cos (y) * std::sin (z), std::sin (y) };

            // In fine steps: whole alphas would show as rings.
            relief.readFrom (config.pixels, [] (uint32_t p) { return alpha (p) * 255; });
            const auto bevel = std::max (1, config.bevelHeight);
            relief.blur ({ .rounds = false }, bevel, bevel);
            relief.blur ({ .rounds = false }, bevel / 2, bevel / 2);
            // Makes the slope independent of the bevel: an alpha that climbs evenly from 0 to 255
            // over 2 * bevel + 1 pixels gets a slope of 1. With a bevel of 2 the relief gains
            // 65025 / 5 = 13005 a pixel, so the neighbours on both sides differ by 26010, and
            // 26010 * 5 / 130050 = 1.
            steepness = (2 * bevel + 1) / (510.0 * 255);
        }

        void shadeFace (long y, Row& row) const
        {
            shade (row, [=, this] (long x)
            {
                const auto [gx, gy] = gradient (x, y);
                if (gx == 0 && gy == 0)
                    return 0.0;         // most of a large face

                // Less light[2], which is what flat ground receives, so that only slopes are lit
                // or shaded.
                return (gx * light[0] + gy * light[1] + light[2]) / std::sqrt (gx * gx + gy * gy + 1) - light[2];
            });
        }

        // The sides have the slope of the edge that casts them.
        void shadeSides (Row& row, const std::vector<long>& origins) const
        {
            shade (row, [&, this] (long x)
            {
                const auto at = origins[(size_t) x];
                const auto [gx, gy] = gradient (at % config.width, at / config.width);
                const auto length = std::sqrt (gx * gx + gy * gy);
                // The side is taken to stand upright on the picture, so light[2] has no part.
                // Halved, the result stays between -0.5 and 0.5.
                return length == 0 ? 0 : (gx * light[0] + gy * light[1]) / length / 2;
            });
        }

    private:
        struct Tone
        {
            Tone (bool isOn, uint32_t c, int opacity, const double (&levels)[3], CompositeOperator composite)
                : colour (c & 0xffffff), blend (functionFor (composite))
            {
                const auto limited = [] (double level) { return (unsigned short) std::clamp (level, 0.0, 255.0); };
                CanvasFunctions::CreateInputGradient_32_LE (strengths.data(), limited (levels[0]), limited (levels[1]), (float) levels[2]);
                // A tone that is off becomes a table of zeros, so shade() needs no second path for
                // it.
                for (auto& strength : strengths)
                    strength = isOn ? (unsigned char) alphaAt (strength, percentage (opacity)) : 0;
            }

            uint32_t at (double slope) const
            {
                // The sign has already chosen between highlight and shadow, so only the size
                // counts: -0.5 reads entry 128. The limit at 1 keeps the index within the table.
                return colour | (uint32_t) strengths[(size_t) std::floor (255 * std::min (1.0, std::abs (slope)) + 0.5)] << 24;
            }

            uint32_t colour;
            blendFunction blend;
            std::array<unsigned char, 256> strengths;
        };

        // Away from the shape's middle: to the right and up.
        std::pair<double, double> gradient (long x, long y) const
        {
            const auto at = [this] (long column, long row)
            {
                return (double) relief.row (std::clamp (row, 0L, config.height - 1))[std::clamp (column, 0L, config.width - 1)];
            };
            // Alpha that falls to the right or upwards gives a positive value; the rows are
            // subtracted the other way round because they count downwards. At the border, the
            // clamped neighbour is the pixel itself.
            return { (at (x - 1, y) - at (x + 1, y)) * steepness, (at (x, y + 1) - at (x, y - 1)) * steepness };
        }

        template <typename Slope>
        void shade (Row& row, const Slope& slopeAt) const
        {
            Row lights (row.size()), shadows (row.size()), shaded (row.size());
            for (size_t x = 0; x < row.size(); ++x)
                if (row[x] > 0xffffff)
                {
                    const auto slope = slopeAt ((long) x);
                    if (slope != 0)
                        (slope > 0 ? lights : shadows)[x] = (slope > 0 ? highlight : shadow).at (slope);
                    // Tones are blended onto an opaque copy, so that they change the colour alone;
                    // the row's own alpha is put back at the end.
                    shaded[x] = row[x] | 0xff000000;
                }

            if (config.effectOnly)
            {
                for (size_t x = 0; x < row.size(); ++x)
                {
                    const auto tone = lights[x] != 0 ? lights[x] : shadows[x];
                    row[x] = (tone & 0xffffff) | (uint32_t) over255 (alpha (tone) * alpha (row[x])) << 24;
                }
                return;
            }

            highlight.blend (shaded.data(), config.width, 1, lights.data(), 100, 0, 0, 0, 0, nullptr);
            shadow.blend (shaded.data(), config.width, 1, shadows.data(), 100, 0, 0, 0, 0, nullptr);
            for (size_t x = 0; x < row.size(); ++x)
                row[x] = (row[x] & 0xff000000) | (shaded[x] & 0xffffff);
        }

        const Config& config;
        ChannelPlane relief;
        const Tone highlight, shadow;
        std::array<double, 3> light;            // to the right, up, to the viewer
        double steepness;
    };
}

bool Typelift::PerformTypelift (const Config& config)
{
    if (config.pixels == nullptr || config.width < 1 || config.height < 1)
        return false;

    const auto stopped = [&] { return config.thread != nullptr && config.thread->threadShouldExit(); };
    const ExtrudeRenderer extrude (config);
    const auto shading = config.shade ? std::make_unique<ShadeRenderer> (config) : nullptr;
    const auto result = WorkMemory ((size_t) (config.width * config.height));

    inRows (config.width, config.height, [&] (long first, long end)
    {
        Row depth, face ((size_t) config.width);
        std::vector<long> origins ((size_t) config.width);

        for (auto y = first; y < end && ! stopped(); ++y)
        {
            // Must come first: it gives `depth` its size and fills the origins that shadeSides
            // reads.
            extrude.render (y, depth, origins);
            if (shading != nullptr)
                shading->shadeSides (depth, origins);

            if (! config.depthOnly)
            {
                for (long x = 0; x < config.width; ++x)
                    face[(size_t) x] = faceColour (config, y * config.width + x);
                if (shading != nullptr)
                    shading->shadeFace (y, face);
                BlendFunctions::Blend_Normal_32_LE (depth.data(), config.width, 1, face.data(), 100, 0, 0, 0, 0, nullptr);
            }
            std::copy (depth.begin(), depth.end(), result.data() + y * config.width);
        }
    });

    // A stop can leave rows of the result unwritten, so it is asked for once more before the
    // picture is replaced.
    if (stopped())
        return false;

    std::copy_n (result.data(), config.width * config.height, config.pixels);
    return true;
}
