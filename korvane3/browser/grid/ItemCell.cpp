/*
 * Supplies the item grid's cell with its thumbnail reader, caption, tips, lamp, menu and drag,
 * through overrides of the base cell's hooks. Whatever concerns the whole grid, such as the
 * selection or the shared in-place player, is reached through getItemGrid(), which searches the
 * parents at each call and gives null while the cell stands outside a grid. The lamp is kept
 * between calls and found again when the state it was found for has changed.
 */
#include <korvane3/browser/grid/ItemCell.h>
#include <korvane3/browser/ItemLamp.h>
#include <korvane3/browser/ItemMenu.h>
#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/browser/grid/ThumbnailPack.h>
#include <korvane3/catalog/manager/ThumbnailOffer.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ItemTip.h>
#include <korvane3/presets/TextureImporter.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/skin/SkinImage.h>

KvThumbnailViewport* KvThumbnailPreviewCell::getItemGrid() const    { return findParentComponentOfClass<KvThumbnailViewport>(); }

bool KvThumbnailPreviewCell::isParentEntry() const
{
    return ParentEntry::is (item);
}

//---- Picture and caption

static std::vector<juce::Image> readThumbnails (const juce::File& file, const std::vector<int>& entries)
{
    // A first entry below zero marks a file that is no pack: {-1} gives the one picture of the
    // file, {4, 5} asks the pack for both. The list must not be empty, since its first entry is
    // read untested.
    if (entries[0] >= 0)
        return ThumbnailPack (file).getImages (entries);

    return { TextureImporter::isPackage (file) ? TextureImporter (file).GetPreviewImageForTzX() : media::loadThumbnail (file) };
}

ThumbnailPlace::Reader KvThumbnailPreviewCell::getReader() const    { return readThumbnails; }

juce::Image KvThumbnailPreviewCell::getPlaceholder() const
{
    return isParentEntry() ? "icon_back.png"_skin : "dummy_thumbnail.png"_skin;
}

void KvThumbnailPreviewCell::pictureIsMissing()
{
    // A folder's cell and the ".." entry have no thumbnail that could be supplied.
    if (item == nullptr || isParentEntry())
        return;

    // A package carries its preview picture inside itself, so a missing one is logged and no
    // thumbnails are offered.
    if (const auto file = findThumbnail().file; TextureImporter::isPackage (file))
        juce::Logger::writeToLog ("plz Check texture file.. its corrupted in  " + item->productData->productDisplayName);
    else
        offerMissingThumbnails (file);
}

juce::String KvThumbnailPreviewCell::getCaption() const
{
    return item != nullptr && item->productData != nullptr && ! isParentEntry() ? item->productData->getItemID() : juce::String();
}

juce::String KvThumbnailPreviewCell::getItemTip() const
{
    return item != nullptr && item->productData != nullptr && ! isParentEntry() ? getNameAndOrigin (*item->productData) : getCaption();
}

//---- Preview

eLEDType KvThumbnailPreviewCell::getLamp()
{
    // Leaves before the download stack is asked, which needs a record.
    if (item == nullptr || item->productData == nullptr || item->productData->isFolder || isParentEntry())
        return eNoLED;

    // It may change when the rest is known of a search hit, and when a download begins or ends.
    const auto& data = *item->productData;
    const std::pair now (data.detailsLoaded, K3MovieDownloadStack::GetInstance()->getMovieStreamAndDownloadStatus (data));

    // The exchange stores the new pair and returns the old one. The optional is empty at first and
    // so differs from whatever pair comes, which makes the first call find the lamp. Later,
    // {false, none} followed by {true, none} finds it again, while the same pair twice costs only
    // the comparison.
    if (std::exchange (lampFoundFor, now) != now)
        lamp = ItemLamp::of (data, ItemLamp::inGrid);

    return lamp;
}

juce::String KvThumbnailPreviewCell::getLampTip()
{
    switch (getLamp())
    {
        case eBlinking:    return "Downloading preview";
        case eDisable:     return "Preview waiting for download";
        case eActive:      return "Preview on this computer";
        case eAmber:       return "Preview and original on this computer";
        default:           return {};
    }
}

void KvThumbnailPreviewCell::playInPlace (bool restarts)
{
    auto* grid = getItemGrid();

    if (grid == nullptr || item == nullptr || item->productData == nullptr || ! item->productData->detailsLoaded)
        return;

    repaint();    // a download may begin

    // A click on the cell that is playing stops it, unless restarts asks for the preview to begin
    // anew.
    if (grid->inPlacePlayer.isIn (*this) && ! restarts)
        grid->inPlacePlayer.stop();
    else
        grid->inPlacePlayer.play (*item, *this, getPictureArea());
}

void KvThumbnailPreviewCell::removeQTComponent()
{
    // The grid has one player for its cells. Without this test, deselecting one cell would stop
    // the preview of another.
    if (auto* grid = getItemGrid(); grid != nullptr && grid->inPlacePlayer.isIn (*this))
        grid->inPlacePlayer.stop();
}

void KvThumbnailPreviewCell::deselect()
{
    RUiThumbnailCell::deselect();
    removeQTComponent();
}

//---- Menu and drag: for the batch list, and so only of the browser card's items

std::vector<KvBatchItemDS*> KvThumbnailPreviewCell::getSelectedItems()
{
    auto* grid = getItemGrid();
    return grid != nullptr ? grid->getSelectedItemsData() : std::vector<KvBatchItemDS*>();
}

void KvThumbnailPreviewCell::showMenu()
{
    auto* grid = getItemGrid();

    if (grid == nullptr || grid->hasOwnItems())
        return RUiThumbnailCell::showMenu();

    // Comes before the test for "..", so the preview stops there too, although no menu opens.
    grid->inPlacePlayer.stop();

    if (! isParentEntry())
        showItemMenu (item, grid->getNumSelectedItems(), "KvThumbnailPreviewCell");
}

bool KvThumbnailPreviewCell::canBeDragged() const
{
    // startDrag() uses the grid without testing it, so it must run only where this holds.
    return getItemGrid() != nullptr && ! getItemGrid()->hasOwnItems() && ! isParentEntry();
}

void KvThumbnailPreviewCell::startDrag (juce::DragAndDropContainer& container)
{
    const auto selected = getSelectedItems();    // a folder stands for what it holds
    const int cells = getItemGrid()->getNumSelectedItems();
    // Cells are counted, not items: one folder of 30 items is one cell and gets no drawn image,
    // and JUCE then takes a snapshot of the cell. Several empty folders leave the list empty, so
    // that is tested before front().
    container.startDragging (dragDescription, this,
                             cells > 1 && ! selected.empty() ? makeDragImage (*selected.front(), cells) : juce::ScaledImage());
}
