/*
 * Prepares the folders, paths and catalog that the program works with, and tells the user what
 * stands in the way. prepareSharedFiles() and prepareCatalog() are the entry points; the
 * ProgramStep objects hang further code on the moments when the window is shown and when the
 * settings are saved. Of a library that is out of reach, wasMovedAway() decides which notice
 * speaks. Those told as moved are remembered in toldAsMoved, and the saving step makes new folders
 * for these alone.
 */
#include <korvane3/shell/SharedFiles.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/database/CatalogFile.h>
#include <platform/Sync.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersToTakeOver.h>
#include <platform/desktop/ShownNames.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

// Installs add their own files to the product lines' folders. The skin needs no copy: it is read where it was shipped.
static void copyMissingFiles (const File& shipped, const File& target)
{
    const desktop::SyncedTogether together;

    for (auto& entry : juce::RangedDirectoryIterator (shipped, true, "*", File::findFiles))
    {
        // The path below the shipped folder is kept: A/b.txt in there becomes A/b.txt in the
        // target, and A is made on the way.
        const auto file = target.getChildFile (entry.getFile().getRelativePathFrom (shipped));

        // A file that is already there stays, even with other content. createDirectory() succeeds
        // for an existing folder too; where it fails, this one file is skipped and the loop goes
        // on.
        if (! file.exists() && file.getParentDirectory().createDirectory())
            desktop::copyFile (entry.getFile(), file, {});
    }
}

static void setMissingPath (Utilities::PathType type, const char* folder)
{
    // Only an empty preference is filled in, so a folder that the user has chosen is kept.
    if (Utilities::ReadKorvaneDefaultPathFromPreference (type).isEmpty())
        Utilities::WritePathsToPreferences (type, Utilities::getCatalogLocation().getChildFile (folder).getFullPathName());
}

static std::array<File, 2> getLibraries()    { return { File (Utilities::getDefaultKorvane3CatalogPath()), getTextureFolder() }; }

void prepareSharedFiles()
{
    Utilities::checkForUserSpecificDatabase();

    constexpr int diskStartsWithinMs = 5000;
    const File catalog (Utilities::getDefaultKorvane3CatalogPath());
    // Must be worked out before setMissingPath() below fills in the texture path, or a first start
    // would look like a later one.
    const bool isFirstStart = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath).isEmpty()
                           || ! Databasefunc::getCatalogFile().existsAsFile();    // who has only kept his settings begins anew, too
    // A disk that has to start gets 5000 ms. Without an answer the catalog folder isn't made
    // below, but the rest of the preparation still runs.
    const bool isCatalogThere = desktop::answers (catalog, diskStartsWithinMs);

    Utilities::expectLibraries (! isFirstStart);

    // Made while its drive is missing, the folder would be an empty one in the place where the
    // drive's own belongs.
    if (isCatalogThere && ! Utilities::isOnMissingDrive (catalog))
        catalog.createDirectory();

    setMissingPath (Utilities::kTexturePath, "Textures");
    setMissingPath (Utilities::kPatternPath, "Patterns");

    for (const auto& place : getLibraries())    // chosen with an earlier version
        if (! Utilities::isOnMissingDrive (place))
            desktop::noteDriveOf (place, desktop::Drive::inUse);

    // An error ends the copying but not the start. What was copied before it stays, and a later
    // call takes up what is still missing.
    try
    {
        copyMissingFiles (Utilities::getCurrentWorkingDirectory().getChildFile ("Shared/Product_Specific"),
                          File (Utilities::getProductSpecificFolder()));
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));    // terms and pictures are then missing, and nothing else
    }
}

static String nameAll (const juce::Array<File>& folders)
{
    juce::StringArray names;

    for (const auto& folder : folders)
        names.add (folder.getFullPathName());

    return names.joinIntoString (" and ");
}

// Builds one command for all the folders, such as sudo chown -R me "/a" "/b". The paths are
// quoted, so a space doesn't split them. The program changes no owner itself.
static String tellHowToTakeOver (const juce::Array<File>& folders)
{
    String command ("sudo chown -R " + juce::SystemStats::getLogonName());

    for (const auto& folder : folders)
        command << " " << desktop::behindLinks (folder).getFullPathName().quoted();    // it follows none

    // The sentence names the folders by their own paths, while the command has the places behind
    // links.
    return "On this computer " + nameAll (folders) + (folders.size() == 1 ? " isn't" : " aren't")
         + " yours. Please enter this in a terminal, and re-launch Korvane 3:\n\n" + command;
}

