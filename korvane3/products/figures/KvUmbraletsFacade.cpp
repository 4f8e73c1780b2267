/*
 * Connects figure clips to the browser, the batch list, the discs and After Effects, with the
 * resolution of a clip as the common thread. An item's resolution is worked out from the source
 * size in its settings, and from it follow the disc to ask for and the folder to read. The browser
 * lists the items, and the icons of its cells open menus that collect projects, send clips or add
 * to the batch. Those menus work on a copy of the item, since their actions may run after the
 * method that built them has returned.
 */
#include <korvane3/products/figures/KvUmbraletsFacade.h>
#include <korvane3/browser/library/FilterCategories.h>
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/figures/ResolutionDialog.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <korvane3/products/projects/ElementProjects.h>
#include <kit/ProductNumbers.h>

using juce::File;
using juce::String;

static InstallChoices getInstallChoices()
{
    auto choices = InstallChoices::usualQualities();
    // The last of the usual qualities is changed in place, so usualQualities must give at least
    // one entry. The type it gets is the one whose folder is called "Projects".
    choices.back().type = kInstallFull;
    return { .choices = choices, .full = InstallChoices::fullInstallation(), .sizesDescribed = true };
}

static const ProductLine::Registration line
{ {
    .type = kUmbralets, .facadeName = "Umbralets", .create = newFacade<KvUmbraletsFacade>,
    .browse = { .holds = "Filmed figures to stand before other pictures",
                .cellWidth = 217, .cellHeight = 144, .dragImage = "umb_dragicon", .treeLogo = "UMB_treepanellogo",
                .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true,
                .thumbnails = ThumbnailView { 213, 5, true, 213, false } },
    .catalog = { .keepsSourceSize = true, .filterTree = true },
    .install = { .wizardFrom = 1, .choices = getInstallChoices },
    .store = { .previews = "Low", .others = { { { "Korvane3/Previews", "Previews" }, { "Projects", "Projects" } } }, .hasProjects = true },
    .logWord = "Ktl"
} };

using Figure = KvUmbraletsProductData;
// The order here is the order of the entries in the animation menu.
static constexpr InstallationType sourceResolutions[] { kInstallLow, kInstallMedium, kInstallHigh };
// The cast isn't checked: an item passed here must hold an Umbralets record.
static const Figure& figureOf (const KvBatchItemDS& item)    { return static_cast<const Figure&> (*item.productData); }

//---- Items

// The first one asks: an item keeps its resolution.
std::unique_ptr<KvBatchItemDS> KvUmbraletsFacade::forBatchList (std::unique_ptr<KvBatchItemDS> item)
{
    // The item passes through unchanged. What counts is the stored preference, which
    // KvUmbraletsSettings reads when it takes its size from the record.
    if (! getDefaultResolution())
        ShowSetResolutionDialog();

    return item;
}

// Compares the source size in the settings with the sizes in the record. With low at 500 x 281,
// settings of 500 x 281 give kInstallLow. Settings of another class, or none, count as high.
static InstallationType getResolution (const KvBatchItemDS& item)
{
    const auto* settings = dynamic_cast<const KvUmbraletsSettings*> (item.itemSettings.get());
    return settings != nullptr ? figureOf (item).getResolutionOf (settings->sourceWidth, settings->sourceHeight) : kInstallHigh;
}

// Of the largest clips, and of the smallest, which come with the previews. No id: they are where the others are.
static KvFacade::Disc getOwnDisc (const Figure& figure, InstallationType resolution)
{
    // Volume "Figures" with highDiscNum 3 gives the name "Figures Disc 3". The id may still be
    // empty, so callers test it before they use the name.
    if (resolution == kInstallHigh)
        return { figure.highDiscID, figure.volumeName + " Disc " + String (figure.highDiscNum) };

    // Medium clips, and low ones whose previews are on the figure's own disc, get an empty Disc,
    // which callers take as a sign to use the ordinary one.
    const auto withPreviews = KorvaneDB::getProdDetailOnVolume (figure.volumeName, figure.volumeVersion).previewDiscId;
    return resolution == kInstallLow && withPreviews != figure.discId ? KvFacade::Disc { withPreviews, figure.volumeName + " index disc" }
                                                                      : KvFacade::Disc();
}

KvFacade::Disc KvUmbraletsFacade::getNeededDisc (const KvBatchItemDS& item)
{
    const auto usual = TogetherFacade::getNeededDisc (item), own = getOwnDisc (figureOf (item), getResolution (item));
    // The figure's own disc only replaces one that the base class already names. When the usual
    // answer has no id, it stands even if the figure has a disc for this resolution.
    return usual.id.isEmpty() || own.id.isEmpty() ? usual : own;
}

