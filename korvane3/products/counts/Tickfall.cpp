/*
 * Ties counts, revealers and wipes into the program: it registers the product line, binds clips
 * for rendering, and supplies cells, the settings page and preview addresses. The settings decide
 * which clip each layer shows, and the records of the item say where that clip comes from. An item
 * read from a list therefore first gets the lengths and rates of its clips copied from its
 * settings into its records. Rendering then goes from layer to clip to record, and stops at the
 * first one that can't be bound.
 */
#include <korvane3/products/counts/Tickfall.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>
#include <widgetry/skin/SkinImage.h>

using juce::String;

// Downloads name their category in itemType, other items in getCategoryID(). The registration uses
// this test to offer the wizard for counts but not for revealers and wipes alone.
static bool isCount (const KvProductData& item)
{
    return (item.productType == kTzDownloads ? item.itemType : item.getCategoryID()) == "Tickfalls";
}

static const ProductLine::Registration line
{ {
    .type = kKinetilesPro, .facadeName = "Tickfall", .create = newFacade<KvTickfallFacade>,
    .browse = { .holds = "Countdowns", .dragImage = "Ktl/ktl_icon_verysml_star", .treeLogo = "KTL_pro",
                .wizard = { .item = "Open in Tickfalls Wizard...", .command = "Tickfalls Wizard...", .commandNumber = 63,
                            .kindOfItem = "a countdown", .download = "Open in Tickfalls Wizards...", .isFor = isCount } },
    .preview = { .ownAddress = true, .sound = true, .startsEmpty = true, .cellLoop = CellLoop::never },
    .catalog = { .refersToItems = true, .refersOnlyIn = "Tickfalls" },
    .settings = { .byCategory = true },
    .logWord = "Tickfall"
} };
using Record = KvTickfallProductData;

static constexpr OutputLayout outputLayout { .order = OutputLayout::soundFirst };

KvTickfallItemOutputSettings::KvTickfallItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

// Movie and sound of a layer share one index. A layer that isn't used is skipped, so an item that
// lacks a move can still be rendered while that move is off. Settings or data of another class
// make the casts throw.
bool KvTickfallRenderer::bindMedia (const KvVideoProductData& data, const KvVideoItemSettings& itemSettings, Composition& copy)
{
    const auto& settings = dynamic_cast<const KvTickfallSettings&> (itemSettings);

    for (int i = 0; i < KvTickfallSettings::numLayers; ++i)
    {
        if (! settings.isUsed (i))
            continue;

        const auto* clip = settings.recordOf (settings.clipOn (i), dynamic_cast<const Record&> (data));

        if (clip == nullptr)
            return refuse ("The catalog lacks a move of " + data.getItemID() + ".");

        if (bindMovie (*copy.GetLayerAt (i), *clip) == nullptr || ! bindSound (*copy.GetAudioLayerAt (i), *clip, 0))
            return false;

        copy.GetLayerAt (i)->frameBlending = settings.hasFrameBlending;
        // Of the three sounds only the count's is marked as loopable.
        copy.GetAudioLayerAt (i)->loopableMovie = i == KvTickfallSettings::countLayer;
    }

    return true;
}

// The tips are replaced after addSwitches has made the marks, so each of them shows the same one.
std::vector<LineCell::Mark> KvTickfallThumbnailCell::getMarks() const
{
    std::vector<Mark> marks;
    addSwitches (marks, "Noisewell");

    for (auto& mark : marks)
        mark.tip = "NWX";

    return marks;
}

// A cell without a record gets the HD picture; the null test has to come before getVariant().
juce::Image KvTickfallThumbnailCell::getPlaceholder() const
{
    return getRecord() != nullptr && getRecord()->getVariant() == "Wipes_SD" ? "dummy_thumbnail.png"_skin : "dummy_thumbnail_hd.png"_skin;
}

// Links between settings and sounds, sounds and player, and count and player run both ways. The
// count also reaches settings and sounds, and effects reach the count, without a link back.
KvTickfallSettingsUI::KvTickfallSettingsUI()
{
    auto& player = *preview.getPlayer();
    settings.addTarget (&sounds);
    sounds.addTargets ({ &settings, &output, &player });
    count.addTargets ({ &player, &settings, &sounds });
    player.addTargets ({ &sounds, &count });
    effects.addTarget (&count);
}

//---- Facade

// A list has the lengths and rates of an item's clips only among its settings.
std::unique_ptr<KvBatchItemDS> KvTickfallFacade::getBatchFromFile (juce::InputStream& in, ProductTypes type)
{
    auto item = FacadeWithSoundList::getBatchFromFile (in, type);

    if (item == nullptr)
        return {};

    const auto& settings = dynamic_cast<const KvTickfallSettings&> (*item->itemSettings);
    auto& data = dynamic_cast<Record&> (*item->productData);

    // A move that the item lacks is passed over. Negative lengths become 0 first, as -1 cast to
    // uint32_t would be 4294967295 frames.
    const auto complete = [&] (Record* record, KvTickfallSettings::Clips clip)
    {
        if (record != nullptr)
        {
            record->frames = (uint32_t) std::max (0, settings.clips[clip].frames);
            record->originalFps = settings.clips[clip].fps;
        }
    };

    // The item's own record is the clip on its main layer, which differs by kind. The records of
    // the moves are filled separately.
    complete (&data, settings.clipOn (settings.getMainLayer()));
    complete (data.getRevealer(), KvTickfallSettings::revealerClip);
    complete (data.getWipe(), KvTickfallSettings::wipeClip);
    return item;
}

// The movie carries its sound.
PreviewFiles KvTickfallFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    const auto movie = FacadeWithSoundList::previewFiles (item, folder).movieFile;
    return { movie, movie };
}

String KvTickfallFacade::previewAddress (KvBatchItemDS& item)
{
    // The kind is the index into links, so it is checked before use. The order of links has to
    // follow VolumeKind, from count at 0 to wipeSD at 3.
    const auto* clip = clipOf (item);

    if (clip == nullptr || clip->volumeKind < Record::count || clip->volumeKind > Record::wipeSD)
        return {};

    const auto& paths = *KvPathsManager::getInstance();
    const String links[] { paths.TickfallWebPreviewsURL, paths.TFRevealersWebPreviewsURL, paths.TFWipesHDWebPreviewsURL,
                           paths.TFWipesSDWebPreviewsURL };
    // Without a base address the result is empty, rather than a bare name that looks like an
    // address.
    return links[clip->volumeKind].isEmpty() ? String() : links[clip->volumeKind] + clip->getPreviewNameOnWeb();
}

// A count, or data of another class, gives plain "Tickfall"; an SD wipe gives "Tickfall Wipes_SD".
String KvTickfallFacade::getNameOfDefaults (const KvProductData& data)
{
    const auto* clip = dynamic_cast<const Record*> (&data);
    return clip == nullptr || clip->volumeKind == Record::count ? "Tickfall" : "Tickfall " + clip->getVariant();
}
