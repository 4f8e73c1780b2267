// The wizards of movies, from their first page to the files that their item renders.
#include "LineRoad.h"
#include "WizardRoad.h"
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/products/kit/VideoWizards.h>
#include <kit/ProductNumbers.h>
#include <kit/presets/PresetChooser.h>
#include <testkit/Dialogs.h>

using test::ModalAnswers;

namespace
{
    // Tests here start with one clip in the batch list, which the constructor puts there once the
    // demo volumes are installed. Each test sets up the answers first and then opens a wizard,
    // because the answers act on the open window. Afterwards it reads the outcome from the last
    // item of the list.
    struct VideoWizard : WizardRoad
    {
        VideoWizard()
        {
            // EXPECT rather than ASSERT, since the ASSERT macros return and cannot be used in a
            // constructor.
            EXPECT_TRUE (installDemoVolumes());
            addFirstClip();
            KvStateManager::getInstance()->setActiveWindowState (kSettingsCard);
        }

        static KvFacade& facade()                                    { return LineRoad::facadeOf (kSwoopetsHD); }
        static KvBatchItemDS& last()                                 { return *panel().getBatchListItems().back(); }
        // The cast is to a reference, so an item with other settings throws std::bad_cast instead
        // of giving null.
        static KvVideoItemSettings& videoOf (KvBatchItemDS& item)    { return dynamic_cast<KvVideoItemSettings&> (*item.itemSettings); }

        static void addFirstClip()
        {
            panel().addBatchItem (*LineRoad::list (facade(), "Swoopets HD Demo", "2")->getFirst(), false, true);
        }

        // Calls the chooser's callback directly with the preset, without a click. The name must
        // match in full, and its 720, 576 and 25 are the numbers that expectChoice looks for.
        static void choosePal (juce::Component& wizard)
        {
            for (const auto& preset : PresetsDB::getPresetRecord ("Video Canvas"))
                if (preset.presetName == "720 X 576 PAL (25)(1.0666)")
                    return (void) test::find<PresetChooser> (wizard)->onChoose (preset);

            ADD_FAILURE() << "there is no preset for PAL";
        }

        // Holds the choices of the first test in one place, so that the wizard's item, a later
        // clip and a clip after a restart are held to the same values.
        static void expectChoice (KvBatchItemDS& item)
        {
            const auto& canvas = *videoOf (item).composition;
            const auto& output = dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings);
            EXPECT_EQ (std::tuple (canvas.width, canvas.height, canvas.fps), std::tuple (720, 576, 25.0));
            EXPECT_EQ (output.outputFormat, kFormatPng);
            EXPECT_EQ (output.getTrackOptions(), kSoundSeparate);
            EXPECT_EQ (output.getAudioFormat(), kFormatAiff);
        }
    };
}

TEST_F (VideoWizard, RendersWhatWasChosenAndLaterItemsStartWithIt)
{
    ModalAnswers answers { { [] (juce::Component& window)
    {
        auto& wizard = dynamic_cast<WzrdDialog&> (window);
        choosePal (wizard);
        // Pages count from 0, and the preset was chosen on the page that is open at the start.
        // Page 1 is passed unchanged, the output is set on page 2, and page 3 repeats the choices
        // as labels.
        wizard.body.GoToTabNumber (1);
        wizard.body.GoToTabNumber (2);
        choose (wizard, "saveAsCombo", "PNG Sequence");
        choose (wizard, "OptionFormat", "aiff");
        wizard.body.GoToTabNumber (3);

        for (const auto* text : { "720 X 576", "PNG", "Save As Separate Track", "aiff" })
            EXPECT_TRUE (shows (wizard, text)) << text;

        ModalAnswers::click ("Add to Batch List") (wizard);
    } } };
    send (Event::showWizard);

    // One clip from the fixture and one item from the wizard make 2.
    ASSERT_EQ (panel().getBatchListCount(), 2);
    expectChoice (last());

    const auto folder = test::temporaryFolder();
    KvBatchItems items;
    // The folder and the out point are set on a copy, so the item in the panel keeps what the
    // wizard gave it.
    auto* item = items.add (last().createCopy());
    item->outputSettings->saveLocation = folder.getFullPathName();
    videoOf (*item).outPoint = 2;

    const auto soundDisc = item->productData->getSound (0)->discId;
    const auto drive = desktop::Folders::volumeRoots().getFirst().getChildFile (soundDisc);
    SoundCopies copies;
    // The sound disc is laid out as a volume just long enough for its sounds to be gathered. The
    // && keeps gather from running when the copying failed.
    EXPECT_TRUE (getDemoDiscs().getChildFile (soundDisc).copyDirectoryTo (drive) && copies.gather (items));
    // Removed before rendering, so the render cannot read its sound from this folder and has to do
    // with what was gathered.
    drive.deleteRecursively();

    EXPECT_EQ (LineRoad::render (facade(), *item, LineRoad::discOf (*item)), "done");
    const auto pictures = folder.findChildFiles (juce::File::findFiles, true, "*.png");
    // Stops the test here if the count is wrong, so that pictures[0] below is a real file.
    ASSERT_EQ (pictures.size(), 3);
    EXPECT_EQ (juce::ImageFileFormat::loadFrom (pictures[0]).getBounds(), juce::Rectangle<int> (720, 576));
    EXPECT_EQ (folder.findChildFiles (juce::File::findFiles, true, "*.aif*").size(), 1);
    // Three pictures and one sound file make 4, so the render left nothing else in the folder or
    // below it.
    EXPECT_EQ (folder.findChildFiles (juce::File::findFiles, true).size(), 4);

    // This clip is added without a wizard, so it can have these settings only if the earlier
    // choices were remembered.
    addFirstClip();
    expectChoice (last());

    // The list of copies is emptied before the shutdown. After the new start the choices must
    // still be there, which shows that they outlast a run of the program.
    items.clear();
    app->shutdown();
    start();
    addFirstClip();
    expectChoice (last());
}

