/*
 * Keeps copies of volume documents in the UpdatesXML folder, along with two lists of what the user
 * owns, so that a new catalog can be filled from them. findIn() turns the kept files into
 * SavedDocument objects in import order, and isToBeImported() compares one with the database.
 * Copies are written by keep() and noteInstalled(), both by way of placeOf() and makeWay().
 * Ownership goes in a circle: read() merges the carried list with the user's own, save() lays the
 * database rows over the result and writes both lists again, also when the program saves its
 * settings.
 */
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/BuildVersion.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/files/RealFolders.h>
#include <kit/files/WritableFolder.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/Crowd.h>
#include <platform/DamagedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/PlacesOfUser.h>
#include <platform/desktop/Trash.h>

using juce::File;
using juce::String;

static constexpr auto folderName = "UpdatesXML", listName = "Volumes.list";

static File ownFolder()    { return File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (folderName); }

//---- Documents

// Every start looks at all documents, and nearly all of each is items.
static std::unique_ptr<juce::XmlElement> readHead (const desktop::SharedFile& file)
{
    const auto text = file.readStart (8192);
    char quote = 0;

    // The element ends at the first '>' outside of quotes, as a value may contain one: with
    // id="a>b" the inner one is passed over. Where no volume element begins in these bytes, find()
    // gives npos, the loop doesn't run and the caller gets null.
    for (auto i = text.find ("<volume "); i < text.size(); ++i)
    {
        if (quote == 0 && text[i] == '>')
        {
            // What was cut off is closed again, so that the parser gets a whole document: the
            // volume element ends itself, with a slash added unless it has one, and the end tag of
            // the product follows.
            const auto head = text.substr (0, i) + (text[i - 1] == '/' ? "" : "/") + "></product>";
            // A String is only made of valid UTF-8. Null here, as below, leaves it to the
            // constructor to parse the whole file.
            return juce::CharPointer_UTF8::isValidString (head.c_str(), (int) head.size()) ? xml::parseForeign (String (head)) : nullptr;
        }

        // Outside of quotes either mark opens a value, inside only the same mark closes it: an
        // apostrophe between double quotes changes nothing.
        if (quote == 0 ? text[i] == '"' || text[i] == '\'' : text[i] == quote)
            quote = quote == 0 ? text[i] : 0;
    }

    return nullptr;
}

// Null for a document that is over the size limit or can't be parsed. Both are logged, unless the
// size is 0.
static std::unique_ptr<juce::XmlElement> parse (const File& file, const desktop::SharedFile& opened)
{
    const auto size = opened.getSize();
    auto root = size <= xml::largestForeignDocument ? xml::parseForeign (opened.readText (size)) : nullptr;

    if (root == nullptr && size > 0)
        juce::Logger::writeToLog (file.getFullPathName() + " is refused");

    return root;
}

// Tries the short head first and parses the whole file only if that gave nothing; without an
// allowance there is no limit to that but the one in parse(). On an early return the volume stays
// empty, and by this callers know that the file is no usable document.
SavedDocument::SavedDocument (const File& document, desktop::AllowanceForOthers* allowance) : file (document)
{
    const desktop::SharedFile opened (file);
    auto root = readHead (opened);

    if (root == nullptr && (allowance == nullptr || allowance->covers (opened)))
        root = parse (file, opened);

    const auto* element = root != nullptr && xml::hasTag (*root, "product") ? xml::child (*root, "volume") : nullptr;

    // Under another name it would be imported at every start.
    if (element == nullptr || xml::attribute (*element, "preview_discid").trim() != getDiscId())
        return;

    // As the catalog takes them
    const auto read = [] (const juce::XmlElement& from, const char* name)
    {
        return CatalogLimits::asName (xml::attribute (from, name));
    };

    const auto id = read (*root, "id");
    const auto line = lineOfDocument (id);
    // An id that belongs to no known line stands as the product's name itself.
    product = line != kNoProductType ? ProductNames::getProductNameOnProductType (line) : id;
    version = read (*root, "version");
    volume = read (*element, "id");
    baseVersion = read (*element, "baseK3Version");
    groupId = xml::intAttribute (*element, "GroupId", -1);
}

