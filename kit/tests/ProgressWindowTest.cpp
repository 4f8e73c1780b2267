/*
 * Runs the progress window with workers on threads of their own, then the message boxes that ask
 * the user. These calls block while a dialog is open, so the answers are prepared beforehand: a
 * ModalAnswers holds one function for each expected dialog, in the order of their appearance. When
 * a worker reports an error and returns, the user's answer decides whether it is started again,
 * skips an item or ends. What a worker has done is compared after run(), when its thread has
 * stopped.
 */
#include <kit/dialogs/CatalogProgressWindow.h>
#include <kit/dialogs/PatientWork.h>
#include <widgetry/ProgramState.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <testkit/TestKit.h>

using test::ModalAnswers;

// Works through items; some fail until they are tried again.
struct Worker : KvThread
{
    explicit Worker (TzThreadWithProgressWindow& w) : KvThread ("worker"), window (w) {}
    // Waits without a time limit, because the thread uses this object's members and must have
    // ended before they are destroyed.
    ~Worker() override                { stopThread (-1); }
    // Notes the number of the item left out and moves on, so the next run() begins after it.
    void skipToNext() override        { done.add ("skip " + juce::String (item++)); }

    void run() override
    {
        for (; item < items && ! threadShouldExit(); ++item)
        {
            // erase() returns 1 only the first time, so an item fails once and succeeds when tried
            // again. Returning here skips ++item, so the next start begins with the same item.
            if (failing.erase (item) > 0)
                return window.setErrorMessage ("item " + juce::String (item));

            window.setProgress (item / (double) items, 0);
            done.add ("did " + juce::String (item));
            hasBegun = true;
            // With -1 the thread sleeps until it is woken, as stopThread() does; the loop's
            // condition then ends the work.
            wait (endless ? -1 : 1);
        }
    }

    TzThreadWithProgressWindow& window;
    int item = 0, items = 3;
    bool endless = false;
    std::set<int> failing;
    juce::StringArray done;
    std::atomic<bool> hasBegun { false };
};

struct ProgressWindowTest : testing::Test
{
    ProgressWindowTest()              { juce::LookAndFeel::setDefaultLookAndFeel (&look); }
    // The body of a destructor runs before the members are destroyed, so JUCE lets go of look
    // while it still exists.
    ~ProgressWindowTest() override    { juce::LookAndFeel::setDefaultLookAndFeel (nullptr); }

    // The menus are locked meanwhile, and nothing is left over afterwards.
    bool run()
    {
        window.setThread (&worker);
        const bool complete = window.runThread();
        EXPECT_TRUE (ProgramState::get().isMenuBarEnabled());
        EXPECT_EQ (juce::Component::getNumCurrentlyModalComponents(), 0);
        EXPECT_FALSE (worker.isThreadRunning());
        return complete;
    }

    // The progress window itself is the first modal component; it needs no answer.
    static void leaveOpen (juce::Component&)    { EXPECT_FALSE (ProgramState::get().isMenuBarEnabled()); }

    KvLookAndFeel look;
    KvCatalogProgressWindow window;
    // Declared after the window and therefore destroyed before it, as the worker holds a reference
    // to it.
    Worker worker { window };
};

TEST_F (ProgressWindowTest, endsWithItsWorker)
{
    ModalAnswers answers ({ leaveOpen });
    EXPECT_TRUE (run());
    EXPECT_EQ (worker.done.joinIntoString (", "), "did 0, did 1, did 2");
}

TEST_F (ProgressWindowTest, asksWhatToDoAfterAnError)
{
    struct { const char* answer; bool complete; const char* done; } cases[] =
    {
        { "OK",     true,  "did 0, did 1, did 2" },
        { "Skip",   true,  "did 0, skip 1, did 2" },
        { "Cancel", false, "did 0" }
    };

    for (auto& c : cases)
    {
        worker.item = 0;
        worker.failing = { 1 };
        worker.done.clear();
        // The second answer is for the error at item 1. OK tries it again and gives "did 1", Skip
        // calls skipToNext() and gives "skip 1", and Cancel leaves only "did 0".
        ModalAnswers answers ({ leaveOpen, ModalAnswers::click (c.answer) });
        EXPECT_EQ (run(), c.complete) << c.answer;
        EXPECT_EQ (worker.done.joinIntoString (", "), c.done) << c.answer;
    }
}

