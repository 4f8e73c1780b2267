// The wizard's page while files are copied: a picture of the volume, and how far it has come.
#pragma once

#include <kit/wizard/WzrdTab.h>
#include <widgetry/dialogs/ProgressDialog.h>

// Polls the report instead of being told of changes, so whoever installs needs to know nothing of
// the page.
class TzFontsProgressTab : public WzrdTab, juce::Timer
{
public:
    TzFontsProgressTab (const juce::String& volume, const ProgressReport&, bool posterFillsPage);

    juce::String nextCaption, cancelCaption { "Cancel" };
    // Must be set before a button is pressed, as it is called without a check.
    std::function<void (const juce::String& caption)> onButton;

    juce::String getHeader() override                               { return "Installing " + volume; }
    juce::String getInfo() override                                 { return {}; }
    juce::String getNextButtonName() override                       { return nextCaption; }
    juce::String getCancelButtonName() override                     { return cancelCaption; }
    void DoHandleButtonClick (const juce::String& caption) override { onButton (caption); }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void timerCallback() override;

    const juce::String volume;
    // Not a copy: the report has to outlive the page, whose timer reads it.
    const ProgressReport& report;
    const bool posterFillsPage;
    ProgressReport::State shown;
    // Declared before the bar, which keeps a reference to it from its construction on.
    double progress = 0;                                            // the bar watches it
    juce::ProgressBar bar { progress };
};
