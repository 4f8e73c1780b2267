/*
 * Opens the preferences dialog through the program's own event and checks what its pages change on
 * disk, in the settings and in the databases. A test queues answers in a ModalAnswers object, and
 * each dialog or progress window that comes up uses the next one, so the order of that list is
 * part of what is tested. For the libraries, moveTo opens the page with the movers, hands a folder
 * to one of them as if the user had chosen it, and leaves the questions that follow to the
 * expected answers. The library paths are settings of the whole program, so tests that redirect
 * them usually read the old path first and write it back last.
 */
#include "TestProgram.h"
#include <korvane3/catalog/DemoVolumes.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/shell/WindowPlacement.h>
#include <korvane3/shell/preferences/MoveToNewLocComponent.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/database/PresetsDB.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>
#include <testkit/NamedDrive.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/dialogs/DialogTitles.h>
#include <widgetry/grid/ComponentMatrix.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/KvMyLabel.h>
#include <unistd.h>

using test::ModalAnswers;

// Changes the state with a synchronous notification, so the listeners of the box have run when
// this returns. The assertion leaves only this helper: a caption that isn't found fails the test,
// but the caller goes on with its next step.
static void flip (juce::Component& dialog, const juce::String& caption)
{
    // The search goes by name alone and the cast comes afterwards, so a component of that name
    // which isn't a CheckButton gives null and fails below.
    auto* box = dynamic_cast<CheckButton*> (test::findComponent (dialog, [&] (auto& c) { return c.getName() == caption; }));
    ASSERT_NE (box, nullptr) << caption;
    box->setToggleState (! box->getToggleState(), juce::sendNotificationSync);
}

// Runs the same two flips twice, first ended by "Cancel" and then by "OK". As a flip inverts what
// it finds, the second run gives the expected values only if "Cancel" has really put both boxes
// back: on, flipped to off, dropped, then flipped from on to off again and kept.
TEST_F (Program, KeepsPreferencesOnlyAfterOK)
{
    // The ending is captured by value, as the inner lambda is stored in the answers and called
    // later, when the dialog is there.
    const auto show = [] (const char* ending)
    {
        ModalAnswers answers ({ [=] (juce::Component& dialog)
        {
            // One box is on the page that opens first and the other behind "Dialog", so a change
            // has to survive the switch to another page as well.
            flip (dialog, "Display Tooltip");
            ModalAnswers::click ("Dialog") (dialog);
            // Lets whatever the click on the tab has posted run before a box of the new page is
            // looked for.
            test::pumpPosted();
            flip (dialog, "Confirm on applying mask.");
            ModalAnswers::click (ending) (dialog);
        } });
        send (Event::showPreferences);
    };

    // Gives three flags: the two settings in memory, and whether the file on disk already has the
    // new value of the first one. Memory and file are read separately, so "OK" has to write at
    // once and not just when the program ends.
    const auto isChanged = []
    {
        const auto& general = KvUserPreferences::getInstance()->general();
        const auto file = KvUserPreferences::preferenceFile().loadFileAsString();
        return juce::Array<bool> { ! general.showTooltip, ! general.notifyOnApplyMask, file.contains ("showTooltip=\"0\"") };
    };

    show ("Cancel");
    EXPECT_EQ (isChanged(), (juce::Array<bool> { false, false, false }));
    show ("OK");
    EXPECT_EQ (isChanged(), (juce::Array<bool> { true, true, true }));
}

// The list has two answers because the failure to save has to come up as a dialog of its own
// directly after the "OK" of the preferences, and not at a later start or at the end.
TEST_F (Program, TellsAtOnceThatPreferencesCouldNotBeSaved)
{
    // Lives until the end of the test, so it covers the moment at which the "OK" saves.
    const FullDrive full;
    ModalAnswers answers ({ ModalAnswers::click ("OK"), ModalAnswers::click ("OK") });    // of the preferences, and of the message
    send (Event::showPreferences);
}

// A selected file from an earlier place of the program's own sounds has to be recognised as the
// standard one: its old path ends in Alert_sfx/Alert.ogg, and it is offered once as "Alert"
// instead of twice. A sound of the user's keeps its full path and gets an entry under its bare
// name.
TEST_F (Program, StandardSoundsAreOfferedOnce)
{
    auto& general = KvUserPreferences::getInstance()->general();
    general.userSelectedRCAlertFile = "/before/the/update/Alert_sfx/Alert.ogg";
    general.userSelectedIDAlertFile = "/media/stick/Chord.ogg";    // the user's own
    // Both indexes start with the same value although the two sounds differ, so the right names at
    // the end can only come from the selected files.
    general.currentRCAlertFileIndex = general.currentIDAlertFileIndex = 3;
    juce::StringArray offered;
    // Writes into a local of the test by reference. That holds because the dialog has been
    // answered by the time send returns, and the list is read after that.
    ModalAnswers answers ({ [&] (juce::Component& dialog)
    {
        const auto& sounds = *test::find<juce::ComboBox> (dialog);

        for (int i = 0; i < sounds.getNumItems(); ++i)
            offered.add (sounds.getItemText (i));

        ModalAnswers::click ("OK") (dialog);
    } });
    send (Event::showPreferences);
    EXPECT_EQ (offered, juce::StringArray ("Alert", "Chord", "Choose File..."));
    // The old path is replaced by the place where the standard sound lies now, whereas the user's
    // own path below comes through unchanged.
    EXPECT_EQ (general.currentRCAlertFileName, KvUserPreferences::alertSound ("Alert.ogg"));
    EXPECT_EQ (general.currentIDAlertFileName, "/media/stick/Chord.ogg");
}

// Presses ten keys in a row and notes the name of the focused component after each, so the whole
// way is compared at once and a failure shows where it went astray.
TEST_F (Program, KeysLeadThroughThePreferences)
{
    juce::StringArray way;
    ModalAnswers answers ({ [&] (juce::Component& dialog)
    {
        const auto focused = [] { return juce::Component::getCurrentlyFocusedComponent(); };
        ModalAnswers::click ("Dialog") (dialog);
        test::pumpPosted();
        auto* first = test::findComponent (dialog, [] (auto& c) { return c.getName() == "Notify when searched records are not found."; });
        first->grabKeyboardFocus();
        // The focus may arrive only after some messages have been handled. Keys sent before that
        // would start from another component and shift the whole list.
        ASSERT_TRUE (test::pumpUntil ([&] { return focused() == first; }));

        for (int key : { juce::KeyPress::upKey, juce::KeyPress::downKey, juce::KeyPress::tabKey, juce::KeyPress::tabKey,
                         juce::KeyPress::tabKey, juce::KeyPress::tabKey,
                         juce::KeyPress::tabKey, juce::KeyPress::rightKey, juce::KeyPress::leftKey, juce::KeyPress::tabKey })
        {
            // Goes in through the window's peer, as a key of the keyboard does, so the dialog's
            // own handling of arrows and tabs takes part and not just the focused component.
            dialog.getPeer()->handleKeyPress (juce::KeyPress (key));
            // Without a focus the word "nothing" is noted, so the list keeps one entry for each
            // key and the later ones stay comparable.
            way.add (focused() != nullptr ? focused()->getName() : "nothing");
        }

        ModalAnswers::click ("Cancel") (dialog);
    } });
    send (Event::showPreferences);
    // One name for each key: up stays on the first box, down goes to the next, five tabs pass the
    // two buttons, "OK" and "Cancel" and reach the tab "General", right and left go to "Presets"
    // and back, and the last tab lands on "Dialog".
    EXPECT_EQ (way, juce::StringArray ("Notify when searched records are not found.",
                                       "Notify when Shy Mode is clicked with no product selected.", "Enable All", "Disable All",
                                       "OK", "Cancel", "General", "Presets", "General", "Dialog"));
}

// Stored bounds may come from other monitors or a damaged file, and must neither be taken as they
// are nor lose the limits of the window.
TEST_F (Program, ItsWindowFitsOnTheMonitorsOfToday)
{
    juce::ComponentBoundsConstrainer limits;
    limits.setMinimumSize (500, 300);
    juce::ResizableWindow window ("Window", true);
    window.setConstrainer (&limits);
    // Far too wide and far too low: the width of 2000000000 has to shrink to that of all displays
    // together, and the height of 1 has to grow to the constrainer's minimum of 300.
    KvUserPreferences::getInstance()->setAppSize (10, 10, 2000000000, 1);
    placeMainWindow (window, true);
    EXPECT_EQ (window.getWidth(), juce::Desktop::getInstance().getDisplays().getTotalBounds (true).getWidth());
    EXPECT_EQ (window.getHeight(), 300);

    // The first session may be killed: the next one has the same window.
    placeMainWindow (window, false);
    // Read after a placement with false, as in a first session. The bounds are then changed to 600
    // x 400 before the placement with true, so equal bounds afterwards can come only from what was
    // stored and not from what the window still had. Nothing is called in between to save them, as
    // a killed session couldn't do it either.
    const auto first = window.getBounds();
    window.setBounds (0, 0, 600, 400);
    placeMainWindow (window, true);
    EXPECT_EQ (window.getBounds(), first);
    window.setConstrainer (nullptr);
}

// Two windows play the sessions before and after a restart. What is remembered has to hold both
// the maximised state and the bounds beneath it: with the maximised bounds alone, the second
// window would have no smaller size to return to.
TEST_F (Program, AMaximisedWindowReturnsToItsSizeAfterARestart)
{
    const juce::Rectangle<int> own (40, 30, 700, 500);
    juce::ResizableWindow before ("Before", true), after ("After", true);
    before.setBounds (own);
    before.setVisible (true);
    before.setFullScreen (true);
    // If the desktop hasn't really maximised the window, the comparisons below would hold without
    // proving anything, so the test stops here.
    ASSERT_NE (before.getBounds(), own);
    rememberMainWindow (before);

    juce::ComponentBoundsConstrainer limits;
    after.setConstrainer (&limits);
    placeMainWindow (after, true);
    after.setVisible (true);
    EXPECT_TRUE (after.isFullScreen());
    EXPECT_EQ (after.getBounds(), before.getBounds());
    // Leaving full screen has to give 700 x 500 at (40, 30), a size that the second window has
    // never been given directly.
    after.setFullScreen (false);
    EXPECT_EQ (after.getBounds(), own);
    // The window keeps a plain pointer to the constrainer. The limits are declared after the
    // windows and so are destroyed first, which would leave the pointer dangling while the window
    // is torn down.
    after.setConstrainer (nullptr);
}

// The progress while both places are compared, and while mixes of textures follow
static void compares (juce::Component&) {}
// Both do nothing but use up one place in the list of answers. Without such an entry the progress
// window would take the answer that is meant for the message after it. They are separate so that a
// list tells which progress is expected.
static void copies (juce::Component&) {}

// The value is the position of the mover among those found in the dialog, counted from 1. If their
// order on the page changes, these numbers have to change with it, or tests would move the wrong
// library.
enum class Library { catalog = 1, textures };    // as they stand on the page

// Puts one more answer in front of the expected ones: it gives the folder to the mover and then
// closes the preferences with "Cancel", which shows that a move counts without the "OK". The list
// is taken by value because it is extended here. The lambda holds the folder and the library by
// reference, which is enough as it runs before this function returns.
static void moveTo (const juce::File& chosen, std::vector<ModalAnswers::Answer> expected, Library library)
{
    expected.insert (expected.begin(), [&] (juce::Component& dialog)
    {
        int movers = 0;
        auto* mover = test::findComponent (dialog, [&] (auto& c)
        {
            // The cast is tested first, so only movers are counted. For the textures the first one
            // gives 1 and is passed over, the second gives 2 and ends the search.
            return dynamic_cast<MoveToNewLocComponent*> (&c) && ++movers == (int) library;
        });
        // Leaves the lambda before the null pointer would be used. The dialog then isn't closed by
        // this answer.
        ASSERT_NE (mover, nullptr);
        static_cast<MoveToNewLocComponent*> (mover)->onChoice (chosen);
        ModalAnswers::click ("Cancel") (dialog);
    });

    ModalAnswers answers (expected);
    // The page with the movers. Its number travels as a pointer to a local, which is valid as long
    // as the event is handled before this function returns.
    int page = 3;
    KvEventHandler::getInstance()->handleEvent (Event::showPreferences, &page);
}

