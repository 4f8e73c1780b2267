/*
 * Runs the type line's page, which shows either the usual grid or list, or the browser of shared
 * presets. The active folder of the data model decides between them each time frameItems or
 * hasPlayer is asked, so the page keeps no flag of its own. openCommunity has to run before the
 * community folder can show its browser. Load events also pick an introductory picture for the
 * player.
 */
#include <korvane3/products/type/FontsPage.h>
#include <korvane3/browser/grid/SelectionAndPlayer.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/downloads/community/CommunityView.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/products/type/FontLists.h>
#include <platform/desktop/Folders.h>
#include <widgetry/skin/SkinSelector.h>

// A skin of one's own may leave it to the one that came with the program.
static juce::File getSplashPicture()
{
    const auto shipped = desktop::Folders::resources (desktop::Program::korvane).getChildFile ("Shared/Skins/default");
    const auto picture = [] (const juce::File& skin) { return skin.getChildFile ("Resource/TzFonts/TzFontSplash.png"); };
    const auto own = picture (SkinSelector::getSkinsFolder().getChildFile (SkinSelector::getSkinInstance().getSkinType()));
    return own.existsAsFile() ? own : picture (shipped);
}

static bool isInCommunity()    { return KvDataModel::getInstance()->getActiveFolderItem() == FontLists::communityFonts; }

LettrifyBrowserUI::LettrifyBrowserUI()
    : GridPage ({ { {}, 50 }, { .title = "Description", .width = 95, .canBeHidden = true }, { "Content Type", 100 },
                  { "Source Resolution", 125 }, { "File Name", 105 }, { "Disc ID", 70 } })
{
}

// Replaces the earlier view and way back. goBack is copied into the browser's callback, so what it
// captures must stay valid that long.
void LettrifyBrowserUI::openCommunity (const juce::String& fontVolume, std::function<void()> goBack)
{
    auto& browser = PresetUtilities::openCommunityFonts (fontVolume);
    community = std::make_unique<CommunityView> (browser);

    // It comes from a cell of the browser, which leaves the screen.
    browser.onBack = [page = SafePointer<Component> (this), goBack] (int)
    {
        // By the time this runs the page may be deleted or another folder chosen; goBack is then
        // dropped.
        juce::MessageManager::callAsync ([=] { if (page != nullptr && isInCommunity()) goBack(); });
    };
}

// A row of the tree is introduced by a picture: of the line, or of the looks that came with the volume.
void LettrifyBrowserUI::eventOccurred (int code, int detail)
{
    GridPage::eventOccurred (code, detail);
    const auto& model = *KvDataModel::getInstance();

    // Only a bare row of the tree passes: no folder open and no index numbers set.
    if (code != loadItems || model.getActiveFolderItem().isNotEmpty() || ! model.getIndexNumbers().empty())
        return;

    if (model.getActiveVolume() == FontLists::showAll)
        return getPlayer()->LoadTzPlayerForCommunityBrowser (getSplashPicture());

    // The first entry with "Standard Fonts" in its id becomes current. Without one the selection
    // stays as it is.
    if (const auto* items = model.getPlayItemsList())
        for (auto* item : *items)
            if (item->productData->itemId.containsIgnoreCase ("Standard Fonts"))
                return KvGuiManager::getPanel<KvThumbnailViewController>().setCurrentItem (item, false);
}

juce::Component& LettrifyBrowserUI::frameItems (KvThumbnailViewport&, juce::Component& gridOrList)
{
    // Until openCommunity has been called there is no view, and the grid stands in.
    return isInCommunity() && community != nullptr ? *community : gridOrList;
}

bool LettrifyBrowserUI::hasPlayer() const                                                             { return ! isInCommunity(); }
