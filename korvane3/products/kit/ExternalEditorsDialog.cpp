/*
 * Edits one of the editor lists in place, through a reference into the preferences, and writes
 * them to their file after each change. Adding, replacing and removing end in RefreshComboBox,
 * which rebuilds the combo box, the path and the state of the buttons from the list. The ids in
 * the combo box follow the order of the list from 1, and the entry for adding comes after the last
 * editor.
 */
#include <korvane3/products/kit/ExternalEditorsDialog.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;

K4BrowserExtrnlEdtrStupComp::K4BrowserExtrnlEdtrStupComp (TypeOfExtrnlEditorReq kind) : DialogContent ("Setup External Editor"),
    editors (getEditors (kind))
{
    const auto& skin = SkinSelector::getSkinInstance();
    list.setTextWhenNothingSelected ("No external editor selected");
    // With three editors, ids 1 to 3 choose one and 4 adds another. The size is read at each
    // change, so this still holds after the list has grown or shrunk.
    list.onChange = [this] { list.getSelectedId() > (int) editors.size() ? add() : RefreshComboBox (list.getText()); };

    path.setFont (skin.getFont (13));
    path.setColour (juce::Label::textColourId, skin.getLabelTextColour());
    path.setColour (juce::Label::backgroundColourId, skin.getLabelBackgroundColour());
    path.setColour (juce::Label::outlineColourId, skin.getLabelBorderColour());

    browse.onClick = [this] { BrowseButtonClicked(); };
    remove.setImages ({ "remove_item.png"_skin, "remove_item_over.png"_skin });
    remove.setClickingTogglesState (false);
    remove.onClick = [this] { DeleteButtonClicked(); };

    for (auto* control : std::initializer_list<Component*> { &list, &remove, &path, &browse })
        addAndMakeVisible (control);

    addButton ("OK", 0, juce::KeyPress (juce::KeyPress::returnKey));
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    RefreshComboBox ({});

    // In an empty list, id 1 is the entry for adding, so this runs add. Sent asynchronously, it
    // waits until the constructor is done and messages are handled again.
    if (editors.empty())    // he has come to add one
        list.setSelectedId (1, juce::sendNotificationAsync);
}

void K4BrowserExtrnlEdtrStupComp::show (const String& title, TypeOfExtrnlEditorReq kind)
{
    FakeWindow window (title, false);
    window.setContentComponent (std::make_unique<K4BrowserExtrnlEdtrStupComp> (kind));
    window.setBounds (Utilities::getXY (450, 230));
    // Needs a name to last until the modal loop has returned; a temporary would be gone before it.
    const MenuBarLock lock;
    window.runModalLoop();
}

String K4BrowserExtrnlEdtrStupComp::getNameOf (const File& application)
{
    // Takes the first line that starts with "Name=" and has text behind these 5 characters.
    // "Name=Paint" gives "Paint", while "Name[de]=Malen" doesn't match. Without such a line the
    // file's name is used.
    if (application.hasFileExtension ("desktop"))
        for (const auto& line : juce::StringArray::fromLines (application.loadFileAsString()))
            if (const auto name = line.substring (5).trim(); line.startsWith ("Name=") && name.isNotEmpty())
                return name;

    return application.getFileNameWithoutExtension();
}

//---- The list

void K4BrowserExtrnlEdtrStupComp::RefreshComboBox (const String& selected)
{
    // An unknown name falls back to the first editor. In an empty list begin equals end, so hasOne
    // is false.
    const auto shown = editors.count (selected) > 0 ? editors.find (selected) : editors.begin();
    const bool hasOne = shown != editors.end();
    // The combo box is changed without notifications throughout, as onChange would call this
    // method again.
    list.clear (juce::dontSendNotification);

    // Ids start at 1, because 0 means in a juce::ComboBox that nothing is selected.
    for (int id = 1; const auto& editor : editors)
        list.addItem (editor.first.isNotEmpty() ? editor.first : "?", id++);

    list.addSeparator();
    list.addItem ("Add External Editor", (int) editors.size() + 1);
    // The third editor has distance 2 and so id 3. With 0 the box shows its text for no selection.
    list.setSelectedId (hasOne ? (int) std::distance (editors.begin(), shown) + 1 : 0, juce::dontSendNotification);
    path.setText (hasOne ? shown->second : "Choose External Editor", juce::dontSendNotification);
    browse.setEnabled (hasOne);
    remove.setEnabled (hasOne);
}

void K4BrowserExtrnlEdtrStupComp::replace (const String& oldName, const File& application)
{
    KvUserPreferences::renameEditor (editors, oldName, getNameOf (application), application.getFullPathName());
    KvUserPreferences::getInstance()->WritePreferencesToFile();

    // Searched by path, so it doesn't matter under which name the editor was stored. If several
    // have this path, the first is shown.
    const auto isChosen = [&] (auto& editor) { return editor.second == application.getFullPathName(); };
    RefreshComboBox (std::find_if (editors.begin(), editors.end(), isChosen)->first);
}

void K4BrowserExtrnlEdtrStupComp::add()
{
    // After cancelling, the box would still show the entry for adding, so it is set back to an
    // editor.
    if (const auto chosen = chooseApplication ("Select external editor"); chosen != File())
        replace ({}, chosen);
    else
        RefreshComboBox ({});
}

void K4BrowserExtrnlEdtrStupComp::BrowseButtonClicked()
{
    // Cancelling needs no refresh here, as the selection hasn't changed.
    if (const auto chosen = chooseApplication ("Choose an External Editor"); chosen != File())
        replace (list.getText(), chosen);
}

// Some click twice on any button: the second time would take the next one.
void K4BrowserExtrnlEdtrStupComp::DeleteButtonClicked()
{
    if (juce::Desktop::getInstance().getMainMouseSource().getNumberOfMultipleClicks() > 1)
        return;

    // The name is taken from the box before the refresh selects another one.
    editors.erase (list.getText());
    KvUserPreferences::getInstance()->WritePreferencesToFile();
    RefreshComboBox ({});
}

//---- Look

void K4BrowserExtrnlEdtrStupComp::resized()
{
    DialogContent::resized();
    list.setBounds (20, 50, 300, 25);
    remove.setBounds (326, 54, 15, 15);
    path.setBounds (20, 95, 300, 20);
    browse.setBounds (326, 95, 66, KvImageButton::usualHeight);
}

void K4BrowserExtrnlEdtrStupComp::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    const auto& skin = SkinSelector::getSkinInstance();
    const juce::String title = "Choose external editor";
    const juce::Rectangle<int> frame (13, 10, getWidth() - 26, getHeight() - 70);
    g.setFont (skin.getFont (13));
    g.setColour (skin.getPrefTabComInnerLineColour());
    // Shifted by one pixel and drawn first, so that the outer line stays on top where the two
    // cross.
    g.drawRect (frame.translated (1, 1));
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.drawRect (frame);
    g.setColour (skin.getPrefGenSelectAreaColour());
    // The frame's top is at 10 and the shifted line at 11, so a height of 2 covers both. The gap
    // starts 2 pixels before the title and ends 3 behind it, which is why the font must be set
    // before measuring.
    g.fillRect (frame.getX() + 17, frame.getY(), g.getCurrentFont().getStringWidth (title) + 5, 2);    // the title interrupts it
    g.setColour (skin.getDialogboxTextColour());
    g.drawSingleLineText (title, frame.getX() + 19, frame.getY() + 5);
    g.drawText ("Application", 20, 30, 150, 15, juce::Justification::centredLeft);
}
