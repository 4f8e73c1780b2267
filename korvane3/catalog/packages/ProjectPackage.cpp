/*
 * Turns the description of a project package into projects with their sources, and these into a
 * list of files to copy. TzProject::Load() looks for the needed sources on this machine, takes out
 * what is the user's own, and then copies the sources into their projects, so that order matters.
 * ProjectInfo::PopulateFileInfo() names for a file the path where it lies here, or the disc that
 * has it. Its targets are relative until CopyInfo::moveInto() puts them below a folder.
 */
#include <korvane3/catalog/packages/ProjectPackage.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/Listings.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/KvVideoProductData.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <markupscan/ForeignXml.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Documents.h>
#include <platform/media/MediaNames.h>
#include <toolkit/ForeignName.h>

using juce::File;
using juce::String;

static constexpr const char* descriptionName = "TzProject.xml";

// Paths can have the slashes of either platform: "Clips\A/b.mov" gives "b.mov". Without a slash
// the index is -1, and the whole text stays.
static String getLastName (const String& path)    { return path.substring (path.lastIndexOfAnyOf ("/\\") + 1); }
// juce::File expects an absolute path, so that is asked first.
static bool exists (const String& path)           { return File::isAbsolutePath (path) && File (path).existsAsFile(); }

bool CopyInfo::moveInto (const File& folder)
{
    // Empty parts go, so "/Clips//a.mov" becomes "Clips/a.mov" and stays relative to the folder.
    auto names = juce::StringArray::fromTokens (copyTo, "/\\", {});
    names.removeEmptyStrings();
    const auto target = ForeignName (names.joinIntoString ("/"), ForeignName::path).in (folder);
    // When the name can't be used, this empties copyTo, so after false the entry has no target any
    // more.
    copyTo = target.getFullPathName();
    return target != File();
}

//---- Sources

static bool isPicture (const File& file)    { return file.hasFileExtension ("jpg;jpeg;png;psd;tif;tiff;tga;bmp;gif"); }

// Its name comes from the documents of volumes, and it is given away with the project.
static bool isPreview (const File& file)
{
    // Goes by the ending alone; the file isn't opened.
    return isPicture (file) || file.hasFileExtension ("lhm") || file.hasFileExtension (media::movieEndings)
        || file.hasFileExtension (media::soundEndings) || desktop::isOfOwnKind (file);
}

// Its own, its matte, or a part. All other endings can be those of the user's: "IMG" would have the photos of all cameras. And a film that is
// called "IMG_0001" would have one of them.
static bool isClipOf (const KvProductData& item, const String& name)
{
    // For the id "AB12" the name "ab12_matte.mov" leaves "_matte" and passes, while "AB123.mov"
    // leaves "3" and doesn't. An empty id has to be refused, as each name starts with it:
    // "_Loop.mov" would pass for any item.
    const auto id = item.getItemID(), stem = name.upToLastOccurrenceOf (".", false, false);
    const juce::StringArray usual { "", "_Matte", "_In", "_Loop", "_Out" };
    const auto file = File::createFileWithoutCheckingPath (name);
    const auto* clip = dynamic_cast<const KvVideoProductData*> (&item);
    // For a film "AB12.jpg" is refused, but "AB12_Matte.png" still passes, since its stem is more
    // than the id.
    const bool isFilm = clip != nullptr && clip->getSourceFile().name.endsWithIgnoreCase (".mov");

    return id.isNotEmpty() && stem.startsWithIgnoreCase (id) && usual.contains (stem.substring (id.length()), true) && isPreview (file)
        && ! (isFilm && isPicture (file) && stem.equalsIgnoreCase (id));
}

