/*
 * Runs the whole program through its events, menus, keys and dialogs, and checks what becomes of
 * its windows, settings and catalogue. Many tests share one pattern: EventActions record which
 * events come, ModalAnswers lists the expected dialogs in order, and messages are pumped until
 * something has happened. Several shut the program down, change files and start it again, because
 * the questions under test are asked at the start. Files that later tests would meet are put back
 * at the end.
 */
#include "TestProgram.h"
#include <korvane3/catalog/install/PausedInstall.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/InternetCheck.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/shell/MovedHome.h>
#include <kit/ProgramFolders.h>
#include <kit/files/SettingsDocument.h>
#include <kit/web/WebLinks.h>
#include <platform/MadeFiles.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/PlaceMark.h>
#include <testkit/Dialogs.h>
#include <testkit/WebServer.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;
using test::ModalAnswers;

TEST_F (Program, KeepsThePlaceOfItsWindowAndWorksAtItsSmallestSize)
{
    const juce::Rectangle<int> smallest (60, 50, 852, 600);
    window().setBounds (smallest);
    test::picture (window(), "main-window-smallest");
    app->shutdown();
    start();
    EXPECT_EQ (window().getBounds(), smallest);
}

TEST_F (Program, TheTreePanelOpensAsWideAsItWas)
{
    const juce::ScopedValueSetter<double> remembered (KvUserPreferences::getInstance()->general().treePanelWidth, -0.3);
    KvGuiManager::setDefaultSizes();
    juce::Component tree, bar;
    juce::Component* panels[] { &tree, &bar, nullptr };
    // A negative size is a share of the whole: 0.3 of 1300 is 390 for the tree. The bar takes 5,
    // and the null third entry keeps room for the rest of the window.
    KvGuiManager::getInstance()->treeLayout.layOutComponents (panels, 3, 0, 0, 1300, 100, false, true);
    EXPECT_EQ (tree.getWidth(), 390);
    EXPECT_EQ (bar.getWidth(), 5);
}

// Somebody else's settings can bring links to the user's own folders.
TEST_F (Program, WritesBehindLinksThatCameAlongOnlyWhenTheUserAgrees)
{
    namespace origin = desktop::folderOrigin;
    const auto maker = desktop::Folders::maker(), note = maker.getChildFile ("Origin.txt"), letters = test::temporaryFolder(),
               catalog = desktop::Folders::libraries().getChildFile ("catalog"), link = catalog.getChildFile ("Filter");
    EXPECT_TRUE (origin::isNoted (maker, origin::begunHere));
    ASSERT_TRUE (catalog.createDirectory() && letters.createSymbolicLink (link, false));
    // Writes through the link into the folder behind it and clears the file away, so the answer is
    // about the link's target and leaves nothing there.
    const auto canWrite = [&] { const auto file = link.getChildFile ("a"); return file.create().wasOk() && file.deleteFile(); };
    const auto ownNote = note.loadFileAsString();

    // No comes before Yes, so the second round also shows that an earlier refusal can be undone.
    for (const auto* answer : { "No", "Yes" })
    {
        app->shutdown();
        ASSERT_TRUE (note.replaceWithText ("0123456789abcdef begun here\n"));    // the mark of his folder
        // Two questions are expected, first about the home, then about the links. While the second
        // is open nothing may be written through them yet, so they have to be blocked before the
        // user is asked.
        ModalAnswers answers ({ test::saying ("were made in another home", "Yes"), [&] (juce::Component& question)
        {
            EXPECT_FALSE (canWrite());
            test::saying (letters.getFullPathName(), answer) (question);
        } });
        start();
        EXPECT_EQ (canWrite(), answer == String ("Yes"));
        EXPECT_TRUE (origin::isNoted (maker, origin::linksShown));
    }

    // deleteFile() on a link removes the link and not the folder behind it.
    EXPECT_TRUE (link.deleteFile() && note.replaceWithText (ownNote));
}

TEST_F (Program, UsesSettingsFromElsewhereOnlyWhenTheUserTrustsThem)
{
    const auto maker = desktop::Folders::maker(), note = maker.getChildFile ("Origin.txt");
    const auto ownNote = note.loadFileAsString();
    ASSERT_TRUE (note.deleteFile() && desktop::folderOrigin::note (maker, desktop::folderOrigin::fromElsewhere));

    // The refusal comes first and must not be final: the second round asks again and takes the
    // other answer.
    for (const bool areTrusted : { false, true })
    {
        const ModalAnswers answers ({ areTrusted ? test::saying (maker.getFullPathName(), "Yes")
                                                 : test::sayingUntilReturn (maker.getFullPathName()) });
        EXPECT_EQ (MovedHome::maySettingsBeUsed(), areTrusted);
        EXPECT_EQ (MovedHome::areSettingsTrusted(), areTrusted);
    }

    EXPECT_TRUE (note.replaceWithText (ownNote));
}