// A disc that lies in several folders is taken from the first, so the order of the folders counts.
// Only a usable document claims its name: when the first folder has a damaged one, that of the
// next folder still gets in.
std::vector<SavedDocument> SavedDocument::findIn (const std::vector<File>& catalogFolders)
{
    constexpr size_t mostOfOthers = 5000;
    std::vector<SavedDocument> documents;
    std::set<String> discs;
    desktop::AllowanceForOthers allowance;    // who shares the catalog can lay one of any size there, under thousands of names

    for (const auto& folder : catalogFolders)
    {
        if (! desktop::answers (folder))
            continue;

        const auto found = folder.getChildFile (folderName).findChildFiles (File::findFiles, false, "*.xml");
        std::vector<File> files (found.begin(), found.end());
        desktop::leaveOutCrowd (files, mostOfOthers);
        // Documents of equal rank keep this order in the stable sort below, whatever order the
        // folder listed them in.
        std::sort (files.begin(), files.end());

        for (const auto& file : files)
            if (! discs.contains (file.getFileName()))
                if (SavedDocument document (file, &allowance); document.volume.isNotEmpty())
                {
                    discs.insert (file.getFileName());
                    documents.push_back (std::move (document));
                }
    }

    // Pairs compare their first part first, and false comes before true: an animation of version
    // 1.5 is followed by one of 2.0, and then by sounds of version 1.0.
    const auto rank = [sounds = ProductNames::getProductNameOnProductType (LineRoles::soundEffects)] (const SavedDocument& document)
    {
        return std::pair (document.product == sounds, document.version.getDoubleValue());
    };

    std::stable_sort (documents.begin(), documents.end(), [&] (auto& a, auto& b) { return rank (a) < rank (b); });
    return documents;
}

// A colleague's catalog may take none, or no filters.
File SavedDocument::placeOf (const String& previewDiscId)
{
    const auto name = previewDiscId + ".xml";
    const auto inCatalog = ownFolder().getChildFile (name);
    const bool isInCatalog = inCatalog.exists() && desktop::foldersFromElsewhere::mayChangeIn (inCatalog.getParentDirectory());
    // The sibling of UpdatesXML/Filter is a file in UpdatesXML itself, so both cases give the same
    // layout: ABC.xml beside the folder Filter.
    return isInCatalog ? inCatalog : writableFolder (folderName + String ("/Filter")).getSiblingFile (name);
}

// For UpdatesXML/ABC.xml this is UpdatesXML/Filter/ABC_Filter.xml.
File SavedDocument::filtersOf (const File& kept)
{
    return kept.getSiblingFile ("Filter").getChildFile (kept.getFileNameWithoutExtension() + "_Filter.xml");
}

// The document of the pressing that was installed last, when it differs from the kept one:
// UpdatesXML/Filter/ABC_Installed.xml.
static File installedOf (const File& kept)
{
    return kept.getSiblingFile ("Filter").getChildFile (kept.getFileNameWithoutExtension() + "_Installed.xml");
}

bool SavedDocument::makeWay (const File& kept)
{
    const auto folder = kept.getParentDirectory();
    const bool isBesideDocuments = folder.getFileName() == "Filter" && ! folder.isSymbolicLink()
                                && ! folder.getParentDirectory().isSymbolicLink();
    // The order goes from cheap to costly: the file is only parsed when its place doesn't vouch
    // for it, and only moved when it isn't a saved document either.
    return ! kept.existsAsFile() || isBesideDocuments || SavedDocument (kept).volume.isNotEmpty() || desktop::moveOutOfWay (kept) != File();
}

static bool keepCopy (const File& document, const File& kept)
{
    return SavedDocument::makeWay (kept) && desktop::copyFile (document, kept, {});
}

