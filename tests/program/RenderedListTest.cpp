// A batch list with an item of every line that renders: made in the browser, kept in a file, and rendered by a program that is started with it.
#include "../roads/Roads.h"
#include "RunningProgram.h"
#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <platform/media/Movie.h>

using juce::File;
using juce::String;

namespace
{
    void makeSmall (KvBatchItemDS& item)
    {
        if (auto* settings = dynamic_cast<KvVideoItemSettings*> (item.itemSettings.get()))
        {
            auto& composition = *settings->composition;
            composition.width = 160;
            composition.height = 120;
            settings->ScaleLayers();
            settings->outPoint = std::min (settings->outPoint, settings->inPoint + 7);

            for (auto* layer : composition.GetAllLayers())
                layer->transformation.opacity.value = 50;
        }
        else if (auto* sound = dynamic_cast<KvAudioItemSettings*> (item.itemSettings.get()))
        {
            sound->sampleRate = 22050;
            sound->numOfChannels = 1;
        }
    }

    struct Entry
    {
        std::vector<const char*> rows;    // of the tree, each below the one before
        const char* item;
        ProductTypes line;                // that renders it
        void (*change) (KvBatchItemDS&) = makeSmall;
    };

    const Entry entries[]
    {
        { { "Swoopets Demo" }, "DB0102", kSwoopets },
        { { "Swoopets HD Demo" }, "SH0101", kSwoopetsHD },
        { { "Livewalls Demo" }, "LW0101", kLivewalls },
        { { "Snapreel Demo" }, "SN0201", kSnapreel },
        { { "Clipvault Demo" }, "CL0101", kClipvault },
        { { "Clipvault HD Demo" }, "CH0101", kClipvaultHD },
        { { "Layerbench Demo" }, "LB0101", kLayerbench },
        { { "Kinetiles Demo" }, "KT0101", kKinetiles },
        { { "Tickfalls Demo", "Tickfalls" }, "TF0101", kKinetilesPro },
        { { "Cutbench Demo", "Sets" }, "CB0103", kCutbench },
        { { "Slidewisps Demo", "HD" }, "SW0101HD", kSlidewisps },
        { { "Animbench Demo" }, "AB0201", kAnimbench },
        { { "Umbralets" }, "UM0101", kUmbralets },
        { { "Noisewell Demo", "Musical", "Chimes" }, "NW0101", kNoisewell },
        { { "Strumvault Demo", "Calm" }, "DS_0101", kStrumvault },
        { { "Layerhum Demo" }, "LH4101_Main", kLayerhum },
        { { "Psalmhum Demo" }, "PH0101_Main", kPsalmhum },
        { { "Tunecrate" }, "TC0101_Sting", kTunecrate },
        { { "Volume 1: Papercuts" }, "PC0101_L_RGB", kQuillora },
        { { "Volume 1: Brushwork" }, "IK0101_LARGE", kInkforms },
        { { "Chapelvine Demo", "Show All" }, "CV0101_LARGE", kChapelvine },
        { { "Cutoutia Demo" }, "CT0101", kCutoutia },
        { { "Shapebench" }, "SB0101", kCutoutia },
        { { "Textures" }, "TX0101", kCutoutia },
        { { "Quillora Collections" }, "QC0101", kCutoutia },
        { { "Grainbench Demo" }, "GB0101", kGrainbench },
        { { "Tz Fonts Demo" }, "TF0104", kTzFonts },
        { { "Moodbench Demo", "HD" }, "MB0101", kCutbench },
        { { "Moodbench Demo", "HD" }, "MB0102", kQuillora },
        { { "Moodbench Demo", "HD" }, "MB0103", kNoisewell },
        { { "Cutbench Sampler" }, "CP0102", kKinetiles },
        { { "Cutbench Sampler" }, "CP0103", kSlidewisps },
    };

    struct Library : Roads
    {
        void TestBody() override {}

        Library()
        {
            window().setSize (1200, 800);
            KvUserPreferences::getInstance()->general().selectedSourceResolutionType = 1;    // else the first figure asks
        }

        static void add (const Entry& entry)
        {
            KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (window())->getRootItem();

            for (auto* name : entry.rows)
                if (row = choose (*row, name); row == nullptr)
                    return;

            test::pumpPosted();
            auto& panel = *KvBatchComponent::getPanel();
            auto& list = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();
            list.selectAllItems();
            const auto count = panel.getBatchListCount();
            String all;

            for (auto* item : list.getSelectedItemsData())
            {
                all << item->productData->getItemID() << " ";

                if (item->productData->getItemID() == entry.item)
                {
                    panel.AddItemsToBatchList ({ item });
                    break;
                }
            }

            ASSERT_EQ (panel.getBatchListCount(), count + 1) << entry.item << " in " << all;
            auto& added = *panel.getBatchListItems().back();
            EXPECT_EQ (added.productData->productType, entry.line) << entry.item;
            entry.change (added);
        }
    };

    String probe (const File& file)
    {
        juce::ChildProcess ffprobe;
        EXPECT_TRUE (ffprobe.start (juce::StringArray { "ffprobe", "-v", "error", "-count_frames", "-show_entries",
                                                        "stream=codec_name,width,height,avg_frame_rate,nb_read_frames,sample_rate,channels,duration", "-of", "csv=p=0", file.getFullPathName() }));
        return ffprobe.readAllProcessOutput().trim().replace ("\n", " | ");
    }

    String findDialog()
    {
        juce::ChildProcess search;
        search.start (juce::StringArray { "xdotool", "search", "--onlyvisible", "--name", "^Korvane 3 - [^P]", "getwindowname" }, juce::ChildProcess::wantStdOut);
        return search.readAllProcessOutput().trim();
    }
}

TEST (RenderedList, HasAnItemOfEveryLine)
{
    const auto folder = desktop::Folders::documents();    // where the items of a list that was opened are rendered to
    const auto list = test::temporaryFolder().getChildFile ("All lines.k3b");

    {
        Library library;

        for (const auto& entry : entries)
            library.add (entry);

        KvDataModel::getInstance()->setBatchListName (list.getFullPathName());
        library.send (Event::saveBatchList);
    }

    ASSERT_TRUE (list.existsAsFile());
    std::cout << "saved " << std::endl;
    const auto start = juce::Time::getMillisecondCounterHiRes();
    RunningProgram program ({ list.getFullPathName(), "-r" });
    String dialog;
    EXPECT_TRUE (test::pumpUntil ([&] { dialog = findDialog(); return dialog.isNotEmpty(); }, 200000));
    EXPECT_EQ (dialog, "Korvane 3 - Info");
    std::cout << "rendered in " << juce::Time::getMillisecondCounterHiRes() - start << std::endl;
    std::ignore = std::system ("import -window root /tmp/wholelist/done.png");
    EXPECT_EQ (program.end(), 0);
    std::cout << program.getOutput() << std::endl;

    auto files = folder.findChildFiles (File::findFiles, true);
    files.sort();

    for (const auto& file : files)
        std::cout << file.getRelativePathFrom (folder) << " " << file.getSize() << ": " << probe (file) << std::endl;

    std::ignore = std::system (("rm -rf /tmp/wholelist/out; cp -r '" + folder.getFullPathName() + "' /tmp/wholelist/out").toRawUTF8());
}
