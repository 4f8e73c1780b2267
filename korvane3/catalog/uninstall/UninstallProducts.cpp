// Uninstalls volumes that came on discs. Those from packages have a window of their own, which is reached from here.
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/manager/VolumeCheckList.h>
#include <korvane3/catalog/uninstall/UninstallDownloads.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/ItemsInView.h>
#include <kit/KvEventHandler.h>
#include <platform/desktop/SameName.h>
#include <qffcodec/ContainerLayout.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;
using Volumes = std::vector<MyProductData>;

// Answers copies whose display name has been rewritten so that volumes of different discs can be
// told apart in the dialogs. Everything that identifies a volume goes on using volumeName and
// version.
static Volumes getVolumes()
{
    auto volumes = MyProductsDB::getMyProducts();
    std::erase_if (volumes, [] (auto& volume) { return volume.isDownloaded; });    // these go with their packages
    // Natural order puts "Loops 2" before "Loops 10".
    std::stable_sort (volumes.begin(), volumes.end(), [] (auto& a, auto& b) { return a.volumeName.compareNatural (b.volumeName) < 0; });

    // Templates of different makers can be called alike, and a stranger's volume can have the name of another in the tree.
    std::map<String, std::set<String>> discs;    // by what a person takes the names for
    // Holds forms of real volume names only, while the map above also takes in display names. The
    // lambda below needs both.
    std::set<String> names;

    for (const auto& volume : volumes)
    {
        // The discs form a set, so two versions with the same disc id count once and don't make a
        // name ambiguous. The map must be complete before the next loop, which overwrites the
        // display names.
        for (const auto& name : { volume.volumeName, volume.volumeDisplayName })
            for (const auto& form : desktop::formsOf (name))
                discs[form].insert (volume.previewDiscId);

        names.merge (desktop::formsOf (volume.volumeName));
    }

    for (auto& volume : volumes)
    {
        const auto isShared = [&] (const String& name)
        {
            const auto forms = desktop::formsOf (name);
            return std::any_of (forms.begin(), forms.end(), [&] (auto& form) { return names.contains (form) && discs[form].size() > 1; });
        };
        auto& shown = volume.volumeDisplayName;
        // A display name is kept only if it clashes; otherwise the volume name replaces it, and is
        // tested in turn. Take "Loops" of disc 11 and "Loops 2" of disc 12, which is displayed as
        // "Loops": they become "Loops (11)" and "Loops (12)". Without the first, the second would
        // be shown as "Loops 2".
        shown = isShared (shown) ? shown : volume.volumeName;

        if (isShared (shown))
            shown << " (" << volume.previewDiscId << ")";
    }

    return volumes;
}

static bool hasPackages()
{
    return KorvaneDB::GetTzItemsOnDownloadType ((int) TzDownloadType::freecontent | (int) TzDownloadType::tzexclusive).size() > 0
            || KorvaneDB::getTemplatePackages().size() > 0;
}

static String sizeOf (const MyProductData& volume)
{
    // Without installed previews there is nothing to measure, and the size column stays empty
    // instead of showing zero.
    const auto bytes = volume.option == kPreviewsInstalled
                           ? KorvaneDB::getTotalPreviewAndSourceSize (volume.previewDiscId).previewBytes : 0;
    return bytes > 0 ? juce::File::descriptionOfSizeInBytes (bytes) : String();
}

static bool isInBatchList (const MyProductData& volume)
{
    const auto& batchItems = KvDataModel::getInstance()->batchItems;
    const auto items = batchItems != nullptr ? batchItems() : std::vector<KvBatchItemDS*>();

    // Name and version must both match, so another version of the same volume in the batch doesn't
    // block this one.
    return std::any_of (items.begin(), items.end(), [&] (auto* item)
    {
        return item->productData != nullptr && item->productData->volumeName == volume.volumeName
            && item->productData->volumeVersion == volume.version;
    });
}

static int showWithNames (const char* title, const String& message, const Volumes& volumes, Utilities::ButtonsType buttons)
{
    juce::StringArray lines;

    for (const auto& volume : volumes)
        lines.add (volume.volumeDisplayName);

    TzDialog dialog (title);
    dialog.body.addListViewPortComponent (lines);
    return Utilities::showMessageIn (dialog, message, buttons);
}

// False: some are in use, and the user has been told which.
static bool areFree (Volumes volumes)
{
    // Works on a copy, which is why the parameter is taken by value: the caller's choice keeps its
    // free volumes too.
    std::erase_if (volumes, std::not_fn (isInBatchList));
    // The message appears only if something is left in the list; the comma then discards the
    // button's number and makes the answer false.
    return volumes.empty()
        || (showWithNames (TzDialogNotification, KvUninstallWindow::usedInBatchList, volumes, Utilities::kButtonsOK), false);
}

