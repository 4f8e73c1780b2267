/*
 * Exercises how project templates are collected into a folder, sent to a host, listed, searched
 * and dragged, and how their media are copied. The fixture can write a small package named "Spots"
 * into the test catalog, note its files as installed and load its description; tests then run the
 * collector, wizard or copying thread on it and look at the files left on disk. Dialogs are
 * answered by a ModalAnswers list made before the run, in the order in which they come up. Folders
 * below the volume roots play inserted discs, and replaced system calls play a FAT drive, so tests
 * remove or reset these themselves.
 */
#include "PulledStick.h"
#include "TestLines.h"
#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/MoviePatch.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <korvane3/products/projects/ElementProjects.h>
#include <korvane3/products/projects/ProjectCollection.h>
#include <korvane3/products/projects/ProjectFilesCopy.h>
#include <korvane3/products/projects/ProjectWizard.h>
#include <korvane3/products/projects/Quickdeck.h>
#include <korvane3/products/projects/QuickdeckIntroTab.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <platform/FileMode.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/tests/SilentDrive.h>
#include <qffcodec/PackageWriter.h>
#include <standin/HostApplication.h>
#include <testkit/Dialogs.h>
#include <testkit/NamedDrive.h>
#include <filesystem>
#include <fstream>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>
#include <unistd.h>

using juce::File;
using juce::String;
using test::ModalAnswers;

struct Projects : TestLines
{
    ~Projects() override
    {
        // The package lies in the catalog folder and the preferences are a single instance, so
        // both would reach the next test if they stayed. That holds for the host paths and default
        // folders that some tests set.
        KvUserPreferences::DeleteInstance();
        package.deleteRecursively();
    }

    // As an install does, which notes it.
    void put (const String& path, const String& text) const
    {
        const auto file = package.getChildFile (path);
        file.getParentDirectory().createDirectory();
        file.replaceWithText (text);
        // The note separates installed files from the user's own. A test that wants a file to
        // count as the user's creates it directly, without put, and the collector then asks before
        // it copies it.
        desktop::MadeFiles ("installed for projects").add (file);
    }

    // An installed template. One of its clips came on another disc.
    TzProject makeTemplate (const String& projectName, const String& extension, int software) const
    {
        // The source list names "near", "far" and "unknown", and the last has no entry among the
        // sources. A template loaded from this must cope with the dangling reference; the tests
        // expect dialogs for far.mov alone.
        const auto project = "<Project ID='S1' Name='" + projectName + "' ExtractLocation='Spot/Spot Sources' FileName='Spot." + extension
                           + "' CompType='2'>"
                             "<SourceList><s ID='near'/><s ID='far'/><s ID='unknown'/></SourceList></Project>";
        // near.mov has no disc, while far.mov belongs to SPOTS_D02 and isn't written below. Until
        // a test makes that disc, a run therefore asks for "Quickdeck : Spots 1 Disc 2", which is
        // put together from ProductID, VolumeName and SourceDiscNo. Tests that don't want the
        // question drop the last source.
        put ("TzProject.xml", "<TzProject ID='Spots'><Software Name='Host' ID='" + String (software) + "'/><Sources>"
                              "<s ID='near' Type='2' FileName='near.mov' ExtractLocation='Spot/Spot Sources' SourceFileSize='1'/>"
                              "<s ID='far' Type='2' FileName='far.mov' ExtractLocation='Spot/Spot Sources' SourceFileSize='1' "
                              "SourceDiscID='SPOTS_D02' SourceDiscNo='2' ProductID='Quickdeck' VolumeName='Spots 1'/></Sources><Projects>"
                                  + project + project.replace ("S1", "S2") + "</Projects></TzProject>");
        put ("Spot/Spot Sources/near.mov", "a header and a picture");

        TzProject description;
        // The XML holds the same project twice, as S1 and S2. Loading with the ID must leave one,
        // so projects.front() is S1 in the callers.
        EXPECT_TRUE (description.LoadProject (package.getChildFile ("TzProject.xml"), "S1"));
        EXPECT_EQ (description.projects.size(), 1u);
        return description;
    }

    // The ampersand in the target's name must be escaped when paths are written into a project
    // file. A copy that contains it raw would no longer parse as XML.
    const File package = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Spots"),
        target = test::temporaryFolder().getChildFile ("A & B");
};

using test::itEndsByItself;
// Skipping the disc leaves far.mov uncopied, so the run goes on to a second dialog that names it.
// The two answers are therefore used one after the other wherever SPOTS_D02 doesn't exist.
static const auto skipsDisc = test::saying ("Please Insert Quickdeck : Spots 1 Disc 2", "Skip"), namesMissing = test::saying ("far.mov");

static void keepFolderClosed (juce::Component& dialog)
{
    // Without a notification only the state changes, and what reads the box once the dialog is
    // answered finds it off.
    test::find<juce::ToggleButton> (dialog)->setToggleState (false, juce::dontSendNotification);
}

// Collects the same project three times into one target. The first round has no disc and fails for
// want of far.mov; the disc is made at its end, so the other two finish. Repeated rounds must not
// touch earlier ones: they get the folders "_1" and "_2" and the links "Spot(2)" and "Spot(3)".
TEST_F (Projects, OfTemplatesAreCollectedIntoNewFoldersAndFindTheirMediaThere)
{
    const auto description = makeTemplate ("Spot_HDV30", "prproj", ProjectInfo::premiere);
    const auto own = test::temporaryFolder().getChildFile ("Card 1/near.mov");    // the user has worked in the template
    // This lies inside the package but is made without put, so nothing notes it as installed. The
    // run has to ask for it, and copies it once that is agreed to.
    const auto inTemplate = package.getChildFile ("Spot/Spot Sources/interview.mov");
    ASSERT_TRUE (own.create() && inTemplate.create());
    // The path ends like the package's own, and the contents are those of the installed near.mov.
    // That is how a project looks whose catalog was copied from elsewhere, and its reference is
    // expected to lead to the collected clip.
    const auto inFormerHome = test::temporaryFolder().getChildFile ("Spots/Spot/Spot Sources/near.mov");    // of which this is a copy
    ASSERT_TRUE (inFormerHome.create() && inFormerHome.replaceWithText ("a header and a picture"));
    // Neither path exists here. They share only the file name with the template's clip, which
    // isn't enough to redirect them, so they stay as they are and are listed as not copied.
    const String onStick = "/media/stick/near.mov", onOtherMachine = "C:\\Users\\Anna\\near.mov";
    // The order matters, as the checks below go by index: 0 is the installed clip, 1 a folder, 2
    // the user's own file, 3 his film in the template, 4 and 5 files that aren't here, 6 and 7
    // relative paths, 8 the clip in the former home.
    put ("Spot/Spot Sources/Spot.prproj", "<Project><FilePath>" + inTemplate.getSiblingFile ("near.mov").getFullPathName()
                                          + "</FilePath><FilePath>D:\\Media</FilePath><FilePath>" + own.getFullPathName()
                                          + "</FilePath><FilePath>" + inTemplate.getFullPathName() + "</FilePath><FilePath>" + onStick
                                          + "</FilePath><FilePath>" + onOtherMachine + "</FilePath><RelativePath>./near.mov</RelativePath>"
                                            "<RelativePath>../../../../Card 1/near.mov</RelativePath><FilePath>"
                                          + inFormerHome.getFullPathName() + "</FilePath></Project>");
    // The installed clip is made executable so that the check of the mode bits further down has
    // something to find if the copy took over the permissions.
    ASSERT_TRUE (target.createDirectory() && package.findChildFiles (File::findFiles, true, "near.mov").getFirst().setExecutePermission (true));
    const TemplateCollection collection;
    const auto asksForFilm = test::saying ("These files may not have come with \"Spots\", and would be copied, too:\n"
                                           "Spot/Spot Sources/interview.mov\n");
    // The user's own file follows the heading directly, although "D:\Media" comes before it in the
    // project. A reference to a folder isn't reported as a film that was left out.
    const auto namesOther = test::saying ("Spot.prproj also shows these files, which weren't copied:\n" + own.getFullPathName() + "\n"
                                         + onStick + "\n" + onOtherMachine);

    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("SPOTS_D02");
    const auto& project = description.projects.front();

    for (auto [folder, nameOfLink] : { std::pair ("1920 x 1080 ( 29.97 )", "Spot.prproj"),
                                       { "1920 x 1080 ( 29.97 )_1", "Spot(2).prproj" }, { "1920 x 1080 ( 29.97 )_2", "Spot(3).prproj" } })
    {
        // Read before the round creates the disc, so it is false in the first round and true in
        // the second and third.
        const bool hasDisc = disc.isDirectory();

        if (! hasDisc)
        {
            // The five dialogs come in this order: progress, the question about interview.mov, the
            // missing disc, the list of what is missing, and the files outside of the template.
            // The result is failed because far.mov is missing, yet the project and the other clips
            // are copied and checked below.
            ModalAnswers answers { { itEndsByItself, asksForFilm, skipsDisc, namesMissing, namesOther } };
            EXPECT_EQ (collection.collect (project, target), TemplateCollection::failed);
        }
        else
        {
            // With the disc in place both dialogs about far.mov drop out, and a closing message
            // takes their place. Its box is cleared before it is answered, so that no folder is
            // opened from a test.
            ModalAnswers answers { { itEndsByItself, asksForFilm, namesOther,
                                     [] (auto& dialog) { keepFolderClosed (dialog); test::saying ("Successfully Completed") (dialog); } } };
            EXPECT_EQ (collection.collect (project, target), TemplateCollection::finished);
        }

        const auto copy = target.getChildFile ("Spot").getChildFile (folder).getChildFile ("Spot.prproj");
        const auto link = target.getChildFile ("Spot").getChildFile (nameOfLink);
        EXPECT_TRUE (link.isSymbolicLink());
        // The link stands beside the numbered folders and leads to the project of this round. In
        // the third round Spot(3).prproj must lead into "1920 x 1080 ( 29.97 )_2", not to the
        // first copy.
        EXPECT_EQ (link.getLinkedTarget(), copy);

        const auto text = juce::parseXML (copy);
        ASSERT_NE (text, nullptr);
        // The parsed text is compared as a File, so the ampersand of "A & B" has to survive both
        // the escaping and the reading.
        EXPECT_EQ (File (text->getChildElement (0)->getAllSubText()), copy.getSiblingFile ("near.mov"));
        EXPECT_TRUE (copy.getSiblingFile ("near.mov").existsAsFile());
        EXPECT_EQ (text->getChildElement (1)->getAllSubText(), "D:\\Media");
        EXPECT_EQ (File (text->getChildElement (2)->getAllSubText()), own);
        EXPECT_EQ (File (text->getChildElement (3)->getAllSubText()), copy.getSiblingFile ("interview.mov"));
        EXPECT_TRUE (copy.getSiblingFile ("interview.mov").existsAsFile());
        EXPECT_EQ (text->getChildElement (4)->getAllSubText(), onStick) << "not the template's clip of that name";
        EXPECT_EQ (text->getChildElement (5)->getAllSubText(), onOtherMachine);
        // Relative paths aren't rewritten. The first still fits, as near.mov lies beside the
        // copied project.
        EXPECT_EQ (text->getChildElement (6)->getAllSubText(), "./near.mov");
        EXPECT_EQ (text->getChildElement (7)->getAllSubText(), "../../../../Card 1/near.mov");
        EXPECT_EQ (File (text->getChildElement (8)->getAllSubText()), copy.getSiblingFile ("near.mov"));
        EXPECT_EQ (copy.getSiblingFile ("far.mov").existsAsFile(), hasDisc);
        // The mask 0111 covers the execute bits of owner, group and others. None may be set,
        // although the installed clip had them.
        EXPECT_EQ (desktop::FileMode (copy.getSiblingFile ("near.mov")).get() & 0111, 0u) << "a stranger's would be run when it is opened";

        // The disc appears after the first round, and far.mov is then found in its Sources folder,
        // since the description gives no other path on the disc.
        disc.getChildFile ("Sources").createDirectory();
        disc.getChildFile ("Sources/far.mov").replaceWithText ("far");

        // After the second round this leaves Spot.prproj as a link to nothing. File::exists is
        // false for such a link, so a plain test for existence would take the name for free in the
        // third round. That round must still choose Spot(3).prproj.
        if (hasDisc)    // the user takes his work elsewhere for a while: its link stays, too
            target.getChildFile ("Spot/1920 x 1080 ( 29.97 )/Spot.prproj").deleteFile();
    }

    const auto variant = target.getChildFile ("Spot, second version");    // made in the file manager
    ASSERT_TRUE (target.getChildFile ("Spot").moveFileTo (variant));
    // The whole folder was renamed, and the link is expected to lead into the new place. An
    // absolute link would still name the old folder "Spot", so it has to be a relative one.
    EXPECT_EQ (variant.getChildFile ("Spot.prproj").getLinkedTarget(), variant.getChildFile ("1920 x 1080 ( 29.97 )/Spot.prproj"));
    disc.deleteRecursively();
}