// Takes over the attributes, then looks for the files. The volume has to be put right in between,
// because the look-ups in the catalog ask by volumeId. Without an owner the source counts as
// another item's, unless it is a shared file.
void SourceInfo::Load (const juce::XmlElement& told, const KvBatchItemDS* owner)
{
    const auto text = [&] (const char* attribute) { return told.getStringAttribute (attribute); };

    id = text ("ID");
    type = told.getIntAttribute ("Type", catalogItem);
    category = told.getStringAttribute ("Category", "SD");
    name = text ("Name");
    productType = ProductNames::getProductTypeOnProductName (text ("ProductID"));
    volumeId = text ("VolumeID");
    volumeName = text ("VolumeName");
    volumeVersion = text ("VolumeVersion");
    previewDiscId = text ("PreviewDiscID");
    previewDiscNo = text ("PreviewDiscNo");
    previewFilePath = text ("PreviewFilePath");
    previewFileNameToAppend = text ("PreviewFileNameToAppend");
    sourceDiscId = text ("SourceDiscID");
    sourceDiscNo = text ("SourceDiscNo");
    sourcePathOnDisc = text ("SourceFilePath");
    // This name, not the whole path, is what isClipOf() compares and what the file is called at
    // its target.
    sourceName = getLastName (sourcePathOnDisc);
    extractLocation = text ("ExtractLocation");
    qffCategory = (QFFContentType) told.getIntAttribute ("QFFCategory", (int) QFFContentType::unknowncontent);
    fileName = text ("FileName");
    // ProjectInfo::CalculateSize() casts this to a whole number without a sign, which a negative
    // or huge value doesn't survive. "-5" becomes 0, and 5000 sources of 1e15 make 5e18, which 64
    // bits still hold.
    sourceFileSize = std::clamp (told.getDoubleAttribute ("SourceFileSize"), 0.0, 1e15);
    previewFileSize = std::max<juce::int64> (0, text ("PreviewFileSize").getLargeIntValue());
    collectProxy = told.getBoolAttribute ("collectProxy", true);
    appType = told.getIntAttribute ("AppType");

    if (sourceDiscId.startsWithIgnoreCase ("ABK_V03"))    // the first pressing named another volume
        volumeId = volumeName = "Animbench 3";

    // Where the document repeats the product's id as the volume's, the disc tells which volume it
    // is.
    if (ProductLine::of (productType).store.hasProjects && text ("ProductID").equalsIgnoreCase (volumeId))
        volumeId = volumeName = NewKorvaneDB::GetVolNameFromDiscId (sourceDiscId);

    // Replaces the preview's size that the document tells by that of the file on this machine, or
    // by 0.
    if (type == catalogItem)
        UpdateProxyFileInfo (owner);

    // Shared files come from the program's own folder and not from a volume. One that is missing
    // has the size 0, and PopulateFileInfo() passes it over.
    if (type == sharedFile)
    {
        source = findBelow (File (Utilities::getProductSpecificFolder()).getChildFile ("TzProject"), fileName);
        sourceFileSize = (double) source.getSize();
    }
    else
    {
        findSource (owner);
        const auto* item = owner != nullptr ? owner->productData.get() : nullptr;
        // It is the owner's own only when the name fits his item and, in product lines without
        // projects, the volume does, too. PopulateFileInfo() hands the answer on with the files
        // that it finds here.
        isOfOther = item == nullptr || ! isClipOf (*item, sourceName)
                 || (! ProductLine::of (productType).store.hasProjects && item->volumeName != volumeId);
    }
}

// Sets the source only when the file is really there. Otherwise it stays as it was, and
// PopulateFileInfo() names the disc instead.
void SourceInfo::findSource (const KvBatchItemDS* owner)
{
    File found;

    // These product lines are looked for where the owner's previews are installed, so without an
    // owner nothing is found.
    if (ProductLine::of (productType).store.hasProjects)
    {
        String folder;
        auto option = kPreviewsOnWeb;

        if (owner != nullptr && owner->productData != nullptr)
            owner->productData->getPreviewsInstallPath (folder, option);

        // The folder is still empty when there was no owner to ask, and nothing can be looked for
        // below it.
        if (File::isAbsolutePath (folder))
            found = findBelow (folder, sourcePathOnDisc);
    }
    else if (const auto root = MyProductsDB::GetSourcePathForProject (ProductNames::getProductNameOnProductType (productType), volumeId,
                                                                      volumeVersion, id); root.isNotEmpty())
    {
        // A path without a slash at its end is the clip itself. Else a film lies in a folder of
        // its disc: "Clips/AB12.mov" of the disc "D1" is looked for as "Source/D1/Clips/AB12.mov".
        // The ending counts from the first dot, so "AB12.v2.mov" isn't taken for such a film and
        // is looked for directly below the root.
        if (! root.endsWithChar ('/'))    // the file itself
            found = File (root);
        else if (getLastName (sourcePathOnDisc).fromFirstOccurrenceOf (".", true, false).equalsIgnoreCase (".mov"))
            found = findBelow (File (root), "Source/" + sourceDiscId + "/" + sourcePathOnDisc);
        else
            found = findBelow (File (root), sourcePathOnDisc);
    }

    if (found.existsAsFile())
        source = found;
}

