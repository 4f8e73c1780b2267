/*
 * Tests the texture and pattern libraries, the presets that refer to them, and the packages in
 * which both are stored. The fixture points the library folders at temporary ones, and the tests
 * then import generated pictures, choose them as fills in a composition, and move, copy, damage or
 * replace the files. The lists of the libraries are kept between calls, so a test that changes
 * files behind their back raises libraryChanges or calls Reload() before it asks again. Several
 * tests swap global hooks, preferences or notes of who made a file, and put them back at their
 * end, since later tests share them.
 */
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/presets/LYPresetData.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/SavedEffects.h>
#include <korvane3/presets/SharedCopy.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProgramFolders.h>
#include <kit/database/PresetsDB.h>
#include <motionstage/effects/textures/TextureFlipFlopEffect.h>
#include <motionstage/scene/MostLayers.h>
#include <motionstage/scene/Project.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/MakersFiles.h>
#include <platform/desktop/Signature.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/SlowServer.h>
#include <toolkit/OutOfReach.h>
#include <future>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

using juce::File;
using juce::String;

namespace
{
    // The fixture for all tests here. Textures and patterns get their places through the
    // preferences before a test begins. The Project is destroyed at the end, so that sources and
    // compositions of one test don't reach the next; the pointers in sources belong to it and
    // aren't deleted here.
    struct Libraries : TestCatalog
    {
        Libraries()
        {
            moveTexturesTo (test::temporaryFolder());
            Utilities::WritePathsToPreferences (Utilities::kPatternPath, test::temporaryFolder().getFullPathName());
        }

        ~Libraries() override                              { Project::DestroyInstance(); }

        static void moveTexturesTo (const File& folder)
        {
            // This changes the preference and nothing on the disk. A test that wants the files in
            // the new place has to move or copy them itself.
            Utilities::WritePathsToPreferences (Utilities::kTexturePath, folder.getFullPathName());
        }

        // The alpha follows from the position, so a test can check every pixel without keeping the
        // picture. At (10, 3) it is 43; at (63, 63) the sum is 315, which wraps round to 59.
        static int alphaAt (int x, int y)                  { return (x * 4 + y) % 256; }

        // Its colours are noise, so that the program's own format is the smaller one.
        static File makePicture (const String& name, int width = 64, int height = 64)
        {
            juce::Image image (juce::Image::ARGB, width, height, true);
            // The fixed seed makes the same noise in each run. Red lies between 200 and 205, since
            // nextInt (6) gives 0 to 5, while green and blue are constant.
            juce::Random random (1);

            for (int y = 0; y < height; ++y)
                for (int x = 0; x < width; ++x)
                    image.setPixelAt (x, y, juce::Colour ((juce::uint8) (200 + random.nextInt (6)), 90, 30, (juce::uint8) alphaAt (x, y)));

            const auto file = test::temporaryFolder().getChildFile (name);
            juce::FileOutputStream out (file);
            juce::PNGImageFormat().writeImageToStream (image, out);
            return file;
        }

        File import (const String& name)
        {
            // The picture is the same for each import, and so is the file that it comes from.
            // Packages differ by the name given here and by the id that the export makes.
            return TextureExporter::addToLibrary ({ name, "warm", "", makePicture ("Preview.png") }, textures);
        }

        Effect& addEffect (Composition& look, const char* name)
        {
            // Each call adds a layer with this one effect, so the second call of a test works on a
            // layer of its own. The reference stays good as long as the look keeps that layer.
            auto* layer = look.AddLayer (sources.front()->id, Layer::plainLayer);
            layer->AddEffect (Effect::getEffectByName (name));
            return *layer->GetEffectAt (0);
        }

        // As a batch list is saved, and opened another time.
        std::unique_ptr<Composition> reopened (Composition& look)
        {
            // The look goes through text and back. SetTzXPathForEffects has to follow the loading,
            // for it turns the stored ids into paths on this machine. The composition that was
            // loaded belongs to the Project, so a copy is made before that is deleted, and the
            // caller owns the copy.
            LYPresetData read;
            PresetParts parts { .sources = &sources };
            read.LoadPresetXml (juce::parseXML (LYPresetData().GetPresetXml ({ .composition = &look,
                                                                               .sources = &sources })->toString()).get(), parts);
            read.SetTzXPathForEffects (parts);
            auto copy = parts.composition->CreateCopy();
            Project::GetInstance().DeleteComposition (parts.composition);
            return copy;
        }

        std::vector<Source*> sources { Project::GetInstance().AddSource (SOURCE_TYPE::glyphText) };
        LibraryHandler& textures = K4LibraryManager::textures();
    };
}

// Follows one picture from the import to the rendered pixels. The name "../../Flame" would lead
// out of the library if it were used as a path, so the first check is that the package lies
// directly in "My".
TEST_F (Libraries, AnImportedPictureKeepsItsAlphaAndIsFoundAfterTheFolderHasMoved)
{
    const auto package = ImportTextureThread ({ "../../Flame", "warm", "", makePicture ("Preview.png") }).importInto (textures);
    ASSERT_EQ (package.getParentDirectory(), getTextureFolder().getChildFile ("My"));

    const TextureImporter reader (package);
    const auto id = reader.GetUniqueIdForTzX();
    EXPECT_EQ (reader.findFault(), "");
    EXPECT_TRUE (id.endsWithChar ('_'));
    EXPECT_EQ (textures.GetAllItemsWithType (kMyContent), juce::StringArray (package.getFullPathName()));
    // The picture of 64 x 64 is enlarged by 1.875 to the full height of 120 and keeps its
    // proportions. The pixel at (100, 10) comes from about (53, 5), where the alpha is 217, so its
    // red must stay well above 140.
    EXPECT_EQ (reader.GetThumbnailImageForTzX().getBounds(), juce::Rectangle<int> (120, 120));
    EXPECT_GT (reader.GetThumbnailImageForTzX().getPixelAt (100, 10).getRed(), 140);
    EXPECT_EQ (NewKorvaneDB::GetPresetInfo ({ id })[id]["type2"], "tztexture");

    Composition look (1);
    LibraryFills::choose (*Fill::of (&addEffect (look, "CG_ImageFillEffect")), package);

    const auto moved = test::temporaryFolder().getChildFile ("Textures");
    ASSERT_TRUE (getTextureFolder().moveFileTo (moved));
    moveTexturesTo (moved);

    // The reopened look finds the package by its id, as its folder is no longer where it was when
    // the look was saved. The look that stayed open still holds the old path and needs relink()
    // for the same.
    const auto opened = reopened (look);
    EXPECT_TRUE (Fill::allOf (*opened).at (0).getFile().isAChildOf (moved));
    EXPECT_TRUE (LibraryFills::relink (look));

    for (const auto* composition : { opened.get(), &look })
    {
        LibraryFills::useWholePictures (Fill::allOf (*composition));
        Canvas shape (64, 64);
        shape.Fill (0xffffffff);
        composition->GetLayerAt (0)->GetEffectAt (0)->render (shape, {});
        int wrong = 0;

        // The shape is white and opaque, so that the alpha of the result can only come from the
        // picture. All 4096 pixels have to match alphaAt exactly.
        for (int i = 0; i < 64 * 64; ++i)
            wrong += (int) (shape.getFrameBuffer()[i] >> 24) != alphaAt (i % 64, i / 64);

        EXPECT_EQ (wrong, 0);
        // At (55, 10) the alpha is 230. Red was 200 to 205, and the tolerance of 8 around 203
        // leaves room for rounding with premultiplied colours.
        EXPECT_NEAR (juce::Colour (shape.getFrameBuffer()[64 * 10 + 55]).getRed(), 203, 8);
    }
}

// Plays through a shared library whose "My" refuses new files. Two imports go to the folder of
// additions instead, and a third to "My" itself once that can be written to. The list has to show
// the three together, as if they lay in one folder.
TEST_F (Libraries, WhatAColleaguesDoesntTakeIsListedWithItAllTheSame)
{
    const auto shared = test::temporaryFolder().getChildFile ("Team/Textures"), mine = shared.getChildFile ("My");
    moveTexturesTo (shared);
    ASSERT_TRUE (shared.getChildFile ("Standard").createDirectory());
    ASSERT_TRUE (mine.create());    // as closed to the user as a folder that only a colleague can write to
    const auto first = import ("Coals"), second = import ("Coals");
    EXPECT_EQ (first.getParentDirectory(), additionsTo (mine));

    ASSERT_TRUE (mine.deleteFile() && mine.createDirectory());
    const auto third = import ("Coals");
    EXPECT_EQ (third.getParentDirectory(), mine);
    // The name "Coals" is taken by a package in the other folder, so nameFor falls back to the
    // file's name, which is distinct.
    EXPECT_EQ (PresetUtilities::getShownName (third), third.getFileNameWithoutExtension());    // another one is shown as "Coals"

    textures.Reload();
    auto listed = textures.GetAllItemsWithType (kMyContent);
    EXPECT_EQ (listed.size(), 3);

    for (const auto& package : { first, second, third })
        EXPECT_TRUE (listed.contains (package.getFullPathName())) << package.getFullPathName();

    EXPECT_EQ (PresetUtilities::findFolders (shared), (std::vector { mine, shared.getChildFile ("Standard") }));
    EXPECT_EQ (PresetUtilities::findPackages (mine, ".tzTexture").size(), 3u);
    // The additions lie outside the shared folder, so the test removes them itself.
    additionsTo (shared).deleteRecursively();
}

// The name has 160 letters before its ending. It serves as the file name, the shown name and the
// name of the picture inside, and the package must come out whole all the same.
TEST_F (Libraries, PicturesWithLongNamesBecomeTexturesToo)
{
    const auto picture = makePicture (juce::String::repeatedString ("long", 40) + ".png");
    EXPECT_EQ (TextureImporter (TextureExporter::addToLibrary (EffectSaveInfo::of (picture), textures)).findFault(), "");
}

// A fill that points to a deleted file must stay missing when a new texture of the same name
// arrives. It would otherwise draw the new one, because its path would exist again. The second
// name has 75 characters, which is more than the 40 that placeFor keeps before it appends a
// number.
TEST_F (Libraries, ANewTextureIsNotDrawnForADeletedOneOfItsName)
{
    Composition look (1);
    const auto fill = *Fill::of (&addEffect (look, "CG_ImageFillEffect"));

    for (const auto& name : { String ("Wall"), String::repeatedString ("Wall of red bricks ", 4).trim() })    // photographs have long names
        for (int i = 0; i < 3; ++i)
        {
            LibraryFills::choose (fill, import (name));
            ASSERT_TRUE (fill.getFile().deleteFile());

            const auto next = import (name);
            // The file has another name than the deleted one, but the shown name is still what was
            // asked for: the deleted package no longer takes it.
            EXPECT_EQ (PresetUtilities::getShownName (next), name);
            EXPECT_TRUE (LibraryFills::isMissing (fill));
            ASSERT_TRUE (next.deleteFile());
        }
}