static bool areToBeDeleted (const Volumes& volumes)
{
    return showWithNames (TzDialogConfirmation, "Are you sure you want to uninstall ?\n\n"
                                                "This operation will remove all the previews for the selected product(s) listed below:",
                          volumes, Utilities::kButtonsYesNo) == 1;
}

// The values double as the numbers of the dialog's buttons, and the result of run() is cast
// straight back to this type.
enum Answer { cancelled, removeVolumes, showPackages };

struct Choice
{
    Volumes volumes;
    bool withPreviews = true;
};

// The window begins with what was chosen before.
static Answer askWhich (const Volumes& volumes, Choice& choice)
{
    std::vector<VolumeCheckList::Entry> entries;

    for (const auto& volume : volumes)
    {
        // Compared by name and version, so that a choice from the previous round finds its entries
        // again.
        const auto isIt = [&] (auto& chosen) { return chosen.volumeName == volume.volumeName && chosen.version == volume.version; };
        entries.push_back ({ volume.volumeDisplayName, sizeOf (volume), std::any_of (choice.volumes.begin(), choice.volumes.end(), isIt) });
    }

    TzDialog dialog (TzDialogUninstall);
    auto list = std::make_unique<VolumeCheckList>();
    // Taken before the list moves into the dialog, which owns it from then on. The reference is
    // good until the dialog goes at the end of this function.
    auto& chosen = *list;
    list->setEntries (std::move (entries));
    dialog.body.setMessage ("Choose the products to uninstall.");
    dialog.body.addCustomCompoent (std::move (list), { 109, 45, 345, 190 });
    dialog.body.addCheckButton ("Delete the previews also", choice.withPreviews);

    if (hasPackages())
        dialog.body.addButton ("Downloads...", showPackages);

    auto& uninstall = dialog.body.addButton ("Uninstall", removeVolumes);
    uninstall.setEnabled (chosen.isAnyTicked());
    // Keeps the button disabled while nothing is ticked, so that an uninstall can't start with an
    // empty choice.
    chosen.onTick = [&] { uninstall.setEnabled (chosen.isAnyTicked()); };
    dialog.body.addButton ("Cancel", cancelled, juce::KeyPress (juce::KeyPress::escapeKey));
    const auto answer = (Answer) dialog.run (480, 340);

    // Replaced after any answer, including a cancelled one. The ticks are added below.
    choice = { {}, dialog.body.getCheckButtonStatus() };

    // Entries and volumes are matched by index, so the check list has to keep the order in which
    // it was filled.
    for (size_t i = 0; i < volumes.size(); ++i)
        if (chosen.getEntries()[i].isTicked)
            choice.volumes.push_back (volumes[i]);

    return answer;
}

static void uninstallProducts()
{
    const auto volumes = getVolumes();
    Choice choice;

    // With no volumes but some packages the function goes on, and the loop leads directly to the
    // packages' window.
    if (volumes.empty() && ! hasPackages())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "Currently You Dont Own Any Product To UnInstall.");
        return;
    }

    pauseActivePlayer();

    // If a chosen volume is in the batch, the window opens again with the same ticks, and the user
    // can untick it or cancel.
    do
    {
        const auto answer = volumes.empty() ? showPackages : askWhich (volumes, choice);

        if (answer == showPackages)
            return KvUninstallWindow::show (kTzDownloads);

        if (answer == cancelled)
            return;
    }
    while (! areFree (choice.volumes));

    // Asked only when previews are to go; otherwise the uninstall proceeds without a further
    // question.
    if (choice.withPreviews && ! areToBeDeleted (choice.volumes))
        return;

    // The previews would go, and the volumes stay without them.
    if (const auto trouble = FolderMove::tellNoRoomForNotes ("the uninstall"); trouble.isNotEmpty())
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, trouble);

    juce::StringArray told;
    // One set for the whole loop, so what one call puts in is there for the calls that follow.
    std::set<juce::File> ofOthers;
    // Made before the first volume goes and asked after the last, so that it spans the whole
    // removal.
    const LeavingFonts fonts;

    for (const auto& volume : choice.volumes)
        told.addArray (giveUpProduct (volume.volumeName, volume.version, choice.withPreviews, &ofOthers));

    told.add (fonts.tell());
    // The views are refreshed before the messages, so the user reads them over a catalog that is
    // already up to date.
    refreshAfterCatalogChange();
    tellAfterGivingUp (told);
}

// Ties the function to its event during static initialisation; nothing here calls it directly.
static const EventActions actions { { Event::uninstallProducts, uninstallProducts } };
