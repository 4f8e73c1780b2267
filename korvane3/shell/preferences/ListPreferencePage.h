// A page of the preferences on which stored things are renamed, duplicated and deleted, at once, whatever ends the dialog: their kinds
// on the left, those of the chosen kind on the right.
#pragma once

#include <korvane3/shell/preferences/KvPreferenceDialog.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/layout/KvStretchableLayoutResizerBar.h>

class ListPreferencePage : public KvPrefBaseComponent, protected juce::ListBoxModel
{
public:
    ~ListPreferencePage() override                 { typeList.setModel (nullptr); }

    void okPressed() override;
    void cancelPressed() override                  { okPressed(); }

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

protected:
    explicit ListPreferencePage (int leastWidthOfContent);

    void setContent (juce::Component&);            // the right side; once the page can list its kinds

    virtual void renameSelected() = 0;
    virtual void duplicateSelected() = 0;
    virtual void deleteSelected() = 0;

    void enableButtons (int numSelected);
    static void paintType (juce::Graphics&, const juce::String& name, juce::Rectangle<int> place, bool isSelected);
    static void tell (const juce::String& message);
    static bool mayDelete();                       // asks
    static juce::String getNameOfCopy (const juce::String& original, const juce::StringArray& taken);

    void deleteKeyPressed (int) override           { keyPressed (juce::KeyPress (juce::KeyPress::deleteKey)); }    // in the list of kinds

    juce::ListBox typeList;
    bool areChanged = false;

private:
    void change (void (ListPreferencePage::*) ());

    juce::Component* content = nullptr;
    juce::StretchableLayoutManager columns;
    KvStretchableLayoutResizerBar bar { &columns, 1, true, false };
    KvImageButton renameButton { "Rename" }, duplicateButton { "Duplicate" }, deleteButton { "Delete" };
};
