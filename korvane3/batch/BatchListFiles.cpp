// Batch lists are kept in files of the user's.
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/DocumentToSave.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/batch/OtherEditions.h>
#include <korvane3/batch/PlayerPause.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/dialogs/PatientWork.h>
#include <kit/files/DocumentAtHand.h>
#include <kit/files/FirstLines.h>
#include <kit/files/ProtectedDocument.h>
#include <platform/FileMode.h>
#include <platform/FullDriveWatch.h>
#include <platform/InPlace.h>
#include <platform/Sync.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/UsersLinks.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/MessagesTogether.h>
#include <fcntl.h>
#include <future>
#include <thread>
#include <unistd.h>

using juce::File;
using juce::String;

static constexpr auto extension = ".k3b";
static constexpr auto fileNotFound = "File not found.Please verify the file name given.";

static KvStateManager& state()          { return *KvStateManager::getInstance(); }
static KvDataModel& model()             { return *KvDataModel::getInstance(); }
static KvBatchComponent& panel()        { return *KvBatchComponent::getPanel(); }
static void send (Event::Id event)      { KvEventHandler::getInstance()->handleEvent (event); }

static void tell (const String& text)
{
    const PicturesOfDocument::Pause pause;
    Utilities::showErrorMessageDialog (TzDialogNotification, text);
}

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
        static ListOnDrive of (const File& file)
        {
            const auto place = desktop::behindLink (file);
            return { file, file.getSize(), file.getLastModificationTime(), desktop::FileMode (place).isOfUser(),
                     desktop::numberOfLibrarysDrive (file), numberOfMount (file), place };
        }

        static String numberOfMount (const File& file)    { return desktop::numberOfMount (desktop::behindLink (file).getParentDirectory()); }

        // The folder where a server's files were shown can hold something itself.
        bool hasLostItsDrive() const
        {
            const auto now = mount.isNotEmpty() && ! desktop::isThere (file) ? numberOfMount (file) : String();
            return now.isNotEmpty() && now != mount;
        }

        // Many sticks have the same name, and a disk's backup can have its place. Nobody would look for his work on the other one.
        bool isOnNamesake() const
        {
            const auto now = drive.isNotEmpty() ? desktop::numberOfLibrarysDrive (file) : String();
            return now.isNotEmpty() && now != drive;
        }

        // Who shares the folder can also lay a file of the same length and time in its place. The next list would be for all who may read his.
        // And an archive that is unpacked there can bring a link of that name, to another list of the user's.
        bool hasChanged() const
        {
            const auto now = of (file);
            return file.existsAsFile()
                && ((size != unknown && now.size != size) || ! isOfThatTime (now.written) || (isUsers && ! now.isUsers)
                    || (place != File() && now.place != place));
        }

        bool isOfThatTime (juce::Time other) const
        {
            constexpr int roundedSeconds = 2;    // by some drives, and only when they are mounted again
            return std::abs ((other - written).inSeconds()) <= roundedSeconds;
        }

        // The user has given it another name meanwhile, perhaps to keep it as it was. No file: it is there, or nothing looks like it.
        File findRenamed() const
        {
            if (! desktop::isThere (file))
                for (const auto& other : file.getParentDirectory().findChildFiles (File::findFiles, false, "*"))
                    if (other.hasFileExtension (extension) && other.getSize() == size && isOfThatTime (other.getLastModificationTime()))
                        return other;

            return {};
        }

        static constexpr juce::int64 unknown = -1;

        File file;
        juce::int64 size = 0;
        juce::Time written;
        bool isUsers = false;
        String drive, mount;
        File place;                  // behind all links; none: unknown
        desktop::Privacy privacy;    // of what was read from it, or written there
    };

    // The very file that is read: whoever shares its folder can give the name to another one at any moment.
    struct OpenList
    {
        explicit OpenList (const File& file) : handle (desktop::inPlace::openExisting (file, O_RDONLY)) {}
        ~OpenList()    { close (handle); }
        JUCE_DECLARE_NON_COPYABLE (OpenList)

        File get() const                         { return desktop::inPlace::behindHandle (handle); }
        desktop::Privacy getPrivacy() const      { return desktop::Privacy::of (handle); }

        const int handle;
    };

    ListOnDrive known;            // as the list in the panel was loaded from it, or last saved there
    juce::StringArray end;        // of that file, see PicturesOfDocument
}

