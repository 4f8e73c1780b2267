// The whole program in its window, with a catalog of 50,000 film loops. Cases that use it run in a process of their own (see ./bench).
#pragma once

#include <benchmarks/Case.h>
#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <roads/Roads.h>

struct Library
{
    static constexpr int items = 50000, rareItems = 60;
    static constexpr auto volume = "Bench", everyItem = "loop", rareItem = "comet";    // keywords
    static constexpr juce::uint32 thumbnailColour = 0xff00ff80;                         // of all of them, and of nothing else in the window

    Library();    // made once, and installed
};

struct RunningProgram : Library, Roads
{
    RunningProgram();
    void TestBody() override {}

    void listVolume();    // as a click in the tree does
    static KvThumbnailViewport& grid();

    // Of all cells in view. False when there is none.
    static bool areThumbnailsThere();
};
