/*
 * Saves and loads the canvas, output and sound of a video item as one XML preset, and keeps the
 * chooser's name in step with the item. AllSettings does the reading and writing, with one branch
 * for pictures that have layered values and another for all other video items. Loading checks most
 * values and leaves the item's own where a stored one can't be used, then refits the layers.
 * tellOfLoaded informs the panels under the isLoading flag, because their answers would otherwise
 * count as edits by the user.
 */
#include <korvane3/remixer/panels/VideoSettingsPreset.h>
#include <korvane3/batch/KeptByLists.h>
#include <korvane3/data/records/FittingOutput.h>
#include <korvane3/data/records/LargestCanvas.h>
#include <korvane3/data/records/LayeredImageValues.h>
#include <korvane3/data/records/RenderedParts.h>
#include <korvane3/remixer/panels/CanvasRows.h>
#include <korvane3/remixer/panels/FormatRow.h>
#include <markupscan/ForeignXml.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;
using juce::XmlElement;

KvGlobalVideoSettingsComp::KvGlobalVideoSettingsComp() : GlobalSettingsRow ("Video Settings")
{
    presets.onSaved = [this] { tellWhatPresetsLack(); };
}

// The entry of the menu "File" has the same name as this one's.
void KvGlobalVideoSettingsComp::tellWhatPresetsLack() const
{
    // A scale counts as the user's only if it differs from the one that automatic fitting gives.
    // Layers without user data, at their actual size or with a scale of 1 have nothing to lose.
    const auto isScaled = [this] (const Layer& layer)
    {
        const auto* fit = LayerUserData::of (layer);
        const auto& scale = layer.transformation.scale.value;

        if (fit == nullptr || fit->scaleType != kActualSize || scale == Vector3<double> { 1, 1, 1 })
            return false;

        // Fitting changes the layer it is given, so it is done on a copy and the item's layer
        // keeps its scale.
        Layer fitted (layer);    // as elements are from the beginning
        fitted.SetSourceId (layer.GetSourceId());
        video->ScaleComposition (fitted, kAutoFitToCanvas);
        return scale != fitted.transformation.scale.value;
    };

    const auto isChanged = [&] (const Layer* layer)
    {
        // A layer is unchanged with no effects, rotation 0, opacity 100, position at the origin
        // and a scale that isScaled doesn't report.
        const auto& place = layer->transformation;
        return ! layer->GetAllEffects().isEmpty() || place.rotationZ.value != 0 || place.opacity.value != 100 || isScaled (*layer)
            || place.position.value != Vector3<double>();
    };

    // A flipType other than 1 is enough without looking at the layers. However many layers are
    // changed, there is one message.
    if (video != nullptr && (video->flipType != 1 || std::ranges::any_of (video->composition->GetAllLayers(), isChanged)))
        Utilities::showErrorMessageDialog (InfoDialog, "The preset has the canvas, the format and the sound, but neither the effects nor the "
                                                       "transformation. \"Save Settings...\" in the menu \"File\" keeps those, too.");

    if (item != nullptr)
        tellWhatOnlyListsKeep (*item, GivenBy::preset);
}

void KvGlobalVideoSettingsComp::setItemBatchData (KvBatchItemDS* newItem)
{
    KvVideoOutputSettings* output = nullptr;
    // The output stays local, since save and load find it in the item they are given. The member
    // video is used below only if take succeeded.
    const bool isEdited = take (newItem, video, output);
    presets.setEnabled (isEdited);

    if (isEdited)
    {
        // This is the same test as for AllSettings::picture, so the type in the chooser agrees
        // with the element that save writes and load looks for.
        presets.setType (dynamic_cast<LayeredImageValues*> (video) != nullptr ? "Graphic Settings" : "Video Settings");
        presets.setPreset (video->globalVideoSettings);
    }
}

void KvGlobalVideoSettingsComp::rememberPreset (const String& name)    { video->globalVideoSettings = name; }

void KvGlobalVideoSettingsComp::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    using namespace SettingsMessage;

    // During tellOfLoaded the panels answer with messages of the kinds below; without this check
    // they would turn the name of the preset just loaded into custom.
    if (video == nullptr || isLoading)
        return;

    // Other messages leave the name alone, and goOn isn't touched for any of them.
    for (auto change : { canvasSizeChanged, videoFormatChanged, audioOptionChanged, pixelAspectChanged, sampleRateChanged,
                         outputFormatChanged })
        if (message == change)
        {
            video->globalVideoSettings = PresetChooser::custom;
            presets.setPreset (PresetChooser::custom);
        }
}

//---- The preset's document