TEST_F (Libraries, SharedTexturesOfEarlierVersionsLoseWhatTheirPhotographsTell)
{
    // The picture is saved as a JPEG, since that format can carry remarks between its parts. It is
    // packed under its own name, "Bark", so that the name of the photograph can be searched for at
    // the end.
    const auto photograph = test::temporaryFolder().getChildFile ("Bark.jpg");
    const auto picture = juce::ImageFileFormat::loadFrom (makePicture ("Bark.png"));
    juce::MemoryOutputStream jpeg;
    ASSERT_TRUE (juce::JPEGImageFormat().writeImageToStream (picture, jpeg)
                  && photograph.replaceWithData (jpeg.getData(), jpeg.getDataSize()));

    const auto package = TextureExporter::addToLibrary (EffectSaveInfo::of (photograph), textures);
    const auto readPicture = [&]
    {
        const TextureImporter texture (package);
        const auto in = texture.open (texture.GetSourceImageNameForTzX(), QFFContentType::source);
        juce::MemoryBlock data;
        in->readIntoMemoryBlock (data);
        return data;
    };

    const auto alone = readPicture();
    auto remark = alone;
    // A JPEG begins with a marker of two bytes, and the remark goes right behind it. It has a
    // marker of two bytes, a length of two bytes and seven letters, 11 in all; the length of 9
    // counts itself and the letters. The literal is split because the A would otherwise be read as
    // a hexadecimal digit of the escape before it.
    remark.insert ("\xff\xfe\0\x09" "At home", 11, 2);
    PackageWriter earlier;
    earlier.info = TextureImporter (package).getInfo();
    earlier.add ("Bark.jpg", QFFContentType::source, remark);
    earlier.addAuthorsMark();
    ASSERT_TRUE (earlier.write (package) && readPicture() == remark);

    // The picture must be byte for byte what it was without the remark. That shows that the remark
    // is cut out and that the picture isn't compressed a second time, which would cost quality.
    EXPECT_TRUE (SharedCopy::makeReady (package));
    EXPECT_EQ (TextureImporter (package).findFault(), "");
    EXPECT_TRUE (readPicture() == alone);

    // He may have given the texture another name, and sees only that.
    juce::MemoryBlock bytes;
    package.loadFileAsData (bytes);
    EXPECT_EQ (std::string_view (bytes.begin(), bytes.getSize()).find ("Bark.jpg"), std::string_view::npos);
}

TEST_F (Libraries, NothingThatIsSharedNamesAPlaceOfTheUsers)
{
    // The lambda writes a package with the given document and prepares it for sharing. Its info
    // names a place as well, in the "fileName" of a parent, so the description is covered in every
    // call and not just the document.
    const auto package = test::temporaryFolder().getChildFile ("Shared.tzGrainblend");
    const auto share = [&] (const String& document)
    {
        PackageWriter earlier;
        earlier.info.createNewChildElement ("Parent")->setAttribute ("fileName", "/home/ann/A.tzfont");
        earlier.add (gPresetXmlName, QFFContentType::xml, { document.toRawUTF8(), document.getNumBytesAsUTF8() });
        EXPECT_TRUE (earlier.write (package));
        return SharedCopy::makeReady (package);
    };

    const auto folder = package.getParentDirectory().getFullPathName();
    const auto home = File::getSpecialLocation (File::userHomeDirectory).getFullPathName();

    // The places stand in attributes, in a link, in the text of an element and in attributes of
    // several known names. What only looks like a place has to survive: the text "/ or" begins
    // with a slash, and "Bark" is the plain name of a source.
    ASSERT_TRUE (share ("<PRESET><SOURCES><IMAGE path='/home/ann/Bark.png' sourceName='Bark'/></SOURCES><EFFECT>"
                        "<A name='Of a new effect' value='" + folder + "/Will.png' link='file://" + home + "/Will.png'/><B>" + folder + "/Will</B>"
                        "<A name='Folder or TzD path' value='/home/ann/Textures'/><A name='Change Overlay' value='/home/ann/Glass.psd'/>"
                        "<A name='Text' value='/ or'/><A name='Pattern File name' value='Divorce.png'/>"
                        "<A name='Custom Pattern File' value='Divorce.tzTexture'/></EFFECT></PRESET>"));
    const TextureImporter shared (package);
    const auto left = shared.getDocument (gPresetXmlName)->toString() + shared.getInfo().toString();
    // "Will" is searched for separately, since cutting off the folder alone would still tell the
    // file's name.
    EXPECT_FALSE (left.contains ("/home") || left.contains (folder) || left.contains ("Will")) << left;
    EXPECT_TRUE (left.contains ("\"Bark\"") && left.contains ("\"/ or\"")) << left;
    EXPECT_FALSE (left.contains ("Divorce")) << left;

    // The inner element isn't closed, so the document can't be parsed. Sharing has to fail then,
    // because nobody can say what places are left in it.
    EXPECT_FALSE (share ("<PRESET><A name='Folder or TzD path' value='/home/ann/Textures'></PRESET>"));
}

// He may give it another name, and take his remarks away, just before he shares it.
TEST_F (Libraries, WhatIsSharedHasNoFormerNamesAndRemarks)
{
    // The file and the document still say "Merger", while the info has the newer name "Ember: 1.5"
    // and an empty description. An empty entry counts as an answer, too: it has to replace "For
    // the Merger" in the document.
    const auto package = test::temporaryFolder().getChildFile ("Merger.tzfont");
    PackageWriter earlier;
    earlier.info.setAttribute ("FileName", "Merger.tzfont");
    earlier.info.setAttribute ("presetName", "Ember: 1.5");
    earlier.info.setAttribute ("description", "");
    earlier.info.setAttribute ("keywords", "red");
    auto* parent = earlier.info.createNewChildElement ("PARENTINFO")->createNewChildElement ("Parent");
    // This parent has the id of the package itself, so it is the preset's own entry and has to
    // take on the new name. The three that follow are copies of it with ids of their own.
    parent->setAttribute ("uniqueID", earlier.getUniqueId());
    parent->setAttribute ("fileName", "Merger.tzfont");
    parent->setAttribute ("presetName", "Merger");

    // The catalog's record decides which origins may be named. "Divorce" is known to the user
    // alone and must go; the uploaded and the downloaded one are known to others already and stay.
    for (const auto& [name, type] : { std::pair ("Divorce", "Local"), { "Known", "Uploaded" }, { "Of Others", "Downloaded" } })
    {
        auto* origin = new juce::XmlElement (*parent);
        origin->setAttribute ("uniqueID", name);
        origin->setAttribute ("presetName", name);
        origin->setAttribute ("fileName", name + String (".tzfont"));
        earlier.info.getChildByName ("PARENTINFO")->addChildElement (origin);
        NewKorvaneDB::UpdatePresetInfo ({ { NewKorvaneDB::Column_Id, name }, { NewKorvaneDB::Column_type1, type } }, false);
    }

    earlier.addDocument (gPresetXmlName, *juce::parseXML ("<PRESET><PresetData><Info name='Merger' description='For the Merger' "
                                                          "keywords='Merger' designedBy='Ann'/></PresetData></PRESET>"));
    ASSERT_TRUE (earlier.write (package) && SharedCopy::makeReady (package));

    const TextureImporter shared (package);
    EXPECT_EQ (shared.findFault(), "");
    const auto left = shared.getDocument (gPresetXmlName)->toString() + shared.getInfo().toString();
    EXPECT_FALSE (left.contains ("Merger") || left.contains ("Divorce")) << left;
    EXPECT_TRUE (left.contains ("Known.tzfont") && left.contains ("Of Others.tzfont")) << left;
    EXPECT_TRUE (left.contains ("name=\"Ember: 1.5\"") && left.contains ("\"Ember: 1.5.tzfont\"") && left.contains ("\"Ann\"")) << left;
}

// What others note of theirs comes along.
TEST_F (Libraries, APresetMadeFromOthersCanBeReadAgain)
{
    // Half of the 500 names have 200 quotation marks and half have 5000. In XML each mark takes
    // six characters, so written in full the names would need about 7.8 million. What ParentInfo
    // keeps of them has to leave a package that can still be opened and changed.
    juce::XmlElement listed ("PARENTINFO");

    for (int i = 0; i < 500; ++i)
    {
        auto* parent = listed.createNewChildElement ("Parent");
        parent->setAttribute ("fileName", "Ember.tzfont");
        parent->setAttribute ("presetName", String::repeatedString ("\"", i % 2 == 0 ? 200 : 5000));
    }

    ParentInfo parents;
    parents.LoadFromXml (&listed);
    PackageWriter writer;
    writer.info.addChildElement (parents.GetXml().release());
    const auto package = test::temporaryFolder().getChildFile ("Mine.tzfont");
    ASSERT_TRUE (writer.write (package));
    EXPECT_EQ (TextureImporter (package).findFault(), "");
    EXPECT_TRUE (PresetUtilities::ChangeInfo (package, [] (auto& info) { info.setAttribute ("presetName", "Yours"); }));
    // This is 2,097,152 characters for one attribute. ChangeInfo has to refuse it and leave the
    // package as it was, which the name from the change before proves.
    const auto tooLong = String::repeatedString ("x", 2 << 20);
    EXPECT_FALSE (PresetUtilities::ChangeInfo (package, [&] (auto& info) { info.setAttribute ("keywords", tooLong); }));
    EXPECT_EQ (PresetUtilities::getShownName (package), "Yours");
}

// The mix came as a link, in a library from an archive.
TEST_F (Libraries, WhatALinkFromElsewhereLeadsToStaysWhenAPresetIsChanged)
{
    // The library holds a link at "My/Blue.tzGrainblend" that leads to a file in "Work". Changing
    // the preset through the link has to give the library a changed file of its own; written
    // through the link, the change would reach the file outside.
    const auto folder = test::temporaryFolder(), mixes = folder.getChildFile ("Grainblend"), blue = mixes.getChildFile ("My/Blue.tzGrainblend"),
               work = folder.getChildFile ("Work/Blue.tzGrainblend");
    PackageWriter writer;
    writer.info.setAttribute ("presetName", "Blue");
    ASSERT_TRUE (work.getParentDirectory().createDirectory() && blue.getParentDirectory().createDirectory() && writer.write (work)
                 && work.createSymbolicLink (blue, false));
    ASSERT_TRUE (desktop::foldersFromElsewhere::takeOver ({ mixes }, {}));
    EXPECT_TRUE (PresetUtilities::ChangeInfo (blue, [] (auto& info) { info.setAttribute ("presetName", "Sea"); }));
    EXPECT_EQ (PresetUtilities::getShownName (blue), "Sea");
    EXPECT_EQ (PresetUtilities::getShownName (work), "Blue");
    // The note that the folder came from elsewhere outlasts the fixture, so it is taken back here.
    desktop::foldersFromElsewhere::forget ({ mixes });
}

TEST_F (Libraries, LooksThatListTexturesWithoutAnEndAreReadAtOnce)
{
    // The 100,000 ids all differ, which is the worst case for a list that compares each new id
    // with those before it. The limit in add() leaves the first 1000.
    juce::MemoryOutputStream list;

    for (int i = 0; i < 100000; ++i)
        list << "<Info uniqueId='texture" << i << "'/>";

    TextureInfoSet read;
    read.LoadFromXml (juce::parseXML ("<T><EFFECT_LINK_INFO><CompositionDetails>" + list.toUTF8()
                                      + "</CompositionDetails></EFFECT_LINK_INFO></T>").get());
    EXPECT_EQ (read.uniqueIds.size(), 1000);
}

// Each time its package would be opened.
TEST_F (Libraries, LooksThatNameOnePatternWithoutAnEndAreReadAtOnce)
{
    // All 300,000 records carry the same id, so the time depends on whether the package is looked
    // up anew for each. The fill must still get the pattern at the end.
    Composition look (1);
    const auto fill = *Fill::of (&addEffect (look, "Pattern Fill"));
    const auto pattern = TextureExporter::addToLibrary ({ "Dots", {}, {}, makePicture ("Dots.png") }, K4LibraryManager::patterns());
    LYPresetData data;
    TextureInfo record;
    record.uniqueId = TextureImporter (pattern).GetUniqueIdForTzX();
    data.patternInfo.items.assign (300000, record);
    data.SetTzXPathForEffects ({ .composition = &look });
    EXPECT_EQ (fill.getFile(), pattern);

    // And a layer belongs to one set of alternatives only.
    AlternateSets sets;
    // None of the sets has a LayerIndex, so the thousand all claim the same nine of the ten
    // layers. One of them can be kept.
    sets.LoadFromXml (juce::parseXML ("<AlternateInfo><AlternateSets>" + String::repeatedString ("<Set NoOfAlternates='9'/>", 1000)
                                      + "</AlternateSets></AlternateInfo>").get(), 10);
    EXPECT_EQ (sets.alternateSets.size(), 1u);
}

