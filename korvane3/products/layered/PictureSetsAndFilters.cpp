/*
 * Answers the library browser for lines whose pictures are narrowed by filters and may be grouped
 * into folders. A listing is either made through getListing and handed back by takeListing, or
 * made on the spot. PrdctFilterSelectionChanged then shapes it by folder: at the top level it may
 * gather sets into folders, inside a folder it keeps only that folder's pictures, behind an entry
 * that leads back.
 */
#include <korvane3/products/layered/PictureSetsAndFilters.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/browser/library/FilterCategories.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/layered/TexturesAndShapes.h>

using juce::String;

std::unique_ptr<FilterTree> KvQuilloraBrowserController::newFilterTree()    { return std::make_unique<RUITreeView> (filters); }

//---- Folders

void KvQuilloraBrowserController::openFolder (const String& name)
{
    // Set before the browser is told, because the listing, the toggle and getWayUp all go by it.
    folder = name;
    auto& browser = *K4BrowserController::GetInstance();
    folder.isEmpty() ? browser.folderLeft() : browser.folderOpened();
}

std::function<void()> KvQuilloraBrowserController::getWayUp()
{
    return folder.isNotEmpty() ? std::function<void()> ([this] { openFolder ({}); }) : nullptr;
}

static LibraryPictureData& pictureOf (const KvBatchItemDS& item)    { return dynamic_cast<LibraryPictureData&> (*item.productData); }

// The first picture of a folder stands for it, unless it is the only one.
static std::unique_ptr<KvBatchItems> gatherInFolders (KvBatchItems& items)
{
    auto shown = std::make_unique<KvBatchItems>();
    std::map<String, LibraryPictureData*> folders;

    for (auto*& item : items)
    {
        auto& picture = pictureOf (*item);

        // Of "Oak", "oak" and two pictures without a name, the first "Oak" is shown and becomes a
        // folder when "oak" arrives; both nameless ones are shown singly. Each picture taken over
        // leaves a null in items, so pictureOf must not be used on them afterwards.
        if (const auto [first, isNew] = folders.emplace (picture.folderName.toLowerCase(), &picture); isNew || picture.folderName.isEmpty())
            shown->add (std::exchange (item, nullptr));
        else
            first->second->isFolder = true;
    }

    return shown;
}

std::function<ListsInBackground::Items()> KvQuilloraBrowserController::getListing()
{
    return filters->getListing (KvDataModel::getInstance()->getActiveCategory());
}

static std::unique_ptr<KvBatchItems> takeFolder (KvBatchItems& all, const String& name)
{
    auto content = std::make_unique<KvBatchItems>();

    for (auto*& item : all)
        if (pictureOf (*item).folderName.equalsIgnoreCase (name))
            content->add (std::exchange (item, nullptr));

    return content;
}

std::unique_ptr<KvBatchItems> KvQuilloraBrowserController::listFolder (const String& name) const
{
    return takeFolder (*filters->GetContentsForSelectedFilters (KvDataModel::getInstance()->getActiveCategory()), name);
}

std::unique_ptr<KvBatchItems> KvQuilloraBrowserController::PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>&)
{
    // A listing brought by takeListing is used up here; the next call without a new one runs the
    // filters itself.
    auto items = found != nullptr ? std::move (found) : getListing()();

    if (folder.isEmpty())
    {
        std::set<String> names;
        // Stops at the first name seen twice, as a set of one picture makes no folder.
        hasFolders = std::any_of (items->begin(), items->end(), [&] (auto* item)
        {
            const auto name = pictureOf (*item).folderName.toLowerCase();
            return name.isNotEmpty() && ! names.insert (name).second;
        });

        return K4BrowserController::GetInstance()->GetShowMatteBtnStatus() ? gatherInFolders (*items) : std::move (items);
    }

    items = takeFolder (*items, folder);
    items->insert (0, ParentEntry::make (line, std::make_unique<LibraryPictureData> (line)).release());
    return items;
}

MenuTable KvQuilloraBrowserController::getMenu (const KvBatchItemDS& item)
{
    const auto* picture = dynamic_cast<const LibraryPictureData*> (item.productData.get());

    if (picture == nullptr || picture->isFolder)
        return {};

    return picture->getMenu();
}