TEST_F (ProgressWindowTest, isCancelledAtOnce)
{
    enum { button, key, windowManager };

    for (int way : { button, key, windowManager })
    {
        worker.endless = true;
        worker.item = 0;
        juce::uint32 pressed = 0;
        ModalAnswers answers ({ [&] (juce::Component& dialog)
        {
            test::pumpUntil ([&] { return worker.hasBegun.load(); });
            dialog.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::returnKey));     // never means Cancel
            // The key may take effect through a posted message, so the queue is run before
            // checking that nothing was cancelled.
            test::pumpPosted();
            EXPECT_FALSE (worker.threadShouldExit());
            pressed = juce::Time::getMillisecondCounter();

            if (way == button)
                ModalAnswers::click ("Cancel") (dialog);
            else if (way == key)
                dialog.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::escapeKey));
            else
                dialog.userTriedToCloseWindow();
        } });
        EXPECT_FALSE (run());
        // The worker would sleep for ever by itself, so cancelling has to wake it. The unsigned
        // difference stays right even if the millisecond counter wraps round in between.
        EXPECT_LT (juce::Time::getMillisecondCounter() - pressed, 1000u);
    }
}

// A worker that reports an error because it was interrupted mustn't be started again.
TEST_F (ProgressWindowTest, asksNothingOnceCancelled)
{
    struct Sulking : Worker
    {
        using Worker::Worker;
        void run() override
        {
            // Returns only when the thread is being stopped, so the error comes after Cancel. One
            // answer is prepared, and a dialog about that error would find none.
            wait (-1);
            window.setErrorMessage ("interrupted");
        }
    };

    Sulking sulking (window);
    window.setThread (&sulking);
    ModalAnswers answers ({ ModalAnswers::click ("Cancel") });
    EXPECT_FALSE (window.runThread());
}

//---- Message box

TEST_F (ProgressWindowTest, messageBoxAnswersAsItsSetSays)
{
    // The number belongs to the set of buttons and not to the caption: OK gives 0 alone but 1 with
    // the "don't show" box, and 2 means Cancel, No or Reinstall depending on the set. A caller
    // must compare with the numbers of the set it asked for.
    struct { Utilities::ButtonsType type; const char* caption; int answer; } cases[] =
    {
        { Utilities::kButtonsOK, "OK", 0 },                       { Utilities::kButtonsOKDontShow, "OK", 1 },
        { Utilities::kButtonsYesNoCancel, "Yes", 0 },             { Utilities::kButtonsYesNoCancel, "Cancel", 2 },
        { Utilities::kButtonsYesNoCancelDontShow, "No", 2 },      { Utilities::kButtonsContinueReinstallCancel, "Reinstall", 2 }
    };

    for (auto& c : cases)
    {
        ModalAnswers answers ({ ModalAnswers::click (c.caption) });
        EXPECT_EQ (Utilities::showErrorMessageDialog (TzDialogConfirmation, "Really?", c.type), c.answer) << c.type << c.caption;
    }

    {
        // Closing the window counts as Cancel, which is 2 in this set.
        ModalAnswers answers ({ [] (juce::Component& dialog) { dialog.userTriedToCloseWindow(); } });
        EXPECT_EQ (Utilities::showErrorMessageDialog (TzDialogConfirmation, "Save?", Utilities::kButtonsYesNoCancel), 2);
    }
}

TEST_F (ProgressWindowTest, questionIsAskedAgainAfterCancel)
{
    // Escape returns 0 in both sets, but means No in the first and Cancel in the second. No is an
    // answer, so its tick is kept; after Cancel the tick is dropped, or the question would never
    // be asked again.
    const struct { Utilities::ButtonsType type; int key; bool isTicked; } cases[] =
    {
        { Utilities::kButtonsYesNoDontShow, juce::KeyPress::escapeKey, true },
        { Utilities::kButtonsOKCancelDontShow, juce::KeyPress::returnKey, true },
        { Utilities::kButtonsOKCancelDontShow, juce::KeyPress::escapeKey, false }
    };

    for (auto& c : cases)
    {
        ModalAnswers answers ({ [&] (juce::Component& dialog)
        {
            test::find<juce::ToggleButton> (dialog)->setToggleState (true, juce::dontSendNotification);
            EXPECT_TRUE (test::pumpUntil ([&]    // it has to be read first
            {
                // The dialog ignores keys at first, so the key is sent again on each turn until
                // the dialog has closed.
                dialog.getPeer()->handleKeyPress (juce::KeyPress (c.key));
                return ! dialog.isCurrentlyModal();
            }));
        } });
        bool isTicked = false;
        EXPECT_EQ (Utilities::showErrorMessageDialog (TzDialogConfirmation, "Really?", c.type, &isTicked),
                   c.key == juce::KeyPress::returnKey ? 1 : 0);
        EXPECT_EQ (isTicked, c.isTicked) << c.type;
    }
}

