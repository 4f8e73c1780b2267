// Patches that the maker's list offers. One comes alone and keeps everything else waiting, so none may come again and again.
#pragma once

#include <markuporders/ItemData.h>
#include <markuporders/PatchLevel.h>

namespace Patches
{
    // Of those for the newest version that the list names and the user has, leaves the first that he lacks. It may have several archives.
    void keepNext (std::vector<ItemData>& list);

    // Whether the one that waits to be installed is of no use: the installation has it, or is newer. The list tells the oldest version that
    // it is for. The record in its archive, if there is one, tells the newest.
    bool isOutdated (const PatchLevel& listed);

    void noteRefused();                           // the one that waits isn't offered to this version any more

    // One that couldn't be fetched or installed, or a new version, may go better another time, when there is room for it, say. For a week all
    // else comes first, and no start tells of it.
    void noteFailure (const juce::StringArray& digests);
    bool hasFailedLately (const juce::String& digest);
    juce::StringArray getWaiting();               // the digests of what waits to be installed
}
