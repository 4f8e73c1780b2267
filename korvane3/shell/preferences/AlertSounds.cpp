/*
 * Runs the preferences panel for alert sounds: two events, each with a switch, a list of sounds
 * and a play button, and a common repeat interval. The controls hold the user's choices until
 * update() writes them to the preferences. One player serves both alerts, and loaded points to the
 * alert whose sound is in it, or is null. start() and silence() change player, buttons and timer
 * together, so other code should go through them.
 */
#include <korvane3/shell/preferences/AlertSounds.h>
#include <kit/ProgramFolders.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;

// Their numbers are kept with the settings, so the order must not change.
static juce::Array<File> findStandardSounds()
{
    const auto folder = Utilities::getCurrentWorkingDirectory().getChildFile ("Alert_sfx");
    juce::Array<File> sounds;

    for (const auto* pattern : { "*.ogg", "*.aiff", "*.wav" })
    {
        auto found = folder.findChildFiles (File::findFiles, true, pattern);
        // A search of a folder promises no order, so each group is sorted. With 2 ogg, 1 aiff and
        // 3 wav files, the numbers are 1 to 2, 3, and 4 to 6.
        found.sort();
        sounds.addArray (found);
    }

    return sounds;
}

// Takes the settings by reference, but only reads them here; update() writes through them later.
KvPrefOptionsAlertComp::Alert::Alert (const String& caption, bool& on, int& number, String& file, String& own)
    : isOn (caption), ownFile (KvUserPreferences::findAlertSound (own)), setting { on, number, file, own }
{
    isOn.setToggleState (on, juce::dontSendNotification);
    play.setImages ({ "Play_normal.png"_skin, "Play_over.png"_skin }, { "Pause_normal.png"_skin, "Pause_over.png"_skin });
    play.setTooltip ("Play");
    // The button switches itself before onClick runs, so playClicked() reads the state that the
    // user wants.
    play.setClickingTogglesState (true);
}

KvPrefOptionsAlertComp::KvPrefOptionsAlertComp()
    : PreferencePanel (height),
      standardSounds (findStandardSounds()),
      alerts { Alert { "On Render Complete", preferences().alertOnRenderComplete, preferences().currentRCAlertFileIndex,
                       preferences().currentRCAlertFileName, preferences().userSelectedRCAlertFile },
               Alert { "On Insert Disc Notification", preferences().alertOnInsertDisc, preferences().currentIDAlertFileIndex,
                       preferences().currentIDAlertFileName, preferences().userSelectedIDAlertFile } }
{
    auto& skin = SkinSelector::getSkinInstance();
    addGroup ("Alert me by Playing Noisewell on the following events", 14, 138);
    int y = 30;

    const auto prepare = [&] (juce::Label& label)
    {
        label.setFont (skin.getFont (13));
        label.setColour (juce::Label::textColourId, skin.getDialogboxTextColour());
        addAndMakeVisible (label);
    };

    for (auto& alert : alerts)
    {
        alert.isOn.onClick = [this, &alert]
        {
            // Switching off one alert doesn't interrupt the sound of the other.
            if (! alert.isOn.getToggleState() && loaded == &alert)
                silence();

            enableControls();
        };
        alert.sounds.onChange = [this, &alert] { soundChosen (alert); };
        alert.play.onClick = [this, &alert] { playClicked (alert); };
        fill (alert, alert.setting.number);

        prepare (alert.label);
        alert.isOn.setBounds (indent, y + boxInset, 250, 22 - boxInset);
        alert.label.setBounds (96, y + 18, 104, 20);
        alert.sounds.setBounds (200, y + 20, 140, 15);
        alert.play.setBounds (350, y + 18, 30, 20);

        for (Component* control : std::initializer_list<Component*> { &alert.isOn, &alert.sounds, &alert.play })
            addAndMakeVisible (*control);

        y += 46;
    }

    repeats.setToggleState (preferences().shouldRepeatAlert, juce::dontSendNotification);
    repeats.onClick = [this] { enableControls(); };
    repeats.setBounds (indent, 130 + boxInset, 132, 22 - boxInset);
    addAndMakeVisible (repeats);

    interval.setInputRestrictions (4, "0123456789");
    interval.setFont (skin.getFont (12));
    interval.setText (String (preferences().repeatAlertIntervalInSeconds), false);
    interval.setIndents (4, 2);
    interval.setBounds (repeats.getRight(), 131, 32, 18);
    // An empty field or 0 reads as 0 and becomes 1, so the interval is at least a second.
    interval.onFocusLost = [this] { interval.setText (String (juce::jmax (1, interval.getText().getIntValue())), false); };
    // Both keys only move the focus away, and the correction above follows from that.
    interval.onReturnKey = interval.onEscapeKey = [this] { interval.moveKeyboardFocusToSibling (true); };
    addAndMakeVisible (interval);

    prepare (seconds);
    seconds.setBounds (interval.getRight() + 2, 130, 80, 22);

    // Tab takes them as they belong together, not by their upper edges.
    for (int i = 0; i < getNumChildComponents(); ++i)
        getChildComponent (i)->setExplicitFocusOrder (i + 1);

    enableControls();
}

void KvPrefOptionsAlertComp::enableControls()
{
    for (auto& alert : alerts)
    {
        const bool on = alert.isOn.getToggleState();
        alert.sounds.setEnabled (on);
        // A sound whose file is gone can still be listed, but not played.
        alert.play.setEnabled (on && getSound (alert).existsAsFile());
    }

    interval.setEnabled (repeats.getToggleState());
}

//---- The lists of sounds: the standard ones, the user's own, and a way to choose that

