/*
 * Exercises the batch panel through the events and clicks that a user would cause, and then looks
 * at the list in view, the files written and the altered flag of the state manager. Each test
 * begins with items A, B and C and scripts the modal dialogs ahead with ModalAnswers. Replacements
 * of two system functions simulate full, pulled and silent drives, chosen by flags or by folder
 * names. A restart is played by putting the list by with rescueBatchList(), emptying the panel and
 * running the windowShown steps again. Panel, data model, state and preferences are shared objects
 * that outlive a test, so tests restore what they changed, often with scoped setters and
 * leaveBatchList().
 */
#include <korvane3/batch/BatchItemCell.h>
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/batch/OtherEditions.h>
#include <korvane3/batch/OutputLocationDialog.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/catalog/install/InstalledPreviews.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/data/records/DrawnItem.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/NamedAfterText.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/StillValues.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/DraftPresetMonitor.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <kit/files/ProtectedDocument.h>
#include <platform/FileMode.h>
#include <platform/MadeFiles.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/media/InTime.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>
#include <testkit/NamedDrive.h>
#include <testkit/SlowServer.h>
#include <widgetry/ProgramState.h>
#include <fstream>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <sys/syscall.h>
#include <unistd.h>

using juce::String;
using test::ModalAnswers;

// Works once per setting: fsync() below takes it back with exchange (false) when it flushes a file
// under "Network drive". It is atomic because lists are also written while the test goes on, so
// the flush needn't run on the thread that set the flag.
static std::atomic<bool> fallsSilentWhileWriting { false };

// In place of the system's own
static bool isDriveFull = false;

// Being defined in the test program, this takes precedence over the C library's function of the
// same name for calls that are resolved by the linker. The numbers are the real ones of the drive,
// but for the free blocks while isDriveFull is set.
extern "C" int statfs (const char* path, struct statfs* drive) noexcept
{
    // Goes to the kernel directly, as a call of statfs() by name would come back here without end.
    const auto result = (int) syscall (SYS_statfs, path, drive);
    drive->f_bavail = isDriveFull ? 0 : drive->f_bavail;
    return result;
}

// Chooses its behaviour by the path of the file being flushed, so a test picks a kind of drive
// simply by naming a folder. The order matters: a pulled stick fails at once, before any waiting,
// and only a flush that gets through the waits reaches the disk.
extern "C" int fsync (int handle)
{
    // Only a handle is passed in, so the path is found by following the link that Linux keeps for
    // each open handle under /proc/self/fd.
    const auto path = juce::File ("/proc/self/fd/" + String (handle)).getLinkedTarget().getFullPathName();

    if (path.contains ("Pulled stick"))
    {
        errno = EIO;
        return -1;
    }

    test::waitForServerOf (handle);

    if (path.contains ("Network drive"))
    {
        // The exchange resets the flag, so a single flush silences the drive. Later ones find it
        // as the test has left test::isDriveSilent, which the test sets back to false when the
        // drive is to answer again.
        if (fallsSilentWhileWriting.exchange (false))
            test::isDriveSilent = true;

        // Comes after the flag was raised, so that the very flush that silences the drive is also
        // the first to be held up by it, with the new file written but not yet in place.
        test::waitForDrive();
    }

    // Another function of the system with a similar promise. Calling fsync() here would enter this
    // replacement again.
    return fdatasync (handle);
}

namespace
{
    // The list reads "ABC" at the start of each test, and the tests count on it: index 0 is A, 1
    // is B and 2 is C. The helpers are static, as what they reach are single shared objects, and
    // lambdas without captures can use them too.
    struct BatchPanel : Program
    {
        BatchPanel()
        {
            // The factory goes before the lines are set, so that nothing made for former lines is
            // found by the items that are added next.
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kSwoopets, TestFacade::create) });

            // The item that is passed is a temporary, which ends with the statement. Tests
            // therefore fetch the panel's items with getBatchListItems() and keep no pointer from
            // here.
            for (auto* id : { "A", "B", "C" })
                panel().addBatchItem (*makeItem (id), false, true);
        }

        // The lines are shared by the whole test program, so the one set up in the constructor
        // mustn't be there for tests that come later.
        ~BatchPanel()    { KvFacadeFactory::setLines ({}); }

        static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }
        static KvStateManager& state()      { return *KvStateManager::getInstance(); }

        // Joins the ids in the order of the list, so that one comparison checks number, order and
        // identity: A, C and B give "ACB". This is only clear while ids have one letter each, and
        // tests that use longer ids compare something else.
        static String listed()
        {
            String ids;

            for (auto* item : panel().getBatchListItems())
                ids += item->productData->itemId;

            return ids;
        }

        static ComponentMatrix& grid()      { return *test::find<ComponentMatrix> (panel()); }

        // Clears the selection first, so that exactly the given cells are selected afterwards and
        // not those in addition to earlier ones. The indices count from 0 and go through the grid,
        // as clicks on its cells would.
        static void select (std::vector<int> indices)
        {
            panel().DeSelectAllBatchItems();
            grid().selectCellsWithIndices (indices);
        }
    };
}

// Duplicates, deletes and clears by events and by the delete key, and checks after each step both
// the order of the list and which item the user is left with.
TEST_F (BatchPanel, ChangesTheListByItsCommands)
{
    // A copy goes to the end and not beside its original: B at index 1 gives "ABCB".
    select ({ 1 });
    send (Event::duplicateBatchItem);
    EXPECT_EQ (listed(), "ABCB");
    // Changes the id of the copy alone. If it shared its product data with the original, both
    // would change, and the list would read "ADCD".
    panel().getBatchListItems()[3]->productData->itemId = "D";    // a copy of its own
    EXPECT_EQ (listed(), "ABCD");
    EXPECT_EQ (panel().getSelectedBatchListItems (true), std::vector { panel().getBatchListItems()[3] }) << "he goes on with it";

    // B goes from "ABCD", and C moves from index 2 to 1. The active item has to be the one that
    // now has the place of the deleted one, so that pressing delete again goes on from there.
    select ({ 1 });
    send (Event::deleteBatchItems);
    EXPECT_EQ (listed(), "ACD");
    EXPECT_EQ (panel().getActiveBatchItem()->productData->itemId, "C");    // the one that moved up
    EXPECT_TRUE (state().isBatchAltered());

    panel().discViewClicked();    // it shows none of the items, so nothing is asked either
    panel().getBatchListItems()[0]->edited = true;
    panel().SelectAllBatchItems();
    panel().keyPressed (juce::KeyPress (juce::KeyPress::deleteKey));
    EXPECT_EQ (listed(), "ACD");
    panel().largeViewClicked();
    // Taken back, so that the dialogs below are those for clearing the list and not one for an
    // edited item.
    panel().getBatchListItems()[0]->edited = false;

    ModalAnswers answers { { ModalAnswers::click ("Cancel"), ModalAnswers::click ("OK") } };
    send (Event::clearBatch);
    EXPECT_EQ (listed(), "ACD");
    send (Event::clearBatch);
    EXPECT_EQ (listed(), "");
    EXPECT_FALSE (state().doesBatchHaveItems());
}

// Two people have it open.
TEST_F (BatchPanel, WhatOthersSavedInTheFileIsNotReplacedUnasked)
{
    const auto folder = test::temporaryFolder();
    const auto file = folder.getChildFile ("Team.k3b");
    auto path = file.getFullPathName();
    // Plays the other person: overwrites the file without the program's knowledge, marks the
    // user's list as altered so that there is something to save, and answers the one question that
    // must follow. The texts differ from call to call in words and length.
    const auto saveAfterOther = [&] (const String& other, const char* answer)
    {
        ASSERT_TRUE (file.replaceWithText (other));
        state().setBatchAltered (true);
        ModalAnswers answers { { ModalAnswers::click (answer) } };
        send (Event::saveBatchList);
    };

    // The first save makes the file and the second replaces it. No answers are prepared for
    // either, as the program knows the file to be its own work.
    KvDataModel::getInstance()->setBatchListName (path);
    send (Event::saveBatchList);
    send (Event::saveBatchList);    // again, unasked

    saveAfterOther ("theirs", "Cancel");
    EXPECT_EQ (file.loadFileAsString(), "theirs");
    EXPECT_TRUE (state().isBatchAltered());

    // "No" stands for not keeping the other's version. The flag shows that the list was saved, and
    // loading the file again proves that it now holds "ABC" and not the other's text.
    saveAfterOther ("theirs, longer", "No");
    EXPECT_FALSE (state().isBatchAltered());
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    EXPECT_EQ (listed(), "ABC");

    // What counts now is the state of the file when it was loaded a moment ago. A change since
    // then has to bring the question just as one since the last save does.
    saveAfterOther ("since it was loaded", "Cancel");
    EXPECT_EQ (file.loadFileAsString(), "since it was loaded");

    // Nor after the program ended, however often.
    file.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::minutes (1));

    // Each round puts the list by, forgets list and name as a new process would, and starts again.
    // The second round puts by what the first brought back, so the knowledge of which version of
    // the file the user had must survive being passed on twice.
    for (int session = 0; session < 2; ++session)
    {
        rescueBatchList();
        panel().removeAllBatchItems();
        KvDataModel::getInstance()->setBatchListName ({});
        ProgramStep::runAll (ProgramStep::windowShown);
        EXPECT_EQ (KvDataModel::getInstance()->getBatchListName(), path);
    }

    // The file still differs from what the user last loaded, in spite of two restarts, so saving
    // must ask and Cancel must leave the text alone.
    ModalAnswers answers { { ModalAnswers::click ("Cancel") } };
    send (Event::saveBatchList);
    EXPECT_EQ (file.loadFileAsString(), "since it was loaded");
    leaveBatchList();
}

// An archive that he unpacks over the folder can bring a link of the list's name. His other list may be a copy of it.
TEST_F (BatchPanel, AnotherListToWhichItsNameLeadsByNowIsNotReplacedUnasked)
{
    const auto folder = test::temporaryFolder(), file = folder.getChildFile ("Film.k3b"),
               own = test::temporaryFolder().getChildFile ("Gala.k3b");
    ASSERT_TRUE (folder.getChildFile ("Read me.txt").create());    // an empty folder may be that of a drive

    // In the first round the other list is a copy with the same contents and time, in the second
    // it has a text of its own. Both must bring the question, so sameness of contents can't be
    // what excuses a save through the link.
    for (const bool isCopy : { true, false })
    {
        file.deleteFile();
        KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
        send (Event::saveBatchList);
        // The order within the condition matters, as each step needs the one before: the saved
        // list is copied, its time is copied too, the copy is given another text unless it is to
        // be the same, and only then is the list deleted and a link put under its name.
        ASSERT_TRUE (file.copyFileTo (own) && own.setLastModificationTime (file.getLastModificationTime())
                     && (isCopy || own.replaceWithText ("his own")) && file.deleteFile() && own.createSymbolicLink (file, false));
        const auto before = own.loadFileAsString();
        // Lengthens the id of the first item, to "A2" and in the next round to "A22". A save that
        // went through would thus write other bytes than the copy has, and the comparison with the
        // text from before would notice it.
        panel().getBatchListItems()[0]->productData->itemId << "2";
        state().setBatchAltered (true);
        const ModalAnswers answers { { test::saying ("No replaces " + own.getFullPathName(), "Cancel") } };
        send (Event::saveBatchList);
        EXPECT_EQ (own.loadFileAsString(), before);
        EXPECT_TRUE (state().isBatchAltered());
    }

    leaveBatchList();
}

// It lay in an archive, among lists of its own.
TEST_F (BatchPanel, ALinkToAnotherListIsSavedBehindOnlyWithTheUsersConsent)
{
    // Gala.k3b lies in a folder of the user's. The archive leads there in two ways: its Film.k3b
    // is a link to that file, and its folder Lists is a link to the folder in which the file lies.
    const auto archive = test::temporaryFolder(), own = test::temporaryFolder().getChildFile ("Gala.k3b"), lists = archive.getChildFile ("Lists");
    // Lists is first made as a folder through this object, which notes it, and is then deleted and
    // replaced by a link. That is why findLedElsewhere() has to name it at the end.
    desktop::MadeFiles templates ("package Titles");
    ASSERT_TRUE (templates.makeFolder (lists) && lists.deleteFile() && own.createSymbolicLink (archive.getChildFile ("Film.k3b"), false)
                 && own.getParentDirectory().createSymbolicLink (lists, false));

    // Both names end at the same Gala.k3b, but the question differs: for a link to a file it has
    // to name the file, for a linked folder the folder.
    for (const auto& [file, place] : { std::pair (archive.getChildFile ("Film.k3b"), own),
                                       std::pair (lists.getChildFile ("Gala.k3b"), own.getParentDirectory()) })
    {
        ASSERT_TRUE (own.replaceWithText ("his own"));
        const auto question = "leads to " + place.getFullPathName() + ".";    // he agrees to all that lies there

        // The three rounds build on one another. First the user refuses and also cancels the
        // dialog that follows, so nothing is saved. Then he agrees. The third has no answers, as
        // his consent to this place must hold from then on.
        for (const auto& [answers, isSaved] : std::vector<std::pair<std::vector<ModalAnswers::Answer>, bool>> {
                 { { test::saying (question, "No"), ModalAnswers::click ("Cancel") }, false },
                 { { test::saying (question, "Yes") }, true },
                 { {}, true } })
        {
            KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
            state().setBatchAltered (true);
            const ModalAnswers user (answers);
            send (Event::saveBatchList);
            // In the third round the text "his own" is gone already through the second one, so
            // there it is the altered flag in the next line that shows that the list was saved
            // once more.
            EXPECT_EQ (own.loadFileAsString() != "his own", isSaved);
            EXPECT_TRUE (state().isBatchAltered() != isSaved);
        }
    }

    {
        // The line breaks in the name have to appear as spaces in the question, three for three.
        // Otherwise the text after "Film?" would stand by itself, and the name could pass for the
        // whole question.
        const auto link = archive.getChildFile ("Save your changes in Film?\n\n\n.k3b");    // a name mustn't look like the question
        const ModalAnswers user { { test::saying ("Save your changes in Film?   .k3b leads to " + own.getFullPathName(), "No") } };
        EXPECT_TRUE (own.createSymbolicLink (link, false));
        EXPECT_FALSE (Utilities::mayReplace (link, own, "Do you want to save your list there?"));
    }

    // What is installed there would take the names of his files.
    EXPECT_EQ (templates.findLedElsewhere(), std::vector { lists });
    // Ends the record of the folder before the test goes, as the link under that name leads to
    // files that weren't made through it.
    templates.forget();
    leaveBatchList();
}

