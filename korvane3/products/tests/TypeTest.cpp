#include "LineRoad.h"
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/CheckBeforeRender.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/products/type/FontLists.h>
#include <korvane3/products/type/TzFonts.h>
#include <kit/ProductNumbers.h>
#include <motionstage/scene/MostLayers.h>
#include <platform/desktop/FontInstall.h>
#include <qdfcore/PSDImage.h>
#include <qffcodec/PackageWriter.h>
#include <testkit/Dialogs.h>
#include <testkit/NewFont.h>

using juce::File;

// googletest builds a new fixture for each test, so items and settings changed by one test don't
// reach the next through it.
struct Type : LineRoad
{
    // The facade has a default initialiser, so it is already bound when this body asks it for the
    // list.
    Type()    { items = list (facade, "Tz Fonts Demo", "1"); }

    // Gives the listed item its settings, without which textOf and outputOf have nothing to cast.
    // The reference points to an item that the list owns, so it must not be used after a test has
    // assigned another list to items.
    KvBatchItemDS& prepare (int index)
    {
        auto& item = *(*items)[index];
        addSettings (facade, item);
        return item;
    }

    // The cast to a reference throws std::bad_cast if the settings are of another line, so a wrong
    // item fails its test at once instead of passing on a null pointer.
    static LettrifySettings& textOf (const KvBatchItemDS& item)
    {
        return dynamic_cast<LettrifySettings&> (*item.itemSettings);
    }

    static LettrifyItemOutputSettings& outputOf (const KvBatchItemDS& item)
    {
        return dynamic_cast<LettrifyItemOutputSettings&> (*item.outputSettings);
    }

    // Draws the text straight from its editor, without renderer or file. Tests use it to compare
    // looks before and after a change.
    static juce::Image draw (LettrifySettings& text)
    {
        std::atomic<double> progress { 0 };
        return text.editor.GetRenderedImage (progress, false, false);
    }

    // One that is new to the machine.
    static File addToCatalog (int id, const char* font)
    {
        const auto file = test::newFont (font);
        // The catalogue needs two rows for a font, joined by the itemId: this one has the folder,
        // the next one the name of the file in it.
        addRow ("Tz_Download_Contents", { { "itemId", id }, { "displayName", font }, { "contentType", "ttf" }, { "VID", "Fonts" },
                                          { "source_folder_path", file.getParentDirectory().getFullPathName() } });
        addRow ("Tz_Additional_Contents", { { "itemId", id }, { "fileName", file.getFileName() } });
        return file;
    }

    // How many pixels have about this colour.
    static int count (const juce::Image& picture, juce::Colour colour)
    {
        // A pixel counts only if it is fully opaque and each channel is less than 12 away, so soft
        // edges drop out. For brick, whose red is 224, a red from 213 to 235 passes. The channels
        // are promoted to int before they are subtracted, so a negative difference doesn't wrap
        // round.
        int found = 0;

        for (int y = 0; y < picture.getHeight(); ++y)
            for (int x = 0; x < picture.getWidth(); ++x)
                if (const auto p = picture.getPixelAt (x, y); p.getAlpha() == 255 && std::abs (p.getRed() - colour.getRed()) < 12
                                                               && std::abs (p.getGreen() - colour.getGreen()) < 12
                                                               && std::abs (p.getBlue() - colour.getBlue()) < 12)
                    ++found;

        return found;
    }

    KvFacade& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts);
    std::unique_ptr<KvBatchItems> items;
    // Brick is the colour of the letters of the first item. Porcelain is near it in red, 232
    // against 224, but far off in green, 238 against 96, so no pixel can count as both.
    const juce::Colour brick { 0xffe0603a }, porcelain { 0xffe8eef4 };
};

TEST_F (Type, IsListedTypedAndRenderedInTheLookOfItsLetters)
{
    ASSERT_EQ (items->size(), 14);    // with the folders of the user's own
    auto& item = prepare (0);
    EXPECT_EQ (textOf (item).editor.getText(), "Tz Fonts Demo");
    // A short text of two letters gives a known number of layers further down.
    textOf (item).editor.setText ("Hi");
    outputOf (item).saveName = "greeting";

    ASSERT_TRUE (facade.getItemRenderer()->renderItem (item));
    // The path is that of the latest rendering, so it has to be asked for again after the second
    // one below.
    const File file (facade.getItemRenderer()->GetOutputFilePath());
    EXPECT_EQ (file.getFileName(), "greeting.png");
    const auto picture = juce::ImageFileFormat::loadFrom (file);
    EXPECT_EQ (picture.getBounds(), juce::Rectangle<int> (1000, 1000));
    EXPECT_GT (count (picture, brick), 5000);
    // The corner lies outside the letters; no alpha there means that the canvas is saved without a
    // background.
    EXPECT_EQ (picture.getPixelAt (990, 990).getAlpha(), 0);

    outputOf (item).setFormat (kFormatLayeredDocument);
    // With this type each letter gets a layer of its own.
    outputOf (item).psdRenderingType = CgTextRenderer::glyphsInOrder;
    ASSERT_TRUE (facade.getItemRenderer()->renderItem (item));
    PSDImage document;
    ASSERT_EQ (document.loadFile (File (facade.getItemRenderer()->GetOutputFilePath())), 0);
    EXPECT_EQ (document.layers.size(), 3u);    // the background and two letters
}

