// A browser of what users share, below the preset that is chosen there.
#pragma once

#include <korvane3/downloads/community/SharedPresetPreview.h>

class CommunityView : public juce::Component
{
public:
    explicit CommunityView (BaseController&);

    void resized() override;

private:
    TzImagePreviewComp preview;
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
    const SafePointer<Component> browser;
};