// He has his lists on a larger drive. One that was there before is another matter: he may take it for one of an archive.
TEST_F (BatchPanel, ANewListInALinkedFolderIsSavedAgainUnasked)
{
    const auto place = test::temporaryFolder(), drive = place.getChildFile ("Drive"), lists = place.getChildFile ("Lists"),
               list = lists.getChildFile ("New.k3b"), other = lists.getChildFile ("Gala.k3b");
    // Gala.k3b is on the drive before any save, in contrast to New.k3b, which the program makes
    // itself. This is the only difference between the two files that the last loop compares.
    ASSERT_TRUE (drive.getChildFile ("Gala.k3b").create() && drive.createSymbolicLink (lists, false));
    KvDataModel::getInstance()->setBatchListName (list.getFullPathName());

    // The first round chooses the name and then agrees to the place where the folder leads. The
    // second has an answer for the file dialog alone, so a repeated question about the folder
    // would find none.
    for (const bool isFirst : { true, false })    // he is told once where the folder is
    {
        std::vector<ModalAnswers::Answer> answers { ModalAnswers::click ("Save") };

        if (isFirst)
            answers.push_back (test::saying (lists.getFullPathName() + " leads to " + drive.getFullPathName(), "Yes"));

        const ModalAnswers user (std::move (answers));
        send (Event::saveBatchListAs);
        EXPECT_TRUE (drive.getChildFile ("New.k3b").existsAsFile());
        // Deletes the list after the first round only. The second then makes a new file again
        // rather than replacing one, and leaves it there for the check below.
        EXPECT_TRUE (! isFirst || drive.getChildFile ("New.k3b").deleteFile());
    }

    // New.k3b is saved without a question although its folder is a link. Gala.k3b in the same
    // folder still brings the question, and after "No" and Cancel the list stays altered.
    const std::vector refusal { test::saying ("leads to", "No"), ModalAnswers::click ("Cancel") };

    for (const auto& [file, answers] : { std::pair (list, std::vector<ModalAnswers::Answer>()), std::pair (other, refusal) })
    {
        KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
        state().setBatchAltered (true);
        const ModalAnswers user (answers);
        send (Event::saveBatchList);
        EXPECT_EQ (state().isBatchAltered(), file == other);
    }

    leaveBatchList();
}

// As the large list of one is being put together, the other one's comes.
TEST_F (BatchPanel, AListThatIsSavedAtTheSameTimeReplacesNoneOfAColleague)
{
    // The settings of an item are written in the midst of putting the list together. Replacing the
    // file from there places the colleague's save after the program has begun to save and before
    // it can put its own file in place.
    struct SavedMeanwhile : TestItemSettings
    {
        // Succeeds only if the colleague's file could be written, and then writes the ordinary
        // settings, so the list itself is complete and nothing but the changed file can stop the
        // save.
        bool writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* data) const override
        {
            return list.replaceWithText ("a colleague's") && TestItemSettings::writeSettingsToFile (out, full, data);
        }

        juce::File list;
    };

    const auto file = test::temporaryFolder().getChildFile ("Team.k3b");
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    send (Event::saveBatchList);

    auto settings = std::make_unique<SavedMeanwhile>();
    settings->list = file;
    panel().getBatchListItems()[0]->itemSettings = std::move (settings);
    state().setBatchAltered (true);
    ModalAnswers answers { { test::saying ("could not be saved"), ModalAnswers::click ("Cancel") } };

    // The first attempt ends in a message, as the file changed while the list was being made. The
    // second finds a file that it doesn't know and asks, and is cancelled. Neither may touch the
    // colleague's text or take the changes for saved.
    for (int attempt = 0; attempt < 2; ++attempt)
    {
        send (Event::saveBatchList);
        EXPECT_EQ (file.loadFileAsString(), "a colleague's");
        EXPECT_TRUE (state().isBatchAltered());
    }

    // Puts ordinary settings in the place of those that overwrite the file, so that nothing that
    // writes the list from here on has that effect.
    panel().getBatchListItems()[0]->itemSettings = std::make_unique<TestItemSettings>();
    leaveBatchList();
}

// Makes the list too large for the room that is left, and expects the message to name the file and
// the reason, so that the user knows that another place would help.
TEST_F (BatchPanel, AListThatFindsNoRoomIsToldOfAsSuch)
{
    constexpr int moreThanThereIsRoomFor = 2000;
    panel().getBatchListItems()[0]->productData->itemId = String::repeatedString ("A", moreThanThereIsRoomFor);
    KvDataModel::getInstance()->setBatchListName (test::temporaryFolder().getChildFile ("Large.k3b").getFullPathName());
    state().setBatchAltered (true);
    {
        // The two belong together: FullDrive limits what can be written, and isDriveFull lets the
        // replaced statfs() report no free blocks. Both end with the block, so there is room again
        // for what follows.
        const FullDrive full;
        const juce::ScopedValueSetter<bool> drive (isDriveFull, true);
        ModalAnswers answers { { test::saying ("Large.k3b. There is no room left on its drive. Please choose another place.") } };
        send (Event::saveBatchList);
    }
    EXPECT_TRUE (state().isBatchAltered());
    leaveBatchList();
}

