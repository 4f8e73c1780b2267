// The glyphs of a font: picked from a table, exported one by one, and rebuilt in bulk by those who make them.
#include "PanelControls.h"
#include "PictureFonts.h"
#include <korvane3/batch/RenderProgressWindow.h>
#include <korvane3/products/projects/ChooseProjectAndFolder.h>
#include <korvane3/products/type/TextSettingsPage.h>
#include <korvane3/products/type/converter/FontConverter.h>
#include <korvane3/products/type/export/GlyphExportThread.h>
#include <korvane3/products/type/export/GlyphWizard.h>
#include <korvane3/products/type/export/LiveFontExporter.h>
#include <korvane3/products/type/glyphs/Glyphs.h>
#include <kit/wizard/WzrdDialog.h>
#include <mediagate/OutputSettings.h>
#include <platform/media/Movie.h>
#include <qdfcore/PSDImage.h>
#include <qffcodec/PackageWriter.h>
#include <testkit/Dialogs.h>
#include <csignal>
#include <sys/resource.h>

using Answers = test::ModalAnswers;

namespace
{
    // Runs an export without the wizard's window: prepare() fills in the request, exported() does
    // the work and returns the files, and namesOf() turns them into text that can be compared.
    struct GlyphFonts : PictureFonts
    {
        // Messages are pumped twice, since handling the first ones may post others that have to be
        // done before the caller looks at the result.
        static void press (juce::Component& panel, const char* button)
        {
            named<juce::Button> (panel, button).triggerClick();
            test::pumpPosted();
            test::pumpPosted();
        }

        // As the wizard leaves it
        static GlyphExport& prepare (GlyphExport& wanted, const String& glyphs, int unitSize)
        {
            wanted.glyphs = glyphs;
            wanted.unitSize = unitSize;
            wanted.output.saveLocation = test::temporaryFolder().getFullPathName();
            wanted.output.saveName = "Title";
            // The size of the text has to grow with the unit size: 512 gives 664, and 300 gives
            // about 389.
            wanted.text.editor.SetFontSize (664.0f / 512 * (float) unitSize, 1, false);
            wanted.text.editor.setText (glyphs, false);
            return wanted;
        }

        // Calls run() directly, so the export takes place in the calling thread and is over when
        // this returns. The files are sorted so that tests can rely on their index. After a failed
        // export the result is empty.
        static juce::Array<File> exported (GlyphExport& wanted)
        {
            TzThreadWithProgressWindow window;
            TzFontExportThread thread (wanted, window);
            thread.run();
            auto files = thread.getFolder().findChildFiles (File::findFiles, false);
            files.sort();
            return files;
        }

        static juce::StringArray namesOf (const juce::Array<File>& files)
        {
            juce::StringArray names;

            for (const auto& file : files)
                names.add (file.getFileName());

            return names;
        }
    };
}

TEST_F (GlyphFonts, AreChosenAmongThoseOfTheirKind)
{
    const auto item = take (gala, { "Carnival" });
    const auto shown = [] (const FontChooser& chooser)
    {
        juce::StringArray names;

        for (const auto* each : *chooser.getModel().getItems())
            names.add (each->productData->itemName);

        // Sorted without regard to case, so that the expected strings do not depend on the order
        // in the model.
        names.sort (true);
        return names.joinIntoString (", ");
    };

    FontChooser layouts (FontChooser::layouts);

    // "Show All" starts from the volumes and is the same for both texts. The filter goes by the
    // typeface: it leaves one layout for Riviera and none for Brick.
    for (const auto* volume : { gala, "Tz Fonts Demo" })    // the layout is in the first one's typeface
    {
        layouts.SetCurrentText (&textOf (*take (volume, { volume == gala ? "Riviera" : "Brick" })));
        choose (layouts, "Font Lister", "Show All");
        layouts.RefreshComponent();
        EXPECT_EQ (shown (layouts), "Standard Layouts");
        choose (layouts, "Font Lister", "Show only Matching Layouts");
        EXPECT_EQ (shown (layouts), volume == gala ? "Grand Opening" : "");
    }

    FontChooser fonts (FontChooser::fonts);
    // Selecting a font opens the folder that it lies in, here Workshop with its three fonts, and
    // ".." leads back up. The volume is still the outer one, which getVolume() has to name even
    // inside a folder.
    fonts.UpdateCellsWithSelectedIdAs (fontOf (*find (gala, { "Workshop", "Foundry" })), true);
    EXPECT_EQ (shown (fonts), ".., Foundry, Patchwork, Timber");
    EXPECT_EQ (fonts.getVolume(), gala);
    choose (fonts, "Font Lister", "Show All");
    EXPECT_EQ (shown (fonts), "Gala, Tz Fonts Demo");
    fonts.UpdateCellsWithSelectedIdAs (fontOf (*item), true);
    EXPECT_TRUE (shown (fonts).contains ("Carnival"));
    // With the combo disabled there is nothing to select, and the chooser has to answer with
    // applyBoth.
    fonts.EnableApplyTypeCombo (false);
    EXPECT_EQ (fonts.GetSelectedApplyType(), applyBoth);
}

