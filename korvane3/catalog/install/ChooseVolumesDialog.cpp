/*
 * Lets the user pick a volume and fits the other options to it. Filling the list selects its first
 * entry at once, which runs productChosen, and this sets the type of previews, the enabled options
 * and the window's height. The install button checks the location and ends the dialog with 1. The
 * caller then reads the index, the path and playOption from the dialog, while the type of previews
 * goes to the shared data model as soon as it is chosen.
 */
#include <korvane3/catalog/install/ChooseVolumesDialog.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/wizard/InstallChoices.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/LineRoles.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileOperationCheck.h>
#include <kit/files/MissingDrive.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <widgetry/ToolTips.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>
#include <toolkit/TypedPath.h>

using juce::File;
using juce::String;

static ProductTypes lineOf (const ProductDetail& detail)    { return ProductNames::getProductTypeOnProductName (detail.productName); }

InstallPreviewsDialogContent::InstallPreviewsDialogContent()
    : DialogContent ("Install"), path ("TargetPath", Utilities::getDefaultKorvane3CatalogPath())
{
    auto& skin = SkinSelector::getSkinInstance();

    for (auto* label : { &sizeNeeded, &location })
    {
        label->setFont (skin.getFont (12.0f));
        label->setColour (juce::Label::textColourId, skin.getDialogboxTextColour());
    }

    path.setFont (skin.getFont (13.0f));
    path.setEditable (true, false, false);
    browse.setSize (66, KvImageButton::usualHeight);
    browse.setTooltip ("Browser");
    browse.onClick = [this] { choosePath(); };

    for (auto* toggle : { &local, &web })
    {
        // One group, so that ticking one clears the other. updateOptions then reads the state of
        // the local one alone.
        toggle->setRadioGroupId (43891);
        toggle->onClick = [this] { updateOptions(); };
    }

    product.onChange = [this] { productChosen(); };
    previewsType.onChange = [this] { previewsTypeChosen(); };

    for (auto* child : std::initializer_list<Component*> { &product, &local, &location, &path, &browse, &web })
        addAndMakeVisible (child);

    // These two stay hidden until productChosen finds that the volume has layers.
    addChildComponent (previewsType);
    addChildComponent (sizeNeeded);
    addButton ("Install", 1, juce::KeyPress (juce::KeyPress::returnKey)).onClick = [this] { install(); };
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
}

// A volume of two lines is shown under the name that it has in the other one.
static String nameOf (const ProductDetail& detail)
{
    // Of a name such as "Songs: Winter" in the other line, "Winter" is shown. When no such volume
    // is found, the usual name below serves.
    if (lineOf (detail) == LineRoles::firstHome)
        if (const auto other = KorvaneDB::GetMultiProductLineVolume (detail.previewDiscId))
            return other->volumeDisplayName.fromFirstOccurrenceOf (":", false, false).trim();

    return (detail.newProductName.isNotEmpty() ? detail.newProductName : detail.displayName) + " - " + detail.volumeName;
}

static String describe (const ProductDetail& detail)
{
    const auto* state = ! detail.inCatalog ? "" : findOtherDisc (detail).isEmpty() ? "  (installed)" : "  (you have another edition)";
    return nameOf (detail) + state;
}

void InstallPreviewsDialogContent::populateComboBox (const std::vector<ProductDetail>& offered)
{
    // The list is kept in the order of the box, so that the selected index leads to its volume.
    // The ids begin at 1, as a ComboBox keeps 0 for no selection.
    products = offered;
    product.clear (juce::dontSendNotification);

    for (const auto& detail : products)
        product.addItem (describe (detail), product.getNumItems() + 1);

    // Synchronous, so that the options fit the first volume when this returns.
    product.setSelectedItemIndex (0, juce::sendNotificationSync);
}

void InstallPreviewsDialogContent::productChosen()
{
    // With an empty list the index is -1.
    if (! juce::isPositiveAndBelow (getProdToInstallIndex(), (int) products.size()))
        return;

    const auto& detail = products[(size_t) getProdToInstallIndex()];
    const auto& line = ProductLine::of (lineOf (detail));
    const bool hasTypes = line.store.hasLayers (detail.version);

    previewsType.clear (juce::dontSendNotification);

    if (line.store.hasMergedPreviews)
        previewsType.addItem ("Install Merged Audio Previews", 1);

    previewsType.addItem ("Install Layered Audio Previews", 2);
    // The id is the type plus one: 2 gives type 1, layered. Without types nothing is selected, and
    // previewsTypeChosen makes type 0 of that. It is called by hand below, because this selection
    // sends no notice.
    previewsType.setSelectedId (hasTypes ? 2 : 0, juce::dontSendNotification);
    previewsType.setVisible (hasTypes);
    sizeNeeded.setVisible (hasTypes);
    previewsTypeChosen();

    web.setEnabled (line.preview.isOnWeb (detail.volumeNumber));
    ToolTips::explainDisabled (web, "The previews of this product aren't on the web");
    localOptionsAllowed = ! line.install.fixedPlace && ! InstallChoices::areOffered (detail);    // the wizard asks for the place, too

    // The reason depends on the volume: the location can wait for a click on the local option, be
    // fixed by the line, or be asked for by the wizard.
    for (auto* option : std::initializer_list<Component*> { &location, &path, &browse })
        ToolTips::explainDisabled (*option, localOptionsAllowed     ? "Choose Install Previews Locally first"
                                            : line.install.fixedPlace ? "This product is always installed here"
                                                                      : "You can choose the location in the next step");

    // Each volume starts with local previews. The change is silent, so updateOptions has to be
    // called to bring playOption and the fields in line.
    local.setToggleState (true, juce::dontSendNotification);
    updateOptions();

    // Two more rows need 40 pixels, which makes 267 of 227. While the dialog has no window yet,
    // nothing is resized here.
    if (auto* window = getParentComponent())
        window->setSize (width, hasTypes ? height + 40 : height);

    // The rows also move when no window was there to change its size, so the layout is done by
    // hand.
    resized();
}

