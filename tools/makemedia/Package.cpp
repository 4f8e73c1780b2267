/*
 * Packs the media folders of one directory, together with XML documents made here, into a single
 * package. writePackage gathers the files, loads them into a QFFFileWriter and adds, in turn, a
 * font's glyph pictures, the description's entries, the catalog, the settings and the list of
 * files to unpack. listOfFiles starts that list and addEntries extends it, so it is added only
 * after both. The writer must have everything before WriteFile, and the media folders are deleted
 * last.
 */
#include <makemedia/Package.h>
#include <makemedia/Guide.h>
#include <makemedia/Outputs.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>
#include <qffcodec/EntryStream.h>
#include <qffcodec/QFFileReader.h>

using juce::File;
using juce::String;
using juce::XmlElement;

// The numbers go into the list as destLocation, so a new order of the names would change what the
// packages say.
enum Destination { notUnpacked, catalogFolder, presetFolder, besidePackage, textureFolder, folderOfPlugIn = 8 };

// listOfFiles takes the rows apart by position, so the order of the fields counts.
struct MediaFolder
{
    const char* name;
    QFFContentType type;
    Destination destination;
};

// Those of a font are the two after thumbnails.
static constexpr MediaFolder mediaFolders[] { { "Sources", QFFContentType::source, notUnpacked },
                                              { "Previews", QFFContentType::preview, besidePackage },
                                              { "Thumbnails", QFFContentType::thumbnail, besidePackage },
                                              { "Korvane3", QFFContentType::preview, catalogFolder },
                                              { "Fonts", QFFContentType::preview, presetFolder },
                                              { "Textures", QFFContentType::preview, textureFolder } };

// As with the item itself, the preview's suffix is written with its dot and the source's without.
static void addPart (XmlElement& item, const String& id, int kind, const char* previewSuffix, const char* sourceSuffix)
{
    auto& part = *item.createNewChildElement ("content");
    part.setAttribute ("id", id);
    part.setAttribute ("FType", kind);
    part.setAttribute ("preSFX", previewSuffix);
    part.setAttribute ("srcSFX", sourceSuffix);
}

// What the renderers ask, in the words of the settings document.
static void addSettings (const XmlElement& catalog, XmlElement& settings)
{
    // First the name in the catalog, then the one in the settings. An attribute that the catalog
    // lacks is still written, as an empty string.
    static constexpr std::pair<const char*, const char*> names[]
    {
        { "id", "id" }, { "contentType", "IType" }, { "resolution", "Res" }, { "resx", "RX" }, { "resy", "RY" }, { "frames", "Frames" },
        { "originalfps", "OPFPS" }, { "alphatype", "Alpha" }
    };

    for (const auto* element : catalog.getChildIterator())
    {
        if (element->hasTagName ("content"))
        {
            auto& item = *settings.createNewChildElement ("content");

            for (const auto& [name, setting] : names)
                item.setAttribute (setting, element->getStringAttribute (name));

            // The presence of a length is what marks a sound. It changes only the default
            // suffixes; those given in the catalog take precedence.
            const bool isSound = element->hasAttribute ("song_length");
            item.setAttribute ("Dur", element->getStringAttribute ("song_length"));
            item.setAttribute ("preSFX", element->getStringAttribute ("preSFX", isSound ? ".ogg" : ".mov"));
            item.setAttribute ("srcSFX", element->getStringAttribute ("srcSFX", isSound ? "wav" : "mov"));

            if (element->hasAttribute ("document"))
                addPart (item, element->getStringAttribute ("document"), 6, ".psd", "psd");

            // Each sound is known by the value of its first attribute, whatever that is called.
            // The last suffix is dropped: "take.one.wav" becomes "take.one".
            if (const auto* sounds = element->getChildByName ("additionalfilenames"))
                for (const auto* sound : sounds->getChildIterator())
                    addPart (item, sound->getAttributeValue (0).upToLastOccurrenceOf (".", false, false), 1, ".ogg", "wav");
        }

        // Goes down into groups and items alike but passes on the same settings, so items at any
        // depth end up side by side in one flat list.
        addSettings (*element, settings);
    }
}

// Decides the type of a package that isn't a font's, whether it gets settings, and whether its
// sources are enciphered.
static bool isDownload (const String& packageName)    { return packageName.endsWithIgnoreCase (".tzd"); }

// Documents, texts and guides that the description brings itself. One with a destination is unpacked there.
static void addEntries (QFFFileWriter& writer, const XmlElement& description, XmlElement& list)
{
    for (const auto* entry : description.getChildWithTagNameIterator ("entry"))
    {
        const auto name = entry->getStringAttribute ("name");
        const auto* document = entry->getFirstChildElement();
        // An entry that begins with an element is written as that element alone; one that begins
        // with text gives its whole text.
        const bool isDocument = document != nullptr && ! document->isTextElement();
        const auto type = entry->getIntAttribute ("type", (int) (isDocument ? QFFContentType::xml : QFFContentType::unknowncontent));
        const auto text = isDocument ? document->toString() : entry->getAllSubText();
        // A guide is made from the trimmed lines of the text, while other data keeps its blanks
        // and line breaks.
        const auto data = name.endsWith (".pdf") ? writeGuide (juce::StringArray::fromLines (text.trim())) : text.toStdString();
        // The last argument makes the stream copy the data, which is gone after this pass of the
        // loop while the writer still holds the stream.
        writer.AddData (std::make_unique<juce::MemoryInputStream> (data.data(), data.size(), true), name, (QFFContentType) type);

        if (entry->hasAttribute ("destLocation"))
        {
            auto& listed = *list.createNewChildElement ("File");
            listed.setAttribute ("type", type);
            listed.setAttribute ("Name", name);
            listed.setAttribute ("destLocation", entry->getIntAttribute ("destLocation"));
        }
    }
}

