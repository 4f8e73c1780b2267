/*
 * Packs skins into archives, unpacks them and checks what becomes of cut archives, paths that lead
 * elsewhere and the user's own changes. KvZipImageCreator works between any archive and folder,
 * while SkinFiles goes by a skin's name and decides whether it needs unpacking. Despite its
 * ending, an archive is a single zlib stream: the number of records, then the name, size and bytes
 * of each.
 */
#include <kit/skin/SkinFiles.h>
#include <platform/desktop/Folders.h>
#include <widgetry/skin/SkinSelector.h>
#include <testkit/TestKit.h>

using juce::File;

struct SkinArchive : testing::Test
{
    File write (const char* path, const juce::String& text)
    {
        const auto file = folder.getChildFile (path);
        // create() also makes the folders above the file, which paths such as
        // Blue/Resource/Common/a.png need.
        file.create();
        file.replaceWithText (text);
        return file;
    }

    juce::String read (const File& root, const char* path)    { return root.getChildFile (path).loadFileAsString(); }

    // An archive as another program may have made it.
    File archiveOf (const std::vector<std::pair<const char*, juce::String>>& records)
    {
        const auto file = folder.getChildFile ("made.zip");
        // A juce::FileOutputStream appends to a file that exists, so the archive of an earlier
        // call has to go first.
        file.deleteFile();
        juce::FileOutputStream out (file);
        // Declared after out and so destroyed before it: the compressor writes its remaining data
        // while the file is still open.
        juce::GZIPCompressorOutputStream zlib (out, 9);
        zlib.writeInt ((int) records.size());

        for (auto& [name, text] : records)
        {
            zlib.writeString (name);
            // The size counts UTF-8 bytes, not characters, because it tells where the next record
            // begins.
            zlib.writeInt64 ((juce::int64) text.getNumBytesAsUTF8());
            zlib.write (text.toRawUTF8(), text.getNumBytesAsUTF8());
        }

        return file;
    }

    File folder = test::temporaryFolder(), target = test::temporaryFolder();
};

TEST_F (SkinArchive, bringsBackProfileAndPictures)
{
    write ("Blue/Skin.xml", "colours");
    write ("Blue/Resource/Common/a.png", "picture");
    write ("Blue/readme.txt", "text");
    const auto archive = folder.getChildFile ("Blue.zip");
    ASSERT_TRUE (KvZipImageCreator::compress_internal (folder.getChildFile ("Blue"), archive));
    // Packing a folder that doesn't exist has to fail without leaving an empty archive behind.
    EXPECT_FALSE (KvZipImageCreator::compress_internal (folder.getChildFile ("Red"), folder.getChildFile ("Red.zip")));
    EXPECT_FALSE (folder.getChildFile ("Red.zip").exists());

    target.getChildFile ("Blue").createDirectory();
    // Unpacking adds what is missing and leaves a file that is already there as it is.
    target.getChildFile ("Blue/Skin.xml").replaceWithText ("changed by the user");
    EXPECT_TRUE (KvZipImageCreator::decompress_internal (archive, target));
    EXPECT_EQ (read (target, "Blue/Skin.xml"), "changed by the user");
    EXPECT_EQ (read (target, "Blue/Resource/Common/a.png"), "picture");
    EXPECT_FALSE (target.getChildFile ("Blue/readme.txt").exists());
}

TEST_F (SkinArchive, bringsTheSkinOnceItIsWhole)
{
    const auto skins = SkinSelector::getSkinsFolder(), archive = skins.getChildFile ("Blue.zip");
    // SkinFiles looks into the program's skins folder, so this test uses that one instead of
    // target and starts with it empty.
    skins.deleteRecursively();
    ASSERT_TRUE (skins.createDirectory());
    write ("Blue/Skin.xml", "<Skin/>");
    ASSERT_TRUE (KvZipImageCreator::compress_internal (folder.getChildFile ("Blue"), archive));
    juce::MemoryBlock whole;
    ASSERT_TRUE (archive.loadFileAsData (whole));

    archive.replaceWithData (whole.getData(), whole.getSize() / 2);
    EXPECT_TRUE (SkinFiles ("Blue").needsUnpacking());
    // After this failure the skin must still count as not unpacked, so that the whole archive gets
    // its turn.
    EXPECT_FALSE (SkinFiles ("Blue").unpack());
    archive.replaceWithData (whole.getData(), whole.getSize());
    EXPECT_TRUE (SkinFiles ("Blue").needsUnpacking());
    EXPECT_TRUE (SkinFiles ("Blue").unpack());
    EXPECT_EQ (read (skins, "Blue/Skin.xml"), "<Skin/>");

    // The user has changed it, and made a slip.
    const auto own = SkinFiles ("Blue").folder;
    EXPECT_TRUE (own.getChildFile ("a.png").replaceWithText ("his") && own.getChildFile ("Skin.xml").replaceWithText ("<Skin"));
    // A profile that can't be parsed makes the skin need unpacking again. Here unpack() does
    // replace the user's files, unlike decompress_internal above, but moves them to the Trash
    // first.
    EXPECT_TRUE (SkinFiles ("Blue").needsUnpacking() && SkinFiles ("Blue").unpack());
    EXPECT_EQ (read (skins, "Blue/Skin.xml"), "<Skin/>");
    EXPECT_EQ (read (desktop::Folders::support(), "Trash/files/Blue/a.png"), "his");

    for (auto* name : { "Blue", "Green", "Default", "..", "" })    // there already, unknown, shipped, none
        EXPECT_FALSE (SkinFiles (name).needsUnpacking()) << name;
}

TEST_F (SkinArchive, writesNothingOutsideAndNothingHalf)
{
    const auto inside = target.getChildFile ("Skins");
    // Names that lead out of the folder are passed over without failing the rest. "B/../../x.png"
    // climbs from Skins/B to target/x.png, while "B/y.png" still arrives.
    EXPECT_TRUE (KvZipImageCreator::decompress_internal (archiveOf ({ { "../x.png", "evil" }, { "B/../../x.png", "evil" },
                                                                      { "/tmp/korvane-x.png", "evil" }, { "B/y.png", "good" } }), inside));
    EXPECT_FALSE (target.getChildFile ("x.png").exists());
    EXPECT_FALSE (File ("/tmp/korvane-x.png").exists());
    EXPECT_EQ (read (inside, "B/y.png"), "good");

    juce::String noise;
    juce::Random random (1);
    // Random digits stay large when compressed. Repeated text would shrink to almost nothing, and
    // the cut could hit a.png as well. The fixed seed gives the same noise on every run.
    while (noise.length() < 100000)
        noise << random.nextInt();

    const auto cut = archiveOf ({ { "C/a.png", "whole" }, { "C/b.png", noise } });
    juce::MemoryBlock data;
    cut.loadFileAsData (data);
    data.setSize (data.getSize() / 2);
    cut.replaceWithData (data.getData(), data.getSize());
    EXPECT_FALSE (KvZipImageCreator::decompress_internal (cut, inside));
    EXPECT_EQ (read (inside, "C/a.png"), "whole");
    // a.png lies before the cut and arrives whole. b.png is cut short and mustn't leave a part
    // behind, hence one file in C.
    EXPECT_EQ (inside.getChildFile ("C").getNumberOfChildFiles (File::findFiles), 1);
    EXPECT_FALSE (KvZipImageCreator::decompress_internal (folder.getChildFile ("none.zip"), inside));
}
