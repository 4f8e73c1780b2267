/*
 * Decides before an install whether it may go ahead, what the user must agree to first, and in
 * which folder or on which disc things are found. The answers don't all have the same sense:
 * isRefused and isInstalledAsDownload say true to stop the install, while the functions that put a
 * question say true to go on. A collection is looked at through its children, a single volume
 * through itself. What the user has is looked up in the databases at each call; the one thing
 * written from here is the install path, which SortLEDChoosePath puts into the preferences and
 * getInstallPath reads back.
 */
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/install/InstallJobs.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProgramFolders.h>
#include <kit/dialogs/ChoosePathDialog.h>
#include <kit/dialogs/PatientWork.h>
#include <platform/desktop/Discs.h>
#include <widgetry/dialogs/AgreementDialog.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

// One bit of groupId, tested with &, so a product can be in other groups as well.
static constexpr int cutbenchGroup = 8;

// An empty or relative preference counts as none, and the default catalog path is given instead.
String getInstallPath()
{
    const auto& path = KvUserPreferences::getInstance()->general().installPath;
    return File::isAbsolutePath (path) ? path : Utilities::getDefaultKorvane3CatalogPath();    // anything can be typed
}

// All three must hold: it is a download, it is marked as a new product, and the catalog gives a
// volume of the same name for its disc id.
bool isFurtherPack (const ProductDetail& detail)
{
    return detail.isDownloadableProduct && detail.isNewProduct
        && KorvaneDB::getVolumeAndVerForPreviewDiscID (detail.previewDiscId).name == detail.volumeName;
}

// Known by what it lacks: a download without categories, of a line that grows by packs. The
// database isn't asked, so true doesn't mean that the first part is there.
bool isSecondPart (const ProductDetail& detail)
{
    return detail.isDownloadableProduct && ! detail.hasCategories && ProductLine::named (detail.productName).install.growsByPacks;
}

// The catalog knows one folder of it, also while it plays from the web. What he has already can be installed anew elsewhere, unless other
// packs would stay behind.
File findPlaceOfPacks (const ProductDetail& detail)
{
    if (! detail.isDownloadableProduct)
        return {};

    juce::StringPairArray known;
    known.set ("catalogFolder", {});
    KorvaneDB::GetVolumeAttributes (detail.previewDiscId, known);
    // An empty or relative value is no place to install to, so the folder is then looked up by the
    // disc id.
    const auto installed = known["catalogFolder"];
    const auto folder = File::isAbsolutePath (installed) ? File (installed) : MadeForVolume::findHidden (detail.previewDiscId);
    // A pack is tied to the folder of its volume. Anything else is tied only while the catalog has
    // two or more categories for the disc and the folder's drive is mounted; with one category the
    // user is free to choose, so an empty File comes back. The answer is the parent, in which the
    // volume's own folder lies.
    const bool isNew = isFurtherPack (detail) || ProductLine::named (detail.productName).install.growsByPacks;
    const bool hasOthers = KorvaneDB::GetCategoriesForVolume (detail.previewDiscId).size() > 1 && ! desktop::isUnmounted (folder);
    return isNew || hasOthers ? folder.getParentDirectory() : File();
}

bool ShowLicenceDialog (const ProductDetail& detail)
{
    // The group goes before the product's name: a volume of that group gets this name and this
    // folder, whatever productName says. Of the others, a download that brings a newProductName is
    // shown under that, the rest under displayName.
    const bool isCutbench = (detail.groupId & cutbenchGroup) != 0;
    const auto name = isCutbench ? String ("Cutbench")
                    : detail.isDownloadableProduct && detail.newProductName.isNotEmpty() ? detail.newProductName : detail.displayName;
    const auto folder = isCutbench ? String ("Cutbench") : ProductNames::getProductSpecificFolderNameOnProduct (detail.productName);
    // Terms of the product line's own go before the general ones, which are used only when the
    // line's folder has no such file.
    const auto ofLine = File (Utilities::getProductSpecificFolder()).getChildFile (folder).getChildFile ("License/EULA.txt");
    const auto ofAll = Utilities::getCurrentWorkingDirectory().getChildFile ("EULA.txt");
    const auto terms = (ofLine.existsAsFile() ? ofLine : ofAll).loadFileAsString();

    return RUiAlertWindowManager::ShowAgreement ("Korvane 3 - License Agreement",
                                                 "Please review the license terms before installing \n" + name + " - " + detail.volumeName,
                                                 "If you accept the terms of the agreement, Select \"I Agree\" to continue. "
                                                 "You must accept the agreement before installation.", terms);
}

