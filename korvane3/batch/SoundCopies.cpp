/*
 * Fetches the sounds of visible audio layers before a render: gather() lists them, sorts them by
 * volume and disc, and copies each into the temporary folder. The file name is derived from
 * category, id and disc, so a renderer finds the copy through getCopyOf() without knowing this
 * object. Objects share a copy through a count per file, and the destructor that brings it to zero
 * deletes the file. A sound that can't be had hides its layer and gathering goes on; only "Cancel"
 * ends it early.
 */
#include <korvane3/batch/SoundCopies.h>
#include <korvane3/batch/SoundDiscQuestion.h>
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/frame/OpenedDocument.h>
#include <korvane3/preferences/AlertPlayer.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <platform/Leftovers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Signature.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;

// A sound still to be fetched. Its pointers lead into the batch items, so it is of use only during
// the gather() that lists it.
struct SoundCopies::Need
{
    const KvProductData* sound;
    Layer* layer;
    int volume;
};

// A render that was left behind has the same copies as the next one, and either can end first. Message thread.
static std::map<File, int> numUsers;

SoundCopies::~SoundCopies()
{
    // Each object has counted a file once, as gather() passes over what is already in `copies`.
    // With two users, the first to go leaves the count at 1 and the file in place.
    for (auto& copy : copies)
        if (--numUsers[copy] == 0)
        {
            numUsers.erase (copy);
            copy.deleteFile();
            desktop::Leftovers::forget (copy);
        }
}

// Sounds of two volumes can have the same category and id, and together two of them could spell the same.
File SoundCopies::getCopyOf (const KvProductData& sound)
{
    // The line breaks keep the parts apart: "A1" and "2" would otherwise join to the same text as
    // "A" and "12".
    const auto name = juce::StringArray { sound.getCategoryID(), sound.getItemID(), sound.discId }.joinIntoString ("\n");
    return File::getSpecialLocation (File::tempDirectory).getChildFile (desktop::digestOf (name.toStdString()) + ".wav");
}

bool SoundCopies::gather (const KvBatchItems& items)
{
    std::vector<Need> needs;

    for (auto* item : items)
    {
        const auto* settings = dynamic_cast<const KvVideoItemSettings*> (item->itemSettings.get());

        if (settings == nullptr || settings->composition == nullptr || ! settings->hasSoundEffect
             || item->productData->hasSoundsOnOwnDisc())
            continue;

        // The index goes up for hidden layers, too, because a sound belongs to the position of its
        // layer. If the second of three layers is hidden, the third still gets sound 2, counted
        // from 0.
        for (int index = 0; auto* layer : settings->composition->GetAllAudioLayers())
            if (const auto* sound = item->productData->getSound (index++); layer->visible && sound != nullptr && ! sound->isFromContainer())
                needs.push_back ({ sound, layer, KorvaneDB::getVolNumberOnVolume (sound->volumeName) });
    }

    // All sounds of one disc come together, so that discs needn't be changed back and forth.
    // Within a disc the order of the items stays.
    std::stable_sort (needs.begin(), needs.end(), [] (const Need& a, const Need& b)
                      { return std::tie (a.volume, a.sound->discNumber) < std::tie (b.volume, b.sound->discNumber); });

    // Stops at the first false, so no other disc is asked for after "Cancel". Copies made until
    // then stay until the destructor.
    return std::all_of (needs.begin(), needs.end(), [this] (Need& need) { return gather (need); });
}

//---- One sound

// Only these volumes are asked for, unless the user has had enough of it, or may not sit here.
static bool* findNotice (const juce::String& volume)
{
    // The result points into the preferences, so askForDisc() can both read the setting and change
    // it. Null means that there is no question to put.
    if (OpenedDocument::isOpening())
        return nullptr;

    auto& preferences = KvUserPreferences::getInstance()->general();
    return volume == "Noisewell II"  ? &preferences.promptInsertDiscNotifyForNWX2Item
         : volume == "Noisewell III" ? &preferences.promptInsertDiscNotifyForNWX3Item
         : volume == "Noisewell IV"  ? &preferences.promptInsertDiscNotifyForNWX4Item : nullptr;
}

