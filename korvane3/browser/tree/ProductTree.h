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
    bool keyPressed (const juce::KeyPress&) override;    // the arrows lead into an open section, and out of it

private:
    void enter (KvMyTreeViewItem& row);

    bool drawsScrollBar = true;
};
