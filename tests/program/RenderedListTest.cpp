// A batch list with items of all lines that render: made in the browser, kept in a file, and rendered by a program that is started with it.
#include "../roads/Roads.h"
#include "RunningProgram.h"
#include <korvane3/addons/PlugInInstallThread.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/data/records/StillSize.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/counts/KvTickfallSettings.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/products/livewalls/Livewalls.h>
#include <korvane3/products/songs/SongSettings.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/remixer/panels/CanvasSizeFields.h>
#include <platform/media/Movie.h>
#include <platform/media/Still.h>
#include <future>
#include <semaphore>

using juce::File;
using juce::String;
using test::ModalAnswers;

namespace
{
    using Item = KvBatchItemDS;

    // The cast is to a reference, so an item with settings of another type throws std::bad_cast
    // instead of being changed in the wrong place. Without a type the item is taken for a video;
    // sounds and some stills need theirs named, as in of<KvAudioItemSettings> (item).
    template <typename Settings = KvVideoItemSettings>
    Settings& of (Item& item)    { return dynamic_cast<Settings&> (*item.itemSettings); }

    KvVideoOutputSettings& output (Item& item)    { return dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings); }

    // Half transparent, so that a lost look shows.
    void makeSmall (Item& item, int width = 160, int height = 90)
    {
        auto& composition = *of (item).composition;
        composition.width = width;
        composition.height = height;

        for (auto* layer : composition.GetAllLayers())
        {
            KvVideoItemSettings::setScaleType (*layer, kAutoScaleToCanvas);
            // Half of 255 is about 128, which opacityOf() turns into 50%. A file that has lost the
            // layers' opacity or its alpha reads 100% instead.
            layer->transformation.opacity.value = 50;
        }

        // Comes after the loop, when the new canvas size and the scale type of every layer are
        // set.
        of (item).ScaleLayers();
    }

    // Keeps frames 2 to 9 of a small item. Both ends count, so 9 - 2 + 1 = 8 frames are left, the
    // "8 at 29.97" of many entries. Sound that goes with them lasts 8 / 29.97 = 0.27 s, written as
    // 0.3 s.
    void cut (Item& item)
    {
        makeSmall (item);
        of (item).inPoint = 2;
        of (item).outPoint = 9;
    }

    // Rate and channels belong to the item's settings, the format to its output settings. The
    // number of bits isn't touched: Noisewell's sounds are expected with 24 (pcm_s24le),
    // Psalmhum's with 16.
    void useSound (Item& item, int rate, int channels, outputFormat format = kFormatWav)
    {
        of<KvAudioItemSettings> (item).sampleRate = (uint32_t) rate;
        of<KvAudioItemSettings> (item).numOfChannels = (uint16_t) channels;
        item.outputSettings->outputFormat = format;
    }

    // One item of the list, with the way to it and what must come out. The change is a plain
    // function pointer, so it takes cut or a lambda without captures. The tab stands last because
    // it has a default and can be left out.
    struct Entry
    {
        std::vector<const char*> rows;    // of the tree, each below the one before
        // Compared with getItemID() of what the browser shows. The files needn't be called after
        // it: NW0101 becomes "Door Chime.wav".
        const char* item;
        ProductTypes line;                // that renders it
        void (*change) (Item&);
        std::vector<const char*> files;   // that it becomes
        int tab = 0;                      // of the line's page
    };

    // The texts must equal, letter for letter, a file's name, a colon and what describe() says. In
    // "KT0101.mov: qtrle 160 x 90 50%, 8 at 29.97 + pcm_s16le 32000 x 2, 0.3 s" that is codec,
    // size, opacity, frames and rate of the picture, then codec, rate, channels and length of the
    // sound. Items are added in this order.
    const Entry entries[] {
        { { "Swoopets Demo" },
          "DB0102",
          kSwoopets,
          [] (Item& i)
          {
              cut (i);
              // The alpha goes into a second movie, so the first one reads 100% although its
              // layers are at 50.
              of (i).renderAlphaSeparately = true;
          },
          { "DB0102.mov: qtrle 160 x 90 100%, 8 at 29.97", "DB0102_alpha.mov: qtrle 160 x 90 100%, 8 at 29.97" } },
        { { "Swoopets HD Demo" },
          "SH0101",
          kSwoopetsHD,
          [] (Item& i)
          {
              cut (i);
              // The sound leaves the movie: the text of the .mov has no part after a plus sign,
              // and a .wav stands beside it.
              output (i).SetTrackOptions (kSoundSeparate);
          },
          { "SH0101.mov: qtrle 160 x 90 50%, 8 at 29.97", "SH0101.wav: pcm_s16le 48000 x 2, 0.3 s" } },
        { { "Livewalls Demo" },
          "LW0102",
          kLivewalls,
          [] (Item& i)
          {
              cut (i);
              // A picture format makes a folder with one file for each frame, hence 8 files. JPEG
              // has no alpha, so half transparent layers read as 100%.
              output (i).setFormat (kFormatJpeg);
              output (i).engineSettings->_shouldPremultiply = true;
          },
          { "LW0102: 8 files, mjpeg 160 x 90 100%" } },
        { { "Snapreel Demo" },
          "SN0201",
          kSnapreel,
          [] (Item& i)
          {
              cut (i);
              // Only the rate differs from the other cut items; there are still 8 frames.
              of (i).SetCompositionFPS (25);
          },
          { "SN0201.mov: qtrle 160 x 90 50%, 8 at 25.00" } },
        { { "Clipvault Demo" },
          "CL0101",
          kClipvault,
          [] (Item& i)
          {
              cut (i);
              // Replaces the in point that cut() has just set, so it must follow it: frames 5 to 9
              // are 5 frames.
              of (i).inPoint = 5;
          },
          { "CL0101.mov: qtrle 160 x 90 50%, 5 at 29.97" } },
        { { "Clipvault HD Demo" },
          "CH0101",
          kClipvaultHD,
          [] (Item& i)
          {
              makeSmall (i);
              // makeSmall() leaves the in and out points alone, so the 48 frames come from the
              // stretch and not from a cut to 8.
              of (i).setStretch (200, i.productData.get());
          },
          { "CH0101.mov: qtrle 160 x 90 50%, 48 at 29.97" } },
        { { "Layerbench Demo" },
          "LB0101",
          kLayerbench,
          [] (Item& i)
          {
              makeSmall (i);
              of (i).setStretch (50, i.productData.get());
          },
          { "LB0101.mov: qtrle 160 x 90 50%, 38 at 30.00" } },
        { { "Kinetiles Demo" },
          "KT0101",
          kKinetiles,
          [] (Item& i)
          {
              cut (i);
              // Other movies here have sound at 48000, so a rate that was ignored would show in
              // the text.
              of (i).audioSampleRate = 32000;
          },
          { "KT0101.mov: qtrle 160 x 90 50%, 8 at 29.97 + pcm_s16le 32000 x 2, 0.3 s",
            "KT0101_matte.mov: qtrle 160 x 90 100%, 8 at 29.97" } },
        { { "Tickfalls Demo", "Tickfalls" },
          "TF0101",
          kKinetilesPro,
          [] (Item& i)
          {
              makeSmall (i);
              // Nothing is cut here, so the counts decide the length: 79 frames at 29.97 are 2.6
              // s, the same as the sound beside them.
              of (i).SetStartCount (2);
              of (i).SetEndCount (1);
          },
          { "TF0101.mov: qtrle 160 x 90 50%, 79 at 29.97 + pcm_s16le 48000 x 2, 2.6 s" } },
        { { "Cutbench Demo", "Sets" },
          "CB0103",
          kCutbench,
          [] (Item& i)
          {
              cut (i);
              // With its only expected source of sound hidden, the movie must have no sound stream
              // at all. MB0101, of the same line, keeps its sound.
              of (i).composition->GetAudioLayerAt (0)->visible = false;
          },
          { "CB0103.mov: qtrle 160 x 90 50%, 8 at 29.97" } },
        { { "Slidewisps Demo", "HD" },
          "SW0101HD",
          kSlidewisps,
          cut,
          { "SW0101HD.mov: qtrle 160 x 90 50%, 8 at 29.97 + pcm_s16le 48000 x 2, 0.3 s",
            "SW0101HD_matte.mov: qtrle 160 x 90 100%, 8 at 29.97" } },
        { { "Animbench Demo" }, "AB0202", kAnimbench, [] (Item& i) { makeSmall (i); }, { "AB0202.mov: qtrle 160 x 90 50%, 45 at 29.97" } },
        { { "Umbralets" }, "UM0101", kUmbralets, cut, { "UM0101.mov: qtrle 160 x 90 50%, 8 at 29.97" } },
        { { "Noisewell Demo", "Musical", "Chimes" },
          "NW0101",
          kNoisewell,
          [] (Item& i) { useSound (i, 22050, 1); },
          { "Door Chime.wav: pcm_s24le 22050 x 1, 3.0 s" } },
        { { "Strumvault Demo", "Calm" },
          "DS_0101",
          kStrumvault,
          [] (Item& i) { useSound (i, 32000, 1, kFormatAiff); },
          { "DS_0101.aiff: pcm_s16be 32000 x 1, 16.0 s" } },
        { { "Layerhum Demo" },
          "LH4101_Main",
          kLayerhum,
          [] (Item& i)
          {
              useSound (i, 22050, 2);
              // Tracks count from 0, so this turns off the second. With the split below, the item
              // becomes a folder of 3 files instead of a single sound.
              of<KvLayerhumSettings> (i).tracks[1].isOn = false;
              dynamic_cast<KvLayerhumOutputSettings&> (*i.outputSettings).splitIntoTracks = true;
          },
          { "LH4101_Main: 3 files, pcm_s16le 22050 x 2, 16.0 s" } },
        { { "Psalmhum Demo" },
          "PH0101_Main",
          kPsalmhum,
          [] (Item& i) { useSound (i, 48000, 1); },
          { "PH0101_Main.wav: pcm_s16le 48000 x 1, 6.0 s" } },
        { { "Tunecrate" },
          "TC0101_Sting",
          kTunecrate,
          [] (Item& i) { useSound (i, 22050, 1, kFormatAiff); },
          { "TC0101_Sting.aiff: pcm_s16be 22050 x 1, 2.0 s" } },
        { { "Volume 1: Papercuts" }, "PC0101_L_RGB", kQuillora, [] (Item&) {}, { "PC0101_L_RGB.psd: psd 1725 x 1125 100%" } },
        { { "Volume 1: Brushwork" },
          "IK0101_LARGE",
          kInkforms,
          [] (Item& i)
          {
              // PC0101_L_RGB above leaves copyPSD as it is and becomes a psd of 1725 x 1125.
              // Turned off, the small composition is rendered to a picture instead.
              of<KvQuilloraSettings> (i).copyPSD = false;
              makeSmall (i, 120, 120);
          },
          { "IK0101_LARGE.png: png 120 x 120 50%", "IK0101_LARGE_matte.png: png 120 x 120 100%" } },
        { { "Chapelvine Demo", "Show All" },
          "CV0101_LARGE",
          kChapelvine,
          [] (Item& i)
          {
              of<KvQuilloraSettings> (i).copyPSD = false;
              makeSmall (i);
              output (i).setFormat (kFormatTiff);
          },
          { "CV0101_LARGE.tif: tiff 160 x 90 50%" } },
        { { "Cutoutia Demo" },
          "CT0101",
          kCutoutia,
          [] (Item& i) { resizeStill (of<CutoutiaSettings> (i), 0.1); },
          { "CT0101.png: png 160 x 160 100%" } },
        { { "Grainbench Demo" }, "GB0101", kGrainbench, [] (Item& i) { makeSmall (i, 100, 80); }, { "GB0101.png: png 100 x 80 50%" } },
        { { "Tz Fonts Demo" },
          "TF0104",
          kTzFonts,
          [] (Item& i)
          {
              // This is a copy, so the changes count only once setCanvas() has put it back.
              auto canvas = of<LettrifySettings> (i).getCanvas();
              canvas.width = 300;
              canvas.height = 200;
              canvas.scaleLayout = true;
              of<LettrifySettings> (i).setCanvas (canvas);
          },
          { "Neon.png: png 300 x 200 100%" } },

        // What becomes an item of another line
        { { "Shapebench" },
          "SB0101",
          kCutoutia,
          [] (Item& i) { resizeStill (of<CutoutiaSettings> (i), 0.1); },
          { "SB0101.png: png 120 x 90 100%" } },
        { { "Textures" },
          "TX0101",
          kCutoutia,
          [] (Item& i) { resizeStill (of<CutoutiaSettings> (i), 0.05); },
          { "TX0101.png: png 80 x 80 100%" } },
        { { "Quillora Collections" },
          "QC0101",
          kCutoutia,
          [] (Item& i)
          {
              resizeStill (of<CutoutiaSettings> (i), 0.1);
              output (i).setFormat (kFormatTarga);
          },
          { "QC0101.tga: targa 160 x 90 100%" } },
        { { "Animbench Demo" },
          "AB0204.png",
          kCutoutia,
          [] (Item& i) { resizeStill (of<CutoutiaSettings> (i), 0.5); },
          { "AB0204.png: png 300 x 200 100%" },
          3 },
        { { "Moodbench Demo", "HD" },
          "MB0101",
          kCutbench,
          cut,
          { "MB0101.mov: qtrle 160 x 90 50%, 8 at 29.97 + pcm_s16le 48000 x 2, 0.3 s" } },
        { { "Moodbench Demo", "HD" }, "MB0102", kQuillora, [] (Item& i) { makeSmall (i); }, { "MB0102.png: png 160 x 90 50%" } },
        { { "Moodbench Demo", "HD" },
          "MB0103",
          kNoisewell,
          [] (Item& i) { useSound (i, 22050, 2); },
          { "Soft Chime.wav: pcm_s24le 22050 x 2, 1.0 s" } },
        { { "Cutbench Sampler" }, "CP0102", kKinetiles, cut, { "CP0102.mov: qtrle 160 x 90 50%, 8 at 29.97" } },
        { { "Cutbench Sampler" },
          "CP0103",
          kSlidewisps,
          cut,
          { "CP0103.mov: qtrle 160 x 90 50%, 8 at 29.97 + pcm_s16le 48000 x 2, 0.3 s" } },
        { { "Quickdeck", "Projects and Templates" }, "PS02", kAnimbench, cut, { "PS02.mov: qtrle 160 x 90 50%, 8 at 29.97" }, 1 },
        { { "Quickdeck", "Projects and Templates" }, "PS03", kSlidewisps, cut, { "PS03.mov: qtrle 160 x 90 50%, 8 at 29.97" }, 1 },
        { { "Quickdeck", "Projects and Templates" },
          "PS04",
          kCutoutia,
          [] (Item& i) { resizeStill (of<CutoutiaSettings> (i), 0.5); },
          { "PS04.png: png 300 x 200 100%" },
          3 },
        { { "Downloads" }, "DL0101", kSwoopets, cut, { "DL0101.mov: qtrle 160 x 90 50%, 8 at 29.97" } },
        { { "Downloads" },
          "DL0301",
          kNoisewell,
          [] (Item& i) { useSound (i, 22050, 1); },
          { "Evening Chime.wav: pcm_s24le 22050 x 1, 5.0 s" } },
    };

    // The browser's side of the tests: add() finds an item in the window and puts it on the batch
    // list, and send() then saves that list. It lives in a block of its own in each test, so it is
    // gone before the program is started.
    struct Library : Roads
    {
        // Does nothing; it is there so that a Library can be made as an ordinary object inside a
        // test.
        void TestBody() override {}

        Library()
        {
            window().setSize (1200, 800);
            KvUserPreferences::getInstance()->general().selectedSourceResolutionType = 1;    // else the first figure asks
        }

        // Once in a home: later the program has questions.
        static void installPackages()
        {
            const auto contents = getDemoDiscs().getParentDirectory();

            const AddOnPackage package (contents.getChildFile ("Samples/Elements/Paper Scraps.tzproject"));
            PlugInInstallThread install (package, { Utilities::getDefaultKorvane3CatalogPath() });
            // Called directly rather than started as a thread, so the result can be asked for on
            // the next line.
            install.run();
            EXPECT_TRUE (install.hasInstalled()) << install.getMessage();

            // Must be there before open(), which brings up the dialogs that these answers are for.
            ModalAnswers answers { { test::rendering, ModalAnswers::click ("Copy"), test::rendering, test::rendering } };
            OpenedDocument::open (contents.getChildFile ("Packages/Paper Lanterns.tzd").getFullPathName());
        }

        // Walks down the tree, picks the item by its ID, adds it to the batch list and changes it.
        // A failed ASSERT leaves only this function, so the test goes on with the next entry and
        // the files of this one are missed at the end.
        static void add (const Entry& entry)
        {
            // Puts the item's ID into each failure below, as the same lines run for all entries.
            SCOPED_TRACE (entry.item);
            KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (window())->getRootItem();

            // Each name is looked for below the row that was found before it, so the order of the
            // rows matters. A row that isn't found ends the attempt.
            for (auto* name : entry.rows)
                if (row = choose (*row, name); row == nullptr)
                    return;

            test::pumpPosted();

            // Tab 0 is taken as the one already shown. The entries with 1 or 3 need another one,
            // such as 3 for the still AB0204.png among the items of Animbench.
            if (entry.tab > 0)
                K4BrowserController::GetInstance()->chooseTab (entry.tab);

            // Until loading is over the list may lack the item that is looked for.
            EXPECT_TRUE (test::pumpUntil ([] { return ! K4BrowserController::GetInstance()->isLoading(); }));
            auto& panel = *KvBatchComponent::getPanel();
            auto& list = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();
            // The preview tells only what is selected, so everything is selected to get all that
            // it shows.
            list.selectAllItems();
            const auto shown = list.getSelectedItemsData();
            const auto found = std::ranges::find_if (shown, [&] (auto* item) { return item->productData->getItemID() == entry.item; });
            juce::StringArray ids;

            for (auto* item : shown)
                ids.add (item->productData->getItemID());

            // The IDs that were shown instead are printed, to tell a wrong row or tab from a wrong
            // ID.
            ASSERT_NE (found, shown.end()) << ids.joinIntoString (" ");
            const auto count = panel.getBatchListCount();
            panel.AddItemsToBatchList ({ *found });
            // Exactly one more: otherwise back() below could be the item of an earlier entry,
            // which would then be changed twice.
            ASSERT_EQ (panel.getBatchListCount(), count + 1);
            auto& added = *panel.getBatchListItems().back();
            // The line needn't be that of the chosen row: SB0101 is found under Shapebench and
            // becomes an item of Cutoutia.
            EXPECT_EQ (added.productData->productType, entry.line);

            // The cast gives null for items without video settings, such as sounds, and they skip
            // this check.
            if (constexpr int missing = 2; const auto* video = dynamic_cast<const KvVideoItemSettings*> (added.itemSettings.get()))
                EXPECT_NE (video->previewState, missing);

            // Comes last, so the checks above see the item just as the browser made it.
            entry.change (added);
        }
    };

    // Gives the highest alpha in a picture, rounded to tens: 128 / 25.5 is 5.02, so "50%", and 255
    // gives "100%". Rounding hides small differences between codecs. Adds " dark" if no pixel's
    // green reaches 64; no entry expects that word, so a black picture fails the test.
    String opacityOf (const juce::XmlElement& stream, const File& file)
    {
        media::Still picture;

        // A single frame is read as a still, anything longer as a movie.
        if (stream.getIntAttribute ("nb_read_frames") == 1)
        {
            picture = media::readStill (file);
        }
        else
        {
            media::MovieReader movie (file);
            picture.width = movie.info().width;
            picture.height = movie.info().height;
            picture.pixels.resize ((size_t) (picture.width * picture.height));
            // The middle frame, as the first may still be empty or fading in: number 4 of 8.
            EXPECT_TRUE (movie.frame (movie.info().frames / 2, picture.view()));
        }

        int alpha = 0, light = 0;

        for (const auto pixel : picture.pixels)
        {
            alpha = std::max (alpha, (int) (pixel >> 24));
            light = std::max (light, (int) (pixel >> 8 & 255));
        }

        return String (10 * juce::roundToInt (alpha / 25.5)) + "%" + (light < 64 ? " dark" : "");
    }

    // Takes a sound for silent if no sample is louder than 600 of 32768, about 2%, so faint noise
    // doesn't count as sound. No entry expects " silent".
    bool isSilent (const File& file)
    {
        media::SoundReader sound (file);
        // Room for 20 seconds, more than the longest expected sound of 16. At 48000 and two
        // channels that is 960000 frames or 1920000 samples.
        const int frames = 20 * sound.sampleRate();
        std::vector<juce::int16> samples ((size_t) (sound.channels() * frames));
        // read() counts in frames, the buffer in samples, hence the factor. Only the part that was
        // filled is looked at.
        const auto read = sound.read (samples.data(), frames) * sound.channels();
        return std::none_of (samples.begin(), samples.begin() + read, [] (int sample) { return std::abs (sample) > 600; });
    }

    // What another program finds in a file, how opaque the picture in its middle is, and whether it can be heard.
    String describe (const File& file)
    {
        if (file.isDirectory())
        {
            auto files = file.findChildFiles (File::findFiles, false);
            // A folder's files come in no certain order; sorted, the first one is the same in each
            // run.
            files.sort();
            return String (files.size()) + " files, " + describe (files.getFirst());
        }

        juce::ChildProcess ffprobe;
        // -count_frames makes ffprobe decode the whole file and fill in nb_read_frames, so the
        // number is that of frames that can really be read and not what the header claims.
        EXPECT_TRUE (ffprobe.start (juce::StringArray { "ffprobe", "-v", "error", "-threads", "1", "-count_frames", "-show_streams", "-of",
                                                        "xml", file.getFullPathName() }));
        const auto found = juce::parseXML (ffprobe.readAllProcessOutput());
        juce::StringArray parts;

        // Equals no expected text, so a file that ffprobe can't make sense of is reported under
        // its name.
        if (found == nullptr || found->getChildByName ("streams") == nullptr)
            return "unreadable";

        for (const auto* stream : found->getChildByName ("streams")->getChildIterator())
        {
            // An attribute that is absent gives an empty string, so a stream without it yields a
            // text that doesn't match rather than a crash.
            const auto value = [&] (const char* name) { return stream->getStringAttribute (name); };
            // A fraction such as "30000/1001". getDoubleValue() stops at the slash and gives
            // 30000, which is divided by the 1001 after it: 29.97. Stills leave the rate out.
            const auto rate = value ("avg_frame_rate");

            if (value ("codec_type") == "audio")
                parts.add (value ("codec_name") + " " + value ("sample_rate") + " x " + value ("channels") + ", "
                           + String (value ("duration").getDoubleValue(), 1) + " s"
                           + (isSilent (file) ? " silent" : ""));
            else
                parts.add (value ("codec_name") + " " + value ("width") + " x " + value ("height") + " " + opacityOf (*stream, file)
                             + (value ("nb_read_frames") == "1" ? String() : ", " + value ("nb_read_frames") + " at "
                                + String (rate.getDoubleValue() / rate.fromFirstOccurrenceOf ("/", false, false).getDoubleValue(), 2)));
        }

        return parts.joinIntoString (" + ");
    }

    // The title of a visible window of the program whose part after the dash doesn't begin with P,
    // or an empty string while there is none. Only the standard output is read, so complaints of
    // xdotool aren't taken for a title.
    String findDialog()
    {
        juce::ChildProcess search;
        search.start (juce::StringArray { "xdotool", "search", "--onlyvisible", "--name", "^Korvane 3 - [^P]", "getwindowname" },
                      juce::ChildProcess::wantStdOut);
        return search.readAllProcessOutput().trim();
    }
}

