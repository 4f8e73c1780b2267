// Where the render queue finds the sources of a line's items, and what it asks for when they aren't there.
#include "LineRoad.h"
#include <korvane3/batch/SourceFinder.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/presets/LibraryHandler.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/animbench/KvAbkFacade.h>
#include <korvane3/products/cutouts/Grainbench.h>
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/products/music/Noisewell.h>
#include <korvane3/products/type/TzFonts.h>
#include <kit/ProductNumbers.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Discs.h>
#include <qffcodec/PackageWriter.h>

using juce::File;
using juce::String;
using test::ModalAnswers;

namespace
{
    struct Sources : LineRoad
    {
        // The finder lets go of its copies before the discs are deleted. The drives are shared
        // between the tests, and a disc left there would be found by the next one.
        ~Sources()
        {
            finder.letGo();
            item.reset();

            for (const auto& disc : drives.findChildFiles (File::findDirectories, false))
                disc.deleteRecursively();
        }

        // The last item of the volume, as the batch list has it.
        KvProductData& take (ProductTypes line, const char* volume, const char* version = "1")
        {
            auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (line);
            // Makes the item anew, so the reference that an earlier call returned is gone with the
            // old one. Settings are added last, as they belong to this copy and not to the list.
            item = facade.forBatchList (list (facade, volume, version)->getLast()->createCopy());
            addSettings (facade, *item);
            return *item->productData;
        }

        File getInstalledFolder() const
        {
            String folder;
            auto option = kPreviewsOnWeb;
            // The name of the base class is spelled out to call its version and not that of the
            // line. The option is a variable because the call takes it by reference.
            item->productData->KvProductData::getPreviewsInstallPath (folder, option);
            return File (folder);
        }

        const File drives = desktop::Folders::volumeRoots().getFirst();
        std::unique_ptr<KvBatchItemDS> item;
        SourceFinder finder;
    };
}

TEST_F (Sources, OfElementsNeedNoDiscOnceTheyAreInstalled)
{
    const auto& element = take (kAnimbench, "Animbench Demo");
    // find() returns the text to show to the user. An empty one means that the sources are there,
    // and getRoot() then tells where.
    EXPECT_EQ (finder.find (*item), "Please Insert Animbench : Animbench Demo Disc 1");

    const File installed (folderForSources (getInstalledFolder().getFullPathName(), element.discId, "Rings"));
    ASSERT_TRUE (discOf (*item).getChildFile ("Rings").copyDirectoryTo (installed));
    EXPECT_EQ (finder.find (*item), "");
    // The root is the folder above "Rings", since the paths of the items begin with that name.
    EXPECT_EQ (File (finder.getRoot()), installed.getParentDirectory());
    // The destructor clears the drives, and this folder isn't among them.
    installed.deleteRecursively();
}

TEST_F (Sources, OfThePartOfASetAreThoseOfTheSet)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kAnimbench);
    // Opening the second item puts its parts into the play list, the last of them "AB0202_Out".
    // The batch list must still get the set, AB0202, with its full duration of 45.
    ASSERT_TRUE (facade.openItem (*list (facade, "Animbench Demo", "1")->getUnchecked (1)));
    ASSERT_EQ (facade.getPlayItemList()->getLast()->productData->getItemID(), "AB0202_Out");

    EXPECT_EQ (take (kAnimbench, "Animbench Demo").getItemID(), "AB0202");
    EXPECT_EQ (dynamic_cast<KvAbkSettings&> (*item->itemSettings).composition->duration, 45);
}

