/*
 * Drives the browser of templates, animated elements, fonts and textures, and answers what can be
 * done with an item. The chosen filters become an SQL condition, list fetches the items for it,
 * and gather keeps those of the current tab and folds them into folders. The tab, the filters and
 * the path of open folders are the shared state; a change of folder raises an event that has the
 * list made anew. Menu actions work on copies of the item: templates go through the project
 * wizard, while an element is sent to After Effects without one.
 */
#include <korvane3/browser/library/FilterCategories.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/queries/KeywordQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/animbench/KvAbkBrowserController.h>
#include <korvane3/products/projects/ElementProjects.h>
#include <korvane3/products/projects/Quickdeck.h>
#include <kit/ProductNumbers.h>
#include <kit/system/DesktopRequests.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Folders.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;
using juce::StringArray;

using Controller = KvQuickdeckBrowserController;
using Item = QuickdeckProductData;
// The cast is unchecked, so the record must be known to be an Item. openFolder and getMenu test
// theirs with dynamic_cast instead.
static const Item& itemOf (const KvBatchItemDS& item)    { return static_cast<const Item&> (*item.productData); }

//---- Browser

std::unique_ptr<FilterTree> Controller::newFilterTree()    { return std::make_unique<RUITreeView> (filters); }

std::vector<Controller::Tab> Controller::getTabs() const
{
    const auto none = [] (const char* what)
    {
        return String ("There are no ") + what + " here.\nThey come with File > Install Products... and Install Downloaded Content...";
    };
    return { { "Templates", 0, none ("templates") }, { "Animated Elements", 0, none ("animated elements") }, { "Fonts", 0, none ("fonts") },
             { "Textures", 0, none ("textures") } };
}

// The filters of applications are called by their bits.
static int getApplication (const FilterTreeDataModel& filter)
{
    // The name is a decimal number whose bits are the applications: "12" stands for bits 8 and 4.
    // A name with any other character gives 0, which means no application.
    return filter.filterName.containsOnly ("0123456789") ? filter.filterName.getIntValue() : 0;
}

// The path of open folders belongs to one tab, so it is dropped when the tab really changes. A
// category counts as one of applications as soon as one of its filters has bits; it is enabled for
// templates and disabled elsewhere. The number is later cast to Item::Tab, so it has to be a value
// of that enum.
void Controller::SetProductSpecificCurrentIndex (int newTab)
{
    if (std::exchange (tab, newTab) != newTab)
        openFolders.clear();

    // Only templates are made for applications.
    if (auto* root = filters->GetFilterRootNode())
        for (auto& category : root->children)
            if (std::any_of (category->children.begin(), category->children.end(),
                             [] (auto& filter) { return getApplication (*filter) != 0; }))
                category->SetEnableState (tab == Item::templates);
}

juce::Colour Controller::getBackground() const    { return SkinSelector::getSkinInstance().getBatchPanelBackgroundColour(); }

SqlStatement Controller::getCondition() const
{
    // Each group narrows the result, while within a group one match is enough: groups {3, 5} and
    // {9} ask for items mapped to 3 or 5, and also to 9. The text begins with AND, so it can only
    // follow a condition that is already there. Without groups it stays empty.
    SqlStatement condition;

    for (const auto& group : filters->PrepareFiltersList())
        condition.text (" AND d.itemIdentifier IN (SELECT ItemIdentifier FROM Tz_FilterItemMap WHERE FilterId IN ")
            .values (group)
            .text (")");

    return condition;
}

int Controller::getShownApplications (const Item& item) const
{
    int chosen = 0;

    if (auto* root = filters->GetFilterRootNode())
        root->visit ([&] (auto& filter) { chosen |= filter.isSelected ? getApplication (filter) : 0; });

    // With no application chosen, all of the item's are shown. For an appType of 6, choosing 2
    // gives 2, and choosing nothing gives 6.
    return chosen != 0 ? item.appType & chosen : item.appType;
}

std::unique_ptr<KvBatchItems> Controller::list (const SqlStatement& condition) const
{
    auto items = Item::list (line, condition);

    // Without a facade for this line, the items are returned as the query gave them.
    if (auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (line))
        facade->UpdatePreviewInstallPathOnVolume ({}, {}, *items);

    return items;
}

