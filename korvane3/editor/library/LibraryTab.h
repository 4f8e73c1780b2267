// The tab in which a preset or a texture is chosen for an effect: its preview above the library, "Apply" and "Cancel", and the
// switch by which each choice shows on the canvas at once. One serves all libraries.
#pragma once

#include <korvane3/editor/library/EffectPage.h>
#include <korvane3/editor/library/LibraryPreview.h>
#include <korvane3/editor/library/LibraryVisit.h>
#include <widgetry/buttons/StateButtons.h>

class GenericSettingsTabBrowserComp : public EffectPage
{
public:
    GenericSettingsTabBrowserComp();

    // Begins a visit. The effect must stay until it has ended. A font may have patterns of its own.
    void RefreshComponent (Effect&, GenericSettingsBrowserAction::Subject, const juce::StringArray& patternsOfFont = {});
    SourceInfoGroup* blendsOfText = nullptr;    // set before a visit to those
    juce::String getTitle() const           { return visit != nullptr ? visit->getTitle() : juce::String(); }

    void ResetBatchItemData() override;
    bool isOnlyTrying() const               { return applied != juce::File(); }
    void giveUpOn (Effect& copy, SourceInfoGroup& blends) const    { visit->putBack (copy, &blends); }

    // While patterns don't show on the letters, the canvas can show a sheet of the chosen one in their place. An invalid picture ends that.
    std::function<void (const juce::Image&)> onSheetShown;

    // In a window of its own, for panels that have no tabs.
    static void runModally (Effect&, GenericSettingsBrowserAction::Subject, std::function<void()> onEffectChanged);

    // Has a picture of the user's described and made a package of the library. None when he cancels or it fails, which he is told.
    static juce::File SaveCustomItemToLibrary (LibraryHandler&);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void choose (const juce::File&);
    bool Apply() override;
    void Cancel() override;
    bool keep() override;
    bool& getPreviewSwitch() override;
    void switched() override;
    void showSheet (bool isWanted);

    std::unique_ptr<GenericSettingsBrowserAction> visit;
    juce::File chosen, applied;

    LYPreviewComponent preview { "PreviewComponent" };
    juce::StretchableLayoutManager rows;
    juce::StretchableLayoutResizerBar bar { &rows, 1, false };
    juce::Component buttonRow;
    LinkButton addCustomButton { "Add Custom Texture to Library..." };
    juce::ToggleButton useColorsButton { "Use Colors Only" };
    K4SettingsBrowserController browser;
};
