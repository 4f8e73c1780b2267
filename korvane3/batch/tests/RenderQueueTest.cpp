/*
 * Runs the render queue from the user's command to the last message, with a renderer that writes
 * small text files in place of films. The fixture installs a product line whose facade hands out
 * that renderer, and an item's id decides on which thread it is rendered and whether it fails,
 * hangs or lacks its source. A typical test adds items, lines up one answer for each dialog in the
 * order they appear, and sends the render event. The run is over when that returns, so files are
 * counted right after it. Some flags are static and outlast a test.
 */
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/CheckBeforeRender.h>
#include <korvane3/batch/KvItemRenderer.h>
#include <korvane3/batch/OutputLocationDialog.h>
#include <korvane3/batch/RenderCompleteDialog.h>
#include <korvane3/batch/RenderProgressWindow.h>
#include <korvane3/batch/RenderQueue.h>
#include <korvane3/batch/RenderTroubles.h>
#include <korvane3/batch/RendersLeftBehind.h>
#include <korvane3/batch/uncalled/KvRenderedItemProductData.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/shell/tests/TestProgram.h>
#include <kit/ProductNumbers.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/Dialogs.h>
#include <testkit/NamedDrive.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/ProgressDialog.h>

using juce::File;
using juce::String;
using test::ModalAnswers;

namespace
{
    // Writes what the item is called, on the queue's thread or, for items named "M...", on the message thread a little later.
    struct TestRenderer : KvItemRenderer, juce::Timer
    {
        bool renderItem (KvBatchItemDS& toRender) override
        {
            item = &toRender;

            // "M endless" gets no timer and so never finishes: only a cancel ends it.
            if (! item->productData->canRenderInChildThread() && item->productData->itemId != "M endless")
                startTimer (1);

            // For an "M..." item false is no failure yet. Its result comes later from
            // timerCallback() through continueRenderingProcess().
            return item->productData->canRenderInChildThread() && write();
        }

        void timerCallback() override
        {
            // Each start is for one item only; without this the timer would write the same item
            // again.
            stopTimer();
            auto* window = progressWindow;
            const bool isWritten = write();
            window->continueRenderingProcess (isWritten, isWritten ? String() : String ("Rendering failed due to low disk space."));
        }

        bool write()
        {
            // Fails before any file is made. On the queue's thread no reason goes with it, which
            // the user reads as an unexpected error; on the message thread timerCallback() adds
            // the one about disk space.
            if (item->productData->itemId.contains ("full"))
                return false;

            if (item->productData->itemId == "silent")
            {
                // Raises the flag and then hangs in the queue's thread like a drive that doesn't
                // answer. The test lowers the flag when the drive is to come back, and the file is
                // written after that.
                test::isDriveSilent = true;
                test::waitForDrive();
            }

            // Set anew for each item, because one renderer serves them all and the notice of M5
            // would otherwise stick to the items after it.
            notice = item->productData->itemId == "M5" ? "M5 has no matte." : "";
            const auto wanted = File (item->outputSettings->saveLocation).getChildFile (item->outputSettings->saveName);
            // The tests call nearly all their items "Clip", so each needs a free name or it would
            // overwrite the one before.
            output = getUniqueOutputFilename (wanted.getFullPathName(), ".txt");
            reportProgress (0.5);
            return File (output).replaceWithText (item->productData->itemId);
        }

        // A timer still running would write the file after the cancel.
        void CancelledRendering() override        { stopTimer(); }
        String GetOutputFilePath() override       { return output; }

        // Not owned. It is used again after renderItem() has returned for "M..." items, so the
        // item must live until the timer has fired or was stopped.
        KvBatchItemDS* item = nullptr;
        String output;
    };

    struct RenderedData : TestProductData
    {
        using TestProductData::TestProductData;
        // A copy made as plain TestProductData would lose the rule below, and "M..." items would
        // no longer be told apart.
        std::unique_ptr<KvProductData> createCopy() const override    { return std::make_unique<RenderedData> (*this); }
        bool canRenderInChildThread() const override                  { return ! itemId.startsWith ("M"); }
    };

