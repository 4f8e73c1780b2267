// Starts programs, tells whether one of ours runs, and sees to it that each of them runs only once. No command ever
// passes through a shell.
#pragma once

#include <platform/desktop/Folders.h>
#include <future>

namespace desktop
{
    struct Programs
    {
        static juce::File file (Program);            // the executable inside its bundle
        static juce::String bundle (Program);        // the bundle's folder name

        // Not waited for; false when it could not be started.
        static bool start (const juce::File& program, const juce::StringArray& arguments, const juce::File& folder = {});

        // Its exit status, once it has ended; 128 + the signal that ended it; -1: it could not be started.
        static std::future<int> begin (const juce::File& program, const juce::StringArray& arguments, const juce::File& folder = {});

        // Waits for that, and gives up after so many seconds: -1.
        static int run (const juce::File& program, const juce::StringArray& arguments, const juce::File& folder = {}, int longestSeconds = 3600);

        // Both mean the program of this user that has claimed to be the single instance.
        static bool isRunning (Program);
        static bool hasEnded (Program, int longestSeconds);    // waits for that; false: it goes on
        static bool askToEnd (Program);              // as the end of the session does; false: it doesn't run

        // How it is reached. It stands in a file that only the user can read, so whoever says the secret belongs to him.
        struct Contact
        {
            juce::String socket, secret, display;    // the socket is for later launches
            int port = 0;                            // of a program that serves others
        };

        static std::optional<Contact> contact (Program);    // none: it doesn't run
        static bool isOnOtherScreen (Program);              // of another session of this user, a remote one for instance
    };

    struct SingleInstance
    {
        // False: the program runs already and has taken the arguments. End then.
        static bool claim (Program, const juce::StringArray& arguments);

        // After that: the running one hasn't answered in a minute. It is busy, or waits for a drive in its end.
        static bool isUnanswered();

        // A later launch, whose process waits until it is taken. When all copies of this go without that, it becomes the running program.
        struct Launch
        {
            juce::StringArray arguments;
            std::function<void()> take;
        };

        // Message thread; launches since `claim` arrive too.
        static void onLaunch (std::function<void (const Launch&)>);

        static juce::String secret();                // that others have to say to this program first
        static bool servesAt (int port);             // where they find it; false: they can't

        // Before the program starts itself anew.
        static void release();
    };
}