TEST (RenderedList, HasItemsOfAllLines)
{
    const auto folder = desktop::Folders::documents();    // where the items of a list that was opened are rendered to
    folder.deleteRecursively();
    const auto list = test::temporaryFolder().getChildFile ("All lines.k3b");

    {
        Library library;
        library.installPackages();

        for (const auto& entry : entries)
            library.add (entry);

        // Saving takes the path from here, so the name must be set before the event is sent.
        KvDataModel::getInstance()->setBatchListName (list.getFullPathName());
        library.send (Event::saveBatchList);
    }

    ASSERT_TRUE (list.existsAsFile());
    RunningProgram program ({ list.getFullPathName(), "-r" });
    String dialog;
    EXPECT_TRUE (test::pumpUntil ([&]
    {
        // Each try starts another process, so there is a pause between them.
        juce::Thread::sleep (100);
        dialog = findDialog();
        return dialog.isNotEmpty();
    }, 300000));
    // Any dialog that findDialog() can see ends the wait, so an unexpected one shows up here by
    // its title and not as five minutes of silence.
    EXPECT_EQ (dialog, "Korvane 3 - Info") << program.getOutput();
    EXPECT_EQ (program.end(), 0);

    // These are faults that the rendered files don't show. The thread sanitizer makes the program so slow that a sound device is left
    // behind as one that hangs.
    for (auto* fault : { "The skin has no picture", "No application is registered", "Leaked objects", "JUCE Assertion" })
        if (! (__has_feature (thread_sanitizer) && program.getOutput().contains ("Leaked objects")))
            EXPECT_FALSE (program.getOutput().contains (fault)) << program.getOutput();

    juce::StringArray expected;

    for (const auto& entry : entries)
        for (auto* file : entry.files)
            expected.add (file);

    // Doesn't look into folders: a sequence counts as one output, and describe() opens it.
    const auto outputs = folder.findChildFiles (File::findFilesAndDirectories, false);
    std::vector<std::future<String>> found;
    // A thread is started for each output, but only eight of them may run ffprobe and read files
    // at a time.
    std::counting_semaphore atOnce (8);

    for (const auto& file : outputs)
        found.push_back (std::async (std::launch::async, [file, &atOnce]
        {
            atOnce.acquire();
            const juce::ScopeGuard release { [&] { atOnce.release(); } };

            // An exception becomes a text with a comma after the name where the expected ones have
            // a colon. So it matches none of them and is printed with the size of the file.
            try { return file.getFileName() + ": " + describe (file); }
            catch (const std::exception& e) { return file.getFileName() + ", " + String (file.getSize()) + " bytes: " + e.what(); }
        }));

    // Takes every future, which also means that no task still uses the semaphore when the test
    // returns.
    for (auto& output : found)
    {
        const auto file = output.get();
        EXPECT_TRUE (expected.contains (file)) << file;
        // What was found is struck off, so a second output with the same text would fail, and what
        // remains is what was never rendered.
        expected.removeString (file);
    }

    // Compared as text, so that a failure lists the missing files by name.
    EXPECT_EQ (expected.joinIntoString ("\n"), "");
}