std::unique_ptr<KvBatchItems> Controller::search (const String& text)
{
    const auto word = text.unquoted().trim();
    auto condition = getCondition();
    // The brackets hold the two alternatives together. Without them the OR would bind more loosely
    // than the ANDs before it, and items that match a filter's name would get past the chosen
    // filters.
    condition.text (" AND (")
        .add (text.isQuotedString() ? KorvaneDB::sqlForQuotedKeys (word) : KorvaneDB::sqlForUnQuotedKeys (word))
        .text (" OR d.itemIdentifier IN (SELECT ItemIdentifier FROM Tz_FilterItemMap WHERE FilterId IN ")
        .values (filters->findNamed (word))
        .text ("))");
    // No open folders and no grouping: a search finds items at every depth of the tab and lists
    // them one by one.
    return gather (*list (condition), (Item::Tab) tab, {}, false);
}

std::unique_ptr<KvBatchItems> Controller::PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>&)
{
    auto items = list (getCondition());
    auto shown = gather (*items, (Item::Tab) tab, openFolders, showsFolders);

    // The row that leads up is added after gather, which would otherwise sort it by tab and folder
    // like a product. It is an Item too, so that openFolder recognises it. The list takes over the
    // pointer.
    if (! openFolders.isEmpty())
    {
        auto out = std::make_unique<KvBatchItemDS>();
        out->productData = std::make_unique<Item> (line);
        out->productData->setItemID (ParentEntry::id);
        shown->insert (0, out.release());
    }

    return shown;
}

// Lists what lies directly in the open folder. When asFolders is set, items of a deeper folder
// share one row, which is a copy of the item with the highest priority among them. The items
// passed in stay unchanged, since names and flags are set on the copies.
std::unique_ptr<KvBatchItems> Controller::gather (KvBatchItems& items, Item::Tab tab, const StringArray& open, bool asFolders)
{
    auto shown = std::make_unique<KvBatchItems>();
    std::map<String, KvBatchItemDS*> folders;

    for (const auto* listed : items)
    {
        const auto& item = itemOf (*listed);

        if (item.getTab() != tab)
            continue;

        // On the other tabs the path is empty, so their items are listed only while no folder is
        // open.
        const auto path = tab == Item::templates || tab == Item::elements ? item.folders : StringArray();
        // An item is inside when its path begins with the whole open path, whatever the case of
        // the letters. The length is tested first, because a shorter path can't do so.
        bool isInside = path.size() >= open.size();

        for (int i = 0; isInside && i < open.size(); ++i)
            isInside = path[i].equalsIgnoreCase (open[i]);

        if (! isInside)
            continue;

        auto copy = listed->createCopy();
        // StringArray gives an empty string past its end. With "A" open, the path A/B gives "B";
        // with A/B open, the same path gives an empty name, and the item itself is listed.
        const auto name = path[open.size()];    // of the folder below the open one; empty: it lies here

        if (asFolders && name.isNotEmpty())
        {
            // This is a reference to the map's own pointer, so setting it below also changes the
            // folder's entry. Lower case makes "Titles" and "titles" one folder.
            auto*& first = folders[name.toLowerCase()];
            copy->productData->itemName = name;

            if (first != nullptr)
            {
                // Only a second item turns the row into a folder; a lone one stays an item, though
                // it bears the folder's name. Both copies are marked, as either may be the one
                // that stays.
                first->productData->isFolder = copy->productData->isFolder = true;

                // Priorities 1, 3 and 2 in turn: the second replaces the first, and the third is
                // dropped. Where they are equal, the earlier one stays.
                if (item.priority <= itemOf (*first).priority)
                    continue;

                // The old row has to go while first still points to it. The new one is added at
                // the end, not in its place.
                shown->removeObject (first);
            }

            first = copy.get();
        }

        shown->add (copy.release());
    }

    return shown;
}

//---- Folders

static void listAgain()    { KvEventHandler::getInstance()->handleEvent (Event::categoryChosen); }    // the items are gone after it

bool Controller::openFolder (const KvBatchItemDS& item)
{
    const auto* entry = dynamic_cast<const Item*> (item.productData.get());

    if (entry == nullptr || ! (entry->isFolder || ParentEntry::is (*entry)))
        return false;

    // The number of open folders is the index of the next part of the path, just as in gather. The
    // entry must be read before listAgain, which does away with the items.
    if (entry->isFolder)
        openFolders.add (entry->folders[openFolders.size()]);
    else
        openFolders.remove (openFolders.size() - 1);

    listAgain();
    return true;
}

std::function<void()> Controller::getWayUp()
{
    // An empty function tells the caller that there is nothing above. The other one holds this, so
    // it must not be called after the controller is gone.
    return openFolders.isEmpty() ? std::function<void()>() : [this] { openFolders.remove (openFolders.size() - 1); listAgain(); };
}

