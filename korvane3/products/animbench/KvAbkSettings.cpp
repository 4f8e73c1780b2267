/*
 * Turns the record of an animated element into a composition with one layer for each part: entry,
 * loop and exit, or a single layer for a whole clip. getLayerParts() fixes the order of the parts,
 * and every other method relies on a layer's index meaning the same part there.
 * applySettingsFromProductData() builds the layers, and arrangeLayers() lays them end to end,
 * again whenever the speed changes. loopLength, stretch and the visibility of the layers decide
 * the duration.
 */
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/kit/MiscBlock.h>
#include <kit/ProductNumbers.h>

static constexpr int blockNumber = 10;    // the line took the form over from Kinetiles
// Starts without layers, since applySettingsFromProductData() adds one for each part of the item.
static const SettingsRow defaults { .canvases = { { 1920, 1080, 29.97, 1.0, "Source Resolution" } },
                                    .audioPreset = "DV Quality", .zoom = 25,
                                    .scaleType = kAutoFitToCanvas, .layers = 0, .layersAlike = true };
static const SettingsLayout settingsLayout { .tagNumber = blockNumber, .accepted = { kAnimbench, kQuickdeck, kQuickdeckAE, kQuickdeckMotion,
                                                                                     kQuickdeckVegas, kQuickdeckPremiere },
                                             .blocks = { Blocks::sharedSourcesWithColour, Blocks::composition, Blocks::trackMatte,
                                                         Blocks::layers, Blocks::misc },
                                             .xml = { .sound = XmlForm::beside, .audioIndex = true, .trackMatte = true } };
static constexpr OutputLayout outputLayout { .soundElement = true, .factoryFields = NoField, .factoryPreset = "Custom" };

KvAbkItemOutputSettings::KvAbkItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

KvAbkSettings::KvAbkSettings() : LineSettingsOf (defaults, settingsLayout)
{
    renderTrackMatte = useSourceResolution = true;
}

// An item with entry and exit but no loop still gets three parts, the middle one a pause: entry |
// exit gives entry, loop, exit. An entry alone gives one part, and an item with none of the three
// bits gives an empty list. The list is cut to the given number of layers, so its indices stay
// valid for the composition.
std::vector<MotionParts> KvAbkSettings::getLayerParts (const KvAbkProductData& item, int layers)
{
    std::vector<MotionParts> parts;

    for (const auto part : { entryPart, loopPart, exitPart })
        if ((item.motionType & part) != 0 || (part == loopPart && item.motionType == (entryPart | exitPart)))    // a pause between the two
            parts.push_back (part);

    parts.resize ((size_t) std::min ((int) parts.size(), layers));
    return parts;
}

// A whole clip, and a layer beyond the parts, play the item itself. A pause has no movie of its
// own and gets the record of the entry, whose last frame it holds. The result can be null, so
// callers check it.
const KvAbkProductData* KvAbkSettings::getRecordOfLayer (const KvAbkProductData& item, int layer)
{
    const auto parts = getLayerParts (item, 3);

    if ((item.motionType & wholeClip) != 0 || layer >= (int) parts.size())
        return &item;

    return item.getPart (parts[(size_t) layer] == loopPart && item.isPaused() ? entryPart : parts[(size_t) layer]);
}

//---- From an item

void KvAbkSettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* item = dynamic_cast<const KvAbkProductData*> (&data);

    if (item == nullptr)
        return;

    auto& c = *composition;
    c.width = item->width;
    c.height = item->height;
    c.fps = 29.97;
    c.pixelAspect = item->getPixelAspect();

    const auto parts = getLayerParts (*item, 3);

    for (const auto part : parts.empty() ? std::vector<MotionParts> { wholeClip } : parts)
    {
        auto* layer = c.AddLayer (-1, Layer::videoLayer);
        setScaleType (*layer, row.scaleType);

        // The pause shows a frame of the entry, so it shares the source of the first layer instead
        // of getting one of its own.
        if (part == loopPart && item->isPaused())
            layer->SetSourceId (c.GetLayerAt (0)->GetSourceId());
        else
            giveNewSource (*layer, SOURCE_TYPE::movie);

        layer->createUI = layer == c.GetLayerAt (0);    // what is done to it, the others get too
        // A pause put in by getLayerParts() has no bit in motionType, so it shows whatever parts
        // are selected.
        layer->visible = part == wholeClip || (item->selectedParts & part) != 0 || (item->motionType & part) == 0;
    }

    loopLength = 1;
    sourceWidth = item->width;
    sourceHeight = item->height;
    // Needs the layers and loopLength set above, and sets the duration that originalDuration keeps
    // below.
    arrangeLayers (*item);
    setPreviewPath (data);
    originalDuration = (int) c.duration;
}

// A clip of 60 frames a second plays at 30.
static int getLength (const KvAbkProductData* part, const KvAbkProductData& item, float stretch)
{
    // 120 frames at 60 a second count as 60, and a stretch of 200 percent makes them 120 again. A
    // missing record counts as no frames.
    const int frames = part == nullptr ? 0 : (int) (item.originalFps == 60.0 ? part->frames / 2 : part->frames);
    return (int) std::nearbyint ((float) frames * (stretch / 100));
}

// Places the visible layers one after another; hidden ones take no time, so what follows moves up.
// An entry of 30 frames, a pause of one second and an exit of 30 at 29.97 fps take frames 0 to 29,
// 30 to 58 and 59 to 88: a duration of 89. The pause has 29 frames because the rate is rounded
// down.
void KvAbkSettings::arrangeLayers (const KvAbkProductData& item)
{
    auto& c = *composition;
    const bool isOneClip = (item.motionType & wholeClip) != 0;
    const auto parts = getLayerParts (item, c.GetAllLayers().size());
    const int pause = (int) (loopLength * std::floor ((float) c.fps) * (stretch / 100));
    int next = 0;

    for (int i = 0; i < c.GetAllLayers().size(); ++i)
    {
        auto& layer = *c.GetLayerAt (i);

        if (! layer.visible)
            continue;

        const auto part = i < (int) parts.size() ? parts[(size_t) i] : wholeClip;
        const bool isPause = part == loopPart && item.isPaused();
        const int frames = getLength (getRecordOfLayer (item, i), item, stretch);
        const int length = isPause ? pause : part == loopPart ? (int) ((float) frames * loopLength) : frames;

        layer.stretch = stretch;
        layer.inPoint = next;
        // With an entry of 30 frames the pause starts at -29, which puts the entry's last frame,
        // 29, on 0. wasReadFromList() relies on this relation.
        layer.startTime = isPause ? 1 - frames : next;
        layer.freezeFrame = isPause ? frames - 1 : -1;    // the last of the entry
        layer.reverse = part == exitPart && isOneClip;    // the entry backwards
        // Out points are inclusive, and even a part of no length keeps one frame.
        layer.outPoint = next + std::max (1, length) - 1;
        next = layer.outPoint + 1;
    }

    // A part that the user chose stays as far as it fits, and goes on to the end if it did. Who tries fewer loops has it again afterwards.
    if (const Part now { inPoint, outPoint, c.duration }; now != fittedPart)
        chosenPart = now;

    c.duration = std::max (1, next);
    const auto last = (float) c.duration - 1;
    inPoint = chosenPart.inPoint > last ? 0 : chosenPart.inPoint;
    // If frames 10 to 49 of 100 were chosen and the duration drops to 30, 10 to 29 remain.
    // chosenPart still holds 10 to 49, so they come back when the duration does. fittedPart
    // records what was set here, which tells a later change by others from this fitting.
    outPoint = chosenPart.outPoint + 1 >= chosenPart.length ? last : std::min (chosenPart.outPoint, last);
    fittedPart = { inPoint, outPoint, c.duration };
}

