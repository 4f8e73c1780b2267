// Renders the selected items of the batch list, or all.
#include <korvane3/batch/RenderItems.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/RenderCompleteDialog.h>
#include <korvane3/batch/RenderProgressWindow.h>
#include <korvane3/batch/RenderQueue.h>
#include <korvane3/batch/RendersLeftBehind.h>
#include <korvane3/batch/SoundCopies.h>
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ItemsOfSeveralLines.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/LayeredImageValues.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/StillValues.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/frame/KvSettingsUI.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/frame/SettingsPanels.h>
#include <korvane3/preferences/AlertPlayer.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/files/FirstLines.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/media/InTime.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;

// To be called only while the panel exists.
static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }

// While it renders, the panel shows the discs that the user is asked for.
struct DiscsInView
{
    // The view is stored before the body switches to the discs, so the destructor can bring back
    // what was shown earlier.
    DiscsInView() : view (KvStateManager::getInstance()->currentBatchViewType)    { panel().discViewClicked(); }
    ~DiscsInView()                                                                { panel().showAs ((KvBatchComponent::View) view); }
    const int view;

    static bool areWanted (const KvBatchItems& items)
    {
        // One item is enough whose disc has a name but no root that can be found now. Items
        // without a disc don't count.
        return std::any_of (items.begin(), items.end(), [] (auto* item)
        {
            const auto disc = KvDiscItemCell::getDiscOf (*item);
            return disc.isNotEmpty() && Utilities::findDvdRoot (disc) == juce::File();
        });
    }
};

// Each item may have a picture that takes long. What there is no time for, the render finds, and tells at its end.
static RenderTroubles findTroubles (const KvBatchItems& items)
{
    constexpr int longestMs = 10000;
    const auto end = media::Patience::ofWindow (longestMs);
    RenderTroubles troubles;

    // The time is looked at before each item. Once it is up, the remaining items are passed over
    // and go on to the render like those without trouble.
    for (auto* item : items)
        if (media::Patience::in (0) < end)
            if (const auto reason = KvRenderThread::findTrouble (*item); reason.isNotEmpty())
                troubles.push_back ({ item, reason });

    return troubles;
}

// The user is still here: he hears at once what can't be rendered, and may go on without it. Of a list that is rendered without a click he
// hears at the end.
static bool leaveOutTroubles (KvBatchItems& items)
{
    constexpr int renderAnyway = 1, cancel = 0;
    const auto troubles = OpenedDocument::isOpening() ? RenderTroubles() : findTroubles (items);

    if (troubles.empty())
        return true;

    // With a single item there is nothing to go on with, so its reason is shown and the render
    // ends here.
    if (items.size() == 1)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, troubles.front().reason);
        return false;
    }

    RenderTroublesDialog report (troubles, items.size());

    // "Render Anyway" needs something that is left: with 2 of 5 in trouble it is offered, with 5
    // of 5 there is only "OK", which cancels too.
    if ((int) troubles.size() < items.size())
        report.body.addButton ("Render Anyway", renderAnyway, juce::KeyPress (juce::KeyPress::returnKey));

    report.body.addButton ((int) troubles.size() < items.size() ? "Cancel" : "OK", cancel, juce::KeyPress (juce::KeyPress::escapeKey));

    if (report.run() != renderAnyway)
        return false;

    // renderItems counted the items before this. When 2 of 10 are left out here, the message at
    // the end says that 8 of 10 were rendered.
    for (auto& trouble : troubles)
        items.removeObject (trouble.item);

    return true;
}

// Textures in an item can lie on other discs than the item itself.
static juce::StringArray getDiscsOf (const KvBatchItemDS& item)
{
    juce::StringArray discs (KvDiscItemCell::getDiscOf (item));

    if (item.itemSettings != nullptr)
    {
        // The copy info is read to its end before ClearCopiedFile is called on the same settings.
        for (const auto& file : item.itemSettings->GetCopyInfo (*item.productData))
            discs.addIfNotAlreadyThere (file.discId);

        item.itemSettings->ClearCopiedFile();
    }

    return discs;
}

