/*
 * Writes small XML documents of volumes to disk, lets the importer store them in a test catalog
 * and compares the rows, read back as text, with what is expected. Many expected numbers rest on
 * the order of the imports: items are numbered as they are stored, so a sound stored fourth
 * appears as 4 in its clip. A document goes through importCatalogDocument() as a whole, or through
 * read() of a CatalogImport and then storeFiles() or attachAgain(), which renew one part of a
 * volume that is already there. Some tests also keep documents by disc, take volumes up again from
 * them with FoundVolume, and delete the kept files at their end.
 */
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/data/queries/CatalogRow.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/ItemQueries.h>
#include <korvane3/data/queries/LineKeys.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <kit/ProductNumbers.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace KorvaneDB;
using juce::File;
using juce::String;
using juce::StringArray;

// The helpers are static, so that the lambdas of the tests can call them without capturing the
// fixture. They work on whatever catalog is current, which is why a test that needs item numbers
// from 1 for several cases has to call startAnew() between them.
struct ImportedCatalog : TestCatalog
{
    // For tests that run several cases. The old instance is dropped before its file is deleted,
    // and a new catalog is created last, so that the next import numbers its items from 1 again.
    static void startAnew()
    {
        Databasefunc::DestroyInstance();
        Databasefunc::getCatalogFile().deleteFile();
        EXPECT_TRUE (Databasefunc::CreateCatalog());
    }

    // Replaces what the file of that name held before. Two documents that are needed at the same
    // time, such as a volume and its tree of filters, therefore need different names, and a File
    // returned earlier shows the newest text written under its name.
    static File write (const String& text, const char* name = "volume.xml")
    {
        // Static, so the folder is made at the first call and shared by the later ones of this
        // process.
        static const auto folder = test::temporaryFolder();
        const auto file = folder.getChildFile (name);
        file.replaceWithText (text);
        return file;
    }

    // A volume with one category, of which only the items matter.
    static String volume (const String& product, const String& contents, const String& more = {}, const String& category = "Loops")
    {
        // The pieces are joined unchecked, which the tests use: contents may close the category
        // and open another one, as long as the last one is left open for the end added here. Tests
        // also change the finished text by replacing id='V', V_D01 or version='2', so these
        // spellings must stay as they are.
        return "<product id='" + product
             + "' version='2'><volume id='V' number='1' preview_discid='V_D01' preview_install_dir='Korvane3' " + more
             + "><disc id='V_D01' number='1'><parent id='Source'><category id='" + category + "'>" + contents
             + "</category></parent></disc></volume></product>";
    }

    // Rows as texts: fields separated by "|", rows by a blank.
    template <typename... Arguments>
    static String rows (const Arguments&... query)
    {
        // The result is for comparison and can't be taken apart again: a blank or a bar inside a
        // field looks like a separator. No rows give an empty text.
        StringArray found;

        for (const auto row : select (SqlStatement (query...)))
        {
            StringArray fields;

            // The columns are counted from the row itself, so that SELECT * works as well.
            for (int i = 0; i < (int) row.getNames()->size(); ++i)
                fields.add (row.text (i));

            found.add (fields.joinIntoString ("|"));
        }

        return found.joinIntoString (" ");
    }

    // The item's number comes first and isn't counted: items (3) gives four fields, as in
    // 1|A1|90|1 for item 1 with field1 to field3. What a field means depends on the line, and on
    // some lines on the category, too.
    static String items (int fields)
    {
        SqlStatement statement ("SELECT itemIdentifier");

        for (int i = 1; i <= fields; ++i)
            statement.text (", ").name ("field" + std::to_string (i));

        return rows (statement.text (" FROM Products_Data_Table ORDER BY rowid"));
    }
};

TEST_F (ImportedCatalog, StoresAVolumeWithItsItems)
{
    // The contents end the category Loops and begin More, whose end comes from volume(). Both
    // spellings of keywords are here: a plain text, which is stored as it stands, and single keys,
    // which are joined by a comma. The blanks around A1 have to go.
    const auto document = write (volume ("swoopets",
        "<content name='lost' id=' A1 ' frames='90' sourceFileSize='1.5'><keywords>loop, blue</keywords></content>"
        "<content id='A2' frames='60'><keywords><key>loop</key><key>red</key></keywords></content>"
        "</category><category id='More' preview_path_on_disc='Korvane3/'><content frames='30' id='A3'/>",
        "name='Shown' totalPreviewSize='0.5'"));

    EXPECT_EQ (importCatalogDocument (document), ProcedureStatus::Success);
    EXPECT_EQ (rows ("SELECT productIdentifier, volumeDisplayName, version, productInfo, totalPreviewSize FROM All_Products_Table"),
               "4|Shown|2|0|0.5");
    EXPECT_EQ (rows ("SELECT category1_Id, parentId, discId, preview_path_on_disc FROM Category_Info_Table"),
               "Loops|Source|V_D01| More|Source|V_D01|Korvane3/");
    // The list has neither name, which stands before the id, nor sourceFileSize, which goes to the
    // table of keywords. The index of the item is added as the last key.
    EXPECT_EQ (PopulateKeysArray (kSwoopets), StringArray ({ "id", "frames", "content_index" }));
    // A3 has its frames before its id, so its second field is empty. The index runs on through the
    // categories: A3 is the first item of More and still has 3.
    EXPECT_EQ (items (3), "1|A1|90|1 2|A2|60|2 3|A3||3");    // what stands before the id doesn't count
    EXPECT_EQ (rows ("SELECT itemIdentifier, contentId, keywords, sourceFileSize FROM Keywords_Info_Table"),
               "1|A1|loop, blue|1.5 2|A2|loop,red|0.0 3|A3||0.0");
}

