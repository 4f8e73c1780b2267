#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/FormerTextures.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/MoviePatch.h>
#include <korvane3/catalog/packages/ProjectPackage.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FirstLines.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/FileMode.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/Trash.h>
#include <platform/desktop/UsersLinks.h>
#include <qffcodec/QFFileReader.h>
#include <toolkit/ForeignName.h>

using juce::File;
using juce::String;

static constexpr const char* templatesDescription = "TzProject.xml";

static bool isOfTemplates (const File& package)    { return package.hasFileExtension ("tzproject"); }

// Templates are a volume, which the catalog manager moves like any other.
static String thingOf (const File& package)
{
    return isOfTemplates (package) ? "volume " + package.getFileNameWithoutExtension() : "package " + package.getFileName();
}

BroughtFiles::BroughtFiles (const File& p)
    : MadeFiles (thingOf (p)), package (p),
      wereFoundAgain (isOfTemplates (p) && MadeForVolume::isOfUser (p.withFileExtension ({}), p.getFileNameWithoutExtension())),
      found ("found for " + getThing()), arrival (getThing())
{
    others.emplace (std::vector { getThing() });

    if (isEmpty())
    {
        takeOverList (package);

        if (isOfTemplates (package))
            takeOverTemplates (package.withFileExtension ({}));
    }

    earlier = known();

    for (const auto& file : found.getFiles())
        earlier.insert (file);
}

static std::set<File> filesIn (const std::set<File>& all, const std::function<bool (const File&)>& isMeant)
{
    std::set<File> meant;
    std::copy_if (all.begin(), all.end(), std::inserter (meant, meant.end()), isMeant);
    return meant;
}

// The package, then three lines for each file: place, mark, and whose it is, with its linked folder.
static constexpr const char* replacing = "replacing";
static constexpr const char* ofTheUser = "user's";
static constexpr const char* ofThePackage = "noted";

BroughtFiles::~BroughtFiles()
{
    auto added = filesIn (known(), [this] (auto& file) { return ! earlier.contains (file) || cameBack.contains (file); });

    for (const auto& one : replaced)
        if (earlier.contains (one.place))    // which comes back
            added.erase (one.place);

    if (added.empty() && replaced.empty() && doubted.empty() && takenOver.empty())
        return;

    auto staying = findNotedAnew();    // another package of this name was installed meanwhile, and has their places
    const auto ofOthersNow = Holders ({ getThing() }).handOverFound ({ added.begin(), added.end() });
    leave (ofOthersNow);
    staying.insert (ofOthersNow.begin(), ofOthersNow.end());

    std::vector<juce::StringArray> waiting;

    // The last one first: it may have made way for the one before.
    for (desktop::BringingBack ofPackages; ! replaced.empty(); replaced.pop_back())
    {
        const auto& [place, now, isUsers, wasNoted, linkedFolder, mark, isWaiting] = replaced.back();

        if (isWaiting || (! now.exists() && Utilities::isFileOnMissingDrive (place)))
        {
            waiting.push_back (replaced.back().describe());
            continue;
        }

        const bool mayCome = ! staying.contains (place) && (isUsers || ofPackages.mayComeTo (place, linkedFolder, now))
                          && (! place.exists()
                               || (contains (place) && (! wasTouched (place) || desktop::moveToTrash (place))));    // he may have worked in it

        if (mayCome && isUsers)
            desktop::bringBack (now, place);
        else if (mayCome && ofPackages.bringBack (now, place, place))
            wasNoted ? add (place) : leave ({ place });
    }

    if (! waiting.empty())
    {
        juce::StringArray note (package.getFullPathName());
        std::for_each (waiting.rbegin(), waiting.rend(), [&] (auto& one) { note.addArray (one); });
        desktop::BegunJob::leave (replacing, note);
    }

    std::set<File> ofOthers;

    for (const auto& [file, former] : takenOver)
        if (! staying.contains (file))
        {
            for (const auto& notes : contains (file) ? former : std::vector<String>())    // the same was written anew
                MadeFiles (notes).add (file);

            ofOthers.insert (file);
            added.erase (file);
        }

    for (const auto& file : doubted)
        if (found.contains (file))
            add (file);

    leave (ofOthers);

    if (isStored())
        found.leave (doubted);

    std::erase_if (added, [&] (auto& file) { return staying.contains (file); });
    remove (added);

    if (begun && ! isStored())
        begun->stay();
}