// A package can name any volume, and any file in its folder. What the user keeps there himself isn't given away with a stranger's project: its
// disc is asked for instead. Another volume's clip is left out, too, once he has put his own in its place. An earlier version noted nothing in
// some places: there clips are known by their items.
static void leaveOutFilesOfUser (std::map<String, SourceInfo>& sources)
{
    std::map<String, MadeForVolume> volumes;    // to read the notes of one takes a while
    const auto notesOf = [&] (const SourceInfo& source) -> const MadeForVolume&
    {
        // The notes are kept by disc, so sources of one volume share them. The reference stays
        // good while others are added, as a std::map doesn't move its elements.
        const auto disc = KorvaneDB::getProdDetailOnVolume (source.volumeId, source.volumeVersion).previewDiscId;
        return volumes.try_emplace (disc, disc).first->second;
    };
    const auto isReplaced = [&] (const File& file, const SourceInfo& source)
    {
        // The notes know this place, but what lies there now is neither the file that they tell of
        // nor one that may suit.
        const auto& made = notesOf (source);
        return made.isNoted (file) && ! made.contains (file) && ! made.maySuit (file);
    };

    // Changes the sources in place, before TzProject::Load() copies them into the projects. Later
    // the copies would keep their paths.
    for (auto& [id, s] : sources)
    {
        // Its preview goes along, too.
        if (s.proxyFile != File() && (isAddedByUser (s.proxyFile) || isReplaced (s.proxyFile, s)))
        {
            // Both go together, or the project's size would count a preview that isn't taken from
            // here. PopulateFileInfo() then falls back to the preview's path on its disc.
            s.proxyFile = File();
            s.previewFileSize = 0;
        }

        // There is nothing to take back, or the file is one of the program's own, which belongs to
        // no volume.
        if (s.source == File() || s.type == SourceInfo::sharedFile)
            continue;

        const auto volume = KorvaneDB::getProdDetailOnVolume (s.volumeId, s.volumeVersion);
        const auto isAsInstalled = [&, &itemId = id, &one = s]
        {
            // The document can name one product line and a volume of another; then the clip
            // doesn't count as installed.
            if (ProductLine::named (volume.category).type != one.productType)
                return false;

            const auto& made = notesOf (one);

            // Where there are notes, they alone decide. The item is asked only when the volume has
            // none.
            if (! made.isEmpty())
                return made.contains (one.source) || made.maySuit (one.source);

            const auto item = KorvaneDB::getBatchItems (one.productType, one.volumeId, one.volumeVersion, itemId);
            // Without notes the name has to be exactly the item's, with the ending of a film:
            // "AB12.mov" passes for "AB12", "AB12_Matte.mov" doesn't.
            return item->productData != nullptr && one.source.getFileNameWithoutExtension().equalsIgnoreCase (itemId)
                && one.source.hasFileExtension (media::movieEndings);
        };

        // The size isn't touched, as the clip is still to be copied, from its disc. Product lines
        // with projects skip the second question, but not the first.
        if (isAddedByUser (s.source) || (! ProductLine::of (s.productType).store.hasProjects && ! isAsInstalled()))
            s.source = File();
    }
}

