/*
 * Copies a file, or an entry unpacked from an archive, on a background thread. The parameters are
 * set first; run() then takes one of the two ways and leaves its outcome in `copied`, which stays
 * false when an error is thrown and logged.
 */
#include <korvane3/remixer/quickexport/CopyPsdCompThread.h>
#include <kit/system/CocoaK3Utils.h>
#include <platform/Documents.h>

using juce::File;

void CopyPsdCompThread::SetParameters (const File& newSource, const File& folder, bool mustBeFromArchive, const File& newArchive, const juce::String& targetName)
{
    // run() reads these fields without a lock, so they may change only while the thread is at
    // rest.
    jassert (! isThreadRunning());
    source = newSource;
    fromArchive = mustBeFromArchive;
    archive = newArchive;
    target = folder.getChildFile (targetName.isNotEmpty() ? targetName : source.getFileName());
    copied = false;
}

void CopyPsdCompThread::run()
{
    try
    {
        if (source.existsAsFile() && ! fromArchive)
        {
            // A request to stop reaches a copy under way through this callback.
            copied = desktop::copyFile (source, target, [this] (double) { return ! threadShouldExit(); });
            return;
        }

        // In a folder of its own: the user's may have a file with the entry's name.
        const auto folder = File::createTempFile ("unpacked"), entry = folder.getChildFile (source.getFileName());
        // Set up before the folder is made, so that an exception while unpacking or moving leaves
        // nothing behind either.
        const juce::ScopeGuard cleanUp { [&] { folder.deleteRecursively(); } };
        folder.createDirectory();
        CocoaK3Utils::extractIndividualFile (archive.getFullPathName(), source.getFileName(), folder.getFullPathName());

        // What the unpacking returns isn't looked at: the entry counts as found if its file is
        // there.
        if (entry.existsAsFile())
        {
            desktop::move (entry, target);
            copied = true;
        }
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
    }
}