// In place of an item his own film would be rendered. A list that is rendered without a click waits for no answer.
static bool leaveOutFilesOfUser (KvBatchItems& items)
{
    if (OpenedDocument::isOpening())
        return true;

    // Keeps the answer for each disc, so that the user is asked once, however many items need it.
    // The empty name, of an item without a disc, is answered from the start.
    std::map<String, bool> known { { {}, true } };    // most items are installed
    const auto mayStandFor = [&] (const String& disc)
    {
        const auto [answer, isNew] = known.try_emplace (disc);

        // The assignment in the condition is meant: it stores the new answer and tests it.
        if (isNew && (answer->second = mayStandForDisc (disc)))
            acceptsEdition (disc);    // otherwise the render asks for his own, as for a missing disc

        return answer->second;
    };

    // Goes backwards, because a removal moves the later items down. all_of stops at the first disc
    // that is refused, so the other discs of that item aren't asked for.
    for (int i = items.size(); --i >= 0;)
        if (! std::ranges::all_of (getDiscsOf (*items[i]), mayStandFor))
            items.remove (i);

    return ! items.isEmpty();
}

static String namePictures (const char* why, const juce::StringArray& pictures)
{
    constexpr int mostShown = 10;
    juce::StringArray shown;

    for (const auto& picture : pictures)    // a list can bring links to them
        shown.add (desktop::behindLinks (juce::File (picture)).getFullPathName());

    return why + (":\n\n" + firstLines (shown, mostShown));
}

static bool confirmPictures (const juce::StringArray& pictures, const char* why)
{
    // Nothing to ask about counts as a yes, so that the callers can chain the questions.
    if (pictures.isEmpty())
        return true;

    if (Utilities::showErrorMessageDialog (TzDialogNotification, namePictures (why, pictures), Utilities::kButtonsOKCancel) != 1)
        return false;

    // Reached only after OK; a cancel leaves nothing noted.
    for (const auto& picture : pictures)
        PicturesOfDocument::noteChosen (juce::File (picture));

    return true;
}

static bool confirmPicturesComeSince (const KvBatchItems& items)
{
    // The second question comes only when the first was confirmed or had no pictures to show.
    return OpenedDocument::isOpening()    // he is told anyway
        || (confirmPictures (PicturesOfDocument::findUntold (items),
                             "These pictures of yours are in what you render now. They weren't there when a list that may be somebody "
                             "else's was opened")
             && confirmPictures (PicturesOfDocument::findExchanged (items),
                                 "Another card or drive has the name of the one from which you chose these pictures, or a link leads "
                                 "elsewhere. What you render now gets the pictures that are in their places"));
}