namespace
{
    // Stands for an effect that runs out of memory. It throws what a failed allocation would
    // throw, so the test needs no huge canvas and doesn't depend on the machine.
    struct Greedy : Effect    // other tests know it by its name
    {
        Greedy() : Effect ({ "Greedy", "Greedy" }) {}
        void render (Canvas&, const FrameContext&) override    { throw std::bad_alloc(); }
    };

    // Constructed before main runs, so the effect can be found by name as soon as the first test
    // starts.
    const Effect::Registration<Greedy> registration;
}

// One renderer serves both items, so whatever the failed rendering left behind in it would reach
// the next one. Each format is tried, as the failure has to be cleared up in both.
TEST_F (Type, ThatHadNoMemoryLeavesNothingToTheNextOne)
{
    auto &large = prepare (0), &next = prepare (1);
    textOf (large).editor.AddEffect (Effect::getEffectByName ("Greedy"), -1);
    // Only the next item saves to this folder. The check of the path below thus proves that it
    // belongs to the next item and wasn't kept from the failed one.
    next.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    auto& renderer = *facade.getItemRenderer();

    for (const auto format : { kFormatPng, kFormatLayeredDocument })
    {
        // Only the failing item changes its format; the next one keeps its own in both rounds.
        outputOf (large).setFormat (format);
        EXPECT_FALSE (renderer.renderItem (large));
        EXPECT_TRUE (renderer.renderItem (next));
        EXPECT_TRUE (File (renderer.GetOutputFilePath()).existsAsFile());
        EXPECT_TRUE (File (renderer.GetOutputFilePath()).isAChildOf (File (next.outputSettings->saveLocation)));
    }
}

TEST_F (Type, IsNotRenderedWithoutThePictureBehindIt)
{
    auto& item = prepare (0);
    auto& editor = textOf (item).editor;
    // The file doesn't exist yet. It is written only at the end, so the same path is first missing
    // and then readable.
    const auto picture = test::temporaryFolder().getChildFile ("Beach.png");
    editor.SetBackgroundImagePath (picture.getFullPathName());
    EXPECT_EQ (facade.refusal (item), "") << "it isn't shown";

    // From here on the picture is part of what is rendered, and a missing file becomes a reason to
    // refuse the item.
    editor.SetBackgroundStatus (imageBackground);
    EXPECT_TRUE (facade.refusal (item).endsWith ("cannot be rendered. The picture behind it, Beach.png, is missing or can't be read."));

    test::Picture sand (8, 8);
    media::writeStill (picture, juce::ByteOrder::bigEndianInt ("PNGf"), sand.view(), {});
    // Nothing was set or loaded again in between, so the refusal must look at the file each time
    // and not remember its earlier answer.
    EXPECT_EQ (facade.refusal (item), "") << "it has come back";
}

// A picture of 60 x 20 fitted into a canvas of 60 x 60 keeps its size and lies in the middle, in
// rows 20 to 39. So (1, 30) is covered and (30, 5) is empty. Stretched or enlarged to fill the
// canvas it would cover both points; at the upper edge it would cover only the second.
TEST_F (Type, ThePictureBehindItLiesWhereItWasPut)
{
    auto& text = textOf (prepare (0));
    test::Picture sand (60, 20);
    std::fill (sand.words.begin(), sand.words.end(), 0xffffffff);
    const auto picture = test::temporaryFolder().getChildFile ("Beach.png");
    media::writeStill (picture, juce::ByteOrder::bigEndianInt ("PNGf"), sand.view(), {});
    text.editor.setText ("");
    text.editor.SetCanvasSize (60, 60, false);
    text.editor.SetBackgroundImagePath (picture.getFullPathName());
    text.editor.SetBackgroundStatus (imageBackground);
    text.backgroundScaling = LettrifySettings::fitPicture;

    const auto alphaAt = [] (const LettrifySettings& shown, int x, int y)
    {
        // The canvas starts out cleared, so any alpha found in it comes from the background
        // picture.
        juce::Image canvas (juce::Image::ARGB, 60, 60, true);
        shown.editor.GetBGImage (canvas, false);
        return (int) canvas.getPixelAt (x, y).getAlpha();
    };

    LettrifySettings loaded;
    // Loading the settings keeps the path and the scaling but doesn't read the picture; that waits
    // for Load.
    ASSERT_TRUE (loaded.LoadFromXml (text.GetXml (true).get(), true));
    EXPECT_FALSE (loaded.editor.GetBGImage().isValid()) << "a list can have hundreds";
    loaded.editor.Load();    // as the canvas does
    EXPECT_EQ (alphaAt (loaded, 1, 30), 255);
    EXPECT_EQ (alphaAt (loaded, 30, 5), 0);

    auto& pasted = textOf (prepare (1));
    // The paste has to bring the picture along with its place, as Load isn't called for the pasted
    // text.
    pasted.pasteSettings (loaded);
    EXPECT_EQ (alphaAt (pasted, 1, 30), 255);
    EXPECT_EQ (alphaAt (pasted, 30, 5), 0);

    // Another background leaves it out of all files.
    pasted.editor.setText ("Hi");
    pasted.editor.SetBackgroundStatus (colourBackground);
    EXPECT_EQ (alphaAt (pasted, 1, 30), 0);
    // This is the item whose text was pasted into above, so the document is made from those
    // settings.
    outputOf (*(*items)[1]).setFormat (kFormatLayeredDocument);
    outputOf (*(*items)[1]).psdRenderingType = CgTextRenderer::glyphsInOrder;
    ASSERT_TRUE (facade.getItemRenderer()->renderItem (*(*items)[1]));
    PSDImage document;
    ASSERT_EQ (document.loadFile (File (facade.getItemRenderer()->GetOutputFilePath())), 0);
    // The background and the two letters of "Hi"; the picture would make a fourth layer.
    EXPECT_EQ (document.layers.size(), 3u);
}