TEST_F (GlyphFonts, OnesFromTheTableStandInTheTextAndCanBeUndone)
{
    const auto item = take (gala, { "Premiere" }, "Hi");
    auto& page = dynamic_cast<LettrifySettingsUI&> (*facade.getSettingsUI());
    page.preview.setSize (800, 700);
    page.preview.setActiveItem (item.get());
    auto& editor = textOf (*item).editor;
    // The caret stands between the two letters, so "H!\"i" shows that the picked glyphs go in at
    // the caret and not at the end.
    editor.setCaretPosition (1);

    // Makes an answer for the glyph window that picks the first two cells and then clicks the
    // given button, so that Cancel and OK are tried on the same selection.
    const auto pickFirst = [] (const char* button)
    {
        return [=] (juce::Component& window)
        {
            auto& table = *test::find<GlyphsTableComp> (window);
            // The pictures of the glyphs arrive while messages are being pumped. Waiting for one
            // upper and one lower case letter makes sure that the table is filled before it is
            // captured and clicked.
            EXPECT_TRUE (test::pumpUntil ([&] { return table.getImageFor ('A').isValid() && table.getImageFor ('z').isValid(); }));
            test::pumpPosted();
            test::picture (window, "all-glyphs");
            test::clickAt (table, 10, 10);
            // One cell to the right in the same row. The cells follow the character codes, so the
            // two clicks give '!' and then '"'.
            test::clickAt (table, GlyphsTableComp::cellWidth + 10, 10);
            test::pumpPosted();
            EXPECT_EQ (test::find<GlyphsMidContentComponent> (window)->GetText(), "!\"");
            Answers::click (button) (window);
        };
    };

    Answers answers ({ pickFirst ("Cancel"), pickFirst ("OK") });
    press (*page.preview.getPlayer(), "More Options");
    EXPECT_EQ (editor.getText(), "Hi");
    press (*page.preview.getPlayer(), "More Options");
    EXPECT_EQ (editor.getText(), "H!\"i");
    // One step back has to take out both glyphs, as they came in together.
    editor.doUndoRedo (false);
    EXPECT_EQ (editor.getText(), "Hi");
    // The page belongs to the facade, while the item is destroyed at the end of the test, so the
    // page must let go of it first.
    page.preview.setActiveItem (nullptr);
}

TEST_F (GlyphFonts, ATableOfThousandsBeginsWithThoseInView)
{
    constexpr int first = 0x100, number = 20000;
    auto data = std::make_shared<QFontData>();
    data->fullName = "DejaVu Sans";

    // Indexing creates the entry, so this gives the font 20000 characters with consecutive codes
    // from 0x100 on.
    for (int i = 0; i < number; ++i)
        data->characters[first + i].id = first + i;

    GlyphsTableComp table { QFontFace (data) };
    table.setSize (642, 400);
    // At this width 17 cells fit in a row. The division rounds up so that the last, partly filled
    // row counts: 20000 / 17 is 1176.5, which makes 1177 rows.
    EXPECT_EQ (table.getNumRows(), (number + 16) / 17);
    test::find<juce::ListBox> (table)->scrollToEnsureRowIsOnscreen (table.getNumRows() / 4);

    // The row scrolled to is 1177 / 4 = 294. This character has the index 5000 - 17 = 4983 and so
    // lies in row 293, just above it and in view. The one at index 10000 is in row 588, far out of
    // view, and must still be without a picture when the first is ready.
    const int shown = first + number / 4 - 17;
    EXPECT_TRUE (test::pumpUntil ([&] { return table.getImageFor (shown).isValid(); }));
    EXPECT_FALSE (table.getImageFor (first + number / 2).isValid());

    // Not even one cell fits into this width. The table then has to report no rows, although the
    // font still has its characters.
    table.setSize (49, 400);
    EXPECT_EQ (table.getNumRows(), 0);
}