// Lists and volumes of others can name any length, and the rest of the night's work would wait behind that. A list that is rendered without a
// click waits for no answer.
static bool confirmEndlessWork (const KvBatchItems& items)
{
    // A frame counts as a million pixels at least, so a tiny canvas with a huge length is caught
    // as well: 100 x 100 pixels reach the limit at 5 million frames.
    constexpr double leastOfFrame = 1e6, mostOfADay = 5e12;    // pixels. Of the usual size a film of some 20 hours has as many
    constexpr double largestOfFilm = 4e7, bytesOfPixel = 4;
    double allFrames = 0, allPixels = 0, hugePixels = 0;
    bool canFillDrive = false;
    juce::Point<int> largest;

    for (auto* item : items)
        if (const auto* video = dynamic_cast<const KvVideoItemSettings*> (item->itemSettings.get());
            video != nullptr && video->composition != nullptr)
        {
            const auto& canvas = *video->composition;
            // Both ends are included: from 10 to 19 are 10 frames, and never more than the canvas
            // has. The casts come before the subtraction, so that extreme points can't overflow an
            // int, and a reversed range gives 0.
            const auto frames = std::max (0.0, std::min (canvas.duration, (double) video->outPoint - (double) video->inPoint + 1));
            // Multiplied as double, since width times height may not fit into an int.
            const auto pixels = (double) canvas.width * canvas.height;
            largest = pixels > (double) largest.x * largest.y ? juce::Point (canvas.width, canvas.height) : largest;
            allFrames += frames;
            allPixels += frames * std::max (leastOfFrame, pixels);

            // A single frame isn't held against the drive. 7680 x 4320 is about 3.3e7 pixels and
            // stays below the limit, 8000 x 6000 is 4.8e7 and exceeds it.
            if (frames > 1 && pixels > largestOfFilm)    // a gigabyte each, where a film of an hour fits
            {
                const juce::File folder (getOutputLocation (*item->outputSettings));
                // Adds up over the items, as they may share a drive: 100 frames of 8000 x 6000 are
                // 4.8e9 pixels, or 19.2 GB at 4 bytes each. The sum so far is compared with the
                // free space at each such item's folder, and one that is too small is enough.
                hugePixels += frames * pixels;
                canFillDrive = canFillDrive || hugePixels * bytesOfPixel > (double) folder.getBytesFreeOnVolume();
            }
        }

    if ((allPixels < mostOfADay && ! canFillDrive) || OpenedDocument::isOpening())
        return true;

    const auto number = String (items.size()) + (items.size() == 1 ? " item has " : " items have ");
    const auto question = number + String ((juce::int64) allFrames) + " frames of up to " + String (largest.x) + " x " + String (largest.y)
                        + " pixels. To render all of them can take days, and fill the drive.\n\nDo you want to begin?";
    return Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNo) == 1;
}

static bool copiesLayeredDocument (const KvBatchItemDS& item)
{
    // Either the item's settings or its output settings can ask for the copy. Settings of another
    // type, or none, give null in the casts and don't count.
    const auto* layered = dynamic_cast<const LayeredImageValues*> (item.itemSettings.get());
    const auto* still = dynamic_cast<const StillOutputValues*> (item.outputSettings.get());
    return (layered != nullptr && layered->copyPSD) || (still != nullptr && still->getWhatToRender() == kCopyDocument);
}

// What the user changed in the picture isn't in such a file.
static bool confirmLayeredFiles (const KvBatchItems& items)
{
    // A reference to the preference itself, so the assignment further down changes what is kept
    // for the next render.
    auto& shouldTell = KvUserPreferences::getInstance()->general().notifyWhenRenderingLayeredPhotoshopFiles;
    const auto copies = std::count_if (items.begin(), items.end(), [] (auto* item) { return copiesLayeredDocument (*item); });
    const auto written = std::count_if (items.begin(), items.end(),
                                        [] (auto* item) { return item->outputSettings != nullptr
                                                           && item->outputSettings->outputFormat == kFormatLayeredDocument; });
    bool isTicked = false;

    if (! shouldTell || copies + written == 0)
        return true;

    const auto message = String (copies + written) + " of " + String (items.size()) + " items will be layered Photoshop files."
                       + (copies > 0 ? "\nThose that come with the product are copied as they are, without the changes that you made here."
                                     : "");
    const bool isConfirmed = Utilities::showErrorMessageDialog (TzDialogNotification, message, Utilities::kButtonsOKCancelDontShow,
                                                                &isTicked) == 1;
    shouldTell = ! isTicked;
    return isConfirmed;
}

static void showOutput (const KvRenderThread& queue, juce::StringArray notices, int numWanted, bool isCancelled)
{
    notices.addArray (queue.getNotices());
    String text (isCancelled ? "Rendering was stopped." : "Render Complete");

    // The hint at the selection depends on the same areDiscsShown as selectThoseLeft, which
    // selects nothing while discs are shown. Both have to change together.
    if (queue.getNumRendered() < numWanted)
        text << "\n" << queue.getNumRendered() << " of " << numWanted << " items were rendered."
             << (areDiscsShown() ? "" : " The others are selected now.");

    for (const auto& notice : notices)
        text << "\n\n" << notice;

    // Has a name so that it lives until the dialog is closed; a temporary would be gone before the
    // dialog opens.
    const AlertPlayer alert (AlertPlayer::kRenderCompleteAlert);

    // When the folder can't be opened, the user at least gets the path to read.
    if (showRenderCompleteDialog (text) && ! desktop::reveal (juce::File (queue.getLastOutput())))
        Utilities::showErrorMessageDialog (InfoDialog, "The last file is " + queue.getLastOutput());
}

