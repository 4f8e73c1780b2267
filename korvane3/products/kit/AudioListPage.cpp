#include <korvane3/products/kit/AudioListPage.h>
#include <korvane3/browser/list/DetailViewComponent.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/frame/KvGuiManager.h>
#include <korvane3/products/kit/WebPreviewList.h>
#include <widgetry/skin/SkinSelector.h>

static DetailViewComponent& list()    { return KvGuiManager::getPanel<DetailViewComponent>(); }    // lent to the page in view

std::vector<HeaderInfo> AudioListPage::usualColumns()
{
    return { { {}, 25 }, { "Song Name", 95 }, { "Time", 65 }, { "Class", 65 }, { "Category", 85 }, { "File Name", 100 }, { "Disc ID", 80 }, { "Keywords", 80 } };
}

AudioListPage::AudioListPage (std::vector<HeaderInfo> columns, std::unique_ptr<KvPlayerComponent> p) : listColumns (std::move (columns)), player (std::move (p))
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
    addAndMakeVisible (list());
    resized();

    findPreviews();
    list().displayItemList (items, listColumns, player.get());
}

// A track that isn't installed can be heard only where the web has it.
void AudioListPage::findPreviews()
{
    auto* facade = KvDataModel::getInstance()->getCurrentFacade();
    std::set<juce::String> lists;

    for (int i = 0; facade != nullptr && i < items.getNumOfItems(); ++i)
    {
        auto& item = *items.getDataForItem (i);
        const bool isOnWeb = item.productData->option == kPreviewsOnWeb;
        item.productData->previewAvailable = ! isOnWeb || facade->previewAddress (item).isNotEmpty();

        if (isOnWeb && item.productData->previewAvailable)
            lists.insert (facade->previewListAddress (*item.productData));
    }

    lists.erase (juce::String());

    for (const auto& address : lists)
        WebPreviewList::ask (address, [address, facade, page = SafePointer (this)] (const juce::StringArray& ids)
        {
            if (page == nullptr)
                return;

            for (int i = 0; i < page->items.getNumOfItems(); ++i)
                if (auto& data = *page->items.getDataForItem (i)->productData; data.option == kPreviewsOnWeb && facade->previewListAddress (data) == address)
                    data.previewAvailable = ids.contains (data.getItemID(), true);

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
    constexpr int gap = 8;
    auto area = getLocalBounds().withTrimmedTop (2).withTrimmedBottom (1);
    player->setBounds (area.removeFromTop (std::min (player->getNeededHeight(), std::max (KvPlayerComponent::height, area.getHeight() * 2 / 3))));
    area.removeFromTop (gap);

    if (list().getParentComponent() == this)
        list().setBounds (area);
}

void AudioListPage::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
    g.fillRect (getLocalBounds().reduced (0, 2));
}
