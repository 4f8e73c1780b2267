// The chosen picture, with its name and the number of its layers. Until its document shows a picture, or when there is none, that is the
// item's flat preview.
#pragma once

#include <korvane3/preview/PreviewPlayer.h>
#include <korvane3/products/layered/layers/ShownDocument.h>

class KvQuilloraTopLeftComponent : public juce::Component, juce::ChangeListener
{
public:
    explicit KvQuilloraTopLeftComponent (KvQuilloraBrowserActions&);
    ~KvQuilloraTopLeftComponent() override;

    void setItem (KvBatchItemDS*);               // null: none

    void paint (juce::Graphics&) override;
    void resized() override                      { flatPreview.setBounds (getPictureArea()); }

private:
    // Nothing but the picture, or why there is none
    struct FlatPreview : PreviewPlayer
    {
        using PreviewPlayer::invite;
        void resized() override;
    };

    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    juce::Rectangle<int> getPictureArea() const;

    KvQuilloraBrowserActions& actions;
    KvBatchItemDS* item = nullptr;               // whose flat preview is still to be shown
    FlatPreview flatPreview;
};
