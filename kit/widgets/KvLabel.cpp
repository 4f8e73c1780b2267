/*
 * Stores the text before the base class handles Return, and raises the search event afterwards
 * only if the label still exists.
 */
#include <kit/widgets/KvLabel.h>
#include <kit/KvEventHandler.h>

void KvLabel::textEditorReturnKeyPressed (juce::TextEditor& editor)
{
    editorText = editor.getText();
    const bool startsSearch = getName() == "search" && editorText.isNotEmpty();
    const SafePointer<KvLabel> stillThere (this);
    KvMyLabel::textEditorReturnKeyPressed (editor);

    if (startsSearch && stillThere != nullptr)
        KvEventHandler::getInstance()->handleEvent (Event::search);
}