// The place where a template has its link to the project, Spot/Spot.aep, holds a real file here,
// as after a host has saved over the link. The collected Spot.aep must get that content instead of
// the installed one, after a question, as nothing notes the file as installed.
TEST_F (Projects, OfTemplatesAreCollectedWithTheWorkThatIsSavedInPlaceOfTheirLink)
{
    const auto description = makeTemplate ("Spot_HDV30", "aep", ProjectInfo::afterEffects);
    put ("Spot/Spot Sources/Spot.aep", "template");
    ASSERT_TRUE (package.getChildFile ("Spot/Spot.aep").replaceWithText ("weeks of work"));
    const ModalAnswers answers { { itEndsByItself, test::saying ("would be copied, too:\nSpot/Spot.aep"), skipsDisc, namesMissing } };
    EXPECT_EQ (TemplateCollection().collect (description.projects.front(), target), TemplateCollection::failed);
    const auto copy = target.getChildFile ("Spot/1920 x 1080 ( 29.97 )/Spot.aep");
    EXPECT_EQ (copy.loadFileAsString(), "weeks of work");
    // The media are still gathered around the user's version, not just the project alone.
    EXPECT_TRUE (copy.getSiblingFile ("near.mov").existsAsFile());
}

// Sends a template for each of two hosts, once while its link is intact and once after the link
// was replaced by a saved file. The first must send the installed project, the second the file in
// the link's place.
TEST_F (Projects, OfTemplatesAreSentWithTheWorkThatIsSavedInPlaceOfTheirLink)
{
    const auto host = standin::HostApplication::newFolder().getChildFile ("Host"), launches = host.getSiblingFile ("launches");
    host.replaceWithText ("#!/bin/sh\necho \"$1\" >> '" + launches.getFullPathName() + "'\n", false, false, "\n");
    host.setExecutePermission (true);
    auto& hosts = KvUserPreferences::getInstance()->general();
    hosts.afterEffectsPath = hosts.adobePremierPath = host.getFullPathName();
    const File shared (Utilities::getSkinSpecificFolder()), told = shared.getChildFile ("AfxCsv.txt");
    // After Effects doesn't get the project as an argument but through a script and a data file,
    // so this script must exist before the wizard runs.
    shared.getChildFile ("SAEXT_TP.jsx").replaceWithText ("alert (dataPath);\n");

    for (const auto& [line, extension, software] : { std::tuple (kQuickdeckPremiere, "prproj", ProjectInfo::premiere),
                                                     { kQuickdeck, "aep", ProjectInfo::afterEffects } })
    {
        const auto name = String ("Spot.") + extension;
        const auto description = makeTemplate ("Spot_HDV30", extension, software);
        put ("Spot/Spot Sources/" + name, "template");
        const auto installed = package.getChildFile ("Spot/Spot Sources").getChildFile (name), link = package.getChildFile ("Spot/" + name);
        // Makes the link at Spot/Spot.prproj or Spot/Spot.aep that leads to the installed project.
        // JUCE creates it at the path given as the argument, pointing to the file it is called on.
        ASSERT_TRUE (installed.createSymbolicLink (link, true));

        for (const auto& wanted : { installed, link })
        {
            ProjectWizard wizard { .rules = getRulesOfTemplates (line), .function = ProjChooseFunction::kSendProject, .line = line,
                                   .handOff = { .isOfTemplate = true } };
            // Without this the second round would find the launch of the first and read the result
            // before the host has started.
            launches.deleteFile();
            ModalAnswers answers { { ModalAnswers::click ("Send Now") } };
            EXPECT_TRUE (wizard.run (description));
            EXPECT_TRUE (test::pumpUntil ([&] { return launches.getSize() > 0; }));
            const auto sent = line == kQuickdeck ? juce::StringArray::fromLines (told.loadFileAsString())[2] : launches.loadFileAsString();
            EXPECT_EQ (sent.trim(), wanted.getFullPathName());

            // Turns the link into a plain file for the second round, in which wanted is the link's
            // own path. The link is deleted first, since writing through it could change the
            // installed template.
            ASSERT_TRUE (link.deleteFile() && link.replaceWithText ("weeks of work"));    // as hosts save
        }
    }
}

// A colleague has made it, or a file has its name, or a link to the user's films.
TEST_F (Projects, OfTemplatesAreCollectedBesideAFolderThatCannotTakeThem)
{
    const auto description = makeTemplate ("Spot_HDV30", "prproj", ProjectInfo::premiere);
    put ("Spot/Spot Sources/Spot.prproj", "<Project/>");
    const auto documents = test::temporaryFolder();
    // "Spot" is taken by a plain file and "Spot_1" by a link to a folder of the user's. The first
    // can't hold anything and the second would lead the copies among his documents, so the run has
    // to go on to "Spot_2".
    ASSERT_TRUE (target.getChildFile ("Spot").create() && documents.getChildFile ("Film/Own.prproj").create()
                 && documents.createSymbolicLink (target.getChildFile ("Spot_1"), false));
    const ModalAnswers answers { { itEndsByItself, skipsDisc, namesMissing } };
    EXPECT_EQ (TemplateCollection().collect (description.projects.front(), target), TemplateCollection::failed);
    EXPECT_TRUE (target.getChildFile ("Spot_2/1920 x 1080 ( 29.97 )/Spot.prproj").existsAsFile());
    // Film is still the only entry, so nothing was written through the link.
    EXPECT_EQ (documents.getNumberOfChildFiles (File::findFilesAndDirectories), 1);
}

// Programs of the user's would find what comes beside them.
TEST_F (Projects, OfTemplatesPutNothingButProjectsBesideWhatIsThere)
{
    const auto description = makeTemplate ("Spot_HDV30", "xml", ProjectInfo::premiere);
    put ("Spot/Spot Sources/Spot.xml", "name");

    // A Spot folder that holds a file other than a project of ours is passed over for Spot_1. Text
    // and script are both tried, since a program run in that folder could pick up a file beside
    // it.
    for (const auto& [file, folder] : { std::pair ("notes.txt", "Spot_1"), { "tool.py", "Spot_1" } })
    {
        const auto own = target.getChildFile ("Spot").getChildFile (file);
        ASSERT_TRUE (own.create());
        const ModalAnswers answers { { itEndsByItself, skipsDisc, namesMissing } };
        EXPECT_EQ (TemplateCollection().collect (description.projects.front(), target), TemplateCollection::failed);
        EXPECT_TRUE (target.getChildFile (folder).getChildFile ("1920 x 1080 ( 29.97 )/Spot.xml").existsAsFile());
        // The user's file must still be alone in its folder, with neither a link nor a project
        // beside it.
        EXPECT_EQ (own.getParentDirectory().getNumberOfChildFiles (File::findFiles), 1);
        EXPECT_TRUE (own.getParentDirectory().deleteRecursively());
    }
}

// Checks the page's own test of the output folder in three states: not there, there, and there but
// too small. Both refusals come with a dialog that gives the reason, and IsValidPath returns
// false.
TEST_F (Projects, AreRefusedWhereTheyHaveNoRoom)
{
    auto description = makeTemplate ("Spot_HDV30", "prproj", ProjectInfo::premiere);
    auto& project = description.projects.front();
    ProjectChoosingComp page (description, ProjChooseFunction::kCollectAllProjects, ProjectRules::templates);
    // Sent synchronously, so the page has taken the path over before IsValidPath is called.
    test::find<juce::TextEditor> (page)->setText (target.getFullPathName(), juce::sendNotificationSync);

    const auto expectRefusal = [&] (const String& reason)
    {
        const ModalAnswers answers ({ test::saying (reason) });
        EXPECT_FALSE (page.IsValidPath (project));
    };

    expectRefusal ("The output location selected for copying sources does not exist.");
    target.createDirectory();
    EXPECT_TRUE (page.IsValidPath (project));
    // The size is raised far beyond what a test drive has free. Only the description changes, as
    // no file of that size is needed for the estimate.
    project.sources.back().sourceFileSize = 1e12;
    expectRefusal ("Disc Space is Low on " + desktop::volumeName (target));
}

