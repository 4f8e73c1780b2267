/*
 * Checks where the program finds its folders, whose packages lie in them, whether a folder's drive
 * is still the one known for it, and how product names and types belong together. Paths are stored
 * with WritePathsToPreferences; storing an empty one brings back the usual place, which is how
 * several tests clean up. The drive tests exchange what lies behind an unchanged path and watch
 * isOnMissingDrive change its answer.
 */
#include <kit/ProgramFolders.h>
#include <platform/ZeroEnded.h>
#include <platform/tests/SilentDrive.h>
#include <widgetry/ProgramState.h>
#include <testkit/NamedDrive.h>

using namespace Utilities;

TEST (ProgramFolders, catalogPathIsTheStoredOneElseTheCatalogLocation)
{
    const auto support = getGDApplicationSupportLocation().getFullPathName();
    EXPECT_EQ (getDefaultKorvane3CatalogPath(), support + "/Tessary/Korvane3/catalog");
    EXPECT_TRUE (getCatalogLocation().isDirectory());

    EXPECT_TRUE (WritePathsToPreferences (kDefaultCatalogPath, juce::String::fromUTF8 ("/Büro/catalog")));
    EXPECT_EQ (getDefaultKorvane3CatalogPath(), juce::String::fromUTF8 ("/Büro/catalog"));
    // ProgramState holds the same path, so one write has to change what both of them give.
    EXPECT_EQ (ProgramState::get().defaultCatalogLocation.get(), juce::String::fromUTF8 ("/Büro/catalog"));
    EXPECT_TRUE (WritePathsToPreferences (kDefaultCatalogPath, {}));
    EXPECT_EQ (getDefaultKorvane3CatalogPath(), support + "/Tessary/Korvane3/catalog");
}

TEST (ProgramFolders, storedPathsReachTheFileAndKeepEachOther)
{
    // Nothing has been stored for patterns yet, so the answer is empty. Once an empty path has
    // been stored below, the same call gives the Patterns folder in the catalog.
    EXPECT_EQ (ReadKorvaneDefaultPathFromPreference (kPatternPath), juce::String());
    EXPECT_TRUE (WritePathsToPreferences (kTexturePath, "/first"));
    EXPECT_TRUE (WritePathsToPreferences (kPatternPath, {}));
    EXPECT_TRUE (WritePathsToPreferences (kTexturePath, "/second"));

    // Reads the settings file itself instead of asking the functions again, to show that the paths
    // have reached the disk and that writing one key keeps the other.
    const juce::PropertiesFile stored (juce::File (GetPreferenceFilePath()).getChildFile ("DefaultPaths.settings"), {});
    EXPECT_EQ (stored.getValue ("KORVANE_TEXTURE_PATH"), "/second");
    EXPECT_TRUE (stored.containsKey ("KORVANE_PATTERN_PATH"));
    EXPECT_EQ (ReadKorvaneDefaultPathFromPreference (kPatternPath), getCatalogLocation().getFullPathName() + "/Patterns/");

    // A damaged one still knows where the library lies.
    ASSERT_TRUE (stored.getFile().replaceWithText ("<PROPERTIES><VALUE name=\"KORVANE_TEXTURE_PATH\" val=\"/sec"));
    // Writing one path has to recover the others first, or the new file would hold /third and
    // nothing else. The damaged file is kept under another name.
    EXPECT_TRUE (WritePathsToPreferences (kPatternPath, "/third"));
    EXPECT_EQ (juce::PropertiesFile (stored.getFile(), {}).getValue ("KORVANE_TEXTURE_PATH"), "/second");
    EXPECT_TRUE (stored.getFile().getSiblingFile ("DefaultPaths (damaged).settings").deleteFile());
    EXPECT_TRUE (WritePathsToPreferences (kPatternPath, {}));
}

TEST (ProgramFolders, theUsersOwnPackagesAreHisWhereverHeSortsThem)
{
    const auto usual = getCatalogLocation(), team = test::temporaryFolder();
    ASSERT_TRUE (WritePathsToPreferences (kTexturePath, team.getChildFile ("Textures").getFullPathName()));

    // The folder above the package decides: Downloaded, Standard and Community hold what others
    // made, while My and a name of the user's choice, such as Nature, are his. Only the texture
    // path has been moved to team, yet the Grainblend folder beside Textures is judged in the same
    // way. A package directly in team lies in no product's folder, so there is no answer, which
    // isn't the same as false.
    for (const auto& [package, isOwn] : { std::pair (team.getChildFile ("Textures/Nature/a.tzTexture"), std::optional (true)),
                                          { team.getChildFile ("Textures/Downloaded/a.tzTexture"), false },
                                          { team.getChildFile ("Grainblend/Nature/a.tzGrainblend"), true },
                                          { usual.getChildFile ("Patterns/Standard/a.tzPattern"), false },
                                          { usual.getChildFile ("Additions/Grainblend/Nature/a.tzGrainblend"), true },
                                          { usual.getChildFile ("Fonts/Presets/My/a.tzfont"), true },
                                          { usual.getChildFile ("Fonts/Presets/Community/a.tzfont"), false },
                                          { team.getChildFile ("a.tzTexture"), std::nullopt } })
        EXPECT_EQ (isMadeByUser (package), isOwn) << package.getFullPathName();

    EXPECT_TRUE (WritePathsToPreferences (kTexturePath, {}));
}

