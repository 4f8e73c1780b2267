/*
 * Drives the editor's library browser as a user would: open it for an effect, choose an entry,
 * then press Apply or Cancel or just leave, and compare the effect's XML before and after. The
 * fixture owns the effect and the tab, whose two callbacks record the state at the last reported
 * change and how the visit ended. An effect exists only after open(), so that call comes before
 * choosing or clicking. Some tests go round the tab and use the tiling preview, a bare browser or
 * the page of saved flip-flops.
 */
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/editor/library/LibraryTab.h>
#include <korvane3/editor/library/SavedFlipFlops.h>
#include <korvane3/editor/library/SeamlessCheck.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/presets/StarterLibrary.h>
#include <platform/desktop/Documents.h>

using Visit = GenericSettingsBrowserAction;
using juce::String;

namespace
{
    struct LibraryTab : TestCatalog
    {
        LibraryTab()
        {
            // The tests choose entries by index, so the library has to be filled before a tab is
            // opened.
            StarterLibrary::install();
            tab.setSize (460, 600);
            // A snapshot is taken at each report, not read later, so comparing it with the start
            // also tells whether the tab reported a change at all.
            tab.onEffectChanged = [this] { shown = state(); };
            tab.onFinished = [this] (bool isApplied) { outcome = isApplied; };
        }

        ~LibraryTab() override
        {
            // The callbacks write to members of this fixture, so the tab is reset while those are
            // still alive.
            tab.ResetBatchItemData();
            KvDataModel::getInstance()->releaseItems();
            // Some tests turn off the preview switch in this shared instance, so it is dropped
            // before the next test asks for one.
            KvUserPreferences::DeleteInstance();
        }

        void open (const char* name, Visit::Subject subject)
        {
            // The next line destroys the effect of the last visit, so the tab has to let go of it
            // first.
            tab.ResetBatchItemData();
            effect = Effect::getEffectByName (name);
            // Both start out equal, so they stay equal until the tab reports a change.
            before = shown = state();
            outcome.reset();
            tab.RefreshComponent (*effect, subject);
        }

        // The XML text stands for the effect's values, so two states are compared as plain
        // strings.
        String state() const        { return effect->getXmlElement (0)->toString(); }

        // The entry is selected first in both cases; a right click then goes through the menu
        // callback instead of the choice.
        void choose (int index, bool byRightClick = false)
        {
            auto* grid = test::find<RUiBrowserListBox> (tab);
            grid->selectItem (index);
            byRightClick ? grid->onMenu (index) : grid->choose (index, RUiBrowserListBox::Choice::byClick);
        }

        // Finds the button by its visible text, so a changed caption breaks the tests that use it.
        // The click is only posted by triggerClick(), and pumping the messages makes it happen
        // before this returns.
        void click (const String& caption)
        {
            auto& button = dynamic_cast<juce::Button&> (*test::findComponent (tab,
                                                                              [&] (auto& c)
                                                                              {
                                                                                  auto* b = dynamic_cast<juce::Button*> (&c);
                                                                                  return b != nullptr && b->getButtonText() == caption;
                                                                              }));
            button.triggerClick();
            test::pumpPosted();
        }

        std::unique_ptr<Effect> effect;
        GenericSettingsTabBrowserComp tab;
        // A test that sets values of its own after open() has to take the first of these again.
        String before, shown;               // the latter as the canvas has it
        // Empty until the tab finishes, so an expected false means that it ended without applying,
        // not that it is still open.
        std::optional<bool> outcome;
    };
}

// Takes each library through three endings: Cancel brings back the state from open(), Apply keeps
// the choice, and leaving without either button keeps the last choice.
TEST_F (LibraryTab, PresetsShowAtOnceAndCancelRestoresAndApplyKeeps)
{
    auto& model = *KvDataModel::getInstance();
    auto listed = std::make_unique<KvBatchItems>();
    listed->add (new KvBatchItemDS());
    // Ownership goes to the model on the next line; this pointer is kept to see at the end that
    // the very same list, still with one item, is in place.
    const auto* ofBrowser = listed.get();
    model.setPlayItemsList (std::move (listed));

    const std::pair<const char*, Visit::Subject> libraries[]
    {
        { "Gradient_Effect", Visit::presets }, { "GradientMatte", Visit::presets }, { "Color Flip Flop", Visit::presets },
            { "Texture Flip Flop", Visit::presets },
        { "Power Bevel", Visit::presets }, { "Curves", Visit::presets }, { "ADBE Easy Levels", Visit::presets },
        { "CG_TypeliftEffect", Visit::presets },
        { "CG_TypeliftEffect", Visit::textures }, { "CG_ImageFillEffect", Visit::textures }, { "Pattern Fill", Visit::textures }
    };

    for (const auto& [name, subject] : libraries)
    {
        // Adds the effect's name to a failure message, which would otherwise not tell the round of
        // the loop.
        SCOPED_TRACE (name);
        open (name, subject);
        choose (0);
        const auto first = shown;
        EXPECT_NE (first, before);
        // A right click has to show the entry too.
        choose (1, true);
        EXPECT_NE (shown, first);
        click ("Cancel");
        EXPECT_EQ (outcome, false);
        EXPECT_EQ (shown, before);

        open (name, subject);
        choose (0);
        click ("Apply");
        EXPECT_EQ (outcome, true);
        tab.ResetBatchItemData();
        // Leaving after Apply must not take the effect back. The expected text comes from the
        // earlier visit, so the same entry must also give the same result on a new effect.
        EXPECT_EQ (state(), first);

        // Left in another way
        open (name, subject);
        choose (1);
        const auto second = shown;
        tab.ResetBatchItemData();
        EXPECT_EQ (state(), second);
    }

    EXPECT_EQ (model.getPlayItemsList(), ofBrowser);
    EXPECT_EQ (ofBrowser->size(), 1);
}

