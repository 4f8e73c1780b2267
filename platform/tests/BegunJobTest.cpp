#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Folders.h>
#include <testkit/TestKit.h>
#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

using desktop::BegunJob;
using juce::String;
using juce::StringArray;

TEST (BegunJob, IsFoundAfterACrashUntilItIsSettled)
{
    const auto folder = desktop::Folders::maker().getChildFile ("Begun");
    const StringArray note (String ("copying"), String::fromUTF8 ("/Größe\n1"), String());
    std::vector<StringArray> found;
    const auto settle = [&] (const char* kind, bool isSettled)
    {
        found.clear();
        BegunJob::settle (kind, [&] (const StringArray& n) { found.push_back (n); return isSettled; });
        return found.size();
    };

    {
        const BegunJob living ("move", { "mine" });

        if (const auto killed = fork(); killed == 0)
        {
            BegunJob job ("move", { "first" });
            job.note (StringArray (note[0]));
            job.add ({ note[1], note[2] });
            raise (SIGKILL);
        }
        else
            waitpid (killed, nullptr, 0);

        EXPECT_EQ (settle ("install", true), 0u);
        EXPECT_EQ (settle ("move", false), 1u);    // its drive isn't there
        EXPECT_EQ (settle ("move", true), 1u);
        EXPECT_EQ (found[0], note);
        EXPECT_EQ (settle ("move", true), 0u);

        const auto brought = folder.getChildFile ("move-" + juce::Uuid().toString() + ".txt");    // by a package, for instance
        EXPECT_TRUE (brought.replaceWithText ("/home"));
        EXPECT_EQ (settle ("move", true), 0u);
        EXPECT_TRUE (brought.deleteFile());
    }

    EXPECT_FALSE (folder.exists());
    folder.createDirectory();    // by a job that was killed before its note was there
    EXPECT_EQ (settle ("move", true), 0u);
    EXPECT_FALSE (folder.exists());
}

// The user takes over a colleague's settings, or a copy of his own home while a job was cut off. The files that are named there are others.
TEST (BegunJob, CountsOnlyWhereItWasBegun)
{
    const auto folder = desktop::Folders::maker().getChildFile ("Begun"), aside = folder.getSiblingFile ("aside");
    const juce::File from ("/home/anna"), to ("/home/berta");
    const auto settled = []
    {
        StringArray found;
        BegunJob::settle ("test", [&] (auto& note) { found.addArray (note); return true; });
        return found.joinIntoString (" ");
    };

    BegunJob::leave ("test", { "/home/anna/film" });
    ASSERT_TRUE (folder.moveFileTo (aside) && aside.moveFileTo (folder));    // a home that has another name is still the same
    BegunJob::follow (from, to);
    EXPECT_EQ (settled(), "/home/berta/film");

    BegunJob::leave ("test", { "/home/anna/thesis" });
    ASSERT_TRUE (folder.copyDirectoryTo (aside) && folder.deleteRecursively() && aside.moveFileTo (folder));
    const auto copied = folder.findChildFiles (juce::File::findFiles, false)[0];
    const auto ofEarlierVersion = folder.getChildFile ("test-" + juce::Uuid().toString());
    ASSERT_TRUE (copied.copyFileTo (ofEarlierVersion));
    BegunJob::leave ("test", { "mine" });
    BegunJob::follow (from, to);
    EXPECT_EQ (settled(), "mine");
    EXPECT_EQ (copied.loadFileAsString(), "/home/anna/thesis");
    EXPECT_TRUE (ofEarlierVersion.existsAsFile());
    EXPECT_TRUE (folder.deleteRecursively());
}

// Whoever can write above the program's folder can put one of his in its place.
TEST (BegunJob, OfSomebodyElseIsNotSettled)
{
    BegunJob::leave ("test", { "documents" });
    const auto give = [folder = desktop::Folders::maker()] (uid_t owner)
    {
        auto files = folder.getChildFile ("Begun").findChildFiles (juce::File::findFiles, false);
        files.add (folder);
        return std::all_of (files.begin(), files.end(),
                            [=] (auto& file) { return chown (file.getFullPathName().toRawUTF8(), owner, owner) == 0; });
    };
    const auto isSettled = []
    {
        bool isCalled = false;
        BegunJob::settle ("test", [&] (auto&) { return isCalled = true; });
        return isCalled;
    };

    if (! give (12345))
        GTEST_SKIP() << "Only root can give files away.";

    EXPECT_FALSE (isSettled());
    EXPECT_TRUE (give (geteuid()) && isSettled());
}
