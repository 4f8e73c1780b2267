/*
 * Offers the file formats that suit the item, writes the chosen one into its output settings and
 * converts those settings to and from preset text. setItem fills the box and has to come before
 * the rest, since most methods use video and output directly. A choice by the user runs through
 * setFormat, which carries over fields and sound, and then reports through onChange. Presets take
 * the same setFormat, but the caller has to do the reporting and the updating of the row.
 */
#include <korvane3/remixer/panels/FormatRow.h>
#include <korvane3/data/records/FittingOutput.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;

FormatRow::FormatRow (SettingsTable& table)
{
    options.setImages ({ "movie_settings_nor.png"_skin, "movie_settings_over.png"_skin });
    options.setTooltip ("Format Options");
    options.setClickingTogglesState (false);
    options.onClick = [this]
    {
        if (output != nullptr)
            chooseOptions();
    };

    // A box tells a choice later, when the item may be gone.
    box.onChange = [this]
    {
        if (output == nullptr || box.getSelectedId() == 0)
            return;

        setFormat ((outputFormat) box.getSelectedId());
        juce::Logger::writeToLog ("Output format is changed");
        changed();
    };

    table.addRow ("Format", { box, { options, 16 } });
}

void FormatRow::setItem (const KvVideoItemSettings* newVideo, KvVideoOutputSettings* newOutput)
{
    video = newVideo;
    output = newOutput;

    if (output == nullptr)
        return;

    // A still can't be a movie, so another kind of output is turned into PNG without fields before
    // the box is filled.
    if (video->isStill && output->engineSettings->_outputFormat != OutputFormatImageSequence)
    {
        output->setFormat (kFormatPng);
        output->engineSettings->_fieldOption = NoField;
    }

    // The entries have to exist before update can select one of them.
    fill();
    update();
}

void FormatRow::fill()
{
    static constexpr const char* stills[] { "PNG", "JPEG", "Targa", "TIFF", "Photoshop", "BMP" };
    box.clear (juce::dontSendNotification);

    if (! video->isStill)
    {
        box.addItem ("QuickTime Movie", kFormatQuickTime);
        box.addSeparator();
    }

    // Numbers are given out one after another from kFormatPng, so the names must stand in the
    // order of the format values. A moving item gets the same numbers, with Sequence after the
    // name.
    for (int id = kFormatPng; auto* name : stills)
        box.addItem (video->isStill ? String (name) : name + String (" Sequence"), id++);
}

void FormatRow::rename (outputFormat format, const char* name)
{
    const int shown = box.getSelectedId();
    // The new name lasts until the next setItem, which fills the box afresh.
    box.changeItemText (format, name);
    box.setSelectedId (shown, juce::dontSendNotification);    // or it would go on showing the old name
}

void FormatRow::update()
{
    const bool isOpaque = output->outputFormat == kFormatJpeg || output->outputFormat == kFormatBmp;
    box.setSelectedId (output->outputFormat, juce::dontSendNotification);
    box.setTooltip (isOpaque ? "This format has no transparency: the picture is written on black."
                    : video->isStill && ! hasMatte ? "The picture itself carries its transparency: it needs no matte beside it." : "");
}

void FormatRow::setEnabled (bool enabled)
{
    box.setEnabled (enabled);
    options.setEnabled (enabled);
}

void FormatRow::changed()
{
    if (onChange != nullptr)
        onChange();
}

// What both kinds of formats have stays as the user chose it.
void FormatRow::setFormat (outputFormat format)
{
    // The copy is needed because chooseFormat changes the settings. It also decides the kind of
    // alpha: if the old format was opaque, its premultiplied flag was forced and says nothing
    // about the user's choice, so the new format's own value is used instead.
    const auto old = output->engineSettings->CreateCopy();
    output->chooseFormat (format);
    output->myListId = 0;

    auto& engine = *output->engineSettings;
    engine._fieldOption = old->_fieldOption;
    engine._hasAudio = old->_hasAudio;
    engine._outputAudioFormat = old->_outputAudioFormat;
    engine._separateAudio = old->_separateAudio;

    // Without an alpha channel the picture lies on black. A still has no other control for it.
    engine._shouldPremultiply = engine._is24Bit || ((old->_is24Bit ? engine : *old)._shouldPremultiply && ! video->isStill);
    // This comes last, as it has to fit the sound settings that were just carried over.
    fitSound (*video, *output);
}

void FormatRow::chooseOptions()
{
    auto& engine = *output->engineSettings;
    // The dialog starts from the rate and size of the canvas, whatever the settings held before.
    engine._fps = (float) video->composition->fps;
    engine._outputWidth = video->composition->width;
    engine._outputHeight = video->composition->height;

    // Remembered because the dialog can change it. Going from opaque to a format with alpha drops
    // the premultiplied flag, which was only there because the picture lay on black.
    const bool wasOpaque = engine._is24Bit;
    // The panel may go away while the dialog is open. The box is a member, so its pointer becomes
    // null together with this object, and it must be tested before output is read.
    const juce::Component::SafePointer<juce::Component> alive (&box);

    if (! engine.DoUserDialog() || alive == nullptr || output == nullptr)
        return;

    // Stills have no other control for it.
    engine._shouldPremultiply = engine._is24Bit || (engine._shouldPremultiply && ! wasOpaque && ! video->isStill);
    changed();
}