TEST_F (GlyphFonts, AreExportedInEachFormatEachGlyphOnce)
{
    // The signature is what the file has to begin with. Targa has none at its start, and the empty
    // string matches any file. Both Photoshop formats begin alike and are told apart by their
    // layers further down.
    struct Format { outputFormat format; const char* suffix; std::string_view signature; };
    static constexpr Format formats[] { { kFormatPng, ".png", "\x89PNG" }, { kFormatJpeg, ".jpg", "\xff\xd8" },
                                        { kFormatTarga, ".tga", "" }, { kFormatTiff, ".tif", "II" },
                                        { kFormatPhotoshop, ".psd", "8BPS" }, { kFormatBmp, ".bmp", "BM" },
                                        { kFormatLayeredDocument, ".psd", "8BPS" } };

    // Each format is tried with both kinds of font, as they reach the exporter in different ways
    // and name their files differently: "65.png" for an installed one and "g65Title_.png" for one
    // made of pictures.
    for (const bool isInstalled : { false, true })
        for (const auto& [format, suffix, signature] : formats)
        {
            SCOPED_TRACE (String (isInstalled ? "installed " : "pictures ") + String ((int) format));
            const auto item = isInstalled ? take ("Tz Fonts Demo", { "Porcelain" }) : take (gala, { "Premiere" });
            GlyphExport wanted (*item);
            wanted.output.setFormat (format);
            // The A is asked for twice but may give one file only, so three letters make two
            // files. The numbers in their names are the character codes, 65 for A and 66 for B.
            const auto files = exported (prepare (wanted, "AAB", 300));
            EXPECT_EQ (namesOf (files).joinIntoString (" "),
                       isInstalled ? String ("65") + suffix + " 66" + suffix : String ("g65Title_") + suffix + " g66Title_" + suffix);
            ASSERT_EQ (files.size(), 2);

            juce::MemoryBlock bytes[2];

            for (int i = 0; i < 2; ++i)
            {
                ASSERT_TRUE (files[i].loadFileAsData (bytes[i]));
                EXPECT_TRUE (std::string_view ((const char*) bytes[i].getData(), bytes[i].getSize()).starts_with (signature));
            }

            // Two files with the right names could still hold the same glyph.
            EXPECT_TRUE (bytes[0] != bytes[1]);
            const auto& box = wanted.text.getFace()->GetGlyphFor ('A')->box;
            // The box is measured in units of which 2048 make up the unit size. A width of 1024
            // gives 1024 * 300 / 2048 = 150 pixels, and fractions are dropped, as the exporter has
            // to do too.
            const juce::Point<int> size (box.getWidth() * 300 / 2048, box.getHeight() * 300 / 2048);

            // A layered document is judged by its layers here, and the checks of pixels below are
            // passed over. HaveTheEffectsOfTheWholeTextInEachFormat compares its pixels with those
            // of a PNG.
            if (format == kFormatLayeredDocument)
            {
                PSDImage document;
                ASSERT_EQ (document.loadFile (files[0]), 0);
                EXPECT_EQ (juce::Point<int> (document.width, document.height), size);
                EXPECT_EQ (document.layers.size(), isInstalled ? 1u : 3u);    // those that are shown
                continue;
            }

            media::Still still;
            juce::FileInputStream in (files[0]);
            ASSERT_NO_THROW (still = media::readStill (in));
            EXPECT_EQ (juce::Point<int> (still.width, still.height), size);
            const bool isOpaque = format == kFormatJpeg || format == kFormatBmp;
            // Alpha is in the top byte. Formats without transparency read back as 255 throughout,
            // the others have to be clear outside the glyph.
            EXPECT_EQ (still.pixels.front() >> 24, isOpaque ? 255u : 0u);    // a corner
            // At least one pixel has to be opaque and not black, or an empty picture would pass as
            // well.
            EXPECT_TRUE (std::any_of (still.pixels.begin(), still.pixels.end(),
                                      [] (auto p) { return (p >> 24) == 255 && (p & 0xffffff) != 0; }));

            // A small margin is left above 0, because JPEG does not keep values exactly.
            if (isOpaque)
                EXPECT_LT (still.pixels.front() & 0xff, 8u);    // the glyph lies on black
        }
}

TEST_F (GlyphFonts, HaveTheEffectsOfTheWholeTextInEachFormat)
{
    const auto item = take (gala, { "Premiere" });
    GlyphExport wanted (*item);
    wanted.output.imageQuality = ImageQuality::smooth;
    auto shadow = Effect::getEffectByName ("ADBE Drop Shadow");
    shadow->getAttributeAt (3)->SetValue (60.0);
    wanted.text.editor.AddEffect (std::move (shadow), 0);
    wanted.text.editor.AddEffect (Effect::getEffectByName ("ADBE Invert"), 0);
    // The first is the flat PNG, the second the same glyph read from the layered document. They
    // have to agree pixel by pixel, so effects may not be lost or applied twice on either way.
    media::Still whole[2];

    for (int i = 0; i < 2; ++i)
    {
        wanted.output.setFormat (i == 0 ? kFormatPng : kFormatLayeredDocument);
        const auto files = exported (prepare (wanted, "A", 300));
        ASSERT_EQ (files.size(), 1);
        juce::FileInputStream in (files[0]);
        ASSERT_NO_THROW (whole[i] = media::readStill (in));

        // The document is constructed in both rounds but loaded in the second only, where the file
        // has layers.
        if (PSDImage document; i == 1)
        {
            ASSERT_EQ (document.loadFile (files[0]), 0);
            EXPECT_EQ (document.layers.size(), 4u) << "the shadow lies below the three";
        }
    }

    // The loop takes its bounds from the first picture, so equal sizes keep the index valid in the
    // second.
    ASSERT_EQ (whole[0].pixels.size(), whole[1].pixels.size());

    for (size_t i = 0; i < whole[0].pixels.size(); ++i)
    {
        const auto picture = whole[0].pixels[i], document = whole[1].pixels[i];
        // An ASSERT ends the test at the first pixel that differs, where an EXPECT could report
        // thousands.
        ASSERT_EQ (picture >> 24, document >> 24);
        ASSERT_TRUE (picture >> 24 < 255 || picture == document);    // the colours of soft edges are rounded

        // The pixels are stored row by row: in a picture 200 wide, index 405 is x = 5, y = 2.
        const int x = (int) i % whole[0].width, y = (int) i / whole[0].width;
        // A pixel on the rim that is not fully clear means that the shadow would have gone on
        // beyond the picture.
        const bool isAtEdge = x == 0 || y == 0 || x == whole[0].width - 1 || y == whole[0].height - 1;
        ASSERT_TRUE (! isAtEdge || picture >> 24 == 0) << "the shadow is cut off";
    }
}