TEST_F (Sources, OfLargeTexturesAreCopiedFromTheDiscForTheRender)
{
    auto& texture = dynamic_cast<GbkProductData&> (take (kGrainbench, "Grainbench Demo"));
    texture.parentId = "Full";
    auto& settings = dynamic_cast<GBKSettings&> (*item->itemSettings);
    // The settings take over the folder on the disc from the product, so they are applied after
    // parentId is changed.
    settings.applySettingsFromProductData (texture);
    auto& layer = *settings.composition->GetLayerAt (0);
    auto& scale = layer.transformation.scale.value;

    // Up to some size between 0.6 and 0.7 the installed texture is enough, and no disc is asked
    // for.
    scale.x = scale.y = 0.6;
    EXPECT_EQ (finder.find (*item), "");

    // One side beyond the limit is sufficient, and a mirrored layer counts by its size: -0.7 is as
    // large as 0.7.
    scale.y = -0.7;
    EXPECT_EQ (finder.find (*item), "Please Insert Grainbench Grainbench Demo Disc 1");

    const auto onDisc = drives.getChildFile (texture.discId).getChildFile ("Full/GB0103.tzTexture");
    onDisc.create();
    onDisc.replaceWithText ("whole");
    EXPECT_EQ (finder.find (*item), "");
    // The original goes away before the copy is read, so what is found below can't be the file on
    // the disc.
    onDisc.deleteFile();

    const auto copy = settings.findPackage (layer);
    EXPECT_EQ (copy.loadFileAsString(), "whole");
    // Letting go deletes the copy together with its folder. The next search starts from the disc
    // again, which is now there but lacks the file, and that has a message of its own.
    finder.letGo();
    EXPECT_FALSE (copy.getParentDirectory().exists());
    EXPECT_EQ (finder.find (*item), "Rendering failed. Grainbench Grainbench Demo Disc 1 doesn't have GB0103.tzTexture.");
}

// A stranger's volume can say that its texture lies on a disc that is called like the drive, where the user has one of that name.
TEST_F (Sources, OfATextureArentTakenFromADriveThatIsOnlyCalledLikeTheirDisc)
{
    const File drive ("/dev/shm");

    // The test needs a drive besides the one with the volume roots. Where this folder isn't a
    // mount point, a link to it wouldn't lead to another drive.
    if (desktop::mountPoint (drive) != drive)
        GTEST_SKIP() << "No second drive";

    auto& texture = dynamic_cast<GbkProductData&> (take (kGrainbench, "Grainbench Demo"));
    const auto folder = drive.getNonexistentChildFile ("textures", {}), backup = drives.getChildFile ("Backup");
    // Runs before the destructor of the fixture clears the drives, and takes away the link itself,
    // not what it leads to.
    const juce::ScopeGuard tidying { [&] { backup.deleteFile(); folder.deleteRecursively(); } };
    // The receiver is the target: this makes "Backup" among the drives a link to the drive. The
    // path of disc, folder and texture now leads to an existing file.
    ASSERT_TRUE (drive.createSymbolicLink (backup, true) && folder.getChildFile ("GB0103.tzTexture").create());
    texture.parentId = folder.getFileName();
    texture.discId = backup.getFileName();
    auto& settings = dynamic_cast<GBKSettings&> (*item->itemSettings);
    settings.applySettingsFromProductData (texture);
    // At 0.7 the installed texture is too small, so the disc is needed.
    settings.composition->GetLayerAt (0)->transformation.scale.value.x = 0.7;

    EXPECT_NE (finder.find (*item), "");
    EXPECT_EQ (settings.GetCopyInfo (texture).at (0).discId, backup.getFileName()) << "for which the user is asked";
}

