// The dialogs for a long text to accept, to read or to write. Message thread.
#pragma once

#include <toolkit/toolkit.h>

// What an agreement page shows. The header stands above the text, the footer below.
struct AgreementText
{
    juce::String header, footer, text;

    // A page that its author has laid out himself
    struct PlacedText { juce::String text, fontName; float fontSize = 13; juce::Rectangle<int> place; };    // whose top is the baseline
    std::vector<PlacedText> placedTexts;
    std::optional<PlacedText> placedFile;    // its place is its upper left corner

    void AddText (const PlacedText& placed)        { placedTexts.push_back (placed); }
    void AddTextFile (const PlacedText& placed)    { text = placed.text; placedFile = placed; }
};

namespace RUiAlertWindowManager
{
    // True: he has ticked "I Agree" and pressed "Continue".
    bool ShowAgreement (const juce::String& title, const juce::String& header, const juce::String& footer, const juce::String& terms);
    bool ShowAgreement (const juce::String& title, const AgreementText&, int width, int height);

    // True: there was a box, and he has ticked it. A missing file shows no text.
    bool ShowAgreementWithCloseButton (const juce::String& title, const juce::String& header, const juce::String& footer, bool withCheckBox,
                                       const juce::File& terms);

    // To read only; the box has this caption, and starts as `agrees` is.
    void ShowTerms (const juce::String& title, const juce::String& terms, const juce::String& caption, bool& agrees);

    // True: "I Agree".
    enum class TermsOccasion { downloading = 1, usingContent };
    bool ShowTermsOfContent (const juce::String& title, TermsOccasion, const juce::String& terms);

    // True: "Send". The text is handed back either way.
    bool ShowSuggestionDialog (const juce::String& title, const juce::String& header, const juce::String& footer, juce::String& text);
}