TEST_F (ImportedCatalog, FollowsTheRulesOfEachLine)
{
    // In each case, fields says how many columns are compared, and items and keywords are the rows
    // expected. In the first case S1 names N1, which follows as item 2, so its second field
    // becomes 2. N1 names S1, which stands before it, and keeps the text S1.
    struct { const char* product; const char* contents; int fields; const char* items; const char* keywords; } cases[] =
    {
        // Names of other items become their numbers, if they stand behind. Each category has its own columns.
        { "Slidewisps", "<content id='S1' audio_file1='N1' sourceFileSize='2'/></category><category id='NWX'><content id='N1' "
                        "audio_file1='S1'/>",
          5, "1|S1|2|2||1 2|N1|S1||2|", "S1::2.0 N1::0.0" },

        // Documents are neither listed nor found.
        { "Chapelvine", "<content id='C1_LARGE' a='' b='' c='' d='' e='' f='' g='' psdFileName='C1.psd'/></category></parent></disc><disc "
                        "id='V_D01'><parent id='Source'><peersource src='true'/><category><content id='C1.psd'/>",
          9, "1|C1_LARGE||||||||C1.psd 2|C1.psd||||||||", "C1_LARGE::0.0" },

        // A folder has the thumbnail of the item behind it. Older documents lack the last columns.
        { "Quillora", "<content id='F' a='1' b='2' c='3' d='4' e='5' f='6' folderoption='yes'/><content id='G' a='1' folderoption='no'/>",
          11, "1|F|1|2|3|4|5|6|yes|||1 2|G|1||||||no|||1", "F::0.0 G::0.0" },

        // Who made a song can be searched for.
        { "Layerhum", "<content id='L1' artist='Ann' source_size='7'><keywords>loud</keywords><tracks><track id='3' name='Bass' "
                      "links='1,2' state='0'/><track name='Lead'/></tracks></content>",
          5, "1|L1|Ann|7||1", "L1:Ann,loud:7.0" },

        { "Kinetiles", "<content id='K1' name='x'/>", 5, "1|K1|x|||1", "K1::0.0" },

        // The items form a tree below the volume, and their columns were always the same.
        { "Animbench", "<content name='Set' id='B1' unknown='1'><vectors>v1,V1,v2</vectors><content id='B2' type='3'/></content>",
          8, "1|B1|||||||Set 2|B2|3||||||", "B1::0.0 B2::0.0" },

        { "New Line", "<content id='X1' a='1'/>", 3, "1|X1|1|1", "X1::0.0" }
    };

    for (auto& c : cases)
    {
        SCOPED_TRACE (c.product);
        // The expected rows of each case begin with item 1, which holds only in a new catalog.
        startAnew();
        // The word behind the number picks that of the volume: the disc has number='1', too, but a
        // bracket follows there, and it stays as it is. The category is called HD instead of
        // Loops.
        const auto second = volume (c.product, c.contents, {}, "HD").replace ("number='1' preview", "number='2' preview");
        EXPECT_EQ (importCatalogDocument (write (second)), ProcedureStatus::Success);
        EXPECT_EQ (items (c.fields), c.items);
        // The three columns are joined in the query, so that an item without keywords shows as two
        // colons in a row, as in K1::0.0.
        EXPECT_EQ (rows ("SELECT contentId || ':' || keywords || ':' || sourceFileSize FROM Keywords_Info_Table"), c.keywords);

        // A track without an id is stored with -1, and one without a state with 1. The product is
        // a plain C string, so one side must be a String for the texts to be compared and not the
        // pointers.
        if (c.product == String ("Layerhum"))
            EXPECT_EQ (rows ("SELECT * FROM Tracks_Info_Table"), "1|3|Bass||0|1,2 1|-1|Lead||1|");

        if (c.product == String ("Animbench"))
        {
            // The rows are parent, child and a mark that is 1 directly below the volume. The first
            // volume appears here as 1000000001, which keeps it apart from item 1 in the same
            // column.
            EXPECT_EQ (rows ("SELECT * FROM Item_Parent_Relation_Table"), "1000000001|1|1 1|2|0");
            // V1 is left out because it differs from v1 only in case.
            EXPECT_EQ (rows ("SELECT * FROM Item_Vector_Map"), "1|v1 1|v2");
        }
    }
}

TEST_F (ImportedCatalog, StoresTreesOfFonts)
{
    // Unlike volume(), this has no parent or category: the font lies in a folder, directly on the
    // disc. It names files at two levels, all.txt for the volume and font.ttf for the font.
    const String document = "<product id='Tz Fonts' version='1'><volume id='Script' preview_discid='F_D01'><volumeAdditionalFiles><name>"
                            "all.txt</name></volumeAdditionalFiles><RelatedVolumes><name>Textures</name></RelatedVolumes><disc id='F_D01'>"
                            "<folder id='Set' name='Set'><content id='Font' name='Font' type='2' previewFileSize='1.5'>"
                            "<additionalfilenames><name>font.ttf</name></additionalfilenames><keywords>thin</keywords></content></folder>"
                            "</disc></volume></product>";
    EXPECT_EQ (importCatalogDocument (write (document)), ProcedureStatus::Success);
    // What a folder contains is stored before the folder itself, so the font is item 1 and the
    // folder around it item 2.
    EXPECT_EQ (items (9), "1|Font|Font|2|||1|0||1.5 2|Set|Set|1|||1|1||");
    // These are four rows of parent and child, from the inside outwards: font in folder, folder in
    // volume, line in root, volume in line. The blank within Tz Fonts doesn't separate rows.
    EXPECT_EQ (rows ("SELECT * FROM Folder_Contents ORDER BY rowid"), "Set|Font Script|Set $$LY$$ROOT$$|Tz Fonts Tz Fonts|Script");
    // The volume's files are stored with its version, written 1.0, and those of an item with an
    // empty one. The rows name an item or a volume by its id alone, so volumes that share an item
    // id share its rows, too. The checks below are about who may change them.
    EXPECT_EQ (rows ("SELECT * FROM Additional_Contents ORDER BY rowid"), "Script|1.0|all.txt Font||font.ttf");
    EXPECT_EQ (rows ("SELECT volumeName, relatedVolume FROM Related_Volumes"), "Script|Textures");
    EXPECT_EQ (rows ("SELECT contentId, keywords FROM Keywords_Info_Table"), "Font|thin");

    // A font that the user has gets no files from another volume.
    execute ("UPDATE All_Products_Table SET productInfo = ?", kVolumeOwned);
    // Another volume on another disc, whose font has the same id but a different file.
    const auto other = document.replace ("Script", "Free").replace ("F_D01", "FREE_D01").replace ("font.ttf", "free.ttf");
    EXPECT_EQ (importCatalogDocument (write (other)), ProcedureStatus::Success);
    EXPECT_EQ (rows ("SELECT fileName FROM Additional_Contents WHERE itemId = 'Font'"), "font.ttf");

    CatalogItems fonts;
    // The statement is a condition on the items, not a whole query. It finds the Font of both
    // volumes.
    fonts.readItems (SqlStatement ("field1 = 'Font'"));
    // Ends the test if there aren't two, since the next lines read both by index.
    ASSERT_EQ (fonts.size(), 2u);
    EXPECT_EQ (fonts[0].additionalFiles(), StringArray ("font.ttf"));
    // The table has font.ttf alone for the id Font, yet the second item must still name the file
    // of its own volume.
    EXPECT_EQ (fonts[1].additionalFiles(), StringArray ("free.ttf"));

    // Nor from one that has all its names. Once he has given it up the other one can be used.
    const auto twin = document.replace ("F_D01", "FREE_D02").replace ("font.ttf", "free.ttf").replace ("all.txt", "free.txt");
    // Sorted by file name, so that the order in which the names were stored doesn't matter.
    const auto files = [] { return rows ("SELECT fileName FROM Additional_Contents WHERE itemId IN ('Font', 'Script') ORDER BY 1"); };
    EXPECT_EQ (importCatalogDocument (write (twin)), ProcedureStatus::Success);
    EXPECT_EQ (files(), "all.txt font.ttf");
    // The volume is no longer owned, so nothing protects its names from here on.
    execute ("UPDATE All_Products_Table SET productInfo = ?", kVolumeCatalogued);
    CatalogImport again;
    EXPECT_EQ (again.read (write (twin)), ProcedureStatus::Success);
    // After read() this stores only the names of files, for a volume that is in the catalog
    // already. Those of the twin now replace both earlier ones, that of the font and that of the
    // volume.
    EXPECT_TRUE (again.storeFiles());
    EXPECT_EQ (files(), "free.ttf free.txt");

    // He takes up his own again, where its previews were found.
    ASSERT_TRUE (SavedDocument::keep ("F_D01", write (document), {}));
    // Finds the volume by the disc under which its document was kept above. Taking it up again has
    // to bring back the names from that document, although the twin's were stored last.
    const auto found = FoundVolume::withDisc ("F_D01");
    EXPECT_TRUE (found && found->ownAgain (kPreviewsOnWeb));
    EXPECT_EQ (files(), "all.txt font.ttf");
    // The kept document is a file outside the catalog and would still be there for later tests.
    EXPECT_TRUE (SavedDocument::placeOf ("F_D01").deleteFile());
}

