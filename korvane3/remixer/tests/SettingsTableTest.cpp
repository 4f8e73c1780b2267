/*
 * Puts real controls into a SettingsTable on the desktop and checks what the table adds to them:
 * tooltips on captions, Tab from field to field, and which keys get out of a field. The window is
 * needed because the tests move the mouse pointer and send keys through the table's peer, where
 * they go to the focused component. Effects that may come later are awaited with pumpUntil.
 */
#include <korvane3/remixer/SettingsTable.h>
#include <testkit/TestKit.h>
#include <widgetry/ToolTips.h>
#include <widgetry/buttons/KvJuceComboBox.h>
#include <widgetry/text/KvMyLabel.h>

TEST (SettingsTable, ACaptionSaysWhatItsControlDoes)
{
    juce::ToggleButton matte;
    KvMyLabel name { "Name", "Clip" };
    SettingsTable table;
    matte.setTooltip ("Writes the matte");
    table.addRow ("Matte", { matte });
    table.addRow ("Name", { name });
    table.setBounds (100, 100, 300, 2 * SettingsTable::rowHeight);
    table.addToDesktop (0);
    table.setVisible (true);

    const auto tipAt = [&] (int row)
    {
        const juce::Point<int> caption (10, row * SettingsTable::rowHeight + 10);
        // getTooltip takes no position, so the pointer itself is put on the caption, and the tip
        // is read only once the table sees it there.
        juce::Desktop::setMousePosition (table.localPointToGlobal (caption));
        EXPECT_TRUE (test::pumpUntil ([&] { return table.getMouseXYRelative() == caption; }));
        return table.getTooltip();
    };
    EXPECT_EQ (tipAt (0), "Writes the matte");
    EXPECT_EQ (tipAt (1), "") << "its text can be read";

    matte.setEnabled (false);
    ToolTips::explainDisabled (table, "Choose a picture first");
    EXPECT_EQ (tipAt (0), "Choose a picture first");
}

// Panels write all their fields anew when one was changed.
TEST (SettingsTable, TheTabKeyLeadsToTheNextField)
{
    KvMyLabel width { "Width", "720" }, height { "Height", "480" };
    juce::ComboBox aspect;
    SettingsTable table;
    table.addRow ("Size", { { width, 40 }, { height, 40 } });
    table.addRow ("Aspect", { aspect });
    table.setBounds (100, 100, 300, 2 * SettingsTable::rowHeight);
    table.addToDesktop (0);
    table.setVisible (true);
    aspect.setEditableText (true);

    for (auto* side : { &width, &height })
    {
        side->setEditable (true);
        // Rewrites both fields, also the one that Tab is about to open, whose editor must be open
        // afterwards all the same. Without dontSendNotification each setText could call this
        // again. The single "!" in "1!" shows that a commit ran it once.
        side->onTextChange = [&]
        {
            for (auto* field : { &width, &height })
                field->setText (field->getText() + "!", juce::dontSendNotification);
        };
    }

    const auto typeAndTab = [&] (KvMyLabel& field)
    {
        field.getCurrentTextEditor()->setText ("1");
        table.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::tabKey));
        EXPECT_TRUE (test::pumpUntil ([&] { return ! field.isBeingEdited(); }, 5000)) << field.getName();
    };
    width.edit();
    typeAndTab (width);
    EXPECT_EQ (width.getText(), "1!");
    ASSERT_TRUE (height.isBeingEdited());

    typeAndTab (height);
    EXPECT_EQ (height.getText(), "1!");
    // An editable combo box gives the focus to a child, so children have to count here.
    EXPECT_TRUE (aspect.hasKeyboardFocus (true));
}

// Of the batch list's commands, one removes the item that is being edited.
TEST (SettingsTable, KeysThatDeleteTextStayInTheFieldWhenItsTextIsTaken)
{
    struct : juce::KeyListener
    {
        // Notes a key that the focused field did not use, and returns true to end its way there.
        bool keyPressed (const juce::KeyPress& key, juce::Component*) override    { return taken.push_back (key), true; }

        std::vector<juce::KeyPress> taken;
    } commands;

    KvMyLabel name { "Name", "Clip" };
    KvJuceComboBox speed ("Speed");
    SettingsTable table;
    table.addRow ("Name", { name });
    table.addRow ("Speed", { speed });
    table.setBounds (100, 100, 300, 2 * SettingsTable::rowHeight);
    table.addToDesktop (0);
    table.setVisible (true);
    table.addKeyListener (&commands);
    name.setEditable (true);
    name.edit();

    const auto press = [&] (int key, int modifiers = 0) { table.getPeer()->handleKeyPress (juce::KeyPress (key, modifiers, 0)); };
    press (juce::KeyPress::returnKey);
    ASSERT_TRUE (test::pumpUntil ([&] { return ! name.isBeingEdited(); }, 5000));
    // Return closes the editor but must leave the focus on the label itself, for the keys below
    // are sent to whatever has the focus.
    ASSERT_TRUE (name.hasKeyboardFocus (false));

    for (auto* field : std::initializer_list<juce::Component*> { &name, &speed })
    {
        field->grabKeyboardFocus();
        ASSERT_TRUE (field->hasKeyboardFocus (true));
        press (juce::KeyPress::deleteKey, juce::ModifierKeys::ctrlModifier);
        press (juce::KeyPress::backspaceKey, juce::ModifierKeys::ctrlModifier);
        EXPECT_TRUE (commands.taken.empty()) << field->getName();
    }

    // The counter-check: a key that deletes no text does reach the listener, so the empty list
    // above is not due to a listener that hears nothing.
    press (juce::KeyPress::F7Key);
    EXPECT_EQ (commands.taken.size(), 1u);
}
