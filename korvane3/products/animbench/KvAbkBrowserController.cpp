/*
 * Drives the library browser of Animbench: it lists the elements for the chosen volume, filters
 * and tab, lets the user step into sets and out again, and builds the items' menus. The central
 * state is openSets, a stack of copies of the sets entered. Opening a folder or going up changes
 * the stack and then asks for a new listing through an event, and the listing is made from the set
 * on top. One volume has no sets, so hasSets() decides between two behaviours for the listing and
 * for the tool bar's box. Menu actions find installed files and hand them to ElementProjects.
 */
#include <korvane3/products/animbench/KvAbkBrowserController.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/products/animbench/SetListings.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/projects/ElementProjects.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using namespace NewKorvaneDB;

static KvDataModel& model()    { return *KvDataModel::getInstance(); }
static bool hasSets()          { return ! model().getActiveVolume().equalsIgnoreCase ("Animbench 1"); }

static bool hasFolders (const KvBatchItems& items)
{
    return std::any_of (items.begin(), items.end(), [] (auto* item) { return item->productData->isFolder; });
}

// The tabs stand in the order of ElementTabs, since the index that comes back is compared with
// those values. Static textures are last, so leaving them out doesn't shift the others.
std::vector<K4BaseProductBrowserController::Tab> KvAbkBrowserController::getTabs() const
{
    std::vector<Tab> tabs { { "Animations", 1, "Animations are not available for this category." },
                            { "Projects",   2, "AE Projects are not available for this category." },
                            { "Vectors",    4, "Vectors are not available for this category." } };

    if (hasSets())
        tabs.push_back ({ "Static Textures", 8, {}, true });

    return tabs;
}

void KvAbkBrowserController::SetProductSpecificCurrentIndex (int newTab)
{
    tab = newTab;

    // The volume number is tested before the listing, so the catalog is asked for textures only
    // for volumes up to 3. The tab has already been changed by then and stays so after the
    // message.
    if (constexpr int lastWithout = 3; tab == staticTexturesTab && model().getActiveVolumeNumber() <= lastWithout
        && GetContentsForExtrTab()->isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, "Static textures are not available for this volume.");
}

juce::Colour KvAbkBrowserController::getBackground() const
{
    return hasSets() ? K4BaseProductBrowserController::getBackground() : SkinSelector::getSkinInstance().getBatchPanelBackgroundColour();
}

//---- Elements

std::unique_ptr<KvBatchItems> KvAbkBrowserController::listElements (const std::vector<int>& filters) const
{
    // An open set overrules the tab. Its members are asked for first in the way the box demands;
    // if that gives null while single elements are wanted, the set is asked again for the sets
    // inside it. For a set opened straight from the top level whose members include folders, the
    // identifiers of all members then go into one more query, which lists the elements across
    // them.
    if (! openSets.empty())
    {
        const auto& set = *openSets.back()->productData;
        // isOpenedSet is true for the head that addHead() puts before the members. Opening that
        // head pushes a copy of it, so the next listing asks for the parts themselves.
        const auto view = set.isOpenedSet ? kParts : kElementsOrElseParts;
        auto members = GetPlayItemListOnABK2FoldrClick ({ set.itemIdentifier }, view, showsSets);

        if (showsSets || members != nullptr)
            return members;

        // It holds nothing but sets.
        members = GetPlayItemListOnABK2FoldrClick ({ set.itemIdentifier }, view, true);

        if (members == nullptr || openSets.size() > 1 || ! hasFolders (*members))
            return members;

        std::vector<int> sets;

        for (const auto* member : *members)
            sets.push_back (member->productData->itemIdentifier);

        return GetPlayItemListOnABK2FoldrClick (sets, kSetsOfElements, true);
    }

    if (tab == vectorsTab)
        return GetContentsForVctrTab (filters);

    if (tab == staticTexturesTab)
        return GetContentsForExtrTab();

    return showsSets ? GetABK2Contents (model().getActiveVolume(), model().getActiveVolumeVersion(), filters)
                     : GetPlayItemListOnABK2FoldrClick ({ -1 }, kSetsOfElements, true);
}

