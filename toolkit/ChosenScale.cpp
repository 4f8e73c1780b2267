/*
 * Takes the first source that names a scale. The resolution counts against 96 dpi in steps of a
 * half: 120 gives 2.5, rounded to 3, halved to 1.5.
 */
#include <toolkit/toolkit.h>
#include <toolkit/ChosenScale.h>

double getChosenScale (const char* resources, int windowScale)
{
    if (const auto scale = juce::String (std::getenv ("GDK_SCALE")).getIntValue(); scale > 0)
        return std::min (scale, 8);

    // A 1 isn't final yet: the resolution below may still raise it.
    if (windowScale > 1)
        return windowScale;

    // Some desktops leave their window scale at 1 and only raise the resolution.
    for (auto& line : juce::StringArray::fromLines (juce::String::fromUTF8 (resources)))
        if (line.upToFirstOccurrenceOf (":", false, false).trim() == "Xft.dpi")
            if (const auto dpi = line.fromFirstOccurrenceOf (":", false, false).getDoubleValue(); dpi > 0)
                return juce::jlimit (1.0, 8.0, std::round (dpi / 96 * 2) / 2);

    return windowScale;
}
