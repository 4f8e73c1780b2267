// The settings card of an animated element: a video item's, and the parts of its animation.
#pragma once

#include <korvane3/products/animbench/AnimationPartsPanel.h>
#include <korvane3/products/kit/VideoSettingsPage.h>

class KvAbkSettingsUI : public VideoSettingsPage
{
public:
    KvAbkSettingsUI()                                              { parts.addTargets ({ preview.getPlayer(), &settings }); }
    KvSettingsComponent* getTickfallsComponent() override          { return &parts; }

private:
    KvAbkAnimateCompSettings parts;
};
