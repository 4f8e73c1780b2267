/*
 * Tests how pictures are scaled, how the source is taken out of a cutout package, and how copies
 * of pictures are handed to editors and layouts. The copies go into the documents folder, and an
 * unchanged one is used again for the same request, so the tests that make them delete them at the
 * end. Some tests also write into the catalogue, a volume's root or the home folder and clean up
 * there. Program steps are run by hand to check that copies outlast them.
 */
#include <korvane3/catalog/CopiesForEditors.h>
#include <korvane3/catalog/PicturesToDrag.h>
#include <korvane3/catalog/ImageScaling.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/database/CatalogDatabase.h>
#include <platform/FileMode.h>
#include <platform/desktop/Folders.h>
#include <qffcodec/CgImageEncoder.h>
#include <qffcodec/QFFFileWriter.h>
#include <testkit/TestKit.h>
#include <unistd.h>

using juce::File;

static File makePicture (int width, int height)
{
    const auto file = test::temporaryFolder().getChildFile ("picture.png");
    Canvas canvas (width, height);
    canvas.Fill (0x80ff0000);
    // Half transparent red. EXPECT_TRUE and not ASSERT_TRUE, which GoogleTest allows only in
    // functions that return nothing.
    EXPECT_TRUE (Utility::WriteFrame (canvas, file));
    return file;
}

TEST (ImageScaling, FitsPicturesIntoABoxOrScalesThem)
{
    struct Case { int width, height, maxWidth, maxHeight, newWidth, newHeight; };

    // The smaller of the two factors counts: 500 / 2000 gives 500 x 250, and 300 / 100 enlarges to
    // 300 x 300. A height of 1 scaled by 0.1 must stay 1, as a picture can't be 0 high.
    for (const auto& c : { Case { 2000, 1000, 500, 500, 500, 250 }, Case { 100, 100, 400, 300, 300, 300 },
                           Case { 3000, 1, 300, 300, 300, 1 } })
    {
        const auto source = makePicture (c.width, c.height), target = source.getSiblingFile ("small.png");
        ASSERT_TRUE (Utilities::ImageScale (source, c.maxWidth, c.maxHeight, target, {}));
        const auto still = media::readStill (target);
        EXPECT_EQ (std::pair (still.width, still.height), std::pair (c.newWidth, c.newHeight));
        EXPECT_EQ (still.pixels.front(), 0x80ff0000);    // soft edges keep their colour
    }

    const auto source = makePicture (64, 32), target = source.getSiblingFile ("half.tga");
    EXPECT_TRUE (Utilities::ImageScale (source, 0.5f, target, { .type = TargaSequence }));
    EXPECT_EQ (media::readStill (target).width, 32);

    // What has no alpha lies on black.
    const auto onBlack = source.getSiblingFile ("half.jpg");
    EXPECT_TRUE (Utilities::ImageScale (source, 0.5f, onBlack, { .type = JPEGSequence }));
    // Red at alpha 0x80 over black comes to about 0x80; the 4 leaves room for the loss of JPEG.
    EXPECT_NEAR (juce::Colour (media::readStill (onBlack).pixels.front()).getRed(), 0x80, 4);

    const auto stopped = source.getSiblingFile ("stopped.png");
    // Breaks off late, once the progress reaches 0.9. This and the missing source share one
    // target, so the check at the end covers both: neither leaves a file.
    EXPECT_FALSE (Utilities::ImageScale (source, 2.0f, stopped, { .goOn = [] (double progress) { return progress < 0.9; } }));
    EXPECT_FALSE (Utilities::ImageScale (source.getSiblingFile ("missing.png"), 2.0f, stopped, {}));
    EXPECT_FALSE (stopped.exists());
}

