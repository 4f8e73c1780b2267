#include <korvane3/products/animbench/KvAbkFacade.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/catalog/SetListings.h>
#include <korvane3/data/KvDataModel.h>
#include <kit/KvEventHandler.h>

static const char* const parentEntry = "..";

std::unique_ptr<KvBatchItems> KvAbkFacade::getPlayItemList()
{
    const auto& model = *KvDataModel::getInstance();
    const auto volume = model.getActiveVolume(), version = model.getActiveVolumeVersion();

    if (std::exchange (openVolume, volume + version) != volume + version)
        openSets.clear();

    if (volume.isEmpty() || version.isEmpty())
        return {};

    auto items = openSets.empty() ? NewKorvaneDB::GetContents (kAnimbench, volume, version)
                                  : NewKorvaneDB::GetPlayItemListOnABK2FoldrClick ({ openSets.back() }, NewKorvaneDB::kElementsOrElseParts, true);

    if (items == nullptr)
        items = std::make_unique<KvBatchItems>();

    UpdatePreviewInstallPathOnVolume (volume, version, *items);

    if (! openSets.empty())
    {
        auto wayOut = std::make_unique<KvBatchItemDS>();
        wayOut->productData = newRecord();
        wayOut->productData->setItemID (parentEntry);
        items->insert (0, wayOut.release());
    }

    return items;
}

// A set is opened like a folder.
bool KvAbkFacade::openItem (KvBatchItemDS& item)
{
    const auto* record = item.productData.get();

    if (record == nullptr || ! (record->isFolder || record->itemId == parentEntry))
        return false;

    if (record->isFolder)
        openSets.push_back (record->itemIdentifier);
    else if (! openSets.empty())
        openSets.pop_back();

    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);    // the item is gone after it
    return true;
}

PreviewFiles KvAbkFacade::previewFiles (KvBatchItemDS& item, const juce::String& folder)
{
    const auto name = item.productData->getPreviewFileName();

    for (const auto* quality : { "/24bit_Preview/", "/32bit_Previews/" })
        if (const auto path = folder + quality + name; juce::File::isAbsolutePath (path) && juce::File (path).existsAsFile())
            return { path, {} };

    return { folder + "/24bit_Preview/" + name, {} };
}