    struct RenderingFacade : TestFacade
    {
        using TestFacade::TestFacade;

        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<RenderingFacade> (line.type, line.facadeName);
        }

        KvItemRenderer* getItemRenderer() override                           { return &renderer; }

        std::optional<String> sourceRoot (KvBatchItemDS& item) override
        {
            const auto folder = test::temporaryFolder();    // that stands for the item's disc
            const auto source = folder.getChildFile (item.productData->itemId + ".mov");

            // The folder is always there, but an item with "missing" in its id has no source file
            // in it until the disc is complete.
            if (isDiscComplete || ! item.productData->itemId.contains ("missing"))
                source.create();

            return folder.getFullPathName();
        }

        TestRenderer renderer;
        // Static, since the factory makes the facade and the tests don't hold it. Once true it
        // stays so over the end of a test, until a test sets it to false.
        inline static bool isDiscComplete = false;
    };

    struct RenderQueue : Program
    {
        RenderQueue()
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kSwoopets, RenderingFacade::create) });
        }

        ~RenderQueue()
        {
            EXPECT_TRUE (test::pumpUntil (forgetRendersLeftBehind));    // they use the line's renderer
            KvFacadeFactory::setLines ({});
        }

        void add (const String& id, const File& folder, ProductTypes type = kSwoopets)
        {
            auto item = makeItem (id);
            auto data = std::make_unique<RenderedData> (type);
            // The fixture knows only the line of kSwoopets, so an item of another type is one that
            // no renderer can be found for.
            data->productType = data->itemProductType = type;
            data->itemId = id;
            data->productName = "Swoopets";
            data->volumeName = "Loops";
            item->productData = std::move (data);
            item->outputSettings->saveName = "Clip";
            item->outputSettings->saveLocation = folder.getFullPathName();
            KvBatchComponent::getPanel()->addBatchItem (*item, true, false);
        }

        static String getList (juce::Component& dialog)
        {
            auto* list = test::find<juce::TextEditor> (dialog);
            // An empty text stands for a dialog without a list, so that a check for a reason fails
            // with a message instead of a crash.
            return list != nullptr ? list->getText() : String();
        }

        File folder = test::temporaryFolder();
    };

    // Has just a size and a length, enough for the queue to judge how much work an item would be.
    // Nothing of such a film is really rendered.
    struct ClipOfDays : KvVideoItemSettings
    {
        ClipOfDays (int width, int height, double frames)
        {
            createComposition();
            composition->width = width;
            composition->height = height;
            // The out point lies at the end, so the whole length counts.
            composition->duration = outPoint = frames;
        }

        std::unique_ptr<KvItemSettings> createCopy() const override
        {
            return std::make_unique<ClipOfDays> (composition->width, composition->height, composition->duration);
        }

        std::unique_ptr<KvItemSettings> createItemSettingsObject() const override     { return createCopy(); }
        void applyDefaultSettings (ProductTypes) override {}
        bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override { return false; }
        void applySettingsToAll (KvBatchItemDS&, KvBatchItemDS&) override {}
        KvItemSettings& operator= (const KvItemSettings&) override                    { return *this; }
        bool readSettingsFromFile (juce::InputStream&, String&, bool, ProductTypes) override            { return false; }
        bool writeSettingsToFile (juce::OutputStream&, bool, const KvProductData*) const override       { return true; }
    };
}

