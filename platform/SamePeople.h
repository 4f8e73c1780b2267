// Who may read and write a file doesn't stand in its mode alone. In another group's hands the mode's bits for the group let others in than
// before, and where a file has a list of people (setfacl), they are the most that anybody on the list may do.
#pragma once

#include <toolkit/toolkit.h>
#include <sys/stat.h>

namespace desktop
{
    // Where somebody else could exchange the files meanwhile, or only the program has anything to do.
    enum class Place { shared, ofProgram };

    // For a file that is about to take another's place. Where it can't have the owner or the group of that one, they stand on its list.
    // In a place of the program's own, where nobody exchanges anything, also for a folder; and a new file is for those who may use the
    // folder that is given. In a shared place only one that was made since `begun`, in seconds: see wasMadeSince.
    void letSamePeopleIn (const juce::File&, const juce::File& before, Place = Place::shared, juce::int64 begun = 0);

    // What a file of that mode, once it has no list any more, may allow where it has this group. What is closed to all but a group isn't
    // opened to another one.
    mode_t modeWithoutList (int handle, const struct stat&, gid_t newGroup);

    // It is root's. A container that doesn't know the machine's root shows him, like all whom it doesn't know, as "nobody".
    bool isSystems (uid_t owner);
    bool isOursOrSystems (const struct stat&);

    // Whether anybody but the user and root can do this with the file. With one that belongs to another, somebody always can.
    enum class Access { passing = 1, writing = 2, reading = 4 };
    bool canOthers (Access, int handle, const struct stat&);
}
