#include <korvane3/catalog/WritableFolder.h>
#include <kit/ProgramFolders.h>
#include <unistd.h>

juce::File writableFolder (const juce::String& name)
{
    const juce::File catalog (Utilities::getDefaultKorvane3CatalogPath()), folder = catalog.getChildFile (name);
    auto place = folder;

    while (! place.isDirectory() && place != catalog)
        place = place.getParentDirectory();

    const bool isHisAlone = place.isDirectory()    // the drive may not be connected
                         && access (place.getFullPathName().toRawUTF8(), W_OK) != 0;
    return isHisAlone ? Utilities::getCatalogLocation().getChildFile ("catalog").getChildFile (name) : folder;
}
