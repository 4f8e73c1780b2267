// How add-on packages are installed: the user opens one, a disc has it, or it comes back with a new catalog.
#include <korvane3/addons/PlugInInstallWizardDialog.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/install/QuestionsBeforeInstall.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/state/BuildVersion.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <kit/dialogs/PatientWork.h>
#include <kit/files/FirstLines.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/ShownNames.h>
#include <widgetry/dialogs/AgreementDialog.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static void send (Event::Id event)    { KvEventHandler::getInstance()->handleEvent (event); }

//---- Questions

static bool isProgramNewEnough (const AddOnPackage& package)
{
    // A package that names no application version goes with whichever one is running. Otherwise
    // Utilities decides, and on a refusal install() ends after this message.
    if (package.record.applicationVersion.isEmpty() || Utilities::IsVersionCompatible (package.record.applicationVersion))
        return true;

    const auto request = package.record.name + " you are trying to install requires\nyou to update your current version of Korvane.\n\n"
                         "Please choose \"Korvane 3 Updates\" from the \"Help\" menu to Update the Korvane 3 application.";
    Utilities::showErrorMessageDialog (TzDialogNotification, request, Utilities::kButtonsOK, nullptr, {}, 390, 162);
    return false;
}

// A package is kept in a folder of its own name, whatever it calls its plug-in.
static bool isPlaceOfPlugInFree (const AddOnPackage& package)
{
    // isWantedAgain() comes here only after it found no plug-in with the name in the record. An
    // owner found now is therefore known by another name, while its package has the same one, and
    // both would need the same folder.
    const auto owner = PlugInManager::findOwnerOf (package.name);

    if (owner)
        Utilities::showErrorMessageDialog (TzDialogNotification, "The Plug-In " + package.record.name + " would take the place of "
                                           + owner->name + ", as both packages are called " + package.name.quoted() + ". Please un-install "
                                           + owner->name + " first if you don't need it.");

    return ! owner;
}

// Saved work finds it by its name. Of templates in parts the first one stands for all, and the others aren't known.
static bool isWantedInPlaceOf (const String& former, const AddOnPackage& package)
{
    // Where this package doesn't follow an earlier one, there is nothing to ask, and the answer is
    // yes.
    if (! InstalledPackage (former).isFollowedModallyBy (package.file))
        return true;

    // Only the last extension is cut, so "Snow.2.tzproject" gives "Snow.2". If that is the stem of
    // the package, the first wording fits: it takes the place of its namesake. If the package
    // calls itself a part of something else, as "Snow 2" in the folder "Snow" does, the second one
    // warns about a possible stranger.
    const auto name = former.upToLastOccurrenceOf (".", false, false);
    const auto question = name == package.getStem() ? tellUsedInPlaceOf (name.quoted())
                                                    : package.getStem().quoted() + " says that it is a part of " + name.quoted()
                                                      + ", which you had. Lists that you saved with that may use this one, so please only "
                                                        "install it if both are from the same maker.";
    // Only the result 1 counts as a yes. With another one the package isn't installed.
    return Utilities::showErrorMessageDialog (TzDialogNotification, question + " Do you want to install it?",
                                              Utilities::kButtonsYesNo) == 1;
}

