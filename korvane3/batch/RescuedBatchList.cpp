#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/StillValues.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/ProgramStep.h>
#include <platform/SettingsFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/ZeroEnded.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/PlacesOfUser.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <future>

using juce::File;
using juce::String;

// After a program was run with sudo the settings can be root's. A list that was kept elsewhere meanwhile is found there again.
static File listFile()
{
    constexpr auto name = "Unsaved Batch List.k3b";
    const auto settings = desktop::Folders::settings(), elsewhere = desktop::Folders::maker().getChildFile (name);
    return settings.hasWriteAccess() && ! elsewhere.exists() ? settings.getChildFile (name) : elsewhere;
}

// Earlier versions kept here what stands behind the list now, see ListName. After a crash it could be another list's.
static File nameFile()    { return listFile().withFileExtension ("txt"); }

static File trialFile()   { return listFile().withFileExtension ("loading"); }    // a mark for each start that hasn't survived the list

static bool isInPanel = false, isLeft = false;
static unsigned changesPutBy = 0;                   // how many the list in that file has, as KvStateManager counts them
static std::unique_ptr<StoredBatchList> growing;    // what is to be written next, while the user goes on
static std::future<bool> writing;                   // whether it could be written

static void finishWriting()
{
    if (writing.valid())
        writing.get();
}

void forgetRescuedBatchList()
{
    growing.reset();

    if (! std::exchange (isInPanel, false))    // one that wasn't taken back yet is still wanted
        return;

    finishWriting();

    for (const auto& file : { listFile(), nameFile(), trialFile() })
        file.deleteFile();
}

void forgetRescuedBatchListOf (unsigned changes)
{
    if (changesPutBy <= changes)
        forgetRescuedBatchList();
    else
        renewRescuedBatchList();    // it knows the user's file as it was before
}

void renewRescuedBatchList()
{
    auto& state = *KvStateManager::getInstance();
    state.setBatchAltered (state.isBatchAltered());    // which counts as a change if it is unsaved
}

bool isInPanelAndPutByIn (const File& file)    { return isInPanel && file == listFile(); }

void leaveBatchList()
{
    forgetRescuedBatchList();
    isLeft = true;
}

namespace
{
    // What is known of the list stands behind it, in the same file: under the name of an earlier one it would take that one's place. It is
    // the path under which the user knows it, when the file there was written, how large it was then, and the mark of the folder in which
    // this is put by, whether a stranger's list brought the items that can't be shown, which file it was if nobody else could read that,
    // and on which drive it lay. Then come the folders of stills, and the user's places for which all this was written.
    struct ListName
    {
        std::string asText (const StoredBatchList& list) const
        {
            const auto file = String (written.toMilliseconds()) + " " + String (size) + " " + markOfFolder();
            juce::StringArray texts { path, file, areUnseenForeign ? foreign : "", privateFile, stick };

            for (const auto& [place, picture, document, vectors] : list.getFoldersOfStills())
                texts.addArray (juce::StringArray { String (place), picture, document, vectors });

            const auto places = desktop::PlacesOfUser::now();
            texts.addArray (juce::StringArray { places.home, places.documents });
            return desktop::joinZeroEnded ({ mark, String (texts.size()) }) + desktop::joinZeroEnded (texts);
        }

        static juce::StringArray readBehind (juce::InputStream& list)
        {
            juce::StringArray texts;

            if (list.readString() != mark)
                return desktop::readZeroEnded (nameFile());

            for (int left = list.readString().getIntValue(); left > 0 && ! list.isExhausted(); --left)
                texts.add (list.readString());

            return texts;
        }

        static String markOfFolder()    { return desktop::folderOrigin::markOf (listFile().getParentDirectory()); }

        // Somebody else can have had the same file, and his changes come with his settings. Earlier versions noted no mark.
        static bool isPutByHere (const juce::StringArray& texts)
        {
            using namespace desktop::folderOrigin;
            const auto noted = juce::StringArray::fromTokens (texts[1], " ", {})[2];
            return noted.isNotEmpty() ? noted == markOfFolder() : ! isNoted (listFile().getParentDirectory(), fromElsewhere);
        }

