// Each line of movies leads from its volume to a file: by the settings card, and by its wizard where it has one.
#include "Roads.h"
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/products/animbench/Animbench.h>
#include <kit/wizard/WzrdDialog.h>
#include <motionstage/effects/Effect.h>
#include <platform/media/Movie.h>

using test::ModalAnswers;

namespace
{
    // The rows are handed to choose() one by one, each starting from the row that the call before
    // it returned. An entry with hasWizard set to false is skipped by the wizard test, while the
    // test by the card goes through every entry.
    struct MovieLine
    {
        std::vector<const char*> rows;    // of the tree, each below the one before
        bool hasWizard = true;
    };

    const MovieLine lines[]
    {
        { { "Swoopets Demo" } },
        { { "Snapreel Demo", "01_Warm_Cuts" }, false },
        { { "Swoopets HD Demo" } },
        { { "Livewalls Demo" }, false },
        { { "Clipvault Demo" } },
        { { "Clipvault HD Demo" }, false },
        { { "Kinetiles Demo" } },
        { { "Tickfalls Demo", "Tickfalls" } },
        { { "Slidewisps Demo", "HD" } },
        { { "Slidewisps Demo", "SD" } },
        { { "Cutbench Demo", "HD" } },
        { { "Layerbench Demo" }, false },
        { { "Animbench Demo" }, false }
    };

    constexpr int width = 240;

    struct MovieLines : Roads
    {
        MovieLines()                                        { window().setSize (1300, 850); }

        static KvBatchComponent& panel()                    { return *KvBatchComponent::getPanel(); }
        static KvBatchItemDS& last()                        { return *panel().getBatchListItems().back(); }

        // Only a field that is showing is taken, so a hidden one of the same name is passed over.
        // The ASSERT leaves this function alone: a missing field is reported, but the caller goes
        // on with the old width.
        static void typeWidth (juce::Component& from)
        {
            auto* field = test::findComponent (from, [] (auto& c) { return c.getName() == "Canvas Width" && c.isShowing(); });
            ASSERT_NE (field, nullptr);
            // The synchronous notification tells the label's listeners before setText returns, so
            // the caller can confirm or turn the page right away.
            dynamic_cast<juce::Label&> (*field).setText (juce::String (width), juce::sendNotificationSync);
        }

        // The movie is as large and as long as its canvas, and shows something in its middle.
        static void expectFile()
        {
            const auto folder = test::temporaryFolder();
            last().outputSettings->saveLocation = folder.getFullPathName();
            const auto& canvas = *dynamic_cast<KvVideoItemSettings&> (*last().itemSettings).composition;
            // The tuple copies the values before rendering, so what the movie is compared with
            // stays fixed whatever happens to the item meanwhile. The cast drops any fraction of a
            // frame.
            const std::tuple wanted (canvas.width, canvas.height, (int) canvas.duration);

            {
                // The answers have to be in place before renderAll is sent, as they deal with the
                // dialogs that come up meanwhile: first the progress, then the message at its end.
                ModalAnswers answers { { test::rendering, test::renderComplete } };
                send (Event::renderAll);
            }

            const auto file = folder.getChildFile (last().outputSettings->saveName + ".mov");
            ASSERT_TRUE (file.existsAsFile());
            media::MovieReader movie (file);
            EXPECT_EQ (std::tuple (movie.info().width, movie.info().height, movie.info().frames), wanted);
            // The comparison above would also hold if the typed width had been ignored, because
            // canvas and movie would then both keep the old one. This check shows that 240
            // arrived.
            EXPECT_EQ (movie.info().width, width);

            std::vector<juce::uint32> picture ((size_t) (movie.info().width * movie.info().height));
            ASSERT_TRUE (movie.frame (movie.info().frames / 2, { picture.data(), movie.info().width, movie.info().height }));
            // A set keeps each colour once, so a frame of a single colour counts as 1 and fails,
            // however large it is.
            EXPECT_GT (std::set (picture.begin(), picture.end()).size(), 50u) << "there is nothing in the picture";
        }
    };
}

TEST_F (MovieLines, LeadToAFileByTheCard)
{
    for (const auto& line : lines)
    {
        SCOPED_TRACE (line.rows.front());
        KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (window())->getRootItem();

        // Each name is looked for from the row found last. The ASSERT ends the whole test at a
        // missing row, before the null pointer could be used for the next name.
        for (auto* name : line.rows)
            ASSERT_NE (row = choose (*row, name), nullptr);

        auto* item = KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getDataForItem (0);
        ASSERT_NE (item, nullptr);
        panel().AddItemsToBatchList ({ item });
        panel().selectFirstItemInList();
        send (Event::editBatchItem);
        typeWidth (window());
        send (Event::confirmBatchEdit);
        expectFile();
        // Without this the next line's renderAll would meet this line's item again.
        panel().removeAllBatchItems();
    }
}

