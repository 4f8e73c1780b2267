/*
 * Fills a test catalog with volumes, categories, items and loose rows, then checks what the
 * library queries read back from it. Rows hang together by the identifiers that addVolume and
 * addCategory return, so a volume has to be added before its contents. Many rows are there to be
 * left out: other products, superseded versions, or volumes the user doesn't have. Some answers
 * also depend on the tab held by the shared KvDataModel, which the fixture clears after each test.
 */
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/data/tests/TestLine.h>
#include <kit/ProductNumbers.h>

using namespace NewKorvaneDB;
using juce::String;
using juce::StringArray;
using juce::StringPairArray;

struct LibraryQueries : TestCatalog
{
    // The model holds a plain pointer to tabs that are locals of a test body. Those are gone by
    // the time the fixture is destroyed, so the pointer has to be cleared before the next test can
    // follow it.
    ~LibraryQueries() override    { KvDataModel::getInstance()->shyProductTabInfo = nullptr; }

    // Keeps the pairs in their stored order, so one string comparison checks keys, values and
    // order together.
    static String text (const StringPairArray& pairs)
    {
        StringArray lines;

        for (const auto& key : pairs.getAllKeys())
            lines.add (key + "=" + pairs[key]);

        return lines.joinIntoString (", ");
    }
};

TEST_F (LibraryQueries, VolumesOfAProductByWhatTheUserHasOfThem)
{
    // The apostrophe and the percent sign in one name check that names reach the database as plain
    // values, since either could change the meaning of a query assembled from text.
    for (const auto& [name, state] : { std::pair ("V10 Beta", kVolumeOwned), { "V2 O'Hara 100%", kVolumeWithoutPreviews },
                                       { "Z1 Alpha", kVolumeCatalogued }, { "Old", kVolumeSuperseded }, { "Gone", kVolumeDownloaded } })
        addVolume (kUmbralets, name, "1", state, { { "previewDiscId", String (name) + " disc" } });

    addVolume (kTextures, "Other");
    // This volume is known only from its download row. It appears among the volume names but not
    // among the installed volumes.
    addRow ("Tz_Download_Contents", { { "VID", "V3 Loaded" }, { "PID", kUmbralets } });

    // The number in a name orders the volumes, not the letters: Z1 comes before V2, and V10 after
    // V3. Names without a number come first, and the volume of the other product is missing.
    EXPECT_EQ (GetVolumeNames ("Umbralets").joinIntoString (", "), "Gone, Old, Z1 Alpha, V2 O'Hara 100%, V3 Loaded, V10 Beta");
    EXPECT_TRUE (GetVolumeNames ("Unknown").isEmpty());
    EXPECT_EQ (text (GetInstalledVolumesOnProductType (kUmbralets, false)), "V10 Beta=1, V2 O'Hara 100%=1");
    // With true, the volume without previews drops out and only the owned one remains.
    EXPECT_EQ (text (GetInstalledVolumesOnProductType (kUmbralets, true)), "V10 Beta=1");
    EXPECT_TRUE (GetInstalledVolumesOnProductType (kNoProductType, false).getAllKeys().isEmpty());
}

TEST_F (LibraryQueries, LinesThatShareATypeHaveVolumesOfTheirOwn)
{
    addVolume (kTunecrate, "Crate");
    addVolume (kTunecrate, "Hum", "1", kVolumeOwned, { { "newProductName", "Venomhum" } });

    ProductTabInfo section (nullptr);
    section.productType = ProductTabInfo::section;
    auto& line = *section.childTabs.emplace_back (std::make_unique<ProductTabInfo> (&section));
    line.productType = kTunecrate;
    line.displayName = "Venomhum";
    // With no tab in view, a volume that carries a newProductName is left out of the plain product
    // type.
    EXPECT_EQ (text (GetInstalledVolumesOnProductType (kTunecrate, false)), "Crate=1");

    // The line counts whether it is in view itself or only through its section, even though it
    // isn't marked as selected in the second case. Another type, such as kSlidewisps, gets no name
    // from it.
    for (auto* inView : { &section, &line })
    {
        line.isSelected = inView == &line;
        KvDataModel::getInstance()->shyProductTabInfo = inView;
        EXPECT_EQ (text (GetInstalledVolumesOnProductType (kTunecrate, false)), "Hum=1");
        EXPECT_EQ (GetNewProductName (kSlidewisps), "");
    }

    // A line that bears the ordinary name of its type has no new product name, so its volumes are
    // the plain ones.
    line.displayName = "Tunecrate";
    EXPECT_EQ (GetNewProductName (kTunecrate), "");
}

