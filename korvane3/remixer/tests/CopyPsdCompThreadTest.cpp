/*
 * Runs the copying thread on a file under its own name, on one that gets a new name, on an
 * archive's entry, and on a source that is nowhere. The folder's earlier files show what was
 * written and what was left alone.
 */
#include <korvane3/remixer/quickexport/CopyPsdCompThread.h>
#include <testkit/TestKit.h>

using juce::File;

TEST (CopyPsdCompThread, TakesTheFileOrTheEntryOfAnArchive)
{
    const auto folder = test::temporaryFolder(), source = folder.getChildFile ("Sheet.psd"), archive = folder.getChildFile ("sources.zip");
    // The file has one text while it is packed and another afterwards, so the copy's contents tell
    // which of the two was taken.
    source.replaceWithText ("packed");
    {
        juce::ZipFile::Builder zip;
        zip.addFile (source, 9);
        // The stream ends with this block, which puts the whole archive on the disk before a
        // thread opens it.
        juce::FileOutputStream out (archive);
        zip.writeToStream (out, nullptr);
    }
    source.replaceWithText ("file");

    struct { bool fromArchive; const char *sourceName, *targetName, *written, *contents; } cases[]
    {
        { false, "Sheet.psd", "",         "Sheet.psd", "file" },
        { false, "Sheet.psd", "Logo.psd", "Logo.psd",  "file" },
        { true,  "Sheet.psd", "Logo.psd", "Logo.psd",  "packed" },
        { false, "Other.psd", "Logo.psd", "Logo.psd",  nullptr }
    };

    for (auto& c : cases)
    {
        const auto target = test::temporaryFolder();
        // Both names are taken beforehand: the entry "Sheet.psd" must not land on the user's file
        // when the target is "Logo.psd".
        target.getChildFile ("Sheet.psd").replaceWithText ("the user's");
        target.getChildFile ("Logo.psd").replaceWithText ("the user's");
        CopyPsdCompThread thread;
        thread.SetParameters (folder.getChildFile (c.sourceName), target, c.fromArchive, archive, c.targetName);
        thread.startThread();
        EXPECT_TRUE (thread.waitForThreadToExit (10000));
        EXPECT_EQ (thread.isCopied(), c.contents != nullptr);

        // Only the file named in `written` may change; without contents, neither may.
        for (auto* name : { "Sheet.psd", "Logo.psd" })
            EXPECT_EQ (target.getChildFile (name).loadFileAsString(), juce::String (c.contents != nullptr && name == juce::String (c.written) ? c.contents : "the user's"));
    }
}
