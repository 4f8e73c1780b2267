/*
 * Installs a package of templates into a folder and enters it in the catalog. InstallAEFile() runs
 * the steps: it makes sure of the folder, installs the members, fetches movie headers and files of
 * other discs, and writes the catalog last. The members add to one shared description, project,
 * and to the registrations, from which the catalog is written. What is written on disk is noted in
 * brought, by which later steps tell the package's files from the user's and from those of other
 * templates. A step that fails returns false, and often leaves the reason in the thread's message.
 */
#include <korvane3/addons/ProjectInstall.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/ProductDescription.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/MoviePatch.h>
#include <korvane3/catalog/packages/ProjectPackage.h>
#include <korvane3/catalog/packages/TemplateVolume.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/files/FileTime.h>
#include <kit/files/FirstLines.h>
#include <kit/files/RealFolders.h>
#include <kit/files/WritableFolder.h>
#include <kit/system/DesktopRequests.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/KeptDocument.h>
#include <markupscan/XmlNames.h>
#include <platform/FullDriveWatch.h>
#include <platform/NotedWrites.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/Signature.h>
#include <platform/desktop/UsersLinks.h>
#include <qffcodec/EntryStream.h>

using juce::File;
using juce::String;
using juce::XmlElement;

static constexpr const char* descriptionName = "TzProject.xml";
static constexpr const char* partOfProgress = "TotalRelativePercentage";

// Sources on other discs are copied for a full install alone. Otherwise they are merely described
// in the project.
ProjectInstall::ProjectInstall (PlugInInstallThread& t)
    : thread (t), package (t.package), detail (package.detail), folderName (package.getFolderName()),
      packageFolder (folderName.in (t.place.folder)), needsAllDiscs (t.place.option == kInstallFull),
      headersPath (xml::attribute (*package.about, "MovieHeaderPath").trimCharactersAtEnd ("/"), ForeignName::path),
      brought (t.place.folder.getChildFile (folderName.text() + ".tzproject"))
{
}

//---- Names, which come from outside

static String textOf (const XmlElement& element, const char* attribute)    { return xml::attribute (element, attribute).trim(); }

// Where a source or project goes. No file: it would lie elsewhere than below the folder.
static File placeOf (const XmlElement& described, const File& folder)
{
    // Without a location the file lies in the folder itself. With the location "a/b" and the name
    // "c.aep" it is a/b/c.aep below it.
    const ForeignName location (textOf (described, "ExtractLocation"), ForeignName::path), name (textOf (described, "FileName"));
    return name.in (location.isEmpty() ? folder : location.in (folder));
}

// These are written into films of the same name, also into those that others have brought. They come beside a package, not in it.
static bool isMovieHeader (const XmlElement& source)
{
    // Placed in the root, the source's path is its place within the package, ready to be compared.
    return placeOf (source, File ("/")).getFullPathName().startsWithIgnoreCase ("/" + String (folderOfMovieHeaders));
}

// Each entry is compared with those before it, and put behind them. Real packages have some hundreds.
static bool hasTooManyEntries (const XmlElement& list)
{
    // The limit is for one element's direct children, at whatever depth: 20,000 pass, 20,001
    // don't.
    constexpr int most = 20000;
    bool hasTooMany = list.getNumChildElements() > most;

    // Once an element has too many, the others aren't walked any more.
    for (const auto* entry : list.getChildIterator())
        hasTooMany = hasTooMany || hasTooManyEntries (*entry);

    return hasTooMany;
}

// Null when the document doesn't parse, has too many entries, or when the documents have become
// too long together. The length adds up over the whole install and is counted before parsing, so
// callers ask hasTooLongDocuments() afterwards to tell that case from the others.
std::unique_ptr<XmlElement> ProjectInstall::parse (const String& document)
{
    bytesOfDocuments += (juce::int64) document.getNumBytesAsUTF8();
    auto root = hasTooLongDocuments() ? nullptr : xml::parseForeign (document);
    return root == nullptr || hasTooManyEntries (*root) ? nullptr : std::move (root);
}

// Each source must name its file. A project may have none.
static bool areAllBelowFolder (const XmlElement& description)
{
    // A single entry with a bad place refuses the whole description. installMember() asks this
    // before it writes a source of the member.
    for (const auto& [kind, needsFile] : { std::pair ("Sources", true), std::pair ("Projects", false) })
        if (const auto* list = xml::child (description, kind))
            for (const auto* described : list->getChildIterator())
                if (placeOf (*described, File ("/")) == File() && (needsFile || textOf (*described, "FileName").isNotEmpty()))
                    return false;

    return true;
}

// The package chose the folder's name, so anything may lie there already.
bool ProjectInstall::isFolderFree()
{
    // One that is here already under such a name, or was uninstalled, may come again.
    if (ForeignName::isOrder (folderName.text()) && ! brought.isIn (packageFolder)
         && ! InstalledPackage (folderName.text() + ".tzproject").isUninstalled())
    {
        thread.message = packageFolder.getFileName().quoted() + " can't be installed, as other programs would take its name for an order.";
        return false;
    }

    if (desktop::Folders::isOfDesktop (packageFolder) && ! brought.isIn (packageFolder))
    {
        thread.message = packageFolder.getFullPathName() + " is there for files of your own. Please choose another location.";
        return false;
    }

    const auto isUsersLink = [this]    // once what lay there is uninstalled, nothing else tells
    {
        return desktop::usersLinks::contain (packageFolder)
            || (mayWriteBehind ({ packageFolder }, packageFolder) && desktop::usersLinks::agreeToLink (packageFolder));
    };
    // The order counts: isUsersLink() may go on to agreeToLink(), and is reached for a symbolic
    // link with a sound name alone. An ordinary folder doesn't come to it.
    const bool canBeOurs = PackageFiles::isSound (folderName) && (! packageFolder.isSymbolicLink() || isUsersLink());
    const auto isEmpty = [this] { return packageFolder.getNumberOfChildFiles (File::findFilesAndDirectories) == 0; };
    // Kept for later steps: in a folder left by an uninstall, isUsersOwn() and writeToCatalog()
    // treat files that aren't noted with more care.
    isFolderLeft = desktop::MadeFiles (BroughtFiles::templatesLeft).isInPlace (packageFolder);

    // A folder that is there can be used when it is noted as the package's, or when it can be
    // written to and is empty or left by an uninstall. A link that leads elsewhere rules out both.
    const auto mayJoin = [&]
    {
        return ! brought.leadsElsewhere (packageFolder)
            && (brought.isIn (packageFolder)
                || (canBeWrittenTo (packageFolder) && (isEmpty() || isFolderLeft) && ! desktop::isKeptForSettings (packageFolder)));
    };

    if (canBeOurs && (! packageFolder.exists() || mayJoin()))
    {
        if (packageFolder.exists())
            brought.notePlace (packageFolder);    // or links that come there later would count

        return true;
    }

    thread.message = packageFolder.getFullPathName() + " holds something else, or is somebody else's. Please choose another location.";
    return false;
}

