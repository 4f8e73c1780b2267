// Finds product discs among the mounted ones, and what lies on them. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    juce::Array<juce::File> getMountedDiscs();                        // their roots

    // By its root, which has that name. The desktop puts a number behind it when a folder has the name already: one that was left by a loss of
    // power, or another drive's. Then the label tells.
    juce::String getDiscId (const juce::File& disc);

    // The root of the disc of exactly this name; a file without a path when it isn't mounted. A disc comes before a drive, and that before a
    // folder.
    juce::File findDvdRoot (const juce::String& discId);
    juce::String getRootDriveForDisc (const juce::String& discId);    // its path with a separator at the end, or nothing
}

class KvProductData;

// The disc that an item is taken from. Lists and packages name discs themselves, and can mean any drive of the user's, with a film of his: on
// a drive only what the catalog knows is looked for. No path: it isn't mounted, or is his. Files of a form that only discs have need no such
// care.
juce::File findDiscFor (const KvProductData& item, const juce::String& discId);

// By the catalog. A list can name any file of an installed volume or package as an item.
bool isInstalledItem (const KvProductData&);

// It has no form in which discs are made, so it may be a disc's copy, or anything else.
bool isDriveOfUsers (const juce::File& disc);

// That, or a disc that he has burned. It can be a copy of a bought one, so only what he gives away is asked about.
bool mayHoldUsersFiles (const juce::File& disc);

// On a card. What lies in it he has taken himself.
bool isFolderOfCamera (const juce::String& name);

// A file or folder below another one, by a path as the catalog gives it: discs were made on systems that ignore case, some with "\"
// between the folders. A file without a path when it isn't there, or when the path leads out of the folder.
juce::File findBelow (const juce::File& folder, const juce::String& path);

// The same for the file of a movie or a sound. The catalog's lines name one ending for each, but whoever made a disc may have used another.
juce::File findMediaBelow (const juce::File& folder, const juce::String& path);

// A link to something that is called otherwise, or lies in the user's home. Who has moved a volume, and left a link, has left it its name. In
// what came from others one can lead to any file of the user's.
bool leadsElsewhere (const juce::File&);

// Where one should be that wasn't found, to tell what is missing. None: what is there was refused.
juce::File missingBelow (const juce::File& folder, const juce::String& path);

// A folder is called after each disc, so its id must be a plain name.
bool isDiscId (const juce::String&);

// The catalog document that a disc, or a folder that is laid out like one, has for the volume with this preview disc; a file without a
// path when it has none.
juce::File findCatalogDocument (const juce::File& disc, const juce::String& previewDiscId);

// The one that an install reads: what lies with the previews comes first.
juce::File findCatalogDocument (const juce::File& disc, const juce::String& folderOfPreviews, const juce::String& previewDiscId);
