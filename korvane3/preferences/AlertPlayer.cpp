#include <korvane3/preferences/AlertPlayer.h>
#include <korvane3/preferences/KvUserPreferences.h>

AlertPlayer::AlertPlayer (AlertType type)
{
    const auto& preferences = KvUserPreferences::getInstance()->general();
    const bool isOn = type == kRenderCompleteAlert ? preferences.alertOnRenderComplete : preferences.alertOnInsertDisc;
    const auto file = KvUserPreferences::findAlertSound (type == kRenderCompleteAlert ? preferences.currentRCAlertFileName
                                                                                      : preferences.currentIDAlertFileName);

    if (! isOn || ! file.existsAsFile() || ! sound.loadMovie (file))
        return;

    sound.setLooping (false);
    sound.play();

    if (preferences.shouldRepeatAlert)
        startTimer (((int) sound.getMovieDuration() + juce::jlimit (1, 9999, preferences.repeatAlertIntervalInSeconds)) * 1000);
}

void AlertPlayer::timerCallback()
{
    sound.goToStart();
    sound.play();
}
