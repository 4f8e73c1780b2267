/*
 * Holds a copy of one batch item and gives its settings, whole or in parts, to the items selected
 * in the batch list. Both ways of pasting go through pasteInto, which asks of each item whether it
 * accepts, changes it, and then reports the change. The settings of the target may do a paste
 * themselves through PasteRules; the general steps here run only where they don't.
 */
#include <korvane3/batch/CopiedAttributes.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/KeptByLists.h>
#include <korvane3/data/records/FittingOutput.h>
#include <korvane3/data/records/LayeredImageValues.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/data/records/RenderedParts.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>

// Without this step the copied item would live until the statics are destroyed, when others that
// it uses may be gone.
static const ProgramStep closing { ProgramStep::releaseItems, [] { KvCopyPasteAttributes::getInstance().clear(); } };

KvCopyPasteAttributes& KvCopyPasteAttributes::getInstance()
{
    // Built at the first call, so it can be asked for whatever the order in which static objects
    // are set up.
    static KvCopyPasteAttributes instance;
    return instance;
}

//---- Parts

// Null for items without pictures
static KvVideoItemSettings* pictureOf (const KvBatchItemDS& item)
{
    // A result that isn't null has a composition, too. The functions that give parts rely on this
    // and don't test again: canPastePartsInto has to come before them.
    auto* settings = dynamic_cast<KvVideoItemSettings*> (item.itemSettings.get());
    return settings != nullptr && settings->composition != nullptr ? settings : nullptr;
}

// True means that the settings of the target have done the paste and the caller must leave it at
// that. False means that they have no rules or that the rule declined, and the general way
// follows. The copied item must have settings, which canPasteInto makes sure of.
static bool isPastedByItsLine (const KvBatchItemDS& from, KvBatchItemDS& to, bool (PasteRules::*paste) (const KvItemSettings&))
{
    auto* rules = dynamic_cast<PasteRules*> (to.itemSettings.get());
    return rules != nullptr && (rules->*paste) (*from.itemSettings);
}

static void giveCanvasSize (const KvBatchItemDS& from, KvBatchItemDS& to)
{
    if (isPastedByItsLine (from, to, &PasteRules::pasteCanvasSize))
        return;

    const auto& source = *pictureOf (from);
    auto& target = *pictureOf (to);
    target.composition->width = source.composition->width;
    target.composition->height = source.composition->height;
    // A still gets square pixels, whatever the source has.
    target.composition->pixelAspect = target.isStill ? 1 : source.composition->pixelAspect;
    target.useSourceResolution = false;     // The size is that of another item now
    // The frame rate isn't pasted, so the name of the preset only holds if both rates agree and
    // the source doesn't use its own resolution. A preset of a 25 fps source becomes "Custom" on a
    // 30 fps target.
    target.videoPreset = source.composition->fps == target.composition->fps && ! source.useSourceResolution
                             ? source.videoPreset : "Custom";
    target.ScaleLayers();
    dropFields (to);
}

// Rule and giver are template arguments, so that each pair makes a plain function that fits into
// the constant table of parts.
template <auto ownRule, auto give>
static void forEachLayer (const KvBatchItemDS& from, KvBatchItemDS& to)
{
    if (isPastedByItsLine (from, to, ownRule))
        return;

    auto &source = *pictureOf (from)->composition, &target = *pictureOf (to)->composition;

    // Layers are paired by their index, and those without a partner are left as they are: with
    // five in the source and three in the target, three are given.
    for (int i = 0; i < std::min (source.GetAllLayers().size(), target.GetAllLayers().size()); ++i)
        give (*source.GetLayerAt (i), *target.GetLayerAt (i));

    pictureOf (to)->ScaleLayers();              // their pictures can have another size
    pictureOf (to)->TransformationChanged();    // layers that follow another
}

static void giveTransformation (const Layer& source, Layer& target)
{
    // The assignment below replaces the whole transformation, so the anchor of the target is set
    // aside and put back.
    auto anchor = target.transformation.anchor;
    target.transformation = source.transformation;
    target.transformation.anchor = std::move (anchor);

    const auto* from = LayerUserData::of (source);

    if (auto* to = LayerUserData::of (target); from != nullptr && to != nullptr)
    {
        to->scaleType = from->scaleType;
        to->transformationPresetName = from->transformationPresetName;
    }
}

static void giveEffects (const Layer& source, Layer& target)
{
    // This can't empty the source, which is the held copy and never an item of the list. A source
    // without effects leaves the target without any.
    target.DeleteAllEffect();

    for (const auto* effect : source.GetAllEffects())
        target.AddEffect (effect->CreateCopy());
}

// As far as both items offer the choice
static void giveWhatIsRendered (const KvVideoItemSettings& source, KvVideoItemSettings& target)
{
    // A target with this choice takes nothing but the type; the single switches below stay as they
    // are.
    if (target.alphaRenderTypeChoice)
        return target.ChangeAlphaRenderType (source.alphaRenderType);

    target.renderAlphaSeparately = source.renderAlphaSeparately;

    if (source.trackMatteSupported)
        target.renderTrackMatte = source.renderTrackMatte;

    if (source.renderAnimationShown && target.renderAnimationShown)
        target.renderAnimation = source.renderAnimation;

    // Has to follow the switches, since the values taken over and those that stayed can leave
    // nothing to render.
    renderAtLeastThePicture (target);
}

