// The preferences' page "Tz Fonts": the looks of each font volume. It works on their packages; those of the user can be changed.
#pragma once

#include <korvane3/shell/preferences/ListPreferencePage.h>
#include <korvane3/shell/preferences/TzFontsTable.h>

class KvPrefTzFontComponent : public ListPreferencePage
{
public:
    KvPrefTzFontComponent();

private:
    // The product, and below it while it is open "Show All" and the volumes
    enum { productRow, showAllRow, firstVolumeRow };

    int getNumRows() override                      { return isOpen ? firstVolumeRow + volumes.size() : 1; }
    void paintListBoxItem (int row, juce::Graphics&, int width, int height, bool isSelected) override;
    void listBoxItemClicked (int row, const juce::MouseEvent&) override;
    void backgroundClicked (const juce::MouseEvent&) override;
    void selectedRowsChanged (int) override        { showFonts(); }

    // Empty: no volume is chosen.
    juce::String getVolume() const                 { return volumes[typeList.getSelectedRow() - firstVolumeRow]; }
    void showFonts();
    void describe (ListBoxFontData&, const juce::String& name, const juce::String& description);
    void renameSelected() override;
    void duplicateSelected() override;
    void deleteSelected() override;

    const juce::StringArray volumes;
    bool isOpen = true;
    TzFontsTable fonts;
};
