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

// "~" is the home folder to the toolkit.
bool PackageFiles::isPlainName (const String& name)
{
    return QFFileReader::IsSafeFileName (name) && ! name.startsWithChar ('.') && ! name.startsWithChar ('~')
        && ! name.containsAnyOf ("\r\n");
}

// What lies in "UpdatesXML" is run at the next start.
File PackageFiles::folderIn (const File& base, const String& name)
{
    return isPlainName (name) && ! name.equalsIgnoreCase ("UpdatesXML") ? base.getChildFile (name) : File();
}

PackageFiles::PackageFiles (const QFFileReader& reader, const File& watchFolder) : package (reader), defaultWatchFolder (watchFolder)
{
    listOfBrought (File (package.filePath)).readLines (brought);
}

void PackageFiles::keep()
{
    newFiles.keep();
    writeList (File (package.filePath), brought);
}

PackageFiles::~PackageFiles()    { ++libraryChanges; }

String PackageFiles::readDocument (const QFFileReader& package, const String& name)
{
    for (const auto& entry : package.getContentDescription())
    {
        const auto place = entry.name.fromLastOccurrenceOf ("\\", false, false).equalsIgnoreCase (name)
                               ? package.Describe (name, entry.contentType) : std::nullopt;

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

    if (folder.deleteFile())    // it is empty now
        files.removeString (nameInList (folder, file));

    writeList (file, files);
}

bool PackageFiles::removeAll (const File& file)
{
    juce::StringArray files;
    listOfBrought (file).readLines (files);
    files.removeEmptyStrings();

    for (int i = files.size(); --i >= 0;)    // folders stand before what lies in them, and stay when they hold something else
        if (const auto brought = file.getSiblingFile (files[i]); ! brought.exists() || brought.deleteFile() || brought.isDirectory())
            files.remove (i);

    writeList (file, files);
    ++libraryChanges;
    return files.isEmpty();
}

void PackageFiles::remember (const File& package, const std::vector<File>& files)
{
    juce::StringArray brought;
    listOfBrought (package).readLines (brought);

    for (const auto& file : files)
        brought.addIfNotAlreadyThere (nameInList (file, package));

    writeList (package, brought);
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

    return unpackAll (package.GetPreviewFileNames(), QFFContentType::preview)
        && unpackAll (package.GetThumbNailNames(), QFFContentType::thumbnail);
}

// A file without a volume lies in the place itself.
File PackageFiles::getFolder (int destination, const juce::XmlElement& entry) const
{
    const auto volume = xml::attribute (entry, "volumeName");
    const auto in = [&] (const File& place) { return volume.isEmpty() ? place : folderIn (place, volume); };

    switch (destination)
    {
        case catalog:          return KorvaneDB::isPreviewDiscExists (volume) ? File()
                                                                              : in (File (Utilities::getDefaultKorvane3CatalogPath()));
        case presets:          return volume.isEmpty() ? getPresetsFolder().getChildFile ("Standard") : presetFolderOf (volume);
        case besidePackage:    return in (File (package.filePath).getParentDirectory());
        case textures:         return getStandardTextureFolder();
        case patterns:         return getPatternFolder().getChildFile ("Standard");
        case gradients:        return File (Utilities::getSkinSpecificFolder()).getChildFile ("Presets/Gradient/Standard");
        default:               return in (defaultWatchFolder);
    }
}

bool PackageFiles::unpackListed (const juce::XmlElement& list)
{
    double done = 0;

    for (const auto* entry : list.getChildIterator())
        if ((goesOn != nullptr && ! goesOn (done++ / list.getNumChildElements()))
             || ! unpackInto (getFolder (xml::intAttribute (*entry, "destLocation"), *entry), xml::attribute (*entry, "Name"),
                              (QFFContentType) xml::intAttribute (*entry, "type")))
            return false;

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

    if (target.isSymbolicLink() || target.isDirectory() || (target.exists() && ! brought.contains (listed)))
        return passOver ("a file of that name is somebody else's");

    for (const auto& made : newFiles.add (target))
        brought.addIfNotAlreadyThere (nameInList (made, File (package.filePath)));

    return package.ExtractDataFiletoLocation (name, folder.getFullPathName(), type, true);
}
