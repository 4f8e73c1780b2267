// Every command of the menus and keys can be used somewhere, and does there what it says.
#include "Roads.h"
#include <korvane3/browser/SearchField.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <korvane3/preview/canvas/TransformationCanvas.h>
#include <kit/web/WebLinks.h>

using juce::String;

namespace
{
    // Closes every dialog as Escape does, and notes its title.
    class Dismissal : juce::Timer
    {
    public:
        // Looks for a dialog every millisecond. A timer still fires while a dialog runs its own
        // message loop, so a command that waits for its dialog gets to return.
        Dismissal()    { startTimer (1); }
        // In the order in which the dialogs came up; give() empties the list before each command.
        juce::StringArray titles;

    private:
        void timerCallback() override
        {
            auto* dialog = juce::Component::getCurrentlyModalComponent();

            // A dialog in the set has been noted and told to close already, and is passed over
            // until its end is reported. Otherwise its title could be noted twice.
            if (dialog == nullptr || ! closing->insert (dialog).second)
                return;

            titles.add (dialog->getName());
            // The callback holds the set itself and not this object, as it may be called when this
            // object is gone. It takes the address out again, because a later dialog may be
            // created at the same one and has to be noted too. The manager owns the callback and
            // deletes it.
            auto* forget = juce::ModalCallbackFunction::create ([s = closing, dialog] (int) { s->erase (dialog); });
            juce::ModalComponentManager::getInstance()->attachCallback (dialog, forget);
            dialog->exitModalState (0);
        }

        const std::shared_ptr<std::set<juce::Component*>> closing = std::make_shared<std::set<juce::Component*>>();
    };

    //---- Where the user stands

    KvBatchComponent& batchList()    { return *KvBatchComponent::getPanel(); }

    // Rows of the tree, each below the one before; with all items that are listed there.
    std::function<void()> itemsOf (std::vector<const char*> rows)
    {
        // The names are copied into the function, as it runs long after this call, when the test
        // comes to the place.
        return [rows]
        {
            KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (Program::window())->getRootItem();

            // Each row that is found is where the next name is looked up. A name that isn't there
            // ends the walk before the items are selected.
            for (auto* name : rows)
                if (row = Roads::choose (*row, name); row == nullptr)
                    return;

            getItemsInView()->selectAllItems();
        };
    }

    // Sets up what the commands need in order to change something. Nothing is selected at first,
    // so that "Select All" can lead from 0 to 3, and the history has two entries, so that clearing
    // it shows as "searches: 1".
    void browser()
    {
        itemsOf ({ "Swoopets Demo" })();
        getItemsInView()->deselectAllItems();
        KvUserPreferences::getInstance()->setSearchHistory ({ "Clear search history", "waves" });
        KvPathsManager::getInstance()->SubmitBugURL = KvPathsManager::getInstance()->FeatureRequestURL = "http://127.0.0.1/";
        // These entries outlast the place; leave() clears them.
        KvDataModel::getInstance()->GetInstallSessionInfo().resize (20);
    }

    // Adds the three items of the volume to the list. The focus then decides who gets the shared
    // commands: with it in the grid, "Select All" changes "chosen" and not "selected".
    void batch()
    {
        itemsOf ({ "Swoopets Demo" })();
        Program::send (Event::addToBatch);
        test::find<BatchItemGrid> (batchList())->grabKeyboardFocus();
    }

    // Goes on from batch() by opening an item for editing. What was posted by that is carried out
    // before a command is tried.
    void settings()
    {
        batch();
        Program::send (Event::editBatchItem);
        test::pumpPosted();
        KvUserPreferences::preferenceFile().deleteFile();
    }

    // Moves a layer by a key press, so that there is a step for "Undo" to take back. The empty
    // component only fills the parameter for the key's origin.
    void changedLayer()
    {
        settings();
        juce::Component tabs;
        test::find<TransformationCanvas> (Program::window())->keyPressed (juce::KeyPress (juce::KeyPress::leftKey), &tabs);
    }

    // Without masks on the canvas, showing or hiding them would leave the picture as it is and the
    // command would seem to do nothing.
    void masks()
    {
        settings();
        auto& canvas = *test::find<TransformationCanvas> (Program::window());
        canvas.setMaskMode (true);
        canvas.AddMask();
        canvas.AddMask();
    }

