/*
 * Tells the user in one sentence which parts of an item's settings the chosen way of passing them
 * on leaves behind. Small predicates look at the video settings, and each that holds adds a phrase
 * to a list, which is then joined into the message. The way decides which predicates are asked at
 * all, and an empty list means no message. The predicates use the composition without a check, so
 * the caller finds out first that there is one.
 */
#include <korvane3/batch/KeptByLists.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/OwnChoices.h>
#include <korvane3/data/records/OwnOutputValues.h>
#include <widgetry/dialogs/MessageDialog.h>

// The test is a plain function pointer, so a lambda that is passed here can't capture anything.
static bool isAnyLayer (const KvVideoItemSettings& video, bool (*has) (const Layer&))
{
    return std::ranges::any_of (video.composition->GetAllLayers(), [has] (auto* layer) { return has (*layer); });
}

static bool isMasked (const Layer& layer)
{
    // A layer may have no user data at all; that counts as not masked.
    const auto* data = LayerUserData::of (layer);
    return data != nullptr && ! data->maskModels.isEmpty();
}

static bool isSilenced (const KvVideoItemSettings& video)
{
    const auto& sounds = video.composition->GetAllAudioLayers();
    // Exactly one audio layer, and it is hidden. With two layers a hidden first one means that the
    // other is heard, which hasOtherSound tells.
    return video.hasSoundEffect && sounds.size() == 1 && ! sounds[0]->visible;
}

static bool isShortened (const KvVideoItemSettings& video)
{
    // outPoint is the last frame that is shown, hence the + 1. With a duration of 100.4 an
    // outPoint of 99 gives 100 < 100, so the whole clip doesn't count as shortened; without trunc
    // it would.
    return video.inPoint > 0 || video.outPoint + 1 < std::trunc (video.composition->duration);
}

// One of two is heard.
static bool hasOtherSound (const KvVideoItemSettings& video)
{
    const auto& sounds = video.composition->GetAllAudioLayers();
    return video.hasSoundEffect && sounds.size() == 2 && ! sounds[0]->visible;
}

void tellWhatOnlyListsKeep (const KvBatchItemDS& item, GivenBy way)
{
    juce::StringArray left;
    const auto add = [&] (bool isLeft, const char* name)
    {
        if (isLeft)
            left.add (name);
    };
    const auto* video = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());
    const bool isPicture = video != nullptr && video->composition != nullptr;
    const bool isCopied = way == GivenBy::copying;
    const bool isPreset = way == GivenBy::preset;    // who saves one has the canvas and the format in mind

    // Parts of one element have effects of their own.
    const bool areEffectsGiven = isPicture && ! isPreset && (way == GivenBy::file || ! video->getLayerForm().alike);

    if (isPicture && ! isPreset)
    {
        add (! areEffectsGiven && isAnyLayer (*video, [] (auto& layer) { return ! layer.GetAllEffects().isEmpty(); }), "the effects");
        add (isAnyLayer (*video, isMasked), "the masks");
        add (isShortened (*video), "the start and duration");
        add (video->showSpeed && video->stretch != 100, "the speed");
        add (video->hasCrossDissolve && video->crossDissolveNumFrames > 0, "the cross dissolve");
        add (way != GivenBy::file && isSilenced (*video), "the switched-off sound");
        add (isCopied && hasOtherSound (*video), "the choice of the sound");
    }

    add (isPicture && way != GivenBy::wizard && video->countsOtherwise(), "the numbers that it counts");

    if (const auto* choices = dynamic_cast<const OwnChoices*> (item.itemSettings.get());
        choices != nullptr && (isPicture || way != GivenBy::file))    // for songs that is said there
        if (const auto* name = choices->getOwnChoice (*item.productData, way == GivenBy::file))
            left.add (name);

    if (const auto* values = dynamic_cast<const OwnOutputValues*> (item.outputSettings.get()); values != nullptr && isCopied)
        if (const auto* name = values->getChosenOwnValue())
            left.add (name);

    // Has to come before the last entry is taken off, or the message would end in "but not" and
    // nothing.
    if (left.isEmpty())
        return;

    const juce::String taker (way == GivenBy::file ? "The file has" : isPreset ? "The preset has"
                                                   : isCopied ? "The other items get" : "New items get");
    // The last phrase is set apart for the "and": three of them become "the masks, the speed and
    // the cross dissolve", while a single one leaves others empty and stands alone.
    const auto last = left[left.size() - 1];
    left.remove (left.size() - 1);
    const auto others = left.isEmpty() ? juce::String() : left.joinIntoString (", ") + " and ";
    Utilities::showErrorMessageDialog (InfoDialog, taker
                                                     + (areEffectsGiven ? " the canvas, the effects and" : isPicture ? " the canvas and" : "")
                                                     + " the format, but not " + others + last
                                                     + ". \"Save Batch List...\" keeps everything.");
}
