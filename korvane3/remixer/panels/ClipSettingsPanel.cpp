/*
 * Lets the user edit the start, length, cross dissolve, speed, canvas and sound of a video item.
 * Handlers bound to the controls write straight into the item, refit the cross dissolve where
 * length or rate changed, and tell others through notifyTarget; what others changed comes in
 * through handleNotification. The item keeps two dissolves for the refitting: chosenDissolve is
 * what was asked for, fittedDissolve what was last written after limiting. An item must be set
 * before a handler runs, because the handlers use video without testing it.
 */
#include <korvane3/remixer/panels/ClipSettingsPanel.h>
#include <widgetry/ToolTips.h>

using juce::dontSendNotification;

// Speeds are floating-point values, so two that differ by less than this count as the same.
static constexpr double tolerance = 0.001;

//---- Controls

KvVideoRemixerSettings::KvVideoRemixerSettings()
{
    crossDissolve.setHint ("Mixes in frames that lie outside Start and Duration. A clip that is used as a whole has none.");
    speed.addItemList ({ "Very Slow", "Slow", "Normal", "Fast", "Very Fast" }, 1);
    bindControls();
    enableControls();
}

void KvVideoRemixerSettings::bindControls()
{
    canvas.onChange = [this] (CanvasRows::Change change) { canvasChanged (change); };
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
}

//---- The item

void KvVideoRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    masksAreEdited = false;

    take (newItem, video);
    canvas.setItem (item);

    if (item != nullptr)
    {
        // If the stored dissolve differs from the one last fitted, it was set elsewhere and
        // becomes the new wish. If it is the same, the longer wish survives: 30 frames chosen and
        // cut to 20 are stored as 20, which equals fittedDissolve, so chosenDissolve stays at 30.
        if (const VideoItemValues::Dissolve now { video->crossDissolveNumFrames, video->composition->fps }; now != video->fittedDissolve)
            video->chosenDissolve = now;

        video->setPreviewPath (*item->productData);
        // This comes before updateUIFromSettings, which finds the entry of the speed box by
        // comparing the item with speeds.
        video->SetSpeedValues (*item->productData, speeds);
        showRows();
        updateUIFromSettings();
    }

    enableControls();
}

void KvVideoRemixerSettings::showRows()
{
    const bool moves = ! video->isStill, hasSound = moves && video->hasSoundEffect;
    // The Video heading is needed only to set the picture's rows apart from the sound's, so it
    // goes when there is no sound.
    table.setShown (videoHeading, hasSound);
    table.setShown (soundHeading, hasSound);
    canvas.setShown (moves);

    for (auto* row : { &startRow, &durationRow })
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

    canvas.update();
    showTimes();

    // The item stores a stretch and not an entry number, so the entry is found by comparing
    // speeds.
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
    // inPoint and outPoint are both part of the clip, hence the 1: from 10 to 19 there are 10
    // frames.
    duration.showFrames ((int) video->outPoint - (int) video->inPoint + 1, fps);
    crossDissolve.showFrames (video->hasCrossDissolve ? video->crossDissolveNumFrames : 0, fps);
    duration.setHint ("At most " + TimeFields::textOf ((int) video->composition->duration, fps) + ", the length of the clip."
                      + (video->showSpeed ? " A slower Speed makes it longer." : ""));
}

void KvVideoRemixerSettings::enableControls()
{
    const bool isEdited = video != nullptr && ! masksAreEdited;
    const bool canChange = isEdited && video->elementModeOn;

    for (auto* control : std::initializer_list<juce::Component*> { &start, &duration, &speed })
        control->setEnabled (canChange);

    canvas.setEnabled (canChange, canChange);
    crossDissolve.setEnabled (canChange && video->crossDissolveEditable);
    // The test reads the item's stretch, so this method has to run again after a change of speed.
    frameBlending.setEnabled (canChange && std::abs (video->stretch - speeds.normal) >= tolerance);
    sound.setEnabled (isEdited && ! video->disableAudio);

    ToolTips::explainDisabled (*this, masksAreEdited ? "Click REMIXER above the picture to change this"
                                    : isEdited ? "The item has no sound" : "");
    // These two can be off while the other controls are on, so they give a reason of their own in
    // that case.
    ToolTips::explainDisabled (crossDissolve, canChange ? "Only backgrounds have a cross dissolve" : "");
    ToolTips::explainDisabled (frameBlending, canChange ? "There is nothing to blend at normal speed" : "");
}

//---- Canvas

void KvVideoRemixerSettings::canvasChanged (CanvasRows::Change change)
{
    if (change == CanvasRows::name)
        return batchChanged();

    // A dissolve of 30 frames at 30 fps becomes 25 frames when the rate is set to 25 by itself,
    // but stays at 30 frames when a canvas preset brings the new rate.
    if (change == CanvasRows::rate)
        limitCrossDissolve();    // it keeps its time, the others their frames
    else if (change == CanvasRows::preset)
        keepDissolvedFrames();    // as the others

    showTimes();
    pictureChanged();

    if (change == CanvasRows::aspect)
        notifyTarget (SettingsMessage::pixelAspectChanged, &video->composition->pixelAspect);
    else
        notifyTarget (change == CanvasRows::size ? SettingsMessage::canvasSizeChanged
                    : change == CanvasRows::rate ? SettingsMessage::audioOptionChanged : SettingsMessage::videoFormatChanged);
}

//---- Time

