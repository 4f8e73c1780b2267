#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/KvBatchComponent.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/ProgramStep.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Folders.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;

static File listFile()    { return desktop::Folders::settings().getChildFile ("Unsaved Batch List.k3b"); }
static File nameFile()    { return listFile().withFileExtension ("txt"); }    // holds the path under which the user knows the list

void rescueBatchList()
{
    auto* panel = KvBatchComponent::getPanel();

    if (panel == nullptr || panel->getBatchListCount() == 0)
        return;

    takeEditedSettings();

    if (! KvStateManager::getInstance()->isBatchAltered())
        return;

    panel->loadThumbnails();
    const auto name = KvDataModel::getInstance()->getBatchListName().toStdString();

    if (! StoredBatchList (panel->getBatchListItems()).writeTo (listFile()) || ! desktop::UnfinishedFile::write (nameFile(), name.data(), name.size()))
        juce::Logger::writeToLog ("The unsaved batch list could not be kept");
}

static void takeBack()
{
    auto* panel = KvBatchComponent::getPanel();

    if (panel == nullptr || ! listFile().existsAsFile())
        return;

    // Out of the way first: a list that ends the program must not end every start.
    const auto file = listFile().getSiblingFile ("Unsaved Batch List (earlier).k3b").getNonexistentSibling();
    const auto name = nameFile().loadFileAsString();

    if (! listFile().moveFileTo (file))
        return;

    nameFile().deleteFile();
    KvBatchItems items;

    if (juce::FileInputStream in (file); ! in.openedOk() || ! KvBatchItemDS::readBatchFromFile (items, in))
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "The batch list that was not saved in the last session could not be loaded. "
                                                                 "It is kept as " + file.getFullPathName() + ".");
        return;
    }

    if (panel->getBatchListCount() == 0 && File::isAbsolutePath (name))
        KvDataModel::getInstance()->setBatchListName (name);

    panel->addLoadedItems (items);
    KvStateManager::getInstance()->setBatchAltered (true);
    panel->selectFirstItemInList();
    file.deleteFile();
}

static const ProgramStep takingBack { ProgramStep::windowShown, takeBack };
