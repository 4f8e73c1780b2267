#include <korvane3/preview/PreviewSource.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/KvFacadeFactory.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/data/VolumeQueries.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/shell/WebFeatures.h>
#include <kit/ProgramFolders.h>
#include <kit/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static constexpr auto fileNotFound = " Preview File not found.";

static KvFacade* getFacade (const KvBatchItemDS& item)
{
    return KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType);
}

static void takeFiles (PreviewSource& preview, const PreviewFiles& files)
{
    if (files.movieFile.isEmpty())    // a folder has none
        return;

    if (File movie (files.movieFile); movie.existsAsFile())
        preview.movie = movie;
    else
        preview.problem = fileNotFound;

    if (files.audioFile.isEmpty())
        return;

    if (File sound (files.audioFile); sound.existsAsFile())
        preview.sound = sound;
    else
        preview.problem = fileNotFound;
}

static void findOnDisc (PreviewSource& preview, KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    const auto root = Utilities::getRootDriveForDisc (KorvaneDB::getProdDetailOnVolume (data.volumeName, data.volumeVersion).previewDiscId);

    if (root.isEmpty())
        preview.problem = "You have set this volume to preview from DVD, Please insert " + data.volumeName + " index disc.";
    else
        takeFiles (preview, getFacade (item)->previewFilesOnDisc (item, root));
}

// The same transition comes with a long and a short sound.
static String getKeptName (const KvProductData& data)
{
    constexpr int shortSound = 2;
    const auto sound = data.productType != kSlidewisps ? "" : data.getSoundChoice() == shortSound ? "_lite" : "_full";
    return data.getItemID() + sound + ".mov";
}

// Movies that stream can be kept; then they play from this machine the next time.
static void findOnWeb (PreviewSource& preview, KvBatchItemDS& item)
{
    constexpr int streamAndKeep = 2;
    const juce::URL address (Utilities::getUrlToPlayFromWeb (item));

    if (! address.isWellFormed())
        return;

    const bool isOnline = KvStateManager::getInstance()->internetReachable;

    if (KvUserPreferences::getInstance()->general().streamOption == streamAndKeep && address.getFileName().endsWith (".mov"))
    {
        const auto kept = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile ("Movie Downloads").getChildFile (getKeptName (*item.productData));

        if (kept.existsAsFile())
        {
            preview.movie = kept;
            return;
        }

        if (const auto& keep = WebFeatures::get().previews.keep; keep != nullptr && isOnline)
            keep (address, kept);
    }

    preview.isOffline = ! isOnline;

    if (isOnline)
        preview.address = address;
    else
        preview.problem = "Your machine is not connected to internet. Please check your connection and retry.";
}

PreviewSource findPreview (KvBatchItemDS& item)
{
    PreviewSource preview;
    auto* facade = item.productData != nullptr && item.productData->detailsLoaded ? getFacade (item) : nullptr;

    if (facade == nullptr)
        return preview;

    const auto& data = *item.productData;
    const bool hasSounds = data.getNumberOfSounds() > 0;
    preview.loops = ! hasSounds && ! isAudioLine (data.productType);
    preview.isSilent = hasSounds && data.getSoundChoice() == KvProductData::noSound;

    String folder;
    auto option = kPreviewsOnWeb;
    data.getPreviewsInstallPath (folder, option);

    if (option == kPreviewsInstalled)
        takeFiles (preview, facade->previewFiles (item, folder));
    else if (option == kPreviewsOnDisc)
        findOnDisc (preview, item);
    else
        findOnWeb (preview, item);

    return preview;
}

void tellProblem (PreviewSource preview)
{
    auto& wantsToKnow = KvUserPreferences::getInstance()->general().notifyWhenNotConnectedToInternet;
    bool neverAgain = false;

    if (preview.problem.isEmpty() || (preview.isOffline && ! wantsToKnow))
        return;

    Utilities::showErrorMessageDialog (TzDialogNotification, preview.problem, preview.isOffline ? Utilities::kButtonsOKDontShow : Utilities::kButtonsOK, &neverAgain);

    if (preview.isOffline)
        wantsToKnow = ! neverAgain;
}

String Utilities::getUrlToPlayFromWeb (KvBatchItemDS& item)
{
    auto* facade = item.productData != nullptr ? getFacade (item) : nullptr;
    return facade != nullptr ? facade->previewAddress (item) : String();
}