TEST_F (RenderQueue, WhatCannotBeRenderedIsReportedAndTheRestIsThereWithoutHarmToOtherFiles)
{
    const auto usersFile = folder.getChildFile ("Clip.txt"), missing = folder.getChildFile ("Gone");
    usersFile.replaceWithText ("the user's");
    int good = 0;

    for (int i = 0; i < 50; ++i)
    {
        const auto number = String (i);

        // Of every ten items, numbers 2, 4, 6 and 8 fail, each in its own way, and the other six
        // are good, the odd ones on the message thread. Fifty items make 30 good ones and 5 of
        // each failure.
        switch (i % 10)
        {
            case 2:     add ("missing" + number, folder); break;
            case 4:     add ("folder" + number, missing); break;
            // 6, 26 and 46 fail on the queue's thread, 16 and 36 on the message thread, so both
            // ways of reporting a failure are taken.
            case 6:     add (i % 20 == 6 ? "full" + number : "Mfull" + number, folder); break;
            case 8:     add ("product" + number, folder, kPlugIns); break;
            default:    add ((i % 2 == 1 ? "M" : "") + number, folder); ++good;
        }
    }

    String before, after;
    {
        // The answers follow the dialogs: what is known to fail before the start, the progress,
        // what failed on the way, what still fails after the second try, and the end.
        ModalAnswers answers { { [&] (auto& dialog)
                                 {
                                     before = getList (dialog);
                                     ModalAnswers::click ("Render Anyway") (dialog);
                                 },
                                 [] (auto& dialog) { EXPECT_NE (dynamic_cast<KvCMDialog*> (&dialog), nullptr); },    // it goes on by itself
                                 [&] (auto& dialog)
                                 {
                                     after = getList (dialog);
                                     // The disc has to be complete before the click, so that the
                                     // second try finds the five missing sources.
                                     RenderingFacade::isDiscComplete = true;
                                     ModalAnswers::click ("Try Again") (dialog);
                                 },
                                 ModalAnswers::click ("OK"),    // what is left can't be helped
                                 [] (auto& dialog)
                                 {
                                     const auto says = [] (auto& c) { return c.getDescription().contains ("M5 has no matte."); };
                                     EXPECT_TRUE (test::findComponent (dialog, says) != nullptr);
                                     test::renderComplete (dialog);
                                 } } };
        send (Event::renderAll);
    }

    // Missing folders and unknown products are found before the start and must not be told again
    // afterwards. Items with the same reason share an entry that names four and counts the rest:
    // five items make "and 1 more".
    for (auto* reason : { "Gone selected for rendering Loops: folder4, folder14, folder24, folder34 and 1 more does not exist",
                          "product8, product18, product28, product38 and 1 more: Rendering failed. Korvane does not know" })
        EXPECT_TRUE (before.contains (reason) && ! after.contains (reason)) << reason << "\n" << before << "\n" << after;

    // These come to light only while rendering, so the first list can't have them yet.
    for (auto* reason : { "Please Insert Swoopets : Loops", "Rendering failed due to low disk space.",
                          "Rendering failed due to an unexpected error." })
        EXPECT_TRUE (after.contains (reason) && ! before.contains (reason)) << reason << "\n" << before << "\n" << after;

    // Every item wants to be Clip.txt in this folder, which is just the name of the user's file.
    EXPECT_EQ (usersFile.loadFileAsString(), "the user's");
    // 30 good items, the user's own file and the 5 whose disc came in for the second try make 36.
    // The full and the impossible ones leave nothing behind.
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), good + 1 + 5);    // with those of the second try
    EXPECT_EQ (KvBatchComponent::getPanel()->getBatchListCount(), 50);
}

TEST_F (RenderQueue, IsCompleteOnceTheDiscIsInThatWasMissing)
{
    // An earlier test may have left the disc complete, and then nobody would be asked to insert
    // it.
    RenderingFacade::isDiscComplete = false;
    add ("missing", folder);
    const auto insertDisc = [] (auto& dialog)
    {
        RenderingFacade::isDiscComplete = true;
        test::saying ("Please Insert", "OK") (dialog);
    };
    const auto expectComplete = [] (auto& dialog)
    {
        const auto says = [] (auto& c) { return c.getDescription().contains ("Render Complete"); };
        EXPECT_NE (test::findComponent (dialog, says), nullptr);
        test::renderComplete (dialog);
    };
    // No list of troubles comes between the request for the disc and the end: an item that
    // succeeds after all isn't reported as failed.
    const ModalAnswers answers { { test::rendering, insertDisc, expectComplete } };
    send (Event::renderAll);
}