// The panels of the settings card let go of their item, and get it back afterwards.
static KvPreviewComponent* releaseEditedItem()
{
    // Without a page there is nothing to release, and renderItems then has no preview to wake up
    // again.
    auto* page = KvGuiManager::getInstance()->currentSettingsComponent;

    if (page == nullptr)
        return nullptr;

    // Generic, because the panels are of different classes. Any of them may be missing.
    const auto release = [] (auto* panel) { if (panel != nullptr) panel->RenderingProcessStarted(); };
    release (page->getSettingsComponent());
    release (page->getEffectsComponent());
    release (page->getOutputComponent());
    release (page->getNoisewellComponent());
    release (page->getTickfallsComponent());
    release (page->getPreviewComponent());
    // The preview is returned because it alone is told directly when the render has ended.
    return page->getPreviewComponent();
}

// All that the thread of a render uses. It may outlast the window.
struct Render
{
    // Members are built in the order of their declaration, so window exists when queue gets it,
    // and queue is destroyed before window. Changing their order would break both.
    Render (KvBatchItems& toRender, std::unique_ptr<SoundCopies> itsSounds)
        : sounds (std::move (itsSounds)), queue ("Render", toRender, window)
    {
        // Takes the items over and leaves the caller's array empty. The items themselves don't
        // move, so pointers to them stay good as long as this object lives.
        items.swapWith (toRender);
    }

    KvBatchItems items;
    const std::unique_ptr<SoundCopies> sounds;
    KvRenderProgressWindow window;
    KvRenderThread queue;
};

static void finish (const std::shared_ptr<Render>& render, bool isComplete, int numWanted)
{
    auto& queue = render->queue;

    // The thread hasn't ended although the window has. The shared pointer goes along with it, so
    // that items, sounds and window outlive this call, and no result is reported.
    if (queue.isThreadRunning())
    {
        leaveRendererBehind (queue.getCurrentItemBeingRendered()->productData->productType);
        leaveWorkerBehind (render, queue);
    }
    else if (isComplete || queue.getNumRendered() > 0)
    {
        auto notices = render->sounds->getNotices();
        const auto changes = PicturesOfDocument::findChanged (render->items);
        juce::StringArray changed;

        for (const auto& [picture, notice] : changes)
            changed.add (picture.getFullPathName());

        if (! changed.isEmpty())
            notices.add (namePictures ("These pictures were different when the list was saved earlier. You have changed them, or others "
                                       "have their names now", changed));

        showOutput (queue, notices, numWanted, ! isComplete);

        // When the application is quitting, the dialog may have closed unread, so nothing is noted
        // as told then.
        if (! juce::MessageManager::getInstance()->hasStopMessageBeenSent())
            PicturesOfDocument::noteTold (changes);
    }
    else if (queue.isAnyLeft())    // a key may have done it that was meant for another window. Of those that failed he has heard
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           ("Rendering was stopped.\n\n" + queue.getNotices().joinIntoString ("\n\n")).trimEnd());
}

