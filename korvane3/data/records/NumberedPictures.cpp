#include <korvane3/data/records/NumberedPictures.h>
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

// Songs have pictures for each length: "lhm_25_30_sml_select.jpg" is of a volume, and "svt_30_sml_select.jpg" of the line.
static int numberInPictureOfSongs (const String& fileName)
{
    const auto stem = fileName.upToFirstOccurrenceOf (".", false, false).upToFirstOccurrenceOf ("_sml_select", false, true);
    const auto parts = juce::StringArray::fromTokens (stem, "_", {});
    return parts.size() == 3 && parts[1].containsOnly ("0123456789") ? parts[1].getIntValue() : 0;
}

int NumberedPictures::numberIn (const String& fileName)
{
    if (! isOfVolume (fileName))
        return numberInPictureOfSongs (fileName);

    const bool beginsWithIt = juce::CharacterFunctions::isDigit (fileName[0]);
    return (beginsWithIt ? fileName : fileName.retainCharacters ("0123456789_").trimCharactersAtStart ("_")).getIntValue();
}

bool NumberedPictures::areOf (int volumeNumber, const String& fileName)
{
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
    return own.existsAsFile() || ! ofLine.existsAsFile() ? own : ofLine;
}

File NumberedPictures::placeFor (const String& product, const String& volume, int volumeNumber, const String& fileName)
{
    const auto own = areOf (volumeNumber, fileName) ? ownFolder (product, volume) : File();
    return (own.isDirectory() ? own : folderOfLine (product)).getChildFile (fileName);
}
