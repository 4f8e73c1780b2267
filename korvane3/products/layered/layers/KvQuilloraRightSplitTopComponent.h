// The layered view of the browser: the chosen picture, and beside it the layers of its document.
#pragma once

#include <korvane3/preview/KvVideoPlayerProxy.h>
#include <korvane3/products/layered/layers/KvQuilloraLayerHolderComponent.h>

class KvQuilloraRightSplitTopComponent : public juce::Component, juce::ChangeListener
{
public:
    KvQuilloraRightSplitTopComponent();
    ~KvQuilloraRightSplitTopComponent() override;

    void setItem (KvBatchItemDS*);               // null: none
    void loadLayers()                            { actions.loadLayers(); }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    KvQuilloraBrowserActions actions;
    KvVideoPlayerProxy flatPreview;              // as long as the document has shown no picture
    KvQuilloraLayerHolderComponent layers { actions };
    const KvBatchItemDS* shownItem = nullptr;
    juce::String itemName;
};