static void moveTexturesTo (const juce::File& chosen, const std::vector<ModalAnswers::Answer>& expected)
{
    moveTo (chosen, expected, Library::textures);
}

// Follows one library through four situations: moved by the user, lost for good, found again while
// a new one is in use, and exchanged for another that he has sorted in his own way. After each one
// the folder in the settings is compared with the place where the textures are then.
TEST_F (Program, FindsTheTexturesWhereTheUserHasMovedThemHimself)
{
    const auto pictures = test::temporaryFolder(), textures = pictures.getChildFile ("Textures"), now = pictures.getChildFile ("Stock/Tx");
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    ASSERT_TRUE (textures.getChildFile ("Standard/Rust.tzTexture").create() && textures.getChildFile ("My/Sky.tzTexture").create());
    // The folder above the new place has to exist already, as moving a folder only renames it and
    // doesn't make the way to it. The photo makes the folder one of the user's that holds more
    // than the library.
    ASSERT_TRUE (pictures.getChildFile ("holiday.jpg").create() && now.getParentDirectory().createDirectory());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, textures.getFullPathName());
    auto& preferences = *KvUserPreferences::getInstance();
    const auto usualOutput = preferences.getDefaultOutputLocation();
    // The output goes into a folder inside the library, so its path has to be changed together
    // with that of the library.
    preferences.setDefaultOutputLocation (textures.getChildFile ("My").getFullPathName());
    ASSERT_TRUE (textures.moveFileTo (now));

    StarterLibrary::install();
    EXPECT_FALSE (textures.exists());    // an empty one would hide that they are missing

    // The chosen folder is the library itself under another name, "Tx". As nothing is left at the
    // old place there is nothing to ask or compare, and one message is the whole list.
    moveTexturesTo (now, { ModalAnswers::click ("OK") });
    EXPECT_EQ (getTextureFolder(), now);
    // Only the part of the path that names the library is exchanged: what was Textures/My is now
    // Stock/Tx/My.
    EXPECT_EQ (preferences.getDefaultOutputLocation(), now.getChildFile ("My").getFullPathName());
    preferences.setDefaultOutputLocation (usualOutput);
    EXPECT_TRUE (now.getChildFile ("My/Sky.tzTexture").existsAsFile());

    // Their drive is gone for good.
    ASSERT_TRUE (now.moveFileTo (pictures.getChildFile ("gone")));
    // The chosen folder has no library that could be recognised: "gone" is just a folder in it. So
    // the program asks whether it should begin a new one, which then lies in "Textures" below the
    // choice, at the very path that the first one had.
    moveTexturesTo (pictures, { ModalAnswers::click ("Yes"), ModalAnswers::click ("OK") });
    EXPECT_EQ (getTextureFolder(), textures);
    EXPECT_TRUE (textures.isDirectory());

    // And comes back.
    moveTexturesTo (pictures.getChildFile ("gone"), { ModalAnswers::click ("Yes"), compares, ModalAnswers::click ("OK") });
    // This time a library was in use, the new one, which is why a question and a comparison came
    // before the switch.
    EXPECT_EQ (getTextureFolder(), pictures.getChildFile ("gone"));

    // He has sorted those of another place.
    const auto sorted = pictures.getChildFile ("Sorted/Textures");
    // It has no "Standard" folder, just one of the user's own making, and has to be recognised all
    // the same when the folder above it is chosen.
    ASSERT_TRUE (sorted.getChildFile ("Wood/Oak.tzTexture").create());
    moveTexturesTo (sorted.getParentDirectory(), { ModalAnswers::click ("Yes"), compares, ModalAnswers::click ("OK") });
    EXPECT_EQ (getTextureFolder(), sorted);
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// A new one in its place would hide that his own are missing. Who has deleted it gets one with the next start.
TEST_F (Program, TellsOnceThatTheUserHasMovedTheTexturesAway)
{
    // Three losses of the same folder are played through: between two sessions, while the program
    // runs, and for a second start in a row. The first start after a loss tells of it and makes
    // nothing; the start after that stays silent and makes a new folder.
    const auto usual = getTextureFolder(), moved = test::temporaryFolder().getChildFile ("Textures");
    ASSERT_TRUE (usual.getChildFile ("My/Sky.tzTexture").create());
    // Ends the session, takes the library away and starts again with the given dialogs expected.
    // The answers live just as long as this start, so they can't catch a dialog of a later step.
    const auto startWithout = [&] (std::vector<ModalAnswers::Answer> expected)
    {
        app->shutdown();
        // The second use finds the folder already moved while the program was running. The first
        // half of the condition covers that, as there is nothing left to move.
        EXPECT_TRUE (! usual.exists() || usual.moveFileTo (moved));
        const ModalAnswers answers (expected);
        start();
    };

    startWithout ({ test::saying (usual.getFullPathName() + " isn't there any more") });
    EXPECT_FALSE (usual.exists());
    moveTexturesTo (moved.getParentDirectory(), { ModalAnswers::click ("OK") });
    EXPECT_EQ (getTextureFolder(), moved);

    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName());
    ASSERT_TRUE (moved.moveFileTo (usual));
    // A start with the library back in its place comes in between. After it a new loss is told
    // again, although the same path had been reported before.
    app->shutdown();
    start();
    // The running program doesn't notice this by itself. The call to install that follows mustn't
    // put an empty folder there, or the next start would have nothing to report.
    ASSERT_TRUE (usual.moveFileTo (moved));    // while the program runs
    StarterLibrary::install();
    EXPECT_FALSE (usual.exists());
    startWithout ({ test::saying ("isn't there any more") });
    app->shutdown();
    // No answers are waiting here, as the loss was told in the start before. The folder that
    // exists afterwards is a new one, while the user's own still lies at the other place.
    start();
    EXPECT_TRUE (usual.isDirectory());
    moveTexturesTo (moved.getParentDirectory(), { ModalAnswers::click ("Yes"), compares, ModalAnswers::click ("OK") });
    EXPECT_EQ (getTextureFolder(), moved);
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual.getFullPathName());
}

// It came in an archive, with a link to a folder of the user's, or to one that he may make later.
TEST_F (Program, AsksBeforeALibraryLeadsToOtherFolders)
{
    // Every candidate library here has something that leads out of it or that can't be followed to
    // its end. The question has to name the link and its target, and "Cancel" has to leave the
    // library in use where it was.
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto own = test::temporaryFolder().getChildFile ("Textures");
    ASSERT_TRUE (own.getChildFile ("Standard/Oak.tzTexture").create());

    // Three cases: a link inside the textures to a folder that exists, the same to one that
    // doesn't exist yet, and a link in the place of the mixes beside the textures.
    for (const auto& [link, isThere] : { std::pair ("Textures/My/Wood", true), { "Textures/My/Wood", false }, { "Grainblend", true } })
    {
        // Written anew in each round, so that a case which fails to keep the old library doesn't
        // spoil the next one.
        Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getFullPathName());
        const auto folder = test::temporaryFolder(), place = folder.getChildFile (link);
        const auto pictures = folder.getSiblingFile (folder.getFileName() + " Pictures");
        // A relative target counts from the folder that holds the link. "Grainblend" lies directly
        // in the chosen folder, so one step up leaves it. "Textures/My/Wood" lies in "My", so it
        // takes three: to "Textures", to the chosen folder, and out of it.
        const auto path = juce::String (place.getParentDirectory() == folder ? "../" : "../../../") + pictures.getFileName();
        // For the middle case the target is left out on purpose. The link then leads nowhere for
        // now, but would open as soon as somebody makes a folder of that name.
        ASSERT_TRUE (folder.getChildFile ("Textures/Standard/Rust.tzTexture").create() && (! isThere || pictures.createDirectory())
                     && place.getParentDirectory().createDirectory() && juce::File::createSymbolicLink (place, path, false));
        moveTexturesTo (folder, { test::saying (juce::String (link) + " to " + pictures.getFullPathName(), "Cancel") });
        EXPECT_EQ (getTextureFolder(), own);
    }

    // A file of its own has the name of what a link leads to on a drive that is away.
    const auto hidden = test::temporaryFolder().getChildFile ("Textures/Standard");
    // The link's target on the absent drive ends in Standard/x/V, and the library has a file
    // Standard/x/V of its own. A check that matches the ends of paths could take the link for one
    // that stays inside, so it has to be named with its full target.
    ASSERT_TRUE (hidden.getChildFile ("Rust.tzTexture").create() && hidden.getChildFile ("x/V").create()
                 && juce::File::createSymbolicLink (hidden.getChildFile ("V"), "/media/anna/Disk/Standard/x/V", false));
    moveTexturesTo (hidden.getParentDirectory(), { test::saying ("V to /media/anna/Disk/Standard/x/V", "Cancel") });

    // These lead out of it as soon as a folder has come, or a link has made way for one.
    for (const auto* path : { "../Later/../Standard/hop/../../../Documents", "../Standard/hop/../../Documents" })
    {
        const auto crafted = test::temporaryFolder().getChildFile ("Textures"), link = crafted.getChildFile ("My/Wood");
        // "hop" leads to a/b, so the ".." behind it climbs from Standard/a/b and not from
        // Standard. Followed that way, the first path ends at Textures/Documents. With "hop" taken
        // for a plain folder, the same text ends in "Documents" beside "Textures", and so outside
        // the library.
        ASSERT_TRUE (crafted.getChildFile ("Standard/a/b/Rust.tzTexture").create() && link.getParentDirectory().createDirectory()
                     && juce::File::createSymbolicLink (crafted.getChildFile ("Standard/hop"), "a/b", false)
                     && juce::File::createSymbolicLink (link, path, false));
        moveTexturesTo (crafted.getParentDirectory(), { test::saying ("My/Wood to ", "Cancel") });
        EXPECT_EQ (getTextureFolder(), own);
    }

    // Nobody can get to the end of its folders.
    const auto deep = test::temporaryFolder().getChildFile ("Textures");
    // 150 folders, each inside the one before. The search gives up on the way down and has to say
    // so with the topmost name, instead of taking the part that it has seen for the whole.
    ASSERT_TRUE (deep.getChildFile ("Standard/Rust.tzTexture").create()
                 && deep.getChildFile (juce::String::repeatedString ("a/", 150)).createDirectory());
    moveTexturesTo (deep.getParentDirectory(), { test::saying ("a to what can't be looked at", "Cancel") });
    EXPECT_EQ (getTextureFolder(), own);
    // Now the same library is the one in use. It can't be searched to its end either, so it isn't
    // moved at all.
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, deep.getFullPathName());
    moveTexturesTo (test::temporaryFolder(), { test::saying ("Everything stays where it was") });
    EXPECT_TRUE (deep.isDirectory());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getFullPathName());

    // A name from an old system, which no text can hold
    const auto odd = test::temporaryFolder(), pictures = odd.getChildFile ("Pictures");
    ASSERT_TRUE (odd.getChildFile ("Textures/Standard/Rust.tzTexture").create() && pictures.createDirectory());
    // Calls the system directly, since the byte 255 isn't valid UTF-8 and a juce::String couldn't
    // carry the name. An octal escape takes three digits at most, so the "d" after it is a letter
    // of the name; in a hexadecimal one it would count as another digit.
    ASSERT_EQ (symlink ("../Pictures", (odd.getFullPathName() + "/Textures/b").toStdString().append ("\377d").c_str()), 0);
    // Only the end of the message is expected here: the target is readable, while the link's own
    // name can't be written as text.
    moveTexturesTo (odd, { test::saying (" to " + pictures.getFullPathName(), "Cancel") });
    EXPECT_EQ (getTextureFolder(), own);

    // The user's own library has such a link, too, which leads to the same from elsewhere.
    const auto other = test::temporaryFolder().getChildFile ("Other/One"), wood = own.getChildFile ("Wood");
    // The album lies beside the folder that holds the library, and the place of the mixes is a
    // link to it. So the mixes are the user's photos in another folder.
    const auto photo = own.getParentDirectory().getSiblingFile ("Album/photo.png"), mixes = own.getSiblingFile ("Grainblend");
    // The target "../Wood" counts from inside the library and means a folder beside it, which
    // doesn't exist. The link has to survive the move even so.
    ASSERT_TRUE (other.createDirectory() && juce::File::createSymbolicLink (wood, "../Wood", false));
    // Leaves the library by name and comes back into it. After a move the text would work only as
    // long as the library is called "Textures".
    ASSERT_TRUE (juce::File::createSymbolicLink (own.getChildFile ("Near"), "../Textures/Standard", false));
    ASSERT_TRUE (photo.create() && photo.getParentDirectory().createSymbolicLink (mixes, false));
    moveTexturesTo (other, { test::saying ("what may be yours, like \"Wood\"", "Yes"), ModalAnswers::click ("OK") });
    // From the new place "../Wood" would mean another folder, so the link is rewritten to the full
    // path of what it meant before. The comparison reads the text stored in the link and doesn't
    // follow it.
    EXPECT_EQ (other.getChildFile ("Textures/Wood").getNativeLinkedTarget(), own.getSiblingFile ("Wood").getFullPathName());
    EXPECT_EQ (other.getChildFile ("Textures/Near").getNativeLinkedTarget(), "Standard") << "it would go by names outside";
    // The linked folder of mixes arrives as a real one with its contents. The link at the old
    // place is gone, and the photo behind it is still there, so what a link leads to has been
    // copied and not moved.
    EXPECT_TRUE (photo.existsAsFile() && other.getChildFile ("Grainblend/photo.png").existsAsFile() && ! mixes.isSymbolicLink());
    EXPECT_TRUE (photo.getParentDirectory().deleteRecursively());

    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// An archive has links to many folders of its own as well, with names as wide as they can be.
