#include <platform/desktop/Answers.h>
#include <testkit/TestKit.h>
#include <fcntl.h>
#include <unistd.h>

static std::atomic<bool> isSilent { false };

// In place of the system's own: a network drive whose server can go.
extern "C" int access (const char* path, int mode) noexcept
{
    while (isSilent && std::strstr (path, "Network drive") != nullptr)
        usleep (1000);

    return faccessat (AT_FDCWD, path, mode, 0);
}

TEST (Answers, NobodyWaitsTwiceForASilentDrive)
{
    const auto drive = test::temporaryFolder().getChildFile ("Network drive");
    drive.createDirectory();
    EXPECT_TRUE (desktop::answers (drive.getChildFile ("missing")));

    isSilent = true;
    EXPECT_FALSE (desktop::answers (drive));

    const auto start = juce::Time::getMillisecondCounter();
    EXPECT_FALSE (desktop::answers (drive.getChildFile ("Loops")));
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 200u);
    EXPECT_TRUE (desktop::answers (drive.getParentDirectory()));

    isSilent = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return desktop::answers (drive); }));
}
