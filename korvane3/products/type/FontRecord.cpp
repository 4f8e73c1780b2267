/*
 * Fills records of the font line from a catalog row, a download, a stored batch list or an XML
 * element, and works out which files on this machine belong to them. Lists of file names pass
 * through takeFileNames, which sorts them by extension into the fields that getFontFiles later
 * looks up on disk. Catalog rows, stored lists and XML end in findOnThisMachine, which needs the
 * item, volume and status to be set already, since the preset folder follows from them. Lookups
 * report a missing file as an empty File, so callers test for that.
 */
#include <korvane3/products/type/FontRecord.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/queries/TrueTypeFonts.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/presets/PresetUtilities.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>
#include <platform/desktop/Answers.h>
#include <toolkit/ForeignName.h>

using juce::File;
using juce::String;

static const LineKeys catalogKeys { { kTzFonts }, { "hasChildItems" } };

LettrifyProductData::LettrifyProductData() : LineRecordOf (kTzFonts)
{
    const auto line = ProductNames::getProductNameOnProductType (kTzFonts);
    setProductProperties (kTzFonts, line, line);
}

LettrifyProductData& LettrifyProductData::operator= (const KvProductData& other)
{
    // The cast result has this class's own type, so the next line picks the default copy
    // assignment and doesn't call this override again. A record of another line fails the cast and
    // leaves this one unchanged.
    if (const auto* same = dynamic_cast<const LettrifyProductData*> (&other))
        *this = *same;

    return *this;
}

void LettrifyProductData::setItemID (const String& id)
{
    KvVideoProductData::setItemID (id);

    // Only the part before the first underscore counts: "12a_3" sets the flag, "12_a3" doesn't. An
    // id without an underscore is searched as a whole.
    if (id.upToFirstOccurrenceOf ("_", false, false).containsIgnoreCase ("a"))
        alphaType = 1;
}

bool LettrifyProductData::IsVolumeSupportedForApplyTypes (const String& volume) const
{
    return NewKorvaneDB::IsRelatedVolume (*this, volume);
}

String LettrifyProductData::getDiscIDWithProductName() const
{
    const auto master = KorvaneDB::GetMasterLableName (KorvaneDB::getProdDetailOnVolume (volumeName, volumeVersion).previewDiscId);
    return (master.isNotEmpty() ? master : volumeName) + " " + getDiscIDInDisplayFormat();
}

bool LettrifyProductData::isValidBatchItem()
{
    // A download with a package name is judged by that package alone. Anything else is judged by
    // its volume, and the folder of the user's own presets passes by name, before findVolume is
    // asked.
    return isDownload() && qffFileName.isNotEmpty() ? KorvaneDB::IsDownloadedContentExistsInDB (qffFileName)
                                                    : volumeName.equalsIgnoreCase (gMyFontsPresetFolderName) || findVolume();
}

//---- Files

File LettrifyProductData::getPresetPreviewsInstallPath() const
{
    // Of the three layout states only downloadedLayout has a folder of its own; myLayout and
    // communityLayout share "My".
    if (isLayout())
        return PresetUtilities::GetFontLayoutDirectory().getChildFile (statusInfo == downloadedLayout ? "Downloaded" : "My");

    // Content from a container is "Standard" whatever its status. The status standard alone isn't
    // enough in the user's own preset folder: there it falls through the next line to "My", as do
    // community, pattern and texture.
    const bool isStandard = isFromContainer() || (statusInfo == standard && ! volumeName.equalsIgnoreCase (gMyFontsPresetFolderName));
    const char* const kind = isStandard ? "Standard" : statusInfo == draft ? "Draft" : statusInfo == downloaded ? "Downloaded" : "My";
    return PresetUtilities::GetFolderOfLooks (volumeName, kind);
}

File LettrifyProductData::getPreset() const
{
    PresetUtilities::PackageSearch search;
    return getPreset (search);
}

