/*
 * Lets code that writes files ask for leave and report what it wrote through static calls, without
 * being handed the notes. A thread's scopes are chained through `outer`. Only the innermost is
 * consulted, so a nested one hides those around it.
 */
#include <platform/NotedWrites.h>

namespace desktop
{
    using juce::File;

    static thread_local NotedWrites* innermost = nullptr;

    // Scopes must end in reverse order on their own thread, or `innermost` would point to one that
    // is gone.
    NotedWrites::NotedWrites (MadeFiles& notedIn, Others o) : made (notedIn), others (o), outer (std::exchange (innermost, this)) {}
    NotedWrites::~NotedWrites()    { innermost = outer; }

    NotedWrites::Unnoted::Unnoted() : outer (std::exchange (innermost, nullptr)) {}
    NotedWrites::Unnoted::~Unnoted()    { innermost = outer; }

    bool NotedWrites::mayWrite (const File& target)
    {
        const auto mayTake = [&] (const MadeFiles* list) { return list == nullptr || list->mayWrite (target); };

        // With `kept`, a file noted in `made` but not in `madeForOne` is another thing's, and is
        // refused.
        if (innermost == nullptr || innermost->others == replaced || (mayTake (&innermost->made) && mayTake (innermost->madeForOne)))
            return true;

        errno = EEXIST;
        return false;
    }

    bool NotedWrites::mayReplace (const File& written, const File& target)
    {
        // `makeWay` may move things, so it isn't asked about a refused target.
        return mayWrite (target) && (innermost == nullptr || innermost->makeWay == nullptr || innermost->makeWay (written, target));
    }

    void NotedWrites::add (const File& written, const File& target)
    {
        if (innermost != nullptr)
            innermost->made.add (written, target);

        if (innermost != nullptr && innermost->madeForOne != nullptr)
            innermost->madeForOne->add (written, target);
    }

    juce::Result NotedWrites::makeFolder (const File& folder)
    {
        if (innermost == nullptr)
            return folder.createDirectory();

        return innermost->made.makeFolder (folder) ? juce::Result::ok()
                                                   : juce::Result::fail (folder.getFullPathName() + " can't be created, or is in use");
    }
}
