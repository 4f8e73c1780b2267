// Width, height and resolution of a canvas, in the units that the user likes. Whoever shows it takes the result, and says which
// sections it has beside those three.
#pragma once

#include <korvane3/data/records/StillValues.h>
#include <korvane3/remixer/SettingsTable.h>
#include <korvane3/remixer/panels/AnchorComponent.h>
#include <korvane3/remixer/panels/LinkedSides.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/values/KvDraggableLabel.h>

struct CanvasData
{
    int            width = 0, height = 0;     // pixels
    int            resolution = 72;           // pixels per inch
    SizeUnit       sizeUnit = kPixels;
    ResolutionUnit resolutionUnit = kPixelsPerInch;
    int            anchor = juce::Justification::centred;    // where the old canvas lies in this one
    bool           scaleLayout = false;       // with what is on it

    bool operator== (const CanvasData&) const = default;
};

class CanvasComponent : public juce::Component, juce::ChangeListener
{
public:
    enum class Proportions { free, linked, always };    // linked: the user can free them
    enum Sections { currentSize = 1, relativeSize = 2, anchorCells = 4, scaleSwitch = 8, allSections = 15 };

    explicit CanvasComponent (Proportions, int sections = 0);
    ~CanvasComponent() override;

    // The size that it shows becomes the current one, with which the new one is compared.
    void RefreshComponent (const CanvasData&);
    const CanvasData& getCanvas() const       { return canvas; }
    void SetMinMaxLimit (int smallestSide, int largestSide)    { sides.limits = { smallestSide, largestSide }; }
    void SetSizeChangerDraggable (bool);
    void SetResampleImageState (bool scales)  { scaleLayout.setToggleState (canvas.scaleLayout = scales, juce::dontSendNotification); }
    juce::String GetPresetDescription() const;          // "640 x 480 (pixels)"

    void setLinked (bool);                              // in the proportions of now
    bool isLinked() const                     { return link.getToggleState(); }
    bool lockKeepsNewSize = false;                      // or else the user who locks them gets the current size back

    // As the stored canvas presets have it. False, with nothing changed, for any other text.
    static constexpr auto presetType = "TzFonts  Canvas";
    juce::String GetPresetValue() const;
    bool LoadPreset (const juce::String& value);
    bool hasSizeOf (const juce::String& presetValue) const;    // whatever its units

    std::function<void()> onChange;                     // the user has another size or resolution, anchor or scaling
    std::function<void()> onUnitChange;                 // he sees the same canvas in another one

    void endEdit()                            { table.endEdit(); }
    int GetRequiredHeight() const             { return table.getNeededHeight(); }
    void setCaptionWidth (int width)          { table.setCaptionWidth (width); }
    void resized() override                   { table.setBounds (getLocalBounds()); }

private:
    struct SizeField;

    double getPixelsPerUnit() const;
    juce::Point<int> getOrigin() const;                 // from which sizes count
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void sizeTyped (bool isWidth);
    void resolutionTyped();
    void lockClicked();
    void show();
    void tell();

    const Proportions proportions;
    CanvasData canvas, current;
    double resolution = 72;                             // exactly: pixels per centimetre make no whole number
    double linkedRatio = 0;                             // height by width; 0: the sides are free
    LinkedSides sides { { 20, 6000 } };

    SettingsTable table;
    juce::Label currentWidth { "Current Width" }, currentHeight { "Current Height" };
    std::unique_ptr<SizeField> width, height;
    KvMyLabel dots { "Resolution", {} };
    juce::ComboBox widthUnit { "Width Unit" }, heightUnit { "Height Unit" }, dotsUnit { "Resolution Unit" };
    KvImageToggleButton link { "Constrain Proportions" };
    juce::ToggleButton relative, scaleLayout;

    struct AnchorWell : juce::Component
    {
        AnchorWell()                { addAndMakeVisible (anchor); }
        void paint (juce::Graphics&) override;
        void resized() override     { anchor.setCentrePosition (getLocalBounds().getCentre()); }

        AnchorComponent anchor;
    };

    AnchorWell well;
    AnchorComponent& anchor = well.anchor;
};
