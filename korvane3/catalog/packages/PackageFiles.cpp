#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <kit/ProgramFolders.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <qffcodec/EntryStream.h>

using juce::File;
using juce::String;

PackageFiles::~PackageFiles()
{
    for (auto file = newFiles.rbegin(); file != newFiles.rend(); ++file)
        file->deleteFile();    // a folder only when nothing else has come into it
}

String PackageFiles::readDocument (const QFFileReader& package, const String& name)
{
    for (const auto& entry : package.getContentDescription())
    {
        const auto place = entry.name.fromLastOccurrenceOf ("\\", false, false).equalsIgnoreCase (name) ? package.Describe (name, entry.contentType) : std::nullopt;

        if (! place || place->end - place->begin > xml::largestForeignDocument)
            continue;

        EntryStream stream (*place);
        const auto text = stream.openedOk() ? stream.readEntireStreamAsString() : String();
        const auto* harm = xml::findHarm (text.toRawUTF8());

        if (harm == nullptr)
            return text;

        juce::Logger::writeToLog (package.filePath + ": " + name + " is refused: " + harm);
    }

    return {};
}

void PackageFiles::removeBeside (const File& file)
{
    QFFileReader package;
    const auto folder = file.withFileExtension ({});

    if (! package.LoadFile (file.getFullPathName()))
        return;

    for (const auto& entry : package.getContentDescription())
        if (const auto name = entry.name.fromLastOccurrenceOf ("\\", false, false); QFFileReader::IsSafeFileName (name))
            folder.getChildFile (name).deleteFile();

    folder.deleteFile();    // when it is empty now
}

bool PackageFiles::unpack()
{
    if (const auto list = xml::parseForeign (readDocument (package, "ExtractInfo.xml")))
        return unpackListed (*list);

    const auto folder = File (package.filePath).withFileExtension ({});
    const auto unpackAll = [&] (const std::vector<String>& names, QFFContentType type)
    {
        return std::all_of (names.begin(), names.end(), [&] (auto& name) { return unpackInto (folder, {}, name, type); });
    };

    return unpackAll (package.GetPreviewFileNames(), QFFContentType::preview) && unpackAll (package.GetThumbNailNames(), QFFContentType::thumbnail);
}

bool PackageFiles::unpackListed (const juce::XmlElement& list)
{
    enum Destination { catalog = 1, presets, besidePackage, textures, patterns, gradients };
    const File shared (Utilities::getSkinSpecificFolder());

    for (const auto* entry : list.getChildIterator())
    {
        const auto name = xml::attribute (*entry, "Name"), volume = xml::attribute (*entry, "volumeName");
        const auto type = (QFFContentType) xml::intAttribute (*entry, "type");
        bool isWritten = false;

        switch (xml::intAttribute (*entry, "destLocation"))
        {
            case catalog:          isWritten = unpackInto (File (Utilities::getDefaultKorvane3CatalogPath()), volume, name, type); break;
            case presets:          isWritten = unpackInto (presetFolderOf (volume), {}, name, type); break;
            case besidePackage:    isWritten = unpackInto (File (package.filePath).getParentDirectory(), volume, name, type); break;
            case textures:         isWritten = unpackInto (getStandardTextureFolder(), {}, name, type); break;
            case patterns:         isWritten = unpackInto (shared.getChildFile ("Patterns/Standard"), {}, name, type); break;
            case gradients:        isWritten = unpackInto (shared.getChildFile ("Gradient/Standard"), {}, name, type); break;
            default:               isWritten = unpackInto (defaultWatchFolder, volume, name, type); break;
        }

        if (! isWritten)
            return false;
    }

    return true;
}

// The names come from outside: what leads out of its folder is passed over, and so is what the package doesn't have.
bool PackageFiles::unpackInto (const File& base, const String& below, const String& name, QFFContentType type)
{
    const auto folder = below.isNotEmpty() ? base.getChildFile (below) : base;
    const auto target = folder.getChildFile (name);

    if (! package.Describe (name, type) || ! QFFileReader::IsSafeFileName (name) || ! (folder == base || folder.isAChildOf (base)))
    {
        juce::Logger::writeToLog (package.filePath + ": " + name + " is not unpacked");
        return true;
    }

    std::vector<File> isNew;

    for (auto file = target; ! file.exists(); file = file.getParentDirectory())
        isNew.push_back (file);

    newFiles.insert (newFiles.end(), isNew.rbegin(), isNew.rend());
    return package.ExtractDataFiletoLocation (name, folder.getFullPathName(), type, true);
}
