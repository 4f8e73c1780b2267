// Who may read and write a file doesn't stand in its mode alone. In another group's hands the mode's bits for the group let others in than
// before, and where a file has a list of people (setfacl), they are the most that anybody on the list may do.
#pragma once

#include <toolkit/toolkit.h>
#include <sys/stat.h>

namespace desktop
{
    // For a file that is about to take another's place. Who can't be let in again stays out.
    void letSamePeopleIn (const juce::File&, const juce::File& before);

    // What a file of that mode, once it has no list any more, may allow where it has this group. What is closed to all but a group isn't
    // opened to another one.
    mode_t modeWithoutList (int handle, const struct stat&, gid_t newGroup);
}
