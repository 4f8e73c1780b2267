/*
 * Turns catalog rows into records of package items, finds their files on disk and carries the
 * records in and out of batch lists. list runs the query, and fillFromPackage fills a record from
 * each row, sounds included. Paths in the installed package start from GetSourceFolderPath, which
 * joins sourceFolderPath and qffFileName, so those two must be set first; getTab then decides on
 * names and extensions. A record read from a list gets its sourceFolderPath worked out anew.
 */
#include <korvane3/products/projects/QuickdeckProductData.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/packages/ProjectPackage.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/products/kit/RecordPieces.h>
#include <kit/ProductNumbers.h>
#include <kit/files/ForeignFileNames.h>

using juce::File;
using juce::String;
using juce::StringArray;

// Any other name, an empty one included, counts as a template.
QuickdeckProductData::Tab QuickdeckProductData::getTab() const
{
    return tabName.equalsIgnoreCase ("Animated Elements") ? elements
         : tabName.equalsIgnoreCase ("Fonts") ? fonts
         : tabName.equalsIgnoreCase ("Textures") ? textures : templates;
}

// Only an element whose appType has the transition bit changes its line, and only from the After
// Effects and Motion lines; otherwise productType stands.
ProductTypes QuickdeckProductData::getOwnLine() const
{
    const bool isTransition = getTab() == elements && (appType & HostBits::transition) != 0;
    return isTransition && (productType == kQuickdeckAE || productType == kQuickdeckMotion) ? kSlidewisps : productType;
}

//---- From the catalog

static std::unique_ptr<KvProductData> makeSound (const QuickdeckProductData& item, const SqlRow& track)
{
    auto* effects = KvFacadeFactory::getInstance()->getFacadeByType (kNoisewell);
    // Null where the line has no facade or makes no record; fillFromPackage then leaves the track
    // out.
    auto sound = effects != nullptr ? effects->newRecord() : nullptr;

    if (sound != nullptr)
    {
        // The name serves as the id too, since GetSelectedAudioPreviewFilePath builds the name of
        // the .ogg file from it.
        sound->itemId = sound->itemName = Utilities::asFileName (track.text ("trackNames"));
        sound->songLength = track.text ("duration");
        sound->setVolumeProperties (item.volumeName, item.volumeDisplayName, item.volumeVersion);
    }

    return sound;
}

void QuickdeckProductData::fillFromPackage (const SqlRow& row)
{
    // Empty text gives 0, so a column where empty means something else needs its own test, as
    // Priority does below.
    const auto integer = [&] (const char* column) { return row.text (column).getIntValue(); };
    const auto plain = [&] (const char* column) { const auto name = row.text (column); return name.isEmpty()
                                                      ? name : Utilities::asFileName (name); };

    itemIdentifier = row.integer ("itemIdentifier");
    itemId = plain ("itemId");
    itemName = row.text ("displayName");
    appType = integer ("contentType");
    tabName = row.text ("type3");
    setProductProperties (productType, row.text ("type2"), row.text ("type2"));
    setVolumeProperties (row.text ("VID"), row.text ("VDName"), row.text ("Version"));
    volumeNumber = row.integer ("VNum");
    description = row.text ("description");
    width = integer ("resx");
    height = integer ("resy");
    originalFps = row.decimal ("originalFPS");
    // A negative count would wrap round in the cast: -1 would become 4294967295.
    frames = (uint32_t) std::max (0, integer ("frames"));
    alphaType = integer ("alphaType");
    thumbnailImageName = plain ("thumbnail_image_name");
    previewName = plain ("preview_file_name");
    sourceFolderPath = row.text ("source_folder_path");
    qffFileName = row.text ("qff_file_name");
    isInstalled = row.flag ("isInstalled");
    // fromTokens splits at single characters, hence the detour by newlines: "Titles::Blue" gives
    // two folders, while a lone colon stays part of a name.
    folders = StringArray::fromTokens (row.text ("RES1").replace ("::", "\n"), "\n", {});
    folders.removeEmptyStrings();
    setName = plain ("RES2");
    motionType = selectedParts = integer ("RES3");
    seamlessLevel = integer ("RES4");
    isIOL = integer ("RES5") != 0;
    matteContentId = row.text ("RES6");
    previewColourId = row.text ("RES7");
    matteName = row.text ("RES8");
    premultiplyColour = row.text ("RES9");
    fullScreenFrame = integer ("full_screen_frame");
    discId = row.text ("SourceDiscId");
    discNumber = integer ("SourceDiscNum");
    priority = row.text ("Priority").isEmpty() ? -1 : integer ("Priority");
    plugIns = RecordPieces::fromCatalog (row.text ("thirdPartyPlugInInfo"));
    keywords = row.text ("keywords");

    // Everything up to the first space goes: "12 Blue Sky" becomes "Blue Sky". getSource looks for
    // a folder of this shortened name.
    if (tabName.equalsIgnoreCase ("Templates"))    // which are numbered
        itemName = itemName.containsChar (' ') ? itemName.fromFirstOccurrenceOf (" ", false, false) : itemName;

    // Tracks are queried only for rows that name an audio file. The volume must be set by now, as
    // makeSound takes it from this record. The rowid order fixes the numbers by which sounds are
    // chosen.
    if (row.text ("audio_file1").isNotEmpty() || row.text ("audio_file2").isNotEmpty())
        for (const auto track : KorvaneDB::select ("SELECT trackNames, duration FROM Tz_Audio_Tracks WHERE itemId = ? ORDER BY rowid",
                                                   String (itemIdentifier)))
            if (auto sound = makeSound (*this, track))
                sounds.add (std::move (sound));

    // Counted from one. getSoundChoice lowers it to the number of sounds, so an item with a single
    // sound gets 1.
    sounds.choice = 2;
}