//---- The install

bool ProjectInstall::InstallAEFile()
{
    // Both names come from the package. An empty path for the headers is fine, as a package
    // needn't have any.
    if (packageFolder == File() || (! headersPath.isEmpty() && ! headersPath.isUsable()))
        return false;

    // Held until the method returns, so it spans all writing below.
    const desktop::OnlyDocuments written;
    brought.lookForExchanged();

    if (MadeForVolume::isOnlyTold (folderName.text()))
        MadeForVolume::forgetTold (folderName.text());

    // Sets the message without returning. The next test looks at the message first, so
    // isFolderFree() can't put another in its place.
    if (! brought.makeFolder (thread.place.folder))
        thread.message = desktop::foldersFromElsewhere::withReason (PlugInInstallThread::locationNotFound, thread.place.folder);

    // Files of that volume would count as the package's own from the first one on.
    if (thread.message.isNotEmpty() || ! isFolderFree() || takesPlaceOf ({ .packageKey = folderName.text() }))
        return false;

    // He has uninstalled those of this name, and kept their files. Nobody knows whether these are the same.
    areOnlyFilesThere = ! KorvaneDB::IsDownloadedContentExistsInDB (folderName.text() + ".tzproject");

    // Two later steps also go by this: makeWay() then doesn't move files of others away, and
    // notePackage() notes the package even if it is a part.
    if (areOnlyFilesThere)
        brought.doubt();

    // Comes before the members, as installSource() hands over each file that is to be placed
    // there.
    if (thread.place.toHostFolders)
        hostTemplates.chooseFolders();

    // The order matters. The members create project, which stays null when none of them has a
    // description, and the two steps after them read it. The last test catches a stop during the
    // copying, since CopySources() can return true without having copied all.
    const bool haveArrived = installMembers() && project != nullptr && copyMovieHeaders() && (! needsAllDiscs || CopySources())
                          && ! thread.isStopped();

    // The catalog is the last step that can fail. From here on the templates count as installed,
    // and trouble with fonts or pictures becomes a note.
    if (! haveArrived || ! writeToCatalog())
        return false;

    if (desktop::isOnDriveOfItsOwn (packageFolder))    // whose backup can have its place
        desktop::noteDriveOf (packageFolder, desktop::Drive::chosenAlone);

    // After the catalog, so files that an uninstall left aren't taken over by an install that
    // fails.
    takeOverWhatWasLeft();
    brought.keep();    // what follows can take minutes
    hostTemplates.addThemes();
    notePackage();
    placeDiscPicture();

    installFonts();
    leaveOthers();

    if (constexpr int mostNamed = 5; ! leftOut.isEmpty())
        note << (note.isEmpty() ? "" : "\n\n") << "These files were left out, as other programs could run them:\n"
             << firstLines (leftOut, mostNamed);

    if (constexpr int mostNamed = 5; ! ofUser.isEmpty())
        note << (note.isEmpty() ? "" : "\n\n") << "These files are yours, and were not replaced:\n" << firstLines (ofUser, mostNamed);

    // Once more, for the fonts and the disc picture that have come since, and for what
    // leaveOthers() gave up.
    brought.keep();

    juce::StringArray told { brought.tellRenamed(), tellOthers() };
    told.removeEmptyStrings();
    thread.renamed = told.joinIntoString ("\n\n");
    // On success the message carries the notes; on failure it is the reason.
    thread.message = note;
    thread.progress = 1;
    return true;
}

// A plain package is installed directly, followed by the other parts found beside it. A collection
// holds its members inside: they are unpacked one after another into a work folder and installed
// from there.
bool ProjectInstall::installMembers()
{
    if (! package.isCollection)
    {
        auto members = package.takesOtherParts ? package.findOtherParts() : std::vector<File>();
        members.insert (members.begin(), package.file);
        // The opened file counts too: with two other parts each of the three has a third of the
        // progress.
        share = 1.0 / (double) members.size();
        // Ends at the first member that fails. If that isn't the opened file, failedPart names it;
        // after a success it is empty again.
        return std::all_of (members.begin(), members.end(), [this] (auto& member)
        {
            const bool hasArrived = installMember (member, share);
            thread.failedPart = hasArrived || member == package.file ? File() : member;
            return hasArrived;
        });
    }

    juce::StringArray names;

    // Names may have folders before them, divided by backslashes. What follows the last one
    // counts, or the whole name if there is none.
    for (const auto& entry : package.reader.getContentDescription())
        if (const auto name = entry.name.fromLastOccurrenceOf ("\\", false, false); name.endsWithIgnoreCase (".tzproject")
             || name.endsWithIgnoreCase (".zip"))
            // The member that is called like the package comes first: it describes the others.
            names.insert (name.upToLastOccurrenceOf (".", false, false).equalsIgnoreCase (package.getStem()) ? 0 : -1, name);

    // Unpacking adds a fifth of the share. With four members that is 0.2 for installing and 0.04
    // for unpacking each, at most 0.96 in all. The lower bound of 1 avoids a division by zero when
    // there are none.
    share = 0.8 / std::max (1, names.size());
    // What all zipped members together may unpack to, derived from the size of the package.
    auto left = desktop::Archive::mostIn (double (package.file.getSize()));

    for (const auto& name : names)
    {
        const desktop::WorkFolder folder (packageFolder);
        // "Set.zip" holds "Set.tzproject", while an entry called "Set.tzproject" is the member
        // itself. Where the two files differ below, the member is zipped.
        const auto extracted = ForeignName (name).in (folder.get()), member = extracted.withFileExtension ("tzproject");
        std::atomic<double> part { 0 };

        if (extracted == File() || thread.isStopped()
             || ! package.reader.ExtractFileToLocation (name, extracted.getFullPathName(), QFFContentType::source, part, thread.isCancelled,
                                                        true))
            return false;

        // The size is taken off before anything is unpacked, so a member that goes beyond the
        // allowance isn't written first.
        if (member != extracted && (left -= desktop::Archive::unpackedSize (extracted)) < 0)
            return false;

        // The result needn't be looked at here: installMember() can't open a member that is
        // missing, and fails.
        if (member != extracted)
            desktop::Archive::unpackEntry (extracted, member.getFileName(), folder.get());

        thread.progress = thread.progress + share / 5;

        if (! installMember (member, share))
            return false;
    }

    return true;
}

