/*
 * Registers the Animbench line and answers what the program asks about its items: where previews
 * and sources lie, what opens as a set and what enters a batch list. In forBatchList the ways
 * part: a still leaves through convert as a cut-out, projects and vectors wait in toCollect for a
 * shared callback, and animations stay or give way to their set. The file methods go by volume
 * number and tab, since these decide folder and extension. UpdatePreviewInstallPathOnVolume stores
 * source paths in the elements, while the other methods work out their paths on request.
 */
#include <korvane3/products/animbench/KvAbkFacade.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/products/animbench/SetListings.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/products/cutouts/CutoutiaProductData.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>

using juce::File;
using juce::String;

static InstallChoices getInstallChoices()
{
    return { .choices = { { kInstallWithSources, &InstallSizes::all,      "Full Installation - Recommended" },
                          { kInstallLow,         &InstallSizes::previews, "Preview Content Only" } }, .keepExistingFiles = true };
}

// Null for the first volume, which has no sets to list; the name is compared without regard to
// case.
static std::unique_ptr<KvBatchItems> listSets (const String& volume, const String& version, const std::vector<int>& filters)
{
    return volume.equalsIgnoreCase ("Animbench 1") ? nullptr : NewKorvaneDB::GetABK2Contents (volume, version, filters);
}

// Built during static initialisation, so getInstallChoices and listSets are handed over as
// functions and not called here.
static const ProductLine::Registration line
{ {
    .type = kAnimbench, .facadeName = "Animbench", .create = newFacade<KvAbkFacade>,
    .browse = { .holds = "Animated elements that come, stay and go",
                .cellWidth = 217, .cellHeight = 144, .dragImage = "abk_icon_verysml_star", .treeLogo = "ABK",
                .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true,
                .thumbnails = ThumbnailView { 213, 5, true, 213, false, true }, .keepsPage = true },
    .preview = { .ownAddress = true, .notOnWeb = { 6, 7 }, .startsEmpty = true },
    .catalog = { .form = CatalogTraits::Form::sets, .formFrom = 2, .keepsSourceSize = true, .hasStills = true,
                 .previewTypeOfHits = 1, .listVolume = listSets },
    .install = { .wizardFrom = 2, .choices = getInstallChoices, .manyDiscs = true,
                 .banner = "ABK2_vertical.png"_skin },
    .store = { .others = { { { "AEProjects", "AEProjects" }, { "Vectors", "Vectors" } } } },
    .settings = { .counting = "Animation Options" },
    .logWord = "Ktl"
} };

// The item's constness does not reach its data, so callers can change the element through a const
// item. The cast is unchecked: the item must hold Animbench data.
static KvAbkProductData& elementOf (const KvBatchItemDS& item)    { return static_cast<KvAbkProductData&> (*item.productData); }

// Those of a template are rendered with the others.
juce::String KvAbkFacade::getNameOfDefaults (const KvProductData&)    { return ProductNames::getProductNameOnProductType (kAnimbench); }

bool KvAbkFacade::openItem (KvBatchItemDS& item)
{
    // The cast relies on Animbench::Browser being this controller type. Items without data are
    // turned away before openFolder sees them.
    return item.productData != nullptr && static_cast<KvAbkBrowserController*> (getBrowserController())->openFolder (item);
}

std::unique_ptr<KvBatchItemDS> KvAbkFacade::convert (const KvBatchItemDS& item, ProductTypes line)
{
    // An empty result means that the item has no form in that line. The line is tested first, so
    // other requests never touch the element.
    if (line != kCutoutia || elementOf (item).browserTabIndex != staticTexturesTab)
        return {};

    auto cutout = std::make_unique<KvBatchItemDS>();
    cutout->productData = std::make_unique<CutoutiaProductData> (elementOf (item));
    return cutout;
}

// Several items come one after the other; their files are collected together.
void KvAbkFacade::collectSoon (std::unique_ptr<KvBatchItemDS> item)
{
    // Only the item that finds the list empty posts a callback; later ones just join the list.
    // Three items added in one go thus give one callback and one CollectFile with all three.
    if (toCollect.empty())
        juce::MessageManager::callAsync ([]
        {
            // The facade is looked up again when the callback runs, so no pointer to this one has
            // to stay valid until then.
            if (auto* facade = dynamic_cast<KvAbkFacade*> (KvFacadeFactory::getInstance()->getFacadeByType (kAnimbench)); facade != nullptr
                 && ! facade->toCollect.empty())
            {
                // The list is emptied before the files are collected, so an item that arrives
                // meanwhile starts a new batch with its own callback.
                const auto items = std::exchange (facade->toCollect, {});
                KvAbkBrowserController::CollectFile (items, elementOf (*items.front()).browserTabIndex);
            }
        });

    toCollect.push_back (std::move (item));
}