void SourceInfo::UpdateProxyFileInfo (const KvBatchItemDS* owner)
{
    // Starts with no preview, so whichever return is taken below, none is left from before.
    proxyFile = File();
    previewFileSize = 0;

    // Without these three the catalog can't be asked for an item.
    if (volumeId.trim().isEmpty() || id.trim().isEmpty() || productType == kNoProductType)
        return;

    // A package may need other items than the one that it belongs to.
    const bool isOwner = owner != nullptr && owner->productData != nullptr && owner->productData->productType == productType
                      && owner->productData->getItemID().equalsIgnoreCase (id);
    KvBatchItems items;
    auto* item = items.add ((isOwner ? owner->createCopy()
                                     : KorvaneDB::getBatchItems (productType, volumeId, volumeVersion, id)).release());

    if (item == nullptr || item->productData == nullptr)
        return;

    // Has to come before catalogFolder is read below, as it brings the items' preview paths up to
    // date for this volume.
    if (auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (productType))
        facade->UpdatePreviewInstallPathOnVolume (volumeId, volumeVersion, items);

    // In spite of its name this is taken as the path of the preview file itself. It has to exist
    // and have the ending of a preview, or the source stays without one.
    if (const auto& preview = item->productData->catalogFolder; exists (preview) && isPreview (File (preview)))
    {
        proxyFile = File (preview);
        previewFileSize = proxyFile.getSize();
    }
}

//---- Projects

ProjectInfo::ProjectInfo (std::vector<SourceInfo> s) : sources (std::move (s))    { CalculateSize(); }

void ProjectInfo::Load (const juce::XmlElement& project, const std::map<String, SourceInfo>& sourcesOfPackage)
{
    // Makes a second call replace the sources and not add to them.
    sources.clear();
    id = project.getStringAttribute ("ID");
    name = project.getStringAttribute ("Name");
    // A name of nothing but spaces counts as none, and the id stands in for it.
    name = CatalogLimits::asName (name.trim().isEmpty() ? id : name);    // windows lay out all letters
    extractLocation = project.getStringAttribute ("ExtractLocation");
    fileName = project.getStringAttribute ("FileName");
    groupId = project.getIntAttribute ("GroupID");
    compType = project.getIntAttribute ("CompType", sd);
    info = project.getStringAttribute ("Info").substring (0, CatalogLimits::lettersOfText);
    appType = project.getIntAttribute ("AppType", 63);

    // A list can name a source twice, which would double its size and its copies, so the second
    // one is passed over. So is an id that the package has no source for, or one that fell to the
    // limit in TzProject::Load().
    std::set<String> named;

    if (const auto* list = project.getChildByName ("SourceList"))
        for (const auto* entry : list->getChildIterator())
            if (const auto source = sourcesOfPackage.find (entry->getStringAttribute ("ID"));
                source != sourcesOfPackage.end() && named.insert (source->first).second)
                sources.push_back (source->second);

    CalculateSize();
}

// The sums don't follow the sources by themselves: whoever changes a size has to call this again,
// as TzProject::LoadProject() does.
juce::uint64 ProjectInfo::CalculateSize()
{
    sourceSize = previewSize = 0;

    for (const auto& source : sources)
    {
        sourceSize += (juce::uint64) source.sourceFileSize;
        previewSize += (juce::uint64) source.previewFileSize;
    }

    return sourceSize + previewSize;
}

