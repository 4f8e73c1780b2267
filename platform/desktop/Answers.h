// A network drive whose server is gone holds up whoever asks it for a file, maybe for ever. Ask here first on the message thread, to tell
// the user what he waits for. Whoever doesn't ask finds no files there: see NetworkDrives.cpp.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // False when the drive of a folder or file says nothing within a moment, whether it is there or not. Until the answer comes after all,
    // nobody waits again for it and what lies below it. What has just answered isn't asked again: files are looked for in rows.
    bool answers (const juce::File& folder, int longestWaitMs = 500, int holdsForMs = 1000);

    // Then it can take any time to read the file, though the drive answers.
    bool hasServer (const juce::File&);

    // While one lives, the drive of that folder counts as silent: somebody waits there for a file that doesn't come.
    class Silence
    {
    public:
        explicit Silence (const juce::File& folder);
        ~Silence();
        JUCE_DECLARE_NON_COPYABLE (Silence)

    private:
        const juce::File folder;
    };

    // On the message thread, for one call to a file of a server's drive. See toolkit/OutOfReach.h
    inline std::atomic<int> longestCallMs { 10000 };

    // Then short ones count, too, as many together take minutes. A start takes the time that it needs, as does a program without windows.
    inline std::atomic<bool> isUserAtWork { false };

    // How long the calling thread waits, while this lives, for one call to a file of a server's drive. It does without a drive that has taken
    // longer, as if that were unplugged, until this ends. Threads that name none have the usual limit, and all end soon when they are to.
    class CallLimit
    {
    public:
        static constexpr int usual = 600'000, endless = std::numeric_limits<int>::max();    // a server may start anew while a night's work waits
        static constexpr int whileUserWaits = 15'000;                                       // for what he can't cancel, or only looks at

        explicit CallLimit (int ms);
        ~CallLimit();
        JUCE_DECLARE_NON_COPYABLE (CallLimit)

    private:
        const int before, attemptBefore;
    };

    // Whether the calling thread is to end, or the job of a pool that it does, or what it reads is wanted no more.
    bool isToEnd();

    // For what any thread calls: renders and installs may wait for a disk that starts, and only the message thread asks.
    bool mayLookInto (const juce::File& folder);

    // False, too, when the drive doesn't answer. A folder may be a drive itself. Any thread may ask for a file.
    bool isThere (const juce::File&);
    bool isFolder (const juce::File&);
    bool isFile (const juce::File&);

    // Waits for another thread that works in these folders, as long as their drives answer. What it returns is the folder whose drive
    // doesn't; then the thread is still at work, and all that it uses has to stay.
    juce::File waitFor (const std::function<bool (int longestWaitMs)>& isDone, const std::vector<juce::File>& folders);
}
