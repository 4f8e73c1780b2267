// A volume of a collection: whether to install it, and whether with its sources.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

class InstallTzFontRowComponent : public juce::Component
{
public:
    static constexpr int height = 81;

    InstallTzFontRowComponent();

    // The volume's description takes what the user chooses.
    void SetData (ProductDetail&, const juce::Image& thumbnail);

    std::function<void()> onChange;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void changed();

    ProductDetail* volume = nullptr;
    juce::Image thumbnail;
    juce::ToggleButton isSelected, withSources, previewsOnly;
};
