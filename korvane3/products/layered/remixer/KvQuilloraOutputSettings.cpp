/*
 * Binds the output controls directly to the settings of one item. setItemBatchData() chooses the
 * item and update() copies its values into the controls; a user's change takes the opposite way,
 * is stored, marks the batch as altered and, except for the matte, is announced to the other
 * panels. While settings is null the controls are disabled and their handlers write nothing.
 */
#include <korvane3/products/layered/remixer/KvQuilloraOutputSettings.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/products/layered/Quillora.h>

using juce::dontSendNotification;

KvQuilloraOutputSettings::KvQuilloraOutputSettings()
{
    addAndMakeVisible (table);

    for (auto* choice : { &copiesDocument, &flattens })
    {
        choice->setRadioGroupId (1, dontSendNotification);
        choice->onClick = [this, choice]
        {
            const bool copies = copiesDocument.getToggleState();

            // Only the button that is on may act, and exchange() stores the value and compares it
            // in one step. A click on the choice that already holds thus doesn't mark the batch as
            // altered.
            if (settings != nullptr && choice->getToggleState() && copies != std::exchange (settings->copyPSD, copies))
                changed();
        };
    }

    rendersMatte.onClick = [this]
    {
        if (settings != nullptr)
        {
            settings->renderInternalMatte = rendersMatte.getToggleState();
            KvStateManager::getInstance()->setBatchAltered (true);
        }
    };
    format.onChange = [this] { changed(); };
    update();
}

void KvQuilloraOutputSettings::setItemBatchData (KvBatchItemDS* item)
{
    auto* output = item != nullptr ? dynamic_cast<KvVideoOutputSettings*> (item->outputSettings.get()) : nullptr;
    // Without video output settings the item counts as not editable, even if its own settings fit.
    settings = output != nullptr ? dynamic_cast<KvQuilloraSettings*> (item->itemSettings.get()) : nullptr;
    outputSettings = output;
    format.setItem (settings, settings != nullptr ? output : nullptr);
    place.show (item);

    if (settings != nullptr)
    {
        const auto* record = dynamic_cast<const KvQuilloraProductData*> (item->productData.get());
        format.rename (kFormatPhotoshop, "Flattened PSD");
        // The row for the matte is there only if the product's record names one.
        table.setShown (matteRow, record != nullptr && record->matteName.isNotEmpty());
    }

    update();
}

void KvQuilloraOutputSettings::update()
{
    const bool isEdited = settings != nullptr, isFlattened = isEdited && ! settings->copyPSD;
    copiesDocument.setEnabled (isEdited);
    flattens.setEnabled (isEdited);
    rendersMatte.setEnabled (isFlattened);
    format.setEnabled (isFlattened);

    // The toggles are set without notification, so showing an item doesn't count as editing it.
    if (isEdited)
    {
        (isFlattened ? flattens : copiesDocument).setToggleState (true, dontSendNotification);
        rendersMatte.setToggleState (settings->renderInternalMatte, dontSendNotification);
        format.update();
    }
}

void KvQuilloraOutputSettings::changed()
{
    update();
    KvStateManager::getInstance()->setBatchAltered (true);
    notifyTarget (SettingsMessage::outputFormatChanged);
}

void KvQuilloraOutputSettings::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (message == SettingsMessage::outputFormatChanged)
        update();
}
