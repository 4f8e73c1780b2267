/*
 * Finds out whether the web has the layered preview of a song, and has the download manager fetch
 * it. isAvailable loads one list of volumes for each address and answers from it, and a change
 * message tells when a list has come. DownloadLayerPreviews notes the request in asked, under the
 * address of the song, and puts it into the manager's queue. The manager's calls come back through
 * listsChanged, downloadCompleted and downloadFailed, which look the requests up by that address
 * and tell the watchers.
 */
#include <korvane3/products/songs/TrackDownloads.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/KvProductData.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>
#include <kit/web/K3URLDownload.h>
#include <kit/web/WebLinks.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>

using juce::File;
using juce::String;

namespace
{
    struct Links { String folder, list; };

    Links linksOf (ProductTypes line)
    {
        const auto& links = *KvPathsManager::getInstance();
        return line == kLayerhum ? Links { links.LHMAvailableLayeredPreviewsXmlUrl, links.LHMLayeredWebPreviewsFileName }
             : line == kPsalmhum ? Links { links.PHMAvailableLayeredPreviewsXmlUrl, links.PHMLayeredWebPreviewsFileName }
                                 : Links { links.TCAvailableLayeredPreviewsXmlUrl, links.TCLayeredWebPreviewsFileName };
    }
}

struct LayeredPreviews::VolumeList : K3URLDownload
{
    VolumeList (LayeredPreviews& o, const String& address) : K3URLDownload (TransferLimit::list()), owner (o)
    {
        SetURL (address);
        // The temporary file belongs to this list and is deleted along with it.
        SetDowloadDestination (file.getFile().getParentDirectory().getFullPathName(), file.getFile().getFileName());
    }

    void DownloadComplete() override
    {
        // Read into a map of its own, so that a broken or empty document leaves available as it
        // was.
        std::map<int, bool> listed;

        if (const auto document = xml::parseForeign (file.getFile()))
            readVolumes (*document, listed);

        if (listed.empty())    // an excuse. Whoever is told of a change asks again at once
            return DownloadFailedWithError();

        available = listed;
        owner.sendChangeMessage();
    }

    // The next isAvailable starts the download again. No change message is sent, so views that
    // wait for one don't ask in a circle.
    void DownloadFailedWithError() override    { isAsked = false; }

    LayeredPreviews& owner;
    const juce::TemporaryFile file { ".xml" };
    std::map<int, bool> available;
    bool isAsked = false;
};

static DQConnection& queue()    { return DQConnection::GetInstance(); }

LayeredPreviews::LayeredPreviews()     { queue().addListener (this); }
LayeredPreviews::~LayeredPreviews()    { DQConnection::removeListener (this); }

// Earlier versions kept it by the id alone, as does the download manager what an earlier run has asked for.
File LayeredPreviews::getFile (const KvProductData& song)
{
    const auto folder = K3MovieDownloadStack::getDownloadFolder(), file = folder.getChildFile (K3MovieDownloadStack::nameOf (song) + ".lhm"),
        before = folder.getChildFile (Utilities::asFileName (song.getItemID()) + ".lhm");
    // The older name is given only if it alone exists. With neither file there the new name is the
    // answer, which makes it the target of a download.
    return file.existsAsFile() || ! before.existsAsFile() ? file : before;
}

String LayeredPreviews::getAddress (const KvProductData& song)
{
    const auto escaped = [] (const String& text) { return juce::URL::addEscapeChars (text, true); };
    // The folder is an address already, so just its spaces are replaced; full escaping would spoil
    // its colon and slashes. Of the volume's name the part after the first colon counts: "A:Disc
    // 2" gives "Disc%202", and a name without a colon gives nothing.
    return linksOf (song.productType).folder.replace (" ", "%20") + escaped (song.volumeName.fromFirstOccurrenceOf (":", false, false))
            + "/Layered%20Previews/" + escaped (song.getItemID()) + ".lhm";
}

//---- Which volumes have some

// The attributes count by their place: the volume's number, and whether it has them.
void LayeredPreviews::readVolumes (const juce::XmlElement& element, std::map<int, bool>& available)
{
    // A volume with a single attribute is listed as having none. If a number occurs twice, the
    // later element wins.
    if (xml::hasTag (element, "volume"))
        available[element.getAttributeValue (0).getIntValue()] = element.getNumAttributes() > 1
                                                              && element.getBoolAttribute (element.getAttributeName (1));

    for (const auto* child : element.getChildIterator())
        readVolumes (*child, available);
}

