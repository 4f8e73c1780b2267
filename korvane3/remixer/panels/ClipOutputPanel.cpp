/*
 * Lets the user choose the format, field order, transparency and sound with which a video item is
 * written. setItemBatchData takes the item, then shows the rows that suit it, fills the controls
 * and enables them. Choices are written straight into the item. Those that belong to the output go
 * on to settingsChanged(), which names the preset custom, refreshes the panel and tells the
 * others. The choice of what is rendered belongs to the video, so it leaves the preset's name
 * alone. Changes made elsewhere arrive through handleNotification.
 */
#include <korvane3/remixer/panels/ClipOutputPanel.h>
#include <korvane3/data/records/FittingOutput.h>
#include <widgetry/ToolTips.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;
using juce::dontSendNotification;

static void log (const char* line)    { juce::Logger::writeToLog (line); }

// These serve as item ids, and a ComboBox keeps 0 for "nothing selected", so they start at 1.
enum AlphaTypes { straight = 1, premultiplied = 2 };

//---- Controls

KvVideoRemixerOutput::KvVideoRemixerOutput()
{
    table.setLook (presetRow, SettingsTable::Look::heading);

    // The number of an entry is the value that it stands for.
    const auto fill = [] (juce::ComboBox& box, std::initializer_list<std::pair<const char*, int>> entries)
    {
        for (auto& [text, value] : entries)
            box.addItem (text, value);
    };

    fill (alphaOptions, { { "Render Embedded Alpha", kAlphaEmbedded }, { "Render Alpha Separately", kAlphaSeparate },
                          { "Render Without Alpha ", kNoAlpha }, { "Render Only Alpha Channel", kAlphaOnly } });
    fill (alphaType, { { "Straight", straight }, { "Pre-multiplied", premultiplied } });
    FormatRow::addFieldOrders (fields);
    FormatRow::addTrackOptions (track, soundFormat);
    alphaSeparately.setTooltip ("Also writes the transparency as a movie of its own, whose name ends in _alpha");
    doubleAlpha.setTooltip ("Also writes the clip's matte as a movie of its own, whose name ends in _matte");

    bindControls();
    enableControls();
}

void KvVideoRemixerOutput::bindControls()
{
    const auto onChoice = [&] (juce::ComboBox& box, auto act)
    {
        // The box is a member and can be captured by reference. act is a local that is gone when
        // bindControls returns, so it is copied.
        box.onChange = whileEditing ([this, &box, act]
        {
            // An id of 0 means that no item is selected, and then the settings must not be
            // overwritten with it.
            if (const int chosen = box.getSelectedId())
            {
                act (chosen);
                settingsChanged();
            }
        });
    };

    onChoice (fields, [this] (int chosen)
    {
        output->engineSettings->_fieldOption = (FieldOptions) chosen;
        log ("Field options are changed");
    });
    onChoice (alphaType, [this] (int chosen)
    {
        output->engineSettings->_shouldPremultiply = chosen == premultiplied;
        log ("Alpha type is changed");
    });
    onChoice (track, [this] (int chosen)
    {
        // settingsChanged() follows and runs enableControls(), which opens the sound format when
        // separate sound was chosen and closes it otherwise.
        output->SetTrackOptions ((TrackOptions) chosen);
        log (chosen == kSoundInMovie ? "Embed with Video track option is selected" : "Save as Separate Track option is selected");
    });
    onChoice (soundFormat, [this] (int chosen)
    {
        output->SetAudioFormat (chosen);
        log (chosen == OutputFormatWAV ? "Audio format is set to wav" : "Audio format is set to Aiff");
    });

    // Not bound through onChoice, since that would end in settingsChanged() and turn the output's
    // preset into a custom one.
    alphaOptions.onChange = whileEditing ([this] { alphaOptionChosen(); });
    format.onChange = [this] { settingsChanged(); };
    // Each switch hands over the flag that it stands for. video is read at the click, so the flag
    // is that of the item shown then.
    animation.onClick = whileEditing ([this] { renderSwitched (video->renderAnimation); });
    alphaSeparately.onClick = whileEditing ([this] { renderSwitched (video->renderAlphaSeparately); });
    doubleAlpha.onClick = whileEditing ([this] { renderSwitched (video->renderTrackMatte); });

    presets.onChoose = [this] (const PresetsData& preset) { return output != nullptr && presetChosen (preset); };
    presets.getValue = [this] { return format.getPresetValue(); };
    presets.isShown = [this] (const juce::String& value) { return format.showsPreset (value); };
    presets.getProposedName = [this] { return "Custom-" + format.getText(); };
    // Only the name is taken over; the settings already are what the preset holds.
    presets.onNameChange = edits ([this] { output->presetName = presets.getPreset(); });
}

