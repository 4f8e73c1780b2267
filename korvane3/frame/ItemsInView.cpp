/*
 * Finds the player, the items and the focused list in the main window, and quiets playback
 * accordingly. On the browser card the way leads through the page, on the settings card through
 * the current settings component and its preview; a missing link gives null. Sound lines are
 * spared by quietActivePlayer and pauseActiveMovie, but not by pauseActivePlayer.
 */
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/KvSettingsUI.h>

// A search result may stand on the page of the line that was in view before.
static KvBrowserUI* getPage()
{
    auto* facade = KvDataModel::getInstance()->getCurrentFacade();
    // The manager's page serves only when there is no facade; a facade without a page gives null.
    return facade != nullptr ? facade->getBrowserUI() : KvGuiManager::GetCurrentBrowserUI();
}

KvPlayer* getActivePlayer()
{
    if (KvStateManager::getInstance()->getActiveWindowState() == kBrowserCard)
    {
        auto* page = getPage();
        return page != nullptr ? page->getPlayer() : nullptr;
    }

    auto* settings = KvGuiManager::getInstance()->currentSettingsComponent;
    auto* preview = settings != nullptr ? settings->getPreviewComponent() : nullptr;
    return preview != nullptr ? preview->getPlayer() : nullptr;
}

KvItemPreview* getItemsInView()
{
    auto* page = getPage();
    return page != nullptr ? page->getItemPreview() : nullptr;
}

// A menu that was just closed has the focus still to give back.
static juce::Component* getFocus()
{
    if (auto* focused = juce::Component::getCurrentlyFocusedComponent())
        return focused;

    const auto* cards = KvGuiManager::getInstance()->cards.getComponent();
    const auto* peer = cards != nullptr ? cards->getPeer() : nullptr;
    return peer != nullptr ? peer->getLastFocusedSubcomponent() : nullptr;
}

SelectableItems* getItemsWithFocus()
{
    // Climbs from the focused component through its parents, so the innermost list wins.
    for (auto* component = getFocus(); component != nullptr; component = component->getParentComponent())
        if (auto* list = dynamic_cast<SelectableItems*> (component))
            return list;

    // On the settings card there is no such fallback: without a focused list the result is null.
    return KvStateManager::getInstance()->getActiveWindowState() == kBrowserCard ? getItemsInView() : nullptr;
}

void pauseActivePlayer()
{
    if (auto* player = getActivePlayer(); player != nullptr && player->isMoviePlaying())
        player->pausePlaying();
}

// The settings card may have an item of another line than the browser.
static bool isSoundInView()
{
    const auto& state = *KvStateManager::getInstance();
    // With no batch item being edited, the browser's current product decides on the settings card
    // too.
    const auto* edited = state.getActiveWindowState() == kSettingsCard ? state.currentBatchItem : nullptr;
    return ProductLine::of (edited != nullptr ? edited->productData->productType
                                              : KvDataModel::getInstance()->getCurrentViewedProduct()).isSound();
}

void pauseActiveMovie()
{
    if (! isSoundInView())
        pauseActivePlayer();
}

void quietActivePlayer()
{
    auto* player = getActivePlayer();

    // A movie on the browser card is stopped, one on the settings card only paused. The other
    // branch also takes sound, which pauseActiveMovie leaves playing, and a null player, which
    // pauseActivePlayer checks for.
    if (player != nullptr && KvStateManager::getInstance()->getActiveWindowState() == kBrowserCard && ! isSoundInView())
        player->stopPlaying();
    else
        pauseActiveMovie();
}
