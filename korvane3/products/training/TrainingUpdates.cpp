/*
 * Runs the updates manager in the background, reads the descriptions of videos it leaves in a
 * folder and puts them into the catalog. PerformTzScanAndInstall starts a TzTrainingUpdateThread,
 * which waits for the outcome, works through the files and counts what was installed and refused.
 * DoIfNewUpdatesFoundAfterScan then reads these results from the thread, refreshes the program and
 * tells the user. The scan object serves as the thread's progress display, so it has to outlive
 * the thread.
 */
#include <korvane3/products/training/TrainingUpdates.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/InternetCheck.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/system/UpdateFiles.h>
#include <markupscan/ForeignXml.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Programs.h>
#include <typeshelf/ServerMessages.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using desktop::Program;
using desktop::Programs;
using juce::File;
using juce::String;

JUCE_IMPLEMENT_SINGLETON (TzTrainingUpdates)

static const ProgramStep stopping { ProgramStep::stopWork,
                                    [] { if (auto* updates = TzTrainingUpdates::getInstanceWithoutCreating()) updates->StopThread(); } };

static constexpr auto ErrorInNetworkConnection = "Your machine is not connected to internet. Please check your connection and retry.";

static void tell (const String& message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

void openTrainingPage (const String& address)
{
    if (address.isNotEmpty() && ! desktop::openAddress (address))
        Utilities::showErrorMessageDialog ("URL Error", "URL can not be opened!!");
}

namespace
{
    class TzTrainingUpdateThread : public juce::Thread
    {
    public:
        explicit TzTrainingUpdateThread (TzExternalProgressWnd& toTell) : Thread ("Tz Training Updates"), display (toTell) {}
        // The thread has to end before its members go, since run() uses them. -1 waits without a
        // time limit.
        ~TzTrainingUpdateThread() override    { stopThread (-1); }

        String outcome;                       // of the updates manager
        int installed = 0, refused = 0;       // descriptions
        juce::StringPairArray reInstalled;    // videos, with their pages

    private:
        void run() override
        {
            display.SetMessage ("Scanning... 0 item(s) found");
            outcome = fetch();

            // A cancelled scan leaves its folder behind. The next fetch() removes it before it
            // starts the program.
            if (threadShouldExit())
                return;

            // What arrived of a job that failed is good all the same.
            auto files = UpdateFiles::trainings().findChildFiles (File::findFiles, false, "*_TzT.xml");
            // findChildFiles promises no order, so sorting makes the descriptions go into the
            // catalog in the same order each time.
            files.sort();
            const int count = files.size();

            // If the job failed and brought nothing, no message appears here, as "No new updates
            // found" would be a false answer. The dialog after the scan names the problem.
            if (count > 0 || outcome == UpdateFiles::trainingsFetched)
            {
                display.SetMessage (count > 0 ? "Scanning... " + String (count) + " item(s) found" : "No new updates found");
                wait (count > 0 ? 500 : 2000);
            }

            for (int i = 0; i < count && ! threadShouldExit(); ++i)
            {
                display.SetMessage ("Updating... " + String (i + 1) + " of " + String (count) + " item(s)");
                // Counts the item at hand as done: the second of four shows 0.5, and the last one
                // 1.
                display.SetProgressValue ((float) (i + 1) / (float) count);
                const auto description = xml::parseForeign (files[i]);
                // The increment applies to whichever counter the condition selects. A file that
                // can't be parsed is refused without asking the catalog, so description is never
                // used while null.
                ++(description != nullptr && KorvaneDB::UpdateTzTrainingContents (TzDPreferenceParser::read (description->toString()),
                                                                                  reInstalled) ? installed : refused);
                // Spreads about half a second over all items: four files wait 125 ms each, and
                // more than 500 files don't wait at all, because the integer division gives 0.
                wait (500 / count);
            }

            desktop::removePrivateFolder (UpdateFiles::trainings());
        }

        // Where an updates manager runs already, ours ends at once and that one does the job after its own.
        String fetch()
        {
            const auto file = UpdateFiles::trainingOutcome();

            // Leftovers have to go before the program starts, or run() would take the descriptions
            // of an earlier scan for new ones. If they can't be removed, nothing is started and
            // the outcome stays empty.
            if (! desktop::removePrivateFolder (UpdateFiles::trainings()))
                return {};

            // The detached thread may outlive this call and even this object when the scan is
            // cancelled. It therefore shares ownership of the flag, has its own copy of the
            // program's path and captures nothing else.
            const auto hasEnded = std::make_shared<std::atomic<bool>> (false);
            std::thread ([hasEnded, program = Programs::file (Program::updates)]
            {
                Programs::run (program, { "TRAINING" });
                *hasEnded = true;
            }).detach();

            // Waiting ends on cancel, as soon as the outcome file has content, or when our program
            // has returned and no other updates manager runs. If ours ended at once because
            // another was running, hasEnded is true but isRunning keeps the loop going until that
            // one has answered or quit.
            while (! threadShouldExit() && file.getSize() == 0 && (! *hasEnded || Programs::isRunning (Program::updates)))
                wait (100);

            // A file that is missing or still empty gives an empty string, which then counts as an
            // outcome other than trainingsFetched.
            return file.loadFileAsString();
        }

        TzExternalProgressWnd& display;
    };

    // The videos that were replaced, each a link to its page.
    struct TzScanItemListBoxModel : juce::TableListBoxModel
    {
        explicit TzScanItemListBoxModel (const juce::StringPairArray& pages) : videos (pages) {}

        // At least five rows are drawn, so short lists have rows without a video. For those the
        // string arrays return an empty string, which draws no text and which openTrainingPage
        // passes over.
        int getNumRows() override                                          { return juce::jmax (5, videos.size()); }
        void cellClicked (int row, int, const juce::MouseEvent&) override  { openTrainingPage (videos.getAllValues()[row]); }
        String getCellTooltip (int row, int) override                      { return videos.getAllValues()[row]; }

        void paintRowBackground (juce::Graphics& g, int, int, int, bool) override
        {
            g.fillAll (SkinSelector::getSkinInstance().getComboboxBackgroundColour());
        }

        void paintCell (juce::Graphics& g, int row, int, int width, int height, bool) override
        {
            auto& skin = SkinSelector::getSkinInstance();
            g.setColour (skin.getBatchItemBorderNormalColour());
            g.setFont (skin.getFont (13).withStyle (juce::Font::underlined));
            g.drawText (videos.getAllKeys()[row], 4, 0, width - 8, height, juce::Justification::centredLeft);
        }

        // Only a reference: the thread that holds the pairs must exist until the dialog is closed.
        const juce::StringPairArray& videos;
    };
}

static void showReplaced (const juce::StringPairArray& videos)
{
    // Declared before the dialog, so it is destroyed after it and the table never outlives its
    // model.
    TzScanItemListBoxModel list (videos);
    TzDialog dialog (TzDialogNotification);
    dialog.body.setMessage ("The following Tz Training items have been updated: ");
    auto& header = dialog.body.addTableListBoxComponent (list);
    header.addColumn ({}, 1, 150);
    header.setStretchToFitActive (true);
    header.findParentComponentOfClass<juce::TableListBox>()->setHeaderHeight (0);
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
    dialog.run (390, 220);
}

static void DoIfNewUpdatesFoundAfterScan (TzTrainingUpdateThread& scan, bool wasCancelled)
{
    // Comes before the check for cancelling, because a scan that was stopped halfway may already
    // have changed the catalog.
    if (scan.installed > 0)
    {
        ProductDetail videos;
        videos.productName = videos.volumeName = ProductNames::getProductNameOnProductType (kTzTraining);
        RefreshKorvaneOnInstallation (videos);
    }

    if (wasCancelled)
        return;

    if (scan.reInstalled.size() > 0)
        showReplaced (scan.reInstalled);

    // At most one message appears. After a failed fetch the refused items go unmentioned, since
    // the failure itself is told.
    if (scan.outcome != UpdateFiles::trainingsFetched)
        tell (scan.outcome == UpdateFiles::trainingsOffline ? ErrorInNetworkConnection : ServerProblem);
    else if (scan.refused > 0)
        tell (String (scan.refused) + " Tz Training item(s) could not be updated.");
}

void TzTrainingUpdates::PerformTzScanAndInstall()
{
    if (GetIsThreadIsRunning())
        return;

    // The thread takes this object as its progress display. Without a connection no thread is
    // made: the check is asked for again, and the user gets the message and has to retry himself.
    if (KvStateManager::getInstance()->internetReachable)
        return start (std::make_unique<TzTrainingUpdateThread> (*this), DoIfNewUpdatesFoundAfterScan);

    askAgainWhetherOnline();
    tell (ErrorInNetworkConnection);
}
