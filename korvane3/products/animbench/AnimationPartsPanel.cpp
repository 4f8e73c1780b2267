/*
 * Lets the user switch the entry, loop and exit of an animated element on and off and set the
 * length of the loop or pause. The vector parts links rows to layers: its position is the layer's
 * index, its value the part shown there. Both edits write to the settings and then go through
 * changed(), which lays the layers out again before anyone is told of the new duration.
 */
#include <korvane3/products/animbench/AnimationPartsPanel.h>
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <widgetry/skin/SkinSelector.h>

// The loop must stay at index 1 and names must keep the same order, since updateUI() addresses
// rows[1] and switches[1] directly.
static constexpr MotionParts order[] { entryPart, loopPart, exitPart };

KvAbkAnimateCompSettings::KvAbkAnimateCompSettings()
{
    static constexpr const char* names[] { "Entry", "Loop", "Exit" };
    length.setEditable (true, false, false);
    length.setInputRestriction (5, "0123456789.,");    // "2.5" is 2, and not 25
    length.onTextChange = whileEditing ([this] { lengthTyped(); });
    unit.setFont (SkinSelector::getSkinInstance().getFont (12));
    unit.setColour (juce::Label::textColourId, SkinSelector::getSkinInstance().getSettingsHeaderTextColour());

    for (int i = 0; i < 3; ++i)
    {
        switches[i].onClick = whileEditing ([this, i] { partSwitched (i); });
        rows[i] = order[i] == loopPart ? &table.addRow (names[i], { { switches[i], 20 }, { length, 36 }, { unit } })
                                       : &table.addRow (names[i], { { switches[i], 20 } });
    }
}

void KvAbkAnimateCompSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    parts.clear();

    // The layer panel edits the first part for all of them, also while that one doesn't play.
    KvLayerComponent::SetIgnoreLayerVisibility (take (newItem, settings, element));

    if (item == nullptr)
        return;

    for (const auto part : KvAbkSettings::getLayerParts (*element, settings->composition->GetAllLayers().size()))
        parts.push_back (part);

    updateUI();
}

void KvAbkAnimateCompSettings::updateUI()
{
    const auto& layers = settings->composition->GetAllLayers();
    const auto numPlaying = std::count_if (layers.begin(), layers.end(), [] (auto* layer) { return layer->visible; });

    // With parts { entryPart, exitPart }, the exit row finds its part at place 1 and so reads
    // layer 1, while the loop row is hidden.
    for (int i = 0; i < 3; ++i)
    {
        const auto place = std::find (parts.begin(), parts.end(), order[i]);
        table.setShown (*rows[i], place != parts.end());

        if (place == parts.end())
            continue;

        const bool plays = layers[(int) (place - parts.begin())]->visible;
        switches[i].setToggleState (plays, juce::dontSendNotification);
        switches[i].setEnabled (! plays || numPlaying > 1);    // one must stay
    }

    table.setCaption (*rows[1], element->isPaused() ? "Hold" : "Loop");
    unit.setText (element->isPaused() ? "sec" : "time(s)", juce::dontSendNotification);
    length.setText (juce::String ((int) settings->loopLength), juce::dontSendNotification);
    length.setEnabled (switches[1].getToggleState());
}

void KvAbkAnimateCompSettings::partSwitched (int index)
{
    // The part is always found here, because updateUI() hides the rows of parts the element lacks.
    const auto place = std::find (parts.begin(), parts.end(), order[index]);
    settings->composition->GetLayerAt ((int) (place - parts.begin()))->visible = switches[index].getToggleState();
    changed();
}

void KvAbkAnimateCompSettings::lengthTyped()
{
    // "12" gives 10, and an empty field reads as 0 and gives 1. The updateUI() in changed() then
    // shows the corrected number.
    settings->loopLength = (float) juce::jlimit (1, 10, length.getText().getIntValue());
    changed();
}

void KvAbkAnimateCompSettings::changed()
{
    settings->arrangeLayers (*element);
    batchChanged();
    updateUI();
    notifyTarget (SettingsMessage::durationChanged);
    notifyTarget (SettingsMessage::workAreaChanged);
}