TEST_F (Program, TellsFirstWhereALibraryLeadsToTheUsersOwnFolders)
{
    // The archive has one link to the user's letters and nine that stay within the archive. The
    // one that matters has to come first in the message, or the long names of the others would
    // push it out of sight.
    const auto home = juce::File::getSpecialLocation (juce::File::userHomeDirectory);
    const auto letters = home.getChildFile ("Documents/Letters/2027/Anna"), archive = home.getChildFile ("Downloads/Bob");
    const auto links = archive.getChildFile ("Textures/My"), usual = getTextureFolder();
    ASSERT_TRUE (letters.createDirectory() && links.createDirectory() && archive.getChildFile ("Textures/Standard/Rust.tzTexture").create()
                 && letters.createSymbolicLink (links.getChildFile ("Wood"), false));

    for (int i = 0; i < 9; ++i)
    {
        // The character takes two bytes in UTF-8, so 120 of them and a digit make 241 bytes, close
        // below the 255 that common file systems allow for a name. They are also wide when drawn,
        // which puts the layout of the dialog to the test.
        const auto name = juce::String::repeatedString (juce::String::fromUTF8 ("\xc7\x84"), 120) + juce::String (i);
        // The links lie in Textures/My, so two steps up reach the archive itself. These targets
        // are part of what was unpacked, although they are outside the textures.
        ASSERT_TRUE (archive.getChildFile (name).createDirectory()
                     && juce::File::createSymbolicLink (links.getChildFile (name), "../../" + name, false));
    }

    moveTexturesTo (archive, { [&] (juce::Component& dialog)
    {
        // Finds the text of the message by its description for screen readers, as the first
        // component that has one.
        const auto* body = test::findComponent (dialog, [] (auto& c) { return c.getDescription().isNotEmpty(); });
        ASSERT_NE (body, nullptr);
        const auto lines = juce::StringArray::fromLines (body->getDescription());
        // Index 2 is the third line. If the text has fewer lines, the array gives an empty string
        // and the check fails with the whole text shown.
        EXPECT_TRUE (lines[2].endsWith ("My/Wood to " + letters.getFullPathName())) << body->getDescription();
        constexpr int smallScreen = 768, panelOfDesktop = 40;
        // At most 768 - 40 = 728 pixels, though ten links with long names are to be listed.
        EXPECT_LE (dialog.getHeight(), smallScreen - panelOfDesktop);
        ModalAnswers::click ("Cancel") (dialog);
    } });
    EXPECT_EQ (getTextureFolder(), usual);
    EXPECT_TRUE (archive.deleteRecursively() && letters.getParentDirectory().getParentDirectory().deleteRecursively());
}

// The program advises to choose the folder anew when another drive has taken its place. This one came from a stranger.
TEST_F (Program, AsksBeforeALibraryOnAnotherDriveOfItsNameLeadsToOtherFolders)
{
    // A drive is exchanged for another of the same name with folders at the same paths. Choosing
    // the folder anew is the way to accept it, but its links have to be asked about first, as the
    // paths look like the user's own.
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto usualCatalog = Utilities::getDefaultKorvane3CatalogPath();
    test::NamedDrive drive ("DATA");
    const auto textures = drive.folder.getChildFile ("Textures"), catalog = drive.folder.getChildFile ("catalog");

    // Comes before any setting is written, so a skipped run has nothing to put back.
    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    ASSERT_TRUE (textures.getChildFile ("Standard/Rust.tzTexture").create() && catalog.getChildFile ("UpdatesXML/A.xml").create());
    // Both libraries have to be in use before the drive is exchanged: only then do the same paths
    // count as being on a drive that is missing.
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, textures.getFullPathName());
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, catalog.getFullPathName());
    drive.exchange();

    // One link at a time, in the textures, in the place of the mixes and in the catalog.
    for (const auto& link : { textures.getChildFile ("My"), textures.getSiblingFile ("Grainblend"), catalog.getChildFile ("Films") })
    {
        const auto own = test::temporaryFolder();
        ASSERT_TRUE (own.createSymbolicLink (link, false));

        // With three links and three choices there are nine questions. A link in one library is
        // asked about even when the other library is chosen, since accepting the drive accepts
        // both.
        for (const auto& [library, chosen] : { std::pair (Library::textures, drive.folder), { Library::textures, textures },
                                               { Library::catalog, drive.folder } })
            moveTo (chosen, { test::saying (link.getFullPathName() + " to " + own.getFullPathName(), "Cancel") }, library);

        // After three times "Cancel" neither library has been accepted. The link is removed so
        // that the next round has just its own.
        EXPECT_TRUE (Utilities::isOnMissingDrive (textures) && Utilities::isOnMissingDrive (catalog) && link.deleteFile());
    }

    // Without links no question is left. One choice is enough for both: the catalog is no longer
    // counted as missing either, though only the textures were chosen.
    moveTexturesTo (textures, { test::saying ("uses " + textures.getFullPathName()) });
    EXPECT_FALSE (Utilities::isOnMissingDrive (textures) || Utilities::isOnMissingDrive (catalog));
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, usualCatalog);
}

// In place of the system's own
static juce::File listOfDrives;

// A definition in the program itself is used in place of the one in the C library. It opens the
// test's list just for /etc/fstab, and only while one is set; other tables, such as that of the
// mounted drives, are opened as asked.
extern "C" FILE* setmntent (const char* path, const char* mode) noexcept
{
    // A default File stands for "no list set", so outside the one test that sets it the real table
    // is read.
    const bool isOwn = listOfDrives != juce::File() && std::string_view (path) == "/etc/fstab";
    return std::fopen (isOwn ? listOfDrives.getFullPathName().toRawUTF8() : path, mode);
}

// A backup ran without it, and has left a folder of the same path there.
TEST_F (Program, TellsThatTheDriveOfALibraryIsntMounted)
{
    // The list names the folder as the place of a drive, but nothing is mounted there. The
    // textures in it can be read and yet mustn't be taken for those of the drive, or the two would
    // drift apart.
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto drive = test::temporaryFolder(), textures = drive.getChildFile ("Textures");
    const auto list = test::temporaryFolder().getChildFile ("fstab");
    ASSERT_TRUE (textures.getChildFile ("Standard/Rust.tzTexture").create()
                 && list.replaceWithText ("/dev/null " + drive.getFullPathName() + " ext4 nofail 0 2\n"));
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, textures.getFullPathName());
    // The program ends before the list is exchanged, so it is the next start that first sees the
    // drive as not mounted.
    app->shutdown();
    {
        // Puts the former value back at the end of the block, so the steps and tests after it read
        // the system's table again.
        const juce::ScopedValueSetter<juce::File> unmounted (listOfDrives, list);
        {
            const ModalAnswers answers ({ test::saying ("can't be reached. Please connect the drive and start") });
            start();
        }

        // The library itself, the folder of the drive and a place elsewhere all get the same
        // refusal. Taking the first two would accept the stray copy, and the third would move it
        // away.
        for (const auto& chosen : { textures, drive, test::temporaryFolder() })
            moveTexturesTo (chosen, { test::saying ("isn't connected, or not mounted") });
    }
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// What a link leads to is copied, and then goes for good.
TEST_F (Program, MovesNoBackupThatALinkInTheUsualPlaceLeadsTo)
{
    // The library's path is a link to a folder on a drive, and the drive is then exchanged. The
    // path still works but leads to other files. A move would copy those and delete them at their
    // source, so it has to be refused.
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    test::NamedDrive drive ("DATA");
    const auto link = Utilities::getCatalogLocation().getChildFile ("Linked/Textures"), textures = drive.folder.getChildFile ("Textures");

    if (! drive.canBeMade)
        GTEST_SKIP() << "No drives can be made here.";

    ASSERT_TRUE (textures.getChildFile ("Standard/Rust.tzTexture").create() && link.getParentDirectory().createDirectory()
                 && textures.createSymbolicLink (link, false));
    // The link is noted as the library while the first drive is there. The exchange comes after
    // it, so the noted library and the one now found differ.
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, link.getFullPathName());
    drive.exchange();
    moveTexturesTo (test::temporaryFolder(), { test::saying (link.getFullPathName() + " isn't the one that Korvane has used") });
    EXPECT_TRUE (textures.getChildFile ("Standard/Rust.tzTexture").existsAsFile());

    // It has taken that one's place.
    moveTexturesTo (link.getParentDirectory(), { test::saying ("Textures to " + textures.getFullPathName(), "Yes"),
                                                 test::saying ("uses " + link.getFullPathName()) });
    // Choosing the folder around the link and answering "Yes" has accepted the drive that is there
    // now, so the same path counts as present again.
    EXPECT_FALSE (Utilities::isOnMissingDrive (link));
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
    EXPECT_TRUE (link.deleteFile() && link.getParentDirectory().deleteRecursively());
}

TEST_F (Program, AsksBeforeHiddenFilesOfTheUsersMoveWithALibrary)
{
    // The user's files have to be noticed even if their names begin with a dot and a file manager
    // doesn't show them. Each of the three is placed alone, asked about, and removed before the
    // next.
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto own = test::temporaryFolder().getChildFile ("Textures"), to = test::temporaryFolder();
    ASSERT_TRUE (own.getChildFile ("Standard/Rust.tzTexture").create());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getFullPathName());

    for (const auto* path : { ".git/config", ".stfolder", "Photos/.hidden.png" })
    {
        const auto file = own.getChildFile (path);
        // The message names the top entry in the library and not the file: ".git/config" becomes
        // ".git", "Photos/.hidden.png" becomes "Photos", and ".stfolder" has no slash and stays
        // whole.
        const auto name = juce::String (path).upToFirstOccurrenceOf ("/", false, false);
        ASSERT_TRUE (file.create());
        moveTexturesTo (to, { test::saying ("what may be yours, like " + name.quoted(), "No") });
        // The "No" has left the file where it was. The whole top entry is deleted, as a leftover
        // would be named in the next round, too.
        EXPECT_TRUE (file.existsAsFile() && own.getChildFile (name).deleteRecursively());
    }

    // The opposite case: names that the program or a desktop leaves behind belong to nobody. With
    // just these in it, the library moves without a question.
    for (const auto* ofNobody : { ".shared-by-korvane", ".directory", "Standard/.directory" })
        EXPECT_TRUE (own.getChildFile (ofNobody).create());

    moveTexturesTo (to, { ModalAnswers::click ("OK") });
    EXPECT_TRUE (to.getChildFile ("Textures/Standard/Rust.tzTexture").existsAsFile());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// A colleague shares it with the user, who would take it away from him with all that he has saved there.
