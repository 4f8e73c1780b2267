/*
 * Edits how a video or still item is written: fields, alpha, format, sound track and which renders
 * are made. setItemBatchData takes the item, fills the format list, shows the rows that suit it
 * and loads the controls. User choices go into output or its engineSettings and mostly end in
 * settingsChanged, which drops the preset's name, refreshes the panel and tells the target. The
 * render switches skip that step, as they belong to the item and not to a preset. video and output
 * are set together, so a non-null output means that both can be used.
 */
#include <korvane3/remixer/panels/KvVideoRemixerOutput.h>
#include <korvane3/data/KvBatchItemDS.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/remixer/KvSettingsView.h>
#include <kit/dialogs/MessageDialog.h>

using juce::String;
using juce::dontSendNotification;

static void log (const char* line)    { juce::Logger::writeToLog (line); }

// Numbering starts at 1 because a JUCE box uses 0 for no selection. The numbers are also written
// into presets, so they must not change.
enum AlphaTypes { straight = 1, premultiplied = 2 };

//---- Controls

KvVideoRemixerOutput::KvVideoRemixerOutput()
{
    table.onHeightChange = [this] { KvSettingsView::layOutAround (*this); };
    addAndMakeVisible (table);

    // The number of an entry is the value that it stands for.
    const auto fill = [] (juce::ComboBox& box, std::initializer_list<std::pair<const char*, int>> entries)
    {
        // A null text makes a separator, and its number is ignored.
        for (auto& [text, value] : entries)
            if (text != nullptr)
                box.addItem (text, value);
            else
                box.addSeparator();
    };

    fill (alphaOptions, { { "Render Embedded Alpha", kAlphaEmbedded }, { "Render Alpha Separately", kAlphaSeparate },
                          { "Render Without Alpha ", kNoAlpha }, { "Render Only Alpha Channel", kAlphaOnly } });
    fill (fields, { { "Upper (Odd)", UpperField }, { "Lower (Even)", LowerField }, { nullptr, 0 }, { "None (Progressive)", NoField } });
    fill (alphaType, { { "Straight", straight }, { "Pre-multiplied", premultiplied } });
    fill (track, { { "Embed with Video", kSoundInMovie }, { "Save as Separate Track", kSoundSeparate } });
    fill (soundFormat, { { "wav", OutputFormatWAV }, { "aiff", OutputFormatAIFF } });

    formatOptions.setImages ({ "movie_settings_nor.png"_skin, "movie_settings_over.png"_skin });
    formatOptions.setTooltip ("Format Options");
    formatOptions.setClickingTogglesState (false);
    bindControls();
    enableControls();
}

void KvVideoRemixerOutput::bindControls()
{
    // Boxes tell a choice later, when the item may be gone.
    const auto whileEditing = [this] (auto act) { return [this, act] { if (output != nullptr) act(); }; };
    // The wrapper looks at output when the callback runs, not when it is bound, so one binding
    // serves every later item.
    const auto onChoice = [&] (juce::ComboBox& box, auto act)
    {
        box.onChange = whileEditing ([this, &box, act]
        {
            // Zero means that nothing is selected, for instance after the list was cleared.
            if (const int chosen = box.getSelectedId())
            {
                act (chosen);
                // Runs after act, because it reloads the controls from the settings that act has
                // just changed.
                settingsChanged();
            }
        });
    };

    onChoice (fields, [this] (int chosen)
    {
        output->engineSettings->_fieldOption = (FieldOptions) chosen;
        log ("Field options are changed");
    });
    onChoice (format, [this] (int chosen)
    {
        setFormat ((outputFormat) chosen);
        log ("Output format is changed");
    });
    onChoice (alphaType, [this] (int chosen)
    {
        output->engineSettings->_shouldPremultiply = chosen == premultiplied;
        log ("Alpha type is changed");
    });
    onChoice (track, [this] (int chosen)
    {
        output->SetTrackOptions ((TrackOptions) chosen);
        log (chosen == kSoundInMovie ? "Embed with Video track option is selected" : "Save as Separate Track option is selected");
    });
    onChoice (soundFormat, [this] (int chosen)
    {
        // The sound format is kept twice, in output and in its engine settings, and both must
        // agree.
        output->audioFormat = (outputFormat) chosen;
        output->engineSettings->_outputAudioFormat = (AudioOutputFormat) chosen;
        log (chosen == OutputFormatWAV ? "Audio format is set to wav" : "Audio format is set to Aiff");
    });

    alphaOptions.onChange = whileEditing ([this] { alphaOptionChosen(); });
    formatOptions.onClick = whileEditing ([this] { chooseFormatOptions(); });
    // renderSwitched gets the flag itself by reference, so it can switch it and also put it back.
    animation.onClick = whileEditing ([this] { renderSwitched (video->renderAnimation); });
    alphaSeparately.onClick = whileEditing ([this] { renderSwitched (video->renderAlphaSeparately); });
    doubleAlpha.onClick = whileEditing ([this] { renderSwitched (video->renderTrackMatte); });

    presets.onChoose = [this] (const PresetsData& preset) { return output != nullptr && presetChosen (preset); };
    presets.getValue = [this] { return getPresetValue(); };
    presets.getProposedName = [this] { return "Custom-" + format.getText(); };
    // Stores only the name; the settings of a preset come in through onChoose.
    presets.onNameChange = whileEditing ([this]
    {
        output->presetName = presets.getPreset();
        KvStateManager::getInstance()->setBatchAltered (true);
    });
}

