/*
 * Registers the line with the browser, wizard and catalog, and supplies what its transitions need
 * beyond the shared kit: media for rendering, thumbnails, tree rows, preview files and source
 * folders. Much of it turns on where a clip comes from, since the clips of bundles and templates
 * pass through here too and keep their files in other places than the line's own. For a render,
 * bindMedia first prepares a copy of the composition with the transition alone visible, and
 * makePasses then extends the last pass when the clip has a track matte. The facade methods answer
 * separate questions and keep no state between calls.
 */
#include <korvane3/products/transitions/Slidewisps.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/data/state/ProductTabInfo.h>
#include <korvane3/products/kit/MediaLocator.h>
#include <korvane3/products/music/Noisewell.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

static constexpr auto soundCategory = "NWX";
static bool isTransition (const KvProductData& item)    { return item.getCategoryID() != soundCategory; }

// The sounds live in this line too, under a category of their own. The isFor test keeps them out
// of the wizard, which needs a transition, and soundCategory tells the browser which category they
// are.
static const ProductLine::Registration line
{ {
    .type = kSlidewisps, .facadeName = "Slidewisps", .create = newFacade<KvSlidewispsFacade>,
    .browse = { .holds = "Transitions between two clips", .dragImage = "slidewisps_icon_verysml_star",
                .wizard = { .item = "Open in Slidewisps Wizard...", .command = "Slidewisps Wizard...", .commandNumber = 60,
                            .kindOfItem = "a transition", .isFor = isTransition },
                .soundCategory = soundCategory },
    .preview = { .ownAddress = true, .sound = true, .startsEmpty = true, .cellLoop = CellLoop::never, .twoMovies = true },
    .catalog = { .refersToItems = true, .keepsSourceSize = true, .laterKeys = { "matteName" } },
    .install = { .growsByPacks = true, .banner = "TC_vertical.png"_skin },
    .settings = { .defaultsNameCategory = true }
} };

//---- Output

static constexpr OutputLayout outputLayout { .order = OutputLayout::ofTransitions };

KvSlidewispsItemOutputSettings::KvSlidewispsItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}

// The choices about sound, and the name of the preset, stay those of the other line.
std::unique_ptr<KvOutputSettings> KvSlidewispsItemOutputSettings::createCopyForCBK (ProductTypes) const
{
    // The copy begins as the default output of the other line, so that it has that line's type.
    // Without a facade for it the result is null, which callers must expect.
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (kCutbench);
    auto converted = facade != nullptr ? facade->getDefaultOutputSettingsForUserPrefs() : nullptr;

    if (auto* output = dynamic_cast<KvVideoOutputSettings*> (converted.get()))
    {
        *converted = *this;
        // These three are set after the assignment, which would otherwise overwrite them with the
        // values of this line.
        output->presetName = {};
        output->SetAudioFormat (kFormatWav);
        output->SetTrackOptions (kSoundInMovie);
    }

    return converted;
}

std::unique_ptr<KvOutputSettings> KvSlidewispsItemOutputSettings::makeFrom (const KvOutputSettings& element)
{
    auto made = std::make_unique<KvSlidewispsItemOutputSettings>();
    // The assignment goes through the common base type, because the element comes from another
    // line. What this class adds keeps the values that its constructor gave it.
    static_cast<KvOutputSettings&> (*made) = element;
    return made;
}

//---- Renderer

bool KvSlidewispsRenderer::bindMedia (const KvVideoProductData& clip, const KvVideoItemSettings& settings, Composition& copy)
{
    // The copy may arrive with reference pictures or a matte showing. Hiding every layer but the
    // transition and clearing the matte links gives the passes a plain start; makePasses adds the
    // matte again where one is needed.
    for (auto* layer : copy.GetAllLayers())
    {
        layer->visible = layer->index == KvSlidewispsSettings::transition;
        layer->isTrackMatte = false;
        layer->trackMatte = NoTrackMatte;
        takeSpeed (*layer, settings);
    }

    // This has to follow the loop, so that the second alpha takes over a transition whose speed is
    // already set.
    KvSlidewispsSettings::followTransition (copy);

    if (bindMovie (*copy.GetLayerAt (KvSlidewispsSettings::transition), clip) == nullptr)
        return false;

    // Clips of bundles and templates look for their sounds in other folders, unless they come from
    // a container. Then, as for the line's own clips, the usual search is enough.
    const bool isOfOtherLine = kindOf (clip.itemProductType) == ItemKind::bundle || kindOf (clip.itemProductType) == ItemKind::project;
    return isOfOtherLine && ! clip.isFromContainer() ? bindSoundsOfOtherLine (clip, copy) : bindSounds (clip, copy);
}

