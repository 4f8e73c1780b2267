// What volumes bring for all products, textures and presets of the type editor, is installed in places of their own. Any thread.
#pragma once

#include <toolkit/toolkit.h>

juce::File getTextureFolder();                              // the user can move it; holds a folder for each kind
juce::File getPatternFolder();
juce::File getStandardTextureFolder();                      // those that come with volumes
juce::File collectionFolderOf (const juce::String& volume);    // beside those, of a volume of picture collections
juce::File textureFolderOf (const juce::String& volume);    // in there, of a volume of the texture line

// Both libraries and the blends beside them can be a colleague's, who may be the only one who can write there. What the user adds to one of
// their folders then lies in one of his own, and is listed with it.
juce::File additionsTo (const juce::File& folderOfLibrary);    // may not be there; none: it is no folder of a library
juce::File writableInLibrary (const juce::File& folder);       // itself when it is no folder of a library, or the drive of that is away

// In which the folder lies, or the catalog, while its drive is away: what came to the backup of that, say, would be missing as soon as it is
// back. No file: it is there, or none.
juce::File findLibraryAway (const juce::File& folder);

juce::File getPresetsFolder();                              // of the type line
juce::File presetFolderOf (const juce::String& volume);     // in there

// Whoever has put packages into these folders, or taken some out, counts it here: the libraries then read them again.
inline std::atomic<int> libraryChanges { 0 };

// Texts find a texture by its id, and any volume or package can use that of another. Then the one counts that the user has had for longer, so
// one that is installed again stays as old as what it replaces. `makeWay` moves that aside.
juce::String idOfTexture (const juce::File&);
bool haveSameId (const juce::File&, const juce::File&);
bool keepsAge (const juce::File& written, const juce::File& replaced, const std::function<bool()>& makeWay);

// For one whose usual place has another one of that name: libraries list all that they hold. No file: the owner can't be in a name.
juce::File besideOther (const juce::File& usual, const juce::String& owner);

// Made for fonts: volumes of the type line needn't bring what this one has.
inline constexpr auto essentialTextures = "Grainbench Essentials";
