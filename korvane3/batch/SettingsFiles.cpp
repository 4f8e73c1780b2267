// Settings of an item are kept in a file of their own, and given to other items of the same kind.
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/DocumentToSave.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/KeptByLists.h>
#include <korvane3/batch/PlayerPause.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/NamedAfterText.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/SettingsFormat.h>
#include <korvane3/data/records/StillForm.h>
#include <korvane3/data/records/WholeRecordInput.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/KvEventHandler.h>
#include <kit/ProductNumbers.h>
#include <kit/dialogs/PatientWork.h>
#include <kit/files/DocumentAtHand.h>
#include <platform/FullDriveWatch.h>
#include <platform/Sync.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Signature.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

// Writes the settings of the item in work to a ".k3s" file, and gives the settings in such a file
// to the item in work. Both commands are reached through the event table at the end, and both
// pause the player and call takeWithoutPreview before they fetch the item. Saving composes the
// whole file in memory, then hands it to write, which lets writes to one file take turns. Loading
// reads the header, asks findMismatch whether the file suits the item, and reads both blocks into
// a copy. The item takes them over only when both were read and mayReplaceSettings agrees.
static constexpr auto extension = ".k3s";

static void tell (const String& text)
{
    const PicturesOfDocument::Pause pause;
    Utilities::showErrorMessageDialog (TzDialogNotification, text);
}

// What somebody else has saved there since stays. A stick may be pulled out next, and has to have the name by then.
static bool replace (const File& file, const juce::MemoryOutputStream& settings)
{
    desktop::UnfinishedFile unfinished (file);
    // The folder is synced only after the file is finished. A false result can therefore also mean
    // that the file is in place and just the sync failed.
    return unfinished.finishWith (settings.getData(), settings.getDataSize()) && desktop::sync (file.getParentDirectory());
}

// A server can answer, and take any time to write. False, too, when the user has given up: it may come there later, but not after what he
// saves next.
static bool write (const std::shared_ptr<const juce::MemoryOutputStream>& settings, const File& file)
{
    // Entries are never removed, and a std::map doesn't move its elements, so the reference to a
    // mutex stays valid while other files are added. The lookup happens in the capture list, on
    // the calling thread, before the work starts.
    static auto& turns = *new std::map<File, std::mutex>();    // to the very end
    // The work has to own what it uses, because it may go on after this function has returned: the
    // shared pointer and the file are captured by value, and only the mutex by reference.
    return Utilities::doUnlessGivenUp<bool> ("Saving " + file.getFileName(), [=, &turn = turns[file]] (auto&)
    {
        // If a write that the user gave up on still holds the lock, the next save of the same file
        // waits here and so writes last. Saves to other files have locks of their own.
        const std::scoped_lock hold (turn);
        const bool isWritten = replace (file, *settings);

        // Noted within the work and not by the caller, so that a write which succeeds after the
        // user has given up is noted too.
        if (isWritten)
            PicturesOfDocument::noteAsSaved (desktop::digestOf ({ static_cast<const char*> (settings->getData()), settings->getDataSize() }));

        return isWritten;
    }).value_or (false);
}

static void saveSettings()
{
    const PlayerPause pause;
    takeWithoutPreview();
    auto* item = KvBatchComponent::getPanel()->getItemInWork();

    if (item == nullptr)
        return tell ("Select at least one item in the Batch List and redo this operation.");

    // Ends with a line in the log and no dialog, unlike the case above, where the user can help by
    // selecting an item.
    if (item->itemSettings == nullptr || item->outputSettings == nullptr)
        return juce::Logger::writeToLog ("The item has no settings to save");

    const auto file = chooseDocumentToSave ("Save Settings", extension);

    if (file == File())
        return;

    // Composed in memory first, so a failure in writeSettings leaves a file of that name as it
    // was. It is shared because write may still need it after this function has ended.
    const auto settings = std::make_shared<juce::MemoryOutputStream>();

    if (! writeSettings (*settings, *item, desktop::behindLink (file)))
        return tell ("The settings are not saved: with all their effects they have become too large to be read again.");

    // The watch is declared in the condition so that it exists before the write starts and can
    // still be asked in the message. Giving up arrives here as a failure as well. The link is
    // resolved first, so the lock in write goes by the real file.
    if (const desktop::FullDriveWatch drive; ! write (settings, desktop::behindLink (file)))
        return tell ("The settings could not be saved as " + file.getFullPathName() + "."
                       + (drive.hasRunFull() ? " There is no room left on its drive." : "") + " Please choose another place.");

    tellWhatOnlyListsKeep (*item, GivenBy::file);

    if (dynamic_cast<const PasteRules*> (item->itemSettings.get()) != nullptr)    // he may count on the file, and remove the text
        Utilities::showErrorMessageDialog (InfoDialog, "The file has the canvas, the words and their size, but not the layers and effects "
                                                       "of the letters. \"Save As New Font\" keeps those.");

    if (kindOf (item->productData->productType) == ItemKind::song)
        Utilities::showErrorMessageDialog (InfoDialog, "The file has the format of the song, but not which tracks and takes are heard. "
                                                       "\"Save Batch List...\" keeps those.");
}