std::unique_ptr<KvBatchItems> KvAbkBrowserController::PrdctFilterSelectionChanged (ProductTypes line, const std::vector<int>& filters)
{
    // Volume, version and filters together say what is in view. If any of them differs from the
    // last call, the open sets belong to another listing and are dropped; a repeated call with the
    // same values, as after opening a set, keeps them. The exchange stores the new values and
    // gives back the old ones for the comparison.
    const auto chosen = std::pair (model().getActiveVolume() + model().getActiveVolumeVersion(), filters);

    if (std::exchange (inView, chosen) != chosen)
        openSets.clear();

    auto items = hasSets() ? listElements (filters) : K4BaseProductBrowserController::PrdctFilterSelectionChanged (line, filters);

    if (items == nullptr)
        items = std::make_unique<KvBatchItems>();

    // Must come before addHead(), whose head can itself be a folder and would then count as one of
    // the members. isToggleEnabled() relies on this value.
    listingHasFolders = hasFolders (*items);

    if (! openSets.empty())
    {
        addHead (*items);
        auto wayOut = std::make_unique<KvBatchItemDS>();
        wayOut->productData = std::make_unique<KvAbkProductData> (line);
        wayOut->productData->productType = line;
        wayOut->productData->setItemID (ParentEntry::id);
        // Inserted after the head but at the front, so the list reads: the way out, the set
        // itself, its members. The list takes over the released pointer.
        items->insert (0, wayOut.release());
    }

    return items;
}

void KvAbkBrowserController::itemsListed (KvBatchItems& items)
{
    // Remembers the tab in each record, because getVectorName() later needs to know whether an
    // item was listed as a vector or as an element.
    for (auto* item : items)
        if (auto* element = dynamic_cast<KvAbkProductData*> (item->productData.get()))
            element->browserTabIndex = tab;
}

//---- Sets

// The set itself stands before its members. Where these are all sets of their own it stays a folder, which leads to its parts.
void KvAbkBrowserController::addHead (KvBatchItems& members)
{
    auto head = openSets.back()->createCopy();
    head->productData->isOpenedSet = true;
    // std::all_of is true for an empty range, hence the extra test: a set without members must not
    // become a folder. A single member that is no folder, or that is marked isIOL, also keeps the
    // head from being one.
    head->productData->isFolder = std::all_of (members.begin(), members.end(), [] (auto* member)
    {
        return member->productData->isFolder && ! static_cast<KvAbkProductData&> (*member->productData).isIOL;
    }) && ! members.isEmpty();
    members.insert (0, head.release());
}

static void listAgain()    { KvEventHandler::getInstance()->handleEvent (Event::categoryChosen); }    // the items are gone after it

bool KvAbkBrowserController::openFolder (const KvBatchItemDS& item)
{
    // The entry that leads out is tested first, and leaves one level. For a folder a copy is
    // stored, not the item, since the list that owns the item is replaced by listAgain(). For the
    // same reason item must not be touched after that call.
    if (ParentEntry::is (*item.productData) && ! openSets.empty())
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

    // Pops without a check, so the function is good for one call while a set is open; ask for a
    // new one after each listing.
    return [this] { openSets.pop_back(); listAgain(); };
}

//---- The box of the tool bar

bool KvAbkBrowserController::hasToggleAboveItems() const         { return hasSets(); }
juce::String KvAbkBrowserController::getToggleName() const    { return hasSets() ? "Show as sets" : "Invert"; }

std::optional<bool> KvAbkBrowserController::getToggleState() const    { return hasSets() ? showsSets : showsInverted; }

bool KvAbkBrowserController::isToggleEnabled() const
{
    // The choice between sets and single elements makes a difference only on the first two tabs,
    // and there either at the top level or one set deep where the listing has folders. Without
    // sets the box means "Invert" and is always enabled.
    return ! hasSets() || (tab <= projectsTab && (openSets.empty() || (openSets.size() == 1 && listingHasFolders)));
}

// An element and its inverted form differ in the end of their ids: "_A" and "_B", perhaps with a character behind it.
static void showVariant (KvAbkProductData& element, bool isInverted)
{
    const juce::String from = isInverted ? "_A" : "_B", to = isInverted ? "_B" : "_A";

    // Tries the very end of the id first, then one character before it. Inverting "AB12_A" gives
    // "AB12_B"; in "AB12_A3" the match is one character from the end, so two characters are
    // replaced at 7 - 1 - 2 = 4, which gives "AB12_B3". An id with neither ending stays as it is,
    // yet statusInfo is still set below.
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
    // Only the volume without sets changes its items in place, and just those that come inverted
    // too. With sets, the box merely changes what the next listing asks for.
    if (! hasSets())
        for (auto* item : items)
            if (auto* element = dynamic_cast<KvAbkProductData*> (item->productData.get()); element != nullptr && element->invert)
                showVariant (*element, isOn);

    // The conditional yields the member itself and not a copy, so the exchange writes to whichever
    // flag is in use. The result says whether it changed.
    return std::exchange (hasSets() ? showsSets : showsInverted, isOn) != isOn;
}