// A colleague who can't read it lays a file of the same length and time there, which everybody may read.
TEST_F (BatchPanel, APrivateListIsNotSavedForThoseWhoTookItsName)
{
    const auto file = test::temporaryFolder().getChildFile ("Team.k3b");
    // Points into the string that file holds and is valid as long as file is, which is to the end
    // of the test.
    const auto* path = file.getFullPathName().toRawUTF8();
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    send (Event::saveBatchList);
    // With 0600 only the owner can read and write the list. Every file that the program makes in
    // its place further down has to have these rights again, and not those that new files get by
    // default.
    ASSERT_EQ (chmod (path, 0600), 0);
    state().setBatchAltered (true);
    rescueBatchList();    // as while the user works

    // He can also take it away.
    ASSERT_TRUE (file.getSiblingFile ("his").create() && file.deleteFile());
    // The file "his" made just before keeps the folder from being empty, as an empty one may be
    // taken for that of a missing drive. The list itself is gone, so its rights can no longer be
    // read from it and must have been remembered.
    state().setBatchAltered (true);
    send (Event::saveBatchList);
    EXPECT_EQ (desktop::FileMode (file).get(), 0600u);

    // Also while the program doesn't run.
    state().setBatchAltered (true);
    rescueBatchList();
    // The copy that is put by has the same contents as the private list, so it may be no more
    // readable than the list is.
    EXPECT_EQ (desktop::FileMode (desktop::Folders::settings().getChildFile ("Unsaved Batch List.k3b")).get(), 0600u);
    ASSERT_TRUE (file.deleteFile());
    panel().removeAllBatchItems();
    // This time the file is deleted between putting by and the start, so the new session never
    // sees it. The save that follows still has to give the new file 0600.
    ProgramStep::runAll (ProgramStep::windowShown);
    send (Event::saveBatchList);
    EXPECT_EQ (desktop::FileMode (file).get(), 0600u);

    // Gives the file to another user, and the -1 leaves its group as it is. Only root may do so,
    // and for others the rest of the test is skipped, after the checks above have run.
    if (chown (path, 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can make files for others.";

    // The file now belongs to somebody else and everybody may read it, so the program may no
    // longer take it for the one it saved. It has to ask, and Cancel leaves the changes unsaved.
    ASSERT_EQ (chmod (path, 0644), 0);
    state().setBatchAltered (true);
    ModalAnswers answers { { ModalAnswers::click ("Cancel") } };
    send (Event::saveBatchList);
    EXPECT_TRUE (state().isBatchAltered());
    leaveBatchList();
}

// Moves the folder away for the length of the start and back again before the save. At the start
// the file can't be compared with anything, and this alone mustn't lead to a question later, as it
// is still the version that the program wrote.
TEST_F (BatchPanel, AListIsSavedUnaskedThoughItsStickWasAwayWhenTheProgramStarted)
{
    const auto stick = test::temporaryFolder().getChildFile ("stick"), away = stick.getSiblingFile ("away");
    const auto file = stick.getChildFile ("Trip.k3b");
    ASSERT_TRUE (stick.createDirectory());
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    send (Event::saveBatchList);
    state().setBatchAltered (true);
    rescueBatchList();

    ASSERT_TRUE (stick.moveFileTo (away));
    panel().removeAllBatchItems();
    ProgramStep::runAll (ProgramStep::windowShown);
    ASSERT_TRUE (away.moveFileTo (stick));

    // No answers are prepared, so the file has to be recognised as the program's own now that it
    // can be seen again.
    send (Event::saveBatchList);
    EXPECT_FALSE (state().isBatchAltered());
    leaveBatchList();
}

// The user keeps it at home, and works on the stick.
TEST_F (BatchPanel, AListWhoseStickIsAwayIsNotTakenForItsEarlierVersion)
{
    // Two files of the same name and contents: one at home and a copy in the folder that serves as
    // the stick. Only the path tells which of them the user works on.
    const auto home = test::temporaryFolder(), stick = home.getChildFile ("stick");
    const auto earlier = home.getChildFile ("Trip.k3b"), file = stick.getChildFile ("Trip.k3b");
    KvDataModel::getInstance()->setBatchListName (earlier.getFullPathName());
    send (Event::saveBatchList);
    ASSERT_TRUE (stick.createDirectory() && earlier.copyFileTo (file));

    auto path = file.getFullPathName();
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    state().setBatchAltered (true);
    rescueBatchList();

    // Starts again while the stick's folder is moved away, so that of the two only the file at
    // home can be found. The list must still belong to the path on the stick, or the next save
    // would replace the version at home.
    panel().removeAllBatchItems();
    ASSERT_TRUE (stick.moveFileTo (home.getChildFile ("away")));
    ProgramStep::runAll (ProgramStep::windowShown);
    EXPECT_EQ (KvDataModel::getInstance()->getBatchListName(), path);
    leaveBatchList();
}

// Perhaps he wants that one to stay as it was.
TEST_F (BatchPanel, TellsWhereTheChangesAreOnceTheUserHasRenamedTheFile)
{
    // The test covers two cases. In the first, the earlier contents lie beside the list under
    // another name, and the message has to tell of both files. In the second, no file nearby has
    // them any more.
    const auto file = test::temporaryFolder().getChildFile ("Trip.k3b"), renamed = file.getSiblingFile ("Journey.k3b");
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    send (Event::saveBatchList);
    ASSERT_TRUE (file.moveFileTo (renamed));
    state().setBatchAltered (true);
    {
        // The list is saved under its former name, since that is the name the program has, and the
        // file that was renamed keeps its contents. The message names it, so that the user can see
        // that there are two now.
        const ModalAnswers answers { { test::saying ("There was no Trip.k3b any more. It was made anew, and has your changes. Journey") } };
        send (Event::saveBatchList);
    }
    EXPECT_TRUE (file.existsAsFile() && ! state().isBatchAltered());

    // The renamed file gets another text, so it can no longer be taken for the former list. The
    // list that is deleted is then just made anew, without a message.
    ASSERT_TRUE (renamed.replaceWithText ("other work") && file.deleteFile());    // then there is nothing to tell
    state().setBatchAltered (true);
    send (Event::saveBatchList);
    EXPECT_TRUE (file.existsAsFile());
    leaveBatchList();
}

// A folder that is empty although the list was saved in it looks like the place where a drive is
// normally mounted. A file written there would be hidden as soon as the drive came back, so the
// save has to be refused with a message.
TEST_F (BatchPanel, IsNotSavedInTheEmptyFolderOfADriveThatIsAway)
{
    const auto file = test::temporaryFolder().getChildFile ("drive/List.k3b");
    ASSERT_TRUE (file.getParentDirectory().createDirectory());
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    send (Event::saveBatchList);
    // The list was the only file in the folder, so deleting it leaves the folder empty. Other
    // tests put a second file there for this reason, where they want the list to be made anew.
    ASSERT_TRUE (file.deleteFile());

    state().setBatchAltered (true);
    ModalAnswers answers { { ModalAnswers::click ("OK") } };
    send (Event::saveBatchList);
    EXPECT_FALSE (file.exists());
    EXPECT_TRUE (state().isBatchAltered());
    EXPECT_FALSE (state().hasBatchBeenSaved());
    leaveBatchList();
}

// The link at home leads to a file in a folder that is then moved away, so it leads nowhere.
// Saving often means putting a new file in the place of the old one, which would here replace the
// link and cut the user off from the list on his drive.
TEST_F (BatchPanel, IsNotSavedInPlaceOfALinkToADriveThatIsAway)
{
    const auto home = test::temporaryFolder(), drive = home.getChildFile ("drive"), file = home.getChildFile ("Trip.k3b");
    ASSERT_TRUE (drive.createDirectory() && drive.getChildFile ("Trip.k3b").create()
                 && drive.getChildFile ("Trip.k3b").createSymbolicLink (file, false) && drive.moveFileTo (home.getChildFile ("away")));
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    state().setBatchAltered (true);
    ModalAnswers answers { { test::saying ("Plug in its drive", "OK") } };
    send (Event::saveBatchList);
    EXPECT_TRUE (file.isSymbolicLink() && state().isBatchAltered());
    leaveBatchList();
}

// Or on the backup of a disk that is found by its place. It can have the same list.
TEST_F (BatchPanel, IsNotSavedOnAnotherStickOfThatName)
{
    // Runs four cases: a drive in the usual place for volumes and one elsewhere, each with and
    // without the list on it when the drives are exchanged.
    for (const auto& place : { desktop::Folders::volumeRoots().getFirst().getChildFile ("USB DISK"), test::unusedOnOtherDrive() })
        for (const bool hasList : { false, true })
        {
            SCOPED_TRACE (place.getFullPathName() + (hasList ? " has the list" : ""));
            test::NamedDrive drive (place);
            const auto link = test::temporaryFolder().getChildFile ("Stick"), file = link.getChildFile ("Trip.k3b");
            // The letter keeps the drive from being empty once the list is deleted. What stops the
            // save has to be that this is another drive, and not that its folder looks unused.
            ASSERT_TRUE (drive.canBeMade && drive.folder.getChildFile ("Letter.odt").create()
                          && drive.folder.createSymbolicLink (link, false));
            KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
            send (Event::saveBatchList);
            ASSERT_TRUE (hasList || file.deleteFile());
            // A save puts a new file in place, which has another identifier. If this one stays the
            // same, nothing was written. Without the list it is the value for a file that doesn't
            // exist, so the same comparison also shows that none was made.
            const auto before = file.getFileIdentifier();
            drive.exchange();

            // The first round saves in the running program, the second after a restart. So the
            // knowledge of which drive is meant must also be in what was put by.
            for (const bool isAfterRestart : { false, true })
            {
                state().setBatchAltered (true);

                if (isAfterRestart)
                {
                    rescueBatchList();
                    panel().removeAllBatchItems();
                    ProgramStep::runAll (ProgramStep::windowShown);
                }

                ModalAnswers answers { { test::saying ("Plug in its drive", "OK") } };
                send (Event::saveBatchList);
                EXPECT_TRUE (file.getFileIdentifier() == before && state().isBatchAltered()) << isAfterRestart;
            }

            // With the first drive back the same save has to go through, and no answers are
            // prepared for it. This shows that the refusals above depended on the drive and have
            // not given up the place for good.
            drive.exchange (test::NamedDrive::first);
            send (Event::saveBatchList);
            EXPECT_TRUE (file.exists() && ! state().isBatchAltered());
        }

    leaveBatchList();
}

// The user wants it to stay as it is, or has opened it in a mail or an archive: such a copy goes soon.
TEST_F (BatchPanel, AListThatIsProtectedOrOnlyACopyIsSavedElsewhere)
{
    const auto list = test::temporaryFolder().getChildFile ("Trip.k3b"), other = desktop::Folders::documents().getChildFile ("Trip.k3b");
    KvDataModel::getInstance()->setBatchListName (list.getFullPathName());
    send (Event::saveBatchList);
    // Index 0 is the list itself, which will be protected. The copies in the folders follow from
    // index 1 on, and copies[1] is used again below.
    std::vector copies { list };

    for (auto* folder : { ".cache/.archive-1", ".var/app/org.example.Mail/cache/tmp", ".claws-mail/mimetmp", ".local/share/Trash/files",
                          ".local/share/mail/attachments/4711", ".config/Mail/files/ab", ".var/app/org.example.Mail/data/mail" })
    {
        const auto home = juce::File::getSpecialLocation (juce::File::userHomeDirectory);
        copies.push_back (home.getChildFile (folder).getChildFile ("Trip.k3b"));
        ASSERT_TRUE (copies.back().getParentDirectory().createDirectory() && list.copyFileTo (copies.back()));
    }

    // Is done only after the copies were made, so that nothing but the folder they lie in speaks
    // against those.
    ASSERT_TRUE (list.setReadOnly (true));

    for (const auto& file : copies)
    {
        const auto before = file.getFileIdentifier();
        KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
        state().setBatchAltered (true);
        // The first answer closes the message that the list can't be saved there, the second
        // accepts the place that the file dialog offers. That has to be the same name in the
        // documents folder, which is what other stands for.
        ModalAnswers answers { { ModalAnswers::click ("OK"), ModalAnswers::click ("Save") } };
        send (Event::saveBatchList);
        EXPECT_EQ (file.getFileIdentifier(), before);
        EXPECT_EQ (KvDataModel::getInstance()->getBatchListName(), other.getFullPathName());
        EXPECT_FALSE (state().isBatchAltered());
        // Frees the name again, so that each round is offered Trip.k3b and isn't asked about
        // replacing the file of the round before.
        EXPECT_TRUE (other.deleteFile());
    }

    // Loads the list from the passing copy and saves it elsewhere, so that the program has known
    // both the old and the new place when it writes the file.
    auto copy = copies[1].getFullPathName();
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &copy);
    ModalAnswers answers { { ModalAnswers::click ("Save") } };
    send (Event::saveBatchListAs);

    // Whoever gets it needn't know where it lay before.
    juce::MemoryBlock saved;
    EXPECT_TRUE (other.loadFileAsData (saved));
    // Takes the bytes with their length, as a list can have zeros in it. Reading it as text up to
    // the first zero could miss a path that comes later.
    const std::string_view text (saved.begin(), saved.getSize());

    for (const auto& file : { list, copies[1] })
        EXPECT_EQ (text.find (file.getParentDirectory().getFullPathName().toStdString()), text.npos);

    EXPECT_TRUE (other.deleteFile());
    leaveBatchList();
}

TEST_F (BatchPanel, AnUnsavedListIsKeptWhenAnotherIsRenderedWithoutTheUser)
{
    // An item that draws its own thumbnail and uses a picture file of the user's. The list that is
    // kept thus has a note of a picture whose contents can change later.
    struct Drawing : TestItemSettings, DrawnItem
    {
        juce::Image drawThumbnail (int) const override    { return { juce::Image::RGB, 8, 8, true }; }
        void forEachOtherPicture (const std::function<void (const juce::File&)>& use) const override    { use (photo); }

        const juce::File photo = test::temporaryFolder().getChildFile ("photo.png");
    };
    const auto kept = desktop::Folders::documents().getChildFile ("Unsaved Batch List (earlier).k3b");
    const auto night = test::temporaryFolder().getChildFile ("Night.k3b");
    // A file left there by an earlier run would take the name, and the kept list might get another
    // one than the message below is expected to tell.
    kept.deleteFile();
    KvDataModel::getInstance()->setBatchListName (night.getFullPathName());
    send (Event::saveBatchList);
    // Is "ABC", the contents of Night.k3b. D is added afterwards and is only in the panel, so it
    // tells the unsaved list from the saved one.
    const auto saved = listed();
    panel().addBatchItem (*makeItem ("D"), false, true);
    auto drawing = std::make_unique<Drawing>();
    const auto photo = drawing->photo;
    ASSERT_TRUE (photo.replaceWithData ("red", 4));
    panel().getBatchListItems().back()->itemSettings = std::move (drawing);
    state().setBatchAltered (true);
    panel().showAs (KvBatchComponent::disc);    // in which he can't open any
    {
        // The first dialog closes without the user, as the render is started by a command, and the
        // second tells where the unsaved list went. Afterwards the panel shows Night.k3b as it was
        // saved, without D.
        const ModalAnswers answers { { test::itEndsByItself, test::saying ("It is kept as " + kept.getFullPathName()) } };
        OpenedDocument::open (night.getFullPathName() + " -r");
    }
    EXPECT_EQ (listed(), saved);

    // It is his own, and so he may change its pictures.
    ASSERT_TRUE (photo.replaceWithData ("green", 6));
    {
        const PicturesOfDocument reading (kept);
        EXPECT_EQ (PicturesOfDocument::find (photo.getFullPathName()), photo.getFullPathName());
        EXPECT_TRUE (reading.getThoseOfUser().isEmpty());
    }
    auto path = kept.getFullPathName();
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    EXPECT_EQ (listed(), saved + "D");
    EXPECT_TRUE (kept.deleteFile());
    leaveBatchList();
}

// The window goes on behind a message, and may draw items of the list that stands there still.
TEST_F (BatchPanel, PicturesOfOtherItemsStayTheirsWhileAListIsOpened)
{
    // The folder Job is copied with its logo, so each list has a logo.png beside it. While the
    // copy is being opened, a search for the logo in Job mustn't be led to the one in Copy.
    const auto former = test::temporaryFolder().getChildFile ("Job/Signs.k3b"), copy = former.getParentDirectory().getSiblingFile ("Copy");
    const auto logo = former.getSiblingFile ("logo.png").getFullPathName();
    ASSERT_TRUE (former.create() && juce::File (logo).create());
    KvDataModel::getInstance()->setBatchListName (former.getFullPathName());
    // Leaves this item out when the list is loaded, which brings the message. During that message
    // the former list still stands in the panel, and that is the moment the test needs.
    panel().getBatchListItems()[0]->productData->volumeName = "Gone";
    send (Event::saveBatchList);
    ASSERT_TRUE (former.getParentDirectory().copyDirectoryTo (copy));

    bool isAsked = false;
    // An answer can be any function that gets the dialog. This one looks up the logo while the
    // message is open, and then hands over to the usual check of the text, which also closes it.
    // isAsked proves that it ran at all.
    const ModalAnswers user { { [&] (juce::Component& dialog)
    {
        isAsked = true;
        EXPECT_EQ (PicturesOfDocument::find (logo), logo);
        test::saying ("One item was left out") (dialog);
    } } };
    auto path = copy.getChildFile ("Signs.k3b").getFullPathName();
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    EXPECT_TRUE (isAsked);
    leaveBatchList();
}

// On a busy machine a drive may seem silent for a moment. The user reads so, and tries again.
static void saveToDriveThatAnswers()
{
    // Closes messages while the save waits for them. A timer can do so because messages are still
    // delivered while a dialog is open.
    struct : juce::Timer
    {
        void timerCallback() override
        {
            if (auto* notice = juce::Component::getCurrentlyModalComponent())
            {
                // Only notices may come here. A Cancel button would mean that the program asks
                // whether to replace the file, which it mustn't do with a file that nobody else
                // has written.
                EXPECT_EQ (test::findComponent (*notice, [] (auto& part) { return part.getName() == "Cancel"; }), nullptr);
                notice->exitModalState (0);
            }
        }
    } reader;
    reader.startTimer (20);
    KvStateManager::getInstance()->setBatchAltered (true);

    // Tries again until the list counts as saved, at most 20 times, so a drive that stays silent
    // leaves the loop with the altered flag set, for the caller's checks to find.
    for (int attempt = 0; attempt < 20 && KvStateManager::getInstance()->isBatchAltered(); ++attempt)
        KvEventHandler::getInstance()->handleEvent (Event::saveBatchList);
}

// Silences the drive in the midst of a save, and then saves and loads again while it is silent.
// Each has to end with a message rather than hang, the list must stay in view, and the file must
// get the changes once the drive answers.
TEST_F (BatchPanel, ADriveThatFallsSilentFreezesNothingAndGetsTheListLater)
{
    const auto file = test::temporaryFolder().getChildFile ("Network drive/List.k3b");
    auto path = file.getFullPathName();
    ASSERT_TRUE (file.getParentDirectory().createDirectory());
    KvDataModel::getInstance()->setBatchListName (path);
    saveToDriveThatAnswers();
    // Serves to notice the late save: the list gets a fourth item, so the file grows when the new
    // version takes its place.
    const auto sizeBefore = file.getSize();

    panel().addBatchItem (*makeItem ("D"), false, true);
    state().setBatchAltered (true);
    fallsSilentWhileWriting = true;
    {
        // Of the four answers, one each closes the notices of the two saves. Loading first asks
        // about the unsaved changes, which is answered with "No", and then reports that the drive
        // doesn't answer.
        ModalAnswers answers { { ModalAnswers::click ("OK"), ModalAnswers::click ("OK"), ModalAnswers::click ("No"),
                                 ModalAnswers::click ("OK") } };
        send (Event::saveBatchList);
        EXPECT_TRUE (state().isBatchAltered());
        send (Event::saveBatchList);
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    }
    EXPECT_EQ (listed(), "ABCD");
    EXPECT_TRUE (test::isDriveSilent);

    test::isDriveSilent = false;
    // Waits for both: the larger file shows that the save held up in fsync() was finished, and the
    // drive has to count as answering again before the next save is tried.
    EXPECT_TRUE (test::pumpUntil ([&] { return file.getSize() > sizeBefore && desktop::answers (file.getParentDirectory()); }));
    saveToDriveThatAnswers();    // nobody else has written the file, so nothing is asked
    EXPECT_FALSE (state().isBatchAltered());
    leaveBatchList();
}

// Loads from a server that sends nothing and gives up waiting. The list in view has to stay whole,
// and the same file has to load normally as soon as the server is quick again.
TEST_F (BatchPanel, AListThatItsServerDoesntSendCanBeGivenUp)
{
    const auto file = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("List.k3b");
    auto path = file.getFullPathName();
    KvDataModel::getInstance()->setBatchListName (path);
    saveToDriveThatAnswers();
    const auto saved = listed();
    panel().addBatchItem (*makeItem ("D"), false, true);
    // D isn't in the file, but the list is marked as saved, so that loading doesn't ask about
    // changes first. The only dialog is then the one for giving up.
    state().setBatchAltered (false);

    test::isServerSlow = true;
    {
        ModalAnswers answers { { ModalAnswers::GivingUp() } };
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    }
    EXPECT_EQ (listed(), saved + "D");

    test::isServerSlow = false;
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    EXPECT_EQ (listed(), saved);
    // The mounted drive is shared by the tests. It is taken back here, so that those that follow
    // don't find their files on it.
    test::mountedDrive = juce::File();
    leaveBatchList();
}

// Gives up waiting for a save. The changes must count as unsaved at that moment, although the
// writing goes on behind and does reach the file when the server recovers.
TEST_F (BatchPanel, AListThatItsServerDoesntWriteHoldsNobodyUp)
{
    const auto file = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("List.k3b");
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    saveToDriveThatAnswers();
    const auto sizeBefore = file.getSize();
    panel().addBatchItem (*makeItem ("D"), false, true);
    state().setBatchAltered (true);

    test::isServerSlow = true;
    {
        ModalAnswers answers { { ModalAnswers::GivingUp(), ModalAnswers::click ("OK") } };
        send (Event::saveBatchList);
    }
    EXPECT_TRUE (state().isBatchAltered());

    test::isServerSlow = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return file.getSize() > sizeBefore; }));
    saveToDriveThatAnswers();    // nobody else has written the file, so nothing is asked
    EXPECT_FALSE (state().isBatchAltered());
    test::mountedDrive = juce::File();
    leaveBatchList();
}

