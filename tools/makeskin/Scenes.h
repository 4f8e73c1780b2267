// The named scenes behind banners and start pictures.
#pragma once

#include <scenery/Scene.h>

class Scenes
{
public:
    explicit Scenes (const juce::File&);

    juce::Image draw (const juce::String& name, int width, int height) const;

private:
    std::map<juce::String, scenery::Scene> scenes;
};