TEST_F (Type, KeepsItsWordsAndLookInBatchLists)
{
    auto& item = prepare (0);
    auto& text = textOf (item);
    text.editor.setText ("Saved");
    text.editor.SetCanvasSize (600, 300, false);
    text.resolution = 150;
    const auto before = draw (text);

    KvBatchItems stored, loaded;
    // The new list takes over what it is given. The item still belongs to items, so a copy goes
    // in; otherwise two lists would delete the same item.
    stored.add (item.createCopy().release());
    juce::MemoryOutputStream file;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (stored, file));
    // The memory block is a temporary that ends with this statement, so the stream has to keep a
    // copy of its own, which is what true asks for.
    juce::MemoryInputStream in (file.getMemoryBlock(), true);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
    ASSERT_EQ (loaded.size(), 1);

    auto& copy = textOf (*loaded[0]);
    EXPECT_EQ (copy.editor.getText(), "Saved");
    EXPECT_EQ (copy.resolution, 150);
    const auto after = draw (copy);
    // The same bounds show that canvas and resolution came back, and the same number of brick
    // pixels that font, size and words did.
    ASSERT_EQ (after.getBounds(), before.getBounds());
    EXPECT_EQ (count (after, brick), count (before, brick));
}

TEST_F (Type, KeepsWhatTheUserAddsToTheFullestLook)
{
    auto& item = prepare (0);
    auto& text = textOf (item);
    text.editor.setText ("Saved");
    auto& layer = *text.composition->GetLayerAt (0);

    // Adds until there is one effect more than the limit, first in a layer and then for the whole
    // text. If loading cut either list at the limit, one effect would be lost. The loops end only
    // because AddEffect itself doesn't stop at the limit.
    while (layer.GetNumberOfEffects() <= mostEffectsOfALayer)
        layer.AddEffect (Effect::getEffectByName ("ADBE Invert"));

    while (text.editor.GetNoOfEffects() <= mostEffectsOfALayer)
        text.editor.AddEffect (Effect::getEffectByName ("ADBE Invert"), -1);

    const auto again = saveAndLoad (item);
    EXPECT_EQ (textOf (*again).composition->GetLayerAt (0)->GetNumberOfEffects(), mostEffectsOfALayer + 1);
    EXPECT_EQ (textOf (*again).editor.GetNoOfEffects(), mostEffectsOfALayer + 1);
}

TEST_F (Type, LooksBringEffectsThatNoMenuOffers)
{
    // The names are struck off as the looks turn out to use them. What is left at the end is named
    // by the last check, so a failure says which effects no look has brought.
    juce::StringArray missing { "ADBE Pro Levels", "ADBE Channel Blur", "ADBE Blend", "CC Composite", "ADBE Remove Color Matting",
                                "ADBE Set Channels",
                                "ADBE Set Matte2", "ADBE Displacement Map", "ADBE GROW BOUNDS" };

    for (int i = 3; i <= 10; ++i)    // behind two plain ones and a folder
    {
        auto& text = textOf (prepare (i));
        text.editor.setText ("H");
        text.editor.SetCanvasSize (600, 600, false);
        // Must be drawn before the loop below switches the effects off, as both pictures come from
        // the same text.
        const auto withEffects = draw (text);

        for (auto* layer : text.composition->GetAllLayers())
            for (auto* effect : layer->GetAllEffects())
            {
                missing.removeString (effect->GetUniqueEffectName());
                effect->enabled = false;
            }

        const auto fill = text.composition->GetLayerAt (0)->glyphProperties._FillStyle._cColour;
        // The letters have to be refreshed before the second drawing, or it could still show them
        // as they were with the effects.
        text.refreshLetters();
        const auto plain = draw (text);
        int shown = 0, changed = 0;

        for (int y = 0; y < plain.getHeight(); ++y)
            for (int x = 0; x < plain.getWidth(); ++x)
            {
                // Counts what can be seen with the effects on, while the next line counts any
                // difference between the two pictures.
                shown += withEffects.getPixelAt (x, y).getAlpha() > 100;
                changed += withEffects.getPixelAt (x, y) != plain.getPixelAt (x, y);
            }

        // Two ways to fail: the effects may have wiped out the letters, or done nothing. At 40000
        // plain pixels more than 20000 must still show, and if 30000 show, more than 3000 must
        // have changed.
        EXPECT_GT (shown, count (plain, fill) / 2) << i;
        EXPECT_GT (changed, shown / 10) << i;
    }

    EXPECT_EQ (missing.joinIntoString (", "), "");
}

