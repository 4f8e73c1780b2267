/*
 * Lets the user choose the numbers, moves and sounds of a Tickfall item. The panels keep a pointer
 * to the settings of the item shown, fill their boxes from it without notification, and write each
 * choice straight back through its setters. They then notify their target, so that duration, work
 * area and picture follow. Without an item the pointer is null and the boxes are disabled.
 */
#include <korvane3/products/counts/CountPanels.h>

using juce::dontSendNotification;
using Settings = KvTickfallSettings;

//---- Numbers

static constexpr int boxWidth = 80, idOfZero = 2;    // a box knows no id 0, and the base lies below zero

// Both boxes share one handler, which turns an id back into a number: 10 is listed with id 12, and
// 12 - 2 gives 10 again.
CountRows::CountRows (SettingsTable& table)
{
    for (auto* box : { &start, &end })
    {
        table.addRow (box->getName(), { { *box, boxWidth } });
        box->setTooltip ("Base is the end of the clip, after the last number");
        box->onChange = [this, box]
        {
            // Id 0 means that nothing is selected, which would otherwise be stored as the number
            // -2.
            if (settings == nullptr || box->getSelectedId() == 0)
                return;

            if (box == &start)
                settings->SetStartCount (box->getSelectedId() - idOfZero);
            else
                settings->SetEndCount (box->getSelectedId() - idOfZero);

            onChange();
        };
    }
}

juce::String CountRows::nameOf (int number)    { return number == Settings::base ? "Base" : juce::String (number); }

// Both boxes offer the whole range of the product, highest number first. A product from 10 to 0
// lists 10, 9 and so on to 0, then the base if it has one.
void CountRows::show (Settings* shown)
{
    constexpr int highestOffered = 999;
    settings = shown;

    for (auto* box : { &start, &end })
    {
        // Emptied without notification, or the handler would take the change for a choice of the
        // user.
        box->clear (dontSendNotification);

        if (settings == nullptr)
            continue;

        const auto [lowest, highest] = std::minmax (settings->productStartCount, settings->productEndCount);

        // The list stops at 0 even if the range reaches below it, so the base is added just once,
        // by name.
        for (int number = std::min (highest, highestOffered); number >= std::max (0, lowest); --number)
            box->addItem (nameOf (number), number + idOfZero);

        if (settings->hasBase)
            box->addItem (nameOf (Settings::base), Settings::base + idOfZero);

        box->setSelectedId ((box == &start ? settings->startCount : settings->endCount) + idOfZero, dontSendNotification);
    }
}

void CountRows::setEnabled (bool isEnabled)
{
    start.setEnabled (isEnabled);
    end.setEnabled (isEnabled);
}

//---- Count and moves

KvTickfallCountComponent::KvTickfallCountComponent()
{
    // The index of an entry is cast to InMove or OutMove, so the entries must keep the order of
    // those enumerations. Wipe and Reveal stand the other way round in the second box.
    inMove.addItemList ({ "None", "Wipe", "Reveal" }, 1);
    outMove.addItemList ({ "None", "Reveal", "Wipe" }, 1);

    for (auto* box : { &inMove, &outMove })
    {
        table.addRow (box->getName(), { { *box, boxWidth } });
        box->onChange = whileEditing ([this]
        {
            settings->SetInMove ((Settings::InMove) inMove.getSelectedItemIndex());
            settings->SetOutMove ((Settings::OutMove) outMove.getSelectedItemIndex());
            countChanged();
        });
    }

    numbers.onChange = [this] { countChanged(); };
}

// The rows of numbers and the enabling are updated even if nothing was taken over, so that a null
// item empties and disables them.
void KvTickfallCountComponent::setItemBatchData (KvBatchItemDS* newItem)
{
    if (take (newItem, settings))
    {
        shown = settings->isCount();
        inMove.setSelectedItemIndex (settings->inMove, dontSendNotification);
        outMove.setSelectedItemIndex (settings->outMove, dontSendNotification);
    }

    numbers.show (settings);
    setBoxesEnabled (settings != nullptr);
}

// Runs after the settings have laid out their layers anew, so the listeners find the new duration
// and work area in place.
void KvTickfallCountComponent::countChanged()
{
    notifyTarget (SettingsMessage::durationChanged);
    notifyTarget (SettingsMessage::workAreaChanged);
    pictureChanged();
    batchChanged();
}

void KvTickfallCountComponent::setBoxesEnabled (bool isEnabled)
{
    numbers.setEnabled (isEnabled);
    inMove.setEnabled (isEnabled);
    outMove.setEnabled (isEnabled);
}

void KvTickfallCountComponent::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    // The end of mask mode enables the boxes only if there is an item to edit.
    if (message == SettingsMessage::maskModeStarted || message == SettingsMessage::maskModeEnded)
        setBoxesEnabled (message == SettingsMessage::maskModeEnded && settings != nullptr);
}

//---- Sounds

static constexpr const char* captions[] { "In Move", "Out Move", "Tickfall" };

KvTickfallNWXComponent::KvTickfallNWXComponent()
{
    // The row of the count is added first, while captions, toggles and rows stay indexed by layer
    // number.
    for (const auto place : { Settings::countLayer, Settings::inLayer, Settings::outLayer })
    {
        rows[place] = &table.addRow (captions[place], { toggles[place] });
        toggles[place].setName (captions[place]);
        toggles[place].onClick = edits ([this, place]
        {
            static constexpr const char* owners[] { "Inmove ", "Outmove ", "Tickfall " };
            juce::Logger::writeToLog (juce::String (settings->isCount() ? owners[place] : "") + "NWX Button is clicked");
            settings->setHeard (place, toggles[place].getToggleState());
            notifyTarget (SettingsMessage::soundEffectSwitched);
        });
    }
}

void KvTickfallNWXComponent::setItemBatchData (KvBatchItemDS* newItem)
{
    if (take (newItem, settings))
        for (int i = 0; i < Settings::numLayers; ++i)
        {
            // A move alone has one sound, so only the row of its layer is shown, under the plain
            // caption.
            table.setCaption (*rows[i], settings->isCount() ? captions[i] : "NWX");
            table.setShown (*rows[i], settings->isCount() || settings->isUsed (i));
        }

    updateUIFromSettings();
}

// A toggle shows what is heard now. For a move set to None it is disabled, and without settings it
// is off as well.
void KvTickfallNWXComponent::updateUIFromSettings()
{
    for (int i = 0; i < Settings::numLayers; ++i)
    {
        toggles[i].setEnabled (settings != nullptr && settings->isUsed (i));
        toggles[i].setToggleState (settings != nullptr && settings->isHeard (i), dontSendNotification);
    }
}
