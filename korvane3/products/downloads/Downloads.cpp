/*
 * Lists, draws, opens and previews what came in packages, for two product lines, downloads and
 * plug-ins, that share one facade class. The facade reads its lists from the database and keeps
 * the path of opened folders; openItem() changes that path and announces it, and getPlayItemList()
 * then lists the innermost folder. While the download queue is chosen, the list is empty and the
 * queue's panel stands in its place. On the way to the batch list, forBatchList() finds the item's
 * package, has the line that renders it make a record, and puts that in place of the download's.
 */
#include <korvane3/products/downloads/Downloads.h>
#include <korvane3/addons/PlugInInfoDialog.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/PackageSettings.h>
#include <korvane3/catalog/packages/PlugInManager.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/downloads/FontMarks.h>
#include <korvane3/downloads/WatchFolderDownloads.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/downloads/ScanRow.h>
#include <korvane3/downloads/community/DownloadQueueHost.h>
#include <korvane3/frame/PicturesAtOnce.h>
#include <korvane3/presets/PresetUtilities.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <qffcodec/QFFileReader.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;

static const ProductLine::Registration tzDownloads
{ {
    .type = kTzDownloads, .facadeName = "TzDownloads", .create = newFacade<TzDownloadFacade>,
    .browse = { .holds = "What you have bought or downloaded",
                .cellWidth = 164, .cellHeight = 144, .dragImage = "Tz_download_icon_verysml_star", .treeLogo = "Tz_Downloads",
                .view = LineView::asDownloads, .showsSearchResults = true, .search = searchDownloads },
    .preview = { .sound = true }
} };

// Its canBeAdded turns down every plug-in, whatever the record holds.
static const ProductLine::Registration plugIns
{ {
    .type = kPlugIns, .facadeName = "PlugIns", .create = newFacade<TzDownloadFacade>,
    .browse = { .holds = "Plug-ins for other programs",
                .cellWidth = 164, .cellHeight = 144, .dragImage = "Tz_download_icon_verysml_star", .treeLogo = "PlugIns",
                .view = LineView::asDownloads, .showsSearchResults = true, .search = searchPlugIns, .neverPlays = true,
                .canBeAdded = [] (const KvProductData&) { return false; } }
} };

// Null when the item has no record, or one of another kind.
static const TzDownloadProductData* downloadIn (const KvBatchItemDS& item)
{
    return dynamic_cast<const TzDownloadProductData*> (item.productData.get());
}

// It is browsed in the type line.
static bool isFontVolume (const KvProductData& item)    { return item.isFolder && item.getOwnLine() == kTzFonts; }
// Known by its name alone, and the comparison minds the case: a plug-in item called "getting
// started" is an ordinary one.
static bool isGuide (const KvProductData& item)         { return item.productType == kPlugIns && item.itemName == "Getting Started"; }

// False when no plug-in owns the package, in which case the event isn't sent at all. The handler
// gets the address of a local string, so it must copy the key if it wants it after it has
// returned.
static bool showGuideOf (const String& package)
{
    const auto plugIn = PlugInManager::findOwnerOf (package);
    auto key = plugIn ? plugIn->getKey() : String();
    return plugIn && KvEventHandler::getInstance()->handleEvent (Event::showPlugInGuide, &key);
}

//---- Pictures

// A plug-in has a folder of its own, and its pictures lie in there beside the package.
static File thumbnailOf (const TzDownloadProductData& download)
{
    const auto folder = download.productType == kPlugIns ? download.packageFolder : download.getContentFolder();
    // With an empty name getChildFile() would give the folder itself, so that case is answered
    // with no file.
    return download.thumbnailImageName.isNotEmpty() ? folder.getChildFile (download.thumbnailImageName) : File();
}

juce::Image TzDownloadBatchImages::findImage (const KvProductData& item) const
{
    const auto* download = dynamic_cast<const TzDownloadProductData*> (&item);
    return download != nullptr ? media::loadForeignPicture (thumbnailOf (*download)) : juce::Image();
}