// He has one on a stick, and updates while it is away.
TEST_F (Program, AsksAboutTheLinksOfALibraryOnceItsDriveIsBack)
{
    namespace origin = desktop::folderOrigin;
    namespace elsewhere = desktop::foldersFromElsewhere;
    const auto maker = desktop::Folders::maker(), note = maker.getChildFile ("Origin.txt"), letters = test::temporaryFolder(),
               stick = desktop::Folders::volumeRoots()[0].getChildFile ("Stick"), away = letters.getChildFile ("away"),
               library = stick.getChildFile ("catalog"), link = library.getChildFile ("Filter");
    const auto ownNote = note.loadFileAsString();
    ASSERT_TRUE (library.createDirectory() && letters.createSymbolicLink (link, false) && elsewhere::takeOver ({ library }, { letters }));
    // Moving the folder away is how the drive is taken out. The catalogue made at the usual place
    // leaves the program one that is there.
    ASSERT_TRUE (desktop::Folders::libraries().getChildFile ("catalog").createDirectory() && stick.moveFileTo (away));
    app->shutdown();
    ASSERT_TRUE (note.replaceWithText ("0123456789abcdef begun here\n"));

    // The first start asks about the other home, the second about nothing, and neither notes the
    // links as shown, since they can't be looked at. That open point brings the question once the
    // stick is back.
    for (int i = 0; i < 2; ++i)
    {
        ModalAnswers answers (i == 0 ? std::vector { test::saying ("were made in another home", "Yes") } : std::vector<ModalAnswers::Answer>());
        start();
        EXPECT_FALSE (origin::isNoted (maker, origin::linksShown));
        app->shutdown();
    }

    ASSERT_TRUE (away.moveFileTo (stick));
    ModalAnswers answers ({ test::saying (letters.getFullPathName(), "Yes") });
    start();
    EXPECT_TRUE (origin::isNoted (maker, origin::linksShown));
    EXPECT_TRUE (link.getChildFile ("a").create());
    elsewhere::forget ({ library });
    EXPECT_TRUE (stick.deleteRecursively() && note.replaceWithText (ownNote));
}

TEST_F (Program, EndsOnlyWhenNoDialogWaits)
{
    ModalAnswers answers ({ [&] (juce::Component& about)
    {
        // A quit that comes while the dialog is open is dropped, not put off: ends is still 0
        // after the dialog has closed, and a second request is needed.
        app->systemRequestedQuit();
        EXPECT_EQ (ends, 0);
        about.exitModalState (0);
    } });
    send (Event::showAbout);
    EXPECT_EQ (ends, 0);
    app->systemRequestedQuit();
    EXPECT_EQ (ends, 1);
}

TEST_F (Program, AsksWhetherToSaveTheBatchListBeforeItEnds)
{
    auto& state = *KvStateManager::getInstance();
    bool canSave = false;
    // The list's state tells whether saving worked: an action that leaves it altered counts as
    // failed, and then the program must not end, as in the second case.
    const EventActions saving { { Event::saveBatchListAs, [&] { state.setBatchAltered (! canSave); } } };

    const struct { const char* answer; bool canSave; bool ends; } cases[]
    {
        { "Cancel", true, false }, { "Yes", false, false }, { "Yes", true, true }, { "No", false, true }
    };

    for (const auto& c : cases)
    {
        state.setBatchHaveItems (true);
        state.setBatchAltered (true);
        canSave = c.canSave;
        ends = 0;
        ModalAnswers answers ({ ModalAnswers::click (c.answer) });
        send (Event::closeMainWindow);
        EXPECT_EQ (ends, c.ends) << c.answer << c.canSave;
    }

    state.setBatchAltered (false);    // nothing to save, no question
    send (Event::closeMainWindow);
    // ends was not set back after the last case, which left it at 1, so this close makes it 2.
    EXPECT_EQ (ends, 2);
}

TEST_F (Program, SendsDetailsOfTheMachineOnlyWhenTheUserAgrees)
{
    const auto browsers = desktop::Folders::support().getChildFile ("applications");
    browsers.createDirectory();
    // A browser that does nothing: /bin/true takes the address and ends, so no real one opens. The
    // second file makes it the handler of http links.
    browsers.getChildFile ("test.desktop").replaceWithText ("[Desktop Entry]\nType=Application\nName=Test\nExec=/bin/true %u\n",
                                                            false, false, "\n");
    browsers.getChildFile ("mimeinfo.cache").replaceWithText ("[MIME Cache]\nx-scheme-handler/http=test.desktop;\n", false, false, "\n");

    bool isOnline = false;                              // with the links that come then
    setenv ("https_proxy", "http://127.0.0.1:1", 1);
    ASSERT_TRUE (test::pumpUntil ([&] { askAgainWhetherOnline ([&] { isOnline = true; }); return isOnline; }));

    // Adds one for a form that was sent with details of the processor and nothing for any other
    // request. The count is atomic, so that it may be raised from another thread than the one that
    // pumps messages.
    std::atomic<int> reports { 0 };
    test::WebServer server ([&] (const test::WebServer::Request& request)
    {
        reports += request.method == "POST" && request.body.contains ("Processor");
        return test::WebServer::Answer();
    });

    ASSERT_TRUE (test::pumpUntil ([&] { return desktop::openAddress (server.address()); }));    // the system has seen the new browser

    // No has to come first: the count isn't set back between the rounds, and both questions expect
    // it to be 0.
    for (const auto* answer : { "No", "Yes" })
    {
        KvPathsManager::getInstance()->SubmitBugURL = server.address ("form");
        bool wasAsked = false;
        ModalAnswers answers ({ [&] (juce::Component& question)
        {
            wasAsked = true;
            EXPECT_EQ (reports, 0);
            test::savePicture (test::picture (question), "details-of-machine");
            ModalAnswers::click (answer) (question);
        } });
        send (Event::submitBug);
        EXPECT_TRUE (test::pumpUntil ([&] { return wasAsked; }));
        // The result is left aside, since after No the full second has to pass without a report;
        // the next line judges.
        test::pumpUntil ([&] { return reports > 0; }, 1000);
        EXPECT_EQ (reports, juce::String (answer) == "Yes" ? 1 : 0);
    }

    unsetenv ("https_proxy");
}