TEST_F (GlyphFonts, LeaveNothingHalfWrittenWhenTheDiscIsFullOrTheUserCancels)
{
    const auto item = take (gala, { "Premiere" });
    GlyphExport wanted (*item);
    // A write beyond the size limit raises this signal, which by default ends the process. When it
    // is ignored the write just fails, and the exporter sees an error much as on a full disc.
    std::signal (SIGXFSZ, SIG_IGN);
    rlimit usual;
    ASSERT_EQ (getrlimit (RLIMIT_FSIZE, &usual), 0);

    for (const auto format : { kFormatPng, kFormatTiff, kFormatLayeredDocument })
    {
        SCOPED_TRACE ((int) format);
        wanted.output.setFormat (format);
        prepare (wanted, "AB", 500);
        // The limit holds for the whole process, so it is lifted as soon as the message appears.
        // It is lifted again after the export, in case no message came.
        Answers answers ({ [&] (juce::Component& message)
        {
            setrlimit (RLIMIT_FSIZE, &usual);
            test::saying ("Rendering failed. The glyph 'A' could not be exported") (message);
        } });
        // Only the soft limit goes down to 6000 bytes. The hard one stays as it was, because an
        // ordinary process could not raise it again.
        const rlimit small { 6000, usual.rlim_max };
        setrlimit (RLIMIT_FSIZE, &small);
        exported (wanted);
        setrlimit (RLIMIT_FSIZE, &usual);
        // Folders are counted too, so the one made for the glyphs has to be gone along with the
        // unfinished file.
        EXPECT_EQ (File (wanted.output.saveLocation).getNumberOfChildFiles (File::findFilesAndDirectories), 0);
    }

    wanted.output.setFormat (kFormatPng);
    // Nearly all characters of the font at a large size make the export long enough to be stopped
    // on its way.
    prepare (wanted, wanted.text.getFace()->GetAllValidCharacters().removeCharacters (" \n"), 500);
    const auto folder = File (wanted.output.saveLocation).getChildFile ("Title");
    TzThreadWithProgressWindow window;
    TzFontExportThread thread (wanted, window);
    // Started as a real thread, unlike in exported(), because it has to be interrupted from
    // outside while it works.
    thread.startThread();
    // The first finished file shows that the export is under way. Stopping earlier could leave an
    // empty folder and prove nothing.
    EXPECT_TRUE (test::pumpUntil ([&] { return folder.getNumberOfChildFiles (File::findFiles, "*.png") > 0; }));
    // With -1 the wait has no time limit, so the thread leaves at a point of its own choosing and
    // is not killed in the middle of a file.
    EXPECT_TRUE (thread.stopThread (-1));
    // Fewer files than glyphs confirm that the thread was stopped before the end.
    EXPECT_LT (folder.getNumberOfChildFiles (File::findFiles), wanted.glyphs.length());

    // Searched with subfolders and without a filter on the suffix, so a temporary file left behind
    // would also be found, and would fail to load as a picture.
    for (const auto& left : folder.findChildFiles (File::findFilesAndDirectories, true))
        EXPECT_TRUE (juce::ImageFileFormat::loadFrom (left).isValid()) << left.getFileName();

    // This effect brings the export to the message about memory. That way out has to leave neither
    // files nor a folder, just like a failed write.
    wanted.text.editor.AddEffect (Effect::getEffectByName ("Greedy"), -1);
    const Answers answers ({ test::saying ("There is not enough memory.") });
    EXPECT_TRUE (exported (prepare (wanted, "AB", 500)).isEmpty());
    EXPECT_EQ (File (wanted.output.saveLocation).getNumberOfChildFiles (File::findFilesAndDirectories), 0);
}

TEST_F (GlyphFonts, LargeOnesAreMadeOfTheSourcesOnTheDisc)
{
    const auto item = take (gala, { "Riviera" });
    GlyphExport wanted (*item);
    // At this size the export needs the Source folder of the disc, which is not there yet for the
    // first run.
    prepare (wanted, "g", 1200);

    TzThreadWithProgressWindow window;
    TzFontExportThread thread (wanted, window);
    thread.run();    // it asks for the disc
    EXPECT_EQ (thread.getFolder(), File());

    // Copying the folder stands for inserting the disc.
    ASSERT_TRUE (discOf (*item).getChildFile ("Source").copyDirectoryTo (inserted.getChildFile ("Source")));
    // The same object runs a second time, so the first, failed run must leave nothing in it that
    // hinders a new attempt.
    thread.run();
    const auto files = thread.getFolder().findChildFiles (File::findFiles, false);
    ASSERT_EQ (files.size(), 1);
    test::savePicture (juce::ImageFileFormat::loadFrom (files[0]), "exported-glyph");
    EXPECT_EQ (juce::ImageFileFormat::loadFrom (files[0]).getHeight(),
               wanted.text.getFace()->GetGlyphFor ('g')->box.getHeight() * 1200 / 2048);
}