//---- Cells

ThumbnailPlace TzDownloadThumbnailCell::findThumbnail()
{
    // Asked once here and kept, so that the marks, the lamp and the tooltip agree with each other.
    // If the package turns up later, the cell shows it only after this has run again.
    isMissing = getDownload().isPackageMissing();
    return { thumbnailOf (getDownload()) };
}

String TzDownloadThumbnailCell::getCaption() const
{
    return getDownload().itemName.isNotEmpty() ? getDownload().itemName : getDownload().itemId;
}

static bool isTrueTypeFont (const KvProductData& item)
{
    return item.getOwnLine() == kTzFonts && item.itemType.equalsIgnoreCase ("ttf");
}

// The first name that ends in ttf or otf wins: of "readme.txt", "A.otf" and "B.ttf" it is A.otf.
// An item that isn't a TrueType font gives no file, whatever its names are. The file isn't checked
// to exist.
static File fontOf (const TzDownloadProductData& download)
{
    for (const auto& name : download.additionalInfo)
        if (const auto font = download.getContentFolder().getChildFile (name); isTrueTypeFont (download)
             && font.hasFileExtension ("ttf;otf"))
            return font;

    return {};
}

static bool lacksFont (const TzDownloadProductData& download)
{
    // An item without a font of its own lacks none, so the lamp of other downloads doesn't depend
    // on this.
    return fontOf (download) != File() && ! FontHandler::IsFontInstalled (fontOf (download).getFileName());
}

std::vector<LineCell::Mark> TzDownloadThumbnailCell::getMarks() const
{
    const auto& download = getDownload();
    auto marks = FolderCell::getMarks();

    // The alpha mark goes in front of those of the base class, and the marks below are added
    // behind them.
    if (! isFolder() && download.alphaType == 1)
        marks.insert (marks.begin(), { "alpha_single_icon.png"_skin, "Animated Background with Alpha" });
    else if (! isFolder() && download.alphaType == 2)
        marks.insert (marks.begin(), { "alpha_double_icon.png"_skin, "Double Alpha Wipe" });

    // Plug-ins leave here, so they get neither the mark for a package that wasn't found nor those
    // for fonts.
    if (download.productType == kPlugIns)
    {
        if (! isFolder() && ! isGuide (download))
            marks.push_back ({ "info_icon.png"_skin, " Info...", [package = download.getPackage()] {
                                  // The dialog opens from the message loop, once the click has
                                  // been dealt with. The package is captured by value, so the call
                                  // doesn't need the cell to be there still.
                                  juce::MessageManager::callAsync ([package] { PlugInInfoDialog::show (package); });
                              } });

        return marks;
    }

    if (isMissing)
        marks.push_back ({ .icon = "jm_error.png"_skin, .tip = gQFFNotFoundBtnToolTip,
                           .clicked = [package = download.getPackage()] { TzDownloadInstaller::locateSoon (package); },
                           .overIcon = "jm_error_over.png"_skin, .place = isFolder() ? Mark::topRightOfFolder : Mark::topRight });

    addFontMarks (marks, fontOf (download), download.itemId);
    return marks;
}

eLEDType TzDownloadThumbnailCell::getLamp()
{
    // Amber takes all of it: a real item, a package that was found, installed content and, for a
    // TrueType font, the font itself installed. A font whose content is installed but which the
    // system doesn't have stays dark.
    return isWayOut() || isMissing || lacksFont (getDownload()) || getDownload().contentState != TzDownloadProductData::kTzContentInstalled
               ? eNoLED : eAmber;
}

String TzDownloadThumbnailCell::getLampTip()                   { return gSourceInstalledToolTip; }

