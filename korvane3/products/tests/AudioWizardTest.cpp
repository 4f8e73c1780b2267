// The wizard for songs, from its first page to the batch list.
#include "WizardRoad.h"
#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/products/songs/Layerhum.h>
#include <korvane3/products/songs/uncalled/LayerhumWizard.h>
#include <kit/ProductNumbers.h>
#include <testkit/Dialogs.h>

using test::ModalAnswers;

namespace
{
    // Fixture for the wizard's own window. The panel starts with one song in its batch list, and
    // the settings card is the active state when the event for the wizard is sent.
    struct SongWizard : WizardRoad
    {
        SongWizard()
        {
            KvBatchItemDS item;
            item.productData = KvFacadeFactory::getInstance()->getFacadeByType (kStrumvault)->newRecord();
            item.productData->productType = kStrumvault;
            item.productData->itemId = "SVT_0102";
            item.productData->detailsLoaded = true;
            panel().addBatchItem (item, false, true);
            KvStateManager::getInstance()->setActiveWindowState (kSettingsCard);
        }

        static KvAudioItemSettings& soundOf (KvBatchItemDS& i)   { return dynamic_cast<KvAudioItemSettings&> (*i.itemSettings); }
    };
}

TEST_F (SongWizard, GivesItsItemToTheBatchListAndItsSettingsToLaterOnes)
{
    // The answer has to stand ready before the event is sent, as it runs while the wizard is open.
    // It goes through the tabs 0, 1 and 2 and leaves by the button that adds the song.
    ModalAnswers answers { { [] (juce::Component& window)
    {
        auto& wizard = dynamic_cast<WzrdDialog&> (window);
        choose (wizard, "Sample Rate", "48 KHz");
        choose (wizard, "Bit Depth", "24 bits");
        wizard.body.GoToTabNumber (1);
        choose (wizard, "Format", "aiff");
        wizard.body.GoToTabNumber (2);
        EXPECT_TRUE (shows (wizard, "48"));
        ModalAnswers::click ("Add to Batch List") (wizard);
    } } };
    send (Event::showWizard);

    // Index 0 is the song that the constructor added, so the wizard's own one is at index 1.
    ASSERT_EQ (panel().getBatchListCount(), 2);
    auto& added = *panel().getBatchListItems()[1];
    EXPECT_EQ (soundOf (added).sampleRate, 48000u);
    EXPECT_EQ (soundOf (added).bitDepth, 24);
    EXPECT_EQ (added.outputSettings->outputFormat, kFormatAiff);

    const auto& defaults = *KvUserPreferences::getInstance()->getDefaultSettingsForProduct (kStrumvault, added);
    EXPECT_EQ (defaults.outputSettings->outputFormat, kFormatAiff);
}

TEST_F (SongWizard, AsksForTheFilesOfSeveralTracks)
{
    KvBatchItemDS song;
    song.productData = KvFacadeFactory::getInstance()->getFacadeByType (kLayerhum)->newRecord();
    song.productData->productType = kLayerhum;
    KvBatchComponent::applyDefaultSettingsToBatchItem (song);
    auto& output = dynamic_cast<KvLayerhumOutputSettings&> (*song.outputSettings);
    // The option is the opposite of the present state, so the test holds whether the defaults
    // split or merge.
    const auto option = output.splitIntoTracks ? "Merge" : "Split";
    const bool wasSplit = output.splitIntoTracks;

    // Two dialogs follow each other: the wizard, then the question that its "Cancel" raises, which
    // is answered with "OK".
    ModalAnswers answers { { [&] (juce::Component& window)
    {
        auto& wizard = dynamic_cast<WzrdDialog&> (window);
        choose (wizard, "Track Option", option);
        wizard.body.GoToTabNumber (2);
        EXPECT_TRUE (shows (wizard, option));
        ModalAnswers::click ("Cancel") (wizard);
    }, test::saying ("all that you have set", "OK") } };
    runLayerhumWizard (song);
    // This reference was taken before the wizard ran, so it shows that the choice went straight
    // into the song's settings and stays there after "Cancel".
    EXPECT_NE (output.splitIntoTracks, wasSplit);
}