// Creates the list when it isn't there, so callers needn't test for null, but asking for one can
// add an empty element to the document.
static XmlElement& childOf (XmlElement& parent, const char* tag)
{
    auto* child = xml::child (parent, tag);
    return child != nullptr ? *child : *parent.createNewChildElement (tag);
}

// When neither id is given the two are equal, and the source counts as lying on the package's own
// disc.
static bool isOnDiscOfPackage (const XmlElement& source)
{
    return textOf (source, "SourceDiscID").equalsIgnoreCase (textOf (source, "PreviewDiscID"));
}

// Limited, so a wrong size in a description can't turn the progress backwards or make the total
// meaningless.
static double sizeOf (const XmlElement& source)
{
    return std::clamp (xml::doubleAttribute (source, "SourceFileSize"), 0.0, 1e15);
}

static int discNumberOf (const XmlElement& source, const ProductDetail& detail)
{
    return KnownEditions::getDiscNumber (detail.volumeName, ProductNames::getProductTypeOnProductName (detail.productName),
                                         textOf (source, "id"),
                                         xml::intAttribute (source, "SourceDiscNo"));
}

static String idOf (const XmlElement& element)    { return textOf (element, "id"); }

static std::set<String> idsOf (const XmlElement& list)
{
    std::set<String> ids;

    for (const auto* element : list.getChildIterator())
        ids.insert (idOf (*element));

    return ids;
}

// Not all readers regard case, and an element may have several ids.
static bool hasOneOf (const std::set<String>& ids, const XmlElement& element)
{
    // Goes through the attributes instead of asking for "id", so "ID" and "id" on one element both
    // count. Values are trimmed as in idOf().
    for (int i = 0; i < element.getNumAttributes(); ++i)
        if (element.getAttributeName (i).equalsIgnoreCase ("id") && ids.contains (element.getAttributeValue (i).trim()))
            return true;

    return false;
}

// The copy belongs to project, and the reference holds as long as it stays there. Copies from a
// part that may be anybody's are remembered by their address, so that keepEarlierProjects() can
// let an earlier entry win over them.
XmlElement& ProjectInstall::addToDescription (const char* kind, const XmlElement& described)
{
    auto* copy = new XmlElement (described);
    childOf (*project, kind).addChildElement (copy);

    if (isOfAnybody)
        describedByAnybody.insert (copy);

    return *copy;
}

// True for a file that the package expects from another disc, by its id or its place. Without this
// a part that merely lies beside could bring a file in its stead. Places are compared in lower
// case, as they were put in.
bool ProjectInstall::isAwaited (const XmlElement& source) const
{
    return hasOneOf (awaitedSources, source) || awaitedFiles.contains (placeOf (source, packageFolder).getFullPathName().toLowerCase());
}

// Descriptions don't always say right of what kind an entry is.
static std::optional<QFFContentType> findType (const QFFileReader& reader, const String& name, const XmlElement& source)
{
    // The second search is given the type by reference, so what is returned can be another one
    // than the description says.
    auto type = (QFFContentType) xml::intAttribute (source, "Category");
    unsigned long long begin = 0, end = 0;
    return reader.Describe (name, type) || reader.GetQFFDataFileOffset (name, begin, end, type, true) ? std::optional (type) : std::nullopt;
}

// Nothing: it lies on another disc, or is missing.
static std::unique_ptr<juce::InputStream> openSource (const QFFileReader& reader, const XmlElement& source)
{
    const auto name = textOf (source, "FileName");
    const auto type = findType (reader, name, source);
    const auto entry = type ? reader.Describe (name, *type) : std::nullopt;
    return entry ? std::make_unique<EntryStream> (*entry) : nullptr;
}

void ProjectInstall::leaveOut (const File& target)    { leftOut.addIfNotAlreadyThere (target.getRelativePathFrom (packageFolder)); }

