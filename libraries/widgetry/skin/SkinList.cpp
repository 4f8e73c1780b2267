/*
 * Holds the list of skins twice: as the XML tree, which is what gets edited and saved, and as
 * plain records read from it for the callers. The constructor loads the tree and fills the
 * records. Each change edits the tree and ends in write(), which reads the records anew before it
 * saves, so they follow the tree even when saving fails.
 */
#include <widgetry/skin/SkinList.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Folders.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;
using juce::XmlElement;

static const char* const typeFromWeb = "Tessary";

static juce::File listFile()                                       { return SkinSelector::getSkinsFolder().getChildFile ("skins.xml"); }
static String nameOf (const XmlElement& skin)                      { return xml::attribute (skin, "Name"); }
static bool isNamed (const XmlElement& skin, const String& name)   { return nameOf (skin).equalsIgnoreCase (name); }

// Attributes keep the spelling with which the file has them.
static void set (XmlElement& skin, const char* name, const String& value)
{
    // A file with "currentskin" keeps that one attribute. Adding "CurrentSkin" beside it would
    // leave two, with different values.
    for (int i = 0; i < skin.getNumAttributes(); ++i)
        if (skin.getAttributeName (i).equalsIgnoreCase (name))
            return skin.setAttribute (juce::Identifier (skin.getAttributeName (i)), value);

    skin.setAttribute (name, value);
}

SkinList::SkinList()
{
    // Before the first start has copied the shipped files, their list holds.
    const auto shipped = desktop::Folders::resources (desktop::Program::korvane).getChildFile ("Shared/Skins/skins.xml");
    root = xml::parseForeign (listFile().existsAsFile() ? listFile() : shipped);

    // XML with another root counts as no list: the records stay empty and every change answers
    // false.
    if (root != nullptr && ! xml::hasTag (*root, "Skins"))
        root.reset();

    read();
}

// The pointers belong to root. They are gathered before anything is changed, so callers can remove
// children while they loop over the result.
std::vector<XmlElement*> SkinList::elements() const
{
    std::vector<XmlElement*> found;

    if (root != nullptr)
        for (auto* e : root->getChildIterator())
            if (xml::hasTag (*e, "Skin"))
                found.push_back (e);

    return found;
}

void SkinList::read()
{
    skins.clear();

    for (auto* e : elements())
        skins.push_back ({ nameOf (*e), xml::attribute (*e, "Type"), xml::attribute (*e, "Version"), xml::intAttribute (*e, "size"),
                           xml::boolAttribute (*e, "CurrentSkin"), xml::boolAttribute (*e, "Downloaded"),
                           xml::attribute (*e, "zipFile"), xml::attribute (*e, "Preview") });
}

// The target is always listFile(), even if the tree came from the shipped list. Without a root the
// folder isn't created either.
bool SkinList::write()
{
    read();
    return root != nullptr && listFile().getParentDirectory().createDirectory() && desktop::UnfinishedFile::write (listFile(), *root);
}

// Points into the records, so the result holds only until the next change, which refills them.
// Null when no skin has the name; case doesn't matter.
const SkinsData* SkinList::find (const String& name) const
{
    const auto found = std::find_if (skins.begin(), skins.end(), [&] (auto& skin) { return skin.name.equalsIgnoreCase (name); });
    return found != skins.end() ? &*found : nullptr;
}

bool SkinList::setCurrent (const String& name)
{
    // Every entry is written, not just the chosen one, so that the former choice is cleared. A
    // name that isn't in the list leaves no skin current.
    for (auto* e : elements())
        set (*e, "CurrentSkin", isNamed (*e, name) ? "true" : "false");

    return write();
}

bool SkinList::setDownloaded (const String& name, bool isOnDisk)
{
    for (auto* e : elements())
        if (isNamed (*e, name))
            set (*e, "Downloaded", isOnDisk ? "true" : "false");

    return write();
}

bool SkinList::removeFromWeb (const String& name)
{
    for (auto* e : elements())
    {
        if (isNamed (*e, name) && xml::attribute (*e, "Type").equalsIgnoreCase (typeFromWeb))
        {
            root->removeChildElement (e, true);
            break;
        }
    }

    return write();
}

bool SkinList::removeNotDownloaded()
{
    for (auto* e : elements())
    {
        if (! xml::boolAttribute (*e, "Downloaded") && ! isNamed (*e, "Default"))
            root->removeChildElement (e, true);
    }

    return write();
}

bool SkinList::addFromWeb (const std::vector<SkinsData>& found)
{
    for (auto& skin : found)
    {
        // The name must be fit for a folder: "a/b" and ".." are passed over, and the rest are
        // still added.
        if (root == nullptr || skin.name.isEmpty() || skin.name.containsAnyOf ("/\\") || skin.name.containsOnly ("."))
            continue;

        auto* e = root->createNewChildElement ("Skin");
        e->setAttribute ("Name", skin.name);
        e->setAttribute ("Type", skin.type);
        e->setAttribute ("Version", skin.version);
        e->setAttribute ("CurrentSkin", "0");
        e->setAttribute ("Downloaded", "0");
        e->setAttribute ("size", skin.size);
        e->setAttribute ("zipFile", skin.zipFile);
        e->setAttribute ("Preview", skin.preview);
    }

    return write();
}
