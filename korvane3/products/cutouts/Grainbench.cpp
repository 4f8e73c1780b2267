#include <korvane3/products/cutouts/Grainbench.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/kit/FileMenuEntries.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <markupscan/ForeignXml.h>

using juce::File;
using juce::String;

//---- Record

void GbkProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    constexpr int standard = 1;    // it came with a volume
    KvVideoProductData::fillFromCatalog (category, row);
    frames = 1;
    statusInfo = standard;
    resDpi = row.integer ("res_dpi");
    seamId = row.integer ("seamInfo");
    alphaType = row.integer ("hasAlpha");
    fileUniqueId = row.text ("FileUID");
    contentUniqueId = row.integer ("contentUniqueID");
    isUnique = row.integer ("uniqueTexID") > 0;
}

template <typename Self, typename Archive>
void GbkProductData::fields (Self& record, Archive& archive)
{
    archive (record.seamId);
    archive.dropped (0);
    archive (record.parentId, record.type, record.contentIndex, record.kind, record.fileUniqueId, record.contentUniqueId, record.isUnique);
}

template void GbkProductData::fields (const GbkProductData&, RecordWriter&);
template void GbkProductData::fields (GbkProductData&, RecordReader&);

String GbkProductData::GetSeamInfoText() const
{
    static constexpr const char* texts[] { "", "Seamless", "Horizontally Seamless", "Vertically Seamless", "Fully Seamless" };
    return juce::isPositiveAndBelow (seamId, (int) std::size (texts)) ? texts[seamId] : "";
}

String GbkProductData::getAttributeText (const String& column) const
{
    return column == "Seamless" ? GetSeamInfoText() : KvVideoProductData::getAttributeText (column);
}

std::vector<KvProductData::InfoLine> GbkProductData::getInfo() const
{
    return { { "Name", getAttributeText ("Song Name") }, { "Class", volumeName }, { "File Name", itemId }, { "Disc ID", getDiscIDInDisplayFormat() },
             { "Seamless Type", GetSeamInfoText() }, { "Alpha Type", alphaType == 1 ? "Single" : alphaType == 2 ? "Double" : "None" },
             { "Resolution", getAttributeText ("Source Resolution") }, KvProductData::getInfo().back() };
}

File GbkProductData::getSourceFile (const String& root) const
{
    return File::isAbsolutePath (root) ? findBelow (File (root), getPreviewFileName()) : File();
}

static constexpr auto standardFolder = "Standard";

String GbkProductData::getFolderFor (double scale) const
{
    constexpr double sizeOfStandard = 0.625;
    return scale > sizeOfStandard && parentId.isNotEmpty() ? parentId : String (standardFolder);
}

String GbkProductData::findInstalled (double scale) const
{
    auto folder = textureFolderOf (volumeName);

    if (const auto needed = getFolderFor (scale); ! needed.equalsIgnoreCase (standardFolder))
    {
        String volume;
        auto option = kPreviewsOnWeb;
        KvVideoProductData::getPreviewsInstallPath (volume, option);
        folder = File::isAbsolutePath (volume) ? findBelow (File (volume), needed) : File();
    }

    return isValidPath (folder.getFullPathName()) ? folder.getFullPathName() : String();
}

// The package is its own preview.
void GbkProductData::getPreviewsInstallPath (String& path, PlayOption& option) const
{
    KvVideoProductData::getPreviewsInstallPath (path, option);

    if (option == kPreviewsInstalled && ! isFromContainer())
        path = textureFolderOf (volumeName).getFullPathName();
}

//---- Settings

static const SettingsRow defaults { .canvases = { { 2500, 2500, 29.97, 1, "" } }, .isStill = true };
static const SettingsLayout settingsLayout { .tagNumber = kGrainbench, .accepted = { kGrainbench }, .version = 3 };

GBKSettings::GBKSettings() : LineSettingsOf (defaults, settingsLayout) {}

juce::XmlElement GBKSettings::SaveSettingsAsLikeXML (bool full) const
{
    juce::XmlElement root ("GBKSettings");
    auto* canvas = root.createNewChildElement ("Canvas");
    canvas->setAttribute ("Width", composition->width);
    canvas->setAttribute ("Height", composition->height);
    canvas->setAttribute ("Resolution", resolution);
    canvas->setAttribute ("RUnit", resolutionUnit);
    canvas->setAttribute ("CUnit", canvasUnit);
    canvas->setAttribute ("PresetName", presetName);

    if (full)
    {
        writeCompositionXml (root);

        if (const auto* source = Project::GetInstance().GetSourceWithId (composition->GetLayerAt (0)->GetSourceId()))
            root.addChildElement (source->GetXml().release());
    }

    return root;
}