TEST (ImageScaling, FindsTheSourceOfACutout)
{
    const auto package = test::temporaryFolder().getChildFile ("Leaf.tzcta");
    std::vector<juce::uint32> pixels (40 * 30, 0xff3366cc);
    juce::MemoryOutputStream encoded;
    ASSERT_TRUE (CgImageEncoder (pixels.data(), 40, 30, 32).EncodeCgImage (&encoded, 1024));

    for (const bool hasSource : { true, false })
    {
        QFFFileWriter writer;
        ASSERT_TRUE (writer.LoadUserData ({}, package.getFullPathName(), "Leaf", {}, {}));
        // getMemoryBlock() returns a temporary, so the stream has to keep its own copy. Both
        // rounds give the same content type, which shows that the name decides.
        writer.AddData (std::make_unique<juce::MemoryInputStream> (encoded.getMemoryBlock(), true), hasSource ? "Source.cgi" : "Other.cgi",
                        QFFContentType::source);
        ASSERT_TRUE (writer.WriteFile());

        EXPECT_EQ (Utilities::ExtractCTAImage (package).getBounds(), hasSource ? juce::Rectangle<int> (40, 30) : juce::Rectangle<int>());
        EXPECT_EQ (Utilities::ExtractCTAToPNG (package, {}).existsAsFile(), hasSource);
    }

    EXPECT_FALSE (Utilities::ExtractCTAImage (package.getSiblingFile ("missing.tzcta")).isValid());
}

// An editor has them open, or a layout links to them.
TEST (CopiesForEditors, AreNeitherReplacedNorRemoved)
{
    const auto copy = [] (const juce::String& text, const char* editor = "/usr/bin/painter")
    {
        return CopiesForEditors::make ("Leaf.png", File (editor), [&] (auto& file) { return file.replaceWithText (text); });
    };

    const auto large = copy ("large leaf"), small = copy ("small leaf");
    EXPECT_NE (small, large);
    EXPECT_EQ (copy ("large leaf"), large);
    EXPECT_EQ (copy ("small leaf"), small);
    // The same content for another program gets a file of its own, so that retouching the editor's
    // doesn't change the layout.
    const auto inLayout = copy ("small leaf", "/usr/bin/layouter");    // which links to it
    EXPECT_NE (inLayout, small);
    small.replaceWithText ("two hours of work");
    // The former copy no longer holds the original, so a new one is needed. The edited one stays
    // as it is, even after the saving step.
    const auto again = copy ("small leaf");
    ProgramStep::runAll (ProgramStep::saveSettings);
    EXPECT_EQ (large.loadFileAsString(), "large leaf");
    EXPECT_EQ (small.loadFileAsString(), "two hours of work");
    EXPECT_EQ (again.loadFileAsString(), "small leaf");
    const auto ofLastMonth = again.getSiblingFile ("Leaf of last month.png");    // in a finished layout by now, whatever the clock says
    ASSERT_TRUE (again.moveFileTo (ofLastMonth));
    // The moved file still has the content asked for, but it goes by another name and must not be
    // handed out.
    const auto toRetouch = copy ("small leaf");
    EXPECT_NE (toRetouch, ofLastMonth);
    EXPECT_TRUE (large.isAChildOf (desktop::Folders::documents()));    // temporary files are removed by many

    // A menu forgets what it has unpacked.
    const auto unpacked = File::createTempFile (".psd"), elsewhere = File ("/etc/hostname");
    unpacked.replaceWithText ("layers");
    // The temporary file is copied, as it will vanish. For /etc/hostname, which stays where it is,
    // its own path comes back.
    const auto kept = CopiesForEditors::keep (unpacked, {});
    EXPECT_NE (kept, unpacked);
    EXPECT_EQ (kept.loadFileAsString(), "layers");
    EXPECT_EQ (CopiesForEditors::keep (elsewhere, {}), elsewhere);
    // The file called "again" is missing here because it was moved to ofLastMonth.
    EXPECT_TRUE (kept.deleteFile() && large.deleteFile() && small.deleteFile() && ofLastMonth.deleteFile() && toRetouch.deleteFile()
                  && inLayout.deleteFile());

    // Nor is the program's own picture changed: an update would bring the one from before, and the next job begins with it.
    const auto volume = test::temporaryFolder().getChildFile ("FERNS_D01");
    // The row below needs a catalogue to go into; it enters the test's folder as that of the
    // volume.
    EXPECT_TRUE (Databasefunc::getCatalogFile().existsAsFile() || Databasefunc::CreateCatalog());
    EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeName, productInfo, catalogFolder) VALUES ('Ferns', 1, ?)",
                                     volume.getFullPathName()));

    const auto discOnDrive = desktop::Folders::volumeRoots()[0].getChildFile ("FERNS_D02");    // copied there, so it can be written to

    // Unlike /etc/hostname above, these count as the program's own: the maker's folder, the one
    // entered in the catalogue, and a disc's folder whose path isn't entered.
    for (const auto& own : { desktop::Folders::maker().getChildFile ("Fern.psd"), volume.getChildFile ("Source/Fern.psd"),
                             discOnDrive.getChildFile ("Fern.psd") })
    {
        ASSERT_TRUE (own.create().wasOk() && own.replaceWithText ("fern"));
        const auto copyOfOwn = CopiesForEditors::keep (own, {});
        EXPECT_TRUE (copyOfOwn.isAChildOf (desktop::Folders::documents()));
        EXPECT_EQ (copyOfOwn.loadFileAsString(), "fern");
        EXPECT_TRUE (own.deleteFile() && copyOfOwn.deleteFile());
    }

    // deleteFile() removes a folder only when it is empty, so the file in it had to go first.
    EXPECT_TRUE (discOnDrive.deleteFile());
    EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE volumeName = 'Ferns'"));
}