TEST_F (RenderQueue, AListThatIsRenderedWithoutAClickWaitsForNone)
{
    // The function runs only when a document with this ending is opened below, so the items are
    // added in the middle of the opening.
    const OpenedDocument list (".unattended", [&] (const File& file)
    {
        KvDataModel::getInstance()->setBatchListName (file.getFullPathName());
        Utilities::showErrorMessageDialog (TzDialogNotification, "It uses pictures of yours.");
        add ("nowhere", folder.getChildFile ("Gone"));
        add ("A", folder);
    });

    // The notification raised during opening must not stop the run with a dialog of its own. It is
    // told at the end, above the one item of two that had no output folder.
    const ModalAnswers answers { { test::rendering, test::saying ("1 of 2 items were rendered"),
                                   test::saying ("It uses pictures of yours.\n\n1 of 2 items can't be rendered:\n\nThe Output") } };
    // The "-r" behind the path is what starts the rendering; no render event is sent here.
    OpenedDocument::open (folder.getChildFile ("Night.unattended").getFullPathName() + " -r");
    EXPECT_EQ (folder.getChildFile ("Clip.txt").loadFileAsString(), "A");
}

TEST_F (RenderQueue, AReasonOfSeveralItemsKeepsItsLines)
{
    auto first = makeItem ("DB0101"), second = makeItem ("DB0102");
    // The blank line belongs to the reason. Two items share it, so their names are joined before
    // it and its line breaks must survive that.
    const String reason = "The drive isn't connected.\n\nIf this is a plain folder, try again.";
    // The dialog gets plain pointers, so the items are declared before it and outlive it.
    RenderTroublesDialog dialog ({ { &*first, reason }, { &*second, reason } }, 2);
    EXPECT_EQ (getList (dialog).trim(), "DB0101, DB0102: " + reason);
}

TEST_F (RenderQueue, ReasonsStandInTheOrderOfTheList)
{
    auto first = makeItem ("DB0101"), second = makeItem ("DB0102"), third = makeItem ("DB0103");
    RenderTroublesDialog dialog ({ { &*first, "No room." }, { &*second, "Gone." }, { &*third, "No room." } }, 3);
    const auto list = getList (dialog);
    // The first and third item share a reason, and their entry stands where the first of them
    // does. indexOf() gives -1 for a missing text, which the check for shared >= 0 and own >
    // shared rules out for both.
    const int shared = list.indexOf ("DB0101, DB0103: No room."), own = list.indexOf ("DB0102: Gone.");
    EXPECT_TRUE (shared >= 0 && own > shared) << list;
}

