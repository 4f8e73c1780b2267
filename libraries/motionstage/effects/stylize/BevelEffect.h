// The settings of a bevel, for the editors and for other programs. It leaves the picture as it is.
#pragma once

#include <motionstage/effects/Effect.h>
#include <rasterdeck/Enumerations.h>

class BevelEffect : public Effect
{
public:
    BevelEffect();

    void render (Canvas&, const FrameContext&) override {}

    // How highlights and shadows can be laid over a picture, by the names that users see.
    static juce::StringArray GetBlendModeNames();
    static CompositeOperator GetBlendModeFromStr (const juce::String&);     // "over" for an unknown name
};
