// What the textures say to the library browser: those of the volume in view stand on one tab, and on the other all blends, by whose they
// are. The community's blends have a browser of their own, which takes the library's place.
#pragma once

#include <korvane3/browser/library/LineInLibraryBrowser.h>

class GrainbenchBrowserController : public K4BaseProductBrowserController
{
public:
    std::vector<Tab> getTabs() const override                            { return { { .name = "Textures" }, { .name = "Grainblend" } }; }
    void SetProductSpecificCurrentIndex (int newTab) override            { tab = newTab; }
    std::vector<FilterData> getFilters() override;
    void arrowRowChosen (int filterId) override;
    juce::String GetShowAllBtnName() const override                      { return tab == textures ? "Show All" : "Show All Available"; }
    std::unique_ptr<KvBatchItems> PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>& filters) override;
    CellRatioType getCellRatioType() const override                      { return eNormal; }

private:
    static void putInPlaceOfLibrary (juce::Component*);                  // null: it comes back

    enum { textures, blends };
    int tab = textures;
    std::unique_ptr<juce::Component> community;
};
