/*
 * Holds the blend and matte modes as a table of short GLSL formulas and builds whole fragment
 * programs from them. blendProgram finds a row by name, and the row's rule decides where its
 * formula goes: into the composing ending, into a function for one channel, or into a factor for
 * the background's alpha. The pieces are joined in a fixed order, head, channel function, opening
 * of main, ending, so a formula can use only names that an earlier piece declares. Nothing here
 * touches the device; the result is plain text.
 */
#include <platform/graphics/BlendPrograms.h>

namespace media
{
    namespace
    {
        // Colours are straight and lie in 0..1; b and l are one channel of background and layer, B and L all four, ab and al their
        // alphas (the layer's times the opacity), k the layer's share in the result.
        enum Rule
        {
            normal,      // the text is the result's colour
            function,    // the text is a channel's colour where both are opaque
            matte        // the text is what the background's alpha is multiplied by
        };

        // The rule tells blendProgram how to read the text, so the two must fit: a formula for one
        // channel uses b and l, the others B, L, k or the alphas.
        struct Program
        {
            const char* name;
            Rule rule;
            // Null for a mode whose alpha doesn't follow the common formula; that one gets the
            // ending alphaAdd.
            const char* text;
        };

        // The order here is the order of blendProgramNames. A formula may leave 0..1, as b + l
        // does with two bright colours: it is mixed as it is, and a target with 8-bit channels
        // clamps the outcome.
        const Program programs[] =
        {
            { "BlendNormal",             normal,   "mix (B.rgb, L.rgb, k)" },
            { "BlendDissolve",           normal,   "al < 0.25 && 255.0 * al - 19.0 * round (255.0 * al / 19.0) < epsilon ? L.rgb"
                                                   " : mix (B.rgb, L.rgb, k)" },
            { "BlendAdd",                normal,   "ab * B.rgb + k * L.rgb" },
            { "BlendDarken",             function, "min (b, l)" },
            { "BlendMultiply",           function, "b * l" },
            { "BlendLinearBurn",         function, "max (b + l - 1.0, 0.0)" },
            { "BlendColorBurn",          function, "l < epsilon ? 0.0 : max (1.0 - (1.0 - b) / l, 0.0)" },
            { "BlendLighten",            function, "max (b, l)" },
            { "BlendScreen",             function, "1.0 - (1.0 - b) * (1.0 - l)" },
            { "BlendLinearDodge",        function, "b + l" },
            { "BlendColorDodge",         function, "1.0 - l < epsilon ? 1.0 : min (b / (1.0 - l), 1.0)" },
            { "BlendOverlay",            function, "b < 0.5 ? 2.0 * b * l : 1.0 - 2.0 * (1.0 - b) * (1.0 - l)" },
            { "BlendSoftLight",          function, "b * l + b * (1.0 - (1.0 - b) * (1.0 - l) - b * l)" },
            { "BlendHardLight",          function, "l < 0.5 ? 2.0 * b * l : 1.0 - 2.0 * (1.0 - b) * (1.0 - l)" },
            { "BlendLinearLight",        function, "l > 0.5 ? b + 2.0 * l - 1.0 : b / (1.0 - l)" },
            { "BlendVividLight",         function,
              "l < 0.5 ? max (1.0 - (1.0 - b) / (l + 0.003921568), 0.0) : min (b / (1.0 - l + 0.003921568), 1.0)" },
            { "BlendPinLight",           function, "1.0 - l < epsilon ? 1.0 : l <= 0.5 ? min (2.0 * l, b)"
                                                   " : l > b && b > 0.5 ? 2.0 * l - 1.0 : max (2.0 * l - 1.0, b)" },
            { "BlendDifference",         function, "abs (b - l)" },
            { "BlendExclusion",          function, "b + l - 2.0 * b * l" },
            { "BlendAlphaAdd",           normal,   nullptr },
            { "TrackMatteAlpha",         matte,    "al" },
            { "TrackMatteAlphaInverted", matte,    "1.0 - al" },
            { "TrackMatteLuma",          matte,    "luma * al" },
            { "TrackMatteLumaInverted",  matte,    "1.0 - luma * al" },
            { "BlendStencilAlpha",       matte,    "al" },
            { "BlendStencilLuma",        matte,    "luma * al" },
            { "BlendSilhouetteAlpha",    matte,    "1.0 - al" },
            { "BlendSilhouetteLuma",     matte,    "1.0 - luma * al" },
        };