TEST_F (VideoWizard, ChangesNothingWhenItIsCancelled)
{
    const auto rate = videoOf (last()).composition->fps;
    const auto cancel = ModalAnswers::click ("Cancel");
    const auto lookThrough = [=] (juce::Component& wizard)
    {
        // Visits each page and ends on the first without changing anything. Only one answer is
        // supplied, for the wizard itself, as no question is expected.
        for (const int page : { 1, 2, 3, 0 })
            dynamic_cast<WzrdDialog&> (wizard).body.GoToTabNumber (page);

        cancel (wizard);
    };
    {
        const ModalAnswers nobodyIsAsked { { lookThrough } };
        send (Event::showWizard);
    }

    // Declared before the answers because their lambdas refer to it, also in the call that is
    // posted for later.
    juce::Component::SafePointer<juce::Component> window;
    const auto question = "all that you have set";
    const ModalAnswers answers { { [&] (juce::Component& wizard)
    {
        window = &wizard;
        // The new rate has to differ from the old one, or nothing would have changed: 24 becomes
        // 30, and any other rate becomes 24.
        choose (wizard, "FPS", rate == 24 ? "30" : "24");
        cancel (wizard);
    }, [&] (juce::Component& dialog)
    {
        test::saying (question, "Cancel") (dialog);
        // The first question is answered with Cancel, which keeps the wizard open. Closing is
        // posted to the message loop, so it happens after this handler has returned, and it brings
        // up the question a second time, now answered with OK.
        juce::MessageManager::callAsync ([&] { dynamic_cast<WzrdDialog&> (*window).closeButtonPressed(); });
    }, test::saying (question, "OK") } };
    send (Event::showWizard);

    ASSERT_EQ (panel().getBatchListCount(), 1);
    EXPECT_EQ (videoOf (last()).composition->fps, rate);
    // A new clip must have the old rate too, so the cancelled choice was not remembered for later
    // items.
    addFirstClip();
    EXPECT_EQ (videoOf (last()).composition->fps, rate);
}

TEST_F (VideoWizard, OfTransitionsHasFourPages)
{
    ModalAnswers answers { { [] (juce::Component& window)
    {
        auto& wizard = dynamic_cast<WzrdDialog&> (window);
        wizard.body.GoToTabNumber (1);
        choose (wizard, "Sample Rate", "44 KHz");
        wizard.body.GoToTabNumber (2);
        choose (wizard, "Field", "Upper (Odd)");
        wizard.body.GoToTabNumber (3);
        EXPECT_TRUE (shows (wizard, "Upper (Odd)"));
        ModalAnswers::click ("Add to Batch List") (wizard);
    } } };
    // The wizard starts from a copy of the fixture's clip, and the item it adds is the second in
    // the list.
    runSlidewispsWizard (*last().createCopy());

    ASSERT_EQ (panel().getBatchListCount(), 2);
    EXPECT_EQ (videoOf (last()).audioSampleRate, 44100);
}

TEST_F (VideoWizard, OffersPicturesForPhotos)
{
    auto& model = *KvDataModel::getInstance();
    // The set is chosen before the list is asked for and forgotten once the photo has been added.
    model.choose ({ .category = "Sets", .folder = "Starlight" });
    panel().addBatchItem (*LineRoad::list (LineRoad::facadeOf (kCutbench), "Cutbench Demo", "3")->getLast(), false, true);
    model.forgetChoice();
    ASSERT_TRUE (videoOf (last()).isStill);

    ModalAnswers answers { { [] (juce::Component& window)
    {
        auto& wizard = dynamic_cast<WzrdDialog&> (window);
        wizard.body.GoToTabNumber (1);
        const auto isOffered = [] (auto& c) { return dynamic_cast<PresetChooser*> (&c) != nullptr && c.isShowing(); };
        // Only a chooser that is showing counts, so one that exists but is hidden does not fail
        // this.
        EXPECT_EQ (test::findComponent (wizard, isOffered), nullptr) << "movies have presets";
        choose (wizard, "saveAsCombo", "JPEG");
        wizard.body.GoToTabNumber (2);
        ModalAnswers::click ("Add to Batch List") (wizard);
    } } };
    runSwoopetsWizard (*last().createCopy());

    // The fixture's clip, the photo and the wizard's item make 3.
    ASSERT_EQ (panel().getBatchListCount(), 3);
    EXPECT_EQ (last().outputSettings->outputFormat, kFormatJpeg);
}
