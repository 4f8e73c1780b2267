/*
 * Checks the scan in three ways: by fixed texts with the reason expected for each, by random texts
 * whose accepted ones are also parsed and measured, and by files that are missing, too large, too
 * deep or reached through a link. The random test compares the scan with the toolkit's parser,
 * since the scan is of use only while both agree on where tags, comments and texts end.
 */
#include <markupscan/ForeignXml.h>
#include <testkit/TestKit.h>
#include <sys/stat.h>
#include <unistd.h>

using juce::String, juce::CharPointer_UTF8;

TEST (ForeignXml, refusesWhatCouldHarm)
{
    // The limit is met from both sides below: 100 levels pass and 101 are refused.
    const auto nested = [] (int levels) { return String::repeatedString ("<a>", levels) + String::repeatedString ("</a>", levels); };

    const auto attributes = [] (int number) { return "<a" + String::repeatedString (" b=''", number) + "/>"; };

    // Tricks by which a level would seem to end before it does
    const auto hidden = [] (const char* tag) { return String::repeatedString (tag, 1000); };

    // An empty reason stands for null, that is, for a text that is accepted. With
    // mostForeignElements of "<b/>" the enclosing "<a>" makes one too many. In "<a><!--></a>-->"
    // the "</a>" belongs to the comment and closes nothing.
    struct { String text; const char* harm; } cases[] =
    {
        { "<?xml version=\"1.0\"?>\n<!-- <a & b> --><a b='>' c=\"/>\"><d/>R &amp; B, &#38; &#x26;<![CDATA[ <x & y> ]]></a>", "" },
        { nested (100), "" },
        { attributes (xml::mostForeignAttributes), "" },
        { attributes (xml::mostForeignAttributes + 1), "has too many attributes" },
        { "<a>" + String::repeatedString ("<b/>", xml::mostForeignElements) + "</a>", "has too many elements" },
        { "<a><b/>cut", "is cut off" },
        { "<a><b/></a", "is cut off" },
        { nested (101), "is nested too deeply" },
        { hidden ("<a b='/>'>"), "is nested too deeply" },
        { hidden ("<a><!--></a>-->"), "is nested too deeply" },
        { hidden ("<a><?></a>?>"), "is nested too deeply" },
        { "<a>&#x1000000;</a>", "has an unknown reference" },
        { hidden ("<a <!-- /> --> >"), "has a malformed tag" },
        { hidden ("<a b=\"&#x\" c=\"/>\">"), "has a malformed tag" },
        { hidden ("<a>& </a> ;"), "has an unknown reference" },
        { "<!DOCTYPE a [<!ENTITY b SYSTEM \"/etc/passwd\">]><a>&b;</a>", "declares a document type" },
        { "<a>&b;</a>", "has an unknown reference" }
    };

    for (auto& c : cases)
    {
        const auto* harm = xml::findHarm (c.text.toRawUTF8());
        EXPECT_STREQ (harm != nullptr ? harm : "", c.harm) << c.text.substring (0, 100);
    }
}

// An element without children counts as one level. Text nodes are children too, so "<a>x</a>" has
// two.
static int levelsOf (const juce::XmlElement& element)
{
    int levels = 0;

    for (auto* child : element.getChildIterator())
        levels = std::max (levels, levelsOf (*child));

    return levels + 1;
}