// Each blend is composed, with all that lies in it.
TEST_F (Libraries, BlendsWithinBlendsAreNotFollowed)
{
    // listing() builds the element that LoadFromXml expects, and blend() a record whose first
    // child is the given XML. Put into one another, they make blends of any depth.
    const auto listing = [] (const String& entries)
    {
        return "<T><EFFECT_LINK_INFO><CompositionDetails>" + entries + "</CompositionDetails></EFFECT_LINK_INFO></T>";
    };
    const auto blend = [] (const String& contents) { return "<Info HasDependency='1'>" + contents + "</Info>"; };
    int composed = 0;

    // Both hooks are replaced for this test, and the setters restore them when it ends. The second
    // one counts its calls and reads the nested list itself, which is the way back into
    // AddDependencyUniqueIDs that the flag there has to block.
    const juce::ScopedValueSetter ids (Grainblends::GetAllTextureUIds, { [] (auto&) { return juce::StringArray ("a"); } });
    const juce::ScopedValueSetter reader (Grainblends::GetBatchItem, { [&] (const juce::XmlElement& nested)
    {
        ++composed;
        TextureInfoSet().LoadFromXml (&nested);
        return std::make_unique<KvBatchItemDS>();
    } });

    TextureInfoSet read;
    read.LoadFromXml (juce::parseXML (listing (blend (listing (blend (listing (blend (listing ({})))))))).get());
    // Three blends lie in one another, and just the outermost is composed. Its id "a" comes from
    // the first hook.
    EXPECT_EQ (composed, 1);
    EXPECT_EQ (read.uniqueIds, juce::StringArray ("a"));

    composed = 0;
    read.LoadFromXml (juce::parseXML (listing (String::repeatedString (blend (listing ({})), 1000))).get());
    // The thousand blends lie side by side here, so the flag doesn't apply and the limit of 200
    // does.
    EXPECT_EQ (composed, 200);

    composed = 0;
    // With this in scope the parts count as the user's own, and the limit rises to 5000. All of
    // the thousand are composed then.
    const CountedParts ofUser (true);    // he has copied a stranger's layer, and edited a texture for his text
    read.LoadFromXml (juce::parseXML (listing (String::repeatedString (blend (listing ({})), 1000))).get());
    EXPECT_EQ (composed, 1000);
}

// A failed import must leave neither an entry in the list nor a file in the folder, not even one
// that was begun under another name.
TEST_F (Libraries, WhatIsNoPictureLeavesNothingBehind)
{
    const auto file = makePicture ("Cut.png");
    file.replaceWithText ("no picture");
    EXPECT_EQ (TextureExporter::addToLibrary (EffectSaveInfo::of (file), textures), File());
    EXPECT_EQ (textures.GetTotalNoOfItems(), 0);
    EXPECT_TRUE (getTextureFolder().findChildFiles (File::findFiles, true).isEmpty());

    // Fitted to a width of 160, the picture of 900 x 2 would be 0.36 pixels high. The thumbnail
    // has to be at least one pixel high to be a picture at all.
    const TextureImporter sliver (TextureExporter::addToLibrary (EffectSaveInfo::of (makePicture ("Sliver.png", 900, 2)), textures));
    EXPECT_EQ (sliver.GetThumbnailImageForTzX().getHeight(), 1);
}

// Goes through the states of a drive: not there, there without the library, and back again. As
// long as it is away an import must fail and create nothing, for whatever was put into the empty
// folder would be hidden later.
TEST_F (Libraries, NothingIsPutWhereADriveIsMissing)
{
    const auto before = getTextureFolder(), drive = test::temporaryFolder();
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, drive.getChildFile ("Textures").getFullPathName()));
    EXPECT_EQ (import ("Oak"), File());
    EXPECT_EQ (drive.getNumberOfChildFiles (File::findFilesAndDirectories), 0);

    // Nor does it come to the user's home, as if the library were a colleague's.
    const auto gone = drive.getChildFile ("gone");
    moveTexturesTo (gone.getChildFile ("Textures"));
    // A plain file now stands where the drive's folder would be, so the library's folder can't be
    // made. writableInLibrary must return the place itself and not a folder of additions, which is
    // meant for a library that is there but closed.
    ASSERT_TRUE (gone.create());
    EXPECT_EQ (writableInLibrary (getTextureFolder()), getTextureFolder());
    EXPECT_TRUE (gone.deleteFile());
    moveTexturesTo (drive.getChildFile ("Textures"));

    // The folder exists now but has only a photograph in it, so it isn't taken for the library,
    // and the import fails as before.
    const auto photo = drive.getChildFile ("Textures/wood.jpg");    // another drive of that name
    EXPECT_TRUE (photo.create().wasOk());
    EXPECT_EQ (import ("Oak"), File());
    EXPECT_TRUE (photo.deleteFile());
    drive.getChildFile ("Textures").createDirectory();    // it is back
    const auto oak = import ("Oak"), wood = drive.getChildFile ("Textures/Wood/Dark");
    EXPECT_TRUE (oak.isAChildOf (drive));
    // The user has moved the texture two folders deep and removed "My". The library must still be
    // recognised by a package that lies further down, or the next import would fail.
    EXPECT_TRUE (wood.createDirectory() && oak.moveFileTo (wood.getChildFile ("Oak.tzTexture"))
                  && oak.getParentDirectory().deleteRecursively());    // sorted by the user
    EXPECT_TRUE (import ("Ash").isAChildOf (drive));
    ASSERT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, before.getFullPathName()));
}

// Plain pictures are offered with a name that the user can change before they are packed. The
// order of the fills is kept, so that an answer can be matched to its fill. "Oak" shows that the
// changed name is used, and the endings show that each picture goes to the library of its kind.
TEST_F (Libraries, PicturesAreShownToTheUserBeforeTheyArePacked)
{
    Composition look (1);
    const auto texture = *Fill::of (&addEffect (look, "CG_ImageFillEffect")), pattern = *Fill::of (&addEffect (look, "Pattern Fill"));
    const auto bark = makePicture ("Bark.png"), dots = makePicture ("Dots.png");
    texture.set (bark.getParentDirectory().getFullPathName(), bark.getFileName());
    pattern.set (dots.getParentDirectory().getFullPathName(), dots.getFileName());

    auto asked = LibraryFills::plainPicturesOf ({ texture, pattern });
    ASSERT_EQ (asked.size(), 2u);
    EXPECT_TRUE (asked[0].path == bark && asked[1].path == dots);

    asked[0].name = "Oak";
    ASSERT_TRUE (LibraryFills::SaveEffectsFile ({ texture, pattern }, asked));
    EXPECT_EQ (texture.getFile().getFileName(), "Oak.tzTexture");
    EXPECT_EQ (pattern.getFile().getFileName(), "Dots.tzPattern");
}

// "Undo" brings back effects that name the picture, which has gone with its stick.
TEST_F (Libraries, APictureThatBecameATextureIsFoundThereOnceItIsMissing)
{
    // The copy in step is taken before the picture is packed, as an undo step would hold it, so it
    // names the picture and not the texture. While the picture is still there it stays in use, and
    // relink() has nothing to do.
    for (const bool isChangedMeanwhile : { false, true })
    {
        Composition look (1);
        auto& effect = addEffect (look, "CG_ImageFillEffect");
        const auto bark = makePicture ("Bark.png");
        Fill::of (&effect)->set (bark.getParentDirectory().getFullPathName(), bark.getFileName());
        const auto step = effect.CreateCopy();
        ASSERT_TRUE (LibraryFills::SaveEffectsFile (Fill::allOf (look), {}));

        const auto fill = *Fill::of (step.get());
        EXPECT_FALSE (LibraryFills::relink ({ fill }));
        EXPECT_EQ (fill.getFile(), bark);

        if (isChangedMeanwhile)
        {
            // The picture's date is now another one than when it was packed. It may have been
            // edited since, so the texture made from it must not take its place.
            ASSERT_TRUE (bark.setLastModificationTime (juce::Time (2020, 1, 1, 1, 1)));
            LibraryFills::relink ({ fill });
        }

        ASSERT_TRUE (bark.deleteFile());
        // With the picture gone, the unchanged case switches to the texture that the other effect
        // already uses. The changed one reports false and keeps naming the picture.
        EXPECT_EQ (LibraryFills::relink ({ fill }), ! isChangedMeanwhile);
        EXPECT_EQ (fill.getFile(), isChangedMeanwhile ? bark : Fill::of (&effect)->getFile());
    }
}

// The effects menu already has an entry "Sand" for this effect. The dialog is answered by typing
// the same name, and saving must produce a file all the same.
TEST_F (Libraries, PresetsCanBeCalledLikeThoseInTheEffectsMenu)
{
    const auto effect = Effect::getEffectByName ("CG_TypeliftEffect");
    ASSERT_TRUE (PresetsDB::addPresetRecord ({ effect->GetEffectNameForDisplay(), "<EFFECT/>", "Sand" }));
    const test::ModalAnswers user ({ [] (juce::Component& dialog)
    {
        test::find<juce::TextEditor> (dialog)->setText ("Sand");
        test::ModalAnswers::click ("OK") (dialog);
    } });
    EXPECT_TRUE (EffectLibrary::SaveEffect (*effect).existsAsFile());
}

// On a stick, perhaps.
TEST_F (Libraries, APresetDoesntGoWithoutAMissingPictureUnasked)
{
    const auto effect = Effect::getEffectByName ("CG_TypeliftEffect");
    // The fill names a file that was never made, which is what a picture on an unplugged stick
    // looks like. Answering "No" has to cancel the saving as a whole, so the result is an empty
    // File and not a preset without its picture.
    Fill::of (effect.get())->set (test::temporaryFolder().getFullPathName(), "Away.png");
    bool isAsked = false;
    const test::ModalAnswers user ({ [&] (juce::Component& question)
    {
        isAsked = true;
        test::ModalAnswers::click ("No") (question);
    } });
    EXPECT_EQ (EffectLibrary::SaveEffect (*effect), File());
    EXPECT_TRUE (isAsked);
}

// Of a stranger's look, which names what he likes, also for a texture on which another one works.
TEST_F (Libraries, LooksFromOthersDrawOnlyWhatLiesInTheLibrary)
{
    // The package is copied to a place outside the library, so both files have the same id. A fill
    // that points to the copy may be led back to the library by that id, while a plain picture has
    // no id and must be dropped.
    const auto package = import ("Flame"), picture = makePicture ("Passport.png");
    const auto elsewhere = test::temporaryFolder().getChildFile ("Elsewhere/Flame.tzTexture");
    ASSERT_TRUE (elsewhere.getParentDirectory().createDirectory() && package.copyFileTo (elsewhere));
    const auto folder = picture.getParentDirectory().getFullPathName();

    Composition look (1);
    auto& outer = addEffect (look, "CG_ImageFillEffect");
    // The effects sit wherever a look can hide them: on the texture of another effect, on a layer,
    // on the whole canvas and in an edited composition of a texture. keepToLibrary has to reach
    // them all.
    auto& onTexture = *outer.GetEffectComposition()->GetLayerAt (0);
    onTexture.AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"));
    look.GetCompositeLayer()->AddEffect (Effect::getEffectByName ("Pattern Fill"));
    Composition blend (2);
    auto& edited = addEffect (look, "CG_ImageFillEffect");
    dynamic_cast<ImageFillEffect&> (edited).SetSourceComposition (&blend);
    const auto fill = *Fill::of (&outer), inner = *Fill::of (onTexture.GetEffectAt (0)),
               pattern = *Fill::of (&addEffect (look, "Pattern Fill")), onCanvas = *Fill::of (look.GetAllCompositeEffects()[0]),
               inBlend = *Fill::of (&addEffect (blend, "Pattern Fill"));

    LibraryFills::choose (fill, elsewhere);
    const auto plain = { inner, pattern, onCanvas, inBlend };

    for (const auto& each : plain)
        each.set (folder, picture.getFileName());

    // He can lay documents over it, too: one comes with the program, and he may know where the user keeps his.
    auto &ownDocument = *addEffect (blend, "Tz_Overlay").getAttributeAt (0), &document = *addEffect (look, "Tz_Overlay").getAttributeAt (0);
    const auto ofProgram = desktop::Folders::resources().getChildFile ("Overlays/Glass Bar.psd").getFullPathName();
    ownDocument.value.text = picture.getFullPathName();
    document.value.text = ofProgram;

    // The overlay that belongs to the program's resources stays, though its path is absolute too.
    // The other one leads to the user's picture and is emptied.
    LibraryFills::keepToLibrary (look);
    EXPECT_EQ (fill.getFile(), package);
    EXPECT_EQ (ownDocument.value.text, "");
    EXPECT_EQ (document.value.text, ofProgram);

    for (const auto& each : plain)
        EXPECT_EQ (each.getFile(), File());

    // Nor does a name lead anywhere by itself, beside a package that is missing or out of a folder.
    for (const auto& place : { String ("/nowhere/x.tzPattern"), folder })
        for (const auto& name : { picture.getFullPathName(), "../Pictures/" + picture.getFileName() })
            EXPECT_EQ (Fill::plainFile (place, name), File()) << place << " " << name;

    // The stranger isn't told either where the texture lies here.
    LibraryFills::forgetFolders (Fill::allOf (look));
    // forgetFolders has taken the path out of the saved form. The second keepToLibrary shows that
    // the fill still finds its package, so the id must have stayed.
    EXPECT_FALSE (outer.getXmlElement (0)->toString().contains (folder));
    LibraryFills::keepToLibrary (look);
    EXPECT_EQ (fill.getFile(), package);
}