//---- Whether a file suits an item

// Lines whose items are transitions, motion elements and clips under one roof: what a file is good for depends on the part.
static String findPartMismatch (const SettingsFileHeader& file, const KvProductData& item, const String& itemPart)
{
    const auto name = [] (ProductTypes type)    { return KvDataModel::getProductNameOnProductType (type); };
    const auto refuse = [] (const String& what, const String& target)    { return "You cannot load a " + what + " settings for "
                                                                           + target; };
    const auto line = name (item.itemProductType), dash = String (" - ");
    // A side that is empty counts as agreeing: "" and "Ktl" pass, as do "cbk" and "Cbk", while
    // "Ktl" and "Cbk" are different parts.
    const auto isOtherPart = [] (const String& a, const String& b)    { return a.isNotEmpty() && b.isNotEmpty()
                                                                         && ! a.equalsIgnoreCase (b); };
    const auto partOf = [] (ProductTypes type)
    {
        return type == kCutbench ? "Cbk" : type == kKinetiles ? "Ktl" : type == kQuillora ? "Quillora" : nullptr;
    };

    const auto category = item.getCategoryID();

    if (isOtherPart (file.category, category))
        return refuse (name (file.line) + " " + file.category, line + " " + category);

    if (file.type == kSlidewisps)
    {
        if (item.productType == kSlidewisps)
            return isOtherPart (file.part, itemPart) ? refuse (line + dash + file.part, line + dash + itemPart) : String();

        // The item is no transition here, so each way on is a refusal and just the wording is
        // chosen. For a kCutbench item, a file with the part "Ktl" is named by the item's line,
        // and one with "Cbk" by the file's own line.
        const auto* needed = item.productType == kQuillora ? nullptr : partOf (item.productType);
        const auto what = needed != nullptr && ! file.part.equalsIgnoreCase (needed) ? line : name (file.line);
        return refuse (what + dash + file.part, line + dash + name (item.productType));
    }

    if (item.productType == kSlidewisps)
    {
        // Here the file is no transition but the item is. A kCutbench file suits an item whose
        // part is "Cbk" and is refused for "Ktl". Unlike in isOtherPart, an empty item part is
        // refused too. Types for which partOf has no code pass.
        const auto* needed = partOf (file.type);
        return needed == nullptr || itemPart.equalsIgnoreCase (needed)
                   ? String() : refuse (line + dash + name (file.type), line + dash + itemPart);
    }

    return file.type == item.productType ? String()
                                         : refuse (name (file.line) + dash + name (file.type), line + dash + name (item.productType));
}

// Empty when it does.
static String findMismatch (const SettingsFileHeader& file, const KvProductData& item)
{
    const auto name = [] (ProductTypes type)    { return KvDataModel::getProductNameOnProductType (type); };

    if (! file.isCurrentForm)
        return {};    // the settings themselves find out

    // Refuses when both type and line differ. A file that shares just one of them goes on to the
    // finer tests below.
    if (file.type != item.productType && file.line != item.itemProductType)
        return "You cannot load a " + name (file.line) + " settings for " + name (item.itemProductType);

    if (kindOf (item.itemProductType) == ItemKind::bundle)
        return findPartMismatch (file, item, item.getOriginLineCode());

    // If the types differ at this point, the lines are equal because of the first test. So a
    // kSlidewisps file of the line kCutbench suits any item of that line, whatever the item's
    // type.
    const bool isTransition = file.type == kSlidewisps && (file.line == kCutbench || file.line == kKinetiles);
    return file.type == item.productType || isTransition
               ? String() : "You cannot load a " + name (file.type) + " settings for " + name (item.productType);
}

//---- Loading