bool LayeredPreviews::isAvailable (const KvProductData& song)
{
    const auto links = linksOf (song.productType);

    // Without a folder there is nothing to ask, and no list is created.
    if (links.folder.isEmpty())
        return false;

    const auto address = (links.folder + links.list).replace (" ", "%20");
    auto& list = lists[address];

    if (list == nullptr)
        list = std::make_unique<VolumeList> (*this, address);

    // The flag is set before the download starts, so a failure reported during the call can clear
    // it again.
    if (! std::exchange (list->isAsked, true))
        list->StartDownload();

    // A volume that the list doesn't name is entered here as false.
    return list->available[KorvaneDB::getVolNumberOnVolume (song.volumeName)];
}

//---- Downloads

bool LayeredPreviews::DownloadLayerPreviews (const KvProductData& song)
{
    const auto file = getFile (song);
    const File catalog (Utilities::getDefaultKorvane3CatalogPath());

    // The availability is tested first, so a song that the web doesn't have leaves no new folder
    // behind.
    if (! isAvailable (song) || Utilities::isOnMissingDrive (catalog) || ! file.getParentDirectory().createDirectory())
        return false;

    // Noted before the manager is called, so that any answer it gives during the call finds the
    // request. An older request for the same address is replaced, and wasListed starts again at
    // false.
    asked[getAddress (song)] = { file };
    queue().addListener (this);    // the connection may be a new one
    queue().SendForceMessage (song.getItemID(), getAddress (song), file.getParentDirectory());
    return true;
}

void LayeredPreviews::cancel (const KvProductData& song)
{
    // Taken out first, so when the queue loses the item, listsChanged no longer finds a request to
    // report as ended.
    asked.erase (getAddress (song));
    queue().RequestStopDownload (getAddress (song));
}

std::optional<double> LayeredPreviews::getProgress (const KvProductData& song) const
{
    // A paused item doesn't count as on its way and falls through to the requests below.
    if (const auto* item = queue().findInQueue (getAddress (song)); item != nullptr && item->state != DownloadDescription::kePause)
        return item->progress;

    const auto request = asked.find (getAddress (song));
    // Between the request and its first appearance in the queue the progress is 0. Once it has
    // been listed, absence from the queue means none.
    return request != asked.end() && ! request->second.wasListed ? std::optional (0.0) : std::nullopt;
}

// The user can take a download off the queue in its own list, too.
void LayeredPreviews::listsChanged()
{
    std::vector<File> gone;

    for (auto& [address, request] : asked)
    {
        const bool isListed = queue().findInQueue (address) != nullptr;
        // This stays true once set. It tells a request that has left the queue from one that
        // hasn't got there yet.
        request.wasListed = request.wasListed || isListed;

        if (request.wasListed && ! isListed && ! request.file.existsAsFile())
            gone.push_back (request.file);
    }

    for (const auto& file : gone)
        watchers.call (&Watcher::downloadEnded, file);
}

// The manager calls a file after its address. One that an earlier run asked for arrives too.
void LayeredPreviews::downloadCompleted (const DQConnection::Completion& done)
{
    // The request is removed and handed over in one step. For a download of an earlier run there
    // is none, and the file stays where the manager has put it.
    const auto wanted = asked.extract (done.url);
    const auto file = wanted ? wanted.mapped().file : done.file;

    // A failed move is just logged. The watchers hear of the end all the same, and have to look
    // whether the file exists.
    if (file != done.file && ! done.file.moveFileTo (file))
        juce::Logger::writeToLog (file.getFullPathName() + " can't be written");

    watchers.call (&Watcher::downloadEnded, file);
}

// It doesn't say which one: that has left the queue, or all stand still.
void LayeredPreviews::downloadFailed (const String&)
{
    // The loop runs over a copy, because it erases from asked, and a watcher may begin a new
    // download while it is being told. The request is erased before that call, so a watcher that
    // asks for its progress gets none.
    for (const auto& [address, request] : std::map (asked))
        if (const auto* item = queue().findInQueue (address); item == nullptr || item->state == DownloadDescription::kePause)
        {
            asked.erase (address);
            watchers.call (&Watcher::downloadEnded, request.file);
        }
}
