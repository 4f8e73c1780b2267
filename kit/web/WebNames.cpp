/*
 * Prepares texts for web addresses, by replacing characters or by parting words at capitals.
 */
#include <kit/web/WebNames.h>

using juce::String;

namespace Utilities
{
    String getSpaceCharsForUrl (const String& text, bool splitWords)
    {
        if (! splitWords)
            return text.replace (" ", "%20").replace ("\n", "<br>");

        String result;

        for (auto c = text.getCharPointer(); ! c.isEmpty(); ++c)
        {
            // Each capital after the start counts: "SummerHD" becomes "Summer%20H%20D".
            if (c.isUpperCase() && result.isNotEmpty())
                result << "%20";

            result << String::charToString (*c);
        }

        return result;
    }
}