static bool isDownload (const ProductDetail& detail)    { return KorvaneDB::IsTzDVolume (detail.volumeName, detail.version); }

// A master disc alone isn't enough. Since children can't be empty here, callers can loop over them
// and will have at least one volume.
static bool isCollection (const ProductDetail& detail)    { return detail.hasMasterDisc && ! detail.children.empty(); }

// Any package can say that it belongs to the volume, whatever it is called.
String sayInstalledAsDownload (const String& volume, const String& version)
{
    // An empty version fits packages of every version, because the second condition then holds for
    // each row; with "2" only rows whose Version is 2 are left. The order puts the package with
    // the lowest rowid first.
    const auto package = KorvaneDB::textOf ("SELECT qff_file_name FROM Tz_Download_Contents WHERE VID = ? AND ? IN ('', Version) AND PID > "
                                            "0 ORDER BY rowid", volume, version);
    return "The volume you are attempting to install from disc is already installed as a Tz Download, " + package.quoted()
         + ".\nPlease first uninstall the Tz Download using File > Uninstall Products and then try again.";
}

bool isInstalledAsDownload (const ProductDetail& detail)
{
    // A single volume is wrapped in a vector, so that one search serves both cases. The first hit
    // ends it: one volume that is there as a download stops the whole collection, and only that
    // one is named.
    const auto volumes = isCollection (detail) ? detail.children : std::vector { detail };
    const auto found = std::find_if (volumes.begin(), volumes.end(), isDownload);

    if (found == volumes.end())
        return false;

    Utilities::showErrorMessageDialog (TzDialogNotification, sayInstalledAsDownload (found->volumeName, found->version));
    return true;
}

String findOtherDisc (const ProductDetail& detail)
{
    if (ProductLine::named (detail.productName).kind == ItemKind::project)    // is known by its package
        return {};

    const auto owned = MyProductsDB::getMyProduct (detail.volumeName);
    // The owned version leads to the disc it came from. Owned from disc A and offered from disc B
    // gives A; owned from B gives an empty string. When he owns none, `disc` is empty, and so is
    // the answer.
    const auto disc = owned ? KorvaneDB::getProdDetailOnVolume (detail.volumeName, owned->version).previewDiscId : String();
    return disc != detail.previewDiscId ? disc : String();
}

// Of a collection: those that the user has from another disc.
static juce::StringArray findReplacedVolumes (const ProductDetail& collection)
{
    juce::StringArray names;

    // The same test that a single volume gets in ConfirmReInstallation: it is owned from another
    // disc, and its product can have editions. Volumes that aren't selected don't matter.
    for (const auto& volume : collection.children)
        if (volume.selected && findOtherDisc (volume).isNotEmpty() && canHaveEditions (volume.productName))
            names.add (volume.volumeName);

    return names;
}

File findDiscOf (const ProductDetail& detail)
{
    // The master disc is searched only when the volume's own isn't found and an id for it is
    // known. Callers compare with an empty File to see that there is neither.
    const auto disc = Utilities::findDvdRoot (detail.previewDiscId);
    return disc != File() || detail.masterPreviewDiscId.isEmpty() ? disc : Utilities::findDvdRoot (detail.masterPreviewDiscId);
}

// `volume` can be one of a collection.
static File findDocumentOf (const ProductDetail& volume, const ProductDetail& whole)
{
    // A download has no disc, so discRootPath of the whole is used for each volume in it. From
    // disc, a volume whose own can't be found is looked for on that of the whole.
    const auto own = whole.isDownloadableProduct ? File (whole.discRootPath) : findDiscOf (volume);
    return findCatalogDocument (own != File() ? own : findDiscOf (whole), volume.previewInstallDir, volume.previewDiscId);
}

