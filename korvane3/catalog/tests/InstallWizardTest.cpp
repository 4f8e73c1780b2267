/*
 * Plays a user who installs volumes from discs and gives them up again, and then looks at the
 * tables and folders that are left. Each run queues its answers in a ModalAnswers, in the order in
 * which the windows open, and then raises Event::installFromDisc or calls an install function. A
 * window more or less in the wizard therefore shifts the answers behind it. InstallWizard keeps a
 * list of the discs to delete at the end. The last two tests build on Install directly and look at
 * the template page and at the search for a mounted disc.
 */
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/catalog/wizard/CollectionRow.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/catalog/wizard/TemplateInstallTab.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/wizard/WzrdDialog.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/FontInstall.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/Dialogs.h>
#include <testkit/NamedDrive.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>

using test::ModalAnswers;

// A disc is cleaned up here only if it went through mount; one that comes straight from makeDisc
// isn't on the list.
struct InstallWizard : Install
{
    InstallWizard()
    {
        // Lines without a display name take their category, and those that have one keep it.
        execute ("UPDATE Products_Schema_Table SET productDisplayName = productCategory WHERE productDisplayName IS NULL");
    }

    ~InstallWizard() override
    {
        // The list holds paths, so a disc that a test has moved must be back in its place by now.
        for (const auto& disc : discs)
            disc.deleteRecursively();

        // The installed folder is named after the preview disc, SCRIPT_D01, but the preset folder
        // after the volume, SCRIPT. Tests that install no fonts come through here too; there is
        // nothing to delete then.
        for (auto* name : { "SCRIPT", "BLOCK" })
        {
            installed (name + String ("_D01")).deleteRecursively();
            presetFolderOf (name).deleteRecursively();
        }
    }

    // Nothing is really mounted: the path is noted for the destructor and handed back, so that the
    // call can be wrapped around the making of a disc.
    File mount (const File& disc)
    {
        discs.push_back (disc);
        return disc;
    }

    // A collection of fonts: one disc with two volumes.
    File makeFonts()
    {
        // The folder has the id that the documents below give as masterDiscId, FONT_T01.
        const auto disc = mount (desktop::Folders::volumeRoots().getFirst().getChildFile ("FONT_T01"));
        String volumes;

        for (auto* id : { "SCRIPT_D01", "BLOCK_D01" })
        {
            // "SCRIPT_D01" gives "SCRIPT", which serves as volume id, as content id and in the
            // file names.
            const auto name = String (id).upToFirstOccurrenceOf ("_", false, false);
            const auto folder = disc.getChildFile ("Korvane3").getChildFile (id);
            volumes << "<volume id='" << name << "' version='1' preview_discid='" << id
                    << "' preview_install_dir='Korvane3' totalPreviewSize='300' totalSourceSize='900'/>";
            // Both volumes name FONT_T01 as the disc they come from, while preview_discid differs.
            // The parent id "SCRIPT Source" is also the name of the folder that gets High.tzf.
            write (disc.getChildFile ("Korvane3/" + String (id) + ".xml"),
                   "<product id='Tz Fonts' version='1'><volume id='" + name + "' preview_discid='" + id
                   + "' preview_install_dir='Korvane3' masterDiscId='FONT_T01' masterLableName='Fonts One'><disc id='FONT_T01' "
                     "number='1'><parent id='" + name + " Source'/><content id='" + name
                         + "' name='Font' type='2'><keywords>thin</keywords></content></disc></volume></product>");
            // The text is the volume's name, so a test can read from an installed file which
            // volume it came from.
            write (folder.getChildFile ("Previews/Browser.mov"), name);
            write (disc.getChildFile (name + " Source/High.tzf"), "large letters");
            // It lies beside the real font, and the first test expects that BLOCK.TTF is installed
            // and this one isn't.
            write (folder.getChildFile ("Previews/Utility Tool.otf"), "no font to write with");
            write (folder.getChildFile ("Previews/" + name + ".TTF"), "font");
            write (folder.getChildFile ("Fonts/" + name + ".tzfont"), "preset");
            write (folder.getChildFile ("Textures/" + name + ".tzTexture"), "texture");
        }

        // This texture belongs to neither volume's folder, yet it is expected to arrive even when
        // BLOCK is installed alone.
        write (disc.getChildFile ("Korvane3/Textures/Wood.tzTexture"), "texture");
        // The library document bears the disc's id and lists both volumes, which makes a
        // collection of them.
        write (disc.getChildFile ("Korvane3/FONT_T01.xml"),
               "<library id='Fonts One' productType='Tz Fonts' version='1' displayName='Tz Fonts'>" + volumes + "</library>");
        return disc;
    }

