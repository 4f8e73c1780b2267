#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/PresetUtilities.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Documents.h>

using juce::File;

static void copyMissing (const File& shipped, const File& library)
{
    for (const auto& file : shipped.findChildFiles (File::findFiles, true))
        if (const auto copy = library.getChildFile (file.getRelativePathFrom (shipped)); ! copy.exists()
             && copy.getParentDirectory().createDirectory())
            desktop::copyFile (file, copy, {});
}

void StarterLibrary::install()
{
    const auto shipped = Utilities::getCurrentWorkingDirectory().getChildFile ("Library");

    try
    {
        copyMissing (shipped.getChildFile ("Shared"), File (Utilities::getSkinSpecificFolder()));
        copyMissing (shipped.getChildFile ("Textures"), getTextureFolder());
        copyMissing (shipped.getChildFile ("Patterns"), getPatternFolder());
        copyMissing (shipped.getChildFile ("Grainblend"), PresetUtilities::GetPathOnExtension ("Grainblend"));
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (error.what());    // the next start tries again
    }

    ++libraryChanges;
}

namespace
{
    // Reads both libraries while the rest of the program starts.
    struct KvBackGroundThread : juce::Thread
    {
        KvBackGroundThread() : Thread ("BackGround Thread")    { startThread(); }
        ~KvBackGroundThread() override                         { stopThread (-1); }

        void run() override
        {
            StarterLibrary::install();
            K4LibraryManager::textures().Reload();
            K4LibraryManager::patterns().Reload();
        }
    };

    std::unique_ptr<KvBackGroundThread> reader;

    const ProgramStep starting { ProgramStep::beforeWindow, [] { reader = std::make_unique<KvBackGroundThread>(); } };
    const ProgramStep stopping { ProgramStep::stopWork, [] { reader.reset(); } };
}