// Where all looks of a volume are of one font, only the volume names its files.
TEST_F (ImportedCatalog, LeavesLooksNoFilesOfAVolumeThatIsGone)
{
    // Here the volume alone names a file, and its Look has none.
    const String bought = "<product id='Tz Fonts' version='1'><volume id='Script' preview_discid='F_D01'><volumeAdditionalFiles><name>"
                          "script.phf</name></volumeAdditionalFiles><disc id='F_D01'><content id='Look'/></disc></volume></product>";
    // The same Look in a volume Free, which gives it a file x.phf of its own.
    const auto strange = bought.replace ("Script", "Free").replace ("F_D01", "FREE_D01").replace ("script.phf", "free.phf")
                             .replace ("<content id='Look'/>", "<content id='Look'><additionalfilenames><name>x.phf</name>"
                                                               "</additionalfilenames></content>");

    // The strange volume must come first: its x.phf is then stored under the id Look before the
    // bought volume arrives with the same id.
    for (const auto& document : { strange, bought })
        EXPECT_EQ (importCatalogDocument (write (document)), ProcedureStatus::Success);

    // x.phf is gone. Had it stayed, it would count as a file of the bought Look as well, since the
    // rows don't say from which volume they come.
    EXPECT_EQ (rows ("SELECT itemId, fileName FROM Additional_Contents ORDER BY rowid"), "Free|free.phf Script|script.phf");
}

// A stranger's pack can list the bought looks, too.
TEST_F (ImportedCatalog, LeavesAFontItsLettersWhenAPackIsAdded)
{
    const String bought = "<product id='Tz Fonts' version='1' IsDownloadableProduct='1'><volume id='Script' preview_discid='F_D01'>"
                          "<volumeAdditionalFiles><name>script.phf</name></volumeAdditionalFiles><disc id='F_D01'><parent id='Source'>"
                          "<category id='Looks'><content id='Look'/></category></parent></disc></volume></product>";
    // Product, volume, disc and version are those of the bought document. It differs in its file
    // and in its category, which has a new item in front of the Look.
    const auto added = bought.replace ("script.phf", "added.phf").replace ("<category id='Looks'>", "<category id='More'><content id='Another'/>");

    for (const auto& document : { bought, added })
        EXPECT_EQ (importCatalogDocument (write (document)), ProcedureStatus::Success);

    // Each round first checks what the import or the round before has left, and then stores the
    // files of one document again.
    for (const auto& document : { added, bought, added })    // they are installed again
    {
        // The pack's file stands under Another, the item that the pack brought, and not under the
        // volume Script. So the bought Look isn't given added.phf, whichever document was stored
        // last.
        EXPECT_EQ (rows ("SELECT itemId, fileName FROM Additional_Contents ORDER BY fileName"), "Another|added.phf Script|script.phf");
        CatalogImport again;
        EXPECT_EQ (again.read (write (document)), ProcedureStatus::Success);
        EXPECT_TRUE (again.storeFiles());
    }
}

TEST_F (ImportedCatalog, ComparesVersions)
{
    const auto import = [] (const char* version)
    {
        const auto document = volume ("Cutbench", "<content id='A'/>").replace ("version='2'", "version='" + String (version) + "'");
        EXPECT_EQ (importCatalogDocument (write (document)), ProcedureStatus::Success);
    };

    // The order gives a newer version after an older one, and then one that is older than both.
    for (auto* version : { "9", "10", "2" })
        import (version);

    // Versions are compared as numbers: as text, 10 would come before 9 and 2. So 10 is the
    // current one with 0, 9 has lost its place and has -1, and 2 gets -1 as it arrives.
    EXPECT_EQ (rows ("SELECT version, productInfo FROM All_Products_Table ORDER BY rowid"), "9|-1 10|0 2|-1");

    // An owned volume stays in its place.
    execute ("UPDATE All_Products_Table SET productInfo = ? WHERE version = '10'", kVolumeOwned);
    import ("11");
    // Version 11 is newer, but 10 is owned now, so 11 is stored with -1 instead of taking its
    // place.
    EXPECT_EQ (textOf (SqlStatement ("SELECT productInfo FROM All_Products_Table WHERE version = '11'")), "-1");
}

TEST_F (ImportedCatalog, KeepsSoundsThatWereAttached)
{
    // The values are empty, as only the keys matter. With id and name there are ten, and what a
    // sound adds is then found in field11 and field12.
    const String keys = " type='' description='' frames='' originalfps='' resx='' resy='' resolution='' contentType='' ";
    const auto animations = [&] (const char* version)
    {
        return volume ("Swoopets HD", "<content id='SP_01' name='x'" + keys + "/><content id='SPX01' name='y'" + keys + "/>")
                   .replace ("version='2'", "version='" + String (version) + "'");
    };

    EXPECT_EQ (importCatalogDocument (write (animations ("1"))), ProcedureStatus::Success);
    // The sound names its clip in lower case and with an extension, and must find SP_01
    // nevertheless.
    EXPECT_EQ (importCatalogDocument (write (volume ("Noisewell",
                                                     "<content id='N' matchingAnimation='sp_01.mov' audio_offset_for_PAL='3'/>")
                                                 .replace ("id='V'", "id='Sounds'"))), ProcedureStatus::Success);
    // The second version of the clips comes after the sound and has to take it over from the
    // first.
    EXPECT_EQ (importCatalogDocument (write (animations ("2"))), ProcedureStatus::Success);
    // Both numbers are 3 by chance: N is the third item, and 3 is also its offset. SPX01 must stay
    // without a sound. In an SQL LIKE pattern the underscore stands for any character, so sp_01
    // would match it there.
    EXPECT_EQ (rows ("SELECT field1, field11, field12 FROM Products_Data_Table ORDER BY rowid"), "SP_01|3|3 SPX01|| N|| SP_01|3|3 SPX01||");
}