// Merges the member's description into project, sorts its sources, installs those that are here
// and puts the others off until CopySources(). False ends the whole install, not just this member.
bool ProjectInstall::installMember (const File& file, double shareOfMember)
{
    // Set anew for each member and read by the steps it calls, such as mustStay() and describe().
    // A part beside the opened package ranks below it. If the package isn't on its own disc, such
    // a part may be anybody's, and ranks below what was installed earlier too.
    isOnlyBeside = ! package.isCollection && file != package.file;
    isOfAnybody = isOnlyBeside && ! package.isOnItsDisc();
    QFFileReader reader;
    const bool isOpen = reader.LoadFile (file.getFullPathName());
    // One allowance for the member, from which installSource() takes the size of one file after
    // another.
    RoomToUnpack room (file);
    const auto described = isOpen ? parse (PackageFiles::readDocument (reader, descriptionName)) : nullptr;
    const auto* sources = described != nullptr ? xml::child (*described, "Sources") : nullptr;

    // A file that opens but describes nothing is passed over. One that doesn't open, or documents
    // that have become too long, end the install.
    if (described == nullptr)
    {
        juce::Logger::writeToLog (file.getFullPathName() + " describes no projects");
        return isOpen && ! hasTooLongDocuments();
    }

    if (! areAllBelowFolder (*described))
        return false;

    // The first member with a description gives the attributes and all parts but the two lists.
    // Later ones add to the lists alone, so the order of the members decides what the project is
    // called.
    if (project == nullptr)
    {
        project = std::make_unique<XmlElement> (described->getTagName());

        for (int i = 0; i < described->getNumAttributes(); ++i)
            project->setAttribute (described->getAttributeName (i), described->getAttributeValue (i));

        for (const auto* part : described->getChildIterator())
            if (! xml::hasTag (*part, "Sources") && ! xml::hasTag (*part, "Projects"))
                project->addChildElement (new XmlElement (*part));

        if (sources != nullptr && sources->getFirstChildElement() != nullptr)
            hostTemplates.prepare (reader, *sources->getFirstChildElement());
    }

    if (const auto* projects = xml::child (*described, "Projects"))
    {
        // A project that an earlier member has brought isn't described again by a part beside the
        // package.
        for (const auto* one : projects->getChildIterator())
            if (! isOnlyBeside || ! hasOneOf (installedProjects, *one))
                addToDescription ("Projects", *one);

        // Merged after the loop: done inside it, a second project with the same id would count as
        // known.
        installedProjects.merge (idsOf (*projects));    // an item can have several
    }

    // The first one with items stands for all of a collection: others may have none, or be new in this edition.
    const bool isPart = detail.isSingleTemplate || detail.hasParts || isOnlyBeside || ! registrations.empty();

    if (! isPart && areOthersInstalled (reader))
    {
        thread.message = package.name + " can't be installed: you have other templates called " + folderName.text().quoted()
                       + ". Uninstall these first if you don't need them.";
        return false;
    }

    // Before the first source is written, as the templates of that name installed elsewhere are
    // compared with this member.
    if (sources != nullptr)
        lookForOthers (reader, *sources);

    // Points to the copies in project. They are collected first, because the share of the first
    // file can't be told before the total is known.
    std::vector<XmlElement*> own;
    double total = 0;

    if (sources != nullptr)
        for (const auto* source : sources->getChildIterator())
        {
            // Movie headers have a step of their own, copyMovieHeaders(). The other two tests keep
            // a part beside the package from bringing what an earlier member has brought or
            // another disc will.
            if (isMovieHeader (*source) || (isOnlyBeside && hasOneOf (installedSources, *source)) || (isOfAnybody && isAwaited (*source)))
                continue;

            // The file is opened by the callback, so isDocument() can decide by the name alone
            // where that is enough.
            if (const auto target = placeOf (*source, packageFolder);
                desktop::isOrderInSight (target, packageFolder)
                 || ! desktop::isDocument (target, [&] { return openSource (reader, *source); }))
            {
                leaveOut (target);
                continue;
            }

            own.push_back (&addToDescription ("Sources", *source));
            // Files on other discs count when they will be copied. Else the bar would wait for a
            // part that isn't coming.
            total += needsAllDiscs || isOnDiscOfPackage (*source) ? sizeOf (*source) : 0;
        }

    for (auto* source : own)
    {
        // With a whole share of 1, a file of 50 MB out of 200 MB gets 0.2375. A total of 0 gives 0
        // instead of a division by zero.
        const double part = total > 0 ? sizeOf (*source) / total * shareOfMember * 0.95 : 0;

        if (! isOnDiscOfPackage (*source))
        {
            // Kept in the element itself, where CopySources() finds it when the disc is in. It
            // gets into the written description this way, so withoutProgress() takes it out for
            // comparisons.
            source->setAttribute (partOfProgress, part);
            onOtherDiscs[discNumberOf (*source, detail)].push_back (source);
            awaitedSources.insert (idOf (*source));
            awaitedFiles.insert (placeOf (*source, packageFolder).getFullPathName().toLowerCase());
        }
        else if (thread.isStopped() || ! installSource (reader, *source, room, part))
        {
            return false;
        }
    }

    describe (reader);
    // Asked again, since describe() parses more documents and goes on without those that are
    // refused.
    return ! hasTooLongDocuments();
}

// But for what the program itself has changed: its folders in projects, and heads of films for another frame rate, which lie with them.
static bool isSame (const File& installed, juce::InputStream& fresh, const File& packageFolder)
{
    // Changed by the program after they were installed, so these are compared whole and with
    // regard to the folder they lie in.
    if (installed.hasFileExtension ("prproj;motn"))
    {
        juce::MemoryBlock before, now;
        juce::FileInputStream (installed).readIntoMemoryBlock (before);
        fresh.readIntoMemoryBlock (now);
        return HostProjects::areSame (before, now, installed, packageFolder);
    }

    // An empty patch changes nothing, so this compares the two as they are.
    if (MoviePatch().wasAppliedTo (fresh, installed))
        return true;

    // For "Intro.mov" the heads whose names begin with "Intro_" are tried, such as "Intro_50.mov".
    // If one of them explains the difference, the film is still the package's.
    const auto heads = installed.hasFileExtension ("mov") ? packageFolder.getChildFile (folderOfMovieHeaders) : File();

    for (const auto& file : heads.findChildFiles (File::findFiles, false, "*.mov", File::FollowSymlinks::no))
        if (file.getFileName().startsWith (installed.getFileNameWithoutExtension() + "_"))
            if (const auto patch = MoviePatch::read (file, fresh.getTotalLength()); patch && patch->wasAppliedTo (fresh, installed))
                return true;

    return false;
}

// Both would go together.
bool ProjectInstall::areOthersInstalled (const QFFileReader& reader) const
{
    return KorvaneDB::areOthersInstalled ({ .contents = TzDPreferenceParser::read (PackageFiles::readDocument (reader, "Browser.xml")),
                                            .package = packageFolder.getSiblingFile (folderName.text() + ".tzproject"),
                                            .packageKey = folderName.text() });
}

// The catalog may know a package of this name in another folder. If a file there differs from the
// one in this package, other templates have that folder, and it is remembered for leaveOthers()
// and tellOthers(). One difference is enough; without any, it is taken for the same package.
void ProjectInstall::lookForOthers (const QFFileReader& reader, const XmlElement& sources)
{
    const auto former = KorvaneDB::findPackage (folderName.text() + ".tzproject").withFileExtension ({});

    if (former == File() || former == packageFolder || former == folderOfOthers)
        return;

    for (const auto* source : sources.getChildIterator())
    {
        const auto file = placeOf (*source, former);
        const auto name = textOf (*source, "FileName");
        // A file that has been changed since it was installed would differ in any case, and tells
        // nothing.
        const auto type = brought.isAsInstalled (file) ? findType (reader, name, *source) : std::nullopt;

        if (const auto entry = type && ! thread.isStopped() ? reader.Describe (name, *type) : std::nullopt)
            if (EntryStream fresh (*entry); ! isSame (file, fresh, former))
            {
                folderOfOthers = former;
                return;
            }
    }
}

// Takes the files in the folder of the others out of what is noted for this package, which shares
// its name with theirs. Without such a folder the set stays empty.
void ProjectInstall::leaveOthers()
{
    std::set<File> ofOthers;

    for (const auto& file : brought.getFiles())
        if (folderOfOthers != File() && (file == folderOfOthers || file.isAChildOf (folderOfOthers)))
            ofOthers.insert (file);

    brought.leave (ofOthers);
}