// The install says the same, but only when the user has answered all questions. Of a collection it tells each one's reason.
bool isRefused (const ProductDetail& detail)
{
    // Only a volume that he owns and that is now installed whole from its disc is looked into. The
    // two other kinds of install, downloads, and whatever has a master disc pass at once, without
    // the disc being read.
    const bool isWhole = detail.installationType != kInstallSourceDisc && detail.installationType != kInstallPreviewFolder;
    const bool isAgain = isWhole && ! detail.hasMasterDisc && ! detail.isDownloadableProduct
                      && MyProductsDB::getMyProduct (detail.volumeName);
    const auto document = isAgain ? findDocumentOf (detail, detail) : File();

    // Without a document there is nothing to compare, so a volume whose disc isn't mounted isn't
    // refused here.
    if (document == File())
        return false;

    const auto volume = PopulateCatalogManagerData (detail, {}).productRecord;
    const bool isPack = ProductLine::named (volume.productName).install.growsByPacks;
    // The work captures copies, so it doesn't depend on the variables of this function.
    const auto refusal = Utilities::doUnlessGivenUp<String> ("Reading the disc of " + volume.volumeName + "...", [=] (auto&)
    {
        return identifyDisc (volume, document, isPack, MadeForVolume (volume.previewDiscId)).refusal;
    });

    // There are three outcomes. No value: the reading was given up, which stops the install
    // without a message. An empty string: nothing speaks against it. Any other text is shown and
    // stops it.
    if (refusal && refusal->isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, volume.volumeName + " can't be installed: " + *refusal);

    return ! refusal || refusal->isNotEmpty();
}

// The first case that fits settles the wording, so their order counts: replaced volumes of a
// collection, then those of it that he has, then another disc of a single volume, then packs, then
// a plain re-install. When none fits, the question about previews, set at the start, is the one
// asked.
bool ConfirmReInstallation (const ProductDetail& detail)
{
    const bool isLibrary = isCollection (detail);
    String folder;
    // If the lookup leaves this as it is, the volume counts as installed here, and the plain
    // question about a re-install is put.
    auto option = kPreviewsInstalled;
    MyProductsDB::getPreviewLocation (detail.volumeName, detail.version, folder, option);
    juce::StringArray again;

    for (const auto& part : detail.children)
        if (part.selected && part.inCatalog)
            again.add (part.volumeName);

    auto question = detail.volumeName + " previews are currently previewed from an external source (Web/DVD). "
                    "Do you want to install the previews locally?";

    if (const auto replaced = isLibrary ? findReplacedVolumes (detail) : juce::StringArray(); ! replaced.isEmpty())
    {
        question = "You have volumes of these names from other discs: " + replaced.joinIntoString (", ") + ". New editions take their "
                   "places until you uninstall them. ";

        // A replaced volume has been named already and mustn't be listed twice. With A and B in
        // `again` and B replaced, the text goes on with "Also, A is re-installed."
        for (const auto& name : replaced)
            again.removeString (name);

        if (! again.isEmpty())
            question << "Also, " << again.joinIntoString (", ") << (again.size() > 1 ? " are" : " is") << " re-installed. ";

        question << "Do you want to install them?";
    }
    else if (isLibrary && ! again.isEmpty())    // any collection can have a volume of a bought one
        question = "You have " + again.joinIntoString (", ") + " already. Do you want to re-install "
                 + (again.size() > 1 ? "them?" : "it?");
    else if (const auto other = isLibrary ? String() : findOtherDisc (detail); other.isNotEmpty() && ! canHaveEditions (detail.productName))
        return true;    // the install says what is in its way
    else if (other.isNotEmpty())
        question = "You have another " + detail.volumeName + ", from the disc " + other + ". A new edition takes its place until you "
                   "uninstall it. Do you want to install it?";
    else if (isFurtherPack (detail) || isSecondPart (detail))
        question = (isSecondPart (detail) ? "These files are added to " : "These items are added to ") + detail.volumeName
                 + ", which you have already. They use each other's files then, so please only add them if both are from the same maker. Do "
                   "you want to install them?";
    else if (isLibrary || option == kPreviewsInstalled)
        question = detail.volumeName + " is already installed. Do you want to re-install?";

    // Only an answer of 1 goes on; whatever else the dialog gives counts as no.
    return Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsOKCancel) == 1;
}

