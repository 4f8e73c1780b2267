// What volumes, packages and lists name is copied out of the library for the user, who gives it to others. A name or a link may have made any
// path of it, to his private key, too.
#pragma once

#include <toolkit/toolkit.h>

// Whether it really lies where it seems to: in the disc or package from which it is to be taken, in the folder of another one, or among what the
// program brings. Any thread.
bool isInLibrary (const juce::File&, const juce::String& takenFrom = {});

// The same without discs, but for those that a volume plays from. For what nobody has chosen.
bool isInstalled (const juce::File&);

// The user has put it into the folder of a volume or package, or saved it there, as editors and host programs do: no install has brought it.
// Lists, packages and volumes can foresee its name, so what is rendered or collected by a name from them leaves it out, or asks. What lies in
// the place of a file that was brought is used as he wants it, and so are clips that he has copied from their disc by hand. Of what an earlier
// version has installed nobody knows. Any thread.
bool isAddedByUser (const juce::File&);

// Like findBelow, for media that are rendered or collected: without such files.
juce::File findBrought (const juce::File& folder, const juce::String& path);

// By its name: that of an item of this volume, or of a part of one.
bool isClipOf (const juce::String& previewDiscId, const juce::File&);
