/*
 * Fills the page when its items are loaded and works out which tracks can be heard. Loading stops
 * the player, takes the shared list into this page, marks the previews and only then shows the
 * rows. Answers from the web arrive through a callback, which corrects the marks and repaints. The
 * list is lent to one page after another, so the page must not take for granted that it still has
 * it.
 */
#include <korvane3/products/kit/AudioListPage.h>
#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/browser/list/DetailedList.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/products/kit/WebPreviewList.h>
#include <kit/ProductNumbers.h>
#include <widgetry/skin/SkinSelector.h>

static DetailViewComponent& list()    { return KvGuiManager::getPanel<DetailViewComponent>(); }    // lent to the page in view

std::vector<HeaderInfo> AudioListPage::usualColumns()
{
    return { { {}, 25 }, { "Song Name", 95 }, { "Time", 65 }, { "Class", 65 }, { "Category", 85 }, { "File Name", 100 }, { "Disc ID", 80 },
             { "Keywords", 80 } };
}

AudioListPage::AudioListPage (std::vector<HeaderInfo> columns, std::unique_ptr<KvPlayerComponent> p) : player (std::move (p)),
    listColumns (std::move (columns))
{
    player->onHeightChange = [this] { resized(); };
    addAndMakeVisible (*player);
}

KvItemPreview* AudioListPage::getItemPreview()        { return &list(); }
void AudioListPage::updateSearchItem (int index)      { list().itemChanged (index); }

void AudioListPage::eventOccurred (int code, int)
{
    if (code != loadItems)
        return;

    player->stopPlaying();
    player->unloadMovie();
    // A derived page may put the list into a frame of its own. Adding the component here also
    // takes it away from its previous parent.
    shownItems = &frameItems (list());
    addAndMakeVisible (*shownItems);
    resized();

    // The partition is stable, so the other items keep their order: song A, parent, song B becomes
    // parent, song A, song B.
    if (auto* all = KvDataModel::getInstance()->getPlayItemsList())    // the way out of a folder comes first
        std::stable_partition (all->begin(), all->end(),
                               [] (auto* item) { return ParentEntry::is (item); });

    findPreviews();
    list().displayItemList (items, listColumns, player.get());
}

// The row of a song's folder is bright when any of its versions can be heard.
static void lightFolders (KvThumbnailViewDataSource& items, KvFacade& facade)
{
    // Without a browser controller nothing can be compared, and the loop below doesn't run.
    const auto* hooks = facade.getBrowserController();
    KvProductData* head = nullptr;

    for (int i = 0; hooks != nullptr && i < items.getNumOfItems(); ++i)
    {
        auto& data = *items.getDataForItem (i)->productData;

        // A folder's row must come before its versions, as head is the last folder seen. The
        // comparison of groups keeps a later song of another group from lighting it.
        if (data.isFolder)
            head = &data;
        else if (head != nullptr && data.previewAvailable && hooks->getFoldingGroup (data) == hooks->getFoldingGroup (*head))
            head->previewAvailable = true;
    }
}

// The sounds that come with clips are dimmed while the disc that they play from isn't there.
static bool lacksDisc (const KvProductData& data, std::map<juce::String, bool>& discs)
{
    if (data.option != kPreviewsOnDisc || (data.itemProductType != kSlidewisps && data.itemProductType != kKinetilesPro))
        return false;

    // The answer is kept for each volume and version, so 300 rows from two volumes cost two
    // lookups in the database and on the drives, not 300.
    const auto [disc, isNew] = discs.try_emplace (data.volumeName + data.volumeVersion);

    if (isNew)    // a category may name another disc than that of its volume
    {
        const auto volume = KorvaneDB::getProdDetailOnVolume (data.volumeName, data.volumeVersion);
        // An empty root means that the disc was found in no drive.
        disc->second = Utilities::getRootDriveForDisc (volume.previewDiscId).isEmpty();
    }

    return disc->second;
}

// A track that isn't installed can be heard only where the web has it.
void AudioListPage::findPreviews()
{
    auto* facade = KvDataModel::getInstance()->getCurrentFacade();
    std::set<juce::String> lists;
    std::map<juce::String, bool> discs;

    for (int i = 0; facade != nullptr && i < items.getNumOfItems(); ++i)
    {
        auto& item = *items.getDataForItem (i);
        auto& data = *item.productData;
        // The web has no lists of previews for Cutbench Pro and Moodbench.
        const bool isOnWeb = data.option == kPreviewsOnWeb && data.itemProductType != kCutbenchPro && data.itemProductType != kMoodbench;
        const auto address = isOnWeb ? facade->previewListAddress (data) : juce::String();
        // For the web this is a first guess: an address of a list or of the track itself is
        // enough. The list's answer may take it back below.
        data.previewAvailable = isOnWeb ? address.isNotEmpty() || facade->previewAddress (item).isNotEmpty() : ! lacksDisc (data, discs);
        // A set, so that a list shared by many tracks is asked for once. Tracks without one add an
        // empty address, which is erased before the requests.
        lists.insert (address);
    }

    lists.erase (juce::String());

    if (facade != nullptr)
        lightFolders (items, *facade);

    // The address is captured by value because the set ends with this method. The page is held by
    // a SafePointer, which turns null if the page is deleted before the answer comes.
    for (const auto& address : lists)
        WebPreviewList::ask (address, [address, facade, page = SafePointer (this)] (const juce::StringArray& ids)
        {
            if (page == nullptr)
                return;

            std::set<juce::String> known;    // both lists can be long

            // Both sides are compared in lower case, so "AB12" in the list matches an item "ab12".
            for (const auto& id : ids)
                known.insert (id.toLowerCase());

            // The page may have loaded other items since the request, so each row is checked again
            // for this address. Rows of other lists keep their mark.
            for (int i = 0; i < page->items.getNumOfItems(); ++i)
                if (auto& data = *page->items.getDataForItem (i)->productData; data.option == kPreviewsOnWeb
                     && facade->previewListAddress (data) == address)
                    data.previewAvailable = known.contains (data.getItemID().toLowerCase());

            // The loop may have dimmed folder rows whose own ID isn't in the list; their versions
            // can light them again.
            lightFolders (page->items, *facade);
            list().repaint();
        });
}

void AudioListPage::unloadBrowserUI()
{
    KvBrowserUI::unloadBrowserUI();
    player->stopPlaying();
    player->unloadMovie();
    setVisible (false);
}

void AudioListPage::resized()
{
    // placePlayer cuts its room off this area, and what remains goes to the list.
    auto area = getLocalBounds().withTrimmedTop (2).withTrimmedBottom (1);
    placePlayer (area);

    if (shownItems != nullptr && shownItems->getParentComponent() == this)    // another page may have them by now
        shownItems->setBounds (area);
}

// A player that needs 60 leaves the list to start 68 below the top of the given area. An override
// must shrink area too, or the list would cover the player.
void AudioListPage::placePlayer (juce::Rectangle<int>& area)
{
    player->setBounds (area.removeFromTop (player->getNeededHeight()));
    area.removeFromTop (gap);
}

void AudioListPage::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
    g.fillRect (getLocalBounds().reduced (0, 2));
}
