/*
 * Holds one product's shared presets and carries out what the grid, the filter panel and the host
 * ask for. A new product, another account or a new filter leads to GetPresetList, whose answer
 * takeList puts in place of presets and places. Ratings, comments and names are sent through
 * actions and, once the service has taken them, entered in the held preset by change; deleting and
 * restoring load the list again. As the list can be replaced between a request and its answer,
 * answers look presets up again by unique id. Pictures and downloads report through the callbacks
 * that the constructor sets.
 */
#include <typeshelf/browser/SharedPresetBrowser.h>
#include <platform/InstallationSettings.h>
#include <typeshelf/ServerMessages.h>
#include <typeshelf/UploadManager.h>
#include <typeshelf/browser/CommunityGrid.h>
#include <typeshelf/forms/CommunityForms.h>
#include <widgetry/dialogs/AgreementDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;
using GeneralUtils::tellUser;

// Made for each request, with the customer of that moment. That may be none: the list is asked for
// without signing in too.
static FontPresetManager service()    { return FontPresetManager (GeneralUtils::GetCustomerInstance()); }

// The grid is handed this object before presets, places and the workers exist, since they are
// declared after it. Its constructor can't use them yet.
BaseController::BaseController (const Description& d)
    : description (d), images (d.cacheFolder), filterPanel (d.offersSuggestions), grid (std::make_unique<CommunityGrid> (*this))
{
    filterPanel.onApply = [this] { GetPresetList(); };
    filterPanel.onBack = [this] { goBack (1); };
    filterPanel.onSuggest = [this] { HandleSendFilterSuggestion(); };
    downloads.onChanged = [this] { grid->repaint(); };

    downloads.onArrived = [this] (const File& file, bool isRepeated)
    {
        if (onPresetDownloaded != nullptr)
            onPresetDownloaded (file, isRepeated);

        sendSynchronousChangeMessage ({ .id = RUiBroadcastMessage::presetDownloaded, .text = file.getFullPathName() });
        showPreview();
    };

    images.onArrived = [this] (const String& address)
    {
        grid->pictureArrived (address);

        // Thumbnails arrive here too, so the host is told only when the picture is the one it
        // previews.
        if (const auto* preset = find (previewedId); preset != nullptr && previewAddressOf (*preset) == address)
            showPreview();
    };
}

// Defined here because the header only declares CommunityGrid, and the unique_ptr needs the whole
// class to delete it.
BaseController::~BaseController() = default;

void BaseController::paint (juce::Graphics& g)    { g.fillAll (SkinSelector::getSkinInstance().getBrowserBackgroundColour()); }

//---- The list

void BaseController::SetTzFontsProductId (const String& id)
{
    GeneralUtils::browsing().browserType = description.type;

    // Another product's presets go at once, so they aren't shown while the new list loads. With
    // the same id the old list stays until the answer, and an empty id just loads the present
    // product again.
    if (id.isNotEmpty() && std::exchange (productId, id) != id)
    {
        presets.clear();
        places.clear();
    }

    filterPanel.refresh();
    GetPresetList();
}

void BaseController::accountChanged()
{
    filterPanel.refresh();
    GetPresetList();
}

void BaseController::GetPresetList()
{
    if (productId.isEmpty())
        return;

    const int filter = filterPanel.GetFilterOption();
    loading = true;
    problem.clear();
    // An answer to an earlier filter or product must not arrive later and replace this one.
    lists.cancelAll();
    images.tryFailedAgain();
    grid->showList();

    // The first function waits for the service, so it works on captured values and not on members;
    // the second takes the answer and may change them. A sort option of 1 is sent as order 0.
    lists.run (
        [service = service(), filter, order = GeneralUtils::browsing().sortOption - 1, product = productId,
         installed = dependencyProductList, needsFilters = ! description.isPlain && ! filterPanel.hasFilters()]
        {
            // The filters come with the first list that succeeds. After a failure the panel still
            // has none, so the next call asks for them again.
            const auto list = service.GetPresetList (filter, order, product, installed);
            return std::pair (list, list && needsFilters ? service.GetFilterList() : std::vector<FilterStructure>());
        },
        [this, filter] (const auto& answer)
        {
            if (const auto& filters = answer.second; ! filters.empty())
            {
                // The last filter gives this value only if it is of the admin type and not
                // exclusive. Otherwise it is 0, and the test below can't be true.
                adminFilterValue = filters.back().isAdminType && ! filters.back().isExclusive ? filters.back().value : 0;
                filterPanel.setFilters (filters);
            }

            // Uses the filter that was sent, not what the panel shows by now. With an admin value
            // of 64, a filter of 68 shows deleted presets and one of 4 doesn't. The value must be
            // set before this, as the first list brings it.
            deletedAreShown = (filter & adminFilterValue) != 0;
            takeList (answer.first);
        });
}

