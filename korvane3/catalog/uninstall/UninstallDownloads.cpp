/*
 * Runs the uninstall window and all that follows from it, from the event that opens it to the
 * refresh of the catalog. The window's button calls uninstall, which checks the ticked items and
 * goes on to uninstallPlugIns or uninstallPackages. Both ask the user and check drives and folders
 * before they delete, and report afterwards. What the reports need from the database or the
 * package's files is gathered before the deletion, so the order of these steps matters. A result
 * closes the window, and only 1 leads to the refresh in show; no result keeps it open.
 */
#include <korvane3/catalog/uninstall/UninstallDownloads.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/uninstall/UninstallTable.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/dialogs/CustomDialog.h>
#include <kit/files/FirstLines.h>
#include <platform/FullDriveWatch.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FontInstall.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;

static int tell (const String& message, Utilities::ButtonsType buttons = Utilities::kButtonsOK)
{
    return Utilities::showErrorMessageDialog (TzDialogNotification, message, buttons);
}

// Whether the files are to go too; at first they aren't. Nothing: cancelled.
static std::optional<bool> askAboutFiles (const String& question, const char* firstAnswer, const char* secondAnswer, bool firstDeletes)
{
    // firstDeletes says which answer means deleting, and the other one is preselected, so pressing
    // Return at once deletes no files.
    TzCustomDialog dialog (TzDialogNotification);
    dialog.body.setMessage (question);
    auto& first = dialog.addCheckButton (firstAnswer, { 105, 76, 430, 22 }, TzCustomDialog::kRadioToggle);
    auto& second = dialog.addCheckButton (secondAnswer, { 105, 102, 430, 22 }, TzCustomDialog::kRadioToggle);
    (firstDeletes ? second : first).setToggleState (true, juce::dontSendNotification);
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    // Exactly one radio button is on, so the first tells both. With firstDeletes false, choosing
    // the first gives true == false, keep the files; choosing the second gives false == false,
    // delete them.
    return dialog.run (550, 200) == 1 ? std::optional (first.getToggleState() == firstDeletes) : std::nullopt;
}

static juce::StringArray findFontsIn (const KvUninstallListModel& model)
{
    juce::StringArray fonts;

    // Relies on the packages' rows in Tz_Download_Contents, so it has to run before they are
    // uninstalled. A font that comes with two ticked packages is listed once.
    for (const auto* item : model.getTicked())
        for (const auto row : KorvaneDB::select ("SELECT DISTINCT VID, type2 FROM Tz_Download_Contents WHERE qff_file_name = ?",
                                                 item->getPackageName()))
            if (ProductLine::named (row.text (1)).catalog.form == CatalogTraits::Form::fonts)
                fonts.addIfNotAlreadyThere (row.text (0));

    return fonts;
}

// The user's own are listed with their font alone, and lie in the hidden library.
static String tellOfLooksFor (const String& font)
{
    // The font's standard looks lie in one folder, and the user's own beside it under the same
    // parent. Anything inside the standard folder or directly in a "Draft" folder is therefore
    // passed over.
    const auto standard = presetFolderOf (font), all = standard.getParentDirectory();

    for (const auto& look : all.findChildFiles (juce::File::findFiles, true, "*.tzfont;*.myfont", juce::File::FollowSymlinks::no))
        if (! look.isAChildOf (standard) && look.getParentDirectory().getFileName() != "Draft"
             && ! KorvaneDB::exists ("SELECT 1 FROM Tz_Download_Contents WHERE VID = ?", font))
            return "Your own looks of " + font + " stay in " + all.getFullPathName() + ". They are listed again when you install it.";

    return {};
}

// Earlier versions didn't note which ones they installed for all programs. Asked before the package's own files go.
static String tellOfFontsThatStay (const KvUninstallListModel& model)
{
    constexpr int mostNamed = 5;
    juce::StringArray fonts;

    for (const auto* item : model.getTicked())
        for (const auto& font : findFontsIn (juce::File (Utilities::getDefaultKorvane3CatalogPath())
                                                 .getChildFile (item->getPackageName().upToLastOccurrenceOf (".", false, false))))
            if (FontHandler (font).isInstalledByUser())
                fonts.addIfNotAlreadyThere (desktop::Fonts::folder().getChildFile (font.getFileName()).getFullPathName());

    return fonts.isEmpty() ? String() : "These fonts stay installed for all programs, as they may be your own:\n"
                                            + firstLines (fonts, mostNamed);
}

