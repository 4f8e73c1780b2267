/*
 * Asks for the output folder, the source folder and the catalog in turn, and returns the first
 * that is silent, else an empty File. Paths that aren't absolute are skipped.
 */
#include <korvane3/batch/DrivesInUse.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Answers.h>

using juce::File;

File DrivesInUse::findSilentFolder() const
{
    for (const auto& path : { outputFolder.get(), sourceFolder.get(), Utilities::getDefaultKorvane3CatalogPath() })
        if (File::isAbsolutePath (path) && ! desktop::answers (File (path)))
            return File (path);

    return {};
}
