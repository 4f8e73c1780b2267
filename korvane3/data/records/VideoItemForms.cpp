// The stored forms that all video lines share: the blocks "COMP" and "LAYER" of batch lists and settings files, and the element
// "itemSettings" of preferences.
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/LargestCanvas.h>
#include <korvane3/data/records/RecordStream.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/maths/NumberText.h>
#include <motionstage/scene/MostLayers.h>

// Readers pass over these numbers without looking at them. They still have to be written, since
// fields are found by their place in the stream alone.
static constexpr int compositionMarker = 28, layerMarker = 276, maskBytes = 72;
static constexpr int newestList = KvBatchItemDS::GetBatchListVersion();

// `full` stands for the form in batch lists, where the version is asked of the stream. The shorter
// form is read as if it came from the newest list.
static RecordReader readerOf (juce::InputStream& in, bool full)
{
    return { in, full ? RecordInput::versionOf (in) : newestList };
}

//---- The composition

// A file tells whether the canvas of a picture was chosen: another one that gets the settings may have another size.
bool KvVideoItemSettings::writeCompositionData (juce::OutputStream& out, bool full) const
{
    RecordWriter write (out);
    write (juce::String ("COMP"));

    if (composition == nullptr)
        return false;

    const auto& c = *composition;
    const auto preset = ! full && isStill && useSourceResolution ? juce::String ("Source Resolution") : videoPreset;
    // The order of these fields is the stored form; readCompositionData() takes them in the same
    // one.
    write (preset, compositionMarker, c.width, c.height, c.bgColor, c.name, c.duration, c.pixelAspect, c.fps);
    return true;
}

void KvVideoItemSettings::readCompositionData (juce::InputStream& in, bool full)
{
    auto read = readerOf (in, full);

    // The tag is used up even when it is another one; the settings themselves then stay unchanged.
    if (read.next<juce::String>() != "COMP")
        return;

    // The values below need a composition to go to.
    if (composition == nullptr)
        createComposition();

    auto& c = *composition;
    // The short form contains a duration too, which must be read to reach the fields behind it.
    // The item's own is kept here and put back at the end: an item of 10 seconds stays that long
    // whatever the settings say.
    const auto ownDuration = c.duration;
    read (videoPreset);
    read.dropped (compositionMarker);
    read (c.width, c.height, c.bgColor, c.name, c.duration, c.pixelAspect, c.fps);

    // A damaged file may hold any number. Out of range it becomes the nearest bound, so a rate of
    // 5000 is read as 1000; -1 passes through all of these.
    c.width = std::clamp (c.width, -1, longestSideOfCanvas);
    c.height = std::clamp (c.height, -1, longestSideOfCanvas);
    c.duration = std::clamp (c.duration, -1.0, 1e7);
    c.fps = std::clamp (c.fps, -1.0, 1000.0);
    c.pixelAspect = std::clamp (c.pixelAspect, -1.0, 10.0);

    if (! full)
        c.duration = ownDuration;
}

//---- Its layers

template <typename LayerType, typename UserData, typename Archive>
static void layerFields (LayerType& layer, UserData& data, Archive& archive, bool full, bool mattes, int presetsSinceList)
{
    // Serves both directions: `archive` is a writer with a const layer or a reader with one to
    // fill. A field that is added or moved here changes writing and reading together, and with
    // them the form of files that already exist.
    archive (layer.name, layer.startTime, layer.inPoint, layer.outPoint);

    // The speed has its place in both forms. In the short one the reader passes over it, so that
    // the fields behind it still line up.
    if (full)
        archive (layer.stretch);
    else
        archive.dropped (layer.stretch);    // an item keeps its own speed

    archive (layer.visible, layer.isAdjustmentLayer, layer.threeDLayer, layer.frameBlending, layer.preserveTransparency, layer.blendMode);
    archive (layer.crossDissolve, layer.crossDissolveFrames, layer.loopableMovie);

    // `mattes` and `presetsSinceList` come from getLayerForm() on both sides. They have to agree
    // for a line of items, or all that follows is read from the wrong place.
    if (mattes)
        archive.above (5, [&]
        {
            archive (layer.reverse, layer.isTrackMatte);
            archive.littleEndian (layer.trackMatte);
        });

    archive.above (presetsSinceList, [&] { archive (data.transformationPresetName, data.scaleType); });
}

