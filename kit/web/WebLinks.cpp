/*
 * Finds out where the links document is, gets it, and stores its links in the members of a single
 * shared object. loadAllPathsFromXML() doesn't wait for a server: a ServersDocument downloads in
 * the background and fills the members on arrival. waitForAllPaths() does the same work at once
 * and blocks meanwhile. Both ways put a server's text through parse(), which decides whether it
 * counts, and end in readLinksBelow().
 */
#include <kit/web/WebLinks.h>
#include <kit/system/DesktopRequests.h>
#include <kit/web/K3URLDownload.h>
#include <linkpipe/Linkpipe.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/SignedList.h>

using juce::File;
using juce::String;

KvPathsManager* KvPathsManager::instance = nullptr;

KvPathsManager* KvPathsManager::getInstance()
{
    if (instance == nullptr)
        instance = new KvPathsManager();

    return instance;
}

void KvPathsManager::destroyInstance()    { delete instance; }

// This page holds until a document names another.
KvPathsManager::KvPathsManager() : TzDownloadContentURL (installation::downloadsPage()) {}
KvPathsManager::~KvPathsManager()    { instance = nullptr; }

static File getResource (const String& name)    { return desktop::Folders::resources (desktop::Program::korvane).getChildFile (name); }
static bool isOnServer (const String& address)  { return address.contains ("://"); }

// Of a server, or the name of a file beside Paths.xml.
static String getAddress()
{
    // The installation's setting goes first, then Paths.xml, then the standard address. A
    // Paths.xml with another root tag is passed over.
    if (const auto address = installation::linksDocument(); address.isNotEmpty())
        return address;

    if (const auto root = xml::parseForeign (getResource ("Paths.xml")); root != nullptr && xml::hasTag (*root, "AllPathsXmlPath"))
    {
        const auto address = root->getAllSubText().trim();
        return address.isNotEmpty() ? address : root->getAttributeValue (0);
    }

    return "http://" + installation::linksHost() + "/software/korvane3/automatic_updates/media/AllPaths.xml";
}

// It chooses all other addresses. So it is signed, unless it came by a way on which nobody can change it.
static std::unique_ptr<juce::XmlElement> parse (const String& text, const String& address)
{
    if (address.startsWithIgnoreCase ("https:") || Linkpipe::isOnThisMachine (address.fromFirstOccurrenceOf ("://", false, false)))
        return xml::parseForeign (text);

    auto list = desktop::SignedList::read (text, desktop::SignedList::links);

    // Empty text means that nothing arrived, so there is no signature to complain of.
    if (list == nullptr && text.isNotEmpty())
        juce::Logger::writeToLog ("The web links at " + address + " don't count: they are neither signed nor come by https.");

    return list;
}

std::unique_ptr<juce::XmlElement> KvPathsManager::readLinksDocument()
{
    const auto address = getAddress();
    return isOnServer (address) ? parse (CocoaK3Utils::GetContentsOfURL (address), address) : xml::parseForeign (getResource (address));
}

// Excuses of a server can be documents, too.
static bool hasLinks (const juce::XmlElement& element)
{
    // Looks through the whole tree, the element itself last. An empty "WebLinks" is enough.
    for (const auto* child : element.getChildIterator())
        if (hasLinks (*child))
            return true;

    return xml::hasTag (element, "WebLinks");
}

// Owned by the manager it writes to, so it can't outlive it; its end also cancels a running
// download.
struct KvPathsManager::ServersDocument : K3URLDownload
{
    ServersDocument (KvPathsManager& m, const String& address) : K3URLDownload (TransferLimit::list()), manager (m)
    {
        // Address and destination have to be set before the start, which copies them.
        SetURL (address);
        SetDowloadDestination (File::getSpecialLocation (File::tempDirectory).getFullPathName(), "AllPaths.xml");
        StartDownload();
    }

    void DownloadComplete() override
    {
        const auto document = parse (GetDownloadDestination().loadFileAsString(), GetURL());

        // A document that can be read but has no "WebLinks" counts as a failure, and the members
        // stay as they were.
        if (document != nullptr && hasLinks (*document))
            manager.readLinksBelow (*document);
        else
            hasFailed = true;

        // The file is only a stop on the way and goes in either case.
        GetDownloadDestination().deleteFile();
    }

    void DownloadFailedWithError() override    { hasFailed = true; }

    KvPathsManager& manager;
    bool hasFailed = false;
};

// Also false before a download was started and while one runs, so false doesn't mean that the
// links are there. A local file that can't be read isn't reported here.
bool KvPathsManager::haveFailed() const    { return serversDocument != nullptr && serversDocument->hasFailed; }

void KvPathsManager::loadAllPathsFromXML()
{
    const auto address = getAddress();

    if (isOnServer (address))
        serversDocument = std::make_unique<ServersDocument> (*this, address);
    else if (const auto document = xml::parseForeign (getResource (address)))
        readLinksBelow (*document);
}

void KvPathsManager::waitForAllPaths()
{
    // Null leaves the members unchanged, and haveFailed() doesn't tell of it.
    if (const auto document = readLinksDocument())
        readLinksBelow (*document);
}

void KvPathsManager::readLinksBelow (const juce::XmlElement& element)
{
    for (auto* child : element.getChildIterator())
    {
        // Children are stored when their parent is "WebLinks", at whatever depth; the walk goes on
        // below them too.
        if (xml::hasTag (element, "WebLinks"))
            setWebLinksAttributes (*child);

        readLinksBelow (*child);
    }
}

void KvPathsManager::setWebLinksAttributes (const juce::XmlElement& link)
{
    // The first attribute is the index and the second the address: "3" and an address fill entry
    // 3. A later link with the same index replaces the earlier one.
    if (xml::hasTag (link, "NWXPreviewsURL"))    // by position: their names were never agreed on
        NWXPreviewsURL[link.getAttributeValue (0).getIntValue()] = link.getAttributeValue (1);

   // Each key of the list becomes one comparison and one assignment, so a new link needs an entry
   // in KORVANE_WEB_LINKS and no change here.
   #define KORVANE_SET_LINK(name) if (xml::hasTag (link, #name)) name = link.getAllSubText().trim();
    KORVANE_WEB_LINKS (KORVANE_SET_LINK)
   #undef KORVANE_SET_LINK
}

String KvPathsManager::getNWXPreviewsUrl (int index) const
{
    // find() leaves the map as it is; an unknown index gives an empty text.
    const auto found = NWXPreviewsURL.find (index);
    return found == NWXPreviewsURL.end() ? String() : found->second;
}
