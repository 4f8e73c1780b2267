/*
 * Tests how the program starts anew after an update and how it hands over to the updates manager
 * before it opens documents. The fixture lays shell scripts in the place of both programs, which
 * append their name and arguments to one text file, so a test can read what was started. The
 * marker file Install.ini is the other shared state: its presence and text decide what happens.
 * Programs start asynchronously, so the tests pump messages until the text file tells of them.
 */
#include <korvane3/shell/ApplicationUpdates.h>
#include <kit/system/UpdateFiles.h>
#include <platform/ProcessLock.h>
#include <platform/desktop/Programs.h>
#include <widgetry/skin/SkinSelector.h>
#include <testkit/Dialogs.h>
#include <fcntl.h>
#include <unistd.h>

using desktop::Program;
using juce::File;
using juce::String;

namespace
{
    // An installation of its own, whose programs write down how they are started.
    struct Updates : testing::Test
    {
        Updates()
        {
            // Asked before the installation exists, since the answer is another one once it does.
            // The link made below leads from the new place back to this one; were both the same,
            // it could not be made.
            const auto resources = desktop::Folders::resources();
            installation.createDirectory();

            for (auto program : { Program::korvane, Program::updates })
            {
                const auto file = desktop::Programs::file (program);
                file.create();
                // A start without arguments writes the name and a space, hence the trim() where it
                // is read. The line feed is given because JUCE writes CR LF by default, and the
                // carriage return would become part of the shell's name.
                file.replaceWithText ("#!/bin/sh\necho \"$(basename \"$0\") $*\" >> '" + started.getFullPathName() + "'\n", false,
                                      false, "\n");
                file.setExecutePermission (true);
            }

            EXPECT_TRUE (resources.createSymbolicLink (desktop::Folders::resources(), false));
        }

        ~Updates() override
        {
            // Links are not followed here, so a link inside leaves its target alone. The
            // installation has to be gone before the skin is read again.
            installation.deleteRecursively();
            marker.deleteFile();
            SkinSelector::getSkinInstance().getValuesFromXml();    // from where it really lies
        }

        const File installation = File (String::fromUTF8 (std::getenv ("KORVANE_ROOT"))).getChildFile ("Program");
        const File started = test::temporaryFolder().getChildFile ("started.txt");
        const File marker = File (Utilities::GetDownLoadsFolderPath()).getChildFile ("Install.ini");
    };
}

TEST_F (Updates, TheProgramStartsAnewWhenAnUpdateAsksForIt)
{
    // The order is taken by its exact spelling: ReStart gives way to a cmd line with the quoted
    // list, lines before it stay, and restart in small letters changes nothing.
    const struct { const char *orders, *left; bool starts; } cases[]
    {
        { "ReStart",                         "cmd=\"/a/list.k3b\"", true },
        { "version=\"3.90\"\nReStart",       "version=\"3.90\"\ncmd=\"/a/list.k3b\"", true },
        { "version=\"3.90\"\nrestart",       "version=\"3.90\"\nrestart", false }
    };

    for (const auto& c : cases)
    {
        started.deleteFile();
        marker.create();
        marker.replaceWithText (c.orders, false, false, "\n");
        ApplicationUpdates::restartIfWanted ("/a/list.k3b");
        EXPECT_EQ (marker.loadFileAsString(), c.left);
        EXPECT_EQ (test::pumpUntil ([&] { return started.loadFileAsString().trim() == "Korvane3"; }, c.starts ? 10000 : 100), c.starts);
    }

    marker.deleteFile();
    ApplicationUpdates::restartIfWanted ("/a/list.k3b");
    EXPECT_FALSE (marker.exists());
}

