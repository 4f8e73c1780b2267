// The frame of the panel in the middle of a card. Of the panels beside it that are hidden it shows the title strips, by which the user
// gets them back.
#pragma once

#include <korvane3/browser/PanelTitle.h>

class MiddlePane : public juce::Component
{
public:
    void paintOverChildren (juce::Graphics&) override;

protected:
    explicit MiddlePane (PanelsType panelOnTheLeft);      // on the right is the batch list

    juce::Rectangle<int> layOutHeaders();                 // what they leave of the title strip
    void paintFrame (juce::Graphics&, juce::Colour background) const;

private:
    KvBrowserHeader leftHeader, rightHeader { kBatchPanel };
};
