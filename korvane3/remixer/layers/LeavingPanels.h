// Keeps panels that are removed because of their own message until that message is done, and with them what they show.
#pragma once

#include <toolkit/toolkit.h>

class LeavingPanels : juce::AsyncUpdater
{
public:
    ~LeavingPanels() override    { cancelPendingUpdate(); }

    // From now on the panel isn't seen.
    void add (std::unique_ptr<juce::Component> panel, std::shared_ptr<void> shown = nullptr)
    {
        if (auto* parent = panel->getParentComponent())
            parent->removeChildComponent (panel.get());

        leaving.push_back ({ std::move (shown), std::move (panel) });
        triggerAsyncUpdate();
    }

private:
    struct Leaving
    {
        std::shared_ptr<void> shown;                    // goes last
        std::unique_ptr<juce::Component> panel;
    };

    void handleAsyncUpdate() override    { leaving.clear(); }

    std::vector<Leaving> leaving;
};