// Two texts in one font share its outlines, but not their look.
TEST_F (Type, ChangesOfALookStayWithTheirItem)
{
    auto& first = textOf (prepare (0));
    const auto second = first.createCopy();
    auto& other = dynamic_cast<LettrifySettings&> (*second);
    // Draws the copy once in its first colour, so that its letters have been made before the
    // colour changes.
    ASSERT_GT (count (draw (other), brick), 0);

    other.composition->GetLayerAt (0)->glyphProperties._FillStyle._cColour = porcelain;
    // Changing the fill in the composition isn't enough; the letters take it over when they are
    // refreshed.
    other.refreshLetters();
    EXPECT_GT (count (draw (other), porcelain), 1000);
    // The first text is drawn after the second, so a colour that had slipped into the shared
    // outlines would show here.
    EXPECT_EQ (count (draw (first), porcelain), 0);
    EXPECT_GT (count (draw (first), brick), 1000);
}

TEST_F (Type, LooksThatWereSharedCanBeTypedIn)
{
    // auto makes a copy of the product data, so the new package path below doesn't touch the item
    // in the list.
    auto font = static_cast<const LettrifyProductData&> (*(*items)[0]->productData);
    const auto package = test::temporaryFolder().getChildFile ("0123abcd_.tzfont");
    ASSERT_TRUE (font.getPreset().copyFileTo (package));
    font.package = package;

    auto& text = textOf (prepare (1));
    text.editor.setText ("H");
    // The look goes into the text of another item. Letters in brick show that it came from the
    // copied package and not from that item's own font.
    ASSERT_TRUE (text.loadPreset (font, applyBoth));
    EXPECT_GT (count (draw (text), brick), 1000);
}

