// Who may read and write a file or folder. It stays the same one from the first look to the change: in a folder that others can write to,
// its name may lead to something private a moment later, which would then be opened to everybody.
#pragma once

#include <toolkit/toolkit.h>
#include <sys/types.h>

namespace desktop
{
    // As this system's own drives do. Servers, and drives of other systems, may show somebody else for all that the user writes.
    bool keepsOwners (int file);

    // Whom the drive shows for what the user writes where this file or folder is. Nothing: nobody can tell now, and errno says why.
    std::optional<uid_t> ownerOfNewFiles (int file);

    // In a folder that others can write to, they can give the name of a new file or folder to an older one of the user's. `begun` is in
    // seconds.
    bool wasMadeSince (juce::int64 begun, int file);

    // Its owner is the user, root, the owner of the home in which root works with sudo, or whoever owns what the user writes on that drive.
    bool isOfUser (int file);

    // The user can't look into that folder, or not at all of it, so that it seems empty: it is a colleague's, its drive is damaged, or
    // its server doesn't answer yet.
    bool isClosed (const juce::File& folder);

    class FileMode
    {
    public:
        explicit FileMode (const juce::File&);    // not what a link leads to
        ~FileMode();
        JUCE_DECLARE_NON_COPYABLE (FileMode)

        bool isThere() const     { return kind != 0; }
        bool isFile() const;
        bool isFolder() const;
        bool isLink() const;

        // Its owner is that folder's, or root. What others have laid into a folder of the user's tells the program nothing.
        bool isOfOwnerOf (const juce::File& folder) const;

        bool isOfUser() const    { return isThere() && desktop::isOfUser (handle); }

        mode_t get() const       { return mode; }
        bool set (mode_t);

    private:
        int handle = -1;
        mode_t kind = 0, mode = 0;
        uid_t owner = 0;
    };
}