TEST_F (Program, LeavesASharedLibraryToItsOwner)
{
    // The files can be read and perhaps moved, but the folder belongs to another account. The user
    // may use such a library, and the move is refused with a message instead of a question.
    const auto shared = test::temporaryFolder().getChildFile ("Textures"), rust = shared.getChildFile ("Standard/Rust.tzTexture");
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    ASSERT_TRUE (rust.create());

    // The group is left as it is by the value -1. Without the rights of root the call fails, and
    // the test is skipped before it has changed a setting.
    if (chown (shared.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give a folder away.";

    Utilities::WritePathsToPreferences (Utilities::kTexturePath, shared.getFullPathName());
    moveTexturesTo (test::temporaryFolder(), { test::saying ("is somebody else's, and stays") });
    EXPECT_TRUE (rust.existsAsFile());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// Whoever made the other library can have given its files any names and sizes, and the user may delete his own next. Or it is his copy, and
// he has edited one since.
TEST_F (Program, NamesTexturesThatAreOnlyCalledLikeThoseOfAnotherLibrary)
{
    // Two files are the same only if their contents are. In both rounds name and size agree, so
    // neither may be enough: a wrong "same" could lead the user to delete his only copy.
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    // "rust" repeated 1048576 times makes 4194304 characters. With "new" and "old" at the end both
    // files have the same length and differ in the last three, so a comparison that reads just the
    // beginning would miss it.
    const auto large = juce::String::repeatedString ("rust", 1 << 20);

    // In the first pair "bought" and "a fake" have six characters each, so here as well the sizes
    // give nothing away.
    for (const auto& [contents, others] : { std::pair<juce::String, juce::String> ("bought", "a fake"), { large + "new", large + "old" } })
    {
        const auto own = test::temporaryFolder().getChildFile ("Textures"), other = test::temporaryFolder().getChildFile ("Textures");

        // The file is created first because that also makes the folders above it, and then gets
        // its text.
        for (const auto& [library, text] : { std::pair (other, others), { own, contents } })
            ASSERT_TRUE (library.getChildFile ("Standard/Rust.tzTexture").create()
                          && library.getChildFile ("Standard/Rust.tzTexture").replaceWithText (text));

        Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getFullPathName());
        // The texture exists under the same path in both, and still is listed as only in the
        // user's own library.
        moveTexturesTo (other.getParentDirectory(), { ModalAnswers::click ("Yes"), compares,
                                                      test::saying ("only in " + own.getFullPathName() + ":\nStandard/Rust.tzTexture") });
    }

    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// Mixes of the user's lie in a folder beside them.
TEST_F (Program, TakesTheMixesAlongWhenTheUserHasCopiedTheTexturesHimself)
{
    // The mixes lie in "Grainblend" beside "Textures", so a user who copies the textures easily
    // forgets them. The program copies them after the switch, and names those that it can't bring
    // over.
    const auto first = test::temporaryFolder(), larger = test::temporaryFolder();
    const auto mix = first.getChildFile ("Grainblend/My/Silk.tzGrainblend");
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    ASSERT_TRUE (first.getChildFile ("Textures/Standard/Rust.tzTexture").create() && mix.create());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, first.getChildFile ("Textures").getFullPathName());
    ASSERT_TRUE (first.getChildFile ("Textures").copyDirectoryTo (larger.getChildFile ("Textures")));

    // Since then he has saved one more, and sorted those that he copied. He has used the place before.
    const auto copy = larger.getChildFile ("Textures"), sorted = copy.getChildFile ("Metal/Rust.tzTexture");
    // This texture is saved after the copy was made, so it exists in the first library alone. The
    // folder "Metal" is where the user sorts the copied one.
    ASSERT_TRUE (first.getChildFile ("Textures/My/Oak.tzTexture").create() && sorted.getParentDirectory().createDirectory());
    ASSERT_TRUE (copy.getChildFile ("Standard/Rust.tzTexture").moveFileTo (sorted));
    // Both places now have an "Old" mix, an empty one here and one with text in the first. Neither
    // may replace the other, so the difference has to be reported.
    ASSERT_TRUE (larger.getChildFile ("Grainblend/My/Old.tzGrainblend").create());
    ASSERT_TRUE (mix.getSiblingFile ("Old.tzGrainblend").replaceWithText ("saved again"));
    // Looks, while the progress of the copying is shown, for the note of the unfinished work.
    // Exactly one is expected, as two would let the next start do the same work twice.
    const auto copiesNoted = [] (juce::Component&)    // if it is killed now, the next start goes on
    {
        const auto notes = desktop::Folders::maker().getChildFile ("Begun");
        EXPECT_EQ (notes.getNumberOfChildFiles (juce::File::findFiles, juce::String (StarterLibrary::movingBlends) + "-*"), 1);
    };

    // The list has no Rust.tzTexture, although the copy has it in "Metal" instead of "Standard":
    // the same texture in another folder isn't missing. Oak and the older text of the mix are
    // named, each under the folder in which they remain.
    moveTexturesTo (larger, { ModalAnswers::click ("Yes"), compares, copiesNoted,
                              test::saying ("only in " + first.getChildFile ("Textures").getFullPathName() + ":\nMy/Oak.tzTexture\n\n"
                                            "These files are only in " + first.getChildFile ("Grainblend").getFullPathName()
                                                + ":\nMy/Old.tzGrainblend") });
    EXPECT_EQ (getTextureFolder(), larger.getChildFile ("Textures"));
    // The mix is in both places. It was copied, as the first library still exists and could be
    // used again.
    EXPECT_TRUE (larger.getChildFile ("Grainblend/My/Silk.tzGrainblend").existsAsFile() && mix.existsAsFile());

    // Another time he moves them to where older mixes lie.
    const auto moved = test::temporaryFolder(), later = larger.getChildFile ("Grainblend/My/Later.tzGrainblend");
    ASSERT_TRUE (later.create() && first.getChildFile ("Grainblend").copyDirectoryTo (moved.getChildFile ("Grainblend")));
    // Renaming the textures in use makes them count as moved by the user. The new place is then
    // taken without a question or comparison, and only the mixes are left to copy.
    ASSERT_TRUE (larger.getChildFile ("Textures").copyDirectoryTo (moved.getChildFile ("Textures"))
                  && larger.getChildFile ("Textures").moveFileTo (larger.getChildFile ("deleted")));
    moveTexturesTo (moved, { copies, ModalAnswers::click ("OK") });
    // The mixes at the new place were an older copy without this one, so what is newer has been
    // added to a folder that already existed.
    EXPECT_TRUE (moved.getChildFile ("Grainblend/My/Later.tzGrainblend").existsAsFile());
    ASSERT_TRUE (larger.getChildFile ("deleted").moveFileTo (larger.getChildFile ("Textures")));
    moveTexturesTo (larger, { ModalAnswers::click ("Yes"), compares, ModalAnswers::click ("OK") });

    // Or the first drive is away by then.
    const auto next = test::temporaryFolder();
    // The textures are copied, and then the place of the mixes disappears with everything else.
    // The switch still succeeds, but the message has to name the folder from which no mixes could
    // be fetched.
    ASSERT_TRUE (larger.getChildFile ("Textures").copyDirectoryTo (next.getChildFile ("Textures")) && larger.deleteRecursively());
    moveTexturesTo (next, { test::saying (larger.getChildFile ("Grainblend").getFullPathName()) });
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// The textures are gone, and a new library begins beside mixes from an archive.
TEST_F (Program, KeepsLinksOfMixesFromElsewhereInBounds)
{
    using namespace desktop::foldersFromElsewhere;
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    // The first place has mixes but no textures, so its library counts as gone. The second is an
    // unpacked archive whose mixes contain a link to the user's pictures, and the third is empty.
    const auto first = test::temporaryFolder(), unpacked = test::temporaryFolder(), next = test::temporaryFolder(),
               pictures = test::temporaryFolder();
    const auto mixes = first.getChildFile ("Grainblend"), link = unpacked.getChildFile ("Grainblend/My");
    ASSERT_TRUE (mixes.getChildFile ("My/Silk.tzGrainblend").create() && link.getParentDirectory().createDirectory()
                 && pictures.createSymbolicLink (link, false) && takeOver ({ mixes }, { pictures }));
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, first.getChildFile ("Textures").getFullPathName());

    // Two questions follow each other: whether to begin a new library here, and then about the
    // link that is already in the folder. "Cancel" at the second one has to undo the "Yes" to the
    // first, too.
    moveTexturesTo (unpacked, { test::saying ("begin a new one", "Yes"), test::saying ("My to " + pictures.getFullPathName(), "Cancel") });
    EXPECT_EQ (getTextureFolder(), first.getChildFile ("Textures"));
    // The user's mix also lies in "My". Had it been copied before the answer, it would have gone
    // through the link into the pictures.
    EXPECT_EQ (pictures.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);

    moveTexturesTo (next, { test::saying ("begin a new one", "Yes"), ModalAnswers::click ("OK") });
    EXPECT_EQ (getTextureFolder(), next.getChildFile ("Textures"));
    EXPECT_TRUE (next.getChildFile ("Grainblend/My/Silk.tzGrainblend").existsAsFile());
    // The mixes were taken over at their first place, and the bounds have to hold where they are
    // now as well.
    EXPECT_TRUE (contain (next.getChildFile ("Grainblend")));

    // Now the textures are deleted and the same folder is chosen again, so a library begins beside
    // mixes that are already in the right place. Their bounds mustn't be lost by this.
    ASSERT_TRUE (getTextureFolder().deleteRecursively());
    moveTexturesTo (next, { test::saying ("begin a new one", "Yes"), ModalAnswers::click ("Yes"), compares, ModalAnswers::click ("OK") });
    EXPECT_TRUE (getTextureFolder().isDirectory() && contain (next.getChildFile ("Grainblend")));
    forget ({ next.getChildFile ("Grainblend") });
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// He wants the library, and not what its links lead to. Later he agrees, in any way in which he may take the advice.
TEST_F (Program, TakesALibraryWithoutWhatItsLinksLeadTo)
{
    // The answer "No" takes the library but keeps its links closed, where "Cancel" would take
    // nothing. The test then agrees and disagrees in turn, and checks after each answer which
    // folders can be written to.
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto unpacked = test::temporaryFolder(), pictures = test::temporaryFolder(), letters = unpacked.getChildFile ("Letters"),
               textures = unpacked.getChildFile ("Textures"), mixes = unpacked.getChildFile ("Grainblend");
    // Finds out by really making a file, as the permissions alone don't tell whether a link is
    // followed. The file is deleted again, so the next call can't succeed just because it is still
    // there.
    const auto isOpen = [] (const juce::File& folder)
    {
        const auto file = folder.getChildFile ("new");
        return file.create() && file.deleteFile();
    };
    // "My" leads to pictures outside of the archive, and the whole folder of mixes is a link to
    // the letters within it. The second counts as well, since the user hasn't agreed to it.
    ASSERT_TRUE (textures.getChildFile ("Standard/Rust.tzTexture").create() && letters.createDirectory()
                 && letters.createSymbolicLink (mixes, false)
                 && pictures.createSymbolicLink (textures.getChildFile ("My"), false));
    const auto asked = [&] (const char* answer) { return test::saying ("My to " + pictures.getFullPathName(), answer); };
    const auto told = test::saying ("uses " + textures.getFullPathName());
    // After the "No" the program still switches and compares, and then wants to copy the mixes.
    // Their target is closed, so it has to say why they weren't copied before it reports the new
    // library.
    moveTexturesTo (unpacked, { asked ("No"), ModalAnswers::click ("Yes"), compares, copies,
                                test::saying ("copied to " + mixes.getFullPathName() + ". " + mixes.getFullPathName() + " leads to "
                                              + letters.getFullPathName() + ", and you haven't agreed"), told });

    // The user may choose the textures, the folder around them or the mixes. Each has to lead to
    // the same question, and the answer has to cover both links each time.
    for (const auto& chosen : { textures, unpacked, mixes })
    {
        EXPECT_EQ (getTextureFolder(), textures);
        EXPECT_TRUE (isOpen (textures) && isOpen (textures.getChildFile ("Standard")));
        EXPECT_FALSE (isOpen (textures.getChildFile ("My")) || isOpen (mixes));
        moveTexturesTo (chosen, { asked ("Yes"), told });
        EXPECT_TRUE (isOpen (textures.getChildFile ("My")) && isOpen (mixes));
        // Takes the consent back, so the next round begins with closed links just as the first
        // did.
        moveTexturesTo (chosen, { asked ("No"), told });
        constexpr int untilAskedAgain = 150;
        // A new answer takes effect with a short delay. Without the wait the next round could
        // still find the links open.
        juce::Thread::sleep (untilAskedAgain);
    }

    // The link to the letters moves along, and leads there no more than before.
    const auto larger = test::temporaryFolder();
    moveTexturesTo (larger, { test::saying ("Another Korvane may use", "Yes"), test::saying ("successfully moved") });
    // The link to the mixes stays a link with its target instead of being replaced by a copy of
    // the letters. The plain folders can be written to as before.
    EXPECT_TRUE (larger.getChildFile ("Grainblend").isSymbolicLink() && isOpen (larger.getChildFile ("Textures")));
    // The refusal moves along: otherwise a move would be a way to open links that the user has
    // declined.
    EXPECT_FALSE (isOpen (larger.getChildFile ("Grainblend")) || isOpen (larger.getChildFile ("Textures/My")));
    desktop::foldersFromElsewhere::forget ({ larger.getChildFile ("Textures"), larger.getChildFile ("Grainblend") });
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// He moves his own textures into a folder from an archive, whose link the next archive replaces. "Grainblend" comes with that.
TEST_F (Program, KeepsLinksInBoundsThatCameWhereALibraryHasMoved)
{
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    // "Stuff" is itself a link, first to "v1" and later to "v2". The library's path stays the same
    // while everything beneath it is exchanged.
    const auto own = test::temporaryFolder(), pictures = test::temporaryFolder(), letters = test::temporaryFolder(),
               archive = test::temporaryFolder(), stuff = archive.getChildFile ("Stuff"), first = archive.getChildFile ("v1"),
               second = archive.getChildFile ("v2");
    const auto canWriteIn = [&] (const char* place)
    {
        // Each call uses a new random name. Creating a file that exists already counts as a
        // success, so a fixed name could pass without anything being written.
        return stuff.getChildFile (place).getChildFile (juce::Uuid().toString()).create().wasOk();
    };
    ASSERT_TRUE (own.getChildFile ("Textures/Standard/Rust.tzTexture").create() && first.createDirectory() && second.createDirectory()
                 && pictures.createSymbolicLink (own.getChildFile ("Textures/Pictures"), false) && first.createSymbolicLink (stuff, false));
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getChildFile ("Textures").getFullPathName());
    moveTexturesTo (stuff, { test::saying ("successfully moved") });
    EXPECT_EQ (getTextureFolder(), stuff.getChildFile ("Textures"));
    // The link to the pictures was in the user's own library before the move, so it stays open.
    // What matters is when a link came, and not that it leads outside.
    EXPECT_TRUE (canWriteIn ("Textures/Standard") && canWriteIn ("Textures/Pictures"));

    ASSERT_TRUE (letters.createSymbolicLink (first.getChildFile ("Textures/Letters"), false)
                 && letters.createSymbolicLink (first.getChildFile ("Grainblend"), false)
                 && letters.createSymbolicLink (second.getChildFile ("Textures"), false));
    // These links appeared in the folder after the library had moved in. They lead to letters that
    // the user hasn't agreed to, so nothing can be written through them.
    EXPECT_FALSE (canWriteIn ("Textures/Letters") || canWriteIn ("Grainblend"));
    ASSERT_TRUE (stuff.deleteFile() && second.createSymbolicLink (stuff, false));
    constexpr int untilAskedAgain = 150;
    // As above, what is known about the links is looked at again only after a moment. The path
    // "Textures" is now itself a link to the letters and has to be found closed.
    juce::Thread::sleep (untilAskedAgain);
    EXPECT_FALSE (canWriteIn ("Textures"));
    EXPECT_EQ (letters.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);

    const auto notes = letters.getChildFile ("To Anna.txt"), next = test::temporaryFolder();
    ASSERT_TRUE (notes.create());
    // At the library's path there are now the letters. Moving them would take the user's papers
    // along, so the move is refused, and neither place has changed afterwards.
    moveTexturesTo (next, { test::saying ("isn't the one that Korvane has used") });
    EXPECT_TRUE (notes.existsAsFile() && next.getNumberOfChildFiles (juce::File::findFilesAndDirectories) == 0);
    desktop::foldersFromElsewhere::forget ({ stuff.getChildFile ("Textures"), stuff.getChildFile ("Grainblend") });

    // Or his are gone, and new ones begin there.
    const auto textures = next.getChildFile ("Textures");
    // The library of this path moved away earlier, so it counts as gone, and a new one may begin
    // at the last place.
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getChildFile ("Textures").getFullPathName());
    moveTexturesTo (next, { test::saying ("begin a new one", "Yes"), ModalAnswers::click ("OK") });
    ASSERT_TRUE (textures.isDirectory() && letters.createSymbolicLink (textures.getChildFile ("Letters"), false));
    // A library that the program has begun itself in such a folder is bounded like one that has
    // moved there: the link came later and stays closed.
    EXPECT_FALSE (textures.getChildFile ("Letters/a").create());
    desktop::foldersFromElsewhere::forget ({ textures, next.getChildFile ("Grainblend") });
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// Templates of that name lie among his photos, or a download has brought a texture there.
TEST_F (Program, TakesNoFolderOfAPackageForALibrary)
{
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);

    // In both cases the user's pictures contain a folder called "Standard", the name that a
    // library has for its own textures: once from a volume of templates, once from a package with
    // a texture in it.
    for (const auto& [thing, name] : { std::pair ("volume Standard", "TzProject.xml"), { "package Standard.tzd", "Oak.tzTexture" } })
    {
        const auto own = test::temporaryFolder().getChildFile ("Textures"), pictures = test::temporaryFolder();
        const auto brought = pictures.getChildFile ("Standard").getChildFile (name);
        desktop::MadeFiles made (thing);
        ASSERT_TRUE (own.getChildFile ("Standard/Rust.tzTexture").create() && pictures.getChildFile ("Holiday/Beach.jpg").create()
                     && made.makeFolder (brought.getParentDirectory()) && brought.create());
        // The file is noted as brought by the package. That is what tells this folder from a
        // library that the user has unpacked himself.
        made.add (brought);
        Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getFullPathName());
        moveTexturesTo (pictures, { test::saying ("successfully moved") });
        // If "pictures" had been taken for a library, the path would end there. The textures have
        // to arrive in a new folder "Textures" below it.
        EXPECT_EQ (getTextureFolder(), pictures.getChildFile ("Textures")) << thing;
        made.forget();
    }

    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);

    // The same for the catalog: a project of templates in a folder called "catalog" makes it
    // somebody's work, even with an UpdatesXML folder beside it. The place is occupied, and the
    // move is refused.
    const auto videos = test::temporaryFolder(), templates = videos.getChildFile ("catalog");
    ASSERT_TRUE (templates.getChildFile ("TzProject.xml").create() && templates.getChildFile ("UpdatesXML/A.xml").create());
    moveTo (videos, { test::saying ("already holds something") }, Library::catalog);
}

