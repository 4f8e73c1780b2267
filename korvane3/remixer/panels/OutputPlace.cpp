/*
 * Shows the output location and file name of one batch item, and writes back what is typed,
 * browsed for or picked from the menu. show() binds the rows to an item by a bare pointer, so it
 * has to be called again before that item goes. A new folder passes through setLocation(), which
 * brings settings and label into step. A change is made between keepStep(), called while the old
 * values still stand, and edited(). The host decides which controls get a row, and whether undo
 * and the altered mark apply.
 */
#include <korvane3/remixer/panels/OutputPlace.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preferences/SavePreferences.h>
#include <kit/KvEventHandler.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/DriveNumbers.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/KvPopupMenuLookAndFeel.h>
#include <widgetry/text/NameFilter.h>
#include <toolkit/TypedPath.h>

using juce::File;
using juce::String;
using juce::dontSendNotification;

static KvUserPreferences& preferences()    { return *KvUserPreferences::getInstance(); }

OutputPlace::OutputPlace (SettingsTable& table, Host h, const char* locationCaption, const char* nameCaption)
    : browseTitle (h == Host::wizard ? "Choose Location..." : "Save Location"), host (h)
{
    if (host != Host::wizard)    // there a name is taken as it is typed
        name.onEditorShow = [this]
        {
            constexpr int longest = 256;
            const auto signs = String (" !@#%^&()-_=+{}[]',.") + (host == Host::quickExport ? "" : "$;");    // which every disc takes
            // The label makes a new editor for each edit, so the filter is set whenever one
            // appears; `true` hands its ownership to that editor.
            name.getCurrentTextEditor()->setInputFilter (new NameFilter (longest, signs), true);
        };

    for (auto* field : { &location, &name })
    {
        field->setEditable (true, true);
        field->setFont (SkinSelector::getSkinInstance().getFont (12));
    }

    location.onTextChange = [this] { locationTyped(); };
    name.onTextChange = [this]
    {
        if (item != nullptr)
        {
            // keepStep() runs here, before the name changes; the function it returns runs when the
            // scope ends, after edited(). A typed " .a/b" is stored as "a-b": trimmed, the slash
            // replaced, then the point in front cut off.
            const juce::ScopeGuard step { keepStep() };

            // With a point in front the file would be hidden.
            item->outputSettings->saveName = name.getText().trim().replaceCharacter ('/', '-').trimCharactersAtStart (".");
            edited();

            if (auto* list = KvGuiManager::getInstance()->batchPanel.get())
                list->repaint();    // it has the names, too
        }
    };

    browseButton.setImages ({ "Browse_button_normal.png"_skin, "Browse_button_over.png"_skin });
    browseButton.setTooltip ("Browse...");
    browseButton.setClickingTogglesState (false);
    browseButton.onClick = browseCaption.onClick = [this] { browse(); };
    menuButton.onClick = [this] { showMenu(); };

    table.endHeading();

    // The menu button gets a row on the settings card alone, so showMenu() and what it calls can
    // count on that host.
    switch (host)
    {
        case Host::settingsCard:
            table.addRow (locationCaption, { location, { browseButton, 16 }, { menuButton, 15 } });
            table.addRow (nameCaption, { name });
            break;

        case Host::wizard:
            table.addRow ("Name", { name });
            table.addRow ("Location", { location, { browseButton, 16 } });
            break;

        case Host::quickExport:
            table.addRow ("Location", { location, { browseCaption, 75 } });
            table.addRow ("Save Name", { { name, 150 } });
    }

    show (nullptr);
}

void OutputPlace::show (KvBatchItemDS* newItem)
{
    // An item without output settings counts as none, so the other methods may use
    // item->outputSettings once item is not null.
    item = newItem != nullptr && newItem->outputSettings != nullptr ? newItem : nullptr;

    for (auto* control : std::initializer_list<juce::Component*> { &location, &name, &browseButton, &browseCaption, &menuButton })
        control->setEnabled (item != nullptr);

    // Without an item the old texts stay, greyed. No notification is sent, or filling the labels
    // would count as typing.
    if (item != nullptr)
    {
        location.setText (getOutputLocation (*item->outputSettings), dontSendNotification);
        name.setText (item->outputSettings->saveName, dontSendNotification);
    }
}

// The items of the other hosts have no "Undo", and may go before their settings.
std::function<void()> OutputPlace::keepStep() const
{
    // On the settings card item must not be null here, so callers test it first.
    return host == Host::settingsCard ? PasteRules::keepOutputOf (*item) : [] {};
}

void OutputPlace::edited()
{
    if (host == Host::settingsCard)
        KvStateManager::getInstance()->setBatchAltered (true);
}

