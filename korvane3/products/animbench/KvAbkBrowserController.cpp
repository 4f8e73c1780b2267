#include <korvane3/products/animbench/KvAbkBrowserController.h>
#include <korvane3/catalog/SetListings.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/kit/FileMenuEntries.h>
#include <kit/KvEventHandler.h>

using namespace NewKorvaneDB;

static const char* const parentEntry = "..";

static KvDataModel& model()    { return *KvDataModel::getInstance(); }
static bool hasSets()          { return ! model().getActiveVolume().equalsIgnoreCase ("Animbench 1"); }
static bool hasFolders (const KvBatchItems& items)    { return std::any_of (items.begin(), items.end(), [] (auto* item) { return item->productData->isFolder; }); }

std::vector<K4BaseProductBrowserController::Tab> KvAbkBrowserController::getTabs() const
{
    std::vector<Tab> tabs { { "Animations", 1, "Animations are not available for this category." },
                            { "Projects",   2, "AE Projects are not available for this category." },
                            { "Vectors",    4, "Vectors are not available for this category." } };

    if (hasSets())
        tabs.push_back ({ "Static Textures", 8, "Static textures are not available for this volume.", true });

    return tabs;
}

//---- Elements

std::unique_ptr<KvBatchItems> KvAbkBrowserController::listElements (const std::vector<int>& filters) const
{
    if (tab == vectorsTab)
        return GetContentsForVctrTab (filters);

    if (tab == staticTexturesTab)
        return GetContentsForExtrTab();

    if (! openSets.empty())
    {
        const auto& set = *openSets.back()->productData;
        auto members = GetPlayItemListOnABK2FoldrClick ({ set.itemIdentifier }, set.isOpenedSet ? kParts : kElementsOrElseParts, true);

        if (showsSets || members == nullptr || openSets.size() > 1 || ! hasFolders (*members))
            return members;

        std::vector<int> sets;

        for (const auto* member : *members)
            sets.push_back (member->productData->itemIdentifier);

        return GetPlayItemListOnABK2FoldrClick (sets, kSetsOfElements, true);
    }

    return showsSets ? GetABK2Contents (model().getActiveVolume(), model().getActiveVolumeVersion(), filters)
                      : GetPlayItemListOnABK2FoldrClick ({ -1 }, kSetsOfElements, true);
}

std::unique_ptr<KvBatchItems> KvAbkBrowserController::PrdctFilterSelectionChanged (ProductTypes line, const std::vector<int>& filters)
{
    const auto chosen = std::tuple (model().getActiveVolume() + model().getActiveVolumeVersion(), filters, tab);

    if (std::exchange (inView, chosen) != chosen)
        openSets.clear();

    auto items = hasSets() ? listElements (filters) : K4BaseProductBrowserController::PrdctFilterSelectionChanged (line, filters);

    if (items == nullptr)
        items = std::make_unique<KvBatchItems>();

    listingHasFolders = hasFolders (*items);

    if (! openSets.empty())
        addHead (*items);

    for (auto* item : *items)
        if (auto* element = dynamic_cast<KvAbkProductData*> (item->productData.get()))
            element->browserTabIndex = tab;

    if (! openSets.empty())
    {
        auto wayOut = std::make_unique<KvBatchItemDS>();
        wayOut->productData = std::make_unique<KvAbkProductData> (line);
        wayOut->productData->setItemID (parentEntry);
        items->insert (0, wayOut.release());
    }

    return items;
}

//---- Sets

// The set itself stands before its members. Where these are all sets of their own it stays a folder, which leads to its parts.
void KvAbkBrowserController::addHead (KvBatchItems& members)
{
    auto head = openSets.back()->createCopy();
    head->productData->isOpenedSet = true;
    head->productData->isFolder = std::all_of (members.begin(), members.end(), [] (auto* member)
    {
        return member->productData->isFolder && ! static_cast<KvAbkProductData&> (*member->productData).isIOL;
    }) && ! members.isEmpty();
    members.insert (0, head.release());
}

static void listAgain()    { KvEventHandler::getInstance()->handleEvent (Event::categoryChosen); }    // the items are gone after it

bool KvAbkBrowserController::openFolder (const KvBatchItemDS& item)
{
    if (item.productData->getItemID() == parentEntry && ! openSets.empty())
        openSets.pop_back();
    else if (item.productData->isFolder)
        openSets.push_back (item.createCopy());
    else
        return false;

    listAgain();
    return true;
}

std::function<void()> KvAbkBrowserController::getWayUp()
{
    if (openSets.empty())
        return {};

    return [this] { openSets.pop_back(); listAgain(); };
}

//---- The box of the tool bar

juce::String KvAbkBrowserController::getToggleName() const    { return hasSets() ? "Show as sets" : "Invert"; }

std::optional<bool> KvAbkBrowserController::getToggleState() const    { return hasSets() ? std::nullopt : std::optional (showsInverted); }

bool KvAbkBrowserController::isToggleEnabled() const
{
    return ! hasSets() || (tab <= projectsTab && (openSets.empty() || (openSets.size() == 1 && listingHasFolders)));
}

// An element and its inverted form differ in the end of their ids: "_A" and "_B", perhaps with a character behind it.
static void showVariant (KvAbkProductData& element, bool isInverted)
{
    const juce::String from = isInverted ? "_A" : "_B", to = isInverted ? "_B" : "_A";

    for (const int behind : { 0, 1 })
        if (const auto& id = element.itemId; id.dropLastCharacters (behind).endsWithIgnoreCase (from))
        {
            element.setItemID (id.replaceSection (id.length() - behind - 2, 2, to));
            break;
        }

    element.statusInfo = isInverted;
}

bool KvAbkBrowserController::BrowserControlMatteButtonClick (KvBatchItems& items, bool isOn)
{
    if (! hasSets())
        for (auto* item : items)
            if (auto* element = dynamic_cast<KvAbkProductData*> (item->productData.get()); element != nullptr && element->invert)
                showVariant (*element, isOn);

    return std::exchange (hasSets() ? showsSets : showsInverted, isOn) != isOn;
}

//---- Menus

MenuTable KvAbkBrowserController::getMenuOfTab (const KvBatchItemDS& item, int tab)
{
    using namespace MenuEntries;

    if (tab == animationsTab)
        return usual (&item);

    const auto& element = static_cast<const KvAbkProductData&> (*item.productData);
    MenuTable menu { action ("Collect Files", {}, false) };

    if (tab == staticTexturesTab)
        menu.insert (menu.begin(), onlyForOne (quickExport (item)));

    juce::String installed;
    auto option = kPreviewsOnWeb;
    element.getPreviewsInstallPath (installed, option);

    if (tab != projectsTab)
    {
        const bool isVector = tab == vectorsTab;
        const auto name = isVector && element.browserTabIndex != vectorsTab ? GetVctrNameOnItemIdentifier (element.itemIdentifier)[0] : element.getItemID();
        const auto file = juce::File::isAbsolutePath (installed) ? juce::File (installed).getChildFile (isVector ? "Vectors/" + name + ".ai" : "Extras/" + name) : juce::File();
        const std::vector files { ItemFile::at (file, isVector ? "Vector content for this item is not installed." : "Source content for this item is not installed.") };

        menu.push_back (separator());
        menu.push_back (reveal ("Show Containing Folder...", files, file.existsAsFile()));
        menu.push_back (editors ("Open in External Editor...", isVector ? kVectorEditors : kGraphicsEditors, files, file.existsAsFile()));
    }

    menu.push_back (separator());
    menu.push_back (info());
    return menu;
}