namespace
{
    // What a preset has of an item
    struct AllSettings
    {
        // The casts give null for other records. The methods use video and output unchecked, so
        // both must be of the video kinds; picture may be null, and that chooses the branch.
        explicit AllSettings (const KvBatchItemDS& i)
            : item (i), video (dynamic_cast<KvVideoItemSettings*> (i.itemSettings.get())),
              output (dynamic_cast<KvVideoOutputSettings*> (i.outputSettings.get())), picture (dynamic_cast<LayeredImageValues*> (video)) {}

        void saveOfStill (XmlElement&) const;
        void saveOfMovie (XmlElement&) const;
        // The loading methods can be const because only the pointers are; what they point to is
        // written.
        void loadOfStill (const XmlElement&) const;
        void loadOfMovie (const XmlElement&) const;

        // The size and the format are read in the same way for stills and movies. takeCanvas and
        // takeSound serve movies only.
        void takeCanvasSize (const XmlElement&) const;
        void takeCanvas (const XmlElement&) const;
        void takeFormat (const XmlElement&) const;
        void takeSound (const XmlElement&) const;

        const KvBatchItemDS& item;
        KvVideoItemSettings* const video;
        KvVideoOutputSettings* const output;
        LayeredImageValues* const picture;    // the same settings, of a picture with a layered document
    };
}

String KvGlobalVideoSettingsComp::save (const KvBatchItemDS& from) const
{
    const AllSettings settings (from);
    XmlElement document ("Settings");

    // The name of the element tells load which kind of item the preset came from.
    if (settings.picture != nullptr)
        settings.saveOfStill (*document.createNewChildElement ("GraphicSettings"));
    else
        settings.saveOfMovie (*document.createNewChildElement ("VideoSettings"));

    return document.toString();
}

bool KvGlobalVideoSettingsComp::load (KvBatchItemDS& onto, const String& text) const
{
    const AllSettings settings (onto);
    const auto document = xml::parseForeign (text);
    // Looks only for the element of the item's own kind. A preset saved from a layered picture is
    // thus refused for a movie, before anything has changed.
    const auto* stored = document != nullptr && document->hasTagName ("Settings")
                           ? document->getChildByName (settings.picture != nullptr ? "GraphicSettings" : "VideoSettings") : nullptr;

    if (stored == nullptr)
        return false;

    if (settings.picture != nullptr)
        settings.loadOfStill (*stored);
    else
        settings.loadOfMovie (*stored);

    // Comes last, as the layers have to fit the canvas size that was just read.
    settings.video->ScaleLayers();
    return true;
}

// The names of presets for a part of the settings, what a render sets, and how a silent clip would keep its sound
void KvGlobalVideoSettingsComp::keepWhatIsNoValue (KvBatchItemDS& loaded, const KvBatchItemDS& before) const
{
    const AllSettings now (loaded), then (before);
    // All values go from before into loaded. Given an item that was just loaded, this takes back
    // the names that takeCanvas, takeSound and loadOfMovie wrote.
    now.video->videoPreset = then.video->videoPreset;
    now.video->audioPreset = then.video->audioPreset;
    now.output->presetName = then.output->presetName;
    FormatRow::keepWhatRendersSet (*now.output->engineSettings, *then.output->engineSettings);

    if (! now.video->hasSoundEffect)
        FormatRow::keepSound (*now.output->engineSettings, *then.output->engineSettings);
}

void KvGlobalVideoSettingsComp::tellOfLoaded()
{
    pictureChanged();

    // Goes back to its former value when the method ends, by whatever way, so later edits count
    // again.
    const juce::ScopedValueSetter<bool> loading (isLoading, true);
    notifyTarget (SettingsMessage::outputFormatChanged);
    notifyTarget (SettingsMessage::audioOptionChanged);    // the canvas may have another rate
}

// A document without a usable size leaves it.
void AllSettings::takeCanvasSize (const XmlElement& canvas) const
{
    const int width = canvas.getIntAttribute ("Width"), height = canvas.getIntAttribute ("Height");

    // Both sides are taken or neither: a width of 1920 without a height reads as 1920 by 0 and
    // changes nothing. Only a size that was taken stops the item from following its source.
    if (width > 0 && height > 0 && std::max (width, height) <= longestSideOfCanvas)
    {
        video->composition->width = width;
        video->composition->height = height;
        video->useSourceResolution = false;
    }
}

// In place of a format that isn't written any more the old one stays.
void AllSettings::takeFormat (const XmlElement& format) const
{
    const auto newFormat = (outputFormat) format.getIntAttribute ("OutputFormat");
    output->outputType = format.getIntAttribute ("OutputType");

    // QuickTime passes for movies only, the formats from kFormatPng to kFormatBmp for stills as
    // well. The range relies on the order of the enumeration, so a format added between the two
    // would pass, too.
    if ((newFormat != kFormatQuickTime || video->isStill) && (newFormat < kFormatPng || newFormat > kFormatBmp))
        return;

    // The sound isn't for the codec's string to decide. Its three fields are set aside before the
    // format changes and put back after the string is read.
    const auto old = output->engineSettings->CreateCopy();
    output->setFormat (newFormat);
    output->engineSettings->LoadSettingsFromStr (format.getStringAttribute ("CodecSettings"));
    // False for a movie at first; loadOfMovie then sets it from AlphaType.
    output->engineSettings->_shouldPremultiply = video->isStill && output->engineSettings->_is24Bit;    // or it wouldn't lie on black
    output->engineSettings->_hasAudio = old->_hasAudio;
    output->engineSettings->_separateAudio = old->_separateAudio;
    output->engineSettings->_outputAudioFormat = old->_outputAudioFormat;
}