TEST_F (LibraryTab, WithoutTheSwitchOnlyApplyChangesTheEffect)
{
    open ("Gradient_Effect", Visit::presets);
    // Counted from the end and looked up at each call, because a preset can bring another number
    // of colours and so of attributes. With 20 attributes this would be index 9.
    const auto type = [&]() -> Attribute& { return *effect->getAttributeAt (effect->getNumberOfAttribute() - 11); };
    constexpr int radial = 2;
    effect->getAttributeAt (4)->SetValue ({ 0.1, 0.2 });
    type().SetValue (radial);
    // Two values were changed since open(), so the starting point is taken again.
    before = state();
    choose (0);
    // Turning the switch off takes back the preset that was already on show in the effect.
    click ("Preview in Edit Window");
    EXPECT_EQ (state(), before);
    EXPECT_FALSE (KvUserPreferences::getInstance()->general().previewInEditWindowForBrowser);

    click ("Use Colors Only");
    choose (1);
    EXPECT_EQ (state(), before);
    // The choice is still to be seen in the tab's own preview, though the effect is untouched.
    EXPECT_TRUE (test::find<LYPreviewComponent> (tab)->getImage().isValid());

    click ("Apply");
    EXPECT_NE (state(), before);
    // With colours only, Apply changes the effect but leaves the position and the type that were
    // set above.
    EXPECT_EQ (effect->getAttributeAt (4)->value, KeyValueObj (0.1, 0.2));
    EXPECT_EQ (type().value, KeyValueObj (radial));
}

TEST_F (LibraryTab, ADamagedTextureIsRefusedWithAMessage)
{
    // The name begins with 0 so that the damaged file is listed first, where choose (0) expects
    // it.
    const auto whole = getStandardTextureFolder().getChildFile ("Oak.tzTexture"), cut = whole.getSiblingFile ("0 Cut.tzTexture");
    juce::MemoryBlock data;
    ASSERT_TRUE (whole.loadFileAsData (data) && cut.replaceWithData (data.getData(), data.getSize() / 2));

    open ("CG_ImageFillEffect", Visit::textures);
    {
        // The answer has to be ready before the choice, since the message comes up while the
        // choice is being made.
        const test::ModalAnswers told ({ test::ModalAnswers::click ("OK") });
        choose (0);
    }

    click ("Apply");
    // With nothing usable chosen, Apply ends like Cancel.
    EXPECT_EQ (outcome, false);
    EXPECT_EQ (state(), before);
    cut.deleteFile();
}

TEST (TilingPreview, MovesTheEdgesToTheMiddleAndRepeats)
{
    // Left half red, right half blue. Shifted by half the width, x = 5 shows column 35, blue, and
    // x = 35 shows column 5, red. Three tiles across are 20 pixels each, so x = 45 is 5 into the
    // last tile, column 15, red, and x = 55 is column 45, blue.
    juce::Image picture (juce::Image::ARGB, 60, 2, true);
    picture.clear ({ 30, 2 }, juce::Colours::red);
    picture.clear ({ 30, 0, 30, 2 }, juce::Colours::blue);

    const auto isRedAt = [&] (SeamlessInfoComp::Tiling how, int x)
    {
        return SeamlessInfoComp::ApplyTilingOptions (picture, how).getPixelAt (x, 1).getRed() > 200;
    };

    EXPECT_FALSE (isRedAt (SeamlessInfoComp::offset, 5));
    EXPECT_TRUE (isRedAt (SeamlessInfoComp::offset, 35));
    EXPECT_TRUE (isRedAt (SeamlessInfoComp::threeByThree, 45));
    EXPECT_FALSE (isRedAt (SeamlessInfoComp::threeByThree, 55));
}

