#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/DiscIdentity.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static File listOfCopies()    { return desktop::Folders::maker().getChildFile ("DiscsOnDrives"); }

// A document on it that is called like a disc's tells nothing: a stranger's volume or project can have put that there.
static bool isCertain (const File& drive)    { return drive == File() || ! isDriveOfUsers (drive); }

static std::mutex guard;

namespace
{
    // From what the user has installed from a disc of that name
    struct Difference
    {
        bool isOtherVolume = false;    // as it says itself
        bool saysNothing = false;      // though that one did
        String edition;                // of the same one; empty: his, or nobody knows
    };
}

// The further discs of a volume have names of their own, and no document. Of a copy in a folder he may have kept the sources alone.
static bool lacksItsDocument (const File& drive, const String& discId)
{
    const auto place = desktop::behindLinks (drive);
    return isDocumentNoted (discId) && desktop::isDisc (place) && desktop::mayLookInto (place);    // a silent one seems to lack it, too
}

static Difference compareWithInstalled (const String& discId)
{
    const auto drive = Utilities::findDvdRoot (discId);
    const auto [name, version] = drive != File() ? KorvaneDB::getVolumeAndVerForPreviewDiscID (discId) : KorvaneDB::VolumeVersion();
    const auto document = drive != File() ? findCatalogDocument (drive, KorvaneDB::getPreviewDirectory (name, version), discId) : File(),
               installed = SavedDocument::findInstalled (discId);

    if (juce::StringArray owned (discId); drive == File() || ! installed.existsAsFile() || ! MyProductsDB::isMyProduct (owned))
        return {};

    if (! document.existsAsFile())
        return { .saysNothing = lacksItsDocument (drive, discId) };

    const auto timeOf = [] (const File& file) { return file.getLastModificationTime().toMilliseconds(); };
    using State = std::tuple<String, String, juce::int64, juce::int64, juce::int64>;
    static std::map<String, std::pair<State, Difference>> known;    // each item of a list asks, and a disc takes its time
    const State now { desktop::numberOfMount (drive), noteOfEdition (discId).loadFileAsString(), document.getSize(), timeOf (document),
                      timeOf (installed) };
    const std::scoped_lock lock (guard);
    auto& [state, difference] = known[discId];

    if (state != now)
    {
        const auto volume = SavedDocument (document).volume, ofUser = SavedDocument (installed).volume;
        const bool isOther = volume.isNotEmpty() && ofUser.isNotEmpty() && volume != ofUser;
        difference = { .isOtherVolume = isOther, .edition = isOther ? String() : findOtherEdition (discId, document) };
        state = now;
    }

    return difference;
}

// Why a disc may be another one than that of its name; empty: nothing speaks for it
static String findDoubt (const String& discId)
{
    const auto difference = compareWithInstalled (discId);
    return difference.isOtherVolume ? "says that it has another product"
         : difference.saysNothing   ? "doesn't say which product it has, unlike the one from which you installed" : "";
}

// Sticks are often called alike.
static String describe (const String& discId)
{
    const auto drive = Utilities::findDvdRoot (discId);
    const auto number = desktop::numberOfStick (drive);
    return discId + "/" + (number.isNotEmpty() ? number : desktop::numberOfMount (drive));
}

// Also when his home is full, and they can't be stored
static std::set<String> agreedNow;

static juce::StringArray readCopies()
{
    juce::StringArray copies;
    listOfCopies().readLines (copies);
    return copies;
}

static bool isAgreed (const String& copy)
{
    const std::scoped_lock lock (guard);
    return agreedNow.contains (copy) || readCopies().contains (copy);
}

static void noteAgreed (const String& copy)
{
    const std::scoped_lock lock (guard);
    agreedNow.insert (copy);
    auto copies = readCopies();
    copies.add (copy);
    copies.removeEmptyStrings();
    const auto text = copies.joinIntoString ("\n").toStdString();
    desktop::UnfinishedFile::write (listOfCopies(), text.data(), text.size());    // otherwise he is asked again
}

bool isKnownToStandForDisc (const String& discId)
{
    return (isCertain (Utilities::findDvdRoot (discId)) && findDoubt (discId).isEmpty()) || isAgreed (describe (discId));
}

bool mayStandForDisc (const String& discId)
{
    if (isKnownToStandForDisc (discId))
        return true;

    const auto doubt = findDoubt (discId);
    const auto question = "The files of this product lie on a disc called " + discId.quoted()
                        + (doubt.isNotEmpty() ? ". The one that you have inserted has that name, but " + doubt + ". Is it a copy of that "
                                                "disc?\n\nChoose No if you don't know: its files would be taken instead."
                                              : ", and you have a drive of that name. Is it a copy of that disc?\n\nChoose No if the drive "
                                                "has files of your own: they would be taken instead.");

    if (Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNoClicked) != 1)
        return false;

    noteAgreed (describe (discId));
    return true;
}

// Empty: there is nothing to ask
static String findNewEdition (const String& discId)
{
    const auto edition = compareWithInstalled (discId).edition;
    return edition.isEmpty() || isAgreed (discId + "/" + edition) ? String() : discId + "/" + edition;
}

bool isEditionAccepted (const String& discId)    { return findNewEdition (discId).isEmpty(); }

bool acceptsEdition (const String& discId)
{
    const auto edition = findNewEdition (discId);

    if (edition.isEmpty())
        return true;

    const auto question = "The disc " + discId.quoted() + " that you have inserted has another edition of "
                        + KorvaneDB::getVolumeAndVerForPreviewDiscID (discId).name.quoted() + " than the one that you installed. What you "
                          "render from it may look or sound different than in your list.\n\nDo you want to render from it?";

    if (Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNoClicked) != 1)
        return false;

    noteAgreed (edition);
    return true;
}