// Someone else writes the file while the user's save is held up. When the drive answers again, the
// save that was held up must give way, and the next one has to ask.
TEST_F (BatchPanel, AListThatComesLateReplacesNobodysWork)
{
    const auto file = test::temporaryFolder().getChildFile ("Network drive/List.k3b"), folder = file.getParentDirectory();
    ASSERT_TRUE (folder.createDirectory());
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    saveToDriveThatAnswers();

    state().setBatchAltered (true);
    fallsSilentWhileWriting = true;
    {
        ModalAnswers answers { { ModalAnswers::click ("OK") } };
        send (Event::saveBatchList);
    }

    // The stream flushes no further than to the system and so never enters the replaced fsync(),
    // which is why this goes through while the drive is silent. It is a temporary, so the file is
    // closed at the end of the statement.
    std::ofstream (file.getFullPathName().toStdString()) << "a colleague's";    // he still reaches the server
    test::isDriveSilent = false;
    // The file that the late save was writing lies beside the list for a while. One file in the
    // folder means that this has been cleared away and only the list is left.
    EXPECT_TRUE (test::pumpUntil ([&] { return desktop::answers (folder) && folder.getNumberOfChildFiles (juce::File::findFiles) == 1; }));

    // It asks now. On a busy machine the drive may seem silent once more.
    bool isAsked = false;

    for (int attempt = 0; attempt < 20 && ! isAsked; ++attempt)
    {
        // Tells the two dialogs apart by their buttons. One with Cancel is the question that the
        // test waits for, and one without is the notice of a silent drive, which is closed before
        // another attempt.
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            isAsked = test::findComponent (dialog, [] (auto& part) { return part.getName() == "Cancel"; }) != nullptr;
            ModalAnswers::click (isAsked ? "Cancel" : "OK") (dialog);
        } } };
        send (Event::saveBatchList);
    }

    EXPECT_TRUE (isAsked);
    EXPECT_EQ (file.loadFileAsString(), "a colleague's");
    EXPECT_TRUE (state().isBatchAltered());
    leaveBatchList();
}

// Goes through the question for an edited item: refused, then accepted with the wish not to be
// asked again. That wish must hold for later edited items, but not for the question about clearing
// the whole list.
TEST_F (BatchPanel, AsksBeforeAnEditedItemGoes)
{
    select ({ 1 });
    panel().getBatchListItems()[1]->edited = true;
    // Sets the preference for the test and restores its former value at the end, even though the
    // dialog changes it in between.
    const juce::ScopedValueSetter<bool> asks (KvUserPreferences::getInstance()->general().notifyOnRemoveEditedItem, true);
    const auto neverAgain = [] (juce::Component& dialog)
    {
        // Sends the notification along, so that whatever listens to the box learns of the change
        // as it would from a click.
        test::find<juce::ToggleButton> (dialog)->setToggleState (true, juce::sendNotification);
        ModalAnswers::click ("OK") (dialog);
    };
    // Goes by turns: Cancel leaves "ABC", and the second takes B and leaves "AC". Deleting C then
    // uses no answer, so the third is left for clearing the list.
    ModalAnswers answers { { ModalAnswers::click ("Cancel"), neverAgain, test::saying ("clear the Batch List", "Cancel") } };

    for (const auto* left : { "ABC", "AC" })
    {
        send (Event::deleteBatchItems);
        EXPECT_EQ (listed(), left);
    }

    send (Event::deleteBatchItems);    // nothing was set for this one
    EXPECT_EQ (listed(), "A");
    send (Event::clearBatch);
    EXPECT_EQ (listed(), "A") << "that is another question";
}

// Both selected items go, though only one of them is edited, so the question has to give the
// number of those that would be lost and not of those with changes.
TEST_F (BatchPanel, SaysHowManyItemsWouldGo)
{
    select ({ 0, 1 });
    panel().getBatchListItems()[1]->edited = true;
    const auto question = test::saying ("these 2 items", "Cancel");
    ModalAnswers answers { { question, question } };
    send (Event::deleteBatchItems);

    // Now the first item is also open on the settings card, where its changes may not have been
    // taken over yet. The question still has to say 2, with no item counted twice or missed.
    panel().editedItem = panel().getBatchListItems()[0];
    state().setActiveWindowState (kSettingsCard);
    send (Event::deleteBatchItems);
    state().setActiveWindowState (kBrowserCard);
    EXPECT_EQ (listed(), "ABC");
}

// Who has switched off that question may have had nothing to lose then.
TEST_F (BatchPanel, AsksBeforeUnsavedWorkGoesWithTheWholeList)
{
    auto& preferences = KvUserPreferences::getInstance()->general();
    // Clearing alone is allowed without a question, while the notice for edited items stays on. As
    // B is edited and the list unsaved, clearing must ask all the same, for all three.
    const juce::ScopedValueSetter<bool> clearsUnasked (preferences.notifyOnClearBatchList, false);
    const juce::ScopedValueSetter<bool> asksForWork (preferences.notifyOnRemoveEditedItem, true);
    const auto question = test::saying ("these 3 items", "Cancel");
    ModalAnswers answers { { question, question } };
    state().setBatchAltered (true);
    panel().getBatchListItems()[1]->edited = true;
    send (Event::clearBatch);
    ASSERT_EQ (listed(), "ABC");

    // Both notices are off from here. An item that is open on the settings card in an unsaved list
    // is still a reason to ask.
    preferences.notifyOnRemoveEditedItem = false;
    panel().editedItem = panel().getBatchListItems()[0];
    state().setActiveWindowState (kSettingsCard);
    send (Event::clearBatch);
    state().setActiveWindowState (kBrowserCard);
    EXPECT_EQ (listed(), "ABC");

    // The counterpart: the notice for edited items is on again and B is still edited, but the list
    // counts as saved. So nothing would be lost, and it goes unasked.
    preferences.notifyOnRemoveEditedItem = true;
    state().setBatchAltered (false);    // all of it is in a file
    send (Event::clearBatch);
    EXPECT_EQ (listed(), "");
}

// With both notices off the unsaved changes alone have to bring a question. Once the list counts
// as saved, the same command empties it without one.
TEST_F (BatchPanel, AsksBeforeAnUnsavedListGoesThoughAllNoticesAreOff)
{
    auto& preferences = KvUserPreferences::getInstance()->general();
    const juce::ScopedValueSetter<bool> clearsUnasked (preferences.notifyOnClearBatchList, false);
    const juce::ScopedValueSetter<bool> removesUnasked (preferences.notifyOnRemoveEditedItem, false);

    // There are two ways to empty the list: the command for it, and deleting while everything is
    // selected. Both must ask the same question, or one would be a way round the other.
    for (const auto clear : { Event::clearBatch, Event::deleteBatchItems })
    {
        state().setBatchAltered (true);
        panel().SelectAllBatchItems();
        const ModalAnswers answers { { test::saying ("changes that aren't saved", "Cancel") } };
        send (clear);
        EXPECT_EQ (listed(), "ABC");
    }

    state().setBatchAltered (false);
    send (Event::clearBatch);
    EXPECT_EQ (listed(), "");
}

// To find them again takes as long as before, though nothing was set for them.
TEST_F (BatchPanel, AsksBeforeManyGatheredItemsGo)
{
    auto& asksForMany = KvUserPreferences::getInstance()->general().notifyOnClearBatchList;
    const juce::ScopedValueSetter<bool> asks (asksForMany, true);

    for (auto* id : { "D", "E", "F", "G" })
        panel().addBatchItem (*makeItem (id), false, true);

    state().setBatchAltered (true);
    // Six of seven items bring the question although none was edited. Two go without one, from
    // "ABCDEFG" to "CDEFG". The number from which it asks lies somewhere between.
    select ({ 0, 1, 2, 3, 4, 5 });
    ModalAnswers answers { { test::saying ("these 6 items", "Cancel") } };
    send (Event::deleteBatchItems);
    EXPECT_EQ (listed(), "ABCDEFG");

    select ({ 0, 1 });
    send (Event::deleteBatchItems);
    EXPECT_EQ (listed(), "CDEFG") << "a few are soon there again";
}

// Nothing tells what was set for them, and a list that was put by isn't in a file.
TEST_F (BatchPanel, AsksBeforeAnItemGoesThatCameWithAList)
{
    // Brings the three items back through a restart, so that they come from a list and weren't
    // added by hand. None is marked as edited, and a single one is deleted, yet this has to ask.
    state().setBatchAltered (true);
    rescueBatchList();
    panel().removeAllBatchItems();
    ProgramStep::runAll (ProgramStep::windowShown);
    ASSERT_EQ (listed(), "ABC");
    select ({ 0 });
    ModalAnswers answers { { ModalAnswers::click ("Cancel") } };
    send (Event::deleteBatchItems);
    EXPECT_EQ (listed(), "ABC");
    leaveBatchList();
}

// Once the list is empty its file name must be forgotten as well. Otherwise the items added next
// would be saved over the former list.
TEST_F (BatchPanel, AListThatIsBegunAnewHasNoFileYet)
{
    for (const auto clear : { Event::clearBatch, Event::deleteBatchItems })
    {
        KvDataModel::getInstance()->setBatchListName ("/nowhere/Before.k3b");
        // Gives each round something to delete: the first has "ABCD", and the second only this
        // one, as the round before has emptied the list.
        panel().addBatchItem (*makeItem ("D"), false, true);
        panel().SelectAllBatchItems();
        ModalAnswers answers { { ModalAnswers::click ("OK") } };
        send (clear);
        EXPECT_EQ (KvDataModel::getInstance()->getBatchListName(), "");
    }
}

// Registers a draft file and empties the list in two steps. After B has gone the draft must still
// exist, as other items may use it, and it goes with the last ones.
TEST_F (BatchPanel, DraftsStayUntilNoItemIsLeft)
{
    const auto draft = test::temporaryFolder().getChildFile ("draft");
    ASSERT_TRUE (draft.create());
    DraftPresetMonitor::AddFiles (draft);
    select ({ 1 });
    send (Event::deleteBatchItems);
    EXPECT_TRUE (draft.exists());

    ModalAnswers answers { { ModalAnswers::click ("OK") } };
    panel().SelectAllBatchItems();
    send (Event::deleteBatchItems);
    EXPECT_FALSE (draft.exists());
}

// The gloss is drawn for a cell, but the picture belongs to the item. A juce::Image is only a
// handle to shared pixels, so drawing on a plain copy of it would also change the original.
TEST_F (BatchPanel, GlossLiesOnItsOwnPicturesOnly)
{
    const juce::ScopedValueSetter<bool> gloss (KvUserPreferences::getInstance()->general().applyGlassEffectToBatchImage, true);
    auto& item = *panel().getBatchListItems()[0];
    auto& shared = item.getBatchImages()->image;
    shared = juce::Image (juce::Image::RGB, 8, 6, true);

    // The first size is that of the picture itself, where no scaling makes a new image and the
    // pixels could most easily be shared. The next is smaller, and the last gives no size at all.
    for (const auto& [width, height] : { std::pair (8, 6), std::pair (4, 3), std::pair (-1, -1) })
    {
        item.changeBatchListItemImage (width, height, true);
        // The picture is black, so any brightness in the item's image comes from the gloss, and
        // any in the shared one would be gloss that went astray.
        EXPECT_GT (item.batchListImage.getPixelAt (1, 0).getBrightness(), 0.2f) << width;
        EXPECT_EQ (shared.getPixelAt (1, 0), juce::Colours::black) << width;
    }
}

