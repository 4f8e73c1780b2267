// The tools with which the maker's authors rebuild packages in bulk. The output panel of a text shows them while an author is signed in.
#pragma once

#include <korvane3/products/type/converter/FontConversion.h>

class FontConverter : public juce::Component
{
public:
    FontConverter();

    static constexpr int usualHeight = 66;

    static void collectProject (const juce::File& package);    // in the wizard of projects; nothing without a file

    void resized() override;

private:
    FontConversion getOptions() const;
    void choosePreset();
    void showTestFeatures();

    juce::File root;                                   // of the chosen preset
    juce::TextButton choose { "Choose Preset" }, convert { "Convert Fonts" }, fixShadow { "Fix DropShadow" }, test { "Test Feature" },
        textures { "Texture Convert" };
    juce::ToggleButton removeAlternates { "Remove Alternates" }, fullSize { "FR 2048" }, sourceTexture { "Use Source Texture" };
};