// A batch list doesn't say in which folder below it lay.
File LettrifyProductData::getPreset (PresetUtilities::PackageSearch& search) const
{
    // A package already found saves the search. A folder has no preset, and without an absolute
    // path there is nowhere to look, so both return the package as it stands, which may be an
    // empty File.
    if (desktop::isFile (package) || isFolder || ! File::isAbsolutePath (presetPath))
        return package;

    return search.find (File (presetPath), itemId, isLayout() ? juce::StringArray ("tzlayout")
                                                              : juce::StringArray (gTzPExtn, gMyFontFileExtn));
}

void LettrifyProductData::getPreviewsInstallPath (String& path, PlayOption& play) const
{
    LineRecord::getPreviewsInstallPath (path, play);

    // Only the play option is changed; the path stays as the base class gave it.
    if (desktop::isFile (package))    // its own preview, whatever became of the volume of its font
        play = kPreviewsInstalled;
}

File LettrifyProductData::getPreviewsFolder() const
{
    if (isDownload())
        return ForeignName (File::createLegalFileName (volumeName)).in (File (Utilities::getDefaultKorvane3CatalogPath()));

    // Only the path decides here, not the option that comes with it. A path that isn't absolute
    // becomes an empty File, which getFontFiles takes as nothing to search.
    String folder;
    auto where = kPreviewsOnWeb;
    getPreviewsInstallPath (folder, where);
    return File::isAbsolutePath (folder) ? File (folder) : File();
}

FontFiles LettrifyProductData::getFontFiles() const
{
    const auto folder = getPreviewsFolder();

    // The names come from batch lists and layouts too.
    const auto fileIn = [&] (const String& name) { return folder != File() && name.isNotEmpty() ? findBelow (folder, name) : File(); };
    // The values follow the order of the members of FontFiles: face, layer preview, drafts, then
    // outlines, volume and replaced, which are filled below. Reordering that struct would put
    // files in the wrong members without an error.
    FontFiles files { fileIn (PHFFileName), fileIn ("LPreview.tzf"), fileIn ("DPreview.tzf"), {}, {}, {} };

    // Any other volume can name a face for looks of the same ids.
    if (PHFFileName.isNotEmpty() && files.face == File() && folder.isDirectory())
        for (const auto& name : KorvaneDB::GetAdditionalContents (volumeName, volumeVersion.getDoubleValue()))
            if (name.endsWithIgnoreCase (".phf"))
                files.face = fileIn (name);

    // Its watch folder may have been moved since the list was opened.
    if (isDownload())
        if (const InstalledPackage package (qffFileName); package.place != File())
        {
            // For a download both containers are the package itself, in place of any previews
            // found by name above.
            files.layerPreview = files.drafts = package.place;
            files.replaced = isTrueTypeFont() ? String() : package.tellReplaced();
        }

    // The font of the first field comes before the second. A name that is empty or not on disk is
    // left out, so the list may be empty.
    for (const auto& name : { TTFFileName, SecondTTFFileName })
        if (const auto font = fileIn (name); font.existsAsFile())
            files.outlines.push_back (font);

    if (! isDownload())
        files.volume = volumeName;

    return files;
}

File LettrifyProductData::findSources (const String& root) const
{
    // MedRes.tzf is preferred and HighRes.tzf taken only when it is missing. With the parentId
    // "12" the first file tried is "12/MedRes.tzf" below the root. A root that isn't absolute,
    // such as whatIsInstalled, finds nothing.
    if (File::isAbsolutePath (root))
        for (const auto* name : { "MedRes.tzf", "HighRes.tzf" })
            if (const auto pictures = findBelow (File (root),
                                                 (parentId.isNotEmpty() ? parentId + "/" : String()) + name); pictures.existsAsFile())
                return pictures;

    return {};
}

