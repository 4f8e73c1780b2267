// The upright divider between two panes. A locked one can't be dragged.
#pragma once

#include <toolkit/toolkit.h>

class KvStretchableLayoutResizerBar : public juce::StretchableLayoutResizerBar
{
public:
    KvStretchableLayoutResizerBar (juce::StretchableLayoutManager*, int itemIndexInLayout, bool isBarVertical, bool locked);

    void setNormal (bool plain);        // without head and foot

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;

private:
    const bool locked;
    bool plainLook = false;
};