// He has moved the textures himself, and his mixes follow.
TEST_F (Program, KeepsLinksInBoundsThatCameToMixesAfterTheirMove)
{
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    // No question is expected when the folder is chosen, as the textures are already there and the
    // old ones are gone. The mixes are still at the first place and are brought by the program.
    const auto own = test::temporaryFolder(), larger = test::temporaryFolder(), letters = test::temporaryFolder();
    const auto textures = larger.getChildFile ("Textures"), mixes = larger.getChildFile ("Grainblend");
    ASSERT_TRUE (own.getChildFile ("Textures/Standard/Rust.tzTexture").create()
                 && own.getChildFile ("Grainblend/Silk.tzGrainblend").create());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getChildFile ("Textures").getFullPathName());
    ASSERT_TRUE (own.getChildFile ("Textures").moveFileTo (textures));
    moveTexturesTo (larger, { test::saying ("uses " + textures.getFullPathName()) });
    EXPECT_TRUE (mixes.getChildFile ("Silk.tzGrainblend").existsAsFile());
    ASSERT_TRUE (letters.createSymbolicLink (mixes.getChildFile ("Letters"), false));
    // The folder of mixes was made by the move, and the link came into it later. Creating a file
    // through it has to fail, so that nothing reaches the letters.
    EXPECT_FALSE (mixes.getChildFile ("Letters/a").create());
    desktop::foldersFromElsewhere::forget ({ textures, mixes });
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// They lie on a drive that isn't connected now.
TEST_F (Program, TakesTheLinkToTheMixesAlongWithTheTextures)
{
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    // The mixes are a link to a folder that has disappeared. It can't be copied by its contents,
    // so the link itself has to move, or the user would lose his mixes when the drive returns.
    const auto own = test::temporaryFolder(), other = test::temporaryFolder(), drive = test::temporaryFolder().getChildFile ("Mixes");
    const auto link = own.getChildFile ("Grainblend"), moved = other.getChildFile ("Grainblend");
    ASSERT_TRUE (own.getChildFile ("Textures/Standard/Rust.tzTexture").create() && drive.getChildFile ("Silk.tzGrainblend").create()
                 && drive.createSymbolicLink (link, false));
    desktop::MadeFiles made ("package Silk.tzd");
    // Notes the file under the link's path while it can still be reached. The target is deleted
    // after that.
    made.add (link.getChildFile ("Silk.tzGrainblend"));
    ASSERT_TRUE (drive.deleteRecursively());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getChildFile ("Textures").getFullPathName());

    moveTexturesTo (other, { test::saying ("successfully moved") });
    // The stored target is the same as before, although nothing exists there at the moment.
    EXPECT_EQ (moved.getNativeLinkedTarget(), drive.getFullPathName());
    EXPECT_FALSE (link.isSymbolicLink());
    // A second object for the same package reads what is stored, and not what the first one still
    // holds in memory. The note has to name the new place, or removing the package later wouldn't
    // find its file.
    EXPECT_TRUE (desktop::MadeFiles (made.getThing()).isNoted (moved.getChildFile ("Silk.tzGrainblend")));
    made.forget();
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// One of his mixes is a link to a file that he keeps elsewhere.
TEST_F (Program, ChangesWhatTheUsersLinksLeadToWhenHisLibraryHasMoved)
{
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    // A mix that is a link has to be changed at its target, as writing a new file in its place
    // would cut it off from the folder where the user keeps it. This applies to links that were
    // his before the move.
    const auto own = test::temporaryFolder(), other = test::temporaryFolder(), synced = test::temporaryFolder();
    const auto mix = synced.getChildFile ("Silk.tzGrainblend"), letter = synced.getChildFile ("Letter.tzGrainblend");
    const auto mixes = own.getChildFile ("Grainblend/My"), moved = other.getChildFile ("Grainblend/My");
    ASSERT_TRUE (own.getChildFile ("Textures/Standard/Rust.tzTexture").create() && mixes.createDirectory() && mix.create()
                 && letter.create() && mix.createSymbolicLink (mixes.getChildFile ("Silk.tzGrainblend"), false));
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getChildFile ("Textures").getFullPathName());
    moveTexturesTo (other, { test::saying ("successfully moved") });
    // The link moved along with the library, so it still leads to the file that is to be changed.
    EXPECT_EQ (PresetUtilities::placeOfOwn (moved.getChildFile ("Silk.tzGrainblend")), mix);

    const auto later = moved.getChildFile ("Letter.tzGrainblend");    // somebody else's
    ASSERT_TRUE (letter.createSymbolicLink (later, false));
    // The same kind of link made after the move isn't followed: the answer is the link's own path,
    // and the file behind it stays out of reach.
    EXPECT_EQ (PresetUtilities::placeOfOwn (later), later);
    desktop::foldersFromElsewhere::forget ({ other.getChildFile ("Textures"), other.getChildFile ("Grainblend") });
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// A library may move without a question if it holds just textures and what downloads have brought.
// The steps add files of the user's in different places: beside a texture, in a folder of a
// package, in the mixes, and behind a link.
TEST_F (Program, AsksBeforeFilesOfTheUsersMoveWithTheTextures)
{
    const auto pictures = test::temporaryFolder(), textures = pictures.getChildFile ("Textures"), other = test::temporaryFolder();
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    ASSERT_TRUE (textures.getChildFile ("Standard/Rust.tzTexture").create() && textures.getChildFile ("Wood/oak.jpg").create()
                 && textures.getChildFile ("Wood/Oak.tzTexture").create());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, textures.getFullPathName());

    // The photo in "Wood" has nearly the name of the texture beside it, and still counts as the
    // user's.
    moveTexturesTo (other, { ModalAnswers::click ("No") });
    EXPECT_TRUE (textures.getChildFile ("Wood/oak.jpg").existsAsFile());
    // Nothing has been written to the new place before the question was answered.
    EXPECT_EQ (other.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);

    // A download has brought a texture and its picture, and he keeps a photo beside them.
    const auto kitchen = textures.getChildFile ("Standard/Kitchen.jpg"), back = test::temporaryFolder();
    ASSERT_TRUE (textures.getChildFile ("Wood").deleteRecursively() && kitchen.create());
    desktop::MadeFiles made ("package Oak.tzd");

    // "Standard" exists and is only noted, while the texture and its picture are made first.
    // Kitchen.jpg is left out of the notes, so the folder is the package's but one file in it
    // isn't.
    for (auto* brought : { "Standard", "Standard/Oak.tzTexture", "Standard/Oak.jpg" })
    {
        ASSERT_TRUE (textures.getChildFile (brought).isDirectory() || textures.getChildFile (brought).create());
        made.add (textures.getChildFile (brought));
    }

    // The message names the top folder that holds the photo, though that folder itself is noted as
    // brought.
    moveTexturesTo (other, { test::saying ("what may be yours, like \"Standard\"", "No") });
    ASSERT_TRUE (kitchen.deleteFile());
    // Two moves in a row without a question: after the first one the notes have to name the new
    // paths. With the old ones Oak.jpg would look like a file of the user's at the second move.
    moveTexturesTo (back, { test::saying ("successfully moved") });
    moveTexturesTo (pictures, { test::saying ("successfully moved") });
    made.forget();

    // What lies beside them would move along.
    const auto film = pictures.getChildFile ("Grainblend/film.mov");
    // The picture of the package is removed, so the film among the mixes is all that can lead to a
    // question now.
    ASSERT_TRUE (textures.getChildFile ("Standard/Oak.jpg").deleteFile() && film.create());
    moveTexturesTo (other, { ModalAnswers::click ("No") });
    EXPECT_TRUE (film.existsAsFile());

    // An archive has brought a link to his pictures, and he had the textures moved there.
    const auto link = test::temporaryFolder().getChildFile ("Bob"), oak = textures.getChildFile ("Wood/oak.jpg");
    // The library's path now goes through a link, while its files lie in the user's own folder.
    // The message has to name that real folder, as the user wouldn't know his pictures by the path
    // of the link.
    ASSERT_TRUE (pictures.createSymbolicLink (link, false) && oak.create());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, link.getChildFile ("Textures").getFullPathName());
    moveTexturesTo (other, { test::sayingUntilReturn (textures.getFullPathName() + " also holds what may be yours") });
    EXPECT_TRUE (oak.existsAsFile());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// The first ones lie at home, or he has deleted them.
