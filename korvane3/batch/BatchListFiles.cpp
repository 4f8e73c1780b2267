// Batch lists are kept in files of the user's.
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/DocumentToSave.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/PlayerPause.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <platform/Sync.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <future>

using juce::File;
using juce::String;

static constexpr auto extension = ".k3b";
static constexpr auto fileNotFound = "File not found.Please verify the file name given.";

static KvStateManager& state()          { return *KvStateManager::getInstance(); }
static KvDataModel& model()             { return *KvDataModel::getInstance(); }
static KvBatchComponent& panel()        { return *KvBatchComponent::getPanel(); }
static void send (Event::Id event)      { KvEventHandler::getInstance()->handleEvent (event); }
static void tell (const String& text)   { Utilities::showErrorMessageDialog (TzDialogNotification, text); }

static void noteSaved()
{
    state().setBatchAltered (false);
    forgetRescuedBatchList();
}

//---- Others who write the same file

namespace
{
    struct ListOnDrive
    {
        static ListOnDrive of (const File& file)    { return { file, file.getSize(), file.getLastModificationTime() }; }

        bool hasChanged() const
        {
            constexpr int roundedSeconds = 2;    // by some drives, and only when they are mounted again
            const auto now = of (file);
            return file.existsAsFile() && (now.size != size || std::abs ((now.written - written).inSeconds()) > roundedSeconds);
        }

        File file;
        juce::int64 size = 0;
        juce::Time written;
    };

    ListOnDrive known;    // as the list in the panel was loaded from it, or last saved there
}

juce::Time whenBatchListWasWritten()
{
    return known.file == File (model().getBatchListName()) ? known.written : juce::Time::getCurrentTime();
}

void continueBatchList (const File& file, juce::Time lastSeen)
{
    model().setBatchListName (file.getFullPathName());
    known = ListOnDrive::of (file);
    known.written = std::min (known.written, lastSeen);
}

//---- Saving

namespace
{
    struct Saving
    {
        std::shared_ptr<const StoredBatchList> list;
        File file;
        String nameBefore;
        KvBatchItems itemsInFile;    // copies, while the user edits one: "Cancel" goes back to them then
        std::future<std::optional<ListOnDrive>> written;
    };

    std::unique_ptr<Saving> saving;
}

// What it returns is the file that couldn't be written.
static File takeResult()
{
    const auto done = std::move (saving);

    if (done == nullptr)
        return {};

    const bool isStillEdited = std::exchange (panel().isSavedWhileEditing, false);

    if (const auto written = done->written.get())
    {
        known = *written;

        if (isStillEdited)
        {
            model().storeBatchItemsCopy (std::move (done->itemsInFile));
            keepOpenedItems();
        }

        forgetRescuedBatchList();
        return {};
    }

    if (model().getBatchListName() == done->file.getFullPathName())
        model().setBatchListName (done->nameBefore);

    state().setBatchBeenSaved (false);
    state().setBatchAltered (true);
    return done->file;
}

bool finishSavingBatchList()
{
    const auto file = takeResult();

    if (file != File())
        tell ("The batch list could not be saved as " + file.getFullPathName() + ". Please choose another place.");

    return file == File();
}

// Nobody can be told any more, but a session that was ended from outside keeps an unsaved list.
static const ProgramStep finishing { ProgramStep::stopWork, [] { takeResult(); } };

static void saveTo (const File& file)
{
    constexpr size_t savedAtOnce = 4 << 20;

    takeEditedSettings();

    if (isOnSettingsCard() || KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon)
        panel().updateThumbnails();

    panel().loadThumbnails();
    const auto list = std::make_shared<const StoredBatchList> (panel().getBatchListItems(), panel().getLeftOutItems());

    panel().isSavedWhileEditing = isOnSettingsCard();
    saving = std::make_unique<Saving> (Saving { list, file, model().getBatchListName(),
                                                isOnSettingsCard() ? model().copyBatchItems() : KvBatchItems(), {} });
    model().setBatchListName (file.getFullPathName());
    state().setBatchBeenSaved (true);
    state().setBatchAltered (false);    // until the user changes it, be it during the writing
    saving->written = std::async (std::launch::async, [list, file]
    {
        const auto place = desktop::behindLink (file);

        // The put-by copy of the list goes next, so the drive has to have the new name as well.
        const bool isWritten = list->writeTo (place) && desktop::sync (place.getParentDirectory());
        auto written = isWritten ? std::optional (ListOnDrive::of (file)) : std::nullopt;
        juce::MessageManager::callAsync ([list]
        {
            if (saving != nullptr && saving->list == list)
                finishSavingBatchList();
        });
        return written;
    });

    if (list->getSize() < savedAtOnce)
        finishSavingBatchList();
}