TEST_F (Sources, OfATextureAreFoundWhereTheUserHasSortedIt)
{
    const auto& texture = dynamic_cast<GbkProductData&> (take (kGrainbench, "Grainbench Demo"));
    const auto installed = texture.findPackage(), sorted = getTextureFolder().getChildFile ("My/Walls/Table.tzTexture");
    ASSERT_TRUE (sorted.getParentDirectory().createDirectory() && installed.moveFileTo (sorted));
    // The library has a list of the textures on the drive. It has to be read again after each move
    // of a file, or it would still name the old place.
    K4LibraryManager::textures().Reload();
    {
        const auto list = test::temporaryFolder().getChildFile ("Strangers.k3b");
        ASSERT_TRUE (list.replaceWithText ("list"));
        // While it exists it notes the pictures that are looked up, and the sorted texture has to
        // be among those of the user.
        const PicturesOfDocument pictures (list);
        EXPECT_EQ (texture.findPackage(), sorted);
        EXPECT_EQ (pictures.getThoseOfUser(), juce::StringArray (sorted.getFullPathName())) << "it can be his own as well";
    }

    // Somebody else's blend, of which no list tells, doesn't get one that he has made.
    using namespace NewKorvaneDB;
    // "Local" marks the texture as made by the user, other than a downloaded one.
    ASSERT_TRUE (UpdatePresetInfo ({ { Column_Id, TextureImporter (sorted).GetUniqueIdForTzX() }, { Column_type1, "Local" } }, false));
    auto& blend = dynamic_cast<GBKSettings&> (*item->itemSettings);
    const auto preset = blend.GetXmlElementFor();
    // With an unknown name in the preset the texture can't be found by its item, just by what else
    // is saved about it.
    preset->getChildByName ("SOURCE_INFO_STRUCTURE")->getChildByName ("INFO_STRUCTURE")->getFirstChildElement()
        ->setAttribute ("ItemId", "Unknown.tzTexture");

    for (const bool isOfOthers : { false, true })
    {
        // For as long as this lives, loading counts as done for the file given. With true it is
        // somebody else's, and the user's own texture stays hidden; with false it is found.
        const LookOfOthers reading (sorted, isOfOthers);
        blend.LoadPresetXml (*preset);
        EXPECT_EQ (blend.getTexture (*blend.composition->GetLayerAt (0))->findPackage(), isOfOthers ? File() : sorted);
    }

    // Nor does one that the user has sorted into a folder of his own.
    const auto package = GbkProductData::getBlendFolder().getChildFile ("Nature/Mix.tzGrainblend");
    PackageWriter writer;
    writer.addDocument (gPresetXmlName, *preset);
    ASSERT_TRUE (package.getParentDirectory().createDirectory() && writer.write (package));

    for (const char* origin : { "Local", "Downloaded" })
    {
        // The same package is entered first as made here, then as downloaded. The folder it lies
        // in is the same both times, so only the entry can make the difference.
        ASSERT_TRUE (UpdatePresetInfo ({ { Column_Id, writer.getUniqueId() }, { Column_type1, origin }, { Column_type2, "tzGrainblend" } },
                                       false));
        blend.applySettingsFromProductData (*GbkProductData::GetProductDataFromGrainblend (package));
        EXPECT_EQ (blend.getTexture (*blend.composition->GetLayerAt (0))->findPackage(), origin == String ("Local") ? sorted : File());
    }

    package.getParentDirectory().deleteRecursively();
    EXPECT_TRUE (RemovePresetInfo ({ writer.getUniqueId(), TextureImporter (sorted).GetUniqueIdForTzX() }));
    // deleteFile() removes a folder only when it is empty, so this also tells that nothing else
    // was left there.
    ASSERT_TRUE (sorted.moveFileTo (installed) && sorted.getParentDirectory().deleteFile());
    K4LibraryManager::textures().Reload();
}

// Any volume can use its id, and a disc of fonts can bring one to its place.
TEST_F (Sources, OfATextureThatIsAwayAreNotThoseOfAnotherVolume)
{
    const auto installed = dynamic_cast<GbkProductData&> (take (kGrainbench, "Grainbench Demo")).findPackage(),
               away = test::temporaryFolder().getChildFile ("Away"), other = textureFolderOf ("Free Water").getChildFile ("Table.tzTexture");
    auto& blend = dynamic_cast<GBKSettings&> (*item->itemSettings);
    // Saved while the texture is in its place, so the preset knows its id and its contents.
    const auto preset = blend.GetXmlElementFor();
    ASSERT_TRUE (installed.moveFileTo (away) && other.getParentDirectory().createDirectory());

    // Three ways to be mistaken for the missing texture: the same place and id, the same place
    // with another id, and the folder of another volume with the same id.
    for (const auto& [place, hasOwnId] : { std::pair (installed, false), { installed, true }, { other, false } })
    {
        ASSERT_TRUE (away.copyFileTo (place));

        if (hasOwnId)
            PresetUtilities::ChangeInfo (place, [] (auto& info) { info.setAttribute ("UniqueID", "water"); });

        // Changes the contents, so that the file is no longer the one that the preset was saved
        // with.
        ASSERT_TRUE (place.appendText ("water"));
        // Enters the file as brought by another volume. forget() below takes that back before the
        // file is deleted.
        desktop::MadeFiles made ("shared files of volume LETTERS_D01");
        made.add (place);
        K4LibraryManager::textures().Reload();

        // A preset without contents, as earlier versions wrote it, has nothing to compare with and
        // takes what it finds. With contents, the texture stays missing rather than becoming a
        // different one.
        auto ofEarlierVersion = *preset;
        ofEarlierVersion.getChildByName ("SOURCE_INFO_STRUCTURE")->getChildByName ("INFO_STRUCTURE")->getFirstChildElement()
            ->removeAttribute ("Contents");

        for (const auto* saved : { preset.get(), &ofEarlierVersion })
        {
            blend.LoadPresetXml (*saved);
            EXPECT_EQ (blend.getTexture (*blend.composition->GetLayerAt (0))->findPackage(), saved == preset.get() ? File() : place);
        }

        made.forget();
        EXPECT_TRUE (place.deleteFile());
    }

    // The texture goes back to its place, and the unchanged preset finds it again: its being away
    // has left no trace.
    ASSERT_TRUE (away.moveFileTo (installed) && other.getParentDirectory().deleteFile());
    K4LibraryManager::textures().Reload();
    blend.LoadPresetXml (*preset);
    EXPECT_EQ (blend.getTexture (*blend.composition->GetLayerAt (0))->findPackage(), installed);
}