TEST_F (ImportedCatalog, KeepsTheSoundThatTheUserHas)
{
    // Returns the sound that A has after the import, as the number of an item. The version is put
    // between quotes as it is, so it can bring a further attribute along.
    const auto import = [] (const char* line, const String& name, const String& version, const String& content)
    {
        const auto named = volume (line, content).replace ("id='V'", "id='" + name + "'");
        EXPECT_EQ (importCatalogDocument (write (named.replace ("version='2'", "version='" + version + "'"))), ProcedureStatus::Success);
        return textOf ("SELECT field2 FROM Products_Data_Table WHERE field1 = 'A'");
    };

    import ("Cutbench", "Clips", "1", "<content id='A' audio_file=''/>");
    // A is item 1 and N is item 2, which is now its sound.
    EXPECT_EQ (import ("Noisewell", "Bought", "1", "<content id='N' matchingAnimation='A.mov'/>"), "2");
    execute ("UPDATE All_Products_Table SET productInfo = ? WHERE volumeName = 'Bought'", kVolumeOwned);
    // S becomes item 3 and asks for the same clip, but the volume of N is owned, so A keeps 2.
    EXPECT_EQ (import ("Noisewell", "Strange", "1", "<content id='S' matchingAnimation='A.mov'/>"), "2");
    // The quote inside the version ends that attribute and starts another, so this is a
    // downloadable pack for version 1 of Bought. Its sound P is item 4 and doesn't replace N
    // either.
    EXPECT_EQ (import ("Noisewell", "Bought", "1' IsDownloadableProduct='1", "<content id='P' matchingAnimation='A.mov'/>"), "2");

    // The pack comes first and the bought document second, and the sound has to be 2 after both.
    for (const auto* sound : { "P", "N" })    // it is installed again, and the bought one as well
    {
        const auto document = volume ("Noisewell", "<content id='" + String (sound) + "' matchingAnimation='A.mov'/>");
        CatalogImport again;
        EXPECT_EQ (again.read (write (document.replace ("id='V'", "id='Bought'").replace ("version='2'", "version='1'"))),
                   ProcedureStatus::Success);
        // After read() this only connects the sounds of a stored volume with their clips again.
        EXPECT_TRUE (again.attachAgain());
        EXPECT_EQ (textOf ("SELECT field2 FROM Products_Data_Table WHERE field1 = 'A'"), "2");
    }

    // A newer version of the volume that has the sound may replace it. Its N is the fifth item,
    // after A, N, S and P.
    EXPECT_EQ (import ("Noisewell", "Bought", "2", "<content id='N' matchingAnimation='A.mov'/>"), "5");
}

// Any document can say that its sounds were made for these clips.
TEST_F (ImportedCatalog, GivesClipsTheirSoundsAgainOnceAnotherVolumeIsGone)
{
    // The disc is named after volume and version, Strange1 for instance, so that the document can
    // be kept and found under that name.
    const auto import = [] (const char* line, const String& name, const String& version, const String& content)
    {
        const auto document = write (volume (line, content).replace ("id='V'", "id='" + name + "'").replace ("V_D01", name + version)
                                         .replace ("version='2'", "version='" + version + "'"));
        EXPECT_EQ (importCatalogDocument (document), ProcedureStatus::Success);
        // Kept at once, because the next import writes its document to the same file. Taking up
        // the volume and finding its sounds again later both need it.
        EXPECT_TRUE (SavedDocument::keep (name + version, document, {}));
    };
    const auto own = [] (const char* disc)
    {
        // The result can be empty, so it is tested before it is used. The name of the disc is
        // added to the message because the check is shared by many calls.
        const auto found = FoundVolume::withDisc (disc);
        EXPECT_TRUE (found && found->ownAgain (kPreviewsOnWeb)) << disc;
    };
    const auto sounds = [] { return rows ("SELECT field2 FROM Products_Data_Table WHERE field1 = 'A' ORDER BY rowid"); };

    import ("Cutbench", "Clips", "1", "<content id='A' audio_file=''/>");
    execute ("UPDATE All_Products_Table SET productInfo = ?", kVolumeOwned);
    import ("Noisewell", "Strange", "1", "<content id='S' matchingAnimation='A.mov'/>");
    own ("Strange1");
    import ("Noisewell", "Bought", "1", "<content id='N' matchingAnimation='A.mov'/>");
    own ("Bought1");
    // The numbers are A 1, S 2 and N 3. Both volumes are owned by now, and the one that was taken
    // up first keeps the clip.
    EXPECT_EQ (sounds(), "2");
    giveUpProduct ("Strange", "1", false);
    // With Strange gone, the clip isn't left silent but gets the sound of Bought, which was there
    // all the time.
    EXPECT_EQ (sounds(), "3");

    // The other one comes while his own is away.
    giveUpProduct ("Bought", "1", false);
    own ("Strange1");
    // Bought has been given up, so its sound no longer holds the clip, and Strange can have it.
    EXPECT_EQ (sounds(), "2");
    giveUpProduct ("Strange", "1", false);
    own ("Bought1");
    // The same the other way round: N is back once Strange is given up and Bought taken up again.
    EXPECT_EQ (sounds(), "3");

    // Clips that come later have them, too, but for those that have their own.
    import ("Kinetiles", "Later", "1", "<content id='A' audio_file=''/>");
    EXPECT_EQ (sounds(), "3 3");
    // Removes the clip of Later, so that the A of Clips is the only one left for the next check.
    execute ("DELETE FROM Products_Data_Table WHERE itemIdentifier > 3");

    // A new version of the clips has the sounds of the one that he has.
    import ("Cutbench", "Clips", "9", "<content id='X' audio_file=''/>");
    import ("Cutbench", "Clips", "2", "<content id='A' audio_file=''/>");
    // The first 3 belongs to version 1 and the second to version 2. Version 9 came between them
    // and has no A, so the newest version of the clips couldn't have told which sound to use.
    EXPECT_EQ (sounds(), "3 3");

    for (auto* disc : { "Clips1", "Clips2", "Clips9", "Later1", "Strange1", "Bought1" })
        EXPECT_TRUE (SavedDocument::placeOf (disc).deleteFile());
}

