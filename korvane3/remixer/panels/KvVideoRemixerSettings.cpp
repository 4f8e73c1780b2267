/*
 * Edits canvas, time, speed and sound of a video item. The item's settings and composition hold
 * the values; the panel only shows them and writes edits back at once. Edits are limited first,
 * then stored, then shown again as stored, and the target is told last. Canvas edits turn the
 * preset into a custom one, while time edits go through limitCrossDissolve, which keeps the
 * dissolve within the work area and refreshes the time fields.
 */
#include <korvane3/remixer/panels/KvVideoRemixerSettings.h>
#include <motionstage/maths/NumberText.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;
using juce::dontSendNotification;

// Serves both as the entry in the preset list and as the name that canvasChosen compares, so there
// is only one spelling.
static constexpr auto sourceResolution = "Source Resolution";
// Decimals from texts rarely equal stored ones: 24000/1001 is 23.976024 and still has to find
// "23.976".
static constexpr double tolerance = 0.001;

static void log (const String& line)    { juce::Logger::writeToLog (line); }

// A value without an item of its own is shown as a number.
static void showNumber (juce::ComboBox& box, double value)
{
    // getDoubleValue reads the number at the start of an entry, so 0.9 finds "0.9 (NTSC)".
    for (int i = 0; i < box.getNumItems(); ++i)
        if (std::abs (box.getItemText (i).getDoubleValue() - value) < tolerance)
            return box.setSelectedItemIndex (i, dontSendNotification);

    box.setText (NumberText::of (value), dontSendNotification);
}

//---- Controls

KvVideoRemixerSettings::KvVideoRemixerSettings()
{
    canvasPresets.ownEntries = { sourceResolution };
    fillBoxes();
    bindControls();
    enableControls();
}

void KvVideoRemixerSettings::fillBoxes()
{
    // Each entry must begin with its number, because the text is parsed both for showing and for
    // choosing.
    pixelAspect.addItemList ({ "1.0 (Square)", "0.9 (NTSC)", "1.2 (NTSC Widescreen)", "1.067 (PAL)", "1.42 (PAL Widescreen)" }, 1);
    pixelAspect.setEditableText (true);
    frameRate.addItemList ({ "15", "23.976", "24", "25", "29.97", "30" }, 1);
    // The ids 1 to 5 run from slowest to fastest, as getSpeed expects.
    speed.addItemList ({ "Very Slow", "Slow", "Normal", "Fast", "Very Fast" }, 1);
}

void KvVideoRemixerSettings::bindControls()
{
    canvasSize.onEdit = whileEditing ([this] (int width, int height, bool isWidthTyped) { canvasEdited (width, height, isWidthTyped); });
    pixelAspect.onChange = whileEditing ([this] { pixelAspectChosen(); });
    frameRate.onChange = whileEditing ([this] { frameRateChosen(); });
    start.onEdit = whileEditing ([this] { startEdited(); });
    duration.onEdit = whileEditing ([this] { durationEdited(); });
    crossDissolve.onEdit = whileEditing ([this] { crossDissolveEdited(); });
    speed.onChange = whileEditing ([this] { speedChosen(); });
    frameBlending.onClick = whileEditing ([this]
    {
        video->hasFrameBlending = frameBlending.getToggleState();
        pictureChanged();
    });
    sound.onChange = whileEditing ([this] (bool isPreset) { soundChosen (isPreset); });

    canvasPresets.onChoose = [this] (const PresetsData& preset) { return video != nullptr && canvasChosen (preset); };
    canvasPresets.onNameChange = edits ([this] { video->videoPreset = canvasPresets.getPreset(); });
    canvasPresets.getValue = [this]
    {
        const auto& c = *video->composition;
        // Width, height, pixel aspect and rate: canvasChosen reads them back in this order.
        return NumberText::list ({ (double) c.width, (double) c.height, c.pixelAspect, c.fps });
    };
    canvasPresets.getProposedName = [this]
    {
        return "Custom-" + canvasSize.getText() + " (" + frameRate.getText() + ")";
    };
}

//---- The item

void KvVideoRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    // Mask editing belongs to the former item and must not lock the new one.
    masksAreEdited = false;

    if (take (newItem, video))
    {
        video->setPreviewPath (*item->productData);
        // Fills speeds, which getSpeed needs when updateUIFromSettings looks for the matching
        // entry.
        video->SetSpeedValues (*item->productData, speeds);
        showRows();
        updateUIFromSettings();
    }

    // Runs without an item too, and then disables everything.
    enableControls();
}

