/*
 * Renames a file that can't be read to a free name beside it and reports both names. Reports that
 * come before there is a teller wait in a list, and onSetAside hands them over when it sets one.
 * Both functions share the teller and the list under one mutex.
 */
#include <platform/DamagedFile.h>
#include <platform/UnfinishedFile.h>
#include <mutex>

juce::File desktop::nameOfDamaged (const juce::File& file)
{
    // "list.xml" becomes "list (damaged).xml", or a further variant if that is taken.
    return file.getSiblingFile (file.getFileNameWithoutExtension() + " (damaged)" + file.getFileExtension()).getNonexistentSibling();
}

static std::mutex mutex;
static std::function<void (const juce::File&, const juce::File&)> tell;
static std::vector<std::pair<juce::File, juce::File>> untold;

void desktop::setAside (const juce::File& file)
{
    const auto kept = nameOfDamaged (file);
    const bool isKept = renameUnlessTaken (file, kept);
    const auto outcome = isKept ? "kept as " + kept.getFileName() : juce::String ("it could not be renamed");
    juce::Logger::writeToLog (file.getFullPathName() + " can't be read; " + outcome);
    // The lock is still held while the teller runs, so a teller must not call setAside or
    // onSetAside on the same thread.
    const std::scoped_lock lock (mutex);

    if (isKept && tell != nullptr)
        tell (file, kept);
    else if (isKept)
        untold.emplace_back (file, kept);
}

void desktop::onSetAside (std::function<void (const juce::File&, const juce::File&)> teller)
{
    const std::scoped_lock lock (mutex);
    tell = std::move (teller);

    if (tell != nullptr)
        for (const auto& [file, kept] : std::exchange (untold, {}))
            tell (file, kept);
}