// What it has brought to other places, too
static std::set<juce::File> findFolders (const KvUninstallListModel::ItemInfo& item)
{
    // A set, as many files can share a folder and each folder needs checking only once.
    std::set<juce::File> folders { item.getFile().getParentDirectory() };

    for (const auto& file : BroughtFiles (juce::File (item.location).getChildFile (item.getPackageName())).getFiles())
        folders.insert (file.getParentDirectory());

    return folders;
}

// Textures lie in their library, whose backup can be connected in its place. No folder: all is there.
static juce::File findFolderAway (const KvUninstallListModel::ItemInfo& item)
{
    const juce::File place (item.location);

    // Goes from the item itself to the links of its files and then to the libraries they lie in.
    // The first place that is away is returned, so the user is told of one at a time.
    if (Utilities::isOnMissingDrive (item.getFile()))
        return place;

    if (const auto links = BroughtFiles (place.getChildFile (item.getPackageName())).findLinksToDrivesAway(); ! links.empty())
        return *links.begin();

    for (const auto& folder : findFolders (item))
        if (const auto library = findLibraryAway (folder); library != juce::File())
            return library;

    return {};
}

static bool mayTakeFromFormer (const KvUninstallListModel& model)
{
    // Stops at the first folder that is refused; one refusal calls off the whole run, before
    // anything is deleted.
    for (const auto* item : model.getTicked())
        if (! std::ranges::all_of (findFolders (*item), [] (auto& folder) { return sharedFolders::mayTakeFromFormer (folder); }))
            return false;

    return true;
}

// Whether anything has left the catalog.
static bool uninstallPackages (const KvUninstallListModel& model)
{
    // Deleting is the second answer here, hence false.
    auto withFiles = askAboutFiles ("Are you sure you want to uninstall selected items?\n\nThe selected files will be removed from the "
                                    "Korvane",
                                    "Remove items from the Korvane",
                                    "Remove items from the Korvane and delete the files from my computer", false);

    const bool isAnyShared = std::ranges::any_of (model.getTicked(), [] (auto* item) { return desktop::mayBeShared (item->getFile()); });

    // Asked only if files are to be deleted. Here the first answer deletes, hence true, and "No"
    // is preselected. "No" still uninstalls but keeps the files, whereas Cancel in either question
    // leaves withFiles empty and ends it below.
    if (withFiles.value_or (false))
        withFiles = askAboutFiles ("You have chosen to delete the selected items from your computer. Are you sure you want to delete them? "
                                   "(The selected files will no longer be available for use"
                                       + String (isAnyShared ? ", also by others who use their drive)" : ")"),
                                   "Yes, delete the selected items from my computer", "No, just remove the items from Korvane", true);
    if (! withFiles)
        return false;

    // Drives matter only when files are to go: without that, an item can leave the catalog while
    // its drive is away. The comma drops tell's result and returns false, so the window stays open
    // for another try.
    if (*withFiles)
        for (const auto* item : model.getTicked())
            if (const auto away = findFolderAway (*item); away != juce::File())
                return tell (away.getFullPathName() + " can't be reached. Please connect its drive, or uninstall without deleting the "
                                                      "files."), false;

    if (*withFiles && ! mayTakeFromFormer (model))
        return false;

    // Both lists and leaving must be made before DeleteFromKorvane, which takes away the rows and
    // files they are drawn from. leaving is read only at the end.
    const auto fonts = findFontsIn (model);
    const auto fontsThatStay = *withFiles ? tellOfFontsThatStay (model) : String();
    const LeavingFonts leaving;
    const auto failed = model.DeleteFromKorvane (*withFiles);
    // A failed item on a full drive gets its own message further down, as quitting a process
    // wouldn't help. If A and B fail and only A's drive is full, inUse is left with B.
    const auto isOnFullDrive = [&] (auto& item)
    {
        return *withFiles && failed.contains (item.name) && desktop::FullDriveWatch::isFull (item.getFile().getParentDirectory());
    };
    auto inUse = failed;

    for (const auto* item : model.getTicked())
        if (isOnFullDrive (*item))
            inUse.removeString (item->name);

    // Not the end of the run: the other items may be gone by now, and their reports still follow.
    if (! inUse.isEmpty())
        tell ("Item you are trying to un-install is currently used by another process. Please quit the process and try again.\n\n"
              + inUse.joinIntoString (", "));

    juce::StringArray told (*withFiles ? MadeForVolume::inTrash : "");

    for (const auto* item : model.getTicked())    // a download has its files in a folder that is called like it
        if (const auto file = item->getFile(); *withFiles)
        {
            const bool isProject = item->itemType == KvUninstallListModel::project;
            // A project's file is itself the folder to look in; for a download the extension is
            // dropped to get its folder.
            told.add (MadeForVolume::tellOfUsersFiles (isProject ? file : file.withFileExtension ({})));

            if (isOnFullDrive (*item))
                told.add (file.getFullPathName() + " stays there: its drive is too full to move it to the trash.");
            else if (! isProject && file.existsAsFile() && ! failed.contains (item->name))
                told.add (file.getFullPathName() + " is another one, or somebody else's, and stays there.");
        }

    // Also done when the files are kept, since the looks drop out of the list together with their
    // font.
    for (const auto& font : fonts)
        told.add (tellOfLooksFor (font));

    told.add (fontsThatStay);
    told.add (leaving.tell());
    tellAfterGivingUp (told);
    return true;
}