//---- Templates

static TzProject loadPackage (const Item& item)
{
    TzProject package;
    package.LoadProject (item.GetSourceFolderPath().getChildFile ("TzProject.xml"), item.getItemID());
    return package;
}

static bool hasAdvancedVersion (const Item& item)
{
    // The advanced bits have to be set both in the type of the installed previews and in the
    // item's appType; either alone isn't enough.
    return (KorvaneDB::GetInstalledPreviewsType (item.volumeName, item.volumeVersion) & item.appType & HostBits::advancedAfterEffects) != 0;
}

// Some were made for a later version of a host, which keeps them in a folder of its own.
static bool isInFolderOfHost (const Item& item)
{
    // The cheap tests come first, and the display name is looked up in the database only if the
    // item's own name doesn't end in FCPX.
    return item.productType == kQuickdeckMotion && item.qffFileName.containsIgnoreCase ("M4M5_INS")
            && (item.itemName.endsWith ("FCPX")
                 || KorvaneDB::GetQDKItemDisplayName (item.itemIdentifier, item.qffFileName).endsWith ("FCPX"));
}

static File runWizard (const KvBatchItemDS& listed, int hostBits, ProjChooseFunction function, bool opensNewProject = false)
{
    const auto& item = itemOf (listed);
    const bool isForAfterEffects = (hostBits & HostBits::afterEffects) != 0, isAdvanced = isForAfterEffects && hasAdvancedVersion (item);
    // The first match wins, so bits for both After Effects and Vegas lead to After Effects. For a
    // transition, all the applications of the item are passed on. Bits that match none of these
    // stay as they are.
    const int host = isAdvanced ? HostBits::anyAfterEffects
                   : isForAfterEffects ? HostBits::afterEffects
                   : (hostBits & HostBits::vegas) != 0 ? HostBits::vegas
                   : (hostBits & HostBits::premiere) != 0 ? HostBits::premiere
                   : (hostBits & HostBits::transition) != 0 ? item.appType : hostBits;

    ProjectWizard wizard { .rules = getRulesOfTemplates (item.productType), .function = function, .itemName = item.getItemID(),
                           .hostBits = host, .choosesVersion = isAdvanced,
                           .line = item.productType, .handOff = { .opensNewProject = opensNewProject, .isOfTemplate = true } };
    // A wizard that isn't carried through gives a File without a path, which reveal tests for.
    return wizard.run (loadPackage (item)) ? wizard.selectedProject : File();
}

// The menu of the application's own projects is asked for where the item has one.
static int getHostBit (const Item& item, int wanted)
{
    using namespace HostBits;

    // The wanted bits are tried first and the others in this fixed order. An item made only for
    // Motion and asked for with the Premiere bit gives motion; if nothing matches, the wanted
    // value comes back.
    for (const int bit : { wanted, (int) afterEffects, (int) motion, (int) premiere, (int) vegas })
        if ((item.appType & bit) != 0)
            return bit;

    return wanted;
}

void Controller::collect (const KvBatchItemDS& item, int hostBits)
{
    // Items kept in the host's own folder are passed over without a message; the menu of their
    // button has no entry for collecting either.
    if (! isInFolderOfHost (itemOf (item)))
        runWizard (item, getHostBit (itemOf (item), hostBits), ProjChooseFunction::kCollectFiles);
}

static void reveal (const KvBatchItemDS& listed, int hostBits)
{
    const auto& item = itemOf (listed);

    if (isInFolderOfHost (item))
        return CocoaK3Utils::OpenFileInFinder (File::getSpecialLocation (File::userHomeDirectory).getChildFile ("Movies/Final Cut Projects")
                                                   .getChildFile (item.volumeName).getChildFile (item.setName).getFullPathName());

    const auto project = runWizard (listed, hostBits, ProjChooseFunction::kShowFolder);
    // For a project T/HD/a.aep this is T/a.aep, one folder higher. It is shown in place of the
    // project if such a file exists.
    const auto link = project.getParentDirectory().getSiblingFile (project.getFileName());    // an install leaves it above the sources

    if (project != File())
        CocoaK3Utils::OpenFileInFinder ((link.existsAsFile() ? link : project).getFullPathName());
}

