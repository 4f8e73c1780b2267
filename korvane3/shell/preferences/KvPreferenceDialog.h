// The window in which the user changes his preferences: a row of pages, OK and Cancel.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/FakeWindow.h>

class KvPrefBaseComponent : public juce::Component
{
public:
    // Pages that change things at once need neither.
    virtual void okPressed()        {}
    virtual void cancelPressed()    {}

protected:
    void drawLowerEdge (juce::Graphics&) const;    // the double line above the dialog's buttons
};

class KvPreferenceContentComponent : public DialogContent
{
public:
    explicit KvPreferenceContentComponent (int page);

    void showPageChange (int index);
    void cancel();

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    struct Page
    {
        std::unique_ptr<KvImageToggleButton> button;
        std::unique_ptr<KvPrefBaseComponent> component;
    };

    juce::Rectangle<int> getPageArea() const;

    std::vector<Page> pages;
    int shown = -1;
    juce::Button &okButton, &cancelButton;
};

class KvPreferenceDialog : public FakeWindow
{
public:
    explicit KvPreferenceDialog (int page);                 // from 1
    void closeButtonPressed() override;

private:
    KvPreferenceContentComponent& content;
};
