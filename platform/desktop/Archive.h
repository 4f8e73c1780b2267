// ZIP archives. What can't be read or written throws Error; a file under its final name is always whole. Any thread.
#pragma once

#include <platform/desktop/Documents.h>

namespace desktop
{
    struct Archive
    {
        // False: stopped by `progress`. Files unpacked so far stay. An archive that names a place outside the folder is
        // refused before anything is written, a file that is larger than it says when it has grown so large; links and what macOS adds for
        // itself are left out, and of strangers' archives (see OnlyDocuments) all that is hidden.
        static bool unpack (const juce::File& zip, const juce::File& folder, bool keepExisting, const Progress& = {});

        static double unpackedSize (const juce::File& zip);    // as it says, in bytes

        // Pictures, movies and sounds hardly get smaller when they are packed. What holds hundreds of times its size is made to fill the
        // drive, be it one file or many that come together.
        static double mostIn (double packedSize);

        // The one entry, to folder/name.
        static void unpackEntry (const juce::File& zip, const juce::String& name, const juce::File& folder);

        // A file, or a folder with all that it holds: entries begin with its own name. False: stopped, and no archive, or the one
        // that was there. With keepOthers, what that has under other names stays in it.
        static bool pack (const juce::File& source, const juce::File& zip, const Progress& = {}, bool keepOthers = false);

        // In seconds of a processor. One with as many files as any disc has needs a tenth of a second. Tests wait for less.
        static inline double longestOpening = 3;
    };
}
