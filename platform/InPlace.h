// The system's calls for names in folders, for places that others can write to, too. There, a folder may be exchanged for a link at any
// moment, also right after somebody looked. These take each folder on the way once, and no stranger's link leads them to where only the
// user can write. False or below 0: errno tells why.
#pragma once

#include <toolkit/toolkit.h>
#include <sys/types.h>

namespace desktop::inPlace
{
    int open (const juce::File&, int flags, mode_t = 0);

    // A regular file, also by a link. A stranger's link counts only when it leads to what others can read, or write, too.
    int openExisting (const juce::File&, int access);

    enum class Purpose { reading, writing };
    bool isStrangersLink (const juce::File&, Purpose = Purpose::reading);    // one that doesn't count, or a link to such a one

    bool makeFolder (const juce::File&, mode_t);

    // Whoever can write beside a folder can give its name to another one, and drives give the number of one that is gone to the next. By
    // this a folder is known for good. 0: there is none.
    juce::uint64 identify (const juce::File&);

    struct OwnFolder
    {
        int handle = -1;                 // the caller's to close; below 0: there is none, and errno tells why
        juce::uint64 identifier = 0;     // 0 on a drive without modes, which may number its folders anew each time
    };

    OwnFolder makeOwnFolder (const juce::File&);    // that nobody else can look into
    bool rename (const juce::File& from, const juce::File& to, unsigned flags = 0);    // those of renameat2
    bool remove (const juce::File&);                                                   // or a link, or an empty folder
    bool removeTree (const juce::File&);    // with all that it holds, but for other drives. See MadeFiles.h for whether it may go
    bool removeTree (const juce::File&, juce::uint64 identifier);    // only the folder that is known by it
}