std::set<File> BroughtFiles::known() const
{
    const auto files = getFiles();
    return { files.begin(), files.end() };
}

// A package chooses the folder beside it. The library can lie there, too.
bool BroughtFiles::isFilmKeptBefore (const File& file) const
{
    const auto isIn = [&] (const File& folder) { return file.isAChildOf (folder); };
    return whatIsDoubted == areKept && isIn (package.getParentDirectory()) && additionsTo (file.getParentDirectory()) == File()
        && ! isIn (getPresetsFolder()) && ! isIn (File (Utilities::getDefaultKorvane3CatalogPath()));
}

bool BroughtFiles::isKept (const File& file) const
{
    return earlier.contains (file) && file.existsAsFile() && ! contains (file) && isFilmKeptBefore (file);
}

void BroughtFiles::lookForExchanged()
{
    if (exchanged)
        return;

    areLinksUsers ({ this, &found });

    std::set<File> asked;

    for (const auto& file : earlier)    // before anything is written there
        if (const auto folder = file.getParentDirectory(); asked.insert (folder).second && leadsElsewhere (folder))
            ledElsewhere.insert (folder);

    exchanged = filesIn (earlier, [this] (auto& file)
    {
        return file.existsAsFile() && ! isAsInstalled (file) && ! isAsMade (file) && ! found.isAsMade (file) && ! HostProjects::isProject (file);
    });
}

bool BroughtFiles::isExchanged (const File& file) const
{
    return exchanged && exchanged->contains (file) && file.existsAsFile() && ! isAsInstalled (file);
}

void BroughtFiles::keep()
{
    const auto kept = filesIn (earlier, [this] (auto& file) { return isKept (file); });
    found.leave (kept);
    leave (kept);

    earlier = known();
    exchanged.reset();
    doubted.clear();
    cameBack.clear();
    begun.reset();

    for (const auto& one : std::exchange (replaced, {}))
        if (one.isUsers)
            newNames.add (one.now.getFullPathName());
        else
            (takenOver.contains (one.place) ? leftAway : othersAway).addIfNotAlreadyThere (one.place.getFullPathName());

    std::map<String, std::set<File>> handedOver;

    for (const auto& [file, former] : std::exchange (takenOver, {}))
        if (! file.exists() || contains (file))    // else it wasn't in the way
            for (const auto& notes : former)
                handedOver[notes].insert (file);

    for (const auto& [notes, files] : handedOver)
        MadeFiles (notes).leave (files);

    others.emplace (std::vector { getThing() });    // much may have changed until it is asked again
}

void BroughtFiles::doubt (Doubted what)
{
    lookForExchanged();
    whatIsDoubted = what;
    const auto files = filesIn (known(), [this] (auto& file)
    {
        return file.existsAsFile() && ! file.isSymbolicLink() && contains (file);
    });

    for (const auto& file : files)
        found.add (file);

    if (! found.isStored())    // they would be nobody's
        return;

    leave (files);
    doubted.insert (files.begin(), files.end());
}

void BroughtFiles::takeOverWhatIsLeft (const File& target)
{
    if (auto former = others->findFormer (target); ! former.empty())
        takenOver.emplace (target, std::move (former));
}

void BroughtFiles::noteNeeded (const std::vector<File>& files)
{
    MadeFiles needed (Holders::listOfNeeded (getThing()));
    const auto before = needed.getFiles();
    auto kept = filesIn ({ before.begin(), before.end() }, [&] (auto& file) { return isFilmKeptBefore (file) && needed.maySuit (file); });
    std::set<File> own;
    needed.forget();

    for (const auto& file : files)
    {
        needed.add (file);
        kept.erase (file);

        if (doubted.contains (file) && found.contains (file))    // it was this one's after all
        {
            own.insert (file);
            add (file);
        }
    }

    found.leave (own);
    others->leaveToUser (kept);
}

bool BroughtFiles::isIn (const File& folder) const
{
    return std::any_of (earlier.begin(), earlier.end(), [&] (auto& file) { return file == folder || file.isAChildOf (folder); })
        && (! isInAnother (folder) || found.holdsWhatWasMade (folder));
}

bool BroughtFiles::isAnythingThere() const
{
    return std::any_of (earlier.begin(), earlier.end(), [] (auto& file) { return file.existsAsFile(); });
}

