#include <typeshelf/forms/FormContent.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

using juce::String;

static juce::Font formFont()    { return SkinSelector::getSkinInstance().getFont (13.0f); }

FormLink::FormLink (const String& text) : HyperlinkButton (text, {})
{
    setFont (SkinSelector::getSkinInstance().getFont (12.0f), false, juce::Justification::centredLeft);
    setColour (textColourId, SkinSelector::getSkinInstance().getBatchItemBorderSelectedColour());
    setWantsKeyboardFocus (false);
}

void FormContent::addRow (const String& caption, juce::Component& field, int height, juce::Component* atItsRight)
{
    auto& label = *rows.emplace_back (Row { std::make_unique<juce::Label> (caption, caption), &field, atItsRight, height }).caption;

    for (auto* text : { &label, dynamic_cast<juce::Label*> (&field) })
    {
        if (text != nullptr)
        {
            text->setFont (formFont());
            text->setBorderSize ({});
            text->setColour (juce::Label::textColourId, SkinSelector::getSkinInstance().getDialogboxTextColour());
        }
    }

    field.setExplicitFocusOrder (1);
    addAndMakeVisible (label);
    addAndMakeVisible (field);
    addAndMakeVisible (atItsRight);
}

void FormContent::addField (const String& caption, juce::TextEditor& editor, const String& text, int lines)
{
    editor.setFont (formFont());
    editor.setMultiLine (lines > 1);
    editor.setReturnKeyStartsNewLine (lines > 1);
    editor.setEscapeAndReturnKeysConsumed (false);
    editor.setText (text, false);
    addRow (caption, editor, 7 + 15 * lines);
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

    for (auto& row : rows)
        captionWidth = juce::jmax (captionWidth, formFont().getStringWidth (row.caption->getText()) + 12);

    for (auto& row : rows)
    {
        auto line = area.removeFromTop (row.height);
        area.removeFromTop (gap);
        const bool isHeading = &row == &rows.front() && row.caption->getText().isEmpty();
        row.caption->setBounds (line.removeFromLeft (isHeading ? 0 : captionWidth).withHeight (juce::jmin (22, row.height)));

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

bool FormContent::runWindow (const String& title, std::unique_ptr<FormContent> form, int width, const std::function<void()>& read)
{
    int height = 16 + gap + buttonRow;

    for (auto& row : form->rows)
        height += row.height + gap;

    FakeWindow window (title, false);
    const auto& content = window.setContentComponent (std::move (form));
    window.setSize (width, height);
    window.setBounds (Utilities::getXY (width, 2 * height - content.getHeight()));

    const MenuBarLock lock;
    const bool isAccepted = window.runModalLoop() == 1;
    read();
    return isAccepted;
}