// Pictures and editions that he has taken out aren't named any more. Nobody knows which are needed by items that were left out.
juce::StringArray getEndOfBatchList (bool isPutBy)
{
    auto current = known.file == File (model().getBatchListName()) ? end : juce::StringArray();

    if (panel().getLeftOutItems().items.empty())
        current.strings.removeIf ([=, origins = isPutBy ? std::set<String>() : originsOf (panel().getBatchListItems())] (auto& line)
        {
            return PicturesOfDocument::isChoice (line)
                || (! isPutBy && PicturesOfDocument::isEdition (line) && ! isEditionOfAny (line, origins));
        });

    if (isPutBy)    // every few seconds, and the editions have to be looked up
        return current;

    const auto editions = findEditionsOf (panel().getBatchListItems());
    current.strings.removeIf ([&] (auto& line)
    {
        return PicturesOfDocument::isEdition (line) && editions.contains (line.fromFirstOccurrenceOf (" ", false, false));
    });
    current.addArray (PicturesOfDocument::linesOf (editions));
    return current;
}

juce::Time whenBatchListWasWritten()
{
    return known.file == File (model().getBatchListName()) ? known.written : juce::Time::getCurrentTime();
}

juce::int64 howLargeBatchListWas()
{
    return known.file == File (model().getBatchListName()) ? known.size : ListOnDrive::unknown;
}

String whichPrivateFileHeldBatchList()
{
    if (known.file != File (model().getBatchListName()))
        return {};

    // The user may have closed it to others since he saved it.
    if (desktop::answers (known.file.getParentDirectory()))
        if (const auto now = OpenList (known.file).getPrivacy(); now.file == known.privacy.file)
            known.privacy = now;

    return known.privacy.isOfUserAlone ? known.privacy.file : String();
}

static constexpr auto noStick = "mount ";    // before the number of another drive's mount, and that of the drive if it has one

String whichDriveHeldBatchList()
{
    if (known.file != File (model().getBatchListName()))
        return {};

    return known.drive.isNotEmpty() && desktop::isOnStick (known.file) ? known.drive
                                                                       : noStick + known.mount + " " + known.drive;
}

// Its drive may come later. Who shares its folder may have taken a private list away since, or put a file of his in its place, and the user
// an older one.
void continueBatchList (const File& file, juce::Time lastSeen, juce::int64 size, const String& privateFile, const String& drive,
                        juce::StringArray itsEnd)
{
    model().setBatchListName (file.getFullPathName());
    known = desktop::isThere (file) ? ListOnDrive::of (file) : ListOnDrive { file, ListOnDrive::unknown, lastSeen };
    known.written = lastSeen;
    known.size = size;
    known.isUsers = known.isUsers || privateFile.isNotEmpty();

    if (const auto parts = juce::StringArray::fromTokens (drive, " ", {}); drive.startsWith (noStick))
    {
        known.mount = parts[1];
        known.drive = parts[2].isNotEmpty() ? parts[2] : known.drive;    // earlier versions didn't note it
    }
    else if (drive.isNotEmpty())
        known.drive = drive;

    known.privacy = privateFile.isNotEmpty() ? desktop::Privacy { true, privateFile } : OpenList (file).getPrivacy();
    end = std::move (itsEnd);
}

//---- Saving

namespace
{
    struct Saving
    {
        std::shared_ptr<const StoredBatchList> list;
        File file;
        String nameBefore;
        juce::StringArray end;
        ItemsBefore itemsInFile;     // while the user edits one
        unsigned changes;            // up to then
        std::shared_future<std::optional<ListOnDrive>> written;
        desktop::FullDriveWatch drive;
    };

    std::unique_ptr<Saving> saving;

    // Its drive fell silent. Once it answers, the list comes there after all.
    struct
    {
        File file;
        std::shared_future<std::optional<ListOnDrive>> written;
        const StoredBatchList* list;    // only to know it
    } late;
}

bool isBatchListBeingWritten()    { return saving != nullptr || late.written.valid(); }

// A server can answer, and take any time to write. While the program ends nobody can be asked.
static bool isWrittenUnlessSilent (const File& file, const std::shared_future<std::optional<ListOnDrive>>& written)
{
    constexpr int usualMs = 3000, longestSilenceMs = 1000, longestAtEndMs = 10000;
    const auto isDone = [&] (int ms) { return written.wait_for (std::chrono::milliseconds (ms)) == std::future_status::ready; };

    if (! desktop::hasServer (file))
        return desktop::waitFor (isDone, { file }) == File();

    if (juce::MessageManager::getInstance()->hasStopMessageBeenSent())
    {
        const auto begun = juce::Time::getMillisecondCounter();
        const auto isOver = [&] (int ms) { return isDone (ms) || juce::Time::getMillisecondCounter() - begun > longestAtEndMs; };
        return desktop::waitFor (isOver, { file }) == File() && isDone (0);
    }

    const auto isOver = [&] (int ms) { return isDone (ms) || ! desktop::answers (file, longestSilenceMs); };
    return Utilities::waitInWindow ("Saving " + file.getFileName(), isOver, usualMs) && isDone (0);
}

