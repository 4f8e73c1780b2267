/*
 * Connects a thumbnail cell with the picture shown above the grid. Selecting a single cell shows
 * its item, or clears the view for a folder or the way out; a double click loads the layers.
 * Outside a LayeredView both do just what FolderCell does.
 */
#include <korvane3/products/layered/Quillora.h>

static KvQuilloraRightSplitTopComponent* getShownPicture (const juce::Component& cell)
{
    auto* view = cell.findParentComponentOfClass<LayeredView>();
    return view != nullptr ? &view->picture : nullptr;
}

void KvQuilloraThumbnailCell::select (bool isOneOfSeveral)
{
    FolderCell::select (isOneOfSeveral);

    if (auto* view = getShownPicture (*this); view != nullptr && ! isOneOfSeveral)
        view->setItem (isFolder() || isWayOut() ? nullptr : item);
}

void KvQuilloraThumbnailCell::mouseDoubleClick (const juce::MouseEvent& e)
{
    // The base class's handling may delete this cell, so the pointer is tested before the cell is
    // used again.
    const SafePointer<juce::Component> stillThere (this);
    FolderCell::mouseDoubleClick (e);

    if (auto* view = stillThere != nullptr && ! e.mods.isPopupMenu() ? getShownPicture (*this) : nullptr)
        view->loadLayers();
}

// A folder shares its number with the item behind it, whose picture is the next one.
ThumbnailPlace KvQuilloraThumbnailCell::findThumbnail()
{
    auto place = FolderCell::findThumbnail();
    place.entry += place.isSomewhere() && isFolder() ? 1 : 0;
    return place;
}
