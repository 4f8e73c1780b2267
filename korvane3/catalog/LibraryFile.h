// What volumes, packages and lists name is copied out of the library for the user, who gives it to others. A name or a link may have made any
// path of it, to his private key, too.
#pragma once

#include <toolkit/toolkit.h>

// Whether it really lies where it seems to: in the disc or package from which it is to be taken, in the folder of another one, or among what the
// program brings. Any thread.
bool isInLibrary (const juce::File&, const juce::String& takenFrom = {});

// The same without discs, but for those that a volume plays from. For what nobody has chosen.
bool isInstalled (const juce::File&);
