#include <platform/desktop/Fonts.h>
#include <testkit/TestKit.h>

using desktop::Fonts;
using juce::File;

// A monospaced font under a name that no machine has, so that it is certainly new.
static File newFont (const char* name)
{
    juce::MemoryBlock data;
    EXPECT_TRUE (File ("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf").loadFileAsData (data));
    std::string_view bytes (static_cast<const char*> (data.getData()), data.getSize());

    for (int width : { 1, 2 })    // the font holds its name as bytes and as UTF-16
    {
        const auto wide = [&] (std::string_view text)
        {
            std::string result;

            for (char c : text)
                result += std::string (std::size_t (width - 1), '\0') + c;

            return result;
        };

        for (auto at = bytes.find (wide ("DejaVu Sans Mono")); at != bytes.npos; at = bytes.find (wide ("DejaVu Sans Mono")))
            data.copyFrom (wide (name).data(), int (at), std::size_t (16 * width));
    }

    const auto file = test::temporaryFolder().getChildFile (juce::String (name) + ".ttf");
    file.replaceWithData (data.getData(), data.getSize());
    return file;
}

static bool isMonospaced (const char* name)
{
    const juce::Font font (name, 20, juce::Font::plain);
    return font.getStringWidthFloat ("iiii") == font.getStringWidthFloat ("mmmm");
}

TEST (Fonts, comeAndGo)
{
    const auto file = newFont ("Korvane Testmono");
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
    EXPECT_GT (Fonts::activate (newFont ("Korvane Runmono ")), 0u);
    EXPECT_TRUE (isMonospaced ("Korvane Runmono "));

    Fonts::endSession();
    EXPECT_FALSE (Fonts::folder().getChildFile (name).exists());
    EXPECT_EQ (Fonts::folder().getParentDirectory().findChildFiles (File::findFiles, true).size(), 0);
}