// The page offers the folder of last time.
TEST_F (Projects, AreNotCollectedOnAnotherStickOfThatName)
{
    test::NamedDrive stick ("USB DISK");

    if (! stick.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    const auto description = makeTemplate ("Spot_HDV30", "prproj", ProjectInfo::premiere);
    // A reference into the preferences, so that a path set here is what the next page offers. It
    // is keyed by the software of the template.
    auto& known = KvUserPreferences::getInstance()->general().projectDefaultPaths;
    const auto jobs = stick.folder.getChildFile ("Jobs");
    ASSERT_TRUE (jobs.createDirectory());
    known[description.softwareType] = jobs.getFullPathName();
    // Opens a new page for each attempt, as the user would on another day. An empty refusal means
    // that no dialog may come and the folder must be accepted; otherwise the dialog has to say the
    // given text and the folder is turned down.
    const auto offer = [&] (const String& refusal, bool isChosenAnew = false)
    {
        ProjectChoosingComp page (description, ProjChooseFunction::kCollectAllProjects, ProjectRules::templates);
        const ModalAnswers answers (refusal.isEmpty() ? std::vector<ModalAnswers::Answer>() : std::vector { test::saying (refusal) });

        // Stands for the user naming the folder himself. The path stays the same, and only the
        // event tells the page that this is a fresh choice.
        if (isChosenAnew)
            test::find<juce::TextEditor> (page)->onTextChange();

        EXPECT_EQ (page.IsValidPath (description.projects.front()), refusal.isEmpty());
    };

    // The order is the test. The remembered folder is accepted, then refused once another stick
    // has the same name and path, accepted when chosen anew, and accepted from then on without a
    // new choice.
    offer ({});
    stick.exchange();
    offer ("Another drive of that name is connected");
    offer ({}, true);
    offer ({});
    known.clear();
}

// When the run reports that it is finished, the copies must already have reached the stick and not
// just the system's cache. The project is checked along with the clip, as it is rewritten after
// copying and could be the last to arrive.
TEST_F (Projects, OutlastAStickThatIsPulledOutAtOnce)
{
    auto description = makeTemplate ("Spot_HDV30", "prproj", ProjectInfo::premiere);
    auto& project = description.projects.front();
    // Drops far.mov, so no disc is asked for and the run can finish with the progress window
    // alone.
    project.sources.pop_back();
    put ("Spot/Spot Sources/Spot.prproj", "<Project><FilePath>" + package.getChildFile ("Spot/Spot Sources/near.mov").getFullPathName()
                                          + "</FilePath></Project>");
    const juce::ScopedValueSetter<File> stick (test::stick, desktop::Folders::volumeRoots().getFirst().getChildFile ("STICK"));
    const auto folder = test::stick.getChildFile ("Jobs/Spot/1920 x 1080 ( 29.97 )");
    ASSERT_TRUE (test::stick.createDirectory());
    {
        const ModalAnswers answers { { itEndsByItself } };
        // With isOneOfMany the closing message doesn't come, so a single answer is enough here.
        EXPECT_EQ ((TemplateCollection { .isOneOfMany = true }.collect (project, test::stick.getChildFile ("Jobs"))),
                   TemplateCollection::finished);
    }
    // The project must already name its clip on the stick. A path to the package would show that a
    // version from before the rewriting was left.
    EXPECT_TRUE (folder.getChildFile ("Spot.prproj").loadFileAsString().contains ("STICK"));

    for (auto* name : { "near.mov", "Spot.prproj" })
        EXPECT_TRUE (test::isOnPulledStick (folder.getChildFile (name))) << name;

    EXPECT_TRUE (test::stick.deleteRecursively());
}

// A question that comes later hides nothing of it, and nor does another disc that is there.
TEST_F (Projects, TellAtTheirEndAllThatIsMissing)
{
    // Six files are to be copied, of which two are at fault from the start: a program and a file
    // that doesn't exist. Two discs have two clips each; in each round one disc is inserted and
    // the other skipped. The last dialog must name both faulty files and both clips of the skipped
    // disc.
    const auto drives = desktop::Folders::volumeRoots().getFirst();
    put ("Leap.desktop", "[Desktop Entry]");
    std::vector<CopyInfo> files { { .copyFrom = package.getChildFile ("Leap.desktop").getFullPathName() },
                                  { .copyFrom = package.getChildFile ("gone.mov").getFullPathName() } };

    for (auto* disc : { "RINGS_D01", "RINGS_D02" })
        for (auto* clip : { "ring.mov", "stone.mov" })
            files.push_back ({ .discId = disc, .discNo = String (disc).getLastCharacters (1), .location = clip });

    // The disc's name goes in front, since both discs have a ring.mov. So the targets are
    // "RINGS_D01ring.mov" and "RINGS_D02ring.mov", while files without a disc keep their plain
    // name, like "gone.mov".
    for (auto& file : files)
        file.copyTo = target.getChildFile (file.discId + File (file.copyFrom + "/" + file.location).getFileName()).getFullPathName();

    for (const int skipped : { 1, 2 })
    {
        // The disc that is inserted is the other one: 3 - 1 = 2 and 3 - 2 = 1.
        const auto disc = drives.getChildFile ("RINGS_D0" + String (3 - skipped));
        // Makes the disc's clips while the question is open, as when the user puts it in, and only
        // then answers. It mustn't exist earlier, or the question wouldn't come.
        const auto insert = [&] (auto& dialog)
        {
            EXPECT_TRUE (disc.getChildFile ("ring.mov").create() && disc.getChildFile ("stone.mov").create());
            test::saying ("Disc " + String (3 - skipped)) (dialog);
        };
        const auto skip = test::saying ("Disc " + String (skipped), "Skip");
        const auto tellAll = [&] (auto& dialog)
        {
            // The list is read from the component's description and not from a label, so the names
            // can be checked one by one whatever stands between them.
            const auto* body = test::findComponent (dialog, [] (auto& c) { return c.getDescription().isNotEmpty(); });
            ASSERT_NE (body, nullptr);

            for (const auto& name : { String ("Leap.desktop"), String ("gone.mov"), "RINGS_D0" + String (skipped) + "ring.mov" })
                EXPECT_TRUE (body->getDescription().contains (name)) << body->getDescription();

            test::saying ("RINGS_D0" + String (skipped) + "stone.mov", "OK", "projects-missing") (dialog);
        };
        // The discs are asked for in order. If disc 1 is skipped, disc 2 is inserted at the next
        // question; if disc 2 is skipped, disc 1 was inserted before, and its success mustn't hide
        // what is missing.
        const ModalAnswers answers { { itEndsByItself, skipped == 1 ? skip : ModalAnswers::Answer (insert),
                                       skipped == 1 ? ModalAnswers::Answer (insert) : skip, tellAll } };
        EXPECT_FALSE (std::make_shared<SourceCopyingThread> (files, true)->runInWindow());
        // Two of six were copied, both from the inserted disc. Target and disc are then removed,
        // as leftovers would change the questions of the second round.
        EXPECT_EQ (target.getNumberOfChildFiles (File::findFiles), 2);
        EXPECT_TRUE (disc.deleteRecursively() && target.deleteRecursively());
    }
}

// A thread that is stuck in a call to a silent drive can't be stopped. Cancel must therefore close
// the window at once, while the thread keeps its own object alive until the drive answers and then
// cleans up.
TEST_F (Projects, AreNoLongerWaitedForAfterACancelWhileTheirDriveIsSilent)
{
    const auto clip = package.getChildFile ("clip.mov"), drive = test::temporaryFolder().getChildFile ("Network drive");
    put ("clip.mov", "a picture");
    ASSERT_TRUE (drive.createDirectory());
    CopyInfo file;
    file.copyFrom = clip.getFullPathName();
    file.copyTo = drive.getChildFile ("clip.mov").getFullPathName();
    auto copies = std::make_shared<SourceCopyingThread> (std::vector { file }, false);
    // Watches the object without holding it. Whether it still exists after the caller lets go
    // tells if the worker is holding it.
    const std::weak_ptr work = copies;

    {
        const auto cancelOnceItWaits = [] (auto& dialog)
        {
            // Cancel may only be clicked once the worker really waits for the drive. Earlier, the
            // copy could end in the usual way and the second dialog would not come.
            EXPECT_TRUE (test::pumpUntil ([] { return test::isDriveWaitedFor.load(); }));
            ModalAnswers::click ("Cancel") (dialog);
        };
        const ModalAnswers answers ({ cancelOnceItWaits, test::saying ("doesn't answer. The copy ends as soon as it does.") });
        test::isDriveWaitedFor = false;
        test::isDriveSilent = true;
        EXPECT_FALSE (copies->runInWindow());
        // Gives up the test's own reference, so from here on only the worker can keep the object
        // alive.
        copies.reset();
        EXPECT_FALSE (work.expired());
    }

    test::isDriveSilent = false;
    // Once the drive answers, the worker has to end by itself and release the last reference. Only
    // then is it certain that nothing more is written, and the folder can be checked for remains.
    EXPECT_TRUE (test::pumpUntil ([&] { return work.expired(); }));
    EXPECT_EQ (drive.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
}

// A package can call its disc like a drive of the user's.
TEST_F (Projects, TakeNothingFromADriveOfTheUsersUnlessHeAgrees)
{
    const File drive ("/dev/shm");    // on which he can write, as on any but a disc
    // The link makes a writable drive look like an inserted disc named "Backup". The names are
    // chosen so that they don't collide with files that are already in the shared folder.
    const auto inserted = desktop::Folders::volumeRoots()[0].getChildFile ("Backup"), film = drive.getNonexistentChildFile ("film", ".mov"),
               harmless = drive.getNonexistentChildFile ("Thumbs", ".db");

    // The case needs a mount of its own. Where /dev/shm is just a folder of the root drive, it
    // would prove nothing.
    if (desktop::mountPoint (drive) != drive)
        GTEST_SKIP() << "No second drive";

    put ("clip.mov", "a picture");
    ASSERT_TRUE (drive.createSymbolicLink (inserted, true) && film.replaceWithText ("the user's")
                 && harmless.replaceWithText ("pictures"));
    target.createDirectory();

    for (auto* answer : { "Skip", "OK" })
    {
        const auto copy = target.getChildFile (answer + String (".mov"));
        const CopyInfo file { .copyFrom = package.getFullPathName(), .copyTo = copy.getFullPathName(), .discId = "Backup",
                              .location = film.getFileName() };
        std::vector<CopyInfo> files (30, file);    // a stranger's package can name what nobody minds before it, in many ways

        // The first 29 entries name the same Thumbs.db, written with 0 to 28 slashes in front, and
        // the film stands last at index 29. The question has to name the film nevertheless; a list
        // that is cut off after a number of entries would show only the harmless file.
        for (int i = 0; i < 29; ++i)
            files[(size_t) i].location = String::repeatedString ("/", i) + harmless.getFileName();

        const ModalAnswers answers ({ test::itEndsByItself, test::saying (film.getFileName(), answer) });
        std::make_shared<SourceCopyingThread> (files, false)->runInWindow();
        // "Skip.mov" must not appear, while "OK.mov" must. The target is named after the answer,
        // so the second round can't find the result of the first.
        EXPECT_EQ (copy.exists(), String (answer) == "OK");
    }

    // These lie outside of the test's temporary folders and would remain. Deleting the link
    // removes only the link, not the drive's contents.
    film.deleteFile();
    harmless.deleteFile();
    inserted.deleteFile();
}

// He has burned his photos on a disc, and a stranger knows its name.
TEST_F (Projects, TakeNothingFromADiscThatTheUserHasBurnedUnlessHeAgrees)
{
    const auto disc = desktop::Folders::volumeRoots()[0].getChildFile ("FAMILY"), photo = disc.getChildFile ("Photos/me.jpg"),
               document = disc.getChildFile ("Korvane3/FAMILY.xml"), notes = test::temporaryFolder().getChildFile ("devices");
    ASSERT_TRUE (photo.create() && photo.replaceWithText ("a picture") && target.createDirectory() && notes.createDirectory());
    // A plain folder is passed off as a mounted disc for the length of the test: its path, its
    // device, its file system and the place where device records are read. The setters put the
    // former values back, even if an assertion returns early.
    const juce::ScopedValueSetter<File> mounted (test::mountedDrive, disc), devices (desktop::notesOfDevices(), notes);
    const juce::ScopedValueSetter<String> device (test::deviceOfMounted, "/dev/sr0"), form (test::formOfMounted, "udf");
    struct stat info {};
    ASSERT_EQ (stat (disc.getFullPathName().toRawUTF8(), &info), 0);
    // Records are named as udev names them for block devices, "b" and then major and minor number,
    // like "b8:1". The number has to be that of the folder's real device, since that is what a
    // call to stat gives.
    const auto note = notes.getChildFile ("b" + String (major (info.st_dev)) + ":" + String (minor (info.st_dev)));

    // A recordable medium is asked about, be it a DVD or a CD, unless the document of a volume
    // lies on it, as in the third case. The pressed DVD of the last case needs no question even
    // without one.
    const struct { const char* kind; bool isOfVolume, isAsked; } cases[]
    {
        { "DVD_PLUS_R", false, true }, { "CD_RW", false, true }, { "DVD_R", true, false }, { "DVD", false, false }
    };

    for (const auto& c : cases)
    {
        SCOPED_TRACE (c.kind);
        // ID_CDROM_DVD_R tells what the drive can burn and is the same in the four cases; only the
        // ID_CDROM_MEDIA line with the kind differs. Judging by the first would ask for the
        // pressed DVD, too.
        ASSERT_TRUE (note.replaceWithText ("S:cdrom\nE:ID_CDROM=1\nE:ID_CDROM_DVD_R=1\nE:ID_CDROM_MEDIA=1\nE:ID_CDROM_MEDIA_"
                                           + String (c.kind) + "=1\nE:ID_CDROM_MEDIA_STATE=complete\n"));
        ASSERT_TRUE (c.isOfVolume ? document.create().wasOk() : document.deleteFile());
        const auto copy = target.getChildFile (c.kind + String (".jpg"));
        const std::vector<CopyInfo> files { { .copyTo = copy.getFullPathName(), .discId = "FAMILY", .location = "Photos/me.jpg" } };
        std::vector<ModalAnswers::Answer> expected { test::itEndsByItself };

        if (c.isAsked)
            expected.push_back (test::saying ("Photos/me.jpg", "Skip"));

        const ModalAnswers answers (expected);
        std::make_shared<SourceCopyingThread> (files, true)->runInWindow();
        // Where a question came, it was skipped and no copy may exist. Where none was expected,
        // the photo must have been copied without one.
        EXPECT_EQ (copy.exists(), ! c.isAsked);
    }

    EXPECT_TRUE (disc.deleteRecursively());
}

// While they are collected into a shared place, a colleague gives their new folder's name to an earlier collection, which he can't write to.
TEST_F (Projects, ReplaceNothingInAnEarlierCollectionThatGetsTheirFoldersName)
{
    put ("clip.mov", "a picture");
    const auto mine = target.getChildFile ("clip.mov");
    // The target exists before the copying starts, as if somebody had got there first. The copy
    // has to fail with a message and leave the content as it is.
    ASSERT_TRUE (mine.create() && mine.replaceWithText ("my own cut of it"));
    const CopyInfo file { .copyFrom = package.getChildFile ("clip.mov").getFullPathName(), .copyTo = mine.getFullPathName() };
    const ModalAnswers answers ({ test::itEndsByItself, test::saying ("clip.mov can't be written") });
    const auto copies = std::make_shared<SourceCopyingThread> (std::vector { file }, false);
    // Both must be false: the run failed, and the file doesn't count as made by it. If it did, a
    // later cleanup could take it for one of the thread's own and delete it.
    EXPECT_FALSE (copies->runInWindow() || copies->hasMade (mine));
    EXPECT_EQ (mine.loadFileAsString(), "my own cut of it");
}

// A volume's documents can have made any path of a preview's.
TEST_F (Projects, TakeNoProgramAndNoFileOfTheUsersFromAStrangersVolume)
{
    put ("Leap.desktop", "[Desktop Entry]");
    // The extension belongs to a project, so only the first bytes give the program away.
    put ("Leap.aep", "MZ, as programs for Windows begin");
    const auto film = test::temporaryFolder().getChildFile ("wedding.mov");
    // The film is offered in two ways, by its own path outside of the package and through a link
    // inside it. Neither may be followed; both are reported as missing, not as refused, which
    // would reveal that the file is there.
    ASSERT_TRUE (film.replaceWithText ("the user's") && film.createSymbolicLink (package.getChildFile ("wedding.mov"), false));

    for (const auto& [source, told] : { std::pair (package.getChildFile ("Leap.desktop"), "may be a program"),
                                        { package.getChildFile ("Leap.aep"), "may be a program" }, { film, "Missing" },
                                        { package.getChildFile ("wedding.mov"), "Missing" } })
    {
        const CopyInfo file { .copyFrom = source.getFullPathName(), .copyTo = target.getChildFile (source.getFileName()).getFullPathName() };
        const ModalAnswers answers ({ test::itEndsByItself, test::saying (told) });
        EXPECT_FALSE (std::make_shared<SourceCopyingThread> (std::vector { file }, false)->runInWindow());
        EXPECT_FALSE (file.getTarget().exists()) << source.getFullPathName();
    }
}

// Hosts save beside a template, as that can't be written, and a stranger's can foresee the name.
TEST_F (Projects, OfferWhatTheUserHasSavedBesideATemplateInsteadOfTakingIt)
{
    // Four files by origin: clip.mov is noted and unchanged, near.mov noted and changed later,
    // Lantern_1.prproj and far.mov never noted. Only the last two are asked about, as the name
    // near.mov was installed and the project shows it.
    const auto lanterns = test::temporaryFolder().getChildFile ("Lanterns"), clip = lanterns.getChildFile ("clip.mov"),
               replaced = lanterns.getChildFile ("near.mov"), own = lanterns.getChildFile ("Lantern_1.prproj");
    ASSERT_TRUE (clip.create() && replaced.create());

    {
        desktop::MadeFiles notes ("volume Lanterns");

        // The notes are written in a block of their own, which ends before near.mov is changed. So
        // the change comes after the note.
        for (const auto& file : { lanterns, clip, replaced })
            notes.add (file);
    }

    ASSERT_TRUE (replaced.replaceWithText ("his own cut, which the project shows") && own.replaceWithText ("his own project"));
    std::vector<CopyInfo> files;

    for (const auto& file : { own, clip, replaced })
        files.push_back ({ .copyFrom = lanterns.getFullPathName(), .copyTo = target.getChildFile (file.getFileName()).getFullPathName() });

    // One that he keeps to himself can lie on the templates' disc, too.
    const auto onDisc = desktop::Folders::volumeRoots().getFirst().getChildFile ("LANTERNS_D02/Sources/far.mov"),
               far = lanterns.getChildFile ("far.mov");
    ASSERT_TRUE (onDisc.create() && onDisc.replaceWithText ("of the disc") && far.replaceWithText ("his own cut"));
    // This one has two possible sources: the user's cut in the folder and the clip on the disc.
    files.push_back ({ .copyFrom = lanterns.getFullPathName(), .copyTo = target.getChildFile ("far.mov").getFullPathName(),
                       .discId = "LANTERNS_D02", .fileName = "far.mov" });

    // Skip leaves three files: clip.mov, near.mov and far.mov, the last taken from the disc. OK
    // brings Lantern_1.prproj as the fourth, and far.mov then holds the user's own cut.
    for (const auto& [answer, numCopied] : { std::pair ("Skip", 3), { "OK", 4 } })
    {
        const ModalAnswers answers ({ test::itEndsByItself,
                                      test::saying ("These files may not have come with \"Lanterns\", and would be copied, too:\nLantern_1.prproj\nfar.mov\n",
                                                    answer) });
        std::make_shared<SourceCopyingThread> (files, false)->runInWindow();
        EXPECT_EQ (target.findChildFiles (File::findFiles, false).size(), numCopied);
        EXPECT_EQ (target.getChildFile ("far.mov").loadFileAsString(), numCopied == 4 ? "his own cut" : "of the disc");
        target.deleteRecursively();
    }

    onDisc.getParentDirectory().getParentDirectory().deleteRecursively();

    // Of a copied catalog nothing is noted, nor of what an earlier version has installed.
    desktop::MadeFiles ("volume Lanterns").forget();
    // Made without put, so there is no note for it, as in a catalog that was copied by hand. It is
    // asked about in general words.
    const auto ring = package.getChildFile ("ring.mov");
    ASSERT_TRUE (ring.create());
    const CopyInfo ofVolume { .copyFrom = ring.getFullPathName(), .copyTo = target.getChildFile ("ring.mov").getFullPathName() };
    // This file is noted as installed, yet isOfOther is set, and that alone has to bring the
    // question.
    put ("letter.pdf", "lay on a stick from which a volume was installed");
    const CopyInfo letter { .copyFrom = package.getChildFile ("letter.pdf").getFullPathName(),
                            .copyTo = target.getChildFile ("letter.pdf").getFullPathName(), .isOfOther = true };

    // Noted as well and without isOfOther. Here the path, which is that of a camera's folder, must
    // be enough for the question.
    put ("DCIM/100CANON/IMG_0001.mov", "lay there, too, and an item is called so");
    const CopyInfo ofCamera { .copyFrom = package.getChildFile ("DCIM/100CANON/IMG_0001.mov").getFullPathName(),
                              .copyTo = target.getChildFile ("IMG_0001.mov").getFullPathName() };

    for (const auto& [file, told] : { std::pair (files.front(), "These files may not have come with \"Lanterns\""),
                                      { ofVolume, "These files of volumes may be your own" }, { letter, "letter.pdf" },
                                      { ofCamera, "IMG_0001.mov" } })
    {
        const ModalAnswers answers ({ test::itEndsByItself, test::saying (told, "Skip") });
        std::make_shared<SourceCopyingThread> (std::vector { file }, false)->runInWindow();
        EXPECT_FALSE (file.getTarget().exists()) << told;
    }

    // A film of his own in the place of a clip can have its very size.
    for (auto* name : { "jump.mov", "leap.mov", "spin.mov" })
        put (name, "a clip");

    const auto leap = package.getChildFile ("leap.mov");
    // "a film" and "a clip" both have six bytes, so the size can't tell them apart. The time is
    // set to January 2001, as JUCE counts months from 0, and is what differs from the note.
    ASSERT_TRUE (leap.replaceWithText ("a film") && leap.setLastModificationTime (juce::Time (2001, 0, 1, 0, 0)));
    const CopyInfo film { .copyFrom = leap.getFullPathName(), .copyTo = target.getChildFile ("leap.mov").getFullPathName() };

    {
        // The list must hold leap.mov alone: the text runs from the heading over this one name
        // straight to the button. jump.mov and spin.mov lie beside it unchanged and aren't
        // mentioned.
        const ModalAnswers answers ({ test::itEndsByItself, test::saying ("too:\nSpots/leap.mov\nSkip", "Skip") });
        std::make_shared<SourceCopyingThread> (std::vector { film }, false)->runInWindow();
        EXPECT_FALSE (film.getTarget().exists());
    }

    // Nor does it disappear behind many others.
    std::vector<CopyInfo> many;

    for (int i = 0; i < 25; ++i)
    {
        put ("clip" + String (i) + ".mov", "a clip");
        // Copies letter with its isOfOther, so these clips are asked about although put has noted
        // them.
        many.push_back (letter);
        many.back().copyFrom = package.getChildFile ("clip" + String (i) + ".mov").getFullPathName();
    }

    put ("Taxes/letter.pdf", "to the office");
    many.push_back (letter);
    many.back().copyFrom = package.getChildFile ("Taxes/letter.pdf").getFullPathName();
    // The 25 clips lie in one folder, so one is named and the other 24 are counted. The letter
    // lies in another folder and gets its own line, though it comes last in the list.
    const ModalAnswers answers ({ test::itEndsByItself, test::saying ("24 more in that folder\nSpots/Taxes/letter.pdf", "Skip") });
    std::make_shared<SourceCopyingThread> (many, false)->runInWindow();
}

// A package can name any volume, and its files by guessing.
TEST_F (Projects, TakeOnlyWhatInstallsHavePutIntoAnotherVolumesFolder)
{
    // Both rounds expect the same: the clip "ring" is found and the film beside it isn't. In the
    // first the install's note speaks for the clip; in the second there is no note, and only the
    // catalog's item "ring" does.
    for (const bool isNoted : { true, false })
    {
        const String volume (isNoted ? "Rings 2" : "Rings 3");
        // The path follows the layout of an installed source: the volume's folder, Source, the
        // disc's name, then the path on the disc. The project gives just the last two, and the
        // rest comes from the catalog.
        const auto folder = test::temporaryFolder().getChildFile ("Private/" + volume),
                   clip = folder.getChildFile ("Source/RINGS_D02/Rings/ring.mov"),
                   film = clip.getSiblingFile ("wedding.mov");
        ASSERT_TRUE (clip.create() && film.create());
        addItem (addCategory (addVolume (kAnimbench, volume, "1", kVolumeOwned, { { "previewDiscId", volume }, { "volumeNumber", 2 },
                                                                                  { "catalogFolder", folder.getFullPathName() } }), "Rings"),
                 { "ring" });

        if (isNoted)
            MadeForVolume (volume).add (clip);

        const auto owner = KorvaneDB::getBatchItems (kAnimbench, volume, "1", "ring");

        for (const auto& file : { clip, film })
        {
            const auto name = file.getFileNameWithoutExtension();
            TzProject project;
            project.batchItem = owner.get();
            // The project names a volume, a disc and a path, as any package could. For "wedding"
            // all of that is right and the file exists, but no item or note knows it.
            ASSERT_TRUE (project.Load (*juce::parseXML ("<T><Sources><s ID='" + name + "' ProductID='Animbench' VolumeID='" + volume
                                                        + "' VolumeVersion='1' SourceDiscID='RINGS_D02' SourceFilePath='Rings/" + name
                                                        + ".mov'/></Sources><Projects><p ID='P'><SourceList><s ID='" + name
                                                        + "'/></SourceList></p></Projects></T>")));
            // An empty path, not the film's, so that nothing can copy it by accident. isOfOther
            // also keeps the mark for the question before copying.
            EXPECT_EQ (project.projects.front().sources.front().source.getFullPathName(), file == clip ? clip.getFullPathName() : String())
                << volume;
            EXPECT_EQ (project.projects.front().sources.front().isOfOther, file == film) << "and is named before it is copied";

            for (const auto& copied : project.projects.front().PopulateFileInfo (false))
                EXPECT_TRUE (copied.copyTo.contains (name)) << "nothing without a name is copied";
        }

        // The volume lies below a folder called "Private", a name that cameras use as well. Above
        // a volume it mustn't count, or its clips would all be asked about.
        EXPECT_FALSE (isTakenByUser (clip)) << "cameras have a folder of that name, but not around volumes";
        SourceInfo photo;
        // The ID and the folder fit the item "ring", but the extension is that of a picture.
        photo.Load (*juce::parseXML ("<s ID='ring' ProductID='Animbench' VolumeID='" + volume + "' VolumeVersion='1' "
                                     "SourceFilePath='Rings/ring.jpg'/>"), owner.get());
        EXPECT_TRUE (photo.isOfOther) << "the item is a film";
    }
}

TEST_F (Projects, WriteNothingOutsideOfTheirFolder)
{
    // Refused are paths that climb out, at the start or after a folder, with either kind of slash,
    // those that begin with a hidden folder, and those without a name. "a/../../x" goes one level
    // down and two up, which ends above the target.
    for (auto* path : { "../x", "a/../../x", "..\\x", ".config/x", "", "/" })
        EXPECT_FALSE (CopyInfo { .copyTo = path }.moveInto (target)) << path;

    // A leading slash doesn't make the path absolute, and a backslash separates folders. So this
    // becomes etc/passwd below the target and not the system's file.
    CopyInfo inside { .copyTo = "/etc\\passwd" };
    EXPECT_TRUE (inside.moveInto (target));
    EXPECT_EQ (inside.getTarget(), target.getChildFile ("etc/passwd"));

    auto description = makeTemplate ("Spot_HD24", "aep", ProjectInfo::afterEffects);
    const auto secret = test::temporaryFolder().getChildFile ("id_rsa");
    // The package now contains a link to a file outside of it. The search has to act as if
    // clip.mov weren't there.
    ASSERT_TRUE (secret.create() && secret.createSymbolicLink (package.getChildFile ("clip.mov"), true));
    EXPECT_EQ (findBelow (package, "clip.mov"), File()) << "a link that came with it";
    // The search ignores upper and lower case and returns the name as it is on the drive.
    EXPECT_EQ (findBelow (package, "spot"), package.getChildFile ("Spot"));

    // The clip's own name climbs three levels. The run must be refused before it creates anything,
    // which the empty target shows at the end.
    description.projects.front().sources.front().fileName = "../../../near.mov";
    target.createDirectory();
    ModalAnswers answers { { test::saying ("would not lie in its folder") } };
    EXPECT_EQ (TemplateCollection().collect (description.projects.front(), target), TemplateCollection::failed);
    EXPECT_EQ (target.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
}

// A disc can name thousands of files that aren't there as they are spelled, in a folder of thousands.
TEST_F (Projects, ReadAFolderOnceForAllThatIsMissingInIt)
{
    // Each of the 3000 rounds below makes one search that finds nothing and one that finds a name
    // spelled in other case. Reading the folder anew for both would mean 6000 readings of 3000
    // entries, 18 million in all.
    constexpr int number = 3000;
    package.createDirectory();

    for (int i = 0; i < number; ++i)
        package.getChildFile ("Clip " + String (i) + ".mov").create();

    // The folder's time is set a day back, so it is clearly older than the first reading. A file
    // that is added later moves it to the present, and that is how a remembered listing can be
    // known to be out of date.
    const auto madeOnce = juce::Time::getCurrentTime() - juce::RelativeTime::days (1);
    package.setLastModificationTime (madeOnce);
    const auto begun = juce::Time::getMillisecondCounter();

    for (int i = 0; i < number; ++i)
    {
        EXPECT_EQ (findBelow (package, "Other " + String (i) + ".mov"), File());
        EXPECT_TRUE (findBelow (package, "clip " + String (i) + ".MOV").existsAsFile());
    }

    EXPECT_LT (juce::Time::getMillisecondCounter() - begun, 20000u);    // else minutes

    package.getChildFile ("Other 1.mov").create();
    EXPECT_EQ (findBelow (package, "other 1.mov"), package.getChildFile ("Other 1.mov")) << "it came since";
    // For media another extension will do: the request is for .mp4 and the .mov of that name is
    // found.
    EXPECT_EQ (findMediaBelow (package, "other 1.mp4"), package.getChildFile ("Other 1.mov"));
}

// Writes a description with the given number of sources, and a list that names source 0 again
// after each of them. For 3 the list reads 0, 0, 1, 0, 2, 0: six entries, three different ones.
static String sourcesOf (int number)
{
    juce::MemoryOutputStream sources, named;

    for (int i = 0; i < number; ++i)
    {
        sources << "<s ID='" << i << "' Type='2' FileName='clip.mov' QFFCategory='1' ExtractLocation='" << i << "' SourceFileSize='1'/>";
        named << "<s ID='" << i << "'/><s ID='0'/>";
    }

    return "<T ID='X'><Sources>" + sources.toString() + "</Sources><Projects><p ID='P'><SourceList>" + named.toString()
         + "</SourceList></p></Projects></T>";
}

TEST_F (Projects, TellTheirRealSizeAndHaveNoEndlessLists)
{
    const auto file = test::temporaryFolder().getChildFile ("X.tzae");

    // The small number checks that repeated entries are dropped, the large one the limit: 3 gives
    // 3 sources, 20000 gives 5000.
    for (const int number : { 3, 20000 })
    {
        const auto description = sourcesOf (number);
        PackageWriter writer ("X");
        writer.add ("TzProject.xml", QFFContentType::xml, { description.toRawUTF8(), description.getNumBytesAsUTF8() });
        writer.add ("clip.mov", QFFContentType::source, { "pictures", 8 });
        ASSERT_TRUE (writer.write (file));

        TzProject package;
        ASSERT_TRUE (package.LoadProject (file));
        ASSERT_EQ (package.projects.size(), 1u);
        const auto& project = package.projects.front();
        EXPECT_EQ (project.sources.size(), (size_t) std::min (number, 5000)) << "each once";
        // The description claims one byte for each clip, but "pictures" in the container has 8. So
        // the size must be 24 for 3 sources and 40000 for 5000, measured and not believed.
        EXPECT_EQ (project.Size (false, true), project.sources.size() * 8);
    }
}

// The window lays out all letters whenever it is painted.
TEST (ProjectDescriptions, HaveNoEndlessTexts)
{
    // The second project has no name and falls back on its ID. The name that is shown is then cut
    // to 300 letters, while the ID itself stays whole, since a shortened one would no longer find
    // the files.
    const auto endless = String::repeatedString ("A", 100000);
    const auto description = juce::parseXML ("<T Name='" + endless + "'><Projects><p ID='P' Name='" + endless + "' Info='" + endless
                                             + "'/><p ID='" + endless + "'/></Projects></T>");
    TzProject package;
    ASSERT_TRUE (description != nullptr && package.Load (*description));
    ASSERT_EQ (package.projects.size(), 2u);
    EXPECT_EQ (package.projects[0].info.length(), 20000);
    EXPECT_EQ (package.projects[1].id, endless) << "its files are found by it";

    for (const auto& name : { package.name, package.projects[0].name, package.projects[1].name })
        EXPECT_EQ (name.length(), 300);
}

//---- Patch files

// In place of the system's own: a drive that gives its movies other numbers each time that it is mounted, and other times, as the user
// travels.
static bool isOnFatDrive = false;
// Raised by a test to mount the drive once more. From 0 to 1, the inode number of a movie grows by
// 1 and its time of creation by 3600 seconds.
static int timesMounted = 0;

extern "C" int fstatfs (int handle, struct statfs* drive) noexcept
{
    // Makes the system call directly. As this function takes the place of the library's, calling
    // fstatfs here would only call itself again.
    const auto result = (int) syscall (SYS_fstatfs, handle, drive);

    if (isOnFatDrive)
        drive->f_type = MSDOS_SUPER_MAGIC;

    return result;
}

extern "C" int fstat (int handle, struct stat* file) noexcept
{
    const auto result = (int) syscall (SYS_fstat, handle, file);
    std::error_code error;

    // Only movies get other numbers, which the handle's path in /proc tells by its extension. The
    // form with an error code is needed, since an exception would end the program in a noexcept
    // function; on failure the path is empty and nothing changes.
    if (isOnFatDrive && std::filesystem::read_symlink ("/proc/self/fd/" + std::to_string (handle), error).extension() == ".mov")
        file->st_ino += (ino_t) timesMounted;

    return result;
}

extern "C" int statx (int folder, const char* path, int flags, unsigned mask, struct statx* file) noexcept
{
    const auto result = (int) syscall (SYS_statx, folder, path, flags, mask, file);
    // Shifts the time of creation by an hour for each mounting, as FAT stores local time without a
    // zone. Unlike the inode number, this applies to any file.
    file->stx_btime.tv_sec += isOnFatDrive ? timesMounted * 3600 : 0;
    return result;
}

// Builds a patch as a row of pieces: offset, length, then the bytes, with both numbers as 32-bit
// little-endian integers. A surplus makes the length claim more than follows: "A HEADER" has 8
// bytes, and with 9 more the piece says 17.
static juce::MemoryBlock patchOf (std::initializer_list<std::pair<int, const char*>> pieces, int surplus = 0)
{
    juce::MemoryOutputStream out;

    for (const auto& [offset, text] : pieces)
    {
        out.writeInt (offset);
        out.writeInt ((int) std::strlen (text) + surplus);
        out.write (text, std::strlen (text));
    }

    return out.getMemoryBlock();
}

// Follows one movie and its patch through the two ways of applying it, to the installed file or to
// a copy, and through interruptions. The movie's state is carried from step to step, so the blocks
// can't be reordered. The runs with copiedForRate take the folders "Loop (29.97)", "_1", "_2" and
// "_3"; those with installedForRate take none.
TEST_F (Projects, ForOneFrameRateChangeExactlyTheBytesOfTheirPatches)
{
    auto description = makeTemplate ("Loop (29.97)", "veg", ProjectInfo::vegas);
    auto& project = description.projects.front();
    project.sources.pop_back();
    put ("Spot/Spot Sources/Spot.veg", "project");
    target.createDirectory();

    const auto movie = package.getChildFile ("Spot/Spot Sources/near.mov"), patch = package.getChildFile ("Extras/Headers/near_2997.mov");
    const String original = movie.loadFileAsString(), expected = "A HEADER and a picture, longer";
    patch.getParentDirectory().createDirectory();
    // Notes the movie as brought by the package, or drops the notes. keep writes them, and after
    // the movie's content is replaced the note has to be made again to fit it.
    const auto noteMovie = [&] (bool isInstalled)
    {
        BroughtFiles brought (package.getSiblingFile ("Spots.tzproject"));
        isInstalled ? brought.add (movie) : brought.forget();
        brought.keep();
    };
    noteMovie (true);
    const auto usePatch = [&] (const juce::MemoryBlock& data) { patch.replaceWithData (data.getData(), data.getSize()); };
    const auto run = [&] (TemplateCollection::Movies movies, std::vector<ModalAnswers::Answer> answers)
    {
        ModalAnswers all (std::move (answers));
        return TemplateCollection { .movies = movies, .isOneOfMany = true }.collect (project, target);
    };

    // Damaged ones change nothing: behind the movie's end, before its start, longer than the file.
    for (const auto& damaged : { patchOf ({ { 0, "A HEADER" }, { 400, "x" } }), patchOf ({ { 0, "A HEADER" }, { -1, "x" } }),
                                 patchOf ({ { 0, "A HEADER" } }, 9) })
    {
        usePatch (damaged);
        // The clip is read-only before the attempt and must be so afterwards, even though applying
        // a patch needs write access for a while. The first piece is valid in each damaged patch,
        // so the whole must be checked before any byte is written.
        movie.setReadOnly (true);
        EXPECT_EQ (run (TemplateCollection::installedForRate, { itEndsByItself, test::saying ("near_2997.mov is damaged") }),
                   TemplateCollection::failed);
        EXPECT_EQ (movie.loadFileAsString(), original);
        EXPECT_EQ ((int) std::filesystem::status (movie.getFullPathName().toStdString()).permissions() & 0222, 0);
        EXPECT_FALSE (movie.getSiblingFile ("near_temp.mov").exists());
    }

    // The original has 22 bytes. The first piece replaces bytes 0 to 7, the second appends 5 at
    // 22, the third 3 at 27, which gives "A HEADER and a picture, longer". The third fits only
    // because the second has already moved the end.
    usePatch (patchOf ({ { 0, "A HEADER" }, { original.length(), ", lon" }, { original.length() + 5, "ger" } }));
    EXPECT_EQ (run (TemplateCollection::copiedForRate, { itEndsByItself }), TemplateCollection::finished);
    const auto copy = target.getChildFile ("Spot/Loop (29.97)/near.mov");
    EXPECT_EQ (copy.loadFileAsString(), expected);
    // The copy takes over that the movie is read-only. Root may write to such a file as well, so
    // the check counts only for other users.
    EXPECT_FALSE (copy.hasWriteAccess() && geteuid() != 0);
    EXPECT_EQ (movie.loadFileAsString(), original);

    // In a home that was copied to another machine all files are newer than their notes.
    const auto installedAt = movie.getLastModificationTime();
    movie.setLastModificationTime (installedAt + juce::RelativeTime::days (1));
    // A file that is a day newer than its note but otherwise the same must still be patched.
    EXPECT_EQ (run (TemplateCollection::copiedForRate, { itEndsByItself }), TemplateCollection::finished);
    EXPECT_EQ (target.getChildFile ("Spot/Loop (29.97)_1/near.mov").loadFileAsString(), expected);
    movie.setLastModificationTime (installedAt);

    const auto marker = movie.getSiblingFile ("near_temp.mov");
    // near_temp.mov beside the movie says that somebody is at work on it. While it is fresh, the
    // installed file is left alone and the caller is told to go over to copies.
    marker.create();
    EXPECT_EQ (run (TemplateCollection::installedForRate, { itEndsByItself, test::saying ("somebody using these") }),
               TemplateCollection::movesToCopies);
    EXPECT_EQ (movie.loadFileAsString(), original);
    // An old marker that is also noted as the program's own counts as left behind. The next run
    // may pass it and has to remove it.
    EXPECT_TRUE (marker.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (1)));
    desktop::MadeFiles ("markers of movies that are changed").add (marker);    // by a program that was killed

    EXPECT_EQ (run (TemplateCollection::installedForRate,
                    { itEndsByItself, [] (auto& dialog) { keepFolderClosed (dialog); ModalAnswers::click ("OK") (dialog); } }),
                        TemplateCollection::finished);
    EXPECT_EQ (movie.loadFileAsString(), expected);
    EXPECT_FALSE (marker.exists());
    movie.setReadOnly (false);

    // The stick was pulled out meanwhile.
    movie.replaceWithText (original);
    noteMovie (true);
    isOnFatDrive = true;
    // Begins the change and leaves it unfinished. The drive then comes back with another inode
    // number and another time, and completeBegun must recognize the movie all the same.
    MoviePatch::begin (package.getSiblingFile ("Spots.tzproject"), movie, patch)->stay();
    ++timesMounted;
    MoviePatch::completeBegun();
    // Switched off before the checks, since the replaced functions would otherwise go on to alter
    // what later steps see.
    isOnFatDrive = false;
    EXPECT_EQ (movie.loadFileAsString(), expected);
    movie.setReadOnly (false);

    // The change was cut off, and an hour later he has worked in that film himself.
    MoviePatch::begin (package.getSiblingFile ("Spots.tzproject"), movie, patch)->stay();

    // The notes of begun changes are set an hour back, so that the user's edit, made now, is
    // clearly later than they are.
    for (const auto& note : desktop::Folders::maker().getChildFile ("Begun").findChildFiles (File::findFiles, false))
        EXPECT_TRUE (note.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::hours (1)));

    // Opening for reading and writing keeps the rest of the file, so only the first 10 bytes
    // change and the length stays. Finishing the patch would put "A HEADER" over them again.
    EXPECT_TRUE (std::fstream (movie.getFullPathName().toStdString(), std::ios::in | std::ios::out) << "his titles");
    MoviePatch::completeBegun();
    EXPECT_TRUE (movie.loadFileAsString().startsWith ("his titles"));
    movie.setReadOnly (false);

    // An earlier version may have noted nothing. And the change of what was there before may have been cut off.
    const String ofUser = "a film that the user has put in its place";
    MoviePatch::begin (package.getSiblingFile ("Spots.tzproject"), movie, patch)->stay();
    // A wholly different file takes the movie's place after the change has begun. completeBegun
    // has to let it be, and the copy made next must hold it unpatched.
    movie.replaceWithText (ofUser);
    MoviePatch::completeBegun();
    EXPECT_EQ (run (TemplateCollection::copiedForRate, { itEndsByItself }), TemplateCollection::finished);
    EXPECT_EQ (target.getChildFile ("Spot/Loop (29.97)_2/near.mov").loadFileAsString(), ofUser);

    // The first round still has the package's notes, the second runs after they are dropped. In
    // both the user's film is left alone and the caller is sent to copies.
    for (const bool isNoted : { true, false })
    {
        EXPECT_EQ (run (TemplateCollection::installedForRate, { itEndsByItself, test::saying ("no write permission") }),
                   TemplateCollection::movesToCopies);
        EXPECT_EQ (movie.loadFileAsString(), ofUser) << isNoted;
        noteMovie (false);
    }

    // Nor can it tell his film from a clip when it finds them again. But a patch for another rate leaves the frames alone.
    juce::MemoryOutputStream film;
    // A QuickTime atom: 4 bytes for the size, "mdat", and 92 bytes of frames, which makes the 100
    // it states. The patch's pieces at 22 and 27 would land inside the frames, so it can't belong
    // to this file, and the copy must be identical.
    film.writeIntBigEndian (100);
    film << "mdat" << String::repeatedString ("f", 92);
    ASSERT_TRUE (movie.replaceWithData (film.getData(), film.getDataSize()));
    EXPECT_EQ (run (TemplateCollection::copiedForRate, { itEndsByItself }), TemplateCollection::finished);
    EXPECT_TRUE (target.getChildFile ("Spot/Loop (29.97)_3/near.mov").hasIdenticalContentTo (movie));
}

//---- After Effects

TEST_F (Projects, StartTheirHostWithAScriptThatFindsThem)
{
    // The quotes in the host's name have to be escaped in the script that starts it, which is
    // checked by the text of SendtoAE7.scpt below.
    const auto host = standin::HostApplication::newFolder().getChildFile ("After \"X\""), launches = host.getSiblingFile ("launches");
    host.replaceWithText ("#!/bin/sh\necho \"$1\" >> '" + launches.getFullPathName() + "'\n", false, false, "\n");
    host.setExecutePermission (true);
    KvUserPreferences::getInstance()->general().afterEffectsPath = host.getFullPathName();

    const File shared (Utilities::getSkinSpecificFolder()), script = shared.getChildFile ("SAEXT.jsx"),
        data = shared.getChildFile ("AfxCsv.txt");
    script.replaceWithText ("alert (dataPath);\n", false, false, "\n");
    target.createDirectory();

    // A container with the project; its clip is installed. The host reads escapes.
    const auto clip = test::temporaryFolder().getChildFile ("clip %2E.mov"), file = test::temporaryFolder().getChildFile ("X.tzae");
    clip.create();
    PackageWriter writer ("X");
    // The ID "../X" would lead out of the target if it were used as a folder's name as it stands;
    // it has to become "_-X". The clip's absolute path is ignored on loading, so the source is
    // empty until the test sets it.
    const String description = "<T ID='../X'><Software ID='1'/><Sources><s ID='c' SourceFilePath='" + clip.getFullPathName()
                             + "' collectProxy='0'/></Sources>"    // which it may not choose
                               "<Projects><p ID='Low' FileName='X.aep'><SourceList><s ID='c'/></SourceList></p></Projects></T>";
    writer.add ("TzProject.xml", QFFContentType::xml, { description.toRawUTF8(), description.getNumBytesAsUTF8() });
    writer.add ("X.aep", QFFContentType::xml, { "project", 7 });
    ASSERT_TRUE (writer.write (file));
    TzProject package;
    ASSERT_TRUE (package.LoadProject (file));
    auto& source = package.projects.front().sources.front().source;
    EXPECT_EQ (source, File());
    source = clip;

    const AfterEffectsHandOff handOff { .numSelected = 3, .opensNewProject = true };
    const auto& project = package.projects.front();

    // The second sending gets a folder of its own, "_-X_1", and leaves the first one alone.
    for (const auto& folder : { "_-X", "_-X_1" })
    {
        ModalAnswers answers { { itEndsByItself } };
        EXPECT_TRUE (handOff.send (package, project, target));
        const auto extracted = target.getChildFile (folder).getChildFile ("X.aep");
        EXPECT_EQ (extracted.loadFileAsString(), "project");
        // The project's path is the sixth line and the clip's comes after three empty ones. The
        // percent sign in "clip %2E.mov" is written as "%25", or the host would read "%2E" as a
        // full stop.
        EXPECT_EQ (data.loadFileAsString(), "3\n1\n1\n0\n0\n" + extracted.getFullPathName() + "\n\n\n\n"
                                               + clip.getFullPathName().replace ("%", "%25") + "\n");
        // The line with dataPath is put in front of the script once. After the second sending it
        // mustn't stand there twice.
        EXPECT_EQ (script.loadFileAsString(), "var dataPath = \"" + data.getFullPathName() + "\";\nalert (dataPath);\n");
    }

    const auto toHost = shared.getChildFile ("SendtoAE7.scpt");
    EXPECT_TRUE (toHost.loadFileAsString().startsWith ("tell application \"After \\\"X\\\"\"\nDoScriptFile \":"))
        << toHost.loadFileAsString();
    EXPECT_TRUE (test::pumpUntil ([&] { return launches.loadFileAsString() == (script.getFullPathName() + "\n") + script.getFullPathName()
                                        + "\n"; }));

    // An element's own clip may still be on its disc.
    {
        // The element has no installed clip, only one on its disc. The movie there has to be
        // handed over by its path on the disc.
        KvAbkProductData element;
        element.itemId = "ring";
        element.categoryId = "Rings";
        element.discId = "RINGS_D01";
        const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile (element.discId),
            movie = disc.getChildFile ("Rings/ring.mov");
        movie.create();
        const auto own = ElementProjects::makePackage (element, "Animation Source", { ElementProjects::describeSource (element, {}) });
        ModalAnswers answers { { itEndsByItself } };
        EXPECT_TRUE ((AfterEffectsHandOff { .numSelected = 1, .element = ElementForHost(),
                                            .isOfTemplate = true }).send (own, own.projects.front(), target));
        EXPECT_EQ (juce::StringArray::fromLines (data.loadFileAsString())[5], movie.getFullPathName());
        EXPECT_TRUE (toHost.loadFileAsString().contains ("\nDoScriptFile  \":"));
        disc.deleteRecursively();
    }

    {
        ProjectWizard wizard { .rules = ProjectRules::figures, .function = ProjChooseFunction::kShowFolder };
        ModalAnswers answers { { ModalAnswers::click ("Show") } };
        EXPECT_TRUE (wizard.run (package));
        // For a package that was loaded from a container, the folder to show is that of the
        // container itself.
        EXPECT_EQ (wizard.selectedProject, file);
    }

    // What isn't there starts nothing, and whoever reads the data file finds nothing.
    clip.deleteFile();
    // Loaded again, so that nothing remembered from the first package can stand in for the clip
    // that is gone.
    TzProject incomplete;
    ASSERT_TRUE (incomplete.LoadProject (file));
    ModalAnswers answers { { itEndsByItself, test::saying ("This feature requires you to install the full Source Content of") } };
    EXPECT_FALSE (handOff.send (incomplete, incomplete.projects.front(), target));
    // The data file of the earlier sending must be emptied. Otherwise a script that is started by
    // hand would open the former project.
    EXPECT_EQ (data.getSize(), 0);
}

// He keeps a film to himself, and the project comes without it.
TEST_F (Projects, AreSentWithoutTheFilesThatTheUserSkips)
{
    const File drive ("/dev/shm");    // on which he can write, as on any but a disc
    const auto inserted = desktop::Folders::volumeRoots()[0].getChildFile ("Backup"), film = drive.getNonexistentChildFile ("film", ".mov"),
               host = standin::HostApplication::newFolder().getChildFile ("Host"),
               container = test::temporaryFolder().getChildFile ("X.tzae");

    if (desktop::mountPoint (drive) != drive)
        GTEST_SKIP() << "No second drive";

    ASSERT_TRUE (drive.createSymbolicLink (inserted, true) && film.replaceWithText ("the user's") && target.createDirectory()
                 && host.replaceWithText ("#!/bin/sh\n", false, false, "\n") && host.setExecutePermission (true));
    // The host exists and could be started, so a failure below can come only from what there is to
    // send.
    KvUserPreferences::getInstance()->general().afterEffectsPath = host.getFullPathName();
    File (Utilities::getSkinSpecificFolder()).getChildFile ("SAEXT.jsx").replaceWithText ("alert (dataPath);\n");
    PackageWriter writer ("X");
    writer.add ("X.aep", QFFContentType::xml, { "project", 7 });
    ASSERT_TRUE (writer.write (container));
    TzProject package;
    package.id = "X";
    ProjectInfo project;
    project.name = "Low";
    project.packagePath = container.getFullPathName();
    project.sources.emplace_back();
    project.sources.back().sourceDiscId = "Backup";
    project.sources.back().sourceName = project.sources.back().sourcePathOnDisc = film.getFileName();

    // With "X.aep" the project goes out although the film was skipped. With an empty file name the
    // film was the only thing to send, so nothing is left, the host isn't started and a second
    // dialog says so.
    for (auto* name : { "X.aep", "" })
    {
        project.fileName = name;
        std::vector<ModalAnswers::Answer> expected { itEndsByItself, test::saying (film.getFileName(), "Skip") };

        if (project.fileName.isEmpty())
            expected.push_back (test::saying ("After Effects wasn't started"));

        const ModalAnswers answers (expected);
        EXPECT_EQ (AfterEffectsHandOff().send (package, project, target), project.fileName.isNotEmpty());
    }

    film.deleteFile();
    inserted.deleteFile();
}

// An application mask is narrowed by the user's choice: 0 keeps the lowest bit, 1 the highest, 2
// the whole mask. So 0x13, which has the bits 1, 2 and 0x10, gives 1, 0x10 and 0x13, and a mask
// with a single bit stays as it is.
TEST (ProjectVersions, FollowTheApplicationsOfATemplate)
{
    const struct { int mask, easy, advanced; } cases[] { { 0x13, 1, 0x10 }, { 0x22, 2, 0x20 }, { 4, 4, 4 }, { 0x40, 0x40, 0x40 } };

    for (const auto& c : cases)
    {
        EXPECT_EQ (QuickdeckIntroTab::narrow (c.mask, 0), c.easy);
        EXPECT_EQ (QuickdeckIntroTab::narrow (c.mask, 1), c.advanced);
        EXPECT_EQ (QuickdeckIntroTab::narrow (c.mask, 2), c.mask);
    }
}

TEST_F (Projects, OfOneFolderAreShownAsItsMostImportantOne)
{
    // Runs gather over five fixed rows and returns the IDs that are shown, a folder marked by a
    // slash. open is the path of the opened folder, and without asFolders the rows come one by
    // one.
    const auto list = [] (juce::StringArray open, bool asFolders, QuickdeckProductData::Tab tab = QuickdeckProductData::templates)
    {
        struct { const char *id, *path, *tab; int priority; } rows[] { { "plain", "", "Templates", -1 },
                                                                       { "low", "News::Sport", "Templates", 1 },
                                                                           { "high", "news", "Templates", 3 },
                                                                       { "alone", "Kids", "Templates", 1 },
                                                                       { "wave", "News", "Animated Elements", 9 } };
        KvBatchItems items;

        for (const auto& row : rows)
        {
            auto item = std::make_unique<QuickdeckProductData> (kQuickdeckAE);
            item->itemId = item->itemName = row.id;
            item->tabName = row.tab;
            item->priority = row.priority;
            // fromTokens splits at single characters, so "::" would leave an empty part between
            // two folders. It is replaced by a line break first, and "News::Sport" gives "News"
            // and "Sport".
            item->folders = juce::StringArray::fromTokens (juce::String (row.path).replace ("::", "\n"), "\n", {});
            items.add (new KvBatchItemDS())->productData = std::move (item);
        }

        const auto gathered = KvQuickdeckBrowserController::gather (items, tab, open, asFolders);
        String shown;

        for (const auto* item : *gathered)
        {
            EXPECT_EQ (item->productData->productType, kQuickdeckAE);
            shown << item->productData->getItemID() << (item->productData->isFolder ? "/" : "") << " ";
        }

        return shown.trim();
    };

    // "News" and "news" are one folder, and of its templates "high" with priority 3 stands for it
    // before "low" with 1. "alone" is the only one in Kids and is shown as itself, as a folder of
    // one would just cost a click.
    EXPECT_EQ (list ({}, true), "plain high/ alone");
    EXPECT_EQ (list ({}, false), "plain low high alone");
    EXPECT_EQ (list ({ "News" }, true), "low high");
    EXPECT_EQ (list ({ "News", "Sport" }, true), "low");
    EXPECT_EQ (list ({}, true, QuickdeckProductData::elements), "wave");
}

TEST_F (Projects, AreFoundByTheirKeywords)
{
    addVolume (kQuickdeckAE, "Spots", "1", kVolumeOwned);
    model().setCurrentViewedProduct (kQuickdeckAE);

    for (int number = 1; const auto& [id, tab, keywords] : { std::tuple ("sky", "Templates", "blue, clouds"),
                                                             { "sea", "Templates", "blue green" },
                                                                 { "wave", "Animated Elements", "blue" } })
    {
        addRow ("Tz_Download_Contents", { { "itemIdentifier", number }, { "itemId", id }, { "displayName", id }, { "type3", tab },
                                          { "VID", "Spots" }, { "Version", "1" },
                                          { "VType", "Quickdeck for AE" }, { "qff_file_name", "Spots.tzproject" } });
        // The number is raised here, after both rows have used it. The two tables are joined by
        // it, so a template and its keywords must have the same one.
        addRow ("Tz_Content_Keywords", { { "itemIdentifier", number++ }, { "itemId", id }, { "keywords", keywords } });
    }

    // Without quotes a word is found inside a longer keyword, so "blue" gives both templates. In
    // quotes it must be the whole keyword: "blue, clouds" holds "blue" by itself, "blue green"
    // doesn't. The element "wave" isn't found even by its name, as only templates are searched.
    for (const auto& [words, expected] : { std::pair ("blue", "sea sky"), { "\"blue\"", "sky" }, { "wave", "" } })
    {
        const auto items = QuickdeckFacade::search (words);
        juce::StringArray found;

        for (const auto* item : *items)
            found.add (item->productData->getItemID());

        EXPECT_EQ (found.joinIntoString (" "), expected) << words;
    }
}

TEST_F (Projects, ForAfterEffectsAreDraggedWithADescription)
{
    // Only the files on disk are needed here; the item below finds them by sourceFolderPath,
    // qffFileName and the ID "S1".
    makeTemplate ("Spot_HDV30", "aep", ProjectInfo::afterEffects);
    KvBatchItemDS item;
    auto spot = std::make_unique<QuickdeckProductData> (kQuickdeckAE);
    spot->itemId = "S1";
    spot->itemName = "A & B";
    spot->setName = "Spot";
    spot->appType = 65;
    spot->volumeName = "Cutmarks 1";
    spot->sourceFolderPath = package.getParentDirectory().getFullPathName();
    spot->qffFileName = "Spots.tzproject";
    item.productData = std::move (spot);

    const auto files = facadeOf (kQuickdeckAE).getFilesToDrag (item);
    ASSERT_EQ (files.size(), 1);
    EXPECT_EQ (File (files[0]).getFileName(), "QDKFile.xml");
    const auto description = juce::parseXML (File (files[0]));
    ASSERT_TRUE (description != nullptr && description->hasTagName ("QDKXML"));

    const auto folder = package.getFullPathName();
    // The receiver may go by position, so the children are checked in this order. Resolution has
    // no attribute to compare; its empty name gives an empty value, and its child is checked
    // separately.
    const struct { const char *tag, *attribute; String value; } expected[]
    {
        { "XMLPath", "path", folder + "/Spot/Spot Sources" }, { "PreviewInstalPath", "path", folder }, { "SetName", "name", "Spot" },
        { "SegmentName", "displayName", "A & B" }, { "Resolution", "", "" }, { "ThumbPath", "path", folder + "/Thumbnails/S1_Thumb.jpg" },
        { "SegPreviewPath", "path", folder + "/Previews/S1_Preview_0.mov" }
    };

    for (int i = 0; const auto& e : expected)
    {
        const auto* child = description->getChildElement (i++);
        EXPECT_TRUE (child != nullptr && child->hasTagName (e.tag) && child->getStringAttribute (e.attribute) == e.value) << e.tag;
    }

    EXPECT_EQ (description->getChildByName ("SegmentName")->getStringAttribute ("type"), "Slidewisp");
    EXPECT_EQ (description->getChildByName ("Resolution")->getChildElement (0)->getStringAttribute ("Value"), "1920 x 1080 / 29.97 ");

    // The same item with another volume name gives nothing to drag, so the name decides whether
    // there is a description at all.
    item.productData->volumeName = "Spots 1";
    EXPECT_TRUE (facadeOf (kQuickdeckAE).getFilesToDrag (item).isEmpty());
}

TEST_F (Projects, TheirTexturesBecomeCutoutsFromThePackage)
{
    KvBatchItemDS item;
    auto texture = std::make_unique<QuickdeckProductData> (kQuickdeckMotion);
    texture->itemId = "Paper";
    texture->tabName = "Textures";
    texture->setName = "Spot";
    item.productData = std::move (texture);

    // A texture enters the batch list as a cutout. It is made from a copy, so the item itself
    // keeps its product data.
    const auto cutout = KvFacadeFactory::getInstance()->getFacadeByType (kQuickdeckMotion)->forBatchList (item.createCopy());
    ASSERT_NE (cutout, nullptr);
    // The cast to a reference throws if the data is of another type, which fails the test before
    // anything is read from it.
    const auto& picture = dynamic_cast<const CutoutiaProductData&> (*cutout->productData);
    EXPECT_EQ (picture.productType, kCutoutia);
    // The pictures are taken from the Media folder in the template's own sources, which is derived
    // from the set's name "Spot".
    EXPECT_EQ (picture.getSizes().front().folder, "Spot/Spot Sources/Media");
}

TEST_F (Projects, OfTheirTransitionsOneSoundIsChosenBelowThePicture)
{
    auto transition = std::make_unique<QuickdeckProductData>();
    transition->tabName = "Animated Elements";
    transition->appType = HostBits::transition;

    for (int i = 0; i < 2; ++i)
        transition->sounds.add (facadeOf (kNoisewell).newRecord());

    KvBatchItemDS item;
    item.productData = std::move (transition);
    const auto cell = facadeOf (kQuickdeck).newCell (item);
    // The marks are placed according to the cell's size, so it must be set before they are asked
    // for.
    cell->setSize (220, 144);

    // The marks for the sounds are the last two of four, in reverse: index 3 chooses track 1 and
    // index 2 track 2. They are placed anew in each round, since a click changes the choice that
    // they show.
    for (const int track : { 1, 2 })
    {
        const auto marks = dynamic_cast<RUiThumbnailCell&> (*cell).placeMarks();
        ASSERT_EQ (marks.size(), 4u);
        const auto& mark = marks[track == 1 ? 3 : 2];
        // A mark without a menu acts at the click itself, so clicked can be called directly.
        EXPECT_EQ (mark.menu().getNumItems(), 0);
        mark.clicked();
        EXPECT_EQ (item.productData->getSoundChoice(), track);
    }
}

// Writes two elements as a batch list into memory and reads them back. An element changes its line
// when it enters the list, from kQuickdeckAE to kAnimbench, but must come back as
// QuickdeckProductData, or it would lose the template's folder that its source lies in.
TEST_F (Projects, TheirElementsComeBackWithTheBatchList)
{
    addVolume (kQuickdeckAE, "Spots", "1", kVolumeOwned);
    auto& line = facadeOf (kAnimbench);
    KvBatchItems list, restored;

    for (const auto* id : { "first", "second" })
    {
        auto element = std::make_unique<QuickdeckProductData> (kQuickdeckAE);
        element->itemId = id;
        element->tabName = "Animated Elements";
        element->setName = "Spot";
        element->setVolumeProperties ("Spots", "Spots", "1");

        auto item = std::make_unique<KvBatchItemDS>();
        item->productData = std::move (element);
        item = facadeOf (kQuickdeckAE).forBatchList (std::move (item));
        ASSERT_NE (item, nullptr);
        // The images and settings come from the facade of the line that the element now belongs
        // to, not from the one it was made for.
        item->setBatchImages (line.getBatchImages());
        item->itemSettings = line.getDefaultItemSettingsForUserPrefs();
        item->outputSettings = line.getDefaultOutputSettingsForUserPrefs();
        list.add (std::move (item));
    }

    juce::MemoryOutputStream stored;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (list, stored));
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (restored, in));
    ASSERT_EQ (restored.size(), 2);
    // The second item is checked, so that reading has to get past the first one correctly.
    const auto& element = dynamic_cast<const QuickdeckProductData&> (*restored[1]->productData);
    EXPECT_EQ (element.itemId, "second");
    EXPECT_EQ (element.productType, kAnimbench);
    EXPECT_EQ (element.getSourceFolderName(), "Spot/Spot Sources");
}
