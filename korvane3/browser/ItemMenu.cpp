/*
 * Builds the menu shown for an item, and the picture under the mouse while items are dragged. A
 * menu starts as a table of functions. makeMenu runs them in order on an empty menu, and the
 * context passed to them decides whether some entries are grey or left out. showItemMenu takes the
 * table of the item's line or, if that is empty, the usual one. Most commands leave as events, so
 * the menu needs no knowledge of the panes that carry them out.
 */
#include <korvane3/browser/ItemMenu.h>
#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/ItemsInView.h>
#include <kit/KvEventHandler.h>
#include <widgetry/lists/DragImage.h>
#include <widgetry/lists/ItemMenuPlace.h>

using juce::PopupMenu;
using juce::String;

static void send (Event::Id event)               { KvEventHandler::getInstance()->handleEvent (event); }
static KvFacade* facadeOf (ProductTypes type)    { return KvFacadeFactory::getInstance()->getFacadeByType (type); }

//---- Entries

MenuEntry MenuEntries::action (const String& name, Action act, bool isEnabled)
{
    // Captures by value, because the entry is run after this call has returned. The false leaves
    // the entry without a tick.
    return [=] (PopupMenu& menu, auto&) { menu.addItem (name, isEnabled, false, act); };
}

MenuEntry MenuEntries::actionForOne (const String& name, Action act, bool isEnabled)
{
    // The selection is looked at when the menu is built, not when the table is made, so one table
    // serves one item and several.
    return [=] (PopupMenu& menu, auto& context) { menu.addItem (name, isEnabled && context.isForOne(), false, act); };
}

MenuEntry MenuEntries::subMenuForOne (const String& name, MenuTable table, bool isEnabled)
{
    // The inner table is run with the same context, so entries inside follow the same number of
    // selected items.
    return [=] (PopupMenu& menu, auto& context) { menu.addSubMenu (name, makeMenu (table, context), isEnabled && context.isForOne()); };
}

MenuEntry MenuEntries::separator()                        { return [] (PopupMenu& menu, auto&) { menu.addSeparator(); }; }
MenuEntry MenuEntries::info (const String& name)          { return actionForOne (name, [] { send (Event::browserSongInfo); }); }

MenuEntry MenuEntries::onlyForOne (MenuEntry entry)
{
    // For several items the inner entry isn't run at all, so nothing grey is left behind, unlike
    // with actionForOne.
    return [=] (PopupMenu& menu, auto& context) { if (context.isForOne()) entry (menu, context); };
}

MenuEntry MenuEntries::withoutButton (MenuEntry entry)
{
    return [=] (PopupMenu& menu, auto& context) { if (! context.isAtButton) entry (menu, context); };
}

MenuEntry MenuEntries::addToBatch (const String& name, Action before, bool isEnabled)
{
    // In this view of the batch list the entry is grey. The view is read when the table is made,
    // so a table kept for later would show an old state.
    constexpr int discView = 3;

    return action (name, [before]
    {
        // The default is an empty function, and calling that would throw.
        if (before != nullptr)
            before();

        send (Event::addToBatch);

        if (! KvStateManager::getInstance()->isBatchShown())
            send (Event::showBatchPane);
    }, isEnabled && KvStateManager::getInstance()->currentBatchViewType != discView);
}

static bool isWizardFor (const KvProductData& item)
{
    // A wizard without a test of its own takes any item of its line.
    const auto isFor = ProductLine::of (item.getOwnLine()).browse.wizard.isFor;
    return isFor == nullptr || isFor (item);
}

// What the wizard of its own line is called in the menu of a download. Empty: it has none there.
static String GetPopupTagName (const KvProductData& download)
{
    const auto& wizard = ProductLine::of (download.getOwnLine()).browse.wizard;

    if (wizard.command == nullptr || ! isWizardFor (download))
        return {};

    // A line's own wording goes first. Without one, a productName of "Title" gives "Open in Title
    // Wizards...".
    return wizard.download != nullptr ? wizard.download : "Open in " + download.productName + " Wizards...";
}

MenuTable MenuEntries::usual (const KvBatchItemDS* item, const String& viewName)
{
    const bool canBeAdded = item == nullptr || item->canBeAdded;
    MenuTable table { addToBatch ("Add Item(s) to Batch", {}, canBeAdded) };

    // Reads the item's record, so the null checks must stay in front of it in the condition below.
    const auto isFolderOf = [&] (ProductTypes line) { return item->productData->isFolder
                                                       && (line == kTzDownloads || kindOf (line) == ItemKind::layeredPicture); };

    if (item == nullptr || item->productData == nullptr || isFolderOf (item->productData->productType))
        return table;

    // A download is listed under one type but can belong to another line, and the wizard's name
    // and test come from the latter.
    const auto ownLine = item->productData->getOwnLine();
    auto* facade = facadeOf (ownLine);
    const bool isListedThere = ownLine == item->productData->productType;    // only then an editor can open it
    table.push_back (onlyForOne (info()));

    const auto wizard = item->productData->productType == kTzDownloads ? GetPopupTagName (*item->productData)
                                                                       : String (ProductLine::of (ownLine).browse.wizard.item);

    if (wizard.isNotEmpty() && item->productData->detailsLoaded && (isListedThere || facade->getWizard() != nullptr))
        table.push_back (onlyForOne (action (wizard, [copy = std::shared_ptr<KvBatchItemDS> (item->createCopy()), viewName]
        {
            juce::Logger::writeToLog (copy->productData->productDisplayName + "  wizard has opened in " + viewName);

            // False means that no editor took the item, and then the wizard is shown instead.
            if (! facadeOf (copy->productData->productType)->openInEditor (*copy))
                send (Event::showWizard);
        }, facade->offersWizard() && isWizardFor (*item->productData))));

    // This entry holds the bare item pointer, not a copy. It must be run while the item still
    // exists, as showItemMenu does by building the menu at once.
    if (facade != nullptr && isListedThere)
        table.push_back (onlyForOne ([=] (PopupMenu& menu, auto&) { facade->addToMenu (menu, *item); }));

    return table;
}

//---- Menus

PopupMenu makeMenu (const MenuTable& table, const MenuContext& context)
{
    PopupMenu menu;

    for (const auto& entry : table)
        entry (menu, context);

    return menu;
}

void showItemMenu (const KvBatchItemDS* item, int numSelected, const String& viewName)
{
    // Such a folder only stands for what is elsewhere.
    if (item != nullptr && item->productData != nullptr && item->productData->isFolder && ! item->canBeAdded)
        return;

    auto* facade = item != nullptr && item->productData != nullptr ? facadeOf (item->productData->productType) : nullptr;
    auto* line = facade != nullptr ? facade->getBrowserController() : nullptr;
    // Without an item, a record, a facade or a controller this stays empty, which leads to the
    // usual menu, just as an empty table from the line does.
    const auto own = line != nullptr ? line->getMenu (*item) : MenuTable();
    auto menu = makeMenu (own.empty() ? MenuEntries::usual (item, viewName) : own, { numSelected });

    quietActivePlayer();
    ItemMenuPlace::show (menu);
}

// The first item must have a record, since its type picks the picture. Without a valid picture the
// result is an empty image.
juce::ScaledImage makeDragImage (const KvBatchItemDS& first, int number)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (first.productData->productType);
    const auto picture = facade != nullptr ? facade->getBrowserDragImage() : juce::Image();

    return picture.isValid() ? DragImage::ofNumber (picture, number) : juce::ScaledImage();
}
