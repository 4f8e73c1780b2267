/*
 * Lets the user choose the scaling filter and the sharpness of a still, and writes both straight
 * into the values handed to show(). The entries of the boxes carry the enum values as their
 * numbers, so no table translates between them. A sample chosen in the dialog goes through the
 * sharpness box, and so takes the same path as a choice made there.
 */
#include <korvane3/remixer/panels/PictureQualityRows.h>
#include <korvane3/remixer/panels/ImageQualityOption.h>

void PictureQualityRows::addScalings (juce::ComboBox& box)
{
    box.addItem ("Lancoz (Best Quality)", FILTER_LANCZOS3);
    box.addItem ("Bicubic", FILTER_BICUBIC);
    box.addItem ("BiLinear (Fastest)", FILTER_BILINEAR);
}

PictureQualityRows::PictureQualityRows (SettingsTable& table, const char* scalingCaption)
{
    addScalings (scaling);
    sharpness.addItem ("Smooth", StillOutputValues::smooth);
    sharpness.addItem ("Crisp", StillOutputValues::crisp);
    sharpness.addItem ("Sharp", StillOutputValues::sharp);

    // Boxes tell a choice later, when the item may be gone.
    for (auto* box : { &scaling, &sharpness })
        box->onChange = [this]
        {
            if (values == nullptr)
                return;

            // Both are written whichever box has changed; the other still holds what show() put
            // there.
            values->scalingQuality = (FREE_IMAGE_FILTER) scaling.getSelectedId();
            values->imageQuality = (StillOutputValues::Quality) sharpness.getSelectedId();

            if (onChange != nullptr)
                onChange();
        };

    samples.setImages ({ "movie_settings_nor.png"_skin, "movie_settings_over.png"_skin });
    samples.setTooltip ("Image Quality");
    samples.setClickingTogglesState (false);
    samples.onClick = [this]
    {
        // The panel may be deleted while the dialog is open. `sharpness` stands for the whole
        // object here, as both go together.
        const juce::Component::SafePointer<juce::Component> alive (&sharpness);

        // `alive` is tested before `values`, which is itself a member. The selection is set with a
        // notification, so that onChange above stores it.
        if (const auto chosen = ImageQualityOptionComp::runModally (values->imageQuality); chosen && alive != nullptr && values != nullptr)
            sharpness.setSelectedId (*chosen);
    };

    table.addRow (scalingCaption, { scaling });
    table.addRow ("Image Quality", { sharpness, { samples, 16 } });
    show (nullptr);
}

void PictureQualityRows::show (StillOutputValues* newValues)
{
    values = newValues;
    // This undoes an earlier setEnabled (false), so a caller that wants the rows greyed must say
    // so after show().
    setEnabled (values != nullptr);

    if (values != nullptr)
    {
        scaling.setSelectedId (values->scalingQuality, juce::dontSendNotification);
        sharpness.setSelectedId (values->imageQuality, juce::dontSendNotification);
    }
}

void PictureQualityRows::setEnabled (bool enabled)
{
    scaling.setEnabled (enabled);
    sharpness.setEnabled (enabled);
    samples.setEnabled (enabled);
}
