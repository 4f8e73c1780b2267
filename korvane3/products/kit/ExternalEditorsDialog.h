// Where the user keeps one of his lists of editors. Each change holds at once; both buttons only close it.
#pragma once

#include <korvane3/products/kit/ExternalEditor.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/dialogs/DialogContent.h>

class K4BrowserExtrnlEdtrStupComp : public DialogContent
{
public:
    explicit K4BrowserExtrnlEdtrStupComp (TypeOfExtrnlEditorReq);
    static void show (const juce::String& title, TypeOfExtrnlEditorReq);    // modal

    static juce::String getNameOf (const juce::File& application);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void RefreshComboBox (const juce::String& selected);    // the first one, if there is none of that name
    void add();
    void BrowseButtonClicked();
    void DeleteButtonClicked();
    void replace (const juce::String& oldName, const juce::File& application);    // no name: it is a further one

    GeneralPreferences::Editors& editors;
    juce::ComboBox list { "combobox" };
    juce::Label path;
    KvImageButton browse { "Browse" };
    KvImageToggleButton remove { "Delete" };
};
