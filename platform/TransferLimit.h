// The most that a transfer may bring, and the longest that it may take as a whole. Whoever begins one names them, as a server may
// never come to an end.
#pragma once

#include <toolkit/toolkit.h>

struct TransferLimit
{
    juce::int64 bytes;
    int seconds;

    static constexpr TransferLimit list()       { return { 4 << 20, 30 }; }      // documents that others wait for
    static constexpr TransferLimit reply()      { return { 32 << 20, 120 }; }    // of the web service
    static constexpr TransferLimit picture()    { return { 8 << 20, 600 }; }
    static constexpr TransferLimit preview()    { return upTo (1ll << 30); }     // movies, songs and layered documents
    static constexpr TransferLimit file()       { return upTo (8ll << 30); }     // whose size nobody told

    // Sizes that were told differ from the real ones, when a file was made anew for instance.
    static constexpr TransferLimit fileOf (juce::int64 toldSize)
    {
        constexpr juce::int64 largest = 1ll << 40;
        return upTo (2 * std::clamp<juce::int64> (toldSize, 0, largest) + (16 << 20));
    }

    // What goes again soon, and the maker's updates, leave less to other programs: of these there aren't hundreds.
    static constexpr juce::int64 usuallyLeft = 500 << 20, leftByFew = 200 << 20;

    // What servers send leaves the same room on a drive, however many files come one after the other. Of that room small ones get a part,
    // and lists always come.
    TransferLimit fittingOnDriveOf (const juce::File& file, juce::int64 left = usuallyLeft) const
    {
        constexpr juce::int64 small = 16 << 20;
        const auto free = file.getBytesFreeOnVolume();    // some drives don't tell

        if (free <= 0 || bytes <= list().bytes)
            return *this;

        const auto kept = std::min (left, file.getVolumeTotalSize() / 20);
        const auto room = std::max ({ juce::int64(), free - kept, std::min (small, free - kept / 2) });
        return { std::min (bytes, room), seconds };
    }

    // However slow the line is.
    static constexpr TransferLimit upTo (juce::int64 bytes)         { return { bytes, int (600 + bytes / 2000) }; }
};
