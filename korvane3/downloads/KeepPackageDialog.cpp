/*
 * Asks in which watch folder a package shall be kept, and whether to copy or move it there. The
 * dialog works on its own list of folders, which the combo box shows in the same order, so that an
 * index in the box is an index in the list. A newly chosen folder goes to the front of that list
 * and reaches the preferences only when run ends with an answer other than Cancel. Copying or
 * moving is left to the caller.
 */
#include <korvane3/downloads/KeepPackageDialog.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/downloads/WatchFolderWindows.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;

static TzDPreferences& preferences()    { return *TzDPreferences::GetInstance(); }

WatchFolderDialog::WatchFolderDialog (const juce::String& packageName, juce::int64 bytes)
    : TzDialog ("Korvane 3 - Install Downloads"),
      question ("To proceed with the installation process the downloaded file should be placed in a Korvane specific watch folder.\n\n"
                "Where do you want Korvane to place " + packageName + "?"),
      bytesNeeded (bytes), folders (preferences().GetAllWatchFolders()), box (body.addComboBox ("Watch folder", {}))
{
    body.setIcon ("icon_download.png"_skin);
    body.addCheckButton ("Set this as my Default Watch folder");
    body.addButton ("Copy", copied, juce::KeyPress (juce::KeyPress::returnKey));
    body.addButton ("Move", moved);
    body.addButton ("Cancel", cancelled, juce::KeyPress (juce::KeyPress::escapeKey));
    box.onChange = [this] { boxChanged(); };
    listFolders();
}

void WatchFolderDialog::listFolders()
{
    box.clear (juce::dontSendNotification);

    for (const auto& folder : folders)
        box.addItem (folder.getFullPathName(), box.getNumItems() + 1);

    box.addSeparator();
    box.addItem ("Specify a new Watch folder...", box.getNumItems() + 1);
    // Separators don't count as items: with three folders the last entry has the id 4 and the
    // index 3, which boxChanged tells from a folder by comparing it with the size of the list.
    box.setItemEnabled (box.getNumItems(), (int) folders.size() <= TzDPreferences::mostWatchFolders);
    box.setSelectedItemIndex (0, juce::dontSendNotification);
    showSpace();
}

void WatchFolderDialog::boxChanged()
{
    if (box.getSelectedItemIndex() < (int) folders.size())
        return showSpace();

    const auto chosen = chooseWatchFolder();

    if (chosen != File() && std::find (folders.begin(), folders.end(), chosen) == folders.end())
        folders.insert (folders.begin(), chosen);

    // Also runs when nothing was chosen, so the entry for a new folder doesn't stay selected.
    listFolders();
}

void WatchFolderDialog::showSpace()
{
    body.setMessage (question + "\n\nAvailable free disk space: " + File::descriptionOfSizeInBytes (getFolder().getBytesFreeOnVolume())
                        + " (required: " + File::descriptionOfSizeInBytes (bytesNeeded) + ")");
}

WatchFolderDialog::Answer WatchFolderDialog::run()
{
    const auto answer = (Answer) TzDialog::run (460, 240);

    if (answer != cancelled)
    {
        // Added before it may become the default, since it can be a folder the preferences don't
        // know yet.
        preferences().AddWatchFolder (getFolder());

        if (body.getCheckButtonStatus())
            preferences().ChangeDefaultWatchFolder (getFolder());

        preferences().WritePreferenceToXML (TzDPreferences::getFile());    // the package lies there from now on
    }

    return answer;
}