// Photo objects are single pictures.
void KvVideoRemixerOutput::fillFormats()
{
    static constexpr const char* stills[] { "PNG", "JPEG", "Targa", "TIFF", "Photoshop", "BMP" };
    format.clear (dontSendNotification);

    if (! video->isStill)
    {
        format.addItem ("QuickTime Movie", kFormatQuickTime);
        format.addSeparator();
    }

    // The ids count up from kFormatPng, so the names must stay in the order of the outputFormat
    // values: TIFF, the fourth, gets kFormatPng + 3.
    for (int id = kFormatPng; auto* name : stills)
        format.addItem (video->isStill ? String (name) : name + String (" Sequence"), id++);
}

//---- The item

void KvVideoRemixerOutput::setItemBatchData (KvBatchItemDS* item)
{
    video = item != nullptr ? dynamic_cast<KvVideoItemSettings*> (item->itemSettings.get()) : nullptr;
    // Looked up only if the item is a video item, so output is never set without video.
    output = video != nullptr ? dynamic_cast<KvVideoOutputSettings*> (item->outputSettings.get()) : nullptr;
    outputSettings = output;
    place.show (item);

    if (output != nullptr)
    {
        // A still can't be written as a movie, so such a setting becomes PNG without fields before
        // the list is filled.
        if (video->isStill && output->engineSettings->_outputFormat != OutputFormatImageSequence)
        {
            output->setFormat (kFormatPng);
            output->engineSettings->_fieldOption = NoField;
        }

        // The format list has to exist before updateUIFromOutputSettings selects an entry in it.
        fillFormats();
        showRows();
        updateUIFromOutputSettings();
    }

    enableControls();
}

void KvVideoRemixerOutput::showRows()
{
    // A still hides all rows handled here.
    const bool moves = ! video->isStill, hasSound = moves && video->hasSoundEffect;

    for (auto* row : { &presetRow, &fieldsRow, &alphaTypeRow })
        table.setShown (*row, moves);

    table.setShown (animationRow, moves && video->renderAnimationShown);
    // The item offers either the plain switch or the box with four alpha choices, never both.
    table.setShown (alphaSeparatelyRow, moves && ! video->alphaRenderTypeChoice);
    table.setShown (alphaOptionsRow, moves && video->alphaRenderTypeChoice);
    table.setShown (doubleAlphaRow, moves && video->trackMatteSupported);

    for (auto* heading : { &videoHeading, &soundHeading })
        table.setShown (*heading, hasSound);

    for (auto* row : { &trackRow, &soundFormatRow })
        table.setShown (*row, hasSound);
}

