// The live preview of a still. Its layers are one picture: what is moved, scaled or turned on the canvas moves them all. Nothing plays,
// and there are no masks.
#pragma once

#include <korvane3/remixer/player/RemixPreview.h>

bool isRenderedAsPicture (const KvBatchItemDS&);

class CutoutiaPlayerComponent : public KvVideoPlayerComponent
{
public:
    CutoutiaPlayerComponent();

    bool setItem (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;
    void paint (juce::Graphics&) override;
    void resized() override;
    void Play() override {}
    void Pause() override {}

protected:
    void changeListenerCallback (const TCanvasMsg&) override;
    void setMaskMode (bool, bool) override {}
    juce::Rectangle<int> getCanvasArea() const override    { return getLocalBounds().reduced (16, 26); }    // between two strips

private:
    void CopyTransformationValuesToAll (const juce::Uuid& layer);

    PlayerReadout owner { "Texture of" };               // the text that it was opened from
};