juce::Colour TzDownloadThumbnailCell::getCellColour() const
{
    // The first case that holds decides, so a TrueType item is white even if it is a folder.
    return isWayOut() ? SkinSelector::getSkinInstance().getTzDBackButtonColor() : isTrueTypeFont (getDownload()) ? juce::Colours::white
         : isFolder() ? FolderCell::getCellColour() : juce::Colours::black;
}

juce::Rectangle<int> TzDownloadThumbnailCell::getPlaceOf (const juce::Image& picture) const
{
    // A font volume goes past FolderCell to LineCell here, in paintBehind() and in paintInFront().
    // The three must choose alike, or the picture would be placed for a folder that isn't drawn.
    return isFontVolume (getDownload()) ? LineCell::getPlaceOf (picture) : FolderCell::getPlaceOf (picture);
}

String TzDownloadThumbnailCell::getTooltip()
{
    return isFontVolume (getDownload()) && ! isMissing ? "Its letters are under Fonts > Tz Fonts." : FolderCell::getTooltip();
}

void TzDownloadThumbnailCell::paintBehind (juce::Graphics& g)
{
    isFontVolume (getDownload()) ? LineCell::paintBehind (g) : FolderCell::paintBehind (g);
}

void TzDownloadThumbnailCell::paintInFront (juce::Graphics& g)
{
    isFontVolume (getDownload()) ? LineCell::paintInFront (g) : FolderCell::paintInFront (g);
}

bool TzDownloadThumbnailCell::canBeDragged() const
{
    return getDownload().productType != kPlugIns && getDownload().getOwnLine() != kTzFonts && FolderCell::canBeDragged();
}

void TzDownloadThumbnailCell::showMenu()
{
    if (getDownload().productType != kPlugIns && ! isFontVolume (getDownload()))
        FolderCell::showMenu();
}

// A guide opens at the first click, and not once more at the second.
void TzDownloadThumbnailCell::mouseUp (const juce::MouseEvent& e)
{
    // This and the package are read before the base class handles the click. After that only these
    // locals are used, so it doesn't matter whether the cell or its item outlives the click.
    const bool opensGuide = isGuide (getDownload()) && e.mouseWasClicked() && e.getNumberOfClicks() == 1;
    const auto package = getDownload().qffFileName;
    FolderCell::mouseUp (e);

    if (opensGuide)
        showGuideOf (package);
}

void TzDownloadThumbnailCell::mouseDoubleClick (const juce::MouseEvent& e)
{
    if (! isGuide (getDownload()))
        FolderCell::mouseDoubleClick (e);
}

//---- Page

TzDownloadBrowserUI::TzDownloadBrowserUI()
    : GridPage ({ { {}, 50 }, { "Chordleaf", 100 }, { .title = "Noisewell", .canBeHidden = true },
                  { .title = "Description", .width = 95, .canBeHidden = true }, { "Content Type", 100 },
                  { "Duration", 75 }, { "Source Resolution", 85 },
                  { "File Name", 105 }, { "Artist(s)", 100 }, { "Keywords", 125 }, { "Disc ID", 100 }, { "Composer(s)", 100 },
                  { "Lyricist(s)", 100 }, { "Publisher", 100 },
                  { "Copyright Info", 100 }, { "Tempo/Meter", 100 } })
{
    setPlayerHeight (185);
}

KvItemPreview* TzDownloadBrowserUI::getItemPreview()    { return DownloadQueuePanel::isChosen() ? nullptr : GridPage::getItemPreview(); }

static constexpr int thumbnails = 2;

void TzDownloadBrowserUI::eventOccurred (int code, int detail)
{
    // Set anew at each event and ahead of the base class, because the margin depends on the view,
    // which may have changed: 10 among thumbnails, 0 otherwise.
    getMoviePlayer().places = { .controlsHigher = 5, .labelsLower = 9,
                                .rightMargin = KvStateManager::getInstance()->getViewType() == thumbnails ? 10 : 0 };
    GridPage::eventOccurred (code, detail);
}

