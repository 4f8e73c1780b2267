// The wizard for songs, from its first page to the batch list.
#include <korvane3/batch/KvBatchComponent.h>
#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/ProductLines.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <kit/wizard/WzrdDialog.h>

using test::ModalAnswers;

namespace
{
    struct Lines
    {
        Lines()     { KvFacadeFactory::setLines (getProductLines()); }
    };

    struct SongWizard : Lines, Program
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

        static KvBatchComponent& panel()                         { return *KvBatchComponent::getPanel(); }
        static KvAudioItemSettings& soundOf (KvBatchItemDS& i)   { return dynamic_cast<KvAudioItemSettings&> (*i.itemSettings); }

        static void choose (juce::Component& wizard, const char* box, const char* entry)
        {
            auto* choices = dynamic_cast<juce::ComboBox*> (test::findComponent (wizard, [=] (auto& c) { return c.getName() == box && c.isShowing(); }));

            for (int i = 0; i < choices->getNumItems(); ++i)
                if (choices->getItemText (i) == entry)
                    choices->setSelectedItemIndex (i, juce::sendNotificationSync);
        }
    };
}

TEST_F (SongWizard, GivesItsItemToTheBatchListAndItsSettingsToLaterOnes)
{
    ModalAnswers answers { { [] (juce::Component& window)
    {
        auto& wizard = dynamic_cast<WzrdDialog&> (window);
        choose (wizard, "Sample Rate", "48 KHz");
        wizard.body.GoToTabNumber (1);
        choose (wizard, "Format", "aiff");
        wizard.body.GoToTabNumber (2);
        EXPECT_NE (test::findComponent (wizard, [] (auto& c)
        {
            auto* label = dynamic_cast<juce::Label*> (&c);
            return label != nullptr && label->getText() == "48 KHz";
        }), nullptr);
        ModalAnswers::click ("Add to Batch List") (wizard);
    } } };
    send (Event::showWizard);

    ASSERT_EQ (panel().getBatchListCount(), 2);
    auto& added = *panel().getBatchListItems()[1];
    EXPECT_EQ (soundOf (added).sampleRate, 48000u);
    EXPECT_EQ (soundOf (added).bitDepth, 24);
    EXPECT_EQ (added.outputSettings->outputFormat, kFormatAiff);

    const auto& defaults = *KvUserPreferences::getInstance()->getDefaultSettingsForProduct (kStrumvault, added);
    EXPECT_EQ (defaults.outputSettings->outputFormat, kFormatAiff);
}
