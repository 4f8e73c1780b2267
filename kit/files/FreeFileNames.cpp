#include <kit/files/FreeFileNames.h>

using juce::File;
using juce::String;

namespace Utilities
{
    // `base`, or `base` with the sign and the smallest number that gives a free name.
    template <typename IsTaken>
    static String firstFree (const String& base, const char* sign, int number, IsTaken&& isTaken)
    {
        auto name = number == 0 ? base : base + sign + String (number);

        while (isTaken (name))
            name = base + sign + String (++number);

        return name;
    }

    // A link that leads nowhere has its name, too.
    static bool isThere (const String& path)    { return File (path).exists() || File (path).isSymbolicLink(); }

    String getFreeNameFor (const juce::StringArray& endings, const String& basePath)
    {
        constexpr int longestName = 200;    // drives take 255 bytes; the user tells his files apart by their ends
        const auto isTaken = [&] (const String& name)
        {
            return std::any_of (endings.begin(), endings.end(), [&] (auto& ending) { return isThere (name + ending); });
        };
        const auto name = firstFree (basePath, "_", 0, isTaken);
        const bool isLong = name.fromLastOccurrenceOf ("/", false, false).getNumBytesAsUTF8() > longestName;
        return isLong ? firstFree (name.dropLastCharacters (3), "~", 1, isTaken) : name;
    }

    void getUniqueOutputFilename (String& basePath, const String& extension)
    {
        basePath = getFreeNameFor ({ extension }, basePath) + extension;
    }

    String getUniqueOutputFolderName (const String& path)
    {
        return firstFree (path, "_", 0, isThere);
    }
}
