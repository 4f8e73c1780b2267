// What stands in a wizard's window: the pages, a header, an explanation and three buttons that move between the pages.
//
// Captions with a meaning of their own:
//   Next    "DontShow" or none       no such button from here on
//           "Add to Batch List"      can't be pressed while the batch panel shows discs
//   Cancel  "Done"                   the wizard is finished, not cancelled
#pragma once

#include <kit/wizard/WzrdTabbedComponent.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/dialogs/EarlyAnswers.h>

class WzrdDialogContent : public juce::Component
{
public:
    WzrdDialogContent();

    WzrdTabbedComponent tabs;

    void updateInfo();                                 // header and explanation of the page
    void updateButtonNames();

    // Page by page: each hears that it comes and goes. Beyond the last one the wizard is finished.
    void GoToTabNumber (int index);

    // What Next does on the last page: for a page that leaves out those behind it.
    void finish()                                      { end (nextButton.getName(), 1); }

    // Asked before Next on the last page, or Cancel, closes the window; unset: yes.
    std::function<bool (const juce::String& caption)> mayClose;

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

private:
    void next();
    void previous();
    void cancel();
    bool announceMove (bool forward);
    void showPage();
    void end (const juce::String& caption, int result);

    KvImageButton nextButton { "Next" }, previousButton { "Previous" }, cancelButton { "Cancel" };
    bool isSecondClick = false;                        // of a double click, whose first one has led to another page
    bool isClickComing = false;                        // of a key that was pressed
    std::optional<EarlyAnswers> early;                 // of the page that has just come
    juce::String header, info;
};