// Until one isn't wanted.
static void forEachFileOfPackages (const std::function<bool (const String& package, const File&)>& use)
{
    for (const auto& installed : KorvaneDB::textsOf ("SELECT DISTINCT qff_file_name FROM Tz_Download_Contents"))
        if (const auto name = File::createFileWithoutCheckingPath (installed); ! isOfTemplates (name))
            for (const auto& file : desktop::MadeFiles (thingOf (name)).getFiles())
                if (! use (installed, file))
                    return;
}

std::set<File> BroughtFiles::ofPackages()
{
    std::set<File> files;
    forEachFileOfPackages ([&] (auto&, auto& file) { files.insert (file); return true; });
    return files;
}

String BroughtFiles::findPackageIn (const File& folder)
{
    String found;
    forEachFileOfPackages ([&] (auto& package, auto& file)
    {
        found = (file == folder || file.isAChildOf (folder)) && file.existsAsFile() ? package : String();
        return found.isEmpty();
    });
    return found;
}

void BroughtFiles::keepMoved (const std::function<bool (const File&)>& hasMoved)
{
    remove (filesIn (earlier, hasMoved));
    keep();
}

// What was his and has changed gets another name. But he may have deleted it, and something else has its place now.
bool BroughtFiles::mayHave (const File& target) const
{
    const auto isUsersVersion = [&]
    {
        return earlier.contains (target) && ! ledElsewhere.contains (target.getParentDirectory()) && target.existsAsFile()
            && ! target.isSymbolicLink() && desktop::FileMode (target).isOfUser()
            && ! isFilmKeptBefore (target) && others->findFormer (target).empty();
    };

    return (mayWrite (target) || isAsInstalled (target) || isUsersVersion()) && (! target.existsAsFile() || ! others->isHeld (target));
}

bool BroughtFiles::mayBeOfUser (const File& file) const
{
    return found.contains (file) && ! contains (file) && file.getFileName() != templatesDescription
        && (wereFoundAgain || (isOfTemplates (package) && HostProjects::namesFormerFolder (file, package.withFileExtension ({}))));
}

bool BroughtFiles::makeWay (const File& target, const File& written)
{
    const auto isSame = [&]    // installs change only projects of templates
    {
        return isOfTemplates (package) ? HostProjects::areSame (target, written, package.withFileExtension ({}))
                                       : target.hasIdenticalContentTo (written);
    };

    if (! target.exists() && earlier.contains (target))
        cameBack.insert (target);

    // A package can have two files for one place.
    const bool isFromNow = contains (target)
                        && (! earlier.contains (target) || cameBack.contains (target)
                             || std::ranges::count (replaced, target, &Replaced::place) > 0);

    if (! target.exists() || (isAsInstalled (target) && ! mayBeOfUser (target)))
        return mayHave (target) && keepsAge (written, target, [&]
        {
            return ! target.existsAsFile() || isFromNow || isSame() || moveAway (target);
        });

    if (mayHave (target) && isSame())    // an install was cut off before it had noted it
        return true;

    return mayHave (target) && replace ({ .place = target, .isUsers = true }, [] (auto& file)
    {
        const auto ofUser = file.getNonexistentSibling();
        return file.moveFileTo (ofUser) ? ofUser : File();
    }) != File();
}

bool BroughtFiles::moveAway (const File& target)
{
    return replace ({ .place = target, .wasNoted = contains (target) }, desktop::moveOutOfWay) != File();
}

juce::StringArray BroughtFiles::Replaced::describe() const
{
    return { place.getFullPathName(), mark, (isUsers ? ofTheUser : wasNoted ? ofThePackage : "") + linkedFolder };
}

File BroughtFiles::replace (Replaced one, const std::function<File (const File&)>& moveAway)
{
    if (! begun)
        begun.emplace (replacing, juce::StringArray (package.getFullPathName()));

    one.linkedFolder = desktop::BringingBack::findLinkedFolder (one.place);
    one.mark = desktop::MovedAway::markOf (one.place);
    begun->add (one.describe());
    one.now = moveAway (one.place);

    if (one.now != File())
        replaced.push_back (one);

    return one.now;
}