// Asks at most what the state of the catalog calls for, from the special case to the plain one.
// Plug-ins are dealt with first and apart, as one that is there is never replaced here. For
// templates several of the branches return the user's answer at once, so the order of the tests
// decides which question he gets.
static bool isWantedAgain (const AddOnPackage& package)
{
    const auto& detail = package.detail;

    if (! package.isTemplate)
    {
        // Looked up by the name in the record, while isPlaceOfPlugInFree() goes by the name of the
        // package. Both have to be free before a plug-in counts as new.
        const auto installed = PlugInManager::GetPlugInData (package.record.name);

        if (! installed)
            return isPlaceOfPlugInFree (package) && isWantedInPlaceOf (package.name, package);

        // The comparison only chooses the wording. In both cases the user has to un-install the
        // plug-in himself, and the answer is false.
        const bool isOther = InstalledPackage (installed->getPackage()).compareModally (package.file) == InstalledPackage::other;
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           (isOther ? "Another " + installed->name + " Plug-In is installed"
                                                    : "The " + installed->name + " Plug-In is already installed")
                                           + ". Please un-install the Plug-In using File > Plug-Ins > Uninstall Plug-In and then try again");
        return false;
    }

    // A folder name that differs from the stem means that the package joins a volume. With the
    // stem "Snow 2" and the folder "Snow" the question comes if "Snow.tzproject" is in the
    // catalog. Its answer is final, so the question about a re-install further down doesn't follow
    // it.
    if (const auto folder = package.getFolderName().text(); folder != package.getStem()
         && KorvaneDB::IsDownloadedContentExistsInDB (folder + ".tzproject"))
        return Utilities::showErrorMessageDialog (TzDialogNotification, package.getStem().quoted() + " says that it is a part of "
                                                  + folder.quoted() + ", which is installed already. Parts use and replace each other's "
                                                  "files, so please only install them together if all are from the same maker. Do you want "
                                                  "to install it?", Utilities::kButtonsYesNo) == 1;

    // Without filters it has no volume.
    const auto name = package.getStem() + ".tzproject";
    // Tested before the comparison below: a package that the catalog no longer has would otherwise
    // bring a question about templates that are not there.
    const bool isInstalled = KorvaneDB::IsDownloadedContentExistsInDB (name);

    if (const InstalledPackage installed (name); isInstalled && installed.compareModally (package.file) == InstalledPackage::other)
        return Utilities::showErrorMessageDialog (TzDialogNotification, "Another " + package.getStem().quoted() + " is installed in "
                                                  + desktop::asShown (installed.place.getParentDirectory()) + ". Its templates leave "
                                                  "Korvane when you install this one, and what this one replaces of their files goes to "
                                                  "the trash. Do you want to install it?", Utilities::kButtonsYesNo) == 1;

    // Nothing of that name is in the catalog now, but saved work may still speak of an earlier
    // one. A no ends it here, while a yes goes on to the last test.
    if (! isInstalled && ! isWantedInPlaceOf (package.getFolderName().text() + ".tzproject", package))
        return false;

    // Without a trace in the downloaded content or among the products there is no question at all.
    // If there is one, the new product name is shown where the package has it, else the old one.
    return (! isInstalled && ! KorvaneDB::GetProductInfo (package.name))
        || Utilities::showErrorMessageDialog (TzDialogNotification, "The " + (detail.newProductName.isNotEmpty()
                                                                                  ? detail.newProductName : detail.productName) + " : "
                                              + detail.volumeName + " is already installed. Do you want to re-install?",
                                              Utilities::kButtonsOKCancel) == 1;
}

// Whoever joins templates that are there, or replaces them, was asked for that.
static bool isItsFontWanted (const AddOnPackage& package)
{
    // A plug-in is never known in this sense, so its font is always asked about. For templates the
    // folder name counts and not the stem, so a part that joins an installed volume is covered as
    // well.
    const bool isKnown = package.isTemplate && KorvaneDB::IsDownloadedContentExistsInDB (package.getFolderName().text() + ".tzproject");
    return isKnown || TzDownloadInstaller::isFontWanted (package.name, package.reader);
}

// A text that the package lacks may lie with those of its line, and nowhere else.
static String readTerms (const AddOnPackage& package, const PlugInUIData& item)
{
    // The package's own text comes first, even if the licence folder has one of the same name.
    if (package.reader.Describe (item.fileName, item.contentType))
        return package.readText (item.fileName, item.contentType);

    // Only templates may look here; a plug-in without its text gets an empty one. A file that is
    // missing gives an empty text too, as loadFileAsString() does when it can't read.
    const File licences (Utilities::getProductSpecificFolder() + "/Quickdeck/License");
    return package.isTemplate ? ForeignName (item.fileName).in (licences).loadFileAsString() : String();
}