void GBKSettings::ReadSettingsValueAndUpdate (const juce::XmlElement& root, bool full)
{
    const auto* canvas = root.getChildByName ("Canvas");

    if (canvas == nullptr)
        return;

    if (full)
    {
        readCompositionXml (root);

        if (auto source = Source::GetSource (*root.getChildElement (root.getNumChildElements() - 1)))
        {
            composition->GetLayerAt (0)->SetSourceId (Project::GetInstance().AddSource (std::move (source))->id);
            openPackage();
        }
    }

    composition->width = std::max (1, canvas->getIntAttribute ("Width"));
    composition->height = std::max (1, canvas->getIntAttribute ("Height"));
    resolution = canvas->getIntAttribute ("Resolution", resolution);
    resolutionUnit = (ResolutionUnit) canvas->getIntAttribute ("RUnit", resolutionUnit);
    canvasUnit = (SizeUnit) canvas->getIntAttribute ("CUnit", canvasUnit);
    presetName = canvas->getStringAttribute ("PresetName", presetName);
}

bool GBKSettings::writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* item) const
{
    RecordWriter write (out);

    if (full)
        write (String ("SETT"), layout.tagNumber);
    else
        write (String ("NSET"), KvDataModel::GetCurrentVideoSettingsFileVersion(), item->itemProductType, item->productType, item->volumeName, item->getCategoryID());

    write (layout.version, SaveSettingsAsLikeXML (full).toString());
    return true;
}

bool GBKSettings::readSettingsFromFile (juce::InputStream& in, String&, bool full, ProductTypes)
{
    RecordReader read (in, 0);
    const auto tag = read.next<String>();

    if (tag == "NSET" && ! full)
    {
        read.dropped (0);
        read.dropped (0);
    }
    else if (tag != "SETT")
        return false;

    if (read.next<int>() != layout.tagNumber)
        return false;

    if (tag == "NSET")
    {
        read.dropped (String());
        read.dropped (String());
    }

    read.dropped (0);

    if (const auto root = xml::parseForeign (read.next<String>(), "GBKSettings"))
        ReadSettingsValueAndUpdate (*root, full);

    return true;
}

std::vector<CopyFileInfo> GBKSettings::GetCopyInfo (const KvProductData& data)
{
    const auto* texture = dynamic_cast<const GbkProductData*> (&data);

    if (texture == nullptr || texture->isFromContainer() || texture->findInstalled (getScale()).isNotEmpty())
        return {};

    folderOfCopy = makeFolderForNow();
    return { { texture->discId, texture->getFolderFor (getScale()) + "/" + texture->getPreviewFileName(),
               "Please Insert " + texture->productName + " " + texture->getDiscIDWithProductName(), *folderOfCopy } };
}

String GBKSettings::getFolderOfCopy() const    { return folderOfCopy != nullptr ? folderOfCopy->getFullPathName() : String(); }

//---- Cell

std::vector<LineCell::Mark> TextureCell::getMarks() const
{
    const auto* texture = dynamic_cast<const GbkProductData*> (item->productData.get());
    const int seam = texture == nullptr ? 0 : texture->seamId == 1 ? 4 : texture->seamId;    // "Seamless" is so both ways
    return ItemIcons { .alphaKind = item->productData->alphaType, .seam = seam }.getMarks();
}

//---- Facade

void GrainbenchFacade::UpdatePreviewInstallPathOnVolume (const String& volume, const String& version, KvBatchItems& items)
{
    LineFacadeOf::UpdatePreviewInstallPathOnVolume (volume, version, items);

    for (auto* item : items)
        if (! item->productData->isFromContainer())
            item->productData->catalogFolder = textureFolderOf (item->productData->volumeName).getChildFile (item->productData->getPreviewFileName()).getFullPathName();
}

std::optional<String> GrainbenchFacade::sourceRoot (KvBatchItemDS& item)
{
    const auto* texture = dynamic_cast<const GbkProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const GBKSettings*> (item.itemSettings.get());

    if (texture == nullptr || settings == nullptr || texture->isFromContainer())
        return {};

    const auto copy = settings->getFolderOfCopy();
    return copy.isNotEmpty() ? copy : texture->findInstalled (settings->getScale());
}

bool GrainbenchFacade::needsDisc (const KvBatchItemDS& item)
{
    const auto* texture = dynamic_cast<const GbkProductData*> (item.productData.get());
    const auto* settings = dynamic_cast<const GBKSettings*> (item.itemSettings.get());
    return LineFacadeOf::needsDisc (item) && (texture == nullptr || settings == nullptr || texture->findInstalled (settings->getScale()).isEmpty());
}

void GrainbenchFacade::addToMenu (juce::PopupMenu& menu, const KvBatchItemDS& item)
{
    menu.addSeparator();
    MenuEntries::quickExport (item) (menu, {});
}
