// Width, height and resolution of a canvas, in the units that the user likes. Whoever shows it takes the result.
#pragma once

#include <korvane3/data/records/StillValues.h>
#include <korvane3/remixer/SettingsTable.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/text/KvMyLabel.h>

struct CanvasData
{
    int            width = 0, height = 0;     // pixels
    int            resolution = 72;           // pixels per inch
    SizeUnit       sizeUnit = kPixels;
    ResolutionUnit resolutionUnit = kPixelsPerInch;
};

class CanvasComponent : public juce::Component
{
public:
    enum class Proportions { free, linked, always };    // linked: the user can free them

    explicit CanvasComponent (Proportions);

    void RefreshComponent (const CanvasData&);
    const CanvasData& getCanvas() const       { return canvas; }
    void SetMinMaxLimit (int smallestSide, int largestSide)    { sides = { smallestSide, largestSide }; }
    juce::String GetPresetDescription() const;          // "640 x 480 (pixels)"

    void setLinked (bool);
    bool isLinked() const                     { return linkedRatio > 0; }

    // As the stored canvas presets have it. False, with nothing changed, for any other text.
    static constexpr auto presetType = "TzFonts  Canvas";
    juce::String GetPresetValue() const;
    bool LoadPreset (const juce::String& value);

    std::function<void()> onChange;                     // the user typed another size or resolution

    void endEdit()                            { table.endEdit(); }
    int GetRequiredHeight() const             { return table.getNeededHeight(); }
    void setCaptionWidth (int width)          { table.setCaptionWidth (width); }
    void resized() override                   { table.setBounds (getLocalBounds()); }

private:
    double getPixelsPerUnit() const;
    void sizeTyped (bool isWidth);
    void resolutionTyped();
    void show();

    CanvasData canvas;
    double resolution = 72;                             // exactly: pixels per centimetre make no whole number
    double linkedRatio = 0;                             // height by width; 0: the sides are free
    juce::Range<int> sides { 20, 6000 };

    SettingsTable table;
    KvMyLabel width { "Width", {} }, height { "Height", {} }, dots { "Resolution", {} };
    juce::ComboBox widthUnit { "Width Unit" }, heightUnit { "Height Unit" }, dotsUnit { "Resolution Unit" };
    KvImageToggleButton link { "Constrain Proportions" };
};
