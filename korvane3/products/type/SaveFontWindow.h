// Saves a text as a font or as a layout. It shows a copy of the text: a font by the samples that its package will hold.
#pragma once

#include <korvane3/editor/library/SavePanel.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <korvane3/remixer/tools/CanvasBackgroundMenu.h>

class NewSavePresetComp : public SavePanel
{
public:
    NewSavePresetComp (const KvBatchItemDS&, SaveDialogType);    // a font or a layout

    PresetDetails getDetails() const;

    void resized() override;

private:
    NewSavePresetComp (std::unique_ptr<KvItemSettings> copy, const juce::File& previews, SaveDialogType);

    std::vector<EffectSaveInfo> findPictures() const override;
    void showSample();
    juce::Colour getBackground() const;

    const std::unique_ptr<KvItemSettings> settings;
    LettrifySettings& sample;
    const juce::File previewsFolder;

    SkinCaption previewCaption { "Preview:" }, backgroundCaption { "Choose Background Color:" }, futurePlace { "" };
    juce::ComboBox previewMode { "PreviewModeSwitcher" };
    KvCanvasBgReferencePopup background { kBgOptionsNone };
};
