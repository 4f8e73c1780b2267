/*
 * Checks how the items of a settings document are looked up by id and read into product data. One
 * shared document, full of odd attribute values, serves the lookups that succeed; the second test
 * uses texts that must be refused as a whole.
 */
#include <korvane3/data/records/TzSettingsProductData.h>
#include <testkit/TestKit.h>

using juce::String;
using Utilities::LoadProductDataFromSettingsXml;

static const String document = R"(<?xml version="1.0"?>
<settings>
  <content id="CLIP" IType="1" RX="720x" RY="486" FRAMES="90" opfps="29.97" Res="ntsc" HasBase=" yes" Alpha="wide" unknown="7">
    <content id="BELL" FType="1" Dur="0:03" srcSFX="wav"/>
    <group><content id="MATTE" FType="5" srcSFX="mov"/></group>
  </content>
  <content id="clip" RX="1"/>
  <content id="OTHER" HasBase="on"/>
</settings>)";

TEST (PackageSettings, GiveAnItemWithItsParts)
{
    // Two items match "Clip" when case is ignored, and the first wins: it has the parts. "720x"
    // gives 720, "wide" gives 0, and " yes" is true despite its space. MATTE counts as a part
    // though a group lies between.
    const auto clip = LoadProductDataFromSettingsXml (document, "Clip");
    ASSERT_TRUE (clip);
    EXPECT_EQ (clip->rx, 720);
    EXPECT_EQ (clip->ry, 486);
    EXPECT_EQ (clip->frames, 90);
    EXPECT_EQ (clip->opFPS, 29.97);
    EXPECT_EQ (clip->alpha, 0);
    EXPECT_EQ (clip->fType, 7);
    EXPECT_TRUE (clip->hasBase);
    ASSERT_EQ (clip->children.size(), 2u);
    EXPECT_EQ (clip->children[0].dur, "0:03");
    EXPECT_EQ (clip->children[1].id, "MATTE");

    EXPECT_EQ (LoadProductDataFromSettingsXml (document, "bell")->srcSFX, "wav");
    EXPECT_FALSE (LoadProductDataFromSettingsXml (document, "OTHER")->hasBase);
    EXPECT_EQ (LoadProductDataFromSettingsXml (document, "")->children.size(), 3u);    // all of it

    // An id that isn't there gives an empty item, not none. So a false result in the next test
    // means that the document itself was refused.
    const auto unknown = LoadProductDataFromSettingsXml (document, "missing");
    ASSERT_TRUE (unknown);
    EXPECT_EQ (unknown->id, "");
}

TEST (PackageSettings, OfADamagedOrHarmfulDocumentAreNone)
{
    for (const auto& text : { String(), String ("no document"), document.dropLastCharacters (20),
                              String::repeatedString ("<content id='a'>", 5000) + String::repeatedString ("</content>", 5000) })
        EXPECT_FALSE (LoadProductDataFromSettingsXml (text, "CLIP")) << text.substring (0, 40);
}
