// Volumes of several discs, and discs of several volumes. An install of one can be paused, and given up on another day: then all is as it
// was before.
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/install/BegunInstall.h>
#include <korvane3/catalog/install/InstallRun.h>
#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/tests/InstallFixture.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <testkit/Dialogs.h>
#include <random>

namespace
{
    // Lets a disc be missing, and then presses this.
    struct WithoutDisc : juce::Timer
    {
        // JUCE runs its timers on the message thread, so the buttons are pressed while the call
        // under test waits in a modal loop. The object has to outlive that call, since its end
        // stops the timer.
        explicit WithoutDisc (const char* w) : wish (w)    { startTimer (1); }

        void timerCallback() override
        {
            auto& manager = *juce::ModalComponentManager::getInstance();
            auto* dialog = manager.getModalComponent (0);

            // The set keeps a dialog from being answered twice. triggerClick only posts the click,
            // so at the next tick, a millisecond later, the same dialog can still be the one in
            // front.
            if (dialog == nullptr || dialog->getName().contains ("Progress") || dialog->getName().contains ("Wizard")
                 || ! open->insert (dialog).second)
                return;

            // A dismissed dialog leaves the set, as a later one may be allocated at the same
            // address and would be taken for answered. The callback has its own share of the set,
            // so it may run after this object has gone.
            manager.attachCallback (dialog, juce::ModalCallbackFunction::create ([s = open, dialog] (int) { s->erase (dialog); }));

            // The order is a ranking. If the wish is to pause, the question for a missing disc has
            // no such button and gets "Cancel"; the question after it has the button and gets the
            // wish. A dialog with none of these captions stays open.
            for (const auto& caption : { wish, String ("Continue Installation"), String ("Cancel"), String ("OK") })
                if (auto* found = test::findComponent (*dialog, [&] (auto& c)
                    {
                        auto* button = dynamic_cast<juce::Button*> (&c);
                        return button != nullptr && button->getButtonText() == caption;
                    }))
                    return static_cast<juce::Button*> (found)->triggerClick();
        }

        const String wish;
        std::shared_ptr<std::set<juce::Component*>> open = std::make_shared<std::set<juce::Component*>>();
    };

    constexpr const char *abortIt = "Abort & Cancel Installation", *pauseIt = "Pause & Resume Later";

    // Takes random steps with three discs, a collection and two places, and remembers what the
    // user had of a volume before an install of it began. Whenever an install is given up, that
    // state must be back. The constructor sets up discs and catalog, step() does one thing, and
    // the destructor uninstalls and forgets what is left, so that the next walk in the same
    // process starts from nothing.
    struct Walk
    {
        explicit Walk (int seed) : random ((unsigned) seed)
        {
            // A plain file in place of the trash folder means that nothing can be moved there. Odd
            // seeds leave the trash usable.
            if (seed % 2 == 0)    // a drive on which nobody may make one
                Install::getTrash().create();

            // Both discs now have the volume "WALK_D01 Volume", with version 2 on WALK_D01 and
            // version 3 on WALK_D02. The methods below therefore have to look at two discs and two
            // versions for this one name.
            const auto document = Install::makeDisc ("WALK_D02", "Animbench").getChildFile ("Korvane3/WALK_D02.xml");
            Install::edit (document, "WALK_D02 Volume", "WALK_D01 Volume");    // a newer edition of the first
            Install::edit (document, "version='2'", "version='3'");

            for (auto* id : { "WALK_D01", "WALK_D03", "WALK_D04" })
                Install::makeDisc (id, "Animbench");

            // The catalog gets to know the volume before its disc is deleted. The collection names
            // it too, so an install of the collection comes to a disc that nobody can insert.
            EXPECT_EQ (importCatalogDocument (findCatalogDocument (discs.getChildFile ("WALK_D04"), "WALK_D04")), ProcedureStatus::Success);
            EXPECT_TRUE (discs.getChildFile ("WALK_D04").deleteRecursively());    // always missing
            writeCollection();

            for (int i = 0; i < 3; ++i)
                press();
        }

