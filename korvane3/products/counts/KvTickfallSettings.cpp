/*
 * Builds the timeline of a Tickfall item from up to three clips: a move in, the count and a move
 * out, each a picture layer with a sound layer. Product data fills the clip values and sources
 * first; then ArrangeLayers sets times and visibility, and ScaleLayers sizes the main layer and
 * lets the moves follow it. The setters run both steps again when a value really changes. A
 * revealer or wipe that is an item by itself uses the same layers, but only its main one is seen
 * and heard.
 */
#include <korvane3/products/counts/KvTickfallSettings.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/kit/DefaultPairs.h>
#include <kit/ProgramFolders.h>

using juce::File;

// The layer of a count is always used; its moves only when one is chosen. An item that is a move
// uses its main layer alone.
bool KvTickfallSettings::isUsed (int place) const
{
    if (! isCount())
        return place == getMainLayer();

    return place == inLayer ? inMove != noInMove : place == outLayer ? outMove != noOutMove : true;
}

// Either clip can lie on either move layer of a count. For an item by itself the choices don't
// matter: the in layer has the revealer and the out layer the wipe. A move set to None still gets
// a clip, which stays invisible.
KvTickfallSettings::Clips KvTickfallSettings::clipOn (int place) const
{
    if (place == countLayer)
        return countClip;

    const bool isWipe = place == inLayer ? isCount() && inMove == wipeIn : ! (isCount() && outMove == revealOut);
    return isWipe ? wipeClip : revealerClip;
}

// A count answers for all three clips, with null for a move it hasn't got. A single move answers
// only for its own clip, and every kind but revealer passes as a wipe.
const KvTickfallProductData* KvTickfallSettings::recordOf (Clips clip, const KvTickfallProductData& item)
{
    if (item.volumeKind == Kind::count)
        return clip == countClip ? &item : clip == revealerClip ? item.getRevealer() : item.getWipe();

    return clip == (item.volumeKind == Kind::revealer ? revealerClip : wipeClip) ? &item : nullptr;
}

//---- Where values come from

// Of the moves, only one that is an item by itself is fitted to the canvas.
void KvTickfallSettings::applyCanvas (const CanvasRow& canvas)
{
    LineSettings::applyCanvas (canvas);

    // Move layers other than the main one lose their user data here. The main layer of a single
    // move stays as the base call left it.
    for (const auto place : { inLayer, outLayer, countLayer })
        if (place == countLayer)
            setScaleType (layer (place), row.scaleType);
        else if (place != getMainLayer())
            *LayerUserData::of (layer (place)) = {};

    switchLayers();
}

// Each kind of items has its own.
bool KvTickfallSettings::applyDefaultSettingsFromPreference (const ItemProductSettings& defaults)
{
    auto* kinds = dynamic_cast<DefaultPairs*> (defaults.additionalSettings.get());
    const auto* own = kinds != nullptr ? kinds->getItemSettings (variant) : nullptr;

    if (own == nullptr)
        return false;

    // Copies only the KvItemSettings part, so the numbers, moves and clips stay as they are.
    static_cast<KvItemSettings&> (*this) = *own;
    return true;
}

//---- Media

void KvTickfallSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* item = dynamic_cast<const KvTickfallProductData*> (&data);

    if (item == nullptr)
        return;

    const auto isOfItem = [&] (const CanvasRow& canvas) { return canvas.variant != nullptr && item->getVariant() == canvas.variant; };
    const auto canvas = std::find_if (row.canvases.begin(), row.canvases.end(), isOfItem);
    // Without a canvas for this variant the last one of the row is used, so the row must have at
    // least one.
    applyCanvas (canvas != row.canvases.end() ? *canvas : row.canvases.back());
    productStartCount = item->startCount;
    productEndCount = item->endCount;
    numberOffset = item->numberOffset;
    inIndex = item->inIndex;
    outIndex = item->outIndex;
    hasBase = item->hasBase;
    sourceWidth = item->width;
    sourceHeight = item->height;

    // A clip without a record keeps the values it had.
    for (const auto clip : { revealerClip, wipeClip, countClip })
        if (const auto* record = recordOf (clip, *item))
            clips[clip] = { (int) record->frames, record->fullScreenFrame, record->originalFps };

    // Sources are added once and used again for later product data. The first numClips are for
    // pictures, the rest for sounds, and their order in keptSources has to stay.
    while (! hasSources())
        keptSources.push_back (Project::GetInstance().AddSource (keptSources.size() < numClips ? SOURCE_TYPE::solid
                                                                                               : SOURCE_TYPE::sound)->id);

    setPreviewPath (data);
    // Comes last, as it takes the first and last number from the product values set above and
    // needs the clip lengths for the layout.
    ResetTickfallSettings();
}

