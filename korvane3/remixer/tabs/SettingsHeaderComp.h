// The strip above the settings tabs of a line: its logo on a ground that is stretched.
#pragma once

#include <widgetry/skin/FinePictures.h>

class SettingsHeaderComp : public juce::Component
{
public:
    // An invalid picture, or a file that holds none, leaves the one that is there.
    void SetImage (const juce::File& file, bool isBackground)    { SetImage (loadSkinPicture (file), isBackground); }

    void SetImage (const juce::Image& image, bool isBackground)
    {
        if (image.isValid())
            (isBackground ? background : logo) = image;

        repaint();
    }

    void paint (juce::Graphics& g) override
    {
        g.drawImage (background, getLocalBounds().toFloat());
        g.drawImage (logo, getLocalBounds().withSizeKeepingCentre (std::min (getWidth(), logo.getWidth()), logo.getHeight()).toFloat(),
                     juce::RectanglePlacement::centred);
    }

private:
    juce::Image background, logo;
};
