// The rows of an output panel that say where an item is rendered to, and under which name. What is typed goes into its output settings.
#pragma once

#include <korvane3/remixer/SettingsTable.h>
#include <kit/widgets/KvImageToggleButton.h>
#include <widgetry/text/KvMyLabel.h>

class KvBatchItemDS;

class OutputPlace
{
public:
    explicit OutputPlace (SettingsTable&);

    void show (KvBatchItemDS*);    // null: no item is edited

private:
    void setLocation (const juce::String& folder);
    void browse();
    void showMenu();
    void applyToAll();
    void makeDefault();

    KvBatchItemDS* item = nullptr;
    KvMyLabel location { "saveLocation", {} }, name { "saveName", {} };
    KvImageToggleButton browseButton { "Browse" }, menuButton { "Popup" };
};