TEST_F (BatchPanel, OutputFolders)
{
    // Has a folder for each form in which a still can be written, and renderType says which of
    // them counts.
    struct StillOutput : TestOutputSettings, StillOutputValues {};

    auto made = std::make_unique<StillOutput>();
    auto& output = *made;
    output.saveLocation = "/pictures";
    output.vectorLocation = "/vectors";
    // With this form it is vectorLocation that is shown and changed, and saveLocation has to stay
    // as it is.
    output.renderType = kCopyVectors;
    panel().getBatchListItems()[1]->outputSettings = std::move (made);
    select ({ 1 });
    state().setBatchAltered (false);

    // The folder that an item has is no change.
    juce::Component window;
    KvChooseLocationContentComp chooser (panel());
    window.addChildComponent (chooser);
    auto& button = dynamic_cast<juce::Button&> (*test::findComponent (chooser, [] (auto& c) { return c.getName() == "Apply"; }));
    // Calls what the button does directly, so that the result is there at once and no message has
    // to be delivered first.
    const auto apply = [&] { button.onClick(); };
    apply();
    EXPECT_FALSE (state().isBatchAltered());
    test::find<juce::ComboBox> (chooser)->setText ("/new");
    // Taken back so that the check below shows that applying the new folder has set it, and not
    // something earlier.
    panel().getBatchListItems()[1]->edited = false;
    apply();
    EXPECT_TRUE (state().isBatchAltered());
    EXPECT_TRUE (panel().getBatchListItems()[1]->edited) << "he is asked before others' settings replace it";
    // Checks two strings at once: vectorLocation is now "/new", and saveLocation still
    // "/pictures". Had both been changed, this would read "/new/new".
    EXPECT_EQ (output.vectorLocation + output.saveLocation, "/new/pictures");

    // One for all is meant for each form in which an item can be written.
    panel().setOutputLocationToAllItems ("/all");

    // Goes through the forms one by one, since each reads its folder from a value of its own, and
    // a form that was forgotten would still give its former one.
    for (auto form : { kCopyVectors, kCopyDocument, kRenderPicture })
    {
        output.renderType = form;
        EXPECT_EQ (getOutputLocation (output), "/all");
    }
}

// Drags the third item to the top and back to the end, which covers a move in either direction.
// The window gets a fixed size, so that the distances in pixels fit the cells.
TEST_F (BatchPanel, DraggedItemsTakeTheirNewPlace)
{
    window().setSize (1200, 800);
    // Two cells of 152 pixels up from cell 2 is the place of cell 0, so C goes before the others.
    test::dragTo (grid().getCell (2), { 40, 40 }, { 40, 40 - 2 * 152 });
    EXPECT_EQ (listed(), "CAB");
    auto* container = juce::DragAndDropContainer::findParentDragContainerFor (&panel());
    // The first drag has to have ended completely before another can begin.
    EXPECT_TRUE (test::pumpUntil ([=] { return ! container->isDragAndDropActive(); }));
    test::dragTo (grid().getCell (0), { 40, 40 }, { 40, 300 + 100 });
    EXPECT_EQ (listed(), "ABC");
}

// Follows the field for a name through its life: typing at once, a change of layout, a second F2,
// Return, Escape twice, and a name that is changed elsewhere while the field is open.
TEST_F (BatchPanel, ItemsAreRenamedInPlace)
{
    struct NamedByItself : TestOutputSettings, NamedAfterText {};
    window().setSize (1200, 800);
    select ({ 0 });
    // Refers to the item's own pointer, so the next assignment replaces the settings within the
    // item, and later reads through it see the current ones.
    auto& output = panel().getBatchListItems()[0]->outputSettings;
    output = std::make_unique<NamedByItself>();
    panel().keyPressed (juce::KeyPress (juce::KeyPress::F2Key));
    auto* editor = test::find<juce::TextEditor> (grid().getCell (0));
    ASSERT_NE (editor, nullptr);
    // Types before any posted message was delivered. What the field still has to do when it gets
    // the focus, such as selecting its text, mustn't wipe out these letters.
    editor->insertTextAtCaret ("Opening/../Titles: 1? ");
    test::pumpPosted();
    EXPECT_EQ (editor->getText(), "Opening/../Titles: 1? ") << "typed as soon as the field was there";
    // A new size lays out the cells again, which mustn't close the field. Nor may a second F2
    // replace it: the same editor has to be there, with its text.
    panel().setSize (panel().getWidth() - 20, panel().getHeight());
    panel().keyPressed (juce::KeyPress (juce::KeyPress::F2Key));    // by who isn't sure that the first one counted
    ASSERT_EQ (test::find<juce::TextEditor> (grid().getCell (0)), editor);
    editor->keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
    test::pumpPosted();
    // The typed text becomes a file name: the slashes, the colon and the question mark go, and so
    // does the space at the end. "Opening/../Titles: 1? " thus gives "Opening..Titles 1", which
    // can't lead into another folder.
    EXPECT_EQ (output->saveName, "Opening..Titles 1");
    EXPECT_FALSE (dynamic_cast<NamedByItself&> (*output).autoName) << "the user's name stays";
    EXPECT_EQ (test::find<juce::TextEditor> (grid().getCell (0)), nullptr);
    EXPECT_EQ (juce::Component::getCurrentlyFocusedComponent(), &grid()) << "for the next item";

    panel().keyPressed (juce::KeyPress (juce::KeyPress::F2Key));
    editor = test::find<juce::TextEditor> (grid().getCell (0));
    ASSERT_NE (editor, nullptr);
    editor->insertTextAtCaret ("Other");

    // Both keys reach the same editor before posted messages are delivered, so it must still exist
    // after the first one has ended the input. It may only be deleted later.
    for (int i = 0; i < 2; ++i)    // in a hurry
        editor->keyPressed (juce::KeyPress (juce::KeyPress::escapeKey));

    test::pumpPosted();
    EXPECT_EQ (output->saveName, "Opening..Titles 1");
    EXPECT_EQ (test::find<juce::TextEditor> (grid().getCell (0)), nullptr);

    // The field is open with the old name, and nothing is typed in it. Taking over the settings
    // mustn't write that text back over the name that was set in the meantime.
    panel().keyPressed (juce::KeyPress (juce::KeyPress::F2Key));
    output->saveName = "Elsewhere";    // typed on the settings card
    takeEditedSettings();
    EXPECT_EQ (output->saveName, "Elsewhere");
}

// A stranger's list can have names of many megabytes.
TEST_F (BatchPanel, ShowsTheStartOfAnEndlessName)
{
    auto& item = *panel().getBatchListItems()[0];
    item.productData->itemName = String::repeatedString ("A", 10000);
    // Without a name for the file the field starts with the item's name, which is the one of 10000
    // letters. Only the first CatalogLimits::lettersOfName of them may get into the editor.
    item.outputSettings->saveName = {};
    auto& cell = static_cast<KvBatchItemCell&> (grid().getCell (0));
    cell.editName();
    auto* editor = test::find<juce::TextEditor> (cell);
    ASSERT_NE (editor, nullptr);
    EXPECT_EQ (editor->getText().length(), CatalogLimits::lettersOfName);
    editor->onEscapeKey();
    test::pumpPosted();
}

// A menu hands the focus back when it closes, which can come after the field was opened and take
// the focus from it. So the test checks the focus once everything has settled, and not only that
// the field is there.
TEST_F (BatchPanel, ANameCanBeTypedAtOnceAfterRenameWasChosenInTheMenu)
{
    window().setSize (1200, 800);
    window().toFront (true);
    select ({ 0 });
    app->anotherInstanceStarted ({});    // like the start itself, this looks for documents a moment later: with none, the menu stays
    ModalAnswers answers { { [] (juce::Component& menu)
    {
        for (int key : { juce::KeyPress::downKey, juce::KeyPress::downKey, juce::KeyPress::returnKey })    // "Edit" comes first
            menu.keyPressed (juce::KeyPress (key));
    } } };
    static_cast<KvBatchItemCell&> (grid().getCell (0)).onMenu();
    EXPECT_TRUE (test::pumpUntil ([] { return test::find<juce::TextEditor> (grid().getCell (0)) != nullptr; }));
    // The condition is never met, so this just delivers messages for the given time.
    test::pumpUntil ([] { return false; }, 200);    // what the window system has still to say about the focus
    EXPECT_NE (dynamic_cast<juce::TextEditor*> (juce::Component::getCurrentlyFocusedComponent()), nullptr);
}

TEST_F (BatchPanel, EditsTheItemWhoseMenuIsOpen)
{
    window().setSize (1200, 800);
    // Replaces a step of the settings card by one that does nothing, for this test only.
    const juce::ScopedValueSetter<std::function<void()>> card (state().unbindSettingsPanels, [] {});
    // All three are selected, but the menu is opened on the last. The item to be edited has to be
    // that one and not the first of the selection.
    select ({ 0, 1, 2 });
    ModalAnswers answers { { [] (juce::Component& menu)
    {
        for (int key : { juce::KeyPress::downKey, juce::KeyPress::returnKey })
            menu.keyPressed (juce::KeyPress (key));
    } } };
    static_cast<KvBatchItemCell&> (grid().getCell (2)).onMenu();
    EXPECT_TRUE (test::pumpUntil ([] { return panel().editedItem == panel().getBatchListItems()[2]; }));
}

// Each picture takes more than a second, so loading all three in one go would freeze the window.
// One may be loaded at once, and the others have to follow between messages.
TEST_F (BatchPanel, LargePicturesOfAPageComeOneByOne)
{
    struct LargePicture : TestBatchImages
    {
        void loadImages (KvBatchItemDS& item) override
        {
            // Keeps the processor busy until the clock for work has gone on by 1.1 seconds, so
            // that this counts as work and not as mere waiting.
            for (const auto end = desktop::secondsOfWork() + 1.1; desktop::secondsOfWork() < end;) {}
            TestBatchImages::loadImages (item);
        }
    };

    window().setSize (1200, 800);
    const auto items = panel().getBatchListItems();
    const auto countLoaded = [&] { return std::ranges::count_if (items, [] (auto* i) { return i->getBatchImages()->image.isValid(); }); };

    for (auto* item : items)
        item->setBatchImages (std::make_unique<LargePicture>());

    panel().itemsChanged();
    // Is checked before any message is delivered, so it shows what itemsChanged() does by itself.
    // The wait below then lets the other two come.
    EXPECT_EQ (countLoaded(), 1);
    EXPECT_TRUE (test::pumpUntil ([&] { return countLoaded() == 3; }));
}

TEST_F (BatchPanel, PicturesThatTakeTooLongInAllWaitUntilTheyAreSeen)
{
    struct SlowPicture : TestBatchImages
    {
        void loadImages (KvBatchItemDS& item) override
        {
            for (const auto end = desktop::secondsOfWork() + 0.02; desktop::secondsOfWork() < end;) {}
            TestBatchImages::loadImages (item);
        }
    };

    const auto items = panel().getBatchListItems();
    const auto countLoaded = [&] { return std::ranges::count_if (items, [] (auto* i) { return i->getBatchImages()->image.isValid(); }); };

    for (auto* item : items)
        item->setBatchImages (std::make_unique<SlowPicture>());

    // The limit of 0.01 seconds is used up by the first picture, which takes 0.02. So one is
    // loaded in spite of the limit and the others are left, until the panel loads what it shows.
    loadThumbnails (items, 0.01);
    EXPECT_EQ (countLoaded(), 1);
    panel().loadThumbnails();
    EXPECT_EQ (countLoaded(), 3);
}

namespace
{
    // Settings whose thumbnail is drawn from them and is 8 pixels wide. The loaded test pictures
    // are 4 wide, so the width tells which of the two an item has. A copy is simply a new object,
    // as there is nothing in it that differs.
    struct DrawnSettings : KvVideoItemSettings, DrawnItem
    {
        DrawnSettings()
        {
            createComposition();
            previewState = 1;
        }

        juce::Image drawThumbnail (int) const override                                { return { juce::Image::RGB, 8, 8, true }; }
        void setPreviewPath (const KvProductData&) override {}
        std::unique_ptr<KvItemSettings> createCopy() const override                   { return std::make_unique<DrawnSettings>(); }
        std::unique_ptr<KvItemSettings> createItemSettingsObject() const override     { return createCopy(); }
        void applyDefaultSettings (ProductTypes) override {}
        bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override { return false; }
        void applySettingsToAll (KvBatchItemDS&, KvBatchItemDS&) override {}
        KvItemSettings& operator= (const KvItemSettings&) override                    { return *this; }
        bool readSettingsFromFile (juce::InputStream&, String&, bool, ProductTypes) override    { return false; }

        bool writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* data) const override
        {
            // Writes what ordinary test settings write, so that a list with these items can be
            // read again.
            return TestItemSettings().writeSettingsToFile (out, full, data);
        }
    };
}

// "Apply to all" can change thousands, and each can have a film that takes seconds.
TEST_F (BatchPanel, SettingsForWhichThereIsNoTimeAreDrawnWhenTheyAreSeen)
{
    const juce::ScopedValueSetter<bool> showsSettings (KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon, true);
    const auto items = panel().getBatchListItems();
    const auto folder = test::temporaryFolder();
    const auto file = folder.getChildFile ("List.k3b").getFullPathName();
    auto early = folder.getChildFile ("Early.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (file);

    // Loads the picture from before the change, 4 wide, and then marks it as out of date, as
    // applying settings to all would.
    for (auto* item : items)
    {
        item->itemSettings = std::make_unique<DrawnSettings>();
        item->getBatchImages()->loadImages (*item);
        item->imageChanged = true;
    }

    // Saves the list and reads the file back, so it shows what another session would get. A width
    // of 0 means that the file has no picture for the item.
    const auto widthsInFile = [&]
    {
        send (Event::saveBatchList);
        juce::FileInputStream in { juce::File (file) };
        KvBatchItems stored;
        EXPECT_TRUE (KvBatchItemDS::readBatchFromFile (stored, in));
        std::vector<int> widths;

        for (auto* item : stored)
            widths.push_back (item->getBatchImages()->image.getWidth());

        return widths;
    };

    {
        // There is no time left at all here, so nothing is drawn and all items are returned as
        // still to be done. The file has to leave their pictures out, as the ones at hand show the
        // former settings.
        const media::Patience isOver (media::Patience::in (0));
        EXPECT_EQ (panel().updateThumbnails(), items);
        EXPECT_EQ (widthsInFile(), (std::vector { 0, 0, 0 }));
    }

    EXPECT_EQ (items[0]->getBatchImages()->image.getWidth(), 4) << "it is shown meanwhile";
    // Keeps a list without pictures. The file itself is saved again below, with them.
    ASSERT_TRUE (juce::File (file).copyFileTo (juce::File (early)));

    // Gives the panel a size, so that cells come into view and draw their items one after another.
    // From then on the file has the new pictures, 8 wide.
    window().setSize (1200, 800);
    EXPECT_TRUE (test::pumpUntil ([&] { return std::ranges::none_of (items, &KvBatchItemDS::imageChanged); }));
    EXPECT_EQ (widthsInFile(), (std::vector { 8, 8, 8 }));

    // Items that come without a picture have to be marked as still to be drawn, or they would stay
    // empty when they are seen.
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &early);
    EXPECT_TRUE (std::ranges::all_of (panel().getBatchListItems(), &KvBatchItemDS::imageChanged));
}