// They are made of his pictures. Who has got a text from him knows their ids.
TEST_F (Libraries, LooksFromOthersDrawOnlyTexturesOfTheUserThatHeHasShared)
{
    // Both textures are made by the user, and "Oak" is only moved into the standard folder. It
    // counts as private until its record is removed from the catalog, so the record decides and
    // not the folder.
    const auto own = import ("Anna"), standard = getStandardTextureFolder().getChildFile ("Essentials/Oak.tzTexture");
    ASSERT_TRUE (standard.getParentDirectory().createDirectory() && import ("Oak").moveFileTo (standard));
    textures.Reload();
    const auto id = TextureImporter (own).GetUniqueIdForTzX(), standardId = TextureImporter (standard).GetUniqueIdForTzX();
    EXPECT_TRUE (LibraryFills::isPrivate (standard, standardId)) << "he has sorted one of his own there";
    EXPECT_FALSE (LibraryFills::isPrivate (own, "starter-gold-leaf-tztexture_")) << "wherever he has sorted it";
    ASSERT_TRUE (NewKorvaneDB::RemovePresetInfo ({ standardId }));

    Composition look (1);
    const auto fill = [&] { return *Fill::of (&addEffect (look, "CG_ImageFillEffect")); };
    // The three fills reach a texture by its path, by its id alone, and by the path of the one
    // that is no longer private.
    fill().set (own.getFullPathName(), Fill::smallPicture);
    fill().set ("not installed:" + id, Fill::smallPicture);
    fill().set (standard.getFullPathName(), Fill::smallPicture);

    for (const String origin : { "Local", "Uploaded" })
        for (const bool isOfOthers : { false, true })
        {
            using namespace NewKorvaneDB;
            ASSERT_TRUE (UpdatePresetInfo ({ { Column_Id, id }, { Column_type1, origin } }, false));
            // The lambda is called at once, so that LookOfOthers exists only while the look is
            // read. Whether a texture may be drawn is thus settled during reading.
            const auto read = [&] { const LookOfOthers reading (standard, isOfOthers); return reopened (look); }();
            LibraryFills::keepToLibrary (*read);
            const auto fills = Fill::allOf (*read);
            // Of the four combinations one is refused: a look of somebody else's with a texture
            // that is still "Local". Once that is marked "Uploaded", others may know it, and the
            // look draws it.
            const auto expected = isOfOthers && origin == "Local" ? File() : own;
            EXPECT_EQ (fills.at (0).getFile(), expected);
            EXPECT_EQ (fills.at (1).getFile(), expected);
            EXPECT_EQ (fills.at (2).getFile(), standard);
        }

    // Of a list he is told.
    const auto list = test::temporaryFolder().getChildFile ("Strangers.k3b");
    ASSERT_TRUE (list.replaceWithText ("list"));
    const PicturesOfDocument pictures (list);
    // A document with the user's pictures isn't stripped of them. Those of his own are gathered
    // instead, so that he can be told; the texture that isn't private doesn't appear among them.
    LibraryFills::relink (Fill::allOf (look));
    EXPECT_EQ (pictures.getThoseOfUser(), juce::StringArray (own.getFullPathName()));
}

// Those that come with a plug-in lie among his own.
TEST_F (Libraries, EffectPresetsFromOthersDrawNoTextureOfTheUserByItsPlace)
{
    // The second file is a copy in a folder of another name, so a rule that went by "My" alone
    // would miss it.
    const auto own = import ("Anna"), sorted = getTextureFolder().getChildFile ("Family/Anna.tzTexture");
    const auto file = test::temporaryFolder().getChildFile ("Terrace.tzTexff");
    ASSERT_TRUE (sorted.getParentDirectory().createDirectory() && own.copyFileTo (sorted));

    for (const auto& texture : { own, sorted })
        for (const bool isOfOthers : { false, true })
        {
            const auto effect = Effect::getEffectByName ("Texture Flip Flop");
            auto swatch = std::make_unique<ImageFillEffect>();
            Fill::of (swatch.get())->set (texture.getFullPathName(), Fill::smallPicture);
            dynamic_cast<TextureFlipFlopEffect&> (*effect).SetTextureFillEffectAtSwatch (std::move (swatch), 0);
            PackageWriter writer;
            // The preset is written with an id for no texture, which leaves the path as the one
            // thing that could lead to it.
            const EffectPackage withoutIds { .idOf = [] (auto&) { return String(); }, .thumbnailOf = LibraryFills::thumbnailOf };
            ASSERT_TRUE (withoutIds.fill (writer, *effect, file.getFileName()) && writer.write (file));

            if (isOfOthers)
                desktop::MadeFiles ("package Woodland.tzplugin").add (file);

            const auto loaded = EffectLibrary::load (file, "Texture Flip Flop");
            ASSERT_NE (loaded, nullptr);
            EXPECT_EQ (Fill::allOf (*loaded).at (0).getFile(), isOfOthers ? File() : texture);
            // Without this the file would still count as others' in the next round, which begins
            // with the user's own.
            desktop::MadeFiles ("package Woodland.tzplugin").forget();
        }
}

// Four files count: the import, one each in "Standard" and "Downloaded", and one directly in the
// library. The ending may be in capitals, but ".bak" isn't a package, and what lies in a hidden
// folder is passed over.
TEST_F (Libraries, PackagesAreSortedByTheirFolders)
{
    const auto original = import ("a");
    const auto folder = getTextureFolder();

    for (const auto* path : { "Standard/b.TZTEXTURE", "Downloaded/x/c.tztexture", "d.tzTexture", "e.tzTexture.bak",
                              "My/.unfinished/f.tzTexture" })
        ASSERT_TRUE (folder.getChildFile (path).create());

    ++libraryChanges;
    EXPECT_EQ (textures.GetTotalNoOfItems(), 4);
    EXPECT_EQ (textures.GetFileFor ("B.tzTexture", kStandardContent).getFileName(), "b.TZTEXTURE");
    EXPECT_EQ (textures.GetTotalItemsWithFileType (kDownloadedContent), 1);
    // The files made here are empty and so have no id. Asking for an empty id must not find one of
    // them.
    EXPECT_EQ (textures.GetFileWithUniqueId ({}), "");

    const auto id = textures.GetUniqueIdForFile (original.getFullPathName());
    EXPECT_EQ (textures.FindNonExistingFilesOfType ({ "other", id }), std::vector<String> { "other" });
    // "a" exists already, so the new file gets a number. That keeps an import from writing over an
    // earlier package.
    EXPECT_EQ (import ("a").getFileName(), "a_1.tzTexture");
}

// He can lay one to /proc, or to all that there is.
TEST_F (Libraries, AColleaguesLinkDoesntKeepTheLibraryFromBeingListed)
{
    // One link leads to a crowded folder outside, and the other back to the library itself.
    // Following that one without noticing the circle would never end.
    const auto library = test::temporaryFolder(), crowd = test::temporaryFolder(), own = library.getChildFile ("own/Mine.tzTexture");
    const auto link = library.getChildFile ("link"), back = library.getChildFile ("back");
    constexpr int many = 25000;
    ASSERT_TRUE (own.create() && crowd.createSymbolicLink (link, true) && library.createSymbolicLink (back, true));

    for (int i = 0; i < many; ++i)
        close (open ((crowd.getFullPathName() + "/" + String (i) + ".tzTexture").toRawUTF8(), O_CREAT | O_CLOEXEC, 0644));

    const auto find = [&] { return PresetUtilities::findPackages (library, "tzTexture", true); };
    // For a link of the user's own nothing is cut off: 25,000 files and his one make 25,001. That
    // the number is exact also shows that the circle adds no duplicates.
    EXPECT_EQ (find().size(), many + 1u) << "the user's own link";

    // The link now belongs to another user. What lies behind it is cut short, but the package
    // beside it must still be found, whatever the order in which the folders are read.
    if (lchown (link.getFullPathName().toRawUTF8(), 12345, 12345) != 0)
        GTEST_SKIP() << "Only root can make links for others.";

    const auto found = find();
    EXPECT_LT (found.size(), many + 0u);
    EXPECT_NE (std::ranges::find (found, own), found.end());
}

