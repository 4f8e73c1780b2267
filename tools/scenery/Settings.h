// The attributes of one layer, and a complaint about any that the layer doesn't know.
#pragma once

#include <scenery/Canvas.h>

namespace scenery
{
    // Colours that go over into one another, evenly spread from 0 to 1.
    class Palette
    {
    public:
        explicit Palette (const juce::String& colours);
        Ink at (float place) const;

    private:
        std::vector<Ink> inks;
    };

    class Settings
    {
    public:
        explicit Settings (const juce::XmlElement& e) : element (e) {}

        float number (const char* name, double otherwise) const;
        juce::String text (const char* name, const char* otherwise = "") const;

        Palette palette (const char* name = "colours", const char* otherwise = "ffffff") const
        {
            return Palette (text (name, otherwise));
        }

        void checkAllKnown() const;

    private:
        const juce::XmlElement& element;
        mutable std::set<juce::String> asked;
    };
}
