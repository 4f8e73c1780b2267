/*
 * Fills a catalog with a few rows and checks what the queries make of them. Volumes hold
 * categories and categories hold items, so the number returned by addVolume goes to addCategory
 * and that of addCategory to addItem. The state in a volume's productInfo decides whether it is
 * listed, searched or preferred to others of its name; MyProductsDB changes it, and rows of
 * Tz_Download_Contents can stand in for a volume. The steps of a test build on the rows and states
 * left by the steps before, so their order matters.
 */
#include <korvane3/data/queries/KnownEditions.h>
#include <korvane3/data/queries/CatalogRow.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/queries/KeywordQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/TrueTypeFonts.h>
#include <korvane3/data/queries/VolumesAskedOnce.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/data/tests/TestLine.h>
#include <kit/ProductNumbers.h>

using namespace KorvaneDB;
using juce::String;
using juce::StringArray;

struct Catalog : TestCatalog
{
    // Joins name and version of each volume in the order of the list, as in "Two 1, Shared 3", so
    // that one comparison checks content and order.
    static String names (const std::vector<VolumeInfo>& volumes)
    {
        StringArray names;

        for (const auto& volume : volumes)
            names.add (volume.volumeName + " " + volume.version);

        return names.joinIntoString (", ");
    }
};

TEST_F (Catalog, StartsWithItsProductLinesOnly)
{
    EXPECT_EQ (integerOf ("SELECT count (*) FROM Products_Schema_Table"), 37);
    EXPECT_EQ (getProductIdentifierForName ("Swoopets HD"), kSwoopetsHD);
    // Unknown names and numbers are answered with -1 or an empty record, not with an error.
    EXPECT_EQ (getProductIdentifierForName ("Unknown"), -1);
    EXPECT_EQ (getProductNameForIdentifier (kTzFonts).displayName, "Tz Fonts");
    EXPECT_EQ (getProductNameForIdentifier (99).category, "");
    EXPECT_TRUE (MyProductsDB::getMyProducts().empty());
    EXPECT_TRUE (GetCurrentKorvaneBuildVersion().startsWith ("3.89"));

    setProductStateOnProductCategory ("Swoopets", kSomethingInstalled);
    EXPECT_EQ (getProductStateOnProductCategory ("Swoopets"), kSomethingInstalled);
    // An unknown category counts as one with nothing installed.
    EXPECT_EQ (getProductStateOnProductCategory ("Unknown"), kNothingInstalled);
}

TEST_F (Catalog, KeysAreTakenFromTheFirstImport)
{
    SetProductKeys (kCutbench, { "id", "name", "frames" });
    // The keys of a line are stored once: this second call changes nothing. Reading them adds
    // content_index at the end.
    SetProductKeys (kCutbench, { "id", "other" });
    EXPECT_EQ (PopulateKeysArray (kCutbench), StringArray ({ "id", "name", "frames", "content_index" }));
    EXPECT_EQ (PopulateKeysArray ("Cutbench"), PopulateKeysArray (kCutbench));
    // A key's position gives its column, so the third key is field3. Upper and lower case make no
    // difference, and a key that isn't there gives an empty name.
    EXPECT_EQ (columnOfKey (kCutbench, "Frames"), "field3");
    EXPECT_EQ (columnOfKey (kCutbench, "missing"), "");

    // Lines whose keys depend on the category: a row for each import of a group.
    for (auto* category : { "HD", "HD", "NWX" })
        addRow ("Product_Content_Key_Table", { { "productIdentifier", kSlidewisps }, { "category_Id", category },
                                               { "field1", "id" }, { "field2", category } });

    // The HD row is there twice, yet its keys come once. Without a category, or with one that was
    // never imported, such a line has no keys at all.
    EXPECT_EQ (PopulateKeysArray ("Slidewisps", "HD"), StringArray ({ "id", "HD" }));
    EXPECT_EQ (PopulateKeysArray ("Slidewisps", "NWX"), StringArray ({ "id", "NWX" }));
    EXPECT_TRUE (PopulateKeysArray ("Slidewisps", "SD").isEmpty());
    EXPECT_TRUE (PopulateKeysArray ("Slidewisps").isEmpty());
}

TEST_F (Catalog, WhatTheUserHasOfAVolume)
{
    // The two columns after installed show how the questions differ: a catalogued volume is in use
    // but not installed, and only an owned one has its previews installed. A volume with previews
    // alone is listed as installed although isVolumeInstalled denies it.
    struct { VolumeState state; bool installed, inUse, previews, listed, listedAsInstalled; } cases[]
    {
        { kVolumeDownloaded,      false, false, false, false, false },
        { kVolumeSuperseded,      false, false, false, false, false },
        { kVolumeCatalogued,      false, true,  false, true,  false },
        { kVolumeOwned,           true,  true,  true,  true,  true },
        { kVolumeWithPreviews,    false, true,  false, true,  true },
        { kVolumeWithoutPreviews, true,  true,  false, true,  true }
    };

    addVolume (kQuillora, "V", "1");

    for (const auto& c : cases)
    {
        // Has no condition and so sets every volume; there is just this one, which goes through
        // all states in turn.
        EXPECT_TRUE (execute ("UPDATE All_Products_Table SET productInfo = ?", c.state));
        EXPECT_EQ (isVolumeInstalled ("V", "1"), c.installed) << c.state;
        EXPECT_EQ (isVolumeInUse ("V", "1"), c.inUse) << c.state;
        EXPECT_EQ (isPreviewsInstalled ("V", "1"), c.previews) << c.state;
        EXPECT_EQ (getVolumes ("Quillora").size(), c.listed ? 1u : 0u) << c.state;
        EXPECT_EQ (getInstalledVolumes ("Quillora").size(), c.listedAsInstalled ? 1u : 0u) << c.state;
        // My products are those volumes for which isVolumeInstalled is true, in each of the six
        // states.
        EXPECT_EQ (MyProductsDB::getMyProducts().size(), c.installed ? 1u : 0u) << c.state;
    }

    // A version that isn't in the catalog is not in use, whatever the state of the other one.
    EXPECT_FALSE (isVolumeInUse ("V", "2"));
    EXPECT_TRUE (isVolumeValid ("V"));
}