// Shared by writer and reader as well. Three vectors of three numbers, three rotations and the
// opacity make 13 values, without tags, so their order is all that tells them apart.
template <typename TransformationType, typename Archive>
static void transformationFields (TransformationType& t, Archive& archive)
{
    for (auto* vector : { &t.position.value, &t.orientation.value, &t.scale.value })
        archive (vector->x, vector->y, vector->z);

    archive (t.rotationX.value, t.rotationY.value, t.rotationZ.value, t.opacity.value);
}

static void writeMasks (RecordWriter& write, const juce::OwnedArray<RemixerModelUI>& masks)
{
    // The second field is a size in bytes: for two masks 72 * 2 + 4 = 148. readMasks() goes by the
    // number of masks behind it.
    write (juce::String ("MASKS"), maskBytes * masks.size() + 4, masks.size());

    for (const auto* mask : masks)
        write (maskBytes, mask->getInitialWidth(), mask->getInitialHeight(), mask->maskInverted, mask->maskMode,
               mask->maskFeatherX, mask->maskFeatherY, mask->maskOpacity, mask->scale.x, mask->scale.y, mask->rotation,
               mask->translation.x, mask->translation.y, mask->translation.z);
}

// Replaces the masks when the tag fits and leaves them alone when it doesn't.
static void readMasks (RecordReader& read, juce::OwnedArray<RemixerModelUI>& masks)
{
    if (read.next<juce::String>() != "MASKS")
        return;

    constexpr int length = 53;    // less than the form says of itself
    masks.clear();
    // The place of the size in bytes.
    read.dropped (0);

    for (int i = read.count (length); --i >= 0;)
    {
        auto* mask = masks.add (new RemixerModelUI());
        Vector3<float> scale, translation;
        float rotation = 0;

        read.dropped (maskBytes);
        // The two are initialised from left to right, which keeps width before height as in the
        // stream.
        const auto width = read.next<int>(), height = read.next<int>();
        read (mask->maskInverted, mask->maskMode, mask->maskFeatherX, mask->maskFeatherY, mask->maskOpacity);
        read (scale.x, scale.y, rotation, translation.x, translation.y, translation.z);

        // What the model has as plain fields was read straight into it; size, scale, rotation and
        // translation go in by its own calls, for which the locals are needed.
        mask->setBounds (width, height);
        mask->scaleRemixer (scale.x, scale.y);
        mask->rotateAxis (rotation);
        mask->translateRemixer (translation.x, translation.y, translation.z);

        // A mask beyond the limit is read to its end and then removed. Stopping the loop instead
        // would leave the stream in the middle of the masks, and the effects behind them would be
        // lost.
        if (masks.size() > mostMasksOfALayer)
            masks.removeLast();
    }
}

// The tag tells the effects of a layer from those of the whole composition; a reader that expects
// one doesn't accept the other.
static constexpr auto layerEffects = "EFFECTS", compositionEffects = "COMPOSITE EFFECTS";

// A count and then one XML text for each effect, without line breaks or header.
static void writeEffects (RecordWriter& write, const char* tag, const Layer& layer)
{
    const auto oneLine = juce::XmlElement::TextFormat().singleLine().withoutHeader();
    write (juce::String (tag), layer.GetNumberOfEffects());

    for (const auto* effect : layer.GetAllEffects())
        write.document (effect->getXmlElement (1)->toString (oneLine));
}