void BaseController::takeList (const std::optional<std::vector<FontPresetData>>& list)
{
    loading = false;
    // Tells a failed request from a list that is merely empty; both leave presets empty.
    problem = list ? "" : ServerProblem;
    presets = list.value_or (std::vector<FontPresetData>());

    // For "Items not downloaded" wantsOthers is true and the downloaded ones go; for "Downloaded
    // Mix" it is false and the rest go. A preset still downloading counts as not downloaded.
    if (const bool wantsOthers = filterPanel.isExtraChosen ("Items not downloaded"); wantsOthers
         || filterPanel.isExtraChosen ("Downloaded Mix"))
        std::erase_if (presets, [&] (auto& preset) { return (getState (preset) == State::downloaded) == wantsOthers; });

    places.clear();

    // places holds indices, so it is built after presets have been removed. Of entries with the
    // same id the first one counts.
    for (std::size_t i = 0; i < presets.size(); ++i)
        places.try_emplace (presets[i].uniqueId, i);

    grid->showList();
    showPreview();
}

// The pointer leads into presets and is good only until the next list. Whoever opens a dialog or
// waits for the service must copy what he needs first.
const FontPresetData* BaseController::find (const String& uniqueId) const
{
    const auto found = places.find (uniqueId);
    return found != places.end() && uniqueId.isNotEmpty() ? &presets[found->second] : nullptr;
}

// Goes through the whole list, so that entries with the same id all change, where find would give
// just the first. If a newer list lacks the id, nothing is changed.
void BaseController::change (const String& uniqueId, const std::function<void (FontPresetData&)>& changing)
{
    for (auto& preset : presets)
        if (preset.uniqueId == uniqueId)
            changing (preset);

    grid->repaint();

    if (uniqueId == previewedId)
        showPreview();
}

void BaseController::UploadCallback (const UploadInfo& info)
{
    RUiBroadcastMessage message { .id = RUiBroadcastMessage::presetUploadStatus, .isDone = info.isShared };
    message.preset.addMap ({ { "UID", info.upload.uniqueId }, { "name", info.upload.presetName }, { "Desc", info.upload.description },
                             { "keys", info.upload.keywords }, { "type2", info.upload.fileType } });
    sendSynchronousChangeMessage (message);
}

//---- Pictures

String BaseController::previewAddressOf (const FontPresetData& preset) const
{
    return description.isPlain || (description.hasPosters && showsPoster) ? preset.imageUrl : preset.secondPreviewUrl;
}

void BaseController::showPreview()
{
    const auto* preset = find (previewedId);

    if (preset == nullptr || onPreview == nullptr)
        return;

    const auto address = previewAddressOf (*preset);

    // The answer of want can be ignored: if it has to fetch, images.onArrived calls this method
    // again once the file is there.
    if (! description.isPlain)
        images.want (address);

    onPreview ({ *preset, address, description.isPlain ? File() : images.fileOf (address) });
}

void BaseController::DownloadPreviewImage (const String& uniqueId)
{
    // Kept even if the list lacks this preset. showPreview then does nothing, and takeList tries
    // it again with the next list.
    previewedId = uniqueId;
    showPreview();
}

void BaseController::SetShowPosterImage (bool show)
{
    if (std::exchange (showsPoster, show) != show)
        showPreview();
}

void BaseController::ForceDownload (const String& uniqueId)
{
    // When all places are taken the last wish goes first, so the second preview comes before the
    // thumbnail.
    if (const auto* preset = find (uniqueId))
        for (auto& address : { preset->thumbnailUrl, preset->imageUrl, preset->secondPreviewUrl })
            images.fetchAnew (address);
}

