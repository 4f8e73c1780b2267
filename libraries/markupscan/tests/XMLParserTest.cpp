/*
 * Runs small documents through a parser that records its calls, and compares the record with the
 * expected one as a single line of text. That covers the order of the visits, the values seen
 * during each and the calls that don't come after a stop or an error. The last test looks names up
 * in another case than the document has.
 */
#include <markupscan/XMLParser.h>
#include <markupscan/XmlNames.h>
#include <testkit/TestKit.h>

// Writes down every call, as "parent/tag attributes type value", and stops at one tag.
struct RecordingParser : XMLParser
{
    using XMLParser::GetAttributeValue;
    using XMLParser::GetIntAttribute;

    ProcedureStatus ProcessElement (const juce::String& parent, const juce::String& tag, int numAttributes, ElementType type) override
    {
        // For "<a x='1'>" with children the entry is "/a 1 1 1": no parent, one attribute, type
        // kHasChildElements and the value "1". In "a/b 1 0 word" the one attribute is that of the
        // text node, which holds the text.
        calls.add (parent + "/" + tag + " " + juce::String (numAttributes) + " " + juce::String (type) + " " + GetAttributeValue (0));
        return tag == stopAt ? ProcedureStatus::UserCanceld : ProcedureStatus::Success;
    }

    void ExitElement (const juce::String& parent, const juce::String& tag) override    { calls.add ("exit " + parent + "/" + tag); }
    void ParsingDone() override                                                        { calls.add ("done"); }
    void ParseError (const juce::String& message) override                             { calls.add ("error"); }

    juce::StringArray calls;
    juce::String stopAt = "stop";
};

TEST (XMLParser, reportsElementsInTheirOrder)
{
    // Stopping at a child still ends with "done", stopping at the root doesn't. The broken texts
    // give "error" alone, since nothing is visited.
    struct { const char* text; ProcedureStatus result; const char* calls; } cases[] =
    {
        { "<a x='1'><b>word</b><c y='2'/></a>", ProcedureStatus::Success,
          "/a 1 1 1, a/b 1 0 word, exit a/b, a/c 1 0 2, exit a/c, done" },
        { "<a><b z='3'><c/></b></a>", ProcedureStatus::Success,
          "/a 0 1 , a/b 1 1 3, b/c 0 0 , exit b/c, exit a/b, done" },
        // Text in front hides the rest of its element; text after a child is visited by itself.
        { "<a><b z='3'>word<c/></b><d/>tail</a>", ProcedureStatus::Success,
          "/a 0 1 , a/b 1 0 word, exit a/b, a/d 0 0 , exit a/d, a/ 1 0 tail, exit a/, done" },
        { "<a><b/><stop><c/></stop><d/></a>", ProcedureStatus::UserCanceld, "/a 0 1 , a/b 0 0 , exit a/b, a/stop 0 1 , done" },
        { "<stop><b/></stop>", ProcedureStatus::UserCanceld, "/stop 0 1 " },
        { "<a/>", ProcedureStatus::Failed, "/a 0 0 , done" },
        { "<a><b></a>", ProcedureStatus::Failed, "error" },
        { "", ProcedureStatus::Failed, "error" }
    };

    for (auto& c : cases)
    {
        juce::XmlDocument document { juce::String (c.text) };
        RecordingParser parser;
        // No document is set yet, so this fails before any visit.
        EXPECT_EQ (parser.StartParsing(), ProcedureStatus::Failed) << "without a document";
        parser.SetXMLDocument (&document);

        // The second run must give the same record, which shows that StartParsing() starts afresh
        // and keeps nothing from the walk before.
        for (int run = 0; run < 2; ++run)
        {
            parser.calls.clear();
            EXPECT_EQ (parser.StartParsing(), c.result) << c.text;
            EXPECT_EQ (parser.calls.joinIntoString (", "), c.calls);
        }
    }
}

TEST (XMLParser, hasNeutralValuesBeforeTheWalk)
{
    // Without a current element the text is empty, and an empty text converts to 0.
    RecordingParser parser;
    EXPECT_EQ (parser.GetAttributeValue (0), "");
    EXPECT_EQ (parser.GetIntAttribute (0), 0);
}

TEST (XmlNames, ignoreCase)
{
    // Each look-up below differs from the document in the case of its name. The values carry a
    // leading blank and a unit, to try the conversions too.
    const auto element = juce::parseXML ("<Skins audioIndex='7'><SKIN currentSkin=' Yes' size='12 kB' version='1.5'/></Skins>");
    ASSERT_NE (element, nullptr);
    EXPECT_TRUE (xml::hasTag (*element, "skins"));
    EXPECT_EQ (xml::intAttribute (*element, "audioindex"), 7);

    const auto* skin = xml::child (*element, "Skin");
    ASSERT_NE (skin, nullptr);
    EXPECT_TRUE (xml::boolAttribute (*skin, "CurrentSkin"));
    EXPECT_EQ (xml::intAttribute (*skin, "Size"), 12);
    EXPECT_EQ (xml::doubleAttribute (*skin, "VERSION"), 1.5);
    EXPECT_EQ (xml::attribute (*skin, "name", "none"), "none");
    // The element itself has the tag but no children, and child() doesn't count the element it
    // starts from.
    EXPECT_EQ (xml::child (*skin, "Skin"), nullptr);
}