TEST_F (Libraries, AFileWithVeryManyNamesDoesntHoldUpTheWindow)
{
    // All 25,000 names are hard links to one file, so the folder is crowded though hardly anything
    // is stored.
    const auto library = test::temporaryFolder(), his = library.getChildFile ("his/0.tzTexture"), own = library.getChildFile ("Mine.tzTexture");
    constexpr int many = 25000;
    ASSERT_TRUE (his.create() && own.create());
    const auto allow = [&] (mode_t mode) { return chmod (his.getFullPathName().toRawUTF8(), mode) == 0; };
    ASSERT_TRUE (allow (0644));

    for (int i = 1; i < many; ++i)
        ASSERT_EQ (link (his.getFullPathName().toRawUTF8(), his.getSiblingFile (String (i) + ".tzTexture").getFullPathName().toRawUTF8()), 0);

    const auto find = [&] { return PresetUtilities::findPackages (library, "tzTexture", true); };
    // With mode 0644 only the owner can write to the file, so the names count as his, and none is
    // left out.
    EXPECT_EQ (find().size(), many + 1u) << "the user's own";
    ASSERT_TRUE (allow (0664));
    // With mode 0664 a group could have added the names. Ten of them are listed, and the package
    // beside them makes 11. The same must hold further down, where the file belongs to somebody
    // else.
    EXPECT_EQ (find().size(), 11u) << "others can have named it, too";
    ASSERT_TRUE (allow (0644));

    if (chown (his.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can make files for others.";

    const auto found = find();
    EXPECT_EQ (found.size(), 11u);
    EXPECT_NE (std::ranges::find (found, own), found.end());
}

// Each look into a large one takes long, and who wants a texture meanwhile waits for the whole library.
TEST_F (Libraries, PackagesOfColleaguesAreReadForACertainTimeOnly)
{
    // The second name is a hard link, so the file has two names, which by itself raises the
    // question who has made the other one.
    const auto own = import ("Oak"), further = own.getSiblingFile ("Further.tzTexture");
    const auto id = textures.GetUniqueIdForFile (own.getFullPathName());
    ASSERT_EQ (link (own.getFullPathName().toRawUTF8(), further.getFullPathName().toRawUTF8()), 0);
    // With no time left for reading, the list can still open files that are surely the user's.
    // With mode 0666 they aren't: both are listed, but the id of the second stays empty.
    const double usual = textures.secondsToRead.exchange (0);

    for (const auto& [mode, found] : { std::pair (0644, id), { 0666, String() } })    // then it may be a colleague who has laid it there
    {
        ASSERT_EQ (chmod (further.getFullPathName().toRawUTF8(), mode_t (mode)), 0);
        ++libraryChanges;
        EXPECT_EQ (textures.GetTotalNoOfItems(), 2);
        EXPECT_EQ (textures.GetUniqueIdForFile (further.getFullPathName()), found);
    }

    textures.secondsToRead = usual;
    // Once time is allowed again the id is found without a change to the folder, so a package that
    // was put off isn't marked as having none.
    EXPECT_EQ (textures.GetUniqueIdForFile (further.getFullPathName()), id);
}

// To read it can take long, and a text would stand still.
TEST_F (Libraries, TheFormerListServesWhileAnotherThreadReadsTheFolder)
{
    // The hook is a plain function that can capture nothing, so what it shares with the test has
    // to be static. Static values outlive a run, and both flags are therefore reset.
    static std::atomic<bool> isReading, isAnswered;
    static std::thread::id user;
    isReading = isAnswered = false;
    user = std::this_thread::get_id();
    const auto own = import ("Oak"), slow = own.getSiblingFile ("Slow.tzTexture");
    ASSERT_TRUE (textures.GetTotalNoOfItems() == 1 && own.copyFileTo (slow));

    const auto usual = reachQuestion.exchange ([] (const char* path)
    {
        constexpr int longestMs = 20000;

        // This holds the reading thread at one file until the test has made its checks. The thread
        // of the test passes, and the wait ends after 20 seconds at the latest, so that a failure
        // doesn't hang.
        if (std::this_thread::get_id() != user && std::string_view (path).ends_with ("Slow.tzTexture"))
        {
            isReading = true;

            for (int ms = 0; ! isAnswered && ms < longestMs; ms += 10)
                juce::Thread::sleep (10);

            isAnswered = true;
        }

        return false;
    });
    auto reading = std::async (std::launch::async, [this] { textures.Reload(); });
    EXPECT_TRUE (test::pumpUntil ([] { return isReading.load(); }));
    // The file "Slow" isn't counted yet: the question is answered from the list as it was before.
    EXPECT_EQ (textures.GetTotalNoOfItems(), 1);
    textures.AddInfoItem ({ "/new.tzTexture", kMyContent, "new" });
    // The thread has to be released before get(), which would otherwise wait until the hook gives
    // up.
    isAnswered = true;
    reading.get();
    reachQuestion = usual;
    // Three are there: the import, "Slow", and the entry added during the reading. The finished
    // list must take that entry over and not replace it.
    EXPECT_EQ (textures.GetTotalNoOfItems(), 3);
    EXPECT_EQ (textures.GetUniqueIdForFile ("/new.tzTexture"), "new");
}

TEST_F (Libraries, AServerThatSendsNoTexturesHoldsNoTextUp)
{
    // The package moves to a drive that plays a server. The id is read before, as it is all that
    // is known of the texture while the server is silent.
    const auto package = import ("Flame"), library = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("Textures");
    const auto id = textures.GetUniqueIdForFile (package.getFullPathName());
    ASSERT_TRUE (library.createDirectory() && package.moveFileTo (library.getChildFile ("Flame.tzTexture")));
    textures.Reload();
    moveTexturesTo (library);
    Composition look (1);
    const auto fill = *Fill::of (&addEffect (look, "CG_ImageFillEffect"));

    test::isServerSlow = true;
    auto reading = std::async (std::launch::async, [this] { textures.Reload(); });    // as at each start
    // This must come back without the texture. The fill is then missing but remembers the id, and
    // relink() can complete it later.
    LibraryFills::pointAt (fill, id);
    EXPECT_TRUE (test::isServerSlow && LibraryFills::isMissing (fill));
    EXPECT_EQ (LibraryFills::idOf (fill), id);

    test::isServerSlow = false;
    // Nothing is reloaded by hand here. Once the server answers, the reading that is under way
    // delivers the list, and the look finds its texture.
    EXPECT_TRUE (test::pumpUntil ([&] { return LibraryFills::relink (look); }));
    EXPECT_EQ (fill.getFile(), library.getChildFile ("Flame.tzTexture"));
    test::mountedDrive = File();
}

TEST_F (Libraries, LooksKeepTheirTexturesWhenAPackageUsesTheirIds)
{
    // Several packages share one id in this test, which each step arranges anew. The question is
    // which of them a look gets, by place, age, contents, and who has brought them.
    const auto own = import ("Oak"), standard = getStandardTextureFolder();
    const auto id = textures.GetUniqueIdForFile (own.getFullPathName());
    const auto bought = standard.getChildFile ("Woods/Oak.tzTexture"), strange = standard.getChildFile ("A.tzTexture");
    ASSERT_TRUE (bought.getParentDirectory().createDirectory() && own.copyFileTo (bought) && own.copyFileTo (strange));
    const auto setAge = [] (const File& file, long ns)
    {
        // Only the time of change is set; UTIME_OMIT leaves the other alone. The files differ by
        // 1000 nanoseconds within the same second, so comparing whole seconds or milliseconds
        // would not tell them apart.
        const timespec times[] { { .tv_nsec = UTIME_OMIT }, { 1'600'000'000, ns } };
        EXPECT_EQ (utimensat (AT_FDCWD, file.getFullPathName().toRawUTF8(), times, 0), 0);
    };
    setAge (bought, 1000);
    setAge (strange, 2000);    // both were installed within a moment
    ++libraryChanges;
    // The user's own texture in "My" comes first. After it is deleted the older of the two others
    // is taken, with 1000 against 2000 nanoseconds.
    EXPECT_EQ (textures.GetFileWithUniqueId (id), own.getFullPathName());
    own.deleteFile();
    ++libraryChanges;
    EXPECT_EQ (textures.GetFileWithUniqueId (id), bought.getFullPathName());
    EXPECT_EQ (textures.GetFileWithUniqueId (id, strange.getFullPathName()), strange.getFullPathName()) << "he has chosen that one";

    // The looks of a volume draw what came with them.
    {
        const auto look = test::temporaryFolder().getChildFile ("Opera.tzfont");
        ASSERT_TRUE (look.create());
        desktop::MadeFiles ("volume FONT_V07").add (look);
        desktop::MadeFiles ("shared files of volume FONT_V07").add (strange);
        // While a look of the volume is read, the texture noted for that volume goes before the
        // older one. After this block the age decides again.
        const LookOfOthers reading (look);
        EXPECT_EQ (textures.GetFileWithUniqueId (id), strange.getFullPathName());

        // Somebody else's package has the same look, and found it there.
        desktop::MadeFiles (Holders::listOfNeeded ("package Twin.tzd")).add (look);
        desktop::MadeFiles twin ("package Twin.tzd");
        twin.add (bought);
        EXPECT_EQ (textures.GetFileWithUniqueId (id), strange.getFullPathName());
        twin.forget();
    }

    EXPECT_EQ (textures.GetFileWithUniqueId (id), bought.getFullPathName());

    // What is saved as a look of its own names no path.
    const auto namesake = standard.getChildFile ("Oak.tzTexture"), ofStandard = textureFolderOf ("Standard").getChildFile ("Oak.tzTexture");
    ASSERT_TRUE (strange.copyFileTo (namesake) && ofStandard.getParentDirectory().createDirectory() && strange.copyFileTo (ofStandard));
    setAge (ofStandard, 1);
    ++libraryChanges;

    // The four files have the same bytes, id and contents, so only the place can tell them apart.
    // After forgetFolders no path is left in the fill, yet pointAt must return to the very file
    // that was chosen.
    for (const auto& chosen : { strange, namesake, ofStandard, bought })
    {
        ImageFillEffect effect;
        const auto fill = *Fill::of (&effect);
        LibraryFills::choose (fill, chosen);
        LibraryFills::forgetFolders ({ fill });
        EXPECT_FALSE (fill.isFromPackage());
        EXPECT_EQ (LibraryFills::idOf (fill), id);
        EXPECT_EQ (LibraryFills::contentsOf (fill), textures.contentsOf (chosen));
        LibraryFills::pointAt (fill, LibraryFills::idOf (fill));
        EXPECT_EQ (fill.getFile(), chosen);

        const auto formerPath = "/Former library/" + chosen.getRelativePathFrom (getTextureFolder());
        // The place below the library's folder is compared, so a path from a library that lay
        // elsewhere still leads to the matching file.
        EXPECT_EQ (textures.GetFileWithUniqueId (id, formerPath), chosen);
    }

    ASSERT_TRUE (namesake.deleteFile() && ofStandard.deleteFile());

    // He has sorted his into a folder, and a stranger's lies in one that is called like the former library.
    const auto alike = standard.getChildFile ("Free/Textures/Standard/Oak.tzTexture");
    ASSERT_TRUE (alike.getParentDirectory().createDirectory() && strange.copyFileTo (alike));
    setAge (alike, 3000);
    ++libraryChanges;
    // The stranger's file has the whole end of the former path, "Textures/Standard/Oak.tzTexture",
    // but deeper in the library. A comparison of the last parts of the path would wrongly take it.
    EXPECT_EQ (textures.GetFileWithUniqueId (id, "/Former library/Textures/Standard/Oak.tzTexture"), bought);
    ASSERT_TRUE (alike.deleteFile());

    // Or where his lay. A list of an earlier version names that place.
    const auto list = test::temporaryFolder().getChildFile ("Signs.k3b");
    // The list is dated one second after the time that setAge gives, while the copy has just been
    // made and is newer. It can't be the texture that the list meant.
    ASSERT_TRUE (strange.copyFileTo (ofStandard) && list.create() && list.setLastModificationTime (juce::Time (1'600'000'001'000)));
    ++libraryChanges;
    EXPECT_EQ (textures.GetFileWithUniqueId (id, ofStandard.getFullPathName()), ofStandard);
    {
        const PicturesOfDocument reading (list);
        // The same question has another answer while the list is being read: the file at that
        // place came later, so the older one is taken.
        EXPECT_EQ (textures.GetFileWithUniqueId (id, ofStandard.getFullPathName()), bought);
    }
    ASSERT_TRUE (ofStandard.deleteFile());

    // What is noted of the contents counts more than the place.
    ASSERT_TRUE (strange.appendText ("stone"));
    ++libraryChanges;
    // The place names one package and the contents the other. The appended text has made them
    // differ, and the contents win.
    EXPECT_EQ (textures.GetFileWithUniqueId (id, bought.getFullPathName(), textures.contentsOf (strange)), strange);

    // While the one that a list means is away, one that came later doesn't stand in for it.
    {
        const auto away = bought.withFileExtension ("away");
        const auto contents = textures.contentsOf (bought);
        const PicturesOfDocument reading (list);
        ASSERT_TRUE (bought.moveFileTo (away));
        strange.setLastModificationTime (juce::Time::getCurrentTime());
        ++libraryChanges;
        // Nothing is found, since the file with the noted contents is gone and the other one is
        // now newer than the list. If the place itself is that of the newer file, it is accepted
        // as a new edition.
        EXPECT_EQ (textures.GetFileWithUniqueId (id, bought.getFullPathName(), contents), "");
        EXPECT_EQ (textures.GetFileWithUniqueId (id, strange.getFullPathName(), contents), strange) << "a new edition";
        ASSERT_TRUE (away.moveFileTo (bought));
        setAge (strange, 2000);
        ++libraryChanges;
    }

    // Looks are given away, and how the user sorts his textures is his own.
    EXPECT_EQ (textures.nameOf (getTextureFolder().getChildFile ("Clients/ACME/Oak.tzTexture")), "ACME/Oak.tzTexture");

    // One that he has had for longer comes again, with the id of this one.
    const auto older = standard.getChildFile ("B.tzTexture"), update = standard.getChildFile ("B.part");
    ASSERT_TRUE (import ("Walnut").moveFileTo (older) && bought.copyFileTo (update));
    setAge (older, 500);
    // The file at "B" had the earliest time, but its new contents have another id. It must not win
    // by an age that belonged to a different texture.
    EXPECT_TRUE (keepsAge (update, older, [&] { return older.deleteFile(); }) && update.moveFileTo (older));
    ++libraryChanges;
    EXPECT_EQ (textures.GetFileWithUniqueId (id), bought.getFullPathName());

    // That of another customer, which he has fetched
    const auto fetched = getTextureFolder().getChildFile ("Downloaded/Oak.tzTexture");
    ASSERT_TRUE (fetched.getParentDirectory().createDirectory() && bought.moveFileTo (fetched));
    ++libraryChanges;
    EXPECT_EQ (textures.GetFileWithUniqueId (id), fetched.getFullPathName());

    // Some volumes have a folder beside the user's
    const auto ofVolume = collectionFolderOf ("Free Woods").getChildFile ("Oak.tzTexture");
    ASSERT_TRUE (ofVolume.getParentDirectory().createDirectory() && strange.copyFileTo (ofVolume));
    MadeForAllVolumes().add (ofVolume);
    ++libraryChanges;
    EXPECT_EQ (textures.GetFileWithUniqueId (id), fetched.getFullPathName());

    // He copies the library with his file manager.
    const auto copy = test::temporaryFolder(), library = getTextureFolder();
    // "cp -a" keeps the times of the files, so the order by age holds in the copy. The answer has
    // to be the same file, now below the new folder.
    ASSERT_EQ (std::system (("cp -a " + library.getFullPathName().quoted() + "/. " + copy.getFullPathName().quoted()).toRawUTF8()), 0);
    moveTexturesTo (copy);
    ++libraryChanges;
    EXPECT_EQ (textures.GetFileWithUniqueId (id), copy.getChildFile (fetched.getRelativePathFrom (library)).getFullPathName());
}

TEST_F (Libraries, WhileAVolumeIsAwayOnlyItsNewEditionStandsInForItsTextures)
{
    // Two discs belong to "Woods" and one to "Letters". A later disc of the same volume can thus
    // be told from a disc of another one.
    ASSERT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeName, previewDiscId) VALUES ('Woods', 'WOODS_D01'), "
                                     "('Woods', 'WOODS_D02'), ('Letters', 'LETTERS_D01')"));
    const auto bought = textureFolderOf ("Woods").getChildFile ("Oak.tzTexture"), away = test::temporaryFolder().getChildFile ("Oak.away"),
               list = test::temporaryFolder().getChildFile ("Signs.k3b");
    ASSERT_TRUE (bought.getParentDirectory().createDirectory() && import ("Oak").moveFileTo (bought)
                  && list.create() && list.setLastModificationTime (juce::Time (1'600'000'001'000)));
    textures.Reload();
    const auto id = textures.GetUniqueIdForFile (bought.getFullPathName()), contents = textures.contentsOf (bought);

    ImageFillEffect effect;
    const auto fill = *Fill::of (&effect);
    LibraryFills::choose (fill, bought);
    ASSERT_TRUE (bought.moveFileTo (away));
    ++libraryChanges;
    EXPECT_FALSE (LibraryFills::relink ({ fill }));

    // Four ways in which a package with the same id arrives while the bought one is away. It may
    // lie at the very place of the old one, as in the second case; only what comes from
    // "WOODS_D02" is a new edition.
    struct Arrival { File texture; const char* notes; bool isNewEdition; };

    for (const auto& [texture, notes, isNewEdition] : { Arrival { textureFolderOf ("Letters").getChildFile ("Oak.tzTexture"),
                                                                  "volume LETTERS_D01", false },
                                                        { bought, "shared files of volume LETTERS_D01", false },
                                                        { collectionFolderOf ("Letters").getChildFile ("Woods/Oak.tzTexture"),
                                                          "volume LETTERS_D01", false },
                                                        { bought, "volume WOODS_D02", true } })
    {
        SCOPED_TRACE (texture.getFullPathName() + " of " + notes);
        // The appended text gives the texture other contents under the same id, and the date is
        // that of now. Neither the id nor the place is enough to accept it.
        ASSERT_TRUE (texture.getParentDirectory().createDirectory() && away.copyFileTo (texture) && texture.appendText ("stone")
                      && texture.setLastModificationTime (juce::Time::getCurrentTime()));
        desktop::MadeFiles made (notes);
        made.add (texture);
        MadeForAllVolumes().add (texture);
        ++libraryChanges;
        {
            // The same is asked twice, for a list that is being read and for a fill that is open.
            // The two go by different functions and have to agree.
            ImageFillEffect ofList;
            const auto read = *Fill::of (&ofList);
            read.set (bought.getFullPathName(), Fill::smallPicture);
            const PicturesOfDocument reading (list);
            LibraryFills::pointAt (read, id, contents);
            EXPECT_EQ (LibraryFills::isMissing (read), ! isNewEdition);
        }
        EXPECT_EQ (LibraryFills::relink ({ fill }), isNewEdition);
        EXPECT_EQ (LibraryFills::contentsOf (fill) == contents, ! isNewEdition);
        EXPECT_TRUE (texture.deleteFile());
        // The note is removed with the file, or the next arrival at this place would seem to come
        // from both.
        made.forget();
    }

    // When the bought texture is back, the fill returns to it, even though the new edition had
    // taken its place in the last round.
    ASSERT_TRUE (away.moveFileTo (bought));
    ++libraryChanges;
    LibraryFills::relink ({ fill });
    EXPECT_EQ (LibraryFills::contentsOf (fill), contents);
}

// What they bring lies in one folder, whoever has made it.
TEST_F (Libraries, OnceAPackageIsUninstalledOnlyItsNewEditionStandsInForItsTextures)
{
    const auto texture = getStandardTextureFolder().getChildFile ("Birch.tzTexture"), downloads = test::temporaryFolder();
    ASSERT_TRUE (texture.getParentDirectory().createDirectory() && import ("Birch").moveFileTo (texture));
    textures.Reload();
    const auto id = textures.GetUniqueIdForFile (texture.getFullPathName()), contents = textures.contentsOf (texture);
    // Installs a texture under the name of a package and asks for it by id, place and contents.
    // BroughtFiles notes which package has brought it, and that note is what later tells an
    // edition from a stranger's file.
    const auto bring = [&] (const char* name, const File& from)
    {
        BroughtFiles package (downloads.getChildFile (name));
        EXPECT_TRUE (from.copyFileTo (texture));
        package.add (texture);
        package.keep();
        ++libraryChanges;
        return textures.GetFileWithUniqueId (id, texture.getFullPathName(), contents, true);
    };
    const auto remove = [&] (const char* name) { return BroughtFiles (downloads.getChildFile (name)).removeAll() && ! texture.exists(); };
    const auto sound = downloads.getChildFile ("Sound"), other = downloads.getChildFile ("Other");
    ASSERT_TRUE (texture.moveFileTo (sound) && sound.copyFileTo (other) && other.appendText ("stone"));

    // Two have it. The second one removes it.
    EXPECT_EQ (bring ("Woodland.tzplugin", sound), texture.getFullPathName());
    EXPECT_EQ (bring ("Forest.tzplugin", sound), texture.getFullPathName());
    // Both packages have to be removed before the file goes. The first removal leaves it, as the
    // other package still needs it.
    EXPECT_TRUE (BroughtFiles (downloads.getChildFile ("Woodland.tzplugin")).removeAll() && remove ("Forest.tzplugin"));
    // "Garden" brings other contents to the same place and isn't accepted. "Woodland v2" brings
    // exactly those contents and is, since a package of that name had the texture before.
    EXPECT_EQ (bring ("Garden.tzplugin", other), "");
    EXPECT_TRUE (remove ("Garden.tzplugin"));
    EXPECT_EQ (bring ("Woodland v2.tzplugin", other), texture.getFullPathName()) << "a new edition";
    EXPECT_TRUE (remove ("Woodland v2.tzplugin"));

    // So has a volume, in its own folder.
    ASSERT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeName, previewDiscId) VALUES ('Woods', 'WOODS_D01')"));
    const auto ofVolume = textureFolderOf ("Woods").getChildFile ("Birch.tzTexture");
    ASSERT_TRUE (ofVolume.getParentDirectory().createDirectory() && other.copyFileTo (ofVolume));
    desktop::MadeFiles ("volume WOODS_D01").add (ofVolume);
    ++libraryChanges;
    // The look asks with the place in the volume's own folder, and the volume is noted as having
    // made that file, so other contents are accepted there.
    EXPECT_EQ (textures.GetFileWithUniqueId (id, ofVolume.getFullPathName(), contents, true), ofVolume.getFullPathName());
}

