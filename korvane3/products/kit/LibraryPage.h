// The page of a line whose items can be filtered: the library browser stands around its grid or list. The line's row in the table says
// `libraryBrowser`, and its `Browser` what it offers there.
#pragma once

#include <korvane3/products/kit/GridPage.h>

class LibraryPage : public GridPage
{
public:
    LibraryPage() : LibraryPage (usualColumns()) {}
    explicit LibraryPage (std::vector<HeaderInfo> columns) : GridPage (std::move (columns))    { setItemsHeight (0.2, 0.75, 0.6); }

protected:
    void favourItems()    { setItemsHeight (0.4, 0.8, 0.7); }    // over the player, which may else take three quarters
    juce::Component& frameItems (KvThumbnailViewport&, juce::Component& gridOrList) override;
};
