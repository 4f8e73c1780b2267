/*
 * Works out where an item's preview lies and fills a PreviewSource with files or a web address.
 * findPreview() first sets how the clip loops, rests and sounds, then follows the install option
 * to the installed files, the disc or the web. The first two meet in takeFiles(), which checks
 * that the files are there. A failure is only noted in problem, with the preference that can
 * silence it; tellProblem() shows it when the caller wants. The web branch may also queue a
 * download for the next time.
 */
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/InternetCheck.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/PreviewDownloads.h>
#include <platform/desktop/Answers.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

// Needs productData, which the callers check. The result can be null: findPreview() tests it once
// for all the helpers it calls.
static KvFacade* getFacade (const KvBatchItemDS& item)
{
    return KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType);
}

static void setNotInstalled (PreviewSource& preview, const String& problem)
{
    preview.problem = problem;
    preview.wantsToKnow = &GeneralPreferences::notifyOnPreviewsNotInstall;
}

// A click on a set of pictures may be the first half of the double click that opens it.
static bool isSilent (PreviewSource& preview, const File& folder, const KvProductData& data)
{
    // True means that the drive doesn't answer; the callers then give up before they look for
    // files there.
    const bool answers = desktop::answers (folder);

    if (! answers && ! data.isFolder)
        setNotInstalled (preview, "The preview can't be shown: the drive of " + folder.getFullPathName() + " doesn't answer.");

    return ! answers;
}

static void takeFiles (PreviewSource& preview, const PreviewFiles& files, const KvProductData& data)
{
    const auto fileNotFound = kindOf (data.productType) == ItemKind::song ? "Preview file not found" : " Preview File not found.";

    if (files.movieFile.isEmpty())    // a folder has none
        return;

    // Both drives are asked before either file is looked up. An empty or relative path is passed
    // over.
    for (const auto& file : { files.movieFile, files.audioFile })
        if (File::isAbsolutePath (file) && isSilent (preview, File (file).getParentDirectory(), data))
            return;

    if (File movie (files.movieFile); movie.existsAsFile())
        preview.movie = movie;
    else
        setNotInstalled (preview, fileNotFound);

    // The same path twice means that the movie brings its own sound, which must not play a second
    // time beside it.
    if (files.audioFile.isEmpty() || files.audioFile == files.movieFile)
        return;

    // When only the sound is missing, the movie stays set next to the problem; findPreview() reads
    // lacksSound from this pair.
    if (File sound (files.audioFile); sound.existsAsFile())
        preview.sound = sound;
    else
        setNotInstalled (preview, fileNotFound);
}

static void findOnDisc (PreviewSource& preview, KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    const auto root = Utilities::getRootDriveForDisc (KorvaneDB::getProdDetailOnVolume (data.volumeName, data.volumeVersion).previewDiscId);

    if (root.isEmpty())
        return setNotInstalled (preview,
                                "You have set this volume to preview from DVD, Please insert " + data.volumeName + " index disc.");

    auto files = getFacade (item)->previewFilesOnDisc (item, root);

    // Many discs are mounted with small letters only.
    for (auto* path : { &files.movieFile, &files.audioFile })
        if (const auto found = path->startsWith (root) ? findBelow (File (root), path->substring (root.length())) : File(); found != File())
            *path = found.getFullPathName();

    // A path that wasn't found below the root is still as the facade gave it, so takeFiles()
    // reports it as missing.
    takeFiles (preview, files, data);
}

// Clips are silent; the sound that was chosen for one has a preview of its own.
static void findInstalled (PreviewSource& preview, KvBatchItemDS& item, const String& folder)
{
    const auto& data = *item.productData;

    if (File::isAbsolutePath (folder) && isSilent (preview, File (folder), data))
        return;

    auto files = getFacade (item)->previewFiles (item, folder);

    // The choice counts from 1, the index from 0: of three sounds, choice 3 is index 2, while 0
    // and 4 choose none. A sound file that the facade names itself goes first.
    if (const int choice = data.getSoundChoice(); files.audioFile.isEmpty() && choice > 0 && choice <= data.getNumberOfSounds())
        files.audioFile = findSoundPreview (data, choice - 1);

    takeFiles (preview, files, data);
}

String findSoundPreview (const KvProductData& clip, int index)
{
    const auto* sound = clip.getSound (index);
    auto* facade = sound != nullptr ? KvFacadeFactory::getInstance()->getFacadeByType (LineRoles::soundEffects) : nullptr;
    String folder;
    auto option = kPreviewsOnWeb;

    // Without a sound or a facade the option stays kPreviewsOnWeb, and the next check returns an
    // empty path.
    if (facade != nullptr)
        sound->getPreviewsInstallPath (folder, option);

    if (option != kPreviewsInstalled || ! File::isAbsolutePath (folder))
        return {};

    // The facade wants a batch item, so a copy of the sound's data is wrapped in a temporary one.
    // The sound's own preview is the movieFile there; whether it exists is left to takeFiles().
    KvBatchItemDS item;
    item.productData = sound->createCopy();
    return facade->previewFiles (item, folder).movieFile;
}

