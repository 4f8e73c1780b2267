// The tab in which a preset or a texture is chosen for an effect: its preview above the library, "Apply" and "Cancel", and the
// switch by which each choice shows on the canvas at once. One serves all libraries.
#pragma once

#include <korvane3/editor/library/GenericSettingsBrowserAction.h>
#include <korvane3/editor/library/LYPreviewComponent.h>
#include <korvane3/editor/library/SettingsBottomComp.h>
#include <widgetry/buttons/KvImageButton.h>

class GenericSettingsTabBrowserComp : public juce::Component
{
public:
    GenericSettingsTabBrowserComp();

    // Begins a visit; one that is still open is cancelled. The effect must stay until it has ended.
    void RefreshComponent (Effect&, GenericSettingsBrowserAction::Subject);
    juce::String getTitle() const           { return visit != nullptr ? visit->getTitle() : juce::String(); }

    // Ends it without a word to `onFinished`: what was only tried is taken back.
    void ResetBatchItemData();

    std::function<void()> onEffectChanged;              // it may have other attributes now: its rows and the canvas are out of date
    std::function<void (bool isApplied)> onFinished;    // by a button; may delete the tab

    // In a window of its own, for panels that have no tabs.
    static void runModally (Effect&, GenericSettingsBrowserAction::Subject, std::function<void()> onEffectChanged);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void choose (const juce::File&);
    bool Apply();
    void Cancel();
    void finish (bool applies);
    void SaveCustomItemToLibrary();

    std::unique_ptr<GenericSettingsBrowserAction> visit;
    juce::File chosen, applied;

    LYPreviewComponent preview { "PreviewComponent" };
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
    juce::Component buttonRow;
    KvImageButton addCustomButton { "Add Custom Texture to Library..." }, applyButton { "Apply" }, cancelButton { "Cancel" };
    juce::ToggleButton useColorsButton { "Use Colors Only" };
    K4SettingsBrowserController browser;
    SettingsBottomComp bottomBar;
};
