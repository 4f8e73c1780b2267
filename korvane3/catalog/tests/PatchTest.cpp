/*
 * Builds patches and downloads in a temporary folder, opens them as a user would and judges the
 * outcome from outside: by files that a started program leaves, by events handed on and by what
 * remains on disk. Scripted answers stand in for the user at each window, in the order in which
 * the windows appear. Packages are made in steps that depend on each other: pack, encipher the
 * beginning, announce the signature, then sign. Most tests pair a valid package with ones that
 * differ in a single respect and must change nothing.
 */
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/catalog/patches/PatchInstaller.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/frame/OpenedDocument.h>
#include <kit/KvEventHandler.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/Installation.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>
#include <testkit/Dialogs.h>
#include <testkit/Signing.h>
#include <widgetry/buttons/KvImageButton.h>

using test::ModalAnswers;

struct Patches : Install
{
    using Files = std::vector<std::pair<String, String>>;    // names and contents

    // Entry names go in exactly as given, which lets tests make archives whose paths climb out
    // with "..". The builder owns the streams, and each stream copies its text, so the files
    // needn't outlive the call.
    static juce::MemoryBlock zip (const Files& files)
    {
        juce::ZipFile::Builder builder;

        for (const auto& [name, text] : files)
            builder.addEntry (new juce::MemoryInputStream (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), 9, name,
                              juce::Time::getCurrentTime());

        juce::MemoryOutputStream out;
        builder.writeToStream (out, nullptr);
        return out.getMemoryBlock();
    }

    // A program that leaves a file, and what the package says of its age.
    File fix (const File& result, const String& record) const
    {
        const auto made = test::temporaryFolder(), program = made.getChildFile ("Fix/Mend.app/Contents/MacOS/Mend");
        program.create();
        // The script only creates the result file, so its existence tells that the program ran.
        // Line ends are given as "\n" because juce writes "\r\n" by default, and a carriage return
        // would become part of the interpreter's name.
        program.replaceWithText ("#!/bin/sh\ntouch '" + result.getFullPathName() + "'\n", false, false, "\n");
        program.setExecutePermission (true);

        // An empty record leaves the file out altogether, which is a case of its own: a package
        // that says nothing of its age.
        if (record.isNotEmpty())
            write (made.getChildFile ("Fix/versionCheck.xml"), record);

        desktop::Archive::pack (made.getChildFile ("Fix"), made.getChildFile ("Fix.zip"));
        juce::MemoryBlock archive;
        made.getChildFile ("Fix.zip").loadFileAsData (archive);
        return seal (archive);
    }

    // As the maker does it: the beginning is enciphered, then all is signed.
    File seal (juce::MemoryBlock archive, bool isEnciphered = true) const
    {
        // Only the first four bytes of the key text are used as the key.
        const juce::BlowFish cipher (installation::patchPackageKey().toRawUTF8(), 4);
        juce::MemoryInputStream in (archive, true);
        juce::MemoryOutputStream head;

        // Ten rounds of two 32-bit halves cover the first 80 bytes; the rest stays plain. The
        // archive must be at least that long. The stream reads from its own copy, so the block can
        // be overwritten afterwards.
        for (int i = 0; i < 10; ++i)
        {
            auto left = (juce::uint32) in.readIntBigEndian(), right = (juce::uint32) in.readIntBigEndian();
            cipher.encrypt (left, right);
            head.writeIntBigEndian ((int) left);
            head.writeIntBigEndian ((int) right);
        }

        if (isEnciphered)
            archive.copyFrom (head.getData(), 0, head.getDataSize());

        // A zip file ends with the length of its comment in two bytes, low byte first. With no
        // comment both are 0, so 99 here announces 99 further bytes. It has to be set before
        // signing, since a later change would alter signed data.
        archive[(int) archive.getSize() - 2] = 99;    // the signature is the archive's comment
        // The name is the same each time, so a new package replaces the one sealed before it.
        const auto package = folder.getChildFile ("Fix.Vuduverodevo");
        package.replaceWithData (archive.getData(), archive.getSize());
        test::sign (package);
        return package;
    }

