/*
 * Tests the two pages that work on single swatches of a texture flip-flop: one assigns textures,
 * the other scales them. The fixture owns the effect and counts the changes a page reports, while
 * each test makes its own page, opens it on a swatch and then applies, cancels or leaves. What
 * counts is when a texture reaches the effect, and that Cancel also restores swatches that are no
 * longer selected.
 */
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/editor/library/SwatchSettingsPage.h>
#include <korvane3/editor/library/SwatchTexturesPage.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/StarterLibrary.h>
#include <motionstage/packages/Fill.h>
#include <widgetry/values/KvDraggableSlider.h>

using juce::String;

namespace
{
    // A flip-flop whose third swatch is empty.
    struct SwatchPages : TestCatalog
    {
        SwatchPages()
        {
            StarterLibrary::install();

            // Swatches 0, 1 and 3 get the textures of the same index; 2 stays empty for the tests
            // that need a gap.
            for (const int swatch : { 0, 1, 3 })
                TextureSwatches::assign (effect, swatch, texture (swatch));
        }

        ~SwatchPages() override    { KvUserPreferences::DeleteInstance(); }

        // The order is the library's own. The tests ask for indices up to 5, so at least six
        // textures must be installed.
        static juce::File texture (int index)    { return K4LibraryManager::textures().GetAllItems()[index]; }

        String textureOf (int swatch) const
        {
            auto* fill = effect.GetTextureFillEffectAtSwatch (swatch);
            // An empty swatch gives an empty name, so tests can compare or join names without a
            // check for null.
            return fill != nullptr ? Fill::of (fill)->getFile().getFileNameWithoutExtension() : String();
        }

        template <typename Page>
        void open (Page& page, int swatch)
        {
            page.setSize (340, 700);
            // Neither the count nor the outcome is reset here, so both carry over when a test
            // opens a page again.
            page.onEffectChanged = [this] { ++changes; };
            page.onFinished = [this] (bool isApplied) { outcome = isApplied; };
            page.RefreshComponent (effect, swatch);
        }

        static void click (juce::Component& page, const String& caption)
        {
            auto& button = dynamic_cast<juce::Button&> (*test::findComponent (page,
                                                                              [&] (auto& c)
                                                                              {
                                                                                  auto* b = dynamic_cast<juce::Button*> (&c);
                                                                                  return b != nullptr && b->getButtonText() == caption;
                                                                              }));
            // The click is only posted, so the messages are pumped before the test goes on.
            button.triggerClick();
            test::pumpPosted();
        }

        static void choose (juce::Component& page, int index)
        {
            auto* grid = test::find<RUiBrowserListBox> (page);
            grid->selectItem (index);
            grid->choose (index, RUiBrowserListBox::Choice::byClick);
        }

        // Outlives the pages, which are local to the tests and work on it by reference.
        TextureFlipFlopEffect effect;
        int changes = 0;
        std::optional<bool> outcome;
    };
}

TEST_F (SwatchPages, AssignedTexturesShowAtOnceAndCancelRestoresThem)
{
    LettrifyTexFFAssignTexComp page;
    open (page, 2);
    choose (page, 4);
    const auto first = textureOf (2);
    EXPECT_TRUE (first.isNotEmpty());

    auto& matrix = *test::find<LettrifySwatchMatrixComp> (page);
    // A drop on another swatch also selects it, so the page now has changes in two swatches, 2 and
    // 0.
    dynamic_cast<TextureSwatchComp&> (*matrix.getChildComponent (0)).onTextureDrop (texture (5));
    EXPECT_EQ (matrix.getSelectedIndex(), 0);
    EXPECT_EQ (textureOf (0), texture (5).getFileNameWithoutExtension());
    // One change for the choice and one for the drop.
    EXPECT_EQ (changes, 2);
    test::picture (page, "assign-textures");

    click (page, "Cancel");
    EXPECT_EQ (outcome, false);
    // Swatch 2 was empty, so the joined names equal the first texture's name only if both swatches
    // are restored.
    EXPECT_EQ (textureOf (0) + textureOf (2), texture (0).getFileNameWithoutExtension());

    open (page, 2);
    choose (page, 4);
    click (page, "Apply");
    EXPECT_EQ (outcome, true);
    // Leaving after Apply must not take the texture out again.
    page.ResetBatchItemData();
    EXPECT_EQ (textureOf (2), first);
}

TEST_F (SwatchPages, WithoutTheSwitchTexturesGoInWithApply)
{
    LettrifyTexFFAssignTexComp page;
    open (page, 2);
    // The switch starts on, so this click turns the preview off.
    click (page, "Preview in Edit Window");
    choose (page, 4);
    EXPECT_EQ (textureOf (2), "");
    click (page, "Apply");
    EXPECT_NE (textureOf (2), "");
    // The choice itself reported nothing; the one change comes from Apply.
    EXPECT_EQ (changes, 1);

    // Left in another way, the page keeps what its swatches show.
    open (page, 5);
    choose (page, 4);
    page.ResetBatchItemData();
    EXPECT_NE (textureOf (5), "");
    open (page, 6);
    choose (page, 4);
    // Unlike leaving, Cancel drops the texture that was chosen but not yet put in.
    click (page, "Cancel");
    EXPECT_EQ (textureOf (6), "");
}

TEST_F (SwatchPages, ATextureIsScaledOnItsOwn)
{
    LYTextureCustomizeComp page;
    open (page, 1);
    // The swatch must have a fill, which 0 and 1 do.
    const auto scaleOf = [this] (int swatch) { return effect.GetTextureFillEffectAtSwatch (swatch)->getAttributeAt (1)->value.x; };
    const auto before = scaleOf (1);

    auto& slider = *test::find<KvDraggableSlider> (page);
    slider.setValue (40);
    slider.sendSynchronousChangeMessage();
    test::pumpPosted();
    EXPECT_EQ (scaleOf (1), 40);
    // Each swatch has a fill of its own, so scaling one leaves its neighbour alone.
    EXPECT_EQ (scaleOf (0), before);
    test::picture (page, "customise-texture");

    auto& matrix = *test::find<LettrifySwatchMatrixComp> (page);
    // Swatch 2 is empty and has nothing to scale, so the slider goes away, and the reference to it
    // must not be used from here on.
    dynamic_cast<TextureSwatchComp&> (*matrix.getChildComponent (2)).onClick();
    EXPECT_EQ (test::find<KvDraggableSlider> (page), nullptr);

    click (page, "Cancel");
    // Cancel restores swatch 1 although another is selected by now.
    EXPECT_EQ (scaleOf (1), before);
}