void KvVideoRemixerSettings::showRows()
{
    const bool moves = ! video->isStill, hasSound = moves && video->hasSoundEffect;
    table.setShown (videoHeading, hasSound);
    table.setShown (soundHeading, hasSound);

    // A still loses all these rows; the canvas size is not among them and stays.
    for (auto* row : { &canvasPresetRow, &pixelAspectRow, &frameRateRow, &startRow, &durationRow })
        table.setShown (*row, moves);

    table.setShown (crossDissolveRow, moves && video->showCrossDissolve);
    table.setShown (speedRow, moves && video->showSpeed);
    table.setShown (frameBlendingRow, moves && video->showFrameBlending);
    sound.setShown (hasSound);
}

void KvVideoRemixerSettings::updateUIFromSettings()
{
    if (video == nullptr)
        return;

    const auto& c = *video->composition;
    canvasPresets.setPreset (video->videoPreset);
    canvasSize.show (c.width, c.height);
    showNumber (frameRate, c.fps);
    showNumber (pixelAspect, c.pixelAspect);
    showTimes();

    for (int id = 1; id <= speed.getNumItems(); ++id)
        if (std::abs (getSpeed (id) - video->stretch) < tolerance)
            speed.setSelectedId (id, dontSendNotification);

    frameBlending.setToggleState (video->hasFrameBlending, dontSendNotification);
    sound.show ({ video->audioSampleRate, video->audioBitsPerChannel, video->audioNumChannels, video->audioPreset });
}

void KvVideoRemixerSettings::showTimes()
{
    const auto fps = video->composition->fps;
    start.showFrames ((int) video->inPoint, fps);
    // outPoint is the last frame itself, hence the 1: from 0 to 99 are 100 frames.
    duration.showFrames ((int) video->outPoint - (int) video->inPoint + 1, fps);
    crossDissolve.showFrames (video->hasCrossDissolve ? video->crossDissolveNumFrames : 0, fps);
}

void KvVideoRemixerSettings::enableControls()
{
    const bool isEdited = video != nullptr && ! masksAreEdited;
    // The sound needs only isEdited, so it can be changed even when elementModeOn is off.
    const bool canChange = isEdited && video->elementModeOn;

    for (auto* control : std::initializer_list<juce::Component*> { &canvasPresets, &pixelAspect, &frameRate, &start, &duration, &speed })
        control->setEnabled (canChange);

    canvasSize.setEnabled (canChange);
    crossDissolve.setEnabled (canChange && video->crossDissolveEditable);
    // At normal speed there are no frames to blend.
    frameBlending.setEnabled (canChange && std::abs (video->stretch - speeds.normal) >= tolerance);
    sound.setEnabled (isEdited && ! video->disableAudio);
}

//---- Canvas

// Items from old batch lists can have formats that take only some sizes.
bool KvVideoRemixerSettings::mayHaveCanvas (int width, int height, const char* refusalOfSize)
{
    // An item without output settings has no format yet, and no size is refused.
    const auto format = item->outputSettings != nullptr ? item->outputSettings->outputFormat : kNoFormat;
    const bool isRefusedByRtv = format == kFormatRtv && ! (width == 720 && (height == 486 || height == 576));
    // One side is enough to refuse: 2501 x 100 is too large, 2500 x 2500 is not.
    const bool isTooLarge = format == kFormatWindowsMedia && std::max (width, height) > 2500;

    if (isRefusedByRtv)
        Utilities::showErrorMessageDialog (TzDialogNotification, "The RTV Codec does not support Canvas size other than 720x486 and 720x576. "
                                                                 "Please change the output format before setting the Canvas Size");
    else if (isTooLarge)
        Utilities::showErrorMessageDialog (TzDialogNotification, refusalOfSize);

    return ! isRefusedByRtv && ! isTooLarge;
}

static constexpr auto tooLarge = "The Windows Media Codec does not support Canvas size more than 2500";

void KvVideoRemixerSettings::setCanvasSize (int width, int height)
{
    auto& c = *video->composition;
    c.width = width;
    c.height = height;
    // Needs the new width and height, so both are stored before the layers are scaled. Callers ask
    // mayHaveCanvas first.
    video->ScaleLayers();
}

void KvVideoRemixerSettings::canvasIsCustom()
{
    // The name is set in both the chooser and the item, which would otherwise disagree.
    canvasPresets.setPreset (PresetChooser::custom);
    video->videoPreset = PresetChooser::custom;
    pictureChanged();
}

