// Where the preview of an item lies: among the installed ones, on the product's disc, or on the web. Each line says through its
// facade what its files and addresses are called. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;
class KvProductData;
struct GeneralPreferences;

struct PreviewSource
{
    juce::File movie;                // or a still, a sound or a song
    juce::File sound;                // plays beside a silent movie
    juce::URL address;               // instead of files
    bool loops = true;               // in a player
    bool loopsInCell = true;         // where it plays in place of the thumbnail
    bool isSilent = false;           // the user chose no sound
    bool lacksSound = false;         // of a download, the one that the user chose: its movie waits for him
    double placeAtRest = 0;          // the part of the clip, from 0 to 1, that stands for it: the first frame of some is empty
    juce::String problem;            // what the user should know: a file is missing, or a disc isn't there
    bool GeneralPreferences::* wantsToKnow = nullptr;    // the user may not want to hear of this problem again

    bool isSomewhere() const         { return movie != juce::File() || ! address.isEmpty(); }
    bool isSong() const              { return movie.hasFileExtension ("lhm"); }
};

// A preview that streams may be kept for the next time; the queue of downloads then fetches it, too.
PreviewSource findPreview (KvBatchItemDS&);

// The path of the preview of one of the sounds that play with a clip; empty when it has no such sound, or its previews aren't installed.
juce::String findSoundPreview (const KvProductData& clip, int index);

void tellProblem (PreviewSource);                            // modal. Nothing without one

inline constexpr auto unplayablePreview = "This preview can't be played.";
inline constexpr auto previewsNotInstalled = "You do not currently own this product or have elected not to install previews on your hard "
                                             "drive.  You will not be able to visually see the changes you make to the settings but if you "
                                             "own the product you can still render the final output.";

namespace Utilities
{
    juce::String getUrlToPlayFromWeb (KvBatchItemDS&);       // empty: there is none
}
