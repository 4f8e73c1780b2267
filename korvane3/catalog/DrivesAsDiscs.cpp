#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static File listOfCopies()    { return desktop::Folders::maker().getChildFile ("DiscsOnDrives"); }

// A document on it that is called like a disc's tells nothing: a stranger's volume or project can have put that there.
static bool isCertain (const File& drive)    { return drive == File() || ! isDriveOfUsers (drive); }

static std::mutex guard;

// It is called like the disc from which the user's volume came, and says itself that it has another one.
static bool isOfOtherVolume (const String& discId)
{
    const auto drive = Utilities::findDvdRoot (discId);
    const auto document = drive != File() ? findCatalogDocument (drive, discId) : File(), installed = SavedDocument::findInstalled (discId);

    if (juce::StringArray owned (discId); ! document.existsAsFile() || ! installed.existsAsFile() || ! MyProductsDB::isMyProduct (owned))
        return false;

    using State = std::tuple<juce::int64, juce::int64, juce::int64>;
    static std::map<String, std::pair<State, bool>> known;    // each item of a list asks, and a disc takes its time
    const State now { document.getSize(), document.getLastModificationTime().toMilliseconds(),
                      installed.getLastModificationTime().toMilliseconds() };
    const std::scoped_lock lock (guard);
    auto& [state, isOther] = known[discId];

    if (state != now)
    {
        const auto volume = SavedDocument (document).volume, ofUser = SavedDocument (installed).volume;
        isOther = volume.isNotEmpty() && ofUser.isNotEmpty() && volume != ofUser;
        state = now;
    }

    return isOther;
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

bool isKnownToStandForDisc (const String& discId)
{
    if (isCertain (Utilities::findDvdRoot (discId)) && ! isOfOtherVolume (discId))
        return true;

    const auto copy = describe (discId);
    const std::scoped_lock lock (guard);
    return agreedNow.contains (copy) || readCopies().contains (copy);
}

bool mayStandForDisc (const String& discId)
{
    if (isKnownToStandForDisc (discId))
        return true;

    const auto question = "The files of this product lie on a disc called " + discId.quoted()
                        + (isOfOtherVolume (discId) ? ". The one that you have inserted has that name, but says that it has another product. Is "
                                                      "it a copy of that disc?\n\nChoose No if you don't know: its files would be taken instead."
                                                    : ", and you have a drive of that name. Is it a copy of that disc?\n\nChoose No if the "
                                                      "drive has files of your own: they would be taken instead.");

    if (Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNoClicked) != 1)
        return false;

    const auto copy = describe (discId);
    const std::scoped_lock lock (guard);
    agreedNow.insert (copy);
    auto copies = readCopies();
    copies.add (copy);
    copies.removeEmptyStrings();
    const auto text = copies.joinIntoString ("\n").toStdString();
    desktop::UnfinishedFile::write (listOfCopies(), text.data(), text.size());    // otherwise he is asked again
    return true;
}