        ~Walk()
        {
            KvUserPreferences::getInstance()->general().installPath.clear();
            connect (true);
            {
                const WithoutDisc answers ("Yes");

                // The list is asked for anew in the second round: one name can be owned in
                // versions 2 and 3, and giving up the newer can bring the older one back.
                for (int editions = 0; editions < 2; ++editions)
                    for (const auto& volume : MyProductsDB::getMyProducts())
                        giveUpProduct (volume.volumeName, volume.version, true);
            }

            Install::getTrash().deleteRecursively();

            for (const auto& place : { places[0], places[1], discs })
                for (const auto& folder : place.findChildFiles (File::findDirectories, false, "WALK_*"))
                    folder.deleteRecursively();

            // The notes of made files outlive the folders. The next walk uses the same disc names
            // and would take them for notes about its own files.
            desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });
        }

        void step()
        {
            // The ranges are weights out of 16: 0 to 3 install a volume, 4 and 5 the collection, 6
            // to 8 go on with a paused install, and the other seven numbers stand for one action
            // each. A 7, for instance, goes on and then aborts, an 8 goes on and pauses again.
            const int action = pick (16);
            // The place is chosen before each action, also before those that install nothing. A
            // paused install is therefore often continued while the preference names another place
            // than the one where it began.
            KvUserPreferences::getInstance()->general().installPath = places[pick (2)].getFullPathName();
            steps.add (String (action));

            if (action < 4)
                install (action < 2 ? abortIt : pauseIt, pick (3));
            else if (action < 6)
                installCollection (action == 4 ? abortIt : pauseIt);
            else if (action < 9)
                goOn (action < 8 ? abortIt : pauseIt);
            else if (action == 9)
                press();
            else if (action == 10)
                complete (pick (3));
            else if (action == 11)
                uninstall (pick (2) == 0);
            else if (action == 12)
                move();
            else if (action == 13)
                playFromWeb();
            else if (action == 14)
                startAnew();
            else
                goOnWithoutStick();
        }

        // The trail of the walk, printed when an expectation fails. It has the number of each
        // action, and after it what the action did if it found something to do.
        juce::StringArray steps;

    private:
        // The standard fixes the numbers that mt19937 gives for a seed, and the remainder is plain
        // arithmetic, so a seed repeats its choices as long as the actions ask for them in the
        // same order.
        int pick (int count)    { return int (random() % (unsigned) count); }
        // Callers pass 0 to 2, which gives WALK_D01 to WALK_D03. WALK_D04 is out of reach here on
        // purpose of the setup, as its disc has been deleted.
        File getDisc (int i) const    { return discs.getChildFile ("WALK_D0" + String (i + 1)); }

        void writeCollection() const
        {
            const auto volume = [] (const char* id)
            {
                return "<volume id='" + String (id) + " Volume' version='2' preview_discid='" + id + "' preview_install_dir='Korvane3'/>";
            };
            Install::write (discs.getChildFile ("WALK_C01/Korvane3/WALK_C01.xml"), "<library id='Walk' productType='Animbench' version='2'>"
                                + volume ("WALK_D01") + volume ("WALK_D03") + volume ("WALK_D04") + "</library>");
        }

        // With other previews than the last time
        void press()
        {
            // The number goes into the text and also into its length. On the first disc the third
            // pressing writes "A.mov0 3xxx" and the second "A.mov0 2xx", so two pressings differ
            // in content and in size.
            ++pressings;

            for (int i = 0; i < 3; ++i)
                for (auto* name : { "A.mov", "B.mov", "More/C.mov" })
                    if (pick (2) == 0)
                        Install::write (getDisc (i).getChildFile ("Korvane3").getChildFile (name),
                                        name + String (i) + " " + String (pressings) + String::repeatedString ("x", pressings));
        }

        //---- What the user has of a volume, in all its editions

        using State = std::set<String>;

        static bool isPaused (const String& volume)
        {
            // The result is the place in the list of paused installs, counted from 1, and -1 for
            // none, hence the comparison with 0. Both versions are asked for, as WALK_D01 and
            // WALK_D02 share a name.
            return InstallSessionInfo::IsVolumeInstallationPaused (volume, "2") > 0
                || InstallSessionInfo::IsVolumeInstallationPaused (volume, "3") > 0;
        }

        State describe (const String& volume) const
        {
            // Three things make up the state: the files in both places, the folder whose previews
            // wait unused, and the rows of owned volumes. Twenty characters of a file are enough
            // to tell pressings apart: in "More/C.mov2 12xxx" the number stands at the 13th and
            // 14th.
            State lines;

            for (const auto& disc : editionsOf (volume))
            {
                for (const auto& place : places)
                    for (const auto& file : place.getChildFile (disc).findChildFiles (File::findFiles, true))
                        lines.insert (file.getFullPathName() + ": " + file.loadFileAsString().substring (0, 20));

                lines.insert (disc + " waits in " + MadeForVolume::findHidden (disc).getFullPathName());
            }

            for (const auto& owned : MyProductsDB::getMyProducts())
                if (owned.volumeName == volume)
                    lines.insert (owned.previewDiscId + " from " + String (owned.option) + " " + owned.catalogFolder);

            return lines;
        }

        static juce::StringArray editionsOf (const String& volume)
        {
            // Folders are called after discs, but the volume is known by its name. "WALK_D01
            // Volume" is cut at the space to "WALK_D01", and that one also has the folder of its
            // newer edition.
            const auto disc = volume.upToFirstOccurrenceOf (" ", false, false);
            return disc == "WALK_D01" ? juce::StringArray (disc, "WALK_D02") : juce::StringArray (disc);
        }

        // Until it is whole, or given up
        void noteBefore (const juce::StringArray& volumes)
        {
            // A paused volume is half installed, and its state now is not the one to return to.
            // Its entry from before the first attempt has to survive until the install is
            // completed or given up.
            for (const auto& volume : volumes)
                if (! isPaused (volume))
                    before[volume] = describe (volume);
        }

        void expectAsBefore (const juce::StringArray& volumes)
        {
            // A volume without an entry is passed over: move() drops the entry when the earlier
            // state can no longer be told.
            for (const auto& volume : volumes)
                if (before.contains (volume))
                    EXPECT_EQ (describe (volume), before[volume]) << volume << "\n" << steps.joinIntoString ("\n");
        }

        //---- Installs

        void install (const char* wish, int disc)
        {
            const auto id = getDisc (disc).getFileName();
            auto detail = *describeVolume (findCatalogDocument (getDisc (disc), id));

            if (isPaused (detail.volumeName))
                return;

            steps.add (String (wish) + " " + id + " " + getInstallPath());
            // WALK_D09 is not made anywhere, so this install stops at the question for its second
            // disc, where the wish is carried out.
            Install::addSecondDisc (detail, "WALK_D09");
            detail.inCatalog = false;    // he has been asked
            noteBefore ({ detail.volumeName });
            const WithoutDisc answers (wish);
            ::InstallFromDisc (detail);

            if (wish == abortIt)
                expectAsBefore ({ detail.volumeName });
        }

        void installCollection (const char* wish)
        {
            for (auto* volume : { "WALK_D01 Volume", "WALK_D03 Volume", "WALK_D04 Volume" })
                if (isPaused (volume))    // that would go on in place of it
                    return;

            steps.add (String (wish) + " the collection " + getInstallPath());
            auto detail = *describeVolume (findCatalogDocument (discs.getChildFile ("WALK_C01"), "WALK_C01"));
            detail.previewDiscId = "WALK_C01";
            juce::StringArray volumes;

            for (auto& part : detail.children)
            {
                part.selected = true;
                // A part counts as new if the catalog knows no volume for its disc. Earlier steps
                // decide that, so it is asked for each time.
                part.isNewProduct = KorvaneDB::getVolumeAndVerForPreviewDiscID (part.previewDiscId).name.isEmpty();
                volumes.add (part.volumeName);
            }

            noteBefore (volumes);
            const WithoutDisc answers (wish);
            ::InstallFromDisc (detail);

            if (wish == abortIt)
                expectAsBefore (volumes);
        }

        void goOn (const char* wish)
        {
            const auto& paused = KvDataModel::getInstance()->GetInstallSessionInfo();

            if (paused.empty())
                return;

            const int place = pick ((int) paused.size());
            // The name is copied out, since resuming changes the list to which the reference
            // leads. The number that ResumeInstallation takes counts from 1, the index here from
            // 0.
            const auto volume = paused[(size_t) place].volumeName;
            steps.add ("go on with " + volume + ", " + wish);
            const WithoutDisc answers (wish);
            ResumeInstallation (place + 1);

            if (wish == abortIt)
                expectAsBefore ({ volume });
        }

        void complete (int disc)
        {
            // No second disc is added here, so nothing is left to ask for and the install has to
            // succeed. The state isn't compared: the next install that begins will note this one
            // as its starting point.
            auto detail = *describeVolume (findCatalogDocument (getDisc (disc), getDisc (disc).getFileName()));

            if (isPaused (detail.volumeName))
                return;

            steps.add ("complete " + getDisc (disc).getFileName() + " " + getInstallPath());
            detail.inCatalog = false;
            const WithoutDisc answers (abortIt);
            EXPECT_TRUE (::InstallFromDisc (detail)) << steps.joinIntoString ("\n");
        }

        //---- What else he does with it

        std::optional<MyProductData> pickOwned()
        {
            auto volumes = MyProductsDB::getMyProducts();
            std::erase_if (volumes, [] (auto& volume) { return isPaused (volume.volumeName); });
            return volumes.empty() ? std::nullopt : std::optional (volumes[(size_t) pick ((int) volumes.size())]);
        }

        void uninstall (bool withPreviews)
        {
            if (const auto volume = pickOwned())
            {
                steps.add ("uninstall " + volume->previewDiscId + (withPreviews ? " with its previews" : ""));
                const WithoutDisc answers ("Yes");
                giveUpProduct (volume->volumeName, volume->version, withPreviews);
            }
        }

        void playFromWeb()
        {
            if (const auto volume = pickOwned())
            {
                steps.add (volume->previewDiscId + " plays from the web");
                const WithoutDisc answers ("Yes");
                previewFrom (kPreviewsOnWeb, CreateProductDetailData (volume->volumeName, volume->version));
            }
        }

        // Also one whose install is paused
        void move()
        {
            auto volumes = MyProductsDB::getMyProducts();

            if (volumes.empty())
                return;

            const auto& volume = volumes[(size_t) pick ((int) volumes.size())];
            const auto from = volume.catalogFolder;

            // A volume that plays from the web has an empty folder in the catalog, and there is
            // nothing to move.
            if (! File::isAbsolutePath (from))
                return;

            CatalogManagerData job;
            job.productRecord = volume;
            job.jobKind = kJobMove;
            // The volume goes to the place where it isn't: from the first to the second, and from
            // anywhere else to the first.
            job.installPath = places[File (from).getParentDirectory() == places[0] ? 1 : 0].getFullPathName();
            steps.add ("move " + volume.previewDiscId + " to " + job.installPath);
            // This has to be asked before the move, because afterwards the folder exists in either
            // case.
            const bool joinsOthers = File (job.installPath).getChildFile (volume.previewDiscId).exists();    // which he had before
            CatalogThread mover;
            const test::AgreeingOtherwise user;
            mover.populateDataList ({ &job });
            mover.run();
            steps.add (mover.getNotice());

            if (job.completed && joinsOthers)
                before.erase (volume.volumeName);
            else if (job.completed && before.contains (volume.volumeName))
            {
                // The noted state moves along. Lines with the old folder get the new one, so that
                // a later abort is compared with where the files are now; lines about the other
                // edition's folder don't contain the old path and stay.
                State moved;

                for (const auto& line : before[volume.volumeName])
                    moved.insert (line.replace (from, job.productRecord.catalogFolder));

                before[volume.volumeName] = moved;
            }
        }

        // The stick with the first place
        void connect (bool isThere)
        {
            const auto away = places[0].getSiblingFile ("away");

            // While the stick was away something may have made a folder in its place. That one has
            // to go first, or the stick's folder couldn't return under its name.
            if (isThere && away.exists())
                EXPECT_TRUE (places[0].deleteRecursively() && away.moveFileTo (places[0]));
            else if (! isThere)
                EXPECT_TRUE (places[0].moveFileTo (away));
        }

        void startAnew() const
        {
            const WithoutDisc answers ("Yes");
            // Stands for a restart of the program. The list in memory is emptied first and read
            // again at the end, after the unfinished installs and uninstalls have been settled, so
            // it shows what the stored notes say by then.
            KvDataModel::getInstance()->GetInstallSessionInfo().clear();
            BegunInstall::settle();
            completeGivenUpInstalls();
            completeUninstalls();
            removeAwaitedPreviews();
            InstallSessionInfo::GetInstallSessionInfo();
        }

        // He pulls the stick out, and only sees later what became of the volume.
        void goOnWithoutStick()
        {
            const auto& paused = KvDataModel::getInstance()->GetInstallSessionInfo();

            if (paused.empty())
                return;

            const int place = pick ((int) paused.size());
            const auto volume = paused[(size_t) place].volumeName;

            if (discs.getChildFile (paused[(size_t) place].previewDiscId).exists())    // it would go on, and make a folder in the stick's place
                return;

            steps.add ("go on with " + volume + " without the stick");
            connect (false);
            {
                const WithoutDisc answers (abortIt);
                ResumeInstallation (place + 1);
            }

            // Without the stick the abort can't reach the files. They are taken back at the start
            // that follows the stick's return, so the comparison has to wait for both.
            connect (true);
            startAnew();

            if (! isPaused (volume))
                expectAsBefore ({ volume });
        }

        std::mt19937 random;
        int pressings = 0;
        // Filled by noteBefore() before an install, read by expectAsBefore(), and rewritten or
        // dropped by move().
        std::map<String, State> before;
        const File discs = desktop::Folders::volumeRoots().getFirst();
        const File places[2] { test::temporaryFolder(), Install::installed ({}) };
    };
}