    // Version 1 is what makeFonts writes; tests with discs from makeDisc ask for version 2
    // themselves.
    static bool isOwned (const char* volume)    { return MyProductsDB::isMyProduct (volume, "1"); }

    std::vector<File> discs;
};

// As soon as files are copied there, and the window reacts again.
static void pressSoon (juce::Component& window, const char* caption, const File& target)
{
    // Looks again every 5 milliseconds by a timer, so that the message loop goes on and the
    // copying with it. Caption and target are copied into the callback, but the window is held by
    // reference and has to outlive the waiting.
    juce::Timer::callAfterDelay (5, [=, &window]
    {
        auto* button = test::findComponent (window, [&] (auto& c) { return c.getName() == caption; });

        // The folder shows that copying has begun, and the enabled button that the question in
        // front of the window is gone. Until both are true, another timer is started.
        if (target.isDirectory() && button != nullptr && button->isEnabled())
            ModalAnswers::click (caption) (window);
        else
            pressSoon (window, caption, target);
    });
}

// The four parts build on each other: BLOCK alone, then the whole collection, then BLOCK once
// more, and at last BLOCK is given up while SCRIPT stays.
TEST_F (InstallWizard, InstallsTheChosenVolumesOfACollection)
{
    makeFonts();
    const auto click = ModalAnswers::click;

    {
        // The third answer deals with two pages of one window, the options and, after Next, the
        // list of volumes.
        ModalAnswers answers ({ click ("Install"), agree, [&] (juce::Component& window)
        {
            test::picture (window, "install-options");
            click ("Custom select Source and Preview for each Font Family") (window);
            // Clicks take effect through posted messages, so these have to run before the next
            // page can be searched.
            test::pumpPosted();
            click ("Next") (window);
            test::pumpPosted();
            auto* row = test::find<InstallTzFontRowComponent> (window);
            // A failed ASSERT leaves only this lambda, not the test.
            ASSERT_NE (row, nullptr);
            // The row that is found is SCRIPT's, as the checks below show: its toggle is switched
            // off, and BLOCK alone is installed.
            test::find<juce::ToggleButton> (*row)->triggerClick();    // not this one
            test::pumpPosted();
            test::picture (window, "install-volumes");
            click ("Install") (window);
        }, [] (juce::Component& window) { test::picture (window, "install-progress"); }, watch });    // then the sources
        KvEventHandler::getInstance()->handleEvent (Event::installFromDisc);
    }

    EXPECT_FALSE (isOwned ("SCRIPT"));
    EXPECT_TRUE (isOwned ("BLOCK"));
    EXPECT_EQ (installed ("BLOCK_D01/Browser.mov").loadFileAsString(), "BLOCK");
    EXPECT_TRUE (installed ("BLOCK_D01/BLOCK Source/High.tzf").existsAsFile());
    EXPECT_FALSE (installed ("SCRIPT_D01").exists());
    EXPECT_TRUE (presetFolderOf ("BLOCK").getChildFile ("BLOCK.tzfont").existsAsFile());
    EXPECT_TRUE (getStandardTextureFolder().getChildFile ("BLOCK.tzTexture").existsAsFile());
    EXPECT_TRUE (getStandardTextureFolder().getChildFile ("Wood.tzTexture").existsAsFile());
    EXPECT_TRUE (desktop::Fonts::isInstalled ("BLOCK.TTF"));
    EXPECT_FALSE (desktop::Fonts::isInstalled ("Utility Tool.otf"));

    // The catalog has gone to the volume that was just installed.
    EXPECT_EQ (KvStateManager::getInstance()->getSelectedProductItem(), "BLOCK");

    // The same disc again: what is there stays, and nothing is added.
    const auto items = count ("Products_Data_Table");
    {
        // No row is switched off this time, so SCRIPT comes too. There is one window more than in
        // the first run, the one answered with OK.
        ModalAnswers answers ({ click ("Install"), agree, click ("Install"), click ("OK"), watch, watch });
        KvEventHandler::getInstance()->handleEvent (Event::installFromDisc);
    }
    EXPECT_TRUE (isOwned ("SCRIPT"));
    EXPECT_EQ (count ("All_Products_Table"), 2);
    // A volume's document has one content element, so SCRIPT adds one row; two would mean that
    // BLOCK's had been entered again.
    EXPECT_EQ (count ("Products_Data_Table"), items + 1);

    {
        ModalAnswers answers ({ agree, watch, watch });    // the deletion, and the install from the collection's disc
        ReInstallProduct ("BLOCK", "1");
        EXPECT_TRUE (isOwned ("BLOCK"));
        EXPECT_TRUE (installed ("BLOCK_D01/Browser.mov").existsAsFile());
    }
    {
        ModalAnswers answers ({ watch });
        giveUpProduct ("BLOCK", "1", true);
    }
    // A volume of a collection can go by itself, and the presets of its neighbour aren't touched.
    EXPECT_FALSE (presetFolderOf ("BLOCK").exists());
    EXPECT_TRUE (presetFolderOf ("SCRIPT").exists());
}

