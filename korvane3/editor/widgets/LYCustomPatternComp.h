// Shows the picture of a texture or pattern fill, and lets the user choose another: from the library, or a file of his own.
#pragma once

#include <korvane3/editor/widgets/EffectWidget.h>
#include <motionstage/packages/Fill.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/text/KvMyLabel.h>
#include <widgetry/text/SkinCaption.h>

class LYCustomPatternComp : public EffectWidget<Effect>
{
public:
    explicit LYCustomPatternComp (Attribute&);

    int getComponentHeight() const override    { return (previewToggle.getToggleState() ? 124 : 19) + 41; }
    void loadDataFromEngine() override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    Fill getFill() const                       { return *Fill::of (&effect); }
    void browseLibrary();
    void useFile (const juce::String& path);

    const juce::String noun;                   // "Texture" or "Pattern"
    std::optional<juce::File> shownFile;
    juce::Image thumbnail;

    KvImageToggleButton previewToggle { "toggleAttributes" }, browseFileToggle { "Browse File" };
    SkinCaption previewCaption, libraryCaption, customCaption;
    KvImageButton viewButton, browseLibraryButton { "Browse Library..." };
    juce::ToggleButton libraryRadio, customRadio;
    KvMyLabel customFileLabel { "Custom File Label", {} };
};