// Version 2 is installed from TEST_D53 and then version 3 of the same volume from TEST_D54. The
// older one is then begun once more on a stick, paused, and aborted while the stick is away. The
// newer one has to be in use again, with the older one's first folder waiting behind it.
TEST_F (Install, OfAnOlderEditionIsGivenUpWithoutItsStick)
{
    const auto older = makeDisc ("TEST_D53", "Animbench"), newer = makeDisc ("TEST_D54", "Animbench"), shelf = test::temporaryFolder(),
               stick = shelf.getChildFile ("stick");
    edit (findCatalogDocument (newer, "TEST_D54"), "TEST_D54 Volume", "TEST_D53 Volume");
    edit (findCatalogDocument (newer, "TEST_D54"), "version='2'", "version='3'");

    for (const auto& disc : { older, newer })
    {
        auto job = jobFor (disc);
        ASSERT_TRUE (run (job));
    }

    const auto expectAsBefore = []
    {
        // The catalog has one folder for the volume, that of version 3. The folder of version 2
        // isn't deleted but noted as hidden, and an abort that loses this note would leave its
        // files without an owner.
        EXPECT_EQ (MyProductsDB::getMyProduct ("TEST_D53 Volume")->catalogFolder, installed ("TEST_D54").getFullPathName());
        EXPECT_EQ (MadeForVolume::findHidden ("TEST_D53"), installed ("TEST_D53"));
    };
    expectAsBefore();

    auto detail = *describeVolume (findCatalogDocument (older, "TEST_D53"));
    addSecondDisc (detail, "TEST_D55");
    auto& installPath = KvUserPreferences::getInstance()->general().installPath;
    ASSERT_TRUE (stick.createDirectory());
    installPath = stick.getFullPathName();
    {
        const WithoutDisc answers (pauseIt);
        EXPECT_TRUE (::InstallFromDisc (detail));
    }

    ASSERT_TRUE (stick.moveFileTo (shelf.getChildFile ("away")));
    {
        const WithoutDisc answers (abortIt);
        ResumeInstallation (1);
    }

    expectAsBefore();
    installPath.clear();
    const WithoutDisc answers ("Yes");

    // The newer edition goes first, as it is the one in use; the older one is then given up by its
    // own version.
    for (auto* version : { "3", "2" })
        giveUpProduct ("TEST_D53 Volume", version, true);

    for (const auto& left : { older, newer, getTrash() })
        left.deleteRecursively();
}