static void giveRenderSettings (const KvBatchItemDS& from, KvBatchItemDS& to)
{
    // What is to be kept is taken here, before the first change, and put back when the scope ends,
    // after the last one. The guard therefore needs a name and has to stay on top.
    const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (to) };
    to.setOutputValuesFromObjectNotName (from);

    dropFields (to);
    giveWhatIsRendered (*pictureOf (from), *pictureOf (to));

    const auto* layered = dynamic_cast<const LayeredImageValues*> (from.itemSettings.get());

    if (auto* target = dynamic_cast<LayeredImageValues*> (to.itemSettings.get()); layered != nullptr && target != nullptr)
    {
        // The switch is only taken over where the target has a document to copy.
        target->copyPSD = layered->copyPSD && target->hasDocument;
        target->renderInternalMatte = layered->renderInternalMatte;
    }
}

std::span<const KvCopyPasteAttributes::Part> KvCopyPasteAttributes::getParts()
{
    // Static, as the span that is returned only points to the table.
    static constexpr Part parts[]
    {
        { "Canvas Size",     "Cannot Paste CanvasSize.",               giveCanvasSize },
        { "Transformations", "Cannot Paste Transformations Settings.", forEachLayer<&PasteRules::pasteTransformations,
          giveTransformation> },
        { "Effects",         "Cannot Paste Effects.",                  forEachLayer<&PasteRules::pasteEffects, giveEffects> },
        { "Output Settings", "Cannot Paste Render Settings.",          giveRenderSettings }
    };
    return parts;
}

//---- Copy and paste

void KvCopyPasteAttributes::copySettings()
{
    takeWithoutPreview();

    // Without an active item the earlier copy stays. The copy is separate from the list, so the
    // item can be changed or deleted before the paste.
    if (const auto* item = KvBatchComponent::getPanel()->getActiveBatchItem())
        copied = item->createCopy();
}

bool KvCopyPasteAttributes::canPasteInto (const KvBatchItemDS& item) const
{
    if (copied == nullptr || item.itemSettings == nullptr || copied->itemSettings == nullptr)
        return false;

    const auto &from = *copied->productData, &to = *item.productData;
    const auto &givers = ProductLine::of (from.productType).settings, &takers = ProductLine::of (to.productType).settings;

    // Different products match only if both lines name the same partner. The names are compared as
    // text, since equal literals needn't share an address.
    if (from.productType != to.productType)
        return givers.sharedWith != nullptr && takers.sharedWith != nullptr && juce::String (givers.sharedWith) == takers.sharedWith;

    // Same product: the categories have to agree only where its line asks for that.
    return ! takers.byCategory || from.getCategoryID() == to.getCategoryID();
}

bool KvCopyPasteAttributes::canPastePartsInto (const KvBatchItemDS& item) const
{
    // canPasteInto comes first because it rules out a missing copy, which the last test
    // dereferences.
    return canPasteInto (item) && pictureOf (item) != nullptr && pictureOf (*copied) != nullptr;
}

template <typename Accepts, typename Give>
static void pasteInto (const std::vector<const char*>& refusals, Accepts accepts, Give give)
{
    auto& panel = *KvBatchComponent::getPanel();
    const auto items = panel.getSelectedBatchListItems (true);
    int numRefused = 0;
    takeWithoutPreview();
    // Has to come before the loop, while the items still have their old settings.
    keepSettingsOf (items);

    for (auto* item : items)
    {
        item->edited = true;

        if (accepts (*item))
        {
            give (*item);
            item->imageChanged = true;
        }
        else
            ++numRefused;
    }

    // With nothing selected, the batch isn't marked as altered and no event is sent.
    if (items.empty())
        return;

    // The panels of the edited item still show what was replaced: they hear of it before anything else can happen.
    KvStateManager::getInstance()->setBatchAltered (true);
    KvEventHandler::getInstance()->handleEvent (Event::editDefaultSettings);

    if (KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon)
        panel.updateThumbnails();

    // Each text is shown once for each refused item: two items and three parts make six messages.
    for (const auto* refusal : refusals)
        for (int i = 0; i < numRefused; ++i)
            Utilities::showErrorMessageDialog (TzDialogNotification, refusal);
}

void KvCopyPasteAttributes::pasteSettings()
{
    pasteInto ({ "Cannot Paste Settings." }, [this] (auto& item) { return canPasteInto (item); }, [this] (auto& item)
    {
        const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (item) };

        if (! isPastedByItsLine (*copied, item, &PasteRules::pasteSettings))
        {
            auto* picture = pictureOf (item);
            // Taken before the assignment overwrites the values. The settings object itself stays,
            // only its contents change, so the pointer to the picture can still be used
            // afterwards.
            const auto before = picture != nullptr ? VideoItemValues (*picture) : VideoItemValues();
            *item.itemSettings = *copied->itemSettings;

            if (picture != nullptr)
                keepWhatIsNotGiven (*copied->itemSettings, before, *picture);

            if (canPastePartsInto (item))
                giveWhatIsRendered (*pictureOf (*copied), *picture);
        }

        // Needed after both ways, also when the line has pasted by its own rule. The guard above
        // still has the last word on what it keeps.
        item.setOutputValuesFromObjectNotName (*copied);
    });

    // Without a copy each selected item was refused, and there is nothing to tell of.
    if (copied != nullptr)
        tellWhatOnlyListsKeep (*copied, GivenBy::copying);
}

void KvCopyPasteAttributes::pasteParts (const std::vector<Part>& parts)
{
    // Going on would mark the selected items as edited and the batch as altered, though nothing is
    // given.
    if (parts.empty())
        return;

    std::vector<const char*> refusals;

    for (auto& part : parts)
        refusals.push_back (part.refusal);

    // An item takes all the parts or none, as it is asked once, before the first of them.
    pasteInto (refusals, [this] (auto& item) { return canPastePartsInto (item); }, [&] (auto& item)
    {
        for (auto& part : parts)
            part.give (*copied, item);
    });
}
