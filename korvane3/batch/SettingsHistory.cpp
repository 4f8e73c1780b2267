/*
 * Keeps the steps of one item by comparing digests. The state the item last settled in is `now`;
 * note() moves it to `earlier` when the item's digest has become another, and exchange() shifts it
 * between `earlier` and `later` while the item gets a stored state back. View values and the
 * preset's name are neutralised for the digest, so panning or naming alone makes no step. As a
 * step gives the item other settings, view and open panels are carried over from the former ones.
 */
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/data/records/KvAudioItemSettings.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/StoredView.h>
#include <motionstage/effects/Effect.h>

using juce::String;

//---- How the user looks at an item is no change of it, and stays when he takes one back. Nor is the name of a preset

static auto* pictureOf (const KvBatchItemDS& item)    { return dynamic_cast<KvVideoItemSettings*> (item.itemSettings.get()); }

// A tuple of references: assigning to it writes the members themselves, which getDigest() and
// keepView() rely on.
static auto viewOf (VideoItemValues& values)
{
    return std::tie (values.zoom, values.zoomToFit, values.panX, values.panY, values.canvasBackground);
}

// Under which the user has saved the item's settings, or from which they came
static String* presetNameOf (const KvBatchItemDS& item)
{
    // The pointer leads into the item's own settings, so that getDigest() can blank the name
    // there. It is null when there are no settings, or they are of neither kind.
    if (auto* video = pictureOf (item))
        return &video->globalVideoSettings;

    auto* sound = dynamic_cast<KvAudioItemSettings*> (item.itemSettings.get());
    return sound != nullptr ? &sound->globalAudioSettingsPreset : nullptr;
}

// Hashes the bytes that product, item settings and output settings write one after another into
// memory. std::hash promises equal results only within one run of the program, so a digest is for
// comparing and not for storing.
static size_t digestStored (const KvBatchItemDS& item)
{
    juce::MemoryOutputStream out;
    item.productData->writeProductDataToFile (out);

    if (const auto* seen = dynamic_cast<const StoredView*> (item.itemSettings.get()))
        seen->writeWithoutView (out);
    else if (item.itemSettings != nullptr)
        item.itemSettings->writeSettingsToFile (out, true, nullptr);

    if (item.outputSettings != nullptr)
        item.outputSettings->writeOutputSettingsToFile (out, true);

    return std::hash<std::string_view>() ({ static_cast<const char*> (out.getData()), out.getDataSize() });
}

size_t getDigest (const KvBatchItemDS& item)
{
    String none;
    auto* name = presetNameOf (item);
    // The name is blanked in the item itself while it is written, and comes back at the end of the
    // scope, on either return. Without a name the dummy takes its place.
    const juce::ScopedValueSetter<String> unnamed (name != nullptr ? *name : none, {});
    auto* video = pictureOf (item);

    if (video == nullptr)
        return digestStored (item);

    // The types are spelled out to get copies. With auto this would be references, and restoring
    // would assign the fixed values to themselves.
    const std::tuple<double, bool, int, int, int> shown = viewOf (*video);
    // Zoom 2.5 and zoom 1.0 are both written as 1.0 now, and give the same digest.
    viewOf (*video) = std::tuple (1.0, false, 0, 0, 1);
    const auto digest = digestStored (item);
    viewOf (*video) = shown;
    return digest;
}

// The layers are other ones, and the panels remember by these what stands open.
using Successors = std::map<const void*, const void*>;

// Pairs addresses by position: composition, layers, transformations, effects, attributes and mask
// models. Each list is followed up to the shorter one's end, so of 3 layers before and 2 after,
// the third has no successor.
static Successors findSuccessors (const Composition& former, const Composition& next)
{
    Successors found { { &former, &next } };
    const auto addAll = [&] (const auto& from, const auto& to, auto addParts)
    {
        for (int i = 0; i < std::min (from.size(), to.size()); ++i)
        {
            found[from[i]] = to[i];
            addParts (*from[i], *to[i]);
        }
    };

    addAll (former.GetAllLayers(), next.GetAllLayers(), [&] (const Layer& from, const Layer& to)
    {
        found[&from.transformation] = &to.transformation;
        addAll (from.GetAllEffects(), to.GetAllEffects(), [&] (const Effect& a, const Effect& b)
        {
            for (int i = 0; i < std::min (a.getNumberOfAttribute(), b.getNumberOfAttribute()); ++i)
                found[a.getAttributeAt (i)] = b.getAttributeAt (i);
        });

        const auto *shapes = LayerUserData::of (from), *nextShapes = LayerUserData::of (to);

        if (shapes != nullptr && nextShapes != nullptr)
            addAll (shapes->maskModels, nextShapes->maskModels, [] (auto&, auto&) {});
    });
    return found;
}

