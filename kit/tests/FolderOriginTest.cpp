#include <kit/system/UpdateFiles.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/ProgramsInSettings.h>
#include <platform/desktop/UsersLinks.h>
#include <testkit/TestKit.h>

using desktop::Folders;
using juce::File;

// Somebody else has agreed to it, or he himself on another computer. His own links, programs and backups are others.
TEST (FolderOrigin, WhatWasAgreedToCountsOnlyInItsFolder)
{
    namespace programs = desktop::programsInSettings;
    namespace origin = desktop::folderOrigin;
    const auto place = test::temporaryFolder(), link = place.getChildFile ("link"), editor = place.getChildFile ("editor");
    ASSERT_TRUE (editor.create() && place.createSymbolicLink (link, false) && UpdateFiles::rollBackScript().replaceWithText ("<a/>"));
    ASSERT_TRUE (programs::noteFromElsewhere ({ editor.getFullPathName() }) && programs::agreeTo (editor));
    ASSERT_TRUE (desktop::usersLinks::agreeToLink (link));
    UpdateFiles::noteBackUp();

    for (const auto& folder : { Folders::maker(), Folders::settings() })
        ASSERT_TRUE (origin::note (folder, origin::begunHere) && origin::isKnown (folder));

    const auto isBelieved = [&]
    {
        return std::array { desktop::usersLinks::contain (link), ! programs::isUnknown (editor), UpdateFiles::isBackUpNoted(),
                            origin::isKnown (Folders::maker()), origin::isKnown (Folders::settings()) };
    };
    EXPECT_EQ (isBelieved(), (std::array { true, true, true, true, true }));

    for (const auto& folder : { Folders::maker(), Folders::settings() })
    {
        const auto first = folder.getSiblingFile ("first");    // with the log, which stays open
        ASSERT_TRUE (folder.moveFileTo (first) && first.copyDirectoryTo (folder));
    }

    EXPECT_EQ (isBelieved(), (std::array { false, false, false, false, false }));

    for (const auto& folder : { Folders::maker(), Folders::settings() })    // it is the same folder wherever it lies
        ASSERT_TRUE (folder.deleteRecursively() && folder.getSiblingFile ("first").moveFileTo (folder));

    EXPECT_EQ (isBelieved(), (std::array { true, true, true, true, true }));
    EXPECT_TRUE (UpdateFiles::rollBackScript().deleteFile());
}