TEST_F (Type, TrueTypeFontsOfTheUserCanBeTypedIn)
{
    const auto font = juce::File ("/usr/share/fonts/truetype/dejavu/DejaVuSerif-Bold.ttf");
    // The test depends on this font of the machine and stops here if it isn't installed.
    ASSERT_TRUE (font.existsAsFile());
    addRow ("Tz_Download_Contents", { { "itemId", "1" }, { "displayName", "Serif" }, { "contentType", "ttf" }, { "VID", "Fonts" },
                                      { "source_folder_path", font.getParentDirectory().getFullPathName() } });
    addRow ("Tz_Additional_Contents", { { "itemId", "1" }, { "fileName", font.getFileName() } });

    items = list (facade, "Open Type Fonts", "");
    ASSERT_EQ (items->size(), 2);    // that of the volume comes last
    EXPECT_EQ (items->getLast()->productData->itemId, "DejaVu Serif Bold");
    auto& text = textOf (prepare (0));
    // The name comes from the font file, not from the catalogue row, which calls it "Serif".
    EXPECT_EQ (text.getFont().getTypefaceName(), "DejaVu Serif");
    EXPECT_GT (count (draw (text), juce::Colours::white), 1000);

    // Once its volume is uninstalled only the catalog knows the other one.
    ASSERT_TRUE (KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = 0, catalogFolder = ''"));
    EXPECT_EQ (list (facade, "Open Type Fonts", "")->size(), 1);
}

// A stranger's package, which was there first, says that its font is one of the same volume.
TEST_F (Type, FoldersOfABoughtDownloadShowItsFonts)
{
    // Writes an item and its link to the folder above it. Both rows name the package, as one
    // volume can come from several.
    const auto addItem = [] (const char* folder, const char* id, const char* package)
    {
        addRow ("Tz_Download_Contents", { { "itemId", id }, { "type1", "1" }, { "type2", "Tz Fonts" }, { "VID", "Harbour" },
                                          { "Version", "1" }, { "PID", (int) kTzFonts }, { "qff_file_name", package } });
        addRow ("Tz_Folder_Contents", { { "itemId", folder }, { "childItemId", id }, { "qff_file_name", package } });
    };

    addItem ("Harbour", "Free", "Free.tzd");
    addItem ("Harbour", "Ornaments", "Harbour.tzd");
    // The folder lies in Harbour.tzd while the volume's first row names Free.tzd. A lookup that
    // took the package from that first row would find nothing in Ornaments.
    addItem ("Ornaments", "Anchor", "Harbour.tzd");
    LettrifyProductData folder;
    folder.setVolumeProperties ("Harbour", "Harbour", "1");
    folder.itemId = "Ornaments";
    const auto fonts = FontLists::GetChildItems (folder);
    ASSERT_EQ (fonts->size(), 1);
    EXPECT_EQ (fonts->getFirst()->productData->itemId, "Anchor");
}

TEST_F (Type, AFontThatIsOnlyInUseIsThereAgainAfterARestart)
{
    addToCatalog (7, "Korvane Latermon");
    items = list (facade, "Open Type Fonts", "");
    ASSERT_EQ (items->size(), 2);

    // Nobody has used it since the program started.
    auto& item = *items->getFirst();
    // The item now belongs to the demo volume, so its product data no longer lead to the font.
    // Only the name in its text does.
    item.productData->setVolumeProperties ("Tz Fonts Demo", "Tz Fonts Demo", "1");
    auto text = std::make_unique<LettrifySettings>();
    text->setFont (juce::Font ("Korvane Latermon", LettrifySettings::typefaceHeight, juce::Font::plain));
    text->editor.setText ("mill");
    EXPECT_NE (text->findProblem(), "");
    // The test fonts give all letters the same width. As long as "iii" and "mmm" differ, another
    // font is standing in; once they are equal, the real one is in use.
    EXPECT_NE (text->editor.GetStringWidth ("iii"), text->editor.GetStringWidth ("mmm"));
    item.itemSettings = std::move (text);
    // The item never went through prepare, so it needs output settings as well before it can be
    // saved.
    item.outputSettings = std::make_unique<LettrifyItemOutputSettings>();

    const auto loaded = saveAndLoad (item);
    ASSERT_NE (loaded, nullptr);
    const auto& again = textOf (*loaded);
    EXPECT_EQ (again.findProblem(), "");
    EXPECT_EQ (again.editor.GetStringWidth ("iii"), again.editor.GetStringWidth ("mmm"));

    // An installed one serves at once, also those texts that lacked it.
    auto& lacking = *(items->add (items->getFirst()->createCopy()));
    auto& words = textOf (lacking);
    words.setFont (juce::Font ("Korvane Nextmono", LettrifySettings::typefaceHeight, juce::Font::plain));
    EXPECT_NE (facade.refusal (lacking), "");
    const FontHandler next (test::newFont ("Korvane Nextmono"));
    EXPECT_FALSE (next.IsFontInstalled());
    EXPECT_TRUE (next.InstallFont() && next.IsFontInstalled());
    // The text was neither loaded nor set again after the installation, so both the refusal and
    // the measured widths have to notice the new font by themselves.
    EXPECT_EQ (facade.refusal (lacking), "");
    EXPECT_EQ (words.editor.GetStringWidth ("iii"), words.editor.GetStringWidth ("mmm"));

    // Another font that is only called like its file doesn't take its place.
    const auto other = test::temporaryFolder().getChildFile ("Korvane Nextmono.ttf");
    EXPECT_TRUE (test::newFont ("Korvane Stranger").copyFileTo (other));
    // Installing the same font once more succeeds, whereas a different font under that file name
    // is turned down with the same argument.
    EXPECT_TRUE (next.InstallFont (true));
    EXPECT_FALSE (FontHandler (other).InstallFont (true));
    EXPECT_TRUE (FontHandler (other).getRefusal().contains ("another one")) << FontHandler (other).getRefusal();

    // The font was installed for the desktop and not just for this test, so it has to be taken out
    // again. The check after it shows that the handler asks anew instead of remembering.
    EXPECT_TRUE (desktop::Fonts::remove ("Korvane Nextmono.ttf"));
    EXPECT_FALSE (next.IsFontInstalled());
}

// Makes the letters of a font come out about twice as wide without changing its name. Letters are
// scaled by the height above and below the line, so halving that height in the file doubles them
// at the same font size.
static void makeWide (const File& font)
{
    juce::MemoryBlock data;
    ASSERT_TRUE (font.loadFileAsData (data));
    auto* bytes = static_cast<char*> (data.getData());

    // The number of tables stands at byte 4 and their entries of 16 bytes start at byte 12. An
    // entry begins with the four letters of its name and has the position of its table at its byte
    // 8.
    for (int table = 0; table < juce::ByteOrder::bigEndianShort (bytes + 4); ++table)
        if (const auto* entry = bytes + 12 + 16 * table; std::string_view (entry, 4) == "hhea")
            for (const juce::uint32 height : { 4, 6 })    // above and below the line, by which all letters are scaled
                bytes[juce::ByteOrder::bigEndianInt (entry + 8) + height] /= 2;

    ASSERT_TRUE (font.replaceWithData (data.getData(), data.getSize()));
}

// Others can call theirs as they like, and the user's lists would be drawn with it.
TEST_F (Type, FontsOfOneNameEachHaveTheLettersOfTheirVolume)
{
    // The names are initialised from left to right, each from the one before. The second file
    // begins as an exact copy and so has the same font name inside.
    const auto bought = addToCatalog (9, "Korvane Twinmono"), folder = bought.getSiblingFile ("Free"),
               free = folder.getChildFile ("Free.ttf");
    ASSERT_TRUE (folder.createDirectory() && bought.copyFileTo (free));
    makeWide (free);
    items = list (facade, "Open Type Fonts", "");
    auto& own = textOf (prepare (0));
    own.editor.setText ("mill");
    ASSERT_EQ (own.getFont().getTypefaceName(), "Korvane Twinmono");
    // Divides by the height of the font, so texts that were set in different sizes can be
    // compared.
    const auto widthOf = [] (LettrifySettings& text) { return text.editor.GetStringWidth ("mill") / text.editor.GetCgFont().getHeight(); };
    const auto width = widthOf (own);
    // Look and settings are taken while only the bought font is known, so they can't hold anything
    // of the wide one.
    const auto look = own.getPreset();
    const auto stored = own.GetXml (true);
    desktop::Fonts::endSession();

    // That of others is used first.
    addRow ("Tz_Download_Contents", { { "itemId", 10 }, { "displayName", "Free" }, { "contentType", "ttf" }, { "VID", "Free" },
                                      { "source_folder_path", folder.getFullPathName() } });
    addRow ("Tz_Additional_Contents", { { "itemId", 10 }, { "fileName", free.getFileName() } });
    items = list (facade, "Open Type Fonts", "");
    // The bought font, the wide one and that of the demo volume, in this order; the indices below
    // rely on it.
    ASSERT_EQ (items->size(), 3);
    auto& others = textOf (prepare (1));
    EXPECT_EQ (others.getFont().getTypefaceName(), "Korvane Twinmono");
    EXPECT_NEAR (widthOf (others), 2 * width, width / 5);

    const auto withoutContents = [] (juce::XmlElement& element)    // as earlier versions stored it
    {
        // A lambda can't call itself by name, so it is handed to itself as the first argument. It
        // goes through all levels of the element.
        const auto forget = [] (auto& self, juce::XmlElement& e) -> void
        {
            e.removeAttribute ("TypefaceContents");

            for (auto* child : e.getChildIterator())
                self (self, *child);
        };
        forget (forget, element);
    };

    // The order matters: the attribute is removed from the stored element itself, so the round
    // that needs it has to come first.
    for (const bool isOfEarlierVersion : { false, true })
    {
        if (isOfEarlierVersion)
            withoutContents (*stored);

        LettrifySettings again;
        ASSERT_TRUE (again.LoadFromXml (stored.get(), true));
        // Says which product the text belongs to. Without the stored contents this is what can
        // tell the two fonts of one name apart.
        again.setPreviewPath (*(*items)[0]->productData);
        EXPECT_NEAR (widthOf (again), width, width / 10) << isOfEarlierVersion;
        EXPECT_EQ (again.findProblemOfFont(), "");
    }

    // He tries another font, and chooses it again from the names.
    const juce::Font chosen ("Korvane Twinmono", LettrifySettings::typefaceHeight, juce::Font::plain);
    // The same name gives different fonts, depending on the product for which it is looked up.
    EXPECT_EQ (LettrifySettings::findOwn (chosen, *(*items)[1]->productData, true), others.getFont());
    EXPECT_NE (LettrifySettings::findOwn (chosen, *(*items)[0]->productData, true), others.getFont());

    // A look that he has saved doesn't say where its font lies.
    LettrifyProductData saved;
    saved.package = test::temporaryFolder().getChildFile ("Wedding.myfont");
    PackageWriter package;
    package.addDocument (gPresetXmlName, *look);
    ASSERT_TRUE (package.write (saved.package));
    LettrifySettings later;
    ASSERT_TRUE (later.loadPreset (saved, applyBoth));
    later.editor.setText ("mill");
    // The wide font was used first in this session, yet the look must bring back the narrow one it
    // was saved with.
    EXPECT_NEAR (widthOf (later), width, width / 10);
}

// Whoever brings it: his clips would be replaced without a question.
TEST_F (Type, ACollectionOfFontsKnowsVolumesOfOtherLinesAsTheUsers)
{
    // The catalogue has Ripples in another line, while the disc below lists it as a volume of Tz
    // Fonts. It must be recognised all the same.
    addVolume (kSwoopets, "Ripples", "1", kVolumeOwned, { { "previewDiscId", "RIPPLES_D01" } });    // they play from the web
    // The folder stands for an inserted disc: it lies in a volume root, and its document has the
    // name of the disc.
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("GIFT_C01"),
               document = disc.getChildFile ("Korvane3/GIFT_C01.xml");
    ASSERT_TRUE (document.create());
    document.replaceWithText ("<library id='Gift' productType='Tz Fonts' version='1'><volume id='Ripples' productType='Tz Fonts' "
                              "version='1' preview_discid='RIPPLES_D01' preview_install_dir='Korvane3'/></library>");
    bool isFound = false;

    for (const auto& found : KvAutomaticInstall::installFromDisc())
        if (found.previewDiscId == "GIFT_C01")
        {
            ASSERT_EQ (found.children.size(), 1u);
            isFound = found.children.front().inCatalog;
        }

    // The made-up disc is deleted because a later search of the volume roots would find it again.
    EXPECT_TRUE (isFound && disc.deleteRecursively());
}

TEST_F (Type, ALookFindsTheFontOfTheCatalogWithWhichItWasSaved)
{
    addToCatalog (8, "Korvane Stylemon");
    items = list (facade, "Open Type Fonts", "");
    // The volume's own font comes last, so this text belongs to a product that has nothing to do
    // with the new font. The saved look can reach that font only through the catalogue.
    auto& text = textOf (prepare (1));
    text.setFont (juce::Font ("Korvane Stylemon", LettrifySettings::typefaceHeight, juce::Font::plain));

    LettrifyProductData saved;
    saved.package = test::temporaryFolder().getChildFile ("Kiosk.myfont");
    PackageWriter package;
    package.addDocument (gPresetXmlName, *text.getPreset());
    ASSERT_TRUE (package.write (saved.package));

    // Nobody has used the font since the program started.
    LettrifySettings later;
    ASSERT_TRUE (later.loadPreset (saved, applyBoth));
    EXPECT_EQ (later.getFont().getTypefaceName(), "Korvane Stylemon");
    // Joined into one string, so that a failure shows whichever message there is.
    EXPECT_EQ (later.findProblemOfFont() + later.findStandIn(), "");

    // Its bold face was there when the text was written.
    later.setFont (juce::Font ("Korvane Stylemon", "Bold", LettrifySettings::typefaceHeight));
    EXPECT_EQ (later.findStandIn(), "Korvane Stylemon has no \"Bold\" on this machine.");
}

// The user writes his words with it, and saves them together.
TEST_F (Type, ALookWithWhichTextsCouldNotBeOpenedAgainIsRefused)
{
    auto& text = textOf (prepare (0));
    const auto before = text.getPreset()->toString();
    LettrifyProductData look;
    look.package = test::temporaryFolder().getChildFile ("Joyful.tzfont");

    // The refused look must come first: the text is compared with its state before the loop, and
    // the accepted look changes it for good.
    for (const int length : { 9'000'000, 1000 })
    {
        auto& stranger = textOf (prepare (1));
        stranger.presetData.description = juce::String::repeatedString ("a", length);
        PackageWriter package;
        package.addDocument (gPresetXmlName, *stranger.getPreset());
        ASSERT_TRUE (package.write (look.package));
        const bool isTooLarge = length > 1000;
        // The large look must bring up one dialog with these words; for the small one the list is
        // empty, as no question is expected. Both branches name the vector because the conditional
        // operator needs one type.
        test::ModalAnswers answers (isTooLarge ? std::vector<test::ModalAnswers::Answer> { test::saying ("could not be opened again") }
                                               : std::vector<test::ModalAnswers::Answer>());
        EXPECT_EQ (text.loadPreset (look, applyLookOnly), ! isTooLarge);
        // A refusal must leave the text exactly as it was, and an accepted look must really change
        // it.
        EXPECT_EQ (text.getPreset()->toString() == before, isTooLarge);
    }
}

// Saved with an empty text in its place, his words would be lost.
TEST_F (Type, ATextThatCantBeReadStaysInTheListAsItIs)
{
    auto& item = prepare (0);
    textOf (item).editor.setText ("To Anna");
    item.outputSettings->saveName = "Invitation";
    KvBatchItems saved, loaded;
    saved.add (item.createCopy());
    juce::MemoryOutputStream stored;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (saved, stored));
    std::string bytes (static_cast<const char*> (stored.getData()), stored.getDataSize());
    const auto at = bytes.find ("<LettrifySettings");
    ASSERT_NE (at, bytes.npos);
    // Spoils the XML by replacing one character with another, so the length of the data stays the
    // same and only the text settings become unreadable.
    bytes[at + 1] = '&';

    for (const int version : { KvBatchItemDS::GetBatchListVersion(), KvBatchItemDS::GetBatchListVersion() - 1 })
    {
        constexpr size_t lastOfVersion = 8;    // behind the tag
        // Pretends that the list was written by the version before. Only the last byte is set,
        // which is enough as long as the two versions have their other bytes in common.
        bytes[lastOfVersion] = char (version);
        // The stream reads the bytes in place, so they must not change until the list has been
        // read.
        juce::MemoryInputStream in (bytes.data(), bytes.size(), false);
        LeftOutItems leftOut;
        // Reading succeeds although the only item fails: it goes to the left-out items, and the
        // list stays empty for the second round.
        ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in, &leftOut));
        EXPECT_TRUE (loaded.isEmpty());
        ASSERT_EQ (leftOut.items.size(), 1u) << version;
        // The name comes from the output settings, which can still be read when the text can't.
        EXPECT_EQ (leftOut.notice, "One item can't be read. It stays in the list, but isn't shown:\nInvitation");
        const auto& record = leftOut.items[0].record;
        const std::string_view kept (static_cast<const char*> (record.getData()), record.getSize());
        // The record must hold the bytes as they were, spoilt character included, so that saving
        // the list again loses nothing.
        EXPECT_NE (kept.find ("&ettrifySettings"), kept.npos) << version;
    }
}

