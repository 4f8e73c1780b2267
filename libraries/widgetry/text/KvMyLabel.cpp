#include <widgetry/text/KvMyLabel.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/PathText.h>
#include <widgetry/text/TypedText.h>

using juce::Label;
using juce::TextEditor;

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

KvMyLabel::KvMyLabel (const juce::String& name, const juce::String& text) : Label (name, text)
{
    setFont (theSkin().getFont (13.0f));
    setBorderSize ({ 1, 3, 1, 3 });
    setRepaintsOnMouseActivity (true);
}

KvMyLabel::~KvMyLabel()    { juce::Desktop::getInstance().removeGlobalMouseListener (this); }

void KvMyLabel::setInputRestriction (int length, const juce::String& characters)
{
    maxTextLength = length > 0 ? length : longestPath;
    allowedCharacters = characters;
}

juce::String KvMyLabel::getTooltip()
{
    const auto own = Label::getTooltip();
    return own.isNotEmpty() || ! isEnabled() ? own : getText();
}

void KvMyLabel::paint (juce::Graphics& g)
{
    const auto colour = [this] (int id, SkinColour usual) { return isColourSpecified (id) ? findColour (id)
                                                                                          : theSkin().getColour (usual); };
    const auto opacity = isEnabled() ? 1.0f : 0.4f;
    const bool isInviting = isEnabled() && isEditable() && isMouseOver (true);
    g.fillAll (colour (backgroundColourId, SkinColour::LabelBackgroundColour).withMultipliedAlpha (opacity));

    if (! isBeingEdited())
    {
        g.setColour (colour (textColourId, SkinColour::LabelTextColour).withMultipliedAlpha (opacity));
        g.setFont (getFont());
        const auto area = getBorderSize().subtractedFrom (getLocalBounds());
        g.drawText (shortenPath (getText(), getFont(), area.getWidth()), area, getJustificationType());
    }

    g.setColour (colour (outlineColourId, SkinColour::LabelBorderColour).brighter (isInviting ? 0.4f : 0.0f).withMultipliedAlpha (opacity));
    g.drawRect (getLocalBounds());
}

// Escape takes the selection away before the label hears of it.
struct EditorOfLabel : KvTextEditor
{
    using KvTextEditor::KvTextEditor;

    bool keyPressed (const juce::KeyPress& key) override
    {
        allWasSelected = getHighlightedRegion().getLength() == getTotalNumChars();
        return KvTextEditor::keyPressed (key);
    }

    bool allWasSelected = false;    // when the last key was pressed
};

// Many keyboards have a comma where others have the point of a number.
struct AllowedCharacters : TextEditor::LengthAndCharacterRestriction
{
    AllowedCharacters (int longest, const juce::String& allowed)
        : LengthAndCharacterRestriction (longest, allowed), isNumber (allowed.containsChar ('.') && allowed.containsOnly ("0123456789.-")) {}

    juce::String filterNewText (TextEditor& editor, const juce::String& typed) override
    {
        const bool hasPoint = ! isNumber || typed.containsChar ('.');
        return LengthAndCharacterRestriction::filterNewText (editor, hasPoint ? typed : typed.replaceCharacter (',', '.'));
    }

    const bool isNumber;
};

TextEditor* KvMyLabel::createEditorComponent()
{
    auto editor = std::make_unique<EditorOfLabel> (getName());
    editor->applyFontToAllText (getFont());
    editor->setInputFilter (new AllowedCharacters (maxTextLength, allowedCharacters), true);
    editor->setIndents (getBorderSize().getLeft() - 1, 0);
    editor->setJustification (getJustificationType());
    editor->setColour (TextEditor::textColourId, theSkin().getLabelTextColour());
    editor->setColour (TextEditor::backgroundColourId, theSkin().getLabelBackgroundColour());
    editor->setColour (TextEditor::highlightedTextColourId, theSkin().getLabelHighlightTextColour());
    editor->setColour (TextEditor::highlightColourId, theSkin().getLabelHighlightColour());
    return editor.release();
}

//---- The edit ends with a press anywhere else

// While it is edited a label is modal, which would swallow that press.
void KvMyLabel::letOthersBeClicked()
{
    if (isBeingEdited() && isCurrentlyModal())
        exitModalState (0);
}

void KvMyLabel::editorShown (TextEditor* editor)
{
    juce::Desktop::getInstance().addGlobalMouseListener (this);
    Label::editorShown (editor);
}

