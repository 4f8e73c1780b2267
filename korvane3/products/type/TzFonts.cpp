#include <korvane3/products/type/TzFonts.h>
#include <korvane3/batch/SourceFinder.h>
#include <korvane3/browser/tree/KvProductTreeItem.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/FontQueries.h>
#include <korvane3/data/state/KvDataModel.h>

static const char* const openTypeFonts = "Open Type Fonts";

void LettrifyFacade::addTreeItems (KvProductTreeItem& row)
{
    LineFacadeOf::addTreeItems (row);

    if (row.getNumSubItems() > 0)
        row.addSubItem (std::make_unique<VolumeRow> (getProductType(), VolumeInfo { openTypeFonts, openTypeFonts }, RowsBelowVolume::none));
}

static std::unique_ptr<LettrifyProductData> makeRecord (const TrueTypeFont& font)
{
    auto record = std::make_unique<LettrifyProductData> (kTzFonts);
    const auto line = ProductNames::getProductNameOnProductType (kTzFonts);
    record->setProductProperties (kTzFonts, line, line);
    record->setItemID (font.itemId);
    record->setItemType ("ttf");
    record->itemName = font.name;
    record->volumeName = record->volumeDisplayName = font.volumeName;
    record->volumeVersion = font.version;
    record->isDownloadedContent = font.isDownloaded;

    for (const auto& file : font.additionalFiles)
        if (file.endsWithIgnoreCase (".ttf") || file.endsWithIgnoreCase (".otf"))
            record->TTFFileName = file;

    if (juce::File::isAbsolutePath (font.sourceFolder))
    {
        const juce::File folder (font.sourceFolder);
        record->fontFile = folder.getChildFile (record->TTFFileName);
        record->catalogFolder = folder.getChildFile (font.previewFile).getFullPathName();
        record->option = kPreviewsInstalled;
    }

    return record;
}

std::unique_ptr<KvBatchItems> LettrifyFacade::getPlayItemList()
{
    if (KvDataModel::getInstance()->getActiveVolume() != openTypeFonts)
        return LineFacadeOf::getPlayItemList();

    auto items = std::make_unique<KvBatchItems>();

    for (const auto& font : KorvaneDB::GetContentsForTTFItems())
        items->add (new KvBatchItemDS())->productData = makeRecord (font);

    return items;
}

std::optional<juce::String> LettrifyFacade::sourceRoot (KvBatchItemDS& item)
{
    return presetFolderOf (item.productData->volumeName).getFullPathName();
}

juce::String LettrifyFacade::askForSources (const KvBatchItemDS& item)    { return askToInstallAgain (*item.productData); }