// Deletes nothing itself, but has the pictures of all listed presets fetched again.
void BaseController::DeleteAllImages()
{
    for (auto& preset : std::vector (presets))    // the host hears of it, and may ask for another list
        ForceDownload (preset.uniqueId);
}

//---- Downloading

PresetDownloads::Order BaseController::orderFor (const FontPresetData& preset) const
{
    // With a download path of "Fonts", presets go to "Fonts/Downloaded". What they depend on goes
    // to its own path if one is set, else beside them.
    const auto folder = presetDownloadPath != File() ? presetDownloadPath.getChildFile ("Downloaded") : File();
    return { preset.uniqueId, preset.presetName,
             description.isPlain ? installation::projectFiles() + preset.presetPath : preset.presetUrl, folder,
             ! description.hasDependencies ? File() : dependencyDownloadPath != File() ? dependencyDownloadPath : folder };
}

BaseController::State BaseController::getState (const FontPresetData& preset) const
{
    // Asked before the file is looked for, so a preset that is downloaded again shows as
    // downloading although its file is there.
    if (downloads.isUnderWay (preset.uniqueId))
        return State::downloading;

    const auto order = orderFor (preset);
    return PresetDownloads::fileOf (order.url, order.folder).existsAsFile() ? State::downloaded : State::notDownloaded;
}

String BaseController::getStateTip (const FontPresetData& preset) const
{
    if (const auto state = getState (preset); state != State::downloading)
        return state == State::downloaded ? "Downloaded" : "Download " + String (description.kindWord);

    const auto progress = downloads.getProgress (preset.uniqueId);

    if (! progress)
        return "Downloading Textures";

    // 0.4567 becomes 457 and reads "45.7% Complete"; 0.5 becomes 500 and reads "50% Complete".
    const int tenths = juce::roundToInt (*progress * 1000);
    return String (tenths / 10) + (tenths % 10 != 0 ? "." + String (tenths % 10) : String()) + "% Complete";
}

void BaseController::DownloadFont (const String& id, bool again)
{
    const auto* found = find (id);

    if (found == nullptr || (! again && getState (*found) == State::downloaded))
        return;

    // By the time SignIn returns, the list that found points into may have been replaced.
    const auto preset = *found;    // signing in brings another list
    auto order = orderFor (preset);
    order.isRepeated = again;

    if (! GeneralUtils::isUserLoggedIn() && ! GeneralUtils::SignIn())
        return;

    // Nothing is started for a preset whose dependencies are lacking; the user is told which they
    // are.
    if (description.hasDependencies && ! preset.isDownloadable())
        return GeneralUtils::NotifyDependency (preset.dependencyList);

    downloads.start (order);
    DownloadPreviewImage (preset.uniqueId);
}

//---- Rating, commenting, suggesting

static void tellUnsent()    { tellUser (String (ServerProblem) + "\n\nUntil you quit, what you have written is kept for that."); }

void BaseController::SetRatingForFont (const String& uniqueId, double value)
{
    const auto* rated = find (uniqueId);

    if (rated == nullptr || ! GeneralUtils::isUserLoggedIn())
        return;

    actions.run ([service = service(), id = rated->presetId, value] { return service.SetRatingForFonts (id, value); },
                 [this, uniqueId, value] (const auto& rating)
    {
        if (! rating)
            return tellUser (ServerProblem);

        change (uniqueId, [&] (FontPresetData& preset)
        {
            // With 12 ratings held, an answer of 13 brings the new average, count and own rating;
            // an answer of 12 leaves the preset as it is.
            if (preset.ratingCount < rating->count)    // or it wasn't counted
                std::tie (preset.rating, preset.ratingCount, preset.myRating) = std::tuple (rating->average, rating->count, value);
        });
    });
}

