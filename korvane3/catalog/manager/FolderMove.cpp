#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;
using juce::StringArray;

static constexpr const char *kind = "move", *copying = "copying", *copied = "copied";

static bool remove (const File& folder)
{
    return ! folder.exists() || (desktop::makeWritable (folder, true) && folder.deleteRecursively());
}

// The note of a copy: from where, to where, and what stood there before.
static StringArray describeCopy (const File& from, const File& to)
{
    StringArray note (copying, from.getFullPathName(), to.getFullPathName());

    if (to.exists())
    {
        note.add (".");    // the folder itself

        for (const auto& entry : to.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            note.add (entry.getFileName());
    }

    return note;
}

static bool removeCopy (const StringArray& note)
{
    const File from (note[1]), to (note[2]);
    const StringArray before (note.begin() + 3, note.size() - 3);

    if (before.isEmpty())
        return remove (to);

    bool isRemoved = true;

    for (const auto& entry : from.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
        if (! before.contains (entry.getFileName()))
            isRemoved = remove (to.getChildFile (entry.getFileName())) && isRemoved;

    return isRemoved;
}

static File placeOf (Utilities::PathType type)
{
    const auto path = type == Utilities::kDefaultCatalogPath ? Utilities::getDefaultKorvane3CatalogPath()
                                                             : Utilities::ReadKorvaneDefaultPathFromPreference (type);
    return File::isAbsolutePath (path) ? File (path) : File();
}

// The catalog names the folders of its volumes, and the preferences those in which they lie.
static bool storePlace (const File& from, const File& to)
{
    if (! KorvaneDB::updateDBWithNewCatalogLocation (from.getFullPathName(), to.getFullPathName()))
        return false;

    for (const auto type : { Utilities::kDefaultCatalogPath, Utilities::kTexturePath })
        if (placeOf (type) == from && ! Utilities::WritePathsToPreferences (type, to.getFullPathName()))
            return false;

    auto& preferences = *KvUserPreferences::getInstance();

    if (auto& installPath = preferences.general().installPath; installPath == from.getFullPathName())
    {
        installPath = to.getFullPathName();    // the next volume joins the others
        preferences.WritePreferencesToFile();
    }

    return true;
}

bool FolderMove::move (const File& from, const File& to, const std::function<bool()>& copy)
{
    const auto undo = describeCopy (from, to);
    desktop::BegunJob job (kind, undo);

    if (! copy())
        return false;

    job.note ({ copied, from.getFullPathName(), to.getFullPathName() });

    if (! storePlace (from, to))
    {
        storePlace (to, from);

        if (! from.exists() && to.moveFileTo (from))    // it had only changed its name
            return false;

        job.note (undo);
        removeCopy (undo);
        return false;
    }

    remove (from);
    return true;
}

String FolderMove::settle()
{
    String told;

    desktop::BegunJob::settle (kind, [&] (const StringArray& note)
    {
        const File from (note[1]), to (note[2]);

        if (! from.getParentDirectory().isDirectory() || ! to.getParentDirectory().isDirectory())    // on a drive that isn't there now
            return false;

        if (note[0] == copying && from.exists())
        {
            told = "The move of " + from.getFullPathName() + " was interrupted. It stays where it was.";
            return removeCopy (note);
        }

        told = from.getFullPathName() + " lies in " + to.getFullPathName() + " now. The move was interrupted, and has been completed.";
        return to.isDirectory() && storePlace (from, to) && remove (from);
    });

    return told;
}