// Builds the tree again with the new addresses as keys. An entry without a successor is dropped
// together with its children.
static UIStateInfoMap copyFor (const Successors& successors, const UIStateInfoMap& states)
{
    UIStateInfoMap copies;

    for (const auto& [shown, state] : states)
        if (const auto next = successors.find (shown); next != successors.end() && state != nullptr)
        {
            auto& copy = *(copies[next->second] = std::make_unique<K4UIStateInfo>());
            copy.types = state->types;
            copy.children = copyFor (successors, state->children);
        }

    return copies;
}

static void keepView (KvVideoItemSettings& former, KvVideoItemSettings& next)
{
    viewOf (next) = viewOf (former);

    if (former.composition != nullptr && next.composition != nullptr)
        next.getUIStateInfoMap() = copyFor (findSuccessors (*former.composition, *next.composition), former.getUIStateInfoMap());
}

//---- The steps

static constexpr size_t mostSteps = 30;

// The thumbnail is drawn anew, and would be the largest part of a step.
static std::shared_ptr<const KvBatchItemDS> copySettingsOf (const KvBatchItemDS& item, bool isEdited)
{
    auto copy = item.createCopy();
    copy->edited = isEdited;
    copy->setBatchImages (nullptr);
    copy->batchListImage = copy->batchListImagePlaying = {};
    return copy;
}

// The digest is taken from the item and not from the copy, as a copy has another one, and the next
// note() would see a change where there is none.
SettingsHistory::SettingsHistory (const KvBatchItemDS& item) : now { copySettingsOf (item, item.edited), getDigest (item) } {}

// The stored settings stay those from before the program's change; just the digest that note()
// compares with moves on.
void SettingsHistory::accept (const KvBatchItemDS& item)    { now.digest = getDigest (item); }

void SettingsHistory::note (const KvBatchItemDS& item, const juce::Uuid& nudgedLayer)
{
    const auto next = getDigest (item);

    if (now.digest == next)
    {
        if (const auto* name = presetNameOf (item); name != nullptr && *name != *presetNameOf (*now.settings))    // no step, but it stays
            now.settings = copySettingsOf (item, now.settings->edited);

        return;
    }

    auto before = std::exchange (now, { copySettingsOf (item, true), next });

    // A new change ends redoing, but undone states that are kept become steps back. If `later`
    // holds C and B, both kept, and `now` was A, `earlier` ends with C, B, A.
    for (auto& undone : later)
        if (undone.isKept)
            earlier.push_back (std::move (undone));

    later.clear();

    // Where a layer was left stays a step, though keys move the same one when the item is edited again.
    if (const auto last = std::exchange (lastNudged, nudgedLayer); ! nudgedLayer.isNull() && nudgedLayer == last && ! before.isKept)
        return;

    // The first nudge of a run gets here, the following ones don't: keys that move a layer from 0
    // to 1, 2 and 3 leave one step, at 0.
    earlier.push_back (std::move (before));

    // A loop, since kept states can add several steps at once. The oldest go first.
    while (earlier.size() > mostSteps)
        earlier.pop_front();
}

std::unique_ptr<KvBatchItemDS> SettingsHistory::exchange (KvBatchItemDS& item, bool redoes)
{
    auto &from = redoes ? later : earlier, &to = redoes ? earlier : later;

    if (from.empty())
        return nullptr;

    to.push_back (std::exchange (now, std::move (from.back())));
    from.pop_back();
    // Ends a run of nudges, so that moving the same layer after a step back is a new step.
    lastNudged = juce::Uuid::null();

    auto former = std::make_unique<KvBatchItemDS>();
    // Taken out before the stored values come in, because keepView() still reads the view and the
    // panels' states from them.
    former->itemSettings = std::move (item.itemSettings);
    former->outputSettings = std::move (item.outputSettings);
    item.setOutputValuesFromObject (*now.settings);
    item.edited = now.settings->edited;

    if (auto *before = pictureOf (*former), *next = pictureOf (item); before != nullptr && next != nullptr)
        keepView (*before, *next);

    return former;
}
