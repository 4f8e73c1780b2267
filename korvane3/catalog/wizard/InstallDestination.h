// Where an install goes, whether files that are there already stay, and whether the room suffices. Each page of the wizard takes it in
// while it is shown.
#pragma once

#include <widgetry/dialogs/FolderField.h>

class InstallDestination : public juce::Component
{
public:
    static constexpr int height = 78, heightOfPlace = 48;    // with the option to skip, or without

    InstallDestination();

    // In gigabytes. Textures go to a folder of their own, which may lie on another drive.
    void setSizes (double required, double ofTextures);

    // Previews of textures have their fixed place, which is shown; without one the user chooses.
    void setFixedFolder (const juce::File&);

    void setTitleOfChooser (const juce::String& title)    { folder.title = title; }

    // Otherwise the user is told what is wrong.
    bool isProper();

    juce::File getFolder() const    { return fixedFolder != juce::File() ? chosenFolder : folder.getFolder(); }
    juce::ToggleButton keepExisting { "Skip previously installed items" };    // a page may show it elsewhere
    const char* noRoom = "The destination drive does not have enough disk space.";

    // The line below the place, from the room that is needed and what there is. Each page words it.
    std::function<juce::String (const juce::String& needed, const juce::String& available)> describeRoom = describeForPackage;
    static juce::String describeForPackage (const juce::String& needed, const juce::String& available);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    FolderField folder;
    juce::File fixedFolder, chosenFolder;    // the user's, while a fixed one is shown
    double required = 0, ofTextures = 0;
};