TEST_F (Program, ShowsMixesOfTheUsersToOthersOnlyWithHisConsent)
{
    const test::NamedDrive drive ("ANNA");

    if (! drive.canBeMade)
        GTEST_SKIP() << "only root can make a drive's number";

    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto shared = drive.folder.getChildFile ("Grainblend/My/Own.tzGrainblend");
    ASSERT_TRUE (drive.folder.getChildFile ("Textures/Standard/Rust.tzTexture").create());

    // With textures at home the program first asks whether to switch, and compares. Without them
    // it goes straight on to the mixes. In both cases the mixes may reach the shared drive only if
    // the user agrees.
    for (const bool isThere : { true, false })
    {
        const auto own = test::temporaryFolder(), textures = own.getChildFile ("Textures"),
                   mix = own.getChildFile ("Grainblend/My/Own.tzGrainblend");
        ASSERT_TRUE (mix.create() && (! isThere || textures.getChildFile ("Standard/Rust.tzTexture").create()));
        Utilities::WritePathsToPreferences (Utilities::kTexturePath, textures.getFullPathName());
        std::vector<ModalAnswers::Answer> answers { test::sayingUntilReturn ("My/Own.tzGrainblend"),
                                                     test::saying ("uses " + drive.folder.getFullPathName()) };

        // These two come before the question about the mixes, so they are put at the front of the
        // list.
        if (isThere)
            answers.insert (answers.begin(), { test::saying ("Do you want to use it from now on?", "Yes"), compares });

        moveTexturesTo (drive.folder, answers);
        // The mix is still at home, and the drive has no copy that others could read.
        EXPECT_TRUE (mix.existsAsFile() && ! shared.exists()) << isThere;
    }

    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// On many drives the files of both machines count as the user's.
TEST_F (Program, AsksBeforeALibraryMovesThatAnotherMachineMayUse)
{
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    // The library on the drive was there before this program chose it, so another machine may
    // still be using it. Moving it away would take it from that one.
    const auto own = test::temporaryFolder(), drive = test::temporaryFolder(), other = test::temporaryFolder();
    const auto shared = drive.getChildFile ("Textures/Standard/Rust.tzTexture");
    ASSERT_TRUE (own.getChildFile ("Textures/Standard/Rust.tzTexture").create() && shared.create());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getChildFile ("Textures").getFullPathName());
    // Takes over the library that exists on the drive. This is a switch and not a move, so its
    // textures count as made by somebody else.
    moveTexturesTo (drive, { ModalAnswers::click ("Yes"), compares, ModalAnswers::click ("OK") });

    const auto isAsked = [&] (const char* answer)
    {
        return test::saying ("Another Korvane may use " + drive.getChildFile ("Textures").getFullPathName(), answer);
    };
    moveTexturesTo (other, { isAsked ("No") });
    EXPECT_TRUE (shared.existsAsFile());
    // With the consent it is a real move: the shared file is gone from the drive.
    moveTexturesTo (other, { isAsked ("Yes"), ModalAnswers::click ("OK") });
    EXPECT_FALSE (shared.exists());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// The lists of a large catalog take their time. Here another program works on it.
TEST_F (Program, ShowsThatALibraryIsStillMoving)
{
    // A move has to show its progress even while it waits for the catalog's database. Both ways
    // are tried: the program moves the textures, or it only takes note that the user has moved
    // them.
    const auto usual = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);
    const auto own = test::temporaryFolder().getChildFile ("Textures"), other = test::temporaryFolder(), third = test::temporaryFolder();
    ASSERT_TRUE (own.getChildFile ("Standard/Rust.tzTexture").create());
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, own.getFullPathName());
    for (const bool hasUserMovedIt : { false, true })
    {
        // A second connection takes the write lock of the database at once with BEGIN IMMEDIATE.
        // The move can read but not store its new paths until this one commits.
        SqlDbConnection writer (Databasefunc::getCatalogFile().getFullPathName());
        ASSERT_TRUE (writer.exec ("BEGIN IMMEDIATE")
                     && (! hasUserMovedIt || getTextureFolder().moveFileTo (third.getChildFile ("Textures"))));
        juce::String shown;
        // Fires on the message thread, so it can only run if the move keeps handling messages
        // while it waits. It reads the name of the dialog first and then lets go of the lock,
        // which allows the move to end. The references are valid, since the move can't return
        // before that.
        juce::Timer::callAfterDelay (2000, [&]
        {
            const auto* dialog = juce::Component::getCurrentlyModalComponent();
            shown = dialog != nullptr ? dialog->getName() : juce::String();
            EXPECT_TRUE (writer.exec ("COMMIT"));
        });
        // Each round has a single answer, for the final message, though a progress window is shown
        // before it.
        moveTexturesTo (hasUserMovedIt ? third : other, { ModalAnswers::click ("OK") });
        EXPECT_TRUE (shown.endsWith (" - Progress")) << shown;
    }

    EXPECT_EQ (getTextureFolder(), third.getChildFile ("Textures"));
    Utilities::WritePathsToPreferences (Utilities::kTexturePath, usual);
}

