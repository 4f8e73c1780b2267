// A folder that the user has unpacked, or got from a colleague, can have links to what is his own.
#pragma once

#include <platform/MadeFiles.h>

// Shows him those that lead out of these, and notes to what he agrees, see FoldersFromElsewhere. He can also want the libraries without it,
// unless something is to be written there at once. False: he has given up, or doesn't want them. Any thread.
enum class WritesThere { later, now };
bool mayLeadOut (std::vector<juce::File> libraries, WritesThere = WritesThere::later);

// His own libraries move to where others may lay links into them one day. Those of now are his, and he is asked nothing. False: he has
// given up, or knows why it can't be noted.
bool keepOwnLinks (const std::vector<juce::File>& libraries);

// The same for the folder of a volume. Of those in the catalog he has been asked before, and what was installed there is no stranger's.
bool mayLeadOutOfVolume (const juce::File& folder, const juce::String& previewDiscId, WritesThere = WritesThere::later);

// For folders of a volume that may be links there, before it comes to its place. False: the user doesn't want that.
bool mayWriteBehind (const std::vector<juce::File>& folders, const juce::File& place);

// He may have moved what was installed to a larger drive, and put links in its place. But others can put some there, too. False: they aren't his,
// and what lies there neither goes nor makes way.
bool areLinksUsers (std::initializer_list<const desktop::MadeFiles*>, const std::function<bool (const juce::File&)>& isMeant = {});

// The same for his libraries, before something comes to these places, or to any of them: he may have moved the folder around one.
bool areLibrariesUsers (const std::vector<juce::File>& places = {});

// Where he keeps packages. It is noted where these folders really lie: a link there can lead to others one day, which he has bought.
void noteWatchFolder (const juce::File&, bool isNew);     // else what is known of it stays
bool isWatchFolderElsewhere (const juce::File&);          // by links to which he hasn't agreed. Any other folder isn't
bool isWatchFolderUsers (const juce::File&);              // asks him then, before a package there is moved, removed or installed
