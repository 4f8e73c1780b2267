// Transitions and counts that came in a downloaded package, from its documents to the files that are rendered.
#include "CategoryRoad.h"
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/downloads/DownloadListings.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/counts/Tickfall.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <kit/ProductNumbers.h>
#include <qffcodec/QFFFileWriter.h>
#include <testkit/Dialogs.h>

using juce::File;
using juce::String;

namespace
{
    // The tests take items by their place here: 0 is the transition, 1 the count, 2 the opener,
    // and the last one Zigzag. The ids tie each item to its entry in the settings below.
    const String browser = R"(<browser>
        <content id="SW0101HD" displayname="Ribbon" type2="Slidewisps" previewfilename="SW0101HD.mov"/>
        <content id="TF0101" displayname="Dial" type2="Kinetiles Pro" previewfilename="TF0101.mov"/>
        <content id="QD0101" displayname="Opener" type2="Quickdeck for AE"/>
        <content id="CB0101" displayname="Zigzag" type2="Cutbench Pro"/>
      </browser>)";

    // Nested entries are the parts of an item: its sounds, its matte, and for the count two
    // further clips with a sound each. Their ids are the names of files on the demo discs, without
    // the ending. A sound can have one ending for the preview and another for the source.
    const String settingsOfAll = R"(<settings>
        <content id="SW0101HD" IType="Double Alpha Wipe" RX="1920" RY="1080" Frames="30" OPFPS="29.97" Res="HD" Alpha="2" FSF="15" preSFX=".mov" srcSFX=".mov">
          <content id="NWX_Rise" FType="1" IType="1" Dur="0.0167" preSFX=".ogg" srcSFX=".wav"/>
          <content id="NWX_Ping" FType="1" IType="1" Dur="0.0167" preSFX=".ogg" srcSFX=".wav"/>
          <content id="SW0101HD_Matte" FType="5" srcSFX="mov"/>
        </content>
        <content id="TF0101" IType="1" RX="1920" RY="1080" Frames="180" OPFPS="29.97" Res="HD" HasBase="yes" SCount="10" ECount="0" NumOF="15" In="0" Out="14" preSFX=".mov" srcSFX=".mov">
          <content id="NWX_Ticks" FType="1" IType="1" Dur="0.1"/>
          <content id="TF0102" FType="2" RX="1920" RY="1080" Frames="30" OPFPS="29.97" FSF="15"><content id="NWX_Open" FType="1"/></content>
          <content id="TF0103" FType="3" RX="1920" RY="1080" Frames="30" OPFPS="29.97" FSF="15"><content id="NWX_Close" FType="1"/></content>
        </content>
        <content id="QD0101" IType="1" RX="1920" RY="1080" Frames="30" OPFPS="29.97" Res="HD" preSFX=".mov" srcSFX=".mov"/>
      </settings>)";

    struct PackagedClips : LineRoad
    {
        // Packs the clips of two demo discs with both documents and installs the package, so each
        // test starts with its items listed. The checks are EXPECT because googletest's ASSERT
        // cannot be used in a constructor.
        PackagedClips()
        {
            const auto addText = [this] (const String& text, const char* name)
            {
                // The true makes the stream keep its own copy of the bytes, so it does not depend
                // on how long the text lives.
                writer.AddData (std::make_unique<juce::MemoryInputStream> (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), name,
                                QFFContentType::xml);
            };
            const auto package = test::temporaryFolder().getChildFile ("Clips.tzd");
            EXPECT_TRUE (writer.LoadUserData ({}, package.getFullPathName(), "25", TzDownloadType::freecontent, {}));

            for (const char* disc : { "DEMO_SLW_D01", "DEMO_TKF_D01" })
                for (const auto& [name, type] : { std::pair ("Source", QFFContentType::source), { "Korvane3", QFFContentType::preview } })
                {
                    const auto folder = getDemoDiscs().getChildFile (disc).getChildFile (name);

                    // Searches subfolders too, but adds each file under its bare name, since the
                    // documents name clips without a folder.
                    for (const auto& file : folder.findChildFiles (File::findFiles, true, "*.mov;*.wav;*.ogg"))
                        writer.AddData (file.createInputStream(), file.getFileName(), type);
                }

            addText (browser, "Browser.xml");
            addText (settingsOfAll, "Settings.xml");
            EXPECT_TRUE (writer.WriteFile());
            TzDownloadInstallerThread installer ({ package });
            // Called directly instead of starting the thread, so the installation is over when the
            // constructor returns.
            installer.run();
            EXPECT_TRUE (installer.getFailed().empty());
        }

        // Deletes the shared preferences, so that what this test's package left in them does not
        // reach the next test.
        ~PackagedClips() override    { TzDPreferences::DeleteInstance(); }

        // As the batch list has it after a restart.
        static std::unique_ptr<KvBatchItemDS> take (int index)
        {
            // The list goes when this function returns, hence the copy.
            const auto listed = KorvaneDB::GetTzDownloadedContents (3);
            auto item = facadeOf (kTzDownloads).forBatchList ((*listed)[index]->createCopy());
            // By now the item has the type of its own product line, and the settings come from
            // that line's facade, not from the one for downloads.
            addSettings (facadeOf (item->productData->productType), *item);
            return saveAndLoad (*item);
        }

        static String run (KvBatchItemDS& item)
        {
            const auto& data = *item.productData;
            // The root is the folder "Clips", named like the package, in the watch folder. So the
            // sources are those that were installed, not those of the demo discs.
            return render (facadeOf (data.productType), item,
                           File (KorvaneDB::GetWatchFolderPathOnQFF (data.qffFileName)).getChildFile ("Clips"));
        }

        QFFFileWriter writer;
    };
}

