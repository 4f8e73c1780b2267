// Makes the media of a description (Description.h): makemedia DESCRIPTION FOLDER [LIBRARY]
// They appear in the folder when all of them are there. What lies in it stays, and nothing is written if a name is taken; only what
// the build has made it replaces as a whole.

#include <makemedia/Description.h>
#include <makemedia/Library.h>
#include <platform/UnfinishedFile.h>

using juce::File;

static bool isOfBuild (const File& folder)
{
    const auto tools = File::getSpecialLocation (File::currentExecutableFile).getParentDirectory(), build = tools.getParentDirectory();
    return folder.isAChildOf (build) && build.getChildFile ("CMakeCache.txt").existsAsFile();    // the tool can have been copied elsewhere
}

// In the build's folder all was made by this tool.
static void replace (const File& folder, const File& made)
{
    if (! folder.deleteRecursively() || ! made.moveFileTo (folder))
        throw std::runtime_error (("can't replace " + folder.getFullPathName()).toStdString());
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
    if (argc != 3 && argc != 4)
    {
        std::cerr << "makemedia DESCRIPTION FOLDER [LIBRARY]\n";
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