static XmlElement listOfFiles (const File& folder, const String& packageName)
{
    // In a plug-in the previews and thumbnails go to folderOfPlugIn (8) instead of besidePackage
    // (3); other destinations stay as they are in the table.
    const bool isPlugIn = packageName.endsWithIgnoreCase (".tzplugin");
    XmlElement list ("ExtractInfo");

    for (const auto& [name, type, destination] : mediaFolders)
        for (const auto& file : destination != notUnpacked ? folder.getChildFile (name).findChildFiles (File::findFiles, false)
                                                           : juce::Array<File>())
        {
            auto& entry = *list.createNewChildElement ("File");
            entry.setAttribute ("type", (int) type);
            entry.setAttribute ("Name", file.getFileName());
            entry.setAttribute ("volumeName", packageName.upToLastOccurrenceOf (".", false, false));
            entry.setAttribute ("destLocation", isPlugIn && destination == besidePackage ? folderOfPlugIn : destination);
        }

    return list;
}

// On a disc they lie in containers of their own; a package holds them itself.
static void addGlyphPictures (QFFFileWriter& writer, const File& container)
{
    QFFileReader reader;

    if (! reader.LoadFile (container.getFullPathName()))
        throw std::runtime_error ("the glyph pictures can't be read");

    for (const auto& entry : reader.getContentDescription())
    {
        // Keeps what follows the last backslash; a name without one stays whole.
        const auto name = entry.name.fromLastOccurrenceOf ("\\", false, false);
        juce::MemoryBlock picture;
        EntryStream (reader.Describe (name, entry.contentType).value()).readIntoMemoryBlock (picture);
        // The block is moved into the stream, which then owns the picture, so nothing is copied.
        writer.AddData (std::make_unique<juce::MemoryInputStream> (std::move (picture)), name, entry.contentType);
    }
}

void writePackage (const XmlElement& browser, const XmlElement& description, const File& folder, const String& packageName)
{
    QFFFileWriter writer;
    std::vector<String> files;
    // A font is recognised by this container among its catalog files. Moving it to "Source", which
    // isn't one of the media folders, keeps it out of both the files gathered below and the list
    // to unpack; its pictures are added singly instead.
    const auto previewGlyphs = folder.getChildFile ("Source/LPreview.tzf");
    const bool isFont = folder.getChildFile ("Korvane3/LPreview.tzf").existsAsFile()
                     && folder.getChildFile ("Korvane3/LPreview.tzf").moveFileTo (previewGlyphs);

    for (const auto& media : mediaFolders)
        for (const auto& file : folder.getChildFile (media.name).findChildFiles (File::findFiles, false))
            files.push_back (file.getFullPathName());

    // The order in which a folder is read depends on the file system; sorting gives the package
    // the same order everywhere.
    std::sort (files.begin(), files.end());
    const auto type = isFont ? TzDownloadType::tzexclusive
                    : isDownload (packageName) ? TzDownloadType::freecontent : TzDownloadType::freeplugin;
    // A failure is only remembered here, so that the folders are still cleared away before the
    // exception at the end.
    bool isWritten = writer.LoadUserData (files, folder.getChildFile (packageName).getFullPathName(), gPresetProductID, type, qffpassword);

    if (isFont)
        for (const auto& container : { previewGlyphs, previewGlyphs.getSiblingFile ("MedRes.tzf") })
            addGlyphPictures (writer, container);

    // The text is local, so the stream has to copy it. The byte count leaves out the terminating
    // zero.
    const auto add = [&] (const XmlElement& document, const char* name)
    {
        const auto text = document.toString();
        writer.AddData (std::make_unique<juce::MemoryInputStream> (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), name,
                        QFFContentType::xml);
    };

    auto list = listOfFiles (folder, packageName);
    addEntries (writer, description, list);

    if (browser.getNumChildElements() > 0)
        add (browser, "Browser.xml");

    if (isDownload (packageName))
    {
        XmlElement settings ("settings");
        addSettings (browser, settings);
        add (settings, "Settings.xml");
    }

    if (! packageName.contains (".tzproject"))    // those list their files in the description of their projects
        add (list, "ExtractInfo.xml");

    writer.SetEnciphering (QFFContentType::source, isDownload (packageName));
    // After a failed load WriteFile isn't called at all.
    isWritten = isWritten && writer.WriteFile();

    for (const auto& media : folder.findChildFiles (File::findDirectories, false))    // drawn for this package, in a new folder
        if (media.getFileName() != "Extras")    // lies beside the package on its disc
            media.deleteRecursively();

    if (! isWritten)
        throw std::runtime_error ("the package can't be written");
}
