/*
 * Lays out a form as rows of a caption and a field, and runs it in a modal window. Derived forms
 * add their rows in the constructor, from top to bottom, and resized places them from the stored
 * list. accept ends the modal loop with 1, which runWindow reports as true.
 */
#include <typeshelf/forms/FormContent.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

juce::Font FormContent::getFont() const    { return SkinSelector::getSkinInstance().getFont (fontHeight); }

void FormContent::addRow (const String& caption, juce::Component& field, int height, juce::Component* atItsRight)
{
    // The indent of -1 isn't used, as resized takes the caption's width for rows that have one.
    addRow ({ std::make_unique<juce::Label> (caption, caption), &field, atItsRight, height, -1 });
}

void FormContent::addWideRow (juce::Component& part, int height, int indent)    { addRow ({ nullptr, &part, nullptr, height, indent }); }

void FormContent::addRow (Row row)
{
    for (auto* part : { static_cast<Component*> (row.caption.get()), row.field, row.atItsRight })
    {
        if (part == nullptr)
            continue;

        if (auto* text = dynamic_cast<juce::Label*> (part))
        {
            text->setFont (getFont());
            text->setBorderSize ({});
            text->setColour (juce::Label::textColourId, SkinSelector::getSkinInstance().getDialogboxTextColour());
        }

        // With equal numbers JUCE moves the focus by position, and reaches these parts before
        // those without a number.
        part->setExplicitFocusOrder (1);
        addAndMakeVisible (part);
    }

    // Only the pointer to the caption moves, so the label just added as a child stays where it is.
    rows.push_back (std::move (row));
}

void FormContent::addField (const String& caption, juce::TextEditor& editor, const String& text, int lines)
{
    editor.setFont (getFont());
    editor.setMultiLine (lines > 1);
    editor.setReturnKeyStartsNewLine (lines > 1);
    // Lets Escape and Return go on from the editor to the dialog.
    editor.setEscapeAndReturnKeysConsumed (false);
    editor.setText (text, false);

    if (lines == 1)
    {
        editor.setIndents (4, 0);
        editor.setJustification (juce::Justification::centredLeft);
    }

    // One line gives a height of 20, three give 50 and eight 125.
    addRow (caption, editor, 5 + 15 * lines);
}

void FormContent::accept()
{
    if (auto* window = getParentComponent())
        window->exitModalState (1);
}

void FormContent::resized()
{
    DialogContent::resized();
    auto area = getLocalBounds().reduced (margin, 0).withTrimmedTop (16).withTrimmedLeft (icon.isValid() ? icon.getWidth() + 12 : 0);
    int captionWidth = 0;

    // The widest caption sets the column for all captioned rows, so their fields line up.
    for (auto& row : rows)
        if (row.caption != nullptr)
            captionWidth = juce::jmax (captionWidth, getFont().getStringWidth (row.caption->getText()) + 12);

    for (auto& row : rows)
    {
        auto line = area.removeFromTop (row.height);
        area.removeFromTop (gap);
        const auto before = line.removeFromLeft (row.caption != nullptr ? captionWidth : row.indent);

        // Beside a field 125 high the caption keeps to the top 20, next to the first line.
        if (row.caption != nullptr)
            row.caption->setBounds (before.withHeight (juce::jmin (20, row.height)));

        // Takes half of what the caption left: of 280, each part gets 140.
        if (row.atItsRight != nullptr)
            row.atItsRight->setBounds (line.removeFromRight (line.getWidth() / 2));

        row.field->setBounds (line);
    }
}

void FormContent::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    g.drawImageAt (icon, margin, 16);
}

bool FormContent::runWindow (const String& title, std::unique_ptr<FormContent> form, int width, int height,
                             const std::function<void()>& read)
{
    FakeWindow window (title, false);
    window.setContentComponent (std::move (form));
    window.setBounds (Utilities::getXY (width, height));

    const MenuBarLock lock;
    const bool isAccepted = window.runModalLoop() == 1;
    // Has to run before the return, which destroys the window and the form in it. It runs after a
    // cancel too.
    read();
    return isAccepted;
}
