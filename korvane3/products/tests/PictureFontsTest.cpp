// The type line with a font of glyph pictures: its lists, its renders, and the presets that are made of it.
#include "PanelControls.h"
#include "PictureFonts.h"
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/editor/LayerEditorPanel.h>
#include <korvane3/editor/dialogs/SourceChooser.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/editor/tests/EditorDriver.h>
#include <korvane3/products/type/DraftFontPreviewer.h>
#include <korvane3/products/type/chooser/FontChooserList.h>
#include <korvane3/remixer/effects/EffectPresets.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Signature.h>
#include <qdfcore/PSDImage.h>
#include <qffcodec/PackageWriter.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <testkit/Dialogs.h>
#include <testkit/NewFont.h>
#include <typeshelf/browser/CommunityBrowsers.h>
#include <typeshelf/tests/Servers.h>

// Checks fonts made of glyph pictures from their lists through canvas, renderer, editor windows
// and preset files, against a demo volume. A usual test takes an item, draws it, changes the item
// or its surroundings, and draws it again. A difference of 0 is asked where a state must come back
// exactly, and a small bound where two ways of drawing need only look alike. Tests that save or
// try looks hand their item to the shared model first and detach it before the item dies. Two
// fixtures build on the common one: one installs packages of a downloaded volume, the other works
// with community servers.
TEST_F (PictureFonts, AreListedWithTheirFoldersAndPictures)
{
    const auto names = [&]
    {
        juce::StringArray all;

        for (const auto items = facade.getPlayItemList(); const auto* item : *items)
        {
            all.add (item->productData->itemName);
            // The entry ".." leads up to the parent folder and needs no picture of its own; the
            // others have to bring a valid thumbnail.
            EXPECT_TRUE (all.strings.getLast() == ".." || LettrifyDataHandler::GetLettrifyThumbnailImage (fontOf (*item)).isValid())
                << all.strings.getLast();
        }

        // Sorting makes the expected strings independent of the order of the list. It also puts
        // ".." in front, as a full stop sorts before the letters.
        all.sort (false);
        return all.joinIntoString (", ");
    };

    const auto items = list (facade, gala, "1");
    const auto top = names();
    EXPECT_EQ (top, "Carnival, Community Tz Fonts, Downloaded Tz Fonts, Drafts Bin, Glacier, My Tz Fonts, Palazzo, Premiere, Riviera, "
                    "Workshop");

    const auto folder = find (gala, { "Workshop" });
    EXPECT_EQ (facade.getFolderItems (*folder)->size(), 3);
    ASSERT_TRUE (facade.openItem (*folder));
    EXPECT_EQ (names(), ".., Foundry, Patchwork, Timber");
    // The first entry of an opened folder is the way up, so opening it has to bring back exactly
    // the names of the top level.
    ASSERT_TRUE (facade.openItem (*facade.getPlayItemList()->getFirst()));
    EXPECT_EQ (names(), top);

    list (facade, FontLists::showAll, "");
    EXPECT_EQ (names(), "Font Layouts, Font Textures, Gala, Open Type Fonts, Tz Fonts Demo");

    // He has uninstalled them all, and saved a layout, or a look for a font of his machine.
    const auto own = PresetUtilities::GetMyFontsPresetsPath().getChildFile ("My/Own.myfont"),
               layout = PresetUtilities::GetFontLayoutDirectory().getChildFile ("My/Own.tzlayout");
    // Negating a number twice restores it, so the same statement takes the volumes away and gives
    // them back: 1 becomes -1 and then 1 again. It has to run an even number of times for the
    // later lines to find the volumes.
    const auto exchangeOwnership = [] { return KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = -productInfo"); };
    ASSERT_TRUE (exchangeOwnership());
    // With no volume owned and nothing saved by the user, the list of all volumes is empty,
    // without even the groups for layouts and textures. Creating one layout file, though it has no
    // content, brings the groups back.
    EXPECT_TRUE (FontLists::ofVolume (FontLists::showAll, {})->isEmpty());
    ASSERT_TRUE (layout.create());
    list (facade, FontLists::showAll, "");
    EXPECT_EQ (names(), "Font Layouts, Font Textures, Open Type Fonts");
    // The layout is deleted before the look is created, so the "My Fonts" entry at the end can be
    // put down to the look alone.
    ASSERT_TRUE (layout.deleteFile() && own.create());
    EXPECT_EQ (FontLists::ofVolume (FontLists::showAll, {})->getLast()->productData->volumeName, "My Fonts");
    EXPECT_TRUE (exchangeOwnership() && own.deleteFile());
    EXPECT_FALSE (find ("Textures", { "Standard Textures", "Oak" })->productData->isFolder);
}

// Two heights are tried because they take different sources. At 200 the item renders without the
// disc; at 900, above the limit of 664, it asks for the disc until the Source folder has been
// copied to where the disc would be. In both cases the item has been written and read again first,
// so its face and its alternates must have survived the batch format.
TEST_F (PictureFonts, AreRenderedAsTheCanvasShowsThemAfterTheListWasOpenedAgain)
{
    for (const float height : { 200.0f, 900.0f })
    {
        SCOPED_TRACE (height);
        const auto typed = take (gala, { "Palazzo" }, "g", height);
        const auto item = reopened (*typed);
        ASSERT_NE (item, nullptr);
        EXPECT_EQ (textOf (*item).editor.getFont().getTypefaceName(), "DejaVu Serif");
        EXPECT_EQ (textOf (*item).alternateSets.GetNumOfAlternateLayerFor (0), 2);
        EXPECT_EQ (facade.needsDisc (*item), height > 664);

        if (height > 664)
        {
            EXPECT_EQ (SourceFinder().find (*item), "Please Insert Tz Fonts : V002: Gala Disc 1");
            ASSERT_TRUE (discOf (*item).getChildFile ("Source").copyDirectoryTo (inserted.getChildFile ("Source")));
        }

        const auto canvas = onCanvas (*item), picture = rendered (*item);
        test::savePicture (picture, "glyph-pictures-" + String (height));
        // Three things are compared: the canvas before and after reopening (below 10), the canvas
        // and the rendered file (below 14), and the canvas before and after rendering. The last
        // has to be exactly 0, since a render may not alter the item it was given.
        EXPECT_LT (difference (onCanvas (*typed), canvas), 10);
        EXPECT_LT (difference (canvas, picture), 14);
        EXPECT_EQ (difference (canvas, onCanvas (*item)), 0);

        // The format changes only after the flat picture was compared, because rendered reads its
        // result with an ordinary image loader. From here the item writes a layered document,
        // which is opened by its own reader; 0 from loadFile means success.
        dynamic_cast<LettrifyItemOutputSettings&> (*item->outputSettings).setFormat (kFormatLayeredDocument);
        PSDImage document;
        ASSERT_EQ (document.loadFile (render (*item)), 0);
        EXPECT_EQ (document.layers.size(), 4u);    // the background, and what is shown of the look
    }

    // The large one isn't made of the canvas's pictures.
    const auto large = take (gala, { "Riviera" }, "g", 900);
    // The root is set directly instead of through SourceFinder, so renderItem itself has to notice
    // that the sources aren't there. The disc copied in the loop above is still in place, and only
    // this other root keeps the renderer from using it.
    facade.getItemRenderer()->setRootPathOnly (test::temporaryFolder().getFullPathName());
    EXPECT_FALSE (facade.getItemRenderer()->renderItem (*large));
}

// They are made of other pictures, in another container.
TEST_F (PictureFonts, BeginTheirTexturesInLargeOutputWhereTheCanvasDoes)
{
    test::Picture stripes (800, 800);

    // The first half of the pixels is black and the second white, so with rows stored one after
    // another the upper 400 are dark and the lower 400 light. If a texture begins at another
    // height in one of the two pictures, black meets white and the difference grows at once.
    for (size_t i = 0; i < stripes.words.size(); ++i)
        stripes.words[i] = i < stripes.words.size() / 2 ? 0xff000000 : 0xffffffff;

    const auto file = test::temporaryFolder().getChildFile ("Stripes.png");
    media::writeStill (file, juce::ByteOrder::bigEndianInt ("PNGf"), stripes.view(), {});

    const auto item = take (gala, { "Palazzo" }, "n", 900);
    // These are positions in the texture's list of attributes, not names, so they have to follow
    // any change in the order of that list.
    constexpr int tile = 2, randomVertical = 3;

    // Every fill gets the stripes, tiled and with the random vertical placing switched on. Canvas
    // and large render have to choose the same places nevertheless, or they couldn't stay within
    // 14 of each other below.
    for (const auto& fill : Fill::allOf (*textOf (*item).composition))
    {
        fill.set (file.getParentDirectory().getFullPathName(), file.getFileName());
        fill.texture->getAttributeAt (tile)->SetValue (true);
        fill.texture->getAttributeAt (randomVertical)->SetValue (true);
    }

    // The fills were changed directly and not through the editor, so the letters are refreshed
    // before anything is drawn.
    textOf (*item).refreshLetters();
    ASSERT_TRUE (discOf (*item).getChildFile ("Source").copyDirectoryTo (inserted.getChildFile ("Source")));
    EXPECT_LT (difference (onCanvas (*item), rendered (*item)), 14);
}

// Files of looks go by their ids alone, which another volume can have.
TEST_F (PictureFonts, HaveTheFaceOfTheirVolumeWhateverAnotherOneNames)
{
    const auto item = find (gala, { "Premiere" });
    auto& font = static_cast<LettrifyProductData&> (*item->productData);
    const auto face = font.getFontFiles().face;
    EXPECT_EQ (face.getFileName(), "Gala.phf");
    // A file name that doesn't exist is put into this copy of the product data. getFontFiles must
    // still answer with the face of the volume and not follow the name that the item carries.
    font.PHFFileName = "x.phf";
    EXPECT_EQ (font.getFontFiles().face, face);
}

// Uninstalled, and installed again
TEST_F (PictureFonts, ShowTheirLayersAgainWhenTheyAreBack)
{
    const auto item = take (gala, { "Premiere" }, "Hi");
    // Changing the volume in a copy plays the part of uninstalling the font. The item keeps its
    // true product data, which is used further down to bring the letters back.
    const auto missing = item->productData->createCopy();
    dynamic_cast<LettrifyProductData&> (*missing).volumeName = "V999: Gone";
    auto& text = textOf (*item);
    text.setPreviewPath (*missing);
    ASSERT_EQ (text.getFace(), nullptr);
    EXPECT_EQ (text.findProblem(), "Its font is missing. Please install V999: Gone.");

    LYMvcComponent panel;
    panel.setSize (340, 900);
    panel.setItemBatchData (item.get());
    const EditorDriver user { text.GetMvcModel(), *panel.GetViewComponent() };
    const auto& thumbnail = RowParts::thumbnailOf (user.rowOf (user.layer (0)));
    // The thumbnail is compared with itself, which asks whether it shows anything at all. Once
    // more than 500 channels count, the result is 0; a blank picture counts none and gives 255.
    const auto showsLetter = [&] { return difference (thumbnail.image, thumbnail.image) == 0; };
    // A valid image has to arrive first. Without this wait, the check for a blank thumbnail would
    // also pass because none had been made yet.
    ASSERT_TRUE (test::pumpUntil ([&] { return thumbnail.imageValid && thumbnail.image.isValid(); }));
    ASSERT_FALSE (showsLetter());

    text.setPreviewPath (*item->productData);
    EXPECT_TRUE (test::pumpUntil (showsLetter));
}

// The catalog doesn't know that look, and a drive on which the user can write may be no disc.
TEST_F (PictureFonts, WithALookOfOnesOwnAreRenderedFromADiscThatWasCopiedToAStick)
{
    const File drive ("/dev/shm");

    // The test needs a second file system. Where this folder isn't a mount point of its own, it
    // lies on the same drive as something else and can't stand for a stick, so the test is
    // skipped.
    if (desktop::mountPoint (drive) != drive)
        GTEST_SKIP() << "No second drive";

    const auto item = take (gala, { "Palazzo" }, "g", 900);
    auto& font = static_cast<LettrifyProductData&> (*item->productData);
    const auto sources = drive.getNonexistentChildFile ("sources", {});
    // The guard also runs when an ASSERT leaves the test. inserted is a symbolic link here, so
    // deleteFile removes the link and leaves the drive that it leads to alone.
    const juce::ScopeGuard tidying { [&] { inserted.deleteFile(); sources.deleteRecursively(); } };
    ASSERT_TRUE (drive.createSymbolicLink (inserted, true) && discOf (*item).getChildFile (font.parentId).copyDirectoryTo (sources));
    // parentId names the folder on the disc in which the pictures lie, so it has to become the
    // name that the copy was given. getNonexistentChildFile may have chosen another one than
    // "sources", which is why the name is taken from the file.
    font.parentId = sources.getFileName();
    font.itemId = "Mine";
    // One "Yes" is laid ready for the two calls that follow: consent given for the drive in
    // mayStandForDisc has to hold for the search after it.
    const test::ModalAnswers answers ({ test::ModalAnswers::click ("Yes") });
    EXPECT_TRUE (mayStandForDisc (inserted.getFileName()));
    EXPECT_EQ (SourceFinder().find (*item), "");

    // The link keeps its name but now leads to the root of the machine. Consent is tied to the
    // drive behind the name, so the earlier "Yes" may not count for this one.
    ASSERT_TRUE (inserted.deleteFile() && File ("/").createSymbolicLink (inserted, true));
    EXPECT_FALSE (isKnownToStandForDisc (inserted.getFileName())) << "another drive that is called alike";
}

TEST_F (PictureFonts, OfADownloadedVolumeAreValidAsLongAsTheirPackageIsThere)
{
    const auto item = take (gala, { "Premiere" }, "g");
    auto& font = static_cast<LettrifyProductData&> (*item->productData);
    font.setVolumeProperties ("V077: Harbour", "V077: Harbour", "1");
    font.isDownloadedContent = true;
    font.qffFileName = "Harbour.tzd";
    EXPECT_FALSE (font.isValidBatchItem());

    // The row repeats the volume and the package file that the font was given above. With it the
    // item has to come through writing and reading, whereas without it the same data wasn't valid.
    addRow ("Tz_Download_Contents", { { "itemIdentifier", 7 }, { "itemId", "A" }, { "type2", "Tz Fonts" }, { "VID", "V077: Harbour" },
                                        { "PID", 24 }, { "qff_file_name", "Harbour.tzd" } });
    EXPECT_NE (reopened (*item), nullptr);
}

// Builds a downloaded volume called Harbour out of files of the demo volume: its face, a layer
// preview that serves as package, and the Premiere look. The pictures are therefore real, while
// names and database rows are new. A test calls install with the packages that it wants before it
// looks for anything in the volume.
struct DownloadedFonts : PictureFonts
{
    // Packages of one volume, each with a look of its name.
    void install (std::initializer_list<const char*> names)
    {
        // These ASSERTs return from install alone, not from the test that called it, so after a
        // failure here the test goes on and fails again at its first search.
        const auto files = fontOf (*find (gala, { "Premiere" })).getFontFiles();
        ASSERT_TRUE (folder.createDirectory() && looks.createDirectory() && files.face.copyFileTo (folder.getChildFile ("Harbour.phf")));

        // Packages are numbered from 1 in the order of the names. For "Sampler" and "Harbour" that
        // gives 1 with Sampler.tzd and 2 with Harbour.tzd, and both rows for further files point
        // to the same Harbour.phf. One volume thus has two packages that could each claim its
        // letters.
        for (int id = 0; const String name : names)
        {
            const auto package = name + ".tzd";
            ASSERT_TRUE (files.layerPreview.copyFileTo (folder.getChildFile (package)));
            ASSERT_TRUE (fontOf (*find (gala, { "Premiere" })).getPreset().copyFileTo (looks.getChildFile (name + ".tzfont")));
            addRow ("Tz_Download_Contents", { { "itemIdentifier", ++id }, { "itemId", name }, { "displayName", name },
                                              { "contentType", "tzfont" }, { "type1", 2 }, { "type2", "Tz Fonts" }, { "VID", "Harbour" },
                                              { "VDName", "Harbour" }, { "Version", "1" }, { "PID", 24 }, { "isHavingChildItems", 0 },
                                              { "source_folder_path", folder.getFullPathName() }, { "qff_file_name", package } });
            addRow ("Tz_Folder_Contents", { { "itemId", "Harbour" }, { "childItemId", name }, { "qff_file_name", package } });
            addRow ("Tz_Additional_Contents", { { "itemId", "Harbour" }, { "fileName", "Harbour.phf" }, { "qff_file_name", package } });
        }
    }

    ~DownloadedFonts() override
    {
        folder.deleteRecursively();
        // The parent folder goes, not just the looks of the volume, so that looks saved beside
        // them by a test disappear as well.
        looks.getParentDirectory().deleteRecursively();
    }

    const File folder = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Harbour"), looks = presetFolderOf ("Harbour");
};

// A free sampler says that it belongs to the same volume, too.
TEST_F (DownloadedFonts, KeepTheirLettersInLooksOfOnesOwn)
{
    // Sampler is named first and so gets the lower number. A search that took the first package of
    // the volume would pick it, while the look saved below from Harbour has to remember
    // Harbour.tzd.
    install ({ "Sampler", "Harbour" });
    const auto item = take ("Harbour", { "Harbour" }, "g");
    model.SetBatchItem (item.get());
    ASSERT_TRUE (model.SavePreset ({ .name = "Gold" }, false).existsAsFile());
    model.SetBatchItem (nullptr);
    EXPECT_EQ (fontOf (*find ("Harbour", { "My Tz Fonts", "Gold" })).qffFileName, "Harbour.tzd");
}

TEST_F (DownloadedFonts, AreNeitherShownNorRenderedWithTheLettersOfAnotherPackageInTheirPlace)
{
    install ({ "Harbour" });
    const auto package = folder.getChildFile ("Harbour.tzd"), away = package.withFileExtension ("away");
    // Records which bytes belong to the installed package. The later checks rest on this digest,
    // since the exchanged file will have the same name and the same place.
    ASSERT_TRUE (InstalledPackage::note ("Harbour.tzd", package, desktop::digestOf (package)));
    const auto item = take ("Harbour", { "Harbour" }, "g");
    EXPECT_EQ (textOf (*reopened (*item)).findProblem() + SourceFinder().find (*item), "");

    // The true package is moved aside, and a copy with a few bytes added takes its place. Most of
    // its content is therefore still usable, and nothing but the digest gives it away.
    ASSERT_TRUE (package.moveFileTo (away) && away.copyFileTo (package) && package.appendText ("another"));
    const auto later = reopened (*item);
    EXPECT_EQ (textOf (*later).getFace(), nullptr);
    const auto reason = textOf (*later).findProblem();
    EXPECT_TRUE (reason.startsWith (package.getFullPathName() + " isn't the package that you have installed")) << reason;
    // The search is made with the first item, which was taken while the right package was there.
    // The file has to be examined again at that moment, and the message must be the one that the
    // reopened text gives.
    EXPECT_EQ (SourceFinder().find (*item), "Rendering failed. " + reason) << "while the list is open";

    ASSERT_TRUE (away.moveFileTo (package));
    // This text was read while the wrong package lay there and has no face. Setting the path again
    // makes it look for its font anew, after which both messages must be empty.
    textOf (*later).setPreviewPath (*later->productData);
    EXPECT_EQ (textOf (*later).findProblem() + SourceFinder().find (*later), "");
    InstalledPackage::forget ("Harbour.tzd");
}

// A disc and a download can have one name, and both list what lies in the folder of his looks.
TEST_F (PictureFonts, LooksOfOnesOwnKeepTheLettersOfTheirVolumeInThoseOfItsName)
{
    // The download bears the very name of the disc, and only its version, 2 instead of 1, keeps
    // the two apart. The volume name alone can therefore not decide where a look has its letters
    // from.
    addRow ("Tz_Download_Contents", { { "itemIdentifier", 1 }, { "itemId", "Harbour" }, { "displayName", "Harbour" },
                                      { "contentType", "tzfont" }, { "type1", 2 }, { "type2", "Tz Fonts" }, { "VID", gala },
                                      { "VDName", gala }, { "Version", "2" }, { "PID", 24 }, { "isHavingChildItems", 0 },
                                      { "qff_file_name", "Harbour.tzd" } });
    addRow ("Tz_Folder_Contents", { { "itemId", gala }, { "childItemId", "Harbour" }, { "qff_file_name", "Harbour.tzd" } });
    addRow ("Tz_Additional_Contents", { { "itemId", gala }, { "fileName", "Harbour.phf" }, { "qff_file_name", "Harbour.tzd" } });

    const auto look = fontOf (*find (gala, { "Premiere" })).getPreset(), own = presetFolderOf (gala).getSiblingFile ("My");
    ASSERT_TRUE (own.createDirectory());

    for (const String letters : { "Harbour.tzd", "Gala.phf" })
    {
        const auto saved = own.getChildFile (letters + ".tzfont");
        // Both files are copies of the same look and differ in the one attribute that says where
        // the letters come from: a package for the download, a face file for the disc.
        ASSERT_TRUE (look.copyFileTo (saved) && PresetUtilities::ChangeInfo (saved, [&] (auto& info)
        {
            info.setAttribute (originOfLetters, letters);
        }));
    }

    // The folder My is listed under both versions, so each look is met twice. What it says of its
    // volume has to follow its own attribute and not the version through which it was reached.
    for (const auto* version : { "1", "2" })
    {
        const auto volume = FontLists::ofVolume (gala, version);
        const auto folder = std::ranges::find_if (*volume, [] (auto* item) { return item->productData->itemId == "My"; });
        ASSERT_NE (folder, volume->end());
        const auto looks = FontLists::GetChildItems (fontOf (**folder));
        ASSERT_EQ (looks->size(), 2);

        for (const auto* item : *looks)
        {
            const auto& font = fontOf (*item);
            // The look's file is Harbour.tzd.tzfont, and its id is that name without the last
            // extension. It tells here which of the two saved looks is at hand, as their content
            // is alike.
            const bool isOfDownload = font.itemId == "Harbour.tzd";
            EXPECT_EQ (font.isDownload(), isOfDownload) << version;
            EXPECT_EQ (font.PHFFileName, isOfDownload ? "Harbour.phf" : "Gala.phf") << version;
            EXPECT_EQ (font.volumeVersion, isOfDownload ? "2" : "1");
            EXPECT_TRUE (font.isOfUser());
        }
    }
}

// Most machines lack the font from which a volume's pictures were made, and anybody's can have its name.
TEST_F (PictureFonts, KeepTheirDistancesWhateverFontIsInstalledLater)
{
    const auto ofMaker = take (gala, { "Premiere" }, "mill");
    model.SetBatchItem (ofMaker.get());
    const auto layout = model.SavePreset ({ .name = "Mill" }, true);
    model.SetBatchItem (nullptr);

    const auto face = fontOf (*ofMaker).getFontFiles().face;
    const auto former = face.loadFileAsString();
    // The face file is edited in place and belongs to the installed demo volume, so its former
    // text is put back however the test ends. The changed face names a font that isn't installed
    // yet.
    const juce::ScopeGuard tidying { [&] { face.replaceWithText (former); } };
    ASSERT_TRUE (face.replaceWithText (former.replace ("DejaVu Serif Bold", "Korvane Outliner")));

    // Equal widths for "ill" and "mmm" mean that i, l and m all advance alike. That is so in the
    // font installed below and not with the distances that came with the pictures, so this shows
    // which of the two a text is using.
    const auto areEven = [] (const KvBatchItemDS& item)    // as in the font that comes
    {
        auto& editor = textOf (item).editor;
        return juce::approximatelyEqual (editor.GetStringWidth ("ill"), editor.GetStringWidth ("mmm"));
    };
    // Both texts are made before the font is installed. They must keep the distances that they
    // began with, whether they were typed or came from a layout.
    const auto typed = take (gala, { "Premiere" }, "mill"), ofLayout = FontLayout::load (layout);
    ASSERT_TRUE (FontHandler (test::newFont ("Korvane Outliner")).InstallFont());

    for (const auto* text : { typed.get(), ofLayout.get() })
    {
        EXPECT_FALSE (areEven (*text));
        // Reopening twice shows that the distances are also written by a text that was itself read
        // from a file, and not just by the one that was typed.
        EXPECT_FALSE (areEven (*reopened (*reopened (*text))));
    }

    EXPECT_TRUE (areEven (*take (gala, { "Premiere" }, "mill"))) << "a new text";

    // Choosing the font again is a wish for its present state, so this text gives up its kept
    // distances. It has to remember the new ones after reopening, too.
    ASSERT_TRUE (textOf (*typed).loadPreset (fontOf (*typed), applyFontOnly));
    EXPECT_TRUE (areEven (*reopened (*typed))) << "he has chosen it again";
}

// A further pack can have letters of its own, and those count for the volume when it came first.
TEST_F (PictureFonts, LooksOfOnesOwnKeepTheFaceWithWhichTheyWereSaved)
{
    const auto item = take (gala, { "Premiere" }, "g");
    const auto face = fontOf (*item).getFontFiles().face, other = face.getSiblingFile ("Zala.phf");
    model.SetBatchItem (item.get());
    ASSERT_TRUE (model.SavePreset ({ .name = "Gold" }, false).existsAsFile());
    model.SetBatchItem (nullptr);

    const auto nameFace = [] (const char* from, const char* to)
    {
        // The values fill the question marks in the order of the statement, so the new name is
        // passed first and the one to be replaced second, the reverse of the parameters.
        return KorvaneDB::execute ("UPDATE Additional_Contents SET fileName = ? WHERE fileName = ?", to, from);
    };
    // The second face is a copy of the first under another name, and the catalog is then told to
    // use it. A look bought with the volume follows the catalog to Zala.phf; the saved one stays
    // with Gala.phf.
    ASSERT_TRUE (face.copyFileTo (other) && nameFace ("Gala.phf", "Zala.phf"));
    auto bought = fontOf (*find (gala, { "Premiere" }));
    const auto own = fontOf (*find (gala, { "My Tz Fonts", "Gold" }));
    EXPECT_EQ (bought.PHFFileName, "Zala.phf");
    EXPECT_EQ (own.PHFFileName, "Gala.phf");

    // bought is a copy, so this changes nothing in the lists. The same folder id as the user's own
    // folder may not be enough to count as his, as isOfUser would then be true for a look that he
    // hasn't made.
    bought.parentFolderId = "My";    // as a download can call a folder of its own
    EXPECT_TRUE (own.isOfUser() && ! bought.isOfUser()) << "it could be deleted";
    EXPECT_TRUE (nameFace ("Zala.phf", "Gala.phf") && other.deleteFile());
}

TEST_F (PictureFonts, LayersShowWhatTheUserChoosesOfTheFont)
{
    const auto item = take (gala, { "Palazzo" }, "g");
    LYMvcComponent panel;
    panel.setSize (340, 900);
    panel.setItemBatchData (item.get());

    auto& text = textOf (*item);
    const EditorDriver user { text.GetMvcModel(), *panel.GetViewComponent() };
    // The preset part of the settings as text. Comparing it shows whether undo and redo bring back
    // the whole look, and not just a picture that happens to be the same.
    const auto stored = [&] { return text.GetXml (true)->getChildByName ("PRESET")->toString(); };
    const auto chooseFromMenu = [&] (const char* caption) { return user.choose (user.menuOf (*user.model.GetCompositeLayerMainCombination(),
                                                                                             "MoreOptionsBtn"), caption); };
    const auto sources = text.GetAllSources();
    const auto first = stored();
    const auto before = onCanvas (*item);
    const int numLayers = text.composition->GetAllLayers().size();
    // At least two sources are needed, or replacing the new layer's source by the first one
    // wouldn't change anything.
    ASSERT_GE (sources.size(), 2u);

    const auto choosing = [] (const Source& source)
    {
        return [&source] (juce::Component& window)
        {
            choose (window, "Source Type", source.sourceName.toRawUTF8());
            EXPECT_TRUE (test::find<juce::ImageComponent> (window)->getImage().isValid());
            test::picture (window, "source-chooser");
            test::ModalAnswers::click ("OK") (window);
        };
    };

    // The windows are answered in this order: the last source for the new layer, the first source
    // when it is replaced, and Cancel for the second replacement. The handlers refer to objects in
    // sources, which therefore has to outlive them.
    const test::ModalAnswers answers ({ choosing (*sources.back()), choosing (*sources.front()), test::ModalAnswers::click ("Cancel") });
    ASSERT_TRUE (chooseFromMenu ("Add New Layer..."));
    ASSERT_EQ (text.composition->GetAllLayers().size(), numLayers + 1);
    const auto* added = text.composition->GetSelectedLayers().at (0);
    EXPECT_EQ (added->GetSourceId(), sources.back()->id);

    ASSERT_TRUE (chooseFromMenu ("Replace Layer Type"));
    EXPECT_EQ (added->GetSourceId(), sources.front()->id);
    EXPECT_EQ (added->name, sources.front()->sourceName);
    EXPECT_TRUE (chooseFromMenu ("Replace Layer Type"));
    const auto last = stored();
    const auto after = onCanvas (*item);
    EXPECT_LT (difference (after, onCanvas (*reopened (*item))), 10);

    // undo says false when nothing is left, so this takes back all steps since the item was taken,
    // however many a menu command made. The loop with redo goes forward again in the same way.
    while (item->GetUndoManager().undo()) {}
    EXPECT_EQ (stored(), first);
    EXPECT_EQ (difference (before, onCanvas (*item)), 0);

    while (item->GetUndoManager().redo()) {}
    EXPECT_EQ (stored(), last);
    EXPECT_EQ (difference (after, onCanvas (*item)), 0);
}

TEST (SourceChooser, OffersGroupsOfAlternatesToo)
{
    const juce::Image red (juce::Image::RGB, 12, 9, true), blue (juce::Image::RGB, 12, 9, true);
    SourceChooser chooser ("Korvane 3 - Add New Layer");
    chooser.Add_Source_Image_Set ("Stone", red);
    chooser.Add_Source_Image_Set ("Chrome", blue);
    // The set that was added first is the selected one until the user chooses another.
    EXPECT_EQ (chooser.GetSelectedSourceType(), "Stone");

    // Each pair maps the name of a layer to one of the sets above. "Back" is the second pair,
    // which is why GetActiveLayer answers 1, counted from 0. The 4 is the caller's own id for the
    // group and comes back from GetSelectedGroup. Adding a group doesn't choose it; that takes the
    // toggle button.
    juce::StringPairArray layers;
    layers.set ("Front", "Chrome");
    layers.set ("Back", "Stone");
    chooser.AddGroup (4, "Faces", layers);
    EXPECT_FALSE (chooser.IsGroupChosen());
    named<juce::ToggleButton> (chooser, "Choose a Alternate Group").setToggleState (true, now);
    choose (chooser, "Group Source", "Back");
    EXPECT_TRUE (chooser.IsGroupChosen());
    EXPECT_EQ (chooser.GetSelectedGroup(), 4);
    EXPECT_EQ (chooser.GetActiveLayer(), 1);
}

TEST_F (PictureFonts, AHalvedCanvasKeepsTheTextWholeWithItsShadow)
{
    const auto item = take (gala, { "Riviera" }, "Big Top Tonight");
    auto shadow = Effect::getEffectByName ("ADBE Drop Shadow");
    shadow->getAttributeAt (0)->SetValue (juce::Colours::red);
    shadow->getAttributeAt (3)->SetValue (120);
    textOf (*item).editor.AddEffect (std::move (shadow), -1);
    const auto before = onCanvas (*item);
    // The picture of the full canvas is scaled down to serve as the measure. difference gives 255
    // for unlike bounds, so the check below also proves that the new canvas is 500 by 500. The
    // bound of 30 leaves room for text that is drawn anew at the smaller size instead of being
    // scaled as pixels.
    const auto expected = onCanvas (*item).rescaled (500, 500, juce::Graphics::highResamplingQuality);
    textOf (*item).setCanvas ({ .width = 500, .height = 500, .anchor = juce::Justification::topLeft, .scaleLayout = true });
    EXPECT_FALSE (textOf (*item).editor.textOverflows());
    EXPECT_LT (difference (expected, onCanvas (*item)), 30);
    EXPECT_EQ (difference (onCanvas (*reopened (*item)), onCanvas (*item)), 0);
    // One step back has to undo the canvas together with the scaled text and its shadow, as the
    // result must equal the first picture exactly. The step is then repeated, so that the next
    // change starts from the halved canvas.
    EXPECT_TRUE (textOf (*item).editor.doUndoRedo (false));
    EXPECT_EQ (difference (before, onCanvas (*item)), 0);
    EXPECT_TRUE (textOf (*item).editor.doUndoRedo (true));

    // With scaleLayout left out, the new width of 300 goes to the box of the text.
    textOf (*item).setCanvas ({ .width = 300, .height = 500, .anchor = juce::Justification::topLeft });
    EXPECT_EQ (textOf (*item).editor.GetBoundingBoxWidth(), 300);
}

// In a layered document each letter would have layers of its own.
TEST_F (PictureFonts, ALongTextIsPartedIntoLettersOnlyWhereTheyOverlap)
{
    constexpr auto text = "You are invited to the summer party in our garden";
    constexpr int length = std::string_view (text).length();

    // At their own distances the three fonts must remain one part, even in a long line. A tracking
    // of -0.1 or -0.25 pushes the letters of Carnival into each other, and then the text has to be
    // parted. Splitting without need would give the layered document many more layers.
    for (const auto& [font, tracking, isParted] : { std::tuple ("Carnival", 0.0f, false), { "Premiere", 0.0f, false }, { "Glacier", 0.0f, false },
                                                    { "Carnival", -0.1f, true }, { "Carnival", -0.25f, true } })
    {
        const auto item = take (gala, { font }, text, 83);
        auto& editor = textOf (*item).editor;
        // The whole text is selected first, as tracking is set for the highlighted letters.
        editor.setHighlightedRegion (0, length);
        editor.SetTracking (tracking, false, false);
        const auto parts = editor.partOverlapping ({ 0, length }, false);
        EXPECT_EQ (parts.size() > 1, isParted) << font << tracking;
    }
}

TEST_F (PictureFonts, NothingOfADescenderIsLeftUnfilled)
{
    const auto picture = onCanvas (*take (gala, { "Premiere" }, "qj(,"));

    // The letters of the text reach below the line on which they stand. A pixel that is nearly
    // opaque, with an alpha above 200, must have a blue below 245, or it counts as left bare.
    // ASSERT stops at the first such pixel instead of reporting each.
    for (int y = 0; y < picture.getHeight(); ++y)
        for (int x = 0; x < picture.getWidth(); ++x)
            if (const auto pixel = picture.getPixelAt (x, y); pixel.getAlpha() > 200)
                ASSERT_LT (pixel.getBlue(), 245) << x << ", " << y;
}

TEST_F (PictureFonts, AnotherLookOrLayoutIsTakenBackPixelForPixel)
{
    const auto item = take (gala, { "Premiere" }, "Hi");
    const auto before = onCanvas (*item);
    model.SetBatchItem (item.get());

    // Each way of trying changes something else. With applyLookOnly the picture changes and the
    // item keeps its name; with applyFontOnly the name changes and the picture stays within 20;
    // applyBoth changes the two. Giving up the trial has to restore every pixel in all three
    // cases, so each round starts from the same state.
    for (const auto what : { applyLookOnly, applyFontOnly, applyBoth })
    {
        ASSERT_TRUE (model.tryFont (fontOf (*find (gala, { "Workshop", "Timber" })), what));
        EXPECT_EQ (difference (before, onCanvas (*item)) > 20, what != applyFontOnly);
        EXPECT_EQ (item->productData->itemName, what == applyLookOnly ? "Premiere" : "Timber");
        model.endTrial (false);
        EXPECT_EQ (difference (before, onCanvas (*item)), 0);
    }

    ASSERT_TRUE (model.tryLayout (fontOf (*find ("Font Layouts", { "Standard Layouts", "Grand Opening" })), false));
    // This trial is kept, so text and output size now come from the layout. One exchangeLook
    // (false) must still lead back to the picture from before it.
    model.endTrial (true);
    EXPECT_TRUE (textOf (*item).editor.getText().endsWith ("Grand\nOpening"));
    EXPECT_EQ (rendered (*item).getWidth(), 1600);
    EXPECT_TRUE (model.exchangeLook (false));
    EXPECT_EQ (difference (before, onCanvas (*item)), 0);
    model.SetBatchItem (nullptr);
}

TEST_F (PictureFonts, KeepTheNameThatTheUserGivesThemBesideALayout)
{
    const auto item = take (gala, { "Premiere" }, "Hi");
    const auto layout = find ("Font Layouts", { "Standard Layouts", "Grand Opening" });
    auto& output = *item->outputSettings;
    auto& naming = dynamic_cast<NamedAfterText&> (output);
    const auto name = output.saveName;
    model.SetBatchItem (item.get());

    // The first round ends with the name and the flag that it began with, so the second starts
    // alike. In between two layouts are kept one after the other, and the item may be renamed
    // between them.
    for (const bool isRenamed : { false, true })
    {
        ASSERT_TRUE (model.tryLayout (fontOf (*layout), false));
        model.endTrial (true);
        naming.autoName = false;    // the layout brings a name, or the user

        if (isRenamed)
            output.saveName = "Flyer";

        ASSERT_TRUE (model.tryLayout (fontOf (*layout), false));
        model.endTrial (true);
        // Two layouts were kept, so two steps back lead to the start. "Flyer" must survive them,
        // as it was the user's doing and no part of a layout, and the name then no longer follows
        // the text. Without renaming, both name and flag return.
        EXPECT_TRUE (model.exchangeLook (false));
        EXPECT_TRUE (model.exchangeLook (false));
        EXPECT_EQ (output.saveName, isRenamed ? "Flyer" : name);
        EXPECT_EQ (naming.autoName, ! isRenamed);
    }

    model.SetBatchItem (nullptr);
}

TEST_F (PictureFonts, KeepTheNameThatTheUserGivesThemWhenTheyTakeTheSettingsOfOthers)
{
    const auto named = take (gala, { "Premiere" }, "Hi"), other = take (gala, { "Premiere" }, "You");
    // Returns a reference, so the same helper reads the flag and sets it.
    const auto followsText = [] (auto& item) -> bool& { return dynamic_cast<NamedAfterText&> (*item->outputSettings).autoName; };
    followsText (named) = false;

    // The settings are passed in both directions between an item with its own name and one whose
    // name follows its text. In neither direction may the flag go along: the first stays false,
    // the second true.
    named->setOutputValuesFromObjectNotName (*other);
    EXPECT_FALSE (followsText (named));
    other->setOutputValuesFromObjectNotName (*named);
    EXPECT_TRUE (followsText (other));
}

// For the whole text
static std::unique_ptr<Effect> texturedBody()
{
    constexpr int texture = 3;
    auto body = Effect::getEffectByName ("CG_TypeliftEffect");

    // Attributes are found by their names and not by position. A name that the effect doesn't have
    // is passed over in silence, so a change of these names would leave the body without its
    // texture.
    for (const auto& [name, value] : { std::pair ("Depth", 60), std::pair ("Opacity", 100), std::pair ("Fill type", texture) })
        for (int i = 0; i < body->getNumberOfAttribute(); ++i)
            if (auto& attribute = *body->getAttributeAt (i); attribute.name == name)
                attribute.SetValue (value);

    return body;
}

TEST_F (PictureFonts, ALookWithAPictureOfOnesOwnIsSavedAsAFontAndAsALayout)
{
    const auto item = take (gala, { "Workshop", "Foundry" }, "Hi");
    Image own (Image::RGB, 64, 64, true);
    // The image starts out black, and its left half is made blue. It is unlike the texture of the
    // font, which the last comparison of this test depends on.
    own.clear ({ 32, 64 }, juce::Colours::blue);
    const auto picture = test::temporaryFolder().getChildFile ("Stripes.png");
    {
        // The stream lives in a block of its own, so that the file is complete and closed before
        // it is copied and read below.
        juce::FileOutputStream out (picture);
        juce::PNGImageFormat().writeImageToStream (own, out);
    }

    const auto onText = picture.getSiblingFile ("Depth.png");    // the whole text can have a body that shows one
    ASSERT_TRUE (picture.copyFileTo (onText));
    auto body = texturedBody();
    Fill::of (body.get())->set (onText.getParentDirectory().getFullPathName(), onText.getFileName());

    textOf (*item).editor.AddEffect (std::move (body), 0);
    Fill::allOf (*textOf (*item).composition).at (0).set (picture.getParentDirectory().getFullPathName(), picture.getFileName());
    model.SetBatchItem (item.get());
    ASSERT_TRUE (model.SavePreset ({ .name = "Awning" }, false).existsAsFile());
    ASSERT_TRUE (model.SavePreset ({ .name = "Shop" }, true).existsAsFile());
    model.SetBatchItem (nullptr);

    // Both files are deleted before anything is rendered. The saved font and the saved layout
    // therefore can't lead back to them and have to bring the pictures along.
    ASSERT_TRUE (picture.deleteFile() && onText.deleteFile());
    const auto original = rendered (*item);
    EXPECT_EQ (difference (original, rendered (*take (gala, { "My Tz Fonts", "Awning" }, "Hi"))), 0);
    EXPECT_EQ (difference (original, rendered (*reopened (*take ("Font Layouts", { "My Layouts", "Shop" })))), 0);
    // The plain look has to differ clearly. Otherwise the two results of 0 could just mean that
    // the pictures weren't drawn anywhere.
    EXPECT_GT (difference (original, rendered (*take (gala, { "Workshop", "Foundry" }, "Hi"))), 10);
}

TEST_F (PictureFonts, ALayoutWhosePictureCantBeStoredSaysSo)
{
    const auto item = take (gala, { "Premiere" }, "Hi");
    auto& editor = textOf (*item).editor;
    editor.SetBackgroundStatus (imageBackground);
    editor.SetBGImage (Image (Image::RGB, 64, 64, true), juce::RectanglePlacement::centred, false);
    model.SetBatchItem (item.get());
    const auto package = model.SavePreset ({ .name = "Poster" }, true);
    model.SetBatchItem (nullptr);

    const auto folder = PresetUtilities::GetFontLayoutDirectory().getSiblingFile ("Layout Pictures");
    // A file now has the name of the folder in which pictures of layouts are laid, so the folder
    // can't be made. Loading has to tell the user and still return the layout; after the file is
    // gone, the picture comes from the package again.
    ASSERT_TRUE (folder.replaceWithText ("in the way"));
    {
        const test::ModalAnswers told ({ test::ModalAnswers::click ("OK") });
        EXPECT_NE (FontLayout::load (package), nullptr);
    }

    ASSERT_TRUE (folder.deleteFile());
    EXPECT_TRUE (textOf (*FontLayout::load (package)).editor.GetBGImage().isValid());
}

// Earlier versions stored its path. Somebody else can name any, and the user lay the layout among his own.
TEST_F (PictureFonts, LayoutsThatNameAPictureOfTheUsersSaySoOnce)
{
    const auto picture = test::savePicture (Image (Image::RGB, 64, 64, true), "Beach");
    const auto item = take (gala, { "Premiere" }, "Hi");
    auto& editor = textOf (*item).editor;
    editor.SetBackgroundStatus (imageBackground);
    editor.SetBackgroundImagePath (picture.getFullPathName());

    // The package is written piece by piece instead of through SavePreset, so that the path itself
    // is stored. The data is one stream without labels: a mark, the version of the list, then the
    // product, the item's settings and the output. This order can't be changed without the reader.
    juce::MemoryOutputStream out;
    out.writeString ("FONT_LAYOUT");
    out.writeIntBigEndian (KvBatchItemDS::GetBatchListVersion());
    item->productData->writeProductDataToFile (out);
    item->itemSettings->writeSettingsToFile (out, true, nullptr);
    item->outputSettings->writeOutputSettingsToFile (out, true);
    PackageWriter layout;
    layout.add (gLayoutFileName, QFFContentType::xml, out.getMemoryBlock());
    const auto file = PresetUtilities::GetFontLayoutDirectory().getChildFile ("My/Invitation.tzlayout");
    ASSERT_TRUE (layout.write (file));

    for (const bool isNew : { true, false })
    {
        std::vector<test::ModalAnswers::Answer> messages;

        // An answer is laid ready for the first loading alone, so the second has to get along
        // without a message. The layout uses the picture both times.
        if (isNew)
            messages.push_back (test::saying ("\"Invitation.tzlayout\" may be somebody else's, and uses pictures of yours"));

        const test::ModalAnswers user (std::move (messages));
        const auto loaded = FontLayout::load (file);
        ASSERT_NE (loaded, nullptr);
        EXPECT_EQ (textOf (*loaded).getPictureBehind(), picture.getFullPathName());
    }
}

TEST_F (PictureFonts, AreRenderedWithTexturesThatHaveComeBackMeanwhile)
{
    const auto item = take (gala, { "Workshop", "Foundry" }, "Hi");
    auto body = texturedBody();
    // The body of the text gets the same texture that the look already uses, so two separate
    // effects depend on the library that is about to go.
    LibraryFills::choose (*Fill::of (body.get()), Fill::allOf (*textOf (*item).composition).at (0).getFile());

    textOf (*item).editor.AddEffect (std::move (body), 0);
    const auto original = rendered (*item);

    const auto library = getTextureFolder(), away = library.getSiblingFile ("Textures of a drive that is away");
    ASSERT_TRUE (library.moveFileTo (away));
    // The folder was moved without the library's own doing, so the count of changes is raised by
    // hand after each move.
    ++libraryChanges;
    const auto opened = reopened (*item);
    EXPECT_TRUE (facade.refusal (*opened).contains ("textures/patterns"));

    ASSERT_TRUE (away.moveFileTo (library));
    ++libraryChanges;
    // The same opened item is used, without reading it again. It has to find the textures once
    // they are back, though it was loaded without them.
    EXPECT_EQ (difference (original, rendered (*opened)), 0);
}

TEST_F (PictureFonts, AreListedInFoldersOfTheUsers)
{
    const auto looks = presetFolderOf (gala), weddings = looks.getSiblingFile ("Weddings"), own = weddings.getChildFile ("Ann.tzfont");
    // Any look of the volume will do, as it is recognised by its path below. The directory has to
    // be there before the copy, which the order of the two operands ensures.
    ASSERT_TRUE (weddings.createDirectory() && looks.findChildFiles (File::findFiles, false, "TF*.tzfont")[0].copyFileTo (own));
    const auto listed = FontLists::GetChildItems (fontOf (*find (gala, { "Weddings" })));
    ASSERT_EQ (listed->size(), 1);
    EXPECT_EQ (fontOf (*listed->getFirst()).getPreset(), own);
    // The fixture removes the folder My but not this one, so the test clears it away itself.
    weddings.deleteRecursively();
}

// The folder would be searched for each that is missing, and all folders again for each that they hold.
TEST_F (PictureFonts, AreListedAtOnceWhateverAStrangersVolumeSays)
{
    const int volume = addVolume (kTzFonts, "Stranger", "1", kVolumeOwned, { { "catalogFolder", "/" } });
    const int content = addCategory (volume, "1");
    const auto looks = presetFolderOf ("Stranger");
    constexpr int missing = 1500, folders = 7;
    ASSERT_TRUE (looks.getChildFile ("Sorted").createDirectory() && looks.getChildFile ("Sorted/1.tzfont").create());

    // 1500 items get plain numbers as ids, while the files are called "Another 1" and so on, so
    // none is found under its own name. Number 1 is the exception, with a file in the folder
    // Sorted.
    for (int i = 1; i <= missing; ++i)
    {
        addItem (content, { String (i) });
        addRow ("Folder_Contents", { { "itemId", "Stranger" }, { "childItemId", i } });
        looks.getChildFile ("Another " + String (i) + ".tzfont").create();
    }

    for (int i = 1; i <= folders; ++i)
    {
        addItem (content, { "Folder " + String (i), "", "", "", "", "0", "1" });

        // For k = 0 a folder is put into the volume, and for 1 to 7 into every folder, itself
        // included. That makes 7 * 8 = 56 rows in which the folders hold each other in circles, so
        // a listing that follows them blindly would never end.
        for (int k = 0; k <= folders; ++k)
            addRow ("Folder_Contents", { { "itemId", k == 0 ? String ("Stranger") : "Folder " + String (k) },
                                         { "childItemId", "Folder " + String (i) } });
    }

    const auto listed = FontLists::ofVolume ("Stranger", "1");
    // 1500 items, 7 folders and 4 further entries make 1511. Each folder is counted once, although
    // eight rows lead to it.
    EXPECT_EQ (listed->size(), missing + folders + 4);    // with the user's own
    EXPECT_EQ (std::ranges::count_if (*listed, [&] (auto* item) { return fontOf (*item).package == looks.getChildFile ("Sorted/1.tzfont"); }),
               1);

    LettrifyProductData unlisted;
    unlisted.setVolumeProperties ("Stranger", "Stranger", "1");
    unlisted.itemId = "unlisted";
    FontChooserListBoxModel chooser;
    // A font that isn't in the list can't be selected, but the chooser must still turn to its
    // volume.
    EXPECT_FALSE (chooser.LoadSelectedFontData (unlisted));
    EXPECT_EQ (chooser.getVolumeName(), "Stranger");
    looks.getParentDirectory().deleteRecursively();
}

TEST_F (PictureFonts, TexturesAreListedThatTheUserHasPutIntoNoFolder)
{
    const auto library = getTextureFolder(), own = library.getChildFile ("Own oak.tzTexture");
    ASSERT_TRUE (library.getChildFile ("Standard/Oak.tzTexture").copyFileTo (own));
    // The file is called "Own oak", but it is found as "Oak", the name that the copy brings along.
    // Since the search starts at the top, it also shows that the texture doesn't need a folder.
    EXPECT_FALSE (find ("Textures", { "Oak" })->productData->isFolder);
    own.deleteFile();
}

TEST_F (PictureFonts, GiveTheMemoryOfARenderBack)
{
    const auto item = take (gala, { "Riviera" }, "Hi");
    const auto inUse = [&] { rendered (*item); return LYGlyphCache::GetInstance().GetMemoryInUse(); };
    // The first render may fill caches that stay for good, so the measure is taken after it. The
    // second one must then leave exactly as much in use.
    const auto before = inUse();
    EXPECT_EQ (inUse(), before);
}

TEST_F (PictureFonts, AreReplacedOnlyByTheNameThatTheUserSees)
{
    const auto item = take (gala, { "Riviera" }, "Hi");
    model.SetBatchItem (item.get());
    const auto gold = model.SavePreset ({ .name = "Gold" }, false);
    // Changes the name inside the package, while the file is still called Gold. The user now sees
    // a look named Silver, and from here on file name and shown name disagree.
    ASSERT_TRUE (PresetUtilities::ChangeInfo (gold, [] (auto& info) { info.setAttribute ("presetName", "Silver"); }));

    // Nothing that the user sees is called Gold any more, so this save has to find another file.
    // "SILVER" does meet the renamed look, whatever the case of its letters, and replaces the file
    // that was once saved as Gold.
    const auto second = model.SavePreset ({ .name = "Gold" }, false);
    EXPECT_NE (second, gold);
    EXPECT_EQ (model.SavePreset ({ .name = "SILVER" }, false), gold);
    EXPECT_TRUE (PresetUtilities::refuseName (second, "silver").startsWith ("'SILVER' already exists"));
    EXPECT_EQ (PresetUtilities::refuseName (second, "gold"), "") << "it is its own";
    EXPECT_EQ (FontLists::GetChildItems (fontOf (*find (gala, { "My Tz Fonts" })))->size(), 2);

    const auto bronze = model.SavePreset ({ .name = "Bronze" }, false);
    // The copy has the same name inside as its source, so two files answer to "bronze". The save
    // has to choose the one whose file name fits as well.
    ASSERT_TRUE (bronze.copyFileTo (bronze.getSiblingFile ("Bronze (copy)" + bronze.getFileExtension())));
    EXPECT_EQ (model.SavePreset ({ .name = "bronze" }, false), bronze) << "his copy is replaced";

    const auto kept = bronze.getSiblingFile ("Bronze 2025" + bronze.getFileExtension());
    // Now one file is left that says Bronze inside, but its file name was changed. It may not be
    // overwritten, so the save has to write to the path of the former file again.
    ASSERT_TRUE (bronze.getSiblingFile ("Bronze (copy)" + bronze.getFileExtension()).deleteFile() && bronze.moveFileTo (kept));
    EXPECT_EQ (model.SavePreset ({ .name = "Bronze" }, false), bronze) << "he has renamed it to keep it";

    // The package says nothing of this machine.
    const auto look = TextureImporter (second).getDocument (gPresetXmlName)->toString();
    EXPECT_FALSE (look.contains (getTextureFolder().getFullPathName()));
    EXPECT_FALSE (look.contains (PresetUtilities::GetPresetsPath().getFullPathName()));
    model.SetBatchItem (nullptr);
}

// A missing one that is drawn is refused.
TEST_F (PictureFonts, AreSavedWithoutThePictureOfAHiddenLayerOnlyWhenTheUserWantsThat)
{
    const auto item = take (gala, { "Workshop", "Foundry" }, "Hi");
    const auto fill = Fill::allOf (*textOf (*item).composition).at (0);
    fill.set (test::temporaryFolder().getFullPathName(), "Bark.png");    // its drive is away
    // The layer is hidden, which is why its lost picture is a question to the user and no refusal.
    // Either kind of package has to ask.
    textOf (*item).composition->GetLayerAt (0)->visible = false;
    model.SetBatchItem (item.get());

    for (const bool isLayout : { false, true })
    {
        {
            // With "No" nothing is saved, and the answer is an empty File.
            const test::ModalAnswers user ({ test::saying ("\"Bark.png\" can't be found", "No") });
            EXPECT_EQ (model.SavePreset ({ .name = "Gold" }, isLayout), File());
        }

        const auto isDrawn = [] (juce::Component& progress) { EXPECT_EQ (progress.getName(), "Korvane 3 - Progress"); };
        // The question is answered with "Yes", after which a second window may appear: the
        // progress of drawing the preview. Its handler checks the name and clicks nothing.
        const test::ModalAnswers user ({ test::saying ("\"Bark.png\" can't be found", "Yes"), isDrawn });
        EXPECT_NE (model.SavePreset ({ .name = "Gold" }, isLayout), File());
    }

    // Saving without the picture concerns the package alone. The item still names the lost file,
    // so it can show it again when the drive is back.
    EXPECT_EQ (fill.getFile().getFileName(), "Bark.png");
    model.SetBatchItem (nullptr);
}

TEST_F (PictureFonts, ALayoutIsSavedAgainOnlyOverItself)
{
    const auto first = take (gala, { "Riviera" }, "One"), second = take (gala, { "Riviera" }, "Two");
    model.SetBatchItem (first.get());
    const auto card = model.SavePreset ({ .name = "Card" }, true);
    textOf (*first).editor.setText ("One more");
    EXPECT_EQ (model.SaveLayoutAgain(), card);

    // The layout of the first text is deleted, and the second is saved under the same name to the
    // same path. The first still remembers this path, but what lies there is no longer its own, so
    // saving again has to answer with an empty File and leave "Two" in place.
    ASSERT_TRUE (card.deleteFile());
    model.SetBatchItem (second.get());
    ASSERT_EQ (model.SavePreset ({ .name = "Card" }, true), card);
    model.SetBatchItem (first.get());
    EXPECT_EQ (model.SaveLayoutAgain(), File());
    EXPECT_EQ (textOf (*take ("Font Layouts", { "My Layouts", "Card" })).editor.getText(), "Two");

    // With the font that was there, too, the text comes from the layout that was opened, and so does the size of its letters.
    model.SetBatchItem (second.get());
    textOf (*second).editor.AddEffect (Effect::getEffectByName ("ADBE Drop Shadow"), 0);
    textOf (*second).setCanvas ({ .width = 4000, .height = 4000, .scaleLayout = true });
    // Enlarging the canvas has raised the scale of the shadow above 2. A layout that is opened
    // afterwards must bring its own size, so the scale is expected between 0.5 and 1.5 again.
    EXPECT_GT (textOf (*second).editor.GetEffectAt (0)->scale, 2);
    ASSERT_TRUE (model.tryLayout (fontOf (*find ("Font Layouts", { "Standard Layouts", "Grand Opening" })), true));
    model.endTrial (true);
    EXPECT_EQ (textOf (*second).layout.file.getFileNameWithoutExtension(), "Grand Opening");
    EXPECT_NEAR (textOf (*second).editor.GetEffectAt (0)->scale, 1, 0.5);
    model.SetBatchItem (nullptr);
}

static void savePreset (const Effect& effect, const char* name)
{
    // The answer has to be in place before save opens its dialog. It types the name and confirms,
    // so the call returns with the preset stored.
    const test::ModalAnswers user ({ [=] (juce::Component& dialog)
    {
        test::find<juce::TextEditor> (dialog)->setText (name);
        test::ModalAnswers::click ("OK") (dialog);
    } });
    EffectPresets::save (effect);
}

TEST_F (PictureFonts, PresetsFindTheirTexturesWhenTheLibraryHasMoved)
{
    const auto item = take (gala, { "Workshop", "Foundry" }, "Hi");
    auto& fill = *textOf (*item).composition->GetLayerAt (0)->GetEffectAt (0);
    const auto texture = Fill::of (&fill)->getFile();
    TextureFlipFlopEffect flipFlop;
    flipFlop.SetTextureFillEffectAtSwatch (std::make_unique<ImageFillEffect>(), 3);
    // This fill gets the whole path as its folder and an empty file name, unlike the others here,
    // so both ways of naming a texture are tried.
    Fill::allOf (flipFlop).front().set (texture.getFullPathName(), {});

    for (Effect* effect : { &fill, static_cast<Effect*> (&flipFlop) })
    {
        SCOPED_TRACE (effect->GetEffectName());
        savePreset (*effect, "Wall");
        auto stored = EffectPresets::getAll (*effect);
        ASSERT_EQ (stored.size(), 1u);
        // The stored path is changed to a place that doesn't exist, as if the library had been
        // moved since. The second record also loses the id of the texture and has to be found
        // without it.
        stored[0].presetValue = stored[0].presetValue.replace (getTextureFolder().getFullPathName(), "/earlier/Textures");
        stored.push_back (stored[0]);
        stored[1].presetValue = stored[1].presetValue.replace ("Unique_id", "Other");    // as older versions stored it

        for (const auto& preset : stored)
        {
            // The fill is emptied before each loading, so a file that is found afterwards can only
            // come from the preset.
            Fill::allOf (*effect).front().set ({}, {});
            ASSERT_TRUE (EffectPresets::load (*effect, preset));
            EXPECT_EQ (Fill::allOf (*effect).front().getFile(), texture);
        }
    }
}

TEST_F (PictureFonts, PresetsKeepPicturesThatTheUserDeletes)
{
    const auto photo = test::temporaryFolder().getChildFile ("Beach.png");
    const auto content = "not only pictures that can be read";

    for (const auto* name : { "CG_ImageFillEffect", "Pattern Fill", "Texture Flip Flop" })
    {
        SCOPED_TRACE (name);
        // Each round starts with the picture written anew, as the round before has deleted it.
        ASSERT_TRUE (photo.replaceWithText (content));
        const auto effect = Effect::getEffectByName (name);

        // This effect draws pictures through its swatches, so one of them gets an image fill
        // before there is anything for drawn to return.
        if (auto* flipFlop = dynamic_cast<TextureFlipFlopEffect*> (effect.get()))
            flipFlop->SetTextureFillEffectAtSwatch (std::make_unique<ImageFillEffect>(), 3);

        // Asks the effect anew at each call, so that the answer is never a fill from before the
        // preset was loaded.
        const auto drawn = [&] { return Fill::allOf (*effect).front(); };
        drawn().set (photo.getParentDirectory().getFullPathName(), photo.getFileName());
        savePreset (*effect, "Holiday");

        auto preset = EffectPresets::getAll (*effect).back();
        const auto load = [&] { EXPECT_TRUE (EffectPresets::load (*effect, preset)); return drawn().getFile(); };
        EXPECT_EQ (load(), photo) << "which a list finds beside itself on another computer, too";

        // Loads the preset and expects a file of the same name with the content from the time of
        // saving. While the photo is unchanged, the preset leads to the photo itself; after a
        // change or a deletion it has to fall back on its copy.
        const auto expectCopy = [&] (const char* when)
        {
            EXPECT_EQ (load().getFileName(), "Beach.png") << when;
            EXPECT_EQ (drawn().getFile().loadFileAsString(), content) << when;
        };

        ASSERT_TRUE (photo.replaceWithText ("retouched"));
        expectCopy ("changed");
        ASSERT_TRUE (photo.deleteFile());
        expectCopy ("deleted");
        // The stored folder is replaced by one that doesn't exist, so the copy must be found
        // without relying on the former path.
        preset.presetValue = preset.presetValue.replace (photo.getParentDirectory().getFullPathName(), "/home/earlier");
        expectCopy ("in a home that was moved");
    }
}

// Some have a name for other programs only.
TEST_F (PictureFonts, EveryEffectHasPresetsOfItsOwn)
{
    const auto grid = Effect::getEffectByName ("ADBE Grid"), board = Effect::getEffectByName ("ADBE Checkerboard");
    // The preset is saved while the effect is switched off and loaded while it is on. It has to
    // stay on, as being enabled isn't something that a preset decides.
    grid->enabled = false;
    savePreset (*grid, "Weave");
    grid->enabled = true;

    auto earlier = EffectPresets::getAll (*grid).at (0);
    ASSERT_TRUE (EffectPresets::load (*grid, earlier));
    EXPECT_TRUE (grid->enabled);

    // Without a type, the record can be assigned by its content alone. It has to appear among the
    // presets of the grid, which then has two, and not among those of the checkerboard.
    earlier.presetType = {};    // as earlier versions stored those of all of them
    earlier.presetName = "Net";
    ASSERT_TRUE (PresetsDB::addPresetRecord (earlier));
    EXPECT_EQ (EffectPresets::getAll (*grid).size(), 2u);
    EXPECT_TRUE (EffectPresets::getAll (*board).empty());
}

TEST_F (PictureFonts, ADraftIsKeptOfTheLookThatIsEdited)
{
    const auto item = take (gala, { "Riviera" }, "Hi");
    model.SetBatchItem (item.get());
    model.lookChanged();
    textOf (*item).composition->DeleteLayer (2);
    model.lookChanged();
    model.SetBatchItem (nullptr);

    // The second one replaces the first.
    const auto drafts = [] { return FontLists::GetChildItems (fontOf (*find (gala, { "Drafts Bin" }))); };
    // Drafts are written some time after the change, so this waits. One draft in the list isn't
    // enough, as it could still be the first; the name Depth has to be gone from it, which
    // belonged to the deleted layer.
    EXPECT_TRUE (test::pumpUntil ([&]
    {
        const auto listed = drafts();
        const auto preset = listed->size() == 1
                                ? TextureImporter (fontOf (*listed->getFirst()).package).getDocument (gPresetXmlName) : nullptr;
        return preset != nullptr && ! preset->toString().contains ("name=\"Depth\"");
    }));

    const auto listed = drafts();
    DraftFontPreviewer previewer;
    // Loading the same draft a second time has to succeed as well, while the first may still be in
    // work.
    ASSERT_TRUE (facade.needsItemPlayer (*listed->getFirst()) && previewer.Load (*listed->getFirst())
                  && previewer.Load (*listed->getFirst()));
    ASSERT_TRUE (test::pumpUntil ([&] { return previewer.getImage().isValid(); }, 120000));
    // A plain picture of the same size in the colour of the corner pixel. Differing from it by
    // more than 3 shows that the preview holds letters and not just its background.
    Image empty (Image::ARGB, previewer.getImage().getWidth(), previewer.getImage().getHeight(), false);
    empty.clear (empty.getBounds(), previewer.getImage().getPixelAt (0, 0));
    EXPECT_GT (difference (previewer.getImage(), empty), 3);

    addSettings (facade, *listed->getFirst());
    EXPECT_EQ (textOf (*listed->getFirst()).composition->GetAllLayers().size(), 2);
}

TEST_F (PictureFonts, TextsOfOneFontHaveADraftEach)
{
    const auto first = take (gala, { "Riviera" }, "Hi"), second = take (gala, { "Riviera" }, "Ho");

    // Both drafts have the same font and fall within one second, so neither the font nor the time
    // can tell them apart. Two must be listed in the end, as the second may not replace the first.
    for (auto* item : { first.get(), second.get() })    // within a second
    {
        model.SetBatchItem (item);
        model.lookChanged();
    }

    model.SetBatchItem (nullptr);
    EXPECT_TRUE (test::pumpUntil ([&] { return FontLists::GetChildItems (fontOf (*find (gala, { "Drafts Bin" })))->size() == 2; }));
}

TEST_F (PictureFonts, TheirPlainQuotesAndDashesStandForThoseThatTheyLack)
{
    const auto item = take (gala, { "Premiere" }, "");
    auto& editor = textOf (*item).editor;
    // Each character is exchanged for plain ones that the font has: the curly and the low quotes
    // for straight ones, the dash for a hyphen. One can become several, as the ellipsis gives
    // three full stops and the ligature before "nal" gives "fi".
    editor.insertTextAtCursor (String::fromUTF8 ("Don\u2019t \u201cstop\u201d \u2013 go. \u201eHallo\u201c, wait\u2026 \ufb01nal"));
    EXPECT_EQ (editor.getText(), "Don't \"stop\" - go. \"Hallo\", wait... final");
}

TEST_F (PictureFonts, WhatIsMissingIsSaidAndNotRendered)
{
    const auto euro = String::charToString (0x20ac);
    auto item = take (gala, { "Palazzo" }, "5");
    auto& editor = textOf (*item).editor;
    String refused;
    // Typing goes through a check that reports letters without a picture and leaves them out, so
    // the item can still be rendered with its "5". setText below lets the same character in, and
    // then the refusal has to name it.
    editor.onCharactersRefused = [&] (auto& letters) { refused = letters; };
    editor.insertTextAtCursor (euro);
    EXPECT_EQ (refused, euro);
    EXPECT_EQ (facade.refusal (*item), "");

    editor.setText ("5" + euro);    // from another font
    EXPECT_TRUE (facade.refusal (*item).endsWith ("character " + euro));
    editor.setText ("5");

    LibraryFills::pointAt (Fill::allOf (*textOf (*item).composition).at (0), "elsewhere_");
    EXPECT_TRUE (facade.refusal (*reopened (*item)).contains ("textures/patterns"));

    textOf (*item).setFont (juce::Font ("No Such Font", 20, 0));
    EXPECT_TRUE (facade.refusal (*item).contains ("No Such Font"));

    item = find (gala, { "Glacier" });
    // A reference, so giving it the temporary file makes the item itself point there. The copy is
    // cut to half its length, and the installed package is merely read.
    auto& package = dynamic_cast<LettrifyProductData&> (*item->productData).package;
    juce::MemoryBlock data;
    package.loadFileAsData (data);
    package = test::temporaryFolder().getChildFile ("Glacier.tzfont");
    package.replaceWithData (data.getData(), data.getSize() / 2);
    {
        const test::ModalAnswers told ({ test::ModalAnswers::click ("OK") });
        addSettings (facade, *item);
    }

    EXPECT_TRUE (facade.refusal (*item).contains ("damaged"));
    // The damage has to be noticed again after reopening, and renderItem must fail by itself, even
    // when nobody has asked for the refusal before.
    EXPECT_TRUE (facade.refusal (*reopened (*item)).contains ("damaged"));
    EXPECT_FALSE (facade.getItemRenderer()->renderItem (*item));
}

namespace
{
    struct SharedFonts : WithServers<PictureFonts>
    {
        // The browsers are closed before the downloads are deleted, and the texture library is
        // read again last, so that it doesn't list textures that have just gone.
        ~SharedFonts() override
        {
            deleteCommunityBrowsers();
            presetFolderOf (gala).getSiblingFile ("Downloaded").deleteRecursively();
            getTextureFolder().getChildFile ("Downloaded").deleteRecursively();
            K4LibraryManager::textures().Reload();
        }
    };
}

TEST_F (SharedFonts, AreUploadedFromTheirCellAndAgainAfterAFailure)
{
    const auto standard = find (gala, { "Workshop", "Timber" });
    EXPECT_TRUE (ShareableFontCell (*standard).getMarks().empty());

    const auto package = presetFolderOf (gala).getSiblingFile ("My").getChildFile ("Timber.tzfont");
    ASSERT_TRUE (package.getParentDirectory().createDirectory() && fontOf (*standard).getPreset().copyFileTo (package));
    const auto id = TextureImporter (package).GetUniqueIdForTzX();
    // A record of this id from before would make the look appear as uploaded, so it is removed at
    // the start and again at the end.
    NewKorvaneDB::RemovePresetInfo ({ id });
    const auto own = find (gala, { "My Tz Fonts", "Timber" });
    const ShareableFontCell cell (*own);
    // Reads the marks anew at each call, since the same cell goes from "Upload Font" to "Uploaded"
    // during the test.
    const auto mark = [&] { return cell.getMarks().at (0); };

    const auto agree = [] (juce::Component& form)
    {
        EXPECT_EQ (named<juce::TextEditor> (form, "presetcontents").getText(), "Timber");
        named<juce::TextEditor> (form, "keywordscontents").setText ("wood");
        test::find<juce::ToggleButton> (form)->setToggleState (true, juce::sendNotificationSync);
        test::ModalAnswers::click ("Upload") (form);
    };

    expectMessage ("Please Sign-In to upload.", mark().clicked);
    signIn ("ann@example.org");
    servers.setDown (true);
    {
        // Declared before the answers, as the second of them writes to it. The test waits for the
        // message because the upload goes on after the click has returned. Afterwards the cell has
        // to offer the upload again.
        bool hasFailed = false;
        const test::ModalAnswers answers ({ agree, says ("Failed to upload file : Timber", &hasFailed) });
        mark().clicked();
        ASSERT_TRUE (until ([&] { return hasFailed; }));
    }

    EXPECT_EQ (mark().tip, "Upload Font");
    servers.setDown (false);
    const test::ModalAnswers answers ({ agree });
    mark().clicked();
    ASSERT_TRUE (until ([&] { return mark().tip == "Uploaded"; }));
    EXPECT_FALSE (mark().isButton());
    EXPECT_EQ (servers.community.findPreset (id)->productId, "TzFonts_002");
    // The keyword that was typed into the form is also written into the user's own package.
    EXPECT_EQ (TextureImporter (package).getInfo().getStringAttribute ("keywords"), "wood");
    EXPECT_FALSE (PresetUtilities::UploadFontLayout (package, "TzFonts_002", nullptr));
    NewKorvaneDB::RemovePresetInfo ({ id });
}

TEST_F (SharedFonts, TypeAsTheyDidForTheirMakerThoughTheirTextureWasMissing)
{
    auto original = take (gala, { "Workshop", "Timber" }, "g");
    const auto expected = onCanvas (*original);
    const auto package = folder.getChildFile ("Timber.tzfont");
    ASSERT_TRUE (fontOf (*original).getPreset().copyFileTo (package));
    const auto id = TextureImporter (package).GetUniqueIdForTzX();
    // The file is found through the id that the look has stored, and this has to happen before the
    // item is released.
    const File texture (K4LibraryManager::textures().GetFileWithUniqueId (textOf (*original).presetData.textureInfo.uniqueIds[0]));
    original.reset();
    LYPresetData edited;
    edited.name = "Shared Timber";

    signIn ("ann@example.org");
    ASSERT_TRUE (PresetUtilities::UploadFont (package, PresetUtilities::getCommunityProductId (gala), {}, &edited));
    ASSERT_TRUE (until ([&] { return PresetUtilities::getUploadState (id) == PresetUtilities::UploadState::uploaded; }));

    const auto aside = folder.getChildFile ("texture");
    ASSERT_TRUE (texture.moveFileTo (aside));
    // The texture is moved away and the library read again, so whoever downloads the look now
    // doesn't have it. The package has to bring it along.
    K4LibraryManager::textures().Reload();
    signIn ("bob@example.org");
    auto& browser = PresetUtilities::openCommunityFonts (gala);
    EXPECT_TRUE (until ([&] { return browser.find (id) != nullptr; }));
    browser.DownloadFont (id);
    // The wait also ends when the entry is gone from the browser, so that downloaded isn't asked
    // of an entry that no longer exists.
    EXPECT_TRUE (until ([&] { return browser.find (id) == nullptr
                               || browser.getState (*browser.find (id)) == BaseController::State::downloaded; }));

    const auto downloaded = take (gala, { "Downloaded Tz Fonts", "Shared Timber" }, "g");
    const auto typed = onCanvas (*downloaded);
    EXPECT_EQ (textOf (*downloaded).findProblem(), "");
    // The texture goes back as soon as the picture is drawn and before the next ASSERT, which
    // could leave the test with the library still lacking it.
    EXPECT_TRUE (aside.moveFileTo (texture));
    ASSERT_EQ (typed.getBounds(), expected.getBounds());
    int differing = 0;

    // Compares every pixel in all its channels, which is stricter than difference with its samples
    // and without green. The bounds were made sure of first, so both pictures have each of these
    // places.
    for (int y = 0; y < typed.getHeight(); ++y)
        for (int x = 0; x < typed.getWidth(); ++x)
            differing += typed.getPixelAt (x, y) != expected.getPixelAt (x, y);

    EXPECT_EQ (differing, 0);
}
