/*
 * Answers a browser view's questions by row number, from the data model's lists or from a list
 * handed in. Counting fetches the lists, and the other calls read what was fetched, so a view must
 * count before it asks for rows. Items stay in the list they came from, while the contents of
 * folders that are to be added are held here. Cells are made by the given maker, the line in view
 * or the item's own line, in that order.
 */
#include <korvane3/browser/ItemsForViews.h>
#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>

static KvFacade* facadeOf (ProductTypes type)    { return KvFacadeFactory::getInstance()->getFacadeByType (type); }

void KvThumbnailViewDataSource::setOwnItems (std::unique_ptr<KvBatchItems> list, CellMaker maker)
{
    // The list replaced here lives on for one more call. After lists A, B and C, C is in use, B is
    // kept and A is freed, so cells of A must be gone by then. A null list becomes an empty one,
    // so hasOwnItems() is true from here on.
    ownItemsBefore = std::exchange (ownItems, list != nullptr ? std::move (list) : std::make_unique<KvBatchItems>());
    // Rows are read from the new list at once, even before the next count.
    items = ownItems.get();
    makeOwnCell = std::move (maker);
}

int KvThumbnailViewDataSource::getNumOfItems()
{
    items = hasOwnItems() ? ownItems.get() : KvDataModel::getInstance()->getPlayItemsList();
    return items != nullptr ? items->size() : 0;
}

int KvThumbnailViewDataSource::getNumOfFolder()
{
    // A list of its own has no folders. getFolder() hands out pointers into this vector, so they
    // hold only until the next count.
    folders = hasOwnItems() ? std::vector<folderDataJuceStr>() : KvDataModel::getInstance()->getFolderItemsList();
    return (int) folders.size();
}

KvBatchItemDS* KvThumbnailViewDataSource::getDataForItem (int row) const
{
    return items != nullptr ? (*items)[row] : nullptr;
}

bool KvThumbnailViewDataSource::allowsSeveral() const
{
    // A list of its own allows one item at a time. Otherwise the line in view decides, and without
    // one several are allowed.
    auto* facade = KvDataModel::getInstance()->getCurrentFacade();
    const auto* line = facade != nullptr ? facade->getBrowserController() : nullptr;
    return ! hasOwnItems() && (line == nullptr || line->IsMultiSelectionON());
}

bool KvThumbnailViewDataSource::isParentEntry (int row) const
{
    const auto* item = getDataForItem (row);
    return ParentEntry::is (item);
}

bool KvThumbnailViewDataSource::openItem (int row) const
{
    auto* item = getDataForItem (row);
    auto* own = item != nullptr && item->productData != nullptr ? facadeOf (item->productData->productType) : nullptr;
    return own != nullptr && own->openItem (*item);
}

// Asks the line's controller, then its facade, then the database. The first answer that isn't null
// counts, even if it is empty. The caller owns the list.
static std::unique_ptr<KvBatchItems> getContentOf (const folderDataJuceStr& folder)
{
    auto& model = *KvDataModel::getInstance();
    auto* line = model.getCurrentFacade() != nullptr ? model.getCurrentFacade()->getBrowserController() : nullptr;

    if (auto content = line != nullptr ? line->getFolderContent (folder) : nullptr)
        return content;

    if (auto content = model.getCurrentFacade() != nullptr ? model.getCurrentFacade()->getItemsOfFolder (folder) : nullptr)
        return content;

    // The query takes product, volume and category from where the browser stands now, so the
    // folder must still be the one in view.
    return KorvaneDB::getContentsOnFolderSet (model.getCurrentViewedProduct(), model.getActiveVolume(), model.getActiveVolumeVersion(),
                                              model.getActiveCategory(), folder.name);
}