void KvMyLabel::editorAboutToBeHidden (TextEditor* editor)
{
    juce::Desktop::getInstance().removeGlobalMouseListener (this);
    Label::editorAboutToBeHidden (editor);

    if (editor->isEmpty() && allowedCharacters.isNotEmpty() && allowedCharacters.containsOnly ("0123456789.-"))
        editor->setText (getText(), false);    // nothing is no number
}

void KvMyLabel::mouseEnter (const juce::MouseEvent&)
{
    setMouseCursor (isEnabled() ? juce::MouseCursor::IBeamCursor : juce::MouseCursor::NormalCursor);
}

void KvMyLabel::mouseDown (const juce::MouseEvent& e)
{
    if (getScreenBounds().contains (e.getScreenPosition()))
        return;

    const SafePointer<KvMyLabel> stillThere (this);
    endEdit();

    // After a quick click the release comes before any message, and what it does may write all fields anew.
    if (stillThere != nullptr)
        TypedText::passOn (*this);
}

// The editor's own menu doesn't end it; the next field does, which may be modal, too.
void KvMyLabel::endEdit()
{
    if (isCurrentlyBlockedByAnotherModalComponent() && dynamic_cast<Label*> (getCurrentlyModalComponent()) == nullptr)
        return;

    // The Tab key has opened it already. Who takes this text often writes all fields anew, and that closes it.
    auto* focused = getCurrentlyFocusedComponent();
    const SafePointer<KvMyLabel> next (focused != nullptr ? focused->findParentComponentOfClass<KvMyLabel>() : nullptr);
    const bool isOther = next != this;
    hideEditor (doesLossOfFocusDiscardChanges());

    if (isOther && next != nullptr && ! next->isBeingEdited() && next->isShowing() && next->isEnabled())
        next->edit();
}

void KvMyLabel::edit()
{
    showEditor();
    letOthersBeClicked();
}

// While all of the text is still selected, as at first, Return and Escape are meant for the dialog. They aren't when the user emptied
// the field, nor for a name in a list, whose editing was asked for.
static juce::Component::SafePointer<juce::Component> findDialogMeant (const Label& label, const TextEditor& editor)
{
    const bool isUntouched = static_cast<const EditorOfLabel&> (editor).allWasSelected && editor.isEmpty() == label.getText().isEmpty();
    const auto* dialog = dynamic_cast<FakeWindow*> (editor.getTopLevelComponent());
    return dialog != nullptr && isUntouched && label.isEditableOnSingleClick() ? dialog->getContentComponent() : nullptr;
}

void KvMyLabel::textEditorReturnKeyPressed (TextEditor& editor)
{
    const auto dialog = findDialogMeant (*this, editor);
    Label::textEditorReturnKeyPressed (editor);

    if (dialog != nullptr)
        dialog->keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
}

void KvMyLabel::textEditorEscapeKeyPressed (TextEditor& editor)
{
    const auto dialog = findDialogMeant (*this, editor);
    Label::textEditorEscapeKeyPressed (editor);

    if (dialog != nullptr)
        dialog->keyPressed (juce::KeyPress (juce::KeyPress::escapeKey));
}

void KvMyLabel::mouseUp (const juce::MouseEvent& e)
{
    if (e.eventComponent == this)
    {
        Label::mouseUp (e);

        // The toolkit takes a slow click for a drag. The field had the focus then, but commands took what was typed.
        constexpr int clickRadius = 3;
        const bool isSlowClick = e.mouseWasDraggedSinceMouseDown() && e.getDistanceFromDragStart() <= clickRadius;

        if (isSlowClick && isEditableOnSingleClick() && isEnabled() && ! e.mods.isPopupMenu())
            showEditor();
    }

    letOthersBeClicked();
}

void KvMyLabel::mouseDoubleClick (const juce::MouseEvent& e)
{
    if (e.eventComponent == this)
        Label::mouseDoubleClick (e);

    letOthersBeClicked();
}

void KvMyLabel::focusGained (FocusChangeType cause)
{
    Label::focusGained (cause);
    letOthersBeClicked();
}

// A field keeps the focus when its text was taken. Who deletes the next word there doesn't mean a command of that key.
bool KvMyLabel::keyPressed (const juce::KeyPress& key)
{
    const bool isForText = key.isKeyCode (juce::KeyPress::deleteKey) || key.isKeyCode (juce::KeyPress::backspaceKey);
    return (isForText && isEditableOnSingleClick()) || Label::keyPressed (key);
}