//---- Of still pictures

void AllSettings::saveOfStill (XmlElement& settings) const
{
    auto& canvas = *settings.createNewChildElement ("Canvas");
    canvas.setAttribute ("Width", video->composition->width);
    canvas.setAttribute ("Height", video->composition->height);
    canvas.setAttribute ("DPI", picture->dpi);

    // The size above is written in any case, but loadOfStill ignores it when it finds this
    // attribute.
    if (video->useSourceResolution)
        canvas.setAttribute ("CanvasPreset", CanvasRows::sourceResolution);

    auto& format = *settings.createNewChildElement ("OutputSettings");
    format.setAttribute ("OutputFormat", output->outputFormat);
    format.setAttribute ("OutputType", output->outputType);
    format.setAttribute ("CopyLayeredPsd", picture->copyPSD ? 1 : 0);
    // The opposite of the attribute before it, and not read by loadOfStill.
    format.setAttribute ("RenderedFlattenedFile", picture->copyPSD ? 0 : 1);
    format.setAttribute ("TrackMatte", picture->renderInternalMatte ? 1 : 0);
    format.setAttribute ("CodecSettings", output->engineSettings->SaveSettingsAsStr());
}

void AllSettings::loadOfStill (const XmlElement& settings) const
{
    if (const auto* canvas = settings.getChildByName ("Canvas"))
    {
        if (canvas->getStringAttribute ("CanvasPreset") == CanvasRows::sourceResolution)    // that of each picture
            video->ShouldUseSourceResolution (true);
        else
            takeCanvasSize (*canvas);

        // Without the attribute the item's own resolution stays.
        picture->dpi = canvas->getIntAttribute ("DPI", picture->dpi);
    }

    if (const auto* format = settings.getChildByName ("OutputSettings"))
    {
        takeFormat (*format);
        // A picture without a document can't copy one, whatever the preset says. A missing
        // attribute means no copy here, while the matte below keeps the item's value.
        picture->copyPSD = picture->hasDocument && format->getBoolAttribute ("CopyLayeredPsd");
        picture->renderInternalMatte = format->getBoolAttribute ("TrackMatte", picture->renderInternalMatte);
    }
}

//---- Of movies

void AllSettings::saveOfMovie (XmlElement& settings) const
{
    const auto& composition = *video->composition;
    const auto& engine = *output->engineSettings;

    auto& canvas = *settings.createNewChildElement ("Canvas");
    canvas.setAttribute ("Width", composition.width);
    canvas.setAttribute ("Height", composition.height);
    // Nine digits keep fractional rates apart from whole ones: 30000/1001 is written as 29.97003.
    canvas.setAttribute ("AspectRatio", String::formatted ("%.9g", composition.pixelAspect));
    canvas.setAttribute ("FPS", String::formatted ("%.9g", composition.fps));
    canvas.setAttribute ("CanvasPreset", video->videoPreset);

    auto& format = *settings.createNewChildElement ("OutputSettings");
    format.setAttribute ("OutputFormat", output->outputFormat);
    format.setAttribute ("OutputType", output->outputType);
    format.setAttribute ("FieldOptions", engine._fieldOption);
    format.setAttribute ("OutputPreset", output->getPresetName());
    format.setAttribute ("AlphaType", engine._shouldPremultiply ? 1 : 0);

    // Only the attribute that fits the item's way of choosing is written. loadOfMovie asks the
    // same of the item it loads onto, and if that one chooses differently, the attribute is
    // missing and its value stays.
    if (video->alphaRenderTypeChoice)
        format.setAttribute ("AlphaOptions", video->alphaRenderType);
    else
        format.setAttribute ("AlphaSeparately", video->renderAlphaSeparately ? 1 : 0);

    // Left out where the item doesn't offer it, so that loading the preset elsewhere doesn't
    // switch it off.
    if (offersMatte (*video))
        format.setAttribute ("TrackMatte", video->renderTrackMatte ? 1 : 0);

    if (video->renderAnimationShown)
        format.setAttribute ("Animation", video->renderAnimation ? 1 : 0);

    format.setAttribute ("CodecSettings", engine.SaveSettingsAsStr());

    auto& sound = *settings.createNewChildElement ("Audio");
    sound.setAttribute ("AudioSupported", video->hasSoundEffect ? 1 : 0);

    // A silent item stores no sound values, and AudioSupported with 0 makes loadOfMovie pass over
    // the element.
    if (video->hasSoundEffect)
    {
        sound.setAttribute ("AudioSampleRate", video->audioSampleRate);
        sound.setAttribute ("AudioBitsPerChannel", video->audioBitsPerChannel);
        sound.setAttribute ("AudioNumberOfChannels", video->audioNumChannels);
        sound.setAttribute ("AudioPreset", video->audioPreset);
        sound.setAttribute ("TrackOptions", output->getTrackOptions());
        sound.setAttribute ("AudioFormat", output->getAudioFormat());
    }
}

