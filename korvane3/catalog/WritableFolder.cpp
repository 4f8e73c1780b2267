/*
 * Chooses where a folder of the catalog goes: into the shared catalog, or into the user's own when
 * the shared one can't be written to.
 */
#include <korvane3/catalog/WritableFolder.h>
#include <kit/ProgramFolders.h>
#include <platform/InPlace.h>
#include <unistd.h>

juce::File writableFolder (const juce::String& name)
{
    const juce::File catalog (Utilities::getDefaultKorvane3CatalogPath()), folder = catalog.getChildFile (name);
    auto place = folder;

    // A folder that is yet to be made is judged by its nearest existing parent; the catalog itself
    // ends the climb.
    while (! place.isDirectory() && place != catalog)
        place = place.getParentDirectory();

    const auto isClosed = [&]    // or he has put something else in its place
    {
        return access (place.getFullPathName().toRawUTF8(), W_OK) != 0 || folder.existsAsFile()
            || desktop::inPlace::isStrangersLink (folder, desktop::inPlace::Purpose::writing);
    };

    const bool isHisAlone = place.isDirectory() && isClosed();    // the drive may not be connected
    return isHisAlone ? Utilities::getCatalogLocation().getChildFile ("catalog").getChildFile (name) : folder;
}