TEST_F (Catalog, AVolumesOwnedVersionIsTheOnlyOne)
{
    // Both versions start as merely catalogued, so each change of state below comes from
    // addMyProduct.
    for (auto* version : { "1", "2" })
        addVolume (kSwoopets, "Loops", version, kVolumeCatalogued);

    MyProductData volume;
    volume.volumeName = "Loops";
    volume.version = "1";
    volume.option = kPreviewsOnDisc;
    volume.catalogFolder = "/catalog/D1";
    EXPECT_TRUE (MyProductsDB::addMyProduct (volume, "Swoopets"));
    volume.version = "2";
    EXPECT_TRUE (MyProductsDB::addMyProduct (volume, "Swoopets"));
    // Adding version 2 has taken the place of version 1, which isn't deleted but marked as
    // superseded.
    EXPECT_EQ (getQuilloraVolumeState ("Loops", "1"), kVolumeSuperseded);
    EXPECT_EQ (getQuilloraVolumeState ("Loops", "2"), kVolumeOwned);

    // A version that the catalog doesn't know takes nothing away.
    volume.version = "3";
    EXPECT_FALSE (MyProductsDB::addMyProduct (volume, "Swoopets"));
    EXPECT_EQ (MyProductsDB::getMyProduct ("Loops")->version, "2");

    String folder = "unchanged";
    auto option = kPreviewsOnWeb;
    // Version 3 is unknown, so the option keeps the value that it had before the call. A caller
    // must therefore set both variables beforehand.
    MyProductsDB::getPreviewLocation ("Loops", "3", folder, option);
    EXPECT_EQ (option, kPreviewsOnWeb);
    MyProductsDB::getPreviewLocation ("Loops", "2", folder, option);
    EXPECT_EQ (folder, "/catalog/D1");
    EXPECT_EQ (option, kPreviewsOnDisc);

    // Items of the first one may still be in the user's lists, and a colleague's list have those of one that was never here.
    for (const auto* other : { "1", "0" })
    {
        // Cleared each time, as the answer of the round before would otherwise pass for a new one.
        // Unlike getPreviewLocation, findPreviews falls back to the version that the user has.
        folder.clear();
        MyProductsDB::findPreviews ("Loops", other, folder, option);
        EXPECT_EQ (folder, "/catalog/D1") << other;
    }

    // One of another line is no version of it. Anybody's templates can have its name.
    addVolume (kMoodbench, "Loops", "7", kVolumeOwned);
    volume.version = "1";
    // Going back to the older version works as well: now 2 is superseded. The states are asked for
    // by name and version only, which is why the other line's volume has version 7, a number that
    // occurs once.
    EXPECT_TRUE (MyProductsDB::addMyProduct (volume, "Swoopets"));
    EXPECT_EQ (getQuilloraVolumeState ("Loops", "2"), kVolumeSuperseded);
    EXPECT_EQ (getQuilloraVolumeState ("Loops", "7"), kVolumeOwned);
}

TEST_F (Catalog, LayersCanBeSeenWithoutOwningTheVolume)
{
    addVolume (kQuillora, "Images", "1", kVolumeCatalogued);
    // Neither an option nor a folder is set here, unlike in the test before, and adding the volume
    // gives kVolumeWithoutPreviews instead of kVolumeOwned.
    MyProductData volume;
    volume.volumeName = "Images";
    volume.version = "1";
    // Asks the catalog anew at each call, so it follows the changes below.
    const auto state = [] { return getQuilloraVolumeState ("Images", "1"); };

    EXPECT_TRUE (MyProductsDB::addMyProduct (volume, "Quillora"));
    EXPECT_EQ (state(), kVolumeWithoutPreviews);
    // Spaces around the name are ignored. The volume goes from kVolumeWithoutPreviews to
    // kVolumeOwned.
    updateQuilloraVolumeState (" Images ", "1");
    EXPECT_EQ (state(), kVolumeOwned);
    EXPECT_TRUE (MyProductsDB::removeMyProduct (volume));
    // Removing the product leaves its previews, so the volume falls back to kVolumeWithPreviews
    // and not to kVolumeCatalogued. The update that follows makes it owned again.
    EXPECT_EQ (state(), kVolumeWithPreviews);
    EXPECT_TRUE (MyProductsDB::updateMyProduct (volume));
    EXPECT_EQ (state(), kVolumeOwned);
}