std::unique_ptr<KvBatchItems> QuickdeckProductData::list (ProductTypes line, const SqlStatement& condition)
{
    auto items = std::make_unique<KvBatchItems>();
    // The LEFT JOIN keeps items without keywords. To SQLite the text '0' and the number 0 differ
    // here, so both are listed beside the empty text, and ifnull lets null count as 0.
    SqlStatement statement ("SELECT d.*, k.keywords FROM Tz_Download_Contents d LEFT JOIN Tz_Content_Keywords k ON k.itemIdentifier = "
                            "d.itemIdentifier WHERE d.VType = ? AND ifnull (d.isHavingChildItems, 0) IN ('0', '', 0) AND d.VID IN ",
                            ProductNames::getProductNameOnProductType (line));
    // The condition lands just before GROUP BY, so its text must continue the WHERE clause, as
    // with a leading AND. The grouping leaves one row for each pair of itemId and qff_file_name.
    statement.values (NewKorvaneDB::GetInstalledVolumesOnProductType (line, false).getAllKeys()).add (condition)
             .text (" GROUP BY d.itemId, d.qff_file_name ORDER BY d.displayName, d.rowid");

    for (const auto row : KorvaneDB::select (statement))
    {
        auto record = std::make_unique<QuickdeckProductData> (line);
        record->fillFromPackage (row);
        items->add (new KvBatchItemDS())->productData = std::move (record);
    }

    return items;
}

//---- Files

File QuickdeckProductData::GetSourceFolderPath() const
{
    // "/Data" and "Pack.qff" give "/Data/Pack". A relative or empty path gives an empty File,
    // which callers take as not installed.
    return File::isAbsolutePath (sourceFolderPath)
               ? File (sourceFolderPath).getChildFile (qffFileName.upToLastOccurrenceOf (".", false, true)) : File();
}

void QuickdeckProductData::getPreviewsInstallPath (String& path, PlayOption& play) const
{
    path = GetSourceFolderPath().getFullPathName();
    play = kPreviewsInstalled;
}

String QuickdeckProductData::getPreviewFileName() const
{
    // Textures and fonts fall back to .jpg where no .png exists. A template "T7" with selectedApp
    // 4 gives "Previews/T7_Preview_4.mov"; an element has no number.
    const auto stem = "Previews/" + itemId + "_Preview";

    if (isShownByPicture())
        return stem + (GetSourceFolderPath().getChildFile (stem + ".png").existsAsFile() ? ".png" : ".jpg");

    return stem + (getTab() == templates ? "_" + String (selectedApp) : String()) + ".mov";
}

File QuickdeckProductData::findProxy (const File& package, const String& source) const
{
    // The extension is kept with its dot: "clip.mov" becomes "clip_prx.mov".
    const auto name = source.upToLastOccurrenceOf (".", false, false) + "_prx" + source.fromLastOccurrenceOf (".", true, false);
    return source.isNotEmpty() ? findBelow (package, getSourceFolderName() + "/" + name) : File();
}

