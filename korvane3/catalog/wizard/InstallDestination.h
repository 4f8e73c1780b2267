// Where an install goes, whether files that are there already stay, and whether the room suffices. Each page of the wizard takes it in
// while it is shown.
#pragma once

#include <widgetry/dialogs/FolderField.h>

class InstallDestination : public juce::Component
{
public:
    static constexpr int height = 78;

    InstallDestination();

    // In gigabytes. Textures go to a folder of their own, which may lie on another drive.
    void setSizes (double required, double ofTextures);

    // Previews of textures have their fixed place; without one the user chooses.
    void setFixedFolder (const juce::File&);

    // Otherwise the user is told what is wrong.
    bool isProper();

    juce::File getFolder() const    { return folder.getFolder(); }
    juce::ToggleButton keepExisting { "Skip previously installed items" };

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    juce::File getPlace() const     { return fixedFolder != juce::File() ? fixedFolder : folder.getFolder(); }

    FolderField folder;
    juce::File fixedFolder;
    double required = 0, ofTextures = 0;
};
