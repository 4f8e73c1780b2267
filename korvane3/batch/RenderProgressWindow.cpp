/*
 * Decides how a long job goes on when its worker thread stops with a message. For a
 * KvRenderThread, an item's trouble is put off and the next item begins; two of its messages are
 * signals, one to render the current item here on the message thread, one to report all that was
 * put off. With another kind of thread the user is asked at once. Meanwhile a timer names the
 * drive that a silent worker waits for, and a late click on a button is questioned before it stops
 * the job.
 */
#include <korvane3/batch/RenderProgressWindow.h>
#include <korvane3/batch/KvItemRenderer.h>
#include <korvane3/batch/RenderQueue.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/preferences/AlertPlayer.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzDialog.h>

using juce::KeyPress;
using juce::String;

// Trying again doesn't help.
static bool isFinal (const String& message)
{
    // Only the start is compared, so "Rendering failed due to low disk space." is final too.
    for (auto* start : { "Rendering failed", "This feature requires you to install the full Source Content of",
                         "Korvane is not able to find the associated content of selected item(s)" })
        if (message.startsWith (start))
            return true;

    return false;
}

//---- What the worker says

static constexpr int barOfItem = 1;

bool KvRenderProgressWindow::runThread (juce::Thread::Priority priority)
{
    constexpr int longSilenceMs = 2000;
    // A time left from an earlier run could let mayLeaveWorker give up the new worker at once.
    waitsSince = {};
    silence.startTimer (longSilenceMs);
    const bool isComplete = TzThreadWithProgressWindow::runThread (priority);
    silence.stopTimer();
    return isComplete;
}

void KvRenderProgressWindow::setProgress (double value, int bar)
{
    hasNews = true;
    TzThreadWithProgressWindow::setProgress (value, bar);
}

void KvRenderProgressWindow::setLeftMessage (const String& text, int bar)
{
    if (bar == barOfItem)
        step.set (text);

    TzThreadWithProgressWindow::setLeftMessage (text, bar);
}

void KvRenderProgressWindow::showWhatItWaitsFor()
{
    const auto* drives = dynamic_cast<const DrivesInUse*> (thread);

    if (drives == nullptr || ! thread->isThreadRunning())
        return;

    // Reading the news also clears it. Progress at 2.5 s is seen by the tick at 4 s, which shows
    // the step again; if none follows, the tick at 6 s looks for a silent folder.
    const auto silent = hasNews.exchange (false) ? juce::File() : drives->findSilentFolder();
    const auto text = silent == juce::File() ? step.get() : "Waiting for the drive of " + silent.getFileName();
    // The base class is called directly: the override would store the waiting text as the step,
    // and it would stay when the drive answers.
    TzThreadWithProgressWindow::setLeftMessage (text, barOfItem);
}

//---- Cancel

juce::uint32 KvRenderProgressWindow::askedAfterMs = 60000;

std::unique_ptr<FakeWindow> KvRenderProgressWindow::createWindow (const ProgressReport& report)
{
    auto created = TzThreadWithProgressWindow::createWindow (report);
    begun = juce::Time::getMillisecondCounter();

    // The new handler takes a copy of the old one before it replaces it, so a confirmed click does
    // what it did before.
    for (auto* child : created->getContentComponent()->getChildren())
        if (auto* button = dynamic_cast<juce::Button*> (child))
            button->onClick = [this, stop = button->onClick]
            {
                if (isStopMeant())
                    stop();
            };

    return created;
}

// Who wakes a dark screen presses one key after the other, and sees no question for seconds: none of the usual ones says yes.
static bool agreesToStop()
{
    TzDialog question (TzDialogNotification);
    question.body.setMessage ("Do you want to stop? What isn't complete yet will be lost.");
    question.body.addButton ("Yes", 1);
    question.body.addButton ("No", 0, KeyPress (KeyPress::returnKey), KeyPress (KeyPress::escapeKey)).setExplicitFocusOrder (1);
    return question.run() == 1;
}

// Else the work of hours would be gone. It goes on behind the question, and may have ended by then.
bool KvRenderProgressWindow::isStopMeant() const
{
    // The unsigned difference holds even when the counter wraps: begun at 4294967000 and now at
    // 704 gives 1000 ms, so there is no question yet. After a Yes the window must still be modal,
    // if need be beneath others.
    return juce::Time::getMillisecondCounter() - begun < askedAfterMs || (agreesToStop() && window->isCurrentlyModal (false));
}