// Looks of others can have parts that grow as they are written.
TEST_F (BatchPanel, AListThatCouldNotBeOpenedAgainLeavesTheFormerOne)
{
    struct DeepLook : DrawnSettings
    {
        bool writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* data) const override
        {
            // Writes a document of 200 elements, one within the other, ahead of the ordinary
            // settings. It can be written, but reading such a list is refused, so the save has to
            // find that out before it replaces the file.
            RecordWriter (out).document (juce::String::repeatedString ("<a>", 200) + juce::String::repeatedString ("</a>", 200));
            return DrawnSettings::writeSettingsToFile (out, full, data);
        }
    };

    const auto file = test::temporaryFolder().getChildFile ("List.k3b");
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    send (Event::saveBatchList);
    juce::MemoryBlock before, now;
    ASSERT_TRUE (file.loadFileAsData (before));

    auto& item = *panel().getBatchListItems().front();
    item.itemSettings = std::make_unique<DeepLook>();
    KvStateManager::getInstance()->setBatchAltered (true);

    {
        ModalAnswers answers { { test::saying ("has become too large to be opened again", "OK") } };
        send (Event::saveBatchList);
    }

    // The file has to be the same byte for byte: the former list can still be opened, which the
    // new one could not.
    EXPECT_TRUE (file.loadFileAsData (now) && now == before);
    EXPECT_TRUE (KvStateManager::getInstance()->isBatchAltered());

    // He may not save for hours.
    {
        bool isTold = false;
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            isTold = true;
            test::saying ("would be lost if the session ended now") (dialog);
        } } };
        // Starts the regular putting by, which meets the same item. As it can't keep the list
        // either, the user has to be told without having saved again. The wait also lasts until
        // the message is closed.
        ProgramStep::runAll (ProgramStep::windowShown);
        EXPECT_TRUE (test::pumpUntil ([&] { return isTold && juce::Component::getCurrentlyModalComponent() == nullptr; }, 30000));
    }

    item.itemSettings = std::make_unique<DrawnSettings>();
    send (Event::saveBatchList);
    // Needed because loadFileAsData() adds to what a block holds already. Without it the
    // comparison would differ in any case and prove nothing.
    now.reset();
    EXPECT_TRUE (file.loadFileAsData (now) && now != before);
    leaveBatchList();
}

// A list of others can claim any size for a canvas, and a large one may find too little memory.
TEST_F (BatchPanel, ItemsKeepTheirPictureWhenTheNextCannotBeDrawn)
{
    struct LargeCanvas : DrawnSettings
    {
        juce::Image drawThumbnail (int) const override    { throw std::bad_alloc(); }
    };

    auto& item = *panel().getBatchListItems()[0];
    item.getBatchImages()->loadImages (item);
    item.itemSettings = std::make_unique<LargeCanvas>();
    item.imageChanged = true;
    // The exception mustn't get out of the drawing. The item counts as dealt with and keeps the
    // picture it had, 4 wide.
    EXPECT_TRUE (updateThumbnail (item));
    EXPECT_EQ (item.getBatchImages()->image.getWidth(), 4);
}

static juce::File makePictureOfDisc (int side)
{
    const auto picture = juce::File (Utilities::getProductSpecificFolder()).getChildFile ("Swoopets/disc_7.png");
    picture.getParentDirectory().createDirectory();
    // A juce::FileOutputStream goes on at the end of a file that exists, so a picture from an
    // earlier test has to go first.
    picture.deleteFile();
    juce::Image red (juce::Image::RGB, side, side, false);
    red.clear (red.getBounds(), juce::Colours::red);
    juce::FileOutputStream out (picture);
    EXPECT_TRUE (juce::PNGImageFormat().writeImageToStream (red, out));
    return picture;
}

// A stranger's volume can have thousands, and a large picture that would be decoded and kept for each.
TEST_F (BatchPanel, DiscsOfAVolumeShareOnePicture)
{
    const auto file = makePictureOfDisc (2500);
    auto& item = *panel().getBatchListItems()[0];
    item.productData->volumeNumber = 7;
    item.productData->discId = "A";
    KvDiscItemCell first (item);
    // Takes the file away between the two cells. The second can then only show red if it uses the
    // picture that the first has read.
    ASSERT_TRUE (file.deleteFile());
    KvDiscItemCell second (item);

    for (auto* cell : { &first, &second })
    {
        cell->setSize (164, 124);
        // Looks at a point in the middle of the width and well inside the picture, so it sees
        // neither the edge nor the text of the cell.
        EXPECT_EQ (cell->createComponentSnapshot (cell->getLocalBounds()).getPixelAt (82, 40), juce::Colours::red);
    }

    test::pumpPosted();
}

TEST_F (BatchPanel, DiscsShowThePictureThatTheirVolumeBrought)
{
    window().setSize (1200, 800);
    makePictureOfDisc (80);

    for (auto* item : panel().getBatchListItems())
    {
        // Only A belongs to volume 7, for which there is a picture. B and C belong to volume 8,
        // which has none, so the second disc mustn't show red.
        item->productData->volumeNumber = item->productData->itemId == "A" ? 7 : 8;
        item->productData->discId = item->productData->itemId;
    }

    panel().discViewClicked();

    for (int disc = 0; disc < 2; ++disc)
    {
        auto& cell = grid().getCell (disc);
        const auto shown = cell.createComponentSnapshot (cell.getLocalBounds());
        EXPECT_EQ (shown.getPixelAt (cell.getWidth() / 2, 40) == juce::Colours::red, disc == 0);
    }

    panel().largeViewClicked();
}

TEST_F (BatchPanel, AnUnsavedListOutlastsSessionsUntilItIsSavedOrGivenUp)
{
    const auto folder = test::temporaryFolder();
    // Plays the next start: without items, without changes and without a name, as a new process
    // begins. What it returns can only come from what was put by.
    const auto nextSession = []
    {
        panel().removeAllBatchItems();
        state().setBatchAltered (false);
        KvDataModel::getInstance()->setBatchListName ({});
        ProgramStep::runAll (ProgramStep::windowShown);
        return listed();
    };

    // Adds the given items to those that are there and puts the list by. With an empty list of ids
    // it puts by just what the panel has.
    const auto rescue = [] (std::initializer_list<const char*> ids)
    {
        for (auto* id : ids)
            panel().addBatchItem (*makeItem (id), false, true);

        state().setBatchAltered (true);
        rescueBatchList();
    };

    const auto mine = folder.getChildFile ("Mine.k3b").getFullPathName();
    ASSERT_TRUE (juce::File (mine).create());
    KvDataModel::getInstance()->setBatchListName (mine);
    rescue ({});

    // The list has to come back twice though nothing is put by in between, so starting mustn't use
    // up the copy. Its file name and the altered flag come back with it.
    for (int session = 0; session < 2; ++session)    // the first is killed
    {
        EXPECT_EQ (nextSession(), "ABC");
        EXPECT_TRUE (state().isBatchAltered());
        EXPECT_EQ (KvDataModel::getInstance()->getBatchListName(), mine);
    }

    // Before the next start he puts yesterday's copy in its place.
    const juce::File list (mine);
    ASSERT_TRUE (list.replaceWithText ("of yesterday")
                 && list.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (1)));
    // An older file in the place of the list doesn't hold the user's changes, so the list must
    // still come back, and saving it then has to ask.
    EXPECT_EQ (nextSession(), "ABC");

    for (const auto* answer : { "Cancel", "No" })
    {
        const ModalAnswers answers { { test::saying ("Mine.k3b was changed", answer) } };
        send (Event::saveBatchList);
        EXPECT_EQ (list.loadFileAsString() == "of yesterday", answer == juce::String ("Cancel"));
    }

    // The answer "No" above has saved the list, so nothing is put by any more and the next start
    // finds an empty panel.
    EXPECT_EQ (nextSession(), "");

    rescue ({ "D", "E" });
    const auto leftByEarlierVersion = desktop::Folders::settings().getChildFile ("Unsaved Batch List.txt");
    // The text file names Mine.k3b, but the list that is put by now was never saved. The name
    // mustn't be joined to it, which would lead its next save over another list.
    ASSERT_TRUE (leftByEarlierVersion.replaceWithText (mine));
    EXPECT_EQ (nextSession(), "DE");
    EXPECT_EQ (KvDataModel::getInstance()->getBatchListName(), "") << "saving would replace that list";
    leaveBatchList();
    rescueBatchList();    // as the window goes
    EXPECT_EQ (nextSession(), "");

    // One that ended the program twice while it was loaded doesn't end the next start too. Once may have been the user's doing.
    rescue ({ "F" });
    const auto failedStarts = desktop::Folders::settings().getChildFile ("Unsaved Batch List.loading");
    // The length of this text is the number of starts that didn't get through loading. With one
    // the list is loaded once more, with two it is set aside in the documents folder with a
    // message.
    ASSERT_TRUE (failedStarts.replaceWithText ("x"));
    EXPECT_EQ (nextSession(), "F");
    ASSERT_TRUE (failedStarts.replaceWithText ("xx"));
    {
        ModalAnswers answers { { ModalAnswers::click ("OK") } };
        EXPECT_EQ (nextSession(), "");
    }
    // The message came once, and the list has been moved away, so the next start neither loads it
    // nor tells of it again. It can still be opened by hand, as the lines below show.
    EXPECT_EQ (nextSession(), "");
    auto kept = desktop::Folders::documents().getChildFile ("Unsaved Batch List (earlier).k3b").getFullPathName();
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &kept);
    EXPECT_EQ (listed(), "F");
}

// Earlier versions noted the name alone, beside the list. Both can have come with somebody else's settings, and name a list of the user's.
TEST_F (BatchPanel, AnUnsavedListReplacesNoneUnaskedOfWhichItKnowsTheNameAlone)
{
    const auto users = test::temporaryFolder().getChildFile ("Gala.k3b");
    const auto putBy = desktop::Folders::settings().getChildFile ("Unsaved Batch List.k3b");
    // Makes the state that such a version leaves: a list without any note of its file, and beside
    // it a text file of the same name with just the path. Nothing says which version of Gala.k3b
    // the list came from.
    ASSERT_TRUE (users.replaceWithText ("the user's") && StoredBatchList (panel().getBatchListItems(), {}, { true }).writeTo (putBy)
                  && putBy.withFileExtension ("txt").replaceWithText (users.getFullPathName()));
    panel().removeAllBatchItems();
    KvDataModel::getInstance()->setBatchListName ({});
    ProgramStep::runAll (ProgramStep::windowShown);
    EXPECT_EQ (listed(), "ABC");

    // The list takes the name over but has to ask before the first save. Cancel keeps the user's
    // text, and only "No" lets it be replaced.
    for (const auto* answer : { "Cancel", "No" })
    {
        const ModalAnswers answers { { test::saying ("Gala.k3b was changed", answer) } };
        send (Event::saveBatchList);
        EXPECT_EQ (users.loadFileAsString() == "the user's", answer == String ("Cancel"));
    }

    leaveBatchList();
}

// Both have the same file, as one has sent it to the other, who takes over his settings. These can be an earlier version's.
TEST_F (BatchPanel, AColleaguesChangesAreNotSavedUnaskedOverTheUsersOwnList)
{
    const auto users = test::temporaryFolder().getChildFile ("Gala.k3b"), settings = desktop::Folders::settings();
    const auto putBy = settings.getChildFile ("Unsaved Batch List.k3b"), origin = settings.getChildFile ("Origin.txt");
    const auto mark = " " + desktop::folderOrigin::markOf (settings);
    KvDataModel::getInstance()->setBatchListName (users.getFullPathName());
    send (Event::saveBatchList);

    // Four cases. A foreign mark asks. No mark asks if the settings folder is noted as coming from
    // elsewhere, and doesn't if there is no such note. With a null pointer the right mark stays in
    // the list, and then the note about the folder makes no difference.
    struct { const char* markThere; bool isFromElsewhere, asks; } cases[] { { " 0123456789abcdef", false, true }, { "", true, true },
                                                                            { "", false, false }, { nullptr, true, false } };

    for (const auto& c : cases)
    {
        SCOPED_TRACE (&c - cases);
        state().setBatchAltered (true);
        rescueBatchList();
        juce::MemoryBlock list;
        ASSERT_TRUE (putBy.loadFileAsData (list));
        std::string text (list.begin(), list.end());
        // Looks for the last occurrence, so that the same characters further up in the list, among
        // the items, aren't taken for it.
        const auto place = text.rfind (mark.toStdString());
        ASSERT_NE (place, text.npos);

        if (c.markThere != nullptr)
            text.replace (place, (size_t) mark.length(), c.markThere);

        // Is written back as bytes with their length, since the text is a whole list and may have
        // zeros in it. The note about the folder is only made in the cases that want it.
        ASSERT_TRUE (putBy.replaceWithData (text.data(), text.size())
                      && (! c.isFromElsewhere || desktop::folderOrigin::note (settings, desktop::folderOrigin::fromElsewhere)));
        panel().removeAllBatchItems();
        KvDataModel::getInstance()->setBatchListName ({});
        ProgramStep::runAll (ProgramStep::windowShown);
        EXPECT_EQ (listed(), "ABC");
        {
            const ModalAnswers answers (c.asks ? std::vector { test::saying ("Gala.k3b was changed", "No") }
                                               : std::vector<ModalAnswers::Answer>());
            send (Event::saveBatchList);
        }
        EXPECT_FALSE (state().isBatchAltered());
        // Removes the note again, as it would otherwise count in the next case too.
        origin.deleteFile();
    }

    leaveBatchList();
}

