// Two buttons without a frame: one that shows a state by its picture, and one that reads like a link.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/skin/StateImages.h>

class RUiCheckBox : public KvImageToggleButton
{
public:
    RUiCheckBox (const juce::String& name, ImageID id) : KvImageToggleButton (name)    { SetImageID (id); }

    void SetImageID (ImageID);
    ImageID GetImageID() const    { return imageId; }

private:
    ImageID imageId = ImageID::kNothing;
};

class LinkButton : public juce::Button
{
public:
    explicit LinkButton (const juce::String& caption);
    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;
};
