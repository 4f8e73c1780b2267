/*
 * Registers the Tz Fonts line and supplies what sets it apart from the shared facade: its rows in
 * the tree, its lists and folders, its previews and the checks before rendering. While browsing,
 * two states have to agree: `folders` knows the open folder and lists its items, and KvDataModel
 * holds the user's choice. Opening an item therefore changes both before the categoryChosen event
 * is sent. For rendering, refusal() puts into words why an item can't be drawn, and sourceRoot(),
 * needsDisc() and askForSources() settle where larger letters come from.
 */
#include <korvane3/products/type/TzFonts.h>
#include <korvane3/batch/SourceFinder.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/data/queries/CatalogRow.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/type/FontLists.h>
#include <korvane3/products/type/FontVolumes.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>

using juce::String;

// The font's own file is seen only among the OpenType fonts.
static bool isFontListed (const CategoryInformation&, const CatalogRow& row)
{
    // Any content type that contains "ttf", in whatever case, is left out. A row without a content
    // type is listed.
    return ! row.text ("contentType").containsIgnoreCase ("ttf");
}

static bool isShown (std::initializer_list<const char*> volumes)
{
    const auto& shown = KvDataModel::getInstance()->getActiveVolume();
    return std::any_of (volumes.begin(), volumes.end(), [&] (auto* name) { return shown.equalsIgnoreCase (name); });
}

static bool hasGlyphs (const KvProductData& item)
{
    // Decided by exclusion: folders, plain font files and whatever is listed in the three
    // libraries are ruled out, and everything else is taken to have glyphs to export.
    return ! item.isFolder && ! item.itemType.containsIgnoreCase ("ttf") && ! isShown ({ "Textures", "Patterns", "Font Layouts" });
}

// Textures and patterns that lie beside the volumes, and what others have shared, can't.
static bool canBeAdded (const KvProductData& item)
{
    const auto isBeside = [] (const juce::String& name) { return juce::StringArray { "Textures", "Patterns",
                                                                                     "Community Fonts" }.contains (name, true); };
    const auto& model = *KvDataModel::getInstance();
    // Three places are looked at, because the item can be listed in such a volume, lie in an open
    // folder of that name, or be that folder itself.
    return ! isBeside (model.getActiveVolume()) && ! isBeside (model.getActiveFolderItem()) && ! isBeside (item.itemId);
}

// Nothing here refers to this object by name; it takes effect through its constructor during
// static initialisation. The designated initialisers have to stay in the order in which the fields
// are declared.
static const ProductLine::Registration line
{ {
    .type = kTzFonts, .facadeName = "TzFonts", .create = newFacade<LettrifyFacade>,
    .browse = { .holds = "Letters with layers, textures and effects",
                .cellWidth = 164, .cellHeight = 144, .dragImage = "Fonts_icon_verysml_star", .treeLogo = "Fonts",
                .view = LineView::thumbnails,
                .wizard = { .command = "Export Glyphs Wizard...", .commandNumber = 3350, .submenu = "Tz Font Wizards",
                            .kindOfItem = "a font", .download = "Export Glyphs Wizard...", .isFor = hasGlyphs },
                .shownByArrowKey = true, .canBeAdded = canBeAdded },
    .catalog = { .form = CatalogTraits::Form::fonts, .isListed = isFontListed },
    .install = { .progressPage = true, .fixedPlace = true, .ownedWithPreviews = true, .banner = "Fonts_Livetype01.png"_skin,
                 .volumeWord = "Font Family",
                 .findExtras = FontVolumes::findExtras, .afterCopying = FontVolumes::installFont, .isWhole = FontVolumes::isWhole,
                 .extrasOf = presetFolderOf },
    .store = { .inCollections = true },
    .settings = { .layers = "Layers", .counting = "TzFonts",
                  .effects = AddEffectMenu::textureFill | AddEffectMenu::flipFlops | AddEffectMenu::firstTexture,
                  .editsItem = true }
} };

// The item must have a font record: a record of another type makes the reference cast throw
// std::bad_cast.
static const LettrifyProductData& fontOf (const KvBatchItemDS& item)
{
    return dynamic_cast<const LettrifyProductData&> (*item.productData);
}

// Null when the item has no settings or settings of another type, so the callers test the result
// before they use it.
static LettrifySettings* textOf (const KvBatchItemDS& item)
{
    return dynamic_cast<LettrifySettings*> (item.itemSettings.get());
}

