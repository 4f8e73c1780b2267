// Picks a font, a layout, or a package of a library for the text that is being edited. Its title says which: "Font Layouts",
// "Patterns", "Textures", "Gradient" or "GradientMatte"; any other one stands for fonts. It only tells what was picked.
#pragma once

#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/products/type/chooser/FontChooserListBoxModel.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/grid/RUiBrowserListBox.h>

class FontChooser : public juce::Component
{
public:
    explicit FontChooser (const juce::String& title);

    std::function<void (const LettrifyProductData&, bool isFinal)> onChosen;    // final: by a double click or Return
    std::function<void()> onOptionChange;                        // how the chosen item is to be applied
    std::function<void()> VolumeSelectionChanged;                // by the user, also by opening a folder

    //---- What it offers

    void AddComboBox (bool isShown);                             // the list of volumes, with its caption
    void SetComboBoxInLeft (bool);
    void SetLabelText (const juce::String&);                     // of that caption, and of the button below
    void EnableSaveCustomOption();                               // by which a picture of the user's joins the library
    void EnableApplyTypeCombo (bool isEnabled)                   { applyType.setEnabled (isEnabled); }

    //---- What it lists

    void SetCurrentText (const LettrifySettings*);               // whose typeface and family count; before the next refresh
    void UpdateFontChooserUI();                                  // the volumes may be others
    void LoadFontData (const juce::String& volume);              // fonts only
    void UpdateCellsWithSelectedIdAs (const LettrifyProductData&, bool reload);    // shows the item as the chosen one; reloading, the folder around it
    void UpdateComboBoxSelection (const juce::String& volume);   // lists nothing
    void RefreshComponent();                                     // the packages may be others
    void DeselectAllCells();

    //---- What was chosen

    juce::String getVolume() const                               { return lister.getText(); }
    juce::StringArray GetInstalledVolumeNames() const            { return model.GetInstalledVolumeNames(); }
    NewCollectionApplyType GetSelectedApplyType() const;
    bool ShouldPreserveFont() const                              { return kind == layouts && preserveFont.getToggleState(); }
    bool ShouldUseColorsOnly() const                             { return kind == gradients && colorsOnly.getToggleState(); }

    const FontChooserListBoxModel& getModel() const              { return model; }

    void paint (juce::Graphics&) override;
    void resized() override;
    void lookAndFeelChanged() override                           { setColours(); }

private:
    enum Kind { fonts, layouts, fills, gradients };

    static Kind kindOf (const juce::String& title);
    void setColours();
    void listerChanged();
    void list();
    void picked (int index, RUiBrowserListBox::Choice);
    void saveCustom();

    const Kind kind;
    FontChooserListBoxModel model;
    std::optional<LettrifyProductData> selected;
    bool isListerLeft = false;

    juce::Label chooseFont { "Choose Font", "Choose Font Family " };
    juce::ComboBox lister { "Font Lister" }, applyType { "Apply Type Combo" };
    juce::ToggleButton preserveFont { "Preserve Used Font" }, colorsOnly { "Use Colors Only" };
    KvImageButton saveButton { "" };
    RUiBrowserListBox grid;
};