void AllSettings::loadOfMovie (const XmlElement& settings) const
{
    if (const auto* canvas = settings.getChildByName ("Canvas"))
        takeCanvas (*canvas);

    if (const auto* format = settings.getChildByName ("OutputSettings"))
    {
        takeFormat (*format);
        // A number outside the enumeration becomes the nearer end of it, so the cast gives no
        // value beyond LowerField.
        output->engineSettings->_fieldOption = (FieldOptions) juce::jlimit<int> (NoField, LowerField,
                                                                                 format->getIntAttribute ("FieldOptions"));

        if (! video->isStill)    // which has no control for it
            output->engineSettings->_shouldPremultiply = format->getIntAttribute ("AlphaType") != 0;

        output->presetName = format->getStringAttribute ("OutputPreset");

        if (video->alphaRenderTypeChoice)
            video->ChangeAlphaRenderType ((AlphaRenderTypes) format->getIntAttribute ("AlphaOptions", video->alphaRenderType));
        else
            video->renderAlphaSeparately = format->getBoolAttribute ("AlphaSeparately", video->renderAlphaSeparately);

        if (offersMatte (*video))
            video->renderTrackMatte = format->getBoolAttribute ("TrackMatte", video->renderTrackMatte);

        if (video->renderAnimationShown)
            video->renderAnimation = format->getBoolAttribute ("Animation", video->renderAnimation);

        // Has to follow the switches above, since a preset may turn them off.
        renderAtLeastThePicture (*video);
    }

    // Needs sound on both sides: a preset from a silent clip leaves the item's sound values, and a
    // silent item takes none.
    if (const auto* sound = settings.getChildByName ("Audio"); sound != nullptr && video->hasSoundEffect
         && sound->getBoolAttribute ("AudioSupported"))
        takeSound (*sound);

    // Runs even if no sound was read, because the format may have changed above.
    fitSound (*video, *output);
}

void AllSettings::takeCanvas (const XmlElement& canvas) const
{
    const double aspect = canvas.getDoubleAttribute ("AspectRatio"), fps = canvas.getDoubleAttribute ("FPS");
    // Has to come before the preset's name is looked at: an accepted size turns the source's
    // resolution off, and the end of this method may turn it on again.
    takeCanvasSize (canvas);

    // A missing or unreadable number is 0, which fails the check and leaves the item's value; the
    // same holds for the rate.
    if (aspect > 0 && aspect <= 10 && ! video->isStill)    // a photo has square pixels, and no rate
        video->composition->pixelAspect = aspect;

    if (fps > 0 && fps <= 1000 && ! video->isStill)
        video->SetCompositionFPS (fps);

    video->videoPreset = canvas.getStringAttribute ("CanvasPreset");

    // "Source Resolution" means that of each item, not the one with which the preset was saved.
    if (video->videoPreset == CanvasRows::sourceResolution)
    {
        // Replaces the aspect taken from the preset above by the one that belongs to this item's
        // source.
        if (! video->isStill)
            video->composition->pixelAspect = video->GetPixelAspectForSourceRes (*item.productData);

        video->ShouldUseSourceResolution (true);
    }
}

void AllSettings::takeSound (const XmlElement& sound) const
{
    // Each number falls back to the item's own if its attribute is missing.
    video->audioSampleRate = sound.getIntAttribute ("AudioSampleRate", video->audioSampleRate);
    video->audioBitsPerChannel = (int16_t) sound.getIntAttribute ("AudioBitsPerChannel", video->audioBitsPerChannel);
    video->audioNumChannels = (int16_t) sound.getIntAttribute ("AudioNumberOfChannels", video->audioNumChannels);
    video->audioPreset = sound.getStringAttribute ("AudioPreset");

    // These two have no such fallback: a missing or unknown value gives separate sound, and AIFF.
    output->SetTrackOptions (sound.getIntAttribute ("TrackOptions") == kSoundInMovie ? kSoundInMovie : kSoundSeparate);
    output->SetAudioFormat (sound.getIntAttribute ("AudioFormat") == OutputFormatWAV ? kFormatWav : kFormatAiff);
}