// What lies in a set is edited and rendered as that set, unless the set is no more than a folder. Projects and vectors are no animations:
// the user gets their files.
std::unique_ptr<KvBatchItemDS> KvAbkFacade::forBatchList (std::unique_ptr<KvBatchItemDS> item)
{
    if (const int tab = elementOf (*item).browserTabIndex; tab != animationsTab)
    {
        if (tab == staticTexturesTab)
            return convert (*item, kCutoutia);

        // Ownership passes to the waiting list, and the empty result tells the caller that nothing
        // is to be added.
        collectSoon (std::move (item));
        return {};
    }

    if (elementOf (*item).isOpenedSet)
        return item;

    // A motionType of 0 marks a set that is no more than a folder; then, or without a parent, the
    // element itself goes into the list.
    if (auto set = NewKorvaneDB::GetParentAbk2Data (item->productData->itemIdentifier); set != nullptr && elementOf (*set).motionType != 0)
        return set;

    return item;
}

//---- Files

void KvAbkFacade::UpdatePreviewInstallPathOnVolume (const String& volume, const String& version, KvBatchItems& items)
{
    // The base goes first, because the loop below replaces sourceInstallPath for some of the
    // items.
    LineFacadeOf::UpdatePreviewInstallPathOnVolume (volume, version, items);

    String folder;
    auto option = kPreviewsOnWeb;
    MyProductsDB::findPreviews (volume, version, folder, option);
    const auto suffix = KorvaneDB::getSourceFileTypeOnVolumeAndVersion (volume, version);

    // Without a folder nothing changes, and the first volume and vectors keep what they had. For
    // disc D1, category C, item X and suffix mov the path ends in /Source/D1/C/X.mov; a static
    // texture gets /Extras/ and its ID, with no suffix added.
    for (auto* item : items)
        if (auto& element = elementOf (*item); folder.isNotEmpty() && element.volumeNumber > 1 && element.browserTabIndex != vectorsTab)
            element.sourceInstallPath = element.browserTabIndex == staticTexturesTab
                                          ? folder + "/Extras/" + element.getItemID()
                                          : folder + "/Source/" + element.discId + "/" + element.categoryId + "/" + element.getItemID()
                                              + "." + suffix;
}

PreviewFiles KvAbkFacade::previewFiles (KvBatchItemDS& item, const String& folder)
{
    const auto& element = elementOf (item);
    const auto name = element.getListedPreviewName();

    // Batch lists don't keep the number.
    if ((element.volumeNumber != 0 ? element.volumeNumber : KorvaneDB::getVolNumberOnVolume (element.volumeName)) <= 1)
        return { folder + "/" + File::addTrailingSeparator (element.previewPathOnDisc) + name, {} };

    if (element.browserTabIndex == vectorsTab)
        return { folder + "/Vectors/" + name, {} };

    // The catalogs of some volumes have a blank in the name that the file lacks.
    const auto usual = folder + "/24bit_Preview/" + name;

    // The order is the preference, and the first file that exists wins. "Spin_ Full.mov" is also
    // tried as "Spin_Full.mov". The path is tested for being absolute first, as juce::File expects
    // one.
    for (const auto& path : { usual, folder + "/24bit_Preview/" + name.replace ("_ Full", "_Full", true),
                              folder + "/32bit_Previews/" + name })
        if (File::isAbsolutePath (path) && File (path).existsAsFile())
            return { path, {} };

    // None was found: the caller still gets the usual path, so a returned path does not prove that
    // the file exists.
    return { usual, {} };
}

bool KvAbkFacade::needsItemPlayer (const KvBatchItemDS& item)
{
    const int tab = elementOf (item).browserTabIndex;
    return (tab == vectorsTab || tab == staticTexturesTab) && hasPreviewsHere (item);
}

String KvAbkFacade::previewAddress (KvBatchItemDS& item)
{
    const auto& element = elementOf (item);
    const auto& links = *KvPathsManager::getInstance();
    const bool isVector = element.browserTabIndex == vectorsTab;
    const auto& link = isVector ? links.ABKVectorURL : links.ABKPreviewURL;
    // Without a configured link there is no address. Vectors are .jpg here, although their listed
    // local name ends in .png.
    return link.isEmpty() ? String() : link + element.getItemID() + (isVector ? ".jpg" : element.volumeNumber <= 1 ? ".mov" : ".mp4");
}

// Sources can be installed, disc by disc.
std::optional<String> KvAbkFacade::sourceRoot (KvBatchItemDS& item)
{
    const auto& element = elementOf (item);

    // A root that the element already carries wins and is not tested here.
    if (const auto own = element.getSourceRoot(); own.isNotEmpty())
        return own;

    String installed;
    auto option = kPreviewsOnWeb;
    element.getPreviewsInstallPath (installed, option);

    // Elements from a container, and previews without an absolute local path, give no folder to
    // search from.
    if (element.isFromContainer() || ! File::isAbsolutePath (installed))
        return {};

    const auto ofDisc = File (folderForSources (installed, element.discId, element.parentId)).getParentDirectory();

    // isValidPath looks for the parts the user selected, so a root that lacks one of them is
    // passed over. With parent P, the second candidate ends in /Source/P.
    for (const auto& root : { ofDisc.getFullPathName(), installed + "/Source/" + element.parentId })
        if (element.isValidPath (root))
            return root;

    return {};
}
