/*
 * Takes one batch item through a wizard: canvas, sound where the line has it, output and a
 * summary. The item is first brought to a possible combination of settings, so that the pages
 * start from one. The pages work on the item itself, and the rows of the summary are functions
 * instead of texts, so they read its values when they are asked. The shared pieces take any item
 * with video settings and output.
 */
#include <korvane3/products/kit/VideoWizards.h>
#include <korvane3/data/records/FittingOutput.h>
#include <korvane3/remixer/wizard/CanvasSetting.h>
#include <korvane3/remixer/wizard/OutputPanels.h>
#include <korvane3/remixer/wizard/ItemPreview.h>
#include <korvane3/remixer/wizard/SoundPanels.h>
#include <korvane3/remixer/wizard/ItemWizard.h>
#include <kit/ProductNumbers.h>
#include <motionstage/maths/NumberText.h>

using juce::String;

// A cast to a reference throws std::bad_cast for an item of another kind, so this and outputOf are
// for video items only.
static KvVideoItemSettings& videoOf (const KvBatchItemDS& item)       { return dynamic_cast<KvVideoItemSettings&> (*item.itemSettings); }

static KvVideoOutputSettings& outputOf (const KvBatchItemDS& item)
{
    return dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings);
}

static constexpr auto summaryTitle = "Settings Summary", summaryHeader = "Settings Summary and Help note";

void dropImpossibleOutput (KvBatchItemDS& item)
{
    auto& output = outputOf (item);

    // A still canvas can't stay with QuickTime. It becomes PNG without fields, and the preset is
    // marked as custom, since its name no longer fits the format.
    if (videoOf (item).isStill && output.outputFormat == kFormatQuickTime)
    {
        output.setFormat (kFormatPng);
        output.presetName = PresetChooser::custom;
        output.engineSettings->_fieldOption = NoField;
    }

    // These two run for each item, after the format is settled.
    dropFields (item);
    fitSound (videoOf (item), output);
}

//---- Summaries

String getStringForOutputFormat (outputFormat format)
{
    static const juce::StringArray formats { "QuickTime", "AVI", "AVI (Type 2)", "WMV", "RTV", "PNG", "JPEG", "TARGA", "TIFF", "PSD", "BMP",
                                             "LayeredPSD" };
    // The names have to stand in the order of the enum, counted from kFormatQuickTime. An index
    // outside the list gives an empty string.
    return formats[format - kFormatQuickTime];
}

void addPictureRows (SettingSummary& summary, const KvBatchItemDS& item, const char* captionOfFields)
{
    static const juce::StringArray fields { "None (Progressive)", "Upper (Odd)", "Lower (Even)" };
    // The rows are called after this function has returned. They refer to parts of the item, so
    // its composition and output settings must stay in place until the summary is done.
    const auto& c = *videoOf (item).composition;
    const auto& output = outputOf (item);

    summary.addHeading ("Video");
    summary.addRow ("Canvas Size",   [&] { return String (c.width) + " X " + String (c.height); });
    summary.addRow ("Frame Rate",    [&] { return NumberText::of (c.fps); });
    // NoField gives index 0 and thus None (Progressive); the next two values give Upper and Lower.
    summary.addRow (captionOfFields, [&] { return fields[output.engineSettings->_fieldOption - NoField]; });
    summary.addRow ("Format",        [&] { return getStringForOutputFormat (output.outputFormat); });
}

void addSoundRows (SettingSummary& summary, const KvBatchItemDS& item, const char* captionOfTrack, bool namesFormatOfEmbeddedSound)
{
    const auto& video = videoOf (item);
    const auto& output = outputOf (item);

    // Wraps each value so that the row is empty while no sound is chosen, which getChosenSound
    // tells by a number below 0. The function is copied into the row, as the parameter is gone by
    // then.
    const auto add = [&] (const char* caption, std::function<String()> value)
    {
        summary.addRow (caption, [&video, value] { return WizardNoisewell::getChosenSound (video) >= 0 ? value() : String(); });
    };

    add (captionOfTrack, [&] { return output.getTrackOptions() == kSoundInMovie ? "Embed with Video" : "Save As Separate Track"; });
    // A whole-number division: 48000 gives 48 KHz, and 44100 gives 44 KHz.
    add ("Sample Rate",  [&] { return String (video.audioSampleRate / 1000) + " KHz"; });
    add ("Bit Depth",    [&] { return String (video.audioBitsPerChannel) + " bits"; });
    add ("Channels",     [&] { return video.audioNumChannels == 1 ? "Mono" : "Stereo"; });
    add ("Format",       [&output, namesFormatOfEmbeddedSound]
    {
        // Embedded sound has a format of its own only for callers that ask for it. Whatever isn't
        // aiff is named wav.
        return output.getTrackOptions() == kSoundInMovie && ! namesFormatOfEmbeddedSound ? ""
             : output.getAudioFormat() == kFormatAiff ? "aiff" : "wav";
    });
}