String BroughtFiles::settle()
{
    juce::StringArray told;

    desktop::BegunJob::settle (replacing, [&] (const juce::StringArray& note)
    {
        const File package (note[0]);
        desktop::MovedAway movedAway;
        std::vector<Replaced> all;
        bool areNoted = true;
        std::map<File, bool> away;    // folders whose drives are, or have given their names to others
        const auto isAway = [&] (const String& path)
        {
            const File place (path);
            const auto [known, isNew] = away.try_emplace (place.getParentDirectory());
            return isNew ? known->second = Utilities::isFileOnMissingDrive (place) : known->second;
        };
        int numAway = 0, number = 0;

        for (int i = 1; i + 2 < note.size(); i += 3, ++number)
            numAway += isAway (note[i]) ? 1 : 0;

        if (numAway > 0 && numAway == number)
            return false;

        {
            BroughtFiles brought (package);

            for (int i = 1; i + 2 < note.size(); i += 3)
            {
                const File place (note[i]);
                const auto whose = note[i + 2].upToFirstOccurrenceOf ("/", false, false);

                if (const bool isWaiting = isAway (note[i]); isWaiting || desktop::MovedAway::markOf (place) != note[i + 1])
                    all.push_back ({ place, isWaiting ? File() : movedAway.find (place, note[i + 1]), whose == ofTheUser,
                                     whose == ofThePackage, note[i + 2].substring (whose.length()), note[i + 1], isWaiting });
                else if (whose == ofThePackage)    // it is back, or never went
                    brought.add (place);
            }

            for (const auto& one : all)
                brought.earlier.insert (one.place);

            brought.replaced = all;
            areNoted = brought.isStored();
        }

        const bool areAllBack = std::ranges::all_of (all, [] (auto& one)
        {
            return one.isWaiting || (one.place.exists() && ! one.now.exists());
        });
        told.add ("The install of " + package.getFileName().quoted() + " was interrupted. "
                  + (areAllBack ? "What it had replaced is back." : "Some of what it had replaced is in the trash, or has a new name."));
        return areNoted;
    });

    return told.joinIntoString ("\n\n");
}

bool BroughtFiles::write (const File& target, const std::function<bool()>& writing)
{
    desktop::NotedWrites noted (*this, desktop::NotedWrites::replaced);
    noted.makeWay = [this] (auto& written, auto& there) { return makeWay (there, written); };
    return mayHave (target) && makeFolder (target.getParentDirectory()) && writing();
}

String BroughtFiles::tellRenamed() const
{
    constexpr int mostShown = 5;
    juce::StringArray told;

    if (! newNames.isEmpty())
        told.add ("What you have changed since the last install has a new name:\n" + firstLines (newNames, mostShown));

    if (! othersAway.isEmpty())
        told.add ("Files that you had of " + package.getFileName().quoted() + " before are in the trash, or have a new name where the drive "
                  "has none:\n" + firstLines (othersAway, mostShown));

    if (! leftAway.isEmpty())
        told.add ("Files that you had kept of others had the places of " + package.getFileName().quoted() + ". They are in the trash, or "
                  "have a new name where the drive has none:\n" + firstLines (leftAway, mostShown));

    return told.joinIntoString ("\n\n");
}

// A volume, or a package, with the fonts that it has installed for all programs, or found installed.
struct OwnerOfFonts
{
    String disc;
    File package {};    // none: it is a disc's volume

    bool asksAboutThem() const    { return package != File() && ! isOfTemplates (package); }

    void note (const File& installed) const
    {
        if (package == File())
        {
            MadeForVolume (disc).add (installed);
            return;
        }

        BroughtFiles brought (package);
        brought.add (installed);
        brought.keep();
    }
};

static std::map<File, OwnerOfFonts> findFoldersOfFonts()
{
    std::map<File, OwnerOfFonts> folders;

    for (const auto& volume : MyProductsDB::getMyProducts())
        if (! volume.isDownloaded && File::isAbsolutePath (volume.catalogFolder))
        {
            const bool areFonts = ProductLine::named (volume.productName).catalog.form == CatalogTraits::Form::fonts;
            const File folder (volume.catalogFolder);
            folders[areFonts ? folder : folder.getChildFile ("Fonts")] = { volume.previewDiscId };
        }

    for (const auto& name : KorvaneDB::textsOf ("SELECT DISTINCT qff_file_name FROM Tz_Download_Contents"))
        if (const auto package = KorvaneDB::findPackage (name); package != File())
            folders[isOfTemplates (package) ? package.withFileExtension ({}).getChildFile ("Fonts")
                                            : File (Utilities::getDefaultKorvane3CatalogPath())
                                                  .getChildFile (package.getFileNameWithoutExtension())] = { {}, package };
    return folders;
}