// Nothing tells any more what it was, and any package can use its id.
TEST_F (Libraries, OnceTheUserHasDeletedATextureAnotherPackagesDoesNotStandInForIt)
{
    const auto texture = getStandardTextureFolder().getChildFile ("Birch.tzTexture"), sound = test::temporaryFolder().getChildFile ("Sound");
    ASSERT_TRUE (texture.getParentDirectory().createDirectory() && import ("Birch").moveFileTo (sound));
    const auto id = idOfTexture (sound);

    // Each row names who brought the texture, who brings the next one to the same place, and
    // whether that may stand in. The same package may, and so may another disc of the same volume.
    // A similar name isn't enough.
    for (const auto& [former, bringer, standsIn] : { std::tuple ("package Woodland.tzd", "package Zebra.tzd", false),
                                                     { "package Woodland.tzd", "package Woodland 2.tzd", false },    // anybody can call one so
                                                     { "package Woodland.tzd", "volume ZEBRA_D01", false },
                                                     { "all volumes", "package Zebra.tzd", false },
                                                     { "package Woodland.tzd", "package Woodland.tzd", true },
                                                     { "volume LETTERS_D01", "volume LETTERS_D02", true } })
    {
        SCOPED_TRACE (String (former) + ", then " + bringer);
        desktop::MadeFiles before (former);
        ASSERT_TRUE (sound.copyFileTo (texture));
        before.add (texture);
        ++libraryChanges;
        const auto contents = textures.contentsOf (texture);
        const auto find = [&] { return textures.GetFileWithUniqueId (id, textures.nameOf (texture), contents, true); };
        // The file is deleted directly and not by uninstalling its package, so no record of a
        // removal is made.
        ASSERT_TRUE (texture.deleteFile());

        desktop::MadeFiles after (bringer);
        const auto bring = [&] (const char* more)
        {
            EXPECT_TRUE (sound.copyFileTo (texture) && texture.appendText (more));
            after.add (texture);
            ++libraryChanges;
        };
        bring ("stone");
        EXPECT_EQ (find(), standsIn ? texture.getFullPathName() : String());
        bring ("");
        // With the original bytes the contents match what is noted, and then it doesn't matter who
        // has brought them.
        EXPECT_EQ (find(), texture.getFullPathName()) << "the same one is back, whoever has brought it";
        after.forget();
        before.forget();
    }

    ASSERT_TRUE (texture.deleteFile());
}

// That reads the notes of all volumes, and a text asks for its textures with each letter that is typed.
TEST_F (Libraries, WhoHasBroughtATextureIsAskedOnceForAMissingOne)
{
    // The hook sees each path that is about to be opened, and those with "/Made/" in them are the
    // notes. Counting them shows how often a question really reads the disk.
    static std::atomic<int> notesRead;
    const auto bought = import ("Oak"), others = textureFolderOf ("Letters").getChildFile ("Oak.tzTexture");
    const auto id = textures.GetUniqueIdForFile (bought.getFullPathName()), contents = textures.contentsOf (bought);
    ASSERT_TRUE (others.getParentDirectory().createDirectory() && bought.moveFileTo (others) && others.appendText ("stone"));
    desktop::MadeFiles ("volume LETTERS_D01").add (others);
    textures.Reload();

    const auto drive = test::mountNetworkDrive (test::temporaryFolder());
    const auto usual = reachQuestion.exchange ([] (const char* path)
    {
        notesRead += std::string_view (path).find ("/Made/") != std::string_view::npos;
        return false;
    });
    const auto countNotes = [&] (const String& found)
    {
        notesRead = 0;
        EXPECT_EQ (textures.GetFileWithUniqueId (id, bought.getFullPathName(), contents, true), found);
        return notesRead.load();
    };
    EXPECT_GT (countNotes ({}), 0);
    // The first question reads the notes, and the second one must answer from memory. A change in
    // the library makes that answer void, so the third reads again.
    EXPECT_EQ (countNotes ({}), 0);
    ++libraryChanges;
    EXPECT_GT (countNotes ({}), 0);

    // What a server has can't be told apart, whoever has brought it.
    const auto onServer = drive.getChildFile ("Oak.tzTexture");
    ASSERT_TRUE (others.moveFileTo (onServer));
    desktop::MadeFiles ("volume LETTERS_D01").add (onServer);
    moveTexturesTo (drive);
    // On a server the texture is found with its new contents, and no note is read for it. Each
    // note could mean a wait there.
    EXPECT_EQ (countNotes (onServer.getFullPathName()), 0);
    reachQuestion = usual;
    test::mountedDrive = File();
}