// What was shared has changed for that, so its blend knows the contents from before.
TEST_F (Sources, OfASharedTextureAreFoundWhenItComesAfterItsBlend)
{
    const auto installed = dynamic_cast<GbkProductData&> (take (kGrainbench, "Grainbench Demo")).findPackage(),
               away = test::temporaryFolder().getChildFile ("Away"),
               fetched = getTextureFolder().getChildFile ("Downloaded/Table.tzTexture");
    auto& blend = dynamic_cast<GBKSettings&> (*item->itemSettings);
    const auto preset = blend.GetXmlElementFor();
    const auto find = [&]
    {
        // Gives the layers another chance to find their textures without loading the blend again,
        // which is how one that arrives later gets in.
        blend.setPreviewPath (*item->productData);
        return blend.getTexture (*blend.composition->GetLayerAt (0))->findPackage();
    };
    ASSERT_TRUE (installed.moveFileTo (away));
    K4LibraryManager::textures().Reload();
    {
        // Holds for the loading alone. The searches after it run without it, and the blend must
        // have remembered what it needs.
        const LookOfOthers reading (test::temporaryFolder().getChildFile ("Mix.tzGrainblend"));
        blend.LoadPresetXml (*preset);
    }
    EXPECT_EQ (find(), File());

    // The appended text makes the contents differ from those saved in the blend, and still the
    // texture has to be found.
    ASSERT_TRUE (fetched.getParentDirectory().createDirectory() && away.copyFileTo (fetched) && fetched.appendText ("shared"));
    K4LibraryManager::textures().Reload();
    EXPECT_EQ (find(), fetched);

    ASSERT_TRUE (fetched.deleteFile() && away.moveFileTo (installed));
    K4LibraryManager::textures().Reload();
}

TEST_F (Sources, OfATextureWithoutAnIdAreThoseInItsPlace)
{
    auto& texture = dynamic_cast<GbkProductData&> (take (kGrainbench, "Grainbench Demo"));
    const auto installed = texture.findPackage(), before = test::temporaryFolder().getChildFile ("Before");
    ASSERT_TRUE (installed.copyFileTo (before));
    // The contents are noted before the id is taken out of the file. After that neither the
    // product nor the file has an id, and the place alone leads to the texture.
    texture.contents = K4LibraryManager::textures().contentsOf (installed);
    texture.fileUniqueId.clear();
    PresetUtilities::ChangeInfo (installed, [] (auto& info) { info.removeAttribute ("UniqueID"); });
    K4LibraryManager::textures().Reload();
    EXPECT_EQ (texture.findPackage(), installed);
    // Puts the file with its id back, for the tests that follow.
    ASSERT_TRUE (before.copyFileTo (installed));
    K4LibraryManager::textures().Reload();
}

// Nobody looks for the media of layers that the item doesn't have. What such a one names would be drawn, and it can be any file of the user's.
TEST_F (Sources, AreNeverThoseThatAListNames)
{
    const File passport (test::temporaryFolder().getChildFile ("passport.png"));
    // A layer knows just the id of its source; the source itself is kept by the one shared
    // Project.
    const auto sourceOf = [] (KvItemSettings& settings) -> Source&
    {
        auto& layers = *dynamic_cast<KvVideoItemSettings&> (settings).composition;
        return *Project::GetInstance().GetSourceWithId (layers.GetLayerAt (0)->GetSourceId());
    };

    for (const auto& [line, volume] : { std::pair (kAnimbench, "Animbench Demo"), std::pair (kGrainbench, "Grainbench Demo") })
    {
        take (line, volume);
        // Changed before writing, so the list really names the file of the user.
        sourceOf (*item->itemSettings).file = passport;

        juce::MemoryOutputStream list;
        String message;
        ASSERT_TRUE (item->itemSettings->writeSettingsToFile (list, true, nullptr));
        juce::MemoryInputStream in (list.getData(), list.getDataSize(), false);
        // Read into new settings: the old ones still have the path, and a check on them would say
        // nothing about the loading.
        const auto read = KvFacadeFactory::getInstance()->getFacadeByType (line)->getDefaultItemSettingsForUserPrefs();
        ASSERT_TRUE (read->readSettingsFromFile (in, message, true, line)) << volume << message;
        EXPECT_NE (sourceOf (*read).file, passport) << volume;
    }
}