// The collection has a volume of which nothing is known, one that the user owns, and one whose
// disc is missing. Skipping the first must not shift which parts are taken back when the third is
// refused.
TEST_F (Install, OfACollectionCanBeGivenUpThoughItsFirstVolumeWasSkipped)
{
    const auto click = test::ModalAnswers::click;
    const auto bought = makeDisc ("TEST_D51", "Animbench"), away = makeDisc ("FREE_D52", "Animbench"),
               collection = bought.getSiblingFile ("FREE_C51");
    const auto preview = installed ("TEST_D51/A.mov");
    auto job = jobFor (bought);
    ASSERT_TRUE (run (job));
    const auto before = preview.loadFileAsString();
    ASSERT_EQ (importCatalogDocument (findCatalogDocument (away, "FREE_D52")), ProcedureStatus::Success);
    away.deleteRecursively();
    String volumes;

    for (const String id : { "FREE_D51", "TEST_D51", "FREE_D52" })    // of the first one nothing is known
        volumes << "<volume id='" << id << " Volume' version='2' preview_discid='" << id << "' preview_install_dir='Korvane3'/>";

    write (collection.getChildFile ("Korvane3/FREE_C51.xml"),
           "<library id='Free' productType='Animbench' version='2'>" + volumes + "</library>");
    auto detail = *describeVolume (findCatalogDocument (collection, "FREE_C51"));
    detail.previewDiscId = "FREE_C51";

    for (auto& part : detail.children)
        part.selected = true;

    write (bought.getChildFile ("Korvane3/New.mov"), "a stranger's");
    {
        // The answers belong to the dialogs in this order: progress, the unknown first volume, the
        // missing third one, the question what to do with the rest, and the progress of taking
        // back.
        test::ModalAnswers answers ({ watch, click ("Skip"), click ("Cancel"), click ("Abort & Cancel Installation"), watch });
        EXPECT_FALSE (::InstallFromDisc (detail));
    }

    EXPECT_EQ (preview.loadFileAsString(), before);
    EXPECT_FALSE (preview.getSiblingFile ("New.mov").exists());
    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D51 Volume", "2", true);

    for (const auto& left : { bought, collection, getTrash() })
        left.deleteRecursively();
}