bool TzDownloadBrowserUI::hasPlayer() const
{
    // Among thumbnails the player goes when nothing is listed, and a list that is null counts as
    // empty. In the other views it stays even then.
    const auto* listed = KvDataModel::getInstance()->getPlayItemsList();
    return ! DownloadQueuePanel::isChosen()
        && (KvStateManager::getInstance()->getViewType() != thumbnails || (listed != nullptr && ! listed->isEmpty()));
}

juce::Component& TzDownloadBrowserUI::frameItems (KvThumbnailViewport&, juce::Component& gridOrList)
{
    if (! DownloadQueuePanel::isChosen())
        return gridOrList;

    // Made when the queue is first shown and kept by the page, which must therefore outlive the
    // use of the returned reference.
    if (queuePanel == nullptr)
        queuePanel = std::make_unique<DownloadQueuePanel>();

    // Called each time the queue is framed, not just when its panel is made.
    DQConnection::GetInstance().LaunchDownloadManager();
    return *queuePanel;
}

//---- Listings and folders

void TzDownloadFacade::addTreeItems (KvProductTreeItem& row)
{
    if (getProductType() == kTzDownloads)
        row.addSubItem (TzScanItemComp::makeRow (*NewDownloads::getInstance()));

    LineFacade::addTreeItems (row);
}

bool TzDownloadFacade::isAlwaysVisibleInTreeView() const
{
    return getProductType() == kTzDownloads || KorvaneDB::isTzDProduct ("PlugIns");
}

// Only plug-ins are narrowed down to the active volume. For downloads the volume isn't looked at.
std::unique_ptr<KvBatchItems> TzDownloadFacade::listTopLevel() const
{
    const auto& model = *KvDataModel::getInstance();

    if (getProductType() == kTzDownloads)
        return KorvaneDB::GetTzDownloadedContents (KorvaneDB::contentTypes);

    if (model.getActiveVolume().equalsIgnoreCase ("Show All"))
        return KorvaneDB::GetTzDownloadedContents (KorvaneDB::plugInTypes, "PlugIns");

    return KorvaneDB::GetTzDContentsOnVolume (KorvaneDB::plugInTypes, "PlugIns", model.getActiveVolume(), model.getActiveVolumeVersion());
}

std::unique_ptr<KvBatchItems> TzDownloadFacade::getPlayItemList()
{
    const auto folder = KvDataModel::getInstance()->getActiveFolderItem();

    if (DownloadQueuePanel::isChosen())
        return std::make_unique<KvBatchItems>();

    // Both are asked because they can disagree: choosing a row of the tree empties the model's
    // folder, while openFolders still holds the old path until the next openItem(). The path is
    // needed as well, since the model has only the folder's id and the query wants its package
    // too.
    if (folder.isEmpty() || openFolders.empty())
        return listTopLevel();

    auto items = KorvaneDB::GetTzDownloadFolderItems (openFolders.back().first, openFolders.back().second);
    // The list takes over the entry, hence the release(). At index 0 it comes before the folder's
    // items.
    items->insert (0, ParentEntry::make (getProductType(), std::make_unique<TzDownloadProductData>()).release());
    return items;
}

std::unique_ptr<KvBatchItems> searchDownloads (const String& words)
{
    return KorvaneDB::getContentsOnSearch (words, KorvaneDB::contentTypes);
}

std::unique_ptr<KvBatchItems> searchPlugIns (const String& words)
{
    return KorvaneDB::getContentsOnSearch (words, KorvaneDB::plugInTypes);
}

std::unique_ptr<KvBatchItems> TzDownloadFacade::getFolderItems (const KvBatchItemDS& item)
{
    // Null says that the item is no folder, which is not the same as a folder with nothing in it.
    return item.productData->isFolder ? KorvaneDB::GetTzDownloadFolderItems (item.productData->qffFileName, item.productData->getItemID())
                                      : nullptr;
}

