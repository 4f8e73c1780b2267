// The road of a downloaded package: opened, browsed, and rendered from what it holds enciphered.
#include "Roads.h"
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/PlayedMedia.h>
#include <korvane3/shell/preferences/KvPrefModeComponent.h>
#include <kit/ProductNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/media/Movie.h>
#include <qffcodec/QFFileReader.h>
#include <span>

using juce::File;
using test::ModalAnswers;

// An answer that leaves its dialog alone. It still takes a place in the list of ModalAnswers, so
// that the answer after it goes to the next dialog and not to this one.
static void goesOn (juce::Component&) {}    // a progress window, which closes by itself

// The IDs come in the order in which the browser shows them. Callers join them with blanks and
// compare one text, so that a missing item, one too many and a wrong order are all noticed. The
// browser is looked up on each call, which lets the list be read again after another package was
// opened.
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

    // The indices further down rest on this order: 0 is DL_SHORES, 1 and 2 are the items whose
    // previews are loaded. Hence ASSERT, which ends the test before an index can go wrong.
    ASSERT_EQ (listedItems().joinIntoString (" "), "DL_SHORES DL0101 DL0301");
    EXPECT_EQ (KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->getNumSelectedItems(), 3);    // what has just come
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
        // Only the first half is written, rounded down: of 1001 bytes 500 are left. The beginning
        // is that of the whole package, and the end is missing.
        cutOff.replaceWithData (data.getData(), data.getSize() / 2);
        ModalAnswers answers { { goesOn, ModalAnswers::click ("OK") } };
        OpenedDocument::open (cutOff.getFullPathName());
    }

    // Neither the refused second copy nor the package that was cut off may have added or removed
    // anything, so the list has to be the one from the first opening.
    ASSERT_EQ (listedItems().joinIntoString (" "), "DL_SHORES DL0101 DL0301");
    auto& items = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();

    for (int i = 1; i < 3; ++i)
        EXPECT_TRUE (PreviewMovie().load (findPreview (*items.getDataForItem (i)))) << i;

    items.selectAllItems();
    send (Event::addToBatch);
    auto& panel = *KvBatchComponent::getPanel();
    const auto batch = panel.getBatchListItems();
    // DL0201 and DL0202 are rendered further down although the browser lists neither. With the two
    // single items that makes four. The indices 2 and 3 below need this size.
    ASSERT_EQ (batch.size(), 4u);                                          // with those of the folder
    EXPECT_EQ (batch[2]->productData->productType, kSwoopets);
    EXPECT_EQ (batch[3]->productData->productType, kNoisewell);
    const auto folder = test::temporaryFolder();

    for (auto* item : batch)
        item->outputSettings->saveLocation = folder.getFullPathName();

    {
        ModalAnswers answers { { goesOn, [] (auto& dialog)
        {
            // The tick is taken away before "OK", with a notification so that the dialog hears of
            // it. Otherwise the folder of the rendered files would be opened.
            test::find<juce::ToggleButton> (dialog)->setToggleState (false, juce::sendNotification);
            ModalAnswers::click ("OK") (dialog);
        } } };
        send (Event::renderAll);
    }

    QFFileReader reader;
    // The source has to be enciphered in the installed package, or the comparison below would say
    // nothing about deciphering. The same reader then writes the sources out in clear, as the
    // measure for what was rendered.
    ASSERT_TRUE (reader.LoadFile (installed.getFullPathName()) && reader.isEncrypted ("DL0101.mov", QFFContentType::source));
    ASSERT_TRUE (reader.ExtractSourceFilesToLocation (folder.getChildFile ("sources").getFullPathName(), true));

    // The rendered sound has a higher rate.
    EXPECT_GT (folder.getChildFile ("Evening Chime.wav").getSize(), folder.getChildFile ("sources/DL0301.wav").getSize());

    for (auto* name : { "DL0101.mov", "DL0201.mov", "DL0202.mov" })
    {
        media::MovieReader rendered (folder.getChildFile (name)), source (folder.getChildFile ("sources").getChildFile (name));
        EXPECT_EQ (rendered.info().frames, 90);
        // The source has 486 rows and the rendered film 480, so six are lost: three at the top and
        // three at the bottom. Each buffer has the size of its own picture.
        std::vector<juce::uint32> picture (720 * 480), original (720 * 486);
        ASSERT_TRUE (rendered.frame (60, { picture.data(), 720, 480 }) && source.frame (60, { original.data(), 720, 486 }));
        double difference = 0;

        // Pixel 0 of the film is compared with pixel 2160 of the source, the first one of its
        // fourth row. The last one is 345599 + 2160 = 347759, still below the 349920 of the
        // source. The shift comes before the mask, so 0xff204060 gives its green, 0x40.
        for (size_t i = 0; i < picture.size(); ++i)    // three rows are cut off at the top
            difference += std::abs ((int) (picture[i] >> 8 & 255) - (int) (original[i + 3 * 720] >> 8 & 255));

        EXPECT_LT (difference / (double) picture.size(), 1) << name;
    }

    panel.removeAllBatchItems();
}

