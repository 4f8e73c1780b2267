/*
 * Registers the Tunecrate line with its ways of browsing, installing and storing, and gives its
 * facade the pictures, lists and search. The line has two rows in the tree, and the model's
 * shyProductTabInfo holds the one that counts. getPlayItemList and search therefore call
 * takeSelectedRow before they ask the browser's controllers for items.
 */
#include <korvane3/products/songs/Tunecrate.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/queries/LibraryQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/data/state/ProductTabInfo.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <widgetry/skin/SkinImage.h>

static InstallChoices getInstallChoices()
{
    // Each choice names the kind of installation, the member of InstallSizes that goes with it,
    // and the text for the user.
    return { { { kInstallLow,         &InstallSizes::previews, "Preview Content Only - Requires DVDs when rendering" },
               { kInstallWithSources, &InstallSizes::all,      "Source and Preview Content - Recommended" } } };
}

static std::optional<int> findInstalledContent (const juce::File& folder, const juce::String&)
{
    // An entry called Source decides. Without it the answer is kInstallLow, even for an empty
    // folder, so the result always holds a value.
    return folder.getChildFile ("Source").exists() ? kInstallWithSources : kInstallLow;
}

// A static object, so the line registers itself without a call from elsewhere, and its banner
// picture is loaded at that moment too. The named fields must keep the order in which their
// structs declare them, and a field left out takes its default.
static const ProductLine::Registration line
{ {
    .type = kTunecrate, .facadeName = "Tunecrate", .create = newFacade<TunecrateFacade>, .kind = ItemKind::song,
    .browse = { .holds = "Songs whose instruments can be left out",
                .dragImage = "Tunecrate_drag", .treeLogo = "TC", .view = LineView::list, .libraryBrowser = true,
                .showsSearchResults = true, .search = TunecrateFacade::search,
                .columns = { "LEDWithFolder", "SongName", "DiscID", "Duration", "Keywords", "Composers" },
                .lampTellsOfSource = true },
    .preview = { .sound = true },
    .catalog = { .keepsSourceSize = true, .namesAuthors = true, .filterTree = true },
    .install = { .wizardFrom = 1, .choices = getInstallChoices, .banner = "TC_vertical.png"_skin, .sizeOfTracks = true,
                 .findPreviewsType = findInstalledContent },
    .store = { .others = { { { "Korvane3/Chordleaf", "Chordleaf" } } }, .hasPictures = true,
               .nameInPictures = KvLayerhumBatchImages::getNumberOrVenomhum, .layeredSince = 0, .partsInOneFolder = true },
    .settings = { .settings = "Settings", .layers = "Layers" }
} };

static const char *const folder = "Tunecrate", *const otherName = "Venomhum";

static KvDataModel& model()    { return *KvDataModel::getInstance(); }

juce::Component& TunecratePage::frameItems (juce::Component& list)
{
    auto& browser = *K4BrowserController::GetInstance();
    // The browser takes a grid along with the list, and this page has none to show, so it hands
    // over one that stays unseen.
    browser.showItems (unseenGrid, list);
    return browser;
}

juce::Image TunecrateFacade::loadProductItemImages (const ProductTabInfo& row)
{
    // The name on the row decides here, since both rows have the same product type.
    return skinImage (row.productName.equalsIgnoreCase (otherName) ? "Venomhum.png" : "TC.png", folder);
}

juce::Image TunecrateFacade::getBrowserDragImage()
{
    return skinImage (NewKorvaneDB::GetNewProductName (kTunecrate) == otherName ? "VNH_drag.png" : "Tunecrate_drag.png", folder);
}

// The catalog tells the two rows apart by the node that was clicked last. That may have been a heading, and keys click none.
static void takeSelectedRow()
{
    // With no node, or one of another line, the row taken last stays in force.
    if (auto* node = model().selectedTabInfo; node != nullptr && node->productType == kTunecrate)
        model().shyProductTabInfo = node;
}

void TunecrateFacade::LoadBrowser()
{
    // The choice comes before the event, so that whoever handles it finds the line already chosen.
    model().choose (kTunecrate, {});
    KvEventHandler::getInstance()->handleEvent (Event::categoryChosen);
}

std::unique_ptr<KvBatchItems> TunecrateFacade::getPlayItemList()
{
    takeSelectedRow();
    return K4BrowserController::GetInstance()->listItems (kTunecrate);
}

std::unique_ptr<KvBatchItems> TunecrateFacade::search (const juce::String& text)
{
    takeSelectedRow();
    // The cast isn't checked at run time. It relies on the line having the controller that
    // Tunecrate::Browser names; if that type changes, this line must follow.
    return static_cast<KvLayerhumBrowserController*> (K4BrowserController::GetProductSpecBrowserController (kTunecrate))->search (text);
}