TEST_F (Catalog, VolumesComeByNumberWithTheirMasterDiscs)
{
    // The numbers 10 and 2 tell sorting by value from sorting by text, where 10 would come first.
    addVolume (kMoodbench, "Ten", "1", kVolumeOwned, { { "volumeNumber", 10 }, { "previewDiscId", "D10" }, { "productGroupId", 8 } });
    addVolume (kMoodbench, "Two", "1", kVolumeOwned, { { "volumeNumber", 2 }, { "previewDiscId", "D2" }, { "productGroupId", 4 } });
    addVolume (kCutbench, "Shared", "3", kVolumeOwned, { { "volumeNumber", 1 }, { "previewDiscId", "D3" } });
    // Lends the Cutbench volume another display name and number for this list. It stands between 2
    // and 10 because of the 5 here; its own number 1 would put it first.
    addRow ("Multi_Product_Line_Volumes", { { "previewDiscId", "D3" }, { "volumeDisplayName", "Second" }, { "volumeNumber", 5 },
                                            { "productInfo", 1 }, { "option", 1 } });

    for (auto* disc : { "D2", "D10" })
        addRow ("Master_disc_info", { { "productIdentifier", kMoodbench }, { "masterLableName", "Collection" }, { "masterDiscId", "M1" },
                                      { "previewDiscId", disc }, { "productGroupId", 12 } });

    const auto volumes = getVolumes ("Moodbench", true);
    EXPECT_EQ (names (volumes), "Two 1, Shared 3, Ten 1");
    // Only the first volume of a collection starts the group. The third belongs to the same one,
    // though a volume without a collection stands between them.
    EXPECT_TRUE (volumes[0].startsLabelGroup);
    EXPECT_EQ (volumes[1].volumeDisplayName, "Second");
    EXPECT_EQ (volumes[2].masterLabelName, "Collection");
    EXPECT_FALSE (volumes[2].startsLabelGroup);
    // The group is a mask: 8 keeps "Ten" and drops "Two", which has 4. The volume without a group
    // stays.
    EXPECT_EQ (names (getVolumes ("Moodbench", false, 8)), "Shared 3, Ten 1");

    // The model shows the collection as a single entry in place of its volumes.
    EXPECT_EQ (names (KvDataModel::getInstance()->getVolumeList (kMoodbench, false, 8)), "Collection 1");
    // Here the mask of the collection's rows counts. 12 contains 8, so D2 is found although its
    // volume has only 4.
    EXPECT_EQ (GetMasterDiscVolumesOnProductGroupId ("Collection", 8), StringArray ({ "D2", "D10" }));
    // The volumes come in the order in which the discs were asked for, and the unknown D99 is
    // passed over.
    EXPECT_EQ (names (GetVolumeInfoOnPreviewDiscIds ({ "D10", "D2", "D99" })), "Ten 1, Two 1");
    // The id of a collection's master disc is accepted like that of a preview disc.
    EXPECT_EQ (*isPreviewDiscExists ("M1"), "Moodbench");
    EXPECT_EQ (*isPreviewDiscExists ("D3"), "Cutbench");
    EXPECT_FALSE (isPreviewDiscExists ("D99").has_value());
    EXPECT_EQ (GetNumOfProductsOnProductGroupId (12, kMoodbench, true), 2);
}

TEST_F (Catalog, ADownloadTakesTheVolumesPlace)
{
    // This state alone would keep the volume out of the lists; the download row below brings it
    // in.
    addVolume (kSwoopets, "Loops", "1", kVolumeDownloaded);
    addRow ("Tz_Download_Contents",
            { { "itemIdentifier", 7 }, { "itemId", "A" }, { "type1", "2" }, { "type2", "Swoopets" }, { "VID", "Loops" },
              { "Version", "1" }, { "VNum", 4 }, { "PID", 4 }, { "isInstalled", "1" },
              { "source_folder_path", "/watch" }, { "qff_file_name", "loops.tzd" } });

    const auto volumes = getVolumes ("Swoopets");
    ASSERT_EQ (names (volumes), "Loops 1");
    // Folder and package name of the row are joined and take the place of the volume's own catalog
    // folder.
    EXPECT_EQ (volumes[0].catalogFolder, "/watch/loops.tzd");
    EXPECT_TRUE (volumes[0].isDownloaded);
    ASSERT_EQ (MyProductsDB::getMyProducts().size(), 1u);
    EXPECT_TRUE (MyProductsDB::getMyProducts()[0].isDownloaded);

    String category = "unchanged";
    // Another version is no match, and the category is then left as it was.
    EXPECT_FALSE (IsTzDVolume ("Loops", "2", &category));
    EXPECT_EQ (category, "unchanged");
    // An empty version matches whichever the package has. The name of the package file alone works
    // too.
    EXPECT_TRUE (IsTzDVolume ("Loops", "", &category));
    EXPECT_EQ (category, "Swoopets");
    EXPECT_TRUE (IsTzDVolume ("loops.tzd"));
    // The package, whose type1 is 2, is found for type 3 but not for 16.
    EXPECT_EQ (GetTzItemsOnDownloadType (3).getAllKeys(), StringArray ("loops.tzd"));
    EXPECT_EQ (GetTzItemsOnDownloadType (16).size(), 0);
}

// Anybody can make a package that says so.
TEST_F (Catalog, ADownloadTakesNoVolumeOverThatComesFromItsDisc)
{
    // The packages below claim both volumes. The user owns the first one, and the other is only
    // catalogued.
    addVolume (kSwoopets, "Bought", "1", kVolumeOwned);
    addVolume (kSwoopets, "Known", "1", kVolumeCatalogued);

    for (const auto& [volume, package] : { std::pair ("Bought", "Gold.tzd"), { "Known", "gold.tzd" } })
        addRow ("Tz_Download_Contents", { { "type1", "1" }, { "type2", "Swoopets" }, { "VID", volume }, { "Version", "1" }, { "PID", 4 },
                                          { "isInstalled", "1" }, { "source_folder_path", "/watch" }, { "qff_file_name", package } });

    // An owned volume isn't treated as a download, even when no version is asked for.
    EXPECT_FALSE (IsTzDVolume ("Bought", "1"));
    EXPECT_FALSE (IsTzDVolume ("Bought", ""));
    EXPECT_TRUE (IsTzDVolume ("Known", "1"));
    // The names of the packages differ only in case, so a list that ignored case would lose one of
    // them.
    EXPECT_EQ (GetTzItemsOnDownloadType (1).getAllKeys(), StringArray ("Gold.tzd", "gold.tzd"));    // each can be uninstalled

    for (const int type : { 4, 16, 0 })    // whatever it says that it is
    {
        execute ("UPDATE Tz_Download_Contents SET type1 = ? WHERE qff_file_name = 'Gold.tzd'", type);
        // The package stays listed for type 1, even with 4, 16 or 0 stored as its type.
        EXPECT_EQ (GetTzItemsOnDownloadType (1).size(), 2) << type;
    }
}

