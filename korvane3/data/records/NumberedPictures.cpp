#include <korvane3/data/records/NumberedPictures.h>
#include <kit/ProductTypes.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ForeignFileNames.h>

using juce::File;
using juce::String;

// Of "2_a.tpk", "disc_2.png" or "Wipes_02.tpk"
int NumberedPictures::numberIn (const String& fileName)
{
    return fileName.retainCharacters ("0123456789_").trimCharactersAtStart ("_").getIntValue();
}

bool NumberedPictures::areOf (int volumeNumber, const String& fileName)
{
    const bool isOfVolume = fileName.endsWithIgnoreCase (".tpk") || fileName.startsWithIgnoreCase ("disc_");
    return isOfVolume && volumeNumber != 0 && numberIn (fileName) == volumeNumber;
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
