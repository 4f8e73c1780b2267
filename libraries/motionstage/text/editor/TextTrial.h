// What a user tries on a text until he keeps it or takes it back. The text as it was waits here with its history; meanwhile the editor
// has another history, so that undoing stays within the trial.
#pragma once

#include <motionstage/text/editor/CgTextEditor.h>

class CgTextEditor::Trial
{
public:
    enum Start { atOnce, whenTold };
    explicit Trial (CgTextEditor&, Start = atOnce);
    ~Trial();

    void begin();                   // what is done before is no part of it

    void startAgain();              // with the text as it was, for the next attempt

    // It is one step of the history, unless nothing has changed: false. Taken back, it is one that was undone: "Cancel" lies beside "Apply".
    bool end (bool keeps);

    void giveUpOn (CgTextEditor& copy) const;    // of the editor, which gets the text as it was

private:
    bool finish (bool keeps);
    bool keep();
    void putBack (Layout&);
    bool hasOtherTypeface() const;
    void returnToCaret();

    CgTextEditor& editor;
    std::unique_ptr<Layout> original;    // null: it hasn't begun
    History history;
    const TextEditorMode mode;
    int caret;
    juce::Range<int> selected;
};
