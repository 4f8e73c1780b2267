/*
 * Shows the dialog in which the user chooses a catalog folder and the volumes to restore, and
 * afterwards the list of what came back. Options searches the folder at the start and after each
 * change of it, and fills the check list. ShowOptionWindow() takes the folder and the unticked
 * discs over into the object, from where the caller hands them to the scan.
 */
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/manager/VolumeCheckList.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/restore/RestoreWindows.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Answers.h>
#include <widgetry/dialogs/FolderField.h>
#include <widgetry/dialogs/TzDialog.h>

using juce::File;

namespace
{
    // A catalog folder and the volumes whose previews lie in it.
    class Options : public juce::Component
    {
    public:
        Options()
        {
            volumes.textWhenEmpty = "No previews of a known product lie in this folder.";
            folder.onChange = [this] { search(); };
            addAndMakeVisible (folder);
            addAndMakeVisible (volumes);
            search();
        }

        void resized() override
        {
            auto area = getLocalBounds();
            folder.setBounds (area.removeFromTop (22));
            volumes.setBounds (area.withTrimmedTop (8));
        }

        // Entry i of the list belongs to disc i, as search() fills both in the same order. A
        // change to one without the other would leave out the wrong volumes.
        juce::StringArray getUnticked() const
        {
            juce::StringArray unticked;

            for (size_t i = 0; i < discs.size(); ++i)
                if (! volumes.getEntries()[i].isTicked)
                    unticked.add (discs[i]);

            return unticked;
        }

        FolderField folder { "Choose the catalog location", File (Utilities::getDefaultKorvane3CatalogPath()) };

    private:
        void search()
        {
            std::vector<std::pair<juce::String, juce::String>> found;    // names and discs

            const auto catalog = folder.getFolder();
            // A folder on a drive that doesn't answer counts as empty, and the list then shows its
            // text for that.
            const auto places = desktop::answers (catalog) ? catalog.findChildFiles (File::findDirectories, false) : juce::Array<File>();
            const auto ofPackages = BroughtFiles::ofPackages();

            // Only folders named after a preview disc that the catalog knows are offered, and only
            // with previews in them.
            for (const auto& place : places)
                if (const auto disc = place.getFileName(); KorvaneDB::isPreviewDiscExists (disc)
                     && MadeForVolume::arePreviewsIn (place, disc, ofPackages))
                    found.emplace_back (KorvaneDB::getVolumeAndVerForPreviewDiscID (disc).name, disc);

            std::sort (found.begin(), found.end(), [] (auto& a, auto& b)
            {
                // Names in natural order, then discs: "Set 2" against "Set 10" gives a negative
                // first part, which is less than 0, so it comes first. With equal names the first
                // part is 0 and the discs decide.
                return std::pair (a.first.compareNatural (b.first), a.second.compare (b.second)) < std::pair (0, 0);
            });

            discs.clear();
            std::vector<VolumeCheckList::Entry> entries;

            for (const auto& [name, disc] : found)
            {
                discs.push_back (disc);
                entries.push_back (FoundVolume::toChoose (name, disc, catalog.getChildFile (disc)));
            }

            volumes.setEntries (std::move (entries));
        }

        VolumeCheckList volumes;
        std::vector<juce::String> discs;    // of the volumes in the list
    };
}

bool RestoreProducts::ShowOptionWindow()
{
    TzDialog dialog (TzDialogInstall);
    auto page = std::make_unique<Options>();
    // The dialog takes the page over below, so this reference is the way to it, and valid only as
    // long as the dialog exists.
    auto& options = *page;
    dialog.body.setMessage ("Choose the catalog location and the products to restore.");
    dialog.body.addCustomCompoent (std::move (page), { 109, 53, 261, 172 });
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));

    // A folder that accept() turns down brings the dialog up again, with the choices still in it.
    // Any answer but OK leaves the object's members as they were.
    do
        if (dialog.run (390, 300) != 1)
            return false;
    while (! options.folder.accept());

    // Read here because the page goes with the dialog at the end of the method.
    catalogFolder = options.folder.getFolder();
    volumesToSkip = options.getUnticked();
    return true;
}

void RestoreProducts::ShowRestoreLogWindow (const NewCatalogThread::RestoredProducts& found)
{
    juce::StringArray lines;

    // The map is sorted by product, so each product's name is followed by its volumes, indented by
    // four spaces.
    for (const auto& [product, volumes] : found)
    {
        lines.add (product);

        for (const auto& volume : volumes)
            lines.add ("    " + volume);
    }

    TzDialog dialog (TzDialogNotification);
    dialog.body.setIcon ("icon_information.png"_skin);
    dialog.body.setMessage ("The following items were restored:");
    dialog.body.addListViewPortComponent (lines);
    dialog.body.addButton ("OK", 0, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
    dialog.run (390, 300);
}
