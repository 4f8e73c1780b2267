/*
 * Chooses between a folder of the shared catalog and the same one in the user's own. What gets
 * tested is the nearest thing that exists on the shared path, because a missing folder would have
 * to be made in there.
 */
#include <kit/files/WritableFolder.h>
#include <kit/ProgramFolders.h>
#include <platform/InPlace.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <unistd.h>

using juce::File;

// By a colleague's link, here or above, nothing is written to where only the user can.
bool canBeWrittenTo (const File& folder)
{
    if (! folder.isDirectory() || access (folder.getFullPathName().toRawUTF8(), W_OK) != 0
         || ! desktop::foldersFromElsewhere::mayChangeIn (folder))
        return false;

    // The child's name is arbitrary, as only the folder around it gets opened, for a trial.
    const int handle = desktop::inPlace::openFolderOf (folder.getChildFile ("any"));

    if (handle >= 0)
        close (handle);

    return handle >= 0;
}

File findFirstThere (const File& folder)
{
    auto place = folder;

    // With /a there and /a/b/c asked for, this ends at /a.
    while (! place.exists() && ! place.isSymbolicLink() && ! place.isRoot())
        place = place.getParentDirectory();

    return place;
}

File writableFolder (const File& shared, const File& own)    { return canBeWrittenTo (findFirstThere (shared)) ? shared : own; }

File writableFolder (const juce::String& name)
{
    const File catalog (Utilities::getDefaultKorvane3CatalogPath()), folder = catalog.getChildFile (name);
    // Without this, the search would climb above the missing catalog and judge a folder that has
    // nothing to do with it.
    const bool isAway = ! catalog.isDirectory();    // the drive may not be connected
    return isAway ? folder : writableFolder (folder, Utilities::getCatalogLocation().getChildFile ("catalog/" + name));
}