String ProjectInstall::tellOthers() const
{
    return folderOfOthers == File() ? String() : "Other templates called " + folderName.text().quoted() + " are still in "
                                                     + folderOfOthers.getFullPathName() + ".";
}

// What this install has brought may be replaced by a further member, but not by a part beside the
// package. What was there before stays if the part may be anybody's. A link is asked for
// separately, since one that leads nowhere doesn't count as existing.
bool ProjectInstall::mustStay (const File& file) const
{
    return installedFiles.contains (file) ? isOnlyBeside : isOfAnybody && (file.exists() || file.isSymbolicLink());
}

// He has put it in the place of an installed one, and the package has the same. Or he has saved his film there, and uninstalled the rest.
bool ProjectInstall::isUsersOwn (const File& target, const std::function<std::unique_ptr<juce::InputStream>()>& openFresh)
{
    // In a folder left by an uninstall, a file that isn't noted stays in either case. The same as
    // the package's, it is taken over later; another one is named to the user as his. A link isn't
    // opened, and counts as his.
    if (isFolderLeft && target.existsAsFile() && ! brought.isAsInstalled (target) && ! brought.isNoted (target))
    {
        const auto fresh = target.isSymbolicLink() ? nullptr : openFresh();

        if (fresh != nullptr && isSame (target, *fresh, packageFolder))    // an uninstall in a copied home knew none, and left all
            leftBehind.insert (target);
        else
            ofUser.addIfNotAlreadyThere (target.getRelativePathFrom (packageFolder));

        return true;
    }

    // Elsewhere a file counts as the user's if it was exchanged and the package has the same
    // content. If the package lacks the file there is nothing to compare, and the answer is no.
    const auto fresh = brought.isExchanged (target) ? openFresh() : nullptr;
    return fresh != nullptr && isSame (target, *fresh, packageFolder);
}

void ProjectInstall::takeOverWhatWasLeft()
{
    for (const auto& file : leftBehind)
    {
        // installSource() leaves out this step for files that it keeps, so it is made up for here.
        if (file.hasFileExtension ("prproj"))
            HostProjects::UpdateProjectFileForAdobePremiere (file);

        brought.add (file);
    }
}

bool ProjectInstall::installSource (const QFFileReader& reader, XmlElement& source, RoomToUnpack& room, double part)
{
    const auto name = textOf (source, "FileName");
    const auto target = placeOf (source, packageFolder);
    const auto type = findType (reader, name, source);
    // isUsersOwn() comes last, as it may read whole files and also fills leftBehind and ofUser. A
    // file that stays for another reason mustn't get into those lists.
    const bool isKept = target.existsAsFile() && (thread.place.keepExisting || mustStay (target)
                                                   || isUsersOwn (target, [&] { return openSource (reader, source); }));
    // The progress ends at exactly this plus the part, on whichever way the file is dealt with, so
    // errors don't add up.
    const double before = thread.progress;

    if (type && ! isKept)
    {
        const auto entry = *reader.Describe (name, *type);

        // Both are asked before the first byte is written: whether the member's allowance has
        // room, and whether the drive would run full.
        if (! room.take (entry) || desktop::FullDriveWatch::wouldEndIn (packageFolder, juce::int64 (entry.end - entry.begin)))
            return false;

        std::atomic<double> done { 0 };
        // Handed over as a function, since write() has to make the folder and prepare the
        // replacing before it runs.
        const auto unpack = [&]
        {
            return reader.ExtractFileToLocation (name, target.getFullPathName(), *type, done, thread.isCancelled, true);
        };

        if (! write (target, unpack))
            return false;
    }
    else if (! type)
    {
        // No failure. The source isn't noted as installed either, so a part beside the package can
        // still bring it.
        juce::Logger::writeToLog (reader.filePath + " lacks " + name);
        thread.progress = before + part;
        return true;
    }

    if (target.hasFileExtension ("prproj") && ! isKept)
    {
        const desktop::NotedWrites noted (brought, desktop::NotedWrites::replaced);    // it must not look like the user's if the program is killed
        HostProjects::UpdateProjectFileForAdobePremiere (target);
    }

    // What is kept may be a film of the user's. A host saves his work under another name when the template can't be written.
    if (! isKept && (target.hasFileExtension ("aep;motn;veg") || (target.hasFileExtension ("mov") && hasMovieHeaders())))
        target.setReadOnly (true);

    // A file that was kept isn't noted here, so it doesn't become the package's merely by having
    // the same name.
    if (target.existsAsFile() && ! isKept)
        brought.add (target);

    hostTemplates.place (target, textOf (source, "ExtractLocation"));

    // Where a host's user looks first. Beside the package's folder all is his own.
    if (const auto link = target.getParentDirectory().getSiblingFile (name);
        target.hasFileExtension ("aep;motn;veg;prproj") && target.existsAsFile() && link.isAChildOf (packageFolder)
             && ((brought.mayWrite (link) && ! mustStay (link)) || link.getLinkedTarget() == target)    // killed before it was noted
             && (link.isSymbolicLink() || ! link.exists()))
    {
        // For Scenes/One/a.aep in the package's folder the link is Scenes/a.aep. For a file
        // directly in that folder there is none, as it would lie beside the folder.
        CocoaK3Utils::CreateAlias (target.getFullPathName(), link.getParentDirectory().getFullPathName(), name);
        brought.add (link);
        installedFiles.emplace (link, isOnlyBeside);
    }

    // An entry that is there already stays as it is, so a file keeps the mark of the member that
    // brought it first. installFonts() sorts by it.
    installedFiles.emplace (target, isOnlyBeside);
    installedSources.insert (idOf (source));
    thread.progress = before + part;
    return true;
}

// Decides whether the file at the target may give way to the one just written. An installed file
// with other content is either the user's or belongs to other templates. The latter is moved away,
// unless the catalog doesn't know the package and nobody can tell whose it is.
bool ProjectInstall::makeWay (const File& target, const File& written)
{
    juce::FileInputStream fresh (written);
    const bool isAnother = target.existsAsFile() && brought.isAsInstalled (target) && ! installedFiles.contains (target)
                        && ! isSame (target, fresh, packageFolder);
    const bool isOfUser = isAnother && brought.mayBeOfUser (target), isOfOthers = isAnother && ! isOfUser;
    const bool isFree = ! isOfOthers || (! areOnlyFilesThere && brought.moveAway (target));
    // Remembered for writeToCatalog(): if files of other templates had to move, their description
    // has to move too.
    areOthersOutOfWay = areOthersOutOfWay || (isOfOthers && isFree);

    // A file still as installed, and not the user's, is simply replaced. In all other cases
    // brought decides.
    if (isFree && ((brought.isAsInstalled (target) && ! isOfUser) || brought.makeWay (target, written)))
        return true;

    // If nothing lies there, the cause is another one, and the message would mislead.
    if (target.exists() || target.isSymbolicLink())
        thread.message = target.getFullPathName() + " is in the way. Please choose another location.";

    return false;
}

