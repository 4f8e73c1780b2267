/*
 * Keeps a list of volumes whose install isn't finished, each with the discs or folders still to
 * come as its children, and mirrors it in InstallSessions.xml. The list belongs to KvDataModel and
 * is filled from the file while it is empty; changes are made in the list first and then written
 * by store(). UpdateInstallSessionInfo turns jobs into entries, and GetCatalogManagerData turns
 * the entries of one volume back into jobs, with paths and sizes looked up anew in the catalog.
 */
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/ProgramFolders.h>
#include <markupscan/KeptDocument.h>
#include <platform/desktop/PlacesOfUser.h>

using juce::File;
using juce::String;

static std::vector<ProductDetail>& theList()    { return KvDataModel::getInstance()->GetInstallSessionInfo(); }
static File theFile()                           { return File (Utilities::GetPreferenceFilePath()).getChildFile ("InstallSessions.xml"); }

// Copies the name and version into the lambda, so the predicate doesn't depend on the lifetime of
// the volume it was made from. Jobs and list entries can both be compared, as only these two
// members are needed.
template <typename Volume>
static auto isVolume (const Volume& volume)
{
    return [name = volume.volumeName, version = volume.version] (const auto& other)
    {
        return other.volumeName.equalsIgnoreCase (name) && other.version.equalsIgnoreCase (version);
    };
}

// Jobs for a part of a volume name its folder elsewhere than those for the volume itself.
static bool isPart (InstallationType type)                 { return type == kInstallSourceDisc || type == kInstallPreviewFolder; }

// GetCatalogManagerData puts the folder back by the same choice, so the two have to stay in step,
// or a resumed job would have its folder in the wrong field.
static const String& folderOf (const MyProductData& job)
{
    return isPart (job.installationType) ? job.catalogFolder : job.relativeFolder;
}

//---- The file

void InstallSessionInfo::GetInstallSessionInfo()
{
    // A list with entries is never read over, as it may be newer than the file. While it is empty,
    // each call looks at the file again.
    const auto products = theList().empty() ? xml::readKept (theFile()) : nullptr;

    if (products == nullptr || ! products->hasTagName ("products"))
        return;

    // Works on the document, so it has to come before the folders are copied out of it. It is the
    // counterpart of noteHomeIn in store().
    desktop::PlacesOfUser::follow (*products);

    for (auto* element : products->getChildWithTagNameIterator ("volume"))
    {
        ProductDetail volume;
        volume.volumeName = element->getStringAttribute ("id");
        volume.version = element->getStringAttribute ("version");

        for (auto* entry : element->getChildIterator())
        {
            ProductDetail disc;
            disc.volumeName = volume.volumeName;
            disc.version = volume.version;
            disc.previewDiscId = entry->getStringAttribute ("id");
            disc.discNumber = entry->getIntAttribute ("num");
            disc.installationType = (InstallationType) entry->getIntAttribute ("installType");
            disc.previewInstallDir = entry->getStringAttribute ("previewInstallDir");
            disc.totalPreviewSize = entry->getDoubleAttribute ("prevSize");
            disc.totalSourceSize = entry->getDoubleAttribute ("srcSize");
            volume.children.push_back (std::move (disc));
        }

        // A volume without discs has nothing to go on with, and front() below needs at least one.
        if (volume.children.empty())
            continue;

        // The file has no disc id or number for the volume itself, so those of its first disc
        // stand in.
        volume.previewDiscId = volume.children.front().previewDiscId;
        volume.discNumber = volume.children.front().discNumber;
        theList().push_back (std::move (volume));
    }
}

static void store()
{
    // An empty list leaves no file behind, so the next start finds nothing to resume.
    if (theList().empty())
    {
        theFile().deleteFile();
        return;
    }

    // Nine significant digits keep rounding noise out of the file: 4700.372800000001 is written as
    // 4700.3728.
    const auto size = [] (double megabytes) { return String::formatted ("%.9g", megabytes); };
    juce::XmlElement products ("products");
    desktop::PlacesOfUser::noteHomeIn (products);

    for (const auto& volume : theList())
    {
        auto* element = products.createNewChildElement ("volume");
        element->setAttribute ("id", volume.volumeName);
        element->setAttribute ("version", volume.version);

        for (const auto& disc : volume.children)
        {
            auto* entry = element->createNewChildElement ("disc");
            entry->setAttribute ("id", disc.previewDiscId);
            entry->setAttribute ("num", disc.discNumber);
            entry->setAttribute ("installType", disc.installationType);
            entry->setAttribute ("previewInstallDir", disc.previewInstallDir);
            entry->setAttribute ("prevSize", size (disc.totalPreviewSize));
            entry->setAttribute ("srcSize", size (disc.totalSourceSize));
        }
    }

    xml::writeKeptList (theFile(), std::move (products));
}

