/*
 * Switches the type line's page between the usual grid and the browser of shared presets, by the
 * folder that is active in the data model. openCommunity creates that browser's view and must come
 * first.
 */
#include <korvane3/products/type/LettrifyBrowserUI.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/downloads/community/CommunityView.h>
#include <korvane3/downloads/community/PresetSharing.h>
#include <korvane3/products/type/FontLists.h>

static bool isInCommunity()    { return KvDataModel::getInstance()->getActiveFolderItem() == FontLists::communityFonts; }

LettrifyBrowserUI::LettrifyBrowserUI()
    : GridPage ({ { {}, 50 }, { "Description", 95 }, { "Content Type", 100 }, { "Source Resolution", 125 }, { "File Name", 105 }, { "Disc ID", 70 } })
{
}

void LettrifyBrowserUI::openCommunity (const juce::String& fontVolume, std::function<void()> goBack)
{
    auto& browser = PresetUtilities::openCommunityFonts (fontVolume);
    community = std::make_unique<CommunityView> (browser);

    // It comes from a cell of the browser, which leaves the screen.
    browser.onBack = [page = SafePointer<Component> (this), goBack] (int)
    {
        // Runs after the click has been handled. goBack is dropped if the page is gone or another
        // folder is active by then.
        juce::MessageManager::callAsync ([=] { if (page != nullptr && isInCommunity()) goBack(); });
    };
}

// Falls back to the grid while no community view has been made.
juce::Component& LettrifyBrowserUI::frameItems (KvThumbnailViewport&, juce::Component& gridOrList)    { return isInCommunity() && community != nullptr ? *community : gridOrList; }
bool LettrifyBrowserUI::hasPlayer() const                                                             { return ! isInCommunity(); }