TEST_F (Updates, UpdatesThatLieReadyAreInstalledFirst)
{
    EXPECT_FALSE (ApplicationUpdates::InstallKorvaneUpdates ({ "/a/first.k3b" }));
    marker.create();
    EXPECT_FALSE (ApplicationUpdates::InstallKorvaneUpdates ({ "/a/list.k3b -r" })) << "an install asks questions";

    const auto another = started.getSiblingFile ("My \"other\" one");
    ASSERT_TRUE (another.createDirectory());
    marker.replaceWithText ("version=\"3.90\"\ninstallation=" + another.getFullPathName().quoted());
    EXPECT_FALSE (ApplicationUpdates::InstallKorvaneUpdates ({})) << "they wait for the user's other installation";
    // A folder that is gone can't wait for these updates, so this installation takes them from
    // here on.
    marker.replaceWithText ("version=\"3.90\"\ninstallation=" + another.getChildFile ("gone").getFullPathName().quoted());

    {
        ASSERT_TRUE (desktop::SingleInstance::claim (Program::updates, {}));
        const juce::ScopeGuard ending { [] { desktop::SingleInstance::release(); } };
        EXPECT_FALSE (ApplicationUpdates::InstallKorvaneUpdates ({ "/a/list.k3b -r" })) << "only its last message stands there";
        EXPECT_TRUE (UpdateFiles::begunInstall().create());
        EXPECT_TRUE (ApplicationUpdates::InstallKorvaneUpdates ({ "/a/list.k3b -r" })) << "the programs are being replaced";
        EXPECT_TRUE (UpdateFiles::begunInstall().deleteFile());
        ApplicationUpdates::takeKeptDocuments();

        EXPECT_TRUE (ApplicationUpdates::InstallKorvaneUpdates ({ "/a/list.k3b", "/a/\"b\".tzd" }));
        EXPECT_TRUE (ApplicationUpdates::InstallKorvaneUpdates ({ "/a/list.k3b", "/c.tzd" }));
        // list.k3b was handed over twice and is kept once, at its first place. The quotes around b
        // show that such names survive being written down.
        EXPECT_EQ (ApplicationUpdates::takeKeptDocuments().joinIntoString (","), "/a/list.k3b,/a/\"b\".tzd,/c.tzd");
        EXPECT_TRUE (ApplicationUpdates::takeKeptDocuments().isEmpty());
        EXPECT_TRUE (desktop::Folders::settings().getChildFile ("OpenAfterUpdate.json").replaceWithText ("[\"/a/list.k3b -r\"]"));
        EXPECT_TRUE (ApplicationUpdates::takeKeptDocuments().isEmpty()) << "somebody else's";
        EXPECT_TRUE (test::pumpUntil ([&] { return started.loadFileAsString().startsWith ("fetchwarden INSTALL"); }));
    }

    // One that ends at once, as without a library, or that isn't there at all
    const test::ModalAnswers answers ({ test::saying ("updates manager doesn't start"), test::saying ("Don't have rights") });
    // The claim is released by now and the script ends without making one, which counts as a
    // failed start: no document is kept, and the marker stays for another try.
    EXPECT_FALSE (ApplicationUpdates::InstallKorvaneUpdates ({ "/a/list.k3b" }));
    EXPECT_TRUE (ApplicationUpdates::takeKeptDocuments().isEmpty());
    EXPECT_TRUE (marker.exists());
    desktop::Programs::file (Program::updates).deleteFile();
    EXPECT_FALSE (ApplicationUpdates::InstallKorvaneUpdates ({}));
}

// Its last message was left open there, and would have to be read first.
TEST_F (Updates, TheProgramStartsThoughTheUpdatesManagerWaitsAtAnotherScreen)
{
    marker.create();
    const auto lock = desktop::Folders::maker().getChildFile (".fetchwarden.lock");
    EXPECT_TRUE (lock.replaceWithText ("socket\nsecret\nthe office\n0\n", false, false, "\n"));
    // The lock ends when this descriptor is closed. O_CLOEXEC keeps the descriptor out of programs
    // that are started meanwhile.
    const int held = open (lock.getFullPathName().toRawUTF8(), O_RDWR | O_CLOEXEC);
    EXPECT_TRUE (desktop::processLock::take (held));
    EXPECT_FALSE (ApplicationUpdates::InstallKorvaneUpdates ({}));
    EXPECT_TRUE (marker.exists());
    close (held);
    EXPECT_TRUE (lock.deleteFile());
}
