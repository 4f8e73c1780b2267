// A frame over its checkerboard or background, and the empty space around it. Kept as it was drawn, so that what moves above it costs
// no scaling.
#pragma once

#include <toolkit/toolkit.h>

class FrameBackdrop : public juce::Component
{
public:
    FrameBackdrop();

    struct Look
    {
        bool operator== (const Look&) const = default;

        juce::Rectangle<float> bounds;              // of the frame; empty for none
        juce::Colour around { juce::Colours::grey }, behind { juce::Colours::black };
        bool hasCheckerBoard = true;
    };

    void setFrame (juce::Image);
    const juce::Image& getFrame() const             { return frame; }

    const Look& getLook() const                     { return look; }

    template <typename Change>
    void changeLook (Change&& change)
    {
        auto changedLook = look;
        change (changedLook);

        if (std::exchange (look, changedLook) != changedLook)
            changed();
    }

    void paint (juce::Graphics&) override;
    void resized() override                         { changed(); }

private:
    void changed();
    void draw (juce::Graphics&) const;

    juce::Image frame;
    Look look;
    std::vector<juce::Image> bands;                 // as it was drawn, in pixels of the screen, from the top
    float drawnScale = 0;                           // of those to the component's; 0 when it is to be drawn anew
};