        static desktop::PlacesOfUser placesIn (const juce::StringArray& texts)
        {
            const bool areThere = texts.size() > firstStill && (texts.size() - firstStill) % textsOfStill == 2;    // not in earlier ones
            return areThere ? desktop::PlacesOfUser { texts[texts.size() - 2], texts[texts.size() - 1] } : desktop::PlacesOfUser();
        }

        static constexpr auto mark = "Put by", foreign = "foreign";
        static constexpr int firstStill = 5, textsOfStill = 4;

        const String path = KvDataModel::getInstance()->getBatchListName();
        const juce::Time written = whenBatchListWasWritten();
        const juce::int64 size = howLargeBatchListWas();
        const String privateFile = whichPrivateFileHeldBatchList(), stick = whichDriveHeldBatchList();
        const juce::StringArray end = getEndOfBatchList (true);
        const bool areUnseenForeign = ! KvBatchComponent::getPanel()->areLeftOutItemsOfUser();
    };
}

static bool put (const StoredBatchList& list, const ListName& name)
{
    desktop::Privacy privacy { name.privateFile.isNotEmpty(), {} };
    listFile().getParentDirectory().createDirectory();
    const bool isKept = list.writeTo (listFile(), name.end, privacy, name.asText (list));

    if (! isKept)
        juce::Logger::writeToLog ("The unsaved batch list could not be kept");

    return isKept;
}

void rescueBatchList()
{
    auto* panel = KvBatchComponent::getPanel();
    finishWriting();
    trialFile().deleteFile();    // the program ends in good order

    if (std::exchange (isLeft, false) || panel == nullptr)
        return;

    if (panel->getBatchListCount() == 0)
        return forgetRescuedBatchList();

    takeWithoutTrial();

    if (! KvStateManager::getInstance()->isBatchAltered())
        return;

    panel->loadThumbnails();
    changesPutBy = KvStateManager::getInstance()->getBatchChanges();
    put (StoredBatchList (panel->getBatchListItems(), panel->getLeftOutItems(), { true }), ListName());
}

//---- While the user works

// He may go on for hours, and a session that ends from outside asks nobody.
static void tellThatNothingIsKept()
{
    Utilities::showErrorMessageDialog (TzDialogNotification,
                                       "Your unsaved batch list can't be put by in " + listFile().getParentDirectory().getFullPathName()
                                           + ". Make room there, or save the list on another drive: it would be lost if the session ended "
                                             "now.");
}

// A save would say so, but he may not save for hours.
static void tellOfTooLarge (const String& item)
{
    Utilities::showErrorMessageDialog (TzDialogNotification,
                                       item.quoted() + " has become too large to be opened again: it would be lost if the session ended "
                                                       "now. Take effects or layers out of its look.");
}

namespace
{
    // What the settings card's panels hold is not asked for: that would end a trial under the user's hands.
    struct Keeper : juce::Timer
    {
        Keeper()    { startTimer (shortestPause); }

        void timerCallback() override
        {
            auto* panel = KvBatchComponent::getPanel();
            const bool isBusy = writing.valid() && writing.wait_for (std::chrono::seconds (0)) != std::future_status::ready;

            if (isLeft || panel == nullptr || isBusy || juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown())
                return;

            if (writing.valid())
                takeResult (writing.get());

            if (growing != nullptr && items != panel->getBatchListItems())
                growing.reset();    // some of them may be gone

            if (growing == nullptr && ! begin (*panel))
                return startTimer (shortestPause);

            for (const auto start = juce::Time::getMillisecondCounter(); growing->addNext();)
                if (juce::Time::getMillisecondCounter() - start >= longestHitch)
                    return startTimer (breath);

            write();
        }