//---- Browser

void LettrifyFacade::addTreeItems (KvProductTreeItem& row)
{
    const auto addList = [&] (const char* name, const char* shown)
    {
        row.addSubItem (std::make_unique<VolumeRow> (getProductType(), VolumeInfo { name, shown }, RowsBelowVolume::none));
    };

    // One installed volume or one look in the combined list is enough for this row.
    if (! KorvaneDB::getInstalledVolumes (ProductNames::getProductNameOnProductType (getProductType())).empty()
         || ! FontLists::ofVolume (FontLists::showAll, {})->isEmpty())    // he may have looks of his own
        addList (FontLists::showAll, "Show All Tz Font Families");

    LineFacadeOf::addTreeItems (row);

    // Without volumes or looks the tree stays empty, rather than offering the libraries alone.
    if (row.getNumSubItems() == 0)
        return;

    addList (gFontLayoutFolderName, gFontLayoutFolderName);
    addList (gFontTextureFolderName, gFontTextureDisplayName);
    addList (FontLists::openTypeFonts, FontLists::openTypeFonts);
}

std::unique_ptr<KvBatchItems> LettrifyFacade::getPlayItemList()
{
    const auto& model = *KvDataModel::getInstance();

    if (model.getActiveFolderItem().isEmpty() || folders.getOpenFolderId().isEmpty())    // a row of the tree was chosen
    {
        // Read before show(), which sets `folders` to another volume.
        const auto before = folders.getOpenFolderId();
        folders.show (model.getActiveVolume(), model.getActiveVolumeVersion());

        // With Shift the user looks through the same folder of one volume after the other.
        if (before.isNotEmpty() && juce::ModifierKeys::currentModifiers.isShiftDown())
            if (const auto items = folders.list())
                for (const auto* item : *items)
                    if (fontOf (*item).isFolder && fontOf (*item).itemId.equalsIgnoreCase (before))
                        enter (fontOf (*item));
    }

    // Listed anew, since enter() may have moved `folders` on after the list above was made.
    return folders.list();
}

static void chooseFolder (const String& id)
{
    auto& model = *KvDataModel::getInstance();
    model.choose (model.getChoice().withFolder (id));
}

void LettrifyFacade::enter (const LettrifyProductData& folder)
{
    // The community page gets a callback that opens the first item of the list, the ".." row. It
    // asks for the list when it is run, so it doesn't hold on to items that may be gone by then.
    // Afterwards the folder is still opened in `folders` and chosen in the model like any other.
    if (folder.itemId == FontLists::communityFonts)
        // The shared fonts get the way back to this list.
        static_cast<LettrifyBrowserUI&> (*getBrowserUI()).openCommunity (folder.volumeName,
                                                                         [this] { openItem (*getPlayItemList()->getFirst()); });

    folders.open (folder);
    chooseFolder (folder.itemId);
}

// Opens a folder or an item and returns whether anything was opened. `record` lives inside the
// item, so it must not be touched once chooseVolume() has succeeded or the event has been handled.
bool LettrifyFacade::openItem (KvBatchItemDS& item)
{
    const auto& record = fontOf (item);

    if (record.isFolder && showVolumeOfHit (record))
        folders.show (record.volumeName, record.volumeVersion);

    // In the top list of "Show All" a folder stands for a volume and is opened by way of its row
    // in the tree. The name is copied for the call, because the record can vanish during it.
    if (record.isFolder && KvDataModel::getInstance()->getActiveVolume() == FontLists::showAll && folders.getOpenFolderId().isEmpty()
         && VolumeRow::chooseVolume (String (record.volumeName)))    // the item is gone after it
        return true;

    // An item that folders.open() doesn't take ends here, before the choice is changed or the
    // event is sent.
    if (record.isFolder)
        enter (record);
    else if (! folders.open (record))
        return false;

    // Taken from `folders` and not from the record: for an item that is no folder, this is the one
    // place here where the choice is set.
    chooseFolder (folders.getOpenFolderId());
    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);    // the item is gone after it
    return true;
}

std::unique_ptr<KvBatchItems> LettrifyFacade::getFolderItems (const KvBatchItemDS& item)
{
    return item.productData->isFolder ? FontLists::GetItemsBelow (fontOf (item)) : nullptr;
}