// True when opening was dealt with here; false leaves an ordinary item to the caller. For a guide
// it is the answer of showGuideOf().
bool TzDownloadFacade::openItem (KvBatchItemDS& item)
{
    auto& model = *KvDataModel::getInstance();
    const bool leadsOut = ParentEntry::is (*item.productData);

    if (isGuide (*item.productData))
        return showGuideOf (item.productData->qffFileName);

    if (! leadsOut && ! item.productData->isFolder)
        return false;

    // Counts as opened although nothing changes: the path and the list stay as they are.
    if (isFontVolume (*item.productData))
        return true;

    if (model.getActiveFolderItem().isEmpty())    // a row of the tree was chosen since
        openFolders.clear();

    // Opening A and then B in it makes the path A, B. The way out drops B and makes A's id the
    // active folder; the next one leaves the path empty, and the empty id brings back the top
    // level. A way out with no path left does no harm to the vector.
    if (! leadsOut)
        openFolders.emplace_back (item.productData->qffFileName, item.productData->getItemID());
    else if (! openFolders.empty())
        openFolders.pop_back();

    model.choose (model.getChoice().withFolder (openFolders.empty() ? String() : openFolders.back().second));
    model.clearIndex();
    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);    // the item is gone after it
    return true;
}

PreviewFiles TzDownloadFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    const auto* download = downloadIn (item);

    // A face shows in the looks that were made for it.
    if (download != nullptr && download->previewName.endsWithIgnoreCase (".phf"))
    {
        const auto looks = presetFolderOf (download->volumeName);
        // A package named after the item's id is preferred. Without one the first that is found in
        // the volume's folder serves, and if there is none the path is empty.
        const auto own = PresetUtilities::findPackage (looks, download->itemId, "tzfont");
        const auto all = own != File() ? std::vector { own } : PresetUtilities::findPackages (looks, "tzfont;myfont");
        return { all.empty() ? String() : all.front().getFullPathName() };
    }

    if (download == nullptr || download->isFolder || download->previewName.isEmpty())
        return {};

    const auto sound = download->getChosenSound();
    return { File (folder).getChildFile (download->previewName).getFullPathName(), sound != File() ? sound.getFullPathName() : String() };
}

//---- To the batch list

// The item's id becomes the name of the files that are rendered, or its name does.
static std::unique_ptr<KvProductData> makeRecord (const TzDownloadProductData& download, KvFacade& line)
{
    auto record = line.newRecord();

    if (record == nullptr)    // a package may name any line, also one that only lists items of others
        return nullptr;

    const auto name = ProductNames::getProductNameOnProductType (line.getProductType());
    record->setProductProperties (line.getProductType(), name, name);
    record->setVolumeProperties (download.volumeName, download.volumeDisplayName, download.volumeVersion);
    // A slash would divide a file name into folder and file: "Intro 16/9" becomes "Intro 16-9".
    record->itemName = download.itemName.replaceCharacter ('/', '-');
    record->description = download.description;
    record->keywords = download.keywords;
    record->containerState = download.containerState;
    record->qffFileName = download.qffFileName;
    record->previewPathOnDisc = download.getContentFolder().getFullPathName() + "/";

    if (const auto settings = findPackageSettings (download.getPackage(), download.itemId))
        record->takePackageSettings (*settings);

    record->CopyFromTzDProductData (download);
    // Nothing above sets the id here, so it can be checked only after the copying. One that won't
    // do as a file name costs the item its record.
    return QFFileReader::IsSafeFileName (record->itemId) ? std::move (record) : nullptr;
}