static void saveListAs()
{
    finishSavingBatchList();

    if (panel().getBatchListCount() == 0)
        return juce::Logger::writeToLog ("The empty batch list is not saved");

    const PlayerPause pause;
    const File before (model().getBatchListName().isNotEmpty() ? File (model().getBatchListName())
                                                               : desktop::Folders::documents());

    if (const auto file = chooseDocumentToSave ("Save Korvane Batch", extension, before); file != File())
        saveTo (file);
    else
        state().setBatchBeenSaved (false);
}

// Whoever is in a hurry presses Return: that replaces nothing.
static void askAndSaveTo (const File& file)
{
    constexpr int yes = 0, no = 1;
    const auto question = file.getFileName() + " was changed by someone else after you opened it. Save your list under another name?\n\n"
                              "No replaces what the other one saved.";
    const int answer = Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNoCancel);

    if (answer == yes)
        saveListAs();
    else if (answer == no)
        saveTo (file);
    else
        state().setBatchBeenSaved (false);
}

static void saveList()
{
    finishSavingBatchList();

    if (panel().getBatchListCount() == 0)
        noteSaved();
    else if (model().getBatchListName().isEmpty())
        saveListAs();
    else if (const File file (model().getBatchListName()); known.file == file && known.hasChanged())
        askAndSaveTo (file);
    else
        saveTo (file);
}

//---- Loading

static bool mayReplaceList()
{
    takeEditedSettings();

    if (panel().getBatchListCount() == 0 || ! state().isBatchAltered())
        return true;

    constexpr int yes = 0, no = 1;
    const auto& name = model().getBatchListName();
    const auto question = name.isNotEmpty() ? "Save changes to " + File (name).getFileName() + " before loading?"
                                            : String ("Do you want to save the existing Batch List?");
    const int answer = Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNoCancel);

    if (answer != yes)
        return answer == no;

    saveList();
    return finishSavingBatchList() && state().hasBatchBeenSaved();
}

// The list on the screen goes only when the other one has been read.
static void loadFrom (const File& file)
{
    if (! file.existsAsFile())
        return tell (fileNotFound);

    KvBatchItems items;
    LeftOutItems leftOut;
    const auto loaded = ListOnDrive::of (file);
    juce::FileInputStream in (file);

    if (! file.hasFileExtension (extension) || ! in.openedOk() || ! KvBatchItemDS::readBatchFromFile (items, in, &leftOut))
        return tell ("File is not a valid batch list file.");

    KvBatchComponent::tellOf (leftOut);
    panel().removeAllBatchItems();
    panel().addLoadedItems (items, std::move (leftOut));
    model().setBatchListName (file.getFullPathName());
    known = loaded;
    noteSaved();
    state().setBatchBeenSaved (true);
    panel().selectFirstItemInList();

    if (! isOnSettingsCard())
        return;

    model().storeBatchItemsCopy();
    panel().isSavedWhileEditing = false;
    send (panel().getBatchListCount() > 0 ? Event::editDefaultSettings : Event::showBrowser);
}

static void loadList (EventData path)
{
    if (juce::Component::getCurrentlyModalComponent() != nullptr)
        return;

    if (state().currentBatchViewType == KvBatchComponent::disc)
        return tell ("Cannot load batchlist when the batch panel view is in Disc Details View. Please change the batch panel view and try "
                     "again.");

    const PlayerPause pause;

    if (! finishSavingBatchList() || ! mayReplaceList())
        return;

    if (! state().isBatchShown())
        send (Event::showBatchPane);

    File file (path.valueOr (String()));

    while (path.isEmpty())
    {
        file = Utilities::chooseFileToOpen ("Load Korvane Batch", "*.k3b", File (model().getBatchListName()).getParentDirectory());

        if (file == File() || file.existsAsFile())
            break;

        tell (fileNotFound);
    }

    if (file != File())
        loadFrom (file);
}

static const EventActions actions
{
    { Event::loadBatchList,   loadList },
    { Event::saveBatchList,   saveList },
    { Event::saveBatchListAs, saveListAs }
};

static const OpenedDocument batchList { extension, Event::loadBatchList };