// The window's result.
static int uninstallPlugIns (const KvUninstallListModel& model)
{
    juce::StringArray names;

    // Plug-ins are always deleted with their files, so each one has to be within reach before the
    // user is asked.
    for (const auto* item : model.getTicked())
        if (const auto away = findFolderAway (*item); away != juce::File())
            return tell (away.getFullPathName() + " can't be reached. Please connect its drive first."), 0;
        else
            names.add (item->name.upToLastOccurrenceOf (".", false, false));

    // 1 stands for Yes. The folders are checked only after that, because || skips its right side
    // when the user declines.
    if (tell ("Uninstalling will permanently remove " + names.joinIntoString (", ")
              + " from your computer. Are you sure you want to continue?",
              Utilities::kButtonsYesNo) != 1 || ! mayTakeFromFormer (model))
        return 0;

    const auto failed = model.DeletePlugIns();

    if (failed.isEmpty())
        Utilities::tellSuccess ("Uninstallation Complete!\n\n" + String (MadeForVolume::inTrash));
    else
        tell (failed.joinIntoString (", ")
              + " is currently in use and cannot be uninstalled. Please remove and batch items using the plug-in "
                                             "and /or quit any external application using the plug-in component and try again.");

    // Also 1 when some plug-ins failed, so that the lists are refreshed for those that did go.
    return 1;
}

// Nothing: the window stays.
static std::optional<int> uninstall (const KvUninstallListModel& model)
{
    // These two checks return nothing, so the user comes back to the window with the ticks in
    // place and can change them.
    if (model.getTicked().empty())
        return tell ("Please select some files before deleting"), std::nullopt;

    if (model.isAnyTickedInBatchList())
        return tell (KvUninstallWindow::usedInBatchList), std::nullopt;

    // Unlike a package run that is called off, a 0 from here is a result too: it closes the
    // window, and show then skips the refresh.
    if (model.mode == kPlugIns)
        return uninstallPlugIns (model);

    return uninstallPackages (model) ? std::optional (1) : std::nullopt;
}

static bool runWindow (ProductTypes mode)
{
    // Must be declared before the window, whose content uses it: locals are destroyed in reverse
    // order, so the model goes last.
    KvUninstallListModel model (mode);
    FakeWindow window (mode == kPlugIns ? "Korvane 3 - Uninstall PlugIns" : "Korvane 3 - Uninstall Downloads", true);
    window.setContentComponent (std::make_unique<KvUninstallComponent> (model, [&]
    {
        // Without a result the modal loop simply runs on. The references captured here stay valid,
        // as the loop ends before this function does.
        if (const auto result = uninstall (model))
            window.exitModalState (*result);
    }));
    window.setBounds (Utilities::getXY (570, 537));
    // Held until the function returns, so it covers the whole modal loop.
    const MenuBarLock lock;
    return window.runModalLoop() == 1;
}

void KvUninstallWindow::show (ProductTypes mode)
{
    if (! runWindow (mode))
        return;

    // An event that isn't handled is skipped without a call to the handler.
    const auto send = [] (Event::Id event) { return KvEventHandler::isHandled (event)
                                              && KvEventHandler::getInstance()->handleEvent (event); };

    if (mode == kPlugIns)
        send (Event::plugInsChanged);

    send (Event::redrawProductTree);
    refreshAfterCatalogChange();
    send (Event::refreshDownloads);
}

static void showFor (EventData line, ProductTypes otherwise)
{
    // An event without a product line opens the mode given as otherwise; with one, the line's name
    // decides. The template event can thus open another mode than templates.
    KvUninstallWindow::show (line.isEmpty() ? otherwise : ProductNames::getProductTypeOnProductName (line.valueOr<String> ({})));
}

static const EventActions actions
{
    { Event::uninstallDownloads, [] (EventData line) { showFor (line, kTzDownloads); } },
    { Event::uninstallTemplates, [] (EventData line) { showFor (line, LineRoles::templates); } }
};