// Where a template has installed the sources of its transition; none when it isn't installed.
static File installedWithTemplate (const KvProductData& data)
{
    String previews;
    auto option = kPreviewsOnWeb;
    data.getPreviewsInstallPath (previews, option);
    // The path that is filled in counts only when it is absolute. Otherwise the result is an empty
    // File, whose path is empty as well.
    return File::isAbsolutePath (previews) ? findBelow (File (previews), data.sourceInstallPath) : File();    // a list may name any folder
}

// A bundle keeps the sounds beside the clip. A template has them in a folder of their own, or among what it has installed.
bool KvSlidewispsRenderer::bindSoundsOfOtherLine (const KvVideoProductData& clip, Composition& copy)
{
    const bool isOfTemplate = kindOf (clip.itemProductType) == ItemKind::project;

    // The counter moves on for each layer, also for those that are skipped, so layer 1 is still
    // matched with sound 1 when layer 0 is hidden.
    for (int i = 0; auto* layer : copy.GetAllAudioLayers())
    {
        const auto* sound = dynamic_cast<const KvNoisewellProductData*> (clip.getSound (i++));
        // A layer is heard only if the settings show it and the clip has a sound for it. A missing
        // sound silences its layer and is no failure, whereas a sound that is wanted but not found
        // on disk ends the binding with false.
        layer->visible = layer->visible && sound != nullptr;

        if (! layer->visible)
            continue;

        const auto name = sound->getItemID() + ".wav";
        auto& source = addSource (*layer, SOURCE_TYPE::sound);
        layer->SetSourceId (source.id);

        // The folder named by the parent id is tried first: the sound's own parent for a template,
        // the clip's for a bundle. Only a template gets the second try, among its installed
        // sources.
        if (! findMedia (source, clip, rootPath, isOfTemplate ? sound->parentId : clip.parentId, name)
             && ! (isOfTemplate && findMedia (source, clip, installedWithTemplate (clip).getFullPathName(), {}, name)))
            return false;
    }

    return true;
}

// A matte fits its transition only when the same effects bend both. In a package it may be a still.
std::vector<PassRenderer::Pass> KvSlidewispsRenderer::makePasses (const KvVideoProductData& clip, const KvVideoItemSettings& settings,
                                                                  KvVideoOutputSettings& output)
{
    auto result = PassRenderer::makePasses (clip, settings, output);
    const auto matte = clip.getTrackMatte();

    // The matte is rendered by the last pass, so its prepare step is wrapped. The old step is
    // copied into the lambda before the assignment replaces it, and runs first inside. A pass
    // without such a step is left as it is.
    if (matte && ! result.empty() && result.back().prepare != nullptr)
        result.back().prepare = [prepare = result.back().prepare, isStill = matte->name.endsWithIgnoreCase (".png")] (Composition& c)
        {
            prepare (c);
            KvSlidewispsSettings::takeShapingEffects (c);

            if (auto& layer = *c.GetLayerAt (KvSlidewispsSettings::secondAlpha); layer.visible)
            {
                // The type must be set before the importer is made, since a still and a movie are
                // opened in different ways. A name ending in .png, in capitals or not, means a
                // still.
                Project::GetInstance().GetSourceWithId (layer.GetSourceId())->type = isStill ? SOURCE_TYPE::image : SOURCE_TYPE::movie;
                layer.initImporter();    // it was hidden when the composition was loaded
            }
        };

    return result;
}

//---- Pictures

std::vector<LineCell::Mark> KvSlidewispsThumbnailCell::getMarks() const
{
    const auto* clip = dynamic_cast<const KvSlidewispsProductData*> (getRecord());
    std::vector<Mark> marks;

    // A record of another type, or none, gets the full screen mark, so a cell shows exactly one of
    // the two.
    if (clip != nullptr && clip->isDoubleAlpha())
        marks.push_back ({ "alpha_double_icon.png"_skin, "Double Alpha Wipe", {} });
    else
        marks.push_back ({ "alpha_single_icon.png"_skin, "Full Screen Wipe", {} });

    addSwitches (marks, "Noisewell");
    return marks;
}

