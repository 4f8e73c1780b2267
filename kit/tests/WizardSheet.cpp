/*
 * Draws a wizard, a check-box row and a viewport into a widget sheet. The wizard gets two copies
 * of one page and is pictured from inside its own modal run, by a callback that also ends that
 * run. The row and the viewport need no such run and are handed to the sheet directly.
 */
#include <kit/wizard/WzrdDialog.h>
#include <widgetry/buttons/KvCustomButton.h>
#include <widgetry/lists/uncalled/JuceShownViewport.h>
#include <widgetry/skin/SkinSelector.h>
#include <testkit/WidgetSheet.h>

using test::WidgetSheet;

struct OptionsPage : WzrdTab
{
    OptionsPage()
    {
        addAndMakeVisible (fit);
        addAndMakeVisible (fill);
        fit.setToggleState (true, juce::dontSendNotification);
    }

    juce::String getHeader() override                 { return "STEP 2: Choose how the pictures are to fill the frame."; }

    juce::String getInfo() override
    {
        return "Pictures of another shape than the frame are either cut off or get bars beside them. You can change this later for each of "
               "them.";
    }

    juce::String getNextButtonName() override         { return "Add to Batch List"; }

    void resized() override
    {
        fit.setBounds (20, 20, 300, 20);
        fill.setBounds (20, 44, 300, 20);
    }

    juce::ToggleButton fit { "Show all of the picture" }, fill { "Fill the frame" };
};

static const WidgetSheet::Section wizards ("Wizards", [] (WidgetSheet& sheet)
{
    WzrdDialog wizard ("Korvane 3 - Slidewisps Wizard");
    wizard.SetFileName ("Summer sky.mov");
    wizard.body.tabs.addTab (std::make_unique<OptionsPage>());
    wizard.body.tabs.addTab (std::make_unique<OptionsPage>());
    // With the second page chosen, the wizard is shown in a state that has a page to go back to.
    wizard.body.tabs.setCurrentTabIndex (1);
    // Has to stand before run(), which comes back when the window's modal state ends; the callback
    // ends it with 0 after the picture.
    test::ModalAnswers answers ({ [&] (juce::Component& window)
    {
        // The result isn't looked at: when the wait runs out without focus, the picture is taken
        // all the same.
        test::pumpUntil ([&] { return window.hasKeyboardFocus (true); }, 300);
        sheet.picture ("Wizard", window);
        window.exitModalState (0);
    } });
    wizard.run();

    const auto row = []
    {
        auto button = std::make_unique<KvCustomButton>();
        button->updateComponent ("Swoopets SD, Volume 12", "3.2 GB", true, true, 0);
        return button;
    };
    sheet.states ("Check-box row", row, 260, 24);

    JuceShownViewport viewport;
    viewport.setSize (160, 80);
    sheet.picture ("Shown viewport", viewport);
});