TEST_F (GlyphFonts, BecomeAFontOfMovies)
{
    for (const bool isInstalled : { false, true })
    {
        const auto item = isInstalled ? take ("Tz Fonts Demo", { "Porcelain" }) : take (gala, { "Premiere" });
        GlyphExport wanted (*item);
        // With this flag the exporter writes movies and a description of the font in place of
        // pictures.
        wanted.isForLiveType = true;
        const auto files = exported (prepare (wanted, "AA\"", 500));
        const String a = isInstalled ? "65.mov" : "g65Title_.mov", quote = isInstalled ? "34.mov" : "g34Title_.mov";
        // The repeated A counts once, so there are two movies for the glyphs, Preview.mov and
        // Title.txt. The names carry the codes 65 for A and 34 for the quotation mark.
        EXPECT_EQ (files.size(), 4);
        const auto folder = files[0].getParentDirectory();

        for (const auto& name : { a, quote, String ("Preview.mov") })
        {
            SCOPED_TRACE (name);
            media::MovieReader movie (folder.getChildFile (name));
            const auto& info = movie.info();
            EXPECT_EQ (info.frames, 1);
            EXPECT_EQ (info.depth, 32);
            // The buffer is sized from the movie's own information, since frame() writes straight
            // into it. The glyphs differ in size, and only the preview has a fixed one.
            std::vector<juce::uint32> pixels ((size_t) (info.width * info.height));
            EXPECT_TRUE (movie.frame (0, { pixels.data(), info.width, info.height }));
            EXPECT_TRUE (std::any_of (pixels.begin(), pixels.end(), [] (auto p) { return (p >> 24) == 255; }));

            if (name == "Preview.mov")
                EXPECT_EQ (juce::Point<int> (info.width, info.height), juce::Point<int> (160, 120));
        }

        juce::FileInputStream text (folder.getChildFile ("Title.txt"));
        // readString() stops at a zero byte. The file is a row of such strings, first the head and
        // then one for each glyph, so each call continues where the last one ended.
        const auto head = text.readString();
        EXPECT_TRUE (head.startsWith ("fontname \"Title\"\ndataname \"Title.afd\"\nproxyname \"Title.afp\"\nproxymovie \"Preview.mov\"\n"))
            << head;
        EXPECT_TRUE (head.contains ("\nfontsize 500\n") && head.endsWith ("\ndefaultrandomstart  0 1 frames\n -- Glyphs"));
        EXPECT_TRUE (text.readString().startsWith ("\nglyph \"A\" " + a.quoted() + " "));
        // The quotation mark is put between single quotes, since it would end a name written in
        // double ones. After this string nothing may follow, so the repeated A has no second
        // entry.
        EXPECT_TRUE (text.readString().startsWith ("\nglyph '\"' " + quote.quoted() + " "));
        EXPECT_TRUE (text.isExhausted());

        const auto shared = test::temporaryFolder(), thesis = shared.getChildFile ("thesis");
        // Title.txt is a link to the other file here. begin() has to refuse it, and the size of 0
        // shows that nothing was written through the link.
        ASSERT_TRUE (thesis.create() && thesis.createSymbolicLink (shared.getChildFile ("Title.txt"), false));    // by a colleague
        FontCharacterExporter glyphs (wanted, {});
        EXPECT_FALSE (LiveFontExporter (wanted, glyphs, shared).begin());
        EXPECT_EQ (thesis.getSize(), 0);
    }
}