bool SavedDocument::keep (const String& previewDiscId, const File& document, const File& filterDocument)
{
    if (Utilities::isOnMissingDrive (ownFolder().getParentDirectory()))
        return false;

    try
    {
        // The other two paths derive from the first, so all three lie in the same UpdatesXML. A
        // copy for the installed pressing is renewed only if there is one already; left as it was,
        // findInstalled() would go on answering the former document.
        const auto kept = placeOf (previewDiscId), filters = filtersOf (kept), ofFormer = installedOf (kept);

        // Of a volume that had this disc's name before. The next refill would give them to this one.
        if (! filterDocument.existsAsFile() && filters.existsAsFile() && desktop::moveOutOfWay (filters) == File())
            return false;

        // First the filters: a document that is there counts as complete.
        return (! filterDocument.existsAsFile() || keepCopy (filterDocument, filters))
            && (! ofFormer.existsAsFile() || keepCopy (document, ofFormer)) && keepCopy (document, kept);
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return false;
    }
}

File SavedDocument::findInstalled (const String& previewDiscId)
{
    // The file answered needn't exist: if neither is there, it is the place where the document
    // would be kept.
    const auto kept = placeOf (previewDiscId), installed = installedOf (kept);
    return installed.existsAsFile() ? installed : kept;
}

void SavedDocument::noteInstalled (const String& previewDiscId, const File& document)
{
    // A volume without a kept document gets no note, nor does one whose known document is the
    // same. The kept document itself stays as it is.
    if (const auto known = findInstalled (previewDiscId); known.existsAsFile() && ! known.hasIdenticalContentTo (document))
        keepCopy (document, installedOf (placeOf (previewDiscId)));
}

bool SavedDocument::isUsable() const    { return baseVersion.isEmpty() || Utilities::IsVersionCompatible (baseVersion); }

// Templates needn't be a volume. Then a stranger's that is called like them would take them to its own folder.
bool SavedDocument::isToBeImported() const
{
    // The disc must be missing, the product must be of a known line, and no downloaded content may
    // have the disc's name with the ending .tzproject.
    return isUsable() && KorvaneDB::getVolumeAndVerForPreviewDiscID (getDiscId()).name.isEmpty() && KorvaneDB::isKnownLine (product)
        && ! KorvaneDB::IsDownloadedContentExistsInDB (getDiscId() + ".tzproject");
}

//---- Ownership

// Beside the catalog's database, which only the user can write. The one in the catalog folder goes along when that is carried to another
// machine; others may have written it, so it names no place outside of that folder.
static File ownershipFile()         { return Databasefunc::getCatalogFile().getSiblingFile (listName); }
static File carriedOwnership()      { return ownFolder().getChildFile (listName); }

// An empty or relative folder names no place and passes. An absolute one must be written as a path
// below the catalog, or below the place its links lead to, and also lie within it: with the
// catalog /home/a/K, /home/a/K/ABC can pass and /media/ABC can't.
static bool canBeCarried (const String& folder)
{
    const File catalog (Utilities::getDefaultKorvane3CatalogPath());
    const auto isWritten = [&] (const File& around) { return File (folder).isAChildOf (around); };    // "/proc/self/cwd" leads anywhere
    return ! File::isAbsolutePath (folder)
        || ((isWritten (catalog) || isWritten (desktop::behindLinks (catalog))) && Utilities::liesWithin (File (folder), catalog));
}

bool SavedOwnership::isCredible() const
{
    constexpr int deepest = 100;    // each folder above is asked for
    // The slashes are counted first, so that an overlong path is refused before canBeCarried()
    // goes to the drive. Entries of the user's own list pass unasked.
    return ! isCarried || (catalogFolder.retainCharacters ("/").length() <= deepest && canBeCarried (catalogFolder));
}