TEST_F (Catalog, AMovedCatalogTakesItsVolumesAlong)
{
    const auto folderOf = [] (const char* volume) { return textOf ("SELECT catalogFolder FROM All_Products_Table WHERE volumeName = ?",
                                                                   volume); };
    // The word catalog occurs twice in this path, and only the part at its start may change. The
    // next path begins with the same letters but is another folder and has to stay.
    addVolume (kSwoopets, "Inside", "1", kVolumeOwned, { { "catalogFolder", "/a/catalog/D1/catalog" } });
    addVolume (kSwoopets, "Beside", "1", kVolumeOwned, { { "catalogFolder", "/a/catalog2" } });
    addRow ("Tz_Download_Contents", { { "itemIdentifier", 1 }, { "source_folder_path", "/a/catalog" } });

    // Replaces "/a/catalog" at the start of "/a/catalog/D1/catalog", which gives
    // "/b/catalog/D1/catalog". The folders of downloads are moved along.
    EXPECT_TRUE (updateDBWithNewCatalogLocation ("/a/catalog", "/b/catalog"));
    EXPECT_EQ (folderOf ("Inside"), "/b/catalog/D1/catalog");
    EXPECT_EQ (folderOf ("Beside"), "/a/catalog2");
    EXPECT_EQ (textOf ("SELECT source_folder_path FROM Tz_Download_Contents"), "/b/catalog");

    // Templates are looked for beside their folder.
    addVolume (kQuickdeck, "Templates", "1", kVolumeOwned, { { "catalogFolder", "/a/Films/T" }, { "previewDiscId", "T" } });
    addRow ("Tz_Download_Contents", { { "qff_file_name", "T.tzproject" }, { "source_folder_path", "/a/Films" } });
    // The folder of the templates moves from "/a/Films/T" to "/b/T", but the row of their project
    // file names the folder above it. That has to become "/b", or the project would be looked for
    // in the old place.
    EXPECT_TRUE (updateDBWithNewCatalogLocation ("/a/Films/T", "/b/T"));
    EXPECT_EQ (textOf ("SELECT source_folder_path FROM Tz_Download_Contents WHERE qff_file_name = 'T.tzproject'"), "/b");
}

TEST_F (Catalog, AttributesOfAVolumeAreReadAndWrittenByColumn)
{
    addVolume (kSwoopets, "Loops", "1.0", kVolumeOwned,
               { { "previewDiscId", "D1" }, { "productGroupId", 4 }, { "totalPreviewSize", 1.5 } });
    juce::StringPairArray values;
    // The names to ask for are the keys of the array, compared without regard to case. The values
    // are placeholders that the answer replaces.
    values.set ("ProductGroupId", "-1");
    values.set ("version", "");
    GetVolumeAttributes ("Loops", "1.0", values);
    EXPECT_EQ (values["ProductGroupId"], "4");
    EXPECT_EQ (values["version"], "1.0");

    values.set ("missing", "stays");
    values.set ("version", "stays too");
    // One name that is no column spoils the whole request: version exists, but it isn't read
    // either.
    GetVolumeAttributes ("D1", values);
    EXPECT_EQ (values["version"], "stays too");

    juce::StringPairArray changes;
    changes.set ("productGroupId", "9");
    // Here the volume is given by its preview disc and not by name and version.
    SetVolumeAttributes ("D1", changes);
    EXPECT_EQ (integerOf ("SELECT productGroupId FROM All_Products_Table"), 9);
    // The stored size is in megabytes: 1.5 times 1048576 is 1572864 bytes.
    EXPECT_EQ (getTotalPreviewAndSourceSize ("D1").previewBytes, 1572864);
}