TEST_F (GlyphFonts, AreChosenInAWizardThatRefusesAFolderThatCannotBeWritten)
{
    const auto item = take (gala, { "Premiere" });
    const auto folder = test::temporaryFolder(), plainFile = folder.getChildFile ("plain");
    ASSERT_TRUE (plainFile.create().wasOk());
    // The location is a plain file, in which no folder can be made, so the first attempt to export
    // has to be refused.
    item->outputSettings->saveLocation = plainFile.getFullPathName();

    // The first answer walks through the pages, checks what they pass on to each other and ends
    // with the attempt that is refused.
    const auto wizard = [&] (juce::Component& window)
    {
        auto& dialog = dynamic_cast<WzrdDialog&> (window);
        const auto show = [&] (int page, const char* picture)
        {
            dialog.body.GoToTabNumber (page);
            test::pumpPosted();
            test::picture (window, picture);
        };

        show (0, "glyph-wizard-size");
        choose (window, "Value CB", "72");
        press (window, "Choose Glyphs");
        auto& field = *test::find<GlyphsMidContentComponent> (window);
        EXPECT_EQ (field.GetText(), "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789");
        auto& letters = named<juce::TextEditor> (field, "Glyphs");
        letters.setText ("AAB", true);
        test::pumpPosted();
        // "All Glyphs" replaces what the field shows, and "Custom Selection" has to bring back the
        // typed "AAB". The own selection is therefore kept while another one is shown.
        press (window, "All Glyphs");
        EXPECT_GT (field.GetText().length(), 3);
        press (window, "Custom Selection");
        EXPECT_EQ (field.GetText(), "AAB");
        show (1, "glyph-wizard-glyphs");
        show (2, "glyph-wizard-export");
        choose (window, "Format Combo", "Layered PSD");
        show (3, "glyph-wizard-summary");
        EXPECT_EQ (dialog.body.tabs.getCurrentTabIndex(), 3);

        // The labels are compared as a whole, so the blank at the end of "500 pixels " belongs to
        // the text.
        for (const auto* text : { "500 pixels ", "Custom Selection", "LayeredPSD", "Lancoz (Best Quality)" })
            EXPECT_NE (test::findComponent (window, [=] (auto& c) { auto* label = dynamic_cast<juce::Label*> (&c); return label != nullptr
                                                                     && label->getText() == text; }), nullptr) << text;

        Answers::click ("Export Now") (window);
    };

    const auto goOn = [&] (juce::Component& message)
    {
        test::saying ("The output location selected for exporting the glyphs does not exist") (message);
        // The location is corrected while the wizard is still open. It has to be read again at the
        // next "Export Now", or the files would not end up in this folder.
        item->outputSettings->saveLocation = folder.getFullPathName();

        // The wizard is the modal window again only after this message has closed. The click is
        // therefore posted and not made here. It leads to the question answered by keepGlyphs.
        juce::MessageManager::callAsync ([] { Answers::click ("Cancel") (*juce::Component::getCurrentlyModalComponent()); });
    };

    const auto keepGlyphs = [] (juce::Component& question)
    {
        // Cancelling the question leaves the wizard open with its glyphs, so the posted click on
        // "Export Now" can try again, this time with a folder that exists.
        test::saying ("the glyphs that you have picked", "Cancel") (question);
        juce::MessageManager::callAsync ([] { Answers::click ("Export Now") (*juce::Component::getCurrentlyModalComponent()); });
    };

    // The answers are used in this order: the wizard, the refusal, the question about the glyphs,
    // the progress window that closes by itself and the final notice.
    Answers answers ({ wizard, goOn, keepGlyphs, test::itEndsByItself, [] (juce::Component& notice)
    {
        // The toggle is looked up by its type and given a name, because named() on the next line
        // searches by name.
        test::findComponent (notice, [] (auto& c) { return dynamic_cast<juce::ToggleButton*> (&c) != nullptr; })->setName ("folder");
        named<juce::ToggleButton> (notice, "folder").setToggleState (false, juce::dontSendNotification);
        test::saying ("Render Complete") (notice);
    } });
    facade.getWizard() (*item);
    // Searched with subfolders, as the export makes a folder of its own. "AAB" again gives two
    // files.
    EXPECT_EQ (folder.findChildFiles (File::findFiles, true, "*.psd").size(), 2);
}

TEST_F (GlyphFonts, WhoseTextureIsMissingAreRefusedBeforeTheWizard)
{
    const auto item = take (gala, { "Palazzo" });
    const auto fill = Fill::allOf (*textOf (*item).composition).at (0);
    const auto name = fill.getFile().getFileNameWithoutExtension();
    // With an empty name the message expected below would not show that the missing texture is
    // named.
    ASSERT_NE (name, "");
    LibraryFills::pointAt (fill, "elsewhere_");
    // A single answer is prepared, for the message, so the wizard itself may not open afterwards.
    const Answers answers ({ test::saying ("Some textures/patterns are either missing or being downloaded. (" + name + ")") });
    facade.getWizard() (*item);

    // Also by where one was that is still named by its place
    LibraryFills::choose (fill, getStandardTextureFolder().getChildFile ("Gone.tzTexture"));
    EXPECT_TRUE (textOf (*item).findProblemOfFont().endsWith (" (Gone)"));
}

// The names come from batch lists, and a stranger's may lead elsewhere.
TEST_F (GlyphFonts, AreLookedForInTheirOwnFolderOnly)
{
    const File catalog (Utilities::getDefaultKorvane3CatalogPath());
    // The first file lies next to the catalogue and the second in a folder inside it. Both do
    // exist, so finding nothing for the first means that it was refused and not that it was
    // absent.
    const auto beside = catalog.getSiblingFile ("Private.phf"), inside = catalog.getChildFile ("A Font/Own.phf");
    ASSERT_TRUE (beside.create().wasOk() && inside.create().wasOk());
    LettrifyProductData font;
    font.isDownloadedContent = true;

    // As a volume, ".." would lead out of the catalogue to the file beside it, so the result has
    // to be empty. "A: Font" is an ordinary volume whose folder is named without the colon, and it
    // must still be found.
    for (const auto& [volume, file, found] : { std::tuple ("..", "Private.phf", File()), { "A: Font", "Own.phf", inside } })
    {
        font.volumeName = volume;
        font.PHFFileName = file;
        EXPECT_EQ (font.getFontFiles().face, found) << volume;
    }

    // These files are in the real catalogue folder and its parent, not in a temporary one, so they
    // have to be taken away again.
    beside.deleteFile();
    inside.getParentDirectory().deleteRecursively();
}