    File container (const std::vector<std::pair<String, Files>>& archives) const
    {
        QFFFileWriter writer;
        const auto file = folder.getChildFile ("Songs.tzmusic");
        EXPECT_TRUE (writer.LoadUserData ({}, file.getFullPathName(), gPresetProductID, TzDownloadType::tzexclusive, qffpassword));

        // Each archive becomes an entry of its own in the container, under the name given, which
        // is not checked here and may hold a path.
        for (const auto& [name, files] : archives)
            writer.AddData (std::make_unique<juce::MemoryInputStream> (zip (files)), name, QFFContentType::source);

        EXPECT_TRUE (writer.WriteFile());
        return file;
    }

    // Opens a package that must be turned down with a message and leave nothing behind. The
    // package has to lie in the folder already, since entries are counted before and after. The
    // count covers all levels of that folder and the top level of the work folder, so an unpacked
    // remnant in either place shows up.
    void expectRefused (const File& package) const
    {
        const auto count = [this] { return folder.findChildFiles (File::findFilesAndDirectories, true).size()
                                        + workFolders.getNumberOfChildFiles (File::findFilesAndDirectories); };
        const int before = count();
        ModalAnswers answers ({ watch, ModalAnswers::click ("OK") });
        OpenedDocument::open (package.getFullPathName());
        EXPECT_EQ (count(), before);
    }

    const File folder = test::temporaryFolder(), workFolders = desktop::Folders::maker().getChildFile ("Patches");
};

TEST_F (Patches, RunOnlyAsTheMakerSignedThem)
{
    const auto made = test::temporaryFolder(), result = made.getChildFile ("result"),
        program = made.getChildFile ("Fix/Tools/Mend.app/Contents/MacOS/Mend");
    program.create();
    // Writes its first argument without a line end, so the test can compare exactly what the
    // program was started with.
    program.replaceWithText ("#!/bin/sh\nprintf %s \"$1\" > '" + result.getFullPathName() + "'\n", false, false, "\n");
    program.setExecutePermission (true);
    desktop::Archive::pack (made.getChildFile ("Fix"), made.getChildFile ("Fix.zip"));
    juce::MemoryBlock archive, altered;
    made.getChildFile ("Fix.zip").loadFileAsData (archive);

    const auto package = seal (archive);
    package.loadFileAsData (altered);
    // The comment takes up the last 99 bytes, so the byte 110 from the end belongs to the archive
    // itself. One flipped bit there is enough to make the signature wrong.
    altered[(int) altered.getSize() - 110] ^= 1;
    package.replaceWithData (altered.getData(), altered.getSize());
    expectRefused (package);
    // Correctly enciphered and signed, but its second entry leads above the folder it is unpacked
    // into; a valid signature doesn't excuse that.
    expectRefused (seal (zip ({ { "Fix/first", "first" }, { "Fix/../../escaped", "escaped" } })));
    expectRefused (seal (archive, false));    // a whole update, say, under the name of a patch
    EXPECT_FALSE (result.exists());

    const auto argument = "/Fix-korvaneexe" + desktop::Folders::installation().getFullPathName();
    // Sealed again because the last refused package, left unenciphered, took the same file name.
    auto patch = seal (archive);

    // The expected argument holds "/Fix-" whatever the package is called, so that part can't come
    // from the file's name. The last name gives "...Vuduverodevo", which without its extension is
    // "..", and would lead upwards if a folder were named after it. The first move is onto the
    // file itself, which juce counts as a success.
    for (const auto* name : { "Fix", "Fix(1)", ".." })
    {
        const auto renamed = File (folder.getFullPathName() + "/" + name + patch.getFileExtension());
        EXPECT_TRUE (patch.moveFileTo (renamed));
        patch = renamed;

        ModalAnswers answers ({ watch });
        OpenedDocument::open (patch.getFullPathName());
        // Waits for the end of the argument rather than for the file, which may exist before it is
        // fully written.
        EXPECT_TRUE (test::pumpUntil ([&] { return result.loadFileAsString().endsWith (argument); }, 30000)) << result.loadFileAsString();
        EXPECT_TRUE (result.loadFileAsString().startsWith (workFolders.getFullPathName() + "/"));    // never beside the package
        EXPECT_EQ (File (result.loadFileAsString().upToLastOccurrenceOf ("/Fix-", false, false)).getParentDirectory(), workFolders);
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFilesAndDirectories), 1);
        // Otherwise the next round would be satisfied by what this one left.
        result.deleteFile();
    }
}

