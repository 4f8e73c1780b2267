// Deletes folders with all that they hold, under a progress window. What can't be deleted stays, and so does its folder.
#pragma once

#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class DeleteDirectoryThread : public KvThread
{
public:
    explicit DeleteDirectoryThread (std::vector<juce::File> toDelete) : KvThread (" "), folders (std::move (toDelete)) {}

    void setProgressBarHandler (TzThreadWithProgressWindow* newWindow)    { window = newWindow; }    // not owned
    void run() override;

private:
    bool deleteContents (const juce::File& folder);    // false: something is left

    const std::vector<juce::File> folders;
    TzThreadWithProgressWindow* window = nullptr;
    double total = 0, deleted = 0;                     // bytes
};