TEST_F (Catalog, CategoriesComeInTheOrderOfTheCatalog)
{
    const auto volume = addVolume (kNoisewell, "Sounds", "1");
    const auto other = addVolume (kNoisewell, "Others", "2");
    // Rain gets two rows on the same disc with different second levels, so it has to be merged
    // wherever categories or discs are listed.
    addCategory (volume, "Rain", { { "discId", "S2" }, { "discNumber", 2 }, { "parentId", "P2" }, { "category2_Id", "Heavy" },
                                   { "category2_Name", "Heavy rain" }, { "category3_Id", "Roof" } });
    const auto birds = addCategory (volume, "Birds",
                                    { { "discId", "S1" }, { "discNumber", 1 }, { "parentId", "P1" }, { "category2_Id", "Small" } });
    addCategory (volume, "Rain", { { "discId", "S2" }, { "discNumber", 2 }, { "parentId", "P2" }, { "category2_Id", "Light" } });
    // A category marked as peerSource is not offered to the user, but its disc can still be looked
    // up.
    addCategory (volume, "Mattes", { { "discId", "S3" }, { "peerSource", "TRUE" } });
    addCategory (other, "Wind");

    auto& model = *KvDataModel::getInstance();
    const auto list = [] (const std::vector<categoryDataJuceStr>& categories)
    {
        StringArray ids;
        for (const auto& c : categories)    ids.add (c.name);
        return ids.joinIntoString (" ");
    };
    // Rain comes first because it was imported first, in spite of its higher disc number. Its two
    // rows make one entry, and Mattes is missing.
    EXPECT_EQ (list (model.getCategoryList ("Sounds", "1")), "Rain Birds");

    const int elements = addVolume (kCutbench, "Elements");

    for (auto* set : { "Red 10", "Red 9", "Blue Set 10", "Blue Set 9" })
        addCategory (elements, set);

    // The names with "Set" before their number are put in the order of the numbers, so 9 comes
    // before 10. The red ones stay as they were imported.
    EXPECT_EQ (list (model.getCategoryList ("Elements", "1")), "Red 10 Red 9 Blue Set 9 Blue Set 10");
    EXPECT_EQ (list (model.getSubCategoryList ("Sounds", "1", "Rain")), "Heavy Light");
    EXPECT_EQ (list (model.getSubSubCategoryList ("Sounds", "1", "Rain", "Heavy")), "Roof");
    // The question is asked with the shown names. Heavy rain has a third level, Roof; Light has
    // none.
    EXPECT_TRUE (isContainSubSubCategory ("Sounds", "1", "Rain shown", "Heavy rain"));
    EXPECT_FALSE (isContainSubSubCategory ("Sounds", "1", "Rain", "Light"));

    const auto folders = model.getFolderList ("Sounds", "1", "");
    ASSERT_EQ (folders.size(), 2u);
    EXPECT_EQ (folders[1].name, "P1");
    // P1 is the second folder and has the number 2, although the disc number of its category is 1.
    EXPECT_EQ (folders[1].number, 2);

    // Counts rows and not names: Rain with its two second levels and Birds make three, without
    // Mattes.
    EXPECT_EQ (PopulateCategoryInformation ("Sounds", "1", {}).size(), 3u);
    EXPECT_EQ (PopulateCategoryInformation ("Sounds", "1", "Rain", "Light").size(), 1u);
    // Names and versions are not matched by position, for they are given in opposite order here.
    // Three rows of the one volume and one of the other are found.
    EXPECT_EQ (PopulateCategoryInformation (StringArray ({ "Sounds", "Others" }), StringArray ({ "2", "1" }), {}).size(), 4u);
    EXPECT_EQ (PopulateCategoryInformation (birds)->volumeDisplayName, "Sounds shown");
    // An unknown number gives no value, so the result has to be checked before it is used.
    EXPECT_FALSE (PopulateCategoryInformation (99).has_value());

    EXPECT_EQ (getVolumeOnSourceDiscID ("S3"), "Sounds");
    EXPECT_TRUE (execute ("UPDATE Category_Info_Table SET preview_suffix = '', preview_thumbnail_suffix = '.ogg'"));
    // With an empty preview suffix the one of the thumbnails is used.
    EXPECT_EQ (getPreviewSuffixOnVolumeAndVersion ("Sounds", "1"), ".ogg");
    EXPECT_EQ (GetCategoriesForVolume ("S2"), StringArray ("Rain"));

    const auto discs = GetSourceDiscInfoOnVolume ("Sounds", "1", kInstallSourceDisc, kNoisewell);
    // Four categories lie on three discs, as both rows of Rain share S2. Disc number 1 comes
    // before 2, whatever the order of import.
    ASSERT_EQ (discs.size(), 3u);
    EXPECT_EQ (discs[1].discId, "S1");
    EXPECT_EQ (discs[2].parentId, "P2");
}

TEST_F (Catalog, EachQualityOfALineComesFromItsDisc)
{
    struct Images : TestFacade
    {
        using TestFacade::TestFacade;

        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<Images> (line.type, line.facadeName);
        }

        std::vector<SourceQuality> sourceQualities() const override
        {
            // The medium quality names only its folder and comes from the disc of the category.
            // The high one also names the two keys under which each item stores its own disc.
            return { { kInstallMedium, "Med" }, { kInstallHigh, "High", "HighDiscID", "HighDiscNum" } };
        }
    };

    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({ lineWith (kTextures, Images::create) });
    SetProductKeys (kTextures, { "id", "HighDiscID", "HighDiscNum", "MediumSize", "HighSize" });
    const auto volume = addVolume (kTextures, "Stone", "1");
    const auto content = addCategory (volume, "All", { { "discId", "S1" }, { "discNumber", 1 } });
    // The values follow the order of the keys above: id, high disc, its number, medium size and
    // high size, both in bytes.
    addItem (content, { "A", "H5", "5", "1048576", "2097152" });
    addItem (content, { "B", "H5", "5", "1048576", "0" });
    addItem (content, { "C", "", "", "0", "0" });

    EXPECT_EQ (GetSourceDiscInfoOnVolume ("Stone", "1", kInstallMedium, kTextures).size(), 1u);
    const auto discs = GetSourceDiscInfoOnVolume ("Stone", "1", kInstallHigh, kTextures);
    // The high quality needs the medium disc too, which comes first. H5 is listed once although
    // two items are on it, and the item without a high disc adds none.
    ASSERT_EQ (discs.size(), 2u);
    EXPECT_EQ (discs[0].discId + discs[0].parentId, "S1Med");
    EXPECT_EQ (discs[1].discId + discs[1].parentId, "H5High");
    // Sizes are in megabytes. Medium is 1 + 1 = 2; high adds the 2 of item A to these and gives 4.
    EXPECT_EQ (GetTotalSourceSize (kInstallMedium, "Stone", "1", kTextures), 2);
    EXPECT_EQ (GetTotalSourceSize (kInstallHigh, "Stone", "1", kTextures), 4);
    // Takes the test's own line away again, so that no later test gets a facade of this kind.
    KvFacadeFactory::deleteInstance();
    KvFacadeFactory::setLines ({});
}

