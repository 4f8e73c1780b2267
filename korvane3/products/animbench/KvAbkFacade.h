// Where the program meets Animbench: its volumes show sets, which the user opens like folders.
#pragma once

#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/animbench/KvAbkSettingsUI.h>

struct Animbench : LineClasses
{
    using Record = KvAbkProductData;
    using Settings = KvAbkSettings;
    using Output = KvAbkItemOutputSettings;
    using Renderer = KvAbkRenderer;
    using Cell = LoopCell;
    using SettingsPage = KvAbkSettingsUI;
};

class KvAbkFacade : public LineFacadeOf<Animbench>
{
public:
    using LineFacadeOf::LineFacadeOf;

    std::unique_ptr<KvBatchItems> getPlayItemList() override;
    bool openItem (KvBatchItemDS&) override;
    PreviewFiles previewFiles (KvBatchItemDS&, const juce::String& folder) override;

private:
    std::vector<int> openSets;    // the last one is seen
    juce::String openVolume;
};
