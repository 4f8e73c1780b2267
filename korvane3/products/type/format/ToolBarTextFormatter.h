// The numbers that format a text, in rows above the canvas. A click on an icon offers to reset its group; the button at the end resets
// the one that has the keyboard.
#pragma once

#include <korvane3/products/type/format/FormatValues.h>

class ToolBarTextFormatter : public FormatValues, juce::FocusChangeListener
{
public:
    ToolBarTextFormatter();
    ~ToolBarTextFormatter() override;

    int GetHeight() const    { return neededHeight; }    // at its width
    void ResetActiveActtribute();

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    // Gaps hold a picture or a letter.
    struct Piece
    {
        juce::Component* control;
        int width, gapAfter = 0;
        SkinImage picture;
        const char* letter = nullptr;
        int widgets = Formatting::kAllWidgets;              // of which one must be shown
    };

    Piece addIcon (const char* tip, SkinImage, const Group*);
    void globalFocusChanged (juce::Component*) override;

    // Controls that stay in one row.
    struct Slot
    {
        int widgets, width;
        std::vector<Piece> pieces;
        int gapBefore = 10;
    };

    std::vector<Slot> slots;
    juce::OwnedArray<KvImageToggleButton> icons;
    KvImageToggleButton resetButton { "Reset" };
    const Group* activeAttribute = nullptr;

    std::vector<std::pair<Piece, juce::Rectangle<int>>> gaps;
    std::vector<juce::Point<int>> separators;
    int neededHeight = 25;
};
