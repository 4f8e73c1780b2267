// The panel beside the canvas on which a text is formatted. Three buttons open panels of their own, which cover it meanwhile.
#pragma once

#include <korvane3/products/type/format/AdvancedPanels.h>
#include <korvane3/products/type/format/FormatValues.h>
#include <widgetry/buttons/ArrowButton.h>

class TextFormatter : public FormatValues
{
public:
    static constexpr int usualWidth = 130;

    TextFormatter();

    bool IsJumbleOn() const       { return jumble.isVisible(); }
    bool IsOverUnderOn() const    { return overUnder.isVisible(); }
    void ClearAdvancedFormatting();                                      // closes them without a word
    int getNeededHeight() const   { return neededHeight; }

    PowerScaler powerScaler;
    JumbleFormatter jumble;
    OverUnderFormatter overUnder;

    void SetBoundingBoxMode (bool enable, bool enableKerning) override;
    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Advanced
    {
        ArrowButton button;
        Formatting::TextFormattingWidgets widget;
        Formatting::Action opened;
        AdvancedPanel& panel;
    };

    void ChangeAdvancedOptionVisiblility (AdvancedPanel* shown);         // null: none
    int layOutSize();
    int layOut (const Group&, juce::Button& resetButton, int y);

    struct Caption
    {
        juce::String text;
        juce::Rectangle<int> place;
        juce::Justification justification = juce::Justification::centredLeft;
    };

    Advanced advanced[3];
    AdvancedPanel* shownPanel = nullptr;
    KvImageToggleButton twirlie { "FontSizeTwirlie" };
    juce::OwnedArray<KvImageToggleButton> resetButtons;                  // of the groups
    std::vector<Caption> captions;
    std::vector<std::pair<int, bool>> separators;                        // how far down, and whether thick
    std::optional<int> rotationY;                                        // its heading has a band
    int neededHeight = 0;
};
