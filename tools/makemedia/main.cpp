// Makes the media of a description (Description.h): makemedia DESCRIPTION FOLDER [LIBRARY [LIST]]
// They appear in the folder when all of them are there. What lies in it stays, and nothing is written if a name is taken; only what
// the build has made it replaces as a whole. With a LIST the user can have his own files among those: it tells which were made.

#include <makemedia/Description.h>
#include <makemedia/Library.h>
#include <makemedia/Outputs.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Signature.h>
#include <scenery/BuildFolder.h>
#include <toolkit/ForeignName.h>

using juce::File;
using juce::String;

// What the build ships was made by this tool, but for what the user has put where there is a list.
static void replace (const File& folder, const File& made)
{
    if (! folder.deleteRecursively() || ! made.moveFileTo (folder))
        throw std::runtime_error (("can't replace " + folder.getFullPathName()).toStdString());
}

// The user may have changed it, or have put his own there: it gets another name.
static void makeWay (const File& place)
{
    const auto kept = desktop::renameToFree (place, place);

    if (kept == File())
        throw std::runtime_error (("can't rename " + place.getFullPathName()).toStdString());

    std::cout << place.getFullPathName() << " isn't as the build has made it. It is called " << kept.getFileName() << " now.\n";
}

// The list has lines as sha256sum writes them. What was changed since isn't in it any more.
static void renew (const File& folder, const File& made, const File& list)
{
    constexpr auto gap = "  ";

    for (const auto& line : juce::StringArray::fromLines (list.loadFileAsString()))
        if (const auto file = ForeignName (line.fromFirstOccurrenceOf (gap, false, false), ForeignName::path).in (folder);
            file.existsAsFile() && desktop::digestOf (file) == line.upToFirstOccurrenceOf (gap, false, false))
            file.deleteFile();

    auto files = made.findChildFiles (File::findFiles, true);
    files.sort();
    String lines;

    for (const auto& file : files)
    {
        const auto name = file.getRelativePathFrom (made);
        const auto place = folder.getChildFile (name);
        lines << desktop::digestOf (file) << gap << name << "\n";

        if (place.hasIdenticalContentTo (file))    // it was made before there was a list
            place.deleteFile();
        else if (place.exists() || place.isSymbolicLink())
            makeWay (place);

        if (! place.getParentDirectory().createDirectory() || ! desktop::renameUnlessTaken (file, place))
            throw std::runtime_error (("can't write " + place.getFullPathName()).toStdString());
    }

    writeFile (list, { lines.toRawUTF8(), lines.getNumBytesAsUTF8() });
    made.deleteRecursively();
}

static void addTo (const File& folder, const File& made)
{
    const auto entries = made.findChildFiles (File::findFilesAndDirectories, false);

    for (const auto& entry : entries)
        if (const auto place = folder.getChildFile (entry.getFileName()); place.exists())
            throw std::runtime_error ((place.getFullPathName() + " is there already. Remove it, or choose another folder").toStdString());

    folder.createDirectory();

    for (const auto& entry : entries)
        if (! desktop::renameUnlessTaken (entry, folder.getChildFile (entry.getFileName())))
            throw std::runtime_error (("can't write into " + folder.getFullPathName()).toStdString());

    made.deleteFile();
}

int main (int argc, char** argv)
{
    if (argc < 3 || argc > 5)
    {
        std::cerr << "makemedia DESCRIPTION FOLDER [LIBRARY [LIST]]\n";
        return 2;
    }

    // A display that goes away would end the build, and without a name the first one is taken.
    setenv ("DISPLAY", "none", 1);
    const juce::ScopedJuceInitialiser_GUI fonts;
    const auto file = [&] (int i) { return File::getCurrentWorkingDirectory().getChildFile (juce::String::fromUTF8 (argv[i])); };
    const auto description = file (1), folder = file (2);
    const auto part = folder.getSiblingFile ((isOfBuild (folder) ? folder.getFileName() : "." + juce::Uuid().toString()) + ".part");
    Library::folder = argc > 3 ? file (3) : File();    // whose textures letters can have

    try
    {
        part.deleteRecursively();

        if (! part.createDirectory())
            throw std::runtime_error (("can't make " + part.getFullPathName()).toStdString());

        Description (description).make (part, folder.getFileName());

        if (argc > 4)
            renew (folder, part, file (4));
        else
            (isOfBuild (folder) ? replace : addTo) (folder, part);

        return 0;
    }
    catch (const std::exception& error)
    {
        part.deleteRecursively();
        std::cerr << "makemedia: " << description.getFileName() << ": " << error.what() << "\n";
        return 1;
    }
}