// The disc vanishes at the moment the installation starts. The round that gives up comes first,
// because it has to leave a catalog without products, from which the second round can start.
TEST_F (InstallWizard, GoesOnWhenTheDiscIsBackAndLeavesNothingWhenItIsNot)
{
    // Two levels up is outside the volume root, so the disc that was moved there no longer lies
    // among the mounted ones.
    const auto disc = makeFonts(), away = disc.getParentDirectory().getParentDirectory().getChildFile ("away");
    const auto click = ModalAnswers::click;

    for (const bool comesBack : { false, true })
    {
        const auto takeOut = [&] (juce::Component& window)
        {
            // Before the click, since that starts the copying, which has to find the disc gone
            // already.
            disc.moveFileTo (away);
            click ("Install") (window);
        };
        const auto answer = [&] (juce::Component& prompt)
        {
            // The disc must be back before OK is pressed, as the wizard then goes on with it.
            if (comesBack)
                away.moveFileTo (disc);

            click (comesBack ? "OK" : "Cancel") (prompt);
        };
        std::vector<ModalAnswers::Answer> all { click ("Install"), agree, takeOut, watch, answer };

        if (comesBack)
            all.push_back (watch);    // the sources

        {
            ModalAnswers answers (std::move (all));
            KvEventHandler::getInstance()->handleEvent (Event::installFromDisc);
        }

        // After a cancelled round this brings the disc back for the next one and for the
        // destructor. After the other round away doesn't exist, and the move does nothing.
        away.moveFileTo (disc);
        // In the first round this would also hold if just one of the two were owned; the count of
        // 0 below rules that out.
        EXPECT_EQ (isOwned ("SCRIPT") && isOwned ("BLOCK"), comesBack);
        EXPECT_EQ (count ("All_Products_Table"), comesBack ? 2 : 0);
        EXPECT_EQ (installed ("SCRIPT_D01").exists(), comesBack);
        EXPECT_EQ (presetFolderOf ("SCRIPT").exists(), comesBack);
    }
}