// Gives one entry for each file to copy. The project's own file, shared files and installed
// previews go straight into the list; the others are gathered by disc and added at the end, so
// that those of one disc stand together.
std::vector<CopyInfo> ProjectInfo::PopulateFileInfo (bool proxiesOnly) const
{
    std::vector<CopyInfo> files;
    std::map<String, std::vector<CopyInfo>> ofDiscs;
    // Disc "D1" with the number "2" has the key "D1___2". Clips that are on this machine name no
    // disc and meet under "___".
    const auto ofDisc = [&] (CopyInfo file)    { ofDiscs[file.discId + "___" + file.discNo].push_back (std::move (file)); };

    if (fileName.isNotEmpty())
        files.push_back ({ .id = id, .copyFrom = packagePath, .copyTo = fileName, .location = extractLocation, .fileName = fileName,
                           .contentType = QFFContentType::xml, .appType = appType, .isProject = true });

    for (const auto& s : sources)
    {
        // With an empty location this is just "/", so the target is "/a.mov", from which
        // moveInto() drops the empty part.
        const auto folder = s.extractLocation + "/";
        const auto product = ProductNames::getProductNameOnProductType (s.productType);

        // These come out of the package itself, so copyFrom is the package and fileName the entry
        // in it. They are gathered by the disc's number alone. One without a file name goes on
        // below like an item of the catalog.
        if (s.type == SourceInfo::packageEntry && s.fileName.isNotEmpty())
        {
            ofDiscs[s.sourceDiscNo].push_back ({ .id = s.id, .copyFrom = packagePath, .copyTo = folder + s.fileName,
                                                 .discId = s.sourceDiscId,
                                                 .discNo = s.sourceDiscNo, .location = s.extractLocation, .productName = product,
                                                 .volumeName = s.volumeName,
                                                 .fileName = s.fileName, .contentType = s.qffCategory, .size = s.sourceFileSize,
                                                 .appType = s.appType });
            continue;
        }

        if (s.type == SourceInfo::sharedFile)
        {
            if (s.source.existsAsFile())
                files.push_back ({ .id = s.id, .copyFrom = s.source.getFullPathName(), .copyTo = folder + s.source.getFileName() });

            continue;
        }

        if (s.collectProxy)
        {
            const bool isInstalled = s.proxyFile.existsAsFile();
            const auto preview = isInstalled ? s.proxyFile.getFileName() : getLastName (s.previewFilePath);
            const int dot = preview.lastIndexOfChar ('.');
            // The addition goes before the ending: "AB12.jpg" with "_small" becomes
            // "AB12_small.jpg". A name without a dot just gets it at its end.
            const auto target = folder + (dot < 0 ? preview : preview.substring (0, dot)) + s.previewFileNameToAppend
                              + (dot < 0 ? String() : preview.substring (dot));

            // An entry with copyFrom can be copied at once; one without it tells the disc and, in
            // location, the path there.
            if (isInstalled)
                files.push_back ({ .id = s.id, .copyFrom = s.proxyFile.getFullPathName(), .copyTo = target,
                                    .isOfOther = s.isOfOther });
            else if (preview.isNotEmpty())    // else no disc has it
                ofDisc ({ .id = s.id, .copyTo = target, .discId = s.previewDiscId, .discNo = s.previewDiscNo, .location = s.previewFilePath,
                          .productName = product, .volumeName = s.volumeName });
        }

        // Holds back just the clips of the catalog. The project's file, entries of the package and
        // shared files are in the list by now, even when only previews are wanted.
        if (proxiesOnly)
            continue;

        // A clip whose path leaveOutFilesOfUser() has emptied takes the second way, as if it had
        // not been installed.
        if (s.source.existsAsFile())
            ofDisc ({ .id = s.id, .copyFrom = s.source.getFullPathName(), .copyTo = folder + s.source.getFileName(),
                      .isOfOther = s.isOfOther });
        else
            ofDisc ({ .id = s.id, .copyTo = folder + s.sourceName, .discId = s.sourceDiscId, .discNo = s.sourceDiscNo,
                      .location = s.sourcePathOnDisc, .productName = product, .volumeName = s.volumeName });
    }

    // The map is sorted by its keys, so the order of the discs is the same each time.
    for (auto& [disc, ofOne] : ofDiscs)
        std::move (ofOne.begin(), ofOne.end(), std::back_inserter (files));

    return files;
}

//---- Package

