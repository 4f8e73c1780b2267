#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ShownItems.h>

static const KvProductData* getFirstSelectedItem()
{
    auto* items = isOnSettingsCard() || ! KvDataModel::getInstance()->getFolderItemsList().empty() ? nullptr : getItemsInView();
    const auto selected = items != nullptr ? items->getSelectedItemsData() : std::vector<KvBatchItemDS*>();
    return selected.empty() ? nullptr : selected.front()->productData.get();
}

static bool hasWizard (ProductTypes line)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (line);
    return facade != nullptr && facade->getWizard() != nullptr;
}

static bool isSelected (ProductTypes line, const juce::String& category = {})
{
    const auto* item = getFirstSelectedItem();

    if (item == nullptr || item->getOwnLine() != line || ! hasWizard (line))
        return false;

    return category.isEmpty() || category == (item->productType == kTzDownloads ? item->itemType : item->getCategoryID());
}

static bool isTransitionSelected()
{
    const auto* item = getFirstSelectedItem();
    return isSelected (kSlidewisps) && item->getCategoryID() != "NWX";    // the sounds of transitions
}

static bool isTypeSelected()
{
    const auto& volume = KvDataModel::getInstance()->getActiveVolume();
    const auto isOther = [&] (const char* name) { return volume.equalsIgnoreCase (name); };
    return isSelected (kTzFonts) && ! getFirstSelectedItem()->isFolder && ! getFirstSelectedItem()->itemType.containsIgnoreCase ("ttf")
        && ! isOther ("Textures") && ! isOther ("Patterns") && ! isOther ("Font Layouts");
}

Commands wizardCommands()
{
    const auto forItemsOf = [] (ProductTypes line) { return [line] { return isSelected (line); }; };

    return
    {
        { 60, "Slidewisps Wizard...",   {}, Event::showWizard, isTransitionSelected },
        { 61, "Swoopets SD Wizard...",  {}, Event::showWizard, forItemsOf (kSwoopets) },
        { 62, "Swoopets HD Wizard...",  {}, Event::showWizard, forItemsOf (kSwoopetsHD) },
        { 63, "Tickfalls Wizard...",    {}, Event::showWizard, [] { return isSelected (kKinetilesPro, "Tickfalls"); } },
        { 64, "Clipvault Wizard...",    {}, Event::showWizard, forItemsOf (kClipvault) },
        { 65, "Noisewell Wizard...",    {}, Event::showWizard, forItemsOf (kNoisewell) },
        { 66, "Strumvault Wizard...",   {}, Event::showWizard, forItemsOf (kStrumvault) },
        Command::menu ("Tz Font Wizards", { { 3350, "Export Glyphs Wizard...", {}, Event::showWizard, isTypeSelected } })
    };
}