// Collects the stored effects in one element and hands it to the layer, so that this form and the
// one in preferences are both read by Layer::readEffects().
static void readEffects (RecordReader& read, const char* tag, Layer& layer)
{
    if (read.next<juce::String>() != tag)
        return;

    juce::XmlElement known ("EFFECTS");

    // A text that isn't XML costs just its own effect. release() hands each element over to
    // `known`, which deletes it.
    for (int i = read.count (1); --i >= 0;)
        if (auto effect = xml::parseOwn (read.next<juce::String>()))
            known.addChildElement (effect.release());

    const CountedParts ofUser (true);
    // The old effects go once all the new texts have been read. Had the tag not fitted, they would
    // have stayed.
    layer.DeleteAllEffect();
    layer.readEffects (known);
}

// Transformation, masks in the full form, then effects. readLayerLook() must follow the same
// order.
void KvVideoItemSettings::writeLayerLook (juce::OutputStream& out, const Layer& layer, bool full)
{
    const LayerUserData none;
    RecordWriter write (out);
    transformationFields (layer.transformation, write);

    // A layer without user data writes the empty list of `none`: the block has to be there, as the
    // reader expects its tag.
    if (full)
        writeMasks (write, (LayerUserData::of (layer) != nullptr ? *LayerUserData::of (layer) : none).maskModels);

    writeEffects (write, layerEffects, layer);
}

void KvVideoItemSettings::readLayerLook (juce::InputStream& in, Layer& layer, bool full)
{
    LayerUserData none;
    auto read = readerOf (in, full);
    transformationFields (layer.transformation, read);

    // Masks of a layer without user data are read into `none` and vanish with it, but the stream
    // arrives at the effects.
    if (full)
        readMasks (read, (LayerUserData::of (layer) != nullptr ? *LayerUserData::of (layer) : none).maskModels);

    readEffects (read, layerEffects, layer);
}

bool KvVideoItemSettings::writeLayerData (juce::OutputStream& out, bool full) const
{
    if (composition == nullptr)
        return false;

    // Stands in for the user data of layers that have none. Its preset name is emptied, so that no
    // default is stored as if it had been chosen.
    LayerUserData none;
    none.transformationPresetName = {};
    const auto form = getLayerForm();
    RecordWriter write (out);
    write (composition->GetAllLayers().size());

    for (const auto* layer : composition->GetAllLayers())
    {
        const auto* data = LayerUserData::of (*layer) != nullptr ? LayerUserData::of (*layer) : &none;
        // The empty text and the marker are passed over by readLayerData(), which checks "LAYER"
        // alone.
        write (juce::String ("LAYER"), juce::String(), layerMarker);

        if (full)
            write (layer->GetSourceId());

        layerFields (*layer, *data, write, full, form.mattes, form.presetsSinceList);
        // This makes a writer of its own on the same stream, so the look follows directly behind
        // the fields above.
        writeLayerLook (out, *layer, full);
    }

    return true;
}

// Finds the source that a stored layer gets now; -1 means that the layer keeps what it has.
int KvVideoItemSettings::NewSources::find (int layer, int storedId) const
{
    const auto stored = std::find (storedIds.begin(), storedIds.end(), storedId);
    // One source for all is the first. Without stored ids the layer's number is the place;
    // otherwise it is that of the stored id. With stored 7 and 9 and new 20 and 21, a 9 gives
    // place 1 and so 21. An unknown 4 gives place 2, which is past the end, hence -1.
    const auto place = isOneForAll ? 0 : storedIds.empty() ? (size_t) layer : (size_t) std::distance (storedIds.begin(), stored);
    return place < ids.size() ? ids[place] : -1;
}

// Spreads one stored look over the composition: transformation, scale type and preset name go to
// all layers, effects to `takesEffects` alone. `stored` and the composition's layers must have
// user data, as it is used here without a test.
static void giveLookToAll (Composition& composition, const Layer& stored, Layer* takesEffects)
{
    for (auto* layer : composition.GetAllLayers())
    {
        layer->transformation = stored.transformation;
        KvVideoItemSettings::setScaleType (*layer, LayerUserData::of (stored)->scaleType);
        LayerUserData::of (*layer)->transformationPresetName = LayerUserData::of (stored)->transformationPresetName;
    }

    // Null when the settings have more layers than the composition; there is then no place for
    // these effects.
    if (takesEffects == nullptr)
        return;

    takesEffects->DeleteAllEffect();

    // Copies, because `stored` keeps its own and is filled again for the next layer.
    for (const auto* effect : stored.GetAllEffects())
        takesEffects->AddEffect (effect->CreateCopy());
}

