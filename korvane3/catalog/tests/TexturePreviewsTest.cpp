/*
 * Checks that textures which a volume has brought become small pictures in its preview folder. A
 * catalog entry, an info row, items and source pictures are laid first, and then the same job runs
 * twice, with a folder name that doesn't fit the row and with one that does. Only the pictures
 * noted as made for the disc may get a preview.
 */
#include <korvane3/catalog/install/TexturePreviews.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <kit/ProductNumbers.h>
#include <platform/media/Still.h>

TEST_F (Install, MakesTheSmallPicturesOfTextures)
{
    const auto folder = test::temporaryFolder(), target = folder.getChildFile ("Previews/24bit_Preview"),
        source = folder.getChildFile ("Textures");
    ASSERT_TRUE (target.createDirectory() && source.createDirectory());

    const auto volume = addVolume (kTzFonts, "Grain", "1", kVolumeOwned,
                                   { { "catalogFolder", target.getParentDirectory().getFullPathName() } });
    addRow ("Preview_Disc_Info",
            { { "volumeIdentifier", volume }, { "previewFolderId", "Full" }, { "makePreviews", 1 }, { "resX", 20 }, { "resY", 20 } });
    const auto content = addCategory (volume, "All");

    for (auto* name : { "Bark.png", "Missing.png", "../Elsewhere.png", "family.png" })
        addItem (content, { name, "", "", "", "", "", "", "", "", "", "", "8" });

    std::vector<juce::uint32> pixels (40 * 30, 0xff804020);

    // Missing.png has an item, but no picture is written for it.
    for (auto* name : { "Bark.png", "../Elsewhere.png", "family.png" })
        media::writeStill (source.getChildFile (name), 'PNGf', { pixels.data(), 40, 30 }, {});

    for (auto* name : { "Bark.png", "../Elsewhere.png" })    // the other one is the user's
        MadeForVolume ("GRAIN_D01").add (source.getChildFile (name));

    ProductDetail detail;
    detail.previewDiscId = "GRAIN_D01";
    detail.volumeName = "Grain";
    detail.version = "1";
    CatalogManagerData job;
    job.installPath = source.getFullPathName();
    // The row names the folder "Full", so "other" finds no row, and nothing may be made.
    job.productRecord.catalogFolder = "other";
    job.completed = true;
    makeTexturePreviews (detail, { job });
    EXPECT_EQ (target.getNumberOfChildFiles (File::findFiles), 0);

    job.productRecord.catalogFolder = "full";
    test::ModalAnswers answers ({ [] (juce::Component&) {} });      // the progress
    makeTexturePreviews (detail, { job });
    EXPECT_EQ (target.getNumberOfChildFiles (File::findFiles), 1);
    // A preview of "../Elsewhere.png" would land one level up, in the folder counted here.
    EXPECT_EQ (target.getParentDirectory().getNumberOfChildFiles (File::findFiles), 0);
    const auto preview = media::readStill (target.getChildFile ("Bark.jpg"));
    // 40 x 30 has to fit into 20 x 20: the width halves, and 30 / 2 = 15.
    EXPECT_EQ (preview.width, 20);
    EXPECT_EQ (preview.height, 15);
}