TEST_F (Sources, OfATextureFindTheirLayerThoughADamagedListHasNone)
{
    auto& texture = dynamic_cast<GbkProductData&> (take (kGrainbench, "Grainbench Demo"));
    auto& settings = dynamic_cast<GBKSettings&> (*item->itemSettings);
    juce::MemoryOutputStream list;
    ASSERT_TRUE (settings.writeSettingsToFile (list, true, nullptr));
    std::string stored ((const char*) list.getData(), list.getDataSize());
    // Without a layer in the list the loop below would change nothing, and the test would pass for
    // no reason.
    ASSERT_NE (stored.find ("<LAYER "), std::string::npos);

    // Turns "LAYER" into "PAYER" in opening and closing tags alike, so the text stays well-formed
    // and as long as it was. Each search starts from the front and still ends, as a changed place
    // isn't found again.
    for (auto at = stored.find ("LAYER"); at != std::string::npos; at = stored.find ("LAYER"))
        stored[at] = 'P';

    juce::MemoryInputStream in (stored.data(), stored.size(), false);
    juce::String message;
    ASSERT_TRUE (settings.readSettingsFromFile (in, message, true, kGrainbench));
    // Here the layer comes back, made from the product and named after it. The reading alone
    // succeeds without one.
    settings.wasReadFromList (texture);
    ASSERT_NE (settings.composition->GetLayerAt (0), nullptr);
    EXPECT_EQ (settings.composition->GetLayerAt (0)->name, texture.itemId);
}

TEST_F (Sources, OfATextureFollowItsCanvasInALoadedListUnlessTheUserPlacedIt)
{
    take (kGrainbench, "Grainbench Demo");
    const auto layerOf = [] (const KvBatchItemDS& shown) { return dynamic_cast<GBKSettings&> (*shown.itemSettings).composition->GetLayerAt (0); };

    for (const double place : { 0.0, 90.0 })
    {
        // A layer in the middle counts as not placed, and is fitted to the canvas on loading. One
        // moved by 90 keeps its actual size.
        layerOf (*item)->transformation.position.value.x = place;
        const auto loaded = saveAndLoad (*item);
        EXPECT_EQ (LayerUserData::of (*layerOf (*loaded))->scaleType, place == 0 ? kAutoScaleToCanvas : kActualSize);
    }
}

// The volume of a texture is another edition here, or is only installed later.
TEST_F (Sources, OfABlendHaveTheSizeThatItWasMadeFor)
{
    const auto& texture = dynamic_cast<GbkProductData&> (take (kGrainbench, "Grainbench Demo"));
    auto& settings = dynamic_cast<GBKSettings&> (*item->itemSettings);
    const auto widthOfSource = [&]
    {
        return Project::GetInstance().GetSourceWithId (settings.composition->GetLayerAt (0)->GetSourceId())->width;
    };
    const auto preset = settings.GetXmlElementFor();
    auto& stored = *preset->getChildByName ("SOURCE_INFO_STRUCTURE")->getChildByName ("INFO_STRUCTURE")->getFirstChildElement();
    // There is no version 7 in the catalog. The size then comes from the edition that is there.
    stored.setAttribute ("volumeVersion", "7");
    settings.LoadPresetXml (*preset);
    EXPECT_EQ (widthOfSource(), texture.width);

    const auto rename = [] (const char* from, const char* to)
    {
        // The first question mark is the new name and the second the old one, hence to before
        // from.
        return KorvaneDB::execute ("UPDATE All_Products_Table SET volumeName = ? WHERE volumeName = ?", to, from);
    };
    ASSERT_TRUE (rename ("Grainbench Demo", "Away"));
    settings.LoadPresetXml (*preset);
    // With the volume gone from the catalog there is no size to be had, and the source gets a
    // width of 1 until one is found.
    EXPECT_EQ (widthOfSource(), 1);
    ASSERT_TRUE (rename ("Away", "Grainbench Demo"));
    settings.setPreviewPath (texture);
    EXPECT_EQ (widthOfSource(), 1) << "the catalog is asked again only after an install";
    // This counter tells that the catalog has changed. Without a new value, setPreviewPath() keeps
    // to its earlier answer.
    ++libraryChanges;
    settings.setPreviewPath (texture);
    EXPECT_EQ (widthOfSource(), texture.width);

    // One of the user's own, of which the catalog doesn't know, may lack its size.
    auto own = texture;
    own.itemId = "Oak";
    own.catalogFolder = "/home/me/Oak.tzTexture";
    // A width of 0 mustn't keep the texture from being applied.
    own.width = 0;
    settings.applySettingsFromProductData (own);
    EXPECT_EQ (settings.getTexture (*settings.composition->GetLayerAt (0))->catalogFolder, own.catalogFolder);
}

