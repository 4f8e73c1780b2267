// Picks glyphs of a typeface: a table of them above a field, into which those that are clicked go, and in which the user can type too.
#pragma once

#include <korvane3/products/type/glyphs/GlyphTable.h>

class GlyphsMidContentComponent : public juce::Component
{
public:
    explicit GlyphsMidContentComponent (const QFontFace&);

    juce::String GetText() const                       { return field.getText(); }
    void SetText (const juce::String& text)            { field.setText (text, false); }    // tells nobody
    std::function<void()> onChange;                    // by the user

    static juce::String describe (int code);           // "U+00E9 (233)"

    void resized() override;
    void lookAndFeelChanged() override                 { setColours(); }

private:
    void insert (int code);
    void setColours();

    GlyphsTableComp table;
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
    juce::Component strip;
    juce::TextEditor field { "Glyphs" };
    juce::Label shortCut { "ShortCut", "Click on any of the glyphs to add it to the text editor" };
};
