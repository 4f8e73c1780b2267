// Picks a font or a layout for the text that is being edited. It only tells what was picked.
#pragma once

#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/products/type/chooser/FontChooserList.h>
#include <widgetry/grid/RUiBrowserListBox.h>

class FontChooser : public juce::Component
{
public:
    enum Kind { fonts, layouts };
    explicit FontChooser (Kind);

    std::function<void (const LettrifyProductData&, bool isFinal)> onChosen;    // final: by a double click or Return
    std::function<void()> onOptionChange;                        // how the chosen item is to be applied
    std::function<void()> VolumeSelectionChanged;                // by the user, also by opening a folder

    void EnableApplyTypeCombo (bool isEnabled)                   { applyType.setEnabled (isEnabled); }

    //---- What it lists

    void SetCurrentText (const LettrifySettings*);               // whose typeface counts; before the next refresh
    void UpdateFontChooserUI();                                  // the volumes may be others
    void LoadFontData (const juce::String& volume);              // fonts only
    // Shows the item as the chosen one. Reloading also lists the folder around it.
    void UpdateCellsWithSelectedIdAs (const LettrifyProductData&, bool reload);
    void UpdateComboBoxSelection (const juce::String& volume);   // lists nothing
    void RefreshComponent();                                     // the packages may be others

    //---- What was chosen

    juce::String getVolume() const                               { return lister.getText(); }
    juce::StringArray GetInstalledVolumeNames() const            { return model.GetInstalledVolumeNames(); }
    NewCollectionApplyType GetSelectedApplyType() const;
    void forgetChoice()                                          { selected.reset(); }    // the next refresh marks nothing
    bool ShouldPreserveFont() const                              { return kind == layouts && preserveFont.getToggleState(); }

    const FontChooserListBoxModel& getModel() const              { return model; }

    void paint (juce::Graphics&) override;
    void resized() override;
    void lookAndFeelChanged() override                           { setColours(); }

private:
    void setColours();
    void listerChanged();
    void list();
    void picked (int index, RUiBrowserListBox::Choice);

    const Kind kind;
    FontChooserListBoxModel model;
    std::optional<LettrifyProductData> selected;

    juce::Label chooseFont { "Choose Font", "Choose Font Family " };
    juce::ComboBox lister { "Font Lister" }, applyType { "Apply Type Combo" };
    juce::ToggleButton preserveFont { "Preserve Used Font" };
    RUiBrowserListBox grid;
};