// The item is seen with all its previews, or not at all.
void KvTickfallSettings::setPreviewPath (const KvProductData& data)
{
    const auto* item = dynamic_cast<const KvTickfallProductData*> (&data);

    if (item == nullptr || ! hasSources())
        return;

    juce::String folder;
    auto option = kPreviewsOnWeb;
    item->getPreviewsInstallPath (folder, option);
    bool areAllThere = true;

    for (const auto clip : { revealerClip, wipeClip, countClip })
    {
        const auto* record = recordOf (clip, *item);
        const auto movie = record != nullptr && File::isAbsolutePath (folder) ? record->getPreviewIn (folder) : File();
        const File sound (record != nullptr ? findSoundPreview (*record, 0) : juce::String());

        // A layer made just for this call carries the source, so the preview is set without
        // touching the timeline.
        Layer carrier (movieOf (clip));
        showPreview (carrier, record != nullptr ? *record : *item, movie, true);
        getSource (&carrier)->alphaType = Premultiplied;

        auto& soundSource = *Project::GetInstance().GetSourceWithId (soundOf (clip));
        soundSource.file = sound.existsAsFile() ? sound : Utilities::getCurrentWorkingDirectory().getChildFile ("1.mov");
        // Clears size, rates and duration, so that those of the file before don't stay with the
        // new one.
        soundSource.width = soundSource.height = -1;
        soundSource.fps = soundSource.nativeFps = soundSource.duration = -1;

        // For a single move, clips without a record don't count. A clip that has no sound needs no
        // sound file.
        if (record != nullptr || isCount())
            areAllThere = areAllThere && isDownloaded && (sound.existsAsFile() || record->getSound (0) == nullptr);
    }

    // Inside the loop isDownloaded spoke for one clip; from here on it speaks for the whole item.
    // The state is 1 if all is there, 2 if only a folder is known and 0 without one.
    isDownloaded = areAllThere;
    previewState = areAllThere ? 1 : folder.isNotEmpty() ? 2 : 0;
}

//---- What the user chooses

void KvTickfallSettings::rearrange()
{
    // The layers are arranged first, since scaling then copies the count's layer onto the moves.
    ArrangeLayers();
    ScaleLayers();

    if (hasSources())
    {
        // The work area spans the whole item again. The last frame is included, hence the duration
        // less one.
        inPoint = 0;
        outPoint = (float) composition->duration - 1;
    }
}

// These setters do nothing for an unchanged value, so choosing the same entry again keeps the
// user's work area.
void KvTickfallSettings::SetStartCount (int number)    { if (std::exchange (startCount, number) != number) rearrange(); }
void KvTickfallSettings::SetEndCount (int number)      { if (std::exchange (endCount, number) != number) rearrange(); }
void KvTickfallSettings::SetInMove (InMove move)       { if (std::exchange (inMove, move) != move) rearrange(); }
void KvTickfallSettings::SetOutMove (OutMove move)     { if (std::exchange (outMove, move) != move) rearrange(); }

void KvTickfallSettings::ResetTickfallSettings()
{
    inMove = isCount() ? revealIn : noInMove;
    outMove = isCount() ? wipeOut : noOutMove;
    startCount = productStartCount;
    endCount = getLastOfProduct();
    rearrange();
}

void KvTickfallSettings::setStretch (float percent, const KvProductData*)
{
    if (std::exchange (stretch, percent) != percent)
        rearrange();
}

// Keeps the wish even for a layer that isn't used now; switchLayers decides whether it is heard.
void KvTickfallSettings::setHeard (int place, bool isWanted)
{
    soundIsWanted[(size_t) place] = isWanted;
    switchLayers();
}

