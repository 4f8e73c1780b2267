// The window of every wizard. The owner adds pages to `body.tabs` and runs it.
#pragma once

#include <kit/wizard/WzrdDialogContent.h>
#include <widgetry/dialogs/FakeWindow.h>

class WzrdDialog : public FakeWindow
{
public:
    explicit WzrdDialog (const juce::String& title);

    WzrdDialogContent& body;

    void SetFileName (const juce::String&);        // of what the wizard works on; stands at the right above the page

    // 1: finished, 0: cancelled or closed. Menus are locked meanwhile.
    int run (int width = 700, int height = 450);

    void closeButtonPressed() override
    {
        if (body.mayClose == nullptr || body.mayClose ("Cancel"))
            exitModalState (0);
    }
    void paint (juce::Graphics&) override;

private:
    juce::String fileName;
};
