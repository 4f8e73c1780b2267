/*
 * Fits names into one line of a message: line breaks become blanks, and with the usual limit of
 * 200 a name of 300 characters keeps its first and last 100.
 */
#include <platform/desktop/ShownNames.h>
#include <platform/InPlace.h>

namespace desktop
{
    using juce::String;

    String asShown (const String& name, int longest)
    {
        const auto breaks = String::fromUTF8 ("\n\r\v\f\xc2\x85\xe2\x80\xa8\xe2\x80\xa9");
        const auto shown = name.length() > longest ? name.substring (0, longest / 2) + "..." + name.getLastCharacters (longest / 2) : name;
        return shown.replaceCharacters (breaks, String::repeatedString (" ", breaks.length()));
    }

    String asShown (const juce::File& place)    { return asShown (inPlace::readablePathOf (place)); }
}