//---- What keeps it from going on

int KvRenderProgressWindow::threadReportedError (juce::Thread*, const String& message)
{
    auto* queue = dynamic_cast<KvRenderThread*> (thread);

    if (queue == nullptr)
    {
        const int answer = ask (message);
        setCancelled (answer);
        return answer;
    }

    if (message == KvRenderThread::leftToMessageThread)
        return renderHere (*queue);

    if (message == KvRenderThread::itemsWerePutOff)
        return reportTroubles (*queue);

    queue->putOff (message);
    return skip;
}

int KvRenderProgressWindow::renderHere (KvRenderThread& queue)
{
    // The worker has set and prepared this item before it stopped, and the position stays on it
    // until moveToNext or skipToNext.
    auto& item = *queue.getCurrentItemBeingRendered();
    KvRenderThread::getRenderer (item)->renderItem (item);    // it calls continueRenderingProcess, now or later
    return wait;
}

int KvRenderProgressWindow::ask (const String& message)
{
    const AlertPlayer alert (AlertPlayer::kInsertDiscAlert);
    TzDialog question (message.startsWith ("Rendering failed") ? TzDialogNotification : TzDialogRender);
    question.body.setMessage (message);
    question.body.addButton ("OK", again, KeyPress (KeyPress::returnKey));

    constexpr int width = 390, height = 147;

    if (isFinal (message))
    {
        // The answer doesn't count here: OK stands for again, but a final message ends the job.
        question.run (width, height);
        return finish;
    }

    if (canSkip)
        question.body.addButton ("Skip", skip);

    question.body.addButton ("Cancel", finish, KeyPress (KeyPress::escapeKey));
    return question.run (width, height);
}

// Comes when the jobs are through. The worker sends the message only with at least one trouble, so
// front() has something to give.
int KvRenderProgressWindow::reportTroubles (KvRenderThread& queue)
{
    const auto& troubles = queue.getTroubles();
    int answer = finish;

    if (OpenedDocument::isOpening())    // nobody may sit here, and the next list would wait
    {
        Utilities::showErrorMessageDialog (TzDialogRender, tellTroubles (troubles, queue.getNumItems()));
    }
    else if (troubles.size() == 1)
    {
        answer = ask (troubles.front().reason);
    }
    else
    {
        const AlertPlayer alert (AlertPlayer::kInsertDiscAlert);
        RenderTroublesDialog report (troubles, queue.getNumItems());
        // One trouble that isn't final is enough to offer another try, and tryAgain then takes the
        // final ones along.
        const bool isHopeless = std::all_of (troubles.begin(), troubles.end(), [] (auto& trouble) { return isFinal (trouble.reason); });

        if (! isHopeless)
            report.body.addButton ("Try Again", again);

        report.body.addButton (isHopeless ? "OK" : "Skip", finish, KeyPress (KeyPress::returnKey), KeyPress (KeyPress::escapeKey));
        answer = report.run();
    }

    setCancelled (answer == again || queue.getNumRendered() > 0);

    // Skip from ask ends here as well, since no item is left to go on to.
    if (answer != again)
        return finish;

    queue.tryAgain();
    return again;
}

void KvRenderProgressWindow::CancelledRendering()
{
    auto* queue = dynamic_cast<KvRenderThread*> (thread);

    if (auto* item = queue != nullptr ? queue->getCurrentItemBeingRendered() : nullptr)
        if (auto* renderer = KvRenderThread::getRenderer (*item))
        {
            renderer->CancelledRendering();

            if (! queue->isThreadRunning())    // otherwise it uses both
                queue->takeNotice (*renderer);
        }
}

// Nor does anybody wait for long while it decodes a large picture.
bool KvRenderProgressWindow::mayLeaveWorker()
{
    constexpr juce::uint32 longestWaitMs = 5000;
    const auto now = juce::Time::getMillisecondCounter();
    const auto* drives = dynamic_cast<const DrivesInUse*> (thread);
    // The first call sets the start and later ones measure from it: first asked at 10000, it gives
    // up at 15001, not yet at 15000. A silent folder ends the wait at once.
    waitsSince = waitsSince.value_or (now);
    return drives != nullptr && (now - *waitsSince > longestWaitMs || drives->findSilentFolder() != juce::File());
}
