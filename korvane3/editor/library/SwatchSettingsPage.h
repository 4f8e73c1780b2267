// The page on which the textures of a flip-flop are set one by one: size, tiling, how they lie on the letters, or another picture.
#pragma once

#include <korvane3/editor/library/SwatchPage.h>
#include <korvane3/remixer/effects/EffectPanel.h>

class LYTextureCustomizeComp : public SwatchPage, KvSettingsTarget
{
public:
    LYTextureCustomizeComp();

    void resized() override;

private:
    void swatchChosen() override    { UpdateEffectUIComp(); }
    void UpdateEffectUIComp();
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    std::unique_ptr<KvEffectComponent> effectPanel;     // null for an empty swatch
    juce::Component effectArea;                         // hides its header, with which the texture would be removed
    juce::Viewport viewport;
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
};
