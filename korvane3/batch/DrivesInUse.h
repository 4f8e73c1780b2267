// Of a worker that writes or reads files while a window shows its progress. When their drive is silent, the window says so, and "Cancel"
// doesn't wait for it.
#pragma once

#include <widgetry/ProgramState.h>

class DrivesInUse
{
public:
    virtual ~DrivesInUse() = default;

    // Of the folders that the step in work needs: its drive doesn't answer. Message thread.
    juce::File findSilentFolder() const;

protected:
    SharedText outputFolder, sourceFolder;    // of that step; the worker sets them
};
