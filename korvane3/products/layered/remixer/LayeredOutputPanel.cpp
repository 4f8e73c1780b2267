#include <korvane3/products/layered/remixer/LayeredOutputPanel.h>
#include <korvane3/products/layered/Quillora.h>
#include <widgetry/ToolTips.h>

using juce::dontSendNotification;

KvQuilloraOutputSettings::KvQuilloraOutputSettings()
{
    for (auto* choice : { &copiesDocument, &flattens })
    {
        choice->setRadioGroupId (1, dontSendNotification);
        choice->onClick = whileEditing ([this, choice]
        {
            const bool copies = copiesDocument.getToggleState();

            if (choice->getToggleState() && copies != std::exchange (settings->copyPSD, copies))
                changed();
        });
    }

    rendersMatte.setTooltip ("Also writes the matte (white is opaque), to a file that ends in _matte");
    rendersMatte.onClick = edits ([this] { settings->renderInternalMatte = rendersMatte.getToggleState(); });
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
    copiesDocument.setEnabled (isEdited && settings->hasDocument);
    flattens.setEnabled (isEdited);
    rendersMatte.setEnabled (isFlattened);
    format.setEnabled (isFlattened);

    if (isEdited)
    {
        ToolTips::explainDisabled (*this, settings->getWhatToDoFirst());
        flattens.setToggleState (isFlattened, dontSendNotification);
        copiesDocument.setToggleState (! isFlattened, dontSendNotification);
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
