#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/InstallPreviewsDialogContent.h>
#include <korvane3/catalog/install/KvAutomaticInstall.h>
#include <korvane3/frame/ShownItems.h>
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
    auto products = KvAutomaticInstall::installFromDisc();

    if (products.empty())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "No valid preview disk inserted.");
        return {};
    }

    const auto nameOf = [] (const ProductDetail& detail) { return (detail.newProductName.isNotEmpty() ? detail.newProductName : detail.displayName) + " - " + detail.volumeName; };
    std::stable_sort (products.begin(), products.end(), [&] (auto& a, auto& b) { return nameOf (a).compareNatural (nameOf (b)) < 0; });

    FakeWindow window ("Korvane 3 - Install Products", false);
    auto& choice = window.setContentComponent (std::make_unique<InstallPreviewsDialogContent>());
    window.setBounds (Utilities::getXY (choice.width, choice.height));
    choice.populateComboBox (products);
    const int answer = window.runModalLoop();
    const int index = choice.getProdToInstallIndex();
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

    if (const auto product = KvAutomaticInstall::InstallFromDownldCnts (folder))
        InstallProduct (*product, kPreviewsInstalled);
    else
        Utilities::showErrorMessageDialog (TzDialogNotification, folder.getFullPathName() + " holds no product that can be installed.");
}

static const EventActions actions
{
    { Event::installFromDisc,           installFromDisc },
    { Event::installDownloadedContents, installDownloadedContents }
};
