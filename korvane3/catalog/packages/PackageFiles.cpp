#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/ProgramFolders.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/UnfinishedFile.h>
#include <qffcodec/EntryStream.h>

using juce::File;
using juce::String;

static File listOfBrought (const File& package)
{
    return File (Utilities::getSkinSpecificFolder()).getChildFile ("Packages/" + package.getFileName() + ".txt");
}

static void writeList (const File& package, const juce::StringArray& brought)
{
    const auto list = listOfBrought (package);
    const auto text = brought.joinIntoString ("\n").toStdString();

    if (text.empty())
        list.deleteFile();
    else if (list.getParentDirectory().createDirectory().failed() || ! desktop::UnfinishedFile::write (list, text.data(), text.size()))
        juce::Logger::writeToLog (list.getFullPathName() + " can't be written");
}

// What lies beside the package moves with it.
static String nameInList (const File& file, const File& package)
{
    const auto folder = package.getParentDirectory();
    return file.isAChildOf (folder) ? file.getRelativePathFrom (folder) : file.getFullPathName();
}

// Hidden files are the settings of other programs, and "~" is the home folder to the toolkit.
static bool isPlainName (const String& name)
{
    return QFFileReader::IsSafeFileName (name) && ! name.startsWithChar ('.') && ! name.startsWithChar ('~') && ! name.containsAnyOf ("\r\n");
}

// None for a name that a package may not choose. What lies in "UpdatesXML" is run at the next start.
static File folderIn (const File& base, const String& name)
{
    return isPlainName (name) && ! name.equalsIgnoreCase ("UpdatesXML") ? base.getChildFile (name) : File();
}

static File catalogFolderOf (const String& volume)
{
    return KorvaneDB::isPreviewDiscExists (volume) ? File() : folderIn (File (Utilities::getDefaultKorvane3CatalogPath()), volume);
}

PackageFiles::PackageFiles (const QFFileReader& reader, const File& watchFolder) : package (reader), defaultWatchFolder (watchFolder)
{
    listOfBrought (File (package.filePath)).readLines (brought);
}

void PackageFiles::keep()
{
    newFiles.clear();
    writeList (File (package.filePath), brought);
}

PackageFiles::~PackageFiles()
{
    for (auto file = newFiles.rbegin(); file != newFiles.rend(); ++file)
        file->deleteFile();    // a folder only when nothing else has come into it

    ++libraryChanges;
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
    const auto folder = file.withFileExtension ({});
    juce::StringArray files;
    listOfBrought (file).readLines (files);

    for (const auto& name : juce::StringArray (files))
        if (const auto brought = file.getSiblingFile (name); brought.getParentDirectory() == folder && brought.deleteFile())
            files.removeString (name);

    writeList (file, files);
    folder.deleteFile();    // when it is empty now
}

bool PackageFiles::unpack()
{
    if (const auto list = xml::parseForeign (readDocument (package, "ExtractInfo.xml")))
        return unpackListed (*list);

    const File file (package.filePath);
    const auto folder = folderIn (file.getParentDirectory(), file.getFileNameWithoutExtension());
    const auto unpackAll = [&] (const std::vector<String>& names, QFFContentType type)
    {
        return std::all_of (names.begin(), names.end(), [&] (auto& name) { return unpackInto (folder, name, type); });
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
            case catalog:          isWritten = unpackInto (catalogFolderOf (volume), name, type); break;
            case presets:          isWritten = unpackInto (presetFolderOf (volume), name, type); break;
            case besidePackage:    isWritten = unpackInto (folderIn (File (package.filePath).getParentDirectory(), volume), name, type); break;
            case textures:         isWritten = unpackInto (getStandardTextureFolder(), name, type); break;
            case patterns:         isWritten = unpackInto (getPatternFolder().getChildFile ("Standard"), name, type); break;
            case gradients:        isWritten = unpackInto (shared.getChildFile ("Presets/Gradient/Standard"), name, type); break;
            default:               isWritten = unpackInto (folderIn (defaultWatchFolder, volume), name, type); break;
        }

        if (! isWritten)
            return false;
    }

    return true;
}

// The names come from outside. What may not be written is passed over, and so is what the package doesn't have.
bool PackageFiles::unpackInto (const File& folder, const String& name, QFFContentType type)
{
    const auto passOver = [&] (const char* why)
    {
        juce::Logger::writeToLog (package.filePath + ": " + name + " is not unpacked: " + why);
        return true;
    };

    if (! package.Describe (name, type))
        return passOver ("it is missing");

    if (folder == File() || ! isPlainName (name))
        return passOver ("it may not go there");

    const auto target = folder.getChildFile (name);
    const auto listed = nameInList (target, File (package.filePath));

    if (target.isSymbolicLink() || (target.exists() && ! brought.contains (listed)))
        return passOver ("a file of that name is somebody else's");

    brought.addIfNotAlreadyThere (listed);
    std::vector<File> isNew;

    for (auto file = target; ! file.exists(); file = file.getParentDirectory())
        isNew.push_back (file);

    newFiles.insert (newFiles.end(), isNew.rbegin(), isNew.rend());
    return package.ExtractDataFiletoLocation (name, folder.getFullPathName(), type, true);
}
