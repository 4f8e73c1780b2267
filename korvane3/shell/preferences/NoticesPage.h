// "Dialog": the notices and questions that the user can switch off.
#pragma once

#include <korvane3/shell/preferences/PreferencePanel.h>
#include <widgetry/buttons/KvImageButton.h>

// Check boxes for notices that reach the preferences only through update(); cancel() keeps its
// empty default, so unsaved changes are dropped.
class KvPrefDialogComponent : public PreferencePanel
{
public:
    KvPrefDialogComponent();
    void update() override                   { updateSwitches(); }
    // The page keeps ownership; the caller only borrows the foot.
    juce::Component* getFoot() override      { return &foot; }

private:
    struct Foot : juce::Component
    {
        Foot();
        void paint (juce::Graphics&) override;
        void resized() override;

        KvImageButton enableAll { "Enable All" }, disableAll { "Disable All" };
    };

    Foot foot;
};