// Returns how many layers the stream announced, which may be more than the composition has taken.
int KvVideoItemSettings::readLayerData (juce::InputStream& in, bool full, const NewSources& sources)
{
    const auto form = getLayerForm();
    auto read = readerOf (in, full);
    const CountedParts ofUser (true);
    const int count = read.count (1);
    Layer spare;    // takes what a composition with fewer layers has no place for

    for (int i = 0; i < count; ++i)
    {
        if (read.next<juce::String>() != "LAYER")
            continue;

        // A batch list may have more layers than a new composition. With one present and three
        // stored, the second and third are added as their turn comes, up to the limit.
        if (form.addsLayers && full && composition != nullptr && composition->GetLayerAt (i) == nullptr
             && i < CountedParts::withAdded (mostLayers))
            composition->AddLayer (-1, Layer::videoLayer);

        auto* present = composition != nullptr ? composition->GetLayerAt (i) : nullptr;
        const bool isOnlyLook = form.alike && ! full;    // timing and choice of parts stay the item's own
        // Whatever has no layer to go to, or may not go there directly, is read into `spare`. The
        // stream is thus read to the end of each layer in any case.
        auto& layer = present != nullptr && ! isOnlyLook ? *present : spare;

        // The fields below include the preset name and scale type, which live in the user data;
        // giveLookToAll() relies on it too.
        if (LayerUserData::of (layer) == nullptr)
            layer.userData = std::make_unique<LayerUserData>();

        auto& data = *LayerUserData::of (layer);
        read.dropped (juce::String());
        read.dropped (layerMarker);

        if (full)
        {
            // The stored id is taken from the stream before find() decides, so a source that isn't
            // replaced doesn't shift the fields behind it.
            if (const int id = sources.find (i, read.next<int>()); id >= 0)
                layer.SetSourceId (id);
        }

        layerFields (layer, data, read, full, form.mattes, form.presetsSinceList);
        readLayerLook (in, layer, full);

        // Runs for each stored layer, so the transformation of the last one is what stays on all,
        // while effects go layer by layer.
        if (isOnlyLook && composition != nullptr)
            giveLookToAll (*composition, layer, present);
    }

    return count;
}

// The composition must exist, here and in readCompositionEffects(): neither tests for it.
void KvVideoItemSettings::writeCompositionEffects (juce::OutputStream& out) const
{
    RecordWriter write (out);
    writeEffects (write, compositionEffects, *composition->GetCompositeLayer());
}

void KvVideoItemSettings::readCompositionEffects (juce::InputStream& in)
{
    auto read = readerOf (in, true);
    readEffects (read, compositionEffects, *composition->GetCompositeLayer());
}

//---- The element "itemSettings"

template <typename TransformationType, typename Function>
static void forEachChannel (TransformationType& t, Function&& function)
{
    // Writing and reading both go through this list. The tags are part of stored preferences:
    // renaming one makes older files lose that channel.
    function (t.position, "POSITION");
    function (t.scale, "SCALE");
    function (t.orientation, "ORIENTATION");
    function (t.rotationX, "ROTATION_X");
    function (t.rotationY, "ROTATION_Y");
    function (t.rotationZ, "ROTATION_Z");
    function (t.opacity, "OPACITY");
}

static void writeLayer (juce::XmlElement& element, const Layer& layer)
{
    if (const auto* data = LayerUserData::of (layer))
    {
        auto* scaling = element.createNewChildElement ("LAYER_DATA");
        scaling->setAttribute ("TransformationPresetName", data->transformationPresetName);
        scaling->setAttribute ("scaleType", (int) data->scaleType);
    }

    auto* channels = element.createNewChildElement ("TRANSFORMATION");
    // The channel writes itself here, whereas the form in batch lists takes just its `value`.
    forEachChannel (layer.transformation, [&] (const auto& channel, const char* tag) { channel.writeTo (*channels, tag); });
    layer.writeEffects (element);
}