void LettrifyProductData::takeFileNames (const juce::StringArray& names)
{
    // The count of fonts starts anew with each call: from "a.ttf", "b.otf" and "c.phf" the first
    // goes to TTFFileName, the second to SecondTTFFileName and the third to PHFFileName. Fields
    // for which the list has no name keep their old value. A name with none of the known
    // extensions becomes FontName.
    for (int fonts = 0; const auto& name : names)
    {
        if (name.endsWithIgnoreCase (".ttf") || name.endsWithIgnoreCase (".otf"))
            (++fonts == 2 ? SecondTTFFileName : TTFFileName) = name;
        else if (name.endsWithIgnoreCase (".phf"))
            PHFFileName = name;
        else if (! name.endsWithIgnoreCase (".xml"))
            FontName = name;
        else if (! name.containsIgnoreCase ("Poster") && ! name.containsIgnoreCase ("standard"))
            PresetXMLName = name;
    }
}

// Any download can call a folder like his, and a look of its own like a bought one.
bool LettrifyProductData::isOfUser() const
{
    const auto preset = getPreset();
    return parentFolderId == "My" && preset.getParentDirectory().getFileName() == "My" && desktop::isFile (preset);
}

bool LettrifyProductData::takeLettersFrom (const String& origin)
{
    if (origin.isEmpty() || (isDownload() && origin == qffFileName))
        return true;

    const bool isOther = isDownload() && KorvaneDB::IsTzDVolume (origin);
    auto files = isOther ? KorvaneDB::getFilesOfDownload (volumeName, origin) : juce::StringArray();

    // Outside downloads the origin is itself the list of names, joined by slashes. "c.phf/a.ttf"
    // is accepted only if c.phf is found below the previews folder, and then gives the face c.phf
    // and the font a.ttf.
    if (! isDownload() && findBelow (getPreviewsFolder(), origin.upToFirstOccurrenceOf ("/", false, false)).hasFileExtension ("phf"))
        files = juce::StringArray::fromTokens (origin, "/", {});

    if (files.isEmpty())
        return false;

    // Nothing in the record may change before this point, since a false result promises that it is
    // as it was.
    if (isOther)
        qffFileName = origin;

    // Cleared first because takeFileNames only sets what it finds; a second font of the old origin
    // would otherwise stay.
    PHFFileName = TTFFileName = SecondTTFFileName = {};
    takeFileNames (files);
    return true;
}

void LettrifyProductData::takeFont (const TrueTypeFont& font)
{
    isDownloadedContent = font.isDownloaded;
    // The names must be taken before fontFile is built, which uses TTFFileName.
    takeFileNames (font.additionalFiles);

    if (File::isAbsolutePath (font.sourceFolder))
    {
        const File folder (font.sourceFolder);
        fontFile = folder.getChildFile (Utilities::asFileName (TTFFileName));
        catalogFolder = folder.getChildFile (Utilities::asFileName (font.previewFile)).getFullPathName();
    }
}

void LettrifyProductData::findOnThisMachine()
{
    if (const auto font = isTrueTypeFont() ? KorvaneDB::findTrueTypeFont (itemId, volumeName) : std::nullopt)
        takeFont (*font);

    // Depends on volumeName and statusInfo, so callers set these first. The path made here is
    // where getPreset later searches for the item.
    presetPath = getPresetPreviewsInstallPath().getFullPathName() + File::getSeparatorString();
}

//---- Where records come from

void LettrifyProductData::fillFromCatalog (const CategoryInformation& category, const CatalogRow& row)
{
    LineRecordOf::fillFromCatalog (category, row);
    // Set before findOnThisMachine, which picks the preset folder by it.
    statusInfo = standard;
    isFolder = row.flag ("hasChildItems");
    parentFolderId = row.parentFolder();

    if (itemName.equalsIgnoreCase ("Standard fonts"))
        itemName = "Standard Tz Fonts";

    auto names = KorvaneDB::GetAdditionalContents (volumeName, volumeVersion.getDoubleValue());
    // mergeArray skips names that are already there, so a font named by both the volume and the
    // row isn't counted twice and doesn't land in SecondTTFFileName as well.
    names.mergeArray (row.additionalFiles());
    takeFileNames (names);
    findOnThisMachine();
}

