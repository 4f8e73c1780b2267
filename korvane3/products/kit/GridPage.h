// A line's page in the browser: its items in a grid, where the chosen one plays in place. In the other views a player stands above
// them.
#pragma once

#include <korvane3/browser/KvBrowserUI.h>
#include <korvane3/browser/grid/KvThumbnailViewport.h>
#include <korvane3/preview/KvVideoPlayerProxy.h>
#include <kit/widgets/KvStretchableLayoutResizerBar.h>

class GridPage : public KvBrowserUI
{
public:
    GridPage();

    void eventOccurred (int code, int detail) override;
    KvPlayer* getPlayer() override                       { return &player; }
    KvItemPreview* getItemPreview() override             { return &grid; }
    void updateSearchItem (int index) override           { grid.itemChanged (index); }
    void unloadBrowserUI() override;

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    KvThumbnailViewDataSource items;
    KvThumbnailViewport grid;
    KvVideoPlayerProxy player;
    juce::StretchableLayoutManager rows;
    KvStretchableLayoutResizerBar bar { &rows, 1, false, false };
};