// Another pressing of the disc can have previews of the same sizes.
TEST_F (Install, ThatGoesOnTakesNoOlderPreviewsForCopied)
{
    const auto disc = makeDisc ("TEST_D54"), onDisc = disc.getChildFile ("Korvane3/A.mov");
    auto job = jobFor (disc), again = job;
    ASSERT_TRUE (run (job));
    MadeForVolume ("TEST_D54").noteAsEarlier();
    // "A.mov" and "X.mov" both have five letters, so the file keeps its 500,000 bytes and a
    // comparison of sizes alone would take the old preview for a copied one.
    write (onDisc, String::repeatedString ("X.mov", 100000));
    CatalogThread installer;
    installer.populateDataList ({ &again });
    installer.goOn();
    installer.run();
    EXPECT_TRUE (again.completed && installed ("TEST_D54/A.mov").hasIdenticalContentTo (onDisc));
    test::ModalAnswers answers ({ watch });
    giveUpProduct ("TEST_D54 Volume", "2", true);

    for (const auto& left : { disc, getTrash() })
        left.deleteRecursively();
}

// WALKS=1000 looks for more.
TEST_F (Install, ThatIsGivenUpLeavesAllAsItWasOnADiscOfSeveralVolumes)
{
    // Without the variable the value is 0 and two walks are made, one with an odd and one with an
    // even seed, which covers drives with and without a trash.
    const int walks = juce::jmax (2, juce::SystemStats::getEnvironmentVariable ("WALKS", {}).getIntValue());
    // Gives the seed of the first walk, to repeat one that failed: FIRST=17 alone runs the walks
    // 17 and 18.
    const int first = juce::jmax (1, juce::SystemStats::getEnvironmentVariable ("FIRST", {}).getIntValue());

    for (int seed = first; seed < first + walks && ! HasFailure(); ++seed)
        for (Walk walk (seed); walk.steps.size() < 80 && ! HasFailure();)
            walk.step();
}
