#include <korvane3/products/projects/ProjectNames.h>

using juce::String;

String getSrcResfromFileName (const String& name, ResolutionForm form)
{
    struct Resolution { const char *code, *size, *rate; };
    static constexpr Resolution known[] { { "HDV30", "1920 x 1080", "29.97" }, { "HD30", "1920 x 1080", "23.976" },
                                          { "HDV24", "1280 x 720", "29.97" }, { "HD24", "1280 x 720", "23.976" } };

    const auto code = name.substring (name.lastIndexOfChar ('_') + 1);

    for (const auto& resolution : known)
        if (code == resolution.code)
            return form == ResolutionForm::inLists ? String (resolution.size) + " / " + resolution.rate + " "
                                                   : String (resolution.size) + " ( " + resolution.rate + " )";

    return name;
}

int GetFpsSelected (const String& name)
{
    const auto rate = name.fromFirstOccurrenceOf ("(", false, false).upToFirstOccurrenceOf (")", false, false);
    return rate == "25" ? 25 : rate == "29.97" ? 2997 : rate == "23.976" ? 23976 : 0;
}
