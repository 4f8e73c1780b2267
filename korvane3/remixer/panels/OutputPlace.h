// The rows of an output panel that say where an item is rendered to, and under which name. What is typed goes into its output settings.
#pragma once

#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/MenuButton.h>
#include <widgetry/text/KvMyLabel.h>

class KvBatchItemDS;

class OutputPlace
{
public:
    // Only what the settings card shows is in the batch list already.
    enum class Host { settingsCard, wizard, quickExport };

    explicit OutputPlace (SettingsTable&, Host = Host::settingsCard, const char* locationCaption = "Output Location",
                          const char* nameCaption = "File Name");

    void show (KvBatchItemDS*);    // null: no item is edited
    bool refusesMissingFolders = false;    // when they are typed; otherwise the render says so
    const char* browseTitle;
    void setNameEditable (bool editable)    { name.setEnabled (editable && item != nullptr); }    // until another item is shown

    void setMenuTip (const juce::String& tip)    { menuButton.setTooltip (tip); }

    void rememberLocation();       // among the recent folders, if it is one

private:
    void edited();
    std::function<void()> keepStep() const;    // to be called when the item has been changed
    void setLocation (const juce::String& folder);
    void locationTyped();
    void browse();
    void showMenu();
    void applyToAll();
    void makeDefault();

    const Host host;
    KvBatchItemDS* item = nullptr;
    KvMyLabel location { "saveLocation", {} }, name { "saveName", {} };
    KvImageToggleButton browseButton { "Browse" };
    MenuButton menuButton { "Popup", "Save Location" };
    KvImageButton browseCaption { "Browse" };
};
