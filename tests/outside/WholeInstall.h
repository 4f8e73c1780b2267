// A disc or package as a stranger could make it, and all that the program does with one: install, move, give up, uninstall.
#pragma once

#include <outside/UsersHome.h>
#include <fuzz/Readers.h>

struct WholeInstall
{
    // As bytes: what it is, then name and contents of each file, with zero bytes between them. "A.zip!b/c" is the file b/c in that archive,
    // "1.pth!b" one in that patch.
    // Names in containers begin with the number of their type.
    static WholeInstall parse (const Bytes&);
    Bytes joined() const;

    // What a document calls something may be the name of a file, and of the disc.
    void renameEverywhere (const Bytes& from, const Bytes& to);

    // False: it was refused. Throws what UsersHome::expectUnharmed() says.
    bool goThrough (const juce::File& emptyFolder) const;

    Bytes kind;    // "d", "l" or "f" for a disc, "c" for a catalog or the letter of a package, then its name; a package may have none
    std::vector<std::pair<Bytes, Bytes>> files;
};

// The demo content, with a few letters in place of its media. Discs are called like this.
inline const Bytes idOfSampleDisc = "NEW_D01";
std::vector<Bytes> sampleInstalls (const juce::File&);
