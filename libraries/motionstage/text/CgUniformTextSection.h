// A run of characters with one format. In an editor each section is a single character, so that each can have its own font, size,
// colour and place in the stack.
#pragma once

#include <motionstage/text/CgFont.h>

// Characters that stay together on a line: those of a word, blanks, or one line break.
struct CgTextAtom
{
    juce::String atomText;
    float width = 0;                                // of what is shown, in the section's font; 0 for a line break
    int numChars = 0;

    bool isWhitespace() const                       { return juce::CharacterFunctions::isWhitespace (atomText[0]); }
    bool isNewLine() const                          { return atomText[0] == '\r' || atomText[0] == '\n'; }
    juce::String getText (juce::juce_wchar passwordChar) const;
    juce::String getTrimmedText (juce::juce_wchar passwordChar) const;      // as it is drawn
};

class CgUniformTextSection
{
public:
    CgUniformTextSection (const juce::String& text, const juce::Font&, const CgFont&, juce::Colour, juce::juce_wchar passwordChar,
                          int glyphOrder);

    int getNumAtoms() const                         { return (int) atoms.size(); }
    const CgTextAtom& getAtom (int index) const     { return atoms[(size_t) index]; }
    int getTotalLength() const;
    juce::String getAllText() const;
    juce::String getTextSubstring (int start, int end) const;

    const juce::Font& getFont() const               { return font; }        // measures and places the characters
    const CgFont& getCgFont() const                 { return cgFont; }      // draws them
    float getDescent() const                        { return descent; }     // of the font
    juce::juce_wchar getPasswordChar() const        { return passwordChar; }
    void setFont (const juce::Font&, const CgFont&, juce::juce_wchar passwordChar);

    void clear()                                    { atoms.clear(); }
    std::unique_ptr<CgUniformTextSection> split (int index);    // keeps what lies before, returns the rest
    void append (CgUniformTextSection& other);                  // takes its atoms

    juce::Colour colour;
    int glyphOrder = -1;                            // place in the stack, 0 at the bottom; blanks and line breaks have none

private:
    void initialiseAtoms (const juce::String&);
    void measure (CgTextAtom&) const;

    juce::Font font;
    CgFont cgFont;
    juce::juce_wchar passwordChar;
    float descent = 0;
    std::vector<CgTextAtom> atoms;
};

using TextSections = std::vector<std::unique_ptr<CgUniformTextSection>>;

TextSections copyOf (const TextSections&);
