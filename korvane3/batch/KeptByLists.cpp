#include <korvane3/batch/KeptByLists.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/OwnOutputValues.h>
#include <widgetry/dialogs/MessageDialog.h>

static bool isAnyLayer (const KvVideoItemSettings& video, bool (*has) (const Layer&))
{
    return std::ranges::any_of (video.composition->GetAllLayers(), [has] (auto* layer) { return has (*layer); });
}

static bool isMasked (const Layer& layer)
{
    const auto* data = LayerUserData::of (layer);
    return data != nullptr && ! data->maskModels.isEmpty();
}

static bool isSilenced (const KvVideoItemSettings& video)
{
    const auto& sounds = video.composition->GetAllAudioLayers();
    return video.hasSoundEffect && sounds.size() == 1 && ! sounds[0]->visible;
}

static bool isShortened (const KvVideoItemSettings& video)
{
    return video.inPoint > 0 || video.outPoint + 1 < std::trunc (video.composition->duration);
}

void tellWhatOnlyListsKeep (const KvBatchItemDS& item, GivenBy way)
{
    const auto* own = dynamic_cast<const OwnOutputValues*> (item.outputSettings.get());

    if (const auto* value = own != nullptr && way == GivenBy::copying ? own->getChosenOwnValue() : nullptr)
        Utilities::showErrorMessageDialog (InfoDialog, juce::String ("The other items get the format, but not ") + value + ".");

    const auto* video = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());

    if (video == nullptr || video->composition == nullptr)
        return;

    // Parts of one element have effects of their own.
    const bool areEffectsGiven = way == GivenBy::file || ! video->getLayerForm().alike;
    const std::pair<bool, const char*> parts[]
    {
        { ! areEffectsGiven && isAnyLayer (*video, [] (auto& layer) { return ! layer.GetAllEffects().isEmpty(); }), "the effects" },
        { isAnyLayer (*video, isMasked), "the masks" },
        { isShortened (*video), "the start and duration" },
        { video->showSpeed && video->stretch != 100, "the speed" },
        { video->hasCrossDissolve && video->crossDissolveNumFrames > 0, "the cross dissolve" },
        { way != GivenBy::wizard && video->countsOtherwise(), "the numbers that it counts" },
        { way != GivenBy::file && isSilenced (*video), "the switched-off sound" }
    };
    juce::StringArray left;

    for (const auto& [isLeft, name] : parts)
        if (isLeft)
            left.add (name);

    if (left.isEmpty())
        return;

    const juce::String taker (way == GivenBy::file ? "The file has" : way == GivenBy::copying ? "The other items get" : "New items get");
    const auto last = left[left.size() - 1];
    left.remove (left.size() - 1);
    const auto others = left.isEmpty() ? juce::String() : left.joinIntoString (", ") + " and ";
    Utilities::showErrorMessageDialog (InfoDialog, taker + (areEffectsGiven ? " the canvas, the effects" : " the canvas")
                                                     + " and the format, but not " + others + last
                                                     + ". \"Save Batch List...\" keeps everything.");
}