// Empties the array that it is given, unless the user stops before the render begins. The pointers
// returned may lead to items that no longer exist: compare them, but don't follow them.
std::set<const KvBatchItemDS*> renderItems (KvBatchItems& items, bool areOfBatchList)
{
    KvFacadeUtils::sortBatchItems (items);    // so that each disc is needed once

    // Counted before anything is left out, so that the final message compares with what the user
    // asked for.
    const int numWanted = items.size();
    auto sounds = std::make_unique<SoundCopies>();

    // The first refusal ends it. The steps that leave items out come first, so that the later
    // questions are about what remains, and the sounds are gathered last, when all is confirmed.
    // Nothing has been released yet, so returning here needs no clean-up.
    if (! leaveOutTroubles (items) || ! leaveOutFilesOfUser (items) || ! confirmPicturesComeSince (items) || ! confirmEndlessWork (items)
         || (areOfBatchList && ! OpenedDocument::isOpening() && ! confirmLayeredFiles (items)) || ! sounds->gather (items))
        return {};

    auto* preview = releaseEditedItem();
    std::set<const KvBatchItemDS*> written;

    {
        auto discs = areOfBatchList && DiscsInView::areWanted (items) ? std::make_unique<DiscsInView>() : nullptr;
        // Has to be read before the next line, which swaps the items out of this array.
        const bool hasSeveral = items.size() > 1;
        // Shared, because finish may have to hand it to a thread that is still running.
        const auto render = std::make_shared<Render> (items, std::move (sounds));
        auto& window = render->window;
        window.setNumberOfProgressBars (2);
        window.SetIfSkipRequired (hasSeveral);
        window.SetShowImage (true);    // of the item in work
        window.setThread (&render->queue);
        const bool isComplete = window.runThread();
        // Brings the earlier view back before finish shows its messages, which depend on whether
        // discs are shown, as does the selection afterwards.
        discs.reset();
        finish (render, isComplete, numWanted);

        // A thread that still runs may be adding to this set, so it is read only after the thread
        // has ended. Otherwise the answer is empty.
        if (! render->queue.isThreadRunning())
            written = render->queue.getRendered();
    }

    if (preview != nullptr)
        preview->RenderingProcessEnded();

    KvEventHandler::getInstance()->handleEvent (Event::editDefaultSettings);    // the settings card shows its item again
    return written;
}

// So "Render" goes on with them.
static void selectThoseLeft (const std::map<const KvBatchItemDS*, KvBatchItemDS*>& items, const std::set<const KvBatchItemDS*>& written)
{
    std::set<const KvBatchItemDS*> left;

    // The copies may be gone by now, so their addresses serve only as keys that lead to the items
    // of the list.
    for (const auto& [copy, item] : items)
        if (! written.contains (copy))
            left.insert (item);

    // When nothing was written the selection stays as the user made it, and so it does when
    // nothing is left.
    if (! written.empty() && ! left.empty() && ! areDiscsShown())
        panel().selectOnly (left);
}

static void render (bool all)
{
    if (auto* player = getActivePlayer())
        player->stopPlaying();

    // May be null. Otherwise it stands in for the current item in the loop below.
    const auto tried = takeBeforeRendering();
    panel().loadThumbnails();
    KvBatchItems copies;
    std::map<const KvBatchItemDS*, KvBatchItemDS*> originals;

    for (auto* item : all ? panel().getBatchListItems() : panel().getSelectedBatchListItems (true))
    {
        const bool isTried = tried != nullptr && item == KvStateManager::getInstance()->currentBatchItem;
        // Copies are rendered, so the list's own items stay out of the queue's reach. The map
        // leads back from each copy to its item.
        originals[copies.add ((isTried ? *tried : *item).createCopy())] = item;
    }

    // From here on the list was empty, or nothing in it was selected, and only the hint remains to
    // be shown.
    if (! copies.isEmpty())
        return selectThoseLeft (originals, renderItems (copies, true));

    auto& preferences = KvUserPreferences::getInstance()->general();
    // Each command has its own preference, so a tick at "Render All" doesn't silence the hint for
    // selected items.
    auto& shouldTell = all ? preferences.notifyOnEmptyRenderAllClick : preferences.notifyOnEmptyRenderSelectedClick;
    bool isTicked = false;

    if (shouldTell)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           all ? "Add at least one item to Batch List and redo this operation."
                                               : "Select at least one item in the Batch List and redo this operation.",
                                           Utilities::kButtonsOKDontShow, &isTicked);
        shouldTell = ! isTicked;
    }
}

// render is reached through these two events only.
static const EventActions actions
{
    { Event::renderSelected, [] { render (false); } },
    { Event::renderAll,      [] { render (true); } }
};