TEST_F (Type, DefaultsSetCanvasAndFormatAndLeaveTheWords)
{
    LettrifySettings chosen;
    chosen.editor.SetCanvasSize (400, 200, false);
    juce::XmlElement preferences ("product");
    // The words of these settings were never set. If the preferences carried any, they would
    // replace those of the text below.
    chosen.writePrefernceXml (preferences);

    auto& text = textOf (prepare (1));
    EXPECT_TRUE (text.readPrefernceXml (preferences, false));
    EXPECT_EQ (text.editor.getCanvasWidth(), 400);
    EXPECT_EQ (text.editor.getText(), "Tz Fonts Demo");
}

TEST_F (Type, NoWordOfANewTextIsBroken)
{
    auto& item = *(*items)[1];
    // Set before the defaults are applied, as a new text starts with the display name of its
    // volume. The item isn't prepared here; the defaults give it its settings.
    item.productData->volumeDisplayName = "Old Lighthouses";
    KvBatchComponent::applyDefaultSettingsToBatchItem (item);

    const auto& editor = textOf (item).editor;
    const auto room = editor.getWordWrapWidth(), width = editor.GetStringWidth ("Lighthouses");
    EXPECT_EQ (editor.getText(), "Old Lighthouses");
    EXPECT_LE (width, room);
    // The longest word must fit into the line and nearly fill it: in a room of 800 it has to be
    // more than 760 and at most 800 wide. The size thus follows the longest word, and the line
    // breaks only at the space.
    EXPECT_GT (width, room * 0.95f);
    EXPECT_EQ (editor.GetCgFontAt (1).getHeight(), editor.GetCgFont().getHeight());
}