// The way by which files of members and discs get into the folder. The guard lives until writing()
// is through, so makeWay() is asked for each file that would be replaced. Note that the two files
// change their order between the callback and makeWay().
bool ProjectInstall::write (const File& target, const std::function<bool()>& writing)
{
    desktop::NotedWrites noted (brought, desktop::NotedWrites::replaced);
    noted.makeWay = [this] (auto& written, auto& earlier) { return makeWay (earlier, written); };
    return brought.makeFolder (target.getParentDirectory()) && writing();
}

// Takes those away that are known already, and folders without any other, and returns the ids of the rest.
static std::set<String> leaveNewItems (XmlElement& folder, const std::set<String>& known)
{
    // Listed first, as removing a child while iterating over its siblings would lose the way to
    // the next one.
    std::vector<XmlElement*> children;
    std::set<String> ids;

    for (auto* child : folder.getChildIterator())
        children.push_back (child);

    for (auto* child : children)
    {
        const bool isKnown = hasOneOf (known, *child);    // a folder, too, can have the id of an item
        // With 7 known, a folder with the items 7 and 9 keeps 9 and returns its id. A folder with
        // 7 alone returns nothing and is removed below. If nothing is known, empty folders stay.
        auto below = isKnown                           ? std::set<String>()
                   : xml::hasTag (*child, "content") ? std::set { idOf (*child) } : leaveNewItems (*child, known);

        if (isKnown || (! known.empty() && below.empty() && xml::hasTag (*child, "folder")))
            folder.removeChildElement (child, true);

        ids.merge (below);
    }

    return ids;
}

// Turns the member's list of items into a registration for writeToCatalog(). Without such a list
// its files remain installed, but nothing of it is entered.
void ProjectInstall::describe (const QFFileReader& reader)
{
    Registration member;
    member.folders = parse (PackageFiles::readDocument (reader, "Browser.xml"));

    if (member.folders == nullptr)
        return;

    // What the opened package has brought mustn't be entered a second time by a part beside it.
    auto known = isOnlyBeside ? installedItems : std::set<String>();

    if (isOfAnybody)    // it changes none that were installed here before
        for (const auto& id : KorvaneDB::textsOf ("SELECT itemId FROM Tz_Download_Contents WHERE qff_file_name = ? AND itemIdentifier > 0 "
                                                  "AND source_folder_path = ?",
                                                  folderName.text() + ".tzproject", thread.place.folder.getFullPathName()))
            known.insert (id);

    // This also removes the known items from the member's folders, so it has to come before these
    // are read for the registration below.
    installedItems.merge (leaveNewItems (*member.folders, known));

    // The filters of the first registration stand for all, except for single templates, which
    // bring their own to be merged.
    if (registrations.empty() || detail.isSingleTemplate)
    {
        const auto filters = PackageFiles::readDocument (reader, "filter.xml");
        member.filters = parse (filters);

        // Text that can't be parsed is worth a note. No text means that the package has no
        // filters.
        if (member.filters == nullptr && filters.isNotEmpty())
            note << (note.isEmpty() ? "" : "\n\n") << "The filters of " << folderName.text()
                 << " are damaged. Its templates are installed without them.";
    }

    // The filters are passed as a plain pointer. It stays right when the member is moved into the
    // list, as the element itself doesn't move.
    member.content = { .contents = TzDPreferenceParser::read (member.folders->toString()),
                       .package = thread.place.folder.getChildFile (folderName.text() + ".tzproject"), .packageKey = folderName.text(),
                       .filters = member.filters.get(), .mergesFilters = detail.isSingleTemplate,
                       .volumeType = detail.newProductName.isNotEmpty() ? detail.newProductName : detail.displayName,
                       .totalPreviewSize = detail.totalPreviewSize, .totalSize = detail.totalSourceSize };

    // A member without items isn't kept, so the next one still counts as the first, for the
    // filters and in the question whether others are installed.
    if (! member.content.contents.empty())
        registrations.push_back (std::move (member));
}

//---- Other discs

bool ProjectInstall::copy (const File& from, const File& to)
{
    // The callback is asked while copying and ends it when the user stops the install.
    return write (to, [&] { return desktop::copyFile (from, to, [this] (double) { return ! thread.isStopped(); }); });
}

// With the product "P", the volume "V 3" and disc 2 this is "Please insert P : V 3 disc 2".
// Without a source there is no text.
static String requestFor (const XmlElement* firstSource, int disc)
{
    return firstSource != nullptr ? "Please insert " + textOf (*firstSource, "ProductID") + " : " + textOf (*firstSource, "VolumeName")
         + " disc " + String (disc) : String();
}

// Asks for one disc after another and copies the sources that installMember() put off. A skipped
// disc leaves its files out and goes on to the next. False is for a copy that failed.
bool ProjectInstall::CopySources()
{
    const auto* first = childOf (*project, "Sources").getFirstChildElement();

    for (auto& [number, sources] : onOtherDiscs)
    {
        // Taken out before asking, so the user needn't look for a disc of which he has everything.
        std::erase_if (sources, [&] (auto* source) { return thread.place.keepExisting && placeOf (*source, packageFolder).existsAsFile(); });

        if (sources.empty())
            continue;

        const auto discId = textOf (*sources.front(), "SourceDiscID");
        auto answer = PlugInInstallThread::skipped;
        // A source without a disc id can't be asked for. The answer then stays at skipped, and the
        // next disc follows.
        const auto disc = discId.isNotEmpty() ? thread.findDisc (discId, requestFor (first, number), answer) : File();

        if (answer == PlugInInstallThread::cancelled)    // no more discs; collecting a project asks for them again
            return true;

        for (const auto* source : disc != File() ? sources : std::vector<XmlElement*>())
        {
            const auto file = findBelow (disc, "Sources/" + textOf (*source, "FileName")), target = placeOf (*source, packageFolder);

            // What a member has brought in this install isn't replaced from a disc.
            if (file.existsAsFile() && ! installedFiles.contains (target))
            {
                if (! desktop::isDocument (target, file))
                    leaveOut (target);
                else if (! isUsersOwn (target, [&] { return std::make_unique<juce::FileInputStream> (file); }) && ! copy (file, target))
                    return false;
            }

            // Counted for files that are missing or left out as well, or the bar would fall
            // behind.
            thread.progress = thread.progress + xml::doubleAttribute (*source, partOfProgress);
        }
    }

    return true;
}