// Takes the catalog through refusals, a move to another drive, one on the same drive and a copy
// made by the user. Each time the other places that hold its path have to follow: the database,
// the settings for installing and the watch folders.
TEST_F (Program, MovesTheCatalogFromThePreferences)
{
    const juce::File catalog (Utilities::getDefaultKorvane3CatalogPath());
    desktop::MadeFiles made ("volume DISC");
    EXPECT_TRUE (made.makeFolder (catalog.getChildFile ("DISC")) && catalog.getChildFile ("DISC/movie.mov").create());
    made.add (catalog.getChildFile ("DISC/movie.mov"));
    // A volume whose folder lies inside the catalog. Its row is read again later to see whether
    // the path was changed with the move.
    EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeName, productInfo, catalogFolder) VALUES ('V', 1, ?)",
                                     catalog.getChildFile ("DISC").getFullPathName()));

    // The title of the message that it ends with
    const auto moveTo = [] (const juce::File& folder, bool copies)
    {
        // This local version hides the file's own moveTo. It collects the title of the last
        // message, as the title tells a refusal from a success, and it uses the first mover found,
        // which is that of the catalog.
        juce::String told;
        std::vector<ModalAnswers::Answer> expected { [=] (juce::Component& dialog)
        {
            test::find<MoveToNewLocComponent> (dialog)->onChoice (folder);
            ModalAnswers::click ("Cancel") (dialog);
        } };

        // A copy to another drive shows its progress and needs one more answer. Renaming on the
        // same drive doesn't, and a superfluous answer would shift the list.
        if (copies)
            expected.push_back ([] (juce::Component&) {});    // the progress

        expected.push_back ([&] (juce::Component& dialog)
        {
            told = dialog.getName();
            ModalAnswers::click ("OK") (dialog);
        });

        ModalAnswers answers (expected);
        int page = 3;
        KvEventHandler::getInstance()->handleEvent (Event::showPreferences, &page);
        return told;
    };

    // A folder can't move into itself, and one that doesn't exist can't be a target. Both are
    // refused before anything is touched.
    EXPECT_EQ (moveTo (catalog.getChildFile ("DISC"), false), TzDialogNotification);
    EXPECT_EQ (moveTo (catalog.getSiblingFile ("missing"), false), TzDialogNotification);

    const auto link = test::temporaryFolder().getChildFile ("link");    // to where it is
    // The link leads to the folder in which the catalog already lies. Compared as text the two
    // paths differ, so it has to be found out that they are the same place and that nothing needs
    // to move.
    catalog.getParentDirectory().createSymbolicLink (link, true);
    EXPECT_EQ (moveTo (link, false), InfoDialog);

    auto& general = KvUserPreferences::getInstance()->general();
    auto& installPath = general.installPath;
    installPath = general.catalogTargetPath = catalog.getFullPathName();    // where the last volume went
    TzDPreferences::GetInstance()->AddWatchFolder (catalog.getChildFile ("Bought"));

    const auto taken = test::temporaryFolder(), mine = taken.getChildFile ("catalog/mine");
    // The place has a folder "catalog" with something in it that isn't the program's. The move
    // mustn't mix with it or replace it.
    ASSERT_TRUE (mine.create());
    EXPECT_EQ (moveTo (taken, false), TzDialogNotification);

    // To another drive it is copied, on the same one it only changes its name.
    const auto otherDrive = test::unusedOnOtherDrive(), target = test::temporaryFolder();
    // A machine with a single drive skips the first move. The same flag then decides whether the
    // next one is a copy back from that drive or a renaming.
    const bool hasOtherDrive = otherDrive.createDirectory().wasOk();

    if (hasOtherDrive)
        EXPECT_EQ (moveTo (otherDrive, true), InfoDialog);

    // Who changes the offered path leaves its end, and the dialog has made that folder. A link among the previews moves with them.
    const auto inside = juce::File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("DISC/link");
    // The link lies inside the catalog and leads out of it, so the chosen path begins with that of
    // the catalog although it really is elsewhere. A check by text alone would refuse it as a move
    // into itself.
    ASSERT_TRUE (target.getChildFile ("catalog").createDirectory() && target.createSymbolicLink (inside, false));
    EXPECT_EQ (moveTo (inside.getChildFile ("catalog"), hasOtherDrive), InfoDialog);
    // The link was part of the previews and has arrived with them. It leads to the folder that
    // holds the catalog now, so it is removed before anything walks through it.
    EXPECT_TRUE (target.getChildFile ("catalog/DISC/link").deleteFile());
    otherDrive.deleteRecursively();
    // Compares the value and empties the setting in one step, so later tests don't install into a
    // folder that is gone.
    EXPECT_EQ (std::exchange (general.catalogTargetPath, {}), Utilities::getDefaultKorvane3CatalogPath());
    EXPECT_EQ (std::exchange (installPath, {}), Utilities::getDefaultKorvane3CatalogPath());
    EXPECT_TRUE (TzDPreferences::GetInstance()->RemoveWatchFolder (target.getChildFile ("catalog/Bought")));
    EXPECT_TRUE (target.getChildFile ("catalog/DISC/movie.mov").existsAsFile());
    EXPECT_FALSE (catalog.exists());
    EXPECT_EQ (Utilities::getDefaultKorvane3CatalogPath(), target.getChildFile ("catalog").getFullPathName());
    EXPECT_EQ (KorvaneDB::select ("SELECT catalogFolder FROM All_Products_Table WHERE volumeName = ?", "V").last().text (0),
               target.getChildFile ("catalog/DISC").getFullPathName());

    // The user copies it himself, saves one more project, and deletes the first one.
    const auto copy = test::temporaryFolder().getChildFile ("catalog"), bought = target.getChildFile ("catalog/Bought");
    ASSERT_TRUE (bought.createDirectory() && TzDPreferences::GetInstance()->AddWatchFolder (bought));
    // The copy is made after the volume's UpdatesXML file and before the film below. That order
    // makes the film the one file that the copy lacks.
    ASSERT_TRUE (target.getChildFile ("catalog/UpdatesXML/DISC.xml").create() && target.getChildFile ("catalog").copyDirectoryTo (copy));
    ASSERT_TRUE (target.getChildFile ("catalog/DISC/film.k3m").create());
    ModalAnswers answers { { [&] (juce::Component& dialog)
    {
        test::find<MoveToNewLocComponent> (dialog)->onChoice (copy.getParentDirectory());
        ModalAnswers::click ("Cancel") (dialog);
    }, ModalAnswers::click ("Yes"), compares,
        test::saying ("only in " + target.getChildFile ("catalog").getFullPathName() + ":\nDISC/film.k3m") } };
    int page = 3;
    KvEventHandler::getInstance()->handleEvent (Event::showPreferences, &page);
    // The row names the copy now, although no file was moved by the program.
    EXPECT_EQ (KorvaneDB::select ("SELECT catalogFolder FROM All_Products_Table WHERE volumeName = ?", "V").last().text (0),
               copy.getChildFile ("DISC").getFullPathName());
    // Removing succeeds only for a folder that is in the list, so this also shows that the watch
    // folder has followed to the copy.
    EXPECT_TRUE (TzDPreferences::GetInstance()->RemoveWatchFolder (copy.getChildFile ("Bought")));
    EXPECT_TRUE (copy.getChildFile ("DISC").deleteRecursively());
    made.forget();
}

// His projects may look for them in the old place.
TEST_F (Program, NamesFilmsOfTheUsersThatMoveWithTheCatalog)
{
    // A file that lies among previews but isn't noted may be a film of the user's. It moves with
    // its folder, and the message has to give its new path, as his projects still have the old
    // one.
    const juce::File usual (Utilities::getDefaultKorvane3CatalogPath()), moved = test::temporaryFolder();
    const auto previews = usual.getChildFile ("FILMS_D01");
    const auto preview = previews.getChildFile ("A.mov"), film = previews.getChildFile ("B.mov");
    desktop::MadeFiles made ("volume FILMS_D01");
    ASSERT_TRUE (made.makeFolder (previews) && preview.create() && film.create()
                 && usual.getChildFile (".shared-by-korvane").deleteFile());    // others have chosen it
    // Only A.mov is noted as made by the volume. B.mov isn't, and that is the whole difference
    // between the two.
    made.add (preview);
    EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeName, previewDiscId, productInfo, catalogFolder) VALUES "
                                     "('Films', 'FILMS_D01', 1, ?)", previews.getFullPathName()));

    moveTo (moved, { test::saying ("These files are yours, and have moved along with the volumes:\n"
                                   + moved.getChildFile ("catalog/FILMS_D01/B.mov").getFullPathName()) }, Library::catalog);
    // Brings the catalog back for the second part, so the same paths can be used again.
    moveTo (usual.getParentDirectory(), { ModalAnswers::click ("OK") }, Library::catalog);
    EXPECT_TRUE (film.existsAsFile() && previews.deleteRecursively());

    // He has letters in a folder of that name by now.
    const auto letter = previews.getChildFile ("To Anna.txt");
    // The folder has been deleted and made anew by the user, while the database still gives its
    // path for the volume. The old entry mustn't turn his letter into a file of the program's.
    EXPECT_TRUE (letter.create() && letter.replaceWithText ("Dear Anna"));
    moveTo (moved, { test::saying ("also holds what may be yours, like \"FILMS_D01\"", "No") }, Library::catalog);
    EXPECT_TRUE (letter.existsAsFile() && previews.deleteRecursively());
    made.forget();
}

// The notes begin with this one. The second time the catalog was lost, and has found them again where he may have films of his, too.
TEST_F (Program, AsksNothingBeforeVolumesOfAnEarlierVersionLeaveItsOwnFolder)
{
    const auto usual = desktop::Folders::libraries().getChildFile ("catalog"), other = test::temporaryFolder();
    // Uses the program's own default place, where volumes from before the notes may be taken for
    // its own. The same volumes elsewhere get no such trust.
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, usual.getFullPathName());
    const auto origin = desktop::Folders::maker().getChildFile ("Origin.txt");
    // Kept so that the file can be written back with the same text at the end.
    const auto noted = origin.loadFileAsString();
    ASSERT_TRUE (usual.createDirectory() && installDemoVolumes() && origin.deleteFile());

    for (const bool areFoundAgain : { false, true })
    {
        // Removes the notes of all things, so the volumes look as if they had been installed
        // without any.
        desktop::MadeFiles::forEach ([] (auto& made) { made.forget(); });

        // In the second round the volumes are entered as found and not as made. That doesn't prove
        // who put the files there, so the move has to ask.
        if (areFoundAgain)
            for (const auto& volume : MyProductsDB::getMyProducts())
                MadeForVolume::noteAsFound (juce::File (volume.catalogFolder), volume.previewDiscId);

        std::vector<ModalAnswers::Answer> expected { test::saying ("successfully moved") };

        if (areFoundAgain)
            expected.insert (expected.begin(), test::saying ("also holds what may be yours", "Yes"));

        // The first round moves the catalog away and the second one back, so the demo volume has
        // to be in its usual place at the end.
        moveTo (areFoundAgain ? usual.getParentDirectory() : other, expected, Library::catalog);
    }

    EXPECT_TRUE (usual.getChildFile ("DEMO_TZF_D01").isDirectory() && origin.replaceWithText (noted));
}

