/*
 * Opens the choosers for files and folders and answers them while they run. Each chooser returns
 * only when its dialog is done, so a test first lays out a ModalAnswers with one callback for each
 * dialog expected, in order, and then makes the call. Some tests use the program's own dialog;
 * others put a shell script named zenity at the front of PATH and take KORVANE_ROOT away, to stand
 * in for the desktop's dialog. Environment variables belong to the whole process, so they have to
 * be put back afterwards.
 */
#include <widgetry/dialogs/ChooseFile.h>
#include <platform/desktop/UsersLinks.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/Dialogs.h>

TEST (ChooseFile, AFolderCanBeMadeWhereItIsChosen)
{
    const auto folder = test::temporaryFolder();
    test::ModalAnswers answers { { [] (juce::Component& dialog)
    {
        EXPECT_NE (test::findComponent (dialog, [] (auto& c) { return c.getName() == "New Folder" && c.isShowing(); }), nullptr);
        // The dialog can hold text fields that only show something; the one that can be written in
        // takes the name.
        auto* name = test::findComponent (dialog, [] (auto& c)
        {
            const auto* field = dynamic_cast<juce::TextEditor*> (&c);
            return field != nullptr && ! field->isReadOnly();
        });
        dynamic_cast<juce::TextEditor&> (*name).setText ("Films");
        test::ModalAnswers::click ("Choose") (dialog);
    } } };
    EXPECT_EQ (Utilities::chooseFolder ("Choose Output Location...", folder), folder.getChildFile ("Films"));
    EXPECT_TRUE (folder.getChildFile ("Films").isDirectory());
}

static void enterAtOnce (juce::Component& dialog, const juce::String& text)
{
    // The condition is never true, so this always waits the full 200 ms.
    test::pumpUntil ([] { return false; }, 200);    // what the window system has to say about the focus
    auto* name = dynamic_cast<juce::TextEditor*> (juce::Component::getCurrentlyFocusedComponent());

    if (name == nullptr)
    {
        ADD_FAILURE() << "the name has no focus";
        // Without this the dialog would stay open and the chooser would never return; so the test
        // fails instead of hanging.
        return dialog.exitModalState (0);
    }

    name->setText (text);
    // The key goes straight to the field, so it works without a real keyboard.
    name->keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
}

TEST (ChooseFile, ANameCanBeTypedAtOnce)
{
    const auto folder = test::temporaryFolder();
    test::ModalAnswers answers { { [] (juce::Component& dialog)
    {
        enterAtOnce (dialog, "two");
        test::ModalAnswers::click ("Save") (dialog);
    } } };
    // The name comes back as it was typed: the pattern *.k3b adds no ending to it.
    EXPECT_EQ (Utilities::chooseFileToSave ("Save Korvane Batch", "*.k3b", folder).getFileName(), "two");
}

// Return chooses it, and not the folder in which the dialog begins.
TEST (ChooseFile, AFolderCanBeTypedAtOnce)
{
    const auto start = test::temporaryFolder(), films = start.getChildFile ("Films/2026");
    ASSERT_TRUE (films.createDirectory());

    // Full paths and relative ones both work, and a folder needn't exist: "New" is chosen before
    // anything has made it. getChildFile returns a full path unchanged, so one expectation serves
    // for all.
    for (const auto& typed : juce::StringArray { films.getFullPathName(), films.getSiblingFile ("New").getFullPathName(), "Films", "" })
    {
        test::ModalAnswers answers { { [&] (juce::Component& dialog) { enterAtOnce (dialog, typed); } } };
        EXPECT_EQ (Utilities::chooseFolder ("Choose Output Location...", start), start.getChildFile (typed));
    }
}

