/*
 * Handles the two events that start an install: each pauses the player, finds out which product is
 * meant and hands it to InstallProduct. From a disc the user chooses in a dialog, and an empty
 * result means that nothing is installed; a downloaded folder gives its product without that
 * dialog. The search gets a pointer to isTold, so that the general message is left out if the user
 * has been told something already.
 */
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/ChooseVolumesDialog.h>
#include <korvane3/catalog/install/InstallableDiscs.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

struct ChosenProduct
{
    ProductDetail detail;
    PlayOption option;
};

static std::optional<ChosenProduct> ChooseProductInstallDialog()
{
    const MenuBarLock lock;
    bool isTold = false;
    auto products = KvAutomaticInstall::installFromDisc (&isTold);

    if (products.empty())
    {
        if (! isTold)
            Utilities::showErrorMessageDialog (TzDialogNotification, "No valid preview disk inserted.");

        return {};
    }

    const auto nameOf = [] (const ProductDetail& detail) { return (detail.newProductName.isNotEmpty() ? detail.newProductName
                                                                                                      : detail.displayName) + " - "
                                                                                                          + detail.volumeName; };
    std::stable_sort (products.begin(), products.end(), [&] (auto& a, auto& b)    // new ones first
    {
        // If just one of the two is in the catalog, b.inCatalog is true exactly when a is the new
        // one. Otherwise the names decide, with numbers by their value: "Volume 2" comes before
        // "Volume 10".
        return a.inCatalog != b.inCatalog ? b.inCatalog : nameOf (a).compareNatural (nameOf (b)) < 0;
    });

    FakeWindow window ("Korvane 3 - Install Products", false);
    auto& choice = window.setContentComponent (std::make_unique<InstallPreviewsDialogContent>());
    window.setBounds (Utilities::getXY (choice.width, choice.height));
    // The list must be sorted by now, as the index that the dialog gives back is used on it below.
    choice.populateComboBox (products);
    const int answer = window.runModalLoop();
    const int index = choice.getProdToInstallIndex();
    // Stored before the answer is looked at, so the path is remembered after a cancel too.
    KvUserPreferences::getInstance()->general().installPath = choice.getCatalogPathToInstall();

    if (answer == 0 || ! juce::isPositiveAndBelow (index, (int) products.size()))
        return {};

    return ChosenProduct { products[(size_t) index], choice.playOption };
}

static void installFromDisc()
{
    pauseActivePlayer();

    if (const auto product = ChooseProductInstallDialog())
        InstallProduct (product->detail, product->option);
}

static void installDownloadedContents (EventData path)
{
    pauseActivePlayer();
    const File folder (path.valueOr<String> ({}));
    bool isTold = false;

    if (const auto product = KvAutomaticInstall::InstallFromDownldCnts (folder, &isTold))
        InstallProduct (*product, kPreviewsInstalled);
    else if (! isTold)
        Utilities::showErrorMessageDialog (TzDialogNotification, folder.getFullPathName() + " holds no product that can be installed.");
}

static const EventActions actions
{
    { Event::installFromDisc,           installFromDisc },
    { Event::installDownloadedContents, installDownloadedContents }
};
