/*
 * Stacks the settings panels of an item and folds those that have a bar. setBatchSettings() takes
 * the panels from the settings page of the item's product line, names the bars and hands the item
 * on. Each section derives its height from its panel and its bar; getCurrentHeight() adds these up
 * and resized() deals out the same heights from the top. The holder doesn't change its own size:
 * onHeightChange tells its owner when that may be due.
 */
#include <korvane3/remixer/FoldingPanels.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/KvSettingsUI.h>

namespace
{
    // The order is that on the screen, and also the index into barNames, sections and the array in
    // setPanels().
    enum { globalVideo, globalAudio, settings, soundEffects, counting, layers, output, numSections };
    // Null stands for a section without a bar, which can't be folded.
    constexpr const char* barNames[numSections] { nullptr, nullptr, "Canvas", "Noisewell Options", "Tickfall Options", "Layer", "Output" };
}

struct KvSettingsHolderComponent::Section
{
    // A panel without rows isn't shown: some items lack all of them.
    bool isThere() const     { return panel != nullptr && panel->shown && panel->getSettingsComponentHeight() > 0; }
    bool isOpen() const      { return bar == nullptr || bar->getToggleState(); }
    int getHeight() const
    {
        if (! isThere())
            return 0;

        constexpr int line = 1;
        // With a bar of 26 and a panel of 100, an open section takes 1 + 26 + 100 = 127 and a
        // folded one 27. Without a bar it is 101.
        return line + (bar != nullptr ? KvRemixerSettingsButton::height : 0) + (isOpen() ? panel->getSettingsComponentHeight() : 0);
    }

    std::unique_ptr<KvRemixerSettingsButton> bar;
    // The panel belongs to the page; this pointer turns null if the panel is deleted first.
    SafePointer<KvSettingsComponent> panel;
};

KvSettingsHolderComponent::KvSettingsHolderComponent()
{
    for (const auto* name : barNames)
    {
        auto& section = *sections.emplace_back (std::make_unique<Section>());

        if (name == nullptr)
            continue;

        section.bar = std::make_unique<KvRemixerSettingsButton> (name);
        // The button has toggled by the time this runs, so the heights asked for already follow
        // the new state.
        section.bar->onClick = [this] { juce::NullCheckedInvocation::invoke (onHeightChange); };
        // Hidden until resized() finds a panel with rows below it.
        addChildComponent (*section.bar);
    }
}

// Defined here because Section is complete only in this file, and the vector has to delete its
// sections.
KvSettingsHolderComponent::~KvSettingsHolderComponent() = default;

//---- The item

void KvSettingsHolderComponent::setBatchSettings (KvBatchItemDS* newItem)
{
    // Set before setPanels(), which reads it to decide about the sound effects.
    item = newItem;

    if (item != nullptr)
    {
        const auto type = item->productData->productType;
        auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (type);
        // Without a facade the page is null, and all panels of the previous one are taken out.
        setPanels (facade != nullptr ? facade->getSettingsUI() : nullptr);
        setButtonNameForProduct (type);
    }

    for (auto& section : sections)
        if (section->panel != nullptr)
            section->panel->setItemBatchData (item);

    // Last, since the number of rows may depend on the item that the panels have just received.
    juce::NullCheckedInvocation::invoke (onHeightChange);
}

void KvSettingsHolderComponent::storeSettings()
{
    if (item == nullptr)
        return;

    for (auto& section : sections)
        if (section->isThere())
            section->panel->updateSettingsFromUI();
}

// Transitions and clips have sounds of their own only when their volume says so.
static bool offersSoundEffects (const KvBatchItemDS& item)
{
    const auto* video = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());
    return ! ProductLine::of (item.productData->productType).settings.soundsInSomeVolumes || (video != nullptr && video->hasSoundEffect);
}

void KvSettingsHolderComponent::setPanels (KvSettingsUI* newPage)
{
    // All null at first, so a section that the page doesn't fill ends up without a panel.
    std::array<KvSettingsComponent*, numSections> panels {};

    if (newPage != nullptr)
    {
        panels[globalVideo] = newPage->getGloabalVideoSettingsComponent();
        panels[globalAudio] = newPage->getGloabalAudioSettingsComponent();
        panels[settings]    = newPage->getSettingsComponent();
        panels[counting]    = newPage->getTickfallsComponent();
        panels[layers]      = newPage->getEffectsComponent();
        panels[output]      = newPage->getOutputComponent();

        if (offersSoundEffects (*item))
            panels[soundEffects] = newPage->getNoisewellComponent();
    }

    for (std::size_t i = 0; i < panels.size(); ++i)
    {
        auto& section = *sections[i];

        // Only a panel that is being replaced loses its item and its place. One that stays is left
        // as it is.
        if (section.panel != nullptr && section.panel != panels[i])
        {
            section.panel->setItemBatchData (nullptr);
            removeChildComponent (section.panel);
        }

        section.panel = panels[i];

        if (section.panel != nullptr)
            addAndMakeVisible (*section.panel);

        // Another page starts with all bars open; the same page keeps what the user has folded.
        // For this comparison page may be assigned only after the loop.
        if (page != newPage && section.bar != nullptr)
            section.bar->setToggleState (true, juce::dontSendNotification);
    }

    page = newPage;
}

void KvSettingsHolderComponent::setButtonNameForProduct (ProductTypes type)
{
    const auto& names = ProductLine::of (type).settings;
    const auto setName = [&] (int section, const char* name)
    {
        // Works only for sections with a bar, as these three are. The bar paints its name itself
        // and so has to be repainted.
        sections[section]->bar->setName (name);
        sections[section]->bar->repaint();
    };
    setName (settings, names.settings);
    setName (layers, names.layers);
    setName (counting, names.counting);
}

//---- Layout

int KvSettingsHolderComponent::getCurrentHeight() const
{
    return std::accumulate (sections.begin(), sections.end(), 0, [] (int height, auto& section) { return height + section->getHeight(); });
}

void KvSettingsHolderComponent::resized()
{
    // Takes the height of the contents and not that of the component, or the lower sections would
    // be cut short while the owner hasn't resized it yet.
    auto area = getLocalBounds().withHeight (getCurrentHeight());

    for (auto& section : sections)
    {
        auto place = area.removeFromTop (section->getHeight());

        if (section->bar != nullptr)
        {
            section->bar->setVisible (section->isThere());
            section->bar->setBounds (place.removeFromTop (KvRemixerSettingsButton::height));
            // Of the 127 in the example above, the bar has taken 26 and this takes the line, which
            // leaves the panel its 100. A section that isn't there has height 0, so all its parts
            // are empty.
            place.removeFromTop (1);
        }

        if (section->panel != nullptr)
        {
            section->panel->setVisible (section->isThere() && section->isOpen());
            section->panel->setBounds (place);
        }
    }
}
