/*
 * Sends the search event with a local copy of the text, after the base class has handled Return
 * and if the field survived.
 */
#include <kit/widgets/RememberingField.h>
#include <kit/KvEventHandler.h>

void KvLabel::textEditorReturnKeyPressed (juce::TextEditor& editor)
{
    editorText = editor.getText();
    auto searchText = getName() == "search" ? editorText : juce::String();
    const SafePointer<KvLabel> stillThere (this);
    KvMyLabel::textEditorReturnKeyPressed (editor);

    if (searchText.isNotEmpty() && stillThere != nullptr)
        KvEventHandler::getInstance()->handleEvent (Event::search, &searchText);
}
