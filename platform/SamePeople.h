// Who may read and write a file doesn't stand in its mode alone. In another group's hands the mode's bits for the group let others in than
// before, and where a file has a list of people (setfacl), they are the most that anybody on the list may do.
#pragma once

#include <toolkit/toolkit.h>
#include <sys/stat.h>

namespace desktop
{
    // A file that is about to take another's place gets its owner, its group and its list. Those that it can't have stand on the list, so
    // that they can still do what they could. In the program's own places this serves folders, too, and a new file can be opened to those
    // who may use a folder. In others somebody could exchange the file meanwhile: there `isMeant` tells by its handle whether it is the one.
    void letSamePeopleIn (const juce::File&, const juce::File& before, const std::function<bool (int handle)>& isMeant = {});
    void letSamePeopleIn (const juce::File&, int before, const std::function<bool (int handle)>& isMeant = {});    // by any handle

    // What a file of that mode, once it has no list any more, may allow where it has this group. What is closed to all but a group isn't
    // opened to another one.
    mode_t modeWithoutList (int handle, const struct stat&, gid_t newGroup);

    // It is root's. A container that doesn't know the machine's root shows him, like all whom it doesn't know, as "nobody".
    bool isSystems (uid_t owner);
    bool isOursOrSystems (const struct stat&);

    // Whether anybody but the user and root can do this with the file. With one that belongs to another, somebody always can.
    enum class Access { passing = 1, writing = 2, reading = 4 };
    bool canOthers (Access, int handle, const struct stat&);

    // What a file holds that only the user can read stays so where it is written anew. Whoever can write beside it may have taken it away
    // meanwhile, or put a file of his in its place.
    struct Privacy
    {
        static Privacy of (int handle);
        static Privacy of (const juce::File&);    // or a folder, but no link
        bool isThatOf (int handle) const;    // the same file: by now the user may have opened it to others

        bool isOfUserAlone = false;
        // Which one it was. Drives give the number of one that is gone to the next, and have other numbers themselves after a restart: this
        // is also noted for the next start. Where a drive numbers its files anew, only the time tells when it was made.
        juce::String file;
    };

    // Whether a certain one of them can. Of somebody whom this machine doesn't know, as on a server, all others stand for him.
    class Colleague
    {
    public:
        explicit Colleague (uid_t);
        bool can (Access, int handle, const struct stat&) const;

    private:
        const uid_t id;
        std::vector<gid_t> groups;
    };
}