// The desktop asks nobody about a sequence that has been growing for days.
TEST (RenderedList, LeavesThePicturesThatAreThereWhenTheSessionEnds)
{
    const auto folder = desktop::Folders::documents(), list = test::temporaryFolder().getChildFile ("Frames.k3b");
    folder.deleteRecursively();

    {
        Library library;
        // Neither cut nor made small, so that the render is still at work when the program is told
        // to end. Its files are left empty because nothing here reads them.
        library.add ({ { "Swoopets Demo" }, "DB0101", kSwoopets, [] (Item& item) { output (item).setFormat (kFormatPng); }, {} });
        KvDataModel::getInstance()->setBatchListName (list.getFullPathName());
        library.send (Event::saveBatchList);
    }

    // The user isn't asked about this one either: its message waits for the end of the render.
    const File damaged (Utilities::GetPreferenceFilePath() + "/InstallSessions.xml");
    // Breaks off inside a tag, so it can't be parsed as XML.
    ASSERT_TRUE (damaged.replaceWithText ("<products><pro"));

    // With 0 hidden files count as well, with ignoreHiddenFiles only the visible ones. It searches
    // subfolders too, since a sequence gets a folder of its own.
    const auto countPictures = [&] (int what) { return folder.findChildFiles (File::findFiles | what, true, "DB0101*.png").size(); };
    RunningProgram program ({ list.getFullPathName(), "-r" });
    EXPECT_TRUE (test::pumpUntil ([&] { return countPictures (0) > 3; }, 60000)) << program.getOutput();
    // Asked while the render is running: the fault has to be in the output although no dialog has
    // held up the pictures.
    EXPECT_TRUE (program.getOutput().contains (damaged.getFullPathName() + " could not be read")) << program.getOutput();
    EXPECT_EQ (program.end(), 0);
    // After the end at least four pictures must be there under visible names.
    EXPECT_GT (countPictures (File::ignoreHiddenFiles), 3);
    // The pictures lie in the documents folder and not in a temporary one, so the test clears them
    // away itself.
    folder.deleteRecursively();
}
