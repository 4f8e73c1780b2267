#include <korvane3/remixer/panels/PictureQualityRows.h>
#include <korvane3/remixer/panels/ImageQualityOptionComp.h>

PictureQualityRows::PictureQualityRows (SettingsTable& table)
{
    scaling.addItem ("Lanczos (Best Quality)", FILTER_LANCZOS3);
    scaling.addItem ("Bicubic", FILTER_BICUBIC);
    scaling.addItem ("Bilinear (Fastest)", FILTER_BILINEAR);

    // A box tells a choice later, when the item may be gone.
    scaling.onChange = [this]
    {
        if (values == nullptr)
            return;

        values->scalingQuality = (FREE_IMAGE_FILTER) scaling.getSelectedId();
        changed();
    };

    sharpness.setImages ({ "movie_settings_nor.png"_skin, "movie_settings_over.png"_skin });
    sharpness.setTooltip ("Image Quality");
    sharpness.setClickingTogglesState (false);
    sharpness.onClick = [this]
    {
        if (values != nullptr)
            chooseSharpness();
    };

    table.addRow ("Scaling Quality", { scaling, { sharpness, 16 } });
    show (nullptr);
}

void PictureQualityRows::changed()
{
    if (onChange != nullptr)
        onChange();
}

void PictureQualityRows::chooseSharpness()
{
    const juce::Component::SafePointer<juce::Component> alive (&sharpness);
    const auto chosen = ImageQualityOptionComp::runModally (values->imageQuality);

    if (! chosen || alive == nullptr || values == nullptr)
        return;

    values->imageQuality = (StillOutputValues::Quality) *chosen;
    changed();
}

void PictureQualityRows::show (StillOutputValues* newValues)
{
    values = newValues;
    setEnabled (values != nullptr);

    if (values != nullptr)
        scaling.setSelectedId (values->scalingQuality, juce::dontSendNotification);
}

void PictureQualityRows::setEnabled (bool enabled)
{
    scaling.setEnabled (enabled);
    sharpness.setEnabled (enabled);
}
