// The preferences' page "Presets": all that are stored, by their type.
#pragma once

#include <korvane3/shell/preferences/ListPreferencePage.h>
#include <widgetry/grid/ComponentMatrix.h>

class KvPrefPresetsComponent : public ListPreferencePage
{
public:
    KvPrefPresetsComponent();

private:
    class Cell;

    int getNumRows() override                      { return types.size(); }

    void paintListBoxItem (int row, juce::Graphics& g, int width, int height, bool isSelected) override
    {
        paintType (g, types[row].isNotEmpty() ? types[row] : "Other effects", { width, height }, isSelected);    // of earlier versions
    }

    void selectedRowsChanged (int) override        { showPresets(); }

    void showPresets();
    void updateButtons()                           { enableButtons ((int) presets.getSelectedCell().size()); }
    std::vector<Cell*> getSelected() const;        // in the order of the grid
    void renameSelected() override;
    void duplicateSelected() override;
    void deleteSelected() override;

    // The Tab key leads to a preset, and so to the buttons.
    struct Grid : ComponentMatrix
    {
        void focusGained (FocusChangeType cause) override
        {
            ComponentMatrix::focusGained (cause);

            if (cause == focusChangedByTabKey && getSelection().empty() && getNumCells() > 0)
                selectAlone (0);
        }
    };

    const juce::StringArray types;
    juce::Viewport viewport;
    Grid presets;
};
