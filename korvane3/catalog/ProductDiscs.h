// Finds product discs among the mounted ones, and what lies on them. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    juce::Array<juce::File> getMountedDiscs();                        // their roots

    // The root of the disc of exactly this name; a file without a path when it isn't mounted.
    juce::File findDvdRoot (const juce::String& discId);
    juce::String getRootDriveForDisc (const juce::String& discId);    // its path with a separator at the end, or nothing
}

// He can write on it, as on no disc that was made. Whoever names a disc can mean any drive of the user's.
bool isDriveOfUsers (const juce::File& disc);

// A file or folder below another one, by a path as the catalog gives it: discs were made on systems that ignore case, some with "\"
// between the folders. A file without a path when it isn't there, or when the path leads out of the folder.
juce::File findBelow (const juce::File& folder, const juce::String& path);

// The same for the file of a movie or a sound. The catalog's lines name one ending for each, but whoever made a disc may have used another.
juce::File findMediaBelow (const juce::File& folder, const juce::String& path);

// A folder is called after each disc, so its id must be a plain name.
bool isDiscId (const juce::String&);

// The catalog document that a disc, or a folder that is laid out like one, has for the volume with this preview disc; a file without a
// path when it has none.
juce::File findCatalogDocument (const juce::File& disc, const juce::String& previewDiscId);
