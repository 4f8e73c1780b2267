// What the browser lists: a category or folder chosen in the tree, or the result of a search.
#include <korvane3/browser/SearchField.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/catalog/ItemsOfSeveralLines.h>
#include <korvane3/catalog/SearchHitDetails.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/shell/CardEvents.h>

static KvDataModel& model()       { return *KvDataModel::getInstance(); }
static KvStateManager& state()    { return *KvStateManager::getInstance(); }

enum ViewItem : int { items = 1, folders = 2 };

// Everything that points to the items goes first.
static void clearBrowser()
{
    SearchThread::getInstance()->stopThread (-1);

    if (auto* shown = getItemsInView())
        shown->clearBrowser();
}

static KvFacade* getLineInView (const char* purpose)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (model().getCurrentViewedProduct());

    if (facade == nullptr)
        juce::Logger::writeToLog ("Error in " + juce::String (purpose) + ": Facade is NULL");

    return facade;
}

static void choose (ViewItem view)
{
    if (model().getCurrentViewedProduct() != kMyLists)
        state().SetBrowserViewItem (view);
}

static void listCategory()
{
    const bool keepsResult = state().programmaticSelection && state().isSearchOn();

    if (! keepsResult)
    {
        clearBrowser();
        model().clearIndex();    // its places are those of the list before
        model().setPlayItemsList (nullptr);
        model().setFolderItemsList ({});
        state().previousSearch.clear();
    }

    choose (ViewItem::items);
    auto* facade = getLineInView ("updateCategory");

    if (facade == nullptr)
        return;

    if (keepsResult)    // the tree has selected again what it showed before
    {
        state().programmaticSelection = false;
    }
    else
    {
        model().setPlayItemsList (facade->getPlayItemList());
        state().setSearchOn (false);
    }

    KorvaneDB::SetVolumeInstallationState ("Noisewell");
    tellCard (Event::categoryChosen);
}

static void listFolder (EventData data)
{
    choose (ViewItem::folders);
    state().previousSearch.clear();
    state().setSearchOn (false);

    if (auto* facade = getLineInView ("updateFolder"))
    {
        model().setFolderItemsList (facade->getFolderSetList (data.valueOr (false)));
        tellCard (Event::folderChosen);
    }
}

//---- Search

// After a search without hits
static void listEverythingAgain()
{
    auto* facade = getLineInView ("updateCategory");

    if (facade == nullptr)
        return;

    if (state().GetBrowserViewItem() == ViewItem::folders)
    {
        model().setFolderItemsList (facade->getFolderSetList (model().showsVolumesAsFolders()));
        tellCard (Event::folderChosen);
    }
    else
    {
        model().clearIndex();
        model().setPlayItemsList (facade->getPlayItemList());
        tellCard (Event::categoryChosen);
    }
}

static void search (EventData words)
{
    SearchThread::getInstance()->stopThread (-1);
    auto* shownBefore = getItemsInView();
    const auto searched = model().getCurrentViewedProduct();

    if (ProductLine::of (searched).browse.libraryBrowser)    // the filters of another line or volume may still stand
        K4BrowserController::GetInstance()->showLine (searched);

    state().setSearchOn (true);
    model().setCurrentViewedProduct (searched);    // and not the lists that showed the last result
    auto found = KvFacadeUtils::getItemsHavingKeywords (words.valueOr<juce::String> ({}));
    KorvaneDB::SetVolumeInstallationState ("Noisewell");
    const bool isFound = found != nullptr && ! found->isEmpty();

    if (! isFound)
    {
        state().setSearchOn (false);
        KvSearchComponent::tellThatNothingWasFound();

        if (ProductLine::of (searched).browse.libraryBrowser)
        {
            if (state().previousSearch.isNotEmpty())    // what that one found is in view
                listCategory();

            return;
        }
    }

    if (shownBefore != nullptr)
        shownBefore->clearBrowser();

    if (! isFound)
        return listEverythingAgain();

    if (ProductLine::of (searched).browse.libraryBrowser)
        K4BrowserController::GetInstance()->keepItemsOfTab (*found);

    model().setFolderItemsList ({});
    model().clearIndex();
    model().setPlayItemsList (std::move (found));
    tellCard (Event::categoryChosen);
}

static const ProgramStep endOfSearch { ProgramStep::stopWork, SearchThread::destroyInstance };

//---- The user's selection

static void select (bool all)
{
    if (auto* list = getItemsWithFocus())
        all ? list->selectAllItems() : list->deselectAllItems();

    juce::Logger::writeToLog (all ? "User Selected All Items" : "User Selected None..");
}

static const EventActions actions
{
    { Event::categoryChosen,     listCategory },
    { Event::folderChosen,       listFolder },
    { Event::search,             search },
    { Event::clearSearchHistory,  [] { KvUserPreferences::getInstance()->clearSearchHistory(); } },
    { Event::selectAll,          [] { select (true); } },
    { Event::selectNone,         [] { select (false); } }
};
