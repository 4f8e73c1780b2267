// The road of each product line through the whole program: from its volume in the tree to the files that it renders.
#include "Roads.h"
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preview/PlayedMedia.h>
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/products/music/Strumvault.h>
#include <platform/media/Still.h>
#include <testkit/Dialogs.h>

using juce::File;
using juce::String;
using test::ModalAnswers;

namespace
{
    // Takes demo volumes through the program and compares what is rendered with the files in the
    // volume's Source folder. The table of roads gives the first test its rows, expected items,
    // thumbnail size, changes of output and check, and one loop runs them all. The second test
    // keeps to one volume and renders the same list three times, with other answers to the
    // question about editions. Both work on the one batch panel and empty it when they are done
    // with their items.
    File sourceOf (const char* disc, const char* name)
    {
        return getDemoDiscs().getChildFile (disc).getChildFile ("Source").getChildFile (name);
    }

    // A null category means that the volume's own row already shows the items, and a null
    // chooseOutput that they are rendered as they were added. The number of files can exceed the
    // number of items, as a picture may bring its matte along.
    struct Road
    {
        const char *volume, *category;                                  // rows of the tree
        std::vector<String> items;
        const char* thumbnail;                                          // its size in the batch list
        void (*chooseOutput) (std::vector<KvBatchItemDS*>);
        void (*check) (const File& folder);
        int numFiles;
    };

    void checkMovies (const File& folder)
    {
        for (auto* name : { "DB0101.mov", "DB0102.mov", "DB0103.mov" })
        {
            media::MovieReader movie (folder.getChildFile (name)), source (sourceOf ("DEMO_SWP_D01", name));
            EXPECT_EQ (movie.info().frames, 90);
            EXPECT_NEAR (movie.info().frameRate, 29.97, 0.001);
            ASSERT_EQ (movie.info().width, 720);
            ASSERT_EQ (movie.info().height, 480);

            // The source has 486 rows and the rendered movie 480, so the buffers differ in size
            // and each reader gets the size of its own.
            std::vector<juce::uint32> picture (720 * 480), original (720 * 486);
            ASSERT_TRUE (movie.frame (60, { picture.data(), 720, 480 }) && source.frame (60, { original.data(), 720, 486 }));
            double difference = 0;

            // Pixel 0 of the result is compared with pixel 2160 of the source, the first of its
            // fourth row. The last one, 345599, meets 347759 of 349920, which leaves three rows
            // out at the bottom too. One colour channel is enough here, bits 8 to 15.
            for (size_t i = 0; i < picture.size(); ++i)    // three rows are cut off at the top
                difference += std::abs ((int) (picture[i] >> 8 & 255) - (int) (original[i + 3 * 720] >> 8 & 255));

            // The mean may be off by less than one step of 255, so single pixels may differ by
            // more than that.
            EXPECT_LT (difference / (double) picture.size(), 1) << name;
        }
    }

    // A file that can't be read is reported and gives an empty buffer, so the caller goes on with
    // no samples instead of a null reader. The rate is compared exactly, without a tolerance.
    juce::AudioBuffer<float> samplesOf (const File& file, double expectedRate)
    {
        juce::AudioFormatManager formats;
        formats.registerBasicFormats();
        const std::unique_ptr<juce::AudioFormatReader> reader (formats.createReaderFor (file));
        EXPECT_NE (reader, nullptr) << file.getFullPathName();

        if (reader == nullptr)
            return {};

        EXPECT_EQ (reader->sampleRate, expectedRate);
        juce::AudioBuffer<float> samples ((int) reader->numChannels, (int) reader->lengthInSamples);
        reader->read (&samples, 0, samples.getNumSamples(), 0, true, true);
        return samples;
    }

    void checkSounds (const File& folder)
    {
        const auto same = samplesOf (folder.getChildFile ("DS_0101.wav"), 44100),
            source = samplesOf (sourceOf ("DEMO_SVT_D01", "DS_0101.wav"), 44100);
        // The loop below reads both buffers by one index, so the test must stop here when their
        // lengths differ.
        ASSERT_EQ (same.getNumSamples(), source.getNumSamples());
        EXPECT_EQ (same.getNumChannels(), 2);

        // Nothing was converted in this file, so the samples have to be exactly equal. The second
        // channel is the one compared, and the assertion stops at the first difference instead of
        // reporting thousands.
        for (int i = 0; i < source.getNumSamples(); ++i)
            ASSERT_EQ (same.getSample (1, i), source.getSample (1, i)) << i;

        const auto faster = samplesOf (folder.getChildFile ("DS_0102.aiff"), 48000),
            other = samplesOf (sourceOf ("DEMO_SVT_D01", "DS_0102.wav"), 44100);
        EXPECT_EQ (faster.getNumChannels(), 1);
        // The length follows the ratio of the rates, with the fraction cut off: 44101 samples
        // would become 48001, not 48001.09.
        EXPECT_EQ (faster.getNumSamples(), (int) (other.getNumSamples() * 48000.0 / 44100));
        // After a change of rate and a mix down to one channel, no sample has a partner to be
        // compared with. The loudness over the whole length is compared instead.
        EXPECT_NEAR (faster.getRMSLevel (0, 0, faster.getNumSamples()), other.getRMSLevel (0, 0, other.getNumSamples()), 0.02);
    }

