#include <korvane3/products/backgrounds/Swoopets.h>
#include <korvane3/browser/KvThumbnailViewDataSource.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/kit/FolderCell.h>

static const SettingsRow defaults { .canvases = { { 720, 480, 29.97, 0.9, "720 X 480 NTSC (29.97)(0.9)" } }, .zoom = 50, .shrinksPal = true, .takesRate = false };
static const SettingsLayout settingsLayout { .tagNumber = kSwoopets, .accepted = { kSwoopets, kSnapreel } };
static constexpr OutputLayout outputLayout { .presetAgain = true };

KvSwoopetsSettings::KvSwoopetsSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvSwoopetsItemOutputSettings::KvSwoopetsItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

bool hasAlphaMark (const juce::String& itemId)    { return itemId.upToFirstOccurrenceOf ("_", false, false).containsIgnoreCase ("a"); }

void KvSwoopetsProductData::setItemID (const juce::String& id)
{
    itemId = id;
    alphaType = hasAlphaMark (id) ? 1 : alphaType;
}

std::unique_ptr<KvBatchItems> KvSwoopetsFacade::getPlayItemList()
{
    const auto& model = *KvDataModel::getInstance();

    if (model.getActiveFolderItem().isEmpty())
        return LineFacadeOf::getPlayItemList();

    const auto volume = model.getActiveVolume(), version = model.getActiveVolumeVersion();
    auto items = KorvaneDB::getContentsOnFolderSet (kSnapreel, volume, version, model.getActiveCategory(), model.getActiveFolderItem());
    UpdatePreviewInstallPathOnVolume (volume, version, *items);
    return items;
}

std::vector<folderDataJuceStr> KvSwoopetsFacade::getFolderSetList (bool)
{
    const auto& model = *KvDataModel::getInstance();
    return KorvaneDB::getFolderSet (model.getActiveVolume(), model.getActiveVolumeVersion(), model.getActiveCategory());
}

namespace
{
    struct FolderRecord { KvBatchItemDS folder; };

    // The pictures of a volume's folders lie in a pack of their own, named after the volume.
    class SnapreelFolderCell : FolderRecord, public FolderCell
    {
    public:
        explicit SnapreelFolderCell (const folderDataJuceStr& entry) : FolderCell (folder), shown (entry)
        {
            folder.productData = std::make_unique<KvSwoopetsProductData> (kSnapreel);
            folder.productData->productType = kSnapreel;
            folder.productData->isFolder = true;
        }

    private:
        juce::String getCaption() const override    { return Utilities::formatFolderName (shown.name); }
        eLEDType getLamp() override                 { return eNoLED; }

        ThumbnailPlace findThumbnail() override
        {
            const auto& model = *KvDataModel::getInstance();
            const auto name = juce::String (model.getActiveVolumeNumber()).paddedLeft ('0', 2) + " " + model.getActiveVolume().fromLastOccurrenceOf (":", false, false).trim();
            return { getRecord()->getThumbnailPack().getSiblingFile (juce::File::createLegalFileName (name + ".tpk")), shown.number - 1 };
        }

        const folderDataJuceStr shown;
    };
}

std::unique_ptr<juce::Component> KvSwoopetsFacade::newFolderCell (const folderDataJuceStr& folder)    { return std::make_unique<SnapreelFolderCell> (folder); }

// The sources of the first release lie in another order.
juce::String KvSwoopetsFacade::refusal (const KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    return data.productType == kSwoopets && data.volumeVersion == "1"
            ? data.productName + " : " + data.getDiscIDWithProductName() + " Version 1 not supported" : juce::String();
}