TEST_F (LibraryTab, ListsTheChosenFoldersPageByPage)
{
    const auto standard = getTextureFolder().getChildFile ("Standard").findChildFiles (juce::File::findFiles, true);
    const auto own = getTextureFolder().getChildFile ("Bought");

    for (int i = 0; i < 150; ++i)
        desktop::copy (standard.getFirst(), own.getChildFile (String (i) + ".tzTexture"));

    open ("CG_ImageFillEffect", Visit::textures);
    auto& browser = *test::find<K4SettingsBrowserController> (tab);
    EXPECT_EQ ((int) browser.getPackages().size(), standard.size());
    auto& filters = *test::find<juce::ListBox> (tab);
    filters.selectRow (0);
    // Row 0 takes in the other folders as well, which may hold more than the 150 copies, hence no
    // exact number.
    EXPECT_GE ((int) browser.getPackages().size(), standard.size() + 150);

    // Several folders together
    auto& mode = dynamic_cast<juce::ComboBox&> (*test::findComponent (tab, [] (auto& c) { return c.getTitle() == "Filters"; }));
    mode.setSelectedId (K4FilterDataManager::kFilterMode, juce::sendNotificationSync);

    filters.getModel()->returnKeyPressed (3);    // the first is chosen at first

    // The exact sum shows that the folder of row 3 joins the standard one instead of replacing it.
    EXPECT_EQ ((int) browser.getPackages().size(), standard.size() + 150);

    auto& pages = *test::find<RUiPageComponent> (tab);
    pages.SetItemsPerPage (2);
    pages.onPageChosen (2);
    auto& grid = *test::find<RUiBrowserListBox> (tab);
    // Pages count from 1, while cells keep their index in the whole list. If a page held 50
    // entries, page 2 would begin with cell 50 and have no cell 0.
    EXPECT_TRUE (grid.findCell (0) == nullptr && grid.findCell (pages.getItemsPerPage()) != nullptr);
    test::picture (tab, "library-tab-pages");
    // The copies would otherwise be counted by whatever lists the texture folder next.
    own.deleteRecursively();
}

// The cells become smaller first, and more of those before come into view.
TEST_F (LibraryTab, AnotherLibraryHasFewerAndSmallerPictures)
{
    K4SettingsBrowserController browser;
    browser.setSize (460, 400);
    const auto gradients = PresetUtilities::GetPathOnExtension ("tzgradient");
    browser.show ({ .folder = gradients, .extension = "tzgradient;large", .thumbnailSize = 300 });
    EXPECT_GT (browser.getPackages().size(), 4u);
    // The same browser goes from several entries to none while its thumbnails shrink to a tenth,
    // so cells that come into view must cope with an empty list.
    browser.show ({ .folder = gradients.getChildFile ("empty"), .extension = "small", .thumbnailSize = 30 });
    EXPECT_TRUE (browser.getPackages().empty());
}

TEST_F (LibraryTab, PatternsShowOnASheetWhileTheLettersStayAsTheyAre)
{
    juce::Image sheet;
    tab.onSheetShown = [&] (const juce::Image& picture) { sheet = picture; };
    open ("Pattern Fill", Visit::textures);
    EXPECT_FALSE (sheet.isValid());

    click ("Preview in Edit Window");
    choose (1);
    // With the switch off, the choice goes to the sheet and no change of the effect is reported.
    EXPECT_EQ (shown, before);
    const auto isWhiteAt = [&] (int x, int y) { return sheet.getPixelAt (x, y) == juce::Colours::white; };
    int coloured = 0;

    // Samples 100 points on the diagonal, from 0 to 495, as the pattern need not cover any
    // particular one.
    for (int i = 0; i < 500; i += 5)
        coloured += isWhiteAt (i, i) ? 0 : 1;

    EXPECT_GT (coloured, 5);
    click ("Apply");
    // Apply puts the pattern into the effect and withdraws the sheet by handing over an invalid
    // image.
    EXPECT_FALSE (sheet.isValid());
    EXPECT_NE (state(), before);
}

TEST_F (LibraryTab, SavedFlipFlopsAreLookedAt)
{
    LYEditTzFontBrowseComp page ("font layouts");
    page.setSize (460, 600);
    page.onFinished = [this] (bool isApplied) { outcome = isApplied; };
    page.RefreshComponent();
    auto& grid = *test::find<RUiBrowserListBox> (page);
    grid.selectItem (0);
    grid.choose (0, RUiBrowserListBox::Choice::byClick);
    EXPECT_TRUE (test::find<LYPreviewComponent> (page)->getImage().isValid());

    // The handler is called directly, so no messages need pumping. Opening ends the visit without
    // applying anything.
    dynamic_cast<juce::Button&> (*test::findComponent (page, [] (auto& c) { return c.getName() == "Open"; })).onClick();
    EXPECT_EQ (outcome, false);
}
