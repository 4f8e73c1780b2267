/*
 * Writes documents and lists to a temporary file and reads them back, to see that a refused one
 * leaves the earlier file in place, that a list loses just the entries that can't stay, and that a
 * damaged file is moved away and reported.
 */
#include <markupscan/ForeignXml.h>
#include <markupscan/KeptDocument.h>
#include <platform/DamagedFile.h>
#include <testkit/TestKit.h>

using juce::String;

struct KeptDocument : testing::Test
{
    static std::unique_ptr<juce::XmlElement> entry (const char* name, int levels = 1, int letters = 1)
    {
        auto element = std::make_unique<juce::XmlElement> (name);
        element->setAttribute ("text", String::repeatedString ("x", letters));

        // The loop adds levels - 1 elements around the first, so the default of 1 leaves it alone.
        // Each outer element takes ownership of the inner one through release().
        while (--levels > 0)
        {
            auto outer = std::make_unique<juce::XmlElement> (name);
            outer->addChildElement (element.release());
            element = std::move (outer);
        }

        return element;
    }

    const juce::File file = test::temporaryFolder().getChildFile ("Presets.list");
};

TEST_F (KeptDocument, OneThatNobodyCouldReadAgainTakesNoPlace)
{
    juce::XmlElement list ("list");
    list.addChildElement (entry ("first").release());
    ASSERT_TRUE (xml::writeKept (file, list));

    // The innermost of the 101 elements is written as "<deep .../>" and opens no level. The other
    // 100 and the list make 101, one more than allowed.
    list.addChildElement (entry ("deep", xml::deepestForeignNesting + 1).release());
    EXPECT_FALSE (xml::writeKept (file, list));
    ASSERT_NE (xml::readKept (file), nullptr);
    EXPECT_EQ (xml::readKept (file)->getNumChildElements(), 1);

    // Of a list, the other entries are kept.
    constexpr int third = int (xml::largestForeignDocument / 3);
    list.addChildElement (entry ("long", 1, third).release());
    // "deep" goes first, as it can't be read even alone. About 33.5 million bytes remain, more
    // than the 30198987 aimed at, so "longest" goes next. That leaves some 11 million, and "long"
    // stays.
    list.addChildElement (entry ("longest", 1, third * 2).release());
    list.addChildElement (entry ("last").release());
    ASSERT_TRUE (xml::writeKeptList (file, list));
    const auto kept = xml::readKept (file);
    ASSERT_NE (kept, nullptr);
    String names;

    for (const auto* left : kept->getChildIterator())
        names << left->getTagName() << " ";

    EXPECT_EQ (names, "first long last ");
}

TEST_F (KeptDocument, ADamagedOneIsSetAsideAndTheUserIsTold)
{
    String told;
    // True only if the file was written, couldn't be read and is gone from its place afterwards.
    const auto damage = [&] { return file.replaceWithText ("<list><en") && xml::readKept (file) == nullptr && ! file.exists(); };
    // This happens before anybody listens, yet the text expected below has it as its first line: a
    // listener that comes later is still told.
    ASSERT_TRUE (damage());
    desktop::onSetAside ([&] (auto& damaged, auto& kept)
    {
        if (damaged == file)
            told << kept.getFileName() << ": " << kept.loadFileAsString() << "\n";
    });
    EXPECT_TRUE (damage());
    // The listener refers to a local variable, so it is taken back before the test ends.
    desktop::onSetAside ({});
    EXPECT_EQ (told, "Presets (damaged).list: <list><en\nPresets (damaged)(2).list: <list><en\n");
}