void KvVideoRemixerOutput::updateUIFromOutputSettings()
{
    if (output == nullptr)
        return;

    const auto& engine = *output->engineSettings;
    presets.setPreset (output->getPresetName());
    format.setSelectedId (output->outputFormat, dontSendNotification);
    fields.setSelectedId (engine._fieldOption, dontSendNotification);
    alphaType.setSelectedId (engine._shouldPremultiply ? premultiplied : straight, dontSendNotification);
    track.setSelectedId (output->getTrackOptions(), dontSendNotification);
    soundFormat.setSelectedId (engine._outputAudioFormat, dontSendNotification);
    alphaOptions.setSelectedId (video->alphaRenderType, dontSendNotification);
    animation.setToggleState (video->renderAnimation, dontSendNotification);
    alphaSeparately.setToggleState (video->renderAlphaSeparately, dontSendNotification);
    doubleAlpha.setToggleState (video->renderTrackMatte, dontSendNotification);
}

// Sequences have no place for sound, and movies none for the highest rate.
bool KvVideoRemixerOutput::canEmbedSound() const
{
    // Callers must have an output. At 96000 even a QuickTime movie gets its sound as a separate
    // track.
    return output->engineSettings->_outputFormat != OutputFormatImageSequence && video->audioSampleRate != 96000;
}

void KvVideoRemixerOutput::enableControls()
{
    // hasSound implies an output, so the conditions below may read it after testing hasSound.
    const bool isEdited = output != nullptr, hasSound = isEdited && ! video->disableAudio;

    for (auto* control : std::initializer_list<juce::Component*> { &presets, &animation, &alphaSeparately, &doubleAlpha, &alphaOptions, &fields,
                                                                   &format, &formatOptions })
        control->setEnabled (isEdited);

    track.setEnabled (hasSound);
    track.setItemEnabled (kSoundInMovie, hasSound && canEmbedSound());
    soundFormat.setEnabled (hasSound && output->getTrackOptions() == kSoundSeparate);
    // With 24 bits there is no alpha channel, hence no kind of alpha to choose.
    alphaType.setEnabled (isEdited && ! output->engineSettings->_is24Bit);
    alphaOptions.setItemEnabled (kAlphaOnly, isEdited && video->trackMatteSupported);
}

void KvVideoRemixerOutput::settingsChanged()
{
    // Any single change makes the settings differ from the preset, so the item is marked as custom
    // first and the refresh below shows that name.
    output->presetName = PresetChooser::custom;
    updateUIFromOutputSettings();
    enableControls();
    KvStateManager::getInstance()->setBatchAltered (true);
    notifyTarget (SettingsMessage::outputFormatChanged);
}

//---- Format

// What both kinds of formats have stays as the user chose it.
void KvVideoRemixerOutput::setFormat (outputFormat newFormat)
{
    // The copy is taken before setFormat and engine is looked up after it, so the code works
    // whether setFormat changes the settings or replaces them.
    const auto old = output->engineSettings->CreateCopy();
    output->setFormat (newFormat);

    auto& engine = *output->engineSettings;
    engine._fieldOption = old->_fieldOption;
    engine._hasAudio = old->_hasAudio;
    engine._outputAudioFormat = old->_outputAudioFormat;
    // Going from a movie with embedded sound to a PNG sequence turns this on. Going back leaves it
    // on, since the old value is kept.
    engine._separateAudio = old->_separateAudio || ! canEmbedSound();
    engine._shouldPremultiply = engine._is24Bit;        // without an alpha channel the picture lies on black
}

void KvVideoRemixerOutput::chooseFormatOptions()
{
    auto& engine = *output->engineSettings;
    // The format dialog works with the rate and size of the composition, so they are copied over
    // each time before it opens.
    engine._fps = (float) video->composition->fps;
    engine._outputWidth = video->composition->width;
    engine._outputHeight = video->composition->height;

    const juce::Component::SafePointer<juce::Component> alive (this);

    // The panel may be deleted or lose its item while the dialog is open. alive is tested before
    // output, because output is a member of the panel.
    if (! engine.DoUserDialog() || alive == nullptr || output == nullptr)
        return;

    // A format without alpha forces premultiplied; otherwise the dialog's own answer stands.
    engine._shouldPremultiply = engine._shouldPremultiply || engine._is24Bit;
    settingsChanged();
}

//---- What is rendered

