// Shows the product tree, and in each of its sections the tree of the section's lines.
#pragma once

#include <widgetry/tree/KvMyTreeView.h>

class KvVolumeTreeView : public KvMyTreeView
{
public:
    KvVolumeTreeView();

    void SetScrollBarToDraw (bool);    // in place of the real one, while everything fits

    void lookAndFeelChanged() override;
    void paintOverChildren (juce::Graphics&) override;

private:
    bool drawsScrollBar = true;
};
