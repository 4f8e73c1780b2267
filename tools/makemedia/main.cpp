// Makes the media of a description (Description.h): makemedia DESCRIPTION FOLDER [LIBRARY]
// The folder appears when all of it is there, in place of an older one.

#include <makemedia/Description.h>
#include <makemedia/Library.h>

int main (int argc, char** argv)
{
    if (argc != 3 && argc != 4)
    {
        std::cerr << "makemedia DESCRIPTION FOLDER [LIBRARY]\n";
        return 2;
    }

    // a display that goes away would end the build, and without a name the first one is taken
    setenv ("DISPLAY", "none", 1);
    const juce::ScopedJuceInitialiser_GUI fonts;
    const auto file = [&] (int i) { return juce::File::getCurrentWorkingDirectory().getChildFile (juce::String::fromUTF8 (argv[i])); };
    const auto description = file (1), folder = file (2), part = folder.getSiblingFile (folder.getFileName() + ".part");
    Library::folder = argc > 3 ? file (3) : juce::File();    // whose textures letters can have

    try
    {
        part.deleteRecursively();

        if (! part.createDirectory())
            throw std::runtime_error (("can't make " + part.getFullPathName()).toStdString());

        Description (description).make (part, folder.getFileName());

        if (! folder.deleteRecursively() || ! part.moveFileTo (folder))
            throw std::runtime_error (("can't replace " + folder.getFullPathName()).toStdString());

        return 0;
    }
    catch (const std::exception& error)
    {
        part.deleteRecursively();
        std::cerr << "makemedia: " << description.getFileName() << ": " << error.what() << "\n";
        return 1;
    }
}
