#include <korvane3/catalog/install/BegunInstall.h>
#include <korvane3/catalog/install/EditionPictures.h>
#include <korvane3/catalog/install/FilesOfOthers.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>

using juce::File;

static constexpr const char* kind = "install";

BegunInstall::BegunInstall (const juce::String& previewDiscId, MadeForVolume& forVolume, MadeForAllVolumes& forAll)
    : made (forVolume), madeForAll (forAll), all (previewDiscId)
{
}

void BegunInstall::makes (const std::set<File>& files)
{
    std::set<juce::String> missing;

    for (auto file : files)
        if (! file.exists())
        {
            while (! file.getParentDirectory().exists())    // which is made for it
                file = file.getParentDirectory();

            missing.insert (file.getFullPathName());
        }

    if (missing.empty())
        return;

    juce::StringArray note (all[0]);

    for (const auto& path : missing)
        note.add (path);

    jobs.emplace_back (kind, note);
    all.addArray (note, 1);
}

// The user has the volume, and installed it once more in another place: there only a part of it lies in a folder with the disc's name.
static std::set<File> findPartElsewhere (const std::set<File>& places, const juce::String& disc, const juce::String& ownFolder)
{
    std::set<File> elsewhere;

    if (const File own (File::isAbsolutePath (ownFolder) ? ownFolder : juce::String()); own != File())
        for (const auto& place : places)
            if ((place.getFullPathName() + "/").contains ("/" + disc + "/") && place != own && ! place.isAChildOf (own)
                 && ! own.isAChildOf (place))
                elsewhere.insert (place);

    return elsewhere;
}

bool BegunInstall::undo (const juce::StringArray& note, MadeForVolume& made, MadeForAllVolumes& madeForAll)
{
    std::set<File> places;

    for (int i = 1; i < note.size(); ++i)
        places.insert (File (note[i]));

    if (const auto owned = KorvaneDB::select ("SELECT catalogFolder FROM All_Products_Table WHERE productInfo IN (1, 3) AND "
                                              "previewDiscId = ?", note[0]); ! owned.isEmpty())
        return made.remove (findPartElsewhere (places, note[0], owned.last().text (0)));

    const bool isOwnUndone = made.remove (places);
    return madeForAll.remove (places) && isOwnUndone;
}

void BegunInstall::undo()    { undo (all, made, madeForAll); }

// Only what lies on a drive that is away is left for a later start. Another volume may bring the rest again until then.
static bool noteWhatWaits (const juce::StringArray& note)
{
    juce::StringArray waiting (note[0]);

    for (int i = 1; i < note.size(); ++i)
        if (const File place (note[i]); place.exists() || ! place.getParentDirectory().exists())
            waiting.add (note[i]);

    if (waiting.size() == 1 || waiting.size() == note.size())
        return false;

    desktop::BegunJob::leave (kind, waiting);
    return true;
}

void BegunInstall::settle()
{
    desktop::BegunJob::settle (kind, [] (const juce::StringArray& note)
    {
        juce::Logger::writeToLog ("The install of " + note[0] + " was interrupted");
        MadeForVolume made (note[0]);
        MadeForAllVolumes madeForAll;
        const bool isUndone = undo (note, made, madeForAll);

        // It may have set thumbnails of an edition aside that the user still has.
        for (const auto& volume : MyProductsDB::getMyProducts())
            EditionPictures::bringBack (volume.volumeName);

        return isUndone || noteWhatWaits (note);
    });

    FilesOfOthers::settle();
}
