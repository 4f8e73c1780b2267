/*
 * Reads the web links from an XML document into the members of a single shared object. The
 * document comes from a file beside Paths.xml or from a server, and the caller waits for it. The
 * tree is then walked, and the children of "WebLinks" elements are stored by their tags.
 */
#include <kit/web/KvPathsManager.h>
#include <kit/system/CocoaK3Utils.h>
#include <markupscan/XmlNames.h>
#include <platform/Folders.h>
#include <platform/InstallationSettings.h>

using juce::String;

KvPathsManager* KvPathsManager::instance = nullptr;

KvPathsManager* KvPathsManager::getInstance()
{
    if (instance == nullptr)
        instance = new KvPathsManager();

    return instance;
}

// The destructor clears the pointer, so a later getInstance() makes a new object. Without one,
// this does nothing.
void KvPathsManager::destroyInstance()    { delete instance; }

KvPathsManager::KvPathsManager() : TzDownloadContentURL (installation::downloadsPage) {}
KvPathsManager::~KvPathsManager()    { instance = nullptr; }

std::unique_ptr<juce::XmlElement> KvPathsManager::readLinksDocument()
{
    String address = "http://" + String (installation::linksHost) + "/software/korvane3/automatic_updates/media/AllPaths.xml";
    const auto pointer = desktop::Folders::resources (desktop::Program::korvane).getChildFile ("Paths.xml");

    if (const auto root = juce::parseXML (pointer); root != nullptr && xml::hasTag (*root, "AllPathsXmlPath"))
    {
        // The element's text goes before its first attribute.
        address = root->getAllSubText().trim();

        if (address.isEmpty())
            address = root->getAttributeValue (0);

        // Without "://" it is a file name: "Links.xml" is read from the folder of Paths.xml.
        if (address.isNotEmpty() && ! address.contains ("://"))
            return juce::parseXML (pointer.getSiblingFile (address));
    }

    return juce::parseXML (CocoaK3Utils::GetContentsOfURL (address));
}

void KvPathsManager::loadAllPathsFromXML()
{
    if (const auto document = readLinksDocument())
        readLinksBelow (*document);
}

void KvPathsManager::readLinksBelow (const juce::XmlElement& element)
{
    for (auto* child : element.getChildIterator())
    {
        // The parent's tag decides, so links count at any depth, also directly below a root named
        // "WebLinks".
        if (xml::hasTag (element, "WebLinks"))
            setWebLinksAttributes (*child);

        readLinksBelow (*child);
    }
}

void KvPathsManager::setWebLinksAttributes (const juce::XmlElement& link)
{
    if (xml::hasTag (link, "NWXPreviewsURL"))    // by position: their names were never agreed on
        NWXPreviewsURL[link.getAttributeValue (0).getIntValue()] = link.getAttributeValue (1);

   // Compares the tag with each key in turn. A key missing from the document leaves its member
   // alone, so TzDownloadContentURL keeps the constructor's value.
   #define KORVANE_SET_LINK(name) if (xml::hasTag (link, #name)) name = link.getAllSubText().trim();
    KORVANE_WEB_LINKS (KORVANE_SET_LINK)
   #undef KORVANE_SET_LINK
}

String KvPathsManager::getNWXPreviewsUrl (int index) const
{
    const auto found = NWXPreviewsURL.find (index);
    return found == NWXPreviewsURL.end() ? String() : found->second;
}