//---- What stands beside the format

void FormatRow::addFieldOrders (juce::ComboBox& fields)
{
    fields.addItem ("Upper (Odd)", UpperField);
    fields.addItem ("Lower (Even)", LowerField);
    fields.addSeparator();
    fields.addItem ("None (Progressive)", NoField);
}

void FormatRow::addTrackOptions (juce::ComboBox& track, juce::ComboBox& soundFormat)
{
    track.addItem ("Embed with Video", kSoundInMovie);
    track.addItem ("Save as Separate Track", kSoundSeparate);
    soundFormat.addItem ("wav", kFormatWav);
    soundFormat.addItem ("aiff", kFormatAiff);
}

//---- Presets

static constexpr int straight = 1, premultiplied = 2;

// Three numbers and the writer's own text, separated by commas: "1,2,5,abc" is field order 1,
// premultiplied, format 5 and the writer's text "abc". OutputPreset reads them in the same order.
String FormatRow::getPresetValue() const
{
    const auto& engine = *output->engineSettings;
    return String (engine._fieldOption) + "," + String (engine._shouldPremultiply ? premultiplied : straight) + ","
             + String (output->outputFormat) + "," + engine.SaveSettingsAsStr();
}

namespace
{
    struct OutputPreset
    {
        explicit OutputPreset (const String& value) : engine (value)
        {
            // Each pass reads the number in front and cuts it off with its comma. From "1,2,5,a,b"
            // this leaves "a,b" in engine, so the writer's text may have commas of its own.
            // Missing numbers become 0.
            for (int* part : { &fieldOrder, &alpha, &format })
            {
                *part = engine.getIntValue();
                engine = engine.fromFirstOccurrenceOf (",", false, false).trimStart();
            }
        }

        String engine;
        int fieldOrder = 0, alpha = 0, format = 0;
    };
}

// The text of a preset has the sound of the clip that it was saved from.
void FormatRow::keepSound (OutputSettings& loaded, const OutputSettings& before)
{
    loaded._hasAudio = before._hasAudio;
    loaded._separateAudio = before._separateAudio;
    loaded._outputAudioFormat = before._outputAudioFormat;
}

bool FormatRow::takePreset (const PresetsData& preset)
{
    const OutputPreset values (preset.presetValue);

    // Tested before anything is written, so a refused preset leaves the item as it was.
    if (! offers (values.format))
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "The preset \"" + preset.presetName + "\" can't be used.");
        return false;
    }

    setFormat ((outputFormat) values.format);
    auto& engine = *output->engineSettings;
    // Taken after setFormat, so that the sound put back below is the one already fitted to the new
    // format.
    const auto before = engine.CreateCopy();
    engine.LoadSettingsFromStr (values.engine);
    keepSound (engine, *before);
    // A canvas that can't have fields gets none, whatever the preset says; otherwise the number is
    // kept within the known orders.
    engine._fieldOption = canHaveFields (*video->composition)
                              ? (FieldOptions) juce::jlimit<int> (NoField, LowerField, values.fieldOrder) : NoField;
    // Set after loading, so the number in front of the text decides and not the text.
    engine._shouldPremultiply = values.alpha == premultiplied;
    return true;
}

void FormatRow::keepWhatRendersSet (OutputSettings& loaded, const OutputSettings& before)
{
    loaded._outputFileName = before._outputFileName;
    loaded._outputWidth = before._outputWidth;
    loaded._outputHeight = before._outputHeight;
    loaded._totalFrames = before._totalFrames;
    loaded._fps = before._fps;
}

bool FormatRow::showsPreset (const String& value) const
{
    if (output == nullptr)
        return false;

    const OutputPreset values (value);
    const auto& engine = *output->engineSettings;
    // Loads a text into a copy and writes it out again, with size, rate, fields and sound taken
    // from the item. Both sides of the comparison go through this, so they differ only in what a
    // preset sets, and the item stays untouched.
    const auto textWith = [&] (const String& written)
    {
        const auto copy = engine.CreateCopy();
        copy->LoadSettingsFromStr (written);
        keepWhatRendersSet (*copy, engine);
        copy->_fieldOption = engine._fieldOption;
        keepSound (*copy, engine);
        return copy->SaveSettingsAsStr();
    };

    // The format is compared first, so the text of another format is never loaded into these
    // settings.
    return values.format == output->outputFormat && (values.alpha == premultiplied) == engine._shouldPremultiply
             && (values.fieldOrder == engine._fieldOption || engine._fieldOption == NoField)     // some canvases have no fields
             && textWith (values.engine) == textWith (engine.SaveSettingsAsStr());
}
