// Volumes of which the user ticks some.
#pragma once

#include <toolkit/toolkit.h>

// Holds the entries and their ticks for a list box whose rows are buttons. The owner fills it with
// setEntries(), listens to onTick and reads the ticks back by index, in the order given.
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

    bool isAnyTicked() const
    {
        return std::any_of (entries.begin(), entries.end(), [] (auto& entry) { return entry.isTicked; });
    }

    // It is called without a test, so it must never be set to an empty function.
    std::function<void()> onTick = [] {};
    juce::String textWhenEmpty;

    void paintOverChildren (juce::Graphics&) override;

private:
    int getNumRows() override                       { return (int) entries.size(); }
    // Nothing is painted here, as the component of the row shows it all.
    void paintListBoxItem (int, juce::Graphics&, int, int, bool) override {}
    juce::Component* refreshComponentForRow (int row, bool isSelected, juce::Component* existing) override;

    std::vector<Entry> entries;
};
