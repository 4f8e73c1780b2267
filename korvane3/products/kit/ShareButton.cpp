/*
 * Tells a preset's cell what to show for its upload state and lets a click start the sharing while
 * the preset is neither uploaded nor on its way. The click fills a form from the package, asks
 * until the name is accepted or the user gives up, collects the volumes that the item needs and
 * hands it all to the `upload` callback. No state is kept here: getMark asks PresetUtilities, so
 * the grid must be repainted after a change.
 */
#include <korvane3/products/kit/ShareButton.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProgramFolders.h>
#include <typeshelf/CustomerSession.h>
#include <typeshelf/forms/CommunityForms.h>
#include <widgetry/skin/SkinImage.h>

// The user's own has the name from then on, too.
static bool describe (LYPresetData& edited, const juce::String& title, const juce::File& agreement, const juce::File& package)
{
    // Only a name that differs from this one goes through refuseName, so an unchanged name is
    // accepted at once.
    const auto before = edited.name;

    while (RUiAlertWindowManager::ShowUploadPresetDialog (title, edited.name, edited.description, edited.keywords, agreement))
    {
        const auto refusal = edited.name != before ? PresetUtilities::refuseName (package, edited.name) : juce::String();

        if (refusal.isEmpty())
            return true;

        GeneralUtils::tellUser (refusal);
    }

    return false;
}

void ShareButton::askAndUpload (const std::function<void()>& showState) const
{
    if (! GeneralUtils::isUserLoggedIn())
        return (void) GeneralUtils::showMessage ("Please Sign-In to upload.", Utilities::kButtonsOK, InfoDialog);

    const auto info = TextureImporter (package).getInfo();
    const auto agreement = juce::File (Utilities::getProductSpecificFolder()).getChildFile (folderOfAgreement
                                                                                            + "/License/CommunitySharingAgreement.txt");
    LYPresetData edited;
    edited.name = info.getStringAttribute ("presetName");
    edited.description = info.getStringAttribute ("description");
    edited.keywords = info.getStringAttribute ("keywords");

    if (! describe (edited, "Korvane 3 - Upload " + kind, agreement, package))
        return;

    juce::StringArray volumes;
    const auto item = getItem();

    if (item != nullptr)
        item->itemSettings->SetVolumeDependencyDescription (volumes);

    // An item that can't be read never reaches `upload`; both failures end in the same message.
    if (item == nullptr || ! upload (edited, volumes.joinIntoString (","), [showState] (bool) { showState(); }))
        GeneralUtils::tellUser ("Failed to upload file : " + edited.name);

    // Needed besides the callback, which waits for the end of the upload: this one brings up the
    // state right after the start.
    showState();
}

RUiThumbnailCell::Mark ShareButton::getMark (const juce::String& uniqueId, juce::Component* gridOfCell) const
{
    using enum PresetUtilities::UploadState;

    // The cell may be gone before the form is closed.
    const auto open = [button = *this, grid = juce::Component::SafePointer<juce::Component> (gridOfCell)]
    {
        // The closure has its own copy of the button, so a click doesn't depend on the ShareButton
        // that made the mark.
        button.askAndUpload ([grid] { if (grid != nullptr) grid.getComponent()->repaint(); });
    };

    switch (PresetUtilities::getUploadState (uniqueId))
    {
        case uploaded:     return { .icon = "Uploaded.png"_skin, .tip = "Uploaded", .place = RUiThumbnailCell::Mark::beforeCaption };
        case uploading:    return { .icon = "Uploading.png"_skin, .tip = duringUpload, .place = RUiThumbnailCell::Mark::beforeCaption };
        default:           return { .icon = "Upload.png"_skin, .tip = "Upload " + kind, .clicked = open,
                                    .place = RUiThumbnailCell::Mark::beforeCaption };
    }
}