TEST_F (Patches, ThatAreOlderThanTheInstalledOneAreNotRun)
{
    const auto shipped = desktop::Folders::installation(),
        installed = File (juce::SystemStats::getEnvironmentVariable ("KORVANE_ROOT", {})).getChildFile ("Program");
    // Set up before the folder is made, so it is removed however the test ends. Links are deleted
    // without being followed, which leaves the shipped files in place.
    const juce::ScopeGuard asBefore { [&] { installed.deleteRecursively(); } };
    const auto level = [] (int patch) { return "<items><item version='" + String (patch) + "' baseVersion='3.89 Build 172_a'/></items>"; };
    installed.createDirectory();

    // Mirrors the shipped installation by links, so that a patch record can be written for the
    // test without copying the program.
    for (auto& entry : shipped.findChildFiles (File::findFilesAndDirectories, false))
        entry.createSymbolicLink (installed.getChildFile (entry.getFileName()), true);

    write (desktop::Installation::patchRecord(), level (5));
    // Measured against the installed level 5: 4 is older and is turned down with a message, while
    // 6 runs without a question. A missing level or 0 leaves the decision to the user, and only
    // Yes starts the program.
    const struct { String record; std::vector<ModalAnswers::Answer> answers; bool runs; } cases[]
    {
        { level (4), { watch, test::saying ("is older than") }, false },
        { {}, { watch, test::saying ("doesn't tell how old", "No") }, false },
        { level (0), { watch, test::saying ("doesn't tell how old", "No") }, false },    // as the build writes it
        { {}, { watch, test::saying ("doesn't tell how old", "Yes") }, true },
        { level (6), { watch }, true }
    };

    for (const auto& [record, answers, runs] : cases)
    {
        // A new folder for each case, so a file left by an earlier program can't pass for this
        // one's.
        const auto result = test::temporaryFolder().getChildFile ("result");
        const ModalAnswers user (answers);
        OpenedDocument::open (fix (result, record).getFullPathName());
        // A program that should run may take up to 30 seconds. Where none should, half a second is
        // allowed for one to appear by mistake.
        EXPECT_EQ (test::pumpUntil ([&] { return result.exists(); }, runs ? 30000 : 500), runs) << record;
    }
}