    // Commands in the order in which they are given there, and what changes by each. A new command needs its line in one of them.
    const struct
    {
        // Runs after leave(), so it can count on an empty batch list and on the browser.
        std::function<void()> go;
        // The name of a command, then the beginning of one change as give() words it. A bare
        // "picture: " or "window: " therefore accepts any new value, while "listed: 6" asks for
        // that number.
        std::vector<std::pair<const char*, const char*>> commands;
    }
    // Within a place each command starts from what the one before has left, so lines can't be
    // moved freely. In the batch list three items are chosen, duplicating makes six of them, and
    // removing the chosen ones leads back to three. "Last frame" stands before "First frame" for
    // the same reason: at the first frame already, the latter would change nothing.
    places[]
    {
        { browser,
        {
            { "Quit",                            "ends: 1" },
            { "Load Batch List...",              "dialog: Load Korvane Batch" },
            { "Install Products...",             "dialog: Korvane 3 - Install Products" },
            { "Install Downloaded Content...",   "dialog: Install Downloaded Content" },
            { "Scan Watch Folders for Downloads", "dialog: Korvane 3 - Progress" },
            { "Tz Download Watch Folders...",    "dialog: Korvane 3 - Watch Folders" },
            { "Continue Install",                "carried out: install" },
            { "Restore Installed Products...",   "dialog: Korvane 3 - Install" },
            { "Uninstall Products...",           "dialog: Korvane 3 - Uninstall" },
            { "Install a New Plug-In...",        "dialog: Open a Tz Plug-In to install" },
            { "Uninstall Plug-In...",            "dialog: Korvane 3 - Uninstall PlugIns" },
            { "Catalog Manager...",              "dialog: Korvane 3 - Catalog Manager" },
            { "Migrate Catalog...",              "dialog: Korvane 3 - Migrate Catalog" },
            { "Select All",                      "selected: 3" },
            { "Add Item(s) to Batch",            "listed: 3" },
            { "Select None",                     "selected: 0" },
            { "Clear search history",            "searches: 1" },
            { "Left Panel",                      "tree: hidden" },
            { "Batch Panel",                     "batch list: hidden" },
            { "Show or hide both panels",        "tree: shown" },
            { "Downloads...",                    "downloads: shown" },
            { "Set to Default Size",             "window: " },
            { "Korvane 3 Help",                  "carried out: help" },
            { "Korvane 3 Updates...",            "carried out: updates" },
            { "Thumbnail Check and Restore",     "carried out: thumbnails" },
            { "Submit Bug Report",               "carried out: bug" },
            { "Submit Feature Request",          "carried out: request" },
            { "About Korvane3",                  "dialog: Korvane3.0" },
            { "Preferences...",                  "dialog: Korvane 3 - Preferences" },
            { "Preset authoring",                "dialog: Korvane 3 - Enter Zuvel Mode" },
            { "Search",                          "search: open" }
        } },
        { batch,
        {
            { "Select All",                      "chosen: 3" },
            { "Select None",                     "chosen: 0" },
            { "Select All",                      "chosen: 3" },
            { "Duplicate Item",                  "listed: 6" },
            { "Remove Item(s)",                  "listed: 3" },
            { "Save Batch List...",              "dialog: Save Korvane Batch" },
            { "Save Batch List As...",           "dialog: Save Korvane Batch" },
            { "Clear Batch",                     "dialog: Korvane 3 - Confirmation" },
            { "Settings",                        "card: settings" }
        } },
        { settings,
        {
            { "Load Settings...",                       "dialog: Load Settings" },
            { "Save Settings...",                       "dialog: Save Settings" },
            { "Save Settings as Default for this type", "preferences: saved" },
            { "Left Panel",                      "settings: hidden" },
            { "Last frame",                      "picture: " },
            { "First frame",                     "picture: " },
            { "Ten frames ahead",                "picture: " },
            { "Ten frames back",                 "picture: " },
            { "One frame ahead",                 "picture: " },
            { "One frame back",                  "picture: " },
            { "Zoom in",                         "picture: " },
            { "Zoom out",                        "picture: " },
            { "Zoom to fit",                     "picture: " },
            { "Background",                      "picture: " },
            { "Turn layers",                     "picture: " },
            { "Scale layers",                    "picture: " },
            { "Move the picture",                "picture: " },
            { "Edit masks",                      "picture: " },
            { "Play or pause",                   "player: plays" }
        } },
        { changedLayer,
        {
            { "Undo", "picture: " }, { "Redo", "picture: " }, { "Undo", "picture: " }, { "Redo by its other key", "picture: " }
        } },
        { masks, { { "Show or hide masks", "picture: " } } },

        { itemsOf ({ "Slidewisps Demo", "HD" }),                { { "Slidewisps Wizard...",    "dialog: Slidewisps Wizard" } } },
        { itemsOf ({ "Swoopets Demo" }),
          { { "Swoopets SD Wizard...",   "dialog: Set Default settings for Swoopets" } } },
        { itemsOf ({ "Swoopets HD Demo" }),
          { { "Swoopets HD Wizard...",   "dialog: Set Default settings for Swoopets HD" } } },
        { itemsOf ({ "Tickfalls Demo", "Tickfalls" }),          { { "Tickfalls Wizard...",     "dialog: " } } },
        { itemsOf ({ "Clipvault Demo" }),
          { { "Clipvault Wizard...",     "dialog: Set Default settings for Clipvault" } } },
        { itemsOf ({ "Noisewell Demo", "Musical", "Chimes" }),
          { { "Noisewell Wizard...",     "dialog: Set Default settings for Noisewell" } } },
        { itemsOf ({ "Strumvault Demo", "Calm" }),
          { { "Strumvault Wizard...",    "dialog: Set Default settings for Strumvault" } } },
        { itemsOf ({ "Tz Fonts Demo" }),                        { { "Export Glyphs Wizard...", "dialog: Fonts | Export Glyphs Wizard" } } }
    };