// A volume shows what a click on its row in the tree does.
PreviewFiles LettrifyFacade::previewFiles (KvBatchItemDS& item, const String&)
{
    const auto& record = fontOf (item);

    // A folder whose id equals its volume's name stands for the volume itself. The first look in
    // it with "Standard Fonts" in its id supplies the preview; if there is none, the folder's own
    // package is used below. The path is copied into the result, so it outlives the list.
    if (record.isFolder && record.itemId == record.volumeName)
        for (const auto looks = FontLists::ofVolume (record.volumeName, record.volumeVersion); const auto* look : *looks)
            if (look->productData->itemId.containsIgnoreCase ("Standard Fonts"))
                return { LettrifyDataHandler::getPackageToShow (fontOf (*look)).getFullPathName() };

    return { record.isTrueTypeFont() ? record.catalogFolder : LettrifyDataHandler::getPackageToShow (record).getFullPathName() };
}

//---- Items

std::unique_ptr<KvBatchItemDS> LettrifyFacade::getBatchFromFile (juce::InputStream& in, ProductTypes type)
{
    auto item = LineFacadeOf::getBatchFromFile (in, type);

    // A failed read is passed on as null. Otherwise the preview path is set from the item's own
    // record before anyone gets the settings.
    if (item != nullptr)
        item->itemSettings->setPreviewPath (*item->productData);

    return item;
}

LYLayerHolderModel* LettrifyFacade::GetLayerHolderModel()    { return layerHolderModel.get(); }

//---- Rendering

String LettrifyFacade::refusal (const KvBatchItemDS& item)
{
    // The font may have been installed since the item was made, so the path is set again before
    // problems are looked for. The lock is given up when the current thread is told to exit; the
    // path then stays as it was.
    if (auto* text = textOf (item); text != nullptr && text->hasFontArrived())
        if (const juce::MessageManagerLock lock (juce::Thread::getCurrentThread()); lock.lockWasGained())    // the canvas may show it
            text->setPreviewPath (*item.productData);

    auto problem = textOf (item) != nullptr ? textOf (item)->findProblem() : String();

    // A problem with the letters goes first; the background is looked at only if there is none, so
    // the message names one cause at a time.
    if (problem.isEmpty() && textOf (item) != nullptr && textOf (item)->lacksBackground())
    {
        // The stored path may not be a valid one on this computer, and this way of making a File
        // doesn't check it. Only the file name is needed.
        const auto picture = juce::File::createFileWithoutCheckingPath (textOf (item)->editor.getBackground().imagePath);
        problem = "The picture behind it, " + picture.getFileName() + ", is missing or can't be read.";
    }

    if (problem.isEmpty())
        return {};

    const auto given = getGivenName (item);
    return "'" + (given.isNotEmpty() ? given : item.productData->getItemName()) + "' cannot be rendered. " + problem;
}

bool LettrifyFacade::needsDisc (const KvBatchItemDS& item)
{
    const auto& font = fontOf (item);
    // The disc is needed if the text calls for the volume's sources, the font is no download and
    // its previews folder isn't a valid path. An item without text settings never needs it.
    return textOf (item) != nullptr && textOf (item)->needsSources() && ! font.isDownload()
        && ! font.isValidPath (font.getPreviewsFolder().getFullPathName());
}

// Gives one of three kinds of answer: an empty string if the package of a download is no longer in
// place, whatIsInstalled if the text needs no further sources or the font is a download, and
// otherwise the root of the disc or the installed previews folder.
std::optional<String> LettrifyFacade::sourceRoot (KvBatchItemDS& item)
{
    const auto& font = fontOf (item);

    // Another package can have come into its place, with letters of its own.
    if (textOf (item) != nullptr && font.isDownload() && ! font.isTrueTypeFont() && ! InstalledPackage (font.qffFileName).isInPlace())
        return String();

    if (textOf (item) == nullptr || ! textOf (item)->needsSources() || font.isDownload())
        return LettrifyProductData::whatIsInstalled;    // without that the item is refused

    return needsDisc (item) ? Utilities::getRootDriveForDisc (font.discId) : font.getPreviewsFolder().getFullPathName();
}

String LettrifyFacade::askForSources (const KvBatchItemDS& item)
{
    // When the disc is what is missing the answer is empty; the offer to install again is for the
    // other cases.
    return needsDisc (item) ? String() : askToInstallAgain (*item.productData);
}