//---- The item

void KvVideoRemixerOutput::setItemBatchData (KvBatchItemDS* newItem)
{
    // Has to come first, because it sets the video and output that the next lines hand on.
    take (newItem, video, output);
    format.setItem (video, output);
    place.show (item);

    // Only output is tested, though showRows() also uses video, so take() must give a video
    // whenever it gives an output.
    if (output != nullptr)
    {
        showRows();
        updateUIFromOutputSettings();
    }

    // Runs without an output too, in order to disable the controls.
    enableControls();
}

void KvVideoRemixerOutput::showRows()
{
    // A still has neither motion nor sound, so the rows below are hidden for it whatever its other
    // flags say.
    const bool moves = ! video->isStill, hasSound = moves && video->hasSoundEffect;

    for (auto* row : { &presetRow, &fieldsRow, &alphaTypeRow })
        table.setShown (*row, moves);

    table.setShown (animationRow, moves && video->renderAnimationShown);
    // An item has either the list of alpha options or the separate switches, never both:
    // alphaRenderTypeChoice shows the one and hides the others.
    table.setShown (alphaSeparatelyRow, moves && ! video->alphaRenderTypeChoice);
    table.setShown (alphaOptionsRow, moves && video->alphaRenderTypeChoice);
    table.setShown (doubleAlphaRow, moves && video->trackMatteSupported && ! video->alphaRenderTypeChoice);

    for (auto* heading : { &videoHeading, &soundHeading })
        table.setShown (*heading, hasSound);

    for (auto* row : { &trackRow, &soundFormatRow })
        table.setShown (*row, hasSound);
}

void KvVideoRemixerOutput::updateUIFromOutputSettings()
{
    if (output == nullptr)
        return;

    // The combo boxes and switches are set without notification. Otherwise filling them would
    // count as a choice by the user and make the preset custom.
    const auto& engine = *output->engineSettings;
    presets.setPreset (output->getPresetName());
    format.update();
    // The ids are the stored values themselves, so no table lies between them.
    fields.setSelectedId (engine._fieldOption, dontSendNotification);
    alphaType.setSelectedId (engine._shouldPremultiply ? premultiplied : straight, dontSendNotification);
    track.setSelectedId (output->getTrackOptions(), dontSendNotification);
    soundFormat.setSelectedId (engine._outputAudioFormat, dontSendNotification);
    alphaOptions.setSelectedId (video->alphaRenderType, dontSendNotification);
    animation.setToggleState (video->renderAnimation, dontSendNotification);
    alphaSeparately.setToggleState (video->renderAlphaSeparately, dontSendNotification);
    doubleAlpha.setToggleState (video->renderTrackMatte, dontSendNotification);
}

void KvVideoRemixerOutput::enableControls()
{
    // isEdited stands first in each condition below, because video and output may be null and are
    // dereferenced only after it.
    const bool isEdited = output != nullptr, hasSound = isEdited && ! video->disableAudio;

    for (auto* control : std::initializer_list<juce::Component*> { &presets, &animation, &alphaSeparately, &doubleAlpha,
                                                                   &alphaOptions, &fields })
        control->setEnabled (isEdited);

    format.setEnabled (isEdited);

    track.setEnabled (hasSound);
    // Only the one entry is switched off where the sound can't be embedded; the box itself stays
    // open for the other.
    track.setItemEnabled (kSoundInMovie, hasSound && canEmbedSound (*video, *output));
    soundFormat.setEnabled (hasSound && output->getTrackOptions() == kSoundSeparate);
    // A 24-bit format has no alpha channel, so there is nothing to premultiply.
    alphaType.setEnabled (isEdited && ! output->engineSettings->_is24Bit);
    alphaOptions.setItemEnabled (kAlphaOnly, isEdited && video->hasMatte);

    ToolTips::explainDisabled (*this, isEdited ? "The item has no sound" : "");
    ToolTips::explainDisabled (soundFormat, hasSound ? "Choose Save as Separate Track to change this" : "");
    ToolTips::explainDisabled (alphaType, isEdited ? "This format has no transparency" : "");
}