// Templates of one host come with the heads that their movies have at other frame rates. They lie beside the package.
bool ProjectInstall::hasMovieHeaders() const
{
    // The product line must use them, and their folder must lie beside the package.
    return ProductLine::of (package.line).install.movieHeaders && headersPath.in (package.file.getParentDirectory()).isDirectory();
}

bool ProjectInstall::copyMovieHeaders()
{
    // Needed for the call, but not looked at: without the disc the install goes on without heads,
    // whatever the answer was.
    auto answer = PlugInInstallThread::skipped;

    if (! hasMovieHeaders())
        return true;

    if (thread.findDisc (package.getStem(), requestFor (childOf (*project, "Sources").getFirstChildElement(), 1), answer) == File())
        return true;

    const auto headers = findBelow (package.file.getParentDirectory(), headersPath.text());

    for (const auto& file : headers != File() ? headers.findChildFiles (File::findFiles, false, "*.mov") : juce::Array<File>())
        if (const auto head = findBelow (headers, file.getFileName()); MoviePatch::isOne (head))    // else it may be a film of the user's
            if (const auto target = headersPath.in (packageFolder).getChildFile (head.getFileName());
                ! desktop::isOrderInSight (target, packageFolder) && ! (thread.place.keepExisting && target.existsAsFile())
                 && ! copy (head, target))
                return false;

    return true;
}

//---- The catalog

// For prompts and lists.
void ProjectInstall::placeDiscPicture()
{
    // The last word of the volume's name gives the number: "Volume 12" leads to disc_12.png, and a
    // word that is no number to disc_0.png.
    const auto name = "disc_" + String (detail.volumeName.fromLastOccurrenceOf (" ", false, false).getIntValue()) + ".png";
    const auto line = ProductNames::getProductSpecificFolderNameOnProduct (detail.productName);

    if (line.isEmpty() || ! package.reader.Describe (name, QFFContentType::thumbnail))
        return;

    const auto picture = File (Utilities::getProductSpecificFolder()).getChildFile (line).getChildFile (name);

    if (picture.existsAsFile() && ! brought.mayHave (picture))    // other templates have brought it, and may go
        return brought.noteNeeded ({ picture });

    brought.write (picture, [&]
    {
        return package.reader.ExtractFileToLocation (name, picture.getFullPathName(), QFFContentType::thumbnail, true);
    });
}

// Another part of the volume may have been installed before. What only lies beside the opened one doesn't describe it anew.
void ProjectInstall::keepEarlierProjects()
{
    const auto earlier = detail.isSingleTemplate || detail.hasParts
                             ? xml::parseForeign (packageFolder.getChildFile (descriptionName)) : nullptr;

    for (auto* kind : { "Sources", "Projects" })
        if (const auto* list = earlier != nullptr ? xml::child (*earlier, kind) : nullptr)
        {
            auto& own = childOf (*project, kind);
            const auto known = idsOf (*list);

            // An entry from a part that may be anybody's gives way if the earlier description has
            // it. The step to the next element comes before the removal, which deletes the current
            // one.
            for (auto* element = own.getFirstChildElement(); element != nullptr;)
                if (auto* described = std::exchange (element, element->getNextElement());
                    describedByAnybody.contains (described) && hasOneOf (known, *described))
                    own.removeChildElement (described, true);

            // Read after the removal, so the earlier entries come back in. With 1 and 2 described
            // earlier, and 2 from anybody's part and 3 now, the list becomes 3, 1, 2. For other
            // entries the new description wins.
            const auto ids = idsOf (own);

            for (const auto* element : list->getChildIterator())
                if (! ids.contains (idOf (*element)))
                    own.addChildElement (new XmlElement (*element));
        }

    if (auto* software = xml::child (*project, "Software"); software != nullptr
         && xml::attribute (*software, "Name").equalsIgnoreCase ("Motion"))
        software->setAttribute ("ID", 2);
}

// Asked twice: with the key alone before anything is installed, and with the items of each
// registration before the catalog is written.
bool ProjectInstall::takesPlaceOf (const ContentInstall& content)
{
    const auto volume = findVolumeInPlaceOf (content);

    if (volume.isNotEmpty())
        thread.message = package.name + " can't be installed: it would take the place of " + volume.quoted()
                       + ", which you have already. Uninstall that first if you don't need it.";

    return volume.isNotEmpty();
}

// Their package needn't stay, and what the user is asked when one of its name comes hangs on it. A disc takes as long again to be read, and
// once more when they come again, so there only small ones are noted. Of parts the first one stands for all: what is called like their volume
// is another one then, whatever items it has.
void ProjectInstall::notePackage() const
{
    // 52,428,800 bytes.
    constexpr juce::int64 mostOfDisc = 50 << 20;    // some seconds
    const bool isPart = package.getStem() != folderName.text();
    const bool isSlow = package.file.getSize() > mostOfDisc && desktop::isDisc (desktop::mountPoint (package.file));
    // A part is noted when the catalog didn't know the package before, so it doesn't replace what
    // is noted of an earlier one.
    const bool isNoted = ! isPart || areOnlyFilesThere;
    const auto digest = isNoted && ! isSlow ? desktop::digestOf (package.file, [this] { return ! thread.isStopped(); }) : String();

    if (isNoted)
        InstalledPackage::note (folderName.text() + ".tzproject", package.file, digest);
}

// How much of the progress a file of another disc stands for depends on what lies beside the package.
static String withoutProgress (const String& description)
{
    // Both sides of a comparison go through this, so they are also written out alike and
    // differences in layout don't count. Text that doesn't parse is compared as it is.
    const auto project = xml::parseForeign (description);

    if (auto* sources = project != nullptr ? xml::child (*project, "Sources") : nullptr)
        for (auto* source : sources->getChildIterator())
            source->removeAttribute (partOfProgress);

    return project != nullptr ? project->toString() : description;
}

