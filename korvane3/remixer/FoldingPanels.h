// The panels with an item's settings, one below the other. Most lie under a bar that folds them up. The panels belong to the page of
// the item's product line, and stay as they are while items of that line are edited.
#pragma once

#include <korvane3/frame/SettingsPanels.h>
#include <korvane3/remixer/FoldingBar.h>
#include <kit/ProductTypes.h>

class KvSettingsUI;

class KvSettingsHolderComponent : public juce::Component
{
public:
    KvSettingsHolderComponent();
    ~KvSettingsHolderComponent() override;

    // Null: the panels let go of their item.
    void setBatchSettings (KvBatchItemDS*);
    KvBatchItemDS* getBatchSettings() const    { return item; }

    void storeSettings();                      // what the panels show goes into the item
    int getCurrentHeight() const;
    void resized() override;

    std::function<void()> onHeightChange;

private:
    struct Section;

    void setPanels (KvSettingsUI*);
    void setButtonNameForProduct (ProductTypes);

    std::vector<std::unique_ptr<Section>> sections;
    KvBatchItemDS* item = nullptr;
    KvSettingsUI* page = nullptr;                  // whose panels are shown; only compared
};
