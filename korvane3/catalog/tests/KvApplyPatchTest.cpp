/*
 * Packs files into a patch, unpacks them and compares, and also feeds the unpacking with patches
 * that it has to refuse. The four places in the lists stand for the kinds of files, in the same
 * order for packing, unpacking and measuring, and an empty File leaves its kind out. Two tests
 * write the patch by hand as a gzip stream: a tag of four bytes, a name of 255, the length in 64
 * bits and the content.
 */
#include <korvane3/catalog/install/CatalogPatch.h>
#include <testkit/TestKit.h>

using juce::File;

TEST (KvApplyPatch, CarriesFilesOfFourKinds)
{
    const auto folder = test::temporaryFolder(), patch = folder.getChildFile ("volume.pth"), target = folder.getChildFile ("target");

    // The contents differ by name, so exchanged files would be noticed. b.qdf has 5 * 20000 =
    // 100000 bytes.
    for (auto* name : { "a.jpg", "b.qdf", "c.png", "volume.xml" })
        folder.getChildFile (name).replaceWithText (juce::String::repeatedString (name, 20000));

    folder.getChildFile ("empty.qdf").create();
    EXPECT_TRUE (KvApplyPatch::CreatePatch (patch, { folder.getChildFile ("volume.xml"), folder, folder, folder }));

    // Only what has a folder arrives, and twice is once.
    for (int i = 0; i < 2; ++i)
        EXPECT_TRUE (KvApplyPatch::ExtractPatch (patch, { {}, {}, target, {} }));

    // b.qdf and empty.qdf; the second run replaces them.
    EXPECT_EQ (target.getNumberOfChildFiles (File::findFiles), 2);
    EXPECT_TRUE (target.getChildFile ("b.qdf").hasIdenticalContentTo (folder.getChildFile ("b.qdf")));
    EXPECT_TRUE (target.getChildFile ("empty.qdf").existsAsFile());
    // Only the kind that has a folder counts: 100000 bytes and an empty file.
    EXPECT_EQ (KvApplyPatch::getUnpackedSize (patch, { {}, {}, target, {} }), target.getChildFile ("b.qdf").getSize());
    EXPECT_TRUE (KvApplyPatch::ExtractPatch (patch, { target, target, target, target }));
    EXPECT_EQ (target.getNumberOfChildFiles (File::findFiles), 5);

    // Damaged or cut off, it says so, and leaves no part of a file.
    juce::MemoryBlock whole;
    patch.loadFileAsData (whole);
    target.deleteRecursively();

    // About 40 lengths from 0 upwards, always short of the whole. For 4000 bytes the step is 101.
    for (size_t size = 0; size < whole.getSize(); size += 1 + whole.getSize() / 40)
    {
        patch.replaceWithData (whole.getData(), size);
        EXPECT_FALSE (KvApplyPatch::ExtractPatch (patch, { {}, {}, target, {} })) << size;
    }

    // Files that were complete before the cut may stay.
    for (const auto& file : target.findChildFiles (File::findFiles, false))
        EXPECT_TRUE (file.hasIdenticalContentTo (folder.getChildFile (file.getFileName()))) << file.getFileName();
}

TEST (KvApplyPatch, KeepsToItsFolder)
{
    const auto folder = test::temporaryFolder(), patch = folder.getChildFile ("evil.pth");
    {
        // The inner block ends before the patch is read, which finishes the gzip stream first and
        // then closes the file.
        juce::FileOutputStream file (patch);
        juce::GZIPCompressorOutputStream out (file);
        // From a/b this path leads to "outside" directly in the test's folder, where the last
        // check looks.
        char name[255] = "?../../outside";
        out.write ("QDF ", 4);
        out.write (name, sizeof (name));
        // Length and content agree, so the name alone is the reason to refuse.
        out.writeInt64 (1);
        out.writeByte ('x');
    }
    EXPECT_FALSE (KvApplyPatch::ExtractPatch (patch, { {}, {}, folder.getChildFile ("a/b"), {} }));
    EXPECT_FALSE (folder.getChildFile ("outside").exists());
}

TEST (KvApplyPatch, FillsNoDriveOutOfASmallFile)
{
    const auto folder = test::temporaryFolder(), patch = folder.getChildFile ("evil.pth"), target = folder.getChildFile ("target");
    {
        juce::FileOutputStream file (patch);
        juce::GZIPCompressorOutputStream out (file, 1);
        const char name[255] = "?a.qdf";
        // 104,857,600 zeros, which gzip shrinks to about a thousandth.
        const int size = 100 << 20;
        out.write ("QDF ", 4);
        out.write (name, sizeof (name));
        out.writeInt64 (size);
        out.writeRepeatedByte (0, size);
    }
    EXPECT_FALSE (KvApplyPatch::ExtractPatch (patch, { {}, {}, target, {} }));
    EXPECT_FALSE (target.exists());
}
