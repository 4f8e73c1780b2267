#include <korvane3/catalog/install/EditionPictures.h>
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/files/ForeignFileNames.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

struct Edition
{
    String product, discId;
    int volumeNumber = 0;

    File keptIn (const File& folder) const    { return folder.getChildFile ("Editions").getChildFile (Utilities::asFileName (discId)); }
    File getKeptPictures() const              { return keptIn (NumberedPictures::folderOfLine (product)); }
};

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

bool EditionPictures::makeWay (const File& written, const File& target, const String& volume, const String& newDiscId)
{
    const auto owned = findOwned (volume);
    const bool isOfOwned = owned && ! owned->discId.equalsIgnoreCase (newDiscId)
                            && (areLayers (target) || NumberedPictures::areOf (owned->volumeNumber, target.getFileName()));
    const auto folder = ! isOfOwned ? File() : areLayers (target) ? owned->keptIn (target.getParentDirectory()) : owned->getKeptPictures();
    const auto kept = folder.getChildFile (target.getFileName());    // where those of another pressing may wait

    return (isOfOwned && target.existsAsFile() && ! target.hasIdenticalContentTo (written) && MadeForVolume::makeWay (target, kept)
             && moveTo (target, kept))
        || MadeForVolume::makeWay (written, target);
}

void EditionPictures::bringBack (const String& volume)
{
    const auto owned = findOwned (volume);

    if (! owned)
        return;

    const auto bringFrom = [] (const File& kept, const std::function<File (const String&)>& placeOf)
    {
        for (const auto& picture : kept.findChildFiles (File::findFiles, false))
            if (const auto place = placeOf (picture.getFileName()); MadeForVolume::makeWay (picture, place) && moveTo (picture, place))
                MadeForAllVolumes().add (place);
    };

    bringFrom (owned->getKeptPictures(),
               [&] (auto& name) { return NumberedPictures::placeFor (owned->product, volume, owned->volumeNumber, name); });

    for (const auto line : { ProductLine::named (owned->product).type, LineRoles::secondHome })
        if (const auto layers = LayeredDocuments::folderOf (line, volume); layers != File())
            bringFrom (owned->keptIn (layers), [&] (auto& name) { return layers.getChildFile (name); });
}