TEST_F (Program, OpensDocumentsOneAfterTheOther)
{
    juce::StringArray events;
    const EventActions actions { { Event::loadBatchList,
                                   [&] (EventData path)
                                   {
                                       events.add (*path.as<String>());
                                       KvDataModel::getInstance()->setBatchListName (events[events.size() - 1]);
                                   } },
                                 { Event::installPlugIn, [&] (EventData path) { events.add (*path.as<String>()); } },
                                 { Event::renderAll, [&] { events.add ("render"); } } };

    // The path and the order behind it come as one string, and paths have spaces, so the order has
    // to be told from the end of the line. The file's ending counts in capitals too, and the
    // picture brings no event.
    app->anotherInstanceStarted ("/a b/list.K3B -r");
    app->anotherInstanceStarted ("/a b/plug.tzplugin");
    app->anotherInstanceStarted ("/a b/picture.png");
    test::pumpUntil ([&] { return events.size() == 3; });
    EXPECT_EQ (events, juce::StringArray ({ "/a b/list.K3B", "render", "/a b/plug.tzplugin" }));

    // The same list, whose changes the user doesn't want to leave
    KvStateManager::getInstance()->setBatchAltered (true);
    app->anotherInstanceStarted ("/a b/list.K3B -r");
    test::pumpUntil ([&] { return events.size() > 3; });
    // An unaltered list would bring two events, loading and rendering; here a single one comes.
    EXPECT_EQ (events.size(), 4);
    KvStateManager::getInstance()->setBatchAltered (false);
    events.removeRange (3, 2);

    // What is opened under another job is refused. A list that is to be rendered waits for its end all the same.
    ModalAnswers answers ({ [&] (juce::Component&)
    {
        app->anotherInstanceStarted ("/a b/list.K3B -r");
        app->anotherInstanceStarted ("/a b/plug.tzplugin");
    }, [&] (juce::Component& busy)
    {
        ModalAnswers::click ("OK") (busy);
        // The message goes by the click, and About is closed only afterwards, by a posted call.
        // Then the waiting list is loaded and rendered, while the refused plug-in doesn't come
        // back: five events, not six.
        juce::MessageManager::callAsync ([] { juce::ModalComponentManager::getInstance()->cancelAllModalComponents(); });
    } });
    send (Event::showAbout);
    test::pumpUntil ([&] { return events.size() == 5; });
    EXPECT_EQ (events, juce::StringArray ({ "/a b/list.K3B", "render", "/a b/plug.tzplugin", "/a b/list.K3B", "render" }));
}

// A stranger can give any name to the file that he sends.
TEST (OpenedDocument, IsRenderedByAnOrderAloneAndNotByItsName)
{
    // The second file really exists under a name that ends like the order. As one argument it is a
    // plain path, while -r as an argument of its own is the order.
    const auto list = test::temporaryFolder().getChildFile ("list.k3b"), beside = list.getSiblingFile ("list.k3b -r");
    ASSERT_TRUE (list.create().wasOk() && beside.create().wasOk());
    const auto isRendered = [] (const juce::StringArray& arguments)
    {
        return OpenedDocument::isToBeRendered (OpenedDocument::readArguments (arguments)[0]);
    };
    EXPECT_TRUE (isRendered ({ list.getFullPathName(), "-r" }));
    EXPECT_FALSE (isRendered ({ list.getFullPathName() }));
    EXPECT_FALSE (isRendered ({ beside.getFullPathName() }));
}

TEST_F (Program, AListThatIsToBeRenderedWaitsForNobodyToReadAMessage)
{
    int timesRendered = 0;
    const EventActions actions { { Event::loadBatchList,
                                   [] (EventData path) { KvDataModel::getInstance()->setBatchListName (*path.as<String>()); } },
                                 { Event::renderAll,
                                   [&] { ++timesRendered; Utilities::showErrorMessageDialog (TzDialogNotification, "Render Complete"); } } };
    const auto leaveOpen = [] (juce::Component&) {};
    // Four dialogs come in turn. Two lists arrive while the message of last night is open, and
    // each is rendered though nobody has closed the message before it. The second Render Complete
    // is clicked away, and then the first message must stand there again, as nobody has answered
    // it yet.
    const ModalAnswers answers ({ [&] (juce::Component&)
    {
        app->anotherInstanceStarted ("/list.k3b -r");
        app->anotherInstanceStarted ("/next.k3b -r");
    }, leaveOpen, ModalAnswers::click ("OK"), [&] (juce::Component& again)
    {
        EXPECT_EQ (timesRendered, 2);
        test::saying ("Of last night") (again);
    } });
    Utilities::showErrorMessageDialog (TzDialogNotification, "Of last night");
    EXPECT_TRUE (test::pumpUntil ([&] { return timesRendered == 2 && juce::Component::getCurrentlyModalComponent() == nullptr; }));
}

