// The three ways of formatting that are tried first, and then kept or given up: scaling the text with its box, varying its letters at
// random, and changing which of them lies over which.
#pragma once

#include <korvane3/products/type/format/FormatterMessages.h>
#include <korvane3/products/type/format/ValueField.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/text/SkinCaption.h>

class AdvancedPanel : public juce::Component
{
public:
    std::function<void (FormatterMessage)> onMessage;
    std::function<void()> onClose;                          // before the message of either button

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    AdvancedPanel (const char* name, SkinImage topImage, Formatting::Action applied, Formatting::Action cancelled);

    void sendMessage (Formatting::Action, OverUnderFormatInfo = {}) const;
    void add (std::initializer_list<juce::Component*>);     // a click leaves the keyboard, and so the selection, to the text

    virtual void layOut (juce::Rectangle<int> area) = 0;    // below the heading, 8 from both sides
    virtual void Reset() {}

    const SkinImage top;
    std::vector<int> separators;                            // how far down

private:
    KvImageButton applyButton { "Apply" }, cancelButton { "Cancel" };
};

class PowerScaler : public AdvancedPanel
{
public:
    PowerScaler();

    // In percent of the present size
    void SetScaleLimit (float lower, float upper);          // and the factor is 100
    void SetScaleFactor (float);
    float GetScaleFactor() const      { return (float) factor.getValue(); }
    bool ShouldBBoxVisible() const    { return showsBox.getToggleState(); }

private:
    void layOut (juce::Rectangle<int>) override;

    ValueField factor { "ScaleDL", 1, 1000, 100 };
    juce::Slider slider { "ScaleChangerSlider" };
    juce::ToggleButton showsBox { "Show Bounding Box" };
    SkinCaption boxCaption { "Show Bounding Box" };
};

struct JumbleInfo
{
    struct Variation
    {
        bool isOn = false;
        int min = 1, max = 1, seed = 1;
    };

    Variation fontSize, baseline, rotation;
};

class JumbleFormatter : public AdvancedPanel
{
public:
    JumbleFormatter();

    JumbleInfo GetJumbleInfo() const;
    void SetJumbleInfo (const JumbleInfo&);
    void Reset() override;                                  // switches all off; the numbers stay

    bool showsRotation = true;

private:
    struct Row
    {
        Row (const char* caption, const juce::String& prefix, double lowest, double highest);

        JumbleInfo::Variation get() const;
        void show (const JumbleInfo::Variation&);
        void couple();

        juce::ToggleButton isOn;
        ValueField fields[3];
        SkinCaption captions[3] { SkinCaption ("Min"), SkinCaption ("Max"), SkinCaption ("Seed") };
    };

    void layOut (juce::Rectangle<int>) override;

    Row fontSize { "Font Size", "Font", 1, 2048 }, baseline { "Baseline", "Baseline", -100, 100 },
        rotation { "Rotation", "Rotation", -180, 180 };
};

class OverUnderFormatter : public AdvancedPanel
{
public:
    OverUnderFormatter();

    void Reset() override    { order.setSelectedId (0, juce::dontSendNotification); }
    void paint (juce::Graphics&) override;

private:
    void step (Formatting::GlyphOrder);
    void layOut (juce::Rectangle<int>) override;

    SkinCaption orderCaption { "Layer Order" }, randomCaption { "Randomize" };
    juce::ComboBox order { "combo box" };
    juce::OwnedArray<KvImageButton> orderButtons;
    ValueField randomValue { "Random value", 1, 100, 1 };
    KvImageToggleButton resetButton { "ResetOrder" };
};
