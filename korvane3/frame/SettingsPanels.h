// A panel of a product line's page in the settings card. The card gives it the item that is edited.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;

class KvSettingsComponent : public juce::Component
{
public:
    virtual void setItemBatchData (KvBatchItemDS*) = 0;    // null: the editing ends
    virtual void updateSettingsFromUI() {}                 // what is being typed goes into the item
    virtual int getSettingsComponentHeight() = 0;

    void RenderingProcessStarted()    { setItemBatchData (nullptr); }

    bool shown = true;                                     // false: the item has nothing for this panel
};

// Named after their place on the page
using KvOutputComponent = KvSettingsComponent;
using KvEffectsComponent = KvSettingsComponent;