// An archive can have brought the link.
TEST (ChooseFile, WhereALinkLeadsIsToldOnceWhenAFolderBehindItIsChosen)
{
    const auto start = test::temporaryFolder(), music = start.getChildFile ("Music"), link = start.getChildFile ("New");
    // The file on which createSymbolicLink is called is the target, and its argument is the link
    // to be made: "New" leads to "Music".
    ASSERT_TRUE (music.createDirectory() && music.createSymbolicLink (link, false));
    const auto choose = [&] (const juce::String& name, std::vector<test::ModalAnswers::Answer> then)
    {
        // The typing comes first, since the question about the link appears only once a name has
        // been entered.
        then.insert (then.begin(), [&] (juce::Component& dialog) { enterAtOnce (dialog, name); });
        test::ModalAnswers answers (std::move (then));
        return Utilities::chooseFolder ("Choose Watch folder location", start);
    };
    const auto question = link.getFullPathName() + " leads to " + music.getFullPathName();
    EXPECT_EQ (choose ("New/Packs", { test::saying (question, "No") }), juce::File());
    // Whoever says no must find nothing new behind the link. The folder would have been made in
    // "Music", so that is where to look.
    EXPECT_FALSE (music.getChildFile ("Packs").exists());
    // The path is returned as the user knows it, through the link, and not with the link resolved.
    EXPECT_EQ (choose ("New/Packs", { test::saying (question, "Yes") }), link.getChildFile ("Packs"));
    // No answer follows the typing here, because no further question is expected after the "Yes".
    EXPECT_EQ (choose ("New", {}), link);
    EXPECT_TRUE (Utilities::isFolderMeant ({}));

    // A new list would lie there, too.
    const auto share = start.getChildFile ("Share"), lists = start.getChildFile ("Lists");
    ASSERT_TRUE (share.createDirectory() && share.createSymbolicLink (lists, false));
    const auto typeName = [&] (juce::Component& dialog) { enterAtOnce (dialog, "Lists/Mine.k3b"); };
    // "No" refuses only this name and doesn't end the choosing, so a third answer has to cancel
    // it.
    test::ModalAnswers answers ({ typeName, test::saying (lists.getFullPathName() + " leads to " + share.getFullPathName(), "No"),
                                  test::ModalAnswers::click ("Cancel") });
    EXPECT_EQ (Utilities::chooseFileToSave ("Save Korvane Batch", "*.k3b", start), juce::File());
    EXPECT_FALSE (desktop::usersLinks::contain (link)) << "he hasn't said that he has moved anything there";
}

// A program that works in a folder of a stick keeps the user from taking that out. Cameras write their photos' names in capitals, which
// that dialog tells apart. It knows nothing of this program's windows, in which the user could change what he is choosing for.
TEST (ChooseFile, TheDesktopsDialogIsLikeTheProgramsOwn)
{
    const auto stick = test::temporaryFolder(), list = stick.getChildFile ("list.k3b"), asked = stick.getChildFile ("asked");
    const auto dialog = test::temporaryFolder().getChildFile ("zenity");
    // The script waits until the file "asked" exists, then writes its own arguments into it and
    // prints the chosen path, as the real dialog does. The test thus decides when the dialog ends
    // and can read afterwards how it was called.
    const auto script = "#!/bin/sh\nwhile [ ! -e ASKED ]; do sleep 0.01; done\necho \"$@\" > ASKED\necho '" + list.getFullPathName()
                          + "'\n";
    ASSERT_TRUE (dialog.replaceWithText (script.replace ("ASKED", asked.getFullPathName().quoted()), false, false, "\n")
                 && dialog.setExecutePermission (true));

    // Both variables must be set when the test starts: getenv returns null for a missing one, and
    // no std::string can be made from that.
    const std::string path = std::getenv ("PATH"), root = std::getenv ("KORVANE_ROOT");
    setenv ("PATH", (dialog.getParentDirectory().getFullPathName().toStdString() + ":" + path).c_str(), 1);
    unsetenv ("KORVANE_ROOT");
    const auto before = juce::File::getCurrentWorkingDirectory();

    bool isBlocked = false;
    // This runs only if the chooser goes on delivering messages while the dialog is open. It looks
    // at the state first and creates the file last, because the script ends soon after that.
    juce::MessageManager::callAsync ([&]
    {
        // A component that is on no window is blocked as soon as any other is modal, so a fresh
        // one can tell whether the program's windows are shut off.
        isBlocked = juce::Component().isCurrentlyBlockedByAnotherModalComponent();
        asked.create();
    });
    EXPECT_EQ (Utilities::chooseFileToSave ("Save Korvane Batch", "*.k3b", stick), list);
    // The "=" directly before the name shows that no folder is written in front of it.
    EXPECT_TRUE (asked.loadFileAsString().contains ("=Untitled.k3b")) << "and not the name of the folder";
    EXPECT_TRUE (isBlocked);
    EXPECT_FALSE (juce::Component().isCurrentlyBlockedByAnotherModalComponent());
    EXPECT_EQ (juce::File::getCurrentWorkingDirectory(), before);

    // The user clicks on the dialog from which he has opened it.
    juce::Component behind;
    behind.addToDesktop (0);
    behind.setVisible (true);
    behind.enterModalState (false);
    // Without this the script would find the file of the first round and wouldn't wait.
    asked.deleteFile();
    juce::MessageManager::callAsync ([&]
    {
        isBlocked = behind.isCurrentlyBlockedByAnotherModalComponent();
        behind.toFront (false);
        asked.create();
    });
    // The callback has been posted but not yet run, so it is not too late to clear the result of
    // the first round.
    isBlocked = false;
    EXPECT_EQ (Utilities::chooseFileToOpen ("Select File to open", "*.jpg;*.png"), list);
    // Each ending is given in small letters and in capitals, and jpg brings jpeg with it: two
    // patterns become six.
    EXPECT_TRUE (asked.loadFileAsString().contains ("=*.jpg *.jpeg *.png *.JPG *.JPEG *.PNG"));
    EXPECT_TRUE (isBlocked);
    EXPECT_FALSE (behind.isCurrentlyBlockedByAnotherModalComponent());
    // It must stop being modal before it is destroyed at the end of the test.
    behind.exitModalState (0);

    setenv ("PATH", path.c_str(), 1);
    setenv ("KORVANE_ROOT", root.c_str(), 1);
}

