// The panels that both cards of the main window show, how the cards are divided into panels, and what is shown in them at
// present. Message thread.
#pragma once

#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/StatusBar.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/layout/KvCardLayout.h>
#include <typeindex>

class KvSettingsUI;

enum PanelsType : int
{
    kTreePanel     = 1,
    kBrowserPanel  = 2,
    kBatchPanel    = 3,
    kSettingsPanel = 4,
    kPreviewPanel  = 5
};

class KvGuiManager : public juce::DeletedAtShutdown
{
public:
    static KvGuiManager* getInstance();
    static void deleteInstance();
    ~KvGuiManager() override;

    juce::Component::SafePointer<KvCardLayout> cards;   // of the main window, while it stands
    KvStatusBarComponent statusBar;
    KvImageToggleButton viewOptionsButton { "View Options" };
    std::unique_ptr<juce::Component> batchPanel;        // set by the batch list before the window is made
    std::unique_ptr<juce::Component> libraryBrowser;    // K4BrowserController::GetInstance() makes it

    // The one panel of its class that all pages share, such as the search field or the detailed list. Made when it is first asked for.
    template <typename Panel>
    static Panel& getPanel()
    {
        auto& kept = getInstance()->sharedPanels[typeid (Panel)];

        if (kept == nullptr)
            kept = std::make_shared<Panel>();

        return *static_cast<Panel*> (kept.get());
    }

    // Each of a panel, a bar to drag, and the rest.
    juce::StretchableLayoutManager treeLayout;          // the tree panel on the left of the browser card
    juce::StretchableLayoutManager settingsLayout;      // the settings panel on the left of the remixer card
    juce::StretchableLayoutManager batchLayout;         // here the panel is the last one: on the right of both cards
    static void setDefaultSizes();
    static int GetWidthOnPanelType (PanelsType);        // -1: no such panel

    KvSettingsUI* currentSettingsComponent = nullptr;   // of the item whose settings are shown; not owned
    static KvBrowserUI* GetCurrentBrowserUI()                   { return getInstance()->currentBrowserUI; }
    static void SetCurrentBrowserUI (KvBrowserUI* page)         { getInstance()->currentBrowserUI = page; }

private:
    KvGuiManager();

    std::map<std::type_index, std::shared_ptr<void>> sharedPanels;
    juce::Component::SafePointer<KvBrowserUI> currentBrowserUI;
    static KvGuiManager* instance;
};