TEST_F (InstallWizard, KeepsTexturesInTheirOwnPlace)
{
    const auto disc = mount (makeDisc ("TEST_D22", "Grainbench"));
    write (disc.getChildFile ("Standard/Wood.tzTexture"), "better");
    // A font's texture of the same name is there before the installation. The two differ in their
    // text, "of a font" and "better", so a mix-up would show.
    const auto ofFont = getStandardTextureFolder().getChildFile ("Wood.tzTexture");
    write (ofFont, "of a font");
    MadeForAllVolumes().add (ofFont);

    ModalAnswers answers ({ ModalAnswers::click ("Install"), agree, [&] (juce::Component& window)
    {
        // Even with this choice the texture from the disc's Standard folder is expected in the
        // volume's own texture folder.
        ModalAnswers::click ("Preview Content Only - Requires Grainbench DVDs when rendering to high resolutions") (window);
        test::pumpPosted();
        test::picture (window, "install-textures");
        ModalAnswers::click ("Install") (window);
    }, watch, watch });
    KvEventHandler::getInstance()->handleEvent (Event::installFromDisc);
    const auto installed = textureFolderOf ("TEST_D22 Volume").getChildFile ("Wood.tzTexture");
    EXPECT_EQ (installed.loadFileAsString(), "better");
    giveUpProduct ("TEST_D22 Volume", "2", true);
    EXPECT_TRUE (! installed.exists() && ofFont.existsAsFile());    // any disc can say that its texture is the better one
}

TEST_F (InstallWizard, TellsThatThereIsNoRoomBeforeItCopies)
{
    const auto disc = mount (makeDisc ("TEST_D20", "Cutoutia"));
    const auto document = findCatalogDocument (disc, "TEST_D20");
    // The sizes are in megabytes, so 9e9 is more than a drive holds. They are attached to
    // number='2'; if the document didn't have exactly this text, nothing would be replaced and the
    // installation would go through.
    document.replaceWithText (document.loadFileAsString().replace ("number='2'", "number='2' totalPreviewSize='1' totalSourceSize='9e9'"));
    const auto click = ModalAnswers::click;

    ModalAnswers answers ({ click ("Install"), agree, [&] (juce::Component& window)
    {
        // Only a choice that includes the sources needs the 9e9; the previews alone would take 1
        // megabyte.
        click ("Full Installation - Low, Medium, High and Full Resolution files will be installed.") (window);
        click ("Install") (window);
    }, [&] (juce::Component& message)
    {
        // Index 0 is the message in front, and 1 the wizard below it.
        auto* wizard = juce::ModalComponentManager::getInstance()->getModalComponent (1);
        // Posted, because the message is still in front of the wizard and has to be closed first.
        juce::MessageManager::callAsync ([=] { click ("Cancel") (*wizard); });    // the choices are still there
        click ("OK") (message);
    } });
    KvEventHandler::getInstance()->handleEvent (Event::installFromDisc);
    EXPECT_FALSE (installed ("TEST_D20").exists());
    EXPECT_EQ (count ("All_Products_Table"), 0);
}