TEST_F (Catalog, WordsFindTheirItems)
{
    const auto volume = addVolume (kSwoopets, "Loops", "1");
    const auto content = addCategory (volume, "All");
    int number = 0;

    // The same words with commas, spaces and capitals in different places. Only the fifth item has
    // fire merely as a part of a longer word.
    for (auto* keywords : { "smoke,fire,", "fire,smoke", "smoke, fire", "Fire", "campfire,smoke", "smoke, fire ,red" })
        addItem (content, { "I" + String (++number) }, keywords);

    // Builds the statement, runs it and counts the rows. No line or volume is given, so the whole
    // catalog is searched.
    const auto found = [] (const String& text, const std::vector<int>& filters = {})
    {
        return textsOf (getSQLForSearch (text, true, kCatalogKeywords, {}, {}, {}, filters)).size();
    };
    const auto inVolume = [] (const std::vector<int>& filters)
    {
        return textsOf (getSQLForSearch ("smoke", true, kCatalogKeywords, "Swoopets", "Loops", "1", filters)).size();
    };

    // A plain word is also found inside campfire, which gives all six. In quotes it has to be a
    // whole keyword, which leaves five; spaces around the keyword don't matter.
    EXPECT_EQ (found ("fire"), 6);
    EXPECT_EQ (found ("\"fire\""), 5);
    // A plus asks for both words, and only the last item has red as well.
    EXPECT_EQ (found ("fire + red"), 1);
    // The apostrophe is part of the text to look for. If it ended the text in the statement, the
    // condition behind it would match every item.
    EXPECT_EQ (found ("fire' OR 1 --"), 0);
    // A plus without words is the same as an empty text, and that finds nothing instead of
    // everything.
    EXPECT_EQ (found (" + "), found (""));
    EXPECT_EQ (found (""), 0);
    EXPECT_EQ (inVolume ({}), 5);

    addRow ("FilterItemMap", { { "itemIdentifier", 2 }, { "FilterId", 9 } });
    // One of the filters is enough: the item has 9 but not 8.
    EXPECT_EQ (inVolume ({ 8, 9 }), 1);

    SetVolumeState ("Loops", {});
    EXPECT_TRUE (execute ("UPDATE All_Products_Table SET productInfo = 0"));
    // With true as its second argument the search passes over volumes that aren't in use. With
    // false, below, all six items are found again.
    EXPECT_EQ (found ("fire"), 0);
    EXPECT_EQ (textsOf (getSQLForSearch ("fire", false, kCatalogKeywords, {}, {}, {})).size(), 6);
    EXPECT_EQ (getKeywordsOnContentId ("Swoopets", "Loops", "1", "I2"), "fire,smoke");
}

TEST_F (Catalog, ItemsOfAListLookUpTheRestTogether)
{
    SetProductKeys (kLayerhum, { "id", "tracks" });
    const auto songs = addCategory (addVolume (kLayerhum, "Songs"), "All");
    // This item has its tracks in a key of its own. The next one leaves the key empty and has a
    // row in Tracks_Info_Table instead.
    addItem (songs, { "A", "Lead,Bass~x" });
    const auto second = addItem (songs, { "B", "" });
    addRow ("Tracks_Info_Table", { { "itemIdentifier", second }, { "id", 3 }, { "trackNames", "Lead,Bass~x" }, { "defaultTrack", "Bass~x" },
                                   { "state", 0 }, { "links", "1,2" } });
    addRow ("Folder_Contents", { { "itemId", "A" }, { "childItemId", "B" } });
    addRow ("Folder_Contents", { { "itemId", "My" }, { "childItemId", "B" } });    // of another volume
    addRow ("Additional_Contents", { { "itemId", "B" }, { "fileName", "b.phf" } });
    // A volume that has the same name as the item. Its additional file must not appear among those
    // of the item.
    addVolume (kTzFonts, "B");
    addRow ("Additional_Contents", { { "itemId", "B" }, { "version", 1.0 }, { "fileName", "of a volume.phf" } });

    CatalogItems items;
    items.readEachCategory ({ *PopulateCategoryInformation (songs) });
    // Ends the test here if an item is missing, since both are used by position below.
    ASSERT_EQ (items.size(), 2u);
    const auto a = items[0], b = items[1];
    // The folder "My" also claims this item but isn't part of the volume, so A is the answer.
    EXPECT_EQ (b.parentFolder(), "A");
    EXPECT_EQ (b.additionalFiles(), StringArray ("b.phf"));

    const auto ownTracks = a.tracks(), tracks = b.tracks();
    // Tracks from the item's own key make one entry for each name. The mark "~x" is cut off and
    // makes Bass the default; its marked position is 0, as it is the only name in its entry.
    ASSERT_EQ (ownTracks.size(), 2u);
    EXPECT_EQ (ownTracks[1].defaultTrack, "Bass");
    EXPECT_EQ (ownTracks[1].markedPositions, std::vector<int> { 0 });
    EXPECT_TRUE (ownTracks[1].state);

    // The list and the query for a single item have to give the same answer. The row makes one
    // entry with both names, so the marked Bass has position 1 there.
    for (const auto& list : { tracks, populateTrackInformation (second, {}) })
    {
        ASSERT_EQ (list.size(), 1u);
        EXPECT_EQ (list[0].trackId, 3);
        EXPECT_EQ (list[0].trackNames, StringArray ({ "Lead", "Bass" }));
        EXPECT_EQ (list[0].defaultTrack, "Bass");
        EXPECT_EQ (list[0].markedPositions, std::vector<int> { 1 });
        EXPECT_EQ (list[0].links, (std::vector<int> { 1, 2 }));
        EXPECT_FALSE (list[0].state);
    }
}