TEST_F (Program, AListComesAfterWhatTheUserHasAnswered)
{
    juce::StringArray events;
    const EventActions actions { { Event::loadBatchList, [&] (EventData) { events.add ("list"); } } };
    const ModalAnswers answers ({ [&] (juce::Component& question)
    {
        app->anotherInstanceStarted ("/list.k3b -r");
        test::pumpUntil ([] { return false; }, 300);    // it waits
        ModalAnswers::click ("Yes") (question);
        juce::Thread::sleep (300);                      // a busy machine
    } });
    Utilities::showErrorMessageDialog (TzDialogNotification, "Replace it?", Utilities::kButtonsYesNoCancel);
    // Noted as soon as the dialog call returns. A list loaded between the click and this line
    // would come first, and the code after a question would find another list than the one it
    // asked about.
    events.add ("answer");
    test::pumpUntil ([&] { return events.size() > 1; });
    EXPECT_EQ (events.joinIntoString (" "), "answer list");
}

TEST_F (Program, WhatIsOpenedAtTheSameTimeWaitsForTheMessagesOfTheOneBefore)
{
    juce::StringArray opened;
    const EventActions actions { { Event::installPlugIn, [&] (EventData path)
    {
        opened.add (*path.as<String>());
        Utilities::showErrorMessageDialog (TzDialogNotification, "Installed " + opened.strings.getLast());
    } } };
    const ModalAnswers answers ({ [&] (juce::Component& first)
    {
        app->anotherInstanceStarted ("/b.tzplugin");
        // The second file arrives under the first message. Half a second is left for a dialog that
        // might come on top; then the first is answered, and the second file has its turn.
        test::pumpUntil ([&] { return juce::Component::getCurrentlyModalComponent() != &first; }, 500);
        test::saying ("Installed /a.tzplugin") (first);
    }, test::saying ("Installed /b.tzplugin") });
    app->anotherInstanceStarted ("/a.tzplugin");
    EXPECT_TRUE (test::pumpUntil ([&] { return opened.size() == 2 && juce::Component::getCurrentlyModalComponent() == nullptr; }));
}

TEST_F (Program, WhatIsOpenedAtTheStartComesAfterTheFirstMessages)
{
    app->shutdown();
    const auto preferences = KvUserPreferences::preferenceFile();
    // Both the preferences and the last settings kept of them have to be unusable, or the program
    // could go back to the kept ones and would have no message to show.
    ASSERT_TRUE (desktop::lastSettings (preferences).deleteFile() && preferences.replaceWithText ("damaged"));
    juce::StringArray opened;
    const EventActions actions { { Event::loadBatchList, [&] (EventData path) { opened.add (*path.as<String>()); } } };
    const ModalAnswers answers ({ [&] (juce::Component& message)
    {
        app->anotherInstanceStarted ("/list.k3b");
        test::pumpUntil ([&] { return ! opened.isEmpty() || juce::Component::getCurrentlyModalComponent() != &message; }, 500);
        EXPECT_TRUE (opened.isEmpty());
        test::saying ("Your preferences could not be read") (message);
    } });
    start();
    EXPECT_TRUE (test::pumpUntil ([&] { return ! opened.isEmpty(); }));
}

TEST_F (Program, AsksAboutNewDownloadsOnlyWhenItIsntStartedToRender)
{
    bool isRendered = false, looksForDownloads = false;
    const EventActions actions { { Event::loadBatchList,
                                   [] (EventData path) { KvDataModel::getInstance()->setBatchListName (*path.as<String>()); } },
                                 { Event::renderAll, [&] { isRendered = true; } },
                                 { Event::scanDownloadsQuietly, [&] { looksForDownloads = true; } } };
    app->shutdown();
    start ("/list.k3b -r");
    EXPECT_TRUE (test::pumpUntil ([&] { return isRendered; }));
    test::pumpPosted();
    EXPECT_FALSE (looksForDownloads);

    app->shutdown();
    start();
    EXPECT_TRUE (test::pumpUntil ([&] { return looksForDownloads; }));
}

//---- Menus

static const Command* find (const Commands& commands, const String& name)
{
    // Goes depth first, so a command in a submenu is found before a later one of the outer menu,
    // and the first of equal names wins. The pointer leads into the given commands and lasts as
    // long as they do.
    for (const auto& command : commands)
    {
        if (command.getName() == name)
            return &command;

        if (const auto* inside = find (command.subMenu, name))
            return inside;
    }

    return nullptr;
}

// A name that stands in no menu fails the test, so that a renamed command isn't taken for one that
// can't be chosen. canPerform() is asked within the loop, as the command may belong to a list that
// lives only that long.
static bool canChoose (const String& name)
{
    const KvApplicationCommandTarget target;

    for (const auto& menu : target.getMenus())
        if (const auto* command = find (menu.commands, name))
            return KvApplicationCommandTarget::canPerform (*command);

    ADD_FAILURE() << "no command " << name;
    return false;
}

