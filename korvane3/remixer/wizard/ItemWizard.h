// A wizard is a player and a list of pages, each a header and its panels. The panels change the item themselves; the last page sums
// it up and hands it to the batch list.
//
//     ItemWizard wizard (item, item.productData->productName, std::make_unique<KvAudioPreviewComponent> (item));
//     wizard.addPage ("Set the Output Settings");
//     wizard.add<OutPutSettingsSaveLocation> (item);
//     wizard.run ("Settings Summary and Help note", std::make_unique<SettingSummary> (...));
#pragma once

#include <korvane3/remixer/wizard/SummaryPage.h>
#include <kit/wizard/WzrdDialog.h>

class KvBatchItemDS;

class ItemWizard
{
public:
    ItemWizard (KvBatchItemDS&, const juce::String& nameOfLine, std::unique_ptr<WizardPlayer>, const juce::String& ownTitle = {});

    void addPage (const juce::String& header);           // which gets the number of its step

    template <typename Panel, typename... Arguments>
    Panel& add (Arguments&&... arguments)                // to the page that was added last
    {
        return static_cast<Panel&> (addPanel (std::make_unique<Panel> (std::forward<Arguments> (arguments)...)));
    }

    void run (const juce::String& headerOfSummary, std::unique_ptr<SettingSummary>);

private:
    class Page;

    WizardPanel& addPanel (std::unique_ptr<WizardPanel>);
    void itemChanged();

    KvBatchItemDS& item;
    const std::unique_ptr<WizardPlayer> player;
    WzrdDialog dialog;
    std::vector<Page*> pages;
};
