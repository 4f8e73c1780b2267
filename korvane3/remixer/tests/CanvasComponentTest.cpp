/*
 * Types into the fields for canvas sizes, times and the size row of a settings table as a user
 * would, and reads back the pixels, frames or texts that result. The helpers find a control by
 * name and type, put a component on the desktop, and enter text through a label's own editor. The
 * expected numbers follow from the resolution, the proportions and the limits that each test sets
 * up.
 */
#include <korvane3/remixer/panels/CanvasSizeFields.h>
#include <korvane3/remixer/panels/TimeInput.h>
#include <korvane3/remixer/panels/WidthAndHeightRow.h>
#include <testkit/TestKit.h>

namespace
{
    template <typename Type>
    Type& named (juce::Component& root, const char* name)
    {
        // The type is asked for as well as the name, and a control that answers to both has to
        // exist.
        return dynamic_cast<Type&> (*test::findComponent (root, [=] (auto& c) { return c.getName() == name
                                                                                 && dynamic_cast<Type*> (&c) != nullptr; }));
    }

    void show (juce::Component& canvas)
    {
        canvas.setSize (300, 100);
        // A label's editor takes the keyboard focus, which a component can get only on the
        // desktop.
        canvas.addToDesktop (0);
        canvas.setVisible (true);
    }

    void enter (juce::Component& root, const char* field, const char* text)
    {
        auto& label = named<juce::Label> (root, field);
        label.showEditor();
        label.getCurrentTextEditor()->setText (text);
        // False keeps what was typed; true would throw it away.
        label.hideEditor (false);
    }
}

TEST (CanvasComponent, TakesSizesInTheUnitsInWhichTheyAreShown)
{
    CanvasComponent canvas (CanvasComponent::Proportions::free);
    show (canvas);
    canvas.RefreshComponent ({ 3000, 1500, 300 });

    struct Row { SizeUnit unit; const char *shown, *typed; int pixels; };

    // Each row starts from the width that the one before it left. 3000 pixels at 300 per inch are
    // 10 inches; 2 inches are 600 pixels, or 5.08 cm; 2 cm are 236.2, so 236 pixels, or 56.64
    // points; 72 points are one inch, 300 pixels. 9999 is held at 6000.
    for (auto& [unit, shown, typed, pixels] : { Row { kInches, "10", "2", 600 }, { kCentimeters, "5.08", "2", 236 },
                                                { kPoints, "56.64", "72", 300 },
                                                { kPixels, "300", "9999", 6000 }, { kPixels, "6000", "", 6000 } })    // an empty one is no size
    {
        named<juce::ComboBox> (canvas, "Width Unit").setSelectedId (unit, juce::sendNotificationSync);
        EXPECT_EQ (named<juce::Label> (canvas, "Width").getText(), shown);
        enter (canvas, "Width", typed);
        EXPECT_EQ (canvas.getCanvas().width, pixels) << typed;
    }

    EXPECT_EQ (canvas.getCanvas().height, 1500);

    named<juce::ComboBox> (canvas, "Resolution Unit").setSelectedId (kPixelsPerCentimeter, juce::sendNotificationSync);

    // The resolution is kept per inch: 40 per centimetre times 2.54 is 101.6, so 102, and 59 gives
    // 149.86, so 150. 500 would be 1270 and is held at 300.
    for (const auto& [typed, perInch] : { std::pair ("40", 102), { "118.11", 300 }, { "59", 150 }, { "500", 300 } })
    {
        enter (canvas, "Resolution", typed);
        EXPECT_EQ (canvas.getCanvas().resolution, perInch) << typed;
    }
}

TEST (CanvasComponent, KeepsProportionsWithinItsLimits)
{
    CanvasComponent canvas (CanvasComponent::Proportions::linked);
    show (canvas);
    canvas.RefreshComponent ({ 1000, 750 });
    enter (canvas, "Width", "800");
    EXPECT_EQ (canvas.getCanvas().height, 600);
    // A height of 6000 at 4 to 3 would need a width of 8000. That is held at 6000, and the height
    // comes down to 4500 with it.
    enter (canvas, "Height", "6000");
    EXPECT_EQ (canvas.getCanvas().width, 6000);
    EXPECT_EQ (canvas.getCanvas().height, 4500);
}

