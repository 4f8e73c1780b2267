// All glyphs of a typeface as a table of small pictures, to be clicked. A thread makes the pictures, those in view first.
#pragma once

#include <motionstage/text/glyphs/QFontFace.h>

class GlyphsTableComp : public juce::Component, juce::ListBoxModel, juce::Timer
{
public:
    explicit GlyphsTableComp (const QFontFace&);
    ~GlyphsTableComp() override;

    static constexpr int cellWidth = 37, cellHeight = 36, scrollBarWidth = 13;

    std::function<void (int code)> onClicked;

    int getNumRows() override;
    juce::Image getImageFor (int code) const;     // invalid until it is made, and for a glyph without a picture

    void resized() override;

private:
    class LoadGlyphsThread;

    void paintListBoxItem (int row, juce::Graphics&, int width, int height, bool isSelected) override;
    void listBoxItemClicked (int row, const juce::MouseEvent&) override;
    void timerCallback() override;

    std::vector<int> codes;                       // ascending
    int columns = 0, selectedColumn = -1;
    juce::ListBox list { "List Box", this };
    std::unique_ptr<LoadGlyphsThread> loader;
};
