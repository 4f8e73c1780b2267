#include <korvane3/products/loops/KvLBKSpeedOptions.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/products/loops/Layerbench.h>
#include <korvane3/remixer/SettingsMessage.h>

KvLBKSpeedOptions::KvLBKSpeedOptions()
{
    static constexpr const char* names[] { "Very Slow", "Slow", "Real-Time" };    // as PreviewOptions numbers them
    addAndMakeVisible (table);

    for (int i = 0; i < 3; ++i)
    {
        choices[i].setRadioGroupId (1);
        choices[i].onClick = [this, i]
        {
            if (choices[i].getToggleState())
                choose (i);
        };
        rows[i] = &table.addRow (names[i], { { choices[i], 20 } });
    }
}

static KvLBKSettings* settingsOf (KvBatchItemDS* item)    { return item != nullptr ? dynamic_cast<KvLBKSettings*> (item->itemSettings.get()) : nullptr; }

void KvLBKSpeedOptions::setItemBatchData (KvBatchItemDS* shown)
{
    const auto* settings = settingsOf (shown);
    const auto* clip = settings != nullptr ? dynamic_cast<const KvLBKProductData*> (shown->productData.get()) : nullptr;
    item = clip != nullptr ? shown : nullptr;

    for (int i = 0; i < 3 && clip != nullptr; ++i)
    {
        table.setShown (*rows[i], clip->speeds.isOffered ((PreviewOptions) i));
        choices[i].setToggleState (i == settings->previewSpeed, juce::dontSendNotification);
    }
}

void KvLBKSpeedOptions::choose (int option)
{
    auto* settings = settingsOf (item);

    if (settings == nullptr || settings->previewSpeed == option)
        return;

    const auto before = settings->composition->duration;
    const auto clipRate = static_cast<const KvLBKProductData&> (*item->productData).originalFps;
    settings->previewSpeed = (PreviewOptions) option;
    settings->setStretch (option == verySlowPreviews ? 100.0f : option == slowPreviews ? 50.0f : (float) (100 * settings->composition->fps / clipRate), nullptr);
    KvStateManager::getInstance()->setBatchAltered (true);

    auto change = (float) (settings->composition->duration / juce::jmax (1.0, before));
    notifyTarget (SettingsMessage::speedOptionChanged, &change);
}