        // Goes first, as GLSL wants the version before anything else. The uniforms are set by
        // these names when a program is used. Epsilon is far below one step of an 8-bit channel
        // (1/255), so tests against it single out 0 or 1.
        constexpr auto head = R"(#version 330 core
            uniform sampler2D background, layer;
            uniform float opacity;
            uniform bool preserveTransparency;
            out vec4 result;
            const float epsilon = 1.192092896e-07;
        )";

        // Leaves main open; the ending that follows has to close it. texelFetch reads the pixel at
        // the place being drawn, without filtering, so background, layer and target must have the
        // same size.
        constexpr auto begin = R"(
            void main()
            {
                ivec2 at = ivec2 (gl_FragCoord.xy);
                vec4 B = texelFetch (background, at, 0), L = texelFetch (layer, at, 0);
                float ab = B.a, al = L.a * opacity;
        )";

        // Where the background's transparency is kept, the layer only changes colours.
        constexpr auto compose = R"(
                if (al < epsilon || (preserveTransparency && ab < epsilon)) { result = B; return; }
                if (ab < epsilon COVERS)                                    { result = vec4 (L.rgb, preserveTransparency ? ab * al : al); return; }
                float alpha = preserveTransparency ? ab : ab + al - ab * al;
                float k = preserveTransparency ? al : al / alpha;
                result = vec4 (COLOUR, alpha);
            })";

        // Here the alphas are summed and capped, where the other modes use ab + al - ab * al. With
        // ab = 0.5 and al = 0.75 the alpha is 1 and the layer's share 0.75; the common formula
        // would give an alpha of 0.875.
        constexpr auto alphaAdd = R"(
                if (al < epsilon)                          { result = B; return; }
                if (ab < epsilon || 1.0 - al < epsilon)    { result = vec4 (L.rgb, al); return; }
                float alpha = min (ab + al, 1.0);
                result = vec4 (mix (B.rgb, L.rgb, al / alpha), alpha);
            })";
    }

    juce::String blendProgram (const juce::String& entryPoint)
    {
        // The whole name has to match, case included.
        const auto* p = std::find_if (std::begin (programs), std::end (programs), [&] (auto& c) { return entryPoint == c.name; });

        if (p == std::end (programs))
            return {};

        // The function must stand outside main and before it, and after the head, because some
        // formulas use epsilon.
        const auto channel = p->rule == function ? juce::String ("float f (float b, float l) { return ") + p->text + "; }" : juce::String();
        const auto start = head + channel + begin;

        // Has to come before the lines below, which insert the text and can't do so with a null
        // one.
        if (p->text == nullptr)
            return start + alphaAdd;

        // The background keeps its colour and only its alpha is scaled. With ab = 0.8 and al =
        // 0.25, TrackMatteAlpha leaves 0.2 and TrackMatteAlphaInverted 0.6. The weights of luma
        // add up to 1, so white counts in full.
        if (p->rule == matte)
            return start + "float luma = dot (L.rgb, vec3 (0.299, 0.587, 0.114)); result = vec4 (B.rgb, ab * (" + p->text + ")); }";

        // A full layer covers the background, except in modes that mix both colours.
        const bool covers = p->rule == normal && entryPoint != "BlendAdd";
        // A channel function counts only as far as the background is opaque; for the rest the
        // layer shows its own colour. BlendMultiply with b, l, ab and al all 0.5: f gives 0.25,
        // the inner mix 0.375, alpha is 0.75 and k 2/3, so the channel becomes about 0.417.
        return start
               + juce::String (compose)
                     .replace ("COVERS", covers ? "|| 1.0 - al < epsilon" : "")
                     .replace ("COLOUR", p->rule == normal
                                             ? p->text
                                             : "mix (B.rgb, mix (L.rgb, vec3 (f (B.r, L.r), f (B.g, L.g), f (B.b, L.b)), ab), k)");
    }

    const std::vector<juce::String>& blendProgramNames()
    {
        // Built at the first call, which is safe from several threads at once; the reference stays
        // valid afterwards.
        static const auto names = []
        {
            std::vector<juce::String> all;

            for (auto& p : programs)
                all.push_back (p.name);

            return all;
        }();

        return names;
    }
}