    void checkPictures (const File& folder)
    {
        // The first item is left as it was added, so its layered file has to arrive byte for byte.
        EXPECT_TRUE (folder.getChildFile ("CV0101_LARGE.psd").hasIdenticalContentTo (sourceOf ("DEMO_CVN_D01", "CV0101.psd")));

        const auto flat = media::readStill (folder.getChildFile ("CV0102_LARGE.png")),
            source = media::readStill (sourceOf ("DEMO_CVN_D01", "CV0102_LARGE.png"));
        EXPECT_EQ (flat.width, 1725);
        EXPECT_EQ (flat.height, 1125);
        EXPECT_EQ (flat.pixels, source.pixels);

        const auto matte = media::readStill (folder.getChildFile ("CV0102_LARGE_matte.png"));
        EXPECT_EQ (matte.depth, 24);
        // The matte that was chosen for the second item is the flat picture of the first one, so
        // its pixels are expected here.
        EXPECT_EQ (matte.pixels, media::readStill (sourceOf ("DEMO_CVN_D01", "CV0101_LARGE.png")).pixels);
    }

    const Road roads[]
    {
        { "Swoopets Demo", nullptr, { "DB0101", "DB0102", "DB0103" }, "118 x 88", nullptr, checkMovies, 3 },

        { "Strumvault Demo", "Calm", { "DS_0101", "DS_0102" }, "160 x 120", [] (std::vector<KvBatchItemDS*> items)
        {
            // The first item stays untouched and stands for the plain copy, while the second goes
            // through the conversion. The casts are to references, so an item of another kind
            // throws instead of being passed over.
            items[1]->outputSettings->outputFormat = kFormatAiff;
            dynamic_cast<KvStrumvaultSettings&> (*items[1]->itemSettings).sampleRate = 48000;
            dynamic_cast<KvStrumvaultSettings&> (*items[1]->itemSettings).numOfChannels = 1;
        }, checkSounds, 2 },

        { "Chapelvine Demo", "Show All", { "CV0101_LARGE", "CV0102_LARGE" }, "98 x 62", [] (std::vector<KvBatchItemDS*> items)
        {
            // Without its layered file the second item gives a flat picture and a matte. With the
            // layered file of the first item that makes the three files of this road.
            dynamic_cast<KvQuilloraSettings&> (*items[1]->itemSettings).copyPSD = false;
            dynamic_cast<KvQuilloraProductData&> (*items[1]->productData).matteName = "CV0101_LARGE.png";
        }, checkPictures, 3 },
    };

    // A batch list that is saved and loaded has the same items.
    void checkSavedList (const std::vector<KvBatchItemDS*>& items)
    {
        KvBatchItems saved, loaded;

        // Copies go into the list, so nothing that happens to it here reaches the items that the
        // panel has yet to render.
        for (auto* item : items)
            saved.add (item->createCopy());

        juce::MemoryOutputStream first, second;
        ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (saved, first));
        // The stream reads straight from the memory of the first one, without a copy, so that one
        // must not be written to or end before the list is read.
        juce::MemoryInputStream in (first.getData(), first.getDataSize(), false);
        ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
        ASSERT_EQ (loaded.size(), saved.size());

        for (int i = 0; i < saved.size(); ++i)
        {
            EXPECT_EQ (loaded[i]->productData->getCategoryID(), saved[i]->productData->getCategoryID());
            // The save location is carried over by hand before the second writing, so that it
            // can't make the sizes differ.
            loaded[i]->outputSettings->saveLocation = saved[i]->outputSettings->saveLocation;
        }

        ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (loaded, second));
        // The sizes are compared, not the bytes. A setting that got lost on the way would show as
        // a shorter or longer file.
        EXPECT_EQ (second.getDataSize(), first.getDataSize());
    }
}

