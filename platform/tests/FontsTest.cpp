#include <platform/desktop/FontInstall.h>
#include <testkit/NewFont.h>

using desktop::Fonts;
using juce::File;

static bool isMonospaced (const char* name)
{
    const juce::Font font (name, 20, juce::Font::plain);
    return font.getStringWidthFloat ("iiii") == font.getStringWidthFloat ("mmmm");
}

TEST (Fonts, comeAndGo)
{
    const auto file = test::newFont ("Korvane Testmono");
    const auto name = file.getFileName();
    EXPECT_FALSE (isMonospaced ("Korvane Testmono"));

    for (int round = 0; round < 2; ++round)    // removed fonts can be installed again in the same run
    {
        Fonts::folder().createDirectory();
        EXPECT_TRUE (file.copyFileTo (Fonts::folder().getChildFile (name)));
        Fonts::refresh();
        EXPECT_TRUE (Fonts::isInstalled (name));
        EXPECT_TRUE (isMonospaced ("Korvane Testmono"));

        EXPECT_TRUE (Fonts::remove (name));
        EXPECT_FALSE (Fonts::isInstalled (name));
        EXPECT_FALSE (Fonts::remove (name));
        juce::Typeface::clearTypefaceCache();
        EXPECT_TRUE (isMonospaced ("Korvane Testmono"));    // still drawn
    }

    EXPECT_EQ (Fonts::activate (file.getSiblingFile ("missing.ttf")), 0u);
    EXPECT_FALSE (isMonospaced ("Korvane Runmono "));
    EXPECT_GT (Fonts::activate (test::newFont ("Korvane Runmono ")), 0u);
    EXPECT_TRUE (isMonospaced ("Korvane Runmono "));

    Fonts::endSession();
    EXPECT_FALSE (Fonts::folder().getChildFile (name).exists());
    EXPECT_EQ (Fonts::folder().getParentDirectory().findChildFiles (File::findFiles, true).size(), 0);
}
