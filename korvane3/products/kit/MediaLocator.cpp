#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/data/records/KvProductData.h>
#include <qffcodec/QFFileReader.h>

using juce::File;
using juce::String;

static bool findEntry (SourceSettings& source, const String& package, const String& name)
{
    QFFileReader reader;

    if (! reader.LoadFile (package) || ! reader.ValidateCheckSum (true))
        return false;

    const auto entry = reader.Describe (name, QFFContentType::source);

    if (! entry)
        return false;

    source.file = File (package);
    source.containerEntry = *entry;
    source.usesContainerEntry = true;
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
    else if (File::isAbsolutePath (rootPath))
    {
        source.file = File (rootPath).getChildFile (folder).getChildFile (fileName);
        source.usesContainerEntry = false;
        place = source.file.getFullPathName();
        isFound = source.file.existsAsFile();
    }

    if (! isFound)
        juce::Logger::writeToLog (place + ": the source " + fileName + " doesn't exist or can't be read");

    return isFound;
}