TEST (ProgramFolders, aBackupOfTheLibrarysDriveIsNotTakenForIt)
{
    test::NamedDrive drive ("DATA");
    const auto textures = drive.folder.getChildFile ("Textures");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    ASSERT_TRUE (textures.getChildFile ("My").createDirectory() && WritePathsToPreferences (kTexturePath, textures.getFullPathName()));
    EXPECT_FALSE (isOnMissingDrive (textures));

    drive.exchange();
    // The path is the same after the exchange, so only what was noted about the drive can tell the
    // two apart. The answer has to hold for folders further down as well.
    EXPECT_TRUE (isOnMissingDrive (textures) && isOnMissingDrive (textures.getChildFile ("My")));
    // Noting the drive of a folder in use mustn't replace the known drive by the new one. Only
    // storing the path again, as below, does that.
    desktop::noteDriveOf (textures, desktop::Drive::inUse);    // by the next start
    EXPECT_TRUE (isOnMissingDrive (textures));
    EXPECT_TRUE (WritePathsToPreferences (kTexturePath, textures.getFullPathName()));    // the user says that it has taken its place
    EXPECT_FALSE (isOnMissingDrive (textures));

    // Another machine that shares the home has seen the first drive. What it knows doesn't hold for the next one.
    const auto known = desktop::Folders::maker().getChildFile ("FoldersOnDrives");
    // A record has three fields: the machine, the folder and its drive. Storing the path on this
    // machine has to drop the other machine's record for the same folder, so "other" is gone from
    // the file afterwards.
    const auto ofOther = desktop::joinZeroEnded ({ "other", textures.getFullPathName(), "1111-AAAA" });
    ASSERT_TRUE (known.appendData (ofOther.data(), ofOther.size()));
    drive.exchange (drive.first);
    EXPECT_TRUE (WritePathsToPreferences (kTexturePath, textures.getFullPathName()));
    EXPECT_FALSE (desktop::readZeroEnded (known).contains ("other"));
    EXPECT_TRUE (WritePathsToPreferences (kTexturePath, {}));
}

TEST (ProgramFolders, aBackupIsNotTakenForTheDriveBehindALinkInTheUsualPlace)
{
    test::NamedDrive drive ("DATA");
    const auto maker = desktop::Folders::maker(), library = getCatalogLocation().getChildFile ("catalog"),
               volume = library.getChildFile ("LOOPS");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    // The order matters: volume lies inside library. The first round ends by deleting the link at
    // library, so the second can make a real folder there and put the link to the volume into it.
    for (const auto& link : { library, volume })    // he has moved all of it there, or a volume alone
    {
        const auto behind = drive.folder.getChildFile (link.getFileName());
        // In JUCE the target makes the link and takes the link's place as its argument; false
        // means that nothing already there is overwritten.
        ASSERT_TRUE (behind.createDirectory() && link.getParentDirectory().createDirectory() && behind.createSymbolicLink (link, false));
        desktop::noteDriveOf (link, desktop::Drive::inUse);
        EXPECT_FALSE (isOnMissingDrive (link));
        drive.exchange();
        EXPECT_TRUE (isOnMissingDrive (link) && isOnMissingDrive (link.getChildFile ("A.mov")));

        // The program's own folder is on the new one, too: all of it was copied there.
        const auto copied = drive.folder.getChildFile ("Program");
        ASSERT_TRUE (maker.moveFileTo (copied) && copied.createSymbolicLink (maker, false));
        // The notes about drives lie in the maker's folder. When that folder is on the same drive
        // as the library, both have moved together, and the new drive counts as the right one.
        EXPECT_FALSE (isOnMissingDrive (link));
        // At this point maker is only a link, so deleteFile() removes the link and the real folder
        // can move back to its place.
        ASSERT_TRUE (maker.deleteFile() && copied.moveFileTo (maker));

        drive.exchange (drive.first);
        EXPECT_FALSE (isOnMissingDrive (link));
        // Takes back the note made at the start of the round before the link itself goes.
        desktop::noteDriveOf (link, desktop::Drive::noLonger);
        EXPECT_TRUE (link.deleteFile());
    }

    EXPECT_TRUE (library.deleteRecursively());
}

TEST (ProgramFolders, anOwnFolderIsMissingWhileItsServerIsSilent)
{
    const auto behindLink = getCatalogLocation().getChildFile ("Network drive");
    ASSERT_TRUE (behindLink.createDirectory());
    EXPECT_FALSE (isOnMissingDrive (behindLink));

    test::silenceDrive();
    // The answer is kept and the drive made to speak again before the check, so nothing after this
    // line runs against a silent drive.
    const bool isMissing = isOnMissingDrive (behindLink);
    test::isDriveSilent = false;
    EXPECT_TRUE (isMissing);
    // The folder needn't be back as soon as the drive answers, so this waits for it, and deletes
    // it only then.
    EXPECT_TRUE (test::pumpUntil ([&] { return ! isOnMissingDrive (behindLink); }) && behindLink.deleteFile());
}

TEST (ProductNames, everyLineIsFoundByItsName)
{
    const auto types = ProductNames::all();
    // A set as large as the list means that no type is listed twice.
    EXPECT_EQ (std::set (types.begin(), types.end()).size(), types.size());

    for (auto type : types)
        EXPECT_EQ (ProductNames::getProductTypeOnProductName (ProductNames::getProductNameOnProductType (type)), type);

    // Numbers that belong to no product give an empty name, not that of a neighbour.
    for (int without : { 0, 16, 17, 21, 39, 44 })
        EXPECT_EQ (ProductNames::getProductNameOnProductType (ProductTypes (without)), "");

    EXPECT_EQ (ProductNames::getProductTypeOnProductName ("swoopets"), kNoProductType);
    EXPECT_EQ (ProductNames::getProductSpecificFolderNameOnProduct ("Kinetiles Pro"), "KtlPro");
    EXPECT_EQ (ProductNames::getProductSpecificFolderNameOnProduct ("TzFonts"), "TzFonts");
    EXPECT_EQ (getPreviewsInstallDirectory ("strumvault"), "mp3");
}