// True means that the comment was sent off, not that it was taken. onPosted follows only when the
// service has accepted it.
bool BaseController::UploadComments (const String& id, const String& productName, std::function<void()> onPosted)
{
    if (! GeneralUtils::isUserLoggedIn())
    {
        GeneralUtils::showMessage ("Please Sign-In to Comment.");
        return false;
    }

    // Copied, because the list can change while the dialog is open. From there on the copy's id is
    // used, as the argument may refer into the old list.
    const auto preset = find (id) != nullptr ? std::optional (*find (id)) : std::nullopt;
    auto comment = unsentComments[id];

    if (! preset || ! RUiAlertWindowManager::ShowCommentsDialog ("Leave a Comment", preset->presetName, comment, productName)
         || comment.trim().isEmpty())
        return false;

    // "Q&A" is sent as "Q#32;A". The text as typed is what is kept after a failure, so a second
    // try doesn't escape it twice.
    const auto escaped = comment.replace ("&", "#32;");    // as the page of comments wants it
    actions.run ([service = service(), preset, escaped] { return service.SetCommentsForFonts (preset->presetId, escaped); },
                 [this, preset, comment, onPosted] (bool isPosted)
    {
        unsentComments[preset->uniqueId] = isPosted ? String() : comment;

        if (! isPosted)
            return tellUnsent();

        change (preset->uniqueId, [] (auto& commented) { ++commented.commentCount; });

        if (onPosted != nullptr)
            onPosted();
    });

    return true;
}

void BaseController::HandleSendFilterSuggestion()
{
    const auto customer = GeneralUtils::GetCustomerInstance();
    auto text = unsentSuggestion;

    if (! customer)
        return tellUser ("Please Sign-In to Suggest.");

    if (RUiAlertWindowManager::ShowSuggestionDialog ("Korvane 3 - Suggest Filter", "Describe your requirement.",
                                                     "Your suggestion will be verified & queued to Korvane enhancement list. Thank you for "
                                                     "your suggestion.", text))
        actions.run ([customer, text] { return customer->SendSuggestion (text, "Filter"); },
                     [this, text] (bool isSent)
        {
            unsentSuggestion = isSent ? String() : text;

            if (! isSent)
                tellUnsent();
        });
}

//---- What the customer has shared himself

bool BaseController::mayEdit (const FontPresetData& preset) const
{
    // A customer whose AccountType isn't zero may edit every preset. Others may edit their own,
    // ids compared without regard to case, while myRating is above -1 and below 0.5: 0 allows it,
    // -1 and 0.5 don't.
    const auto& customer = GeneralUtils::GetCustomerInstance();
    return customer && (customer->AccountType() || (preset.myRating > -1 && preset.myRating < 0.5
                                                     && preset.customerId.equalsIgnoreCase (customer->GetCustomerId())));
}

void BaseController::RenameFont (const String& uniqueId, const String& name)
{
    actions.run ([service = service(), uniqueId, name] { return service.RenamePreset (uniqueId, name); },
                 [this, uniqueId, name] (bool isRenamed)
    {
        isRenamed ? change (uniqueId, [&] (auto& preset) { preset.presetName = name; }) : tellUser (ServerProblem);
    });
}

// Loads the list again instead of altering it, since the filter decides whether a deleted or
// restored preset still belongs in it.
void BaseController::changeList (bool (FontPresetManager::*action) (const String&) const, const String& uniqueId)
{
    actions.run ([service = service(), action, uniqueId] { return (service.*action) (uniqueId); },
                 [this] (bool isDone) { isDone ? GetPresetList() : tellUser (ServerProblem); });
}

void BaseController::DeleteFont (const String& id)
{
    const auto question = "Are you sure you want to delete this " + String (description.kindWord) + " ?";

    // The id is copied before the question opens, because it may refer into a list that is
    // replaced meanwhile.
    if (const auto uniqueId = id; GeneralUtils::showMessage (question, Utilities::kButtonsOKCancel) == 1)
        changeList (&FontPresetManager::DeletePreset, uniqueId);
}

void BaseController::UndoDelete (const String& uniqueId)           { changeList (&FontPresetManager::UndoDelete, uniqueId); }
// Goes out without a question, unlike DeleteFont, so a caller that wants one must ask before.
void BaseController::DeletePermanently (const String& uniqueId)    { changeList (&FontPresetManager::DeleteForever, uniqueId); }
