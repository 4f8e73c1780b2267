// Effects beside their formulas: each at its defaults and at settings that show what it does, on a small picture.
#pragma once

#include <testkit/TestKit.h>
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>
#include <toolkit/Pixels.h>

namespace test
{
    // The channels of original() stay within a byte at this size: x * 25 reaches 250, y * 40
    // reaches 240 and 15 * (x ^ y) reaches 225.
    constexpr int width = 11, height = 7;

    using Picture = std::vector<uint32_t>;
    using Formula = std::function<Picture (const Picture&)>;

    // An attribute by its name, or as "#3" by its position where several have that name.
    using Settings = std::vector<std::pair<juce::String, KeyValueObj>>;

    struct EffectCase
    {
        const char* effect;
        Settings settings;
        Formula formula;
        int tolerance = 0;          // of a colour multiplied by its alpha
    };

    // Opaque, soft and transparent columns in changing colours.
    inline Picture original()
    {
        Picture picture;

        // Row by row, as expectFormulas counts when it names a pixel. The soft columns run from
        // alpha 60 in the top row to 180 in the last. Transparent pixels have colours too, so a
        // change beneath alpha 0 is noticed where the tolerance is 0.
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                picture.push_back (pixel::word (x < 6 ? 255 : x < 9 ? 60 + 20 * y : 0, x * 25, y * 40, x == 4 ? 255 : 15 * (x ^ y)));

        return picture;
    }

    inline const Formula unchanged = [] (auto& p) { return p; };

    template <typename Function>
    Formula eachPixel (Function f)
    {
        // The picture comes by value, so f works in place on a copy. It sees one word at a time
        // and knows nothing of its position.
        return [f] (Picture p)
        {
            std::transform (p.begin(), p.end(), p.begin(), f);
            return p;
        };
    }

    // For kernels that have tests of their own: what they are to be called with.
    inline Formula kernel (std::function<void (Canvas&)> work)
    {
        return [work] (const Picture& p)
        {
            Canvas canvas (p.data(), width, height);
            work (canvas);
            return Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + canvas.getWidth() * canvas.getHeight());
        };
    }

    // Lays the picture as it was over what another formula makes of it.
    inline Formula withOriginal (int percent, const Formula& formula)
    {
        // The formula is captured by value, since the one passed in may be a temporary that is
        // gone when the result is called.
        return [=] (const Picture& p)
        {
            const auto changed = formula (p);
            Canvas canvas (changed.data(), width, height);
            const Canvas before (p.data(), width, height);
            canvas.BlendNormal (&before, percent);
            return Picture (canvas.getFrameBuffer(), canvas.getFrameBuffer() + p.size());
        };
    }

    inline Attribute& attributeOf (const Effect& effect, const juce::String& name)
    {
        // Positions count from 0, so "#3" is the fourth attribute. A search by name gives the
        // first match and passes over groups, which may share a name with an attribute.
        if (name.startsWithChar ('#'))
            return *effect.getAttributeAt (name.substring (1).getIntValue());

        for (int i = 0; i < effect.getNumberOfAttribute(); ++i)
            if (effect.getAttributeAt (i)->name == name && effect.getAttributeAt (i)->type != ATTR_GROUP)
                return *effect.getAttributeAt (i);

        throw std::runtime_error ((effect.GetEffectName() + " has no " + name).toStdString());
    }

    inline std::unique_ptr<Effect> makeEffect (const juce::String& uniqueName, const Settings& settings)
    {
        auto effect = Effect::getEffectByName (uniqueName);

        // Throws, so that a misspelt name ends the test instead of leaving an effect at its
        // defaults.
        if (effect == nullptr)
            throw std::runtime_error (("There is no " + uniqueName).toStdString());

        for (auto& [name, value] : settings)
            attributeOf (*effect, name).SetValue (value);

        return effect;
    }

    inline void expectFormulas (std::span<const EffectCase> cases)
    {
        for (auto& c : cases)
        {
            const auto effect = makeEffect (c.effect, c.settings);
            juce::String what (c.effect);

            for (auto& [name, value] : c.settings)
                what << ", " << name << " " << value.toText (attributeOf (*effect, name).type);

            const auto before = original(), wanted = c.formula (before);
            auto found = before;
            // Effects draw in place, so they get a copy and the formula's input stays as it was.
            effect->render (found.data(), width, height);
            int failures = 0;

            // Three reports are enough for a case. The inner condition also stops within a pixel,
            // where up to four bytes can differ.
            for (size_t i = 0; i < found.size() && failures < 3; ++i)
                for (int shift : { 0, 8, 16, 24 })
                {
                    const auto counted = [=] (uint32_t p)
                    {
                        const auto value = (int) (p >> shift & 255);
                        // With a tolerance, colours count as much as they are seen: 200 at alpha
                        // 60 counts as 200 * 60 / 255 = 47. Each picture is weighed by its own
                        // alpha, and alpha itself is compared as it is. Without one, the bytes
                        // must be equal.
                        return shift == 24 || c.tolerance == 0 ? value : value * pixel::alpha (p) / 255;
                    };

                    if (const auto a = counted (found[i]), b = counted (wanted[i]); std::abs (a - b) > c.tolerance && ++failures < 4)
                        ADD_FAILURE() << what << ": byte " << shift / 8 << " of pixel " << i % width << ", " << i / width << " is " << a
                                      << ", not " << b;
                }
        }
    }
}
