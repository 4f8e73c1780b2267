/*
 * Asks in two pages where the older catalog is: first for the kind of place, then for the folder
 * itself. The second page holds a reference to the first and asks it for the choice whenever it
 * gives its texts. The wizard owns both pages, and their answers are put together only if it ends
 * with 1.
 */
#include <korvane3/catalog/migrate/FindOldCatalogDialog.h>
#include <korvane3/catalog/migrate/VolumeMigration.h>
#include <kit/wizard/WzrdDialog.h>
#include <widgetry/dialogs/FolderField.h>

using juce::String;

namespace
{
    struct OptionPage : WzrdTab
    {
        OptionPage()
        {
            for (auto* option : { &fromApplication, &fromFolder })
            {
                option->setRadioGroupId (1);
                addAndMakeVisible (option);
            }

            fromApplication.setToggleState (true, juce::dontSendNotification);
        }

        // The two buttons exclude each other, so asking one is enough; with neither on, the answer
        // would be the application.
        MigrateOption getOption() const    { return fromFolder.getToggleState() ? kMigrateFromFolder : kMigrateFromApplication; }

        String getHeader() override        { return "Choose what to migrate from."; }

        String getInfo() override
        {
            return "The products that you installed with Korvane 2 can be used in Korvane 3 without installing them again.";
        }

        void resized() override
        {
            auto area = getLocalBounds().withSizeKeepingCentre (320, 72);
            fromApplication.setBounds (area.removeFromTop (24));
            fromFolder.setBounds (area.removeFromBottom (24));
        }

        juce::ToggleButton fromApplication { "Migrate from the Korvane 2 application" }, fromFolder { "Migrate from a catalog folder" };
    };

    struct FolderPage : WzrdTab
    {
        explicit FolderPage (const OptionPage& before) : options (before)    { addAndMakeVisible (folder); }

        // Asked anew each time, since the choice can still change after this page was made.
        bool isOfApplication() const           { return options.getOption() == kMigrateFromApplication; }

        String getHeader() override
        {
            return isOfApplication() ? "Choose the folder of the Korvane 2 application." : "Choose the catalog folder.";
        }

        String getNextButtonName() override    { return "Finish"; }
        // Unless isLast is true, the page can be left whatever the field holds. Otherwise the
        // field must accept its text first, and the folder must exist.
        bool willDeSelect (bool isLast) override    { return ! isLast || (folder.accept() && folder.getFolder().isDirectory()); }

        String getInfo() override
        {
            return isOfApplication() ? "It holds the folder \"catalog\" with the installed previews."
                                     : "It holds one folder of previews for each installed product.";
        }

        void resized() override                { folder.setBounds (getLocalBounds().withSizeKeepingCentre (getWidth() - 140, 22)); }

        const OptionPage& options;
        FolderField folder { "Choose the folder to migrate from", juce::File::getSpecialLocation (juce::File::userHomeDirectory) };
    };
}

std::optional<MigrateCatalogInfo> KvMigrateCatalogWizard::showWizard()
{
    WzrdDialog wizard (title);
    const auto& options = wizard.body.tabs.addTab (std::make_unique<OptionPage>());
    const auto& place = wizard.body.tabs.addTab (std::make_unique<FolderPage> (options));

    if (wizard.run (700, 450) != 1)
        return {};

    // The path goes on as it was chosen. For the application, MigrateInfoThread adds "catalog"
    // itself, so /old/app is scanned as /old/app/catalog, while a catalog folder is scanned as it
    // is.
    return MigrateCatalogInfo { options.getOption(), place.folder.getFolder().getFullPathName() };
}
