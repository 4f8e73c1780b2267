#include <testkit/TestKit.h>

using juce::File;
using juce::String;

namespace
{
    const auto resources = "Program/Korvane 3.0.app/Contents/Resources/";

    void put (const File& file, const String& text)    { ASSERT_TRUE (file.create() && file.replaceWithText (text)); }
}

static String digestOf (const char* text)    { return juce::SHA256 (String (text).toUTF8()).toHexString(); }

// As cmake/Install.cmake does it, with a build of one overlay.
TEST (Install, WritesOverNothingOfTheUsers)
{
    const auto place = test::temporaryFolder(), prefix = place.getChildFile ("prefix"), own = prefix.getChildFile ("lib/korvane3");
    const auto overlays = own.getChildFile (String (resources) + "Overlays"), entries = prefix.getChildFile ("share/applications");
    const auto bin = prefix.getChildFile ("bin"), script = place.getChildFile ("install.cmake");

    for (const auto* name : { "As Before.psd", "Changed.psd" })
    {
        put (place.getChildFile (String (resources) + "Overlays").getChildFile (name), "new");
        put (overlays.getChildFile (name), name);
    }

    put (overlays.getSiblingFile ("Overlays.txt"), digestOf ("As Before.psd") + "  As Before.psd\n");
    put (overlays.getChildFile ("Mine.psd"), "mine");
    put (entries.getChildFile ("korvane3.desktop"), "changed");
    put (entries.getChildFile ("korvane3-rollback.desktop"), "of last install");
    put (own.getChildFile ("Installed.txt"), digestOf ("of last install") + "\n");
    put (bin.getChildFile ("korvane3"), "script");
    ASSERT_TRUE (File::createSymbolicLink (bin.getChildFile ("korvane3-rollback"), "../lib/korvane3/Program/earlier", false));

    put (script, "set(CMAKE_INSTALL_PREFIX [[" + prefix.getFullPathName() + "]])\nset(own lib/korvane3)\nset(bundles [["
                     + place.getChildFile ("Program").getFullPathName() + "]])\ninclude([[" + String::fromUTF8 (PROJECT_FOLDER)
                     + "/cmake/UsersFiles.cmake]])\n"
                     "link_command(korvane3 now)\nlink_command(korvane3-rollback now)\nlink_command(new now)\n");
    const auto install = [&]
    {
        juce::ChildProcess cmake;
        EXPECT_TRUE (cmake.start (juce::StringArray { "cmake", "-P", script.getFullPathName() }));
        const auto output = cmake.readAllProcessOutput();
        EXPECT_TRUE (cmake.waitForProcessToFinish (30000) && cmake.getExitCode() == 0) << output;
        return output;
    };
    const auto messages = install();

    EXPECT_EQ (overlays.getChildFile ("Changed(2).psd").loadFileAsString(), "Changed.psd");
    EXPECT_EQ (entries.getChildFile ("korvane3.desktop(2)").loadFileAsString(), "changed");
    EXPECT_EQ (entries.getNumberOfChildFiles (File::findFiles), 2);
    EXPECT_EQ (overlays.getNumberOfChildFiles (File::findFiles), 3) << "the others keep their names";
    EXPECT_TRUE (overlays.getChildFile ("Mine.psd").exists() && overlays.getChildFile ("As Before.psd").exists());
    EXPECT_EQ (bin.getChildFile ("korvane3").loadFileAsString(), "script");

    for (const auto* link : { "korvane3-rollback", "new" })
        EXPECT_EQ (bin.getChildFile (link).getNativeLinkedTarget(), "../lib/korvane3/Program/now");

    for (const auto* kept : { "Changed(2).psd", "korvane3.desktop(2)", "bin/korvane3 isn't" })
        EXPECT_TRUE (messages.contains (kept)) << messages;

    // From the install on that lists all that it delivers, the rest of the programs can hold files of his, too.
    const String packages ("Program/Korvane 3.0.app/Contents/Packages/");

    for (const auto* name : { "As Before.tzd", "Autumn.tzd" })
    {
        put (place.getChildFile (packages + name), "new");
        put (own.getChildFile (packages + name), name);
    }

    put (place.getChildFile (String (resources) + "Delivered.txt"), "of the build");
    put (own.getChildFile (String (resources) + "Delivered.txt"), digestOf ("As Before.tzd") + "  As Before.tzd\n");
    install();
    EXPECT_EQ (own.getChildFile (packages + "Autumn(2).tzd").loadFileAsString(), "Autumn.tzd");
    EXPECT_EQ (own.getChildFile (packages).getNumberOfChildFiles (File::findFiles), 2);
    EXPECT_EQ (overlays.getParentDirectory().getNumberOfChildFiles (File::findFiles), 2);
}
