/*
 * Runs the modal choosers for opening a file, picking a folder and saving a file. Each call builds
 * its chooser through makeChooser, holds a MenuBarLock while that is open, and returns an empty
 * File when the user cancels.
 */
#include <kit/dialogs/ChooseFile.h>
#include <kit/MenuBarLock.h>

static juce::FileChooser makeChooser (const juce::String& title, const juce::String& pattern, const juce::File& start)
{
    // The variable counts as set even with no text in it. JUCE then draws its own browser instead
    // of the native dialog.
    const bool isTrial = std::getenv ("KORVANE_ROOT") != nullptr;    // keeps to itself: no other program's dialogs
    return { title, start != juce::File() ? start : juce::File::getSpecialLocation (juce::File::userHomeDirectory), pattern, ! isTrial };
}

juce::File Utilities::chooseFileToOpen (const juce::String& title, const juce::String& pattern, const juce::File& folder)
{
    const MenuBarLock lock;
    auto chooser = makeChooser (title, pattern, folder);
    return chooser.browseForFileToOpen() ? chooser.getResult() : juce::File();
}

juce::File Utilities::chooseFolder (const juce::String& title, const juce::File& start)
{
    const MenuBarLock lock;
    auto chooser = makeChooser (title, {}, start);
    return chooser.browseForDirectory() ? chooser.getResult() : juce::File();
}

juce::File Utilities::chooseFileToSave (const juce::String& title, const juce::String& pattern, const juce::File& start)
{
    const MenuBarLock lock;
    auto chooser = makeChooser (title, pattern, start);
    // With true, JUCE asks before an existing file is taken.
    return chooser.browseForFileToSave (true) ? chooser.getResult() : juce::File();
}