// What came late to the file is nobody else's.
static void takeLateResult (const File& file)
{
    if (late.file != file || ! isWrittenUnlessSilent (file, late.written))
        return;

    if (const auto written = std::exchange (late, {}).written.get(); written && known.file == file)
    {
        known = *written;
        renewRescuedBatchList();
    }
}

// What it returns is the file that couldn't be written.
static File takeResult()
{
    const auto done = std::move (saving);

    if (done == nullptr)
        return {};

    const bool isStillEdited = std::exchange (panel().isSavedWhileEditing, false);

    const bool isSilent = ! isWrittenUnlessSilent (done->file, done->written);

    if (const auto written = isSilent ? std::nullopt : done->written.get())
    {
        known = *written;
        end = done->end;

        if (late.file == done->file)    // that list is older
            late = {};

        if (isStillEdited)
            goOnEditing (std::move (done->itemsInFile));

        // The user may have changed it while it was being written. What was put by before is older, and may have another list's name.
        forgetRescuedBatchListOf (done->changes);
        return {};
    }

    if (model().getBatchListName() == done->file.getFullPathName())
        model().setBatchListName (done->nameBefore);

    state().setBatchBeenSaved (false);
    state().setBatchAltered (true);

    if (isSilent)
        late = { done->file, done->written, done->list.get() };

    return done->file;
}

bool finishSavingBatchList()
{
    const auto drive = saving != nullptr ? saving->drive : desktop::FullDriveWatch();
    const auto file = takeResult();

    if (file != File())
        tell ("The batch list could not be saved as " + file.getFullPathName() + "."
                + (drive.hasRunFull() ? " There is no room left on its drive." : "") + " Please choose another place.");

    return file == File();
}

// Nobody can be told any more, but a session that was ended from outside keeps an unsaved list.
static const ProgramStep finishing { ProgramStep::stopWork, [] { takeResult(); } };

// What is there is to be replaced. One on a silent drive is as it was when it was last seen.
static ListOnDrive asUserKnows (const File& file)
{
    const auto now = ListOnDrive::of (file);
    return now.written == juce::Time() && known.file == file ? known : now;
}

static bool showsSettings()    { return KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon; }

// Pictures that show earlier settings stay out. Whoever opens the list sees them drawn anew.
static std::shared_ptr<const StoredBatchList> storeList()
{
    const auto outdated = isOnSettingsCard() || showsSettings() ? panel().updateThumbnails() : std::vector<KvBatchItemDS*>();
    std::vector<juce::Image> pictures;
    panel().loadThumbnails();

    for (auto* item : outdated)
        pictures.push_back (std::exchange (item->getBatchImages()->image, {}));

    const auto list = std::make_shared<const StoredBatchList> (panel().getBatchListItems(), panel().getLeftOutItems());

    for (size_t i = 0; i < outdated.size(); ++i)
        outdated[i]->getBatchImages()->image = pictures[i];

    return list;
}

// Nobody knows what those draw that were left out.
static bool mayListDrawPictures()
{
    const auto& items = panel().getBatchListItems();
    return ! panel().getLeftOutItems().items.empty()
        || std::any_of (items.begin(), items.end(), [] (auto* item) { return PicturesOfDocument::areNamedBy (*item->itemSettings); });
}

