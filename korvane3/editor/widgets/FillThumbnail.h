// The small picture of a fill in a panel. A photograph takes longer than the window can wait: then it comes a moment later.
#pragma once

#include <motionstage/packages/Fill.h>
#include <platform/media/InTime.h>

class FillThumbnail : MessageBroadcaster<media::LateMedia>::Listener, juce::Timer
{
public:
    explicit FillThumbnail (juce::Component& toRepaint);
    ~FillThumbnail() override;
    JUCE_DECLARE_NON_COPYABLE (FillThumbnail)

    void show (const Fill&);               // nothing while its file is missing
    void show (const juce::Image&);        // one that was drawn otherwise; none: empty
    const juce::Image& getImage() const    { return image; }

private:
    void changeListenerCallback (const media::LateMedia&) override;
    void timerCallback() override;

    juce::Component& panel;
    juce::Image image;
    juce::File awaited;
};