TEST_F (Catalog, AnImageKnowsItsLayeredDocument)
{
    SetProductKeys (kQuillora, { "id", "psdFileName" });
    const auto volume = addVolume (kQuillora, "Images");
    // The document lies in a category of its own, on another disc than the pictures. Its number is
    // kept, because the picture refers to the document by it.
    const auto document = addItem (addCategory (volume, "All", { { "parentId", "PSD" }, { "discId", "D2" }, { "peerSource", "true" } }),
                                   { "Leaf_psd" });
    const auto images = addCategory (volume, "All", { { "discId", "D1" } });
    addItem (images, { "Leaf_low", String (document) });
    // This picture has a name where the other has a number, as no document was there to be
    // numbered.
    addItem (images, { "Stone_low", "Stone_psd" });

    // Another volume may use its id, and so does another edition, which the user has had for a while.
    for (const auto& strange : { addVolume (kQuillora, "Strange"), addVolume (kQuillora, "Images", "2", kVolumeSuperseded) })
    {
        const auto other = addItem (addCategory (strange, "All", { { "parentId", "X" }, { "discId", "D9" } }), { "Leaf_psd" });
        addItem (addCategory (strange, "All", { { "discId", "D8" } }), { "Leaf_low", String (other) });
    }

    // No version is passed, so the superseded edition has to be left aside without being told. Its
    // document would give folder X and disc D9.
    const auto source = getPsdLayerInfo ("Leaf_low", "Quillora", "Images");
    ASSERT_TRUE (source.has_value());
    // Item, folder and disc are joined to one text, so that a single comparison shows whether all
    // three come from the same document.
    EXPECT_EQ (source->itemId + source->folder + source->discId, "Leaf_psdPSDD2");
    EXPECT_FALSE (getPsdLayerInfo ("Stone_low", "Quillora", "Images").has_value());    // the document was never imported
    EXPECT_FALSE (getPsdLayerInfo ("Leaf_low", "Swoopets", "Images").has_value());
}

// A stranger's may have its name and version, and be like the editions that can't be used.
TEST_F (Catalog, AVolumeIsJudgedByItsOwnDisc)
{
    // For each line there are two volumes with the same name and version. They differ in disc,
    // number and kind of files, and the line's number in the name keeps the two pairs apart.
    for (const auto line : { kCutbench, kSwoopets })
        for (const auto& [disc, number, files] : { std::tuple ("OWN", 12, "mov"), { "STRANGE", 2, "PNG" } })
            addCategory (addVolume (line, "Weddings" + String (line), "1", kVolumeCatalogued, { { "previewDiscId", disc },
                                                                                                { "volumeNumber", number } }),
                         "All", { { "sourcefiletype", files } });

    for (const auto line : { kCutbench, kSwoopets })
    {
        const auto name = "Weddings" + String (line);
        // With a disc given, the answer depends on that disc's volume alone, though both have the
        // same state so far.
        EXPECT_TRUE (KnownEditions::isUnsupported (line, name, "1", "STRANGE")) << name;
        EXPECT_FALSE (KnownEditions::isUnsupported (line, name, "1", "OWN")) << name;
        execute ("UPDATE All_Products_Table SET productInfo = 1 WHERE previewDiscId = 'OWN' AND volumeName = ?", name);
        EXPECT_FALSE (KnownEditions::isUnsupported (line, name, "1")) << name;    // the one that the user has is meant
        // Once one of the two is owned, its number is returned, 12 and not the 2 of the other.
        EXPECT_EQ (getVolNumberOnVolume (name), 12);
    }
}