// The item takes the new settings when both blocks have been read.
static bool loadOnto (KvBatchItemDS& item, const File& file)
{
    constexpr auto noSettings = "File is not a valid Korvane settings file.";
    // Declared before the stream and the pictures, which both use document.get(), so that it
    // outlives them.
    const DocumentAtHand document (file, file);

    if (document.isGivenUp())
        return false;

    juce::FileInputStream stored (document.get());

    if (! stored.openedOk())
    {
        tell (noSettings);
        return false;
    }

    WholeRecordInput in (stored, KvBatchItemDS::GetBatchListVersion());
    auto header = SettingsFileHeader::read (in);

    // The first files of sound effects begin with their values.
    const bool mayHaveNoTag = ! header && item.productData->productType == kNoisewell;

    // Only the type is filled in. The reason below starts out with a text in this case, so a
    // failed read isn't put down to damage merely because the reader gave no reason.
    if (mayHaveNoTag)
        header = SettingsFileHeader { .type = kNoisewell };

    if (! header)
    {
        tell (noSettings);
        return false;
    }

    constexpr auto advice = ". Kindly select a valid settings file.";

    if (const auto mismatch = findMismatch (*header, *item.productData); mismatch.isNotEmpty())
    {
        tell (mismatch + advice);
        return false;
    }

    PicturesOfDocument pictures (file, document.get());
    pictures.passOver (*item.itemSettings);
    // Reading fills this copy, so a file that fails halfway doesn't leave the item with half of
    // its settings. That relies on createCopy giving the copy settings objects of its own.
    const auto copy = item.createCopy();
    const auto line = header->isCurrentForm ? header->line : item.productData->itemProductType;
    String reason = mayHaveNoTag ? noSettings : "";
    // Reading the header has moved the position, and the settings are read from the start of the
    // file.
    in.setPosition (0);

    // The output block is read from where the item's block ended, so the order matters, and a
    // failure in the first skips the second.
    const bool isRead = copy->itemSettings->readSettingsFromFile (in, reason, false, line)
                     && copy->outputSettings->readOutputSettingsFromFile (in, false, header->type);

    // Older files don't tell the item's line from the one that it was turned into.
    const auto target = header->isCurrentForm ? item.productData->productType : item.productData->itemProductType;

    // Input that was cut off is refused even if both reads returned true. A failed read without a
    // reason counts as damage only when the types agree; otherwise the message at the end names
    // both types.
    if (in.isCutOff || (! isRead && reason.isEmpty() && header->type == target))
    {
        tell (file.getFileName().quoted() + " is damaged or incomplete, and can't be used.");
        return false;
    }

    if (isRead)
    {
        // "Save Settings..." lies beside this, and asks for a file in the same way.
        if (const PicturesOfDocument::Pause pause; ! mayReplaceSettings (item, file))
            return false;

        // Has to be created before the item changes. It runs when this block is left, after the
        // output settings have been replaced.
        const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (item) };
        PicturesOfDocument::relink (*copy->itemSettings);
        item.itemSettings->takeFromFile (*copy->itemSettings);

        // The number of loops is part of the settings, and an element is as long as they are. Which part is rendered isn't.
        if (auto* video = dynamic_cast<KvVideoItemSettings*> (item.itemSettings.get()); video != nullptr && video->originalDuration > 0)
        {
            // Taken after the file's settings have arrived, so these are the file's values. With a
            // length of 300 and a work area of 50 to 200, the area is put back if setStretch
            // leaves the length at 300. If the length becomes 600, the points stay as setStretch
            // left them.
            const auto length = video->composition->duration;
            const auto workArea = std::pair (video->inPoint, video->outPoint);
            video->setStretch (video->stretch, item.productData.get());

            if (video->composition->duration == length)
                std::tie (video->inPoint, video->outPoint) = workArea;
        }

        // The file knows only those of another item.
        copy->outputSettings->saveLocation = item.outputSettings->saveLocation;
        // Put into the copy, because the assignment below replaces the item's output settings as a
        // whole.
        copy->outputSettings->saveName = item.outputSettings->saveName;

        // The cast to a reference throws if the item's output settings are of another kind, so the
        // copy and the item must have the same kind.
        if (auto* naming = dynamic_cast<NamedAfterText*> (copy->outputSettings.get()))
            naming->autoName = dynamic_cast<const NamedAfterText&> (*item.outputSettings).autoName;

        *item.outputSettings = *copy->outputSettings;
        // Comes after the assignment, as it has to work on the output settings that the item has
        // now.
        renderWhatThereIs (*item.productData, *item.outputSettings);
        item.edited = item.imageChanged = true;

        tellOfHiddenPictures (file, pictures);
        return true;
    }

    tell (reason.isNotEmpty() ? reason : "You cannot load a " + KvDataModel::getProductNameOnProductType (header->type) + " settings for "
                                           + KvDataModel::getProductNameOnProductType (target) + advice);
    return false;
}

static void loadSettings()
{
    const PlayerPause pause;
    takeWithoutPreview();    // the item keeps its name, also one that is being typed
    auto* item = KvBatchComponent::getPanel()->getItemInWork();

    if (item == nullptr || item->itemSettings == nullptr || item->outputSettings == nullptr)
        return juce::Logger::writeToLog ("No item to load settings for");

    const auto file = Utilities::chooseFileToOpen ("Load Settings", "*.k3s");

    // Also the way out when no file was chosen, hence no message.
    if (! file.existsAsFile())
        return;

    // The pattern given to the dialog is no guarantee of the extension, so it is checked again.
    if (! file.hasFileExtension (extension))
        return tell ("File is not a valid Korvane settings file.");

    // Messages about an unsuitable file have been shown by then. Leaving here keeps the batch from
    // being marked as altered when the item took nothing.
    if (! loadOnto (*item, file))
        return;

    KvStateManager::getInstance()->setBatchAltered (true);
    KvEventHandler::getInstance()->handleEvent (Event::editDefaultSettings);
    noteSettingsGiven (*item);
}

// Both functions are local to this file, and this table is the one place that refers to them.
static const EventActions actions
{
    { Event::loadSettings, loadSettings },
    { Event::saveSettings, saveSettings }
};
