/*
 * Fills texture records from catalog rows and blend records from their packages, and leads from a
 * record back to its package on the user's disk. The status of a blend and the folder it lies in
 * are converted both ways through one table. findPackage() looks for blends by folder and name,
 * and for textures by volume, scale and contents, with the library's ids as the last resort. The
 * preview path of a blend comes from that search, whereas the search for a texture starts from the
 * base class's preview path.
 */
#include <korvane3/products/cutouts/GbkProductData.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProductNumbers.h>
#include <kit/files/ForeignFileNames.h>
#include <platform/SharedFile.h>

using juce::File;
using juce::String;

static const LineKeys catalogKeys { { kGrainbench }, { "FileUID", "uniqueTexID", "contentUniqueID", "hasAlpha", "res_dpi", "seamInfo" } };

// The order must stay that of Status, as the place in this table is the stored number: 3 gives
// "Downloaded", and "Downloaded" gives 3 again.
static constexpr const char* folders[] { "My", "Standard", "Draft", "Downloaded", "Community" };    // by status
static constexpr auto blendExtension = ".tzGrainblend";

void GbkProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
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

// Writing, where Self is const, and reading go through this one list, so the two can't disagree
// about the order of the values.
template <typename Self, typename Archive>
void GbkProductData::fields (Self& record, Archive& archive)
{
    archive (record.seamId);
    archive.dropped (0);
    archive (record.parentId, record.type, record.contentIndex, record.kind, record.fileUniqueId, record.contentUniqueId, record.isUnique);
}

// The template's body is visible in this .cpp alone, so both forms are instantiated here for
// callers elsewhere to link against.
template void GbkProductData::fields (const GbkProductData&, RecordWriter&);
template void GbkProductData::fields (GbkProductData&, RecordReader&);

String GbkProductData::GetSubFolderName() const
{
    return juce::isPositiveAndBelow (statusInfo, (int) std::size (folders)) ? folders[statusInfo] : "";
}

// The user sorts his blends into folders of his own.
static int statusOf (const File& blend)
{
    // Only the nearest folder is compared, in any case of letters. "Draft/a" gives 2; "My/Wood/a"
    // matches nothing and gets 0 below, because it still lies under the blend folder. A package
    // outside it gets -1, for which GetSubFolderName() returns an empty text.
    const auto name = blend.getParentDirectory().getFileName();
    const auto* found = std::find_if (std::begin (folders), std::end (folders),
                                      [&] (auto* folder) { return name.equalsIgnoreCase (folder); });

    if (found != std::end (folders))
        return int (found - folders);

    return blend.isAChildOf (GbkProductData::getBlendFolder()) ? GbkProductData::my : -1;
}

String GbkProductData::GetSeamInfoText() const
{
    static constexpr const char* texts[] { "", "Seamless", "Horizontally Seamless", "Vertically Seamless", "Fully Seamless" };
    // The range check also takes care of the default 999, which has no text.
    return juce::isPositiveAndBelow (seamId, (int) std::size (texts)) ? texts[seamId] : "";
}

String GbkProductData::getAttributeText (const String& column) const
{
    return column == "Seamless" ? GetSeamInfoText() : KvVideoProductData::getAttributeText (column);
}

std::vector<KvProductData::InfoLine> GbkProductData::getInfo() const
{
    // Of the lines that the base class gives, just the last is kept, at the end; the others are
    // replaced by these.
    return { { "Name", getAttributeText ("Song Name") }, { "Class", volumeName }, { "File Name", itemId },
             { "Disc ID", getDiscIDInDisplayFormat() },
             { "Seamless Type", GetSeamInfoText() }, { "Alpha Type", alphaType == 1 ? "Single" : alphaType == 2 ? "Double" : "None" },
             { "Resolution", getAttributeText ("Source Resolution") }, KvProductData::getInfo().back() };
}

//---- Packages

File GbkProductData::getBlendFolder()                 { return PresetUtilities::GetPathOnExtension ("Grainblend"); }

String GbkProductData::getPreviewFileName() const
{
    return Utilities::asFileName (itemId) + (kind == blend ? blendExtension : ".tzTexture");
}

// On the disc the whole textures lie apart from those that are installed at once, in the folder that the catalog names.
static constexpr auto standardFolder = "Standard";

String GbkProductData::getFolderFor (double scale) const
{
    constexpr double sizeOfStandard = 0.625;
    // The comparison is strict: 0.625 itself still gets the standard folder, 0.7 gets the one in
    // parentId. The default scale of 0 therefore means the smaller package, and so does any scale
    // if the catalog names no folder.
    return scale > sizeOfStandard && parentId.isNotEmpty() ? parentId : String (standardFolder);
}

static File findBlend (const GbkProductData& record)
{
    const auto name = record.getPreviewFileName(), path = record.GetSubFolderName() + "/" + name;
    const auto shared = findBelow (GbkProductData::getBlendFolder(), path);
    const auto usual = shared != File() ? shared : findBelow (additionsTo (GbkProductData::getBlendFolder()), path);

    // A blend "Oak" in "My/Wood" has the record path "My/Oak.tzGrainblend", which misses it. Only
    // blends of this status are searched for by name, since statusOf() counts just those in
    // folders of other names.
    if (record.statusInfo == GbkProductData::my && ! usual.existsAsFile())
        for (const auto& package : PresetUtilities::findPackages (GbkProductData::getBlendFolder(), blendExtension, true))
            if (package.getFileName() == name && statusOf (package) == GbkProductData::my)
                return package;

    return usual;
}

