#include <korvane3/browser/library/K4FilterDataManager.h>
#include <korvane3/browser/library/ThumbnailSizes.h>
#include <testkit/TestKit.h>

using Ints = std::vector<int>;

TEST (LibraryFilters, AreOneCategoryOrSeveralTicks)
{
    K4FilterDataManager filters;
    EXPECT_TRUE (filters.IsAllFilterSelected() && filters.IsAllFilterDeselected());
    filters.SetFilterData ({ { 7, "Fire" }, { 3, "Water" }, { 9, "Smoke" } });

    filters.SelectFilterOnCatMode (1);
    filters.SelectFilterOnCatMode (2);
    EXPECT_EQ (filters.GetSelectedFilterIndex(), Ints { 9 });
    filters.SelectFilterOnCatMode (-1);    // "Show All Clips"
    EXPECT_EQ (filters.GetSelectedFilterIndex(), Ints());

    filters.SetFilterSelectionStatus (1, true);
    filters.SetFilterSelectionStatus (3, true);
    filters.InvertSelectionOfFilters();
    EXPECT_EQ (filters.GetSelectedRowNumbers(), (Ints { 0, 2 }));
    EXPECT_EQ (filters.DeSelectFilters (K4FilterDataManager::kKeepFirstSelected), 0);
    EXPECT_EQ (filters.GetSelectedFilterIndex(), Ints { 7 });
    EXPECT_EQ (filters.DeSelectFilters (K4FilterDataManager::kDeselectAll), std::nullopt);
    EXPECT_TRUE (filters.IsAllFilterDeselected());
}

TEST (LibraryFilters, HideTheNumberThatOrdersThem)
{
    struct { const char *name, *label; } cases[] { { "12^?Water", "Water" }, { "12^?a^?b", "b" }, { "0^?Water", "0^?Water" }, { "New^?Water", "New^?Water" }, { "12", "12" } };

    for (auto& c : cases)
        EXPECT_EQ ((K4FilterDataManager::FilterData { 1, c.name }.getLabel()), c.label);
}

// The picture alone has the ratio; a cell adds its frame and caption.
TEST (LibraryThumbnails, AreOfOneSizeOrSoManyInARow)
{
    struct { bool sizeFixed; int size, cells; CellRatioType ratio; int width, height; } cases[]
    {
        { true, 160, 3, eSD, 164, 144 }, { true, 160, 3, eHD, 164, 114 }, { true, 160, 3, eNormal, 164, 184 }, { true, 160, 3, eCTARatio, 164, 237 },
        { false, 160, 4, eSD, 218, 184 }, { false, 160, 1, eHD, 889, 522 }, { false, 160, 400, eNormal, 20, 40 }
    };

    for (auto& c : cases)
    {
        const auto sizes = getThumbnailSizes ({ .size = c.size, .cells = c.cells, .sizeFixed = c.sizeFixed }, c.ratio, 900);
        EXPECT_EQ (sizes.cellWidth, c.width);
        EXPECT_EQ (sizes.cellHeight, c.height);
    }
}
