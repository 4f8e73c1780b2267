// The message box: a picture chosen by its title, a message, whatever the caller adds below it, and a row of buttons. It grows
// until everything has room.
#pragma once

#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/DialogStyle.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/skin/SkinColours.h>

class TzDialogContent : public DialogContent
{
public:
    explicit TzDialogContent (const juce::String& title);

    float fontHeight = DialogStyle::get().fontHeight;                                  // of the message
    SkinColour textColour = SkinColour::DialogboxTextColour;                           // of the message and the check button
    void setMessage (const juce::String&);
    void setIcon (const juce::Image&);                                                 // instead of the title's
    void setProductNameAndVolumeID (const juce::String& productFolder, int volume);    // for the picture of its disc

    void addCheckButton (const juce::String& caption, bool isTicked = false);
    bool getCheckButtonStatus() const;

    juce::TextEditor& addTextBox (const juce::String& text);
    juce::String getTextBoxText() const;

    juce::ComboBox& addComboBox (const juce::String& name, const juce::StringArray& items);
    void addWebLink (const juce::String& text, const juce::String& address, bool closesDialog = false);
    void addProgressBarComponent();
    void setProgress (double);
    void addListViewPortComponent (const juce::StringArray& lines, bool ofSentences = false);    // these wrap, and stand apart
    juce::TableHeaderComponent& addTableListBoxComponent (juce::TableListBoxModel&);   // add the columns to it
    void addCustomCompoent (std::unique_ptr<juce::Component>, juce::Rectangle<int> bounds);

    // The least height at which nothing is cut off.
    int getHeightNeeded (int width) const;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Row
    {
        std::unique_ptr<juce::Component> component;
        int height;
        bool takesWhatIsLeft;
    };

    juce::Rectangle<int> getTextArea (int width) const;
    juce::TextLayout layOutMessage (int width) const;
    template <typename Type> Type& addRow (std::unique_ptr<Type>, int height, bool takesWhatIsLeft = false);

    juce::String message;
    juce::Image icon;
    std::vector<Row> rows;
    std::unique_ptr<juce::ToggleButton> checkButton;
    std::unique_ptr<juce::Component> customComponent;
    juce::TextEditor* textBox = nullptr;      // one of the rows
    double progress = 0;
};

class TzDialog : public FakeWindow
{
    juce::ComponentBoundsConstrainer keepsSize;
    std::unique_ptr<juce::Component> corner;    // both are there when the body lays itself out for the first time

public:
    explicit TzDialog (const juce::String& title);

    TzDialogContent& body;
    void letUserResize();    // by its lower right corner

    // Shows it in the middle of the monitor, larger when needed, and returns the answer of the button that was pressed, or 0
    // when the window was closed. Menus are locked meanwhile.
    int run (int width = 390, int height = DialogStyle::get().messageHeight);
    static bool isAnyRunning();    // also when it has closed, and whoever opened it hasn't got the answer yet

    void resized() override;
};