static int askForDisc (const KvProductData& sound)
{
    auto* shouldAsk = findNotice (sound.volumeName);

    if (shouldAsk == nullptr || ! *shouldAsk)
        return NwxNotifyComp::skipSound;

    FakeWindow window (TzDialogRender, false);
    const auto& question = window.setContentComponent (std::make_unique<NwxNotifyComp> (
        "Please insert " + sound.volumeName + " Disc " + juce::String (sound.discNumber), sound.volumeName));
    window.setBounds (Utilities::getXY (NwxNotifyComp::width, NwxNotifyComp::height));

    const MenuBarLock lock;
    const AlertPlayer alert (AlertPlayer::kInsertDiscAlert);
    // The state of the box is saved whichever button ended the dialog, "Cancel" included.
    const int answer = window.runModalLoop();
    *shouldAsk = question.GetCheckButtonState();
    return answer;
}

static bool copySound (const File& source, const File& copy)
{
    try
    {
        desktop::copy (source, copy);
        return true;
    }
    catch (const std::exception& error)
    {
        Utilities::showErrorMessageDialog (TzDialogError,
                                           "The sound effect " + source.getFileName() + " can't be copied: "
                                               + juce::String::fromUTF8 (error.what()));
        return false;
    }
}

// Any volume can bring sounds for items that the user has had before. A list that is rendered without a click waits for no answer.
bool SoundCopies::mayTakeFrom (const juce::String& disc)
{
    // A new entry starts as false, and its verdict is worked out just once. Later sounds from the
    // same disc get the stored one, and the user isn't asked again.
    const auto [known, isNew] = discs.try_emplace (disc);

    if (isNew)
        known->second = OpenedDocument::isOpening() ? isKnownToStandForDisc (disc) && isEditionAccepted (disc)
                                                    : mayStandForDisc (disc) && acceptsEdition (disc);

    return known->second;
}

bool SoundCopies::gather (Need& need)
{
    const auto copy = getCopyOf (*need.sound);

    // Several layers can use one sound. Returning here also keeps numUsers from counting this
    // object twice.
    if (copies.count (copy) > 0)
        return true;

    auto disc = findDiscFor (*need.sound, need.sound->discId);

    // After "Ok" the disc is looked for again, and the question returns until it is found or the
    // user gives up. Once all are skipped, later sounds are still taken from discs that are in,
    // but no window opens.
    while (disc == File() && ! skipsAll)
    {
        const int answer = askForDisc (*need.sound);

        if (answer == NwxNotifyComp::cancel)
            return false;

        if (answer == NwxNotifyComp::skipSound)
            break;

        skipsAll = answer == NwxNotifyComp::skipAllSounds;
        disc = findDiscFor (*need.sound, need.sound->discId);
    }

    // A disc that is refused counts as missing, without another question.
    if (disc != File() && ! mayTakeFrom (need.sound->discId))
        disc = File();

    const auto source = disc != File() ? findMediaBelow (disc, need.sound->getSourceOnDisc()) : File();

    if (source.existsAsFile() && copySound (source, copy))
    {
        copies.insert (copy);
        ++numUsers[copy];
        desktop::Leftovers::note (copy);
    }
    else
    {
        need.layer->visible = false;    // the item is rendered without it

        // For volumes with a setting, the user has answered or has switched the question off.
        // While a document is opening no volume has one, so each lack is told, once per disc.
        if (! skipsAll && findNotice (need.sound->volumeName) == nullptr)
            notices.addIfNotAlreadyThere ("Sound effects of " + need.sound->volumeName + " Disc " + juce::String (need.sound->discNumber)
                                          + " weren't found, and are left out.");
    }

    // True for a sound that is left out, too, as the render can go on without it.
    return true;
}