juce::Image KvSlidewispsThumbnailCell::getPlaceholder() const
{
    return getRecord() != nullptr && getRecord()->getVariant() == "HD" ? "dummy_thumbnail_hd.png"_skin : "dummy_thumbnail.png"_skin;
}

juce::Image KvSlidewispsBatchImages::findImage (const KvProductData& data) const
{
    // A template keeps its thumbnails among its installed previews, under the item ID. When these
    // aren't installed the image is null.
    if (kindOf (data.itemProductType) != ItemKind::project)
        return LineBatchImages::findImage (data);

    String folder;
    auto option = kPreviewsOnWeb;
    data.getPreviewsInstallPath (folder, option);
    return File::isAbsolutePath (folder)
               ? media::loadForeignPicture (File (folder).getChildFile ("Thumbnails/" + data.getItemID() + "_Thumb.jpg"))
               : juce::Image();
}

// The transition alone, on its way over the screen.
int KvSlidewispsFacade::prepareThumbnail (const KvBatchItemDS& item, Composition& copy)
{
    // The second alpha and both reference pictures are hidden, which leaves the transition as the
    // one picture layer to draw.
    for (const auto place : { KvSlidewispsSettings::secondAlpha, KvSlidewispsSettings::outgoing, KvSlidewispsSettings::incoming })
        copy.GetLayerAt (place)->visible = false;

    const auto& clip = static_cast<const KvSlidewispsProductData&> (*item.productData);
    // A clip at 60 frames per second counts half its frames. The narrow tolerance leaves 59.94
    // out, as it is 0.06 away.
    const int frames = std::abs (clip.originalFps - 60) < 0.001 ? (int) clip.frames / 2 : (int) clip.frames;
    // The frame returned lies halfway to the end of a double alpha, or halfway to the frame that
    // hides the cut. A double alpha of 60 frames at 60 per second gives 30, then 15, and at a
    // stretch of 200 percent frame 30. A full screen wipe covered at frame 20 gives 10 at normal
    // speed.
    const int end = clip.isDoubleAlpha() ? frames : clip.fullScreenFrame;
    return (int) (copy.GetLayerAt (KvSlidewispsSettings::transition)->stretch / 100 * (float) (end / 2));
}

//---- Tree

// Packs that were downloaded have a row of their own.
static constexpr const char* downloads = "Slidewisps Downloads";

void KvSlidewispsFacade::addTreeItems (KvProductTreeItem& row)
{
    const bool isOfDownloads = row.getTabInfo() != nullptr && row.getTabInfo()->productName.equalsIgnoreCase (downloads);
    // Captured by value, because the style keeps this test and may call it after the locals here
    // are gone. It sorts volumes by the product name of their preview disc, ignoring case.
    const auto belongsHere = [=] (const VolumeInfo& volume)
    {
        const auto disc = KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version).previewDiscId;
        return KorvaneDB::GetNewProdNameForDiscId (disc).equalsIgnoreCase (isOfDownloads ? downloads : "");
    };

    auto style = getVolumeStyle();
    style.isAmber = isOfDownloads;
    style.shows = belongsHere;
    VolumeRow::addRows (row, kSlidewisps, getRowsBelowVolumes(), style);
}

juce::Image KvSlidewispsFacade::loadProductItemImages (const ProductTabInfo& row)
{
    return skinImage (row.productName.equalsIgnoreCase (downloads) ? "DownloadableSlidewisps.png" : "Slidewisps.png", "Slidewisps");
}

//---- Files

// The browser has previews of its own, which show the transition between two clips.
PreviewFiles KvSlidewispsFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    constexpr int lastVolumeByResolution = 12;
    auto files = FacadeWithSoundList::previewFiles (item, folder);

    if (const auto* clip = clipOf (item); clip != nullptr && File::isAbsolutePath (folder))
    {
        const int volume = clip->volumeNumber != 0 ? clip->volumeNumber : KorvaneDB::getVolNumberOnVolume (clip->volumeName);
        // Later volumes of this line keep the browser's movies in one folder, earlier ones in a
        // folder named by the last two characters of the item ID. Volume 13 looks in Browser;
        // volume 12 with an ID ending in HD looks in HD. Clips of other lines use the ID whatever
        // their volume.
        const auto own = clip->itemProductType == kSlidewisps && volume > lastVolumeByResolution
                             ? String ("Browser") : clip->getItemID().getLastCharacters (2);

        // Only a movie that exists replaces the one found by the base class, so a missing browser
        // preview falls back to that.
        if (const auto movie = File (folder).getChildFile (own).getChildFile (clip->getPreviewFileName()); movie.existsAsFile())
            files.movieFile = movie.getFullPathName();
    }

    return files;
}