// There are three ways out. A package without License.xml needs no consent, and one whose
// License.xml can't be read is reported as damaged and refused. Otherwise the answer to the
// agreement decides.
static bool doesUserAgree (const AddOnPackage& package)
{
    const auto entries = package.reader.getContentDescription();
    // No page comes back both when the document is missing and when it is broken. This look at the
    // list of contents tells the two apart, so that damaged terms aren't taken for none.
    const bool hasTerms = std::any_of (entries.begin(), entries.end(),
                                       [] (auto& entry) { return entry.name.equalsIgnoreCase ("License.xml"); });
    const auto page = PlugInXmlParser::read (PackageFiles::readDocument (package.reader, "License.xml"));

    if (! page)
    {
        if (hasTerms)
            TzDownloadInstaller::DisplayCorruptedQFF ({ package.file });

        return ! hasTerms;
    }

    AgreementText terms;

    // Short captions are all taken, in the order of the page. Text files are handled apart below.
    for (const auto& item : page->children)
        if (item.type == PlugInUIData::text)
            terms.AddText ({ item.caption, item.fontName, item.fontSize, item.bounds });

    // The page shows one: the last. Each can be large, and be named a thousand times.
    if (const auto files = page->findAll (PlugInUIData::textFile); ! files.empty())
        terms.AddTextFile ({ readTerms (package, *files.back()), files.back()->fontName, files.back()->fontSize, files.back()->bounds });

    // The size is the package's choice, but has a lower limit: a page that gives no bounds is
    // shown at 300 by 160, and one of 500 by 100 at 500 by 160.
    return RUiAlertWindowManager::ShowAgreement (page->caption, terms, std::max (300, page->bounds.getWidth()),
                                                 std::max (160, page->bounds.getHeight()));
}

// Anybody's packages may lie in a folder of the user's, and he has opened one. Those on its disc come with it.
static bool areOtherPartsWanted (const std::shared_ptr<AddOnPackage>& package)
{
    constexpr int mostShown = 20;
    // Takes a copy of the shared pointer and not a reference, so the package lives as long as the
    // search holds on to it, whatever has become of the caller.
    const auto find = [package] (auto&)
    {
        juce::StringArray names;

        // For a package on its disc the list stays empty without a search, which below means yes
        // without a question.
        for (const auto& part : package->isOnItsDisc() ? std::vector<File>() : package->findOtherParts())
            names.add (part.getFileName());

        return names;
    };
    const auto names = Utilities::doUnlessGivenUp<juce::StringArray> ("Looking for other parts of " + package->name, find);

    // A search that was given up has no value and counts as no. An empty list counts as yes, as
    // there is nobody to refuse. The result only settles whether the other parts are taken:
    // install() goes on with the opened package either way.
    return names && (names->isEmpty()
        || Utilities::showErrorMessageDialog (TzDialogNotification, "These lie beside " + package->name.quoted() + ", and say that they are "
                                              "parts of the same templates:\n\n" + firstLines (*names, mostShown)
                                              + "\n\nDo you want to install them, too? Parts use and replace each other's files. If one of "
                                              "them is not from the same maker, choose No, and open the others yourself.",
                                              Utilities::kButtonsYesNo) == 1);
}

//---- The install

static void showInstalled (const AddOnPackage& package)
{
    // A copy, as the package is const here. Plug-ins are shown under the product name of their
    // type and not under one of their own.
    auto detail = package.detail;

    if (! package.isTemplate)
    {
        detail.productName = ProductNames::getProductNameOnProductType (kPlugIns);
        detail.volumeName = "Show All";
    }

    send (Event::showHiddenPanes);
    RefreshKorvaneOnInstallation (detail);
}

// Takes a package from the file to the refreshed catalog: open it, see that it is sound, ask the
// questions, run the wizard, show the result. True means that the wizard reported an install; a
// refusal, a damaged file and a cancelled wizard all give false. With isBack the questions about a
// re-install and about the font are left out, while the version, the terms and the other parts are
// gone through as usual.
static bool install (const File& file, bool isBack = false)
{
    using Opened = std::shared_ptr<AddOnPackage>;
    const auto open = [file] (auto&) { return std::make_shared<AddOnPackage> (file); };
    // A server may take long to answer, so there the user can give up, which leaves the optional
    // empty. A file elsewhere is opened directly and always gives a value.
    const auto opened = desktop::hasServer (file) ? Utilities::doUnlessGivenUp<Opened> ("Opening " + file.getFileName(), open)
                                                  : std::optional<Opened> (open (file));

    if (! opened)
        return false;

    // Refers to what the shared pointer holds. opened has to outlive the wizard, whose thread
    // keeps a reference to the same package.
    const auto& package = **opened;

    // Has to come before the questions, as they show names and texts that were read from the
    // package.
    if (! package.isSound)
    {
        TzDownloadInstaller::DisplayCorruptedQFF ({ file });
        return false;
    }

    // The tests run from left to right and stop at the first no, so nobody is shown the terms of a
    // package that this version can't take.
    if ((! isBack && ! (isWantedAgain (package) && isItsFontWanted (package))) || ! isProgramNewEnough (package) || ! doesUserAgree (package))
        return false;

    (*opened)->takesOtherParts = areOtherPartsWanted (*opened);
    // The answer about the other parts must be in the package before the wizard starts, as its
    // thread reads that same object. It is set through the shared pointer because package is
    // const.
    PlugInInstallWizardDialog wizard (package);

    if (! wizard.ShowDialog())
        return false;

    showInstalled (package);

    if (! package.isTemplate && wizard.IsShowGuide())
    {
        // The event carries the address of this local key, which is valid only until handleEvent()
        // returns.
        auto plugIn = package.record.getKey();
        KvEventHandler::getInstance()->handleEvent (Event::showPlugInGuide, &plugIn);
    }

    return true;
}

