/*
 * Picks the sound and starts it in the constructor; a timer then restarts it until the object
 * goes.
 */
#include <korvane3/preferences/AlertPlayer.h>
#include <korvane3/preferences/KvUserPreferences.h>

AlertPlayer::AlertPlayer (AlertType type)
{
    const auto& preferences = KvUserPreferences::getInstance()->general();
    const bool isOn = type == kRenderCompleteAlert ? preferences.alertOnRenderComplete : preferences.alertOnInsertDisc;
    const auto& chosen = type == kRenderCompleteAlert ? preferences.currentRCAlertFileName : preferences.currentIDAlertFileName;
    auto file = KvUserPreferences::findAlertSound (chosen);

    // The replacement is for a named file that is missing, not for an empty choice.
    if (chosen.isNotEmpty() && ! file.existsAsFile())    // on a stick, perhaps
        file = juce::File (KvUserPreferences::alertSound (type == kRenderCompleteAlert ? "Alert.ogg" : "Chord.ogg"));

    if (! isOn || ! file.existsAsFile() || ! sound.loadMovie (file))
        return;

    sound.setLooping (false);
    sound.play();

    // The interval follows the sound: 4.6 s and 30 give 34000 ms. Its minimum of 1 covers the
    // fraction that the cast cuts off.
    if (preferences.shouldRepeatAlert)
        startTimer (((int) sound.getMovieDuration() + juce::jlimit (1, 9999, preferences.repeatAlertIntervalInSeconds)) * 1000);
}

void AlertPlayer::timerCallback()
{
    sound.goToStart();
    sound.play();
}