TEST_F (LibraryQueries, WhatBelongsToAVolume)
{
    const auto older = addVolume (kGrainbench, "Grain", "1", kVolumeSuperseded), volume = addVolume (kGrainbench, "Grain", "2");

    for (const auto& [id, name, ofVolume] : { std::tuple (1, "Wood", volume), { 2, "Stone", volume }, { 3, "Rust", older } })
    {
        addRow ("Filter", { { "Id", id }, { "Name", name } });
        addRow ("VolumeFilters", { { "VolumeIdentifier", ofVolume }, { "FilterId", id } });
    }

    // Name and version together pick the volume, so Rust of version 1 is missing. An empty version
    // matches nothing rather than every version.
    EXPECT_EQ (GetFiltersOnVolume ("Grain", "2"), (std::map<String, int> { { "Stone", 2 }, { "Wood", 1 } }));
    EXPECT_TRUE (GetFiltersOnVolume ("Grain", "").empty());

    addRow ("Related_Volumes", { { "productName", "Tz Fonts" }, { "volumeName", "A" }, { "version", "1" }, { "relatedVolume", "B" } });
    TestProductData font (kTzFonts);
    font.setProductProperties (kTzFonts, "Tz Fonts", "Tz Fonts");
    font.setVolumeProperties ("A", "A", "1");
    EXPECT_TRUE (IsRelatedVolume (font, "B"));
    // The relation doesn't include the volume itself.
    EXPECT_FALSE (IsRelatedVolume (font, "A"));

    const auto content = addCategory (volume, "All", { { "discId", "D1" }, { "discNumber", 4 } });
    addCategory (volume, "More", { { "discId", "D1" }, { "discNumber", 5 } });
    // Twelve values, where index 11 becomes FIELD12 because the columns count from 1. T1 and T2
    // differ only in their id and this value.
    StringArray fields { "T1", "", "", "", "", "", "", "", "", "", "", "8" };
    addItem (content, fields);
    fields.set (0, "T2");
    fields.set (11, "1");
    addItem (content, fields);
    // Two categories share disc D1, with numbers 4 and 5; the one added first answers.
    EXPECT_EQ (GetSourceDiscNumOnDiscId ("D1"), "4");
    EXPECT_EQ (GetVolNameFromDiscId ("D1"), "Grain");
    EXPECT_EQ (GetContentsForItemId ("T2", "D1")["FIELD12"], "1");
    EXPECT_EQ (GetContentsForItemId ("T2", "D2").size(), 0);

    fields.set (11, "9");
    addItem (addCategory (addVolume (kGrainbench, "Fake", "1", kVolumeCatalogued), "All", { { "discId", "D1" } }), fields);
    EXPECT_EQ (GetContentsForItemId ("T2", "D1")["FIELD12"], "1") << "that of a volume which the user has";

    // A row with makePreviews at 0 counts as no preview job at all, so the result is empty until
    // the second row arrives.
    addRow ("Preview_Disc_Info", { { "volumeIdentifier", volume }, { "previewFolderId", "F1" }, { "makePreviews", 0 } });
    EXPECT_FALSE (GetVolTextMapToCreatePrev ("Grain", "2"));
    addRow ("Preview_Disc_Info",
            { { "volumeIdentifier", volume }, { "previewFolderId", "F2" }, { "makePreviews", 1 }, { "resX", 320 }, { "resY", 240 } });
    const auto previews = GetVolTextMapToCreatePrev ("Grain", "2");
    ASSERT_TRUE (previews);
    EXPECT_EQ (previews->previewFolderId, "F2");
    EXPECT_EQ (previews->resY, 240);
    // T2 is left out: its FIELD12 is 1, where T1 has 8.
    EXPECT_EQ (previews->itemIds, StringArray ("T1"));
}