std::optional<String> KvUmbraletsFacade::sourceRoot (KvBatchItemDS& item)
{
    const auto& figure = figureOf (item);

    // No value is different from the empty string at the end: the first is for items from a
    // container, the second for a clip that was found in neither place.
    if (figure.isFromContainer())
        return {};

    const auto resolution = getResolution (item);
    const auto own = getOwnDisc (figure, resolution);
    const auto discId = own.id.isNotEmpty() ? own.id : figure.discId;
    // The disc is looked for only if something is already known to stand for its id. Otherwise the
    // second root below is an empty File.
    const auto disc = isKnownToStandForDisc (discId) ? findDiscFor (figure, discId) : juce::File();    // he was asked about another one

    // The installed folder comes before the disc. A root counts only when the figure's movie is in
    // its folder for this resolution, and the answer is that folder, such as one ending in "High",
    // not the root itself.
    for (const auto& root : { figure.getInstalledFolder(), disc })
        if (const auto folder = findBelow (root, Figure::GetFolderNameOnInstallationType (resolution));
            figure.isValidPath (folder.getFullPathName()))
            return folder.getFullPathName();

    return String();
}

String KvUmbraletsFacade::askForSources (const KvBatchItemDS& item)
{
    const auto& figure = figureOf (item);
    const auto own = getOwnDisc (figure, getResolution (item));
    // Only a disc of the figure's own is named here. For the others the text stays empty.
    return own.id.isNotEmpty() ? "Please Insert " + figure.productName + " : " + own.name : String();
}

std::vector<SourceQuality> KvUmbraletsFacade::sourceQualities() const
{
    return { { kInstallMedium, "Medium" }, { kInstallHigh, "High", "HighDiscID", "HighDiscNum" } };    // "Low" comes with the previews
}

//---- Browser

std::unique_ptr<FilterTree> KvUmbraletsBrowserController::newFilterTree()    { return std::make_unique<RUITreeView> (filters); }

std::function<ListsInBackground::Items()> KvUmbraletsBrowserController::getListing()
{
    // The active category is read when the listing is asked for, not when the returned function
    // runs.
    return filters->getListing (KvDataModel::getInstance()->getActiveCategory());
}

std::unique_ptr<KvBatchItems> KvUmbraletsBrowserController::PrdctFilterSelectionChanged (ProductTypes, const std::vector<int>&)
{
    // A listing that takeListing left here is handed over once. Moving it out empties found, so
    // the next change of the selection lists anew, this time within the call.
    return found != nullptr ? std::move (found) : getListing()();
}

String KvUmbraletsCell::getCaption() const
{
    const auto name = item->productData->getItemName();
    return name.isNotEmpty() ? name : item->productData->getItemID();
}

std::vector<KvUmbraletsCell::Mark> KvUmbraletsCell::getMarks() const
{
    const auto& figure = figureOf (*item);
    const int kinds = figure.previewType;
    // previewType is a set of bits, and several hosts can be set together. A value of 18 is 2 + 16
    // and gives After Effects and Motion.
    const int hosts = (kinds & 2 ? HostBits::afterEffects : 0) | (kinds & 16 ? HostBits::motion : 0)
                    | (kinds & 32 ? HostBits::vegas : 0) | (kinds & 64 ? HostBits::premiere : 0);

    // With bit 1 set the animation type is 1, whatever other bits there are. Without it the whole
    // number is passed on, so 19 becomes 1 and 18 stays 18.
    return ItemIcons {
        .animationType = (kinds & 1) != 0 ? 1 : kinds,
        .applications = hosts,
        .plugIns = figure.trapCodeData,
        .menuOf =
            [shown = item] (auto icon)
        {
            // Icons other than the animation and Motion ones get the After Effects menu.
            return icon == ItemIcons::animation
                       ? KvUmbraletsBrowserController::AnimationButtonClicked (*shown)
                       : KvUmbraletsBrowserController::IconButtonClicked (*shown, icon == ItemIcons::motion ? HostBits::motion
                                                                                                            : HostBits::afterEffects);
        }
    }.getMarks();
}

//---- Projects

static void openProjects (const KvBatchItemDS& item, int hostBits, ProjChooseFunction function, bool opensNewProject = false)
{
    const auto& figure = figureOf (item);
    // The package borrows the item only while the project is loaded. The pointer is cleared before
    // the package moves on to the wizard, so it doesn't travel with it. A bit of anyMotion in
    // hostBits picks the .tzmotn file, and without one it is the .tzae file.
    TzProject package;
    package.batchItem = &item;
    package.LoadProject (findBelow (figure.getInstalledFolder(),
                                    "Projects/" + figure.getItemID() + ((hostBits & HostBits::anyMotion) != 0 ? ".tzmotn" : ".tzae")));
    package.batchItem = nullptr;

    ProjectWizard { .rules = ProjectRules::figures, .function = function, .itemName = figure.getItemID(), .hostBits = hostBits,
                    .handOff = { .opensNewProject = opensNewProject } }.run (std::move (package));
}