// It may have been located since the item was listed. Of several items only the first asks for it.
static bool findPackage (TzDownloadProductData& download)
{
    // Lasts from one call to the next, but only until the message loop runs again. Items of the
    // same package that are added in one go are then refused without another question, while a
    // later attempt asks anew.
    static std::set<String> givenUp;

    if (givenUp.contains (download.qffFileName))    // all of it may have been read
        return false;

    // Does more than look: it first takes over the folder that the database has now, if that is an
    // absolute path, because the checks below rely on it. That is why it runs a second time after
    // the package was located.
    const auto isThere = [&]
    {
        if (const auto folder = KorvaneDB::GetWatchFolderPathOnQFF (download.qffFileName); File::isAbsolutePath (folder))
            download.packageFolder = folder;

        return ! download.isPackageMissing() && InstalledPackage (download.qffFileName).isInPlace();
    };

    if (isThere() || (TzDownloadInstaller::RelocateQFF (download.getPackage()) && isThere()))
        return true;

    givenUp.insert (download.qffFileName);
    juce::MessageManager::callAsync ([] { givenUp.clear(); });
    return false;
}

// A folder can have thousands, and they are added at once.
static void tellRefused (const String& name)
{
    static juce::StringArray refused;
    refused.add (name);

    // Only the first name posts the message. Those refused before the message loop gets to it just
    // join the list.
    if (refused.size() == 1)
        juce::MessageManager::callAsync ([]
        {
            // Emptied before the dialog opens, so that a name refused while it is shown starts a
            // new message.
            const auto names = std::exchange (refused, {});
            const int others = names.size() - 1;
            // For A, B and C it reads "A and 2 other items", for A and B "A and 1 other item", and
            // for A alone just "A".
            const auto all = others == 0 ? names[0] : names[0] + " and " + String (others) + (others == 1 ? " other item" : " other items");
            Utilities::showErrorMessageDialog (TzDialogNotification, all + " can only be previewed: "
                                               + (others == 0 ? "it" : "they") + " can't be added to the Batch List.");
        });
}

static void loadPicture (KvBatchItemDS& item, const File& file)
{
    static PicturesAtOnce pictures (20);

    // A picture that the item already has is kept. Otherwise the callback loads it into the item's
    // own images and hands it on.
    if (auto& images = *item.getBatchImages(); images.image.isNull())
        images.image = pictures.get (file, [&] { images.loadImages (item); return images.image; });
}

// Takes the item over and returns the same one with another record. On a refusal it is destroyed
// and null comes back: silently for the way out and for a package that isn't found, with a message
// when no line can render it.
std::unique_ptr<KvBatchItemDS> TzDownloadFacade::forBatchList (std::unique_ptr<KvBatchItemDS> item)
{
    auto* download = dynamic_cast<TzDownloadProductData*> (item->productData.get());

    if (download == nullptr || ParentEntry::is (*download) || ! findPackage (*download))
        return {};

    // A packaged element of an editing line doesn't say which line renders it, and what is for other programs isn't rendered here.
    const auto kind = kindOf (download->getOwnLine());
    auto* line = kind == ItemKind::bundle || kind == ItemKind::project
                     ? nullptr : KvFacadeFactory::getInstance()->getFacadeByType (download->getOwnLine());
    // A line served by this same facade class would only make another download record, so it
    // counts as none. TrueType fonts are turned down too, even though their line exists.
    auto record = line != nullptr && dynamic_cast<TzDownloadFacade*> (line) == nullptr && ! isTrueTypeFont (*download)
                      ? makeRecord (*download, *line) : nullptr;

    if (record == nullptr)
    {
        tellRefused (download->itemName);
        return {};
    }

    std::unique_ptr<KvBatchImages> images;    // of letters their line makes them

    if (download->thumbnailImageName.isNotEmpty())
    {
        // Has to happen while the item still holds the download's record, since the picture is
        // looked up through it.
        loadPicture (*item, thumbnailOf (*download));
        images = item->releaseBatchImages();
    }

    // This destroys the record that download points to, so nothing may be read through that
    // pointer from here on.
    item->productData = std::move (record);
    item->setBatchImages (std::move (images));
    return item;
}
