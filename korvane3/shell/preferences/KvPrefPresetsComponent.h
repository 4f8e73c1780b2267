// The preferences' page "Presets": all that are stored, by their type. The user's are renamed, duplicated and deleted here, at once,
// whatever ends the dialog.
#pragma once

#include <korvane3/shell/preferences/KvPreferenceDialog.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/grid/ComponentMatrix.h>

class KvPrefPresetsComponent : public KvPrefBaseComponent, juce::ListBoxModel
{
public:
    KvPrefPresetsComponent();
    ~KvPrefPresetsComponent() override;

    void okPressed() override;
    void cancelPressed() override                  { okPressed(); }

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    class Cell;

    int getNumRows() override                      { return types.size(); }
    void paintListBoxItem (int row, juce::Graphics&, int width, int height, bool isSelected) override;
    void selectedRowsChanged (int) override        { showPresets(); }

    void showPresets();
    void updateButtons();                          // each needs a selection
    std::vector<Cell*> getSelected() const;        // in the order of the grid
    void renameSelected();
    void duplicateSelected();
    void deleteSelected();

    const juce::StringArray types;
    juce::ListBox typeList;
    juce::Viewport viewport;
    ComponentMatrix presets;
    KvImageButton renameButton { "Rename" }, duplicateButton { "Duplicate" }, deleteButton { "Delete" };
    bool areChanged = false;
};
