// Shows the picture of a texture or pattern fill, and lets the user choose another: from the library, or a file of his own.
#pragma once

#include <korvane3/editor/widgets/EffectWidget.h>
#include <korvane3/editor/widgets/FillThumbnail.h>
#include <korvane3/preview/ThumbnailRenderer.h>
#include <motionstage/packages/Fill.h>
#include <widgetry/buttons/ArrowButton.h>
#include <widgetry/text/KvMyLabel.h>
#include <widgetry/text/SkinCaption.h>

class LYCustomPatternComp : public EffectWidget<Effect>
{
public:
    explicit LYCustomPatternComp (Attribute&);

    int getComponentHeight() const override;
    void HideBrowseLibrary (bool);             // leaves only files of the user's

    static inline bool canEditSources = false; // a target answers editTextureSource
    void loadDataFromEngine() override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    Fill getFill() const                       { return *Fill::of (&effect); }
    void useFile (const juce::String& path);
    void ChangePatternImage();

    static bool ShouldBeAbleToEditTextureSource();

    const juce::String noun;                   // "Texture" or "Pattern"
    std::optional<std::tuple<juce::File, juce::Time, const Composition*>> shown;    // the time is that of its last change
    FillThumbnail thumbnail { *this };
    ThumbnailRenderer thumbnailRenderer;       // of a blend of textures
    bool hideBrowseLibrary = false;

    KvImageToggleButton previewToggle { "toggleAttributes" }, browseFileToggle { "Browse File" };
    SkinCaption previewCaption, libraryCaption, customCaption;
    WordButton viewButton, effectsButton { "Add Effect to Texture...", true }, browseLibraryButton { "Browse Library...", true };
    ArrowButton editSourceButton { "Edit in DERAVUZ EZAZADORUV" };
    juce::ToggleButton libraryRadio, customRadio;
    KvMyLabel customFileLabel { "Custom File Label", {} };
    juce::String customFile;
};
