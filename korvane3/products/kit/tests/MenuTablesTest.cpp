/*
 * Compares whole context menus as text, then checks how an ItemFile asks for its disc and in which
 * order an item's icons stand. describe() flattens a menu and its submenus into one line, so a
 * changed order, a lost separator or a wrongly greyed entry all fail the same comparison. The
 * menus depend on the shared preferences, which the first test replaces for its own duration.
 */
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/FileMenuEntries.h>
#include <korvane3/products/kit/ItemIcons.h>
#include <testkit/TestKit.h>

using juce::String;

// What is grey stands in brackets.
static String describe (const juce::PopupMenu& menu)
{
    juce::StringArray entries;

    for (juce::PopupMenu::MenuItemIterator i (menu); i.next();)
    {
        const auto& item = i.getItem();
        const auto text = item.isSeparator ? "-" : item.isEnabled ? item.text : "(" + item.text + ")";
        // A grey entry is not followed into its submenu, so it reads "(Reveal)" without braces and
        // its contents go unchecked.
        entries.add (item.subMenu != nullptr && item.isEnabled ? text + " {" + describe (*item.subMenu) + "}" : text);
    }

    return entries.joinIntoString (", ");
}

TEST (MenuTable, FollowsTheSelectionAndWhatTheUserHasSetUp)
{
    using namespace MenuEntries;
    auto& preferences = KvUserPreferences::getInstance()->general();
    // The preferences are one shared object. The setters put the old values back when the test
    // ends, also after the plain assignment to afterEffectsPath further down.
    const juce::ScopedValueSetter editorsBefore (preferences.graphicsEditors, { { "Paint", "/bin/true" } });
    const juce::ScopedValueSetter hostBefore (preferences.afterEffectsPath, String ("/nowhere"));
    // The first file isn't installed, so its disc is asked for.
    const std::vector<ItemFile> files { { .disc = "Pictures : Disc 2", .label = "High", .isInstalled = false }, { .label = "Low" } };

    const auto makeTable = [&]
    {
        return MenuTable { addToBatch ("Add"), reveal ("Reveal", files), editors ("Edit", kGraphicsEditors, files, true, "Setup"),
                           sendTo ("Send", { .setUpName = "Locate" }, { { "Import", [] {} } }), withoutButton (info ("Info")) };
    };

    // One item, at its cell's button, where withoutButton() drops Info. High is not installed:
    // grey under Reveal, but open under Edit, where its disc can be asked for. Import is grey
    // because the host's path leads nowhere, while Locate stays usable to mend that.
    EXPECT_EQ (describe (makeMenu (makeTable(), { 1, true })),
               "Add, Reveal {(High), Low}, Edit {Paint {High, Low}, -, Setup}, Send {(Import), -, Locate}");
    // With two items, what works on a single one turns grey but keeps its place. Info shows again,
    // as this menu isn't opened at a button.
    EXPECT_EQ (describe (makeMenu (makeTable(), { 2, false })), "Add, (Reveal), (Edit), (Send), (Info)");

    // What hangs at a cell's button is for its item alone.
    const MenuTable exporting { quickExport (KvBatchItemDS()) };
    EXPECT_EQ (describe (makeMenu (exporting, { 2, false })), "Quick Export...");
    EXPECT_EQ (describe (makeMenu (exporting, { 2, true })), "(Quick Export...)");

    preferences.afterEffectsPath = "/bin/true";
    EXPECT_TRUE (describe (makeMenu (makeTable(), {})).endsWith ("Send {Import, -, Locate}, Info"));

    const MenuTable projects { sendProject ("Send", { .setUpName = "Locate" }, { { "Import", [] {} } }) };
    EXPECT_EQ (describe (makeMenu (projects, { 1, true })), "Send {Import, -, Locate}");
    // Unlike sendTo(), sendProject() keeps its submenu open for two items and greys just the
    // import.
    EXPECT_EQ (describe (makeMenu (projects, { 2, true })), "Send {(Import), -, Locate}");
}

TEST (ItemFile, AsksForItsDiscUntilItIsThereOrTheUserGivesUp)
{
    const auto file = test::temporaryFolder().getChildFile ("picture.png");
    const ItemFile wanted { .find = [&] { return file; }, .disc = "Textures : Disc 2" };

    {
        // OK makes locate() look again; the picture is still missing, so it asks a second time,
        // and Cancel ends that with an empty File.
        test::ModalAnswers answers { { test::ModalAnswers::click ("OK"), test::ModalAnswers::click ("Cancel") } };
        EXPECT_EQ (wanted.locate(), juce::File());
    }

    // The file appears while the dialog is open, so the search after OK finds it.
    test::ModalAnswers answers { { [&] (juce::Component& dialog) { file.create(); test::ModalAnswers::click ("OK") (dialog); } } };
    EXPECT_EQ (wanted.locate(), file);
}

TEST (ItemIcons, StandInTheirOrderFromTheRight)
{
    using enum ItemIcons::Icon;
    const std::pair<ItemIcons, std::vector<ItemIcons::Icon>> cases[]
    {
        { { .hasQuickExport = true, .alphaKind = 2, .animationType = 7, .contentType = 2, .seam = 4 },
          { quickExport, doubleAlpha, animation, afterEffects, vector, separator, loop, seamBoth } },
        { { .animationType = 8, .plugIns = { "Glow" } }, { separator, plugIn } },
        { { .animationType = 10, .applications = 64 | 2 }, { animation, slidewisps, motion, trackTwo, trackOne } },
        { { .seam = 1, .graphics = 3 }, { layered, vector } }
    };

    // Vectors compare element by element, so the right icons in the wrong order fail too.
    for (const auto& [icons, expected] : cases)
        EXPECT_EQ (icons.getIcons(), expected);
}