File KvPrefOptionsAlertComp::getSound (const Alert& alert) const
{
    // Item numbers begin at 1, as 0 means that nothing is selected. With 6 standard sounds, 1 to 6
    // are these, 7 is the user's own, and 0 or the entry for choosing gives an empty File.
    const int index = alert.sounds.getSelectedId() - 1;
    return juce::isPositiveAndBelow (index, standardSounds.size()) ? standardSounds[index]
         : index == standardSounds.size() ? alert.ownFile : File();
}

// Has to stay above the number of each sound, which holds for fewer than 9999 standard sounds.
static constexpr int chooseFile = 10000;

void KvPrefOptionsAlertComp::fill (Alert& alert, int number)
{
    alert.sounds.clear (juce::dontSendNotification);

    for (const auto& sound : standardSounds)
        alert.sounds.addItem (sound.getFileNameWithoutExtension(), alert.sounds.getNumItems() + 1);

    // An own file that is also a standard sound gets no second entry.
    const int standard = standardSounds.indexOf (alert.ownFile);

    if (alert.ownFile != File() && standard < 0)
        alert.sounds.addItem (alert.ownFile.getFileNameWithoutExtension(), standardSounds.size() + 1);

    // The kept number may have lost its entry: 7 with 6 standard sounds and no own file falls back
    // to 1. If the own file is a standard sound, that one is taken, and an empty list gives 0.
    if (alert.sounds.indexOfItemId (number) < 0)
        number = alert.sounds.getNumItems() > 0 ? juce::jmax (0, standard) + 1 : 0;

    // Added only after the number is settled; before, it would count as an item, and an empty list
    // would not be noticed.
    alert.sounds.addSeparator();
    alert.sounds.addItem ("Choose File...", chooseFile);
    alert.sounds.setSelectedId (number, juce::dontSendNotification);
    alert.lastNumber = number;
}

// An empty file: cancelled.
static File askForSound()
{
    for (;;)
    {
        const auto file = Utilities::chooseFileToOpen ("Select a file to Open..", "*.aiff;*.ogg;*.wav");

        if (file == File() || file.hasFileExtension ("wav;aiff;ogg"))
            return file;

        Utilities::showErrorMessageDialog (TzDialogNotification, "You can select only an ogg, aiff or wav file!!!");
    }
}

void KvPrefOptionsAlertComp::soundChosen (Alert& alert)
{
    silence();

    if (alert.sounds.getSelectedId() == chooseFile)
    {
        const auto file = askForSound();

        // The list already shows "Choose File...", so it is put back to the last sound, without a
        // message that would call this again.
        if (file == File())
            return alert.sounds.setSelectedId (alert.lastNumber, juce::dontSendNotification);

        const int standard = standardSounds.indexOf (file);

        if (standard < 0)
            alert.ownFile = file;

        // With 6 standard sounds, a foreign file gets 7. Picking the third standard one gives 2 +
        // 1 = 3 and leaves the own file as it was.
        fill (alert, (standard < 0 ? standardSounds.size() : standard) + 1);
    }

    alert.lastNumber = alert.sounds.getSelectedId();
    enableControls();
    start (alert);
}

//---- Listening to them

void KvPrefOptionsAlertComp::playClicked (Alert& alert)
{
    // A press on an alert that isn't loaded loads its sound first. On the loaded one it only plays
    // or stops what the player holds.
    if (alert.play.getToggleState() && loaded != &alert)
        return start (alert);

    alert.play.getToggleState() ? player.play() : player.stop();
    showPlaying (alert);
}

void KvPrefOptionsAlertComp::showPlaying (Alert& alert)
{
    alert.play.setTooltip (alert.play.getToggleState() ? "Pause" : "Play");
    // The timer is needed only while something plays, to notice the end.
    alert.play.getToggleState() ? startTimer (100) : stopTimer();
}

void KvPrefOptionsAlertComp::start (Alert& alert)
{
    // Comes before the attempt to load, so a failure leaves both buttons off and loaded null.
    silence();

    if (const auto file = getSound (alert); ! file.existsAsFile() || ! player.loadMovie (file))
        return;

    player.setLooping (false);
    player.play();
    loaded = &alert;
    alert.play.setToggleState (true, juce::dontSendNotification);
    showPlaying (alert);
}

void KvPrefOptionsAlertComp::silence()
{
    stopTimer();
    player.closeMovie();
    loaded = nullptr;

    // Not only the loaded alert is reset: a button just clicked has switched itself on, even if
    // start() then finds no file.
    for (auto& alert : alerts)
    {
        alert.play.setToggleState (false, juce::dontSendNotification);
        alert.play.setTooltip ("Play");
    }
}

void KvPrefOptionsAlertComp::timerCallback()
{
    // Closes the sound at its end, so the next press loads it again from the beginning.
    if (player.getPosition() >= player.getMovieDuration())
        silence();
}

void KvPrefOptionsAlertComp::update()
{
    silence();

    for (auto& alert : alerts)
    {
        alert.setting.isOn = alert.isOn.getToggleState();

        // If the sound folder yields nothing, an own file would be number 1 here. The kept number
        // is left alone, so it still fits once the sounds are back.
        if (! standardSounds.isEmpty())    // the numbers count from them
            alert.setting.number = alert.sounds.getSelectedId();

        alert.setting.file = getSound (alert).getFullPathName();
        alert.setting.ownFile = alert.ownFile.getFullPathName();
    }

    preferences().shouldRepeatAlert = repeats.getToggleState();
    // Limited again, as the field may still have the focus and hold an uncorrected text.
    preferences().repeatAlertIntervalInSeconds = juce::jmax (1, interval.getText().getIntValue());
}