TEST_F (Roads, LeadFromTheVolumeToTheFinishedFiles)
{
    window().setSize (1200, 800);
    auto& panel = *KvBatchComponent::getPanel();

    for (const auto& road : roads)
    {
        SCOPED_TRACE (road.volume);
        auto* volume = choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), road.volume);
        ASSERT_NE (volume, nullptr);

        // The search begins at the volume's row, so a category with the same name under another
        // volume isn't taken.
        if (road.category != nullptr)
            choose (*volume, road.category);

        auto* page = KvGuiManager::GetCurrentBrowserUI();
        ASSERT_NE (page, nullptr);
        auto& list = *page->getItemPreview();
        // The loop below asks for items by the index of the expected ones, so a list of another
        // length has to end the test first.
        ASSERT_EQ (list.getNumOfItems(), (int) road.items.size());

        for (size_t i = 0; i < road.items.size(); ++i)
        {
            auto& item = *list.getDataForItem ((int) i);
            EXPECT_EQ (item.productData->getItemID(), road.items[i]);
            PreviewMovie movie;
            // Besides its name, each item needs a preview that can be found and loaded.
            EXPECT_TRUE (movie.load (findPreview (item))) << road.items[i];
        }

        list.selectAllItems();
        send (Event::addToBatch);
        const auto items = panel.getBatchListItems();
        ASSERT_EQ (items.size(), road.items.size());
        const auto folder = test::temporaryFolder();

        for (auto* item : items)
        {
            // The pictures are loaded by a direct call, so their size can be read in the next
            // lines without waiting for the list to be painted.
            item->getBatchImages()->loadImages (*item);
            const auto& picture = item->getBatchImages()->image;
            EXPECT_EQ (String (picture.getWidth()) + " x " + String (picture.getHeight()), road.thumbnail);
            item->outputSettings->saveLocation = folder.getFullPathName();
        }

        if (road.chooseOutput != nullptr)
            road.chooseOutput (items);

        // The list is saved after the output was chosen, so the changed settings pass through the
        // file as well.
        checkSavedList (items);

        {
            // The answers are for this one rendering and end with the block, before the files are
            // counted.
            ModalAnswers answers { { test::rendering, test::renderComplete } };
            send (Event::renderAll);
        }

        // Folders count too, so anything left over beside the finished files makes the number
        // wrong.
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFilesAndDirectories), road.numFiles);
        road.check (folder);
        // Otherwise the next road would find these items in the list as well: three movies and two
        // sounds would be five items where two are expected.
        panel.removeAllBatchItems();
    }
}

// The list shows the clips that he has installed.
TEST_F (Roads, LeadToClipsOfAnotherEditionOnlyWhenTheUserSaysSo)
{
    const auto installed = test::temporaryFolder().getChildFile ("DEMO_SWP_D01/Korvane3/DEMO_SWP_D01.xml"), output = test::temporaryFolder();
    ASSERT_TRUE (installed.create() && installed.replaceWithText ("<product version='1'/>"));
    // The note ties the disc's name to an installed product file whose content is made up here, so
    // the program has reason to ask about another edition.
    noteEdition ("DEMO_SWP_D01", installed);
    // The guard removes the note even when an assertion leaves the test early, so that other tests
    // don't meet the question.
    const juce::ScopeGuard tidying { [] { noteOfEdition ("DEMO_SWP_D01").deleteFile(); } };

    choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Swoopets Demo");
    KvGuiManager::GetCurrentBrowserUI()->getItemPreview()->selectAllItems();
    send (Event::addToBatch);
    auto& panel = *KvBatchComponent::getPanel();
    panel.setOutputLocationToAllItems (output.getFullPathName());
    const int numItems = panel.getBatchListCount();

    // Each call has its own answers, but the count covers everything in the output folder so far.
    // The numbers therefore add up from one rendering to the next.
    const auto render = [&] (std::vector<ModalAnswers::Answer> given)
    {
        const ModalAnswers answers (std::move (given));
        send (Event::renderAll);
        return output.getNumberOfChildFiles (File::findFiles);
    };

    const auto skip = [] (juce::Component& dialog)
    {
        // The text in the dialog has to name the disc that is missing before it is skipped.
        const auto* list = test::find<juce::TextEditor> (dialog);
        EXPECT_TRUE (list != nullptr && list->getText().contains ("Please Insert the disc \"DEMO_SWP_D01\""));
        ModalAnswers::click ("Skip") (dialog);
    };

    const String question = "has another edition of \"Swoopets Demo\"";
    // "No" leads to the request for the disc, and after the skip no file has been written.
    EXPECT_EQ (render ({ test::saying (question, "No"), test::rendering, skip }), 0);
    EXPECT_EQ (render ({ test::saying (question, "Yes"), test::rendering, test::renderComplete }), numItems);
    // The third rendering has no answer ready for the question, as it shouldn't come again. With
    // the three clips of this volume the counts are 0, 3 and 6, so the earlier files are kept
    // beside the new ones.
    EXPECT_EQ (render ({ test::rendering, test::renderComplete }), 2 * numItems) << "he has said it once";
    panel.removeAllBatchItems();
}
