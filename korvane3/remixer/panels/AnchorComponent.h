// Chooses the place of the old canvas in a new one. Around the chosen cell, arrows show where the canvas grows or shrinks.
#pragma once

#include <toolkit/toolkit.h>

class AnchorComponent : public juce::Component
{
public:
    AnchorComponent();
    ~AnchorComponent() override;

    int getAnchor() const;                          // flags of one of nine juce::Justifications
    void SetJustification (juce::Justification);    // tells nobody. One side alone means its middle
    void ChangeDirection (bool widthShrinks, bool heightShrinks);

    std::function<void()> onChange;                 // by the user

    void paint (juce::Graphics&) override;
    void resized() override;

    static constexpr int side = 66;

private:
    struct Cell;

    void select (int);

    std::vector<std::unique_ptr<Cell>> cells;       // from the top left
    int selectedCell = 4;
    bool horizontalShrink = false, verticalShrink = false;
};