TEST_F (LibraryQueries, RecordsOfPresetPackages)
{
    EXPECT_FALSE (UpdatePresetInfo ({}, false));
    // The flag chooses between replacing a record (false) and merging into it (true). The merge
    // below adds Desc and keeps the name and status, while the later replacement of U1 leaves
    // nothing but the new name.
    EXPECT_TRUE (UpdatePresetInfo ({ { Column_Id, "U1" }, { Column_Name, "Jo's 100%" }, { Column_status, "0" } }, false));
    EXPECT_TRUE (UpdatePresetInfo ({ { Column_Id, "U2" }, { Column_status, "1" } }, false));
    EXPECT_TRUE (UpdatePresetInfo ({ { Column_Id, "U1" }, { Column_Desc, "glows" } }, true));
    EXPECT_EQ (text (GetPresetInfo ({ "U1", "none" })["U1"]), "name=Jo's 100%, Desc=glows, uploadStatus=0");

    EXPECT_EQ (CheckFontStatus ("U2"), 1);

    // A record that can't be written leaves the old one.
    EXPECT_FALSE (UpdatePresetInfo ({ { Column_Id, "U1" }, { "no] column", "x" } }, false));
    EXPECT_EQ (GetPresetInfo ({ "U1" })["U1"][Column_Desc], "glows");
    EXPECT_TRUE (UpdatePresetInfo ({ { Column_Id, "U1" }, { Column_Name, "new" } }, false));
    EXPECT_EQ (text (GetPresetInfo ({ "U1" })["U1"]), "name=new");

    // The second id is an ordinary value that matches no record. If it were read as part of the
    // query, U2 would be removed as well and the count below would be 0.
    EXPECT_TRUE (RemovePresetInfo ({ "U1", "' OR 1" }));
    EXPECT_EQ (GetPresetInfo ({ "U1", "U2" }).size(), 1u);
}

TEST_F (LibraryQueries, FontsAreNeitherFilesNorFolders)
{
    const auto ids = [] (const String& volume)
    {
        StringArray ids;

        for (const auto& font : GetFontItems ("Tz Fonts", volume))
            ids.add (font.presetType + "/" + font.presetSubType + "/" + font.presetName);

        return ids.joinIntoString (" ");
    };

    const auto volume = addVolume (kTzFonts, "Fonts A", "2", kVolumeOwned, { { "previewDiscId", "P1" } });
    const auto content = addCategory (volume, "All"), old = addCategory (addVolume (kTzFonts, "Fonts A", "1", kVolumeSuperseded), "All");

    // F1 and F4 are listed: an empty child flag counts as no children. F2 falls out by its type,
    // as "ttf" isn't "Ttf", and F3 because it has child items.
    for (const auto& [id, type, hasChildren] : { std::tuple ("F1", "tzf", "0"), { "F2", "ttf", "0" }, { "F3", "tzf", "1" },
                                                 { "F4", "Ttf", "" } })
        addItem (content, { id, "", "", type, "", "", hasChildren });

    // The superseded version holds F1 too, yet the font must be listed only once.
    addItem (old, { "F1", "", "", "tzf", "", "", "0" });
    EXPECT_EQ (ids ("Fonts A"), "Tz Fonts/Fonts A/F1 Tz Fonts/Fonts A/F4");
    // Here the result has one entry per volume, with an empty name, instead of one per font.
    EXPECT_EQ (ids ("SHOW ALL"), "Tz Fonts/Fonts A/");

    // A volume found only in the download rows lists its fonts in the same way.
    addRow ("Tz_Download_Contents",
            { { "VID", "Fonts B" }, { "PID", kTzFonts }, { "itemId", "F9" }, { "contentType", "tzf" }, { "isHavingChildItems", "0" } });
    EXPECT_EQ (ids ("Fonts B"), "Tz Fonts/Fonts B/F9");
}