    // Gives commands and reports their effect as the difference between two looks at the program.
    // look() puts what can be seen into named texts, give() compares them before and after, and
    // the two members at the end catch what can't be seen in the window: dialogs, which are closed
    // at once, and events that would lead outside.
    struct EveryCommand : Roads
    {
        // Has to differ from the default size, since "Set to Default Size" passes only if the
        // bounds change.
        EveryCommand()     { window().setSize (1300, 850); }
        ~EveryCommand()    { leave(); }

        // Undoes what a place and its commands have left behind, before the next place and at the
        // end. Editing is cancelled before the list is emptied, as the item being edited belongs
        // to that list.
        void leave()
        {
            if (auto* player = getActivePlayer())
                player->stopPlaying();

            if (KvStateManager::getInstance()->getActiveWindowState() == kSettingsCard)
                send (Event::cancelBatchEdit);

            batchList().removeAllBatchItems();
            send (Event::showHiddenPanes);
            KvDataModel::getInstance()->GetInstallSessionInfo().clear();
        }

        //---- What he sees

        std::map<String, String> look() const
        {
            const auto& state = *KvStateManager::getInstance();
            const auto is = [] (bool shown) { return String (shown ? "shown" : "hidden"); };
            // Each key is the first part of an expected result, so a renamed key has to be renamed
            // in the places as well.
            std::map<String, String> seen
            {
                { "card",        state.getActiveWindowState() == kSettingsCard ? "settings" : "browser" },
                { "tree",        is (state.isProductShown()) },
                { "batch list",  is (state.isBatchShown()) },
                { "settings",    is (state.isSettingsShown()) },
                { "downloads",   is (K3MovieDownloadStack::GetInstance()->IsDownloadsWindowVisible()) },
                { "listed",      String (batchList().getBatchListCount()) },
                { "chosen",      String (batchList().getNumSelectedItems()) },
                { "search",      KvGuiManager::getPanel<KvSearchComponent>().GetHeight() > 30 ? "open" : "closed" },
                { "searches",    String (KvUserPreferences::getInstance()->getSearchHistory().size()) },
                { "preferences", KvUserPreferences::preferenceFile().existsAsFile() ? "saved" : "none" },
                { "window",      window().getBounds().toString() },
                { "ends",        String (ends) },
                { "dialog",      dialogs.titles.joinIntoString (", ") },
                { "carried out", carriedOut }
            };

            // This entry and those of the player are missing when there is nothing to ask. give()
            // takes an entry that appears as a change, but doesn't report one that goes away.
            if (auto* items = getItemsInView())
                seen["selected"] = String (items->getNumSelectedItems());

            if (auto* player = getActivePlayer(); player != nullptr && player->isShowing())
            {
                seen["player"] = player->isMoviePlaying() ? "plays" : "waits";
                // The pixels are boiled down to a digest, which is short enough for a message and
                // differs as soon as the picture does.
                const auto picture = test::picture (*player);
                const juce::Image::BitmapData pixels (picture, juce::Image::BitmapData::readOnly);
                seen["picture"] = juce::MD5 (pixels.data, size_t (pixels.lineStride * pixels.height)).toHexString();
            }

            return seen;
        }

        // As by its menu or key; what is different then.
        juce::StringArray give (int id)
        {
            // Emptied before the first look, so that the same result twice in a row still counts.
            // "Save Batch List..." and "Save Batch List As..." open dialogs with the same title;
            // with the old title left there, the second would seem to change nothing.
            dialogs.titles.clear();
            carriedOut.clear();
            KvUserPreferences::preferenceFile().deleteFile();    // they are saved now and then, too
            const auto before = look();
            auto& commands = window().getApplicationCommandManager();
            juce::ApplicationCommandTarget::InvocationInfo invocation (id);
            juce::StringArray changes;

            // A key goes down and comes up again. Only play or pause is given both, the other
            // commands just the first.
            for (const bool isDown : { true, false })
            {
                invocation.isKeyDown = isDown;

                // The command is carried out before invoke() returns. If no target takes it, that
                // is listed among the changes and so turns up in the message of the failed test.
                if ((isDown || id == ePlayPause) && ! commands.invoke (invocation, false))
                    changes.add ("it can't be used");
            }

            // Some effects come by posted messages; they have to arrive before the second look, or
            // they would be missed here and blamed on the next command.
            test::pumpPosted();

            // If "chosen" was 0 and is now 3, this adds "chosen: 3".
            for (const auto& [what, value] : look())
                if (const auto found = before.find (what); found == before.end() || found->second != value)
                    changes.add (what + ": " + value);

            return changes;
        }

