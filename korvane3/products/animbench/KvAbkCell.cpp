/*
 * Turns the element behind a library cell into its caption, grey level and marks. Each of these
 * goes through elementOf, so a cell needs product data of this line even when it is the way out of
 * a set. Marks of folders and ways out start from those of FolderCell; the element's own are
 * gathered in ItemIcons, whose click and menu handlers lead to collecting files, quick export or
 * the menu of a tab.
 */
#include <korvane3/products/animbench/KvAbkCell.h>
#include <korvane3/products/animbench/KvAbkBrowserController.h>
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <korvane3/remixer/export/QuickExport.h>

static const KvAbkProductData& elementOf (const KvBatchItemDS* item)
{
    return static_cast<const KvAbkProductData&> (*item->productData);
}

juce::String KvAbkCell::getCaption() const
{
    const auto& element = elementOf (item);
    return isWayOut() ? juce::String() : element.getItemName().isNotEmpty() ? element.getItemName() : element.getItemID();
}

juce::Colour KvAbkCell::getCellColour() const
{
    const auto& element = elementOf (item);
    const juce::uint8 level = element.isOfFirstVolume() ? 75 : element.browserTabIndex == staticTexturesTab ? 33 : 0;
    return { level, level, level };
}

std::vector<LineCell::Mark> KvAbkCell::getMarks() const
{
    constexpr int allKinds = 7, withoutVector = 3, still = 8, allParts = 7;
    const auto& element = elementOf (item);
    auto marks = isFolder() || isWayOut() ? FolderCell::getMarks() : std::vector<Mark>();

    // The way out ends here with the folder's marks; a set goes on and gets its element's as well.
    if (isWayOut())
        return marks;

    ItemIcons icons { .seam = element.seamlessLevel };

    if (element.isOfFirstVolume())
    {
        icons.hasCollectFile = element.browserTabIndex == projectsTab || element.browserTabIndex == vectorsTab;
        // item is a member, so its pointer is copied into shown; otherwise the handler would hold
        // the cell. The item itself has to outlive the handler.
        icons.clicked = [shown = item] (auto) { KvAbkBrowserController::CollectFile ({ shown->createCopy() },
                                                                                     elementOf (shown).browserTabIndex); };
    }
    else
    {
        icons.hasQuickExport = element.previewType == still && element.browserTabIndex == staticTexturesTab;
        icons.clicked = [shown = item] (auto) { QuickExport::show (*shown); };
        // A previewType of 7 becomes 3 outside the vectors tab and stays 7 on it.
        icons.animationType = element.previewType == allKinds && element.browserTabIndex != vectorsTab
                                  ? withoutVector : element.previewType;
        // Values above 7 count as none: 5 stays 5, 8 gives 0.
        icons.contentType = element.motionType <= allParts ? element.motionType : 0;
        icons.plugIns = element.plugIns;
        icons.menuOf = [shown = item] (ItemIcons::Icon icon)
        {
            const int tab = icon == ItemIcons::afterEffects ? projectsTab : icon == ItemIcons::vector ? vectorsTab : animationsTab;
            return icon == ItemIcons::quickExport ? MenuTable() : KvAbkBrowserController::getMenuOfTab (*shown, tab);
        };
    }

    icons.addTo (marks);
    return marks;
}