// `wasThere` was looked at before: a colleague may save the same list while this one is being stored.
static void saveTo (const File& file, const ListOnDrive& wasThere)
{
    constexpr size_t savedAtOnce = 4 << 20;

    takeWithoutTrial();
    const auto list = storeList();

    if (const auto& unreadable = list->getUnreadable(); ! unreadable.isEmpty())
    {
        state().setBatchBeenSaved (false);
        return tell ("The batch list is not saved: with all its effects, \"" + unreadable[0] + "\" has become too large to be opened again. "
                     "Take effects out of its look, or take it out of the list; then save again.");
    }

    if (! file.exists() && ! desktop::usersLinks::isWhereNamed (file, desktop::usersLinks::findPlace (file)))
        desktop::usersLinks::agreeToDocument (file);    // else he would be asked about his own list the next time

    panel().isSavedWhileEditing = isOnSettingsCard();
    juce::StringArray newEnd (file.getParentDirectory().getFullPathName());
    auto former = getEndOfBatchList();

    if (! mayListDrawPictures())    // which are looked for from there. Others to whom he gives the list needn't know where it lay
        former.strings.removeIf ([] (auto& line) { return ! PicturesOfDocument::isEdition (line); });

    former.removeString (newEnd[0]);
    newEnd.addArray (former);    // a line for each item: too many to compare each with all

    saving = std::make_unique<Saving> (Saving { list, file, model().getBatchListName(), newEnd,
                                                isOnSettingsCard() ? ItemsBefore::now() : ItemsBefore(), state().getBatchChanges(), {} });
    model().setBatchListName (file.getFullPathName());
    state().setBatchBeenSaved (true);
    state().setBatchAltered (false);    // until the user changes it, be it during the writing

    // The older list must not come after this one.
    const auto before = late.file == file ? late.written : decltype (late.written)();

    std::packaged_task<std::optional<ListOnDrive>()> writing ([list, file, newEnd, before, wasThere,
                                                               privacy = known.file == file ? known.privacy : desktop::Privacy()]() mutable
    {
        const auto expected = (before.valid() ? before.get() : std::nullopt).value_or (wasThere);
        const auto place = desktop::behindLink (file);

        // The drive may have been silent for hours, for this machine alone.
        String digest;
        const bool isWritten = list->writeTo (place, newEnd, privacy, {}, &digest, [&] { return ! expected.hasChanged(); });
        auto written = isWritten ? std::optional (ListOnDrive::of (file)) : std::nullopt;    // at once: the next one may be a colleague's

        // The put-by copy of the list goes next, so the drive has to have the new name as well.
        if (written && ! desktop::sync (place.getParentDirectory()))
            written.reset();

        if (written)
        {
            written->privacy = privacy;
            PicturesOfDocument::noteAsSaved (digest);
        }

        juce::MessageManager::callAsync ([list, file]
        {
            if (saving != nullptr && saving->list == list)
                finishSavingBatchList();
            else if (late.list == list.get())
                takeLateResult (file);
        });
        return written;
    });
    saving->written = writing.get_future().share();
    std::thread (std::move (writing)).detach();    // it may have to wait for longer than the program lives

    if (list->getSize() < savedAtOnce)
        finishSavingBatchList();
}

// By its own name, or by a folder above it.
static bool leadsElsewhere (const File& file)
{
    return file.exists() && ! desktop::usersLinks::isWhereNamed (file, desktop::behindLink (file));
}

static void saveAfterAskingWhere (const File& start)
{
    const PlayerPause pause;

    if (const auto file = chooseDocumentToSave ("Save Korvane Batch", extension, start); file != File())
    {
        file.getParentDirectory().createDirectory();

        if (leadsElsewhere (file))    // the question has named the place
            desktop::usersLinks::agreeToDocument (file);

        saveTo (file, asUserKnows (file));
    }
    else
        state().setBatchBeenSaved (false);
}

static File placeInDocuments (const File& file)
{
    return desktop::Folders::documents().getChildFile (file.getFileName()).getNonexistentSibling();
}

static void saveListAs()
{
    finishSavingBatchList();

    if (panel().getBatchListCount() == 0)
        return juce::Logger::writeToLog ("The empty batch list is not saved");

    const File file (model().getBatchListName());
    const bool isAway = desktop::isPassing (file) || (known.file == file && known.hasLostItsDrive());
    saveAfterAskingWhere (file == File() ? desktop::Folders::documents() : isAway ? placeInDocuments (file) : file);
}

static void saveElsewhere (const File& file, const char* why)
{
    tell (file.getFileName() + " " + why + ". Please save your list under another name.");
    saveAfterAskingWhere (placeInDocuments (file));
}

// Whoever is in a hurry presses Return: that replaces nothing.
static void askAndSaveTo (const File& file)
{
    constexpr int yes = 0, no = 1;
    const auto place = desktop::behindLink (file);
    const auto question = desktop::asShown (file.getFileName())
                              + " was changed by someone else after you opened it. Save your list under another name?\n\n"
                              "No replaces " + (place == file ? String ("what the other one saved.")
                                                                : desktop::asShown (place) + ", to which it leads now.");
    const int answer = Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNoCancel);

    if (answer == yes)
        saveAfterAskingWhere (file.getNonexistentSibling());
    else if (answer == no)
    {
        if (leadsElsewhere (file))
            desktop::usersLinks::agreeToDocument (file);

        saveTo (file, asUserKnows (file));
    }
    else
        state().setBatchBeenSaved (false);
}

