/*
 * Tells whether a song's volume has layered previews on the web, and downloads them, one file for
 * each song. The list of volumes is asked for when a song of that list is first looked up. Until
 * it has arrived the answer is no, and a change message then tells that it is worth asking again.
 * A running download is an entry in the downloads map under its target file, and both its end and
 * a cancellation remove that entry.
 */
#include <korvane3/products/songs/LayeredPreviews.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/KvProductData.h>
#include <korvane3/preview/K3MovieDownloadStack.h>
#include <kit/files/FileNames.h>
#include <kit/web/K3URLDownload.h>
#include <kit/web/KvPathsManager.h>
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
        // Whatever is neither kLayerhum nor kPsalmhum gets the TC links, so a further line of
        // songs needs a case of its own here.
        return line == kLayerhum ? Links { links.LHMAvailableLayeredPreviewsXmlUrl, links.LHMLayeredWebPreviewsFileName }
             : line == kPsalmhum ? Links { links.PHMAvailableLayeredPreviewsXmlUrl, links.PHMLayeredWebPreviewsFileName }
                                 : Links { links.TCAvailableLayeredPreviewsXmlUrl, links.TCLayeredWebPreviewsFileName };
    }
}

// One list of volumes, which it loads into its own temporary file and keeps as a map from volume
// number to yes or no.
struct LayeredPreviews::VolumeList : K3URLDownload
{
    VolumeList (LayeredPreviews& o, const String& address) : owner (o)
    {
        SetURL (address);
        SetDowloadDestination (file.getFile().getParentDirectory().getFullPathName(), file.getFile().getFileName());
    }

    void DownloadComplete() override
    {
        if (const auto document = xml::parseForeign (file.getFile()))
            readVolumes (*document, available);

        owner.sendChangeMessage();
    }

    // Taking the mark back lets the next isAvailable start the list again.
    void DownloadFailedWithError() override    { isAsked = false; }

    LayeredPreviews& owner;
    const juce::TemporaryFile file { ".xml" };
    std::map<int, bool> available;
    bool isAsked = false;
};

struct LayeredPreviews::Download : K3URLDownload
{
    explicit Download (LayeredPreviews& o) : owner (o) {}

    void DownloadComplete() override           { end (owner, GetDownloadDestination()); }
    void DownloadFailedWithError() override    { end (owner, GetDownloadDestination()); }

    // The erase destroys the Download whose callback is running, so nothing after it may use that
    // object's members. Success and failure both end here and listeners get only the file, so they
    // have to see for themselves whether it has come.
    static void end (LayeredPreviews& previews, const File& file)
    {
        previews.downloads.erase (file);
        previews.listeners.call ([&] (Listener& listener) { listener.downloadEnded (file); });
    }

    LayeredPreviews& owner;
};

LayeredPreviews::LayeredPreviews() = default;
LayeredPreviews::~LayeredPreviews() = default;

File LayeredPreviews::getFile (const KvProductData& song)
{
    return K3MovieDownloadStack::getDownloadFolder().getChildFile (Utilities::asFileName (song.getItemID()) + ".lhm");
}

String LayeredPreviews::getAddress (const KvProductData& song)
{
    // The folder is an address already, so only its spaces are replaced: full escaping would spoil
    // its colon and slashes. The names are escaped whole, and "Vol 41: Grace" adds "%20Grace",
    // with the space after the colon.
    const auto escaped = [] (const String& text) { return juce::URL::addEscapeChars (text, true); };
    return linksOf (song.productType).folder.replace (" ", "%20") + escaped (song.volumeName.fromFirstOccurrenceOf (":", false, false))
            + "/Layered%20Previews/" + escaped (song.getItemID()) + ".lhm";
}

//---- Which volumes have some

// The attributes count by their place: the volume's number, and whether it has them.
void LayeredPreviews::readVolumes (const juce::XmlElement& element, std::map<int, bool>& available)
{
    // A volume element with the values 41 and true sets available[41] to true. With one attribute
    // alone it is false, and a later element of the same number wins.
    if (xml::hasTag (element, "volume"))
        available[element.getAttributeValue (0).getIntValue()] = element.getNumAttributes() > 1 && element.getBoolAttribute (element.getAttributeName (1));

    for (const auto* child : element.getChildIterator())
        readVolumes (*child, available);
}

bool LayeredPreviews::isAvailable (const KvProductData& song)
{
    const auto links = linksOf (song.productType);

    // Without a folder for this line there is nothing to ask, and no list is made.
    if (links.folder.isEmpty())
        return false;

    const auto address = (links.folder + links.list).replace (" ", "%20");
    auto& list = lists[address];

    if (list == nullptr)
        list = std::make_unique<VolumeList> (*this, address);

    // The mark is set before the start, so repeated questions don't start the same list again
    // while it loads or once it is there.
    if (! std::exchange (list->isAsked, true))
        list->StartDownload();

    // A number that the list doesn't name is entered as false, which readVolumes overwrites if the
    // list arrives later.
    return list->available[KorvaneDB::getVolNumberOnVolume (song.volumeName)];
}

//---- Downloads

bool LayeredPreviews::DownloadLayerPreviews (const KvProductData& song)
{
    const auto file = getFile (song);

    // A second request for a running download counts as a success and leaves the first alone.
    if (downloads.contains (file))
        return true;

    auto download = std::make_unique<Download> (*this);
    download->SetURL (getAddress (song));
    download->SetDowloadDestination (file.getParentDirectory().getFullPathName(), file.getFileName());

    // While the list of volumes is still on its way this returns false too, though it has set the
    // list going. The folder has to exist before the download starts. On false the new download is
    // dropped and downloads stays as it was.
    if (! isAvailable (song) || ! file.getParentDirectory().createDirectory() || ! download->StartDownload())
        return false;

    downloads[file] = std::move (download);
    return true;
}

// Destroying the download is what stops it. Listeners aren't called from here, and a song that
// isn't loading is ignored.
void LayeredPreviews::cancel (const KvProductData& song)    { downloads.erase (getFile (song)); }

std::optional<double> LayeredPreviews::getProgress (const KvProductData& song) const
{
    const auto found = downloads.find (getFile (song));
    // No value means that nothing is loading, which differs from a progress of 0.
    return found != downloads.end() ? std::optional (found->second->GetDownloadProgress()) : std::nullopt;
}