// A blend can be a stranger's, and say that one of its textures is any file.
TEST_F (Sources, OfABlendLieInItsPackagesAlone)
{
    take (kGrainbench, "Grainbench Demo");
    auto& settings = dynamic_cast<GBKSettings&> (*item->itemSettings);
    const auto& layer = *settings.composition->GetLayerAt (0);
    const auto sourceOf = [] (const Layer& shown) { return Project::GetInstance().GetSourceWithId (shown.GetSourceId()); };
    sourceOf (layer)->file = File ("/home/ann/passport.png");
    auto preset = settings.GetXmlElementFor();
    // Makes sure that the saved layer names the file, or its absence after loading would prove
    // nothing.
    ASSERT_TRUE (preset->toString().contains ("passport"));
    // Without this part the preset doesn't say which texture belongs to the layer, so the path in
    // the layer is all that is left to go by.
    preset->deleteAllChildElementsWithTagName ("SOURCE_INFO_STRUCTURE");

    settings.LoadPresetXml (*preset);
    // The layer still gets a source, as other code looks it up by its id. Just its file is empty.
    ASSERT_NE (sourceOf (*settings.composition->GetLayerAt (0)), nullptr);
    EXPECT_EQ (sourceOf (*settings.composition->GetLayerAt (0))->file, File());
}

TEST_F (Sources, OfLayeredDocumentsArentWhatALinkOnTheirDiscLeadsTo)
{
    const auto& picture = dynamic_cast<KvQuilloraProductData&> (take (kChapelvine, "Chapelvine Demo"));
    const auto disc = test::temporaryFolder(), key = test::temporaryFolder().getChildFile ("id_rsa");
    const auto wanted = picture.getSourceFile (disc.getFullPathName());
    // For a missing file the path is returned nevertheless. The empty result below is thus the
    // refusal of the link, not of a file that isn't there.
    ASSERT_TRUE (wanted.isAChildOf (disc)) << "to tell what is missing";
    // The key is the receiver and so the target: the link gets the name of the wanted document and
    // leads to the key.
    ASSERT_TRUE (key.create() && wanted.getParentDirectory().createDirectory() && key.createSymbolicLink (wanted, true));
    EXPECT_EQ (picture.getSourceFile (disc.getFullPathName()), File());
}

TEST_F (Sources, OfLayeredDocumentsAreAskedForOnTheirOwnDisc)
{
    auto& picture = take (kChapelvine, "Chapelvine Demo");
    // The product has the disc of the flattened picture, 7, while its layered document is on disc
    // 1.
    picture.discNumber = 7;    // of the flattened picture
    auto& settings = dynamic_cast<KvQuilloraSettings&> (*item->itemSettings);

    for (const auto& [wantsDocument, disc] : { std::pair (true, "1"), std::pair (false, "7") })
    {
        settings.copyPSD = wantsDocument;
        // The queue's list of discs and the question of the finder come from different calls and
        // have to name the same disc.
        EXPECT_EQ (KvFacadeFactory::getInstance()->getFacadeByType (kChapelvine)->getNeededDisc (*item).name,
                   "Chapelvine Demo Disc " + String (disc));
        EXPECT_EQ (finder.find (*item), "Please Insert Chapelvine : Chapelvine Demo Disc " + String (disc));
    }
}

