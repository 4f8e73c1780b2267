/*
 * Leads a wizard of three pages through clicks, keys and direct page changes, and checks where it
 * ends up. The pages write what they are told into one shared list, so a test can compare the
 * order of calls as a single line of text. run() answers the modal window from inside and returns
 * the wizard's result; taken() hands out the list and empties it.
 */
#include <kit/wizard/WzrdDialog.h>
#include <widgetry/ProgramState.h>
#include <testkit/TestKit.h>

using test::ModalAnswers;

struct Page : WzrdTab
{
    Page (const char* n, juce::StringArray& c) : calls (c)                 { setName (n); }
    void say (const juce::String& what)                                    { calls.add (getName() + " " + what); }
    juce::String getHeader() override                                      { return "Header " + getName(); }
    juce::String getInfo() override                                        { return {}; }
    juce::String getNextButtonName() override                              { return nextName; }
    juce::String getCancelButtonName() override                            { return cancelName; }
    void willSelect() override                                             { say ("comes"); }
    void Initialize() override                                             { say ("begins"); }
    void DoHandleButtonClick (const juce::String& caption) override        { say (caption); }

    // Logs "ends" when the wizard is about to finish and "goes" when another page follows.
    // Returning false keeps the wizard on this page.
    bool willDeSelect (bool isLast) override
    {
        say (isLast ? "ends" : "goes");
        return mayGo;
    }

    juce::StringArray& calls;
    juce::String nextName = "Next", cancelName = "Cancel";
    bool mayGo = true;
};

struct WizardTest : testing::Test
{
    // Runs the wizard while the buttons are clicked one after the other.
    int run (juce::StringArray buttons)
    {
        ModalAnswers answers ({ [&] (juce::Component& window)
        {
            for (auto& b : buttons)
            {
                // "Escape" and "Return" are no captions: they stand for closing the window and for
                // the key. Other texts are clicked as buttons.
                if (b == "Escape")
                    wizard.userTriedToCloseWindow();
                else if (b == "Return")
                    wizard.body.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
                else
                    ModalAnswers::click (b) (window);

                // Lets what the click has posted take effect before the next button is looked for.
                test::pumpPosted();
            }
        } });
        return wizard.run();
    }

    // Emptying the list makes the next expectation cover just the calls since this one.
    juce::String taken()
    {
        const auto text = calls.joinIntoString (", ");
        calls.clear();
        return text;
    }

    // False for a hidden button as well as for one that isn't there.
    bool isVisible (const char* name)
    {
        auto* button = test::findComponent (wizard.body,
                                            [&] (auto& c) { return dynamic_cast<juce::Button*> (&c) != nullptr && c.getName() == name; });
        return button != nullptr && button->isVisible();
    }

    // Must stay above the wizard and the pages: they hold a reference to it, and adding the first
    // page already writes "a comes".
    juce::StringArray calls;
    WzrdDialog wizard { "Wizard" };
    Page& a = wizard.body.tabs.addTab (std::make_unique<Page> ("a", calls));
    Page& b = wizard.body.tabs.addTab (std::make_unique<Page> ("b", calls));
    Page& c = wizard.body.tabs.addTab (std::make_unique<Page> ("c", calls));
};

TEST_F (WizardTest, leadsThroughItsPages)
{
    c.nextName = "Add to Batch List";
    EXPECT_EQ (taken(), "a comes");
    EXPECT_EQ (run ({ "Next", "Back", "Next", "Next", "Add to Batch List" }), 1);
    // Forward, the old page is asked first, the new one comes, the old one hears the caption, and
    // the new one begins. Back is shorter: "a comes, b goes", with neither caption nor beginning.
    // The second visit to b begins it anew.
    EXPECT_EQ (taken(), "a goes, b comes, a Next, b begins, a comes, b goes, a goes, b comes, a Next, b begins, "
                        "b goes, c comes, b Next, c begins, c ends, c Add to Batch List");
}