static void sendToHost (const KvBatchItemDS& item, InstallationType resolution)
{
    const auto& figure = figureOf (item);
    const auto name = Figure::GetFolderNameOnInstallationType (resolution);
    const auto folder = figure.getInstalledFolder().getChildFile (name);
    auto package = ElementProjects::makePackage (figure, name,
                                                 { ElementProjects::describeSource (figure, figure.getInstalled (resolution)) });

    // A previewColourId wins over a matteName: the kind is 2 with the first, 3 with only the
    // second and 0 with neither. getProxy holds its own copy of folder and answers with the file
    // of the same name in the folder of the chosen resolution.
    ElementProjects::send (std::move (package), figure, false,
                           { .matteKind = figure.previewColourId.isNotEmpty() ? 2 : figure.matteName.isNotEmpty() ? 3 : 0,
                             .getProxy = [folder] (auto& movie) { return folder.getChildFile (movie.getFileName()).getFullPathName(); },
                             .sources = { figure.findIn (folder, figure.matteName).getFullPathName() } });
}

MenuTable KvUmbraletsBrowserController::IconButtonClicked (const KvBatchItemDS& item, int hostBits)
{
    using namespace MenuEntries;
    // The actions outlive this call, so they hold a copy and not the reference. The shared pointer
    // lets them be copied while they all use the same item.
    const std::shared_ptr<KvBatchItemDS> copy (item.createCopy());
    const auto sendAs = [=] (bool isNew) { return [=] { openProjects (*copy, hostBits, ProjChooseFunction::kSendProject, isNew); }; };
    MenuTable menu { action ("Collect Files...", [=] { openProjects (*copy, hostBits, ProjChooseFunction::kCollectFiles); }) };

    // Without the After Effects bit the menu is just collecting and adding to the batch.
    if ((hostBits & HostBits::afterEffects) != 0)
        menu.push_back (sendProject ("Send Project To After Effects", { .setUpName = "Set Up After Effects Location..." },
                                     { { "Open As New Project", sendAs (true) }, { "Import In Current Project", sendAs (false) } }));

    menu.push_back (addToBatch ("Add to Batch..."));
    return menu;
}

MenuTable KvUmbraletsBrowserController::AnimationButtonClicked (const KvBatchItemDS& item)
{
    using namespace MenuEntries;
    const std::shared_ptr<KvBatchItemDS> copy (item.createCopy());
    // This reference is used only while the menu is built. The actions below capture copy, never
    // figure.
    const auto& figure = figureOf (item);
    const HostApplication afterEffects;
    std::vector<ItemFile> toShow, toEdit;
    MenuTable toSend;

    // One pass fills three lists in the same order, low first. A clip that isn't installed keeps
    // its entry in each of them.
    for (const auto resolution : sourceResolutions)
    {
        const auto movie = figure.getInstalled (resolution);
        const auto name = Figure::GetFolderNameOnInstallationType (resolution);
        // Low and medium have sizes of their own in the record, while high is the record's width
        // and height.
        const auto size = resolution == kInstallLow ? figure.low
                        : resolution == kInstallMedium ? figure.medium : juce::Point<int> (figure.width, figure.height);
        // An installed low clip of 500 x 281 reads "Low ( 500 x 281 ) Available" here. The list
        // for showing the folder has the shorter "Low (500x281)", and says "Med" for medium.
        const auto label = name + " ( " + String (size.x) + " x " + String (size.y) + " )"
                         + (movie.existsAsFile() ? " Available" : " Not Available");

        toShow.push_back (ItemFile::at (movie, "Source content for this item is not installed."));
        toShow.back().label = (resolution == kInstallMedium ? "Med" : name) + " (" + String (size.x) + "x" + String (size.y) + ")";
        toEdit.push_back (ItemFile::at (movie, "Source content for this item is not installed"));
        toEdit.back().label = label;
        toEdit.back().isInstalled = movie.existsAsFile();
        toSend.push_back (action (label, [copy, resolution] { sendToHost (*copy, resolution); }, movie.existsAsFile()));
    }

    // canBeOpndWthExtr is handed to showing, sending and editing. Adding to the batch, the default
    // resolution and the info entry don't depend on it.
    return { addElementToBatch(),
             reveal ("Show Containing Folder", toShow, figure.canBeOpndWthExtr),
             subMenuForOne ("Send To", { subMenuForOne ("After Effects", toSend, afterEffects.isSetUp()), separator(),
                                         action (afterEffects.setUpName, [=] { afterEffects.setUp(); }) }, figure.canBeOpndWthExtr),
             editors ("Open In External Editor", kAnimationEditors, toEdit, figure.canBeOpndWthExtr),
             action ("Set Default Resolution...", ShowSetResolutionDialog),
             withoutButton (info ("Info")) };
}
