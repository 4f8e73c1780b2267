/*
 * Lists a volume's cut-outs for the library browser, as the contents of one open folder or as a
 * search within it. Filter changes and searches both compare the active volume with the one last
 * listed and return to the top folder when it differs; then they ask the folders, or fall back to
 * a plain listing when the filters form no tree. The last search text is kept, so that a folder
 * listed later holds only its hits. The menu hands the selected pictures to the external editor
 * thread.
 */
#include <korvane3/products/cutouts/CutoutiaBrowserController.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/browser/library/FilterCategories.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/products/cutouts/CutoutiaExternalEditorThread.h>
#include <korvane3/products/kit/FileMenuEntries.h>

using juce::String;

std::unique_ptr<FilterTree> CutoutiaBrowserController::newFilterTree()    { return std::make_unique<RUITreeView> (filters); }

void CutoutiaBrowserController::openFolder (int filterId)
{
    if (folders.open (filterId))
        K4BrowserController::GetInstance()->folderOpened();
}

std::function<void()> CutoutiaBrowserController::getWayUp()
{
    // An empty function tells the caller that there is no way up from here.
    if (folders.isAtTop())
        return {};

    return [this]
    {
        auto& browser = *K4BrowserController::GetInstance();
        // The step up is taken when the function is called, not when it is fetched, so this
        // controller must still exist then. The result of goUp picks which of the two messages the
        // browser gets.
        folders.goUp() ? browser.folderLeft() : browser.foldersShownAgain();
    };
}

static void addContent (CutoutFolders folders, int filterId, const String& searchText, KvBatchItems& content)
{
    // The folders came by value, so opening one here, at each depth of the recursion, leaves the
    // caller's open folder where it was.
    folders.open (filterId);
    auto shown = folders.PopulateFolderData();

    // Hits come without their details, so they only say which items are meant.
    if (searchText.isNotEmpty() && ! shown->isEmpty() && ! shown->getFirst()->productData->isFolder)
    {
        // Only a list that starts with a picture is narrowed down. One that starts with a folder
        // is left whole, and the search is applied further down, where the recursion reaches
        // pictures.
        std::set<int> hits;

        // The list is held in a variable of the loop, because a reference into a temporary
        // pointer's list would dangle before C++23.
        for (const auto found = folders.PopulateFolderData (searchText); auto* hit : *found)
            hits.insert (hit->productData->itemIdentifier);

        // From the back, since a removal shifts what follows: once 2 is removed, the old 3 stands
        // at 2, which is already done, and 1 comes next.
        for (int i = shown->size(); --i >= 0;)
            if (hits.count ((*shown)[i]->productData->itemIdentifier) == 0)
                shown->remove (i);
    }

    // A reference to the pointer, so that the exchange empties its place in the old list.
    // Otherwise both lists would own the item.
    for (auto*& item : *shown)
        if (item->productData->isFolder)
            addContent (folders, item->productData->filterId, searchText, content);
        else
            content.add (std::exchange (item, nullptr));
}

std::unique_ptr<KvBatchItems> CutoutiaBrowserController::listFolder (int filterId) const
{
    auto content = std::make_unique<KvBatchItems>();
    addContent (folders, filterId, searchText, *content);
    return content;
}

std::unique_ptr<KvBatchItems> CutoutiaBrowserController::PrdctFilterSelectionChanged (ProductTypes line, const std::vector<int>& ticked)
{
    // The exchange gives the volume of the last listing, while the right side is a reference and
    // is compared after the new one is stored.
    if (std::exchange (volume, KvDataModel::getInstance()->getActiveVolume()) != volume)
        folders.goToTop();

    searchText.clear();
    auto* top = filters->GetFolderRootNode();

    if (top == nullptr || top->isLeaf())
        return K4BaseProductBrowserController::PrdctFilterSelectionChanged (line, ticked);

    // A listing left by takeListing serves once: the move leaves null behind, and the next call
    // asks the folders again.
    auto items = found != nullptr ? std::move (found) : folders.PopulateFolderData();

    // Folders take their names from the filter tree; one that isn't found there gets an empty
    // name.
    for (auto* item : *items)
        if (item->productData->isFolder)
            item->productData->itemName = getFolderName (item->productData->filterId);

    return items;
}

std::unique_ptr<KvBatchItems> CutoutiaBrowserController::search (const String& text)
{
    if (std::exchange (volume, KvDataModel::getInstance()->getActiveVolume()) != volume)
        folders.goToTop();

    // Kept for listFolder, until the next filter change clears it.
    searchText = text;
    const auto* top = filters->GetFolderRootNode();
    return top == nullptr || top->isLeaf() || volume.isEmpty() ? filters->CTASearchWord (text) : folders.PopulateFolderData (text);
}

String CutoutiaBrowserController::getFolderName (int filterId) const
{
    auto* top = filters->GetFolderRootNode();
    const auto* folder = top != nullptr ? top->GetFilterPointer (filterId) : nullptr;
    return folder != nullptr ? folder->GetDisplayName() : String();
}

bool CutoutiaBrowserController::BrowserControlMatteButtonClick (KvBatchItems&, bool isOn)
{
    // The toggle reads "Show sets as folders", the opposite of showing items together, hence the
    // negation here and in getToggleState.
    folders.showItemsTogether (! isOn);
    return true;
}

//---- Menu

static std::vector<CutoutiaProductData> getSelectedCutouts (const CutoutiaProductData& clicked)
{
    std::vector<CutoutiaProductData> selected;

    if (auto* shown = getItemsInView())
        for (const auto* item : shown->getSelectedItemsData())
            if (const auto* picture = dynamic_cast<const CutoutiaProductData*> (item->productData.get()); picture != nullptr
                 && ! picture->isFolder)
                selected.push_back (*picture);

    // When no picture is selected, the clicked one is taken. Both ways give copies, which don't
    // depend on the list in view.
    return selected.empty() ? std::vector { clicked } : selected;
}

MenuTable CutoutiaBrowserController::getMenu (const KvBatchItemDS& item)
{
    using namespace MenuEntries;
    const auto* picture = dynamic_cast<const CutoutiaProductData*> (item.productData.get());

    if (picture == nullptr || picture->isFolder)
        return {};

    MenuTable sizes;
    const auto versions = picture->getSizes();

    // Sizes run from the smallest, and each goes in at the front, so the menu starts with the
    // largest: 0, 1, 2 appear as 2, 1, 0. The captured index remains the place in getSizes.
    for (size_t i = 0; i < versions.size(); ++i)
        sizes.insert (sizes.begin(), action (picture->describe (versions[i], "(Requires DVD)"), [i, clicked = *picture]
        {
            CutoutiaExternalEditorThread::open (getSelectedCutouts (clicked), i);
        }));

    const auto editor = [sizes] (juce::PopupMenu& menu, auto& context)
    {
        menu.addSubMenu ("Open in External Editor...", makeMenu (sizes, context));
    };

    return { addToBatch(), onlyForOne (info()), separator(), onlyForOne (quickExport (item)), editor };
}
