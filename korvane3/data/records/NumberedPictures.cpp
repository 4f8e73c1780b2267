/*
 * Tells from a picture's file name whether it belongs to a whole line or to one volume, and finds
 * its folder. Packs and disc pictures are matched by the number in their name, song pictures by
 * the part that stands for the volume. Both find and placeFor rest on this match.
 */
#include <korvane3/data/records/NumberedPictures.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductTypes.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>

using juce::File;
using juce::String;

// "2_a.tpk", "07 Loops 12.tpk", "Wipes_02.tpk" or "disc_2.png"
static bool isOfVolume (const String& fileName)
{
    return fileName.endsWithIgnoreCase (".tpk") || fileName.startsWithIgnoreCase ("disc_");
}

static int numberIn (const String& fileName)
{
    // "07 Loops 12.tpk" gives 7, as reading stops at the first non-digit. "Wipes_02.tpk" is first
    // cut down to "_02", then "02", which gives 2. A name without digits gives 0.
    const bool beginsWithIt = juce::CharacterFunctions::isDigit (fileName[0]);
    return (beginsWithIt ? fileName : fileName.retainCharacters ("0123456789_").trimCharactersAtStart ("_")).getIntValue();
}

// "25" in "lhm_25_30_sml_select.jpg" and "Tunecrate_25_30.jpg". Nothing: the picture is of the line.
static String findVolumeOfSongs (const String& product, const String& fileName)
{
    if (isOfVolume (fileName) || ProductLine::named (product).store.nameInPictures == nullptr)
        return {};

    // "lhm_25_30_sml_select.jpg" becomes "25_30", and cutting at the last underscore leaves "25".
    // With no second underscore there is no volume.
    const auto parts = fileName.fromFirstOccurrenceOf ("_", false, false).upToFirstOccurrenceOf ("_sml_select", false, false);
    const auto volume = parts.containsChar ('_') ? parts.upToLastOccurrenceOf ("_", false, false) : String();
    return volume == NumberedPictures::ofOtherSongs ? String() : volume;
}

bool NumberedPictures::areForOwnSongs (const String& product, const String& fileName)
{
    return findVolumeOfSongs (product, fileName).isNotEmpty();
}

bool NumberedPictures::areOfLine (const String& product, const String& fileName)
{
    return isOfVolume (fileName) ? numberIn (fileName) == 0 : ! areForOwnSongs (product, fileName);
}

bool NumberedPictures::areOf (const String& product, const String& volume, int volumeNumber, const String& fileName)
{
    // nameInPictures can be called here: a line without it never yields a volume above.
    if (const auto found = findVolumeOfSongs (product, fileName); found.isNotEmpty())
        return found == String (volumeNumber) || found == ProductLine::named (product).store.nameInPictures (volume, volumeNumber);

    // 0 is ruled out because names without a number also give 0 and would match a volume whose
    // number isn't known.
    return isOfVolume (fileName) && volumeNumber != 0 && numberIn (fileName) == volumeNumber;
}

File NumberedPictures::folderOfLine (const String& product)
{
    return File (Utilities::getProductSpecificFolder()).getChildFile (ProductNames::getProductSpecificFolderNameOnProduct (product));
}

File NumberedPictures::ownFolder (const String& product, const String& volume)
{
    return folderOfLine (product).getChildFile ("Volumes").getChildFile (Utilities::asFileName (volume));
}

File NumberedPictures::find (const String& product, const String& volume, int volumeNumber, const String& fileName)
{
    // Another edition may have made the folder, for a number of its own.
    const auto own = placeFor (product, volume, volumeNumber, fileName), ofLine = folderOfLine (product).getChildFile (fileName);
    // If the file is in neither place, the preferred path is returned, so the result may not
    // exist.
    return own.existsAsFile() || ! ofLine.existsAsFile() ? own : ofLine;
}

File NumberedPictures::placeFor (const String& product, const String& volume, int volumeNumber, const String& fileName)
{
    // The volume's own folder counts only if it is there already; nothing is created here. An
    // empty File is no directory, so other pictures go to the line's folder.
    const auto own = areOf (product, volume, volumeNumber, fileName) ? ownFolder (product, volume) : File();
    return (own.isDirectory() ? own : folderOfLine (product)).getChildFile (fileName);
}
