/*
 * Lets the user type, pick or browse for an output folder, and gives it to the selected items or
 * to all. The constructor fills the box from the preferences, browse only replaces its text, and
 * apply does the rest: it checks the folder, makes it if need be, and then writes it to the items
 * and the preferences. While apply refuses a folder it returns early, with the items unchanged and
 * the dialog still open.
 */
#include <korvane3/batch/OutputLocationDialog.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/DriveNumbers.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>
#include <toolkit/TypedPath.h>

using juce::File;

// What is typed at once is a folder. On a busy machine the window has the keyboard only a moment after it is shown.
static void editSoon (juce::ComboBox& folders)
{
    // Tries again every 10 ms until the window has the keyboard. The dialog may be closed in the
    // meantime, which the SafePointer shows as null, and that ends the chain.
    juce::Timer::callAfterDelay (10, [box = juce::Component::SafePointer (&folders)]
    {
        if (box == nullptr)
            return;

        // isShowing comes first: only a component on the screen is sure to have a peer.
        if (box->isShowing() && box->getPeer()->isFocused())
            box->showEditor();
        else
            editSoon (*box);
    });
}

KvChooseLocationContentComp::KvChooseLocationContentComp (KvBatchComponent& p) : DialogContent ("Choose Location"), panel (p)
{
    auto& preferences = *KvUserPreferences::getInstance();

    // Comes before the box is filled, so that the box starts with the folder of the active item.
    if (const auto* item = panel.getActiveBatchItem(); item != nullptr && item->outputSettings != nullptr)
        preferences.setDefaultOutputLocation (getOutputLocation (*item->outputSettings));

    folders.setEditableText (true);
    // Ids begin at 1, because a ComboBox uses 0 for "nothing selected".
    folders.addItemList (preferences.getOutputLocationHistory(), 1);
    folders.setText (preferences.getDefaultOutputLocation(), juce::dontSendNotification);

    auto& skin = SkinSelector::getSkinInstance();
    title.setFont (skin.getFont (13));
    title.setColour (juce::Label::textColourId, skin.getSettingsHeaderTextColour());
    browseButton.onClick = [this] { browse(); };

    for (auto* child : std::initializer_list<juce::Component*> { &title, &folders, &browseButton, &forAll })
        addAndMakeVisible (*child);

    addButton ("Apply", 1, juce::KeyPress (juce::KeyPress::returnKey)).onClick = [this] { apply(); };
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));

    editSoon (folders);
}

void KvChooseLocationContentComp::resized()
{
    DialogContent::resized();
    title.setBounds (22, 3, 200, 18);
    folders.setBounds (27, 22, getWidth() - 130, 22);
    browseButton.setBounds (folders.getRight() + 10, 22, 66, KvImageButton::usualHeight);
    forAll.setBounds (27, 54, getWidth() - 54, 18);
}

void KvChooseLocationContentComp::browse()
{
    // Text that isn't an existing folder can't be a starting point, so browsing begins in the home
    // folder then.
    const auto typed = typedFile (folders.getText());
    const auto start = desktop::isFolder (typed) ? typed : File::getSpecialLocation (File::userHomeDirectory);

    if (const auto chosen = Utilities::chooseFolder ("Choose Output Location...", start); chosen != File())
        folders.setText (chosen.getFullPathName(), juce::dontSendNotification);
}

void KvChooseLocationContentComp::apply()
{
    const File place = typedFile (folders.getText());
    const auto folder = place.getFullPathName();

    if (folder.isEmpty())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "Please Enter the Valid Location!!!");
        return;
    }

    // No message follows here when the answer is no; the dialog just stays.
    if (! Utilities::isFolderMeant (place))
        return;

    // The last folder of the path is made when it is missing.
    if (! desktop::isFolder (place) && ! (desktop::isFolder (place.getParentDirectory()) && place.createDirectory()))
    {
        Utilities::showErrorMessageDialog (TzDialogNotification,
                                           folder + " doesn't exist, and can't be made. Please choose another folder.");
        return;
    }

    desktop::noteDriveOfResults (place, desktop::Drive::chosenAlone);
    // Gets the same items that are changed below, and has to see them before they are.
    keepSettingsOf (forAll.getToggleState() ? panel.getBatchListItems() : panel.getSelectedBatchListItems (true));
    // Giving a folder to all counts as a change of the list in any case. For selected items it
    // counts only when at least one had another folder.
    bool changesList = forAll.getToggleState();

    if (forAll.getToggleState())
    {
        panel.setOutputLocationToAllItems (folder);
        noteLocationGivenToAll();
    }
    else
        for (auto* item : panel.getSelectedBatchListItems (true))
            if (item->outputSettings != nullptr && getOutputLocation (*item->outputSettings) != folder)
            {
                // What keepOutputOf returns is called at the end of this block, after the new
                // folder is in. The guard therefore has to stand before setOutputLocation.
                const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (*item) };
                setOutputLocation (*item->outputSettings, folder);
                item->edited = changesList = true;
            }

    // The next dialog starts with this folder when there is no active item with output settings.
    KvUserPreferences::getInstance()->setDefaultOutputLocation (folder);

    if (changesList)
        KvStateManager::getInstance()->setBatchAltered (true);

    KvEventHandler::getInstance()->handleEvent (Event::editDefaultSettings);
    getParentComponent()->exitModalState (1);
}