// The movie of the browser has no transparency. It serves where the package lacks the proxy.
File QuickdeckProductData::GetProductSpecificPreviewFilePath (const File& folder) const
{
    const auto proxy = findProxy (folder, itemId + ".mov");
    return proxy.existsAsFile() ? proxy : folder.getChildFile (getPreviewFileName());
}

File QuickdeckProductData::GetSelectedAudioPreviewFilePath() const
{
    // The choice counts from one, the list from zero.
    const auto* sound = getSound (getSoundChoice() - 1);
    return sound != nullptr ? GetSourceFolderPath().getChildFile ("Previews/" + sound->getItemID() + "_Preview.ogg") : File();
}

File QuickdeckProductData::getThumbnail() const    { return GetSourceFolderPath().getChildFile ("Thumbnails/" + itemId + "_Thumb.jpg"); }

String QuickdeckProductData::getSourceFolderName() const
{
    return setName + "/" + setName + " Sources" + (itemProductType == kQuickdeckMotion ? "/Media" : "");
}

File QuickdeckProductData::getSourceFolder() const
{
    // Without this test the search would start from an empty path.
    const auto package = GetSourceFolderPath();
    return package != File() ? findBelow (package, getSourceFolderName()) : File();
}

File QuickdeckProductData::getSource() const
{
    if (getTab() == templates)
    {
        // Any type but the first three gets .prproj.
        const auto* suffix = itemProductType == kQuickdeckAE ? ".aep"
                           : itemProductType == kQuickdeckMotion ? ".motn"
                           : itemProductType == kQuickdeckVegas ? ".veg" : ".prproj";
        const auto folder = findBelow (GetSourceFolderPath(), itemName + "/" + itemName + " Sources");
        // A template has a project for each size and rate. The first one will do.
        return folder.isDirectory() ? folder.findChildFiles (File::findFiles, false, itemId + "_*" + suffix).getFirst() : File();
    }

    // The order matters: where a texture has both files, the .jpg is taken.
    for (const auto* suffix : getTab() == elements ? std::vector { ".mov" } : std::vector { ".jpg", ".png" })
        if (const auto file = findBrought (getSourceFolder(), itemId + suffix); file.existsAsFile())
            return file;

    return {};
}

//---- In batch lists

template <typename Self, typename Archive>
void QuickdeckProductData::fields (Self& r, Archive& archive)
{
    using namespace RecordPieces;
    // The base's fields sees the record as its own type, const when writing and changeable when
    // reading.
    std::conditional_t<std::is_const_v<Self>, const KvAbkProductData&, KvAbkProductData&> element = r;
    KvAbkProductData::fields (element, archive);
    // Writer and reader both run this method, so the order of the calls is the format. These three
    // unused strings must keep their places, or the fields after them would shift.
    archive.dropped (String());
    archive.dropped (String());
    archive.dropped (String());

    // When writing, this carries the joined folders out. When reading, it is overwritten and then
    // split again below.
    String path = r.folders.joinIntoString ("::");
    archive (path);

    // Decided at compile time, since the const record of the writer couldn't be assigned to.
    if constexpr (! std::is_const_v<Self>)
    {
        r.folders = StringArray::fromTokens (path.replace ("::", "\n"), "\n", {});
        r.folders.removeEmptyStrings();
    }

    archive (r.tabName, r.setName, r.sourceFolderPath, r.thumbnailImageName, r.previewName, r.isInstalled, r.appType);
    names (archive, r.plugIns);
}

// The body of the template is in this file, so other files can link only to the two forms made
// here.
template void QuickdeckProductData::fields (const QuickdeckProductData&, RecordWriter&);
template void QuickdeckProductData::fields (QuickdeckProductData&, RecordReader&);

// The package may have moved since, and a stranger's list may name any folder.
bool QuickdeckProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int version)
{
    const bool isRead = LineRecordOf::readProductDataFromFile (in, type, version);
    String installed;
    auto play = kPreviewsOnWeb;
    // The base's version is named outright: the override would build the path from the
    // sourceFolderPath just read from the list.
    KvProductData::getPreviewsInstallPath (installed, play);
    sourceFolderPath.clear();

    if (File::isAbsolutePath (installed))
    {
        const File package (installed);
        // The path may name the package or the folder that holds it. With "Pack.qff", both
        // "/Data/Pack" and "/Data" give "/Data", to which GetSourceFolderPath adds "Pack" again.
        const bool isPackage = package.getFileName() == qffFileName.upToLastOccurrenceOf (".", false, true);
        sourceFolderPath = (isPackage ? package.getParentDirectory() : package).getFullPathName();
    }

    return isRead;
}