TEST_F (Program, MenusOfferWhatCanBeDone)
{
    auto& state = *KvStateManager::getInstance();
    EXPECT_FALSE (canChoose ("Save Batch List As..."));

    const EventActions batch { { Event::saveBatchList, [] {} }, { Event::saveBatchListAs, [] {} }, { Event::loadBatchList, [] {} },
                               { Event::saveSettings, [] {} } };
    state.setBatchHaveItems (true);
    // Saving needs changes, while saving under another name just needs items.
    state.setBatchAltered (false);
    EXPECT_TRUE (canChoose ("Save Batch List As..."));
    EXPECT_FALSE (canChoose ("Save Batch List..."));
    EXPECT_FALSE (canChoose ("Save Settings..."));

    state.setActiveWindowState (kSettingsCard);
    EXPECT_TRUE (canChoose ("Save Settings..."));
    EXPECT_TRUE (canChoose ("Hide Settings Panel"));
    state.setActiveWindowState (kBrowserCard);

    state.currentBatchViewType = 3;
    EXPECT_FALSE (canChoose ("Load Batch List..."));
    state.currentBatchViewType = 0;

    // Two locks at once: each blocks the menus, and giving one back must not free them while the
    // other is held.
    auto clip = std::make_unique<MenuBarLock>(), dialog = std::make_unique<MenuBarLock>();
    EXPECT_FALSE (canChoose ("Load Batch List..."));
    EXPECT_FALSE (canChoose ("Quit"));
    clip = nullptr;    // it stops when the user clicks in the dialog
    EXPECT_FALSE (canChoose ("Quit"));
    dialog = nullptr;
    EXPECT_TRUE (canChoose ("Quit"));
}

TEST_F (Program, PausedInstallsStandInTheMenu)
{
    auto& installs = KvDataModel::getInstance()->GetInstallSessionInfo();
    installs.resize (2);
    installs[0].volumeName = "Loops 1";
    installs[1].volumeName = "Loops 2";
    installs[1].discNumber = 3;

    int resumed = 0;
    const EventActions actions { { Event::resumeInstallation, [&] (EventData number) { resumed = number.valueOr (-1); } } };
    EXPECT_TRUE (canChoose ("Loops 1 Install Disc"));
    // Runs the command at once, as false means no posting, so the number can be compared on the
    // next line. Command 401 has to bring the event with the number 2; -1 would tell of one
    // without a number.
    window().getApplicationCommandManager().invokeDirectly (401, false);
    EXPECT_EQ (resumed, 2);
    installs.clear();
}

TEST_F (Program, KeysReachTheirCommands)
{
    int settings = 0;
    const EventActions actions { { Event::editBatchItem, [&] { ++settings; } } };
    // The same key is pressed twice: without items it must do nothing, with items it runs the
    // command once.
    const juce::KeyPress key ('e', juce::ModifierKeys::commandModifier, 0);
    window().getPeer()->handleKeyPress (key);
    EXPECT_EQ (settings, 0);    // there is nothing to edit

    KvStateManager::getInstance()->setBatchHaveItems (true);
    window().getPeer()->handleKeyPress (key);
    EXPECT_EQ (settings, 1);

    window().getPeer()->handleKeyPress (juce::KeyPress ('f', juce::ModifierKeys::commandModifier, 0));
    // The shortcut brings a field into which one types what to look for.
    EXPECT_NE (test::findComponent (window(), [] (juce::Component& c) { return c.isShowing()
                                                                         && dynamic_cast<juce::TextEditor*> (&c) != nullptr; }), nullptr);

    for (const bool isShown : { false, true })    // F5 hides the tree and shows it again
    {
        window().getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::F5Key));
        EXPECT_EQ (KvStateManager::getInstance()->isProductShown(), isShown);
    }
}

TEST_F (Program, TheKeyboardOpensTheMenus)
{
    const juce::KeyPress help ('h', juce::ModifierKeys::altModifier, 0), none ('x', juce::ModifierKeys::altModifier, 0);
    const std::pair<juce::KeyPress, bool> keys[] { { juce::KeyPress (juce::KeyPress::F10Key), true }, { help, true }, { none, false } };

    for (auto& [key, opens] : keys)
    {
        window().getPeer()->handleKeyPress (key);
        // The menu opens and closes by posted messages, so they are handled after the key and
        // again after the dismissal; otherwise a menu of this round could pass for one of the
        // next.
        test::pumpPosted();
        EXPECT_EQ (juce::Component::getCurrentlyModalComponent() != nullptr, opens) << key.getTextDescription();
        juce::PopupMenu::dismissAllActiveMenus();
        test::pumpPosted();
    }
}

// He has taken over a settings folder with such a link.
TEST_F (Program, WritesNoSettingsIntoADrawingOfTheUsers)
{
    const auto folder = test::temporaryFolder(), drawing = folder.getChildFile ("Drawing.svg"), aside = folder.getChildFile ("aside");
    const auto settings = desktop::Folders::settings().getChildFile ("DefaultPaths.settings");
    // Single quotes and a comment that an XML writer wouldn't put back the same way, so a
    // rewriting shows in the comparison.
    const auto text = "<?xml version='1.0'?><!-- his --><svg width='9'/>";
    const bool wasThere = settings.moveFileTo (aside) && aside.exists();
    ASSERT_TRUE (drawing.replaceWithText (text) && drawing.createSymbolicLink (settings, true));
    MovedHome::correctSettings();
    readSettingsDocument (settings);
    EXPECT_EQ (drawing.loadFileAsString(), text);
    // Counts the drawing itself; a copy laid beside it would be a second.
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFiles, "Drawing*"), 1);
    settings.deleteFile();
    EXPECT_TRUE (! wasThere || aside.moveFileTo (settings));
}

