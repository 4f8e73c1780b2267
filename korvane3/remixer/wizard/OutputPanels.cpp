/*
 * Edits how a wizard's video item is written. A control's handler stores the choice in the output
 * settings and calls the panel's onChange; the refresh that follows runs update(), which reads the
 * settings back into the controls. Thus the settings, not the controls, hold the truth, and one
 * choice can enable or dim other rows. The rows keep references into the item, which must outlive
 * them.
 */
#include <korvane3/remixer/wizard/OutputPanels.h>
#include <korvane3/data/records/FittingOutput.h>
#include <korvane3/remixer/wizard/SoundPanels.h>

using juce::String;
using juce::dontSendNotification;

// Both casts throw std::bad_cast for an item of another kind, so these panels need a video item
// that has its two settings.
static KvVideoItemSettings& videoOf (KvBatchItemDS& item)       { return dynamic_cast<KvVideoItemSettings&> (*item.itemSettings); }
static KvVideoOutputSettings& outputOf (KvBatchItemDS& item)    { return dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings); }
static void log (const String& what, const String& value)       { juce::Logger::writeToLog ("\t " + what + "  =  " + value); }

//---- Rows

PictureFormatRows::PictureFormatRows (SettingsTable& table, KvBatchItemDS& item, std::function<void()>& onChange)
    : output (outputOf (item)), fieldsRow (table.addRow ("Field Order", { fields })), format (table)
{
    FormatRow::addFieldOrders (fields);
    format.setItem (&videoOf (item), &output);
    table.setShown (fieldsRow, ! videoOf (item).isStill);

    // The panel's onChange is captured by reference because it is still empty here: the wizard
    // assigns it after construction. A copy would stay empty.
    format.onChange = [this, &onChange]
    {
        log ("FORMAT", format.getText());
        // A format changed by hand no longer matches the preset that was chosen.
        output.presetName = PresetChooser::custom;
        onChange();
    };
    fields.onChange = [this, &onChange]
    {
        log ("FIELD", fields.getText());
        output.engineSettings->_fieldOption = (FieldOptions) fields.getSelectedId();
        output.presetName = PresetChooser::custom;
        onChange();
    };
}

void PictureFormatRows::update()
{
    fields.setSelectedId (output.engineSettings->_fieldOption, dontSendNotification);
    format.update();
}

SoundTrackRows::SoundTrackRows (SettingsTable& t, KvBatchItemDS& item, std::function<void()>& onChange)
    : table (t), video (videoOf (item)), output (outputOf (item))
{
    FormatRow::addTrackOptions (track, soundFormat);

    track.onChange = [this, &onChange]
    {
        log ("TRACK OPTION", track.getText());
        output.SetTrackOptions ((TrackOptions) track.getSelectedId());
        onChange();
    };
    soundFormat.onChange = [this, &onChange]
    {
        log ("OPTION FORMAT", soundFormat.getText());
        output.SetAudioFormat (soundFormat.getSelectedId());
        onChange();
    };
}

void SoundTrackRows::update()
{
    const bool hasSound = WizardNoisewell::getChosenSound (video) >= 0;
    // Without a sound the list shows "separate", but the stored option is left alone and returns
    // with the sound.
    track.setSelectedId (hasSound ? output.getTrackOptions() : kSoundSeparate, dontSendNotification);
    track.setItemEnabled (kSoundInMovie, canEmbedSound (video, output));
    track.setEnabled (hasSound);
    soundFormat.setSelectedId (output.getAudioFormat(), dontSendNotification);
    // The format counts only for a file of its own: with the sound in the movie the list is
    // disabled.
    soundFormat.setEnabled (hasSound && output.getTrackOptions() == kSoundSeparate);

    for (auto* row : rows)
        table.setDimmed (*row, ! hasSound);
}

//---- Panels

WzrdVideoOutputFormatComponent::WzrdVideoOutputFormatComponent (KvBatchItemDS& item, const String& nameOfLine)
    : WizardPanel ("Choose Format", "Choose the Preferred Output Settings for your " + nameOfLine), rows (table, item, onChange)
{
    const bool isStill = videoOf (item).isStill;    // all presets are for movies
    table.setShown (presetRow, ! isStill);

    // The preset row is the first one, since presetRow is declared, and so added to the table,
    // before rows.
    if (! isStill)
        foldBelowFirstRow();

    presets.onChoose = [this] (const PresetsData& preset)
    {
        // The unstored custom entry is accepted as it is, without touching the settings; a stored
        // preset of that name is still applied.
        return (! preset.isStored() && preset.presetName == PresetChooser::custom) || presetChosen (preset);
    };
    presets.onNameChange = [this] { rows.output.presetName = presets.getPreset(); };
    presets.getValue = [this] { return rows.format.getPresetValue(); };
    presets.isShown = [this] (const String& value) { return rows.format.showsPreset (value); };
    presets.getProposedName = [] { return String(); };
}

// A preset says nothing about sound here: that has a panel of its own.
bool WzrdVideoOutputFormatComponent::presetChosen (const PresetsData& preset)
{
    auto& output = rows.output;
    const auto soundFormat = output.getAudioFormat();

    if (! rows.format.takePreset (preset))
        return false;

    log ("OUTPUT_PRESET", preset.presetName);
    output.SetAudioFormat (soundFormat);
    output.presetName = preset.presetName;
    onChange();
    return true;
}

void WzrdVideoOutputFormatComponent::refresh()
{
    presets.setPreset (rows.output.getPresetName());
    rows.update();
}

TickfallTrackOptionComponent::TickfallTrackOptionComponent (KvBatchItemDS& item, const String& nameOfLine)
    : WizardPanel ("How should Noisewell be handled", "Choose the Preferred Noisewell for your " + nameOfLine), rows (table, item, onChange)
{
}

// Members are built in the order of their declaration, so each below() adds its heading just
// before the rows that belong under it. Reordering the members would reorder the panel.
OutputSetting::OutputSetting (KvBatchItemDS& item)
    : WizardPanel ("Output Settings", "Choose the preferred Output Settings for your " + item.productData->productName),
      picture (below ("Choose Video Format"), item, onChange), sound (below ("How should Noisewell be handled?"), item, onChange),
      place (below ("Save where?"), OutputPlace::Host::wizard)
{
    place.show (&item);
}

// Returns the table so that a heading can be added within a member's initialiser.
SettingsTable& OutputSetting::below (const char* heading)
{
    table.addTitle (heading);
    return table;
}

void OutputSetting::refresh()
{
    picture.update();
    sound.update();
}