void KvVideoRemixerSettings::canvasEdited (int width, int height, bool isWidthTyped)
{
    const auto& c = *video->composition;

    // An unchanged size stops here, so leaving the field untouched neither shows a message nor
    // loses the preset.
    if ((width != c.width || height != c.height)
         && mayHaveCanvas (width, height, isWidthTyped ? "The Windows Media codec does not support canvas size above 2500 pixels" : tooLarge))
    {
        log (isWidthTyped ? "Canvas width changed" : "Canvas height changed");
        video->useSourceResolution = false;
        setCanvasSize (width, height);
        canvasIsCustom();
        notifyTarget (SettingsMessage::canvasSizeChanged);
    }

    // c refers to the live composition, so this shows the new size if it was accepted and brings
    // the old one back if not.
    canvasSize.show (c.width, c.height);
}

bool KvVideoRemixerSettings::canvasChosen (const PresetsData& preset)
{
    auto& c = *video->composition;

    // Custom keeps the present canvas and only stops it from following the source.
    if (preset.presetName == PresetChooser::custom)
    {
        video->useSourceResolution = false;
        return true;
    }

    if (preset.presetName == sourceResolution)
    {
        // Asked before anything is stored, so a refusal leaves the item as it was.
        if (! mayHaveCanvas (video->sourceWidth, video->sourceHeight, tooLarge))
            return false;

        c.pixelAspect = video->GetPixelAspectForSourceRes (*item->productData);
        video->ShouldUseSourceResolution (true);
    }
    else
    {
        auto values = NumberText::parse (preset.presetValue);
        // Missing numbers become 0 and are refused below: "720,486" turns into 720, 486, 0, 0 and
        // fails at the pixel aspect.
        values.resize (4);

        if (values[0] < 1 || values[1] < 1 || values[2] <= 0 || values[3] <= 0 || ! mayHaveCanvas ((int) values[0], (int) values[1], tooLarge))
            return false;

        log ("Preset with name " + preset.presetName + " is selected in remixer settings for KtlPro");
        video->useSourceResolution = false;
        // Aspect and rate are stored before setCanvasSize, which scales the layers at its end.
        c.pixelAspect = values[2];
        video->SetCompositionFPS (values[3]);
        setCanvasSize ((int) values[0], (int) values[1]);
    }

    video->videoPreset = preset.presetName;
    updateUIFromSettings();
    pictureChanged();
    notifyTarget (SettingsMessage::videoFormatChanged);
    return true;
}

void KvVideoRemixerSettings::pixelAspectChosen()
{
    auto& aspect = video->composition->pixelAspect;
    // A typed 3 becomes 2.0. Text without a number reads as 0 and becomes 0.5.
    aspect = juce::jlimit (0.5, 2.0, pixelAspect.getText().getDoubleValue());
    // Replaces the typed text with the value that was really stored.
    showNumber (pixelAspect, aspect);
    video->ScaleLayers();
    canvasIsCustom();
    notifyTarget (SettingsMessage::pixelAspectChanged, &aspect);
}

void KvVideoRemixerSettings::frameRateChosen()
{
    const auto fps = frameRate.getText().getDoubleValue();
    video->SetCompositionFPS (fps);
    // The field still shows the old time when it is read with the new rate, so one second goes
    // from 24 frames to 30 if the rate does.
    limitCrossDissolve (crossDissolve.getFrames (fps));    // it keeps its time, the others their frames
    canvasIsCustom();
    notifyTarget (SettingsMessage::audioOptionChanged);
}

//---- Time

void KvVideoRemixerSettings::limitCrossDissolve (int frames)
{
    const int length = (int) video->outPoint - (int) video->inPoint + 1;
    video->hasCrossDissolve = true;
    // At most half of the work area, rounded down: 101 frames allow 50, a single frame allows
    // none.
    video->crossDissolveNumFrames = juce::jmin (frames, length / 2);
    showTimes();
}

void KvVideoRemixerSettings::startEdited()
{
    // The end stays where it is, so the start can't pass it: with an outPoint of 99, a typed 150
    // becomes 99 and one frame is left.
    video->inPoint = (float) juce::jlimit (0, (int) video->outPoint, start.getFrames (video->composition->fps));
    // The work area may have become shorter, so the old dissolve is checked again; this also
    // refreshes the duration.
    limitCrossDissolve (video->crossDissolveNumFrames);
    pictureChanged();
    notifyTarget (SettingsMessage::workAreaChanged);
}