// Each of the two buttons is declined once and confirmed once: the first run ends in a pause, and
// the second resumes it and ends in the removal.
TEST_F (InstallWizard, PausesAndTakesBackWhatTakesManyDiscs)
{
    const auto disc = mount (makeDisc ("TEST_D21", "Animbench"));
    const auto large = disc.getChildFile ("Korvane3/Large.mov");
    large.create();
    // 300 << 20 are 314,572,800 bytes. The stream is a temporary, so it is flushed and closed at
    // the end of this statement.
    ASSERT_TRUE (large.createOutputStream()->writeRepeatedByte (7, 300 << 20));    // long enough to be interrupted
    const auto click = ModalAnswers::click;
    const auto detail = *describeVolume (findCatalogDocument (disc, "TEST_D21"));
    const auto target = installed ("TEST_D21");
    // Known only when the first press gets its window, so the lambdas refer to this variable
    // instead of copying it. It turns null when the window is deleted.
    juce::Component::SafePointer<juce::Component> wizard;

    const auto press = [&] (const char* caption)
    {
        // The returned lambda outlives the call of press, so it copies what it uses, except for
        // wizard, which belongs to the test.
        return [=, &wizard] (juce::Component& window)
        {
            wizard = &window;
            click (caption) (window);
        };
    };

    // He presses a button, thinks better of it, and then presses the other.
    const auto declineAndPress = [&] (const char* no, const char* caption)
    {
        // The question lies in front of the wizard. After it is declined, pressSoon waits until
        // the wizard can be used and the target folder exists, so the second button is pressed in
        // the midst of copying.
        return [=, &wizard] (juce::Component& question)
        {
            click (no) (question);
            pressSoon (*wizard, caption, target);
        };
    };

    {
        ModalAnswers answers ({ press ("Abort & Cancel Installation"), declineAndPress ("No", "Pause & Resume Later"), click ("OK") });
        EXPECT_TRUE (::InstallFromDisc (detail));
        // A pause leaves one session to resume and the folder with what was finished, but no part
        // of the file that was being copied.
        EXPECT_EQ (KvDataModel::getInstance()->GetInstallSessionInfo().size(), 1u);
        EXPECT_TRUE (target.isDirectory());
        EXPECT_FALSE (target.getChildFile ("Large.mov").exists());
    }
    {
        // The reverse of the first run: now the pause is declined and the abort confirmed. The
        // last window is only watched.
        ModalAnswers answers ({ click ("Continue Installation"), press ("Pause & Resume Later"),
                                declineAndPress ("Cancel", "Abort & Cancel Installation"), click ("Yes"), watch });
        ResumeInstallation (1);
        // The abort also takes away what the first run had copied, and the session with it.
        EXPECT_TRUE (KvDataModel::getInstance()->GetInstallSessionInfo().empty());
        EXPECT_FALSE (target.exists());
        EXPECT_FALSE (MyProductsDB::isMyProduct ("TEST_D21 Volume", "2"));
    }
}

// Megabytes go in and gigabytes come out. For kCutoutia the previews are 1024 + 2 * 256 = 1536,
// thus 1.5; medium adds 2 and high another 4, which gives 3.5 and 7.5. The sources come on top of
// the previews alone: 1.5 + 10 = 11.5.
TEST_F (InstallWizard, KnowsHowMuchEachChoiceTakes)
{
    ProductDetail volume;
    volume.isNewProduct = true;
    volume.totalPreviewSize = 1024;
    volume.totalMediumSize = 2048;
    volume.totalHighSize = 4096;
    volume.totalSourceSize = 10240;
    volume.children.resize (2);
    volume.children[0].totalPreviewSize = volume.children[1].totalPreviewSize = 256;

    // The sizes stand in the order in which the line offers its choices, so kAnimbench begins with
    // the largest. Where textures is 0.5, the children's 512 megabytes are counted there and not
    // in the previews, which are 1 then. A full of 0 means that the line has no such choice.
    struct { ProductTypes line; std::vector<double> sizes; double full, textures; } cases[]
    {
        { kCutoutia,            { 1.5, 3.5, 7.5, 11.5 }, 0, 0 },
        { kTextures,            { 1, 3, 7 }, 7, 0.5 },
        { kQuilloraCollections, { 1, 3, 7, 11 }, 11, 0.5 },
        { kAnimbench,           { 11.5, 1.5 }, 0, 0 },
        { kTunecrate,           { 1.5, 11.5 }, 0, 0 }
    };

    for (const auto& c : cases)
    {
        // InstallSizes gets nothing but the volume and so has to tell the line by this name.
        volume.productName = ProductNames::getProductNameOnProductType (c.line);
        SCOPED_TRACE (volume.productName);
        const auto choices = InstallChoices::of (c.line);
        const auto sizes = InstallSizes::of (volume);
        std::vector<double> found;

        // A choice holds a pointer to a member of InstallSizes, which picks its size out of the
        // sizes of this volume.
        for (const auto& choice : choices.choices)
            found.push_back (sizes.*choice.size);

        // The doubles can be compared exactly, since multiples of a half have no rounding error.
        EXPECT_EQ (found, c.sizes);
        EXPECT_EQ (choices.full ? sizes.*choices.full->size : 0, c.full);
        EXPECT_EQ (sizes.textures, c.textures);
    }
}

