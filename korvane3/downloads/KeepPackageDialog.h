// Asks where a package that lies elsewhere shall be kept: it must stay in a folder that the program watches, since its items are
// rendered from it.
#pragma once

#include <widgetry/dialogs/TzDialog.h>

class WatchFolderDialog : TzDialog
{
public:
    enum Answer { cancelled, copied, moved };

    WatchFolderDialog (const juce::String& packageName, juce::int64 bytesNeeded);

    Answer run();                                          // takes over new watch folders, and the new default one
    juce::File getFolder() const                           { return folders[(size_t) juce::jmax (0, box.getSelectedItemIndex())]; }

private:
    void listFolders();
    void boxChanged();
    void showSpace();

    const juce::String question;
    const juce::int64 bytesNeeded;
    std::vector<juce::File> folders;
    juce::ComboBox& box;
};
