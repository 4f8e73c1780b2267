// Tunecrate: songs whose volumes are browsed together, by filters. The tree has the line twice; its second row, Venomhum, shows the
// volumes that were sold under that name.
#pragma once

#include <korvane3/products/songs/Layerhum.h>
#include <korvane3/products/songs/SongFilters.h>

class TunecratePage : public KvLayerhumBrowserUI
{
public:
    TunecratePage() : KvLayerhumBrowserUI (foldable) {}

private:
    juce::Component& frameItems (juce::Component& list) override;

    KvThumbnailViewport unseenGrid;    // songs have no thumbnails
};

struct Tunecrate : Layerhum
{
    using Page = TunecratePage;
    using Browser = KvLayerhumBrowserController;
};

class TunecrateFacade : public SongFacadeOf<Tunecrate>
{
public:
    using SongFacadeOf::SongFacadeOf;

    static std::unique_ptr<KvBatchItems> search (const juce::String& text);

    void addTreeItems (KvProductTreeItem&) override {}
    juce::Image loadProductItemImages (const ProductTabInfo&) override;
    juce::Image getBrowserDragImage() override;
    void LoadBrowser() override;
    std::unique_ptr<KvBatchItems> getPlayItemList() override;
};