        Dismissal dialogs;
        // Declared before the actions below, which write to it, so it is still there when they are
        // destroyed.
        String carriedOut;

        EventActions::Action note (Event::Id event, const char* what)
        {
            // Asked before the event gets its replacement, which would otherwise hide that the
            // program has no handler of its own.
            EXPECT_TRUE (KvEventHandler::isHandled (event)) << what;
            return { event, [this, what] { carriedOut = what; } };
        }

        // These lead out of the program, or go on with what was begun there.
        const EventActions outside
        {
            note (Event::showHelp, "help"), note (Event::submitBug, "bug"), note (Event::requestFeature, "request"),
            note (Event::checkForUpdates, "updates"), note (Event::checkThumbnailPacks, "thumbnails"),
            note (Event::resumeInstallation, "install")
        };
    };
}

// Goes to each place in turn, gives its commands by name and looks for the expected change. It
// ends with the commands that no place has named, so a new command can't be forgotten.
TEST_F (EveryCommand, DoesItsJob)
{
    KvApplicationCommandTarget target;
    juce::Array<int> ids;
    target.getAllCommands (ids);
    // Commands may share a name. All of them are kept, and each has to lead to the result that is
    // given for the name.
    std::multimap<String, int> idsByName;

    for (const int id : ids)
    {
        juce::ApplicationCommandInfo info (id);
        target.getCommandInfo (id, info);
        idsByName.emplace (info.shortName, id);
    }

    auto untried = idsByName;

    for (const auto& place : places)
    {
        leave();
        place.go();

        for (const auto& [name, result] : place.commands)
        {
            // A name that no command bears has to be reported here, since the loop below would
            // then run over nothing and pass.
            EXPECT_TRUE (idsByName.contains (name)) << name;
            // Strikes out all commands of that name at once; for a name that comes up again there
            // is nothing left to erase.
            untried.erase (name);

            for (auto [command, end] = idsByName.equal_range (name); command != end; ++command)
            {
                const auto changes = give (command->second);
                // One fitting change is enough, and others may come with it, as when a command
                // opens a dialog and alters the picture too.
                EXPECT_TRUE (std::ranges::any_of (changes, [&, r = result] (auto& change) { return change.startsWith (r); }))
                    << name << " leads to " << changes.joinIntoString ("; ") << " in place of " << result;
            }
        }
    }

    for (const auto& [name, id] : untried)
        ADD_FAILURE() << "no place is known for the command " << name;
}

//---- Events

template <Event::Id id>
static constexpr bool isNamed()    { return std::string_view (__PRETTY_FUNCTION__).find ("(Event::Id)") == std::string_view::npos; }

// Seven owners have a bit each, above the lowest byte.
static constexpr Event::Id eventAt (int number)    { return Event::Id (0x400 << number / 256 | number % 256); }

// Tries each number as a template argument. In the text of its function name the compiler writes a
// value without an enumerator as a cast, with "(Event::Id)" in it, and any other by its name,
// which is what isNamed() looks for. Number 258, for example, is 2 in the second block of 256 and
// becomes 0x800 | 2, or 0x802.
template <int... numbers>
static std::vector<Event::Id> findEvents (std::integer_sequence<int, numbers...>)
{
    // The position in this array serves as the number again below, which holds because the
    // sequence starts at 0 and has no gaps.
    constexpr bool areNamed[] { isNamed<eventAt (numbers)>()... };
    std::vector<Event::Id> named;

    for (int i = 0; i < (int) std::size (areNamed); ++i)
        if (areNamed[i])
            named.push_back (eventAt (i));

    return named;
}

// Only events with a name can be sent.
TEST_F (Roads, HaveAFeatureForEveryEvent)
{
    // Seven blocks of 256 make 1792 numbers; the last, 1791, stands for 0x100ff. An eighth owner
    // would need a larger factor here.
    const auto events = findEvents (std::make_integer_sequence<int, 7 * 256>());
    // Tests the search itself first. If it found no names, the loop below would have nothing to
    // check, and if it took every number for a name, 0x402 would be among them.
    EXPECT_TRUE (std::ranges::count (events, Event::showPlugInGuide) == 1 && std::ranges::count (events, Event::Id (0x402)) == 0);

    for (const auto event : events)
        EXPECT_TRUE (KvEventHandler::isHandled (event)) << std::hex << event;
}
