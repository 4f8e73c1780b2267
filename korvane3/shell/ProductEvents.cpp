/*
 * Answers the uninstall event: an empty product list only brings a notice, and otherwise the event
 * that also serves installing is sent on, so both share one way.
 */
#include <korvane3/data/MyProductsDB.h>
#include <kit/KvEventHandler.h>
#include <kit/dialogs/MessageDialog.h>

// Volumes are removed where they are installed.
static void uninstallProducts()
{
    if (MyProductsDB::getNumOfMyProducts() == 0)
        Utilities::showErrorMessageDialog (TzDialogNotification, "Currently You Dont Own Any Product To UnInstall.");
    else
        KvEventHandler::getInstance()->handleEvent (Event::installProductsAndSounds);
}

static const EventActions actions { { Event::uninstallProducts, uninstallProducts } };
