// The panel in which the layers and effects of a text's letters are edited. The rows and their history belong to the item; the panel
// shows them, and tells its targets what changed and what the rows ask for.
#pragma once

#include <korvane3/editor/library/PanelFoot.h>
#include <korvane3/frame/SettingsPanels.h>
#include <korvane3/remixer/PanelMessages.h>
#include <triadframe/Controller.h>
#include <widgetry/buttons/KvImageButton.h>

class LYMvcComponent : public KvEffectsComponent, public KvSettingsNotifier, MessageBroadcaster<K4TimeLineUIMessage>::Listener,
    juce::AsyncUpdater
{
public:
    LYMvcComponent();
    ~LYMvcComponent() override;

    void setItemBatchData (KvBatchItemDS*) override;
    int getSettingsComponentHeight() override;          // at which no row scrolls; it makes do with less
    ViewRenderer* GetViewComponent() const              { return view.get(); }

    // Whether a target answers "Browse Library" with a page, and "Save As New Font" at all. Set before the item.
    bool targetsShowLibraries = false, targetsSaveFonts = false;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void showRows();
    void dropView();
    int getFootHeight() const;                          // of buttons and bar

    void changeListenerCallback (const K4TimeLineUIMessage&) override;
    void edited (VIDEOSETTINGS_MSG);
    void handleAsyncUpdate() override;                  // the item has other rows

    KvBatchItemDS* batchItem = nullptr;
    juce::WeakReference<Controller> controller;
    std::unique_ptr<ViewRenderer> view;
    juce::Image pictureOfRows;                          // in their place while no item is edited, so that nothing jumps

    KvImageButton saveAsNewButton { "Save As New Font" }, applyButton { "Apply" }, cancelButton { "Cancel" };
    SettingsBottomComp bottomBar;
};
