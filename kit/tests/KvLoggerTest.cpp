/*
 * Checks the log file that the logger singleton keeps: what a run appends, how much of earlier
 * runs survives and how repeated lines are folded. The tests work on one path, so each destroys
 * the instance before touching the file. Lines given to juce::Logger arrive there only while an
 * instance exists.
 */
#include <kit/KvLogger.h>
#include <kit/ProgramFolders.h>
#include <testkit/TestKit.h>

static juce::File logFile()    { return juce::File (Utilities::getSkinSpecificFolder()).getChildFile ("logfile.txt"); }

TEST (KvLogger, eachRunAppendsAHeaderAndItsLines)
{
    KvLogger::destroyInstance();
    logFile().deleteFile();

    for (auto* run : { "first run", "second run" })
    {
        EXPECT_EQ (&KvLogger::getInstance(), &KvLogger::getInstance());
        juce::Logger::writeToLog (run);
        KvLogger::destroyInstance();
        juce::Logger::writeToLog ("to nobody");
    }

    const auto text = logFile().loadFileAsString();
    const auto header = "\r\n" + juce::String::repeatedString ("*", 58) + "\r\nStarting Logger\r\nLog started: ";
    EXPECT_TRUE (text.startsWith (header));
    // A second header has to follow the first run's line, which shows that the second run appended
    // and didn't start the file afresh.
    EXPECT_TRUE (text.fromFirstOccurrenceOf ("first run\r\n", false, false).startsWith (header)) << text;
    EXPECT_TRUE (text.endsWith ("second run\r\n"));
    EXPECT_FALSE (text.contains ("to nobody"));
}

TEST (KvLogger, aLongLogKeepsItsEnd)
{
    KvLogger::destroyInstance();

    for (int excess : { 0, 1 })
    {
        const juce::String oldest ("oldest line\r\n");
        // Fills the file to exactly the limit, then to one byte more: with 0 the oldest line may
        // stay, with 1 it has to go.
        const int rest = int (KvLogger::keptFromEarlierRuns) - oldest.length() + excess;
        logFile().replaceWithText (oldest + juce::String::repeatedString ("x", rest), false, false, nullptr);
        KvLogger::getInstance();
        KvLogger::destroyInstance();
        EXPECT_EQ (logFile().loadFileAsString().startsWith (oldest), excess == 0);
    }
}

TEST (KvLogger, staysSmallWhateverIsWritten)
{
    KvLogger::destroyInstance();
    logFile().deleteFile();
    KvLogger::getInstance();

    for (int i = 0; i < 1000; ++i)
        juce::Logger::writeToLog ("the same complaint");

    juce::Logger::writeToLog ("another one");
    // Of 1000 equal lines the first is written and the other 999 are only counted. The count
    // stands before the next different line.
    EXPECT_TRUE (logFile().loadFileAsString().endsWith ("the same complaint\r\n(999 times more)\r\nanother one\r\n"));

    // These lines come to about 10 MB within one run, so the limit has to hold while logging, too,
    // and cutting must spare the newest line.
    for (int i = 0; i < 100; ++i)
        juce::Logger::writeToLog (juce::String (i) + juce::String::repeatedString ("x", 100'000));

    EXPECT_LT (logFile().getSize(), 3 * KvLogger::keptFromEarlierRuns);
    EXPECT_TRUE (logFile().loadFileAsString().contains ("99x"));
    KvLogger::destroyInstance();
}
