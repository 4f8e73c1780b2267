/*
 * Keeps the box in step with the presets of one type in PresetsDB. What the panel tells comes in
 * by setPreset(), which decides between a preset's name and "Custom" and calls no one back. What
 * the user does ends in tellName(), which shows the name unchecked and calls onNameChange. A
 * change in the database runs setPreset() again with the name kept in nameOfItem. Modal menus and
 * dialogs can outlast the panel, so choose(), save() and deletePreset() hold a SafePointer across
 * them.
 */
#include <kit/presets/PresetChooser.h>
#include <kit/presets/SavePresetDialog.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/KvPopupMenuLookAndFeel.h>

using juce::String;

PresetChooser::PresetChooser (const String& presetType) : type (presetType), box (presetType + " Presets", custom),
    menuButton (presetType + " Preset Menu", "Presets")
{
    menuButton.onClick = [this] { showMenu(); };
    box.onClick = [this] { choose(); };
    addAndMakeVisible (box);
    addAndMakeVisible (menuButton);
    PresetsDB::changes().addChangeListener (this);
}

PresetChooser::~PresetChooser()    { PresetsDB::changes().removeChangeListener (this); }

void PresetChooser::resized()
{
    auto area = getLocalBounds();
    menuButton.setBounds (area.removeFromRight (15).withSizeKeepingCentre (15, 15));
    box.setBounds (area.withTrimmedRight (5));
}

void PresetChooser::setPreset (const String& name)
{
    // Kept even if the box falls back to "Custom", since a later change in the database can make
    // the name fit again.
    nameOfItem = name;

    if (ownEntries.contains (name) || name == custom)
        return box.setCurrentText (name);

    const auto presets = PresetsDB::getPresetRecord (type);
    const auto hasValues = [this] (const PresetsData& p) { return isShown == nullptr || isShown (p.presetValue); };
    // A preset of the program fits by its name alone; one of the user's must have the panel's
    // values too, unless there is no isShown to ask.
    const auto isNamed = [&] (const PresetsData& p) { return p.presetName == name && (p.presetSource == 0 || hasValues (p)); };
    // Stands in when the name finds nothing: a preset of the user's with the values that the panel
    // has. Without isShown the stored strings are compared, and without getValue either, nothing
    // fits.
    const auto isRenamed = [&] (const PresetsData& p)
    {
        return p.presetSource == 1 && (isShown != nullptr ? hasValues (p) : getValue != nullptr && p.presetValue == getValue());
    };
    auto found = std::find_if (presets.begin(), presets.end(), isNamed);
    found = found != presets.end() || name.isEmpty() ? found : std::find_if (presets.begin(), presets.end(), isRenamed);
    box.setCurrentText (found != presets.end() ? found->presetName : String (custom));
}

// In the preferences, perhaps.
void PresetChooser::changeListenerCallback (juce::ChangeBroadcaster*)
{
    // The copy keeps setPreset() from getting a reference to the very field that it assigns.
    if (isEnabled())
        setPreset (String (nameOfItem));
}

// The callback comes last because the panel may delete the chooser in it.
void PresetChooser::tellName (const String& name)
{
    nameOfItem = name;
    box.setCurrentText (name);

    if (onNameChange != nullptr)
        onNameChange();
}

// The canvases that come with the program: squares, paper, video, and paper again
static bool endsGroup (const PresetsData& preset)
{
    static const juce::StringArray last { "Default", "A6 - Paper", "PAL DV", "Tabloid" };
    return preset.presetSource == 0 && last.contains (preset.presetName);
}

void PresetChooser::choose()
{
    auto entries = PresetsDB::getPresetRecord (type);
    KvPopupMenuLookAndFeel look;
    juce::PopupMenu menu;
    menu.setLookAndFeel (&look);

    // Ids count from 1, as 0 means that the menu was dismissed. Separators take none, so id n
    // belongs to entries[n - 1], and whatever is added here needs its entry at the same place.
    auto add = [&, id = 0] (const String& name) mutable { menu.addItem (++id, name, true, name == getPreset()); };
    bool hasOwn = false;

    for (const auto& preset : entries)
    {
        // exchange() returns the old flag while setting it, so the separator comes only before the
        // first of the user's presets.
        if (preset.presetSource == 1 && ! std::exchange (hasOwn, true))
            menu.addSeparator();

        add (preset.presetName);

        if (endsGroup (preset))
            menu.addSeparator();
    }

    auto others = ownEntries;

    if (offersCustom || getPreset() == custom)
        others.add (custom);

    for (const auto& name : others)
    {
        menu.addSeparator();
        add (name);
        // After five presets the first of these has id 6 and must become entries[5].
        entries.push_back ({ type, {}, name });
    }

    const juce::Component::SafePointer<PresetChooser> alive (this);
    const int chosen = menu.showAt (&box);

    if (alive == nullptr || chosen == 0)
        return;

    // A stored preset goes to onChoose even if it is shown already, but a bare entry doesn't.
    // `entries` is local, so the name stays valid whatever onChoose does to the panel; the chooser
    // itself has to be checked again.
    if (const auto& entry = entries[(std::size_t) chosen - 1];
        (entry.isStored() || entry.presetName != getPreset()) && (onChoose == nullptr || onChoose (entry)) && alive != nullptr)
        tellName (entry.presetName);
}

void PresetChooser::showMenu()
{
    // Id 1 saves; from 2 on the ids follow the order of `users`, so 4 deletes users[2].
    constexpr int saving = 1, firstDeleted = 2;
    std::vector<PresetsData> users;
    KvPopupMenuLookAndFeel look;
    juce::PopupMenu menu, deleting;
    menu.setLookAndFeel (&look);

    for (const auto& preset : PresetsDB::getPresetRecord (type))
        if (preset.presetSource == 1)
        {
            deleting.addItem (firstDeleted + (int) users.size(), preset.presetName);
            users.push_back (preset);
        }

    menu.addItem (saving, "Save " + menuWord + "...");
    menu.addSubMenu ("Delete " + menuWord + "...", deleting, ! users.empty());

    const int chosen = menuButton.show (menu);

    if (chosen == saving)
        save();
    else if (chosen >= firstDeleted)
        deletePreset (users[(size_t) (chosen - firstDeleted)]);
}

void PresetChooser::save()
{
    const juce::Component::SafePointer<PresetChooser> alive (this);
    const auto value = getValue();    // the item may be left while the user types the name
    SavePresetDialog dialog (type, getProposedName());

    if (dialog.run() != 1 || alive == nullptr)
        return;

    const PresetsData preset { type, value, dialog.getPresetName() };

    // On failure the box keeps its old name, and neither callback is called.
    if (! PresetsDB::addPresetRecord (preset))
        return (void) Utilities::showErrorMessageDialog (TzDialogNotification, "The preset could not be saved.");

    tellName (preset.presetName);

    if (alive != nullptr)
        juce::NullCheckedInvocation::invoke (onSaved);
}

// `preset` lies in a vector of showMenu(), so it stays valid even if the chooser goes while the
// question is open.
void PresetChooser::deletePreset (const PresetsData& preset)
{
    const juce::Component::SafePointer<PresetChooser> alive (this);

    if (Utilities::showErrorMessageDialog (TzDialogConfirmation, "Are you sure you want to delete Preset '" + preset.presetName + "'?",
                                           Utilities::kButtonsYesNo) != 1
         || alive == nullptr)
        return;

    if (! PresetsDB::deletePresetRecord (preset))
        Utilities::showErrorMessageDialog (TzDialogNotification, "The preset could not be deleted.");
    else if (getPreset() == preset.presetName)
        tellName (custom);
}