TEST_F (Program, FindsEverythingAgainInAHomeOfAnotherName)
{
    using juce::File;
    const auto home = File::getSpecialLocation (File::userHomeDirectory), former = home.getSiblingFile ("anna");
    const auto ofCompany = home.getSiblingFile (String::fromUTF8 ("M\xc3\xbcller & Sons"));
    const auto onDrive = desktop::Folders::volumeRoots().getFirst().getChildFile ("Old disk/anna");
    const auto settings = desktop::Folders::settings().getChildFile ("TzDPreference.xml");
    const auto textures = desktop::Folders::maker().getChildFile ("Korvane3/Textures").getRelativePathFrom (home);
    const auto describe = [&] (const File& place)
    {
        // One path of each kind: a folder below the home, the home itself, two paths in one text
        // with a comma between them, and one under /media that contains the former home's path in
        // its middle. That one is the same for every place and so must stay as it is.
        juce::XmlElement paths ("TzPreferenceFile");
        paths.setAttribute ("textures", place.getChildFile (textures).getFullPathName());
        paths.setAttribute ("films", place.getFullPathName());
        paths.setAttribute ("drive", "/media" + former.getFullPathName() + "/x");
        paths.createNewChildElement ("rendered")->addTextElement (place.getChildFile ("Films").getFullPathName() + ","
                                                                      + place.getFullPathName());
        return paths.toString (juce::XmlElement::TextFormat().singleLine());    // else long paths begin new ones
    };

    const auto asPreset = [&] (const File& place) { return describe (place).replaceCharacter ('"', '\''); };    // of an earlier version
    const auto places = desktop::Folders::settings().getChildFile ("DefaultPaths.settings");
    const auto placesBefore = places.loadFileAsString();
    const auto homeOfCatalog = desktop::Folders::maker().getChildFile ("Home");

    // As the program sees them.
    const auto read = [] (const File& file)
    {
        const auto document = readSettingsDocument (file);
        // The program adds this attribute when it writes; it is taken out to compare the rest.
        document->removeAttribute ("home");
        return document->toString (juce::XmlElement::TextFormat().singleLine());
    };

    const auto describePlaces = [] (const File& catalog)
    {
        return "<?xml version=\"1.0\" encoding=\"UTF-8\"?> <PROPERTIES><a val=" + catalog.getFullPathName().quoted() + "/></PROPERTIES>";
    };

    // isThere makes a folder in the former home, wasCopied lets the default paths lie in that
    // home, and hasMoved is the expected result. Paths move when the default paths came from the
    // former home too, or when a home beside this one is gone. A disk that isn't connected proves
    // nothing by itself: the second case stays, the last moves because of its default paths.
    struct { const char* name; File place; bool isThere, wasCopied, hasMoved; } cases[]
    {
        { "somebody else's", former, true, false, false }, { "on a disk that isn't connected", onDrive, false, false, false },
        { "the user's own before", former, false, false, true },
        { "with letters that XML writes as numbers", ofCompany, false, false, true },
        { "copied, and kept for a while", former, true, true, true }, { "copied from another disk", onDrive, true, true, true },
        { "copied from a disk that was taken out", onDrive, false, true, true }
    };

    for (const auto& c : cases)
    {
        SCOPED_TRACE (c.name);
        settings.replaceWithText (describe (c.place));    // by an earlier version
        places.replaceWithText (describePlaces ((c.wasCopied ? c.place : home).getChildFile ("Films")));
        homeOfCatalog.deleteFile();
        const auto volumeIn = [] (const File& place) { return place.getChildFile ("Films/V").getFullPathName(); };
        EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE volumeName = 'V'"));
        EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeName, productInfo, catalogFolder) VALUES ('V', 1, ?)",
                                         volumeIn (c.place)));
        EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM Presets_Table WHERE presetName = 'Rust'"));
        EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO Presets_Table (presetType, presetName, presetValue) "
                                         "VALUES ('Texture Fill', 'Rust', ?)", asPreset (c.place)));

        EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM Plug_In_Table WHERE PlugInName = 'P'"));
        EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO Plug_In_Table (PlugInName, PlugInPath) VALUES ('P', ?)", volumeIn (c.place)));

        if (c.isThere)
            c.place.getChildFile (textures).createDirectory();

        MovedHome::correctSettings();
        MovedHome::correctCatalog();
        const auto& now = c.hasMoved ? home : c.place;
        EXPECT_EQ (read (settings), describe (now));
        EXPECT_EQ (read (places), describePlaces (home.getChildFile ("Films")));
        EXPECT_EQ (KorvaneDB::textsOf ("SELECT catalogFolder FROM All_Products_Table WHERE volumeName = 'V'"),
                   juce::StringArray (volumeIn (now)));
        EXPECT_EQ (KorvaneDB::textsOf ("SELECT PlugInPath FROM Plug_In_Table WHERE PlugInName = 'P'"), juce::StringArray (volumeIn (now)));
        EXPECT_EQ (KorvaneDB::textsOf ("SELECT presetValue FROM Presets_Table WHERE presetName = 'Rust'"),
                   juce::StringArray (asPreset (now)));
        // Takes the textures folder along, on which the next cases depend: with it, the user's own
        // before would count as still there.
        c.place.deleteRecursively();
    }

    // His links have whole paths, and one leads to a folder that is a link, too. What he saves there would go with the former home.
    const auto library = desktop::Folders::maker().getChildFile ("Korvane3/Textures"), mine = home.getChildFile ("Pictures/Mine");
    // The target as the link itself names it, not followed further, which tells a corrected link
    // from one that gets there in a roundabout way.
    const auto leadsTo = [] (const File& link) { return link.getNativeLinkedTarget(); };
    const auto linkTo = [&] (const File& target, const char* name)
    {
        EXPECT_TRUE (library.createDirectory() && File::createSymbolicLink (library.getChildFile (name), target.getFullPathName(), true));
        return library.getChildFile (name);
    };
    // Here All leads to the former Pictures. So My 2, to the former All/Mine, has its twin at
    // All/Mine here, which lies in the former Pictures/Mine and so has a twin of its own:
    // Pictures/Mine of this home. Both steps are needed, or the link would still end in the former
    // home. My 3 has no twin and My 4 lies in neither home, so they stay.
    EXPECT_TRUE (mine.createDirectory() && former.getChildFile ("Pictures/Mine").createDirectory()
                  && former.getChildFile ("Pictures").createSymbolicLink (home.getChildFile ("All"), true));
    const auto toTwin = linkTo (former.getChildFile ("Pictures/Mine"), "My 1"), overLink = linkTo (former.getChildFile ("All/Mine"), "My 2"),
               withoutTwin = linkTo (former.getChildFile ("Left"), "My 3"), elsewhere = linkTo (File ("/usr/share"), "My 4");
    EXPECT_TRUE (homeOfCatalog.replaceWithText (former.getFullPathName()));
    MovedHome::correctSettings();
    EXPECT_EQ (leadsTo (toTwin), mine.getFullPathName());
    EXPECT_EQ (leadsTo (overLink), mine.getFullPathName());
    EXPECT_EQ (leadsTo (withoutTwin), former.getChildFile ("Left").getFullPathName());
    EXPECT_EQ (leadsTo (elsewhere), "/usr/share");

    // The program's own folder is such a link, too. Its twin came without what was in it, and then with that.
    const auto own = desktop::Folders::settings().getParentDirectory(), moved = home.getChildFile ("Data/Settings"),
               before = former.getChildFile ("Data/Settings");
    // The program's folder is moved to the former home and a link laid in its place. Its twin
    // exists but is empty, so the first correction leaves the link alone; a link to an empty
    // folder would hide the settings.
    EXPECT_TRUE (before.getParentDirectory().createDirectory() && own.moveFileTo (before) && before.createSymbolicLink (own, false)
                  && moved.createDirectory());
    MovedHome::correctOwnFolders();
    EXPECT_EQ (leadsTo (own), before.getFullPathName());
    EXPECT_TRUE (before.copyDirectoryTo (moved));
    MovedHome::correctOwnFolders();
    EXPECT_EQ (leadsTo (own), moved.getFullPathName());
    // Undoes the move: the link goes first, so that the real folder can take its place, and Data
    // goes after that, as it has to be empty.
    EXPECT_TRUE (own.deleteFile() && moved.moveFileTo (own) && moved.getParentDirectory().deleteFile()
                 && desktop::folderOrigin::note (desktop::Folders::settings(), desktop::folderOrigin::begunHere));    // or the next start asks

    // deleteFile() removes a folder only when it is empty, so Mine comes before Pictures.
    for (const auto& made : { toTwin, overLink, withoutTwin, elsewhere, home.getChildFile ("All"), mine, mine.getParentDirectory() })
        EXPECT_TRUE (made.deleteFile());

    // Once they are noted it doesn't matter what is in the former one, nor what is still to come from there.
    const auto preview = former.getChildFile ("Films/V/1.mov"), again = home.getChildFile ("Films/V/1.mov");
    EXPECT_TRUE (preview.create() && homeOfCatalog.replaceWithText (former.getFullPathName()));
    desktop::MadeFiles ("volume V").add (preview);

    const auto changed = preview.getSiblingFile ("2.mov"), changedHere = again.getSiblingFile ("2.mov");
    EXPECT_TRUE (changed.create());
    desktop::MadeFiles ("volume V").add (changed);
    // The program noted this file while it was empty, and the user has changed it since. After the
    // move its path is corrected, but it must not count as made by the program.
    EXPECT_TRUE (changed.replaceWithText ("by the user") && changedHere.create() && changed.copyFileTo (changedHere));
    desktop::BegunJob::leave ("test", { "a step", preview.getFullPathName(), "/media/drive" });
    const auto films = former.getChildFile ("Films"), filmsHere = home.getChildFile ("Films");
    // The mark names the folder in its text, so both have to change: its files are copied as a
    // copied home would bring them, and the mark is then looked for under this home's path.
    desktop::PlaceMark::lay ("move to " + films.getFullPathName(), films);

    for (const auto& mark : films.findChildFiles (File::findFiles, false))
        EXPECT_TRUE (mark.copyFileTo (filmsHere.getChildFile (mark.getFileName())));

    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto ofBoth = onDrive.getChildFile ("Textures");    // the first home may still be in use
    EXPECT_TRUE (ofBoth.createDirectory() && Utilities::WritePathsToPreferences (Utilities::kTexturePath, ofBoth.getFullPathName()));
    MovedHome::correctCatalog();
    EXPECT_GT (ofBoth.getChildFile (".shared-by-korvane").getSize(), 0);
    EXPECT_TRUE (Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual) && onDrive.deleteRecursively());
    const auto move = "move to " + filmsHere.getFullPathName();
    EXPECT_TRUE (desktop::PlaceMark::isThere (move));
    desktop::PlaceMark::remove (move);
    EXPECT_EQ (filmsHere.getNumberOfChildFiles (File::findFiles), 0);
    desktop::BegunJob::settle ("test", [&] (auto& note)
    {
        EXPECT_EQ (note, juce::StringArray ("a step", again.getFullPathName(), "/media/drive"));
        return true;
    });
    const auto noted = desktop::MadeFiles ("volume V").getFiles();
    EXPECT_TRUE (std::ranges::count (noted, changedHere) == 1 && ! desktop::MadeFiles ("volume V").contains (changedHere));
    // Noted but not there yet. An empty file with the time of the preview is then taken for the
    // one noted, and the former path no longer is.
    EXPECT_FALSE (desktop::MadeFiles ("volume V").contains (again));
    EXPECT_TRUE (again.create() && again.setLastModificationTime (preview.getLastModificationTime()));
    EXPECT_TRUE (desktop::MadeFiles ("volume V").contains (again) && ! desktop::MadeFiles ("volume V").contains (preview));
    desktop::MadeFiles ("volume V").forget();
    EXPECT_TRUE (former.deleteRecursively() && home.getChildFile ("Films").deleteRecursively());

    // An install that was paused there goes on here.
    const auto sessions = settings.getSiblingFile ("InstallSessions.xml");
    sessions.replaceWithText ("<products home=" + former.getFullPathName().quoted() + "><volume id='V' version='1'><disc previewInstallDir="
                              + former.getChildFile ("Films").getFullPathName().quoted() + "/></volume></products>");
    // Reads the file into the model; home names the home in which it was written, by which the
    // folder of the disc is corrected.
    InstallSessionInfo::GetInstallSessionInfo();
    auto& paused = KvDataModel::getInstance()->GetInstallSessionInfo();
    ASSERT_EQ (paused.size(), 1u);
    EXPECT_EQ (paused[0].children[0].previewInstallDir, home.getChildFile ("Films").getFullPathName());
    paused.clear();
    sessions.deleteFile();

    // The home of an account of the system's, and that of a colleague, whose server isn't mounted yet.
    const auto mountPoint = home.getChildFile ("server");
    mountPoint.createDirectory();

    // None of these is a former home: the first lies elsewhere in the system, the second is an
    // empty folder in this home and the third is a path below it that doesn't exist. Being gone
    // isn't enough here to count as moved.
    for (const auto& ofAnother : { describe (File ("/var/mail")), describe (mountPoint), describe (mountPoint.getChildFile ("homes/bob")) })
    {
        settings.replaceWithText (ofAnother);
        MovedHome::correctSettings();
        EXPECT_EQ (read (settings), ofAnother);
    }

    mountPoint.deleteFile();

    // Who keeps two computers alike has a link there, and may have another name on this one.
    const auto forBoth = test::temporaryFolder().getChildFile ("dotfiles").getChildFile (settings.getFileName());
    forBoth.create();
    ASSERT_TRUE (forBoth.replaceWithText (describe (former)) && settings.deleteFile() && forBoth.createSymbolicLink (settings, true));
    MovedHome::correctSettings();
    // The text behind the link is corrected, but the link has to stay: replacing it by a file
    // would part the settings of the two computers.
    EXPECT_TRUE (settings.isSymbolicLink());
    EXPECT_EQ (read (settings), describe (home));
    settings.deleteFile();

    // The name of a stranger's volume, which was looked at last. All that lies in the user's home would be looked for elsewhere.
    const auto other = settings.getSiblingFile ("Some.xml");
    // The textures path put straight behind the folder that holds the homes. Read backwards from
    // its end it would make that folder the former home, such as /home, and then /home/me/Films
    // would become /home/me/me/Films. It is put before the textures attribute, so it is met first.
    const auto name = home.getParentDirectory().getChildFile (textures).getFullPathName();
    const auto withName = describe (home).replace (" textures=", " volume=" + name.quoted() + " textures=");
    other.replaceWithText (withName);
    MovedHome::correctSettings();
    // Compared as raw text, so the file must not even be written anew.
    EXPECT_EQ (other.loadFileAsString(), withName);
    EXPECT_TRUE (places.replaceWithText (placesBefore) && other.deleteFile()
                  && KorvaneDB::execute ("DELETE FROM Plug_In_Table WHERE PlugInName = 'P'")
                  && KorvaneDB::execute ("DELETE FROM Presets_Table WHERE presetName = 'Rust'"));
}