TEST_F (RenderQueue, AnotherStickOfThatNameGetsNothingUntilTheUserChoosesIt)
{
    test::NamedDrive stick ("USB DISK");
    const auto jobs = stick.folder.getChildFile ("Jobs");

    if (! stick.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    ASSERT_TRUE (jobs.createDirectory());
    add ("A", jobs);
    // The answers live only as long as one run, so those of one run can't serve a dialog of the
    // next.
    const auto render = [] (std::vector<ModalAnswers::Answer> answers)
    {
        const ModalAnswers given { std::move (answers) };
        send (Event::renderAll);
    };
    const auto countFiles = [&] { return jobs.getNumberOfChildFiles (File::findFiles | File::ignoreHiddenFiles); };
    render ({ test::rendering, test::renderComplete });
    EXPECT_EQ (countFiles(), 1);

    // The path stays the same but another drive now stands behind it. Rendering must stop with the
    // message, and the count stays at 1.
    stick.exchange();
    render ({ test::saying ("Another drive of that name is connected") });
    EXPECT_EQ (countFiles(), 1);

    juce::Component window;
    KvChooseLocationContentComp chooser (*KvBatchComponent::getPanel());
    window.addChildComponent (chooser);
    // The text is the same path as before. What permits the new drive is that the user chooses it
    // again and applies it.
    test::find<juce::ComboBox> (chooser)->setText (jobs.getFullPathName());
    // Calls the handler directly, so the choice has taken effect when the next run begins; a
    // triggered click would only be posted.
    dynamic_cast<juce::Button&> (*test::findComponent (chooser, [] (auto& c) { return c.getName() == "Apply"; })).onClick();

    render ({ test::rendering, test::renderComplete });
    EXPECT_EQ (countFiles(), 2);
}

TEST_F (RenderQueue, NamesNeitherLeadOutOfTheOutputFolderNorHideTheFilm)
{
    const auto output = folder.getChildFile ("Output");
    output.createDirectory();
    // One name leads a folder up, one is an absolute path cut to 60 characters, two have a meaning
    // of their own as paths, and the last would be a hidden file on Unix systems.
    const String names[] { "../Clip", folder.getChildFile ("Clip").getFullPathName().substring (0, 60), "~", "..", ".final cut" };

    for (const auto& name : names)
    {
        add ("A", output);
        // Set afterwards, since add() calls every item "Clip". The item just added is the last
        // one.
        KvBatchComponent::getPanel()->getBatchListItems().back()->outputSettings->saveName = name;
    }

    ModalAnswers answers { { test::rendering, test::renderComplete } };
    send (Event::renderAll);
    // Each name must end as one visible file directly in the output folder; one that led
    // elsewhere, was hidden or overwrote another would be missing from the five.
    EXPECT_EQ (output.getNumberOfChildFiles (File::findFiles | File::ignoreHiddenFiles), (int) std::size (names));
}

// A list or a volume of a stranger's can name any length.
TEST_F (RenderQueue, WorkOfDaysBeginsOnlyWhenTheUserWantsIt)
{
    add ("A", folder);
    add ("B", folder);

    // The first can take any drive within an hour.
    for (const auto& [width, height, frames, told] : { std::tuple (16384, 16384, 15000, "15000 frames of up to 16384 x 16384 pixels"),
                                                       { 720, 576, 10000000, "10000000 frames of up to 720 x 576 pixels" } })
    {
        // Only the last item gets the huge film, anew in each turn. Large pictures and long films
        // both have to be noticed: 16384 x 16384 x 15000 and 720 x 576 x 10000000 are each about 4
        // million million pixels.
        KvBatchComponent::getPanel()->getBatchListItems().back()->itemSettings = std::make_unique<ClipOfDays> (width, height, frames);
        ModalAnswers answers { { test::saying (told, "No") } };
        send (Event::renderAll);
        // The question comes before the first item, so after a "No" not even the small item A has
        // been written.
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 0);
    }

    // The film of 10000000 frames is still set from the last turn. After a "Yes" both items are
    // rendered, and the test renderer writes them in no time.
    ModalAnswers answers { { test::saying ("can take days", "Yes"), test::rendering, test::renderComplete } };
    send (Event::renderAll);
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles | File::ignoreHiddenFiles), 2);
}