// He has copied it into a folder of his films, and chosen that.
TEST_F (Program, AsksBeforeTheFolderOfTheUsersInWhichTheCatalogLiesMoves)
{
    const auto usual = Utilities::getDefaultKorvane3CatalogPath();
    // The user's own folder serves as the catalog here. Each step below adds one more reason why a
    // folder might look like the program's, and in each the user's file has to be noticed. The
    // refused moves leave everything in place for the next step.
    const auto films = test::temporaryFolder(), film = films.getChildFile ("wedding.mov"), other = test::temporaryFolder();
    // Three folders of the kinds that a catalog has, and one film. The message is expected to name
    // the film alone: the full stop behind it shows that no other entry follows.
    ASSERT_TRUE (films.getChildFile ("UpdatesXML/FILMS_D01.xml").create() && films.getChildFile ("QDLayerPreviews/A.psd").create()
                 && films.getChildFile ("Movie Downloads/A.mov").create() && film.create());
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, films.getFullPathName());
    ASSERT_TRUE (films.getChildFile ("Thumbs.db").create());    // another system's
    moveTo (other, { test::saying (films.getFullPathName() + " also holds what may be yours, like \"wedding.mov\".", "No") }, Library::catalog);
    EXPECT_TRUE (film.existsAsFile());

    // It is his watch folder, too, and he has put a film beside those of a download that is gone.
    const auto package = films.getChildFile ("Sea.tzd"), clip = films.getChildFile ("Trip/a.mov"), own = clip.getSiblingFile ("surf.mov");
    ASSERT_TRUE (film.deleteFile());
    BroughtFiles brought (package);
    // The program made the folder and one clip, and the user added a film beside it. The package
    // file itself doesn't exist, as the download is gone.
    ASSERT_TRUE (brought.makeFolder (clip.getParentDirectory()) && clip.create() && own.create());
    brought.add (clip);
    brought.keep();
    // Removing what was brought takes the clip and leaves the user's film with its folder, which
    // from then on counts as his.
    EXPECT_TRUE (brought.removeAll() && own.existsAsFile());
    moveTo (other, { test::saying (films.getFullPathName() + " also holds what may be yours, like \"Trip\".", "No") }, Library::catalog);

    // The program's catalog came with somebody else's settings, and calls a volume like a folder of his.
    const auto maker = desktop::Folders::maker(), origin = maker.getChildFile ("Origin.txt"), named = films.getChildFile ("Letters/a.txt");
    const auto noted = origin.loadFileAsString();
    // The settings are marked as coming from elsewhere. What their database says about volumes is
    // then no proof that a folder of the same name belongs to the program.
    ASSERT_TRUE (own.getParentDirectory().deleteRecursively() && named.create()
                 && desktop::folderOrigin::note (maker, desktop::folderOrigin::fromElsewhere));
    EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeName, previewDiscId, productInfo) VALUES ('L', 'Letters', 1)"));
    moveTo (other, { test::saying (films.getFullPathName() + " also holds what may be yours, like \"Letters\".", "No") }, Library::catalog);
    EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE volumeName = 'L'") && origin.replaceWithText (noted));
    // After three refusals nothing has reached the other place, not even an empty folder.
    EXPECT_EQ (other.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);
    ASSERT_TRUE (named.getParentDirectory().deleteRecursively());

    // Or beside the previews of a volume that he has uninstalled.
    const auto left = films.getChildFile ("SEA_D01");
    // A separate list says that this folder was the user's before the volume came, so it outweighs
    // the name of the volume.
    desktop::MadeFiles hisFolder (MadeForVolume::listOfUsers ("SEA_D01"));
    ASSERT_TRUE (left.getChildFile ("mine.mov").create());
    hisFolder.add (left);
    moveTo (other, { test::saying ("also holds what may be yours, like \"SEA_D01\".", "No") }, Library::catalog);
    hisFolder.forget();

    // Or into the folder of a font that he has downloaded.
    const auto letters = films.getChildFile ("Harbour"), sea = letters.getChildFile ("Sea.mov");
    desktop::MadeFiles ofFont ("package Harbour.tzd");
    // The program made this folder for a font, but a film has nothing to do with a font package
    // and isn't in its notes.
    ASSERT_TRUE (left.deleteRecursively() && ofFont.makeFolder (letters) && sea.create());
    moveTo (other, { test::saying ("also holds what may be yours, like \"Harbour\".", "No") }, Library::catalog);
    ofFont.forget();
    ASSERT_TRUE (letters.deleteRecursively());

    // A disc is called like his folder, and its previews have come among his films.
    const auto trip = films.getChildFile ("TRIP_D01"), hisTrip = trip.getChildFile ("Diary.txt"), clip1 = trip.getChildFile ("TR01.mov");
    desktop::MadeFiles ofDisc ("volume TRIP_D01");
    ASSERT_TRUE (left.deleteRecursively() && hisTrip.create() && clip1.create());
    // Folder and clip are noted for the volume, but the diary isn't. One file without a note is
    // enough to ask about the whole folder.
    ofDisc.add (trip);
    ofDisc.add (clip1);
    EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeIdentifier, volumeName, previewDiscId, productInfo, "
                                     "catalogFolder) VALUES (9903, 'Trip', 'TRIP_D01', 1, ?)", trip.getFullPathName()));
    moveTo (other, { test::saying ("also holds what may be yours, like \"TRIP_D01\".", "No") }, Library::catalog);

    // It calls its items like his photos, and a disc of fonts is called like it. Or he had its free clips before.
    const auto photo = trip.getChildFile ("IMG_0001.JPG"), free = trip.getChildFile ("TR02.mov");
    // An entry in the database calls an item IMG_0001, just like the user's photo. A second volume
    // has the name of the folder but another disc. Neither the name of an item nor that of a
    // volume may stand in for a note.
    EXPECT_TRUE (hisTrip.deleteFile() && photo.create()
                 && KorvaneDB::execute ("INSERT INTO Category_Info_Table (volumeIdentifier, contentIdentifier) VALUES (9903, 9903)")
                 && KorvaneDB::execute ("INSERT INTO Products_Data_Table (contentIdentifier, field1) VALUES (9903, 'IMG_0001')")
                 && KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeIdentifier, volumeName, previewDiscId, productInfo, "
                                        "productIdentifier) SELECT 9904, 'TRIP_D01', 'GALA_D01', 1, productIdentifier FROM "
                                        "All_Products_Table WHERE previewDiscId = 'DEMO_TZF_D01'"));
    moveTo (other, { test::saying ("also holds what may be yours, like \"TRIP_D01\".", "No") }, Library::catalog);
    // A clip in this list was there before the volume came and is only used by it. The folder
    // therefore still holds something of the user's after the photo is gone.
    desktop::MadeFiles needed (Holders::listOfNeeded (ofDisc.getThing()));
    ASSERT_TRUE (photo.deleteFile() && free.create());
    needed.add (free);
    moveTo (other, { test::saying ("also holds what may be yours, like \"TRIP_D01\".", "No") }, Library::catalog);
    needed.forget();
    EXPECT_TRUE (KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE volumeIdentifier = 9904"));

    // He has uninstalled it since, but for its previews, and it had made the folder itself.
    ofDisc.forget();
    // This time the folder was really made by the volume, and the diary was put into it later. So
    // having made the folder doesn't settle whose contents it has.
    ASSERT_TRUE (trip.deleteRecursively() && ofDisc.makeFolder (trip) && clip1.create() && hisTrip.create());
    ofDisc.add (clip1);
    // Leaves the volume in the database as one that isn't installed and has no folder.
    EXPECT_TRUE (KorvaneDB::execute ("UPDATE All_Products_Table SET catalogFolder = '', productInfo = 0 WHERE volumeIdentifier = 9903"));
    moveTo (other, { test::saying ("also holds what may be yours, like \"TRIP_D01\".", "No") }, Library::catalog);
    ofDisc.forget();
    ASSERT_TRUE (trip.deleteRecursively() && KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE volumeIdentifier = 9903"));

    // A volume lies elsewhere, and is only called like his folder.
    const auto holiday = films.getChildFile ("Holiday/Sea.mov");
    desktop::MadeFiles ofVolume ("volume HOL_D01");
    // The volume has its own folder HOL_D01, and its title is "Holiday". The user's folder of that
    // title isn't the volume's, as its recorded place is another one.
    ASSERT_TRUE (left.deleteRecursively() && holiday.create() && ofVolume.makeFolder (films.getChildFile ("HOL_D01")));
    EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeIdentifier, volumeName, previewDiscId, productInfo, "
                                     "catalogFolder) VALUES (9902, 'Holiday', 'HOL_D01', 1, ?)",
                                     films.getChildFile ("HOL_D01").getFullPathName()));
    moveTo (other, { test::saying ("also holds what may be yours, like \"Holiday\".", "No") }, Library::catalog);
    ofVolume.forget();
    ASSERT_TRUE (holiday.getParentDirectory().deleteRecursively() && films.getChildFile ("HOL_D01").deleteRecursively()
                 && KorvaneDB::execute ("DELETE FROM All_Products_Table WHERE volumeIdentifier = 9902"));

    // An archive has brought a volume into his folder of letters, which has its name.
    const auto letter = films.getChildFile ("LETTERS_D01/To Eva.txt"), preview = letter.getSiblingFile ("LT01.mov");
    ASSERT_TRUE (letter.create() && preview.create());
    // The database gives this very folder as the volume's place and knows its clip LT01. But
    // nothing is noted as made by the program, so the letter has to be noticed.
    EXPECT_TRUE (KorvaneDB::execute ("INSERT INTO All_Products_Table (volumeIdentifier, volumeName, previewDiscId, productInfo, "
                                     "catalogFolder) VALUES (9901, 'Letters', 'LETTERS_D01', 1, ?)",
                                     letter.getParentDirectory().getFullPathName())
                 && KorvaneDB::execute ("INSERT INTO Category_Info_Table (volumeIdentifier, contentIdentifier) VALUES (9901, 9901)")
                 && KorvaneDB::execute ("INSERT INTO Products_Data_Table (contentIdentifier, field1) VALUES (9901, 'LT01')"));
    moveTo (other, { test::saying ("also holds what may be yours, like \"LETTERS_D01\".", "No") }, Library::catalog);
    ASSERT_TRUE (letter.deleteFile());
    // Without the letter the clip is still there without a note, so the question comes again. With
    // "Yes" the folder moves as a whole, clip included.
    moveTo (other, { test::saying ("also holds what may be yours, like \"LETTERS_D01\".", "Yes"), ModalAnswers::click ("OK") },
            Library::catalog);
    EXPECT_TRUE (other.getChildFile ("catalog/LETTERS_D01/LT01.mov").existsAsFile());

    const auto home = juce::File::getSpecialLocation (juce::File::userHomeDirectory);
    // The worst case: the catalog's path is the home folder itself. Here no consent is asked for,
    // the move is refused outright, and the hidden folders of other programs stay.
    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, home.getFullPathName());
    moveTo (home.getParentDirectory(), { test::saying ("holds more than Korvane's library", "OK") }, Library::catalog);
    EXPECT_TRUE (home.getChildFile (".local").isDirectory());

    Utilities::WritePathsToPreferences (Utilities::kDefaultCatalogPath, usual);
}

// Presets are written to the database as soon as they are changed, so the list of names is read
// from there after each step while the dialog is still open. Its "Cancel" doesn't take these
// changes back, apart from a name that is still being typed.
TEST_F (Program, PresetsAreRenamedCopiedAndDeletedInThePreferences)
{
    const auto names = []
    {
        juce::StringArray found;

        for (auto& preset : PresetsDB::getPresetRecord ("Mine"))
            found.add (preset.presetName);

        return found.joinIntoString (",");
    };

    PresetsDB::addPresetRecord ({ "Mine", "1", "Given", 0 });
    PresetsDB::addPresetRecord ({ "Mine", "2", "Own" });

    ModalAnswers answers ({ [&] (juce::Component& dialog)
    {
        auto& list = *test::find<juce::ListBox> (dialog);
        auto& grid = *test::find<ComponentMatrix> (dialog);
        // The kinds are in a list, and the one that was added for this test comes last.
        list.keyPressed (juce::KeyPress (juce::KeyPress::endKey));
        ASSERT_EQ (grid.getNumCells(), 2);

        // All kinds fit: the track of a scroll bar stands in place of one.
        const auto track = dialog.getLocalPoint (&list, juce::Point (list.getWidth() - list.getViewport()->getScrollBarThickness(),
                                                                     list.getHeight() / 2));
        EXPECT_EQ (dialog.createComponentSnapshot (dialog.getLocalBounds()).getPixelAt (track.x, track.y),
                   SkinSelector::getSkinInstance().getLinesDrawnColour());

        grid.selectAll();
        ModalAnswers::click ("Duplicate") (dialog);
        test::pumpPosted();
        // The copies come behind the originals and in the same order, so cell 2 is the copy of
        // "Given" and cell 3 that of "Own".
        EXPECT_EQ (names(), "Given,Own,copy of Given,copy of Own");

        auto& label = *test::find<juce::Label> (grid.getCell (2));
        label.setText ("it's new", juce::sendNotificationSync);
        EXPECT_EQ (names(), "Given,Own,it's new,copy of Own");
        // An empty name isn't accepted. The next comparison still finds "copy of Own" in the last
        // place.
        test::find<juce::Label> (grid.getCell (3))->setText ("", juce::sendNotificationSync);

        label.showEditor();
        // Opening the editor selects the whole name, so the inserted text replaces it. The slash
        // is dropped while letters of other scripts stay: "Größe/Ж" is stored as "GrößeЖ".
        label.getCurrentTextEditor()->insertTextAtCaret (juce::String::fromUTF8 ("Größe/Ж"));
        label.hideEditor (false);
        EXPECT_EQ (names(), juce::String::fromUTF8 ("Given,Own,GrößeЖ,copy of Own"));

        // Whatever ends the editing of a name ends nothing else.
        for (const int key : { juce::KeyPress::returnKey, juce::KeyPress::escapeKey })
            for (const bool isEmptied : { false, true })
            {
                // Four rounds: Return and Escape, each with the name kept and with it emptied. An
                // emptied name is the delicate one, as it is rejected and could let the key
                // through to the dialog.
                label.showEditor();

                if (isEmptied)
                    label.getCurrentTextEditor()->clear();

                label.getCurrentTextEditor()->keyPressed (juce::KeyPress (key));
                test::pumpPosted();
                EXPECT_FALSE (label.isBeingEdited());
                // Return or Escape would press "OK" or "Cancel" if the dialog received them, too.
                // Then the steps below would work on a dialog that is closed.
                ASSERT_TRUE (dialog.isCurrentlyModal()) << key << isEmptied;
            }

        // A name that is being typed counts, though another kind is shown.
        label.showEditor();
        // Sets the text without a notification, so it exists in the open editor alone. Choosing
        // another kind ends the editing, and that has to store it before the cells are exchanged.
        label.getCurrentTextEditor()->setText ("newer", false);
        list.selectRow (0);
        EXPECT_EQ (names(), "Given,Own,newer,copy of Own");
        list.keyPressed (juce::KeyPress (juce::KeyPress::endKey));

        // Cell 1 is "Own". The deletion is confirmed by the second answer of the list, the "OK" at
        // its end. After that "newer" has moved up into cell 1.
        grid.selectCell (grid.getCell (1));
        ModalAnswers::click ("Delete") (dialog);
        test::pumpPosted();

        // But "Cancel" gives it up.
        auto& last = *test::find<KvMyLabel> (grid.getCell (1));
        last.edit();
        last.getCurrentTextEditor()->setText ("newest", false);
        // Clicks on the button at a point while the editor is still open. Leaving the editor this
        // way mustn't store "newest" first, as it would when another kind is chosen.
        test::clickAt (*test::findComponent (dialog, [] (auto& c) { return c.getName() == "Cancel"; }), 5, 5);
    }, ModalAnswers::click ("OK") });
    // The page of the presets.
    int page = 2;
    KvEventHandler::getInstance()->handleEvent (Event::showPreferences, &page);
    // The copies, the new name and the deletion are kept in spite of "Cancel", while "newest" has
    // been dropped.
    EXPECT_EQ (names(), "Given,newer,copy of Own");
}
