// Updates of the program itself. The updates manager, a program of its own, looks for them, downloads and installs them; between
// the two lies a marker file that says what is to be done.
#pragma once

#include <toolkit/toolkit.h>

namespace ApplicationUpdates
{
    // At the start: true when the updates manager takes over, because updates lie ready. End the program then; the next start
    // opens the documents.
    bool InstallKorvaneUpdates (const juce::StringArray& documents);
    juce::StringArray takeKeptDocuments();

    // At the end: starts the program anew when an update asked for it.
    void restartIfWanted (const juce::String& batchListName);
}
