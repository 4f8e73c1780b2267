// Shows a page for an effect over the settings tabs. What is derived says for which part of a request, and under which title.
#pragma once

#include <korvane3/remixer/tabs/SettingsPage.h>

template <typename Page>
class OverTabs : public SettingsPage
{
public:
    OverTabs()
    {
        addAndMakeVisible (page);
        page.onEffectChanged = [this] { notifyTarget (SettingsMessage::effectChanged); };
        page.onFinished = [this] (bool) { notifyTarget (SettingsMessage::pageClosed); };
        page.undoVisit = [this]
        {
            juce::NullCheckedInvocation::invoke (leaveAndUndo);
            return leaveAndUndo != nullptr;
        };
    }

    void ResetBatchItemData() override      { page.ResetBatchItemData(); }
    void cancel() override                  { page.finish (false); }
    void resized() override                 { page.setBounds (getLocalBounds()); }

protected:
    Page page;
};
