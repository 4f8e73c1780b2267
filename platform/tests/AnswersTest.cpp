#include <platform/desktop/Answers.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/TestKit.h>

TEST (Answers, NobodyWaitsTwiceForASilentDrive)
{
    const auto drive = test::temporaryFolder().getChildFile ("Network drive");
    drive.createDirectory();
    EXPECT_TRUE (desktop::answers (drive.getChildFile ("missing")));

    test::isDriveSilent = true;
    EXPECT_FALSE (desktop::answers (drive));

    const auto start = juce::Time::getMillisecondCounter();
    EXPECT_FALSE (desktop::answers (drive.getChildFile ("Loops")));
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 200u);
    EXPECT_TRUE (desktop::answers (drive.getParentDirectory()));

    test::isDriveSilent = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return desktop::answers (drive); }));
}