        void takeResult (bool isKept)
        {
            if (isKept)
            {
                hasTold = false;
                return;
            }

            kept = 0;    // it is tried again

            if (! hasTold && juce::Component::getCurrentlyModalComponent() == nullptr)
            {
                hasTold = true;
                juce::MessageManager::callAsync (tellThatNothingIsKept);
            }
        }

        bool begin (KvBatchComponent& panel)
        {
            const auto& state = *KvStateManager::getInstance();
            begun = state.getBatchChanges();

            if (begun == kept)
                return false;

            items = panel.getBatchListItems();

            if (! items.empty() && state.isBatchAltered())
            {
                auto stored = items;
                withoutTrial = state.copyWithoutTrial != nullptr ? state.copyWithoutTrial() : nullptr;

                if (withoutTrial != nullptr)
                    std::replace (stored.begin(), stored.end(), panel.editedItem, withoutTrial.get());

                growing = std::make_unique<StoredBatchList> (StoredBatchList::Empty(), stored, panel.getLeftOutItems(), ListOrigin { true });
                return true;
            }

            kept = begun;

            if (items.empty())
                forgetRescuedBatchList();

            return false;
        }

        void tellOnceOfTooLarge()
        {
            const auto item = growing->getUnreadable()[0];    // mostly empty

            if (toldAsTooLarge == item || juce::Component::getCurrentlyModalComponent() != nullptr)
                return;

            toldAsTooLarge = item;

            if (item.isNotEmpty())
                juce::MessageManager::callAsync ([item] { tellOfTooLarge (item); });
        }

        void write()
        {
            tellOnceOfTooLarge();
            kept = changesPutBy = begun;
            startTimer (std::max (shortestPause, (int) (growing->getSize() / bytesPerMillisecond)));
            writing = std::async (std::launch::async, [list = std::shared_ptr (std::move (growing)), name = ListName()]() mutable
            {
                const bool isKept = put (*list, name);
                list.reset();    // the future keeps what it ran until the next one, and this has all thumbnails
                return isKept;
            });
            isInPanel = true;
        }

        static constexpr int shortestPause = 5000, breath = 20;
        static constexpr unsigned longestHitch = 4;
        static constexpr size_t bytesPerMillisecond = 2000;    // a list of thousands isn't written all the time
        std::vector<KvBatchItemDS*> items;
        std::unique_ptr<KvBatchItemDS> withoutTrial;    // the one in work, if the user tries something on it
        unsigned kept = 0, begun = 0;
        bool hasTold = false;
        String toldAsTooLarge;
    };

    std::unique_ptr<Keeper> keeper;
    const ProgramStep ending { ProgramStep::stopWork, []
    {
        keeper.reset();
        growing.reset();
    } };
}

// Where the user looks for lists, or beside the settings when there is no room. Without a path: it stays where it is.
static File giveToUser()
{
    const auto list = listFile();
    const auto move = [&] (const File& file)
    {
        if (desktop::renameUnlessTaken (list, file))    // takes no room
            return true;

        try
        {
            return desktop::moveFile (list, file, [] (double) { return true; });    // what he keeps from others stays so on another drive
        }
        catch (const desktop::Error&)
        {
            return false;
        }
    };

    for (const auto& folder : { desktop::Folders::documents(), list.getParentDirectory() })
        if (const auto file = folder.getChildFile ("Unsaved Batch List (earlier).k3b").getNonexistentSibling(); move (file))
            return file;

    return {};
}

static void setAside (const String& reason, const String& more = {})
{
    const auto name = nameFile(), trial = trialFile(), file = giveToUser();

    if (file == File())
        return juce::Logger::writeToLog ("The unsaved batch list " + reason + ", and can't be renamed");

    name.deleteFile();
    trial.deleteFile();
    const PicturesOfDocument::Pause pause;
    Utilities::showErrorMessageDialog (TzDialogNotification,
                                       "The batch list that was not saved in the last session " + reason + ". It is kept as "
                                                             + file.getFullPathName() + "." + more);
}

namespace
{
    struct PutByList : juce::FileInputStream, ListOrigin
    {
        PutByList() : FileInputStream (listFile()), ListOrigin { true } {}
    };
}