// Nobody may wait while he drags.
TEST (PicturesToDrag, AreCopiedOnceAndAgainWhenTheUserHasChangedTheCopy)
{
    const auto leaf = test::temporaryFolder().getChildFile ("Leaf.jpg");
    ASSERT_TRUE (leaf.replaceWithText ("leaf"));
    const auto dragged = [&]
    {
        File copy;
        // copyOf() gives an empty File while no copy is ready, so it is asked again until there is
        // one.
        EXPECT_TRUE (test::pumpUntil ([&] { return (copy = PicturesToDrag::copyOf (leaf)) != File(); }));
        return copy;
    };
    const auto first = dragged();
    EXPECT_TRUE (first.isAChildOf (desktop::Folders::documents()));
    EXPECT_EQ (dragged(), first);

    // A layout links to it now. Who retouches the picture next doesn't change it there.
    const auto toRetouch = CopiesForEditors::make (leaf.getFileName(), {}, [&] (auto& copy) { return leaf.copyFileTo (copy); });
    EXPECT_NE (toRetouch, first);

    first.replaceWithText ("two hours of work");
    const auto second = dragged();
    EXPECT_NE (second, first);
    // One comparison for both: the new copy holds the original, and the edited one is untouched.
    EXPECT_EQ (second.loadFileAsString() + first.loadFileAsString(), "leaftwo hours of work");
    PicturesToDrag::takeLate();
    ProgramStep::runAll (ProgramStep::stopWork);
    EXPECT_EQ (dragged(), second);    // in the next session, too: they would fill the drive
    ProgramStep::runAll (ProgramStep::stopWork);
    EXPECT_TRUE (first.deleteFile() && second.deleteFile() && toRetouch.deleteFile());
}

TEST (CopiesForEditors, HoldNothingThatAStrangersLinkLeadsTo)
{
    const auto folder = test::temporaryFolder(), key = folder.getChildFile ("key"), picture = folder.getChildFile ("shared/Fern.psd");
    ASSERT_TRUE (key.replaceWithText ("secret") && picture.getParentDirectory().createDirectory() && key.createSymbolicLink (picture, false)
                  && desktop::FileMode (picture.getParentDirectory()).set (0777));
    const auto copy = CopiesForEditors::copyToDrag (picture);
    EXPECT_EQ (copy.loadFileAsString(), "secret");    // the user has laid it himself
    EXPECT_TRUE (copy.deleteFile());

    // lchown() changes the owner of the link itself, where chown() would follow it to the key.
    // What was checked above needs no root.
    if (lchown (picture.getFullPathName().toRawUTF8(), 12345, 12345) != 0)
        GTEST_SKIP() << "Only root can give links away.";

    EXPECT_EQ (CopiesForEditors::copyToDrag (picture), File());
}

// Layouts would link to the folder that the user has given up for it.
TEST (CopiesForEditors, WaitForTheDriveOfTheDocuments)
{
    const auto picture = test::temporaryFolder().getChildFile ("Fern.psd");
    // By the XDG convention this file sets the documents folder. Left behind, it would do so for
    // other tests, too.
    const auto ofDesktop = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".config/user-dirs.dirs");
    ASSERT_TRUE (picture.replaceWithText ("fern") && ofDesktop.create().wasOk()
                  && ofDesktop.replaceWithText ("XDG_DOCUMENTS_DIR=\"/usr/Papers\"\n"));
    EXPECT_EQ (CopiesForEditors::copyToDrag (picture), File());
    // Refusing the copy isn't enough: the missing folder must not have been created on the way,
    // either.
    EXPECT_TRUE (ofDesktop.deleteFile() && ! File ("/usr/Papers").exists());
}
