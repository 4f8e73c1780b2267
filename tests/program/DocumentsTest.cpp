// Every kind of document is opened by the program as the user starts it.
#include "RunningProgram.h"
#include <testkit/Dialogs.h>
#include <sys/inotify.h>
#include <unistd.h>

using juce::File;
using juce::String;

// The files of a folder that any program has opened since.
class OpenedFiles
{
public:
    explicit OpenedFiles (const File& folder)
    {
        EXPECT_GE (inotify_add_watch (handle, folder.getFullPathName().toRawUTF8(), IN_OPEN), 0);
    }

    ~OpenedFiles()                               { close (handle); }

    const std::set<String>& getNames()
    {
        alignas (inotify_event) char events[4096];

        for (ssize_t size; (size = read (handle, events, sizeof (events))) > 0;)
            for (auto* at = events; at < events + size; at += sizeof (inotify_event) + reinterpret_cast<inotify_event*> (at)->len)
                names.insert (String::fromUTF8 (reinterpret_cast<inotify_event*> (at)->name));

        return names;
    }

private:
    const int handle = inotify_init1 (IN_NONBLOCK | IN_CLOEXEC);
    std::set<String> names;
};

// None of them is sound, so each is read, refused with a message, and the next one's turn comes.
TEST (Program, ReadsEveryKindOfDocumentAtItsStartAndLater)
{
    std::set<String> names;
    juce::StringArray paths;
    const auto folder = test::temporaryFolder();

    for (auto* extension : { "k3b", "tzd", "tzproject", "tzprojects", "tzplugin", "tzmusic", "tzslidewisps", "Vuduverodevo" })
    {
        const auto document = folder.getChildFile (String ("My ") + extension + "." + extension);
        document.replaceWithText ("nothing that could be installed");
        names.insert (document.getFileName());
        paths.add (document.getFullPathName());
    }

    for (const bool byLaterLaunch : { false, true })
    {
        OpenedFiles opened (folder);
        RunningProgram program (byLaterLaunch ? juce::StringArray() : paths);

        if (byLaterLaunch)
        {
            ASSERT_TRUE (test::pumpUntil (RunningProgram::isWindowPainted, 120000));
            EXPECT_EQ (RunningProgram (paths).waitForEnd(), 0);
        }

        EXPECT_TRUE (test::agreeUntil ([&] { return std::ranges::includes (opened.getNames(), names); })) << program.getOutput();
        EXPECT_EQ (program.end(), 0);
    }
}
