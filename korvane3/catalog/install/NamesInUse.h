// Whoever makes a disc or a package chooses its names, and all that belongs to it is found by these ever after: here as they are written,
// there whatever their capitals, and on some drives without the dots at their ends. So the user never gets two things that are called nearly
// the same: whatever installs, takes over or refills something asks here, before it makes any file. Which things can have exactly one name
// stands in docs/formats.md.
#pragma once

#include <toolkit/toolkit.h>

struct ContentInstall;

namespace NamesInUse
{
    // What the user has under a name that is only alike. Empty: nothing, or something has exactly this name, so that no new one comes.
    // Folders lie in the library, one beside the other: they are called like discs, packages of templates, and fonts that were downloaded.
    juce::String findAlike (const juce::String& folder, const juce::String& volume);
    juce::String findAlike (const ContentInstall&);    // of a download or plug-in, with the fonts in it

    // What the font library keeps beside its volumes has these names, and the user's own texts are found by them.
    bool isOfFontLibrary (const juce::String& volume);

    // Behind "... can't be installed: its name"
    juce::String tellAlike (const juce::String& found);
}