// As after a power cut that has damaged the catalog. The panel has nothing of it to write back.
TEST_F (BatchPanel, AnUnsavedListIsKeptWholeWhileItsProductsAreMissing)
{
    const auto findKept = []
    {
        return desktop::Folders::documents().findChildFiles (juce::File::findFiles, false, "Unsaved Batch List (earlier)*.k3b");
    };

    // The last part counts the files with this name and expects one, so those of earlier runs have
    // to go first.
    for (const auto& earlier : findKept())
        earlier.deleteFile();

    // Puts the list by, starts again, and expects one message with the given text.
    const auto startAgain = [&] (const char* told)
    {
        state().setBatchAltered (true);
        rescueBatchList();
        panel().removeAllBatchItems();
        ModalAnswers answers { { test::saying (told) } };
        ProgramStep::runAll (ProgramStep::windowShown);
    };

    // As long as something of the list can be shown, the panel holds the missing item and saves it
    // along with the rest. So no separate copy is made.
    panel().getBatchListItems()[0]->productData->volumeName = "Gone";
    startAgain ("One item was left out");
    EXPECT_EQ (panel().getBatchListCount(), 2);
    EXPECT_TRUE (findKept().isEmpty());    // the panel writes it back with the others

    for (auto* item : panel().getBatchListItems())
        item->productData->volumeName = "Gone";

    // Now nothing can be shown, and the panel would have no reason to write the list again. The
    // whole list is therefore moved to the documents folder, and the message names the file.
    startAgain ("(earlier).k3b");
    EXPECT_EQ (listed(), "");
    leaveBatchList();
    rescueBatchList();

    const auto kept = findKept();
    ASSERT_EQ (kept.size(), 1);
    juce::FileInputStream in (kept[0]);
    KvBatchItems items;
    LeftOutItems leftOut;
    EXPECT_TRUE (KvBatchItemDS::readBatchFromFile (items, in, &leftOut));
    // All three are there: the two that went missing now and the one that was left out at the
    // start before. So an item that was left out is also put by again.
    EXPECT_EQ (leftOut.items.size(), 3u);
    kept[0].deleteFile();
}

// Leaves out A and C because their volume is missing, and brings them back between the others when
// it is there again: "BDE" becomes "ABCDE".
TEST_F (BatchPanel, ItemsComeBackWhenTheirProductIsInstalled)
{
    for (auto* id : { "D", "E" })
        panel().addBatchItem (*makeItem (id), false, true);

    for (size_t gone : { 0, 2 })
        panel().getBatchListItems()[gone]->productData->volumeName = "Gone";

    state().setBatchAltered (true);
    rescueBatchList();
    panel().removeAllBatchItems();
    ModalAnswers answers { { test::saying ("2 items were left out"), ModalAnswers::click ("Cancel") } };
    ProgramStep::runAll (ProgramStep::windowShown);
    EXPECT_EQ (listed(), "BDE");

    // The notice is off and every item in view is selected. It must ask nonetheless, since the two
    // that aren't shown would go as well, without the user having seen them.
    const juce::ScopedValueSetter<bool> doesNotWantToBeAsked (KvUserPreferences::getInstance()->general().notifyOnClearBatchList, false);
    panel().SelectAllBatchItems();
    send (Event::deleteBatchItems);    // the others would go unseen
    EXPECT_EQ (listed(), "BDE");

    {
        // Names another volume as the missing one, so "Gone" counts as installed within this
        // block. The items are then looked for without the list being opened again.
        const juce::ScopedValueSetter<String> installed (TestProductData::missingVolume, "Other");
        Utilities::showItemsInstalledSince();
    }

    EXPECT_EQ (listed(), "ABCDE");
    EXPECT_TRUE (panel().getLeftOutItems().items.empty());
    leaveBatchList();
}

// Another machine has another one under the same name, or the user installs it later.
TEST_F (BatchPanel, ItemsOfAnotherEditionOfADownloadAreTold)
{
    const juce::File file = test::temporaryFolder().getChildFile ("Signs.k3b");
    // Notes a package as installed with a digest of its contents. Noting the same name with
    // another digest is what makes another edition of it.
    const auto install = [&] (const char* digest) { ASSERT_TRUE (InstalledPackage::note ("Harbour.tzd", file, digest)); };
    // Opens the list and expects exactly the messages given, in their order. An empty list means
    // that nothing may be told.
    const auto load = [&] (std::vector<const char*> told)
    {
        std::vector<ModalAnswers::Answer> answers;
        std::ranges::transform (told, std::back_inserter (answers), [] (auto* text) { return test::saying (text); });
        const ModalAnswers given (std::move (answers));
        auto path = file.getFullPathName();
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    };
    const auto widthOfPicture = [] { return panel().getBatchListItems()[0]->getBatchImages()->image.getWidth(); };
    constexpr auto areOthers = "was saved with other editions of these";
    constexpr int width = 9;

    const auto installOther = [&] (const char* digest) { ASSERT_TRUE (InstalledPackage::note ("Forest.tzd", file, digest)); };
    installOther ("oaks");
    install ("sans");
    panel().getBatchListItems()[1]->productData->qffFileName = "Forest.tzd";
    auto& item = *panel().getBatchListItems()[0];
    item.productData->qffFileName = "Harbour.tzd";
    // The width of 9 occurs nowhere else, so it shows whether the item still has the picture from
    // the file or a newly loaded one.
    item.getBatchImages()->image = juce::Image (juce::Image::RGB, width, width, true);
    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    send (Event::saveBatchList);
    load ({});
    EXPECT_EQ (widthOfPicture(), width);

    // The same name now has other contents, so the user is told and the stored picture is no
    // longer used. The second load is silent, as he has been told of this edition.
    install ("serif");
    load ({ areOthers });
    EXPECT_NE (widthOfPicture(), width) << "of the former letters";
    load ({});    // he knows

    // So does a list that he saves now, with an item that isn't shown when it is opened.
    panel().getBatchListItems()[0]->productData->volumeName = "Gone";
    state().setBatchAltered (true);
    send (Event::saveBatchList);
    load ({ "One item was left out" });
    // The list is saved once more while A is left out, so the note about A's edition must be
    // passed on without the item being in view. When another edition is installed and A comes
    // back, the user is told then.
    state().setBatchAltered (true);
    send (Event::saveBatchList);
    install ("sans");

    {
        const juce::ScopedValueSetter<String> installed (TestProductData::missingVolume, "Other");
        const ModalAnswers given { { test::saying (areOthers) } };
        Utilities::showItemsInstalledSince();
    }

    EXPECT_EQ (listed(), "ABC");

    // What comes, changes or goes beside it is no reason to tell him again.
    const juce::ScopedValueSetter<String> installed (TestProductData::missingVolume, "Other");
    load ({});
    // Only the Forest package has changed since, so the message may name that one alone. After it
    // has been forgotten there is nothing to compare with, and nothing is told.
    installOther ("pines");
    load ({ "now:\n\nForest.tzd" });
    load ({});
    InstalledPackage::forget ("Forest.tzd");
    load ({});
    leaveBatchList();
    // The notes of installed packages outlive the list, so both are removed for the tests that
    // follow.
    InstalledPackage::forget ("Harbour.tzd");
}

TEST_F (BatchPanel, ItemsOfAnotherEditionOfAVolumeAreTold)
{
    // Product data whose previews lie in a folder of the test's own, so that it can replace or
    // delete a preview and thereby make another edition of the volume.
    struct Installed : TestProductData
    {
        void getPreviewsInstallPath (String& path, PlayOption& play) const override
        {
            path = folder.getFullPathName();
            play = kPreviewsInstalled;
        }

        const juce::File folder = test::temporaryFolder();
    };
    auto data = std::make_unique<Installed>();
    data->productType = kSwoopets;
    data->itemId = "A";
    data->volumeName = "Loops";
    const auto preview = data->folder.getChildFile (data->getPreviewFileName()), list = data->folder.getChildFile ("Trip.k3b");
    ASSERT_TRUE (preview.replaceWithText ("blue") && list.replaceWithText ("list"));

    KvBatchItems items;
    items.add (makeItem ("A").release())->productData = std::move (data);
    const auto saved = PicturesOfDocument::linesOf (findEditionsOf ({ items.begin(), items.end() }));
    // Goes the way that opening a list takes, with the notes saved above. It returns the text for
    // the user, which is empty if there is nothing new to tell.
    const auto tell = [&] { return takeOtherEditions (list, PicturesOfDocument (list, list, saved), items); };
    EXPECT_EQ (tell(), "");
    ASSERT_TRUE (preview.replaceWithText ("orange"));
    EXPECT_TRUE (tell().endsWith ("\n\nLoops"));
    EXPECT_EQ (tell(), "") << "he knows";

    // Without the preview there is no edition to find. The saved note must still be recognised as
    // belonging to an item of the list, so that it is written again, and is only dropped if no
    // item has that origin.
    ASSERT_TRUE (preview.deleteFile());    // while its drive is away, the list keeps the note
    EXPECT_TRUE (findEditionsOf ({ items.begin(), items.end() }).empty());
    EXPECT_TRUE (isEditionOfAny (saved[0], originsOf ({ items.begin(), items.end() })));
    EXPECT_FALSE (isEditionOfAny (saved[0], {}));
}

// A long one has a line for each item's preview.
TEST_F (BatchPanel, AListOfManyEditionsIsSavedAtOnce)
{
    constexpr int most = 19000, longestSeconds = 1;
    const auto file = test::temporaryFolder().getChildFile ("Long.k3b");
    PicturesOfDocument::Editions editions;

    for (int i = 0; i < most; ++i)
        editions["Volume\t" + String (i) + ".mov"] = "1";

    KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
    send (Event::saveBatchList);
    // Treats the panel's list as one that came from this file with all these notes, so that the
    // next save has to go through each of them.
    continueBatchList (file, file.getLastModificationTime(), file.getSize(), {}, {}, PicturesOfDocument::linesOf (editions));
    state().setBatchAltered (true);
    const auto start = std::clock();    // of all threads
    send (Event::saveBatchList);
    // Comparing each of the 19000 lines with every item or line would take far longer than this,
    // so the limit notices if the effort grows with the square of the number.
    EXPECT_LT (std::clock() - start, longestSeconds * CLOCKS_PER_SEC);

    // Every edition is changed, so all of them have to be reported as different. This also proves
    // that the quick save has left none of the lines out.
    for (auto& [name, itsContents] : editions)
        itsContents = "2";

    EXPECT_EQ (PicturesOfDocument (file).findOtherEditions (editions), editions);
    leaveBatchList();
}

TEST_F (BatchPanel, AnItemThatCannotBeReadDoesNotKeepOthersFromComingBack)
{
    KvBatchItems stored, shown;
    stored.add (makeItem ("X").release())->productData->volumeName = "Gone";
    juce::MemoryOutputStream list;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (stored, list));
    LeftOutItems leftOut;
    // The stream reads from the memory of list without a copy of its own, so list has to stay as
    // it is while the stream is used.
    juce::MemoryInputStream in (list.getData(), list.getDataSize(), false);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (shown, in, &leftOut));
    // Puts a record that nothing can read before X, and moves X to place 1 behind it. If the first
    // failure ended the search, X wouldn't come back.
    leftOut.items.insert (leftOut.items.begin(), { 0, juce::MemoryBlock ("unreadable", 10) });
    leftOut.items.back().place = 1;
    panel().addLoadedItems (shown, std::move (leftOut), { true });

    const juce::ScopedValueSetter<String> installed (TestProductData::missingVolume, "Other");
    Utilities::showItemsInstalledSince();
    EXPECT_TRUE (listed().contains ("X")) << listed();
    // The record that can't be read stays among those left out, with its ten bytes unchanged, so a
    // later save can still write it.
    ASSERT_EQ (panel().getLeftOutItems().items.size(), 1u);
    EXPECT_EQ (panel().getLeftOutItems().items[0].record, juce::MemoryBlock ("unreadable", 10));
    leaveBatchList();
}

// Where a stranger's list wants the files is no place for the user's, and he hasn't seen it.
TEST_F (BatchPanel, UnseenItemsOfAStrangersListStayHisOverARestart)
{
    KvBatchItems stored, shown;
    stored.add (makeItem ("X").release())->productData->volumeName = "Gone";
    juce::MemoryOutputStream list;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (stored, list));

    // Runs once for a list of the user's own and once for a stranger's. Whose the unseen items are
    // must be the same after the restart, so it has to be stored with them.
    for (const bool isOfUser : { true, false })
    {
        LeftOutItems leftOut;
        juce::MemoryInputStream in (list.getData(), list.getDataSize(), false);
        ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (shown, in, &leftOut));
        panel().addBatchItem (*makeItem ("A"), false, true);
        panel().addLoadedItems (shown, std::move (leftOut), { isOfUser });
        state().setBatchAltered (true);
        rescueBatchList();
        panel().removeAllBatchItems();

        const ModalAnswers answers { { test::saying ("One item was left out") } };
        ProgramStep::runAll (ProgramStep::windowShown);
        EXPECT_EQ (panel().areLeftOutItemsOfUser(), isOfUser);
        // Empties the panel and gives up what was put by, so that the second round starts without
        // a trace of the first.
        panel().removeAllBatchItems();
        leaveBatchList();
        rescueBatchList();
    }
}

