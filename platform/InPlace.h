// The system's calls for names in folders, for places that others can write to, too. There, a folder may be exchanged for a link at any
// moment, also right after somebody looked. These take each folder on the way once, and no stranger's link leads them to where only the
// user can write. False or below 0: errno tells why.
#pragma once

#include <toolkit/toolkit.h>
#include <sys/types.h>

namespace desktop::inPlace
{
    int open (const juce::File&, int flags, mode_t = 0);
    int openFolderOf (const juce::File&);    // for calls that take a path: see behindHandle

    // A regular file, also by a link. A stranger's link counts only when it leads to what others can read, or write, too: what is read in a
    // shared folder often comes back to it, with changes. The toolkit's streams open with it.
    int openExisting (const juce::File&, int access);

    enum class Purpose { reading, writing };
    bool isStrangersLink (const juce::File&, Purpose = Purpose::reading);    // one that doesn't count, or a link to such a one

    // Where a link leads, for a copy of it, which is the user's own. No file: it is none, or a stranger's that doesn't count.
    juce::File targetOf (const juce::File& link);

    // Where an existing file lies that is to be written, by links that count. No file: there is none. A path that was looked up otherwise can
    // come from a link that was exchanged after it was judged, and nothing tells any more.
    juce::File placeToWrite (const juce::File&);

    bool makeFolder (const juce::File&, mode_t);

    // Whoever does so would go on in a file without a name, should this one be removed. Nobody knows it of a server's files: false.
    bool isBeingWritten (const juce::File&);

    // What a handle leads to stays the same whatever becomes of its name. Programs that this one starts can use the path, too.
    juce::File behindHandle (int);

    // Of a path as the system tells it. No File can name one that isn't in UTF-8, and its mended name can be that of another: so it leads nowhere.
    juce::File fileOf (std::string_view path);
    bool isInUtf8 (const juce::File&);                    // false for such a one
    juce::String readablePathOf (const juce::File&);      // of such a one with a letter for each byte that is none

    // A path by a handle as the user knows it, for messages. Any other stays.
    juce::File asNamed (const juce::File&);

    // One whose contents are to be copied. While one lives, nobody can put a link in its place: to the whole machine, or to a folder around
    // it, into which the copy would go again and again.
    class CopiedFolder
    {
    public:
        explicit CopiedFolder (const juce::File&, bool isChosen = false);    // the user's own link may lead to what he has chosen
        ~CopiedFolder();
        JUCE_DECLARE_NON_COPYABLE (CopiedFolder)

        bool isThere() const                           { return handle >= 0; }    // false: errno tells why
        juce::Array<juce::File> getContents() const;
        juce::File getPlace() const                    { return asNamed (behindHandle (handle)); }    // by no link

    private:
        int handle = -1;
    };

    // A folder for work in progress, and in it another one of the same name. Whoever can write beside them can give the outer one's name to
    // any folder of the user's, but nobody can put the inner one there. So the work lies in that, and is reached from the outer one's handle.
    struct OwnFolder
    {
        int handle = -1;           // of the outer one, the caller's to close; below 0: there is none, and errno tells why
        bool isClosed = false;     // to all others, as on each drive that has modes
    };

    OwnFolder makeOwnFolder (const juce::File& outer);
    bool removeOwnFolder (const juce::File& outer, bool wasClosed);    // false: something of it can't be removed

    // One that the user sees while it fills. What comes into it takes this path, as its name can get to another folder of his meanwhile.
    class NewFolder
    {
    public:
        explicit NewFolder (const juce::File&);
        ~NewFolder();
        JUCE_DECLARE_NON_COPYABLE (NewFolder)

        bool isThere() const                      { return handle >= 0; }
        juce::File get() const                    { return behindHandle (handle); }

    private:
        int handle = -1;
    };

    bool rename (const juce::File& from, const juce::File& to, unsigned flags = 0);    // those of renameat2
    bool link (const juce::File& from, const juce::File& to);                          // gives the file a second name
    bool remove (const juce::File&);                                                   // or a link, or an empty folder
    bool removeTree (const juce::File&);    // with all that it holds, but for other drives. See MadeFiles.h for whether it may go
}