// In a catalog that is older than the line.
// They are read again with each volume that comes.
TEST_F (ImportedCatalog, ReadsNoEndlessSoundsOfAColleague)
{
    // 30 << 20 is 31,457,280, so each padded document has about 30 MiB, nearly all of it an XML
    // comment that says nothing about the volume.
    const String padding = "<!--" + String::repeatedString (" ", 30 << 20) + "-->";
    String clips;

    for (const String name : { "A", "B", "C" })
    {
        const auto sounds = volume ("Noisewell", "<content id='N" + name + "' matchingAnimation='" + name + ".mov'/>")
                                .replace ("id='V'", "id='" + name + "'").replace ("V_D01", name);
        EXPECT_EQ (importCatalogDocument (write (sounds)), ProcedureStatus::Success);
        // The padding is in the kept copy alone. The import above read the short text, so it is
        // the reading again that gets expensive.
        EXPECT_TRUE (SavedDocument::keep (name, write (sounds.replace ("<volume", padding + "<volume")), {}));
        clips << "<content id='" << name << "' audio_file=''/>";

        // Gives the kept file to another user, while the -1 leaves its group as it is. Only root
        // may do this, so the test is skipped for others.
        if (chown (SavedDocument::placeOf (name).getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
            GTEST_SKIP() << "Only root can make files for others.";
    }

    execute ("UPDATE All_Products_Table SET productInfo = ?", kVolumeOwned);
    EXPECT_EQ (importCatalogDocument (write (volume ("Cutbench", clips))), ProcedureStatus::Success);
    // Three clips wait for sounds from three documents of another user. Two of these, about 60 MiB
    // together, are still read, and the third would make it about 90, so one clip stays without a
    // sound while the import itself succeeds.
    EXPECT_EQ (integerOf ("SELECT count (*) FROM Products_Data_Table WHERE field1 IN ('A', 'B', 'C') AND field2 <> ''"), 2);

    for (auto* disc : { "A", "B", "C" })
        EXPECT_TRUE (SavedDocument::placeOf (disc).deleteFile());
}

TEST_F (ImportedCatalog, KnowsANewLineHoweverItsFirstVolumeSpellsIt)
{
    // Makes the catalog one that doesn't know this line yet, so that the import has to add it.
    execute ("DELETE FROM Products_Schema_Table WHERE productCategory = 'Livewalls'");
    EXPECT_EQ (importCatalogDocument (write (volume ("LIVEWALLS", "<content id='A'/>"))), ProcedureStatus::Success);
    // The volume must be found under the program's own spelling of the line, although the document
    // wrote it in capitals.
    EXPECT_EQ (getVolumes ("Livewalls").size(), 1u);
}

TEST_F (ImportedCatalog, GivesANewVersionItsOwnSounds)
{
    const auto second = volume ("Moodbench", "<content id='M' audio_file1='N'/><content id='N'/>");

    // The older version first, so that its items are 1 and 2, and those of the newer one 3 and 4.
    for (const auto& version : { second.replace ("version='2'", "version='1'"), second })
        EXPECT_EQ (importCatalogDocument (write (version)), ProcedureStatus::Success);

    // Both versions have an item N. The name is resolved within its own version: the first M
    // refers to 2, the second to 4.
    EXPECT_EQ (rows ("SELECT field1, field2 FROM Products_Data_Table ORDER BY rowid"), "M|2 N| M|4 N|");
}

TEST_F (ImportedCatalog, FindsEachValueByItsKeyWhateverCameFirst)
{
    // Cutbench has one list of keys, its Pro line one for each category.
    for (const auto& [product, soundKey, palOffset] : { std::tuple ("Cutbench", "audio_file", "3"), { "Cutbench Pro", "audio_file1", "" } })
    {
        SCOPED_TRACE (product);
        startAnew();

        const auto import = [] (const String& line, const String& name, const String& version, const String& contents)
        {
            const auto named = volume (line, contents).replace ("id='V'", "id='" + name + "'");
            const auto document = write (named.replace ("version='2'", "version='" + version + "'"));
            EXPECT_EQ (importCatalogDocument (document), ProcedureStatus::Success);
        };

        // Captured with an initializer, because C++17 doesn't let a lambda capture a structured
        // binding directly. The result has eight values for each item, in the order of the keys
        // below, and a key that the item lacks leaves an empty one.
        const auto values = [soundKey = soundKey] (const char* name, const char* version)
        {
            CatalogItems items;
            items.readCategories (PopulateCategoryInformation (name, version, {}), "1");
            StringArray found;

            for (size_t i = 0; i < items.size(); ++i)
                for (auto* key : { "id", "name", "frames", "resx", "matteName", soundKey, "audio_offset_for_PAL", "content_index" })
                    found.add (items[i].text (key));

            return found.joinIntoString ("|");
        };

        import (product, "First", "1", "<content id='A' name='a' frames='1'/>");
        // Checked now and again after the other imports: columns that later volumes add must not
        // move the values of this one.
        EXPECT_EQ (values ("First", "1"), "A|a|1|||||1");

        import (product, "Second", "1",
                "<content id='B' resx='720' frames='2' NAME='b' itemIdentifier='9'/><content id='C' matteName='m' name='c'/>");
        import ("Noisewell", "Sounds", "1", "<content id='N' matchingAnimation='B.mov' audio_offset_for_PAL='3'/>");
        import (product, "Second", "2", "<content id='C' frames='5'/><content id='B' name='new'/>");

        EXPECT_EQ (values ("First", "1"), "A|a|1|||||1");
        // B is item 2, after A, and its sound is 4, after C. NAME was found as name, and the
        // itemIdentifier in the document has changed nothing. The offset is 3 for Cutbench and
        // empty for its Pro line.
        EXPECT_EQ (values ("Second", "1"), "B|b|2|720||4|" + String (palOffset) + "|1|C|c|||m|||2");
        // This version lists C before B and has fewer keys. B still has the sound 4, taken over
        // from the version before, and its index is now 2.
        EXPECT_EQ (values ("Second", "2"), "C||5|||||1|B|new||||4|" + String (palOffset) + "|2");
    }
}

TEST_F (ImportedCatalog, KeepsRoomForWhatLinesAskFor)
{
    String ownKeys;

    // Sixty keys that the line doesn't know come in its first volume, before any that it needs.
    for (int i = 0; i < 60; ++i)
        ownKeys << " own" << i << "='x'";

    EXPECT_EQ (importCatalogDocument (write (volume ("Swoopets", "<content id='A'" + ownKeys + "/>"))), ProcedureStatus::Success);
    EXPECT_EQ (importCatalogDocument (write (volume ("Swoopets", "<content id='B' frames='5' resx='720' other='y'/>")
                                                 .replace ("id='V'", "id='Next'"))), ProcedureStatus::Success);

    CatalogItems items;
    items.readItems (SqlStatement ("field1 IN ('A', 'B')"));
    ASSERT_EQ (items.size(), 2u);
    // A has no frames, so the text begins with a bar. B must have both its values, although the
    // unknown keys came first.
    EXPECT_EQ (items[0].text ("frames") + "|" + items[1].text ("frames") + "|" + items[1].text ("resx"), "|5|720");
}

TEST_F (ImportedCatalog, KeepsRoomWhateverOtherLinesAskFor)
{
    String others;

    // Forty keys this time, with names such as artist or source_size that other lines use, and not
    // made-up ones as in the test before.
    for (auto* key : { "artist", "composer", "lyricist", "publisher", "Tempo", "BPM", "PRO", "CRDate", "pdfFilePath", "previewFileSize",
                       "source_size", "MediumSize", "HighSize", "FulldiscId", "FulldiscNum", "HighDiscID", "HighDiscNum", "PSDDiscID",
                       "PSDDiscNum", "FullZipFileName", "HighZipFileName", "MedZipFileName", "LowZipFileName", "PSDZipFileName", "wipename",
                       "revealername", "matteName", "matteContentId", "removeColorMateId", "isIOL", "Invert", "level", "itemType", "extn",
                       "versionName", "count", "startcount", "endcount", "dpi", "alphaType" })
        others << " " << key << "='x'";

    EXPECT_EQ (importCatalogDocument (write (volume ("Swoopets", "<content id='A'" + others + "/>"))), ProcedureStatus::Success);
    EXPECT_EQ (importCatalogDocument (write (volume ("Swoopets", "<content id='B' frames='5' resx='720'/>").replace ("'V'", "'Next'"))),
               ProcedureStatus::Success);

    CatalogItems items;
    items.readItems (SqlStatement ("field1 = 'B'"));
    ASSERT_EQ (items.size(), 1u);
    // Had those forty taken the room of the line's own keys, the frames and the width of B would
    // be lost without an error, since the import succeeds.
    EXPECT_EQ (items[0].text ("frames") + "|" + items[0].text ("resx"), "5|720");
}

TEST_F (ImportedCatalog, HasColumnsForAllThatALineAsksFor)
{
    // With an empty list the loop below would pass without having checked anything.
    EXPECT_FALSE (ProductLine::all().empty());

    for (const auto& line : ProductLine::all())
    {
        const auto& keys = LineKeys::ofLine (line.type);
        const auto& rules = line.catalog;
        EXPECT_LE (keys.size(), 40) << line.facadeName;

        // A line that has no use for one of these rules has a null pointer there, which counts as
        // right. Otherwise the key must be among the line's columns, in whatever case, or the
        // import would have no place for the value.
        for (auto* key : { rules.soundKey, rules.palOffsetKey, rules.laterKeys[0], rules.laterKeys[1], rules.laterKeys[2] })
            EXPECT_TRUE (key == nullptr || keys.contains (key, true)) << line.facadeName << " " << key;
    }
}

TEST_F (ImportedCatalog, GivesTemplatesAVolumeAndFiltersButNoItems)
{
    // The template is known beforehand from this table, as number 7 with the id T in volume V. The
    // import has to find it there by what the document says.
    addRow ("Tz_Download_Contents", { { "itemIdentifier", 7 }, { "itemId", "T" }, { "VID", "V" }, { "VType", "Quickdeck for AE" } });
    const auto tree = write ("<filters><f d='Nature' n='Nature' i='' u=''/></filters>", "tree.xml");
    const auto document = write (volume ("Quickdeck for AE", "<content id='T'><filter id='4' name='nature'/></content>"));
    EXPECT_EQ (importCatalogDocument (document, tree), ProcedureStatus::Success);
    EXPECT_EQ (rows ("SELECT productIdentifier, volumeName FROM All_Products_Table"), "37|V");
    // 7 is the number from the table above. The filter is 1, its number in the catalog, and not
    // the 4 that the document gives; it was found by its name, though nature and Nature differ in
    // case.
    EXPECT_EQ (rows ("SELECT ItemIdentifier, FilterId FROM Tz_FilterItemMap"), "7|1");
    EXPECT_EQ (items (1), "");
}

TEST_F (ImportedCatalog, SaysThatItsFiltersAreDamaged)
{
    const auto document = write (volume ("swoopets", "<content id='A1'/>"));
    // All the files exist before the loop begins, so each has a name of its own. An empty File
    // means that there are no filters, which isn't damage, and neither is a complete tree without
    // any filter.
    const std::pair<File, bool> filters[] { { File(), false }, { write ("<filters><f d='Nature' n='Nat", "cut.xml"), true },
                                            { write ({}, "empty.xml"), true },
                                            { write ("<filters/>", "sound.xml"), false } };

    for (const auto& [file, isDamaged] : filters)
    {
        // A new import for each file, so that the answer for one can't come from the file before.
        // Reading succeeds in every case: damaged filters are reported, but they don't keep the
        // volume out.
        CatalogImport import;
        EXPECT_EQ (import.read (document, file), ProcedureStatus::Success);
        EXPECT_EQ (import.hasDamagedFilters(), isDamaged) << file.getFileName();
    }
}

TEST_F (ImportedCatalog, FindsItemsByFilters)
{
    const String contents = "<content id='A'><Filters>Blue, Red,Blue</Filters></content><content id='B'><filter name='Red' "
                            "relevance='5'/></content>";
    EXPECT_EQ (importCatalogDocument (write (volume ("Clipvault HD", contents))), ProcedureStatus::Success);
    // The list of A names Blue twice and has a blank before Red, and gives one row for each of the
    // two. A relevance that isn't given is 0.
    EXPECT_EQ (rows ("SELECT i.itemIdentifier, f.Name, i.relevance FROM FilterItemMap i JOIN Filter f ON f.Id = i.FilterId "
                     "ORDER BY i.rowid"), "1|Blue|0 1|Red|0 2|Red|5");
    EXPECT_EQ (rows ("SELECT * FROM VolumeFilters"), "1000000001|1 1000000001|2");

    // A tree comes in a document of its own. The first three filters of a cut-out are the way to its folder.
    const auto tree = write ("<Composite_Filters product='Cutoutia' volume='V'><f display='Folders' name='Folders' FilterId='' unique='0'>"
                             "<f d='People' n='People' i='' u=''><f d='Old' n='Old' i='' u=''><f d='One' n='One' i='' u=''/></f></f></f>"
                             "<f d='Filters' n='Filters' i='' u=''><f d='Hat' n='Hat' i='' u=''/><f d='Old' n='Old' i='' "
                             "u=''/></f></Composite_Filters>", "tree.xml");

    // Both volumes use the same tree, though it names only V. The second import has to find the
    // filters of the first instead of adding them again.
    for (auto* name : { "V", "W" })
        EXPECT_EQ (
            importCatalogDocument (write (volume ("Cutoutia", "<content id='C'><Filters>People,OLD,One,hat</Filters></content><content "
                                                              "id='D'><Filters>Old,y,x,Hat</Filters></content>")
                                              .replace ("id='V'", "id='" + String (name) + "'")),
                                   tree),
            ProcedureStatus::Success);

    // The tree is numbered as it is read: Folders 1, People 2, Old 3, One 4, Filters 5, Hat 6 and
    // the second Old 7. C follows People, Old and One to its folder. The first three names of D
    // lead nowhere, and its Old isn't taken for number 7 either, so only Hat remains. Items 1 and
    // 2 are those of Clipvault.
    EXPECT_EQ (rows ("SELECT group_concat (f.filterName || f.filterId) FROM FilterItemMap i JOIN ctaFilter f ON f.filterId = i.FilterId "
                     "WHERE i.itemIdentifier > 2 GROUP BY i.itemIdentifier"), "People2,Old3,One4,Hat6 Hat6 People2,Old3,One4,Hat6 Hat6");
    // One distinct value means that each filter names both volumes. The W comes from the volume's
    // document, as the tree doesn't mention it.
    EXPECT_EQ (rows ("SELECT DISTINCT volumeName FROM ctaFilter"), "V, W");
}

// Volumes share the filters that are shown under one name, and each may call them as it likes.
TEST_F (ImportedCatalog, FindsItemsWhateverOthersCallTheirFilters)
{
    const String tree = "<Composite_Filters product='Cutoutia' volume='V'><f d='Folders' n='Folders'><f d='People' n='People'><f d='Old' "
                        "n='Old'><f d='One' n='One'/></f></f></f><f d='Filters' n='Filters'><f d='Hat' n='Hat'/><f d='Cap' n='Cap'/></f>"
                        "</Composite_Filters>";
    auto strange = tree;

    // Changes the inner names and leaves the names that are shown. All five filters are now called
    // x, so the name no longer tells one from another.
    for (auto* name : { "People", "Old", "One", "Hat", "Cap" })
        strange = strange.replace ("n='" + String (name) + "'", "n='x'");

    EXPECT_EQ (importCatalogDocument (write (volume ("Cutoutia", "<content id='A'/>")), write (strange, "strange.xml")),
               ProcedureStatus::Success);
    EXPECT_EQ (importCatalogDocument (write (volume ("Cutoutia", "<content id='B'><Filters>People,Old,One,Hat</Filters></content>")
                                                 .replace ("'V'", "'W'")), write (tree, "tree.xml")), ProcedureStatus::Success);
    // The filters were stored by the first volume, which calls them x. Those of B are found by the
    // names in its own tree and then by what is shown, so each of the four leads to the right row.
    EXPECT_EQ (rows ("SELECT f.displayName FROM FilterItemMap i JOIN ctaFilter f ON f.filterId = i.FilterId ORDER BY i.rowid"),
               "People Old One Hat");
}

TEST_F (ImportedCatalog, RefusesHarmfulDocumentsWithoutATrace)
{
    // This one alone would be accepted, so each document below is refused for the one thing that
    // was changed in it.
    const auto sound = volume ("Swoopets", "<content id='A' name='x'/>");
    // Taken before the first attempt and compared after the last, so that a row left behind by any
    // of the documents would show.
    const auto before = Databasefunc::getCatalogFile().loadFileAsString().hashCode64();

    // Some are cut or incomplete, and some have ids or folders that lead out of the place for
    // previews, also with blanks around them. Others are short but would grow in the catalog: a
    // parent id is repeated for each category, so 300 characters and 1000 categories make 300,000,
    // and a folder id of 1000 characters with 1000 fonts makes a million.
    for (const auto& document : { String(), sound.dropLastCharacters (30), sound.replace ("Korvane3", "../../home"),
                                  sound.replace ("preview_discid='", "preview_discid='/etc/"),
                                      sound.replace ("id='Source'", "id='a\\..\\..\\b'"),
                                  sound.replace ("id='Source'", "id='/home'"), sound.replace ("id='Source'", "id=' ~/.ssh'"),
                                  sound.replace ("id='Source'", "id='.. '"), sound.replace ("id='Source'", "id='.'"),
                                  sound.replace ("id='Source'", "id='Source' preview_suffix='./.ssh/id_rsa'"),
                                  sound.replace ("<disc", String::repeatedString ("<disc>", 100000) + "<disc"),
                                  sound.replace ("</volume>", "</volume><volume id='W'/>"),
                                  sound.replace ("</disc>", String::repeatedString ("<category><content/></category>", 10'010) + "</disc>"),
                                  sound.replace ("</disc>", "<parent id='" + String::repeatedString ("x", 300) + "'>"
                                                                + String::repeatedString ("<category><content/></category>", 1000)
                                                                + "</parent></disc>"),
                                  volume ("Tz Fonts", "<folder id='" + String::repeatedString ("x", 1000) + "'>"
                                                          + String::repeatedString ("<content id='A'/>", 1000) + "</folder>"),
                                  "<!DOCTYPE product SYSTEM '/etc/passwd'>" + sound, String ("<library id='x'><volume id='y'/></library>"),
                                  String ("<product id='Swoopets'/>") })
        EXPECT_EQ (importCatalogDocument (write (document)), ProcedureStatus::Failed) << document.substring (0, 200);

    EXPECT_EQ (importCatalogDocument (File ("/missing.xml")), ProcedureStatus::Failed);
    EXPECT_EQ (Databasefunc::getCatalogFile().loadFileAsString().hashCode64(), before);
}

// Or they could add sentences of their own to the program's.
TEST_F (ImportedCatalog, HasNamesOfOneLine)
{
    EXPECT_EQ (importCatalogDocument (write (volume ("Swoopets", "<content id='A'/>").replace ("'V'", "'V&#10;Your licence has ended.'"))),
               ProcedureStatus::Success);
    // The reference &#10; is a line break in XML, and it is stored as a blank.
    EXPECT_EQ (rows ("SELECT volumeName FROM All_Products_Table"), "V Your licence has ended.");
}

// Whoever makes a disc can list whatever he likes, and the catalog is locked meanwhile.
TEST_F (ImportedCatalog, TakesNoLongerPerItemWhenThereAreThousands)
{
    // The parts go to a stream, so that building these long documents stays quick itself.
    const auto repeated = [] (int times, const std::function<String (const String& number)>& part)
    {
        juce::MemoryOutputStream text;

        for (int i = 0; i < times; ++i)
            text << part (String (i));

        return text.toString();
    };

    const auto names = repeated (1000, [] (auto& i) { return "n" + i + ","; });
    // One element brings a thousand different names, and 30,000 more repeat the first of them, so
    // every one of these has to be recognised as known.
    const auto vectors = "<content id='A'><vectors v='" + names + "'/>"
                       + String::repeatedString ("<vectors v='n0'/>", 30'000) + "</content>";
    // No folder of the tree is called a, b or c, so the search for each of the 20,000 items ends
    // without a result.
    const auto cutouts = repeated (20'000, [] (auto& i) { return "<content id='" + i + "'><Filters f='a,b,c'/></content>"; });
    const auto fonts = repeated (20'000, [] (auto& i) { return "<folder id='F" + i + "'><content id='A'/></folder>"; });
    const auto tree = write ("<Composite_Filters product='Cutoutia' volume='V'><f d='Folders' n='Folders'>"
                             + repeated (19'000, [] (auto& i) { return "<f d='" + i + "' n='" + i + "'/>"; }) + "</f></Composite_Filters>",
                             "tree.xml");

    // The last number is how many rows a case adds to the items. 20,000 folders with one font each
    // make 40,000, as a folder is an item, too. The last case adds a single item, but all 19,000
    // filters must learn the name of a second volume.
    const struct { const char* what; String document; File filters; int items; } cases[]
    {
        { "names of one item",          volume ("Swoopets", vectors), {}, 1 },
        { "folders with one font",      volume ("Tz Fonts", fonts), {}, 40'000 },
        { "folders of cut-outs",        volume ("Cutoutia", cutouts), tree, 20'000 },
        { "filters of another volume",  volume ("Cutoutia", "<content id='A'/>").replace ("'V", "'W"), tree, 1 }
    };

    // The catalog isn't emptied between the cases, so known is the running total: 1, 40,001,
    // 60,001 and 60,002.
    for (int known = 0; const auto& c : cases)
    {
        // Measures the processor time of this process and not the time that passes, so other work
        // on the machine hardly changes the result.
        const auto start = std::clock();
        EXPECT_EQ (importCatalogDocument (write (c.document), c.filters), ProcedureStatus::Success) << c.what;
        EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 5) << c.what;
        EXPECT_EQ (integerOf ("SELECT count (*) FROM Products_Data_Table"), known += c.items) << c.what;
    }

    EXPECT_EQ (rows ("SELECT DISTINCT volumeName FROM ctaFilter"), "V, W");

    // A list has the names of an item's files once for each item of that id.
    const auto files = "<content id='B'><additionalfilenames>" + String::repeatedString ("<name>f</name>", 5000)
                     + "</additionalfilenames></content>";
    // Every capital V is replaced, in the name of the volume as well as in that of its disc.
    EXPECT_EQ (importCatalogDocument (write (volume ("Tz Fonts", files).replace ("V", "X"))), ProcedureStatus::Success);
    // The names beyond the limit are left out, and the volume is imported nevertheless. Equal
    // names count towards the limit one by one.
    EXPECT_EQ (integerOf ("SELECT count (*) FROM Additional_Contents WHERE itemId = 'B'"), int (CatalogLimits::filesOfItem));
}

// The document of a volume that grew by packs has the filters of its line once for each.
TEST_F (ImportedCatalog, HasTheFiltersOfAVolumeWithHundredsOfPacks)
{
    String colours;

    for (int i = 0; i < 100; ++i)
        colours << "<f d='" << i << "' n='" << i << "'/>";

    // The group of 101 filters stands here 250 times, which makes 25,250 elements. The import must
    // not refuse the tree for its length.
    const auto tree = write ("<Composite_Filters product='Cutoutia' volume='V'>"
                             + String::repeatedString ("<f d='Colours' n='Colours'>" + colours + "</f>", 250) + "</Composite_Filters>", "tree.xml");
    EXPECT_EQ (importCatalogDocument (write (volume ("Cutoutia", "<content id='A'/>")), tree), ProcedureStatus::Success);
    // One group and its hundred colours: repeated filters are stored once.
    EXPECT_EQ (integerOf ("SELECT count (*) FROM ctaFilter"), 101);
}

TEST_F (ImportedCatalog, LeavesTheOldCatalogOrTheNewOneWhenTheProcessIsKilled)
{
    constexpr int itemsOfVolume = 200;
    String contents;

    for (int i = 0; i < itemsOfVolume; ++i)
        contents << "<content id='I" << i << "' name='Item " << i << "'><Filters>Blue</Filters><keywords>one, two</keywords></content>";

    const auto document = write (volume ("Clipvault HD", contents));
    const auto start = juce::Time::getMillisecondCounterHiRes();
    EXPECT_EQ (importCatalogDocument (document), ProcedureStatus::Success);
    // One whole import is timed to know within which span a kill can hit it. The clock gives
    // milliseconds and usleep() takes microseconds.
    auto longest = 1000 * (juce::Time::getMillisecondCounterHiRes() - start);    // microseconds

    // A fixed seed gives the same sequence of numbers in each run, though the moments still depend
    // on the machine.
    juce::Random random (1);
    int volumes = 1, finished = 0;
    constexpr int rounds = 200;

    for (int round = 0; round < rounds; ++round)
    {
        // A connection to an SQLite database must not be carried over a fork, so it is dropped
        // first. The checks of the round before have opened it again.
        Databasefunc::DestroyInstance();
        const auto process = fork();

        // The child leaves with _exit(), so that it runs neither the rest of the test nor the
        // handlers and buffers that it inherited from the parent.
        if (process == 0)
            _exit (importCatalogDocument (document) == ProcedureStatus::Success ? 0 : 1);

        usleep ((useconds_t) (random.nextDouble() * longest));
        // The import may have ended by now. The number of the process is still its own until
        // waitpid() below, so no other one can be hit.
        kill (process, SIGKILL);
        // Waits until the child is really gone, so that nothing writes to the catalog during the
        // checks.
        waitpid (process, nullptr, 0);

        const auto now = integerOf (SqlStatement ("SELECT count (*) FROM All_Products_Table"));
        ASSERT_EQ (textOf (SqlStatement ("PRAGMA quick_check")), "ok");
        // Whether the kill came before or after the end of the import can't be known here, so both
        // counts are right. Anything else would mean that a stored volume was lost or counted
        // twice.
        ASSERT_TRUE (now == volumes || now == volumes + 1);

        // Each item has one row in each of these tables, so three volumes must have 600 in each. A
        // volume that was stored without some of its items would show here.
        for (auto* table : { "Products_Data_Table", "Keywords_Info_Table", "FilterItemMap" })
            ASSERT_EQ (integerOf (SqlStatement ("SELECT count (*) FROM ").name (table)), now * itemsOfVolume) << table;

        // A finished import shortens the span to 0.6, and a killed one lengthens it by a
        // twentieth. About eleven killed ones make up for one that finished, as 1.05 to the
        // eleventh is 1.71 and 0.6 times that is 1.03.
        longest *= now > volumes ? 0.6 : 1.05;    // so that some end in time, however busy the machine is
        finished += now - volumes;
        volumes = now;
    }

    // Both outcomes must have occurred. If all imports had been killed, or none, the rounds would
    // have shown only one side.
    EXPECT_GT (finished, 0);
    EXPECT_LT (finished, rounds);
}