TEST_F (MovieLines, LeadToAFileByTheirWizard)
{
    for (const auto& line : lines)
    {
        if (! line.hasWizard)
            continue;

        SCOPED_TRACE (line.rows.front());
        KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (window())->getRootItem();

        for (auto* name : line.rows)
            ASSERT_NE (row = choose (*row, name), nullptr);

        KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->selectAllItems();

        {
            // This runs only while send() below has the wizard open. The parameter hides the
            // fixture's window() here, so the searches stay within the dialog.
            ModalAnswers answers { { [] (juce::Component& window)
            {
                auto& wizard = dynamic_cast<WzrdDialog&> (window);
                // The settings are unfolded first because typeWidth() accepts only a field that is
                // showing.
                auto* arrow = test::findComponent (wizard, [] (auto& c) { return c.getName() == "Show Settings" && c.isShowing(); });
                dynamic_cast<juce::Button&> (*arrow).setToggleState (true, juce::sendNotification);
                typeWidth (wizard);
                test::savePicture (test::picture (wizard), "wizard-" + juce::String (KvDataModel::getInstance()->getActiveVolume()));

                // The pages are visited in order from the second to the last, with four tabs 1, 2
                // and 3, so the summary picture and the final click find the wizard on its last
                // page.
                for (int page = 1; page < wizard.body.tabs.getNumTabs(); ++page)
                    wizard.body.GoToTabNumber (page);

                test::savePicture (test::picture (wizard), "summary-" + juce::String (KvDataModel::getInstance()->getActiveVolume()));
                ModalAnswers::click ("Add to Batch List") (wizard);
            } } };
            send (Event::showWizard);
        }

        // All items were selected, yet the wizard has to leave exactly one in the list.
        // expectFile() looks at the last item only and would not notice more.
        ASSERT_EQ (panel().getBatchListCount(), 1);
        expectFile();
        panel().removeAllBatchItems();
    }
}

TEST_F (MovieLines, TakeEffectsAndLoopsFromASettingsFile)
{
    choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Animbench Demo");
    auto& list = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();
    KvBatchItemDS* looped = nullptr;

    for (int i = 0; i < list.getNumOfItems() && looped == nullptr; ++i)
        if (auto* element = dynamic_cast<const KvAbkProductData*> (list.getDataForItem (i)->productData.get());
            element != nullptr && (element->motionType & loopPart) != 0)
            looped = list.getDataForItem (i);

    ASSERT_NE (looped, nullptr);
    panel().AddItemsToBatchList ({ looped });
    panel().AddItemsToBatchList ({ looped });
    auto& first = dynamic_cast<KvAbkSettings&> (*panel().getBatchListItems()[0]->itemSettings);
    auto& second = dynamic_cast<KvAbkSettings&> (*last().itemSettings);
    // The second item is an unchanged copy of the same clip, so its duration is the measure for
    // how much the first one grows.
    const auto usualLength = second.composition->duration;
    first.composition->GetLayerAt (0)->AddEffect (Effect::getEffectByName ("ADBE Invert"));
    first.EffectsChanged();
    first.loopLength = 3;
    // The stretch is set to the value it already has. The call is made for the composition's
    // duration, which must have grown with the loop length by the next line.
    first.setStretch (first.stretch, panel().getBatchListItems()[0]->productData.get());
    ASSERT_GT (first.composition->duration, usualLength);
    // A mark to recognise: loading the settings of the first item must leave the second one's
    // location alone. Nothing is rendered here, so the folder need not exist.
    last().outputSettings->saveLocation = "/films";

    const auto file = test::temporaryFolder().getChildFile ("Looped.k3s");
    const auto inDialog = [&] (const char* button)
    {
        // The inner lambda copies button and file, because it runs after inDialog() has returned
        // and a reference to its parameter would dangle.
        return [=] (juce::Component& dialog)
        {
            auto& browser = *test::find<juce::FileBrowserComponent> (dialog);
            browser.setRoot (file.getParentDirectory());
            browser.setFileName (file.getFileName());
            ModalAnswers::click (button) (dialog);
        };
    };

    // The first round saves item 0, the second loads the same file into item 1. The order matters,
    // since the file has to exist before it is opened, and the selected cell decides which item
    // the event is for.
    for (const auto& [index, event, button] : { std::tuple (0, Event::saveSettings, "Save"), { 1, Event::loadSettings, "Open" } })
    {
        panel().DeSelectAllBatchItems();
        test::find<ComponentMatrix> (panel())->selectCellsWithIndices ({ index });
        ModalAnswers answers { { inDialog (button) } };
        send (event);
    }

    for (const auto* layer : second.composition->GetAllLayers())
        EXPECT_EQ (layer->GetAllEffects().size(), 1);

    // The loop length was set on the first item only, so equal durations show that it travelled
    // through the file.
    EXPECT_EQ (second.composition->duration, first.composition->duration);
    EXPECT_EQ (last().outputSettings->saveLocation, "/films");

    // The user's part of a clip that is as long as before
    second.inPoint = 2;
    second.outPoint = 5;
    // Item 1 is still selected from the second round above, so this load goes to the second item
    // again. This time another dialog follows the choice of the file and is answered with OK.
    ModalAnswers answers { { inDialog ("Open"), ModalAnswers::click ("OK") } };
    send (Event::loadSettings);
    EXPECT_EQ (std::pair (second.inPoint, second.outPoint), std::pair (2.0f, 5.0f));
}