static void giveStillsTheirFolders (const KvBatchItems& items, const LeftOutItems& leftOut, const juce::StringArray& known,
                                    const std::function<String (const String&)>& follow)
{
    std::vector<KvBatchItemDS*> all (items.begin(), items.end());

    for (const auto& item : leftOut.items)
        all.insert (all.begin() + std::min (item.place, (int) all.size()), nullptr);

    for (int i = ListName::firstStill; i + 3 < known.size(); i += ListName::textsOfStill)
    {
        const auto place = (size_t) known[i].getIntValue();
        auto* output = place < all.size() && all[place] != nullptr ? all[place]->outputSettings.get() : nullptr;

        if (auto* still = dynamic_cast<StillOutputValues*> (output))
        {
            output->saveLocation = follow (known[i + 1]);
            still->documentLocation = follow (known[i + 2]);
            still->vectorLocation = follow (known[i + 3]);
        }
    }
}

static void takeBack()
{
    auto* panel = KvBatchComponent::getPanel();

    if (panel == nullptr || ! listFile().existsAsFile())
        return;

    // A list that ends the program must not end every start. The first time it may have been the user, or the power.
    constexpr int startsToTry = 2;

    if (trialFile().getSize() >= startsToTry)
        return setAside ("ended the program when it was loaded");

    desktop::append (trialFile(), "x");
    KvBatchItems items;
    LeftOutItems leftOut;
    String name;
    juce::StringArray known, end;

    {
        PicturesOfDocument::noteAsSaved (listFile());
        const PicturesOfDocument pictures (listFile());    // the home may have another name by now
        end = pictures.getEnd();
        end.removeString (listFile().getParentDirectory().getFullPathName());
        PutByList in;

        if (! in.openedOk() || ! KvBatchItemDS::readBatchFromFile (items, in, &leftOut))
            return setAside ("could not be loaded");

        known = ListName::readBehind (in);
        const auto follow = [places = ListName::placesIn (known)] (const String& path)
        {
            return places.follow (PicturesOfDocument::follow (path));
        };

        for (auto* item : items)
        {
            PicturesOfDocument::relink (*item->itemSettings);
            changeOutputFolders (*item->outputSettings, follow);
        }

        giveStillsTheirFolders (items, leftOut, known, follow);
        name = follow (known[0]);
    }

    // Beside others the panel keeps those that it doesn't show. One that looks empty would be taken for a new list.
    if (items.isEmpty() && leftOut.notice.isNotEmpty())
    {
        trialFile().deleteFile();
        return setAside ("has nothing that can be shown now", "\n\n" + leftOut.notice);
    }

    KvBatchComponent::tellOf (leftOut);

    // Earlier versions didn't note both, and then nobody knows whether the list began as what is in that file now. It counts as changed, so
    // that the first save asks.
    const auto size = ListName::isPutByHere (known) ? known[1].fromFirstOccurrenceOf (" ", false, false) : String();
    const auto lastSeen = size.isEmpty() ? juce::Time() : juce::Time (known[1].getLargeIntValue());

    if (panel->getBatchListCount() == 0 && File::isAbsolutePath (name))
        continueBatchList (File (name), lastSeen, size.isEmpty() ? -1 : size.getLargeIntValue(), known[3], known[4], end);

    // Nobody drew those that were being edited.
    for (auto* item : items)
        item->imageChanged = isShownOtherwise (*item);

    panel->addLoadedItems (items, std::move (leftOut), { known.size() < 3 || known[2] != ListName::foreign });
    isInPanel = true;
    KvStateManager::getInstance()->setBatchAltered (true);
    panel->selectFirstItemInList();
    panel->createComponentSnapshot (panel->getLocalBounds());    // painted once, it can do no more harm
    trialFile().deleteFile();
}

static const ProgramStep takingBack { ProgramStep::windowShown, []
{
    takeBack();
    keeper = std::make_unique<Keeper>();
} };