TEST_F (RenderQueue, CancelEndsTheRunAfterTheItemInWorkAndRenderGoesOnWithTheOthers)
{
    for (int i = 0; i < 10; ++i)
        add ("M" + String (i), folder);

    const auto countFiles = [&] { return folder.getNumberOfChildFiles (File::findFiles | File::ignoreHiddenFiles); };
    {
        ModalAnswers answers { { [&] (auto& dialog)
                                 {
                                     // Waits for the first file, so that the cancel falls into the
                                     // middle of the run and not before it.
                                     test::pumpUntil ([&] { return countFiles() > 0; });
                                     ModalAnswers::click ("Cancel") (dialog);
                                 },
                                 [&] (auto& dialog)
                                 {
                                     // Counted when the message is up, thus with the item that was
                                     // still in work at the cancel.
                                     const auto told = "Rendering was stopped.\n" + String (countFiles()) + " of 10 items were rendered.";
                                     const auto says = [&] (auto& c) { return c.getDescription().contains (told); };
                                     EXPECT_TRUE (test::findComponent (dialog, says) != nullptr);
                                     test::renderComplete (dialog);
                                 } } };
        send (Event::renderAll);
    }
    EXPECT_LT (countFiles(), 10);

    ModalAnswers answers { { test::rendering, test::renderComplete } };
    // Nothing is selected by the test itself: the stopped run must have left just the remaining
    // items selected. If it took finished ones again, there would be more than 10 files.
    send (Event::renderSelected);
    EXPECT_EQ (countFiles(), 10);
}

// A key did it that was meant for another window, and he comes back after hours.
TEST_F (RenderQueue, TellsThatItWasStoppedBeforeTheFirstItemWasRendered)
{
    // With an item that never ends, the cancel is certain to come before anything is written. The
    // user must still be told, though there is nothing to count.
    add ("M endless", folder);
    const ModalAnswers answers { { ModalAnswers::click ("Cancel"), test::saying ("Rendering was stopped.") } };
    send (Event::renderAll);
}

// The user has pressed a key to wake the screen.
TEST_F (RenderQueue, ALongRenderGoesOnUntilTheUserHasAgreedToStopIt)
{
    // With 0 every render counts as long, so the question comes at the first cancel. The old value
    // returns at the end of the test.
    const juce::ScopedValueSetter<juce::uint32> isLong (KvRenderProgressWindow::askedAfterMs, 0);
    constexpr int count = 10;

    for (int i = 0; i < count; ++i)
        add ("M" + String (i), folder);

    // He wakes the screen with one key after the other, and sees nothing yet.
    const auto wakeWith = [] (int key) -> ModalAnswers::Answer
    {
        return [key] (juce::Component& dialog)
        {
            test::pumpUntil ([&] { return dialog.hasKeyboardFocus (true); });
            // Sends the key again and again until the question is gone, as keys that come too
            // early have no effect.
            EXPECT_TRUE (test::pumpUntil ([&]    // it has to be read first
            {
                dialog.getPeer()->handleKeyPress (juce::KeyPress (key));
                return ! dialog.isCurrentlyModal();
            }));
        };
    };

    int expected = 0;

    // "No", Return and Space must all mean going on. Each turn then renders the whole list again
    // under new names, so the files grow to 10, 20 and 30.
    for (const auto& goesOn : { test::saying ("lost", "No"), wakeWith (juce::KeyPress::returnKey), wakeWith (juce::KeyPress::spaceKey) })
    {
        const ModalAnswers answers ({ ModalAnswers::click ("Cancel"), goesOn, test::renderComplete });
        send (Event::renderAll);
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), expected += count);
    }

    const ModalAnswers answers ({ [&] (auto& dialog)
                                  {
                                      // Compared with the 30 files of the earlier runs, so the
                                      // cancel waits for the first file of this one.
                                      test::pumpUntil ([&] { return folder.getNumberOfChildFiles (File::findFiles) > expected; });
                                      ModalAnswers::click ("Cancel") (dialog);
                                  },
                                  test::saying ("lost", "Yes"), test::renderComplete });
    send (Event::renderAll);
    // After a "Yes" fewer than 10 files are added.
    EXPECT_LT (folder.getNumberOfChildFiles (File::findFiles), expected + count);
}