namespace
{
    // Sets an environment variable for as long as it lives and then puts the old value back. An
    // empty value removes the variable, so one that was missing before is missing again
    // afterwards. Only the pointer to the name is kept, so the name must outlive the object; the
    // literals used here do. A copy would restore the value twice, and too early.
    struct Variable
    {
        Variable (const char* n, const std::string& value) : name (n), before (std::getenv (n) != nullptr ? std::getenv (n) : "")
        {
            set (value);
        }

        ~Variable()    { set (before); }
        JUCE_DECLARE_NON_COPYABLE (Variable)

        void set (const std::string& value) const    { value.empty() ? unsetenv (name) : setenv (name, value.c_str(), 1); }

        const char* const name;
        const std::string before;
    };
}

// It writes a name in the letters of its locale, with "?" for all others: two lists would become one. Many sessions name some locale that the
// system hasn't got, and then a program has none at all. A folder's name can end in a blank.
TEST (ChooseFile, TheDesktopsDialogKnowsAllLetters)
{
    const auto folder = test::temporaryFolder(), dialog = folder.getChildFile ("zenity");
    // The script prints its character set with a blank behind it, but nothing at all if the system
    // complains about a locale. So the one name "UTF-8 " shows three things: the locale exists, it
    // knows all letters, and the blank has survived.
    ASSERT_TRUE (dialog.replaceWithText ("#!/bin/sh\nlocale 2>&1 | grep -q 'Cannot set' || echo \"$(locale charmap) \"\n", false, false, "\n")
                 && dialog.setExecutePermission (true));

    // LC_ALL overrules LANG, so it has to go before LANG can count.
    const Variable path ("PATH", folder.getFullPathName().toStdString() + ":" + std::getenv ("PATH")), root ("KORVANE_ROOT", ""),
                   language ("LANG", "C.UTF-8"), all ("LC_ALL", "");

    // The first pair overrules LANG with a locale of few letters; the second names one that
    // doesn't exist.
    for (const auto& [name, value] : { std::pair ("LC_ALL", "C"), std::pair ("LC_TIME", "en_XX.UTF-8") })
    {
        const Variable set (name, value);
        EXPECT_EQ (Utilities::chooseFileToSave ("Save Korvane Batch", "*.k3b", folder).getFileName(), "UTF-8 ") << name;
        // What the dialog needs is not left behind in the program's own environment.
        EXPECT_STREQ (std::getenv (name), value);
    }
}

// There he has agreed to replace the file that he sees. His home may lie on another drive, but any other link can have come in an archive.
TEST (ChooseFile, WhoeverAgreedInTheDesktopsDialogIsAskedAgainOnlyWhereALinkLeadsElsewhere)
{
    const auto folder = test::temporaryFolder(), drive = folder.getChildFile ("drive"), home = folder.getChildFile ("home"),
               letters = folder.getChildFile ("letters"), dialog = folder.getChildFile ("zenity");
    // home leads to drive, and Lists in drive leads to letters. So home/Gala.k3b is
    // drive/Gala.k3b, while home/Lists/Gala.k3b is the file in letters.
    ASSERT_TRUE (drive.getChildFile ("Gala.k3b").create() && letters.getChildFile ("Gala.k3b").create()
                 && drive.createSymbolicLink (home, false) && letters.createSymbolicLink (drive.getChildFile ("Lists"), false)
                 && dialog.replaceWithText ("#!/bin/sh\nwhile [ ! -e \"$SEEN\" ]; do sleep 0.01; done\necho \"$CHOSEN\"\n", false, false, "\n")
                 && dialog.setExecutePermission (true));

    const Variable path ("PATH", folder.getFullPathName().toStdString() + ":" + std::getenv ("PATH")), root ("KORVANE_ROOT", ""),
                   ofUser ("HOME", home.getFullPathName().toStdString());

    for (const auto& [name, question] : { std::pair ("Gala.k3b", juce::String()),
                                          std::pair ("Lists/Gala.k3b", "Gala.k3b already Exists in " + letters.getFullPathName() + ".") })
    {
        const auto file = home.getChildFile (name);
        // The first round leaves its file behind, so the second needs a new name, or its script
        // wouldn't wait.
        const auto seen = folder.getNonexistentChildFile ("seen", {});
        const Variable chosen ("CHOSEN", file.getFullPathName().toStdString()), untilSeen ("SEEN", seen.getFullPathName().toStdString());
        // The first answer belongs to the desktop's dialog: while that is open something is modal
        // in the program, and creating the file lets the script end.
        std::vector<test::ModalAnswers::Answer> given { [&] (juce::Component&) { seen.create(); } };

        // Without a question the list ends here. The link of the home folder alone is no reason to
        // ask.
        if (question.isNotEmpty())
            given.push_back (test::saying (question, "Yes"));

        const test::ModalAnswers answers (std::move (given));
        EXPECT_EQ (Utilities::chooseFileToSave ("Save Korvane Batch", "*.k3b", home), file);
    }
}