void LettrifyProductData::CopyFromTzDProductData (const TzDownloadProductData& download)
{
    auto names = KorvaneDB::getFilesOfDownload (download.volumeName, download.qffFileName);
    names.mergeArray (download.additionalInfo);
    takeFileNames (names);
    statusInfo = standard;
    // This way in doesn't go through findOnThisMachine, so the preset path is set here, from the
    // volume of the download.
    presetPath = presetFolderOf (download.volumeName).getFullPathName() + File::getSeparatorString();
}

//---- Stored forms

static void previewDisc (const String& id, RecordWriter& write)    { write (id); }

static void previewDisc (String& id, RecordReader& read)
{
    if (read.listVersion < 14)
        return;

    // Some lists of that version have it, in others the settings follow.
    const auto place = read.in.getPosition();

    // Text is read from version 14 on. In a list of version 14 that turns out to hold "SETT" or
    // "NSET", the stream goes back to where it was, so that the settings can be read from their
    // start.
    if (const auto text = read.next<String>(); read.listVersion == 14 && (text == "SETT" || text == "NSET"))
        read.in.setPosition (place);
    else
        id = text;
}

template <typename Self, typename Archive>
void LettrifyProductData::fields (Self& record, Archive& archive)
{
    // One list serves writing and reading, so its order is the stored format. Moving or inserting
    // a field here would misread lists already saved.
    archive (record.PHFFileName, record.TTFFileName, record.parentFolderId, record.parentId, record.containerState);
    archive.above (9, [&] { archive (record.SecondTTFFileName); });
    previewDisc (record.previewDiscId, archive);
}

// The body of the template is only in this file, so both forms are instantiated here for callers
// elsewhere.
template void LettrifyProductData::fields (const LettrifyProductData&, RecordWriter&);
template void LettrifyProductData::fields (LettrifyProductData&, RecordReader&);

bool LettrifyProductData::readProductDataFromFile (juce::InputStream& in, ProductTypes type, int version)
{
    if (! LineRecordOf::readProductDataFromFile (in, type, version))
        return false;

    findOnThisMachine();
    return true;
}

static void eachAttribute (auto& r, auto use)
{
    // GetXml and LoadFromXml both run through this table, so an attribute added here is written
    // and read alike.
    use ("VolumeName", r.volumeName);
    use ("VolumeDisplayName", r.volumeDisplayName);
    use ("VolumeVersion", r.volumeVersion);
    use ("ItemID", r.itemId);
    use ("ItemName", r.itemName);
    use ("DiscID", r.discId);
    use ("DiscNumber", r.discNumber);
    use ("MainProductID", r.itemProductType);
    use ("ItemType", r.itemType);
    use ("SourceFileSize", r.sourceFileSize);
    use ("TzProductType", r.containerState);
    use ("QFFfileName", r.qffFileName);
    use ("StatusInfo", r.statusInfo);
    use ("IsTzDVolume", r.isDownloadedContent);
    use ("PHFFileName", r.PHFFileName);
    use ("TTFFileName", r.TTFFileName);
    use ("ParentFolderId", r.parentFolderId);
    use ("ParentDirectory", r.parentId);
    use ("TzDProductType", r.containerState);
    use ("TTFFileName2", r.SecondTTFFileName);
}

std::unique_ptr<juce::XmlElement> LettrifyProductData::GetXml() const
{
    auto element = std::make_unique<juce::XmlElement> ("LettrifyProductData");
    eachAttribute (*this, [&] (const char* name, const auto& value) { element->setAttribute (name, value); });
    return element;
}

bool LettrifyProductData::LoadFromXml (const juce::XmlElement* element)
{
    if (element == nullptr || ! element->hasTagName ("LettrifyProductData"))
        return false;

    eachAttribute (*this, [&] <typename Value> (const char* name, Value& value)
    {
        // Numbers, flags and enums all pass through int, hence the cast. A missing attribute gives
        // an empty string or 0, and 0 as a status means my.
        if constexpr (std::is_same_v<Value, String>)
            value = element->getStringAttribute (name);
        else
            value = (Value) element->getIntAttribute (name);
    });

    // The loop wrote itemId directly; passing it through the setter also derives alphaType from
    // it.
    setItemID (itemId);
    findOnThisMachine();
    return true;
}