TEST_F (Patches, PartsOfADownloadBecomeOneVolume)
{
    juce::StringArray handedOn;

    const EventActions installer { { Event::installDownloadedContents, [&] (EventData path)
    {
        // Paths are taken relative to the parent, so the volume's own name is part of what is
        // compared. They are noted during the event, so nothing relies on the folder lasting
        // longer.
        const File volume (path.valueOr<String> ({}));

        for (const auto& file : volume.findChildFiles (File::findFiles, true))
            handedOn.add (file.getRelativePathFrom (volume.getParentDirectory()));
    } } };

    expectRefused (container ({ { "../V.zip", { { "V/Korvane3/a", "a" } } } }));
    // The first archive is harmless, yet the whole download is refused because of the second.
    expectRefused (container ({ { "V.zip", { { "V/Korvane3/a", "a" } } }, { "W.zip", { { "W/../../a", "a" } } } }));
    // Eight bytes repeated 5 << 20 times are 40 MiB, so the two archives unpack to 80 MiB although
    // such text packs very small. The sum has to be judged, not each archive.
    const auto large = String::repeatedString ("silence ", 5 << 20);    // each by itself would be harmless
    expectRefused (container ({ { "V.zip", { { "V/Korvane3/a", large } } }, { "W.zip", { { "W/Korvane3/b", large } } } }));
    write (folder.getChildFile ("Empty.tzslidewisps"), "no container");
    expectRefused (folder.getChildFile ("Empty.tzslidewisps"));

    // Only ".zip" is cut from the first name, which leaves V.1 as the volume. The second archive
    // joins it from its Korvane3 folder on, so Part/More/Korvane3/Source/b becomes
    // V.1/Korvane3/Source/b.
    const auto package = container ({ { "V.1.zip", { { "V.1/Korvane3/a", "a" } } },
                                      { "Part.zip", { { "Part/More/Korvane3/Source/b", "b" } } } });
    // The button is clicked without a wait: the work may be done already.
    const auto cancel = [] (juce::Component& window) { test::find<KvImageButton> (window)->onClick(); };

    {
        // Yes confirms the cancelling, and nothing may be handed on. The block ends these answers
        // before the next ones are set up, where No lets the same package go through.
        ModalAnswers answers ({ cancel, ModalAnswers::click ("Yes"), ModalAnswers::click ("OK") });
        OpenedDocument::open (package.getFullPathName());
        EXPECT_TRUE (handedOn.isEmpty());
    }

    ModalAnswers answers ({ cancel, ModalAnswers::click ("No") });
    OpenedDocument::open (package.getFullPathName());
    // Files are found in no fixed order. Ignoring case puts "a" before "Source"; a sort by case
    // would turn the two around.
    handedOn.sort (true);
    EXPECT_EQ (handedOn.joinIntoString (" "), "V.1/Korvane3/a V.1/Korvane3/Source/b");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findDirectories), 0);
}

TEST_F (Patches, WhoseArchivesAreCalledLikeTheHomeFolderLeaveItAlone)
{
    // A path that begins with "~" means the home folder to juce, so an archive called "~.zip"
    // could have its entry ~/x/letter land on exactly this file.
    const auto letter = File::getSpecialLocation (File::userHomeDirectory).getChildFile ("x/letter");
    write (letter, "the user's");
    int handedOn = 0;
    const EventActions installer { { Event::installDownloadedContents, [&] (EventData path)
    {
        handedOn = File (path.valueOr<String> ({})).findChildFiles (File::findFiles, true).size();
    } } };

    ModalAnswers answers ({ watch });
    OpenedDocument::open (container ({ { "A.zip", { { "A/Korvane3/A.mov", "a" } } },
                                       { "~.zip", { { "~/x/letter", "a stranger's" } } } }).getFullPathName());
    // Both files arrive inside the volume: the odd name is taken as an ordinary one, not skipped.
    EXPECT_EQ (handedOn, 2);
    EXPECT_EQ (letter.loadFileAsString(), "the user's");
    letter.getParentDirectory().deleteRecursively();
}