void KvVideoRemixerSettings::durationEdited()
{
    const int first = (int) video->inPoint, last = (int) video->composition->duration - 1;
    // With a start of 10, 50 frames end at 59, and 0 frames end at 10, which is one frame. jmax
    // keeps the range valid when the start lies past the last frame of the composition.
    video->outPoint = (float) juce::jlimit (first, juce::jmax (first, last), first + duration.getFrames (video->composition->fps) - 1);
    limitCrossDissolve (video->crossDissolveNumFrames);
    pictureChanged();
    notifyTarget (SettingsMessage::workAreaChanged);
}

void KvVideoRemixerSettings::crossDissolveEdited()
{
    limitCrossDissolve (crossDissolve.getFrames (video->composition->fps));
    pictureChanged();
    notifyTarget (SettingsMessage::crossDissolveChanged);
}

float KvVideoRemixerSettings::getSpeed (int id) const
{
    const float percent[] { speeds.verySlow, speeds.slow, speeds.normal, speeds.fast, speeds.veryFast };
    // Ids start at 1 and the array at 0; other ids are moved to the nearest end.
    return percent[juce::jlimit (1, 5, id) - 1];
}

void KvVideoRemixerSettings::speedChosen()
{
    const int id = speed.getSelectedId();

    // The same speed again must not stretch the item a second time or reset its frame blending.
    if (id == 0 || std::abs (getSpeed (id) - video->stretch) < tolerance)
        return;

    // Slow pictures look better blended; at their own speed there is nothing to blend.
    if (video->showFrameBlending && id <= 3)
        video->hasFrameBlending = id < 3;

    // Read before setStretch, which changes the duration. From 100 frames to 200 the ratio is 2;
    // an empty composition gives 1.
    const auto oldLength = std::trunc (video->composition->duration);
    video->setStretch (getSpeed (id), item->productData.get());
    auto ratio = oldLength > 0 ? (float) (video->composition->duration / oldLength) : 1.0f;
    frameBlending.setToggleState (video->hasFrameBlending, dontSendNotification);
    showTimes();
    // Whether frame blending can be switched depends on the new stretch.
    enableControls();
    pictureChanged();
    // ratio is a local variable, so a receiver may use the pointer only during the call.
    notifyTarget (SettingsMessage::durationChanged, &ratio);
}

//---- Sound

void KvVideoRemixerSettings::soundChosen (bool isPreset)
{
    const auto& form = sound.getForm();
    // The form is copied field by field into the item, which keeps its own values and not the
    // form.
    video->audioSampleRate = form.sampleRate;
    video->audioBitsPerChannel = (int16_t) form.bitsPerSample;
    video->audioNumChannels = (int16_t) form.channels;
    video->audioPreset = form.preset;
    batchChanged();

    if (! isPreset)
        notifyTarget (SettingsMessage::sampleRateChanged);
}

//---- What others changed

void KvVideoRemixerSettings::handleNotification (VIDEOSETTINGS_MSG message, EventData data, bool&)
{
    if (video == nullptr)
        return;

    switch (message)
    {
        case SettingsMessage::workAreaChanged:
            // The length may have changed elsewhere; this call fits the dissolve to it and
            // refreshes all three time fields.
            limitCrossDissolve (video->crossDissolveNumFrames);
            break;

        case SettingsMessage::speedOptionChanged:
            // Without a ratio there is nothing to pass on, and the message is ignored.
            if (auto* ratio = data.as<float>())
            {
                // The change is sent on as durationChanged with a copy, so that receivers can't
                // alter the sender's value.
                auto copy = *ratio;
                limitCrossDissolve (video->crossDissolveNumFrames);
                enableControls();
                notifyTarget (SettingsMessage::durationChanged, &copy);
            }
            break;

        case SettingsMessage::maskModeStarted:
        case SettingsMessage::maskModeEnded:
            masksAreEdited = message == SettingsMessage::maskModeStarted;
            enableControls();
            break;

        case SettingsMessage::durationChanged:
        case SettingsMessage::soundEffectSwitched:
            // Stretch and disableAudio may be different now, and they decide about frame blending
            // and sound.
            enableControls();
            break;

        case SettingsMessage::outputFormatChanged:
            updateUIFromSettings();
            break;

        default:
            break;
    }
}
