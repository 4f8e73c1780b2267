/*
 * Finishes or takes back interrupted work in a fixed order and gathers the reports of the last
 * five steps.
 */
#include <korvane3/catalog/BegunJobs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/BegunInstall.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/MoviePatch.h>
#include <korvane3/catalog/uninstall/UninstallList.h>

juce::StringArray settleBegunJobs()
{
    BegunInstall::settle();
    MoviePatch::completeBegun();
    // Braces evaluate from left to right, so these run in the order written.
    juce::StringArray told { BroughtFiles::settle(), FolderMove::settle(), completeUninstalls(), completePackageUninstalls(),
                             completeGivenUpInstalls() };
    // An empty list then means there is nothing to tell.
    told.removeEmptyStrings();
    return told;
}
