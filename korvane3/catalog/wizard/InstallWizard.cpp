/*
 * Runs the wizard for one volume or collection and writes the answers into its description. Both
 * pages share one destination, which moves to the page on show; the page for single volumes exists
 * just for a master disc.
 */
#include <korvane3/catalog/wizard/CollectionPage.h>
#include <korvane3/catalog/wizard/InstallChoicePage.h>
#include <korvane3/catalog/wizard/InstallWizard.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/wizard/WzrdDialog.h>

juce::String getInstallWizardTitle (const juce::String& shownName, int productGroupId)
{
    constexpr int cutbenchGroup = 8;
    return ((productGroupId & cutbenchGroup) != 0 ? juce::String ("Cutbench") : shownName) + " - Installation Wizard";
}

std::optional<InstallAnswer> ShowInstallationOptionDialog (ProductDetail& detail)
{
    const bool hasOwnName = detail.isDownloadableProduct && detail.newProductName.isNotEmpty();
    // Declared before the wizard, so that it outlives the pages that refer to it.
    InstallDestination destination;
    WzrdDialog wizard (getInstallWizardTitle (hasOwnName ? detail.newProductName : detail.displayName, detail.groupId));
    const auto& options = wizard.body.tabs.addTab (std::make_unique<TzFontsInstallTab> (detail, destination));

    if (detail.hasMasterDisc)
        wizard.body.tabs.addTab (std::make_unique<TzFontsCustomInstallTab> (detail, destination));

    // Cancel and Next pass unchecked.
    wizard.body.mayClose = [&] (const juce::String& caption) { return caption != "Install" || destination.isProper(); };

    if (wizard.run (863, 550) != 1)
        return {};

    KvUserPreferences::getInstance()->general().installPath = destination.getFolder().getFullPathName();

    if (! options.ShouldInstallTextures()
         && InstallChoices::of (ProductNames::getProductTypeOnProductName (detail.productName)).haveTextures)
        detail.children.clear();

    // An option that a page has hidden counts as no, even if it is ticked.
    return InstallAnswer { destination.keepExisting.isVisible() && destination.keepExisting.getToggleState() };
}
