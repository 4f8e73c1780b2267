/*
 * Turns the attributes of a layer into numbers, texts and colours, and notes each name that is
 * asked for. checkAllKnown compares the element with those names, so it must come after the layer
 * has read everything.
 */
#include <scenery/Settings.h>

namespace scenery
{
    Palette::Palette (const juce::String& colours)
    {
        for (auto& text : juce::StringArray::fromTokens (colours, " ", ""))
        {
            if ((text.length() != 6 && text.length() != 8) || ! text.containsOnly ("0123456789abcdefABCDEF"))
                throw std::runtime_error (("a colour is written as rrggbb or aarrggbb: " + text).toStdString());

            // Six digits get full alpha: ff8000 becomes ffff8000. The ink is scaled by its alpha,
            // so 80ffffff is white times 128/255.
            const juce::Colour colour ((text.length() == 6 ? 0xff000000 : 0) | (juce::uint32) text.getHexValue32());
            inks.push_back (Ink { colour.getFloatRed(), colour.getFloatGreen(), colour.getFloatBlue(), 1 } * colour.getFloatAlpha());
        }
    }

    Ink Palette::at (float place) const
    {
        // With three colours, 0.75 gives x = 1.5, half of the second and half of the third. At 1
        // no next colour is left, and the last stands alone.
        const auto x = std::clamp (place, 0.0f, 1.0f) * (float) (inks.size() - 1);
        const auto i = std::min ((std::size_t) x, inks.size() - 1);
        const auto part = x - (float) i;
        return i + 1 < inks.size() ? inks[i] * (1 - part) + inks[i + 1] * part : inks[i];
    }

    float Settings::number (const char* name, double otherwise) const
    {
        // Noted even if the element lacks it, as an attribute left out is still a known one.
        asked.insert (name);
        return (float) element.getDoubleAttribute (name, otherwise);
    }

    juce::String Settings::text (const char* name, const char* otherwise) const
    {
        asked.insert (name);
        return element.getStringAttribute (name, otherwise);
    }

    void Settings::checkAllKnown() const
    {
        for (int i = 0; i < element.getNumAttributes(); ++i)
            if (! asked.contains (element.getAttributeName (i)))
                throw std::runtime_error ((element.getTagName() + " knows no " + element.getAttributeName (i)).toStdString());
    }
}
