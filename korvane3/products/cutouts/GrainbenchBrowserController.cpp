/*
 * Answers the library browser for its two tabs: the tab of textures is left to the base class, and
 * the other gathers blends by status. The row of the community's blends builds a view that this
 * class owns and puts in the library's place. The way back runs through that view's onBack, which
 * brings the library back and can choose its first tab.
 */
#include <korvane3/products/cutouts/GrainbenchBrowserController.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/downloads/community/CommunityView.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/products/cutouts/GbkProductData.h>
#include <typeshelf/browser/CommunityBrowsers.h>

// The ids are the status of the blends.
std::vector<K4BaseProductBrowserController::FilterData> GrainbenchBrowserController::getFilters()
{
    if (tab == textures)
        return K4BaseProductBrowserController::getFilters();

    return { { .filterId = GbkProductData::standard, .filterName = "Standard Mix" },
             { .filterId = GbkProductData::my, .filterName = "My Mix" },
             { .filterId = GbkProductData::downloaded, .filterName = "Downloaded Mix" },
             { .filterId = GbkProductData::draft, .filterName = "Draft Mix" },
             { .filterId = GbkProductData::community, .filterName = "Community Mix", .buttonType = FilterData::eFwdArrowButton } };
}

std::unique_ptr<KvBatchItems> GrainbenchBrowserController::PrdctFilterSelectionChanged (ProductTypes line, const std::vector<int>& filters)
{
    if (tab == textures)
        return K4BaseProductBrowserController::PrdctFilterSelectionChanged (line, filters);

    auto items = std::make_unique<KvBatchItems>();

    // Without a filter the four local statuses are listed in this order; the community's row is
    // left to arrowRowChosen().
    for (const int status : filters.empty() ? std::vector<int> { GbkProductData::standard, GbkProductData::my, GbkProductData::downloaded,
                                                                 GbkProductData::draft } : filters)
    {
        const auto blends = GbkProductData::getBlends (status);

        // Each item is taken out and null left behind, so that the temporary list doesn't delete
        // what the result now owns.
        for (auto*& item : *blends)
            items->add (std::exchange (item, nullptr));
    }

    return items;
}

// The page around it gives up its player, or gets it back.
void GrainbenchBrowserController::putInPlaceOfLibrary (juce::Component* other)
{
    K4BrowserController::GetInstance()->LoadBrowser (other);

    if (auto* page = KvGuiManager::GetCurrentBrowserUI())
        page->eventOccurred (0, KvBrowserUI::showSameAgain);
}

void GrainbenchBrowserController::arrowRowChosen (int)
{
    const K4BaseBrowserController& library = *K4BrowserController::GetInstance();
    // Filter mode and thumbnail size are carried over before the view is built, so that it starts
    // as the library looks.
    GeneralUtils::browsing().filterMode = library.getFilterMode();
    GBKBrowserController::GetInstance()->UpdateThumbnailSize (library.getThumbnailView());
    auto& shared = PresetUtilities::openCommunityMix ("Grainblend");
    community = std::make_unique<CommunityView> (shared);

    // It comes from a part of the browser that leaves the screen.
    shared.onBack = [] (int from)
    {
        // Deferred until the click that led here has been handled. The tab is captured by value,
        // as the call has returned by then.
        juce::MessageManager::callAsync ([from]
        {
            putInPlaceOfLibrary (nullptr);

            if (from == textures)
                K4BrowserController::GetInstance()->chooseTab (textures);
        });
    };

    // The browser gets a bare pointer; the member keeps the view alive.
    putInPlaceOfLibrary (community.get());
}