TEST_F (RenderQueue, ACancelledRenderWaitsForItsDriveWithoutTheUser)
{
    const auto drive = folder.getChildFile ("Network drive");
    ASSERT_TRUE (drive.createDirectory());
    add ("silent", drive);
    {
        ModalAnswers answers { { [&] (auto& dialog)
                                 {
                                     // The cancel must come while the renderer hangs in the drive;
                                     // before that it would be an ordinary one.
                                     EXPECT_TRUE (test::pumpUntil ([] { return test::isDriveSilent.load(); }));
                                     ModalAnswers::click ("Cancel") (dialog);
                                 },
                                 [] (auto& dialog)
                                 {
                                     const auto says = [] (auto& c) { return c.getDescription().contains ("drive doesn't answer"); };
                                     EXPECT_TRUE (test::findComponent (dialog, says) != nullptr);
                                     ModalAnswers::click ("OK") (dialog);
                                 } } };
        send (Event::renderAll);
    }
    // The flag is still up, so the command returned without waiting for the drive.
    EXPECT_TRUE (test::isDriveSilent);

    // The list is emptied and another item rendered while the first render still hangs. Neither
    // may depend on the drive's answer.
    KvBatchComponent::getPanel()->removeAllBatchItems();
    add ("next", folder);
    {
        ModalAnswers answers { { test::rendering, test::renderComplete } };
        send (Event::renderAll);
    }
    EXPECT_EQ (folder.getChildFile ("Clip.txt").loadFileAsString(), "next");

    test::isDriveSilent = false;
    // Once the drive answers, the render left behind finishes on its own and puts its file where
    // it was meant to go.
    EXPECT_TRUE (test::pumpUntil ([&] { return drive.getNumberOfChildFiles (File::findFiles) == 1; }));
}

TEST_F (RenderQueue, TheMessageAtTheEndLeadsToTheFilesUnlessItIsEscaped)
{
    for (const auto& [key, leadsThere] : { std::pair (juce::KeyPress::returnKey, true), std::pair (juce::KeyPress::escapeKey, false) })
    {
        ModalAnswers answers { { [k = key] (juce::Component& dialog)
        {
            // Without the focus a key would not reach the dialog's button.
            test::pumpUntil ([&] { return dialog.hasKeyboardFocus (true); });
            EXPECT_TRUE (test::pumpUntil ([&]    // it has to be read first
            {
                dialog.getPeer()->handleKeyPress (juce::KeyPress (k));
                return ! dialog.isCurrentlyModal();
            }));
        } } };
        // The result tells whether to show the files: true for Return, false for Escape, though
        // both close the message.
        EXPECT_EQ (showRenderCompleteDialog(), leadsThere);
    }
}

TEST (RenderedItems, KnowTheirDayAndPlaceInCopiesToo)
{
    KvRenderedItemProductData item;
    item.location = "/films";

    // The last day of a year, a leap day and a day in January: juce::Time counts months from 0, so
    // a month taken as written would give another date here.
    for (auto* day : { "20261231", "20240229", "20260101" })
    {
        item.setDate (day);
        const auto copy = item.createCopy();
        // The cast to a reference throws if the copy has lost its type.
        const auto& same = dynamic_cast<const KvRenderedItemProductData&> (*copy);
        EXPECT_EQ (same.date.formatted ("%Y%m%d %H:%M"), juce::String (day) + " 00:00");
        EXPECT_EQ (same.location, "/films");
    }
}

TEST (WmvSound, HasOneOfTheUsualForms)
{
    // The three values count only together: 48000 with two channels and 24 bits is supported, yet
    // 48000 with one channel and 16 bits is not, and 24 bits fail at 44100.
    struct { int rate, channels, bits; bool isSupported; } const forms[] { { 44100, 1, 16, true }, { 48000, 1, 16, false },
                                                                           { 48000, 2, 24, true }, { 44100, 2, 24, false },
                                                                          { 48000, 2, 32, false }, { 44100, 2, 8, true },
                                                                          { 22050, 2, 16, false } };
    for (const auto& [rate, channels, bits, isSupported] : forms)
        EXPECT_EQ (CheckAudioOptionsForWmvAudioExportSupport (rate, channels, bits), isSupported) << rate << " " << channels << " " << bits;
}
