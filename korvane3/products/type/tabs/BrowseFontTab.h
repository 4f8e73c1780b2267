// The tab in which a text gets another font or another layout. What is picked is tried on the canvas. A font stays however the tab is left,
// but for "Cancel"; a layout also goes when the user turns to something else. Neither replaces his own when the list is saved.
#pragma once

#include <korvane3/editor/library/LibraryPreview.h>
#include <korvane3/editor/library/PanelFoot.h>
#include <korvane3/products/type/WholeTextEdits.h>
#include <korvane3/products/type/chooser/FontChooser.h>
#include <widgetry/buttons/KvImageButton.h>

class LYBrowseFontComponent : public juce::Component
{
public:
    using Kind = FontChooser::Kind;
    using enum FontChooser::Kind;

    explicit LYBrowseFontComponent (Kind);

    void SetCurrentBatchItemSettings (KvBatchItemDS* edited)    { item = edited; }    // after ResetBatchItemData
    void RefreshComponent();
    void ResetBatchItemData();                                  // ends the visit with the text as it is shown

    bool isOnlyTrying() const                                   { return pending && LYLayerHolderModel::get().isTrying(); }
    void finish (bool applies);                                 // as by one of its buttons

    std::function<void()> onFinished;                           // by a button

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void pick (const LettrifyProductData&);
    void followChoice();
    void enableApplyTypes();
    bool load();
    void forgetChoice();
    const LettrifyProductData& getFont() const;                 // the item's, before another one was tried

    const Kind kind;
    KvBatchItemDS* item = nullptr;
    std::optional<LettrifyProductData> pending;

    LYPreviewComponent preview { "PreviewComponent" };
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
    FontChooser chooser;
    KvImageButton applyButton, cancelButton { "Cancel" };
    SettingsBottomComp bottomBar;
};