// Through the Mode page, an enciphered frame stream with alpha, and the overlay that comes with the program.
TEST_F (Roads, LeadThroughEveryRenderMode)
{
    window().setSize (1200, 800);

    {
        ModalAnswers answers { { goesOn, ModalAnswers::click ("Copy"), goesOn, goesOn } };
        OpenedDocument::open (getDemoDiscs().getSiblingFile ("Extras").getChildFile ("Fireflies.tzd").getFullPathName());
    }

    auto& items = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();
    auto& panel = *KvBatchComponent::getPanel();
    ASSERT_TRUE (listedItems().contains ("DL0401"));
    panel.AddItemsToBatchList ({ items.getDataForItem (listedItems().indexOf ("DL0401")) });
    // This is DL0401 as long as the list was empty before, which is why each of these tests
    // empties it at its end.
    auto* item = panel.getBatchListItems().at (0);

    auto& composition = *dynamic_cast<KvVideoItemSettings&> (*item->itemSettings).composition;
    auto overlay = Effect::getEffectByName ("Tz_Overlay");
    overlay->getAttributeAt (0)->SetValue (desktop::Folders::resources().getChildFile ("Overlays/Glass Bar.psd").getFullPathName());
    composition.GetLayerAt (0)->AddEffect (std::move (overlay));
    composition.bgColor = juce::Colours::white;

    // 0 stands for the button "Hardware mode"; the others are IDs in the box "Render Mode", which
    // is used with "Software mode".
    for (int mode : { 0, 2, 3, 1 })
    {
        {
            KvPrefModeComponent page;
            // One notice is answered for each mode, and two for mode 2, which follows hardware
            // mode here. The numbers belong to this order of the modes.
            ModalAnswers notices { std::vector<ModalAnswers::Answer> (mode == 2 ? 2 : 1, ModalAnswers::click ("OK")) };
            const auto named = [&] (const char* name) { return test::findComponent (page, [=] (auto& c) { return c.getName() == name; }); };
            auto& button = dynamic_cast<juce::Button&> (*named (mode == 0 ? "Hardware mode" : "Software mode"));
            button.setToggleState (true, juce::sendNotificationSync);

            if (mode != 0)
                dynamic_cast<juce::ComboBox&> (*named ("Render Mode")).setSelectedId (mode, juce::sendNotificationSync);

            page.update();
        }

        auto& preferences = *KvUserPreferences::getInstance();    // the mode counts from the next launch, which reads it from the file
        ASSERT_TRUE (preferences.WritePreferencesToFile() && preferences.loadPreferencesFromXmlFile (KvUserPreferences::preferenceFile()));

        const auto folder = test::temporaryFolder();
        item->outputSettings->saveLocation = folder.getFullPathName();
        // The last frame counts: with 2 the film has the frames 0 to 2, and frame 2 is the one
        // that is looked at.
        dynamic_cast<KvVideoItemSettings&> (*item->itemSettings).outPoint = 2;

        {
            ModalAnswers answers { { goesOn, [] (auto& dialog)
            {
                test::find<juce::ToggleButton> (dialog)->setToggleState (false, juce::sendNotification);
                ModalAnswers::click ("OK") (dialog);
            } } };
            send (Event::renderAll);
        }

        media::MovieReader rendered (folder.getChildFile ("DL0401.mov"));
        std::vector<juce::uint32> picture (720 * 480);
        ASSERT_TRUE (rendered.frame (2, { picture.data(), 720, 480 }));
        // 240 of the 480 rows, or 172800 pixels. The bar lies at row 375 and so doesn't disturb
        // the counts. The ground has to fill more than 72000 of them.
        const auto upperHalf = std::span (picture).first (720 * 240);
        // White is the background that was set above. In the modes 2 and 3 the pixels without a
        // light are black in the file; the comparison leaves out alpha.
        const auto ground = mode < 2 ? 0xffffffu : 0;

        EXPECT_GT (std::ranges::count_if (upperHalf, [=] (auto p) { return (p & 0xffffff) == ground; }), 720 * 100) << mode;
        // The lights are bright on any ground.
        EXPECT_GT (std::ranges::count_if (upperHalf, [] (auto p) { return (p >> 8 & 255) > (p & 255) + 50; }), 300) << mode;
        EXPECT_LT (juce::Colour (picture[375 * 720 + 600]).getBrightness(), 0.5f) << mode;                                      // the bar
        EXPECT_GT (juce::Colour (picture[375 * 720 + 600]).getBrightness(), 0.05f) << mode;
    }

    panel.removeAllBatchItems();
}
