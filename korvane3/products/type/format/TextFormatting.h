// Keeps the text on the canvas and the two formatters in step, and runs what is tried before it is kept: power scale, jumble, and
// over and under.
#pragma once

#include <korvane3/products/type/TextSettings.h>
#include <korvane3/products/type/format/TextFormatter.h>
#include <korvane3/products/type/format/ToolBarTextFormatter.h>
#include <motionstage/text/editor/TextTrial.h>
#include <toolkit/StepTime.h>

class TextFormatting : MessageBroadcaster<FormatterMessage>::Listener, juce::AsyncUpdater
{
public:
    TextFormatting();

    void setText (LettrifySettings*);              // null: none. What is being tried on the one before stays

    void UpdateFontValues();                       // the formatters show the selected letters or, without any, what is typed next
    void ResetAllAttributes();
    void endAdvancedFormatting();                  // with the text as it is shown
    bool cancelAdvancedFormatting();               // false: there is none
    void giveUpAdvancedFormatting();               // unless the user has worked on the text meanwhile; "Redo" brings it back
    bool isTrying() const                          { return attempt != nullptr; }
    bool isTriedSince (juce::Time step) const      { return isTrying() && attempt->isChanged && attempt->last >= step; }
    bool isOnlyTrying() const;                     // nothing of what that has changed is the user's own work
    void giveUpOn (LettrifySettings& copy) const   { attempt->trial.giveUpOn (copy.editor); }

    void caretMoved();
    bool keyPressed (const juce::KeyPress&);

    std::function<void()> onChange;                // of the text, by a formatter
    std::function<void()> onBoxChange;             // a number has moved the box or its margins
    std::function<void()> onGivingUp;              // what is tried: "Cancel" lies beside "Apply", so the text as it is stays within reach

    TextFormatter panel;
    ToolBarTextFormatter bar;

private:
    void changeListenerCallback (const FormatterMessage&) override;
    void handleAsyncUpdate() override;
    void apply (Formatting::Action, const FormatValues&);
    void setMargins (float left, float right, float top);
    int getNarrowerWidth() const;                  // of canvas and box

    void beginTrying();
    bool endTrying (bool keeps);                   // true: it is a step of the history now
    juce::Time getTimeOfLastStep() const;          // of the words and their canvas
    bool isWorkedOn() const;                       // by the user, beside what he tries
    void PrepareForJumbling();
    void Jumble (const JumbleInfo&);
    void OverUnderFormat (OverUnderFormatInfo);

    struct Attempt
    {
        explicit Attempt (CgTextEditor& editor) : trial (editor, CgTextEditor::Trial::whenTold) {}

        void begin (const CgTextEditor&);                  // its panel may have been open for long, while the user typed on

        CgTextEditor::Trial trial;
        juce::String words;
        juce::Time last { nextStepTime() };    // when something was tried
        juce::Time ownStep;                    // the last one at the end of what a panel did
        bool isChanged = false, isByHand = false, isWorkedOn = false;    // by what is tried; letter by letter; before the last try
    };

    LettrifySettings* text = nullptr;
    std::unique_ptr<Attempt> attempt;
    std::optional<TextSections> jumbleBase;        // every jumble of one selection starts from the same letters
    juce::Range<int> jumbled;
    juce::String jumbledWords;
    bool isDragging = false;                       // one gesture is undone at once
};
