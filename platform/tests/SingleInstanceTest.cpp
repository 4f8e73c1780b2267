#include <platform/desktop/Programs.h>
#include "OtherProcess.h"

using desktop::Program;
using desktop::SingleInstance;
using juce::File;
using juce::String;
using juce::StringArray;

// The second process: runs only when the test below starts it.
TEST (SingleInstance, DISABLED_secondLaunch)
{
    EXPECT_FALSE (SingleInstance::claim (Program::korvane, StringArray::fromLines (String::fromUTF8 (std::getenv ("LAUNCHED_WITH")))));
}

static OtherProcess secondLaunch (const String& arguments)
{
    setenv ("LAUNCHED_WITH", arguments.toRawUTF8(), 1);
    return OtherProcess ("SingleInstance.DISABLED_secondLaunch");
}

TEST (SingleInstance, laterLaunchesArriveInTheRunningProgram)
{
    const auto before = File::getCurrentWorkingDirectory();
    const auto folder = test::temporaryFolder();
    folder.setAsCurrentWorkingDirectory();
    const auto document = folder.getChildFile (String::fromUTF8 ("über uns.k3b"));
    document.create();
    std::vector<StringArray> arrived;

    ASSERT_TRUE (SingleInstance::claim (Program::korvane, {}));

    secondLaunch (document.getFileName() + "\na b.tzd\n-r");    // before the program listens; the path is relative

    SingleInstance::onLaunch ([&] (const StringArray& arguments) { arrived.push_back (arguments); });
    EXPECT_TRUE (test::pumpUntil ([&] { return arrived.size() == 1; }));

    // During a modal dialog, and without arguments.
    juce::AlertWindow dialog ("Question", {}, juce::MessageBoxIconType::NoIcon);
    dialog.enterModalState();
    const auto whileModal = secondLaunch ({});
    EXPECT_TRUE (test::pumpUntil ([&] { return arrived.size() == 2; }));
    dialog.exitModalState (0);

    EXPECT_EQ (arrived[0], StringArray (document.getFullPathName(), "a b.tzd", "-r"));
    EXPECT_TRUE (arrived[1].isEmpty());
    SingleInstance::release();
    before.setAsCurrentWorkingDirectory();
}

TEST (SingleInstance, theNameIsFreeAgainForARelaunch)
{
    for (int i = 0; i < 2; ++i)
    {
        EXPECT_TRUE (SingleInstance::claim (Program::downloads, {}));
        SingleInstance::release();
    }
}