// Leaves effects and blending to the caller, since one stored element may be read into several
// layers. What the element lacks stays as it is in the layer.
static void readLayer (const juce::XmlElement& element, Layer& layer)
{
    const auto* scaling = element.getChildByName ("LAYER_DATA");

    if (auto* data = LayerUserData::of (layer); data != nullptr && scaling != nullptr)
    {
        data->transformationPresetName = scaling->getStringAttribute ("TransformationPresetName");
        data->scaleType = (SCALE_TYPE) scaling->getIntAttribute ("scaleType");
    }

    if (const auto* channels = element.getChildByName ("TRANSFORMATION"))
        forEachChannel (layer.transformation, [&] (auto& channel, const char* tag) { channel.readFrom (*channels, tag); });
}

// How a layer is laid over the ones below. Parts of one element have it from the item.
static void writeBlending (juce::XmlElement& element, const Layer& layer)
{
    element.setAttribute ("visible", layer.visible ? "true" : "false");
    element.setAttribute ("blendingmode", Layer::GetStringForBlendMode (layer.blendMode));
    element.setAttribute ("istrackmatte", layer.isTrackMatte ? "true" : "false");
    element.setAttribute ("trackmatte", Layer::GetStringForTrackMatteMode (layer.trackMatte));
}

// Older forms say nothing of it.
static void readBlending (const juce::XmlElement& element, Layer& layer)
{
    if (! element.hasAttribute ("blendingmode"))
        return;

    // A missing "visible" means shown; a missing "istrackmatte" means that it is none.
    layer.visible = element.getBoolAttribute ("visible", true);
    layer.blendMode = Layer::GetBlendModeFromStr (element.getStringAttribute ("blendingmode"));
    layer.isTrackMatte = element.getBoolAttribute ("istrackmatte");
    layer.trackMatte = Layer::GetTrackMatteModeFromStr (element.getStringAttribute ("trackmatte"));
}

static void readOwnEffects (const juce::XmlElement& element, Layer& layer)
{
    const CountedParts ofUser (true);
    // Deleted before looking for new ones: an element without "EFFECTS" leaves the layer with
    // none. In the binary form a missing tag keeps the old ones.
    layer.DeleteAllEffect();

    if (const auto* effects = element.getChildByName ("EFFECTS"))
        layer.readEffects (*effects);
}

bool KvVideoItemSettings::writePrefernceXml (juce::XmlElement& parent) const
{
    auto* video = parent.createNewChildElement ("itemSettings")->createNewChildElement ("VideoSettings");
    video->setAttribute ("presetName", videoPreset);
    video->setAttribute ("UseSourceResolution", useSourceResolution ? 1 : 0);
    video->setAttribute ("GlobalVideoSettings", globalVideoSettings);

    // Other versions know neither; they are off unless the user wants them.
    if (hasFrameBlending)
        video->setAttribute ("FrameBlending", 1);

    if (renderAlphaSeparately)
        video->setAttribute ("RenderAlphaSeparately", 1);

    // Written just for lines that offer the choice; the reader asks the same flag.
    if (alphaRenderTypeChoice)
        video->setAttribute ("AlphaOptions", alphaRenderType);

    if (composition != nullptr)
        writeCompositionXml (*video);

    return true;
}