// The names must come quoted and joined, as they are put right after "another". Two of them joined
// by ", and another " read: You had another "A", and another "B".
String tellUsedInPlaceOf (const String& others)
{
    return "You had another " + others + ". Lists and texts that you saved with it would use the new one, and may look or sound different.";
}

// Each selected volume goes into one of two lists at most: `former` when one of that name was
// there before, `present` when he has another edition now. That makes two questions at most, and
// the second is put only if the first wasn't needed or was agreed to.
bool mayChangeSavedWork (const ProductDetail& detail)
{
    juce::StringArray former, present;

    // `selected` is tested twice: in the initialiser it saves the search for a document that isn't
    // needed, in the condition it skips the volume. A selected volume is still checked when no
    // document is found.
    for (const auto& volume : isCollection (detail) ? detail.children : std::vector { detail })
        if (const auto document = volume.selected ? findDocumentOf (volume, detail) : File(); volume.selected)
        {
            if (const auto other = findFormerVolume (volume, document))
                former.add (volume.volumeName.quoted() + (other->isNotEmpty() ? ", from the disc " + *other : String()));
            else if (MyProductsDB::getMyProduct (volume.volumeName) && isOtherEdition (volume, document))
                present.add (volume.volumeName.quoted());
        }

    const auto ask = [] (const String& question)
    {
        return Utilities::showErrorMessageDialog (TzDialogNotification, question + " Do you want to install it?",
                                                  Utilities::kButtonsOKCancel) == 1;
    };

    return (former.isEmpty() || ask (tellUsedInPlaceOf (former.joinIntoString (", and another "))))
        && (present.isEmpty() || ask ("This disc has another edition of " + present.joinIntoString (", ") + " than the one you have. Lists "
                                      "that you saved may look or sound different afterwards."));
}

static bool findDisc (const ProductDetail& detail)
{
    // Looks again after each OK, so a disc that is still missing brings the dialog back. Only
    // another answer ends the loop without it, and a disc that is mounted from the start is not
    // asked for.
    while (findDiscOf (detail) == File())
    {
        TzDialog dialog (ProductLine::named (detail.productName).kind == ItemKind::project ? TzDialogInstall : TzDialogInstallDisc);
        dialog.body.setProductNameAndVolumeID (ProductNames::getProductSpecificFolderNameOnProduct (detail.productName),
                                               detail.volumeNumber);
        dialog.body.setMessage ("Please Insert " + detail.productName + " DVD : " + detail.volumeName);
        dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
        dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));

        if (dialog.run() != 1)
            return false;
    }

    return true;
}

// The disc comes first: without it there is no question about the place. Leaving the window with
// anything but 1 gives up the install and keeps the path chosen before.
bool SortLEDChoosePath (const ProductDetail& detail, bool askForLocation)
{
    if (! findDisc (detail))
        return false;

    if (! askForLocation)
        return true;

    FakeWindow window ("Korvane 3 - Choose Location", false);
    // The window takes the editor over and `choice` only refers to it, so the path has to be read
    // while the window still exists.
    const auto& choice = window.setContentComponent (std::make_unique<KvChooseEditorContent> ("Choose Location",
                                                                                              Utilities::getDefaultKorvane3CatalogPath(),
                                                                                              KvChooseEditorContent::forFolder,
                                                                                              "Choose Location to Install"));
    window.setBounds (Utilities::getXY (420, 140));
    const MenuBarLock lock;

    if (window.runModalLoop() != 1)
        return false;

    // Stored as it was entered; getInstallPath passes over what isn't an absolute path when it
    // reads this.
    KvUserPreferences::getInstance()->general().installPath = choice.getApplicationPath();
    return true;
}