using FontsOfOthers = std::vector<std::pair<File, OwnerOfFonts>>;

static FontsOfOthers findFontsOfOthers()
{
    FontsOfOthers fonts;

    for (const auto& [folder, owner] : findFoldersOfFonts())
        for (const auto& font : findFontsIn (folder))
            fonts.emplace_back (font, owner);

    return fonts;
}

// It goes with the last one who has the very same, whatever he calls it.
static bool leaveFontToOthers (const File& font, const FontsOfOthers& others)
{
    bool isTheirs = false;

    for (const auto& [file, owner] : others)
        if (file.hasIdenticalContentTo (font))
        {
            owner.note (font);
            isTheirs = true;
        }

    return isTheirs;
}

// Theirs weren't installed when these had brought the family already.
static void installFontsInPlaceOf (const std::set<File>& going, FontsOfOthers others)
{
    std::erase_if (others, [] (auto& other) { return other.second.asksAboutThem(); });
    std::vector<File> files;

    for (const auto& [file, owner] : others)
        files.push_back (file);

    const auto install = [] (const File& file, const OwnerOfFonts& owner)
    {
        const FontHandler font (file);
        const auto installed = desktop::Fonts::folder().getChildFile (file.getFileName());

        if (! font.IsFontInstalled() && font.installUnasked() && installed.hasIdenticalContentTo (file))
            owner.note (installed);
    };

    for (const auto& font : going)
        if (desktop::Fonts::isAnyOfFamilyOf (font, files))    // mostly there is none
            for (const auto& [file, owner] : others)
                if (desktop::Fonts::isAnyOfFamilyOf (font, { file }))
                    install (file, owner);
}

// The catalog knows a download by its name alone, but the user may keep another of that name in a second watch folder. Templates and
// plug-ins come from wherever he has them, and that can be a folder above their files.
bool BroughtFiles::isBesideNamesake (const File& file) const
{
    if (! package.hasFileExtension ("tzd"))
        return false;

    for (auto folder = file.getParentDirectory(); ! folder.isRoot(); folder = folder.getParentDirectory())
        if (const auto nearest = folder.getChildFile (package.getFileName()); nearest.existsAsFile())
            return nearest != package && ! contains (nearest);

    return false;
}

// The user has copied templates to another drive: what lies around another description of them is a copy, as of any volume.
bool BroughtFiles::isInOtherCopy (const File& file) const
{
    if (! isOfTemplates (package))
        return false;

    for (auto folder = file; ! folder.isRoot() && folder != package.withFileExtension ({}); folder = folder.getParentDirectory())
        if (earlier.contains (folder.getChildFile (templatesDescription)))
            return true;

    return false;
}

void BroughtFiles::leaveToOthers()
{
    std::vector<File> going;

    for (const auto* notes : { static_cast<MadeFiles*> (this), &found })
        for (const auto& file : notes->getFiles())
            if (notes->contains (file))
                going.push_back (file);

    auto theirs = others->handOver (going);

    // One can bring another, which the user has installed since.
    for (const auto& installed : KorvaneDB::textsOf ("SELECT DISTINCT qff_file_name FROM Tz_Download_Contents"))
        if (const auto other = KorvaneDB::findPackage (installed); other != package && contains (other))
            theirs.insert (other);

    leave (theirs);
    found.leave (theirs);
    MadeFiles (Holders::listOfNeeded (getThing())).forget();
}

std::set<File> BroughtFiles::removeFonts (const std::vector<File>& fonts)
{
    const auto ofOthers = fonts.empty() ? FontsOfOthers() : findFontsOfOthers();    // most have none
    std::set<File> going, left;

    for (const auto& font : fonts)
        if (leaveFontToOthers (font, ofOthers))
            left.insert (font);
        else if (desktop::Fonts::remove (font.getFileName()))
            going.insert (font);

    installFontsInPlaceOf (going, ofOthers);
    left.insert (going.begin(), going.end());
    return left;
}

void BroughtFiles::leaveChangedSince (juce::Time begun, const String& whichFolder)
{
    for (auto* notes : { static_cast<MadeFiles*> (this), &found })
    {
        notes->leave (notes->findChangedSince (begun, File ("/"), {}));
        notes->leave (notes->findChangedSince (begun, package.withFileExtension ({}), whichFolder));
    }
}

