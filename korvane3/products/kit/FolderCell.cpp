/*
 * Draws a cell as a folder, as the way out of one or, through LineCell, as an ordinary item. A
 * folder comes in layers: paintBehind draws its back, getPlaceOf fits the picture inside it, and
 * paintInFront lays a highlight over both. FolderSetCell brings its own record, marked as a
 * folder, so the same tests hold for it.
 */
#include <korvane3/products/kit/FolderCell.h>
#include <korvane3/browser/ItemsForViews.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <widgetry/skin/SkinImage.h>

juce::Image FolderCell::getPlaceholder() const    { return isWayOut() ? juce::Image ("icon_back.png"_skin) : LineCell::getPlaceholder(); }

juce::Rectangle<int> FolderCell::getPlaceOf (const juce::Image& picture) const
{
    // Parts of the picture box: if that is 100 wide, the picture gets about 78, starting 10 from
    // the left. Its proportions are kept.
    const juce::Rectangle<float> insideFolder (0.1f, 0.145f, 0.78f, 0.78f);
    return isFolder() ? juce::RectanglePlacement().appliedTo (picture.getBounds(), getPictureBox().getProportion (insideFolder))
                      : LineCell::getPlaceOf (picture);
}

void FolderCell::paintBehind (juce::Graphics& g)
{
    if (isFolder())
        g.drawImage (isCellSelected() ? "folder_select.png"_skin : "folder_normal.png"_skin, getFolderBox().toFloat());
    else
        LineCell::paintBehind (g);
}

void FolderCell::paintInFront (juce::Graphics& g)
{
    if (isFolder())
        g.drawImage (isCellSelected() ? "folder_select_highlight.png"_skin : "folder_normal_highlight.png"_skin, getFolderBox().toFloat());
}

std::vector<LineCell::Mark> FolderCell::getMarks() const
{
    if (! isFolder() && ! isWayOut())
        return LineCell::getMarks();

    // The click handler below copies the item's pointer, so the item must still exist when the
    // click comes.
    Mark mark { .icon = isFolder() ? "mylist_folder_nor.png"_skin : "vuv_folder_normal.png"_skin,
                .overIcon = isFolder() ? "mylist_folder_over.png"_skin : "vuv_folder_over.png"_skin, .place = Mark::beforeCaption };

    // There it is a button, too.
    if (const auto line = item->productData->productType; ProductLine::of (line).browse.libraryBrowser)
        mark.clicked = [shown = item, line] { KvFacadeFactory::getInstance()->getFacadeByType (line)->openItem (*shown); };

    return { mark };
}

// FolderRecord is the first base, so its item exists before FolderCell gets a reference to it. As
// a member it would be constructed too late.
FolderSetCell::FolderSetCell (std::unique_ptr<KvProductData> record, const folderDataJuceStr& entry, const ThumbnailPlace& place)
    : FolderCell (folder), shown (entry), picture (place)
{
    record->productType = record->itemProductType;
    record->isFolder = true;
    folder.productData = std::move (record);
}

juce::String FolderSetCell::getCaption() const    { return shown.displayName.isNotEmpty() ? shown.displayName : shown.name; }
