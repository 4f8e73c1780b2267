/*
 * Swaps the preview of one product line for that of another and gives it the item. The component
 * is borrowed from the line's page, and the SafePointer turns null if it is deleted elsewhere. On
 * an update the old player stops first, then the old preview lets go of its item, and only then is
 * the next one shown and bound.
 */
#include <korvane3/remixer/PreviewPanel.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/KvPlayer.h>
#include <widgetry/skin/SkinSelector.h>

void KvRemixerPreview::unloadMovie()
{
    if (auto* player = preview != nullptr ? preview->getPlayer() : nullptr)
    {
        player->stopPlaying();
        preview->unloadComp();
    }
}

void KvRemixerPreview::updatePreview (KvBatchItemDS* item)
{
    auto* facade = item != nullptr ? KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType) : nullptr;
    auto* page = facade != nullptr ? facade->getSettingsUI() : nullptr;
    auto* next = page != nullptr ? page->getPreviewComponent() : nullptr;

    unloadMovie();
    KvGuiManager::getInstance()->currentSettingsComponent = page;    // keys and renders reach its player there

    // If the line stays the same, its preview remains a child and just gets the new item.
    if (preview != nullptr && preview != next)
    {
        preview->setActiveItem (nullptr);
        removeChildComponent (preview);
    }

    preview = next;

    if (next == nullptr)
        return;

    addAndMakeVisible (*next);
    // The frame's own size hasn't changed, so nothing else would give the new child its bounds.
    resized();
    next->setActiveItem (item);
}

void KvRemixerPreview::resized()
{
    titleStrip = layOutHeaders();

    constexpr int leftEdge = 4, rightEdge = 5;    // where no panel lies beside it
    const auto& state = *KvStateManager::getInstance();

    // With both neighbours hidden, a frame 600 wide gives a preview of 591 that starts at 4.
    const auto area = getLocalBounds().withTrimmedTop (KvBrowserHeader::height).withTrimmedLeft (state.isSettingsShown() ? 0 : leftEdge);

    if (preview != nullptr)
        preview->setBounds (area.withTrimmedRight (state.isBatchShown() ? 0 : rightEdge));
}

void KvRemixerPreview::paint (juce::Graphics& g)
{
    paintFrame (g, SkinSelector::getSkinInstance().getPreviewPanelBackgroundColour());
    drawPanelTitle (g, "PREVIEW PANEL", titleStrip.withTrimmedLeft (titleStrip.getX() > 0 ? 15 : 10).withY (3).withHeight (20));
}
