// The rows of an output panel that say where an item is rendered to, and under which name. What is typed goes into its output settings.
#pragma once

#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/text/KvMyLabel.h>

class KvBatchItemDS;

class OutputPlace
{
public:
    // A wizard's item isn't in the batch list yet: nothing is done there for it.
    explicit OutputPlace (SettingsTable&, bool isInBatchList = true);

    void show (KvBatchItemDS*);    // null: no item is edited
    bool refusesMissingFolders = false;    // when they are typed; otherwise the render says so
    void setNameEditable (bool editable)    { name.setEnabled (editable && item != nullptr); }    // until another item is shown

    void rememberLocation();       // among the recent folders, if it is one

private:
    void edited();
    void setLocation (const juce::String& folder);
    void locationTyped();
    void browse();
    void showMenu();
    void applyToAll();
    void makeDefault();

    const bool isInBatchList;
    KvBatchItemDS* item = nullptr;
    KvMyLabel location { "saveLocation", {} }, name { "saveName", {} };
    KvImageToggleButton browseButton { "Browse" }, menuButton { "Popup" };
};
