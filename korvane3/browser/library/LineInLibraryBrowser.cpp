/*
 * Holds the defaults for lines that do not override them. Filters and contents are queried from
 * the catalog for the volume, version and category that are active in the data model at the time
 * of the call, so a change there shows only in a new query. The default for speeds switches the
 * items themselves, one by one.
 */
#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <widgetry/skin/SkinSelector.h>

static KvDataModel& model()    { return *KvDataModel::getInstance(); }

// The catalog gives name before id and FilterData takes them the other way round; the catalog's
// order is kept.
std::vector<K4FilterDataManager::FilterData> K4BaseProductBrowserController::getFilters()
{
    std::vector<FilterData> filters;

    for (const auto& [name, id] : NewKorvaneDB::GetFiltersOnVolume (model().getActiveVolume(), model().getActiveVolumeVersion()))
        filters.push_back ({ id, name });

    return filters;
}

std::unique_ptr<KvBatchItems> K4BaseProductBrowserController::PrdctFilterSelectionChanged (ProductTypes line,
                                                                                           const std::vector<int>& filters)
{
    return NewKorvaneDB::GetContents (line, model().getActiveVolume(), model().getActiveVolumeVersion(), filters,
                                      model().getActiveCategory());
}

// Faster ones first; who wants the slowest sees every frame, and takes the others only at need.
static juce::StringArray orderOfSpeeds (const juce::String& wanted)
{
    if (wanted == "Very Slow")
        return { "Very Slow", "Real-Time", "Slow" };

    if (wanted == "Slow")
        return { "Slow", "Real-Time", "Very Slow" };

    // Any other text ends up here too, including the empty one of a tool bar without speeds.
    return { "Real-Time", "Slow", "Very Slow" };
}

juce::Colour K4BaseProductBrowserController::getBackground() const
{
    return SkinSelector::getSkinInstance().getBrowserBackgroundColour();
}

void K4BaseProductBrowserController::ChangeProdSpecificDefaultSpeedOption (KvBatchItems& items, const juce::String& speed)
{
    const auto order = orderOfSpeeds (speed);

    for (auto* item : items)
    {
        if (item->productData == nullptr)
            continue;

        const auto offered = item->productData->getSwitches ("Speed");
        // A switch whose name is not in the order gets rank 3, behind the three known ones, so it
        // is taken only when nothing better is there.
        const auto rank = [&] (auto& option) { const int place = order.indexOf (option.tip); return place >= 0 ? place : order.size(); };

        // With "Slow" wanted and "Very Slow" and "Real-Time" on offer, the ranks are 2 and 1, so
        // index 1 is used. The first of equals wins, and an item without speeds is left alone.
        if (const auto best = std::min_element (offered.begin(), offered.end(),
                                                [&] (auto& a, auto& b) { return rank (a) < rank (b); }); best != offered.end())
            item->productData->useSwitch ("Speed", (int) (best - offered.begin()));
    }
}
