// The road of a downloaded package: opened, browsed, and rendered from what it holds enciphered.
#include "Roads.h"
#include <korvane3/downloads/TzDPreferences.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/preview/PlayedMedia.h>
#include <platform/media/Movie.h>
#include <qffcodec/QFFileReader.h>

using juce::File;
using test::ModalAnswers;

static void goesOn (juce::Component&) {}    // a progress window, which closes by itself

static juce::StringArray listedItems()
{
    juce::StringArray ids;
    auto& items = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();

    for (int i = 0; i < items.getNumOfItems(); ++i)
        ids.add (items.getDataForItem (i)->productData->getItemID());

    return ids;
}

TEST_F (Roads, LeadFromADownloadedPackageToTheFinishedFile)
{
    window().setSize (1200, 800);
    const auto package = getDemoDiscs().getSiblingFile ("Packages").getChildFile ("Paper Lanterns.tzd");

    {
        ModalAnswers answers { { goesOn, ModalAnswers::click ("Copy"), goesOn, goesOn } };
        OpenedDocument::open (package.getFullPathName());
    }

    ASSERT_EQ (listedItems().joinIntoString (" "), "DL_SHORES DL0101 DL0301");
    const auto installed = TzDPreferences::GetInstance()->getDefaultWatchFolder().getChildFile (package.getFileName());
    EXPECT_TRUE (installed.hasIdenticalContentTo (package));

    {
        ModalAnswers answers { { goesOn, ModalAnswers::click ("No") } };    // it is there already
        OpenedDocument::open (package.getFullPathName());
    }

    {
        const auto cutOff = test::temporaryFolder().getChildFile ("Cut.tzd");
        juce::MemoryBlock data;
        package.loadFileAsData (data);
        cutOff.replaceWithData (data.getData(), data.getSize() / 2);
        ModalAnswers answers { { goesOn, ModalAnswers::click ("OK") } };
        OpenedDocument::open (cutOff.getFullPathName());
    }

    ASSERT_EQ (listedItems().joinIntoString (" "), "DL_SHORES DL0101 DL0301");
    auto& items = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();

    for (int i = 1; i < 3; ++i)
        EXPECT_TRUE (PreviewMovie().load (findPreview (*items.getDataForItem (i)))) << i;

    items.selectAllItems();
    send (Event::addToBatch);
    auto& panel = *KvBatchComponent::getPanel();
    const auto batch = panel.getBatchListItems();
    ASSERT_EQ (batch.size(), 4u);                                          // with those of the folder
    EXPECT_EQ (batch[2]->productData->productType, kSwoopets);
    EXPECT_EQ (batch[3]->productData->productType, kNoisewell);
    const auto folder = test::temporaryFolder();

    for (auto* item : batch)
        item->outputSettings->saveLocation = folder.getFullPathName();

    {
        ModalAnswers answers { { goesOn, [] (auto& dialog)
        {
            test::find<juce::ToggleButton> (dialog)->setToggleState (false, juce::sendNotification);
            ModalAnswers::click ("OK") (dialog);
        } } };
        send (Event::renderAll);
    }

    QFFileReader reader;
    ASSERT_TRUE (reader.LoadFile (installed.getFullPathName()) && reader.isEncrypted ("DL0101.mov", QFFContentType::source));
    ASSERT_TRUE (reader.ExtractSourceFilesToLocation (folder.getChildFile ("sources").getFullPathName(), true));

    EXPECT_GT (folder.getChildFile ("Evening Chime.wav").getSize(), folder.getChildFile ("sources/DL0301.wav").getSize());    // at a higher rate

    for (auto* name : { "DL0101.mov", "DL0201.mov", "DL0202.mov" })
    {
        media::MovieReader rendered (folder.getChildFile (name)), source (folder.getChildFile ("sources").getChildFile (name));
        EXPECT_EQ (rendered.info().frames, 90);
        std::vector<juce::uint32> picture (720 * 480), original (720 * 486);
        ASSERT_TRUE (rendered.frame (60, { picture.data(), 720, 480 }) && source.frame (60, { original.data(), 720, 486 }));
        double difference = 0;

        for (size_t i = 0; i < picture.size(); ++i)    // three rows are cut off at the top
            difference += std::abs ((int) (picture[i] >> 8 & 255) - (int) (original[i + 3 * 720] >> 8 & 255));

        EXPECT_LT (difference / (double) picture.size(), 1) << name;
    }

    panel.removeAllBatchItems();
}