// The menu shows what the program was ended with.
static const ProgramStep remembering { ProgramStep::windowShown, InstallSessionInfo::GetInstallSessionInfo };

//---- The list

int InstallSessionInfo::IsVolumeInstallationPaused (const String& name, const String& version)
{
    // Without this, a question asked before the list was filled would be answered with -1 even if
    // the file has the volume.
    GetInstallSessionInfo();
    ProductDetail volume;
    volume.volumeName = name;
    volume.version = version;
    const auto& list = theList();
    const auto found = std::find_if (list.begin(), list.end(), isVolume (volume));
    // The first entry gives 1, so a caller can test for a place above 0. A place holds only until
    // the list changes, as removing an entry moves those behind it up.
    return found != list.end() ? int (found - list.begin()) + 1 : -1;
}

void InstallSessionInfo::RemoveInstallSessionInfo (const String& name, const String& version)
{
    if (const int place = IsVolumeInstallationPaused (name, version); place > 0)
    {
        theList().erase (theList().begin() + place - 1);
        store();
    }
}

static ProductDetail discOf (const MyProductData& job)
{
    ProductDetail disc;
    disc.volumeName = job.volumeName;
    disc.version = job.version;
    disc.previewDiscId = job.previewDiscId;
    disc.discNumber = job.discNumber;
    disc.installationType = job.installationType;
    disc.previewInstallDir = folderOf (job);
    disc.totalPreviewSize = job.totalPreviewSize;
    disc.totalSourceSize = job.totalSourceSize;
    return disc;
}

void InstallSessionInfo::UpdateInstallSessionInfo (const std::vector<CatalogManagerData>& jobs)
{
    // The file has to be read before anything is added: once the list has an entry it isn't read
    // any more, and store() would replace what it held.
    GetInstallSessionInfo();
    auto& list = theList();

    for (const auto& job : jobs)
    {
        const auto disc = discOf (job.productRecord);
        auto volume = std::find_if (list.begin(), list.end(), isVolume (disc));

        // An unfinished job for a whole volume is noted only if isOfDisc accepts its disc.
        // Finished jobs pass, so that their entries can be taken out, and so do parts.
        if (! job.completed && ! isPart (disc.installationType) && ! isOfDisc (disc.volumeName, disc.previewDiscId))
            continue;

        if (volume == list.end())
        {
            // A finished job of a volume that isn't listed has nothing to take out.
            if (job.completed || ! KorvaneDB::isVolumeVersionAvailable (disc.volumeName, disc.version))
                continue;

            // The first job serves as the description of the volume too. The iterator is looked up
            // anew for each job, because an insertion can move the whole vector.
            volume = list.insert (list.end(), disc);
        }

        // The same disc can be listed several times for parts: folders "A" and "B" on one disc are
        // two entries, and finishing "A" leaves "B". Two jobs for whole volumes are the same as
        // soon as the disc ids agree.
        auto& discs = volume->children;
        const auto known = std::find_if (discs.begin(), discs.end(), [&] (const auto& other)
        {
            // Not each description of a volume tells where its previews lie on the disc.
            const bool areWhole = ! isPart (disc.installationType) && ! isPart (other.installationType);
            return other.previewDiscId.equalsIgnoreCase (disc.previewDiscId)
                && (areWhole || other.previewInstallDir.equalsIgnoreCase (disc.previewInstallDir));
        });

        // Adding what is known or removing what is unknown does nothing, so the same jobs can be
        // reported repeatedly.
        if (job.completed && known != discs.end())
            discs.erase (known);
        else if (! job.completed && known == discs.end())
            discs.push_back (disc);
    }

    // With discs 1 and 2 listed, finishing 1 leaves the volume with 2; finishing 2 empties it, and
    // it goes. This waits until after the loop, as a later job may still add a disc to an emptied
    // volume.
    std::erase_if (list, [] (auto& volume) { return volume.children.empty(); });
    store();
}