void KvVideoRemixerOutput::alphaOptionChosen()
{
    const auto chosen = (AlphaRenderTypes) alphaOptions.getSelectedId();

    // Choosing the current type again must not mark the item as custom or redraw it.
    if (chosen == 0 || chosen == video->alphaRenderType)
        return;

    video->ChangeAlphaRenderType (chosen);
    settingsChanged();
    log ("Alpha Render Type is changed");
    notifyTarget (SettingsMessage::pixelAspectChanged);        // the player draws the item anew
}

void KvVideoRemixerOutput::renderSwitched (bool& isRendered)
{
    // Switched first and tested afterwards: if this was the last of the three renders, all are now
    // off and it is put back on.
    isRendered = ! isRendered;

    if (! video->renderAnimation && ! video->renderAlphaSeparately && ! video->renderTrackMatte)
    {
        isRendered = true;
        Utilities::showErrorMessageDialog (TzDialogNotification, "At least one render should remain selected");
    }
    else
        KvStateManager::getInstance()->setBatchAltered (true);

    // Also needed after a refusal, so that the button shows the flag that was kept.
    updateUIFromOutputSettings();
}

//---- Presets: fields, kind of alpha, format, and the settings of its writer

String KvVideoRemixerOutput::getPresetValue() const
{
    const auto& engine = *output->engineSettings;
    // The writer's settings come last because presetChosen cuts off three numbers and hands over
    // all the rest, commas included. Premultiplied alpha is written as 2, straight as 1.
    return String (engine._fieldOption) + "," + String (engine._shouldPremultiply ? premultiplied : straight) + ","
             + String (output->outputFormat) + "," + engine.SaveSettingsAsStr();
}

bool KvVideoRemixerOutput::presetChosen (const PresetsData& preset)
{
    // Custom stands for the settings as they are, so there is nothing to load.
    if (preset.presetName == PresetChooser::custom)
        return true;

    auto rest = preset.presetValue;
    // Takes the number before the next comma and shortens rest: from "0,2,5,abc" come 0, 2 and 5,
    // and "abc" is left. A missing number reads as 0.
    const auto next = [&]
    {
        const int value = rest.getIntValue();
        rest = rest.fromFirstOccurrenceOf (",", false, false).trimStart();
        return value;
    };
    // The declarations run from left to right, which matches the order that getPresetValue writes.
    const int fieldOrder = next(), alpha = next(), newFormat = next();

    // Only formats in the list of this item are accepted, so a still refuses a movie preset.
    // Nothing has been changed at this point.
    if (format.indexOfItemId (newFormat) < 0)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "The preset \"" + preset.presetName + "\" can't be used.");
        return false;
    }

    // setFormat carries over the user's old fields and alpha setting, so the preset's values have
    // to be written after it.
    setFormat ((outputFormat) newFormat);
    auto& engine = *output->engineSettings;
    engine.LoadSettingsFromStr (rest);
    engine._fieldOption = (FieldOptions) juce::jlimit<int> (NoField, LowerField, fieldOrder);
    engine._shouldPremultiply = alpha == premultiplied;
    // A preset may ask for embedded sound where the format or the item's sample rate can't have
    // it.
    engine._separateAudio = engine._separateAudio || ! canEmbedSound();
    output->audioFormat = (outputFormat) engine._outputAudioFormat;

    // This stores the name custom; the preset's own name reaches the item through onNameChange.
    settingsChanged();
    juce::Logger::writeToLog ("Preset with name " + preset.presetName + " and value " + preset.presetValue + " is selected in output settings KtlPro");
    return true;
}

//---- What others changed

void KvVideoRemixerOutput::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (output == nullptr)
        return;

    // A change to 96000 moves embedded sound to a separate track. A later change to 48000 does not
    // move it back.
    if (message == SettingsMessage::sampleRateChanged)
        output->SetTrackOptions (canEmbedSound() ? output->getTrackOptions() : kSoundSeparate);

    switch (message)
    {
        case SettingsMessage::sampleRateChanged:
        case SettingsMessage::outputFormatChanged:
        case SettingsMessage::durationChanged:
        case SettingsMessage::audioOptionChanged:
        case SettingsMessage::soundEffectSwitched:
            updateUIFromOutputSettings();
            enableControls();
            break;

        default:
            break;
    }
}