TEST_F (PackagedClips, ATransitionHasItsMatteAndItsSounds)
{
    const auto item = take (0);
    auto& settings = dynamic_cast<KvSlidewispsSettings&> (*item->itemSettings);
    settings.setPreviewPath (*item->productData);
    EXPECT_EQ (settings.previewState, 1);
    EXPECT_TRUE (settings.isDoubleAlpha && settings.trackMatteSupported);
    // The first sound listed for the transition, with its preview ending .ogg and not the .wav of
    // the source.
    EXPECT_EQ (findPreview (*item).sound.getFileName(), "NWX_Rise.ogg");

    // A twelfth of 1920 x 1080, so x is 80 in the middle and 150 near the right edge.
    useCanvas (settings, 160, 90);
    ASSERT_EQ (run (*item), "done");
    // Frame 15 is the FSF of this clip and the middle of its 30 frames.
    EXPECT_TRUE (pixelOf (outputOf (*item), 15, 80).isOpaque());
    EXPECT_GT (pixelOf (outputOf (*item, "_matte"), 15, 150).getRed(), 240);
    EXPECT_GT (peakOf (soundOf (outputOf (*item)), 0, 0.4), 0.05f);
}

TEST_F (PackagedClips, ACountHasItsMoves)
{
    const auto item = take (1);
    auto& settings = dynamic_cast<KvTickfallSettings&> (*item->itemSettings);
    settings.setPreviewPath (*item->productData);
    EXPECT_EQ (settings.previewState, 1);
    // In the settings the dial has 0 as In and 14 as Out.
    EXPECT_EQ (settings.layer (KvTickfallSettings::countLayer).inPoint, 14);

    useCanvas (settings, 160, 90);
    ASSERT_EQ (run (*item), "done");
    EXPECT_TRUE (pixelOf (outputOf (*item), 0, 2).isTransparent());    // the revealer has not come so far
    // Two seconds in, well past the 30 frames of either nested clip.
    EXPECT_TRUE (pixelOf (outputOf (*item), 60, 2).isOpaque());
    EXPECT_GT (peakOf (soundOf (outputOf (*item)), 0, 0.4), 0.05f);
}

TEST_F (PackagedClips, AnElementWithoutALineThatRendersItIsRefused)
{
    const auto listed = KorvaneDB::GetTzDownloadedContents (3);
    // The product line is known, so the refusal below is not for an unknown name.
    ASSERT_EQ (listed->getLast()->productData->getOwnLine(), kCutbenchPro);

    {
        // The refusal returns null at once, but its dialog is only posted. The answers have to
        // live until pumpPosted() has shown it.
        const test::ModalAnswers answers { { test::saying ("Opener can only be previewed: it") } };
        EXPECT_EQ (facadeOf (kTzDownloads).forBatchList ((*listed)[2]->createCopy()), nullptr);
        test::pumpPosted();
    }

    // A folder can have thousands. One dialog tells of all.
    for (const auto& [number, words] : { std::pair (1, "Zigzag can only be previewed: it"),
                                         { 3, "Zigzag and 2 other items can only be previewed: they" } })
    {
        const test::ModalAnswers answers { { test::saying (words) } };

        // All refusals come before the messages are pumped, so they share one dialog: three give
        // the first name and "2 other items". That it is not 3 shows that the round before is no
        // longer counted.
        for (int i = 0; i < number; ++i)
            EXPECT_EQ (facadeOf (kTzDownloads).forBatchList (listed->getLast()->createCopy()), nullptr);

        test::pumpPosted();
    }
}

// A stranger's package can name one slow picture for a thousand items.
TEST_F (PackagedClips, APictureOfSeveralItemsIsReadOnceForTheBatchList)
{
    const auto listed = KorvaneDB::GetTzDownloadedContents (3);
    auto& download = dynamic_cast<TzDownloadProductData&> (*listed->getFirst()->productData);
    // Changes the listed record itself, so both copies made below name this picture.
    download.thumbnailImageName = "Shared.png";
    const auto file = download.getContentFolder().getChildFile (download.thumbnailImageName);
    {
        juce::FileOutputStream out (file);
        ASSERT_TRUE (juce::PNGImageFormat().writeImageToStream (juce::Image (juce::Image::RGB, 60, 40, true), out));
    }

    const auto first = facadeOf (kTzDownloads).forBatchList (listed->getFirst()->createCopy());
    // With the file gone, the second item can only get the picture from what was kept of the first
    // reading.
    ASSERT_TRUE (file.deleteFile());
    const auto second = facadeOf (kTzDownloads).forBatchList (listed->getFirst()->createCopy());
    EXPECT_EQ (first->getBatchImages()->image.getWidth(), 60);
    // Compares the pixel data by address: the items must share one picture, not have two that look
    // alike.
    EXPECT_EQ (second->getBatchImages()->image.getPixelData(), first->getBatchImages()->image.getPixelData());
    // Delivers what is still posted, so that it does not turn up in a later test.
    test::pumpPosted();
}
