#include <korvane3/presets/SharedCopy.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/presets/TextureImporter.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/packages/TexturePackage.h>
#include <platform/media/PhotoRemarks.h>
#include <qffcodec/EntryStream.h>
#include <toolkit/ForeignName.h>

using juce::File;
using juce::MemoryBlock;
using juce::String;
using juce::XmlElement;

// By what it says, as each new effect could name one. Of a drive that is away only its attribute tells.
static bool isPlace (const XmlElement& element, const String& attribute, const String& value)
{
    static const juce::StringArray effects { "Folder or TzD path", "Change Overlay" };
    const auto home = File::addTrailingSeparator (File::getSpecialLocation (File::userHomeDirectory).getFullPathName());
    const auto root = value.upToFirstOccurrenceOf ("/", true, false), top = value.fromFirstOccurrenceOf ("/", false, false);

    return (home.length() > 1 && value.contains (home))
        || (root == "/" && (attribute == "path" || attribute == "fileName"
                             || (attribute == "value" && effects.contains (element.getStringAttribute ("name")))
                             || (top.indexOfChar ('/') > 0 && File ("/" + top.upToFirstOccurrenceOf ("/", false, false)).isDirectory())));
}

static bool forgetPlaces (XmlElement& element)
{
    bool hasChanged = false;

    for (int i = 0; i < element.getNumAttributes(); ++i)    // the text between two marks is one, too
        if (isPlace (element, element.getAttributeName (i), element.getAttributeValue (i)))
        {
            element.setAttribute (element.getAttributeName (i), String());
            hasChanged = true;
        }

    return hasChanged;
}

// The user has given a texture a name, and was shown no other: what his picture's file was called is his own.
static String withoutStem (const String& fileName)
{
    return "source" + (fileName.containsChar ('.') ? fileName.fromLastOccurrenceOf (".", true, false) : String());
}

static bool forgetFileName (XmlElement& element, const char* attribute)
{
    const auto name = element.getStringAttribute (attribute);
    const bool isOfUser = name.isNotEmpty() && name != withoutStem (name);

    if (isOfUser)
        element.setAttribute (attribute, withoutStem (name));

    return isOfUser;
}

// Fills and blends find their textures and patterns by ids.
static bool forgetFolders (XmlElement& element)
{
    bool hasChanged = forgetPlaces (element);

    if (const auto name = element.getStringAttribute ("name"), value = element.getStringAttribute ("value");
        name == "Pattern File name" || (name == "Custom Pattern File" && value.endsWithIgnoreCase (".tzTexture")))
        hasChanged = forgetFileName (element, "value") || hasChanged;

    for (auto* child : element.getChildIterator())
        hasChanged = forgetFolders (*child) || hasChanged;

    return hasChanged;
}

static bool change (XmlElement& element, const char* attribute, const String& value)
{
    const bool isOther = element.hasAttribute (attribute) && element.getStringAttribute (attribute) != value;

    if (isOther)
        element.setAttribute (attribute, value);

    return isOther;
}

// The user may have changed its name and his remarks since he saved it, be it in the form for sharing. What they were before is his own.
static bool forgetFormerWords (XmlElement& info, const File& package)
{
    const auto name = info.getStringAttribute ("presetName"), id = info.getStringAttribute ("UniqueID");
    const auto asFile = ForeignName::adapted (name);

    if (! asFile.isUsable())
        return false;

    const auto fileName = asFile.text() + package.getFileExtension();
    bool hasChanged = change (info, "FileName", fileName);

    if (auto* parents = info.getChildByName ("PARENTINFO"))
        for (auto* parent : parents->getChildIterator())
            if (parent->getStringAttribute ("uniqueID") == id)
                for (const auto& [attribute, value] : { std::pair ("fileName", fileName), { "presetName", name } })
                    hasChanged = change (*parent, attribute, value) || hasChanged;

    return hasChanged;
}

// Other work of his from which he made it. Nobody else can know that until he shares it, too.
static bool forgetOwnParents (XmlElement& info)
{
    auto* parents = info.getChildByName ("PARENTINFO");
    std::vector<XmlElement*> own;

    if (parents != nullptr)
        for (auto* parent : parents->getChildIterator())
            if (const auto id = parent->getStringAttribute ("uniqueID"); id != info.getStringAttribute ("UniqueID")
                 && NewKorvaneDB::wasMadeHere (id) && ! NewKorvaneDB::wasSharedFromHere (id))
                own.push_back (parent);

    for (auto* parent : own)
        parents->removeChildElement (parent, true);

    return ! own.empty();
}

static bool forgetFormerWordsIn (XmlElement& document, const XmlElement& info)
{
    auto* preset = document.getChildByName ("PresetData");
    auto* described = preset != nullptr ? preset->getChildByName ("Info") : nullptr;
    bool hasChanged = false;

    for (const auto& [attribute, now] : { std::pair ("name", "presetName"), { "description", "description" }, { "keywords", "keywords" } })
        if (described != nullptr && info.hasAttribute (now))
            hasChanged = change (*described, attribute, info.getStringAttribute (now)) || hasChanged;

    return hasChanged;
}

// None: nobody can tell what it gives away.
static std::optional<MemoryBlock> withoutPrivateWords (const MemoryBlock& text, const XmlElement& info)
{
    const auto document = xml::parseForeign (text.toString());

    if (document == nullptr)
        return {};

    if (const bool hadFolders = forgetFolders (*document); ! forgetFormerWordsIn (*document, info) && ! hadFolders)
        return text;

    juce::MemoryOutputStream changed;
    document->writeTo (changed);
    return changed.getMemoryBlock();
}

bool SharedCopy::makeReady (const File& package)
{
    QFFileReader reader;
    PackageWriter writer;
    writer.info = TextureImporter (package).getInfo();
    bool hasChanged = forgetFolders (writer.info);

    const bool isTexture = package.hasFileExtension ("tzTexture;tzPattern");
    const auto picture = writer.info.getStringAttribute ("FileName");

    if (isTexture)
    {
        writer.productId = TexturePackage::productId;
        hasChanged = forgetFileName (writer.info, "FileName") || hasChanged;
    }
    else
    {
        hasChanged = forgetFormerWords (writer.info, package) || hasChanged;
        hasChanged = forgetOwnParents (writer.info) || hasChanged;
        hasChanged = change (writer.info, originOfLetters, {}) || hasChanged;    // the name of a file of his
    }

    if (! reader.LoadFile (package.getFullPathName()))
        return false;

    for (const auto& entry : reader.getContentDescription())
    {
        const auto name = String (entry.name).replaceCharacter ('\\', '/').fromLastOccurrenceOf ("/", false, false);
        MemoryBlock data;

        if (const auto place = reader.Describe (name, entry.contentType))    // the mark of an author has no contents
            EntryStream (*place).readIntoMemoryBlock (data);

        auto ready = name.endsWithIgnoreCase (".xml") ? withoutPrivateWords (data, writer.info) : media::withoutRemarks (data);

        if (! ready || ready->isEmpty() != data.isEmpty())    // others would get it without its picture
            return false;

        hasChanged = hasChanged || *ready != data;
        const bool isPicture = isTexture && entry.contentType == QFFContentType::source && name == picture;
        writer.add (isPicture ? withoutStem (name) : name, entry.contentType, std::move (*ready));
    }

    return ! hasChanged || writer.write (package);
}
