#include <korvane3/catalog/install/EditionPictures.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/records/NumberedPictures.h>
#include <kit/files/ForeignFileNames.h>
#include <platform/desktop/Documents.h>

using juce::File;
using juce::String;

struct Edition
{
    String product, discId;
    int volumeNumber = 0;

    File getKeptPictures() const
    {
        return NumberedPictures::folderOfLine (product).getChildFile ("Editions").getChildFile (Utilities::asFileName (discId));
    }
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

bool EditionPictures::makeWay (const File& written, const File& target, const String& volume, const String& newDiscId)
{
    const auto owned = findOwned (volume);
    const bool isOfOwned = owned && ! owned->discId.equalsIgnoreCase (newDiscId)
                            && NumberedPictures::areOf (owned->volumeNumber, target.getFileName());

    return (isOfOwned && target.existsAsFile() && ! target.hasIdenticalContentTo (written)
             && moveTo (target, owned->getKeptPictures().getChildFile (target.getFileName())))
        || MadeForVolume::makeWay (written, target);
}

void EditionPictures::bringBack (const String& volume)
{
    if (const auto owned = findOwned (volume))
        for (const auto& picture : owned->getKeptPictures().findChildFiles (File::findFiles, false))
            if (const auto place = NumberedPictures::find (owned->product, volume, owned->volumeNumber, picture.getFileName());
                MadeForVolume::makeWay (picture, place) && moveTo (picture, place))
                MadeForAllVolumes().add (place);
}
