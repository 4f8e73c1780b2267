// Asks whether the simple projects of a template are wanted or those for experts.
#pragma once

#include <korvane3/products/projects/ChooseProjectAndFolder.h>

class QuickdeckIntroTab : public WzrdTab
{
public:
    QuickdeckIntroTab (int hostBits, ProjectChoosingComp&);

    juce::String getHeader() override            { return {}; }
    juce::String getInfo() override              { return {}; }
    juce::String getBackButtonName() override    { return {}; }
    bool canSwitchTab (bool forward) override;

    static int narrow (int hostBits, int choice);    // 0 easy, 1 advanced, 2 both

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    juce::String getSpaceFor (int choice) const;

    const int appTypeMask;
    ProjectChoosingComp& projectPage;
    const juce::Image picture;
    juce::ToggleButton versionChoices[3];
};
