/*
 * Makes and destroys the single KvGuiManager, divides the cards into panel, bar and rest, and
 * reports panel widths from those layouts. The constructor must set instance before it calls
 * setDefaultSizes, which calls getInstance again and would otherwise construct managers without
 * end.
 */
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preferences/KvUserPreferences.h>

KvGuiManager* KvGuiManager::instance = nullptr;

KvGuiManager* KvGuiManager::getInstance()
{
    // The result of new isn't kept here, because the constructor stores it in instance.
    if (instance == nullptr)
        new KvGuiManager();

    return instance;
}

void KvGuiManager::deleteInstance()    { delete instance; }

KvGuiManager::KvGuiManager()
{
    instance = this;    // panels ask for each other while they are made
    setDefaultSizes();
}

KvGuiManager::~KvGuiManager()
{
    libraryBrowser.reset();    // these two use the shared panels
    batchPanel.reset();
    // The map is emptied before its panels are destroyed, so a destructor that calls getPanel
    // doesn't meet a map in the middle of clear. The instance must still be set then, or such a
    // call would make a second manager.
    std::exchange (sharedPanels, {}).clear();
    instance = nullptr;
}

// Positive sizes are pixels, negative ones parts of the whole.
void KvGuiManager::setDefaultSizes()
{
    struct Sizes { double minimum, maximum, preferred; };
    constexpr int bar = 5;
    const auto set = [] (juce::StretchableLayoutManager& layout, Sizes first, Sizes last)
    {
        layout.clearAllItems();
        layout.setItemLayout (0, first.minimum, first.maximum, first.preferred);
        layout.setItemLayout (1, bar, bar, bar);
        layout.setItemLayout (2, last.minimum, last.maximum, last.preferred);
    };

    const auto treeWidth = KvUserPreferences::getInstance()->general().treePanelWidth;
    auto& manager = *getInstance();
    // In 1000 pixels the settings panel prefers 400; in 1200 its preferred 480 is held to 430.
    set (manager.settingsLayout, { 290, 430, -0.4 }, { -0.2, -1.0, -1.0 });
    set (manager.batchLayout, { -0.6, -1.0, -0.824 }, { 150, -1.0, 200 });
    set (manager.treeLayout, { 250, -0.34, treeWidth == 0 ? 221 : treeWidth }, { -0.2, -1.0, -1.0 - treeWidth });
    manager.treeLayout.setItemLayout (1, bar, bar, 0);    // its room is the last panel's, or the tree would shrink with each start
}

int KvGuiManager::GetWidthOnPanelType (PanelsType type)
{
    auto& manager = *getInstance();

    switch (type)
    {
        case kTreePanel:        return manager.treeLayout.getItemCurrentAbsoluteSize (0);
        // Both take item 0 of batchLayout, the room left of the batch list.
        case kBrowserPanel:
        case kPreviewPanel:     return manager.batchLayout.getItemCurrentAbsoluteSize (0);
        case kBatchPanel:       return manager.batchLayout.getItemCurrentAbsoluteSize (2);
        case kSettingsPanel:    return manager.settingsLayout.getItemCurrentAbsoluteSize (0);
    }

    return -1;
}
