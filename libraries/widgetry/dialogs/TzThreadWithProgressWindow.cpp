#include <widgetry/dialogs/TzThreadWithProgressWindow.h>
#include <widgetry/dialogs/DialogStyle.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/KvLookAndFeel.h>

using juce::String;

TzThreadWithProgressWindow::TzThreadWithProgressWindow (const String& t, bool cancelButton) : title (t), hasCancelButton (cancelButton)
{
    setNumberOfProgressBars (1);
}

TzThreadWithProgressWindow::~TzThreadWithProgressWindow()    { jassert (window == nullptr); }

//---- What the worker says

void TzThreadWithProgressWindow::setNumberOfProgressBars (int number)
{
    report.change ([&] (auto& state) { state.bars.resize ((std::size_t) number); });
}

void TzThreadWithProgressWindow::setProgress (double value, int bar)
{
    report.changeBar (bar, [&] (auto& b) { b.value = value; });
}

void TzThreadWithProgressWindow::setLeftMessage (const String& text, int bar)
{
    report.changeBar (bar, [&] (auto& b) { b.leftText = text; });
}

void TzThreadWithProgressWindow::setRightMessage (const String& text, int bar)
{
    report.changeBar (bar, [&] (auto& b) { b.rightText = text; });
}

void TzThreadWithProgressWindow::SetLeftImage (const juce::Image& image)
{
    report.change ([&] (auto& state) { state.leftImage = image; });
}

void TzThreadWithProgressWindow::SetShowImage (bool show)
{
    report.change ([&] (auto& state) { state.showImage = show; });
}

void TzThreadWithProgressWindow::showProgressInDots (bool show)
{
    report.change ([&] (auto& state) { state.progressInDots = show; });
}

void TzThreadWithProgressWindow::setStatusBarText (const String& text)
{
    report.change ([&] (auto& state) { state.statusText = text; });
}

void TzThreadWithProgressWindow::setErrorMessage (const String& message)          { errorMessage.set (message); }

void TzThreadWithProgressWindow::SetMesaage (const String& text, bool show)
{
    report.change ([&] (auto& state)
    {
        state.message = text;
        state.showMessage = show;
    });
}

//---- The run

std::unique_ptr<FakeWindow> TzThreadWithProgressWindow::createWindow (const ProgressReport& reported)
{
    auto dialog = std::make_unique<KvCMDialog> (title, reported);

    if (hasCancelButton)
    {
        auto& button = dialog->body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
        button.setWantsKeyboardFocus (false);
        button.onClick = [this] { cancel(); };
    }

    dialog->setBounds (Utilities::getXY (DialogStyle::get().progressWidth, dialog->body.getHeightNeeded() + KvLookAndFeel::titleBarHeight));
    return dialog;
}

bool TzThreadWithProgressWindow::runThread (juce::Thread::Priority newPriority)
{
    if (thread == nullptr)
        return false;

    isCancelled = hasEnded = false;
    priority = newPriority;
    window = createWindow (report);

    const MenuBarLock lock;
    startWorker();
    window->Component::runModalLoop();    // Escape counts at once
    stopTimer();
    stopWorker();
    window.reset();
    return hasEnded && ! isCancelled && returnValue == 1;        // the program may have been told to quit meanwhile
}

void TzThreadWithProgressWindow::startWorker()
{
    thread->startThread (priority);
    startTimer (100);
}

void TzThreadWithProgressWindow::stopWorker()
{
    constexpr int lookAgainAfterMs = 500;
    thread->signalThreadShouldExit();
    thread->notify();                // it may be asleep

    while (! thread->waitForThreadToExit (lookAgainAfterMs) && ! mayLeaveWorker()) {}
}

void TzThreadWithProgressWindow::cancel()
{
    if (isCancelled)
        return;

    isCancelled = true;
    thread->signalThreadShouldExit();
    thread->notify();

    enableButtons (false);
    CancelledRendering();
    startTimer (100);        // it stands still while a question is open or the message thread has a step to do
}

void TzThreadWithProgressWindow::enableButtons (bool areEnabled)
{
    for (auto* child : window->getContentComponent()->getChildren())
        if (auto* button = dynamic_cast<juce::Button*> (child))
            button->setEnabled (areEnabled);
}

void TzThreadWithProgressWindow::timerCallback()
{
    if (thread->isThreadRunning())
    {
        if (isCancelled && mayLeaveWorker())
            end();

        return;
    }

    stopTimer();
    const auto message = errorMessage.get();
    errorMessage.set ({});

    if (! isCancelled && message.isEmpty())
        return end();

    // The answer may take the user a while, and no other timer runs before a timer returns.
    juce::MessageManager::callAsync ([this, message, stillOpen = juce::Component::SafePointer<FakeWindow> (window.get())]
    {
        if (stillOpen == nullptr)
            return;

        if (! isCancelled)
            return act (threadReportedError (thread, message));

        if (isCancelMeant())
            return end();

        isCancelled = false;
        enableButtons (true);
        startWorker();
    });
}

void TzThreadWithProgressWindow::act (int answer)
{
    if (window == nullptr || isCancelled || answer == wait)
        return;

    if (answer == skip)
        thread->skipToNext();

    if (answer == finish)
        end();
    else
        startWorker();
}

void TzThreadWithProgressWindow::end()
{
    hasEnded = true;
    window->exitModalState (0);
}

void TzThreadWithProgressWindow::restoreWindow()
{
    if (auto* peer = window != nullptr ? window->getPeer() : nullptr; peer != nullptr && peer->isMinimised())
        peer->setMinimised (false);
}

void TzThreadWithProgressWindow::continueRenderingProcess (bool moveToNext, const String& text)
{
    if (window == nullptr || isCancelled)
        return;

    if (moveToNext)
    {
        thread->moveToNext();
        startWorker();
    }
    else
    {
        act (threadReportedError (thread, text));
    }
}