MenuTable Controller::IconButtonClicked (const KvBatchItemDS& listed, int hostBits)
{
    using namespace MenuEntries;
    // The actions run later, when the listed item may be gone, so each holds this copy. It is
    // shared because std::function needs lambdas that can be copied.
    const std::shared_ptr<KvBatchItemDS> copy (listed.createCopy());
    const bool isOfHost = isInFolderOfHost (itemOf (listed));
    const auto sendAs = [=] (bool isNew) { return [=] { runWizard (*copy, hostBits, ProjChooseFunction::kSendProject, isNew); }; };
    MenuTable menu;

    if (hostBits != HostBits::transition && ! isOfHost)
        menu.push_back (action ("Collect Files...", [=] { collect (*copy, hostBits); }));

    if ((hostBits & HostBits::afterEffects) != 0)
        menu.push_back (sendProject ("Send Project To After Effects",
                                     { .setUpName = "Set Up After Effects Location...", .question = "Choose After Effects" },
                                     { { "Open As New Project", sendAs (true) }, { "Import In Current Project", sendAs (false) } }));
    else if ((hostBits & HostBits::premiere) != 0)
        menu.push_back (sendProject ("Send Project To Adobe Premiere Pro",
                                     { &GeneralPreferences::adobePremierPath, "Set Up Adobe Premiere Pro Location...",
                                       "Choose Adobe Premiere Pro" },
                                     { { "Open As New Project", sendAs (true) } }));

    // The :: picks the function above, since the using directive also brings in
    // MenuEntries::reveal.
    menu.push_back (action ("Reveal In Finder...", [=] { ::reveal (*copy, hostBits); }));

    if (! isOfHost)
        menu.push_back (addToBatch ("Add to Batch..."));

    return menu;
}

//---- Elements

// Without a question: the project is made of the element's own clip.
static void LoadQDKTzProjectInfo (const Item& element)
{
    const auto& known = KvUserPreferences::getInstance()->general().projectDefaultPaths;
    // The folder last used for After Effects is taken only if its path is absolute and it is still
    // a folder; otherwise the results folder is. The path is tested before a File is made of it.
    const auto last = known.find (ProjectInfo::afterEffects);
    const File location (last != known.end() && File::isAbsolutePath (last->second) && desktop::isFolder (File (last->second))
                           ? File (last->second) : desktop::Folders::results());

    auto clip = ElementProjects::describeSource (element, element.getSource());
    // Replaces the path that describeSource has put together from the record's folder, so this has
    // to come before the package is made.
    clip.sourcePathOnDisc = "Sources/" + element.getSourceFile().name;
    const auto package = ElementProjects::makePackage (element, "Animation Source", { clip });
    // front() is the one project that makePackage has just added.
    AfterEffectsHandOff { .element = describeForHost (element), .isOfTemplate = true }.send (package, package.projects.front(), location);
}

MenuTable Controller::AnimationButtonClicked (const KvBatchItemDS& listed, bool isOfTransition)
{
    using namespace MenuEntries;
    const std::shared_ptr<KvBatchItemDS> copy (listed.createCopy());
    const auto& element = itemOf (listed);
    const auto movie = element.getSource();
    // Passed to the entries that need the clip itself; those for the batch and for information
    // don't depend on it.
    const bool isOpenable = element.canBeOpenedWithExtras;
    MenuTable menu { addElementToBatch(),
                     MenuEntries::reveal ("Reveal In Finder", { ItemFile::at (movie, "Source content for this item is not installed.") },
                                          isOpenable) };

    // An element shown for a transition gets only the two entries above.
    if (isOfTransition)
        return menu;

    menu.push_back (sendTo ("Send To", { .setUpName = "Set up After Effects Location...", .question = "Choose After Effects" },
                            { { "After Effects", [copy] { LoadQDKTzProjectInfo (itemOf (*copy)); } } }, isOpenable));
    menu.push_back (editors ("Open In External Editor", kAnimationEditors,
                             { ItemFile::at (movie, "Source content for this item is not installed") }, isOpenable,
                             "Setup External Editor..."));
    menu.push_back (withoutButton (info ("Info")));
    return menu;
}

MenuTable Controller::getMenu (const KvBatchItemDS& item)
{
    using namespace MenuEntries;
    const auto* shown = dynamic_cast<const Item*> (item.productData.get());

    // There is no menu for records of another kind or for the row that leads up. The null test
    // must come first, as the others read the record.
    if (shown == nullptr || ParentEntry::is (*shown) || shown->productType == kQuickdeck)
        return {};

    const auto kind = shown->getTab();
    return kind == Item::fonts ? MenuTable { info() }
                               : MenuTable { addToBatch (kind == Item::templates ? "Add to Batch..." : "Add to Batch"), info() };
}
