// The kinds of panels of which a product line's page in the settings card consists. The page hands each the item that is edited and
// its settings, null when the editing ends.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;
class KvItemSettings;
class KvOutputSettings;

class KvSettingsComponent : public juce::Component
{
public:
    virtual void setItemSettings (KvItemSettings*) = 0;
    virtual void setItemBatchData (KvBatchItemDS*) {}

    virtual void updateSettingsFromUI() = 0;            // what is shown goes into the item
    virtual void userPreferencesChanged() {}
    virtual int getSettingsComponentHeight() = 0;

    virtual void RenderingProcessStarted() {}           // lets go of the item
    virtual void RenderingProcessEnded() {}

    bool shown = true;                                  // false: the item has nothing for this panel

protected:
    KvItemSettings* itemSettings = nullptr;
};

class KvOutputComponent : public juce::Component
{
public:
    virtual void setItemOutputSettings (KvOutputSettings*) = 0;
    virtual void setItemBatchData (KvBatchItemDS*) {}

    virtual void updateOutputSettingsFromUI() = 0;
    virtual int getOutputComponentHeight() = 0;

    virtual void RenderingProcessStarted() {}
    virtual void RenderingProcessEnded() {}

protected:
    KvOutputSettings* outputSettings = nullptr;
};

class KvEffectsComponent : public juce::Component
{
public:
    virtual void setItemSettings (KvItemSettings*) = 0;
    virtual void setItemBatchData (KvBatchItemDS*) = 0;

    virtual void updateSettingsFromUI() = 0;
    virtual int getEffectsComponentHeight() = 0;

    virtual void RenderingProcessStarted() {}
    virtual void RenderingProcessEnded() {}

protected:
    KvItemSettings* itemSettings = nullptr;
};