namespace
{
    // Parts of a volume add to these documents, and a part that can't be installed may be anybody's.
    class DocumentsBefore
    {
    public:
        // Holds contents and times in memory. A document that doesn't exist yet isn't held, so
        // putBack() doesn't touch one that was made since.
        explicit DocumentsBefore (const std::vector<File>& documents)
        {
            for (const auto& file : documents)
                if (juce::MemoryBlock text; file.existsAsFile() && file.loadFileAsData (text))
                    all.push_back ({ file, std::move (text), Utilities::getTimeOf (file) });
        }

        void putBack() const
        {
            // Writes just what has changed or can't be read any more, so an untouched document
            // isn't written anew.
            for (const auto& [file, text, written] : all)
                if (juce::MemoryBlock now; ! file.loadFileAsData (now) || now != text)
                    if (desktop::UnfinishedFile::write (file, text.getData(), text.getSize()) && written)
                        Utilities::giveTime (file, *written);    // by which it is known whose it is
        }

    private:
        struct Document
        {
            File file;
            juce::MemoryBlock text;
            std::optional<timespec> written;
        };

        std::vector<Document> all;
    };
}

// Makes way for the description, then enters the templates in the database, adds them to the
// template documents and writes the description as one step. If a part of it fails, the documents
// are put back as they were.
bool ProjectInstall::writeToCatalog()
{
    // All members are asked before anything is changed.
    if (std::any_of (registrations.begin(), registrations.end(), [this] (auto& member) { return takesPlaceOf (member.content); }))
        return false;

    // Has to come before the text is made, and while the earlier description still lies in the
    // folder.
    keepEarlierProjects();
    const auto description = packageFolder.getChildFile (descriptionName);
    const auto text = project->toString();

    // Parts of a volume have added to it. In a copied home it is the same, but looks as if the user had changed it.
    const bool isSame = withoutProgress (description.loadFileAsString()) == withoutProgress (text);
    // The description is that of other templates if their files had to move, or if it is as
    // installed but says something else. For parts of a volume a difference is normal, since each
    // adds to it.
    const bool isAnother = areOthersOutOfWay || (! detail.isSingleTemplate && ! detail.hasParts && brought.isAsInstalled (description)
                                                  && ! isSame);

    if ((isAnother && description.exists() && ! brought.moveAway (description)) || ! brought.makeFolder (packageFolder))
        return false;

    // The same description, left by an uninstall and not noted. It needn't make way, but is given
    // up again below if the install fails.
    const bool wasLeft = isSame && isFolderLeft && ! brought.isNoted (description);

    // brought.makeWay() comes last, so it is asked when none of the other reasons lets the
    // description be replaced.
    if (! (wasLeft || brought.isAsInstalled (description) || (isSame && brought.mayHave (description))
            || brought.makeWay (description, {})))
    {
        thread.message = description.getFullPathName() + " is in the way. Please choose another location.";
        return false;
    }

    auto newDocuments = getTemplateDocuments (folderName.text());
    // Copied before documents are taken out of the list below, so those that aren't noted as the
    // package's can be put back too.
    auto changing = newDocuments;
    changing.push_back (description);
    const DocumentsBefore before (changing);
    const bool wasInstalled = brought.isAsInstalled (description);

    // Others tell of more parts of the volume, unless an install that was killed has left them.
    const bool isKnown = KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE previewDiscId = ?", folderName.text());
    // Leaves the documents that may be noted for this package: new ones, those it has already, and
    // any of a product that the catalog doesn't know.
    std::erase_if (newDocuments, [&] (auto& document) { return document.exists() && isKnown && ! brought.contains (document); });

    for (const auto& document : newDocuments)
        brought.makeFolder (document.getParentDirectory());

    const auto noteDocuments = [&]
    {
        for (const auto& document : newDocuments)
            if (document.exists())
                brought.add (document);
    };
    // Runs on whichever way the method is left from here on, so documents that a failed attempt
    // has made are noted too.
    const juce::ScopeGuard noting { noteDocuments };

    // The description is written last and inside the transaction, so the catalog and the file on
    // disk succeed or fail together.
    const bool isWritten = Databasefunc::Instance()->inTransaction ([&]
    {
        const bool areListed = std::all_of (registrations.begin(), registrations.end(), [&] (auto& member)
        {
            // Read from the merged project, so the discs of parts installed earlier are among
            // them.
            member.content.discs = findSourcesIn (*project);
            return KorvaneDB::InstallDownloadedContent (member.content) && addToTemplateDocument (folderName.text(), *member.folders);
        });

        noteDocuments();    // before the catalog knows the templates: the program may be killed then
        const desktop::NotedWrites noted (brought, desktop::NotedWrites::replaced);    // else it is in the way if the program is killed now
        return areListed && xml::writeKept (description, *project);    // a part of a stranger's mustn't spoil the others
    });

    // The documents are files, which the database's transaction doesn't cover.
    if (! isWritten)
        before.putBack();

    // The earlier description is back in its place. If it was noted as installed it has to be
    // noted again, as it was written anew; if it was merely left there, it mustn't count as the
    // package's.
    if (! isWritten && wasInstalled)
        brought.add (description);
    else if (! isWritten && wasLeft)
        brought.leave ({ description });

    return isWritten;
}

// Fonts that the machine didn't have are removed with the package. Of two of one family the first counts.
void ProjectInstall::installFonts()
{
    auto fonts = findFontsIn (packageFolder.getChildFile ("Fonts"));
    // Fonts from parts beside the package go to the end, so of two of one family that of the
    // opened package is installed first. Within both groups the order stays.
    std::stable_partition (fonts.begin(), fonts.end(), [this] (auto& file)
    {
        const auto found = installedFiles.find (file);
        return found == installedFiles.end() || ! found->second;
    });

    for (const auto& file : fonts)
    {
        if (thread.isStopped())    // all else is there
            break;

        const FontHandler font (file);
        const auto installed = desktop::Fonts::folder().getChildFile (file.getFileName());
        // Asked before installing, since afterwards a font that was there can't be told from one
        // that has just come.
        const bool wasThere = font.IsFontInstalled();

        // A refused font becomes a note and the others still follow. A new one is noted as
        // brought, and one that was there before isn't, so it stays when the package goes.
        if (! font.installUnasked())
            note << (note.isEmpty() ? "" : "\n\n") << font.getRefusal();
        else if (! wasThere && installed.existsAsFile())
            brought.add (installed);
        else if (const auto told = font.tellKeptOff(); told.isNotEmpty())
            note << (note.isEmpty() ? "" : "\n\n") << told;
    }
}