// Reads the list that is put by, in the way a start would, and gives the number of items that can
// be shown. It is 0 if there is no such file or it can't be read, so tests can ask repeatedly
// while the file comes and goes.
static int countRescued()
{
    juce::FileInputStream in (desktop::Folders::settings().getChildFile ("Unsaved Batch List.k3b"));
    KvBatchItems items;
    return in.openedOk() && KvBatchItemDS::readBatchFromFile (items, in) ? items.size() : 0;
}

TEST_F (BatchPanel, AnUnsavedListOutlastsAProgramThatIsKilled)
{
    // Starts the regular putting by. The test never calls rescueBatchList(), as a program that is
    // killed has no chance to.
    ProgramStep::runAll (ProgramStep::windowShown);

    for (const auto* added : { "D", "E" })
    {
        panel().addBatchItem (*makeItem (added), false, true);
        state().setBatchAltered (true);
        // Waits until the file has as many items as the panel, 4 and then 5. The second round
        // shows that a later change is put by as well, and not only the first.
        EXPECT_TRUE (test::pumpUntil ([&] { return countRescued() == panel().getBatchListCount(); }, 20000));
    }

    panel().removeAllBatchItems();
    ProgramStep::runAll (ProgramStep::windowShown);
    EXPECT_EQ (listed(), "ABCDE");

    // Who looks for his list may find that file, and open it.
    auto putBy = desktop::Folders::settings().getChildFile ("Unsaved Batch List.k3b").getFullPathName();
    // Opening the copy that belongs to the current list mustn't replace that list or make the copy
    // its file. Whatever is answered to the question about saving, items, altered flag and copy
    // stay.
    ModalAnswers answers { { ModalAnswers::click ("No") } };
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &putBy);
    EXPECT_EQ (listed(), "ABCDE");
    EXPECT_TRUE (state().isBatchAltered());
    EXPECT_TRUE (juce::File (putBy).existsAsFile());
    leaveBatchList();
}

// Renders fill drives, and a session that ends from outside asks nobody.
TEST_F (BatchPanel, AnUnsavedListThatCanNotBePutByIsToldOfAndTriedAgain)
{
    constexpr int moreThanThereIsRoomFor = 2000;
    panel().getBatchListItems()[0]->productData->itemId = String::repeatedString ("A", moreThanThereIsRoomFor);
    ProgramStep::runAll (ProgramStep::windowShown);
    state().setBatchAltered (true);
    {
        const FullDrive full;
        bool isTold = false;
        // Notes that the message came before closing it. The wait outside needs both, the message
        // seen and no dialog left open, as the full drive ends with the block.
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            isTold = true;
            test::saying ("can't be put by") (dialog);
        } } };
        EXPECT_TRUE (test::pumpUntil ([&] { return isTold && juce::Component::getCurrentlyModalComponent() == nullptr; }, 30000));
        EXPECT_EQ (countRescued(), 0);
    }
    // Nothing is altered or saved in between, so the program has to try again on its own once
    // there is room.
    EXPECT_TRUE (test::pumpUntil ([] { return countRescued() == 3; }, 30000)) << "there is room again";
    leaveBatchList();
}

TEST_F (BatchPanel, ALongListIsWrittenWhileTheUserGoesOn)
{
    const auto folder = test::temporaryFolder();
    auto path = folder.getChildFile ("Long.k3b").getFullPathName();
    state().setBatchAltered (true);
    rescueBatchList();
    panel().removeAllBatchItems();
    ProgramStep::runAll (ProgramStep::windowShown);
    auto& longest = panel().getBatchListItems()[0]->getBatchImages()->image;
    // An image of 2000 by 1500 takes long enough to be written that the save goes on after the
    // event has returned.
    longest = juce::Image (juce::Image::ARGB, 2000, 1500, true);
    KvDataModel::getInstance()->setBatchListName (path);
    state().setBatchAltered (true);

    send (Event::saveBatchList);
    EXPECT_FALSE (state().isBatchAltered());
    // The save took the list as it was when the event came. This change mustn't get into the file,
    // nor may the end of the save remove the copy that has it.
    panel().getBatchListItems()[1]->productData->itemId = "X";    // too late for the file
    state().setBatchAltered (true);
    rescueBatchList();
    EXPECT_TRUE (finishSavingBatchList());
    EXPECT_EQ (countRescued(), 3);    // with the change, which is nowhere else
    {
        ModalAnswers answers { { ModalAnswers::click ("No") } };
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    }
    // The file was saved before the change, so the second item is B again and not X.
    EXPECT_EQ (listed(), "ABC");
    EXPECT_EQ (panel().getBatchListItems()[0]->getBatchImages()->image.getWidth(), 2000);

    // The user learns of a failure later, and the list is unsaved again.
    const auto blocked = folder.getChildFile ("Long.k3b/Mine.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (blocked);
    send (Event::saveBatchList);
    // Is set up only after the event, since the save returns at once and the failure is told while
    // messages are delivered. The altered flag is then set again, though it had been cleared when
    // the writing began.
    ModalAnswers answers { { ModalAnswers::click ("OK") } };
    EXPECT_TRUE (test::pumpUntil ([] { return state().isBatchAltered(); }));
    EXPECT_FALSE (finishSavingBatchList() && state().hasBatchBeenSaved());
    EXPECT_EQ (listed(), "ABC");
}

// It was changed while it was being written, or its drive had fallen silent.
TEST_F (BatchPanel, AListThatWasSavedBesideItsPutByCopyKnowsItsFileAfterACrash)
{
    const auto putBy = desktop::Folders::settings().getChildFile ("Unsaved Batch List.k3b");
    const auto folder = test::temporaryFolder().getChildFile ("Network drive");
    ASSERT_TRUE (folder.createDirectory());
    KvDataModel::getInstance()->setBatchListName (folder.getChildFile ("List.k3b").getFullPathName());
    ProgramStep::runAll (ProgramStep::windowShown);
    saveToDriveThatAnswers();

    // In the first round the list is small, so the save waits for the drive and gives up with a
    // message. In the second a large picture has it written in the background, and no message
    // comes.
    for (const bool comesLate : { true, false })
    {
        panel().addBatchItem (*makeItem ("D"), false, true);
        const auto expected = listed();

        if (! comesLate)    // so nobody waits for it
            panel().getBatchListItems()[0]->getBatchImages()->image = juce::Image (juce::Image::ARGB, 2000, 1500, true);

        fallsSilentWhileWriting = true;
        {
            ModalAnswers answers (comesLate ? std::vector { ModalAnswers::click ("OK") } : std::vector<ModalAnswers::Answer>());
            send (Event::saveBatchList);
        }
        // Makes the program put the list by while the file's new version is still held up, so that
        // copy can only know the former version.
        state().setBatchAltered (true);
        EXPECT_TRUE (test::pumpUntil ([&] { return putBy.existsAsFile(); }, 30000));
        const auto before = putBy.getFileIdentifier();
        test::isDriveSilent = false;
        // Once the late save is through, the copy has to be written again, which its new
        // identifier shows. Only then does it know the version of the file that is there now, and
        // the start below would otherwise lead to a question.
        EXPECT_TRUE (test::pumpUntil ([&] { return ! isBatchListBeingWritten() && putBy.getFileIdentifier() != before; }, 30000));

        panel().removeAllBatchItems();
        ProgramStep::runAll (ProgramStep::windowShown);
        EXPECT_EQ (listed(), expected);
        saveToDriveThatAnswers();    // nobody else has written the file, so nothing is asked
        EXPECT_FALSE (state().isBatchAltered());
    }

    leaveBatchList();
}

// The user leaves the first one as it was, and goes on while the other is being written.
TEST_F (BatchPanel, AListThatWasSavedUnderAnotherNameDoesNotComeBackUnderTheFirst)
{
    const auto folder = test::temporaryFolder();
    KvDataModel::getInstance()->setBatchListName (folder.getChildFile ("First.k3b").getFullPathName());
    state().setBatchAltered (true);
    rescueBatchList();
    panel().removeAllBatchItems();
    ProgramStep::runAll (ProgramStep::windowShown);
    panel().getBatchListItems()[0]->getBatchImages()->image = juce::Image (juce::Image::ARGB, 2000, 1500, true);
    KvDataModel::getInstance()->setBatchListName (folder.getChildFile ("Other.k3b").getFullPathName());

    // Saves under the second name while the copy that is put by still belongs to First.k3b, and
    // marks the list as altered before the writing has ended.
    send (Event::saveBatchList);
    state().setBatchAltered (true);
    EXPECT_TRUE (finishSavingBatchList());
    // The copy with the first name must be gone as soon as the list is in the other file. After a
    // crash it would otherwise come back and be saved over First.k3b.
    EXPECT_EQ (countRescued(), 0);
    leaveBatchList();
}

// What is added next would go into its file.
TEST_F (BatchPanel, AListOfWhichNothingCanBeShownIsNotOpened)
{
    auto path = test::temporaryFolder().getChildFile ("List.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (path);

    // All three items are left out when the list is loaded. It is refused as a whole then, so D
    // stays in view and the file name stays empty.
    for (auto* item : panel().getBatchListItems())
        item->productData->volumeName = "Gone";

    send (Event::saveBatchList);
    panel().removeAllBatchItems();
    KvDataModel::getInstance()->setBatchListName ({});
    panel().addBatchItem (*makeItem ("D"), false, true);

    const ModalAnswers answers { { test::saying ("nothing of it can be shown") } };
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    EXPECT_EQ (listed(), "D");
    EXPECT_EQ (KvDataModel::getInstance()->getBatchListName(), "");
}

TEST_F (BatchPanel, AListThatCannotBeReadLeavesTheOneInView)
{
    const auto folder = test::temporaryFolder();
    auto saved = folder.getChildFile ("List.k3b").getFullPathName(), broken = folder.getChildFile ("Broken.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (saved);
    // Saves from the view of discs, which shows no items of the list. The file must have the items
    // nonetheless, as loading it at the end proves.
    panel().discViewClicked();    // the view shows discs, the list has its items
    EXPECT_FALSE (ProgramState::get().batchTakesItems);
    send (Event::saveBatchList);
    panel().largeViewClicked();
    EXPECT_TRUE (ProgramState::get().batchTakesItems);
    ASSERT_TRUE (juce::File (saved).existsAsFile());

    juce::MemoryBlock list;
    juce::File (saved).loadFileAsData (list);
    // Cuts the file in half, so that it begins as a proper list and fails somewhere on the way.
    list.setSize (list.getSize() / 2);
    juce::File (broken).replaceWithData (list.getData(), list.getSize());

    select ({ 0 });
    send (Event::deleteBatchItems);
    {
        // "No" leaves the unsaved deletion of A aside, and OK closes the message that the list
        // can't be read. Since nothing has replaced the list, "BC" and the former file name must
        // both still be there.
        ModalAnswers answers { { ModalAnswers::click ("No"), ModalAnswers::click ("OK") } };
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &broken);
    }
    EXPECT_EQ (listed(), "BC");
    EXPECT_EQ (KvDataModel::getInstance()->getBatchListName(), saved);

    ModalAnswers answers { { ModalAnswers::click ("No") } };
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &saved);
    EXPECT_EQ (listed(), "ABC");
    EXPECT_FALSE (state().isBatchAltered());
}

// In lists of earlier versions nothing tells where the next item begins.
TEST_F (BatchPanel, AListOpensUpToAnItemThatCannotBeRead)
{
    const auto file = test::temporaryFolder().getChildFile ("Old.k3b");
    juce::MemoryOutputStream list;
    ItemLengths::List lengths;
    ASSERT_TRUE (StoredBatchList (panel().getBatchListItems()).writeTo (list, &lengths));
    // The records of the items come last at this moment, so the length of the last one leads back
    // to its start. This has to be worked out before the note of the place is added behind them in
    // the next line.
    const auto startOfLast = list.getDataSize() - (size_t) lengths.back();
    ASSERT_TRUE (PicturesOfDocument::notePlace (list, file, {}, {}, {}));
    auto spoiled = list.getMemoryBlock();
    spoiled[startOfLast] = 0x7f;    // of no line
    ASSERT_TRUE (file.replaceWithData (spoiled.getData(), spoiled.getSize()));
    auto path = file.getFullPathName();

    {
        const ModalAnswers answers { { test::saying ("Item 3 in Old.k3b can't be read") } };
        KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    }

    // The items before the damaged one are shown, and the third can't be. Saving under the old
    // name would lose it for good, so the program asks for a name, and after Cancel the file still
    // has its bytes.
    EXPECT_EQ (listed(), "AB");
    const ModalAnswers answers { { ModalAnswers::click ("Cancel") } };    // it asks for a name
    send (Event::saveBatchList);
    juce::MemoryBlock now;
    file.loadFileAsData (now);
    EXPECT_EQ (now, spoiled);
    leaveBatchList();
}

TEST_F (BatchPanel, TheUserReadsWhatAListLeavesOutBeforeItTakesThePlaceOfTheOther)
{
    auto path = test::temporaryFolder().getChildFile ("List.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (path);
    panel().getBatchListItems()[1]->productData->volumeName = "Gone";
    send (Event::saveBatchList);

    // The answer runs while the message is open and finds the former list still in view. Only when
    // the message is closed does the loaded one take its place, "AC" without B.
    ModalAnswers answers { { [] (auto& dialog)
    {
        EXPECT_EQ (listed(), "ABC");
        test::saying ("One item was left out of the batch list") (dialog);
    } } };
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    EXPECT_EQ (listed(), "AC");
}