TEST_F (Type, ThumbnailsShowTheText)
{
    auto& text = textOf (prepare (0));
    text.editor.SetCanvasSize (1000, 500, false);
    const auto picture = text.drawThumbnail (200);
    // 200 is the longer side: a canvas of 1000 x 500 shrinks to a fifth, 200 x 100.
    EXPECT_EQ (picture.getBounds(), juce::Rectangle<int> (200, 100));
    EXPECT_GT (count (picture, brick), 200);
    // The last pixel is opaque black, so a thumbnail has a background even where the canvas is
    // transparent.
    EXPECT_EQ (picture.getPixelAt (199, 99), juce::Colours::black);
}

TEST_F (Type, KeepsWhatOtherVersionsStore)
{
    const auto stored = textOf (prepare (0)).GetXml (true);
    // These entries have to come through loading, copying and writing unchanged, or a list saved
    // here would lose them for the versions that use them.
    stored->createNewChildElement ("PARENTINFO")->createNewChildElement ("Parent")->setAttribute ("fileName", "a.tzfont");
    stored->getChildByName ("Canvas")->setAttribute ("CUnit", 2);
    stored->getChildByName ("EditorBackgroundInfo")->setAttribute ("ScalingOption", 4);

    LettrifySettings loaded;
    ASSERT_TRUE (loaded.LoadFromXml (stored.get(), true));
    const auto copy = loaded.createCopy();
    const auto again = dynamic_cast<LettrifySettings&> (*copy).GetXml (true);
    EXPECT_EQ (again->getChildByName ("Canvas")->getIntAttribute ("CUnit"), 2);
    EXPECT_EQ (again->getChildByName ("EditorBackgroundInfo")->getIntAttribute ("ScalingOption"), 4);
    ASSERT_NE (again->getChildByName ("PARENTINFO"), nullptr);
    // With false the attributes must even be in the same order.
    EXPECT_TRUE (again->getChildByName ("PARENTINFO")->isEquivalentTo (stored->getChildByName ("PARENTINFO"), false));
}

