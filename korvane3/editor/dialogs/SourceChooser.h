// Asks which of a typeface's sources a layer is to show, or which group of alternates, and which of its layers at first.
#pragma once

#include <korvane3/editor/dialogs/ThumbnailDialog.h>

class SourceChooser : public ThumbnailDialog
{
public:
    explicit SourceChooser (const juce::String& title);

    void Add_Source_Image_Set (const juce::String& source, const juce::Image&);
    void AddGroup (int id, const juce::String& name, const juce::StringPairArray& sourcesOfLayers);

    juce::String GetSelectedSourceType() const      { return sourceTypeCombo.getText(); }
    bool IsGroupChosen() const                      { return chooseGroupButton.getToggleState(); }
    int GetSelectedGroup() const                    { return groupTypeCombo.getSelectedId(); }
    int GetActiveLayer() const                      { return groupSourceCombo.getSelectedItemIndex(); }

private:
    void showLayersOfGroup();
    void showChoice();

    std::map<juce::String, juce::Image> sourceImages;
    std::map<int, juce::StringPairArray> groupPairs;

    juce::Label& heading;
    juce::ComboBox sourceTypeCombo { "Source Type" }, groupTypeCombo { "Group Type" }, groupSourceCombo { "Group Source" };
    juce::ToggleButton chooseLayerButton { "Choose a Layer" }, chooseGroupButton { "Choose a Alternate Group" };
};
