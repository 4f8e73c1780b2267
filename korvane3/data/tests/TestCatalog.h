// A fresh catalog for each test, and short ways to put volumes and items into it.
#pragma once

#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <testkit/TestKit.h>

struct TestCatalog : testing::Test
{
    TestCatalog()
    {
        // The instance is shared between tests, so it goes before the catalog file under it is
        // deleted.
        Databasefunc::DestroyInstance();
        Databasefunc::getCatalogFile().deleteFile();
        Databasefunc::getCatalogFile().getSiblingFile ("Packages.list").deleteFile();    // notes on what was installed
        EXPECT_TRUE (Databasefunc::CreateCatalog());
    }

    ~TestCatalog() override    { Databasefunc::DestroyInstance(); }

    // What isn't given stays NULL. All return the new row's number.
    static int addRow (const char* table, const InsertItems& values)
    {
        EXPECT_TRUE (Databasefunc::Instance()->Insert (table, values));
        // SQLite keeps this number for each connection and changes it with the next insert, so it
        // is asked for right away.
        return KorvaneDB::integerOf ("SELECT last_insert_rowid()");
    }

    static int addVolume (ProductTypes line, const juce::String& name, const juce::String& version = "1", VolumeState state = kVolumeOwned,
                          InsertItems others = {})
    {
        // The name and the shown name differ, so a test can tell which of them it got: "Disc" is
        // shown as "Disc shown".
        others.insert (others.begin(), { { "productIdentifier", line }, { "volumeName", name }, { "volumeDisplayName", name + " shown" },
                                         { "version", version }, { "productInfo", state }, { "option", 1 } });
        return addRow ("All_Products_Table", others);
    }

    static int addCategory (int volume, const juce::String& category, InsertItems others = {})
    {
        // An empty table has no max, so ifnull starts the numbers at 1; after 4 comes 5.
        const auto content = KorvaneDB::integerOf ("SELECT ifnull (max (contentIdentifier), 0) + 1 FROM Category_Info_Table");
        others.insert (others.begin(), { { "contentIdentifier", content }, { "volumeIdentifier", volume }, { "category1_Id", category },
                                         { "category1_Name", category + " shown" } });
        addRow ("Category_Info_Table", others);
        // The product comes from the volume's row, so callers need not repeat it and the two can't
        // disagree. ?1 stands twice for the one bound value.
        EXPECT_TRUE (KorvaneDB::execute ("UPDATE Category_Info_Table SET productIdentifier = "
                                         "(SELECT productIdentifier FROM All_Products_Table WHERE volumeIdentifier = ?1) WHERE "
                                         "volumeIdentifier = ?1", volume));
        // The contentIdentifier, which addItem takes, not the rowid that addRow gives.
        return content;
    }

    // The fields are in the order of the line's keys; the first is the item's id.
    static int addItem (int content, const juce::StringArray& fields, const juce::String& keywords = {})
    {
        const auto item = KorvaneDB::integerOf ("SELECT ifnull (max (itemIdentifier), 0) + 1 FROM Products_Data_Table");
        InsertItems values { { "contentIdentifier", content }, { "itemIdentifier", item } };

        // Columns count from 1: fields[0] goes into field1.
        for (int i = 0; i < fields.size(); ++i)
            values.push_back ({ "field" + std::to_string (i + 1), fields[i] });

        addRow ("Products_Data_Table", values);
        // Without column names the SELECT must follow the table's own order. Product and volume
        // come from the category's row, so a content without one adds no keywords.
        EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO Keywords_Info_Table SELECT productIdentifier, volumeIdentifier, ?, ?, '', ?, 2.5 "
                                         "FROM Category_Info_Table WHERE contentIdentifier = ?", fields[0], keywords, item, content));
        return item;
    }
};