TEST_F (WizardTest, leavesNoPageUnseenAtADoubleClick)
{
    ModalAnswers answers ({ [&] (juce::Component&)
    {
        auto* next = test::findComponent (wizard.body, [] (auto& part) { return part.getName() == "Next"; });

        // Both clicks hit the same button at once, yet they count as one step: from page 0 to 1,
        // not 2. The Return after them does move on.
        for (int click = 0; click < 2; ++click)
        {
            test::clickAt (*next, 20, 10);
            test::pumpPosted();
        }

        EXPECT_EQ (wizard.body.tabs.getCurrentTabIndex(), 1);
        wizard.body.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        test::pumpPosted();
        EXPECT_EQ (wizard.body.tabs.getCurrentTabIndex(), 2);
        wizard.userTriedToCloseWindow();
    } });
    EXPECT_EQ (wizard.run(), 0);
}

TEST_F (WizardTest, leavesNoPageUnseenWhenReturnIsHeldOrPressedTwice)
{
    ModalAnswers answers ({ [&] (juce::Component&)
    {
        // The keys below are real ones from the desktop, which reach the window that has the
        // focus.
        wizard.body.grabKeyboardFocus();
        EXPECT_TRUE (test::pumpUntil ([&] { return wizard.body.getPeer()->isFocused(); }));

        // The key held for a second leads from page 0 to 1 despite its repeats; two presses 10 ms
        // apart lead from 1 to 2.
        for (const auto& [page, keys] : { std::pair (1, "xdotool keydown Return sleep 1 keyup Return"),
                                          std::pair (2, "xdotool key --delay 10 Return Return") })
        {
            juce::ChildProcess keyboard;
            keyboard.start (keys);
            // Messages have to be handled while the tool runs, or the keys would not arrive until
            // it has ended.
            EXPECT_TRUE (test::pumpUntil ([&] { return ! keyboard.isRunning(); }, 5000));
            test::pumpPosted();
            EXPECT_EQ (wizard.body.tabs.getCurrentTabIndex(), page);
        }

        wizard.userTriedToCloseWindow();
    } });
    EXPECT_EQ (wizard.run(), 0);
}

TEST_F (WizardTest, staysWhereAPageWantsIt)
{
    a.mayGo = false;
    EXPECT_EQ (run ({ "Next", "Escape" }), 0);
    // The refused step shows as "a goes" without "b comes" or "a Next". Escape doesn't ask the
    // page whether it may go; it reports the cancel button's caption.
    EXPECT_EQ (taken(), "a comes, a goes, a Cancel");
    a.mayGo = true;
    // Under the caption "Done" the same button ends the wizard with 1 instead of 0.
    a.cancelName = "Done";
    EXPECT_EQ (run ({ "Done" }), 1);

    bool mayClose = false;
    // std::exchange returns the old value, so the first "Done" is refused and the second one
    // closes the wizard.
    wizard.body.mayClose = [&] (auto&) { return std::exchange (mayClose, true); };
    EXPECT_EQ (run ({ "Done", "Done" }), 1);

    // With the next button hidden, Return ends the wizard with 1, as "Done" does.
    a.nextName = "DontShow";
    wizard.body.updateButtonNames();
    EXPECT_EQ (run ({ "Return" }), 1);
}

TEST_F (WizardTest, namesItsButtonsAfterThePage)
{
    wizard.body.updateButtonNames();
    EXPECT_FALSE (isVisible ("Back"));
    // Set on b, but checked on c, whose own name for the button is still "Next".
    b.nextName = "DontShow";
    wizard.body.GoToTabNumber (1);
    EXPECT_TRUE (isVisible ("Back"));
    wizard.body.GoToTabNumber (2);
    EXPECT_FALSE (isVisible ("Next"));               // for good
    wizard.body.GoToTabNumber (0);
    EXPECT_FALSE (isVisible ("Back"));
    // The jump from page 2 to 0 passes through page 1: "b comes, c goes, a comes, b goes".
    EXPECT_EQ (taken(), "a comes, a goes, b comes, b goes, c comes, b comes, c goes, a comes, b goes");

    a.nextName = "Add to Batch List";
    // The flag is read while the names are updated, so the button stays disabled after the flag is
    // back at true. It is shared by the program and must not stay changed for other tests.
    ProgramState::get().batchTakesItems = false;
    wizard.body.updateButtonNames();
    ProgramState::get().batchTakesItems = true;
    EXPECT_FALSE (test::findComponent (wizard.body, [] (auto& c) { return c.getName() == "Add to Batch List"; })->isEnabled());
}
