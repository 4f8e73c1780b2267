// The library browser of the browser card, in which the newer lines show their items. There is one; the page in view takes it as a child.
#pragma once

#include <korvane3/browser/library/BrowserFrame.h>
#include <korvane3/browser/library/BackgroundListing.h>
#include <korvane3/browser/library/BusyRing.h>

class K4BrowserController : public K4BaseBrowserController
{
public:
    static K4BrowserController* GetInstance();
    ~K4BrowserController() override;

    // What is in view of the line, as far as filters and tab let it through. Those of the volume before are forgotten.
    std::unique_ptr<KvBatchItems> listItems (ProductTypes line);

    K4BaseProductBrowserController* showLine (ProductTypes);    // its filters and tabs, for the volume in view
    void keepItemsOfTab (KvBatchItems&) const;   // of what a search has found
    bool isLoading() const                       { return loader.isLoading(); }

private:
    K4BrowserController();

    void FilterSelectionChanged (std::function<void()> whenListed) override;
    void listAgain (const std::function<void()>& whenListed);
    void searchAgain();                          // among what the filters leave
    K4BaseProductBrowserController* getLine() const override    { return GetProductSpecBrowserController(); }
    KvBatchItems* getItems() const override;
    GeneralPreferences::ThumbnailView& getThumbnailView() const override;

    using Volume = std::tuple<ProductTypes, juce::String, juce::String>;
    Volume volumeInView;                         // of the filters
    WaitComponent waitRing;
    LoadCtaThread loader;
};
