/*
 * Points a source at its media and builds the mattes that cut it. findMedia takes an entry of a
 * package when the item comes from one, and otherwise looks for a file below the root folder. On
 * failure the source keeps the place that was tried, as far as there is one, so that
 * MediaFaults::findProblem can name it. A package counts only once its checksum was right, which a
 * static map remembers for later calls.
 */
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/records/KvProductData.h>
#include <qffcodec/QFFileReader.h>

using juce::File;
using juce::String;

// The checksum takes a whole package. One that was found right is so until it changes, though each clip, sound and matte in it asks.
static bool isWhole (const QFFileReader& reader, const File& package)
{
    // Path, size and time of change stand for a package that was found right. The lock isn't held
    // during the checksum, so a long one doesn't hold up other packages; two callers may then
    // check the same one twice, with the same result. A failure isn't stored, so the next call
    // checks again.
    static std::mutex lock;
    static std::map<String, std::pair<juce::int64, juce::int64>> known;
    const std::pair state { package.getSize(), package.getLastModificationTime().toMilliseconds() };

    {
        const std::scoped_lock guard (lock);

        if (const auto found = known.find (package.getFullPathName()); found != known.end() && found->second == state)
            return true;
    }

    if (! reader.ValidateCheckSum (true))
        return false;

    const std::scoped_lock guard (lock);
    known[package.getFullPathName()] = state;
    return true;
}

static bool findEntry (SourceSettings& source, const String& package, const String& name)
{
    QFFileReader reader;
    // Package and name go in before anything can fail, so that a source that isn't found still
    // tells what was looked for.
    source.file = File (package);
    source.containerEntry = {};
    source.containerEntry.fileToAccess = name;
    source.usesContainerEntry = true;

    if (! reader.LoadFile (package) || ! isWhole (reader, source.file))
        return false;

    const auto entry = reader.Describe (name, QFFContentType::source);

    if (! entry)
        return false;

    source.containerEntry = *entry;
    return true;
}

bool findMedia (SourceSettings& source, const KvProductData& item, const String& rootPath, const String& folder, const String& fileName)
{
    bool isFound = false;
    auto place = rootPath;

    if (item.isFromContainer())
    {
        place += ".tzd";
        isFound = findEntry (source, place, fileName);
    }
    else
    {
        source.file = findSourceFile (rootPath, folder, fileName);
        source.usesContainerEntry = false;
        place = File::addTrailingSeparator (File::addTrailingSeparator (rootPath) + folder) + fileName;
        isFound = source.file.existsAsFile();

        if (! isFound && File::isAbsolutePath (rootPath))
            source.file = missingBelow (File (rootPath), folder + "/" + fileName);
    }

    if (! isFound)
        juce::Logger::writeToLog (place + (item.isFromContainer() ? " has no source " + fileName + " or can't be read"
                                                                  : " source file doesn't exist as file"));

    return isFound;
}

File findSourceFile (const String& rootPath, const String& folder, const String& fileName)
{
    const auto found = File::isAbsolutePath (rootPath) ? findMediaBelow (rootPath, folder + "/" + fileName) : File();
    return found.existsAsFile() && ! canBeMedia (found) ? File() : found;    // a list can name any file
}

Source& addMatte (Source& source)
{
    // The old matte goes first, or the copy would be made from a source that still has it. The new
    // matte belongs to the source.
    source.matteSource.reset();
    source.matteSource = std::make_unique<Source> (source);
    return *source.matteSource;
}

void cutColourWithClip (Source& source, const String& colour)
{
    // The copy has to be taken while the source still shows the clip; after the lines below it
    // would be one of the plain colour.
    addMatte (source);
    source.type = SOURCE_TYPE::solid;
    source.file = File();    // which would be shown
    source.usesContainerEntry = false;
    source.solidColor = juce::Colour::fromString (colour);
}

void giveMatte (Source& source, const String& colour, std::initializer_list<File> mattes)
{
    const auto matte = std::find_if (mattes.begin(), mattes.end(), [] (auto& file) { return file.existsAsFile(); });

    if (colour.isNotEmpty())
        cutColourWithClip (source, colour);
    else if (matte != mattes.end())
        addMatte (source).file = *matte;
}
