// The layered view: the chosen picture, and beside it the layers of its document.
#pragma once

#include <korvane3/products/layered/layers/ChosenPicture.h>
#include <korvane3/products/layered/layers/LayerList.h>

// Owns the state of the chosen document and the two components that show it, and listens to that
// state from its constructor until its destructor.
class KvQuilloraRightSplitTopComponent : public juce::Component, juce::ChangeListener
{
public:
    KvQuilloraRightSplitTopComponent();
    ~KvQuilloraRightSplitTopComponent() override    { actions.removeChangeListener (this); }

    void setItem (KvBatchItemDS*);               // null: none
    void loadLayers()                            { actions.loadLayers(); }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    // Stands before the two components that hold a reference to it, so it is made first and
    // destroyed last.
    KvQuilloraBrowserActions actions;
    KvQuilloraTopLeftComponent picture { actions };
    KvQuilloraLayerHolderComponent layers { actions };
    const KvBatchItemDS* shownItem = nullptr;
};
