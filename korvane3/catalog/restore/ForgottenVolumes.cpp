/*
 * Goes through the folders of a catalog on a thread and makes the volumes whose previews lie there
 * the user's again. run() hands each folder that isn't to be skipped to restore(), which takes the
 * folder's name for the preview disc id and collects what it took back by product. The results are
 * for reading after the thread has ended.
 */
#include <korvane3/catalog/restore/ForgottenVolumes.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/manager/FoundVolume.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>

using juce::File;
using juce::String;

void NewCatalogThread::run()
{
    auto folders = chosenFolder.findChildFiles (File::findDirectories, false);
    folders.sort();
    // Read once for all folders and handed on.
    const auto ofPackages = BroughtFiles::ofPackages();

    for (int i = 0; i < folders.size() && ! threadShouldExit(); ++i)
    {
        if (! volumesToSkip.contains (folders[i].getFileName()))
            restore (folders[i], ofPackages);

        // Skipped folders count too, so the bar reaches 1: after the first of four it stands at
        // 0.25.
        if (window != nullptr)
            window->setProgress ((i + 1.0) / folders.size(), 0);
    }
}

// The user has installed these templates elsewhere, and a folder that is only called like them doesn't take them over.
static bool areOtherTemplates (const FoundVolume& volume, const File& folder)
{
    const auto installed = MyProductsDB::getMyProduct (volume.name);
    const auto descriptionIn = [] (const File& place) { return place.getChildFile ("TzProject.xml"); };
    // A folder without a description counts as different, since a missing file is never identical
    // to one that exists.
    return installed && File::isAbsolutePath (installed->catalogFolder) && descriptionIn (File (installed->catalogFolder)).existsAsFile()
        && ! descriptionIn (folder).hasIdenticalContentTo (descriptionIn (File (installed->catalogFolder)));
}

void NewCatalogThread::restore (const File& folder, const std::set<File>& ofPackages)
{
    if (! MadeForVolume::arePreviewsIn (folder, folder.getFileName(), ofPackages))    // the user has uninstalled it, and left files there
        return;

    const auto volume = FoundVolume::withDisc (folder.getFileName());
    // Must be asked before ownIn(): after it getMyProduct() finds the volume, and this would be
    // false for each.
    const bool areOtherLetters = volume && ! MyProductsDB::getMyProduct (volume->name) && hasOtherLetters (volume->previewDiscId, folder);

    if (volume && NamesInUse::findAlike (volume->previewDiscId, volume->name).isEmpty() && ! areOtherTemplates (*volume, folder)
         && mayLeadOutOfVolume (folder, volume->previewDiscId) && volume->ownIn (folder))
    {
        MadeForVolume::noteAsUsers (folder, volume->previewDiscId);
        restored[volume->product].addIfNotAlreadyThere (volume->name);

        if (areOtherLetters)
            withOtherLetters.add (volume->name);
    }
}