// Installs the kept packages that the catalog doesn't know, one wizard after the other. A package
// that is refused or fails is only left out of the list of names, and the next one follows.
static void RestorePlugIns()
{
    std::vector<std::string> names;

    // The catalog is asked first, so a plug-in that it has brings no wizard. install() tells only
    // whether it worked, which is why the package is opened once more for its name.
    for (const auto& package : PlugInManager::findKeptPackages())
        if (! KorvaneDB::IsDownloadedContentExistsInDB (package.getFileName()) && install (package, true))
            names.push_back (AddOnPackage (package).record.name.toStdString());

    // Called with an empty list as well, when nothing came back.
    PlugInManager::SetRestoredPlugIns (names);
}

// Sends an event only for a pane that isn't shown, and only on the browser and settings cards. On
// another card nothing happens.
static void showPanes()
{
    // The card is read once, but the state is a reference, so each question about a pane is put to
    // it just before the event that depends on it.
    const auto& state = *KvStateManager::getInstance();
    const auto card = state.getActiveWindowState();

    if (card == kBrowserCard && ! state.isProductShown())
        send (Event::showProductTree);

    if (card == kSettingsCard && ! state.isSettingsShown())
        send (Event::showSettingsPreview);

    if ((card == kBrowserCard || card == kSettingsCard) && ! state.isBatchShown())
        send (Event::showBatchPane);
}

// By its name, or by the identifier that it alone has.
static void showGuide (EventData data)
{
    // An event without a text gives an empty one, which has the number 0 and so isn't looked up as
    // an identifier.
    const auto wanted = data.valueOr<String> ({});
    const auto named = PlugInManager::GetPlugInData (wanted);

    // The name wins. Only if no plug-in has it and the text starts with a number other than 0 is
    // it taken as an identifier: "17" then finds plug-in 17, while "Grain" has the value 0 and
    // stays without a result.
    if (const auto plugIn = named || wanted.getIntValue() == 0 ? named : PlugInManager::GetPlugInData (wanted.getIntValue()))
        if (const auto guide = plugIn->getUserGuide(); guide.existsAsFile())
            desktop::openDocument (guide);
}

// Connects the events with the functions above. What install() returns is dropped here, as it has
// told the user itself. An install from a detail finds the path of the package in previewDiscId,
// whatever that field is called.
static const EventActions actions
{
    { Event::installPlugIn,           [] (EventData path) { install (File (path.valueOr<String> ({}))); } },
    { Event::installPlugInFromDetail, [] (EventData detail) { install (File (detail.valueOr<ProductDetail> ({}).previewDiscId)); } },
    { Event::showHiddenPanes,         showPanes },
    { Event::plugInsChanged,          [] { send (Event::showHiddenPanes); refreshAfterCatalogChange(); } },
    { Event::restorePlugIns,          RestorePlugIns },
    { Event::showPlugInGuide,         showGuide }
};

// Templates lie beside the catalog, so what is installed next is offered a place there too.
static void InstallTzProjectCollection (const File& package)
{
    // Must be set before install(), as the wizard that offers the place runs within that call.
    KvUserPreferences::getInstance()->general().installPath = Utilities::getDefaultKorvane3CatalogPath();
    install (package);
}

// Single packages of both kinds take the same way, as install() learns from the package itself
// what it is. Collections need the function above, which sets the folder first.
static const OpenedDocument plugIns     { ".tzplugin", Event::installPlugIn };
static const OpenedDocument templates   { ".tzproject", Event::installPlugIn };
static const OpenedDocument collections { ".tzprojects", InstallTzProjectCollection };