void KvVideoRemixerOutput::settingsChanged()
{
    // The name is set before the refresh, which shows it. The others are told last, when the item
    // and the panel agree.
    output->presetName = PresetChooser::custom;
    updateUIFromOutputSettings();
    enableControls();
    batchChanged();
    notifyTarget (SettingsMessage::outputFormatChanged);
}

//---- What is rendered

void KvVideoRemixerOutput::alphaOptionChosen()
{
    const auto chosen = (AlphaRenderTypes) alphaOptions.getSelectedId();

    // Choosing the same entry again changes nothing and sends no messages.
    if (chosen == 0 || chosen == video->alphaRenderType)
        return;

    video->ChangeAlphaRenderType (chosen);
    batchChanged();                                            // what is rendered is no part of the output's presets
    log ("Alpha Render Type is changed");
    notifyTarget (SettingsMessage::outputFormatChanged);
    notifyTarget (SettingsMessage::pixelAspectChanged);        // the player draws the item anew
}

void KvVideoRemixerOutput::renderSwitched (bool& isRendered)
{
    isRendered = ! isRendered;

    // The flag is flipped before the test. If all three are now off, this one was the last that
    // was on, so setting it to true restores the old state. With only the animation on, a click on
    // it brings the message and leaves it on.
    if (! video->renderAnimation && ! video->renderAlphaSeparately && ! video->renderTrackMatte)
    {
        isRendered = true;
        Utilities::showErrorMessageDialog (TzDialogNotification, "At least one render should remain selected");
    }
    else
    {
        batchChanged();
        notifyTarget (SettingsMessage::outputFormatChanged);
    }

    // Needed after a refusal as well: the button has already changed its look at the click and
    // must be set back from the flag.
    updateUIFromOutputSettings();
}

//---- Presets

bool KvVideoRemixerOutput::presetChosen (const PresetsData& preset)
{
    // The custom entry stands for the settings as they are, so it is accepted with nothing to do.
    // A stored preset of that name is loaded like any other.
    if (! preset.isStored() && preset.presetName == PresetChooser::custom)
        return true;

    // A preset that the format row refuses ends here, before anyone is told or anything is logged.
    if (! format.takePreset (preset))
        return false;

    settingsChanged();
    juce::Logger::writeToLog ("Preset with name " + preset.presetName + " and value " + preset.presetValue
                              + " is selected in output settings KtlPro");
    return true;
}

//---- What others changed

void KvVideoRemixerOutput::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (output == nullptr)
        return;

    // The sound is fitted before the switch, so that the controls are filled from the fitted
    // settings.
    if (message == SettingsMessage::sampleRateChanged)
        fitSound (*video, *output);

    switch (message)
    {
        case SettingsMessage::sampleRateChanged:
        case SettingsMessage::outputFormatChanged:
        case SettingsMessage::videoFormatChanged:    // a canvas may do without fields
        case SettingsMessage::canvasSizeChanged:
        case SettingsMessage::durationChanged:
        case SettingsMessage::audioOptionChanged:
        case SettingsMessage::soundEffectSwitched:
            updateUIFromOutputSettings();
            enableControls();
            break;

        default:
            break;
    }

    // Stands after the switch and so runs for every message, including those without a case. A
    // sound effect that is present but disabled counts as no audio.
    output->engineSettings->_hasAudio = video->hasSoundEffect && ! video->disableAudio;
}
