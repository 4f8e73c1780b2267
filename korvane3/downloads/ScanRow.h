// The row of the product tree that starts a search for new content, and shows how it is getting on.
#pragma once

#include <korvane3/browser/tree/TreeRow.h>

class BackgroundScan;

// A row that is all component: it lists nothing, and isn't chosen.
class ComponentRow : public KvMyTreeViewItem
{
public:
    ComponentRow (std::unique_ptr<juce::Component> toShow, int rowHeight) : shown (std::move (toShow)), height (rowHeight) {}

    bool mightContainSubItems() const override                           { return false; }

    int getItemHeight() const override
    {
        return getParentItem() != nullptr && getParentItem()->getItemHeight() == 0 ? 0 : height;
    }

    int getIndentX() const override                                      { return 5; }

    static constexpr int rightMargin = 15;                               // as the rows of volumes leave it

private:
    std::unique_ptr<juce::Component> createItemComponent() override      { return std::move (shown); }

    std::unique_ptr<juce::Component> shown;
    const int height;
};

class TzScanItemComp : public juce::Component, juce::Timer
{
public:
    explicit TzScanItemComp (BackgroundScan&);
    static std::unique_ptr<ComponentRow> makeRow (BackgroundScan&);

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    void timerCallback() override;
    void standInBelowClosedTab (bool isRunning);
    juce::Rectangle<int> getStrip() const          { return { 0, 1, getWidth() - ComponentRow::rightMargin, 21 }; }
    juce::Rectangle<int> getCancelButton() const   { return getStrip().removeFromRight (21); }

    BackgroundScan& scan;
    const ComponentRow* row = nullptr;
    const ComponentRow* standIn = nullptr;         // below the tab while that is closed, so that the search stays in view
    float phase = 0;                               // of the icon, in turns
    bool wasRunning = false;
};
