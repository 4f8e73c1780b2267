// The list of skins, each with what can be done about it: download it or apply it.
#pragma once

#include <widgetry/skin/SkinList.h>

class KvSkinsListBox : public juce::ListBox, juce::ListBoxModel
{
public:
    explicit KvSkinsListBox (const juce::String& name);

    void updateSkinsArray();                             // as skins.xml has it now
    juce::String getSkinName (int row) const;            // empty: no such row
    const SkinsData* getSkinData (int row) const;

    std::function<void (const juce::String& name)> onSelection;      // an empty name: none

    void paint (juce::Graphics&) override;

private:
    int getNumRows() override    { return (int) list.getSkins().size(); }
    void paintListBoxItem (int row, juce::Graphics&, int width, int height, bool isSelected) override;
    void selectedRowsChanged (int lastRow) override;

    SkinList list;
};
