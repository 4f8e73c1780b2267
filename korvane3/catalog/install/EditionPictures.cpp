/*
 * Moves the pictures and layers of the owned edition into a folder "Editions", beneath one with
 * the name of its disc, and back to their places. makeWay() fills these folders while new files
 * are written; bringBack() and removeOlder() go through them with forEachWaiting(), which finds
 * the place for each file. No list of the moves is kept: the database tells at each call which
 * edition is owned, and the folders tell what waits. So the result depends on what the catalog has
 * at that moment.
 */
#include <korvane3/catalog/install/EditionPictures.h>
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/files/ForeignFileNames.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Trash.h>

using juce::File;
using juce::String;

struct Edition
{
    String product, discId;
    int volumeNumber = 0;

    File keptIn (const File& folder) const    { return folder.getChildFile ("Editions").getChildFile (Utilities::asFileName (discId)); }
    File getKeptPictures() const              { return keptIn (NumberedPictures::folderOfLine (product)); }
};

// The first match is taken. Rows without a disc id are left out, as the id names the folder in
// which an edition's files wait.
static std::optional<Edition> findOwned (const String& volume)
{
    for (const auto row : KorvaneDB::select ("SELECT productCategory, previewDiscId, volumeNumber FROM All_Products_Table JOIN "
                                             "Products_Schema_Table USING (productIdentifier) WHERE volumeName = ? AND previewDiscId <> '' "
                                             "AND productInfo IN (1, 3)", volume))
        return Edition { row.text (0), row.text (1), row.integer (2) };

    return {};
}

static bool moveTo (const File& picture, const File& place)
{
    try
    {
        desktop::move (picture, place);
        return true;
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return false;
    }
}

static bool areLayers (const File& file)    { return file.hasFileExtension ("qdf"); }

bool EditionPictures::makeWay (const File& written, const File& target, const String& volume, const String& newDiscId,
                               const std::function<bool (const File&, const File&)>& makeWayOtherwise)
{
    const auto owned = findOwned (volume);
    const bool isOfOwned = owned && ! owned->discId.equalsIgnoreCase (newDiscId)
                            && (areLayers (target) || NumberedPictures::areOf (owned->product, volume, owned->volumeNumber,
                                                                               target.getFileName()));
    // Layers wait beneath the folder in which they lie: a.qdf in L goes to
    // L/Editions/<disc>/a.qdf. Numbered pictures wait beneath the folder of their product line.
    // For other files this is an empty path, which isn't used, as isOfOwned is asked first below.
    const auto folder = ! isOfOwned ? File() : areLayers (target) ? owned->keptIn (target.getParentDirectory()) : owned->getKeptPictures();
    const auto kept = folder.getChildFile (target.getFileName());    // where those of another pressing may wait

    // The order counts: the waiting place is cleared only for a target that exists and differs
    // from the new file, and only then is the target moved. If a step fails, or both files are the
    // same, makeWayOtherwise decides.
    return (isOfOwned && target.existsAsFile() && ! target.hasIdenticalContentTo (written) && MadeForVolume::makeWay (target, kept)
             && moveTo (target, kept))
        || makeWayOtherwise (written, target);
}

// Of the edition that the user has now, with the places in which they are shown.
static void forEachWaiting (const String& volume, const std::function<void (const File& picture, const File& place)>& use)
{
    const auto owned = findOwned (volume);

    if (! owned)
        return;

    // The files are listed before the first one is used, so `use` may move or delete them.
    for (const auto& picture : owned->getKeptPictures().findChildFiles (File::findFiles, false))
        use (picture, NumberedPictures::placeFor (owned->product, volume, owned->volumeNumber, picture.getFileName()));

    // Layers can lie in the folders of two lines. One that has no folder for this volume is
    // skipped.
    for (const auto line : { ProductLine::named (owned->product).type, LineRoles::secondHome })
        if (const auto layers = LayeredDocuments::folderOf (line, volume); layers != File())
            for (const auto& document : owned->keptIn (layers).findChildFiles (File::findFiles, false))
                use (document, layers.getChildFile (document.getFileName()));
}

void EditionPictures::bringBack (const String& volume)
{
    const desktop::StrangersFiles brought;    // also while the program starts

    forEachWaiting (volume, [] (auto& picture, auto& place)
    {
        // What can't go back stays where it waits, and a later call finds it again. The place is
        // noted only once the picture is there.
        if (MadeForVolume::makeWay (picture, place) && moveTo (picture, place))
            MadeForAllVolumes().add (place);
    });
}

bool EditionPictures::removeOlder (const String& volume, const std::set<File>& pictures)
{
    bool isAny = false;
    forEachWaiting (volume, [&] (auto& picture, auto& place)
    {
        // isAny stands last: in front, the first success would keep all further files from the
        // trash. If a and b wait and `pictures` has only the place of a, b goes on waiting.
        isAny = (pictures.contains (place) && desktop::moveToTrash (picture)) || isAny;
    });
    return isAny;
}
