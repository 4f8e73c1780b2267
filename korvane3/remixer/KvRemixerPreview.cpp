/*
 * Shows the preview that belongs to an item's product line, below a strip with headers for the
 * settings and batch panels while those are hidden. updatePreview() finds the component through
 * the facade of the item's type and exchanges it only if it differs from the present one.
 * resized() decides which headers are visible, and both paint methods follow that when they choose
 * corners, title position and dividers.
 */
#include <korvane3/remixer/KvRemixerPreview.h>
#include <korvane3/data/KvBatchItemDS.h>
#include <korvane3/data/KvFacadeFactory.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/preview/KvPlayer.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

KvRemixerPreview::KvRemixerPreview()
{
    addChildComponent (settingsHeader);
    addChildComponent (batchHeader);
}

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
    // Each step passes a null on: without an item, a facade or a page there is no next preview,
    // and the panel stays empty.
    auto* facade = item != nullptr ? KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType) : nullptr;
    auto* page = facade != nullptr ? facade->getSettingsUI() : nullptr;
    auto* next = page != nullptr ? page->getPreviewComponent() : nullptr;

    // Done even if the same component stays, so the old movie has stopped before the next item
    // arrives.
    unloadMovie();
    KvGuiManager::getInstance()->currentSettingsComponent = page;    // keys and renders reach its player there

    if (preview != nullptr && preview != next)
    {
        preview->setActiveItem (nullptr);
        // Only takes the component out; it isn't deleted and can be shown again.
        removeChildComponent (preview);
    }

    preview = next;

    if (next == nullptr)
        return;

    addAndMakeVisible (*next);
    // Called by hand, as adding a child doesn't change this panel's size. The preview thus has its
    // bounds before it gets the item.
    resized();
    next->setActiveItem (item);
}

void KvRemixerPreview::resized()
{
    auto& state = *KvStateManager::getInstance();
    // The width of the header, not of the panel: 0 while the settings panel itself is shown.
    const int settingsWidth = state.isSettingsShown() ? 0 : KvGuiManager::GetWidthOnPanelType (kSettingsPanel);
    const int batchWidth = state.isBatchShown() ? 0 : KvGuiManager::GetWidthOnPanelType (kBatchPanel);
    auto area = getLocalBounds();
    auto strip = area.removeFromTop (KvBrowserHeader::height);

    settingsHeader.setVisible (settingsWidth > 0);
    settingsHeader.setBounds (strip.removeFromLeft (settingsWidth));
    batchHeader.setVisible (batchWidth > 0);
    // Leaves 3 pixels free on the left: a width of 200 gives a header of 197.
    batchHeader.setBounds (strip.removeFromRight (batchWidth).withTrimmedLeft (batchWidth > 0 ? 3 : 0));

    if (preview != nullptr)
        preview->setBounds (area);
}

void KvRemixerPreview::paint (juce::Graphics& g)
{
    g.fillAll (SkinSelector::getSkinInstance().getPreviewPanelBackgroundColour());

    SkinStrip top { "slide_topleft.png"_skin, "slide_toptilebg.png"_skin, "prod_topright.png"_skin };
    SkinStrip bottom { "slide_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "prod_bottomright.png"_skin };

    // Beside a visible header the frame gets another corner on that side, at the top and at the
    // bottom.
    if (settingsHeader.isVisible())
    {
        top.start = "prod_topleft.png"_skin;
        bottom.start = "prod_bottomleft.png"_skin;
    }

    if (batchHeader.isVisible())
    {
        top.end = "slide_topright.png"_skin;
        bottom.end = "slide_bottomright.png"_skin;
    }

    top.drawAcross (g, getLocalBounds());
    bottom.drawAcross (g, getLocalBounds().removeFromBottom (bottom.end.getHeight()));
    // Next to a settings header that ends at 200 the title starts at 200 + 5 + 10 = 215, otherwise
    // at 10.
    drawPanelTitle (g, "PREVIEW PANEL", { (settingsHeader.isVisible() ? settingsHeader.getRight() + 5 : 0) + 10, 3, 150, 20 });
}

void KvRemixerPreview::paintOverChildren (juce::Graphics& g)
{
    const juce::Image divider = "dragbar_01.png"_skin;

    // The dividers stand just outside the headers: this one begins where the settings header ends,
    // the other ends where the batch header begins.
    if (settingsHeader.isVisible())
        g.drawImageAt (divider, settingsHeader.getRight(), 0);

    if (batchHeader.isVisible())
        g.drawImageAt (divider, batchHeader.getX() - divider.getWidth(), 0);
}