void KvTickfallSettings::AudioOptionChanged()
{
    // Takes over what is heard now as the wish. Unused layers are left out, or a move set to None
    // would lose its wish while it is silent.
    for (int i = 0; i < numLayers; ++i)
        if (isUsed (i))
            soundIsWanted[(size_t) i] = isHeard (i);

    switchLayers();
}

//---- The timeline

void KvTickfallSettings::switchLayers()
{
    // Stays true only if no sound layer ends up visible.
    disableAudio = true;

    for (int i = 0; i < numLayers; ++i)
    {
        auto& sound = *composition->GetAudioLayerAt (i);
        layer (i).visible = isUsed (i);
        layer (i).createUI = i == getMainLayer();
        sound.visible = isUsed (i) && soundIsWanted[(size_t) i];
        disableAudio = disableAudio && ! sound.visible;
    }
}

// A clip with its sound. The frames are those at normal speed.
void KvTickfallSettings::place (Layers where, int startTime, int first, int last)
{
    // Cuts off fractions: at a stretch of 150, frame 5 becomes 7.
    const auto atSpeed = [this] (int frame) { return (int) ((float) frame * (stretch / 100)); };
    auto &picture = layer (where), &sound = *composition->GetAudioLayerAt (where);

    for (auto* each : { &picture, &sound })
    {
        each->startTime = atSpeed (startTime);
        each->inPoint = atSpeed (first);
        // The last frame of a move is included, so its end is scaled as a length. 30 frames at a
        // stretch of 200 end at 30 * 2 - 1 = 59, where scaling the last frame itself would give
        // 58.
        each->outPoint = isCount() ? atSpeed (last) : atSpeed (last + 1) - 1;
        each->stretch = stretch;
        each->loopableMovie = each == &sound && where == countLayer;
    }

    if (picture.GetSourceId() != movieOf (clipOn (where)))
        picture.SetSourceId (movieOf (clipOn (where)));

    sound.SetSourceId (soundOf (clipOn (where)));

    // The clip counts down.
    picture.reverse = where == countLayer && startCount < endCount;
}

// Clips of 60 frames a second play at 30.
static int onCanvas (const TickfallValues::Clip& clip, int frames)    { return clip.fps == 60.0 ? frames / 2 : frames; }

// Example at 30 frames a second: the product starts at 10 with 60 frames a number, inIndex 5 and
// outIndex 50, and 8 to 5 is chosen. The moves cover the screen at 20 and 12. Then first is 19,
// start is 19 - (120 + 5) = -106, last is -106 + (300 + 50) = 244, and the out move starts at 232.
void KvTickfallSettings::placeCount()
{
    const auto &in = clips[clipOn (inLayer)], &out = clips[clipOn (outLayer)], &count = clips[countClip];
    const auto [lowest, highest] = std::minmax (startCount, endCount);
    const auto framesBefore = [this] (int number)
    {
        // Multiplied in 64 bits and then limited, so large numbers can't overflow. A number above
        // the product's first one gives 0.
        return (int) juce::jlimit<int64_t> (0, 1 << 24, ((int64_t) productStartCount - number) * numberOffset);
    };

    const int first = isUsed (inLayer) ? onCanvas (in, in.fullScreenFrame) - 1 : 0;
    // The clip is moved to the left until the chosen number falls on the frame where the in move
    // covers the screen. From the product's own first number it plays from its beginning, without
    // inIndex.
    const int start = highest == productStartCount ? first : first - onCanvas (count, framesBefore (highest) + inIndex);
    const int last = start + onCanvas (count, framesBefore (lowest) + outIndex);
    // The out move begins early enough to cover the screen just when the last number ends.
    const int outStart = last - onCanvas (out, out.fullScreenFrame);

    place (inLayer, 0, 0, onCanvas (in, in.frames) - 1);
    place (countLayer, start, first, last);
    place (outLayer, outStart, outStart, outStart + onCanvas (out, out.frames));
    composition->duration = isUsed (outLayer) ? layer (outLayer).outPoint + 1 : layer (countLayer).outPoint;
}