TEST (CanvasComponent, ComparesANewSizeWithTheCurrentOne)
{
    CanvasComponent canvas (CanvasComponent::Proportions::linked, CanvasComponent::allSections);
    canvas.setSize (300, 320);
    canvas.addToDesktop (0);
    canvas.setVisible (true);
    int changes = 0;
    canvas.onChange = [&] { ++changes; };
    const auto click = [] (juce::Button& button)
    {
        // The state is turned quietly and the handler called by hand, so that it runs exactly once
        // and before the next line.
        button.setToggleState (! button.getToggleState(), juce::dontSendNotification);
        button.onClick();
    };

    canvas.RefreshComponent ({ 640, 480, 300, kInches });
    // 640 pixels at 300 per inch are 2.133 inches.
    EXPECT_EQ (named<juce::Label> (canvas, "Current Width").getText(), "2.13 inches");
    named<juce::ComboBox> (canvas, "Width Unit").setSelectedId (kPixels, juce::sendNotificationSync);
    click (named<juce::Button> (canvas, "Constrain Proportions"));
    click (named<juce::Button> (canvas, "Relative"));
    // Relative fields show the difference from the current size: 0 at first, and -100 then makes
    // 540 of 640.
    EXPECT_EQ (named<juce::Label> (canvas, "Width").getText(), "0");
    enter (canvas, "Width", "-100");
    EXPECT_EQ (canvas.getCanvas().width, 540);
    test::picture (canvas, "canvas-sections");

    // Locking goes back to the size that has them.
    EXPECT_EQ (changes, 1);
    click (named<juce::Button> (canvas, "Constrain Proportions"));
    EXPECT_EQ (canvas.getCanvas().width, 640);
    EXPECT_EQ (changes, 2);

    // Scaled, it stays as large on paper.
    click (named<juce::Button> (canvas, "Scale Layout"));
    named<juce::ComboBox> (canvas, "Width Unit").setSelectedId (kInches, juce::sendNotificationSync);
    // 640 pixels at 300 per inch take up as much paper as 320 at 150.
    enter (canvas, "Resolution", "150");
    EXPECT_EQ (canvas.getCanvas().width, 320);

    named<juce::Button> (canvas, "Anchor 2").onClick();
    EXPECT_EQ (canvas.getCanvas().anchor, juce::Justification::topRight);
}

TEST (TimeFields, KeepANumberThatIsEmptied)
{
    TimeFields duration ("Duration");
    show (duration);
    // 105 frames at 30 a second are three and a half seconds, so a field that counted as 0 when
    // emptied would change the sum.
    duration.showFrames (105, 30);

    for (const auto* field : { "Duration seconds", "Duration ticks" })
        enter (duration, field, "");

    EXPECT_EQ (duration.getFrames (30), 105);
}

// Panoramas have longer sides than canvases get.
TEST (CanvasSizeRow, LeavesTheSideThatIsNotTyped)
{
    SettingsTable table;
    CanvasSizeRow row (table, 6000);
    show (table);
    row.show (12000, 3000);
    juce::Point<int> size;
    row.onEdit = [&] (int width, int height, bool)
    {
        size = { width, height };
        // Shows the new size as the row's owner would, so that the next edit starts from it.
        row.show (width, height);
    };

    auto& link = named<juce::Button> (table, "Canvas Aspect");
    link.setToggleState (false, juce::dontSendNotification);
    // With the link off, the width of 12000 stays although it lies above the row's 6000.
    enter (table, "Canvas Height", "2000");
    EXPECT_EQ (size, juce::Point (12000, 2000));

    link.setToggleState (true, juce::dontSendNotification);
    // 12000 x 2000 is 6 to 1, so a height of 500 takes the width to 3000.
    enter (table, "Canvas Height", "500");
    EXPECT_EQ (size, juce::Point (3000, 500));
    enter (table, "Canvas Height", "");    // no size
    EXPECT_EQ (size, juce::Point (3000, 500));
    EXPECT_EQ (row.getText(), "3000 x 500");
}