PreviewFiles KvSlidewispsFacade::previewFilesOnDisc (KvBatchItemDS& item, const String& root)
{
    auto files = FacadeWithSoundList::previewFilesOnDisc (item, root);

    // The choice counts from 1 and the sounds from 0: choice 2 asks for sound 1.
    if (const auto* sound = item.productData->getSound (item.productData->getSoundChoice() - 1))
        files.audioFile = root + File::addTrailingSeparator (sound->previewPathOnDisc) + sound->getItemID() + ".ogg";

    return files;
}

// On the web the sound is in the movie.
String KvSlidewispsFacade::previewAddress (KvBatchItemDS& item)
{
    constexpr int shortSound = 2;
    const auto& links = *KvPathsManager::getInstance();
    const auto& link = item.productData->getSoundChoice() == shortSound ? links.SlidewispsWithTrack2 : links.SlidewispsWithTrack1;
    // An empty address stands for no preview, either because no link is set or because the item is
    // a sound and no clip.
    return link.isEmpty() || clipOf (item) == nullptr ? String() : link + item.productData->getPreviewNameOnWeb();
}

static bool comesWithoutDisc (const KvProductData& data)
{
    return ! data.isFromContainer() && KorvaneDB::comesWithoutDisc (data.discId, data.volumeName);
}

std::optional<String> KvSlidewispsFacade::sourceRoot (KvBatchItemDS& item)
{
    // A template's sources are sought in three steps: what it has installed, then the Sources
    // folder of its disc, then the disc itself. The last is returned untested, so this branch
    // always gives a value, even if the path is empty.
    if (const auto& data = *item.productData; kindOf (data.itemProductType) == ItemKind::project && ! data.isFromContainer())
    {
        if (const auto installed = installedWithTemplate (data).getFullPathName(); data.isValidPath (installed))
            return installed;

        const auto disc = findDiscFor (data, data.discId);
        const auto sources = findBelow (disc, "Sources").getFullPathName();
        return data.isValidPath (sources) ? sources : disc.getFullPathName();
    }

    // An item that has a disc, or sits in a container, leaves the result without a value. One that
    // comes without a disc gives its install folder, provided that the path is valid.
    if (! comesWithoutDisc (*item.productData))
        return {};

    String installed;
    auto option = kPreviewsOnWeb;
    item.productData->getPreviewsInstallPath (installed, option);
    return item.productData->isValidPath (installed) ? std::optional (installed) : std::nullopt;
}

String KvSlidewispsFacade::askForSources (const KvBatchItemDS& item)
{
    return comesWithoutDisc (*item.productData) ? "Please install Source" : "";
}

// They also name the sound that is heard, or 2 for none.
void KvSlidewispsFacade::updateAdditionalDefaultSettings (ItemProductSettings& defaults, KvBatchItemDS& item)
{
    auto& settings = static_cast<KvSlidewispsSettings&> (*item.itemSettings);
    const auto isHeard = [&] (int sound) { const auto* layer = settings.composition->GetAudioLayerAt (sound); return layer != nullptr
                                            && layer->visible; };
    // The first sound wins if both are visible: visible and visible gives 0, hidden and visible 1,
    // hidden and hidden 2. A layer that was deleted because the clip has one sound counts as not
    // heard. The index is set before the base class is called, so that it works with the current
    // value.
    settings.audioIndex = isHeard (0) ? 0 : isHeard (1) ? 1 : 2;
    FacadeWithSoundList::updateAdditionalDefaultSettings (defaults, item);
}

String KvSlidewispsFacade::getNameOfDefaults (const KvProductData& data)
{
    // A template carries a product name of its own, so its transitions use the name of this line
    // and share its defaults.
    return kindOf (data.itemProductType) == ItemKind::project ? ProductNames::getProductNameOnProductType (kSlidewisps) : data.productName;
}
