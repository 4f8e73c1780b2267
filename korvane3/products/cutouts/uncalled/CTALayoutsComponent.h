// Picks a layout for a cut-out. What is picked can be seen on the item at once; only "Open" keeps it. Whoever edits the item is told what
// to do with it.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/editor/library/LibraryPreview.h>
#include <korvane3/editor/library/PanelFoot.h>
#include <korvane3/products/cutouts/uncalled/CTALayoutsChooser.h>
#include <korvane3/remixer/PanelMessages.h>
#include <widgetry/buttons/KvImageButton.h>

struct LayoutChangeNotice
{
    bool fromButton = false;                                 // or by a choice that is shown at once
    bool preserveFont = false;
    juce::File layout;                                       // to apply; none: the item has it already, or never had it
    const KvBatchItemDS* before = nullptr;                   // to go back to
};

class CTALayoutsComponent : public juce::Component, public KvSettingsNotifier
{
public:
    // The first two with a LayoutChangeNotice.
    static constexpr auto applyLayout = SettingsMessage::fontChosen, restoreItem = SettingsMessage::layoutChosen,
                          finished = SettingsMessage::pageClosed, wasReset = VIDEOSETTINGS_MSG (1008);

    CTALayoutsComponent();

    void SetCurrentBatchItemSettings (KvBatchItemDS*);       // the item outlives it
    void RefreshComponent();
    void ResetBatchItemData (bool notify);                   // what is only shown is taken back

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void picked (const juce::File&);
    void followChoice();
    void apply (bool fromButton, bool withLayout);
    void restore (bool fromButton, bool withItem);
    void finish (bool applies);

    KvBatchItemDS* item = nullptr;
    std::unique_ptr<KvBatchItemDS> backUp;                   // from before the first pick
    juce::File chosen;
    bool isChanged = false, preservedFont = false;

    LYPreviewComponent preview { "PreviewComponent" };
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
    CTALayoutsChooser chooser;
    KvImageButton openButton { "Open" }, cancelButton { "Cancel" };
    SettingsBottomComp bottomBar;
};