void KvTickfallSettings::ArrangeLayers()
{
    // Visibility is set even without sources; the times need them.
    switchLayers();

    if (! hasSources())
        return;

    const auto before = composition->duration;

    if (isCount())
    {
        placeCount();
    }
    else
    {
        // All three layers get times, though only the main one is visible and gives the duration.
        for (const auto where : { inLayer, outLayer, countLayer })
            place (where, 0, 0, onCanvas (clips[clipOn (where)], clips[clipOn (where)].frames) - 1);

        composition->duration = layer (getMainLayer()).outPoint + 1;
    }

    // The duration at normal speed: 60 frames at a stretch of 200 give 30. A stretch of 0 gives 0
    // instead of a division by zero.
    originalDuration = stretch > 0 ? juce::roundToInt (composition->duration * 100 / stretch) : 0;

    // The work area is reset only if the duration changed, so a call that leaves it alone keeps
    // the user's range.
    if (composition->duration != before)
    {
        inPoint = 0;
        outPoint = (float) composition->duration - 1;
    }
}

// A count is known by its first number, which the move has uncovered just before the next one or the other move comes.
int KvTickfallSettings::getFrameAtRest (const KvProductData& data) const
{
    if (! isCount())
        return KvVideoItemSettings::getFrameAtRest (data);

    // Two frames before the next number: 60 frames a number give 58, or 28 for a clip of 60 frames
    // a second. With the count entering at 19 and normal speed, the frame is 19 + 58 = 77, but
    // never later than the start of the out move.
    const int shown = std::max (0, onCanvas (clips[countClip], numberOffset) - 2);
    const int end = isUsed (outLayer) ? layer (outLayer).inPoint : (int) composition->duration - 1;
    return juce::jlimit (0, std::max (0, end), (int) layer (countLayer).inPoint + (int) ((float) shown * stretch / 100));
}

//---- Moves that follow the count

void KvTickfallSettings::ScaleLayers()
{
    auto& main = layer (getMainLayer());
    ScaleComposition (main, LayerUserData::of (main)->scaleType);
    // Must come after the scaling, because the moves copy the result from the count.
    followCount();
}

// A revealer is drawn to fit the count, and goes where that goes. A wipe always covers the screen.
void KvTickfallSettings::followCount()
{
    if (! isCount())
        return;

    const auto& count = layer (countLayer);

    for (const auto where : { inLayer, outLayer })
    {
        auto& move = layer (where);
        // The whole layer of the count is copied over the move, so the move's own LayerSettings
        // are put aside and put back. Only the two blending values follow the count, and a wipe
        // always blends normally.
        LayerSettings own = move;
        own.blendMode = clipOn (where) == revealerClip ? count.blendMode : BlendNormal;
        own.frameBlending = count.frameBlending;
        move = count;
        static_cast<LayerSettings&> (move) = own;
        // The masks that came with the copy are removed and built anew from the shapes at the end.
        move.DeleteAllMask();
        auto& shapes = LayerUserData::of (move)->maskModels;

        if (clipOn (where) == wipeClip)
        {
            shapes.clear();
            // A wipe drops masks, position and size of the count and keeps only its opacity.
            move.transformation = Layer().transformation;
            move.transformation.opacity = count.transformation.opacity;
            ScaleComposition (move, kAutoScaleToCanvas);
        }

        // The copied indexes belong to masks that were just deleted, so they are cleared before
        // the masks are applied.
        for (auto* shape : shapes)
            shape->maskIndex = -1;

        Utilities::applyMask (move, shapes);
    }
}

//---- Copies

void KvTickfallSettings::applySettingsToAll (KvBatchItemDS& source, KvBatchItemDS& target)
{
    // Items of different kinds are left as they are.
    if (target.productData->GetPasteOtionFor (*source.productData) != 0)
        LineSettings::applySettingsToAll (source, target);
}

// The numbers stay the item's own.
void KvTickfallSettings::assignOwnValues (const LineSettings& other)
{
    // Not checked at run time: the caller must pass settings of this same class.
    const auto& same = static_cast<const KvTickfallSettings&> (other);
    // A single move stays without moves, whatever the other has. The layout follows at the end, as
    // clips and sounds may have changed.
    inMove = isCount() ? same.inMove : noInMove;
    outMove = isCount() ? same.outMove : noOutMove;
    soundIsWanted = same.soundIsWanted;
    ArrangeLayers();
}

// Unlike assignOwnValues, this takes the whole TickfallValues part as it is and arranges nothing.
void KvTickfallSettings::copyOwnValues (const LineSettings& other)
{
    static_cast<TickfallValues&> (*this) = static_cast<const KvTickfallSettings&> (other);
}