TEST_F (Libraries, ATextureThatIsNotInstalledKeepsItsIdUntilItArrives)
{
    // Two effects use the texture: one swatch of nine in a flip-flop, which is stored in a record
    // of swatches, and a plain fill with an id of its own. Both ways of storing are covered.
    const auto package = import ("Flame"), elsewhere = test::temporaryFolder().getChildFile ("Flame.tzTexture");
    Composition look (1);
    auto& flipFlop = dynamic_cast<TextureFlipFlopEffect&> (addEffect (look, "Texture Flip Flop"));
    flipFlop.SetTextureFillEffectAtSwatch (std::make_unique<ImageFillEffect>(), 4);
    addEffect (look, "CG_TypeliftEffect");

    for (const auto& fill : Fill::allOf (look))
        LibraryFills::choose (fill, package);

    ASSERT_TRUE (package.moveFileTo (elsewhere));
    textures.Reload();
    // The look is saved and opened twice while the texture is away. The id must survive that
    // although no file confirms it.
    const auto twiceSaved = reopened (*reopened (look));

    ASSERT_TRUE (elsewhere.moveFileTo (getTextureFolder().getChildFile ("Arrived.tzTexture")));
    textures.Reload();
    const auto opened = reopened (*twiceSaved);
    ASSERT_EQ (Fill::allOf (*opened).size(), 2u);

    // The package comes back under another name and in another folder, so neither the old path nor
    // the old name can help to find it.
    for (const auto& fill : Fill::allOf (*opened))
        EXPECT_EQ (fill.getFile().getFileName(), "Arrived.tzTexture");
}

TEST_F (Libraries, TexturesAreFoundThatTheUserSortsWithHisFileManager)
{
    // Unlike in most tests here, nothing raises libraryChanges after a move. The library has to
    // notice the change by itself, and for that the test waits.
    auto package = import ("Flame");
    const auto folder = package.getParentDirectory(), reds = folder.getChildFile ("Reds"), away = test::temporaryFolder().getChildFile ("Away");
    Composition look (1);
    const auto fill = *Fill::of (&addEffect (look, "CG_ImageFillEffect"));
    LibraryFills::choose (fill, package);

    for (const auto& place : { reds.getChildFile ("Flame.tzTexture"), folder.getChildFile ("Fire.tzTexture") })
    {
        ASSERT_TRUE (place.getParentDirectory().createDirectory() && package.moveFileTo (place));
        EXPECT_TRUE (test::pumpUntil ([&] { return LibraryFills::relink (look); })) << place.getFileName();
        EXPECT_EQ (fill.getFile(), place);
        package = place;
    }

    ASSERT_TRUE (package.moveFileTo (away));
    // The list must become empty first. Otherwise the check after the file's return could succeed
    // with the former list, which still had the entry.
    EXPECT_TRUE (test::pumpUntil ([&] { LibraryFills::relink (look); return textures.GetTotalNoOfItems() == 0; }));
    ASSERT_TRUE (away.moveFileTo (package));
    EXPECT_TRUE (test::pumpUntil ([&] { return LibraryFills::relink (look); }));

    const auto other = import ("Bark");    // takes its place
    const auto id = TextureImporter (other).GetUniqueIdForTzX();
    ASSERT_TRUE (other.moveFileTo (package));
    // Another package lies at the same path now. The id has to be that of the file which is there,
    // not the one remembered from when the fill was set.
    EXPECT_EQ (LibraryFills::idOf (fill), id);
}

TEST_F (Libraries, EveryEffectHasStarterPresetsThatFindTheirTextures)
{
    // Installs what comes with the program and tries every preset of nine effects. The effects and
    // the presets must agree, and each texture that a preset names must be among those installed.
    StarterLibrary::install();
    EXPECT_GE (textures.GetTotalItemsWithFileType (kStandardContent), 9);
    EXPECT_GE (K4LibraryManager::patterns().GetTotalItemsWithFileType (kStandardContent), 4);

    for (const auto* name : { "Color Flip Flop", "Texture Flip Flop", "Gradient_Effect", "GradientMatte", "Power Bevel", "Power Stroke",
                              "ADBE Easy Levels", "Curves", "CG_TypeliftEffect" })
    {
        const auto effect = Effect::getEffectByName (name);
        const auto presets = PresetUtilities::findPackages (EffectLibrary::getFolder (*effect),
                                                            EffectPackage::kindOf (*effect)->extension, true);
        EXPECT_GE (presets.size(), 2u) << name;
        // The switch belongs to the effect in the user's text and not to the preset. It is off
        // before each preset is applied and must be off after it.
        effect->enabled = false;

        for (const auto& preset : presets)
        {
            SCOPED_TRACE (preset.getFileName());
            const auto original = effect->CreateCopy();
            EXPECT_EQ (EffectLibrary::apply (preset, *effect), "");
            EXPECT_FALSE (effect->enabled);
            EXPECT_TRUE (TextureImporter (preset).GetThumbnailImageForTzX().isValid());

            // A fill may be empty, as not every preset has a texture. One that names a place has
            // to lead into the library to a file that is there.
            for (const auto& fill : Fill::allOf (*effect))
                EXPECT_TRUE (fill.getPlace().isEmpty()
                              || (fill.getFile().isAChildOf (getTextureFolder()) && ! LibraryFills::isMissing (fill)));

            // Saved again, it is the same preset.
            const auto own = test::temporaryFolder().getChildFile (preset.getFileName());
            ASSERT_TRUE (EffectLibrary::SaveEffectToLibrary (*effect, own));
            // Compares the stored form of the effect with that of the preset saved from it, so an
            // attribute lost on either way shows up.
            EXPECT_EQ (EffectLibrary::load (own, name)->getXmlElement (0)->toString(), effect->getXmlElement (0)->toString());

            // The presets are tried one after another on the same effect. Restoring it keeps one
            // from influencing the next, and tests restore() on the way.
            EffectLibrary::restore (*effect, *original);
            EXPECT_EQ (effect->getXmlElement (0)->toString(), original->getXmlElement (0)->toString());
        }
    }
}

TEST_F (Libraries, WhatComesWithTheProgramStaysAsTheUserHasSortedIt)
{
    // Installs several times and changes something in between. A file that was moved within the
    // library must not come again at its first place, one that was simply lost must, and one that
    // was deleted in the program must not.
    StarterLibrary::install();
    const auto standard = getStandardTextureFolder(), oak = standard.getChildFile ("Oak.tzTexture"),
        sorted = getTextureFolder().getChildFile ("Wood/Table.tzTexture");
    ASSERT_TRUE (sorted.getParentDirectory().createDirectory() && oak.moveFileTo (sorted));
    ASSERT_TRUE (standard.getChildFile ("Marble.tzTexture").deleteFile());

    const auto blends = PresetUtilities::GetPathOnExtension ("Grainblend"), mix = blends.getChildFile ("Standard/Deep Glow.tzGrainblend");
    ASSERT_TRUE (blends.getChildFile ("Night").createDirectory() && mix.moveFileTo (blends.getChildFile ("Night/Stars.tzGrainblend")));

    const auto layout = PresetUtilities::GetFontLayoutDirectory().getChildFile ("Standard/Grand Opening.tzlayout"),
        own = layout.getParentDirectory().getSiblingFile ("My/Grand Opening.tzlayout");
    EXPECT_TRUE (desktop::MakersFiles().contain (layout)) << "an update couldn't replace it";
    ASSERT_TRUE (layout.deleteFile() && own.getParentDirectory().createDirectory());
    // The file lies in "My" and only has the name of one from the program. Noting its deletion
    // must neither keep the program's layout away nor leave a note in the user's folder.
    StarterLibrary::noteDeleted (own);

    StarterLibrary::install();
    EXPECT_TRUE (layout.existsAsFile()) << "it was only lost";
    EXPECT_EQ (own.getParentDirectory().getNumberOfChildFiles (File::findFilesAndDirectories), 0);
    // The list came in an archive of looks.
    const auto letter = File::getSpecialLocation (File::userHomeDirectory).getChildFile ("Letter.txt");
    // The list of deleted files is replaced by a link to the user's letter. The deletion must
    // still be noted, for the layout stays away afterwards, but the letter must not be written to.
    ASSERT_TRUE (letter.replaceWithText ("Dear Anna") && letter.createSymbolicLink (layout.getSiblingFile (".deleted"), true));

    ASSERT_TRUE (layout.deleteFile());
    StarterLibrary::noteDeleted (layout);

    StarterLibrary::install();
    EXPECT_FALSE (layout.exists());
    EXPECT_EQ (letter.loadFileAsString(), "Dear Anna");
    EXPECT_FALSE (oak.exists() || mix.exists());
    const auto marble = standard.getChildFile ("Marble.tzTexture");
    EXPECT_TRUE (marble.existsAsFile()) << "looks may need it";

    // A colleague could lay one there that takes minutes to read.
    ASSERT_TRUE (marble.deleteFile());
    // The list names the marble but is followed by 2,097,152 line ends. A list of that size is not
    // used, so the texture is installed again.
    ASSERT_TRUE (standard.getChildFile (".deleted").replaceWithText ("Marble.tzTexture" + String::repeatedString ("\n", 2 << 20)));
    StarterLibrary::install();
    EXPECT_TRUE (marble.existsAsFile());
}

// The user has chosen somebody else's library.
TEST_F (Libraries, TextsKeepTheProgramsOwnTextureThoughAnotherHasItsIdAndPlace)
{
    // Here the id, the place and the name all match, and only the contents differ. The first
    // question confirms that the installed file is found while it is unchanged.
    StarterLibrary::install();
    const auto denim = getStandardTextureFolder().getChildFile ("Denim.tzTexture");
    const auto id = idOfTexture (denim), contents = textures.contentsOf (denim), name = textures.nameOf (denim);
    EXPECT_EQ (textures.GetFileWithUniqueId (id, name, contents, true), denim.getFullPathName());

    ASSERT_TRUE (denim.appendText ("stone"));
    ++libraryChanges;
    // After the change a file with the noted contents must be found, so it can't be the one at
    // that place. It must not count as made by the user, either.
    const File found (textures.GetFileWithUniqueId (id, name, contents, true));
    EXPECT_EQ (textures.contentsOf (found), contents);
    EXPECT_EQ (Utilities::isMadeByUser (found), false);
    // Contents that nothing has don't rule the texture out: the one at the place is then taken, as
    // for a text from an earlier version.
    EXPECT_EQ (textures.GetFileWithUniqueId (id, name, "of an earlier version", true), denim.getFullPathName());
    ASSERT_TRUE (denim.deleteFile());
}