TEST_F (GlyphFonts, ArePackedAnewForThoseWhoMakeThem)
{
    const auto root = test::temporaryFolder();
    const auto files = fontOf (*take (gala, { "Premiere" })).getFontFiles();
    const auto data = root.getChildFile (FontConversion::requiredData);
    ASSERT_TRUE (data.createDirectory().wasOk());
    const auto package = root.getChildFile ("Premiere.tzfont"),
        converted = root.getChildFile (FontConversion::updatedFonts).getChildFile ("Premiere.tzfont");
    ASSERT_TRUE (fontOf (*take (gala, { "Premiere" })).getPreset().copyFileTo (package));
    // The folder for the required data exists but is still empty, so the conversion has to stop
    // with this message before it makes anything.
    EXPECT_EQ (FontConversion().ConvertFonts (root)[0], FontConversion::faceNotFound);

    ASSERT_TRUE (files.face.copyFileTo (data.getChildFile ("Gala.phf"))
                  && files.layerPreview.copyFileTo (data.getChildFile ("LPreview.tzf")));
    ASSERT_TRUE (root.getChildFile ("Broken.tzfont").replaceWithText ("no package"));
    // The result lists the packages that failed. One broken file may not keep the others from
    // being converted.
    EXPECT_EQ (FontConversion { .removesAlternates = true }.ConvertFonts (root).joinIntoString (","), "Broken.tzfont");

    const TextureImporter before (package), after (converted);
    EXPECT_EQ (after.findFault(), "");
    // The new package has to remain the same font to whoever refers to it, so its id and its
    // preset name may not change.
    EXPECT_EQ (after.GetUniqueIdForTzX(), before.GetUniqueIdForTzX());
    EXPECT_EQ (after.getInfo().getStringAttribute ("presetName"), before.getInfo().getStringAttribute ("presetName"));

    for (const auto* name : { "Preset", "Standard" })
        EXPECT_TRUE (after.getPicture (name, QFFContentType::preview).isValid()) << name;

    // The old and the new package are loaded with the same font files, so differences in the
    // layers come from the conversion alone.
    LettrifySettings text, old;
    ASSERT_TRUE (text.loadPackage (converted, files) && old.loadPackage (package, files));
    EXPECT_EQ (text.composition->GetAllLayers().size(), old.composition->GetAllLayers().size() - 1);    // "Chrome" was the other face
    EXPECT_TRUE (text.alternateSets.alternateSets.empty());

    // Only a coloured shadow that is shown counts.
    auto& layer = *old.composition->GetAllLayers().getLast();
    auto& shadow = **std::find_if (layer.GetAllEffects().begin(), layer.GetAllEffects().end(),
                                   [] (auto* effect) { return effect->GetUniqueEffectName() == "ADBE Drop Shadow"; });
    // The shadow does not count as it comes, counts once its colour is red, and no longer counts
    // when its layer is hidden. One thing changes at a time, so each step shows its own effect.
    EXPECT_FALSE (FontConversion::IsContainingDropShadowEffect (old));
    shadow.getAttributeAt (0)->SetValue (juce::Colours::red);
    EXPECT_TRUE (FontConversion::IsContainingDropShadowEffect (old));
    layer.visible = false;
    EXPECT_FALSE (FontConversion::IsContainingDropShadowEffect (old));

    const auto textures = test::temporaryFolder(), oak = textures.getChildFile ("Oak.tzTexture");
    // A copy is converted, so the library's own texture stays as it is. The id is read before the
    // conversion and compared at the end.
    ASSERT_TRUE (File (K4LibraryManager::textures().GetFileFor ("Oak.tzTexture", kStandardContent)).copyFileTo (oak));
    const auto id = TextureImporter (oak).GetUniqueIdForTzX();
    // Answers a file dialog. The folder is set before the name, as the name is looked up in the
    // folder shown, and leaving with 1 stands for the button that accepts.
    const auto choosing = [] (const File& file)
    {
        return [file] (juce::Component& dialog)
        {
            auto& browser = *test::find<juce::FileBrowserComponent> (dialog);
            browser.setRoot (file.getParentDirectory());
            browser.setFileName (file.getFileName());
            dialog.exitModalState (1);
        };
    };

    // The converted font of the first part is deleted, so that finding it at the end proves that
    // the tools made it.
    ASSERT_TRUE (converted.deleteFile() && textures.getChildFile ("Cut off.tzTexture").replaceWithText ("no package"));
    // The answers follow the buttons pressed below. Four tools bring up three choices of a file or
    // folder and two messages, each of which names a file that could not be read.
    Answers answers ({ choosing (package), test::saying ("Broken.tzfont"), choosing (root), choosing (textures),
                       test::saying ("Cut off.tzTexture") });
    FontConverter tools;

    for (const auto* tool : { "Choose Preset", "Convert Fonts", "Fix DropShadow", "Texture Convert" })
        press (tools, tool);

    EXPECT_TRUE (converted.existsAsFile());
    EXPECT_EQ (TextureImporter (oak).findFault(), "");
    EXPECT_EQ (TextureImporter (oak).GetUniqueIdForTzX(), id);
}

