#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/data/MyProductsDB.h>
#include <korvane3/data/VolumeQueries.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <kit/ProgramFolders.h>

using namespace KorvaneDB;
using juce::File;
using juce::String;

struct Install : TestCatalog
{
    static File installed (const String& path)    { return File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (path); }
    static File shared (const String& path)       { return File (Utilities::getProductSpecificFolder()).getChildFile (path); }
    static int count (const char* table)          { return integerOf (SqlStatement ("SELECT count (*) FROM ").name (table)); }
};

TEST_F (Install, BringsTheDemoVolumes)
{
    EXPECT_TRUE (installDemoVolumes());
    EXPECT_EQ (MyProductsDB::getNumOfMyProducts(), 3);
    EXPECT_EQ (MyProductsDB::getMyProduct ("Swoopets Demo")->catalogFolder, installed ("DEMO_SWP_D01").getFullPathName());
    EXPECT_EQ (count ("Keywords_Info_Table"), 7);

    for (auto* file : { "DEMO_SWP_D01/DB0101.mov", "DEMO_SVT_D01/Calm/DS_0101.ogg", "DEMO_CVN_D01/CV0101.jpg", "UpdatesXML/DEMO_SWP_D01.xml" })
        EXPECT_TRUE (installed (file).existsAsFile()) << file;

    for (auto* file : { "DEMO_SWP_D01/1.tpk", "DEMO_SWP_D01/disc_1.png", "DEMO_SWP_D01/DEMO_SWP_D01.xml" })
        EXPECT_FALSE (installed (file).exists()) << file;

    for (auto* file : { "Swoopets/1.tpk", "Swoopets/disc_1.png", "Strumvault/svt_main_sml_select.jpg", "Chapelvine/1.tpk" })
        EXPECT_TRUE (shared (file).existsAsFile()) << file;

    // Given up, and installed again
    MyProductData volume;
    volume.volumeName = "Swoopets Demo";
    volume.version = "2";
    volume.option = kPreviewsOnWeb;
    EXPECT_TRUE (MyProductsDB::removeMyProduct (volume));
    EXPECT_EQ (MyProductsDB::getNumOfMyProducts(), 2);
    const auto items = count ("Products_Data_Table");

    EXPECT_TRUE (installDemoVolumes());
    EXPECT_EQ (MyProductsDB::getNumOfMyProducts(), 3);
    EXPECT_EQ (count ("Products_Data_Table"), items);
    EXPECT_EQ (count ("All_Products_Table"), 3);
}
