/*
 * Draws drop shadows and inner shadows in place, both through castShadow. It reads one channel
 * from the picture's alphas, moved and scaled by the opacity, blurs it, and only then rewrites the
 * pixels, each from its old value and the shadow's word at that place. The two entry points differ
 * in which alphas cast and in how the two words are joined.
 */
#include <rasterdeck/BlendFormulas.h>
#include <rasterdeck/CanvasFunctions.h>
#include <rasterdeck/ChannelPlane.h>

using namespace pixel;

namespace
{
    using blending::Over, blending::Normal;

    // Casts a shadow from what `caster` makes of each alpha, and makes each pixel anew from itself and the shadow's pixel.
    template <typename Caster, typename Compose>
    void castShadow (uint32_t* pixels, long width, long height, const DropShadowArg& arg, Caster caster, Compose compose)
    {
        if (pixels == nullptr || width < 1 || height < 1)
            return;

        // acos (0) is a quarter turn, so this makes radians of degrees. Angle 90 and distance 10
        // give dx = 10, dy = 0.
        const auto angle = arg.angle * std::acos (0.0) / 90;
        const auto dx = (long) (arg.distance * std::sin (angle) + 0.5), dy = (long) (-arg.distance * std::cos (angle) + 0.5);

        // On the scale of the weighted blurs, so that a shadow's edge is the edge of a blurred picture.
        ChannelPlane shadow (width, height);
        shadow.readMoved (pixels, dx, dy,
                          [=, opacity = percentage (arg.opacity)] (uint32_t p) { return 255 * alphaAt (caster (alpha (p)), opacity); });
        shadow.blur ({ .edges = BoxFilter::Edges::fading }, arg.radius, arg.radius);
        shadow.writeTo (pixels, [=, colour = arg.color & 0xffffff] (uint32_t p, int value)
                        { return compose (p, colour | (uint32_t) over255 (value + 127) << 24); });
    }
}

void CanvasFunctions::DropShadow_32_LE (uint32_t* pixels, long width, long height, DropShadowArg& arg)
{
    const auto cast = [&] (auto compose) { castShadow (pixels, width, height, arg, [] (int a) { return a; }, compose); };

    if (! arg.shadowOnly)
        cast ([] (uint32_t p, uint32_t shadow) { return Over<Normal>::of (shadow, p, 100); });
    else if (arg.knocksOutDropShadow)
        cast ([] (uint32_t p, uint32_t shadow)
        {
            // The more the picture covers, the less shadow is left: alpha 128 over a shadow of 200
            // gives 127 * 200 >> 8 = 99, and an opaque pixel gives 0.
            return (shadow & 0xffffff) | (uint32_t) ((255 - alpha (p)) * alpha (shadow) >> 8) << 24;
        });

    else
        cast ([] (uint32_t, uint32_t shadow) { return shadow; });
}

void CanvasFunctions::InnerShadow_32_LE (uint32_t* pixels, long width, long height, DropShadowArg& arg)
{
    castShadow (pixels, width, height, arg, [] (int a) { return 255 - a; }, [shadowOnly = arg.shadowOnly] (uint32_t p, uint32_t shadow)
    {
        // The smaller alpha keeps the shadow within the shape: 80 in the picture and 200 in the
        // shadow give 80.
        const auto inside = smaller (alpha (p), alpha (shadow));
        const auto stencilled = inside == 0 ? 0 : (shadow & 0xffffff) | (uint32_t) inside << 24;
        return shadowOnly ? stencilled : Over<Normal>::of (p, stencilled, 100);
    });
}