//---- Going on

InstallSessionInfo::Remaining InstallSessionInfo::GetCatalogManagerData (int place)
{
    Remaining result;

    // Place 0 and the -1 for a volume that isn't paused end here, with no jobs and sizes of 0.
    if (place < 1 || place > (int) theList().size())
        return result;

    const auto& volume = theList()[(size_t) place - 1];
    juce::StringPairArray values;

    for (auto* key : { "volumeDisplayName", "catalogFolder", "volumeType", "volumeNumber", "productIdentifier", "previewDiscId",
                       "totalPreviewSize",
                       "totalSourceSize", "volumeIdentifier" })
        values.set (key, {});

    KorvaneDB::GetVolumeAttributes (volume.volumeName, volume.version, values);
    const int product = values["productIdentifier"].getIntValue();
    const auto names = KorvaneDB::getProductNameForIdentifier (product);
    // The total starts with the volume's own previews, and those of its further preview discs are
    // added: 100 and two discs with 50 each make 200.
    result.total = values["totalPreviewSize"].getDoubleValue();
    ProductDetail previewDiscs;
    KorvaneDB::GetPreviewDiscInfo (values["volumeIdentifier"].getIntValue(), previewDiscs);

    for (const auto& disc : previewDiscs.children)
        result.total += disc.totalPreviewSize;

    auto folder = values["catalogFolder"];

    if (folder.isEmpty())    // it plays from the web by now, and the rest belongs beside what is there
        folder = MadeForVolume::findHidden (values["previewDiscId"]).getFullPathName();

    // A folder "/Media/Library/V1" gives "/Media/Library", so the remaining discs go beside what
    // is installed. Without any folder the default path is taken.
    const auto parent = folder.isNotEmpty() ? File (folder).getParentDirectory().getFullPathName()
                                            : Utilities::getDefaultKorvane3CatalogPath();
    const auto installed = parent + "/" + values["previewDiscId"];
    bool hasSources = false;

    for (const auto& disc : volume.children)
    {
        CatalogManagerData job;
        auto& record = job.productRecord;
        record.productIdentifier = product;
        record.productName = names.category;
        record.productDisplayName = names.displayName;
        record.volumeName = disc.volumeName;
        record.volumeDisplayName = values["volumeDisplayName"];
        record.volumeType = values["volumeType"];
        record.version = disc.version;
        record.volumeNumber = values["volumeNumber"].getIntValue();
        record.option = kPreviewsInstalled;
        record.previewDiscId = disc.previewDiscId;
        record.discNumber = disc.discNumber;
        record.installationType = disc.installationType;
        record.totalPreviewSize = disc.totalPreviewSize;
        record.totalSourceSize = disc.totalSourceSize;
        (isPart (disc.installationType) ? record.catalogFolder : record.relativeFolder) = disc.previewInstallDir;
        job.jobKind = kJobInstall;
        // This holds for whole volumes; the two kinds of parts replace it below. With parent
        // "/Lib", volume disc "V1" and preview folder "P2", the job gets "/Lib/V1/P2".
        job.installPath = parent;

        if (disc.installationType == kInstallPreviewFolder)
            job.installPath = installed + "/" + disc.previewInstallDir;

        if (disc.installationType == kInstallSourceDisc)
        {
            // The path also decides about the total: outside the volume's own Source folder for
            // this disc, the size of the disc is added separately.
            job.installPath = folderForSources (installed, disc.previewDiscId, disc.previewInstallDir);
            hasSources = true;

            // What lies on the disc of others isn't counted with the volume's sources.
            if (! File (job.installPath).isAChildOf (File (installed + "/Source/" + disc.previewDiscId)))
                result.total += disc.totalSourceSize;
        }

        // A job counts with the one size that fits its kind: a source disc with 300 of sources and
        // 20 of previews adds 300.
        result.remaining += disc.installationType == kInstallSourceDisc ? disc.totalSourceSize : disc.totalPreviewSize;
        result.jobs.push_back (std::move (job));
    }

    // Added once, however many source discs are left. When only previews remain, the sources stay
    // out, and the total covers previews alone.
    if (hasSources)
        result.total += values["totalSourceSize"].getDoubleValue();

    return result;
}