TEST_F (GlyphFonts, ThatTheUserHasWhereNewOnesComeAreKept)
{
    const auto root = test::temporaryFolder(), fonts = root.getChildFile ("Fonts");
    const auto data = fonts.getChildFile (FontConversion::requiredData), updated = fonts.getChildFile (FontConversion::updatedFonts),
               converted = updated.getChildFile ("Premiere.tzfont");
    const auto item = take (gala, { "Premiere" });
    const auto& font = fontOf (*item);
    ASSERT_TRUE (data.createDirectory() && font.getFontFiles().face.copyFileTo (data.getChildFile ("Gala.phf"))
                  && font.getFontFiles().layerPreview.copyFileTo (data.getChildFile ("LPreview.tzf"))
                  && font.getPreset().copyFileTo (fonts.getChildFile ("Premiere.tzfont")));

    // Both conversions write to the same folder of updated fonts but start from different places:
    // the first takes the folder with the fonts, the second the one above it.
    for (const auto& [convert, folder] : { std::pair (&FontConversion::ConvertFonts, fonts), { &FontConversion::FixDropShadow, root } })
    {
        const auto users = test::temporaryFolder(), own = users.getChildFile ("Premiere.tzfont");
        // The user's folder takes the place of the output folder and already holds a file with the
        // name of the result. Writing through the link would replace that file.
        ASSERT_TRUE (own.replaceWithText ("mine") && users.createSymbolicLink (updated, false));    // an archive can bring that link
        FontConversion conversion;
        // The report has to name the folder that the link leads to, and the user's file has to
        // keep its content.
        EXPECT_TRUE ((conversion.*convert) (folder).joinIntoString ("\n").contains (users.getFullPathName()));
        EXPECT_EQ (own.loadFileAsString(), "mine");
        // This removes the link only. It has to go, so that the next round can put its own in the
        // same place.
        ASSERT_TRUE (updated.deleteFile());
    }

    // The first round makes the font and the second replaces its own unchanged result, both
    // without setting anything aside. Before the third the file is changed by hand, so it has to
    // be moved out of the way and listed in madeWay with its content intact.
    for (const bool isChanged : { false, false, true })
    {
        ASSERT_TRUE (! isChanged || converted.replaceWithText ("mine"));
        FontConversion conversion;
        EXPECT_EQ (conversion.ConvertFonts (fonts).joinIntoString ("\n"), "");
        EXPECT_EQ (TextureImporter (converted).findFault(), "");
        ASSERT_EQ (conversion.madeWay.size(), isChanged ? 1u : 0u);
        EXPECT_TRUE (! isChanged || conversion.madeWay[0].loadFileAsString() == "mine");
    }

    const auto textures = test::temporaryFolder(), oak = textures.getChildFile ("Oak.tzTexture"), linking = test::temporaryFolder();
    ASSERT_TRUE (File (K4LibraryManager::textures().GetFileFor ("Oak.tzTexture", kStandardContent)).copyFileTo (oak)
                  && textures.createSymbolicLink (linking.getChildFile ("More"), false));
    // The identifier belongs to the file and not to its path, so it would change if the texture
    // were replaced by a newly written one.
    const auto before = oak.getFileIdentifier();
    // The folder given holds nothing but a link to the textures. It has to be reported by its name
    // and not followed.
    EXPECT_TRUE (FontConversion::ConvertTexturesOn (linking)[0].startsWith ("More"));
    EXPECT_EQ (oak.getFileIdentifier(), before);
}

TEST_F (GlyphFonts, TheirMakersCollectTheFilesOfAProject)
{
    const auto file = test::temporaryFolder().getChildFile ("Spot.tzproject");
    PackageWriter writer ("X");
    const String description = "<T ID='Spot'><Software ID='1'/><Sources/><Projects><p ID='Low' Name='Low' "
                               "FileName='Spot.aep'><SourceList/></p></Projects></T>";
    // The length is given in bytes without the closing zero, just as the 7 below is the length of
    // "project".
    writer.add ("TzProject.xml", QFFContentType::xml, { description.toRawUTF8(), description.getNumBytesAsUTF8() });
    // The name has to match the FileName in the description, which is how the project finds its
    // file.
    writer.add ("Spot.aep", QFFContentType::xml, { "project", 7 });
    ASSERT_TRUE (writer.write (file));

    // Two answers serve three calls: the package opens the window for choosing, the file that does
    // not exist brings the message, and the empty file at the end has to be passed over in
    // silence.
    Answers answers ({ [] (juce::Component& window)
    {
        EXPECT_NE (test::find<ProjectChoosingComp> (window), nullptr);
        test::picture (window, "collect-project");
        Answers::click ("Cancel") (window);
    }, test::saying ("holds no project that can be read") });
    FontConverter::collectProject (file);
    FontConverter::collectProject (file.getSiblingFile ("none.tzproject"));
    FontConverter::collectProject ({});
}
