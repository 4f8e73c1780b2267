// Keeps the text on the canvas and the two formatters in step, and runs what is tried before it is kept: power scale, jumble, and
// over and under.
#pragma once

#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/products/type/format/TextFormatter.h>
#include <korvane3/products/type/format/TextSnapshot.h>
#include <korvane3/products/type/format/ToolBarTextFormatter.h>

class TextFormatting : MessageBroadcaster<FormatterMessage>::Listener, juce::AsyncUpdater
{
public:
    TextFormatting();

    void setText (LettrifySettings*);              // null: none. What is being tried on the one before is given up

    void UpdateFontValues();                       // the formatters show the selected letters or, without any, what is typed next
    void ResetAllAttributes();
    void CancelAdvancedFormatting();
    bool isTrying() const                          { return before.has_value(); }

    void caretMoved();
    bool keyPressed (const juce::KeyPress&);

    std::function<void()> onChange;                // of the text, by a formatter
    std::function<void()> onBoxChange;             // a number has moved the box or its margins

    TextFormatter panel;
    ToolBarTextFormatter bar;

private:
    void changeListenerCallback (const FormatterMessage&) override;
    void handleAsyncUpdate() override;
    void apply (Formatting::Action, const FormatValues&);
    void setMargins (float left, float right);
    int getNarrowerWidth() const;                  // of canvas and box

    void beginTrying();
    void endTrying (bool keeps);
    void PrepareForJumbling();
    void Jumble (const JumbleInfo&);
    void OverUnderFormat (OverUnderFormatInfo);

    struct Trial
    {
        juce::String words;
        TextSnapshot layout;
        bool isChanged = false;
        std::optional<int> caret;                  // from before all was selected for the user
    };

    LettrifySettings* text = nullptr;
    std::optional<Trial> before;
    std::optional<TextSnapshot> jumbleBase;        // every jumble of one selection starts from the same letters
    juce::Range<int> jumbled;
    juce::String jumbledWords;
    bool isDragging = false;                       // one gesture is undone at once
};