bool TzProject::LoadProject (const File& package)
{
    Unload();
    // Needed before Load(), since AddProject() writes this path into the projects, and
    // PopulateFileInfo() copies from it.
    packageFile = package;
    QFFileReader reader;

    if (! package.existsAsFile() || ! reader.LoadFile (package.getFullPathName()))
        return false;

    const auto description = xml::parseForeign (PackageFiles::readDocument (reader, descriptionName));

    if (description == nullptr || ! Load (*description))
        return false;

    // One that is named again and again is written as often, so the room that this takes isn't left to what the description says.
    for (auto& project : projects)
    {
        // Takes the length of the entry in the package instead of what the description tells. An
        // entry that isn't found keeps the described size.
        for (auto& source : project.sources)
            if (const auto entry = reader.Describe (source.fileName, source.qffCategory); entry && source.type == SourceInfo::packageEntry)
                source.sourceFileSize = (double) (entry->end - entry->begin);

        // Load() has summed up the described sizes, so the sums have to be made again.
        project.CalculateSize();
    }

    return true;
}

bool TzProject::LoadProject (const File& description, const String& projectId)
{
    Unload();
    // Here it is the folder of the description, so the projects get a folder as their packagePath
    // and not a package.
    packageFile = description.getParentDirectory();
    const auto document = description.existsAsFile() ? xml::parseForeign (description) : nullptr;
    // With a project's id Load() hands no owner to the sources. Clips therefore count as those of
    // other items, and the sizes stay as described.
    return document != nullptr && Load (*document, projectId);
}

// Collects the ids beforehand, so that Load() spends no look-up on a source that none of the
// wanted projects uses.
static std::set<String> findNeeded (const juce::XmlElement& projects, const std::function<bool (const juce::XmlElement&)>& isWanted)
{
    std::set<String> sources;

    // A project that isn't wanted gives null here, just like one without a list, and both are
    // passed over.
    for (const auto* project : projects.getChildIterator())
        if (const auto* list = isWanted (*project) ? project->getChildByName ("SourceList") : nullptr)
            for (const auto* entry : list->getChildIterator())
                sources.insert (entry->getStringAttribute ("ID"));

    return sources;
}

// Without an id all projects are taken, with one just those that have it. True says that the
// description was gone through, even when it held no project.
bool TzProject::Load (const juce::XmlElement& description, const std::optional<String>& projectId)
{
    id = description.getStringAttribute ("ID");
    name = CatalogLimits::asName (description.getStringAttribute ("Name"));

    if (const auto* software = description.getChildByName ("Software"))
    {
        softwareName = software->getStringAttribute ("Name");
        softwareVersion = software->getStringAttribute ("Version");
        // Has to be read before the projects, because AddProject() gives each of them this type.
        softwareType = (ProjectInfo::ProjectType) software->getIntAttribute ("ID");
    }

    const auto isWanted = [&] (const juce::XmlElement& project) { return ! projectId || project.getStringAttribute ("ID") == *projectId; };
    const auto* listed = description.getChildByName ("Projects");
    std::map<String, SourceInfo> sources;
    const auto needed = listed != nullptr ? findNeeded (*listed, isWanted) : std::set<String>();
    int left = 5000;    // each is looked for in the catalog and on its drive, while the window waits

    if (const auto* list = description.getChildByName ("Sources"))
        for (const auto* element : list->getChildIterator())
        {
            // Comes before the count, so sources that aren't needed don't use up the limit.
            if (! needed.contains (element->getStringAttribute ("ID")))
                continue;

            // The 5001st that is needed ends the loop. Projects that name it, or later ones, do
            // without them.
            if (--left < 0)
                break;

            SourceInfo source;
            source.Load (*element, projectId ? nullptr : batchItem);
            // When two sources have the same id, the later one replaces the earlier.
            sources[source.id] = std::move (source);
        }

    // This is the last moment for it: below, the projects get copies of their own.
    leaveOutFilesOfUser (sources);

    if (listed != nullptr)
        for (const auto* element : listed->getChildIterator())
            if (isWanted (*element))
            {
                ProjectInfo project;
                project.Load (*element, sources);
                AddProject (std::move (project));
            }

    return true;
}

void TzProject::AddProject (ProjectInfo project)
{
    // Set here and not in ProjectInfo::Load(), which knows nothing of the package.
    project.packagePath = packageFile.getFullPathName();
    project.projectType = softwareType;
    projects.push_back (std::move (project));
}
