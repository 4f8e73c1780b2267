// Two volumes can bring fonts of the same name with other letters. So a text that is written with the font of a volume names that by its
// contents, too. Where it isn't at hand, the one with its name stands in. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    struct VeryFont
    {
        // In memory the contents go along with the style: whatever tells fonts apart by their styles tells these apart.
        static juce::Font with (juce::Font, const juce::String& contents);
        static juce::String contentsOf (const juce::Font&);    // none: any font of its name will do
        static juce::String styleOf (const juce::Font&);       // as the user knows it

        // A family may lack the style. Then one of its others is drawn, and stays when somebody's font brings the missing one.
        static juce::Font drawnIn (juce::Font, const juce::String& style);
        static juce::String drawnStyleOf (const juce::Font&);  // the font's own one, unless another stands in

        static juce::String describe (const juce::File&);      // its contents; none: it can't be read
        static void add (const juce::String& contents, const juce::File&);
        static bool isAtHand (const juce::String& contents);

        static bool isThere (const juce::Font&);      // that one, and not another of its name
        static bool isMissing (const juce::Font&);    // neither, when any font of its name will do
        static juce::Typeface::Ptr open (const juce::Font&);
    };
}
