#include <korvane3/shell/preferences/KvPrefCatalogComponent.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <kit/ProgramFolders.h>
#include <kit/files/KvCopyThread.h>
#include <kit/files/RealFolders.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

namespace
{
    struct MovedFolder
    {
        const char *name, *title, *toolTip;
        const char *isSame, *isWithin, *isEmpty, *success;
    };
}

static constexpr MovedFolder folders[] =
{
    { "catalog", "Move Catalog to a New Location",
      "This feature will move your default Catalog folder to a new location. \n Use this feature if you do not have enough disc space in "
      "the current Catalog location",
      "The destination location chosen is same as the existing default catalog location.",
      "The destination location cannot be within the existing default catalog location.Please choose another location.",
      "Default catalog folder is empty. Cannot move catalogs to new location.",
      "The default catalog has been successfully moved to the new location." },
    { "Textures", "Move Font Texture Library to a New Location",
      "This feature will move your default Texture folder to a new location. \n Use this feature if you do not have enough disc space in "
      "the current Texture location",
      "The destination location chosen is same as the existing default location.",
      "The destination location cannot be within the existing default location.Please choose another location.",
      "Default Textures folder is empty. Cannot move Textures to new location.",
      "The default Textures has been successfully moved to the new location." }
};

static File getLocation (int folder)
{
    const auto path = folder == 0 ? Utilities::getDefaultKorvane3CatalogPath()
                                  : Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    return File::isAbsolutePath (path) ? File (path) : File();
}

KvPrefCatalogComponent::KvPrefCatalogComponent()
    : movers { { folders[catalog].title, folders[catalog].toolTip, getLocation (catalog).getFullPathName() },
               { folders[textures].title, folders[textures].toolTip, getLocation (textures).getFullPathName() } }
{
    for (auto folder : { catalog, textures })
    {
        addAndMakeVisible (movers[folder]);
        movers[folder].onChoice = [this, folder] (const File& newParent) { move (folder, newParent); };
    }
}

void KvPrefCatalogComponent::resized()
{
    int y = 10;

    for (auto& mover : movers)
    {
        mover.setBounds (10, y, getWidth() - 20, mover.GetCompHeight());
        y = mover.getBottom() + 10;
    }
}

//---- Moving

// False once the user knows why it can't be moved there.
static bool mayMove (const MovedFolder& folder, const File& from, const File& newParent)
{
    const auto to = newParent.getChildFile (folder.name);
    const auto refuse = [] (const String& title, const char* reason)
    {
        Utilities::showErrorMessageDialog (title, reason);
        return false;
    };

    if (Utilities::isSameFolder (to, from))    return refuse (InfoDialog, folder.isSame);
    if (Utilities::liesWithin (to, from))      return refuse (TzDialogNotification, folder.isWithin);

    const bool isPlace = (newParent.isDirectory() && ! Utilities::liesWithin (from, to))
                      || refuse (TzDialogNotification, "Please select a valid path.");
    const bool hasContent = from.getNumberOfChildFiles (File::findDirectories) > 0 || refuse (TzDialogNotification, folder.isEmpty);
    return isPlace && hasContent;
}

// Empty when it is done.
static String copy (const File& from, const File& to)
{
    TzThreadWithProgressWindow window;
    KvCopyThread thread;
    thread.setProgressBarHandler (&window);
    thread.setSourcePath (from);
    thread.setDestinationPath (to);
    window.setThread (&thread);
    window.runThread();
    return thread.hasCopied() ? String() : thread.CopyAppErrorMessage;
}

void KvPrefCatalogComponent::move (Folder index, const File& newParent)
{
    const auto& folder = folders[index];
    const auto from = getLocation (index), to = newParent.getChildFile (folder.name);

    if (newParent == File() || ! mayMove (folder, from, newParent))
        return;

    String problem;

    if (! FolderMove::move (from, to, [&] { problem = copy (from, to); return problem.isEmpty(); }))
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, problem.isNotEmpty()
                                               ? problem : "The new location could not be stored. Everything stays where it was.");
        return;
    }

    movers[index].UpdateLabelText (to.getFullPathName());
    SavedOwnership::save();
    refreshAfterCatalogChange();    // whatever is listed names the old place
    Utilities::showErrorMessageDialog (InfoDialog, folder.success);
}