//---- Menus

using juce::File;
using juce::String;

static const KvAbkProductData& elementOf (const KvBatchItemDS& item)    { return static_cast<const KvAbkProductData&> (*item.productData); }

static File getInstalled (const KvAbkProductData& element, const String& path)
{
    return findBrought (ElementProjects::getInstalledFolder (element), path);
}

static String getVectorName (const KvAbkProductData& element)
{
    // An item listed under the vectors tab is the vector, so its own id names the file. For others
    // the catalog is asked and the first name taken, with the id again as the fallback when there
    // is none.
    const auto names = element.browserTabIndex == vectorsTab ? juce::StringArray() : GetVctrNameOnItemIdentifier (element.itemIdentifier);
    return "Vectors/" + (names.isEmpty() ? element.getItemID() : names[0]) + ".ai";
}

static String getSourceName (const KvAbkProductData& element)
{
    return "Source/" + element.discId + "/" + element.categoryId + "/" + element.getItemID() + ".mov";
}

//---- Projects

ElementForHost describeForHost (const KvAbkProductData& element)
{
    const bool isOfTemplate = kindOf (element.itemProductType) == ItemKind::project;
    const auto folder = ElementProjects::getInstalledFolder (element), previews = folder.getChildFile ("32bit_Previews");
    // Without an entry part, the element itself stands in for the exit, so its own matte is still
    // collected in the loop below. Any of the three may be null.
    const auto *entry = element.getPart (entryPart), *loop = element.getPart (loopPart),
        *exit = entry != nullptr ? element.getPart (exitPart) : &element;
    const auto& nameOfMatte = (entry != nullptr ? *entry : element).matteContentId;
    // A colour to cut takes precedence over a matte: with both present the kind is 2, with a matte
    // alone 3, with neither 0.
    ElementForHost described { .matteKind = element.previewColourId.isNotEmpty() ? 2 : nameOfMatte.isNotEmpty() ? 3 : 0,
                               .hasEntryAndExit = element.motionType >= (entryPart | exitPart)
                                               && element.motionType <= (entryPart | loopPart | exitPart),
                               .getProxy = [=] (auto& movie)
                               {
                                   // For a template the proxy lies beside the movie, so "clip.mov"
                                   // leads to "clip_prx.mov". Otherwise it has the movie's own
                                   // name in the folder of 32-bit previews. The lambda captures by
                                   // value because it is called after this function has returned.
                                   return (isOfTemplate ? movie.getSiblingFile (movie.getFileNameWithoutExtension() + "_prx"
                                                                                + movie.getFileExtension())
                                                        : previews.getChildFile (movie.getFileName())).getFullPathName();
                               },
                               .mattes = juce::StringArray() };

    for (const auto* part : { entry, loop, exit })
        if (part != nullptr && part->matteContentId.isNotEmpty())
        {
            if (! isOfTemplate)    // whose sources lie elsewhere
                described.sources.add (folder.getChildFile ("Source")
                                           .getChildFile (element.discId)
                                           .getChildFile (element.categoryId)
                                           .getChildFile (part->matteContentId)
                                           .getFullPathName());

            described.mattes->add (previews.getChildFile (part->matteContentId).getFullPathName());
        }

    return described;
}

// The project that came with the element, and one of its own clips.
static void sendToHost (const KvBatchItemDS& item, bool opensNewProject)
{
    const auto& element = elementOf (item);
    const auto members = GetPlayItemListOnABK2FoldrClick ({ element.itemIdentifier }, kParts, false);
    std::vector<SourceInfo> sources;

    if (members != nullptr)
        for (const auto* member : *members)
            sources.push_back (ElementProjects::describeSource (elementOf (*member),
                                                                getInstalled (elementOf (*member), getSourceName (elementOf (*member)))));

    // The catalog may return null or an empty list for an element without parts; its own clip is
    // then the one source.
    if (sources.empty())
        sources.push_back (ElementProjects::describeSource (element, getInstalled (element, getSourceName (element))));

    auto ownClips = ElementProjects::makePackage (element, "Animation Source", std::move (sources));
    TzProject package;

    // If no project file loads, the package made from the clips is sent instead. If the file holds
    // exactly one project, the clips are added as a second one that takes over its compType. A
    // file with several projects is sent unchanged.
    if (! package.LoadProject (getInstalled (element, "AEProjects/" + element.getItemID() + ".tzae")))
        package = std::move (ownClips);
    else if (package.projects.size() == 1)
    {
        auto project = ownClips.projects.front();
        project.compType = package.projects.front().compType;
        package.AddProject (std::move (project));
    }

    ElementProjects::send (std::move (package), element, opensNewProject, describeForHost (element));
}