std::vector<KvBatchItemDS*> KvThumbnailViewDataSource::getItemsToAdd (const std::vector<int>& rows, bool areFolders)
{
    std::vector<KvBatchItemDS*> found;
    // Frees what the previous call took out of folders, so its pointers must no longer be in use.
    folderContent.clear();

    for (const int row : rows)
    {
        const auto* folder = areFolders ? getFolder (row) : nullptr;
        // The row that leads out of a folder gives neither item nor folder, and so adds nothing.
        auto* item = areFolders || isParentEntry (row) ? nullptr : getDataForItem (row);
        auto* facade = item != nullptr && item->productData != nullptr ? facadeOf (item->productData->productType) : nullptr;
        // An item can be a folder too, and its own facade then gives the content. Null means a
        // plain item, which is added itself.
        const auto content = folder != nullptr ? getContentOf (*folder) : facade != nullptr ? facade->getFolderItems (*item) : nullptr;

        // Each pointer moves to folderContent and leaves null behind, so that content doesn't
        // delete it at the end of the loop. One plain item and a folder of three give four
        // entries; an empty folder gives none.
        if (content != nullptr)
            for (auto*& inside : *content)
                found.push_back (folderContent.add (std::exchange (inside, nullptr)));
        else if (item != nullptr)
            found.push_back (item);
    }

    return found;
}

juce::String Utilities::formatFolderName (const juce::String& name)
{
    // The colon must come first, as the second step leaves no underscore to find. A name without a
    // number gets one as well: "Intro_Pack" turns into "Intro: Pack".
    return name.replaceFirstOccurrenceOf ("_", ": ").replaceCharacter ('_', ' ');
}

const folderDataJuceStr* KvThumbnailViewDataSource::getFolder (int row) const
{
    return juce::isPositiveAndBelow (row, (int) folders.size()) ? &folders[(size_t) row] : nullptr;
}

juce::String KvThumbnailViewDataSource::getFolderItemName (int row) const
{
    const auto* folder = getFolder (row);

    if (folder == nullptr)
        return {};

    // Here the folder's displayName is passed over, even if it has one.
    if (ProductLine::of (KvDataModel::getInstance()->getCurrentViewedProduct()).browse.plainFolders)
        return Utilities::formatFolderName (folder->name);

    return folder->displayName.isNotEmpty() ? folder->displayName : folder->name;
}

juce::String KvThumbnailViewDataSource::getPdfFileName (int row) const
{
    const auto* item = getDataForItem (row);
    return item != nullptr ? item->productData->getAttributeText ("Chordleaf") : juce::String();
}

bool KvThumbnailViewDataSource::getDataForRow (int row, juce::StringArray& texts, const juce::StringArray& columns) const
{
    const auto* item = getDataForItem (row);

    if (item == nullptr || item->productData == nullptr)
        return false;

    // Texts are added to what the array already holds, so the caller should pass an empty one.
    for (const auto& title : columns)
        texts.add (item->productData->getAttributeText (title));

    return true;
}

using Cell = std::unique_ptr<KvThumbnailPreviewCell>;

// Records and facades don't know the class.
static Cell asCell (std::unique_ptr<juce::Component> made)    { return Cell (static_cast<KvThumbnailPreviewCell*> (made.release())); }

std::unique_ptr<KvThumbnailPreviewCell> KvThumbnailViewDataSource::getThumbnailPreviewCell (int row) const
{
    auto* item = getDataForItem (row);

    if (item == nullptr || item->productData == nullptr)
        return {};

    // The given maker has the last word: if it returns null, no other line is asked.
    if (makeOwnCell != nullptr)
        return makeOwnCell (*item);

    // Some lines show other lines' items in cells of their own.
    if (auto* inView = hasOwnItems() ? nullptr : facadeOf (KvDataModel::getInstance()->getCurrentViewedProduct()))
        if (auto cell = asCell (inView->newCell (*item)))
            return cell;

    // Reached if the line in view made no cell, or if the list is its own.
    auto* own = facadeOf (item->productData->productType);
    return own != nullptr ? asCell (own->newCell (*item)) : nullptr;
}

std::unique_ptr<KvThumbnailPreviewCell> KvThumbnailViewDataSource::getThumbnailFolderPreviewCell (int row) const
{
    const auto& model = *KvDataModel::getInstance();
    auto* inView = facadeOf (model.getCurrentViewedProduct());

    // The row is checked against the folders counted last. Without an active volume there is no
    // cell for any row.
    if (inView == nullptr || model.getActiveVolume().isEmpty() || ! juce::isPositiveAndBelow (row, (int) folders.size()))
        return {};

    return asCell (inView->newFolderCell (folders[(size_t) row]));
}
