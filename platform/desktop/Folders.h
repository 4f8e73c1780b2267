// Where the program's files lie. `initialise` is the first statement of every main().
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    enum class Program { korvane, updates, downloads, rollBack, diagnostics };

    struct Folders
    {
        // Takes over the test root (KORVANE_ROOT) and gives the process a private folder for temporary files. What can't be written fails from
        // here on, and doesn't end the program.
        static void initialise();

        static juce::File installation();         // holds the programs' bundles; may be read-only
        static juce::File resources();            // the bundle's Contents/Resources
        static juce::File resources (Program);
        static juce::File settings();             // what the user set
        static juce::File support();              // the user's application data
        static juce::File maker();                // shared by the programs, below support()
        static juce::File libraries();            // of previews, textures and others, unless he has moved them
        static juce::File updates();              // on their way; emptied again and again

        static juce::File cache();                // holds the programs' temporary files

        static juce::File notesOfUnfinished();    // see Leftovers
        static juce::File downloads();            // of his web browser: any page can put something there
        static juce::File documents();            // the user's
        static juce::File documentsAsSet();       // also while that folder isn't there, and documents() is another one
        static bool areDocumentsAway();           // with their drive
        static juce::File results();              // where they go unless he chooses: the documents, also while these are away
        static std::vector<juce::File> ofDesktop();     // which each user has, like ~/Music or ~/Templates, there or not
        static bool isOfDesktop (const juce::File&);    // one of these

        // Folders in which discs and drives are mounted.
        static juce::Array<juce::File> volumeRoots();
    };
}
