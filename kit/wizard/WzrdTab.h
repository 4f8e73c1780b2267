// One page of a wizard. It says what the window shows around it, and is told when it comes and goes.
#pragma once

#include <toolkit/toolkit.h>

class WzrdTab : public juce::Component
{
public:
    virtual juce::String getHeader() = 0;                                  // a line above the page
    virtual juce::String getInfo() = 0;                                    // an explanation below it

    // Some captions mean more than they say: WzrdDialogContent.h.
    virtual juce::String getNextButtonName()          { return "Next"; }
    virtual juce::String getBackButtonName()          { return "Back"; }   // empty: no such button
    virtual juce::String getCancelButtonName()        { return "Cancel"; }

    virtual void willSelect() {}                                           // before it is shown
    virtual void Initialize() {}                                           // each time the Next button has shown it

    // Before the page is left. False keeps it, except on the way back. On the last page the wizard does its work here.
    virtual bool willDeSelect (bool isLast)           { return true; }

    virtual bool canSwitchTab (bool forward)          { return true; }     // asked after that; false also when it moves on by itself
    virtual void DoHandleButtonClick (const juce::String& caption) {}      // Next, once it may be left, or Cancel
};