File GbkProductData::findPackage (double scale) const
{
    if (kind == blend)
        return findBlend (*this);

    String volume;
    auto play = kPreviewsOnWeb;
    // The base class is called by name because the override below replaces the path of installed
    // textures with their texture folder, while the next two cases need the volume's own.
    KvVideoProductData::getPreviewsInstallPath (volume, play);

    // The whole package is looked for in the volume's path alone. If it isn't there, the result is
    // no file and not the smaller package, so a caller can tell that the disc is needed.
    if (const auto needed = getFolderFor (scale); ! needed.equalsIgnoreCase (standardFolder))
        return File::isAbsolutePath (volume) ? findBelow (File (volume), needed + "/" + getPreviewFileName()) : File();

    if (isFromContainer() || KorvaneDB::IsTzDVolume (volumeName, volumeVersion))
        return File::isAbsolutePath (volume) ? findBelow (File (volume), getPreviewFileName()) : File();

    auto& library = K4LibraryManager::textures();
    const auto folder = textureFolderOf (volumeName), usual = findBelow (folder, getPreviewFileName());
    const auto named = folder.getFullPathName() + "/" + getPreviewFileName();

    // The package in the usual place is taken unchecked if the record has no contents or no file
    // id to compare. Otherwise its contents must match, or the library must know it under another
    // id and call it a new edition. One with the same id but different contents goes on to the
    // search by id.
    if (usual != File() && (contents.isEmpty() || fileUniqueId.isEmpty() || library.hasContents (usual, contents)
                             || (library.GetUniqueIdForFile (usual.getFullPathName()) != fileUniqueId
                                  && library.isNewEdition (usual, named, contents))))
        return usual;

    // The user may have sorted it elsewhere, and another volume can use its id, or its place. A stranger's list can give the id of one that
    // he has made.
    const File known (library.GetFileWithUniqueId (fileUniqueId, named, contents, true));

    // Only a package that the library found by id is noted; one in the usual place has returned
    // before.
    if (known != File())
        PicturesOfDocument::notePackage (known);

    return known;
}

// The package is its own preview.
void GbkProductData::getPreviewsInstallPath (String& path, PlayOption& play) const
{
    if (kind == blend)
    {
        const auto package = findPackage();
        // If the package is gone, the path still names the folder of its status.
        path = (package != File() ? package.getParentDirectory() : getBlendFolder().getChildFile (GetSubFolderName())).getFullPathName();
        play = kPreviewsInstalled;
        return;
    }

    KvVideoProductData::getPreviewsInstallPath (path, play);

    if (play == kPreviewsInstalled && ! isFromContainer())
        path = textureFolderOf (volumeName).getFullPathName();
}

//---- Blends

// The file's name is the id, by which it is found again; the name that the package gives is shown.
std::unique_ptr<GbkProductData> GbkProductData::GetProductDataFromGrainblend (const File& package)
{
    const TextureImporter importer (package);
    const auto& info = importer.getInfo();

    // A package that opens but tells nothing about itself counts as unreadable, too.
    if (! importer.isOpen() || info.getNumAttributes() == 0)
        return nullptr;

    auto record = std::make_unique<GbkProductData> (kGrainbench);
    const auto line = ProductNames::getProductNameOnProductType (kGrainbench);
    const auto volume = info.getStringAttribute ("volumeName"), name = info.getStringAttribute ("presetName");
    record->setProductProperties (kGrainbench, line, line);
    record->setVolumeProperties (volume, volume, info.getStringAttribute ("volumeVersion"));
    // The status follows from the place of the file, not from its content, so a package moved to
    // another folder changes status at the next reading.
    record->statusInfo = statusOf (package);
    record->kind = package.hasFileExtension (blendExtension) ? blend : texture;
    record->itemId = package.getFileNameWithoutExtension();
    record->itemName = name.isNotEmpty() ? name : record->itemId;
    record->description = info.getStringAttribute ("description");
    record->keywords = info.getStringAttribute ("keywords");
    record->fileUniqueId = importer.GetUniqueIdForTzX();
    constexpr int longest = 100000;    // as pictures have it. A stranger's texture can tell anything, and becomes a canvas of this size
    // A missing width becomes 0, a negative one as well, and 250000 becomes 100000.
    record->width = std::clamp (info.getIntAttribute ("SourceWidth"), 0, longest);
    record->height = std::clamp (info.getIntAttribute ("SourceHeight"), 0, longest);
    record->alphaType = info.getBoolAttribute ("HasAlpha") ? 1 : 0;
    // Without the attribute this is 0, not the default 999; GetSeamInfoText() is empty for both.
    record->seamId = info.getIntAttribute ("Seamless");
    record->frames = 1;
    record->presetPath = File::addTrailingSeparator (package.getParentDirectory().getFullPathName());
    record->catalogFolder = record->sourceInstallPath = package.getFullPathName();
    record->option = kPreviewsInstalled;
    return record;
}

std::unique_ptr<KvBatchItems> GbkProductData::getBlends (int status)
{
    auto items = std::make_unique<KvBatchItems>();
    const desktop::AllowanceForOthers allowance;

    for (int place = 0; const auto& package : PresetUtilities::findPackages (getBlendFolder(), blendExtension, true))
    {
        // The status is compared first, so packages of another status are never put to the
        // allowance.
        if (statusOf (package) != status || ! allowance.hasTimeFor (package))
            continue;

        // Counted before the package is read: if the second of three can't be read, the others
        // keep the places 1 and 3.
        ++place;

        if (auto record = GetProductDataFromGrainblend (package))
        {
            record->contentIndex = place;
            items->add (new KvBatchItemDS())->productData = std::move (record);
        }
    }

    return items;
}