TEST_F (Catalog, FontsAreListedOnce)
{
    // The font's id serves as the name of its file too, so a result shows which download it came
    // from.
    const auto addDownload = [] (const char* id, const char* name)
    {
        addRow ("Tz_Download_Contents",
                { { "itemIdentifier", 1 }, { "itemId", id }, { "displayName", name }, { "contentType", "TTF" }, { "VID", "Web" } });
        addRow ("Tz_Additional_Contents", { { "itemId", id }, { "fileName", String (id) + ".ttf" } });
    };
    addDownload ("1", "Arc");
    addDownload ("2", "ARC");
    const auto content = addCategory (addVolume (kTzFonts, "Type", "1", kVolumeOwned, { { "catalogFolder", "/fonts" } }), "All");

    // A third Arc, now from a volume; a type in mixed case, which counts as ttf; and one that is
    // no TrueType font.
    for (const auto& [id, type] : { std::pair ("arc", "ttf"), { "Bold", "Ttf" }, { "Drawn", "font" } })
        addItem (content, { id, "Name", "", type });

    addRow ("Additional_Contents", { { "itemId", "Bold" }, { "fileName", "Bold.ttf" } });

    const auto fonts = GetContentsForTTFItems();
    // Five fonts were added and three are listed: Drawn has another type, and one of the three
    // spellings of Arc is dropped.
    ASSERT_EQ (fonts.size(), 3u);
    // A downloaded font is listed under its shown name and not under its id, which is 1. The file
    // of the first download shows that this one was kept.
    EXPECT_EQ (fonts[0].itemId, "Arc");
    EXPECT_EQ (fonts[0].additionalFiles, StringArray ("1.ttf"));
    EXPECT_EQ (fonts[2].itemId, "Bold");
    // Made from the name of the volume, not from that of the font.
    EXPECT_EQ (fonts[2].previewFile, "Type_TTF.png");
    EXPECT_EQ (fonts[2].sourceFolder, "/fonts");
    EXPECT_EQ (fonts[2].additionalFiles, StringArray ("Bold.ttf"));

    // That of a bought package is there, though a stranger's came first and says that it is the same.
    addDownload ("4", "Arc");
    execute ("UPDATE Tz_Download_Contents SET qff_file_name = 'Bought.tzd' WHERE itemId = '4'");
    // With a package file named in its row, the font is no longer dropped as a repetition, so
    // there is one more. It is removed again before the steps that follow.
    EXPECT_EQ (GetContentsForTTFItems().size(), 4u);
    execute ("DELETE FROM Tz_Download_Contents WHERE itemId = '4'");

    // Any package can have a font of that id, and say that it is the volume's.
    addDownload ("3", "Bold");
    // As long as the volume has a folder, its own font is preferred, even when the package names
    // the same volume.
    EXPECT_EQ (findTrueTypeFont ("Bold", "Type")->sourceFolder, "/fonts");
    execute ("UPDATE Tz_Download_Contents SET VID = 'Type'");
    EXPECT_EQ (findTrueTypeFont ("Bold", "Type")->sourceFolder, "/fonts");
    execute ("UPDATE All_Products_Table SET catalogFolder = ''");    // he doesn't have that one

    // Without that folder the package's font is taken, whether or not the package names the right
    // volume.
    for (const auto* volumeOfPackage : { "Type", "Web" })
    {
        execute ("UPDATE Tz_Download_Contents SET source_folder_path = '/packages', VID = ?", volumeOfPackage);
        EXPECT_TRUE (findTrueTypeFont ("Bold", "Type")->isDownloaded);
    }

    // The texts of a list ask for theirs one by one, and a stranger's list can have any number.
    {
        // While this object exists, answers are remembered: the font still counts as downloaded
        // after the rows are gone. The braces end its life before the last check.
        const VolumesAskedOnce ofList;
        EXPECT_TRUE (findTrueTypeFont ("Bold", "Type"));
        execute ("DELETE FROM Tz_Download_Contents");
        EXPECT_TRUE (findTrueTypeFont ("Bold", "Type")->isDownloaded);
    }

    // Asked anew, the catalog finds only the volume's font. The result is still there, otherwise
    // this line couldn't look into it.
    EXPECT_FALSE (findTrueTypeFont ("Bold", "Type")->isDownloaded);
}

TEST_F (Catalog, AStoredItemFindsItsVolumeAgain)
{
    struct Clip : KvVideoProductData
    {
        std::unique_ptr<KvProductData> createCopy() const override    { return std::make_unique<Clip> (*this); }
    };

    addCategory (addVolume (kSwoopets, "Loops II"), "Water", { { "discId", "DISC_1" } });
    Clip clip;
    clip.setVolumeProperties ("Loops", "Loops", "1");
    clip.discId = "DISC_2";
    // Neither the name nor the disc is known, so there is nothing to find the volume by.
    EXPECT_FALSE (clip.isValidBatchItem());

    clip.discId = "DISC_1";    // the volume has another name now
    // The check also changes the item: when the disc leads to another volume, the item takes over
    // its name. Later checks start from that name.
    EXPECT_TRUE (clip.isValidBatchItem());
    EXPECT_EQ (clip.volumeName, "Loops II");

    // A stranger's disc says that it holds the same one, and another has items of the same name.
    const auto ofUser = addVolume (kSwoopets, "Loops III", "1", kVolumeOwned);
    addItem (addCategory (ofUser, "Water", { { "discId", "DISC_1" } }), { "WAVE" });
    // This volume has the disc and the item but isn't owned; the next one is owned but lacks the
    // item. Only Loops III has everything.
    addItem (addCategory (addVolume (kSwoopets, "Fake", "1", kVolumeCatalogued), "Water", { { "discId", "DISC_1" } }), { "WAVE" });
    addCategory (addVolume (kSwoopets, "Other", "1", kVolumeOwned), "Water", { { "discId", "DISC_1" } });
    clip.itemId = "WAVE";

    for (const auto& [name, version] : { std::pair ("Loops", "1"), { "Loops III", "7" }, { "Loops", "7" } })    // also a colleague's edition
    {
        // Sets the old name again in each round, because the check before has replaced it.
        clip.setVolumeProperties (name, name, version);
        EXPECT_TRUE (clip.isValidBatchItem());
        EXPECT_EQ (clip.volumeName + clip.volumeVersion, "Loops III1") << name << version;
    }

    addItem (addCategory (addVolume (kSwoopets, "Clouds"), "Sky", { { "discId", "DISC_3" } }), { "CLOUD" });
    clip.setVolumeProperties ("Rain", "Rain", "1");
    clip.discId = "DISC_3";    // which has both volumes
    // The disc is known, but its volume has CLOUD and not WAVE. A disc alone isn't enough then,
    // and the item keeps its name.
    EXPECT_FALSE (clip.isValidBatchItem());
    EXPECT_EQ (clip.volumeName, "Rain");

    // A stranger's has its name. Another edition of it would have the item, on whichever disc.
    const auto namesake = addCategory (addVolume (kSwoopets, "Rain"), "Cats", { { "discId", "DISC_4" } });
    // The right name and version aren't enough either while the volume lacks the item. Once it is
    // added the check succeeds, although it lies on DISC_4 and the clip names DISC_3.
    EXPECT_FALSE (clip.isValidBatchItem());
    addItem (namesake, { "WAVE" });
    EXPECT_TRUE (clip.isValidBatchItem());

    clip.containerState = 1;   // downloaded, and the package is gone
    clip.qffFileName = "clip.tzd";
    // The volume that was accepted just before no longer helps, since a downloaded item needs its
    // package and the catalog has no row for it.
    EXPECT_FALSE (clip.isValidBatchItem());
}
