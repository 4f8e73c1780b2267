#include <kit/widgets/KvLabel.h>
#include <kit/KvEventHandler.h>
#include <widgetry/skin/SkinSelector.h>

using juce::Label;
using juce::TextEditor;

KvLabel::KvLabel (const juce::String& name, const juce::String& text) : Label (name, text)
{
    setFont (SkinSelector::getSkinInstance().getFont (13.0f));
}

KvLabel::~KvLabel()    { juce::Desktop::getInstance().removeGlobalMouseListener (this); }

void KvLabel::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto opacity = isEnabled() ? 1.0f : 0.5f;
    g.fillAll (skin.getLabelBackgroundColour().withMultipliedAlpha (opacity));
    g.fillAll (findColour (Label::backgroundColourId));

    if (! isBeingEdited())
    {
        g.setColour (findColour (Label::textColourId).withMultipliedAlpha (opacity));
        g.setFont (getFont());
        g.drawText (getText(), getLocalBounds().reduced (3, 1), getJustificationType());
    }

    const auto own = findColour (Label::outlineColourId);
    const bool isInviting = isEnabled() && isEditable() && isMouseOver (true);
    g.setColour ((own.isTransparent() ? skin.getLabelBorderColour() : own).brighter (isInviting ? 0.4f : 0.0f).withMultipliedAlpha (opacity));
    g.drawRect (getLocalBounds());
}

TextEditor* KvLabel::createEditorComponent()
{
    auto& skin = SkinSelector::getSkinInstance();
    auto* editor = Label::createEditorComponent();
    editor->setColour (TextEditor::textColourId, skin.getLabelTextColour());
    editor->setColour (TextEditor::backgroundColourId, skin.getLabelBackgroundColour());
    editor->setColour (TextEditor::highlightedTextColourId, skin.getLabelHighlightTextColour());
    editor->setColour (TextEditor::highlightColourId, skin.getLabelHighlightColour());
    editor->setColour (juce::CaretComponent::caretColourId, skin.getCaretColour());
    return editor;
}

// While it is edited a label is modal, which would swallow the click that ends the edit.
void KvLabel::letOthersBeClicked()
{
    if (isBeingEdited() && isCurrentlyModal())
        exitModalState (0);
}

void KvLabel::editorShown (TextEditor*)              { juce::Desktop::getInstance().addGlobalMouseListener (this); }
void KvLabel::editorAboutToBeHidden (TextEditor*)    { juce::Desktop::getInstance().removeGlobalMouseListener (this); }

void KvLabel::mouseUp (const juce::MouseEvent& e)
{
    if (e.eventComponent == this)
        Label::mouseUp (e);

    letOthersBeClicked();
}

void KvLabel::mouseDoubleClick (const juce::MouseEvent& e)
{
    if (e.eventComponent == this)
        Label::mouseDoubleClick (e);

    letOthersBeClicked();
}

// Any press on the desktop, as long as the text is edited.
void KvLabel::mouseDown (const juce::MouseEvent& e)
{
    if (isBeingEdited() && ! getLocalBounds().contains (e.getEventRelativeTo (this).getPosition()))
        hideEditor (false);
}

void KvLabel::textEditorTextChanged (TextEditor& editor)    { editorText = editor.getText(); }

void KvLabel::textEditorReturnKeyPressed (TextEditor& editor)
{
    editorText = editor.getText();
    const bool startsSearch = getName() == "search" && editorText.isNotEmpty();
    const juce::Component::SafePointer<KvLabel> stillThere (this);
    Label::textEditorReturnKeyPressed (editor);

    if (startsSearch && stillThere != nullptr)
        KvEventHandler::getInstance()->handleEvent (Event::search);
}

void KvLabel::textEditorFocusLost (TextEditor& editor)
{
    editorText = editor.getText();
    hideEditor (false);
}