void KvVideoItemSettings::writeCompositionXml (juce::XmlElement& video) const
{
    const auto& c = *composition;
    auto* canvas = video.createNewChildElement ("COMPOSITION");
    canvas->setAttribute ("width", c.width);
    canvas->setAttribute ("height", c.height);
    // NumberText writes the fractions here and reads them back in readCompositionXml(), so both
    // ends have to use it.
    canvas->setAttribute ("fps", NumberText::of (c.fps));
    canvas->setAttribute ("pixelaspect", NumberText::of (c.pixelAspect));
    canvas->setAttribute ("bgcolor", NumberText::ofColour (c.bgColor));
    canvas->setAttribute ("frameblending", c.frameBlending ? "true" : "false");

    const bool areAlike = getLayerForm().alike;

    // Where all layers look alike the first stands for the rest, and blending is left out.
    // Otherwise each gets its own element in the order of the layers, by which they are matched
    // when read.
    for (const auto* layer : c.GetAllLayers())
        if (layer == c.GetLayerAt (0) || ! areAlike)
        {
            auto& element = *canvas->createNewChildElement ("LAYER");
            writeLayer (element, *layer);

            if (! areAlike)
                writeBlending (element, *layer);
        }
}

bool KvVideoItemSettings::readPrefernceXml (const juce::XmlElement& element, bool isItemSettings)
{
    // The caller has either the element itself or the one around it. The test of the name below
    // matters in the first case, where any element could have been given.
    const auto* settings = isItemSettings ? &element : element.getChildByName ("itemSettings");

    if (settings == nullptr || ! settings->hasTagName ("itemSettings"))
        return false;

    if (const auto* video = settings->getChildByName ("VideoSettings"))
    {
        videoPreset = video->getStringAttribute ("presetName");
        // Missing attributes differ in effect: this one keeps the present value, the settings'
        // name becomes "Custom", and the two switches below turn off, as they are written just
        // when they are on.
        useSourceResolution = video->getBoolAttribute ("UseSourceResolution", useSourceResolution);
        globalVideoSettings = video->getStringAttribute ("GlobalVideoSettings", "Custom");
        hasFrameBlending = video->getBoolAttribute ("FrameBlending");
        renderAlphaSeparately = video->getBoolAttribute ("RenderAlphaSeparately");

        if (alphaRenderTypeChoice)
            alphaRenderType = (AlphaRenderTypes) video->getIntAttribute ("AlphaOptions", kAlphaEmbedded);

        readCompositionXml (*video);
    }

    return true;
}

void KvVideoItemSettings::readCompositionXml (const juce::XmlElement& video)
{
    const auto* canvas = video.getChildByName ("COMPOSITION");

    if (canvas == nullptr || composition == nullptr)
        return;

    auto& c = *composition;
    // A missing attribute reads as 0 and so changes nothing: a canvas 1920 wide without a stored
    // "width" stays 1920. Negative numbers are ignored in the same way.
    const auto take = [] (auto& value, auto stored) { value = stored > 0 ? stored : value; };    // no canvas has a 0
    take (c.width, canvas->getIntAttribute ("width"));
    take (c.height, canvas->getIntAttribute ("height"));
    take (c.fps, NumberText::attribute (*canvas, "fps"));
    take (c.pixelAspect, NumberText::attribute (*canvas, "pixelaspect"));
    c.bgColor = NumberText::parseColour (canvas->getStringAttribute ("bgcolor"));
    c.frameBlending = canvas->getBoolAttribute ("frameblending");

    // Without a layer the loop below would have nowhere to put the stored look.
    if (getLayerForm().alike && c.GetAllLayers().isEmpty())    // defaults have none until they keep a look
        setScaleType (*c.AddLayer (-1, Layer::videoLayer), kAutoFitToCanvas);

    const juce::XmlElement* saved = nullptr;    // a layer without one of its own stands as the last

    for (int i = 0; i < c.GetAllLayers().size(); ++i)
    {
        // With three layers and one stored element, the first layer takes it, with effects and
        // blending. For the others there is no next one, so `saved` stays, and they get just its
        // transformation and scaling below.
        if (auto* next = saved == nullptr ? canvas->getChildByName ("LAYER") : saved->getNextElementWithTagName ("LAYER"))
        {
            saved = next;
            readOwnEffects (*saved, *c.GetLayerAt (i));
            readBlending (*saved, *c.GetLayerAt (i));
        }

        // Still null when the canvas has no "LAYER" at all; the layers then stay as they were.
        if (saved != nullptr)
            readLayer (*saved, *c.GetLayerAt (i));
    }
}
