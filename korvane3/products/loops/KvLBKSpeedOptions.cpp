#include <korvane3/products/loops/KvLBKSpeedOptions.h>
#include <korvane3/products/loops/Layerbench.h>

KvLBKSpeedOptions::KvLBKSpeedOptions()
{
    static constexpr const char* names[] { "Very Slow", "Slow", "Real-Time" };    // as PreviewOptions numbers them

    for (int i = 0; i < 3; ++i)
    {
        choices[i].setRadioGroupId (1);
        choices[i].onClick = whileEditing ([this, i]
        {
            if (choices[i].getToggleState())
                choose (i);
        });
        rows[i] = &table.addRow (names[i], { { choices[i], 20 } });
    }
}

void KvLBKSpeedOptions::setItemBatchData (KvBatchItemDS* newItem)
{
    if (! take (newItem, settings, clip))
        return;

    for (int i = 0; i < 3; ++i)
    {
        table.setShown (*rows[i], clip->speeds.isOffered ((PreviewOptions) i));
        choices[i].setToggleState (i == settings->previewSpeed, juce::dontSendNotification);
    }
}

void KvLBKSpeedOptions::choose (int option)
{
    if (settings->previewSpeed == option)
        return;

    const auto before = settings->composition->duration;
    settings->previewSpeed = (PreviewOptions) option;
    settings->setStretch (option == verySlowPreviews ? 100.0f : option == slowPreviews ? 50.0f : (float) (100 * settings->composition->fps / clip->originalFps), nullptr);
    batchChanged();

    auto change = (float) (settings->composition->duration / juce::jmax (1.0, before));
    notifyTarget (SettingsMessage::speedOptionChanged, &change);
}