// What is a comment or a text for one of the two must be so for the other.
TEST (ForeignXml, theParserFindsNoFurtherLevels)
{
    // One level more than allowed, even without the "<a>" around it. A text that holds it can pass
    // only if the scan takes it for part of something it skips, such as a comment.
    const auto deep = String::repeatedString ("<b>", 101) + String::repeatedString ("</b>", 101);
    const String pieces[]
    {
        "<a", "<a>", "</a>", "/>", ">", "< b", "/", " b", "=", "='", "\"", "'", "<!--", "-->", "<![CDATA[", "]]>", "<?", "?>", "?", "!",
        " ", "text", "&amp;", "&x;", CharPointer_UTF8 ("\xc3\x97"), CharPointer_UTF8 ("\xe3\x80\x80"), deep
    };
    // The fixed seed gives the same texts in each run, so a failure can be repeated.
    juce::Random random (1);
    int parsed = 0;

    for (int i = 0; i < 300000; ++i)
    {
        String text ("<a>");

        for (int n = random.nextInt (12); --n >= 0;)
            text << pieces[random.nextInt ((int) std::size (pieces))];

        text << deep << pieces[random.nextInt ((int) std::size (pieces))] << "</a>";

        if (xml::findHarm (text.toRawUTF8()) == nullptr)
            if (const auto root = juce::parseXML (text))
            {
                ++parsed;
                // One level more than the limit is allowed here, because the scan doesn't count
                // text nodes. The deep part is shortened to keep the message readable.
                ASSERT_LE (levelsOf (*root), xml::deepestForeignNesting + 1) << text.replace (deep, "DEEP");    // with a text
            }
    }

    // Without enough texts that pass both, the loop would prove nothing.
    EXPECT_GT (parsed, 1000);

    // For the scan, the quotes hide the start of the CDATA section and the comment hides the
    // reference and the deep part, so it finds no harm. The null has to come from the parser.
    for (const char* tag : { "<b \"<![CDATA[\">", "<b c=d \"<![CDATA[\">" })    // the parser gives it up at a letter
        EXPECT_EQ (xml::parseForeign (String ("<a>") + tag + "<!-- ]]>&unknown;" + deep + "--></b></a>"), nullptr) << tag;
}

TEST (ForeignXml, opensFiles)
{
    const auto file = test::temporaryFolder().getChildFile ("volume.xml");
    // The file doesn't exist yet, so its size is 0 and nothing is read.
    EXPECT_EQ (xml::openForeign (file), nullptr);

    file.replaceWithText ("<a b='1'/>");
    const auto document = xml::openForeign (file);
    ASSERT_NE (document, nullptr);
    EXPECT_EQ (document->getDocumentElement()->getStringAttribute ("b"), "1");

    // The stream appends to the 10 bytes already there, which makes the file 10 bytes too large.
    // Being a temporary, it is closed before the next line opens the file.
    juce::FileOutputStream (file).writeRepeatedByte (' ', (size_t) xml::largestForeignDocument);
    EXPECT_EQ (xml::openForeign (file), nullptr);
}

TEST (ForeignXml, parsesOnlyWhatIsHarmless)
{
    const auto file = test::temporaryFolder().getChildFile ("deep.xml");
    EXPECT_EQ (xml::parseForeign (file), nullptr);
    // The scan gives up at the 101st level, so the parser doesn't get to call itself 200000 times.
    file.replaceWithText (String::repeatedString ("<a>", 200000));
    EXPECT_EQ (xml::parseForeign (file), nullptr);
    EXPECT_EQ (xml::parseForeign (file.loadFileAsString()), nullptr);

    file.replaceWithText ("<a/>");
    EXPECT_NE (xml::parseForeign (file, "a"), nullptr);
    EXPECT_NE (xml::parseForeign ("<a/>"), nullptr);
    // The text parses, but its root has another name than the one asked for.
    EXPECT_EQ (xml::parseForeign ("<a/>", "b"), nullptr);
}

// Many a document of a shared catalog is written back there, with additions.
TEST (ForeignXml, aStrangersLinkLeadsToNothingPrivate)
{
    const auto shared = test::temporaryFolder(), home = test::temporaryFolder();
    const auto document = shared.getChildFile ("filters.xml"), passwords = home.getChildFile ("accounts.xml");
    // The link lies in the shared folder and points to a file in the private one.
    ASSERT_TRUE (passwords.replaceWithText ("<accounts/>") && passwords.createSymbolicLink (document, false));
    // chmod gives 0 or -1, so the sum is 0 only if both calls succeed.
    EXPECT_EQ (chmod (shared.getFullPathName().toRawUTF8(), 0777) + chmod (home.getFullPathName().toRawUTF8(), 0700), 0);
    EXPECT_NE (xml::parseForeign (document), nullptr);    // the user's own

    // lchown changes the owner of the link itself and leaves its target alone.
    if (lchown (document.getFullPathName().toRawUTF8(), 1, 1) != 0)
        GTEST_SKIP() << "Only root can make links for others.";

    EXPECT_EQ (xml::parseForeign (document), nullptr);
}