//---- Wizards

void runSwoopetsWizard (KvBatchItemDS& item)
{
    auto& video = videoOf (item);
    const auto& data = *item.productData;
    // choosesSound decides about the sound page, the track options and the audio rows alike, so
    // that the summary shows no choice that the pages didn't offer.
    const bool isElement = data.productType == kKinetiles, choosesSound = data.productType == kSwoopetsHD && video.hasSoundEffect;

    dropImpossibleOutput (item);

    constexpr int chequered = 1;
    ItemWizard wizard (item, data.productName,
                       std::make_unique<PreviewComponent> (item, std::vector<PreviewComponent::Background> { { "Checkerboard", chequered,
                                                                                                               true } }, chequered));

    wizard.addPage ("Select the Canvas dimensions for " + data.productName);
    wizard.add<CanvasSetting> (item, data.productDisplayName, isElement);

    if (choosesSound)
    {
        wizard.addPage ("Choose Noisewell for your " + data.productName);
        wizard.add<WizardNoisewell> (item);
        wizard.add<AudioSetting> (item);
    }

    wizard.addPage ("Set the output settings for " + data.productName);
    wizard.add<WzrdVideoOutputFormatComponent> (item, data.productDisplayName);

    if (choosesSound)
        wizard.add<TickfallTrackOptionComponent> (item, data.productDisplayName);

    wizard.add<OutPutSettingsSaveLocation> (item);

    auto summary = std::make_unique<SettingSummary> (summaryTitle, "Set these settings as Default for ", data.productName);
    addPictureRows (*summary, item, "Field");
    summary->addRow ("Scale Type", [&]
    {
        // The fit is kept with layer 0. A layer without such data gives an empty row.
        const auto* fit = LayerUserData::of (*video.composition->GetLayerAt (0));
        return fit != nullptr ? fit->transformationPresetName : String();
    });
    summary->addRow ("Location",   [&] { return item.outputSettings->saveLocation; });

    if (choosesSound)
    {
        summary->addHeading ("Audio");
        summary->addRow ("Noisewell", [&] { return WizardNoisewell::getChosenSound (video) >= 0 ? "NWX" : "NONE"; });
        addSoundRows (*summary, item, "Track Options", true);
    }

    wizard.run (summaryHeader, std::move (summary));
}

void runSlidewispsWizard (KvBatchItemDS& item)
{
    enum { chequered = 1, nothing, pictures };
    auto& video = videoOf (item);

    // Makes the function that a background applies to the composition. Layer 0 is left alone, and
    // layer 1 needs matte support besides areShown. With four layers, no matte support and
    // areShown true, layers 2 and 3 are visible and layer 1 is hidden. areShown is copied, since
    // the function outlives this call.
    const auto references = [&video] (bool areShown)
    {
        return [&video, areShown] (Composition& c)
        {
            for (int i = 1; i < c.GetAllLayers().size(); ++i)
                c.GetLayerAt (i)->visible = areShown && (i > 1 || video.trackMatteSupported);
        };
    };

    dropImpossibleOutput (item);

    // Only the image reference shows the further layers; the other two backgrounds hide them.
    std::vector<PreviewComponent::Background> backgrounds { { "Checkerboard", chequered, true, references (false) },
                                                            { "Image Reference", pictures, false, references (true) },
                                                            { "None ", nothing, false, references (false) } };
    ItemWizard wizard (item, item.productData->productName,
                       std::make_unique<PreviewComponent> (item, std::move (backgrounds), pictures, true),
                       "Slidewisps Wizard");

    wizard.addPage ("Select the canvas settings for the Slidewisp");
    wizard.add<CanvasSetting> (item, "Slidewisp");
    wizard.addPage ("Choose Noisewell for your Slidewisp");
    wizard.add<WizardNoisewell> (item);
    wizard.add<AudioSetting> (item);
    wizard.addPage ("Set the output settings for Slidewisp");
    wizard.add<OutputSetting> (item);

    auto summary = std::make_unique<SettingSummary> (summaryTitle, "Save these settings as Default for",
                                                     item.productData->getCategoryID() == "HD" ? "Slidewisps HD" : "Slidewisps SD");
    addPictureRows (*summary, item, "Field Order");
    summary->addHeading ("Audio");
    summary->addRow ("Noisewell", [&]
    {
        const int chosen = WizardNoisewell::getChosenSound (video);
        // The chosen sound counts from 0 and its name from 1, so 0 is shown as NWX 1.
        return chosen >= 0 ? "NWX " + String (chosen + 1) : String ("None");
    });
    addSoundRows (*summary, item, "Audio Track", false);
    wizard.run (summaryHeader, std::move (summary));
}
