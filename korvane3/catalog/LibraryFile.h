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
// the place of a file that was brought is used as he wants it. Of what an earlier version has installed, or he has kept at an uninstall, nobody
// knows: there he may have. Any thread.
bool isAddedByUser (const juce::File&);
bool mayBeAddedByUser (const juce::File&);
bool isExchangedByUser (const juce::File&);    // lies in the place of one that was brought
bool isTakenByUser (const juce::File&);        // with a camera: it came along when a volume was installed from his card

// Whether an item may be rendered from it. He can have copied sources there from their disc by hand: such are called like an item.
bool canBeMedia (const juce::File&);
juce::File findBrought (const juce::File& folder, const juce::String& path);    // like findBelow, without others