TEST_F (Install, TemplatesComeWithTheirSourcesWhereTheApplicationNeedsThem)
{
    ProductDetail package;
    package.productName = ProductNames::getProductNameOnProductType (kQuickdeckMotion);
    package.installationType = kInstallFull;
    package.totalSourceSize = 2;
    package.totalPreviewSize = 1;
    TemplateInstallTab page (package, {});
    double required = 0;
    // The page reports gigabytes; times 1024 they are the megabytes given above, 1 for the
    // previews and 2 for the sources.
    page.onChosen = [&] (const File&, bool, double gigabytes) { required = gigabytes * 1024; };
    emptyCatalogFolder();

    // Each row has the answer to the page's question, the option that the data model must hold
    // afterwards, and the space that was reported.
    for (const auto& [answer, option, size] : { std::tuple ("Continue any way", -2, 1.0), { "Install Source", -6, 2.0 } })
    {
        // The second round has to choose the compact installation again, because the first has
        // already answered the question for it.
        test::ModalAnswers::click ("Compact Installation - Requires DVDs when collecting Project") (page);
        test::pumpPosted();
        test::ModalAnswers answers ({ test::ModalAnswers::click (answer) });
        // To continue any way lets the user leave the page at once. To install the sources keeps
        // him there first, and the next call lets him go without a question, as no second answer
        // is queued.
        EXPECT_EQ (page.willDeSelect (false), option == -2);
        EXPECT_TRUE (option == -2 || page.willDeSelect (false));
        EXPECT_EQ (KvDataModel::getInstance()->GetPreviewsTypeToInstall(), option);
        EXPECT_EQ (required, size);
    }
}