// Adds the entries of one list to the map, where a later entry replaces an earlier one of the same
// disc. The bounds on size and number hold for the carried list alone.
static void read (const File& file, std::map<String, SavedOwnership>& volumes)
{
    // To write a list takes the longer the more there are, for each of them.
    constexpr size_t mostCarried = 10000;
    // 4 times 1,048,576, or 4,194,304 bytes.
    constexpr juce::int64 largestCarried = 4 << 20;
    const bool isCarried = file != ownershipFile();
    const desktop::SharedFile opened (file);
    const auto list = ! isCarried || opened.getSize() <= largestCarried ? parse (file, opened) : nullptr;

    // A list of the user's own that can't be parsed is set aside before save() writes a new one. A
    // carried one is merely passed over.
    if (list == nullptr)
        return ! isCarried && opened.getSize() > 0 ? desktop::setAside (file) : void();

    if (! isCarried)
        desktop::PlacesOfUser::follow (*list);

    for (const auto* volume : list->getChildWithTagNameIterator ("volume"))
    {
        // The carried list is read first, into an empty map, so the size counts only its own
        // entries.
        if (isCarried && volumes.size() >= mostCarried)
            break;

        const auto folder = volume->getStringAttribute ("folder");
        volumes[volume->getStringAttribute ("disc")] = { (VolumeState) volume->getIntAttribute ("state"),
                                                         (PlayOption) volume->getIntAttribute ("option"),
                                                         File::isAbsolutePath (folder) ? folder : String(),
                                                         volume->getIntAttribute ("previewsType"), isCarried };
    }
}

std::map<String, SavedOwnership> SavedOwnership::read()
{
    // The user's own list comes second, so that its entries replace carried ones of the same disc
    // and clear their isCarried.
    std::map<String, SavedOwnership> volumes;
    ::read (carriedOwnership(), volumes);
    ::read (ownershipFile(), volumes);
    return volumes;
}

// Whoever shares the catalog can read the carried one. Where else the user has volumes is his own affair; what it says already stays.
static std::string asText (const std::map<String, SavedOwnership>& volumes, bool isCarriedList)
{
    juce::XmlElement list ("volumes");

    if (! isCarriedList)
        desktop::PlacesOfUser::noteHomeIn (list);

    for (const auto& [disc, owned] : volumes)
    {
        // The user's own list leaves out what is only carried. The carried one leaves out what the
        // user has outside of the catalog, but keeps each entry that came from it: a volume in
        // /media/ABC goes into the first only, one below the catalog folder into both.
        if (isCarriedList ? ! owned.isCarried && ! canBeCarried (owned.catalogFolder) : owned.isCarried)
            continue;

        auto* volume = list.createNewChildElement ("volume");
        volume->setAttribute ("disc", disc);
        volume->setAttribute ("state", owned.state);
        volume->setAttribute ("option", owned.option);
        volume->setAttribute ("folder", owned.catalogFolder);
        volume->setAttribute ("previewsType", owned.previewsType);
    }

    return list.toString().toStdString();
}

void SavedOwnership::save()
{
    if (! desktop::answers (ownFolder()) || ! ownFolder().isDirectory())    // no documents, nothing to restore
        return;

    // Starting from what was known keeps the volumes that the database lacks. Rows from it have
    // isCarried false, and so a carried volume moves into the user's own list once the catalog has
    // it.
    auto volumes = read();

    // IN gives 0 or 1, so rows with productInfo 1 or 3 come last. If a disc has one row with 0 and
    // one with 1, the second replaces the first in the map.
    for (const auto row : KorvaneDB::select (SqlStatement ("SELECT previewDiscId, productInfo, option, catalogFolder, "
                                                           "installedPreviewsType FROM All_Products_Table WHERE previewDiscId <> '' "
                                                           "ORDER BY productInfo IN (1, 3), rowid")))
        volumes[row.text (0)] = { (VolumeState) row.integer (1), (PlayOption) row.integer (2), row.text (3), row.integer (4) };

    // A list is only written when its text differs from the file. The user's own comes first, and
    // an error there leaves the carried one as it was.
    try
    {
        // What the catalog hasn't taken over yet stays a matter of the carried list: nobody here has installed it.
        for (const auto& [file, isCarriedList] : { std::pair (ownershipFile(), false), { carriedOwnership(), true } })
            if (const auto text = asText (volumes, isCarriedList); text != file.loadFileAsString().toStdString()
                 && ! (isCarriedList && Utilities::isOnMissingDrive (ownFolder().getParentDirectory())))    // but a backup in its place
                desktop::replaceFile (file, text);
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
    }
}

// Installs save it at once; this is for all other changes.
static const ProgramStep saving { ProgramStep::saveSettings, []
{
    if (Databasefunc::getCatalogFile().existsAsFile())
        SavedOwnership::save();
} };
