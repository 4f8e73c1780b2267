/*
 * Edits how a text is written to a file: format, quality, scaling, layers and name. Each control
 * writes its value straight into output, and show carries the values back to the controls.
 * setItemBatchData changes the item and refreshes both the name and the rows. With no item output
 * is null, which nameAfterText and show allow for.
 */
#include <korvane3/products/type/LettrifyOutputSettings.h>
#include <korvane3/products/type/LettrifySettings.h>
#include <korvane3/remixer/KvSettingsView.h>
#include <widgetry/skin/SkinImage.h>

using juce::dontSendNotification;

LettrifyOutputSettings::LettrifyOutputSettings()
{
    // The number of an entry is the value that it stands for.
    format.addItemList ({ "PNG", "JPEG", "Targa", "TIFF", "Merged PSD", "BMP", "Layered PSD" }, kFormatPng);
    quality.addItemList ({ "Smooth", "Crisp", "Sharp" }, (int) ImageQuality::smooth);
    scaling.addItem ("Lanczos (Best Quality)", FILTER_LANCZOS3);
    scaling.addItem ("Bicubic", FILTER_BICUBIC);
    scaling.addItem ("Bilinear (Fastest)", FILTER_BILINEAR);
    // Ids count up from 1 and are stored as psdRenderingType, so "Phrase in layer" is saved as 3.
    // Reordering the texts would change what saved settings mean.
    layers.addItemList ({ "Each character in separate layer", "Each word in separate layer", "Phrase in layer", "Entire text in a layer" }, 1);

    // Calls show as well, because the format decides whether the layer rows are there.
    format.onChange = edits ([this] { output->setFormat ((outputFormat) format.getSelectedId()); show(); });
    quality.onChange = edits ([this] { output->imageQuality = (ImageQuality) quality.getSelectedId(); });
    scaling.onChange = edits ([this] { output->fontScalingQuality = scaling.getSelectedId(); });
    layers.onChange = edits ([this] { output->psdRenderingType = layers.getSelectedId(); });
    subLayers.onClick = edits ([this] { output->preserveSubLayers = subLayers.getToggleState(); });
    visibleOnly.onClick = edits ([this] { output->renderVisibleLayersOnly = visibleOnly.getToggleState(); });

    options.setImages ({ "movie_settings_nor.png"_skin, "movie_settings_over.png"_skin });
    options.setTooltip ("Format Options");
    options.setClickingTogglesState (false);
    options.onClick = whileEditing ([this] { chooseOptions(); });

    autoName.setTooltip ("The file is named after the text");
    autoName.onClick = edits ([this] { output->autoName = autoName.getToggleState(); nameAfterText(); });

    // Comes last, to bring the finished controls into their state for no item.
    setItemBatchData (nullptr);
}

void LettrifyOutputSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    table.setEnabled (take (newItem, output));
    nameAfterText();
    show();
}

void LettrifyOutputSettings::chooseOptions()
{
    // Only a dialog that returns true counts as a change to the batch.
    if (output->engineSettings != nullptr && output->engineSettings->DoUserDialog())
        batchChanged();
}

void LettrifyOutputSettings::nameAfterText()
{
    const auto* text = output != nullptr ? dynamic_cast<const LettrifySettings*> (item->itemSettings.get()) : nullptr;
    const bool isAutomatic = text != nullptr && output->autoName;

    // Renaming comes before place.show, so that the new name is the one displayed. With autoName
    // off the name is left alone and can be typed.
    if (isAutomatic)
        output->nameAfter (text->editor.getText());

    place.show (item);
    place.setNameEditable (! isAutomatic);
}

void LettrifyOutputSettings::handleNotification (VIDEOSETTINGS_MSG code, EventData, bool&)
{
    // The canvas sends this when the text itself changes, which is when an automatic name goes
    // stale.
    if (code == SettingsMessage::layerEditedOnCanvas)
        nameAfterText();
}

void LettrifyOutputSettings::show()
{
    const bool hasLayers = output != nullptr && output->outputFormat == kFormatLayeredDocument;

    options.setEnabled (! hasLayers);    // its options are rows

    for (auto* row : { &layersRow, &subLayersRow, &visibleOnlyRow })
        table.setShown (*row, hasLayers);

    // Values are set without notification; otherwise filling in the controls would run their
    // handlers as if the user had edited the item.
    if (output != nullptr)
    {
        format.setSelectedId (output->outputFormat, dontSendNotification);
        quality.setSelectedId ((int) output->imageQuality, dontSendNotification);
        scaling.setSelectedId (output->fontScalingQuality, dontSendNotification);
        layers.setSelectedId (output->psdRenderingType, dontSendNotification);
        subLayers.setToggleState (output->preserveSubLayers, dontSendNotification);
        visibleOnly.setToggleState (output->renderVisibleLayersOnly, dontSendNotification);
        autoName.setToggleState (output->autoName, dontSendNotification);
    }

    // Follows setShown, since hidden or added rows change the space that is needed.
    KvSettingsView::layOutAround (*this);
}