TEST (ChooseFile, AFolderWithASilentNetworkDriveIsShown)
{
    const auto folder = test::temporaryFolder(), drive = test::mountNetworkDrive (folder);
    ASSERT_TRUE (drive.getChildFile ("Films").createDirectory() && folder.getChildFile ("Other.k3b").create());
    // Only now, as the folder and the file above have to be made while the drive still answers.
    test::silenceDrive();
    const auto start = juce::Time::getMillisecondCounter();
    test::ModalAnswers answers { { [&] (juce::Component& dialog)
    {
        auto& browser = *test::find<juce::FileBrowserComponent> (dialog);
        auto& list = *test::find<juce::FileListComponent> (dialog);
        EXPECT_TRUE (test::pumpUntil ([&] { return list.getComponentForRowNumber (0) != nullptr; }));
        // Goes into the silent drive and out of it again, so that the dialog has to leave a folder
        // that it may still be reading.
        browser.setRoot (drive.getChildFile ("Films"));
        browser.goUp();
        browser.setRoot (folder);
        browser.setFileName ("Other.k3b");
        test::ModalAnswers::click ("Open") (dialog);
    } } };
    EXPECT_EQ (Utilities::chooseFileToOpen ("Load Korvane Batch", "*.k3b", folder).getFileName(), "Other.k3b");
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 8000u);
    // All tests share these two, so the next one must find a drive that answers, and none mounted.
    test::isDriveSilent = false;
    test::mountedDrive = juce::File();
}

// Nobody has read the question yet.
TEST (ChooseFile, AFileIsNotReplacedByReturnThatIsHeldOrPressedTwice)
{
    const auto file = test::temporaryFolder().getChildFile ("one");
    file.create();

    for (const bool isHeld : { true, false })
    {
        juce::ChildProcess keyboard;
        bool wasAsked = false;
        test::ModalAnswers answers { {
            [&] (juce::Component&)
            {
                // A real key goes to whatever has the focus, so it may be sent only when the field
                // has it and holds the name.
                EXPECT_TRUE (test::pumpUntil ([]
                {
                    auto* name = dynamic_cast<juce::TextEditor*> (juce::Component::getCurrentlyFocusedComponent());
                    return name != nullptr && name->getText() == "one";
                }));
                keyboard.start (isHeld ? "xdotool keydown Return sleep 1 keyup Return" : "xdotool key Return");
            },
            [&] (juce::Component& question)
            {
                test::pumpPosted();    // nobody is as quick as this test

                // When the key is held, its repetitions from the window system reach the question;
                // otherwise this is the second press.
                if (! isHeld)
                    question.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::returnKey));

                // The question can be deleted while messages are delivered, so a plain pointer
                // wouldn't do.
                const juce::Component::SafePointer asked (&question);
                const auto isAnswered = [&] { return asked == nullptr || ! asked->isCurrentlyModal(); };
                // 1.5 seconds are longer than the one second for which the key is held. If the
                // question is still open then, no Return has answered it, and the test agrees to
                // it itself.
                wasAsked = ! test::pumpUntil (isAnswered, 1500);

                if (wasAsked)
                    question.exitModalState (1);
            } } };
        EXPECT_EQ (Utilities::chooseFileToSave ("Save", "*", file), file);
        // The file is returned in either case, so only this tells whether the question was left to
        // the user.
        EXPECT_TRUE (wasAsked) << (isHeld ? "held" : "pressed twice");
    }
}

// Who takes the dialog for one that opens types the name of a list that he wants to see.
TEST (ChooseFile, ReturnReplacesNoFile)
{
    const auto file = test::temporaryFolder().getChildFile ("one");
    file.create();
    // Return doesn't agree even when there was time to read the question. The last answer cancels,
    // so that the chooser comes back with nothing.
    test::ModalAnswers answers { { test::ModalAnswers::click ("Save"),
                                   [] (juce::Component& question)
                                   {
                                       test::pumpUntil ([] { return false; }, 1000);    // it is read
                                       question.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::returnKey));
                                   },
                                   test::ModalAnswers::click ("Cancel") } };
    EXPECT_EQ (Utilities::chooseFileToSave ("Save", "*", file), juce::File());
}
