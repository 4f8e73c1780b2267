// Fills a catalog with the demo volumes, to try or to test something with it:
//
//     build/bin/fillcatalog /tmp/korvane && KORVANE_ROOT=/tmp/korvane "build/Program/Korvane 3.0.app/Contents/MacOS/Korvane3"
#include <korvane3/catalog/DemoVolumes.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/desktop/Folders.h>
#include <iostream>

int main (int argc, char** argv)
{
    if (argc != 2)
    {
        std::cerr << "fillcatalog FOLDER" << std::endl;
        return 2;
    }

    const auto root = juce::File::getCurrentWorkingDirectory().getChildFile (juce::String::fromUTF8 (argv[1]));
    root.createDirectory();
    setenv ("KORVANE_ROOT", root.getFullPathName().toRawUTF8(), 1);
    desktop::Folders::initialise();
    juce::ScopedJuceInitialiser_GUI toolkit;

    getDemoDiscs().createSymbolicLink (root.getChildFile ("Volumes"), true);    // items are rendered from the discs
    Databasefunc::CreateCatalog();
    return installDemoVolumes() ? 0 : 1;
}
