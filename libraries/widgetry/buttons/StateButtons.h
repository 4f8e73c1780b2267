// Two buttons without a frame: one that shows a state by a picture before its name, and one that reads like a link.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/skin/SkinColours.h>
#include <widgetry/skin/StateImages.h>

class RUiCheckBox : public KvImageToggleButton
{
public:
    RUiCheckBox (const juce::String& name, ImageID id) : KvImageToggleButton (name)    { SetImageID (id); }

    void SetImageID (ImageID);
    ImageID GetImageID() const    { return imageId; }
    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;

private:
    ImageID imageId = ImageID::kNothing;
};

// It has no address: the toolkit's own link would open that through a shell.
class LinkButton : public juce::Button
{
public:
    explicit LinkButton (const juce::String& caption);

    juce::Font font;
    std::optional<SkinColour> colour;                        // none: that of links
    juce::Justification justification = juce::Justification::centredLeft;
    SkinImage icon, litIcon;                                 // before the caption

    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;
};
