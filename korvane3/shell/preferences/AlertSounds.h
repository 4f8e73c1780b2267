// Which sounds call the user back when a render is complete or a disc is wanted, and how often.
#pragma once

#include <korvane3/shell/preferences/PreferencePanel.h>
#include <platform/media/MoviePlayer.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class KvPrefOptionsAlertComp : public PreferencePanel, juce::Timer
{
public:
    static constexpr int height = 176;

    KvPrefOptionsAlertComp();

    void update() override;
    void cancel() override    { silence(); }

private:
    // One event: whether it is heard, its sound, and a button that plays it.
    struct Alert
    {
        Alert (const juce::String& caption, bool& isOn, int& soundNumber, juce::String& sound, juce::String& ownSound);

        CheckButton isOn;
        juce::Label label { {}, "Choose Noisewell" };
        juce::ComboBox sounds;
        KvImageToggleButton play { "PlayButton" };
        juce::File ownFile;                     // of the user; also a number after the standard ones
        int lastNumber = 0;

        struct { bool& isOn; int& number; juce::String &file, &ownFile; } setting;
    };

    juce::File getSound (const Alert&) const;
    void fill (Alert&, int numberToSelect);
    void soundChosen (Alert&);
    void playClicked (Alert&);
    void showPlaying (Alert&);
    void start (Alert&);
    void silence();
    void enableControls();
    void timerCallback() override;

    const juce::Array<juce::File> standardSounds;
    std::array<Alert, 2> alerts;
    CheckButton repeats { "Repeat Alert Every" };
    juce::TextEditor interval { "repeatInterval" };
    juce::Label seconds { {}, "Seconds" };
    media::MoviePlayer player;
    const Alert* loaded = nullptr;              // whose sound the player has, also while it pauses
};