TEST_F (Libraries, MixesInAnEarlierPlaceOfTheTexturesStayThere)
{
    // The textures lie on a drive that the user has chosen, and a mix lies in the catalog's
    // folder. The folder of mixes beside the textures already has one, so a rule that fills only
    // an empty folder would miss the other.
    const auto chosen = test::temporaryFolder().getChildFile ("Drive/Textures");
    ASSERT_TRUE (chosen.createDirectory());
    moveTexturesTo (chosen);
    const auto first = Utilities::getCatalogLocation().getChildFile ("Grainblend/My/Stars.tzGrainblend"),
        blends = PresetUtilities::GetPathOnExtension ("Grainblend"), copy = blends.getChildFile ("My/Stars.tzGrainblend"),
        renamed = blends.getChildFile ("My/Night.tzGrainblend");
    ASSERT_TRUE (first.create().wasOk() && first.replaceWithText ("mine") && copy.getSiblingFile ("Newer.tzGrainblend").create());

    StarterLibrary::install();
    EXPECT_EQ (copy.loadFileAsString(), "mine") << "earlier versions have left it behind";
    ASSERT_TRUE (copy.moveFileTo (renamed));

    // The mix was copied once, and the user has renamed it and later deleted it. Neither may bring
    // the copy back, so it must be remembered that it has been made.
    StarterLibrary::install();
    EXPECT_FALSE (copy.exists());
    EXPECT_TRUE (renamed.deleteFile());
    StarterLibrary::install();
    EXPECT_FALSE (copy.exists());
    EXPECT_EQ (first.loadFileAsString(), "mine") << "the drive with the other one may be given away";

    // He moves the textures on to another drive, and the program is killed before their mixes have followed.
    const auto next = test::temporaryFolder().getChildFile ("Next/Textures");
    ASSERT_TRUE (next.createDirectory() && renamed.replaceWithText ("another"));
    // A begun job is left behind as if the program had been killed. The textures have not moved
    // yet, so install() has nothing to follow and must drop the job; otherwise the move afterwards
    // would set it off.
    desktop::BegunJob::leave (StarterLibrary::movingBlends, { blends.getFullPathName() });
    StarterLibrary::install();
    moveTexturesTo (next);
    EXPECT_FALSE (next.getSiblingFile ("Grainblend").exists()) << "it had not moved anything";

    // This time the textures are in the new place when the job is found, so the mixes have to
    // follow them.
    desktop::BegunJob::leave (StarterLibrary::movingBlends, { blends.getFullPathName() });
    StarterLibrary::install();
    EXPECT_EQ (next.getSiblingFile ("Grainblend/My/Night.tzGrainblend").loadFileAsString(), "another");
}

TEST_F (Libraries, DamagedAndHostilePackagesAreRefused)
{
    // The preset holds a value that the effect doesn't have. If any of the refused packages were
    // applied even in part, the comparison at the end would show it.
    const auto effect = Effect::getEffectByName ("Power Bevel"), other = effect->CreateCopy();
    other->getAttributeAt (3)->SetValue (42);
    const auto before = effect->getXmlElement (0)->toString();
    const auto file = test::temporaryFolder().getChildFile ("Edge.tzbevel");
    ASSERT_TRUE (EffectLibrary::SaveEffectToLibrary (*other, file));
    juce::MemoryBlock whole;
    file.loadFileAsData (whole);

    // The cuts leave the first 10 bytes, one half, and everything but the last 20. The last is the
    // hard one, since the entries may still be readable when the end is gone.
    for (const auto length : { (size_t) 10, whole.getSize() / 2, whole.getSize() - 20 })
    {
        file.replaceWithData (whole.getData(), length);
        EXPECT_TRUE (EffectLibrary::apply (file, *effect).contains ("damaged")) << length;
    }

    // A name that leads out of the folder can stand in two places: as an entry of the package, or
    // as its own file name in the description. The rest of the package is valid, so the name alone
    // causes the refusal.
    for (const bool isEntry : { true, false })
    {
        PackageWriter hostile;
        ASSERT_TRUE (EffectPackage().fill (hostile, *other, isEntry ? "Edge.tzbevel" : "../../.profile"));

        if (isEntry)
            hostile.add ("../../.profile", QFFContentType::source, { "x", 1 });

        ASSERT_TRUE (hostile.write (file));
        EXPECT_TRUE (EffectLibrary::apply (file, *effect).contains ("outside")) << isEntry;
    }

    // This package is whole and its names are plain. Its document has the right name for a bevel
    // but holds the settings of another effect, so it is refused for what it contains.
    PackageWriter foreign;
    juce::XmlElement document ("BevelEffect");
    document.addChildElement (Effect::getEffectByName ("Curves")->getXmlElement (0).release());
    foreign.addDocument ("BevelEffect.xml", document);
    ASSERT_TRUE (foreign.write (file));
    EXPECT_TRUE (EffectLibrary::apply (file, *effect).contains ("no preset"));
    EXPECT_EQ (effect->getXmlElement (0)->toString(), before);
}

// The window waits while a preview is read that is clicked.
TEST_F (Libraries, APreviewOfGigabytesIsNotRead)
{
    const auto file = test::temporaryFolder().getChildFile ("Large.tzTexture");
    PackageWriter writer;
    // The entry is one byte larger than the limit in TextureImporter::open. Filled with zeros, it
    // is no picture either, but openPreview() returns a stream without decoding, so it is the size
    // that makes it null.
    writer.add ("Preview.jpg", QFFContentType::preview, juce::MemoryBlock ((256 << 20) + 1, true));
    ASSERT_TRUE (writer.write (file));
    EXPECT_EQ (TextureImporter (file).openPreview(), nullptr);
}

TEST_F (Libraries, PackagesAreToldApartByAllThatTheyHave)
{
    // The two files have the same length and differ in one byte out of 600,000. The contents noted
    // now must tell them apart.
    const auto folder = test::temporaryFolder(), bought = folder.getChildFile ("a.tzTexture"), forged = folder.getChildFile ("b.tzTexture");
    juce::MemoryBlock bytes (600'000, true);
    ASSERT_TRUE (bought.replaceWithData (bytes.getData(), bytes.getSize()));
    bytes[20'000] = 1;    // between the parts by which earlier versions knew them
    ASSERT_TRUE (forged.replaceWithData (bytes.getData(), bytes.getSize()));

    auto& library = K4LibraryManager::textures();
    // A note in the older form has to be accepted for the package that it was made of, or looks
    // saved earlier would lose their textures.
    const auto noted = library.contentsOf (bought), notedEarlier = desktop::digestOf (desktop::printOf (bought).toStdString()).substring (0, 16);
    EXPECT_TRUE (library.hasContents (bought, noted) && library.hasContents (bought, notedEarlier));
    EXPECT_FALSE (library.hasContents (forged, noted));
}

//---- The document of a preset

TEST_F (Libraries, APresetIsReadAsItIsStored)
{
    // The document is read, written and read again, and both results must be the same. It has gaps
    // on purpose: a record without an id, an empty swatch, a swatch that repeats an id, and a
    // group with its tag in small letters.
    const auto stored = juce::parseXML (R"(<PRESET>
        <PresetData><BackGround option="2" color="10,20,286"/><Info name="Dawn" UniqueID="u_"/></PresetData>
        <PatternGroup><Groups><Group name="Small"><Item filename="dots.png"/></Group><group name="no"/></Groups></PatternGroup>
        <ADDITIONAL_FILE_INFO><TEXTUREINFO><EFFECT_LINK_INFO>
          <CompositionDetails>
            <Info layerIndex="1" effectIndex="2" uniqueId="oak" HasDependency="1" TextureVersion="3"><Blend of="two"/></Info>
            <Info><TextureFLipFLopInfo><SwatchInfo/><SwatchInfo Unique_id="jade" version="1"/><SwatchInfo Unique_id="oak"/></TextureFLipFLopInfo></Info>
          </CompositionDetails>
          <AlternateGroupDetails><group id="7"><Info uniqueId="rust"/></group></AlternateGroupDetails>
        </EFFECT_LINK_INFO></TEXTUREINFO></ADDITIONAL_FILE_INFO></PRESET>)");

    LYPresetData first, second;
    PatternGroup patterns, patternsAgain;
    PresetParts parts { .patterns = &patterns }, partsAgain { .patterns = &patternsAgain };
    first.LoadPresetXml (stored.get(), parts);
    second.LoadPresetXml (first.GetPresetXml (parts).get(), partsAgain);

    for (const auto* data : { &first, &second })
    {
        EXPECT_EQ (data->name, "Dawn");
        // The blue part of 286 is above the range of a byte and becomes 286 - 256 = 30, which is
        // 1e. With 10 as 0a and 20 as 14 that makes 0a141e, and the alpha is 0.
        EXPECT_EQ (data->color.getARGB(), 0x000a141eu);
        // The order is that of reading: "oak" from the first record, "jade" from the swatches,
        // where the second "oak" is dropped, and "rust" from the alternates.
        EXPECT_EQ (data->textureInfo.uniqueIds.joinIntoString (" "), "oak jade rust");
        EXPECT_EQ (data->textureInfo.items.at (0).dependencyXml.value().getStringAttribute ("of"), "two");
        EXPECT_EQ (data->textureInfo.items.at (1).swatchVersions[1], 1);
        // The record has no TextureVersion, and -1 says so. It must not turn into a 0, which could
        // be a version.
        EXPECT_EQ (data->textureInfo.GetTextureSetForGroupId (7)->at (0).textureVersion, -1);
    }

    EXPECT_EQ (patternsAgain.GetAllPatternNames(), juce::StringArray ("dots.png"));
}

// Each of them works on the whole text with every picture that is drawn.
TEST_F (Libraries, APresetOfAStrangerHasNoThousandsOfEffects)
{
    // The list has 3000 effects for the whole text, and 200 of them are kept. The loading itself
    // succeeds, so a look with too many effects still opens.
    juce::XmlElement preset ("PRESET");
    auto& list = *preset.createNewChildElement ("COMPOSITELAYER")->createNewChildElement ("EFFECTS");

    for (int i = 0; i < 3000; ++i)
        list.addChildElement (Effect::getEffectByName ("ADBE Invert")->getXmlElement (0).release());

    std::vector<std::unique_ptr<Effect>> effects;
    PresetParts parts { .effects = &effects };
    LYPresetData().LoadPresetXml (&preset, parts);
    EXPECT_EQ (effects.size(), 200u);
}

TEST_F (Libraries, TrimmingTakesHiddenLayersAndWholeSetsOfAlternates)
{
    // Nine layers, numbered from 0, are named so that the result can be read from one string. A
    // capital means that the layer is visible. "A" has its effect switched off, and "g" is the one
    // layer that isn't marked as the user's.
    Composition look (1);

    // The set b c shows nothing; of the set e f the second is shown; g is hidden, but not the user's. Of h I another one is shown.
    for (const auto* name : { "A", "b", "c", "d", "e", "F", "g", "h", "I" })
    {
        addEffect (look, "CG_ImageFillEffect").enabled = *name != 'A';
        auto& layer = *look.GetAllLayers().getLast();
        layer.name = name;
        layer.visible = std::isupper (*name);
        layer.createUI = *name != 'g';
    }

    AlternateSets sets;
    // The first set covers b and c, the second e and F, the third h and I. The last would begin at
    // layer 8 and need a ninth index, which isn't there.
    sets.LoadFromXml (juce::parseXML (R"(<AlternateInfo><AlternateSets><Set LayerIndex="1" NoOfAlternates="2" ActiveLayer="9"/>
        <Set LayerIndex="4" NoOfAlternates="2" ActiveLayer="1"/><Set LayerIndex="7" NoOfAlternates="2"/>
        <Set LayerIndex="8" NoOfAlternates="2"/></AlternateSets></AlternateInfo>)").get(), 9);
    SourceInfoGroup blends;

    // Blends are noted for the effects of "A" and "d". The one goes because its effect is off and
    // the other with its hidden layer, so no entry may be left.
    for (const int layer : { 0, 3 })
        blends.set (*look.GetLayerAt (layer)->GetEffectAt (0), juce::XmlElement ("Blend"));

    LYPresetData::TrimComposition ({ .composition = &look, .sets = &sets, .sourceInfo = &blends }, true, true);
    String left;

    for (const auto* layer : look.GetAllLayers())
        left << layer->name << layer->GetNumberOfEffects();

    // b, c, d and h are gone. The hidden e stays, because its set is in use and goes or stays as a
    // whole, and "A" stays without an effect.
    EXPECT_EQ (left, "A0e1F1g1I1");
    ASSERT_EQ (sets.alternateSets.size(), 1u);
    // The set of e and F began at layer 4. With b, c and d removed it begins at 1, so its index
    // has to move along, while the second of its layers is still the one shown.
    EXPECT_EQ (sets.GetActiveLayerPosFor (1), 1);
    EXPECT_TRUE (blends.isEmpty());
}