// Movies that stream can be kept; then they play from this machine the next time.
static void findOnWeb (PreviewSource& preview, KvBatchItemDS& item)
{
    constexpr int streamAndKeep = 2;
    const auto& data = *item.productData;

    // A song that lies in the download folder is taken whatever the stream option says.
    if (kindOf (data.productType) == ItemKind::song)
        if (const File kept (getFacade (item)->previewFiles (item, K3MovieDownloadStack::getDownloadFolder().getFullPathName()).movieFile);
            kept.existsAsFile())
        {
            preview.movie = kept;
            return;
        }

    const auto found = Utilities::getUrlToPlayFromWeb (item);

    if (File::isAbsolutePath (found))    // there is only what this machine has
    {
        preview.movie = found;
        return;
    }

    // Read before the question is asked again, so this preview goes by the last known answer.
    const bool isOnline = KvStateManager::getInstance()->internetReachable;
    askAgainWhetherOnline();    // without an address, too: a start without a network got none

    const auto link = found.replace (" ", "%20");
    const juce::URL address (link);

    // An empty address ends here without a problem; the player then says that there is no preview.
    if (! address.isWellFormed())
        return;

    if (KvUserPreferences::getInstance()->general().streamOption == streamAndKeep && link.endsWithIgnoreCase (".mov"))
    {
        const auto kept = K3MovieDownloadStack::getKeptFile (data);

        if (K3MovieDownloadStack::isPlayable (kept))
        {
            preview.movie = kept;
            return;
        }

        // Only a file that doesn't exist is queued; one that exists but isn't playable is left
        // alone. Either way this preview goes on to stream below.
        if (isOnline && ! kept.exists())
            K3MovieDownloadStack::GetInstance()->AddToStack (link, kept.getFileName());
    }

    if (isOnline)
    {
        preview.address = address;
        return;
    }

    preview.problem = "Your machine is not connected to internet. Please check your connection and retry.";
    preview.wantsToKnow = &GeneralPreferences::notifyWhenNotConnectedToInternet;
}

PreviewSource findPreview (KvBatchItemDS& item)
{
    PreviewSource preview;
    // Without loaded details the result is empty and has no problem to tell.
    auto* facade = item.productData != nullptr && item.productData->detailsLoaded ? getFacade (item) : nullptr;

    if (facade == nullptr)
        return preview;

    const auto& data = *item.productData;
    const bool hasSounds = data.getNumberOfSounds() > 0;
    const auto& line = ProductLine::of (data.productType);
    const auto loop = line.preview.cellLoop;
    preview.loops = loop != CellLoop::never && ! hasSounds && ! line.isSound();

    if (data.productType == kTzDownloads)
        preview.loops = data.getPreviewFileName().endsWithIgnoreCase (".mov");

    // Comes after the rule for downloads, as it builds on loops. A clip with sounds in a line set
    // to CellLoop::always plays once in the player but loops in its cell.
    preview.loopsInCell = preview.loops || loop == CellLoop::always;
    preview.placeAtRest = ProductLine::of (data.productType).preview.startsEmpty ? 0.5 : 0;
    preview.isSilent = hasSounds && data.getSoundChoice() == KvProductData::noSound;

    String folder;
    auto option = kPreviewsOnWeb;
    data.getPreviewsInstallPath (folder, option);

    if (option == kPreviewsInstalled)
        findInstalled (preview, item, folder);
    else if (option == kPreviewsOnDisc)
        findOnDisc (preview, item);
    else
        findOnWeb (preview, item);

    // Must follow the search, which sets movie, sound and problem. Clearing wantsToKnow means that
    // a download's problem is always told, without the choice to silence it.
    if (data.productType == kTzDownloads)
    {
        preview.wantsToKnow = nullptr;
        preview.lacksSound = preview.movie != File() && preview.problem.isNotEmpty();
        preview.isSilent = preview.isSilent || (preview.loops && preview.sound == File());    // whatever else its movie holds
    }

    return preview;
}

void tellProblem (PreviewSource preview)
{
    auto& preferences = KvUserPreferences::getInstance()->general();
    const auto wantsToKnow = preview.wantsToKnow;
    bool neverAgain = false;

    // A null wantsToKnow can't be silenced: the problem is shown with an OK button alone.
    if (preview.problem.isEmpty() || (wantsToKnow != nullptr && ! (preferences.*wantsToKnow)))
        return;

    Utilities::showErrorMessageDialog (TzDialogNotification, preview.problem,
                                       wantsToKnow != nullptr ? Utilities::kButtonsOKDontShow : Utilities::kButtonsOK, &neverAgain);

    // Relies on neverAgain being set only by the dialog that offers the choice, since wantsToKnow
    // is null for the other.
    if (neverAgain)
        preferences.*wantsToKnow = false;
}

// Can also give an absolute path instead of an address; findOnWeb() tells them apart.
String Utilities::getUrlToPlayFromWeb (KvBatchItemDS& item)
{
    auto* facade = item.productData != nullptr ? getFacade (item) : nullptr;
    return facade != nullptr ? facade->previewAddress (item) : String();
}
