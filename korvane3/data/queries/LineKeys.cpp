#include <korvane3/data/queries/LineKeys.h>

using juce::StringArray;

static const StringArray& ofAllLines()
{
    static const StringArray keys { "id", "name", "description", "type", "contentType", "content_index", "song_length", "sourceFileSize",
                                    "frames", "originalfps", "resx", "resy", "resolution" };
    return keys;
}

static std::map<ProductTypes, StringArray>& byLine()    // complete before main()
{
    static std::map<ProductTypes, StringArray> keys;
    return keys;
}

LineKeys::LineKeys (std::initializer_list<ProductTypes> lines, const StringArray& keys)
{
    for (const auto line : lines)
        byLine().try_emplace (line, ofAllLines()).first->second.mergeArray (keys, true);
}

const StringArray& LineKeys::ofLine (ProductTypes line)
{
    const auto known = byLine().find (line);
    return known != byLine().end() ? known->second : ofAllLines();
}
