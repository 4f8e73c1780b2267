/*
 * Writes output settings to records and preferences, reads them into fresh objects and compares
 * the two. Three layouts stand for the kinds of lines, and each is tried as a full list record and
 * as the shorter form of a settings file. Most comparisons write the read object once more and
 * compare the bytes, so a field that is read differently from how it was written shows up. Further
 * tests cover lists of older versions, which are put together field by field, names that are too
 * long, and copies.
 */
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/products/kit/LineOutputSettings.h>
#include <korvane3/products/kit/AudioLineSettings.h>
#include <korvane3/products/kit/SettingsArchive.h>
#include <kit/ProductNumbers.h>
#include <testkit/TestKit.h>

namespace
{
    // The rows differ in what their records hold: silent has no sound fields, loud has them in
    // lists above version 4, and still leaves out the premultiplying and the preset.
    const OutputLayout silent { .presetAgain = true }, loud { .soundsSinceList = 4 },
        still { .premultiply = false, .preset = false, .factoryFormat = kFormatPng };

    struct Output : LineOutputSettingsOf<Output>
    {
        // The row is handed over by reference; the ones used here live as long as the program.
        explicit Output (const OutputLayout& row) : LineOutputSettingsOf (row) {}
        using LineOutputSettingsOf::operator=;
    };

    struct SongOutput : AudioOutputSettingsOf<SongOutput, kStrumvault> {};

    // The bytes of a record, which the tests compare in place of single fields. With full it is
    // the record of a list, which holds the item's name, too.
    juce::MemoryBlock stored (const Output& settings, bool full)
    {
        juce::MemoryOutputStream out;
        EXPECT_TRUE (settings.writeOutputSettingsToFile (out, full));
        return out.getMemoryBlock();
    }

    void customise (Output& settings)
    {
        settings.setFormat (kFormatTiff);
        settings.saveName = "name";
        settings.presetName = "Mine";
        settings.myListId = 3;
        settings.engineSettings->_shouldPremultiply = true;
        settings.engineSettings->_outputWidth = 1920;
        settings.SetTrackOptions (kSoundSeparate);
        settings.SetAudioFormat (kFormatAiff);
    }
}

TEST (LineOutputSettings, ComeBackFromListsFilesAndPreferences)
{
    for (const auto* row : { &silent, &loud, &still })
        for (const bool full : { true, false })
        {
            Output written (*row), read (*row);
            customise (written);
            written.saveLocation = juce::File::getSpecialLocation (juce::File::userDocumentsDirectory).getFullPathName();
            const auto block = stored (written, full);
            juce::MemoryInputStream in (block, false);

            ASSERT_TRUE (read.readOutputSettingsFromFile (in, full, kSwoopets));
            // The reader must take exactly what was written, for in a file or list something else
            // may follow the record.
            EXPECT_TRUE (in.isExhausted());
            // A value that both writing and reading pass over wouldn't show in this comparison;
            // the name and the width are therefore looked at directly.
            EXPECT_EQ (stored (read, full), block);
            EXPECT_EQ (read.saveName, full ? "name" : "");    // another item keeps its own
            EXPECT_EQ (read.engineSettings->_outputWidth, 1920);

            juce::XmlElement defaults ("DefaultSettings"), again ("DefaultSettings");
            written.writePrefernceOutputXml (defaults);
            // A fresh object must accept the defaults on its own, before they go into the one that
            // has already read a record.
            ASSERT_TRUE (Output (*row).readPrefernceOutputXml (defaults));
            read.readPrefernceOutputXml (defaults);
            read.writePrefernceOutputXml (again);
            // With false, the order of the attributes counts as well.
            EXPECT_TRUE (again.isEquivalentTo (&defaults, false));
        }

    Output settings (silent);
    // Five bytes, with the closing zero: too short for the "OUTPUT SETTINGS" that opens a record.
    // Refused input must leave the settings untouched.
    juce::MemoryInputStream foreign ("SETT", 5, false);
    EXPECT_FALSE (settings.readOutputSettingsFromFile (foreign, true, kSwoopets));
    EXPECT_EQ (settings.saveLocation, "");
}