const char* KvAbkSettings::getOwnChoice (const KvProductData&, bool inFile) const
{
    const auto& parts = composition->GetAllLayers();
    const bool playsAll = std::all_of (parts.begin(), parts.end(), [] (auto* part) { return part->visible; });
    // Null means there is nothing to report. For a file the loop length doesn't count as a choice,
    // since the misc block carries it.
    return playsAll && (inFile || loopLength == 1) ? nullptr : "the parts that play";
}

// Lists don't keep which frame a pause shows.
void KvAbkSettings::wasReadFromList (const KvProductData& data)
{
    const auto* item = dynamic_cast<const KvAbkProductData*> (&data);

    if (item == nullptr || ! item->isPaused())
        return;

    // The index advances for each part, not just for the loop, to keep layers and parts in step.
    for (int i = 0; const auto part : getLayerParts (*item, composition->GetAllLayers().size()))
        if (auto& layer = *composition->GetLayerAt (i++); part == loopPart)
            layer.freezeFrame = -layer.startTime;    // it starts so that the entry's last frame falls on 0
}

void KvAbkSettings::takeFromFile (const KvItemSettings& loaded)
{
    LineSettings::takeFromFile (loaded);

    if (const auto* other = dynamic_cast<const KvAbkSettings*> (&loaded))
        loopLength = other->loopLength;
}

void KvAbkSettings::setStretch (float percent, const KvProductData* data)
{
    stretch = percent;
    // Without this record arrangeLayers() compares the present in and out points with an empty one
    // and takes them as a new choice, along with the duration before the change of speed.
    fittedPart = {};    // setSpeedOfPart() knows it at other speeds

    if (const auto* item = dynamic_cast<const KvAbkProductData*> (data))
        arrangeLayers (*item);
}

//---- Previews

void KvAbkSettings::setPreviewPath (const KvProductData& data)
{
    const auto* item = dynamic_cast<const KvAbkProductData*> (&data);

    if (item == nullptr)
        return;

    juce::String folder;
    auto option = kPreviewsOnWeb;
    item->getPreviewsInstallPath (folder, option);
    trackMatteSupported = item->getTrackMatte().has_value();

    for (int i = 0; i < composition->GetAllLayers().size(); ++i)
        if (const auto* shown = getRecordOfLayer (*item, i))
        {
            setContentSpecificPreviewPath (*composition->GetLayerAt (i), *shown, folder);

            if (auto* source = getSource (composition->GetLayerAt (i)); source != nullptr && item->premultiplyColour.isNotEmpty())
                source->preMulColor = juce::Colour::fromString (item->premultiplyColour);
        }
}

void KvAbkSettings::setContentSpecificPreviewPath (Layer& layer, const KvAbkProductData& part, const juce::String& folder)
{
    auto* source = getSource (&layer);

    if (source == nullptr)
        return;

    // A folder that is no absolute path, such as a web address, gives no local file.
    showPreview (layer, part, juce::File::isAbsolutePath (folder) ? part.GetProductSpecificPreviewFilePath (folder) : juce::File(),
                 folder.isNotEmpty());
    source->alphaType = Premultiplied;
    // Drops the matte of an earlier call, as the return below would otherwise leave it in place.
    source->matteSource.reset();

    if (! isDownloaded)
        return;

    const auto ofContent = juce::File (folder).getChildFile (part.getItemID() + ".mov");

    giveMatte (*source, part.previewColourId,
               { part.GetProductSpecificMatteFilePath (folder), part.matteContentId.isNotEmpty() ? ofContent : juce::File() });
}

// The cast is unchecked: other must be a KvAbkSettings.
void KvAbkSettings::copyOwnValues (const LineSettings& other)    { loopLength = static_cast<const KvAbkSettings&> (other).loopLength; }

//---- Stored

void KvAbkSettings::writeMisc (SettingsWriter& write) const    { MiscBlock::elementWithMatte (*this, loopLength, write); }
// Reading has to name the same block and value as writeMisc(), or loopLength won't survive being
// stored.
void KvAbkSettings::readMisc (SettingsReader& read)            { MiscBlock::elementWithMatte (*this, loopLength, read); }