// The index isn't checked here. productChosen has done so before it calls this, and the box for
// the type isn't shown until then.
void InstallPreviewsDialogContent::previewsTypeChosen()
{
    const int type = juce::jmax (0, previewsType.getSelectedId() - 1);
    const auto& detail = products[(size_t) getProdToInstallIndex()];
    KvDataModel::getInstance()->SetPreviewsTypeToInstall (type);
    sizeNeeded.setText ("Requires " + String (type == 0 ? detail.mergedPreviewsInstallSize : detail.layeredPreviewsInstallSize)
                        + " MB of free disc space.",
                        juce::dontSendNotification);
}

// Whether the path is enabled counts beyond its look: install() passes it on, and a disabled path
// isn't checked.
void InstallPreviewsDialogContent::updateOptions()
{
    const bool isLocal = local.getToggleState();
    playOption = isLocal ? kPreviewsInstalled : kPreviewsOnWeb;

    for (auto* option : std::initializer_list<Component*> { &previewsType, &sizeNeeded, &location, &path, &browse })
        option->setEnabled (isLocal && localOptionsAllowed);
}

void InstallPreviewsDialogContent::choosePath()
{
    // A cancelled choice gives no file, and the typed path stays.
    if (const auto folder = Utilities::chooseFolder ("Choose the location to install previews", typedFile (path.getText()));
        folder != File())
        path.setText (folder.getFullPathName(), juce::dontSendNotification);
}

void InstallPreviewsDialogContent::install()
{
    // Takes over text that is still being edited. Otherwise the path from before the edit would be
    // checked and used.
    path.hideEditor (false);

    if (isPathProper (path.getText(), path.isEnabled()))
        if (auto* window = getParentComponent())
            window->exitModalState (1);
}

bool InstallPreviewsDialogContent::isPathProper (const String& path, bool isWanted)
{
    if (! isWanted)
        return true;

    const auto refuse = [] (const String& message)
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, message);
        return false;
    };

    // Has to come before a File is made of the text, which needs an absolute path.
    if (! File::isAbsolutePath (path))
        return refuse ("Please select a valid installation path.");

    const File folder (path);

    // The drive is looked at before the folder. On a drive that is away, a folder would pass for
    // one that is merely missing and might be made.
    if (const auto trouble = desktop::answers (folder) ? Utilities::tellMissingDrive (folder) : String(); trouble.isNotEmpty())
        return refuse (trouble);

    if (Utilities::isOnMissingDrive (folder))
        return refuse (Utilities::tellFolderAway (folder));

    if (! folder.isDirectory())
    {
        const auto textures = Utilities::ReadKorvaneDefaultPathFromPreference (Utilities::kTexturePath);

        // Just the default catalog folder and the preferred texture folder may be made. Another
        // missing folder is refused, so a typing mistake creates nothing. An empty preference
        // names no folder.
        if (folder != File (Utilities::getDefaultKorvane3CatalogPath()) && (textures.isEmpty() || folder != File (textures)))
            return refuse ("Please select a valid installation path.");

        // Asked before the folder is made, so that a refusal leaves nothing behind.
        if (! Utilities::isFolderMeant (folder))
            return false;

        if (folder.createDirectory().failed())
            return refuse (desktop::foldersFromElsewhere::withReason ("Default catalog folder could not be created.", folder));
    }

    String error;
    // When the preparation fails, refuse tells the user and gives false, and the last question
    // isn't asked any more.
    return (KvFileUtils::PrepareFileForOprn (error, eWriteAccess, folder.getFullPathName())
             || refuse ("The folder does not have enough permissions to install previews."))
        && Utilities::isFolderMeant (folder);
}

void InstallPreviewsDialogContent::resized()
{
    DialogContent::resized();
    const bool hasTypes = previewsType.isVisible();
    // The two rows for the type end at 110, so the location moves down by 35. At a width of 390
    // the path is 246 wide and ends at 282, and the button goes from 288 to 354, where the list of
    // volumes ends, too.
    const int locationTop = hasTypes ? 109 : 74;
    product.setBounds (36, 16, getWidth() - 72, 22);
    local.setBounds (36, 50, 200, 24);
    previewsType.setBounds (66, 72, 250, 18);
    sizeNeeded.setBounds (66, 90, 250, 20);
    location.setBounds (33, locationTop, 200, 20);
    path.setBounds (36, locationTop + 21, getWidth() - 78 - browse.getWidth(), 22);
    browse.setTopLeftPosition (path.getRight() + 6, path.getY());
    web.setBounds (36, path.getBottom() + 8, 200, 24);
}