// It was left by a loss of power, and the desktop has put a number behind the disc's name.
TEST_F (Install, FindsADiscThatIsMountedBesideAFolderOfItsName)
{
    const auto left = makeDisc ("TEST D70"), disc = left.getSiblingFile ("TEST D701"), notes = test::temporaryFolder().getChildFile ("devices");
    // The disc is made under its own name and then moved, so that an empty folder can take that
    // name.
    ASSERT_TRUE (left.moveFileTo (disc) && left.createDirectory() && notes.createDirectory());
    // The setters put the old values back however the test ends, also when an ASSERT leaves it
    // early.
    const juce::ScopedValueSetter<File> mounted (test::mountedDrive, disc), devices (desktop::notesOfDevices(), notes);
    const juce::ScopedValueSetter<String> device (test::deviceOfMounted, "/dev/sr0"), form (test::formOfMounted, "udf");
    test::NamedDrive inserted (disc);
    struct stat info {};
    ASSERT_EQ (stat (disc.getFullPathName().toRawUTF8(), &info), 0);
    // The note is named after the device's numbers, as udev does it: "b8:1" for major 8 and minor
    // 1.
    const auto note = notes.getChildFile ("b" + String (major (info.st_dev)) + ":" + String (minor (info.st_dev)));

    // Another disc can have that name by itself.
    for (const auto& [label, id, other] : { std::tuple ("TEST\\x20D701", "TEST D701", "TEST D70"), { "TEST", "TEST D701", "TEST D70" },
                                            { "TEST\\x20D70", "TEST D70", "TEST D701" } })
    {
        // ID_FS_LABEL stays the same in all rounds, so it is the encoded label that decides.
        // "TEST" doesn't fit the folder, whose own name counts then, while "TEST D70" explains it
        // as that name with a 1 behind it. The last round leaves this label for the rest of the
        // test.
        write (note, "S:cdrom\nE:ID_FS_LABEL=TEST_D70\nE:ID_FS_LABEL_ENC=" + String (label) + "\nE:ID_FS_TYPE=udf\n");
        EXPECT_EQ (Utilities::findDvdRoot (id), disc) << label;
        EXPECT_EQ (Utilities::findDvdRoot (other), File()) << label;
    }

    // The empty folder called TEST D70 is no second find.
    const auto found = KvAutomaticInstall::installFromDisc();
    ASSERT_EQ (found.size(), 1u);
    auto job = PopulateCatalogManagerData (found[0], Utilities::getDefaultKorvane3CatalogPath());
    EXPECT_TRUE (run (job));
    EXPECT_TRUE (installed ("TEST D70/A.mov").existsAsFile());
    EXPECT_TRUE (noteOfEdition ("TEST D70").existsAsFile()) << "else no other edition would be noticed";

    // Whoever makes one of that name can leave out what would tell that it is another one.
    {
        const auto document = findCatalogDocument (disc, "TEST D70"), away = notes.getChildFile ("away.xml");
        const auto edition = noteOfEdition ("TEST D70");
        // Kept so that the note can be put back after the check without it; the questions below
        // depend on it.
        const auto noted = edition.loadFileAsString();
        EXPECT_TRUE (isKnownToStandForDisc ("TEST D70") && document.moveFileTo (away));
        EXPECT_FALSE (isKnownToStandForDisc ("TEST D70"));
        EXPECT_TRUE (edition.deleteFile() && isKnownToStandForDisc ("TEST D70")) << "the one from which he installed had none";
        EXPECT_TRUE (edition.replaceWithText (noted));

        const char* const question = "doesn't say which product it has";
        // Three calls follow, but only two questions: a No is asked again next time, a Yes is
        // remembered.
        const ModalAnswers answers ({ test::saying (question, "No"), test::saying (question, "Yes") });
        EXPECT_FALSE (mayStandForDisc ("TEST D70"));
        EXPECT_TRUE (mayStandForDisc ("TEST D70") && mayStandForDisc ("TEST D70"));

        // The remembered Yes holds for the disc that was in the drive, not for its successor. This
        // part runs only where such a drive can be made.
        if (inserted.canBeMade)
        {
            inserted.exchange();
            EXPECT_FALSE (isKnownToStandForDisc ("TEST D70")) << "he has inserted yet another one";
        }

        EXPECT_TRUE (away.moveFileTo (document));
    }

    // He has a copy there, or something was saved there while the drive was away. Then a stick has the label.
    makeDisc ("TEST D70");
    // The folder now has a catalog document of its own, and still the drive with the label goes
    // before it.
    EXPECT_EQ (Utilities::findDvdRoot ("TEST D70"), disc);
    EXPECT_EQ (KvAutomaticInstall::installFromDisc().size(), 1u) << "the other one's files would be installed";
    // Only the device and the file system change; the note with the label TEST D70 is still there.
    test::deviceOfMounted = "/dev/sdb1";
    test::formOfMounted = "vfat";
    EXPECT_EQ (Utilities::findDvdRoot ("TEST D70"), disc);

    // Now the stick has the disc's name, and the disc that of a folder.
    test::mountedDrive = left;
    EXPECT_EQ (Utilities::findDvdRoot ("TEST D70"), left);
    // Install has no list of discs like InstallWizard, so the test deletes both itself.
    EXPECT_TRUE (left.deleteRecursively() && disc.deleteRecursively());
}
