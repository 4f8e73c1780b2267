// While one lives, all that its thread writes counts as made for one thing: each file as it takes its name, and the folders that are made
// for it. What is somebody else's isn't replaced: to write there fails.
#pragma once

#include <platform/MadeFiles.h>

namespace desktop
{
    class NotedWrites
    {
    public:
        enum Others { kept, replaced };    // replaced: only in the program's own folders

        explicit NotedWrites (MadeFiles& notedIn, Others = kept);
        ~NotedWrites();
        JUCE_DECLARE_NON_COPYABLE (NotedWrites)

        // Asked once a new file is whole, as long as that has no name: what it replaces may have to go elsewhere. False: the write fails.
        std::function<bool (const juce::File& written, const juce::File& target)> makeWay;

        // Where several things share a place: what one of them has put there. It replaces nothing of the others'.
        MadeFiles* madeForOne = nullptr;

        // What the thread writes meanwhile is the program's own: no NotedWrites hears of it.
        class Unnoted
        {
        public:
            Unnoted();
            ~Unnoted();
            JUCE_DECLARE_NON_COPYABLE (Unnoted)

        private:
            NotedWrites* const outer;
        };

        // For those who write. Without a NotedWrites of the thread all is allowed, and nothing is noted.
        static bool mayWrite (const juce::File& target);    // false: errno is EEXIST
        static bool mayReplace (const juce::File& written, const juce::File& target);
        static void add (const juce::File& written, const juce::File& target);
        static juce::Result makeFolder (const juce::File&);

    private:
        MadeFiles& made;
        const Others others;
        NotedWrites* const outer;
    };
}