void OutputPlace::setLocation (const String& folder)
{
    if (item == nullptr)
        return;

    const juce::ScopeGuard step { keepStep() };
    setOutputLocation (*item->outputSettings, folder);
    // With a notification the label would call locationTyped(), which leads back here.
    location.setText (folder, dontSendNotification);
    desktop::noteDriveOfResults (typedFile (folder), desktop::Drive::chosenAlone);
    edited();
}

void OutputPlace::locationTyped()
{
    const auto folder = typedFile (location.getText());
    // Text that typedFile() turns into no file is kept as it is, only trimmed.
    const auto typed = folder != File() ? folder.getFullPathName() : location.getText().trim();
    const auto before = item != nullptr ? getOutputLocation (*item->outputSettings) : String();

    const bool isKnown = typed.equalsIgnoreCase (before);

    // The location already set passes untested, whatever its case, even if its folder is gone.
    // Otherwise the first failing test ends it: where missing folders are refused, isFolderMeant()
    // is not asked about one.
    if (isKnown || ((! refusesMissingFolders || desktop::isFolder (folder)) && Utilities::isFolderMeant (folder)))
        return setLocation (typed);

    location.setText (before, dontSendNotification);

    // At this point isFolderMeant() has said no, so the old text is back without the message,
    // which is for missing folders only.
    if (! refusesMissingFolders || desktop::isFolder (folder))
        return;

    Utilities::showErrorMessageDialog (TzDialogNotification, "Please select a valid location. ");
}

void OutputPlace::rememberLocation()
{
    // The path has to be absolute before a File is made of it, as juce::File does not accept
    // relative ones.
    if (const auto folder = location.getText(); item != nullptr && File::isAbsolutePath (folder) && desktop::isFolder (File (folder)))
        preferences().setDefaultOutputLocation (folder);
}

void OutputPlace::browse()
{
    const auto current = typedFile (location.getText());
    const auto start = desktop::isFolder (current) ? current : File::getSpecialLocation (File::userHomeDirectory);

    // An empty File means that no folder was chosen, and nothing changes.
    if (const auto chosen = Utilities::chooseFolder (browseTitle, start); chosen != File())
    {
        setLocation (chosen.getFullPathName());

        if (host == Host::settingsCard)
            preferences().setDefaultOutputLocation (chosen.getFullPathName());
    }
}

void OutputPlace::applyToAll()
{
    if (location.getText().isEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, "Enter the save location to apply to all.");
    else
        KvEventHandler::getInstance()->handleEvent (Event::applyOutputLocationToAll);
}

void OutputPlace::makeDefault()
{
    if (location.getText().isEmpty())
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, "Enter the save location to save.");

    auto* defaults = preferences().getDefaultSettingsForProduct (item->productData->productType, *item);

    if (defaults == nullptr || defaults->outputSettings == nullptr)
        return;

    defaults->outputSettings->saveLocation = location.getText();
    // The facade is told once the folder is set, and saving comes last, so that it covers what the
    // facade may do to the defaults.
    KvFacadeFactory::getInstance()->getFacadeByType (defaults->productType)->defaultFolderChosen (*defaults, *item);
    savePreferences();
}

void OutputPlace::showMenu()
{
    if (item == nullptr)
        return;

    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType);
    const auto product = facade != nullptr ? facade->getNameOfDefaults (*item->productData) : item->productData->productName;
    // Declared before the menu, so that it is destroyed after it.
    KvPopupMenuLookAndFeel look;
    juce::PopupMenu menu;
    menu.setLookAndFeel (&look);

    // A popup menu returns 0 when nothing is chosen, so the numbers start at 1. The folders count
    // from 4: folders[2] is entry 6, and 6 - 4 leads back to it.
    constexpr int forAll = 1, asDefault = 2, firstFolder = 4;
    menu.addItem (forAll, "Apply this location to all current batch items");
    menu.addItem (asDefault, "Use this location as the default for " + product);
    // This is a copy, so the indices still fit after the choice even if the history has changed.
    const auto folders = preferences().getOutputLocationHistory();

    if (! folders.isEmpty())
        menu.addSeparator();

    for (int i = 0; i < folders.size(); ++i)
        menu.addItem (firstFolder + i, folders[i]);

    const int chosen = menuButton.show (menu);

    // show() may have taken the item away while the menu was open.
    if (chosen == 0 || item == nullptr)
        return;

    if (chosen == forAll)
        applyToAll();
    else if (chosen == asDefault)
        makeDefault();
    else
    {
        setLocation (folders[chosen - firstFolder]);
        preferences().setDefaultOutputLocation (folders[chosen - firstFolder]);
    }
}