// What was too long for a shorter part, or at another rate, is there again when it has room, as after a drag to and fro.
void KvVideoRemixerSettings::limitCrossDissolve()
{
    const int length = (int) video->outPoint - (int) video->inPoint + 1;
    // The wish is only read here, so repeated fitting starts from it and not from an already
    // shortened value.
    const auto& [frames, fps] = video->chosenDissolve;
    const double change = fps > 0 ? video->composition->fps / fps : 1;
    video->hasCrossDissolve = true;
    // The dissolve takes at most half of the part. With 30 frames chosen at 30 fps and a canvas of
    // 25 fps the wish is 25; a part of 40 frames cuts it to 20, and a part of one frame leaves 0.
    video->crossDissolveNumFrames = juce::jmin (juce::roundToInt (frames * change), length / 2);
    video->fittedDissolve = { video->crossDissolveNumFrames, video->composition->fps };
    showTimes();
}

void KvVideoRemixerSettings::takeCrossDissolve()
{
    const auto fps = video->composition->fps;
    video->chosenDissolve = { crossDissolve.getFrames (fps), fps };
    limitCrossDissolve();
    // A typed value that was too long is not kept as a wish: 50 frames in a part of 60 become 30,
    // and a longer part later does not bring back the 50.
    video->chosenDissolve = video->fittedDissolve;    // as the fields show it now
}

void KvVideoRemixerSettings::keepDissolvedFrames()
{
    // With both rates replaced, limitCrossDissolve no longer converts the frames, and
    // setItemBatchData does not take the new rate for a change of the dissolve.
    video->chosenDissolve.fps = video->fittedDissolve.fps = video->composition->fps;
}

void KvVideoRemixerSettings::startEdited()
{
    const int last = (int) video->outPoint, wanted = start.getFrames (video->composition->fps);
    // The end stays where it is, so a later start shortens the part. The start can reach the last
    // frame but not pass it, which leaves at least one frame.
    video->inPoint = (float) juce::jlimit (0, last, wanted);
    // Called after the new start is stored, because it measures the part; it also shows the
    // limited times in the fields.
    limitCrossDissolve();
    pictureChanged();
    notifyTarget (SettingsMessage::workAreaChanged);

    if (wanted > last)
        ToolTips::answer (start, "It ends before that. To begin there, make the duration longer first.");
}

void KvVideoRemixerSettings::durationEdited()
{
    const int first = (int) video->inPoint, last = (int) video->composition->duration - 1;
    // Frames count from 0 and the last one is included: a start of 10 and a duration of 100 give
    // 109. A duration of 0 gives 9, which is raised to 10 below, so one frame remains.
    const int wanted = first + duration.getFrames (video->composition->fps) - 1;
    // The inner jmax keeps the upper limit from falling below the lower one when the start lies
    // beyond the clip's last frame.
    video->outPoint = (float) juce::jlimit (first, juce::jmax (first, last), wanted);
    limitCrossDissolve();
    pictureChanged();
    notifyTarget (SettingsMessage::workAreaChanged);

    if (wanted > last)
        ToolTips::answer (duration, duration.getTooltip());
}

void KvVideoRemixerSettings::crossDissolveEdited()
{
    takeCrossDissolve();
    pictureChanged();
    notifyTarget (SettingsMessage::crossDissolveChanged);
}

float KvVideoRemixerSettings::getSpeed (int id) const
{
    // The order must match the entries added in the constructor, whose numbers run from 1 to 5.
    const float percent[] { speeds.verySlow, speeds.slow, speeds.normal, speeds.fast, speeds.veryFast };
    return percent[juce::jlimit (1, 5, id) - 1];
}

void KvVideoRemixerSettings::speedChosen()
{
    const int id = speed.getSelectedId();

    if (id == 0 || std::abs (getSpeed (id) - video->stretch) < tolerance)
        return;

    // Slow pictures look better blended; at their own speed there is nothing to blend.
    if (video->showFrameBlending && id <= 3)
        video->hasFrameBlending = id < 3;

    // The old length has to be read before setSpeedOfPart. A clip that goes from 100 to 200 frames
    // gives a ratio of 2, and an empty one gives 1.
    const auto oldLength = std::trunc (video->composition->duration);
    video->setSpeedOfPart (getSpeed (id), item->productData.get());
    auto ratio = oldLength > 0 ? (float) (video->composition->duration / oldLength) : 1.0f;
    frameBlending.setToggleState (video->hasFrameBlending, dontSendNotification);
    limitCrossDissolve();
    enableControls();
    pictureChanged();
    notifyTarget (SettingsMessage::durationChanged, &ratio);
}

//---- Sound

void KvVideoRemixerSettings::soundChosen (bool isPreset)
{
    const auto& form = sound.getForm();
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
            limitCrossDissolve();
            break;

        case SettingsMessage::speedOptionChanged:
            // Without a ratio the message is ignored. With one, the dissolve is fitted first and
            // the ratio is then passed on as durationChanged, which this panel itself answers only
            // by enabling controls.
            if (auto* ratio = data.as<float>())
            {
                auto copy = *ratio;
                limitCrossDissolve();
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
            enableControls();
            break;

        case SettingsMessage::outputFormatChanged:
            // The rate may be another one now, so the dissolve keeps its frames, as with a canvas
            // preset, before the fields are shown again.
            keepDissolvedFrames();
            updateUIFromSettings();
            break;

        default:
            break;
    }
}
