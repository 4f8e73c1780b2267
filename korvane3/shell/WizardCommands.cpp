/*
 * Makes a menu command for each product line that names a wizard. A command can be used while the
 * first selected item belongs to its line, the line's facade offers a wizard, and the line's own
 * test, if it has one, agrees.
 */
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemsInView.h>

static const KvProductData* getFirstSelectedItem()
{
    // Nothing counts as selected on the settings card or while folder items are listed. Of several
    // selected items only the first is looked at.
    auto* items = isOnSettingsCard() || ! KvDataModel::getInstance()->getFolderItemsList().empty() ? nullptr : getItemsInView();
    const auto selected = items != nullptr ? items->getSelectedItemsData() : std::vector<KvBatchItemDS*>();
    return selected.empty() ? nullptr : selected.front()->productData.get();
}

static bool hasWizard (ProductTypes line)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (line);
    return facade != nullptr && facade->getWizard() != nullptr;
}

static bool isWizardFor (const ProductLine& line)
{
    const auto* item = getFirstSelectedItem();
    const auto isFor = line.browse.wizard.isFor;
    // Without an isFor function, all items of the line qualify.
    return item != nullptr && item->getOwnLine() == line.type && hasWizard (line.type) && (isFor == nullptr || isFor (*item));
}

Commands wizardCommands()
{
    auto lines = ProductLine::all();
    std::erase_if (lines, [] (auto& line) { return line.browse.wizard.command == nullptr; });
    // The command number decides the order, whatever the order of the product lines.
    std::sort (lines.begin(), lines.end(), [] (auto& a, auto& b) { return a.browse.wizard.commandNumber < b.browse.wizard.commandNumber; });
    Commands commands;

    for (const auto& line : lines)
    {
        const auto& names = line.browse.wizard;
        // Captures the line by value: the condition is asked later, when this local list is gone.
        Command command { names.commandNumber, names.command, {}, Event::showWizard, [line] { return isWizardFor (line); } };
        command.whatItNeeds = juce::String ("select ") + names.kindOfItem + " in " + ProductNames::getProductNameOnProductType (line.type);
        commands.push_back (names.submenu != nullptr ? Command::menu (names.submenu, { command }) : command);
    }

    return commands;
}