TEST_F (ProgressWindowTest, questionIsCancelledWhenTheSessionEnds)
{
    // Stopping the message loop would spoil it for the tests that follow, so this happens in a
    // process of its own. The threadsafe style starts the test program anew for that, instead of
    // going on in a fork of a process with several threads.
    GTEST_FLAG_SET (death_test_style, "threadsafe");
    // The answer leaves that process as its exit code, where 2 stands for Cancel. std::_Exit ends
    // it without running static destructors or exit handlers.
    EXPECT_EXIT (
    {
        ModalAnswers answers ({ [] (juce::Component&) { juce::MessageManager::getInstance()->stopDispatchLoop(); } });
        std::_Exit (Utilities::showErrorMessageDialog (TzDialogConfirmation, "Save?", Utilities::kButtonsYesNoCancel));
    }, testing::ExitedWithCode (2), "");
}

TEST_F (ProgressWindowTest, messageOfAnyLengthLeavesItsButtonsOnTheScreen)
{
    const auto screen = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay()->userArea;
    ModalAnswers answers ({ [&] (juce::Component& dialog)
    {
        EXPECT_TRUE (screen.contains (dialog.getBounds()));
        auto& text = *test::find<juce::TextEditor> (dialog);
        // Each of the 200 lines has 9 characters, the 8 of "Missing." and the line break, so no
        // text has been cut off to make the box fit.
        EXPECT_EQ (text.getTotalNumChars(), 200 * 9);
        EXPECT_GT (text.getHeight(), screen.getHeight() / 2);
        auto& ok = *test::findComponent (dialog, [] (auto& c) { return c.getName() == "OK"; });
        EXPECT_GT (ok.getScreenY(), text.getScreenBounds().getBottom());
        EXPECT_TRUE (dialog.getScreenBounds().contains (ok.getScreenBounds()));
        dialog.exitModalState (0);
    } });
    Utilities::showErrorMessageDialog (TzDialogNotification, juce::String::repeatedString ("Missing.\n", 200));
}

TEST_F (ProgressWindowTest, workerMayAskTheUser)
{
    struct Asking : KvThread
    {
        Asking() : KvThread ("asking") {}
        void run() override    { answer = Utilities::showErrorMessageDialog (TzDialogError, "Really?", Utilities::kButtonsYesNoCancel); }
        int answer = -1;
    } worker;

    {
        ModalAnswers answers ({ ModalAnswers::click ("No") });
        worker.startThread();
        // The worker waits for an answer that is given on the message thread, so this thread has
        // to keep handling messages.
        EXPECT_TRUE (test::pumpUntil ([&] { return ! worker.isThreadRunning(); }));
        EXPECT_EQ (worker.answer, 1);
    }

    // The message thread waits for the worker and can't show anything.
    worker.startThread();
    // Here the message thread is blocked until the worker ends. The worker has to give up its
    // question and take Cancel, 2, or the two would wait for each other for ever.
    worker.stopThread (-1);
    EXPECT_EQ (worker.answer, 2);
    // Runs what the worker may have posted before it gave up; no box may open from that
    // afterwards.
    test::pumpPosted();
    EXPECT_EQ (juce::Component::getNumCurrentlyModalComponents(), 0);
}

// A busy machine shows one to tests that have no answer for it.
TEST_F (ProgressWindowTest, ofWorkThatTookLongLeavesTheAnswerToTheNextDialog)
{
    const ModalAnswers user ({ ModalAnswers::click ("OK") });
    const auto work = [] (auto&) { juce::Thread::sleep (50); return true; };
    // The 50 ms of work are meant to be long enough for a window of its own. That window mustn't
    // use up the single OK, or "Found." would be left without an answer.
    EXPECT_TRUE (Utilities::doUnlessGivenUp<bool> ("Looking for it", work, 1).has_value());
    Utilities::showErrorMessageDialog (TzDialogNotification, "Found.");
}