TEST_F (Patches, OfFontsChangeOnlyTheirVolumes)
{
    CatalogManagerData job { .installPath = folder.getFullPathName(), .completed = true };
    // The patch below writes this name as "script", so volumes are matched without regard to case,
    // and its instructions for "Other" don't concern this job.
    job.productRecord.volumeName = "Script";
    job.productRecord.previewDiscId = "F_D01";
    job.productRecord.libraryDiscId = "FONT_C05INS_R1";
    const auto volume = folder.getChildFile ("F_D01"), usersPreset = getPresetsFolder().getChildFile ("users");
    write (volume.getChildFile ("old"), "old");
    // Records the file as one the program made, which entitles a patch to delete it. The files
    // called "users" are not recorded and have to survive, although the patch names them.
    MadeForVolume ("F_D01").add (volume.getChildFile ("old"));
    write (volume.getChildFile ("users"), "the user's");
    write (usersPreset, "the user's");
    write (folder.getChildFile ("outside"), "outside");

    // Looks that volumes have brought: a download needs one, and the user has kept another.
    const auto needed = getPresetsFolder().getChildFile ("needed"), kept = getPresetsFolder().getChildFile ("kept");
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");
    // Lives until the end of the test, so the download stays under way throughout. Its name has to
    // match the one used for the list of needed files below.
    const Holders::Arrival download ("package Harbour.tzd");
    trash.deleteRecursively();

    for (const auto& look : { needed, kept })
    {
        write (look, "bought");
        MadeForAllVolumes().add (look);
    }

    desktop::MadeFiles (Holders::listOfNeeded ("package Harbour.tzd")).add (needed);
    // A link inside the volume that leads back to the folder around it, so link/outside names a
    // file beyond the volume without any "..".
    folder.createSymbolicLink (folder.getChildFile ("F_D01/link"), true);

    // A blank changes nothing in the XML but differs from the empty string, which marks the valid
    // patch. This round therefore has good instructions and lacks only the signature.
    const char* const unsignedPatch = " ";

    // The valid patch comes last because it changes the files that the four refused ones must find
    // and leave untouched.
    for (const String last : { unsignedPatch, "<Delete DestinationFile='..\\outside'/>", "<Delete DestinationFile='link/outside'/>",
                               "<Copy SourceFile='../../TzFontCollection5.tzpatch' DestinationFile='x'/>", "" })
    {
        SCOPED_TRACE (last);
        const auto package = shared ("TzFonts/TzFontCollection5.tzpatch");
        const auto archive = zip ({ { "TzFontCollection5/new", "new" }, { "TzFontCollection5/run.xml",
            "<product><volume Id='Other'><Delete DestinationFile='../outside'/></volume><volume Id='script'><Delete DestinationFile='old'/>"
            "<Copy SourceFile='new' DestinationFile='More/new'/><Copy SourceFile='new' DestinationFile='preset' TargetLocation='SHARED'/>"
            "<Delete DestinationFile='users'/><Copy SourceFile='new' DestinationFile='users' TargetLocation='shared'/>"
            "<Delete DestinationFile='needed' TargetLocation='shared'/>"
            "<Copy SourceFile='new' DestinationFile='kept' TargetLocation='shared'/>"
                + last + "</volume></product>" } });
        package.create();
        package.replaceWithData (archive.getData(), archive.getSize());

        if (last != unsignedPatch)
            test::sign (package);

        ModalAnswers answers (last.isEmpty()         ? std::vector<ModalAnswers::Answer> { watch }
                              : last == unsignedPatch ? std::vector<ModalAnswers::Answer> {}    // earlier versions left it there
                                                      : std::vector<ModalAnswers::Answer> { watch, ModalAnswers::click ("OK") });
        PatchInstaller::ApplyTzFontPatch ({ job });
        // A missing file reads as empty text. After a refusal only "old" is left; after success
        // that file is gone and the two copies give "newnew". The bad instruction stands last in
        // the list, so "old" also shows that those before it weren't carried out.
        EXPECT_EQ (folder.getChildFile ("F_D01/old").loadFileAsString() + folder.getChildFile ("F_D01/More/new").loadFileAsString()
                    + getPresetsFolder().getChildFile ("preset").loadFileAsString(), last.isEmpty() ? "newnew" : "old");
        EXPECT_TRUE (folder.getChildFile ("outside").existsAsFile());
        EXPECT_EQ (volume.getChildFile ("users").loadFileAsString() + usersPreset.loadFileAsString(), "the user'sthe user's");
    }

    // The look that the download needs is still there in spite of the Delete. The other one was
    // replaced, but its former contents went to the trash instead of being lost.
    EXPECT_EQ (needed.loadFileAsString() + trash.getChildFile ("files/kept").loadFileAsString(), "boughtbought");
    EXPECT_EQ (kept.loadFileAsString(), "new");
    trash.deleteRecursively();
    // Copies made by the patch were added to the volume's record, so removing the volume takes
    // More/new and its emptied folder along.
    EXPECT_TRUE (MadeForVolume ("F_D01").remove (volume));    // with what the patch has brought
    EXPECT_FALSE (volume.getChildFile ("More").exists());
}