void KvAbkBrowserController::CollectFile (const std::vector<std::shared_ptr<KvBatchItemDS>>& items, int tab)
{
    const bool areVectors = tab == vectorsTab;

    ElementProjects::collect (items, [=] (const KvBatchItemDS& item) -> std::optional<TzProject>
    {
        const auto& element = elementOf (item);
        const auto file = getInstalled (element, areVectors ? getVectorName (element) : "AEProjects/" + element.getItemID() + ".tzae");

        // An empty result marks the item as having nothing to collect; the text for that case is
        // passed at the end of the call.
        if (! file.existsAsFile())
            return {};

        if (areVectors)
            return ElementProjects::makePackage (element, "Actual Source", { ElementProjects::describeSource (element, file) },
                                                 ProjectInfo::illustrator);

        // The package points at the item only while it loads. The pointer is cleared before the
        // return, so the result doesn't depend on how long the item lives.
        TzProject package;
        package.batchItem = &item;
        package.LoadProject (file);
        package.batchItem = nullptr;
        return package;
    }, areVectors ? "Vector file not present. Reinstallation may fix this problem"
                  : "AE project file not present. Reinstallation may fix this problem");
}

//---- Menus

MenuTable KvAbkBrowserController::getMenuOfTab (const KvBatchItemDS& item, int tab)
{
    using namespace MenuEntries;
    const auto& element = elementOf (item);

    if (tab == animationsTab && (element.isOfFirstVolume() || element.isFolder))
        return usual (&item);

    // Menu actions run later, when the listed item may already have been deleted. They share this
    // copy instead, and the last of them to go frees it. The reference element is for use while
    // the menu is built, not inside an action.
    const std::shared_ptr<KvBatchItemDS> copy (item.createCopy());
    const HostApplication afterEffects;

    if (tab == animationsTab)
    {
        const auto movie = getInstalled (element, getSourceName (element));
        const bool isOpenable = element.canBeOpenedWithExtras;
        return { addElementToBatch(),
                 reveal ("Reveal In Finder", { ItemFile::at (movie, "Source content for this item is not installed.") }, isOpenable),
                 sendTo ("Send To", afterEffects, { { "After Effects", [copy] { sendToHost (*copy, false); } } }, isOpenable),
                 editors ("Open In External Editor", kAnimationEditors,
                          { ItemFile::at (movie, "Source content for this item is not installed") }, isOpenable),
                 withoutButton (info ("Info")) };
    }

    // Only the other tabs get here for the first volume, as its animations had the usual menu
    // above.
    if (element.isOfFirstVolume())
    {
        MenuTable menu { action ("Collect Files", [copy, tab] { CollectFile (ElementProjects::getSelected (*copy), tab); }),
                         onlyForOne (info()) };

        if (tab == vectorsTab)
        {
            // Showing the folder and opening the editor are both disabled when the vector file
            // isn't on disk.
            const auto file = getInstalled (element, getVectorName (element));
            const auto vector = ItemFile::at (file, "Vector content for this item is not installed.");
            menu.push_back (separator());
            menu.push_back (reveal ("Show Containing Folder...", { vector }, file.existsAsFile()));
            menu.push_back (actionForOne ("Open in External Editor...",
                                          [vector] { openInExternalEditor (vector, PreferredEditor::vectors); }, file.existsAsFile()));
        }

        return menu;
    }

    if (tab == projectsTab)
        return { action ("Collect Files", [copy] { CollectFile (ElementProjects::getSelected (*copy), projectsTab); }),
                 sendTo ("Send Project To After Effects", { .setUpName = "Set Up After Effects Location" },
                         { { "Open As New Project", [copy] { sendToHost (*copy, true); } },
                           { "Import In Current Project", [copy] { sendToHost (*copy, false); } } }),
                 withoutButton (info ("Info")) };

    if (tab == vectorsTab)
    {
        const std::vector vector { ItemFile::at (getInstalled (element, getVectorName (element)),
                                                 "Vector content for this item is not installed.") };
        return { action ("Collect File(s)", [copy] { CollectFile (ElementProjects::getSelected (*copy), vectorsTab); }),
                 reveal ("Reveal In Finder", vector),
                 editors ("Open in External Editor ", kVectorEditors, vector, true, "Setup External Editor for Illustrator Content"),
                 withoutButton (info ("Info")) };
    }

    // What remains is the static textures tab, whose items can be added to the batch but have no
    // project or vector to collect.
    return { addElementToBatch(), info ("Info") };
}
