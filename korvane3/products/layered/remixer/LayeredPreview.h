// The live preview of a layered picture. While the item's document is copied as it is there is nothing to edit: the picture is shown
// dimmed.
#pragma once

#include <korvane3/remixer/player/RemixPreview.h>

class KvQuilloraPlayerComponent : public KvVideoPlayerComponent
{
public:
    bool setItem (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;
    void paint (juce::Graphics&) override;

protected:
    bool showsCanvas() const override    { return KvVideoPlayerComponent::showsCanvas() && ! copiesDocument(); }

private:
    bool copiesDocument() const;

    bool isDimmed = false;
    juce::Image picture;                 // while it is dimmed
};
