// The wizard's first page: how much of the volumes to install. What the user chooses goes into their descriptions.
#pragma once

#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/catalog/wizard/InstallDestination.h>
#include <kit/wizard/WzrdTab.h>

// Keeps the toggles that describe an installation and reads the answer from them on demand, so
// there is no second copy to keep in step. isFull() comes before the single options, and
// areVolumesChosen() decides whether another page follows. The record in detail gets its
// installation type only when the page is left.
class TzFontsInstallTab : public WzrdTab
{
public:
    TzFontsInstallTab (ProductDetail& toInstall, InstallDestination&);

    // A full installation brings the textures whatever their toggle says; with texturesNeedFull
    // set, nothing else does.
    bool ShouldInstallTextures() const    { return isFull() || (! choices.texturesNeedFull && textures.getToggleState()); }

    juce::String getHeader() override     { return "Choose what to install of " + detail.volumeName + "."; }
    juce::String getInfo() override       { return {}; }
    juce::String getNextButtonName() override;
    bool canSwitchTab (bool forward) override;

    void visibilityChanged() override;
    void paint (juce::Graphics&) override;
    void resized() override;

private:
    bool isFull() const                   { return choices.full && full.getToggleState(); }
    bool areVolumesChosen() const         { return volumeByVolume.isVisible() && volumeByVolume.getToggleState(); }
    const InstallChoice& getChoice() const;
    void update();
    void drawSize (juce::Graphics&, const juce::ToggleButton&, double InstallSizes::*) const;

    ProductDetail& detail;
    InstallDestination& destination;
    // Must stay unchanged: getChoice() returns references into it, and the options match its list
    // by index.
    const InstallChoices choices;
    const InstallSizes sizes;
    const juce::Image banner;

    juce::ToggleButton full { "Full Installation" }, custom { "Custom Installation" };
    std::vector<std::unique_ptr<juce::ToggleButton>> options;        // as the choices
    juce::ToggleButton volumeByVolume;
    juce::ToggleButton textures { "Also Install Matching Textures for Tz Fonts Volumes" };
};