TEST_F (Type, FilesAreNamedAfterTheTextUnlessTheUserNamesThem)
{
    auto& item = prepare (0);
    auto& output = outputOf (item);
    output.saveName = "Riviera";
    LettrifyOutputSettings panel;
    // Showing an item in the panel must not rename its file; only an edit of the text does.
    panel.setItemBatchData (&item);
    EXPECT_EQ (output.saveName, "Riviera") << "it was only looked at";

    const auto sample = textOf (item).editor.getText();
    // Does what typing on the canvas does: changes the words, tells the panel and returns the file
    // name that results.
    const auto type = [&] (const char* words)
    {
        bool goOn = true;
        textOf (item).editor.setText (words);
        panel.handleNotification (SettingsMessage::layerEditedOnCanvas, {}, goOn);
        return output.saveName;
    };
    // The slash and the line break are dropped and the space becomes an underscore.
    EXPECT_EQ (type ("50/50 off\nnow"), "5050_offnow");
    // An empty text gives no name, so the last one stays.
    EXPECT_EQ (type (""), "5050_offnow");
    // Back at the text with which the panel was opened, the file gets back the name it had then.
    EXPECT_EQ (type (sample.toRawUTF8()), "Riviera");
    EXPECT_EQ (type (".NET tips"), "NET_tips") << "else the file would be hidden";
    EXPECT_TRUE (type ("The quick brown fox jumps over the lazy dog, and has a rest under the tree").startsWith ("The_quick"));
    EXPECT_FALSE (findOutputTrouble (item).contains ("too long"));
    // From here on the name belongs to the user, so typing "Other" leaves it alone.
    output.autoName = false;
    EXPECT_TRUE (type ("Other").startsWith ("The_quick"));

    auto* autoName = static_cast<juce::ToggleButton*> (nullptr);
    // The visitor returns false even for the button it wants and keeps the match in autoName. The
    // tooltip identifies it, as the type alone could fit other buttons.
    test::findComponent (panel, [&] (auto& each)
    {
        if (auto* button = dynamic_cast<juce::ToggleButton*> (&each); button != nullptr && button->getTooltip().contains ("named after"))
            autoName = button;

        return false;
    });
    ASSERT_NE (autoName, nullptr);
    output.saveName = "Title_final";
    panel.setItemBatchData (&item);

    // The first click switches naming on and takes the name from the text typed last, "Other"; the
    // second switches it off and brings back the user's own name.
    for (const juce::String name : { "Other", "Title_final" })
    {
        autoName->triggerClick();
        // triggerClick only posts a message, so the click takes effect when the queue is run.
        test::pumpPosted();
        EXPECT_EQ (output.saveName, name) << "it was only tried";
    }
}

TEST_F (Type, NumbersOfThePanelFormatWhatIsTypedNext)
{
    auto& item = prepare (0);
    auto& editor = textOf (item).editor;
    editor.setText ("a");
    editor.setCaretPosition (1);
    TextFormatting formatting;
    formatting.setText (&textOf (item));

    auto& size = *test::find<KvJuceComboBox> (formatting.panel);
    // The panel shows the height of the font divided by 1.3: 256 gives 196.9, shown as 197. The
    // other way round, the 100 entered below becomes a height of 130.
    EXPECT_EQ (size.getText(), "197");
    // Sent synchronously, so the new size is in force before the next letter is typed.
    size.setText ("100", juce::sendNotificationSync);
    editor.insertTextAtCursor ("b");
    // Letters are counted from 1 here. The "a" keeps its size because nothing was selected; only
    // the "b" typed after it gets the new one.
    EXPECT_EQ (editor.GetCgFontAt (1).getHeight(), 256);
    EXPECT_NEAR (editor.GetCgFontAt (2).getHeight(), 130, 0.01);
}