bool BroughtFiles::removeAll()
{
    const auto isTexture = [this] (auto& file) { return file.hasFileExtension ("tzTexture;tzPattern") && contains (file); };
    const auto textures = filesIn (known(), isTexture);
    FormerTextures::note ({ textures.begin(), textures.end() });
    leaveToOthers();
    const auto isFont = [] (const File& file) { return file.getParentDirectory() == desktop::Fonts::folder(); };
    std::vector<File> fonts;

    for (const auto& file : getFiles())
        if (isFont (file) && contains (file))
            fonts.push_back (file);

    const auto formerFonts = removeFonts (fonts);
    const bool areInTrash = moveFoundToTrash();
    const auto linksAway = findLinksToDrivesAway();
    const auto isAway = [&] (const File& file)
    {
        return std::ranges::any_of (linksAway, [&] (auto& link) { return file.isAChildOf (link); });
    };
    std::set<File> staying;    // with the folders around them, which would take all along

    for (const auto& file : known())
        if (isFont (file) || isBesideNamesake (file) || isInOtherCopy (file) || isAway (file))
            for (auto place = file; ! place.isRoot() && staying.insert (place).second;)
                place = place.getParentDirectory();

    const auto leaving = filesIn (known(), [&] (auto& file) { return ! staying.contains (file); });
    const auto home = package.withFileExtension ({});
    const auto made = filesIn (leaving, [this] (auto& file) { return contains (file); });

    // An empty folder of the user's had its place, and he may go on using it.
    const bool wasThere = ! isNoted (home) && ! MadeFiles (isOfTemplates (package) ? templatesLeft : foldersLeft).isInPlace (home);

    if (! made.empty() && ! wasThere)
        MadeForVolume::moveToTrash (home, made);

    for (const auto& file : made)    // folders come before what they hold
        if ((wasThere || ! file.isAChildOf (home)) && file.exists())
            file.isDirectory() ? MadeForVolume::moveToTrash (file, made) : desktop::moveToTrash (file);

    MadeForVolume::leaveGone (*this, made);
    const bool isGone = remove (leaving);    // what has no trash

    const auto isOwnFolder = [&] (const File& folder)
    {
        return isOfTemplates (package) ? folder == home : package.hasFileExtension ("tzd") && folder.isAChildOf (package.getParentDirectory());
    };

    for (const auto& file : made)
        if (isOwnFolder (file) && file.isDirectory())
            MadeFiles (isOfTemplates (package) ? templatesLeft : foldersLeft).add (file);

    const auto doubtful = found.getFiles();
    found.leave (filesIn ({ doubtful.begin(), doubtful.end() }, [] (auto& file) { return ! file.exists(); }));
    leave (formerFonts);    // or others who bring the same ones would leave them to this package
    keep();
    return isGone && areInTrash;
}

bool BroughtFiles::moveFoundToTrash()
{
    const auto folder = package.withFileExtension ({});
    const auto files = found.getFiles(), links = getFiles();
    std::set<File> meant;

    if (wereFoundAgain)
        return true;

    for (const auto& file : files)
        if (found.contains (file) && ! contains (file) && ! mayBeOfUser (file))    // else it was installed again
            for (auto place = file; place.isAChildOf (folder); place = place.getParentDirectory())
                meant.insert (place);

    found.leave (filesIn ({ files.begin(), files.end() }, [&] (auto& file) { return file.isAChildOf (folder); }));

    if (meant.empty())
        return true;

    std::copy_if (links.begin(), links.end(), std::inserter (meant, meant.end()), [] (auto& file) { return file.isSymbolicLink(); });
    return MadeForVolume::moveToTrash (folder, meant);
}

//---- Packages of earlier versions