bool prepareCatalog()
{
    // Only the maker's folder ends the start here, before CatalogFile::prepare() touches anything.
    // Other folders on the list wait for the notice that comes with the window.
    if (const auto folders = desktop::foldersToTakeOver(); folders.contains (desktop::Folders::maker()))
    {
        Utilities::showErrorMessageDialog (TzDialogError, tellHowToTakeOver (folders));
        return false;
    }

    const auto [setAside, obstacle] = CatalogFile::prepare();

    // An obstacle comes first: with both an obstacle and a file set aside, only the obstacle is
    // shown.
    if (obstacle.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogError, obstacle);
    else if (setAside != File())
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           "The catalog of Korvane 3 was damaged. A new one is made now, and your installed products and "
                                           "your presets are restored. Downloaded packages have to be installed again.\n\n"
                                           "The damaged catalog is kept as " + setAside.getFullPathName() + ".");
    // A damaged catalog that could be set aside counts as success, so the start goes on after the
    // notice.
    return obstacle.isEmpty();
}

static const ProgramStep tellingOfFoldersOfOthers { ProgramStep::windowShown, []
{
    if (const auto folders = desktop::foldersToTakeOver(); ! folders.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, "Your settings can't be used. " + tellHowToTakeOver (folders));

    if (const auto& folders = desktop::foldersSetAside(); ! folders.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           "Another user of this computer owns what Korvane 3 found in your home, so it begins anew. That "
                                           "is kept as " + nameAll (folders) + ".\n\nIf you have copied it from your former computer, quit "
                                           "Korvane 3, make it yours, and give it its name back.");

    for (const auto& link : desktop::linksSetAside())
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           "A link in the place of Korvane 3's own folder leads to "
                                               + desktop::asShown (desktop::behindLinks (link))
                                               + ", where other files lie. Those stay as they are, and Korvane 3 begins in a folder of its "
                                                 "own. The link is kept as " + link.getFullPathName() + ".");
} };

// From its usual place. Of a link only the drive behind it is gone.
static bool wasMovedAway (const File& library)
{
    // Counts as moved only below the usual catalog location, when nothing is there, not even a
    // link. A library outside it that isOnMissingDrive() reports is told as a missing drive
    // instead.
    return library.isAChildOf (Utilities::getCatalogLocation()) && ! library.exists() && ! library.isSymbolicLink()
        && Utilities::isOnMissingDrive (library);
}

// Filled when the window is shown and read when the settings are saved. A folder that vanishes in
// between isn't in it, so none is made in its place without the user having been told.
static std::set<File> toldAsMoved;

static const ProgramStep tellingOfMissingDrives { ProgramStep::windowShown, []
{
    juce::StringArray missing;
    bool hasNamesake = false, isInHome = false;

    // Moved libraries are left to the next step, so that one library doesn't bring two
    // contradicting notices.
    for (const auto& folder : getLibraries())
        if (Utilities::isOnMissingDrive (folder) && ! wasMovedAway (folder))
        {
            missing.add (folder.getFullPathName());
            // Both flags gather over all the folders listed: a single one changes the wording of
            // the whole message.
            hasNamesake = hasNamesake || desktop::isOnNamesake (folder);
            isInHome = isInHome || (folder.isAChildOf (File::getSpecialLocation (File::userHomeDirectory)) && ! desktop::isFolder (folder));
        }

    if (! missing.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, missing.joinIntoString (" and ") + " can't be reached. "
                                           + (hasNamesake ? "Another drive of that name is connected. Please connect the right one alone"
                                                          : "Please connect the drive")
                                           + " and start Korvane 3 again.\n\n"
                                           + (isInHome ? "If it is still in your former home, copy it from there to this place. " : "")
                                           + (hasNamesake ? "If this drive has taken its place, choose the folder anew in "
                                                          : "If you have moved the folder, choose its new location in ")
                                           + "Korvane 3 > Preferences... > Catalog.");
} };

static const ProgramStep tellingOfMovedLibraries { ProgramStep::windowShown, []
{
    juce::Array<File> moved;

    for (const auto& folder : getLibraries())
        if (wasMovedAway (folder))
            moved.add (folder);

    // Set even when nothing has moved, so that it holds just what this step found.
    toldAsMoved = { moved.begin(), moved.end() };

    if (! moved.isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, nameAll (moved) + (moved.size() == 1 ? " isn't" : " aren't") + " there any "
                                           "more.\n\nIf you have moved the folder, choose its new location in Korvane 3 > Preferences... > "
                                           "Catalog. Otherwise a new one begins with the next start.");
} };

// He may have deleted it. The next start fills the new one.
static const ProgramStep beginningAnew { ProgramStep::saveSettings, []
{
    // It must have been told as moved and still be gone. A folder that was put back meanwhile, or
    // a new place chosen in the preferences, fails one of the two and is left alone.
    for (const auto& folder : getLibraries())
        if (toldAsMoved.contains (folder) && wasMovedAway (folder))
            folder.createDirectory();
} };
