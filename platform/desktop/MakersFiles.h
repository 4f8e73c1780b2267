// What has come to this user from the maker, with the program or by updates, apart from the programs themselves. Each is known by its
// contents, wherever it lies by now: one that somebody has changed or replaced isn't the maker's any more.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    class MakersFiles
    {
    public:
        MakersFiles();
        bool contain (const juce::File&) const;
        void add (const juce::File&);    // of a folder, all that it holds

    private:
        std::set<juce::String> known;    // size and digest: to read a film of the user's takes minutes
    };
}