TEST_F (Sources, OfInstalledFontsAreOnNoDisc)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kTzFonts);
    // The fonts use the first item of their volume, so take() with its last one doesn't fit here.
    item = facade.forBatchList (list (facade, "Tz Fonts Demo", "1")->getFirst()->createCopy());
    addSettings (facade, *item);
    // There is no disc of this name, so a finder that looked for one would have to ask for it.
    item->productData->discId = "GONE_D01";
    EXPECT_EQ (finder.find (*item), "");
}

TEST_F (Sources, OfTheWithdrawnDiscOfEffectsAreFoundOnTheNewOne)
{
    constexpr auto volume = "Noisewell III";
    const auto addVersion = [] (const char* version, VolumeState state, const char* disc, const char* folder)
    {
        addItem (addCategory (addVolume (kNoisewell, volume, version, state), folder, { { "discId", disc }, { "discNumber", 5 } }),
                 { "WIND", "Wind" });
    };

    // The same sound in two editions: the old disc has it in "Air", the new one in "Weather". The
    // second version starts as superseded, so the catalog leads to the old disc.
    addVersion ("1", kVolumeCatalogued, "NWX_V03D05D", "Air");
    addVersion ("2", kVolumeSuperseded, "NWX_V03D05D_V2", "Weather");
    item = KorvaneDB::getBatchItems (kNoisewell, volume, "1", "WIND");
    ASSERT_NE (item->productData, nullptr);
    const String oldDisc = "Please Insert Noisewell : Noisewell III Disc 5";
    EXPECT_EQ (finder.find (*item), oldDisc);

    drives.getChildFile ("NWX_V03D05D_V2/Weather/WIND.wav").create();
    // The answers are used in order: the first search gets a Cancel, the second an OK.
    ModalAnswers answers { { ModalAnswers::click ("Cancel"), ModalAnswers::click ("OK") } };
    // After a Cancel the old disc is asked for as before, and the catalog stays untouched.
    EXPECT_EQ (finder.find (*item), oldDisc);
    EXPECT_EQ (KorvaneDB::getQuilloraVolumeState (volume, "2"), kVolumeSuperseded);

    // With an OK the sound is found on the new disc although its folder has another name there,
    // and the second version becomes the catalogued one.
    EXPECT_EQ (finder.find (*item), "");
    EXPECT_EQ (File (finder.getRoot()).getFileName(), "NWX_V03D05D_V2");
    EXPECT_EQ (KorvaneDB::getQuilloraVolumeState (volume, "2"), kVolumeCatalogued);

    // The list of discs has no product beside it, as questions do.
    const auto renewed = KorvaneDB::getBatchItems (kNoisewell, volume, "2", "WIND");
    EXPECT_EQ (KvFacadeFactory::getInstance()->getFacadeByType (kNoisewell)->getNeededDisc (*renewed).name,
               "Noisewell III Disc 5 (Version 2)");

    // Of an old list, where only the second version was ever installed
    ASSERT_TRUE (KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE volumeName = ? AND version = '1'", volume));
    ASSERT_TRUE (KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = 1 WHERE volumeName = ?", volume));
    // The item asks for a version that the catalog no longer has. It has to count as valid all the
    // same, and to keep the version it was saved with.
    renewed->productData->volumeVersion = "1";
    EXPECT_TRUE (renewed->productData->isValidBatchItem());
    EXPECT_EQ (renewed->productData->volumeVersion, "1");
}

TEST_F (Sources, OfEffectsThatCameWithoutADiscMustBeInstalled)
{
    const auto folder = test::temporaryFolder();
    // The volume has a folder of its own in the catalog instead of a disc that could be inserted.
    const auto volume = addVolume (kNoisewell, "Bought", "1", kVolumeOwned,
                                   { { "previewDiscId", "NWX_WEB" }, { "newProductName", "Noisewell Downloads" },
                                    { "catalogFolder", folder.getFullPathName() } });
    addItem (addCategory (volume, "Air", { { "discId", "NWX_WEB" } }), { "WIND", "Wind" });
    item = KorvaneDB::getBatchItems (kNoisewell, "Bought", "1", "WIND");
    // As there is no disc to ask for, the text asks for an install instead.
    EXPECT_EQ (finder.find (*item), "Please install Source");

    // The file lies in the volume's folder under the name of its category, and that is enough to
    // find it.
    folder.getChildFile ("Air/WIND.wav").create();
    EXPECT_EQ (finder.find (*item), "");
}
