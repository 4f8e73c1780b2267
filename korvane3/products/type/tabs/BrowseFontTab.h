// The tab in which a text gets another font or another layout. What is picked can be tried on the canvas, and stays there unless the user
// takes it back with "Cancel".
#pragma once

#include <korvane3/data/state/KvStateManager.h>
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

    void SetCurrentBatchItemSettings (KvBatchItemDS* edited);   // after ResetBatchItemData
    void RefreshComponent();
    void ResetBatchItemData();                                  // ends the visit with the text as it is shown

    bool isOnlyTrying() const;                                  // and nothing has been done to what is tried
    void finish (bool applies);                                 // as by one of its buttons

    std::function<void()> onFinished;                           // by a button

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void pick (const LettrifyProductData&);
    void followChoice();
    void keepTypedWords();
    void enableApplyTypes();
    bool load();
    bool loadLayout (const LettrifyProductData&, KvBatchItemDS* copyToTryOn);
    void rollBack();
    void takeBack();

    KvStateManager::ItemTrial getTrial() const;
    const LettrifyProductData& getFont() const;                 // the item's, before anything was tried

    const Kind kind;
    KvBatchItemDS* item = nullptr;
    bool cameEdited = false;                                    // the item: its history doesn't know of that when it comes with a list
    std::optional<LettrifyProductData> pending;
    std::unique_ptr<KvBatchItemDS> backUp;                      // while the item shows what is pending

    // A layout that is tried can be written in, and comes back as it was left. What was typed goes along to whatever is shown next, so
    // that nothing is lost with what isn't shown.
    struct TriedLayout { juce::String words; std::unique_ptr<KvItemSettings> asLeft; };
    std::map<juce::File, TriedLayout> triedLayouts;
    TriedLayout* shownLayout = nullptr;
    juce::String typedWords;
    std::unique_ptr<CgTextEditor> ownText;                      // as it was before it got them

    LYPreviewComponent preview { "PreviewComponent" };
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
    FontChooser chooser;
    KvImageButton applyButton, cancelButton { "Cancel" };
    SettingsBottomComp bottomBar;
};
