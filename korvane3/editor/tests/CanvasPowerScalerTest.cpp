/*
 * Drives the canvas size page through its labels and buttons and checks what its callbacks report.
 * The fixture starts it at 800 by 600 and keeps the last canvas and outcome it hears; both are
 * empty until then. A second test stores a preset, renames and deletes it, and watches the page
 * follow.
 */
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/editor/canvas/CanvasSizePage.h>

namespace
{
    struct CanvasPage : TestCatalog
    {
        CanvasPage()
        {
            page.setSize (340, 640);
            page.onCanvasChange = [this] (const CanvasData& canvas) { shown = canvas; };
            page.onFinished = [this] (bool isApplied) { outcome = isApplied; };
            page.RefreshComponent ({ 800, 600 }, "Custom");
        }

        void click (const juce::String& caption)
        {
            dynamic_cast<juce::Button&> (*test::findComponent (page,
                                                               [&] (auto& c)
                                                               {
                                                                   auto* b = dynamic_cast<juce::Button*> (&c);
                                                                   return b != nullptr && b->getButtonText() == caption;
                                                               }))
                .triggerClick();
            // triggerClick only posts the click, so the message has to be pumped before the
            // callbacks can be checked.
            test::pumpPosted();
        }

        void type (const char* field, const char* text)
        {
            const auto isField = [=] (auto& c) { return c.getName() == field && dynamic_cast<juce::Label*> (&c) != nullptr; };
            dynamic_cast<juce::Label&> (*test::findComponent (page, isField)).setText (text, juce::sendNotificationSync);
        }

        CanvasPowerScaler page;
        std::optional<CanvasData> shown;
        std::optional<bool> outcome;
    };
}

TEST_F (CanvasPage, EachSizeIsShownAndTheHostHearsHowTheVisitEnds)
{
    juce::String name;
    page.onNameChange = [&] { name = page.getPresetName(); };
    test::find<PresetChooser> (page)->onNameChange();        // as after "Save Preset..."
    EXPECT_EQ (name, page.getPresetName());

    type ("Width", "400");
    ASSERT_TRUE (shown);
    // Half of 800 makes half of 600: the page keeps the proportions.
    EXPECT_EQ (std::pair (shown->width, shown->height), std::pair (400, 300));
    EXPECT_TRUE (shown->scaleLayout);
    test::picture (page, "canvas-page");

    click ("Cancel");
    EXPECT_EQ (outcome, false);

    page.RefreshComponent ({ 800, 600 }, "Custom");
    type ("Height", "300");
    // Emptied after the typing, so that a canvas reported by Apply or by ResetBatchItemData would
    // show. Neither reports one, and the applied width of 400 stays.
    shown.reset();
    click ("Apply");
    EXPECT_EQ (outcome, true);
    page.ResetBatchItemData();
    EXPECT_FALSE (shown);
    EXPECT_EQ (page.getCanvas().width, 400);

    page.RefreshComponent ({ 800, 600 }, "Custom");
    type ("Width", "400");
    page.ResetBatchItemData();
    EXPECT_EQ (shown->width, 400);
}

// Items know the preset of their canvas by its name alone.
TEST_F (CanvasPage, APresetIsShownWhereItsSizeIs)
{
    const auto type = CanvasComponent::presetType;
    const auto find = [=] { return PresetsDB::getPresetRecord (type).back(); };
    const auto shownFor = [&] (int width, const char* name)
    {
        page.RefreshComponent ({ width, 300 }, name);
        return page.getPresetName();
    };
    page.RefreshComponent ({ 400, 300 }, "Custom");
    // The page's own value for 400 by 300 is stored as "Poster". At a width of 500 that name isn't
    // enough, and at 400 the name "Custom" isn't turned into "Poster" either.
    const auto value = test::find<PresetChooser> (page)->getValue();
    ASSERT_TRUE (PresetsDB::addPresetRecord ({ type, value, "Poster" }));
    EXPECT_EQ (shownFor (500, "Poster"), "Custom");
    EXPECT_EQ (shownFor (400, "Custom"), "Custom");
    EXPECT_EQ (shownFor (400, "Poster"), "Poster");

    ASSERT_TRUE (PresetsDB::updatePresetRecord (find(), "Wall"));
    // The page may hear of the change later, hence the waiting. After it the old name still leads
    // to the renamed preset.
    EXPECT_TRUE (test::pumpUntil ([&] { return page.getPresetName() == "Wall"; }));
    EXPECT_EQ (shownFor (400, "Poster"), "Wall");
    ASSERT_TRUE (PresetsDB::deletePresetRecord (find()));
    EXPECT_TRUE (test::pumpUntil ([&] { return page.getPresetName() == "Custom"; }));
}