// An archive can have brought it beside lists of its own, and the user takes what he has opened for one of these.
static void askAndSaveBehind (const File& link)
{
    if (! Utilities::mayReplace (link, desktop::behindLink (link), "Do you want to save your list there?"))
        return saveAfterAskingWhere (link.getNonexistentSibling());

    saveTo (link, known.file == link ? known : asUserKnows (link));
}

// The empty folder in which a drive is usually mounted would take the list, and hide it as soon as the drive is back.
static void refuseToSaveTo (const File& file)
{
    tell (file.getFullPathName() + " can't be found. Plug in its drive and save again, or choose \"Save Batch List As...\".");
    state().setBatchBeenSaved (false);
}

static void saveList()
{
    finishSavingBatchList();

    if (panel().getBatchListCount() == 0)
        return noteSaved();

    if (model().getBatchListName().isEmpty())
        return saveListAs();

    const File file (model().getBatchListName());
    takeLateResult (file);

    if (desktop::isPassing (file))
        saveElsewhere (file, "is a temporary copy, and will soon be gone");
    else if (! desktop::answers (file) || Utilities::leadsNowhere (file)
              || (known.file == file && (known.isOnNamesake() || known.hasLostItsDrive() || Utilities::isOnMissingDrive (file))))
        refuseToSaveTo (file);
    else if (Utilities::isProtected (file))
        saveElsewhere (file, "is protected against changes");
    else if (known.file == file && known.hasChanged())
        askAndSaveTo (file);
    else if (leadsElsewhere (file) && ! desktop::usersLinks::leadToDocument (file))
        askAndSaveBehind (file);
    else
    {
        const auto renamed = known.file == file ? known.findRenamed() : File();
        saveTo (file, known.file == file ? known : asUserKnows (file));

        if (renamed != File() && finishSavingBatchList() && state().hasBatchBeenSaved())
            tell ("There was no " + file.getFileName() + " any more. It was made anew, and has your changes. " + renamed.getFileName()
                  + ", which looks like the former one, stays without them.");
    }
}

//---- Loading

// Nobody may sit here to say what is to become of it, and the night's work would wait for that.
static bool keepUnsavedList()
{
    const auto file = desktop::Folders::documents().getChildFile ("Unsaved Batch List (earlier).k3b").getNonexistentSibling();
    desktop::Privacy privacy { whichPrivateFileHeldBatchList().isNotEmpty(), {} };
    file.getParentDirectory().createDirectory();
    const auto list = storeList();

    if (const auto& unreadable = list->getUnreadable(); ! unreadable.isEmpty())
    {
        tell ("The batch list that was not saved stays open, and no other one was loaded: " + unreadable[0].quoted()
              + " has become too large to be opened again. Take effects or layers out of its look.");
        return false;
    }

    String digest;
    const bool isKept = list->writeTo (file, getEndOfBatchList(), privacy, {}, &digest)
                     && desktop::sync (file.getParentDirectory());    // the put-by copy of the list goes next

    if (isKept)
        PicturesOfDocument::noteAsSaved (digest);

    tell (isKept ? "The batch list that was not saved made way for another one. It is kept as " + file.getFullPathName() + "."
                 : "The batch list that was not saved can't be kept in " + file.getParentDirectory().getFullPathName()
                       + ", so no other one was loaded.");
    return isKept;
}

static bool mayReplaceList()
{
    takeWithoutTrial();

    if (panel().getBatchListCount() == 0 || ! state().isBatchAltered())
        return true;

    if (OpenedDocument::isRendered())
        return keepUnsavedList();

    constexpr int yes = 0, no = 1;
    const auto& name = model().getBatchListName();
    const auto question = name.isNotEmpty() ? "Save changes to " + desktop::asShown (File (name).getFileName()) + " before loading?"
                                            : String ("Do you want to save the existing Batch List?");
    const int answer = Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNoCancel);

    if (answer != yes)
        return answer == no;

    saveList();
    return finishSavingBatchList() && state().hasBatchBeenSaved();
}

static constexpr int mostShown = 10;

