// Keeps panels that were removed because of their own message, until that message is done.
#pragma once

#include <toolkit/toolkit.h>

class LeavingPanels : juce::AsyncUpdater
{
public:
    ~LeavingPanels() override    { cancelPendingUpdate(); }

    // From now on it is no longer seen. What it shows may be deleted.
    void add (std::unique_ptr<juce::Component> panel)
    {
        if (auto* parent = panel->getParentComponent())
            parent->removeChildComponent (panel.get());

        panels.push_back (std::move (panel));
        triggerAsyncUpdate();
    }

private:
    void handleAsyncUpdate() override    { panels.clear(); }

    std::vector<std::unique_ptr<juce::Component>> panels;
};
