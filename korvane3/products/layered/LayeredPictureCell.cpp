/*
 * Makes a grid cell drive the picture above it: selecting shows an item there and a double click
 * loads its layers. It also settles which thumbnail a folder borrows, where that is drawn and on
 * what colour.
 */
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/products/layered/Quillora.h>
#include <kit/ProductNumbers.h>
#include <widgetry/skin/SkinSelector.h>

static KvQuilloraRightSplitTopComponent* getShownPicture (const juce::Component& cell)
{
    // Null when the cell stands in a grid outside the layered view; callers then leave the picture
    // alone.
    auto* view = cell.findParentComponentOfClass<LayeredView>();
    return view != nullptr ? &view->picture : nullptr;
}

static void tellOfStreaming (const KvProductData& data)
{
    // An empty folder means that no installed previews were found, so the status bar announces
    // streaming. Otherwise the empty text wipes an earlier message.
    juce::String folder;
    auto option = kPreviewsOnWeb;
    data.getPreviewsInstallPath (folder, option);
    KvGuiManager::getInstance()->statusBar.SetMessage (folder.isEmpty() ? "Streaming preview for " + data.getItemID() + "..."
                                                                        : juce::String());
}

void KvQuilloraThumbnailCell::select (bool isOneOfSeveral)
{
    FolderCell::select (isOneOfSeveral);

    // While several are being selected, the picture and the status bar stay as they are.
    if (isOneOfSeveral)
        return;

    const bool hasPicture = ! isFolder() && ! isWayOut();

    if (hasPicture)
        tellOfStreaming (*item->productData);

    if (auto* view = getShownPicture (*this))
        view->setItem (hasPicture ? item : nullptr);
}

void KvQuilloraThumbnailCell::mouseDoubleClick (const juce::MouseEvent& e)
{
    // Opening a folder in the base class can delete this cell, so it must not be touched before
    // this pointer is tested.
    const SafePointer<juce::Component> stillThere (this);
    FolderCell::mouseDoubleClick (e);

    if (auto* view = stillThere != nullptr && ! e.mods.isPopupMenu() ? getShownPicture (*this) : nullptr)
        view->loadLayers();
}

// A folder shares its number with the item behind it, whose picture is the next one.
ThumbnailPlace KvQuilloraThumbnailCell::findThumbnail()
{
    auto place = FolderCell::findThumbnail();
    // A folder at entry 12 takes the thumbnail of entry 13; a place that wasn't found stays
    // untouched.
    place.entry += place.isSomewhere() && isFolder() ? 1 : 0;
    return place;
}

// Forms are squares. Any other picture fills the folder.
juce::Rectangle<int> KvQuilloraThumbnailCell::getPlaceOf (const juce::Image& picture) const
{
    // Both boxes are 48 high and start at 11; the square begins further right, at 26, to stay
    // centred near x = 50.
    return ! isFolder() ? FolderCell::getPlaceOf (picture)
         : picture.getWidth() == picture.getHeight() ? juce::Rectangle<int> (26, 11, 48, 48) : juce::Rectangle<int> (14, 11, 73, 48);
}

// Forms are transparent, and often dark.
juce::Colour KvQuilloraThumbnailCell::getCellColour() const
{
    return KvDataModel::getInstance()->getCurrentViewedProduct() == kInkforms ? SkinSelector::getSkinInstance().getThumbnailImageBgColour()
                                                                              : FolderCell::getCellColour();
}
