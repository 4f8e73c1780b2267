// Asks for the disc of the sound effects with which items of the batch list are rendered.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/dialogs/DialogContent.h>

class NwxNotifyComp : public DialogContent
{
public:
    enum Answer { cancel, discIsIn, skipSound, skipAllSounds };

    static constexpr int width = 390, height = 145;
    NwxNotifyComp (const juce::String& message, const juce::String& volumeName);

    bool GetCheckButtonState() const    { return ! dontAskAgain.getToggleState(); }    // the user wants to be asked for this volume

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    const juce::String message;
    juce::ToggleButton dontAskAgain;
    KvToolTipBtn aboutVolume { "NWX Insert Disc" }, aboutNotice { "Skip Notification" };
};
