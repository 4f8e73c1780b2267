#include <korvane3/products/downloads/Downloads.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/downloads/TzDownloadInstaller.h>
#include <korvane3/downloads/community/DownloadQueuePanel.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

static const char* const parentEntry = "..";

static const TzDownloadProductData* downloadIn (const KvBatchItemDS& item)    { return dynamic_cast<const TzDownloadProductData*> (item.productData.get()); }

//---- Pictures

static File thumbnailOf (const TzDownloadProductData& download)
{
    return download.thumbnailImageName.isNotEmpty() ? download.getContentFolder().getChildFile (download.thumbnailImageName) : File();
}

juce::Image TzDownloadBatchImages::findImage (const KvProductData& item) const
{
    const auto* download = dynamic_cast<const TzDownloadProductData*> (&item);
    return download != nullptr ? juce::ImageFileFormat::loadFrom (thumbnailOf (*download)) : juce::Image();
}

//---- Cells

ThumbnailPlace TzDownloadThumbnailCell::findThumbnail()
{
    isMissing = getDownload().isPackageMissing();
    return { thumbnailOf (getDownload()) };
}

String TzDownloadThumbnailCell::getCaption() const
{
    return getDownload().itemName.isNotEmpty() ? getDownload().itemName : getDownload().itemId;
}

// The list of items is made anew once the package is back, and this cell is gone.
static void locate (const File& package)
{
    juce::MessageManager::callAsync ([package]
    {
        if (TzDownloadInstaller::RelocateQFF (package))
            KvEventHandler::getInstance()->handleEvent (Event::refreshDownloads);
    });
}

std::vector<LineCell::Mark> TzDownloadThumbnailCell::getMarks() const
{
    if (isFolder() || isWayOut())
        return FolderCell::getMarks();

    auto marks = LineCell::getMarks();

    if (isMissing && ! isFolder())
        marks.push_back ({ "jm_error.png"_skin, "Item not found. Click to locate", [package = getDownload().getPackage()] { locate (package); } });

    return marks;
}

//---- Page

TzDownloadBrowserUI::TzDownloadBrowserUI()
    : GridPage ({ { {}, 50 }, { "Chordleaf", 100 }, { "Noisewell", 100 }, { "Description", 95 }, { "Content Type", 100 }, { "Duration", 75 }, { "Source Resolution", 85 },
                  { "File Name", 105 }, { "Artist(s)", 100 }, { "Keywords", 125 }, { "Composer(s)", 100 }, { "Lyricist(s)", 100 }, { "Publisher", 100 },
                  { "Copyright Info", 100 }, { "Tempo/Meter", 100 } })
{
}

bool TzDownloadBrowserUI::hasPlayer() const    { return ! DownloadQueuePanel::isChosen(); }

juce::Component& TzDownloadBrowserUI::frameItems (KvThumbnailViewport&, juce::Component& gridOrList)
{
    if (! DownloadQueuePanel::isChosen())
        return gridOrList;

    if (queuePanel == nullptr)
        queuePanel = std::make_unique<DownloadQueuePanel>();

    DQConnection::GetInstance().LaunchDownloadManager();
    return *queuePanel;
}

//---- Listings and folders

static std::unique_ptr<KvBatchItemDS> makeParentEntry()
{
    auto record = std::make_unique<TzDownloadProductData>();
    const auto name = ProductNames::getProductNameOnProductType (kTzDownloads);
    record->setProductProperties (kTzDownloads, name, name);
    record->itemId = record->itemName = parentEntry;
    auto item = std::make_unique<KvBatchItemDS>();
    item->productData = std::move (record);
    return item;
}

std::unique_ptr<KvBatchItems> TzDownloadFacade::getPlayItemList()
{
    const auto folder = KvDataModel::getInstance()->getActiveFolderItem();

    if (DownloadQueuePanel::isChosen())
        return std::make_unique<KvBatchItems>();

    if (folder.isEmpty())
        return KorvaneDB::GetTzDownloadedContents (contentTypes);

    auto items = KorvaneDB::GetTzDownloadFolderItems (folder);
    items->insert (0, makeParentEntry().release());
    return items;
}

std::unique_ptr<KvBatchItems> searchDownloads (const String& words)    { return KorvaneDB::getDownloadsOnSearch (words, TzDownloadFacade::contentTypes); }

std::unique_ptr<KvBatchItems> TzDownloadFacade::getFolderItems (const KvBatchItemDS& item)
{
    return item.productData->isFolder ? KorvaneDB::GetTzDownloadFolderItems (item.productData->getItemID()) : nullptr;
}

bool TzDownloadFacade::openItem (KvBatchItemDS& item)
{
    auto& model = *KvDataModel::getInstance();
    const bool leadsOut = item.productData->getItemID() == parentEntry;

    if (! leadsOut && ! item.productData->isFolder)
        return false;

    const auto parent = KorvaneDB::GetParentItemID (model.getActiveFolderItem(), kTzDownloads);
    model.setActiveFolderItem (! leadsOut ? item.productData->getItemID() : parent == TzDownloadParserContent::root ? String() : parent);
    model.clearIndex();
    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);    // the item is gone after it
    return true;
}

PreviewFiles TzDownloadFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    const auto* download = downloadIn (item);

    if (download == nullptr || download->isFolder || download->previewName.isEmpty())
        return {};

    const auto sound = download->getChosenSound();
    return { File (folder).getChildFile (download->previewName).getFullPathName(), sound != File() ? sound.getFullPathName() : String() };
}

//---- To the batch list

static String getSettingsOf (const TzDownloadProductData& download)
{
    QFFileReader package;
    return package.LoadFile (download.getPackage().getFullPathName()) ? PackageFiles::readDocument (package, "Settings.xml") : String();
}

// The item's id becomes the name of the files that are rendered, or its name does.
static std::unique_ptr<KvProductData> makeRecord (const TzDownloadProductData& download, KvFacade& line)
{
    auto record = line.newRecord();
    const auto name = ProductNames::getProductNameOnProductType (line.getProductType());
    record->setProductProperties (line.getProductType(), name, name);
    record->setVolumeProperties (download.volumeName, download.volumeDisplayName, download.volumeVersion);
    record->itemName = download.itemName.replaceCharacter ('/', '-');
    record->description = download.description;
    record->keywords = download.keywords;
    record->containerState = download.containerState;
    record->qffFileName = download.qffFileName;
    record->previewPathOnDisc = download.getContentFolder().getFullPathName() + "/";
    record->ReadProductDataFromSettingsXml (getSettingsOf (download), download.itemId);
    record->CopyFromTzDProductData (download);
    return QFFileReader::IsSafeFileName (record->itemId) ? std::move (record) : nullptr;
}

std::unique_ptr<KvBatchItemDS> TzDownloadFacade::forBatchList (std::unique_ptr<KvBatchItemDS> item)
{
    const auto* download = downloadIn (*item);

    if (download == nullptr || download->itemId == parentEntry)
        return {};

    if (download->isPackageMissing() && ! TzDownloadInstaller::RelocateQFF (download->getPackage()))
        return {};

    auto* line = KvFacadeFactory::getInstance()->getFacadeByType (download->getOwnLine());
    auto record = line != nullptr && line != this ? makeRecord (*download, *line) : nullptr;

    if (record == nullptr)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, download->itemName + " can only be previewed: it can't be added to the Batch List.");
        return {};
    }

    item->getBatchImages()->loadImages (*item);
    auto images = item->releaseBatchImages();
    item->productData = std::move (record);
    item->setBatchImages (std::move (images));
    return item;
}
