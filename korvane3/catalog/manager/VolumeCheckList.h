// Volumes of which the user ticks some.
#pragma once

#include <toolkit/toolkit.h>

class VolumeCheckList : public juce::ListBox, juce::ListBoxModel
{
public:
    struct Entry
    {
        juce::String name, size;
        bool isTicked = true;
    };

    VolumeCheckList();

    void setEntries (std::vector<Entry>);
    const std::vector<Entry>& getEntries() const    { return entries; }

    juce::String textWhenEmpty;

    void paintOverChildren (juce::Graphics&) override;

private:
    int getNumRows() override                       { return (int) entries.size(); }
    void paintListBoxItem (int, juce::Graphics&, int, int, bool) override {}
    juce::Component* refreshComponentForRow (int row, bool isSelected, juce::Component* existing) override;

    std::vector<Entry> entries;
};