bool isSomeoneReading()
{
    return ! MessagesTogether::areWaiting() && ! juce::MessageManager::getInstance()->hasStopMessageBeenSent();
}

// One can be in a layer that is switched off, of a document with layers, or for a moment of a long film. Nothing shows it before that is
// given away.
void tellOfHiddenPictures (const File& document, PicturesOfDocument& drawn)
{
    const auto ofNewPlace = drawn.getThoseOfNewPlace(), ofUser = drawn.getThoseOfUser();
    const auto name = firstLines (document.getFileName().quoted(), 1);

    if (! ofNewPlace.isEmpty())
        tell (name + " was saved with other pictures. It uses these pictures now:\n\n" + firstLines (ofNewPlace, mostShown));

    if (! ofUser.isEmpty())
        tell (name + " may be somebody else's, and uses pictures of yours:\n\n" + firstLines (ofUser, mostShown)
              + "\n\nThey may be in what you render from it, also where you don't see them.");

    if (isSomeoneReading() || (ofNewPlace.isEmpty() && ofUser.isEmpty()))
        drawn.noteTold();
}

// The list on the screen goes only when the other one has been read.
static void loadFrom (const File& file)
{
    if (isInPanelAndPutByIn (file))    // it would go as soon as it counts as the user's own
        return;

    if (! desktop::answers (file))
        return tell (file.getFullPathName() + " can't be opened now: its drive doesn't answer.");

    if (! file.existsAsFile())
        return tell (fileNotFound);

    KvBatchItems items;
    LeftOutItems leftOut;
    const auto open = std::make_shared<const OpenList> (file);
    auto loaded = ListOnDrive::of (file);
    loaded.privacy = open->getPrivacy();
    const DocumentAtHand document (file, open->get(), open);

    if (document.isGivenUp())
        return;

    juce::FileInputStream in (document.get());
    PicturesOfDocument pictures (file, document.get());

    const bool isRead = file.hasFileExtension (extension) && in.openedOk() && KvBatchItemDS::readBatchFromFile (items, in, &leftOut);

    if (! isRead && (leftOut.endOfReadable == 0 || items.isEmpty()))
        return tell ("File is not a valid batch list file.");

    for (auto* item : items)
        PicturesOfDocument::relink (*item->itemSettings);

    const auto otherEditions = takeOtherEditions (file, pictures, items);

    for (auto* item : items)
    {
        const bool lacksPicture = item->productData->hasStoredPicture() && item->getBatchImages()->image.isNull();
        const bool mayBeOther = (pictures.hasFoundAny() && isShownOtherwise (*item))    // a copied job's, under the same name
                             || (pictures.hasChangedAny() && PicturesOfDocument::areNamedBy (*item->itemSettings));
        item->imageChanged = item->imageChanged || mayBeOther || (lacksPicture && showsSettings());
    }

    // Nobody would know that what he adds next goes into its file.
    if (items.isEmpty() && leftOut.notice.isNotEmpty())
        return tell (file.getFileName() + " isn't opened, as nothing of it can be shown now.\n\n" + leftOut.notice);

    if (! isRead)
        tell ("Item " + String (leftOut.endOfReadable + 1) + " in " + file.getFileName() + " can't be read, nor what comes after it. "
              "Those before it are shown as a new list, and " + file.getFileName() + " stays as it is.");

    KvBatchComponent::tellOf (leftOut);
    tellOfHiddenPictures (file, pictures);

    if (otherEditions.isNotEmpty())
        tell (otherEditions);

    panel().removeAllBatchItems();
    panel().addLoadedItems (items, std::move (leftOut));
    model().setBatchListName (isRead ? file.getFullPathName() : String());    // or the next save would take the rest away
    known = isRead ? loaded : ListOnDrive();
    end = isRead ? pictures.getEnd() : juce::StringArray();
    noteSaved();
    state().setBatchAltered (! isRead);
    state().setBatchBeenSaved (isRead);
    panel().selectFirstItemInList();

    if (! isOnSettingsCard())
        return;

    beginEditing();
    send (panel().getBatchListCount() > 0 ? Event::editDefaultSettings : Event::showBrowser);
}

static void loadList (EventData path)
{
    if (juce::Component::getCurrentlyModalComponent() != nullptr)
        return;

    if (OpenedDocument::isRendered() && state().currentBatchViewType == KvBatchComponent::disc)
        panel().showAs (KvBatchComponent::large);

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

        if (file == File() || ! desktop::answers (file) || file.existsAsFile())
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