// These lists have a line for each file, and for each folder that was made for it: relative to the package's folder, or a whole path. A
// package could smuggle lines into them, so a download's file must be what the package holds. One that came with somebody else's settings
// can name any file of the user's.
void BroughtFiles::takeOverList (const File& package)
{
    const auto list = File (Utilities::getSkinSpecificFolder()).getChildFile ("Packages/" + package.getFileName() + ".txt");

    if (! list.existsAsFile() || ! desktop::folderOrigin::mayHoldFromBefore (desktop::Folders::maker()))
        return;

    const auto recorded = KorvaneDB::GetWatchFolderPathOnQFF (package.getFileName());
    const File place (File::isAbsolutePath (recorded) ? File (recorded) : package.getParentDirectory());
    QFFileReader reader;
    reader.LoadFile (place.getChildFile (package.getFileName()).getFullPathName());

    const auto isFromPackage = [&, entries = reader.getContentDescription()] (const File& file)
    {
        return ! package.hasFileExtension ("tzd") || file.isDirectory() || std::any_of (entries.begin(), entries.end(), [&] (auto& entry)
        {
            return entry.name.fromLastOccurrenceOf ("\\", false, false).equalsIgnoreCase (file.getFileName())
                && (juce::int64) (entry.end - entry.begin) == file.getSize();
        });
    };

    // The list was written last. What has changed since is the user's.
    const auto isChanged = [written = list.getLastModificationTime()] (const File& file)
    {
        return ! file.isDirectory() && file.getLastModificationTime() > written;
    };

    juce::StringArray lines;
    list.readLines (lines);

    if (package.hasFileExtension ("tzplugin"))    // the program's own copy, which isn't listed
        lines.add (package.getFullPathName());

    for (const auto& line : lines)
        if (const auto file = File::isAbsolutePath (line) ? File (line) : ForeignName (line, ForeignName::path).in (place);
            file.exists() && isFromPackage (file) && ! isChanged (file))
            add (file);

    list.deleteFile();
}

// The templates' own description is written last. What has changed since is the user's, and so is what is much older: he puts films of his
// own into the places of clips, and copies keep their time.
static bool isFromInstall (const File& file, const File& description)
{
    const auto installed = description.getLastModificationTime(), written = file.getLastModificationTime();
    return written <= installed && installed - written < juce::RelativeTime::days (1)
        && file.getCreationTime() <= description.getCreationTime();    // here that is when it came to its place, or was changed
}

// It says which files the templates have. Any package could put one into a folder of the user's, so it counts only where the catalog says
// that they lie, and for nothing behind a link. Where they were found again another install may replace them, and no uninstall takes them.
void BroughtFiles::takeOverTemplates (const File& folder)
{
    if (! wereFoundAgain && ! desktop::folderOrigin::mayHoldFromBefore (desktop::Folders::maker()))
        return;

    const auto recorded = KorvaneDB::GetWatchFolderPathOnQFF (package.getFileName());

    if (! File::isAbsolutePath (recorded) || File (recorded) != package.getParentDirectory()
         || MadeFiles (MadeForVolume::listOfUsers (folder.getFileName())).leadsElsewhere (folder))
        return;

    const auto description = folder.getChildFile (templatesDescription);
    const auto project = description.existsAsFile() ? xml::parseForeign (description) : nullptr;
    const auto* sources = project != nullptr ? xml::child (*project, "Sources") : nullptr;

    const auto take = [&] (const File& file)
    {
        // Whoever has sent the templates can have put a link there, or in their folder's place.
        if (! file.exists() || ! isFromInstall (file, description)
             || desktop::usersLinks::findOther (file.getParentDirectory(), folder.getParentDirectory()) != File())
            return;

        for (auto above = file.getParentDirectory(); above.isAChildOf (folder) || above == folder; above = above.getParentDirectory())
            add (above);

        file.isSymbolicLink() && ! wereFoundAgain ? add (file) : found.add (file);
    };

    if (project != nullptr)
        take (description);

    std::set<String> names;

    if (sources != nullptr)
        for (const auto* source : sources->getChildIterator())
        {
            const ForeignName location (xml::attribute (*source, "ExtractLocation").trim(), ForeignName::path);
            const ForeignName name (xml::attribute (*source, "FileName").trim());
            const auto file = name.in (location.isEmpty() ? folder : location.in (folder));
            take (file);
            names.insert (file.getFileNameWithoutExtension());

            if (const auto link = file.getParentDirectory().getSiblingFile (name.text()); file != File() && link.isSymbolicLink())
                take (link);
        }

    // Heads of its films for other frame rates came from beside the package, and the description doesn't name them.
    const auto heads = folder.getChildFile (folderOfMovieHeaders);

    for (const auto& head : heads.findChildFiles (File::findFiles, false, "*.mov", File::FollowSymlinks::no))
        if (names.contains (head.getFileNameWithoutExtension().upToLastOccurrenceOf ("_", false, false)) && MoviePatch::isOne (head))
            take (head);
}
