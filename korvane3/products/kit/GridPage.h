// A line's page in the browser: its items in a grid, where the chosen one plays in place. In the other views a player stands above
// the grid, or above a list in columns.
#pragma once

#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/browser/list/ColumnHeadings.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/preview/BrowserPlayer.h>

class GridPage : public KvBrowserUI
{
public:
    GridPage() : GridPage (usualColumns()) {}
    explicit GridPage (std::vector<HeaderInfo> columns);
    static std::vector<HeaderInfo> usualColumns (std::initializer_list<HeaderInfo> ofTheLine = {});    // these stand first

    void eventOccurred (int code, int detail) override;
    KvPlayer* getPlayer() override                       { return &player; }
    KvItemPreview* getItemPreview() override;
    void updateSearchItem (int index) override;
    void unloadBrowserUI() override;

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;

protected:
    // What stands below the player: the grid, or the list in its place. A page can frame them.
    virtual juce::Component& frameItems (KvThumbnailViewport&, juce::Component& gridOrList)    { return gridOrList; }
    // The height of a strip that the page has above player and items.
    virtual int getHeaderHeight() const                                                        { return 0; }
    virtual bool hasPlayer() const                                                             { return true; }
    // in parts of the page
    void setItemsHeight (double least, double most, double atFirst)    { rows.setItemLayout (2, -least, -most, -atFirst); }
    // at first and at least; below zero it is a part of the page's
    void setPlayerHeight (double height)    { rows.setItemLayout (0, height, -0.75, height); }
    KvVideoPlayerProxy& getMoviePlayer()                                                       { return player; }
    KvThumbnailViewport& getGrid()                                                             { return grid; }

private:
    bool showsList() const;

    const std::vector<HeaderInfo> listColumns;
    KvThumbnailViewDataSource items;
    KvThumbnailViewport grid;
    KvVideoPlayerProxy player;
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
    SafePointer<juce::Component> shownItems;    // in their frame
};

// Of a line whose clips may have sound effects.
class PageWithSounds : public GridPage
{
public:
    PageWithSounds() : GridPage (usualColumns ({ { "Noisewell", 50 } })) {}
};
