/*
 * Lets the user choose between copying the layered document and rendering a flattened file, and
 * edits the format, matte and place of the output. setItemBatchData hands the item to the rows,
 * and update then sets what is enabled and shown from the settings. Edits of the choice, the matte
 * or the format end in changed, which refreshes the panel, marks the batch as changed and tells
 * the other panels. The same message from another panel leads back to update alone, so it isn't
 * sent on again.
 */
#include <korvane3/products/layered/remixer/LayeredOutputPanel.h>
#include <korvane3/products/layered/Quillora.h>
#include <widgetry/ToolTips.h>
#include <widgetry/skin/SkinLookAndFeel.h>

using juce::dontSendNotification;

KvQuilloraOutputSettings::Choice::Choice()
{
    for (auto* button : { &copiesDocument, &flattens })
    {
        // In one radio group, JUCE turns the other button off when one is turned on.
        button->setRadioGroupId (1, dontSendNotification);
        button->setTitle (button->getButtonText());
        button->getProperties().set (SkinLookAndFeel::captionHeight, 12);
        addAndMakeVisible (button);
    }
}

void KvQuilloraOutputSettings::Choice::resized()
{
    auto area = getLocalBounds();
    copiesDocument.setBounds (area.removeFromLeft (getWidth() / 2));
    flattens.setBounds (area);
}

KvQuilloraOutputSettings::KvQuilloraOutputSettings()
{
    table.setFirstRowWide (0);

    for (auto* button : { &choice.copiesDocument, &choice.flattens })
        button->onClick = whileEditing ([this, button]
        {
            const bool copies = choice.copiesDocument.getToggleState();

            // Only the button that is now on may act, and only if the choice differs from the
            // stored one. A click on the button that was already on therefore changes nothing.
            if (button->getToggleState() && copies != std::exchange (settings->copyPSD, copies))
                changed();
        });

    rendersMatte.setTooltip ("Also writes the matte (white is opaque), to a file that ends in _matte");
    rendersMatte.onClick = whileEditing ([this]
    {
        settings->renderInternalMatte = rendersMatte.getToggleState();
        changed();
    });
    format.onChange = [this] { changed(); };
    update();
}

void KvQuilloraOutputSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    KvVideoOutputSettings* output = nullptr;
    take (newItem, settings, output);
    format.setItem (settings, output);
    place.show (item);

    if (settings != nullptr)
    {
        // The matte's name in the product record decides whether the matte row is shown and
        // whether the format row offers for one; a record of another type counts as having none.
        const auto* record = dynamic_cast<const KvQuilloraProductData*> (item->productData.get());
        format.rename (kFormatPhotoshop, "Flattened PSD");
        format.hasMatte = record != nullptr && record->matteName.isNotEmpty();
        table.setShown (matteRow, format.hasMatte);
    }

    update();
}

void KvQuilloraOutputSettings::update()
{
    const bool isEdited = settings != nullptr, isFlattened = isEdited && ! settings->copyPSD;
    choice.copiesDocument.setEnabled (isEdited && settings->hasDocument);
    choice.flattens.setEnabled (isEdited);
    rendersMatte.setEnabled (isFlattened);
    format.setEnabled (isFlattened);

    if (isEdited)
    {
        ToolTips::explainDisabled (*this, settings->getWhatToDoFirst());
        // The buttons are set without notification, so showing the settings isn't taken for an
        // edit.
        choice.flattens.setToggleState (isFlattened, dontSendNotification);
        choice.copiesDocument.setToggleState (! isFlattened, dontSendNotification);
        rendersMatte.setToggleState (settings->renderInternalMatte, dontSendNotification);
        format.update();
    }
}

void KvQuilloraOutputSettings::changed()
{
    update();
    batchChanged();
    notifyTarget (SettingsMessage::outputFormatChanged);
}

void KvQuilloraOutputSettings::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (message == SettingsMessage::outputFormatChanged)
        update();
}
