// The tab in which a text gets another font or another layout. What is picked can be tried on the canvas; only "Apply" keeps it.
#pragma once

#include <korvane3/editor/library/LYPreviewComponent.h>
#include <korvane3/editor/library/SettingsBottomComp.h>
#include <korvane3/products/type/LYLayerHolderModel.h>
#include <korvane3/products/type/tabs/PresetGrid.h>
#include <widgetry/buttons/KvImageButton.h>

class LYBrowseFontComponent : public juce::Component
{
public:
    enum Kind { fonts, layouts };

    explicit LYBrowseFontComponent (Kind);

    void SetCurrentBatchItemSettings (KvBatchItemDS* edited)    { item = edited; }    // after ResetBatchItemData
    void RefreshComponent();
    void ResetBatchItemData();                                  // what was only tried is taken back

    std::function<void()> onFinished;                           // by a button

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void list();
    void pick (const LettrifyProductData&);
    void followChoice();
    bool load();
    void rollBack();
    void finish (bool applies);

    const LettrifyProductData& getFont() const;                 // the item's, before anything was tried
    bool canApplyInParts (const juce::String& volume) const;

    const Kind kind;
    KvBatchItemDS* item = nullptr;
    std::optional<LettrifyProductData> pending;
    std::unique_ptr<KvBatchItemDS> backUp;                      // while the item shows what is pending
    std::vector<std::pair<juce::String, juce::String>> volumes; // names and versions, as the box has them

    LYPreviewComponent preview { "PreviewComponent" };
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
    juce::Component optionRow;
    juce::ComboBox lister { "Font Lister" }, applyType { "Apply Type Combo" };
    juce::ToggleButton preserveFont { "Preserve Used Font" };
    PresetGrid grid;
    KvImageButton applyButton, cancelButton { "Cancel" };
    SettingsBottomComp bottomBar;
};
