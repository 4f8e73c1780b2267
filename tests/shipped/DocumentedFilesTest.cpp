#include <testkit/TestKit.h>
#include <regex>

using juce::File;

static File project()    { return juce::String::fromUTF8 (PROJECT_FOLDER); }

// Documents leave out the ending of source files, and the folder of the main program.
static bool isThere (const juce::String& name)
{
    for (const auto& folder : { project(), project().getChildFile ("korvane3") })
        for (const auto* ending : { "", ".h", ".cpp" })
            if (folder.getChildFile (name + ending).exists())
                return true;

    return false;
}

TEST (DocumentedFiles, AreWhereTheArchitectureNamesThem)
{
    const auto text = project().getChildFile ("docs/architecture.md").loadFileAsString().toStdString();
    const std::regex path ("`([A-Za-z0-9_.]+/[A-Za-z0-9_./]*)`");
    int numNamed = 0;

    for (std::sregex_iterator named (text.begin(), text.end(), path), end; named != end; ++named)
        if (const juce::String name ((*named)[1].str()); ! name.startsWith ("build/"))    // what a build makes
        {
            ++numNamed;
            EXPECT_TRUE (isThere (name)) << name << " was renamed or removed: docs/architecture.md still names it";
        }

    EXPECT_GT (numNamed, 0);
}
