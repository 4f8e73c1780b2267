/*
 * Handles three events by which products are installed or given up: a choice among the mounted
 * discs, a downloaded folder, and the question of ownership behind a volume's light. The first two
 * turn a catalog document into a ProductDetail, complete it from the catalog and pass it to
 * InstallProduct. The third builds its detail from the active volume of the data model instead.
 * The table at the end ties the handlers to their events.
 */
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/data/KvDataModel.h>
#include <korvane3/data/KvFacade.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/data/MyProductsDB.h>
#include <korvane3/data/VolumeQueries.h>
#include <kit/dialogs/MessageDialog.h>
#include <kit/KvEventHandler.h>

using juce::File;
using juce::String;

// What the catalog knows of a volume that a disc describes.
static ProductDetail withCatalog (ProductDetail detail)
{
    // The two flags go by different keys, the id of the preview disc and the volume's name with
    // its version, so neither can be derived from the other.
    detail.isNewProduct = ! KorvaneDB::isPreviewDiscExists (detail.previewDiscId).has_value();
    detail.inCatalog = MyProductsDB::isMyProduct (detail.volumeName, detail.version);
    return detail;
}

//---- Install Products...

static std::vector<ProductDetail> findVolumesOnDiscs()
{
    std::vector<ProductDetail> volumes;

    // A disc on which no volume can be described is passed over, so the list may be shorter than
    // that of the mounted discs.
    for (const auto& disc : Utilities::getMountedDiscs())
        if (auto volume = describeVolume (findCatalogDocument (disc, disc.getFileName())))
            volumes.push_back (withCatalog (std::move (*volume)));

    return volumes;
}

static void installFromDisc()
{
    const auto volumes = findVolumesOnDiscs();

    if (volumes.empty())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "No valid preview disk inserted.");
        return;
    }

    juce::StringArray names;

    // The names must stay in the order of the volumes, since the index chosen in the box is used
    // to pick from `volumes`.
    for (const auto& volume : volumes)
        names.add ((volume.newProductName.isNotEmpty() ? volume.newProductName : volume.displayName) + " - " + volume.volumeName);

    TzDialog dialog (TzDialogInstall);
    dialog.body.setMessage ("Which product do you want to install?");
    auto& choice = dialog.body.addComboBox ("Products", names);
    // With the first entry selected beforehand, the index used below isn't the -1 of an empty
    // choice.
    choice.setSelectedItemIndex (0, juce::dontSendNotification);
    dialog.body.addButton ("Install", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));

    if (dialog.run() == 1)
        InstallProduct (volumes[(size_t) choice.getSelectedItemIndex()], kPreviewsInstalled);
}

// A folder that is laid out like a disc
static void installDownloadedContents (EventData path)
{
    const File folder (path.valueOr<String> ({}));

    if (auto volume = describeVolume (findCatalogDocument (folder, folder.getFileName())))
    {
        // The folder takes the place of the disc's root. Both fields are set before the volume is
        // moved into withCatalog, which leaves them as they are.
        volume->isDownloadableProduct = true;
        volume->discRootPath = folder.getFullPathName();
        InstallProduct (withCatalog (std::move (*volume)), kPreviewsInstalled);
    }
    else
        Utilities::showErrorMessageDialog (TzDialogNotification, folder.getFullPathName() + " holds no product that can be installed.");
}

//---- The light beside a volume in the product tree: whether the user owns it

static void changeOwnership()
{
    enum Answer { cancelled, notOwned, ownedOnWeb, ownedLocally };

    auto& model = *KvDataModel::getInstance();
    const auto volume = model.getActiveVolume(), version = model.getActiveVolumeVersion();
    const auto product = model.getCurrentFacade() != nullptr ? model.getCurrentFacade()->getFacadeName() : String();

    TzDialog dialog ("Korvane 3 - Sort Your Product");
    dialog.body.setMessage (product + " : " + volume + "\n\nDo you own this product?");
    dialog.body.addButton ("Install Previews", ownedLocally, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Preview from the Web", ownedOnWeb);
    dialog.body.addButton ("I Do Not Own It", notOwned);
    dialog.body.addButton ("Cancel", cancelled, juce::KeyPress (juce::KeyPress::escapeKey));
    const int answer = dialog.run (460);

    // For a volume that isn't installed there is nothing to give up, and this answer then only
    // sets the flag at the end.
    if (answer == notOwned && KorvaneDB::isVolumeInstalled (volume, version))
    {
        // The question comes up only when previews are installed. Any reply but 1 keeps them,
        // while the product is given up all the same.
        const bool withPreviews = KorvaneDB::isPreviewsInstalled (volume, version)
                                   && Utilities::showErrorMessageDialog (TzDialogConfirmation, "Do you want to delete the previews also?", Utilities::kButtonsOKCancel) == 1;
        giveUpProduct (volume, version, withPreviews);
    }

    if (answer == ownedOnWeb || answer == ownedLocally)
    {
        auto detail = CreateProductDetailData (volume, version);
        detail.inCatalog = false;    // he has just been asked
        InstallProduct (detail, answer == ownedLocally ? kPreviewsInstalled : kPreviewsOnWeb, true, true);
    }

    // This is assigned on every answer, so a cancelled dialog also clears a true that an earlier
    // one has left.
    KvStateManager::getInstance()->productLEDChanged = answer != cancelled;
}

static const EventActions actions
{
    { Event::installFromDisc,           installFromDisc },
    { Event::installDownloadedContents, installDownloadedContents },
    { Event::productLightClicked,       changeOwnership }
};
