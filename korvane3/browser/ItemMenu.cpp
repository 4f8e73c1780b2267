#include <korvane3/browser/ItemMenu.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/ShownItems.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/lists/DragImage.h>

static void send (Event::Id event)    { KvEventHandler::getInstance()->handleEvent (event); }

void showItemMenu (const KvBatchItemDS* item, int numSelected, const juce::String& viewName)
{
    enum Choice { dismissed, addToBatch, info, wizard };
    constexpr int discView = 3;
    auto& state = *KvStateManager::getInstance();

    juce::PopupMenu menu;
    menu.addItem (addToBatch, "Add Item(s) to Batch", state.currentBatchViewType != discView);

    if (numSelected == 1 && item != nullptr)
    {
        menu.addItem (info, "Info...");
        const auto ownLine = item->productData->getOwnLine();
        const auto* line = KvFacadeFactory::getInstance()->getLine (ownLine);
        auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (ownLine);
        const bool isListedThere = ownLine == item->productData->productType;    // only then an editor can open it

        if (line != nullptr && line->wizard != nullptr && item->productData->detailsLoaded && (isListedThere || facade->getWizard() != nullptr))
            menu.addItem (wizard, line->wizard, facade->offersWizard());

        if (facade != nullptr && isListedThere)
            facade->addToMenu (menu, *item);
    }

    const auto displayName = item != nullptr ? item->productData->productDisplayName : juce::String();
    int choice = dismissed;

    {
        const MenuBarLock lock;
        quietActivePlayer();
        choice = menu.show();
    }

    switch (choice)
    {
        case addToBatch:
            send (Event::addToBatch);

            if (! state.isBatchShown())
                send (Event::showBatchPane);
            break;

        case info:
            send (Event::browserSongInfo);
            break;

        case wizard:
            juce::Logger::writeToLog (displayName + "  wizard has opened in " + viewName);

            if (! KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType)->openInEditor (*item))
                send (Event::showWizard);
            break;
    }
}

juce::ScaledImage makeDragImage (const KvBatchItemDS& first, int number)
{
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (first.productData->productType);
    const auto picture = facade != nullptr ? facade->getBrowserDragImage() : juce::Image();

    return picture.isValid() ? DragImage::ofNumber (picture, number) : juce::ScaledImage();
}
