// The picture of what is chosen in a library, never enlarged; or a word that nothing is.
#pragma once

#include <toolkit/toolkit.h>

class LYPreviewComponent : public juce::Component
{
public:
    explicit LYPreviewComponent (const juce::String& name) : Component (name) {}

    void SetPreviewImage (const juce::Image&);      // an invalid one: nothing is chosen
    const juce::Image& getImage() const             { return image; }

    void paint (juce::Graphics&) override;

private:
    juce::Image image;
};