// A stranger's list packs megabytes of letters to nothing, and each window with the name lays them all out.
TEST (LineOutputSettings, TakeNoEndlessNameFromAList)
{
    // Takes its arguments by value and as any type, so that both kinds of settings run through the
    // same steps.
    const auto read = [] (auto written, auto again)
    {
        written.saveName = juce::String::repeatedString ("A", 10000);
        juce::MemoryOutputStream out;
        written.writeOutputSettingsToFile (out, true);
        // The stream keeps its own copy (true), since the block is a temporary that is gone after
        // this statement.
        juce::MemoryInputStream in (out.getMemoryBlock(), true);
        // The name is cut, but all of its 10000 letters must be read past, or the next field would
        // start in the middle of them.
        EXPECT_TRUE (again.readOutputSettingsFromFile (in, true, kSwoopets) && in.isExhausted());
        EXPECT_EQ (again.saveName.length(), CatalogLimits::lettersOfName);
    };

    read (Output (silent), Output (silent));
    read (SongOutput(), SongOutput());
}

// Their record doesn't say it.
TEST (LineOutputSettings, OfPicturesWithoutAlphaLieOnBlackAgain)
{
    for (const auto format : { kFormatPng, kFormatJpeg })
    {
        Output written (still), read (still);
        written.setFormat (format);
        juce::MemoryInputStream in (stored (written, true), true);
        ASSERT_TRUE (read.readOutputSettingsFromFile (in, true, kQuillora));
        // The value follows from the format alone: false for PNG, which can carry alpha, and true
        // for JPEG, which can't.
        EXPECT_EQ (read.engineSettings->_shouldPremultiply, format == kFormatJpeg);
    }
}

TEST (LineOutputSettings, ReadOlderLists)
{
    // The versions lie on both sides of each change: 1 has no preset yet, 4 is the last without
    // sound, 7 the last with the old meaning of the format number, and 8 the first with the new
    // one.
    for (const int version : { 1, 4, 7, 8 })
    {
        Output written (loud), read (loud);
        juce::MemoryOutputStream out;
        RecordWriter write (out);
        write (juce::String ("OUTPUT SETTINGS"), juce::String ("/elsewhere"), juce::String ("name"), kFormatAviType2, 0, 1);

        if (version > 1)
            write (true, juce::String ("Mine"));

        write (written.engineSettings->SaveSettingsAsStr());

        if (version > 4)
            write (kFormatAiff, kSoundSeparate);

        juce::MemoryInputStream list (out.getMemoryBlock(), true);
        RecordInput in (list, version);
        EXPECT_TRUE (read.readOutputSettingsFromFile (in, true, kSwoopetsHD));

        EXPECT_TRUE (in.isExhausted()) << version;
        // The same number is read in two ways: as kFormatWindowsMedia from versions 1, 4 and 7,
        // and as kFormatAviType2 from 8. Fields that a version lacks get their defaults, "Custom"
        // and kSoundInMovie.
        EXPECT_EQ (read.outputFormat, version < 8 ? kFormatWindowsMedia : kFormatAviType2);
        EXPECT_EQ (read.presetName, version > 1 ? "Mine" : "Custom");
        EXPECT_EQ (read.getTrackOptions(), version > 4 ? kSoundSeparate : kSoundInMovie);
    }
}

TEST (LineOutputSettings, CopiesOwnTheirEngineSettings)
{
    Output original (silent), other (silent);
    customise (original);
    const auto copy = original.createCopy();
    auto& copied = dynamic_cast<Output&> (*copy);
    // Changed after copying: if the two shared their engine settings, the copy would show 1 below
    // and not 1920.
    original.engineSettings->_outputWidth = 1;
    EXPECT_EQ (copied.outputFormat, kFormatTiff);
    // The copy must keep the derived type, too; the cast throws if it is another one.
    EXPECT_EQ (dynamic_cast<ImageSequenceOutputSettings&> (*copied.engineSettings).imageSequenceType, TiffSequence);
    EXPECT_EQ (copied.engineSettings->_outputWidth, 1920);

    other.saveName = "own";
    other.setOutputValuesExceptName (copied);
    EXPECT_EQ (other.saveName, "own");
    EXPECT_EQ (other.presetName, "Mine");
    EXPECT_EQ (other.engineSettings->_outputWidth, 1920);
}
