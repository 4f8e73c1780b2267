// A page that takes the place of the settings tabs while the user works on one effect. With the switch at its foot on, all that he tries
// shows on the canvas at once; with the switch off, the effect changes only with "Apply". What the canvas shows stays however the page is
// left: only "Cancel" takes it back.
#pragma once

#include <korvane3/editor/library/PanelFoot.h>
#include <widgetry/buttons/KvImageButton.h>

class EffectPage : public juce::Component
{
public:
    explicit EffectPage (const juce::String& applyCaption = "Apply");

    static constexpr auto applyTip = "Keeps what you chose. OK in the batch panel keeps what the text shows.";

    // Ends the visit without a word to `onFinished`, with the effect as it is shown. It must stay until then.
    virtual void ResetBatchItemData() = 0;

    void finish (bool applies);                         // as by one of its buttons

    std::function<void()> onEffectChanged;              // it may have other attributes now: its rows and the canvas are out of date
    std::function<void (bool isApplied)> onFinished;    // by a button; may delete the page
    std::function<bool()> undoVisit;                    // for "Cancel", after work of the user's; false: the page takes it back itself

    void paint (juce::Graphics&) override;

protected:
    // For panels that have no tabs. `begin` opens the visit.
    static void runInWindow (EffectPage*, const juce::String& title, std::function<void()> onChange, const std::function<void()>& begin);

    virtual bool Apply() = 0;                           // false: it could not be, which the user was told
    virtual void Cancel() = 0;                          // the effect is again what it was before the visit
    virtual bool keep() = 0;                            // ends the visit; false: nothing had been applied
    virtual bool isWorkedOn() const                     { return false; }     // not only by a choice among presets
    virtual bool& getPreviewSwitch();                   // where the switch is remembered
    virtual void switched()                             { showsAtOnce() ? (void) Apply() : Cancel(); }    // by the user

    bool showsAtOnce() const                            { return bottomBar.GetToggleState(); }
    void refreshSwitch()                                { bottomBar.SetToggleState (getPreviewSwitch()); }
    void tellEffectChanged() const                      { juce::NullCheckedInvocation::invoke (onEffectChanged); }
    juce::Rectangle<int> placeButtons();                // what is left above them

private:
    KvImageButton applyButton, cancelButton { "Cancel" };
    SettingsBottomComp bottomBar;
    int contentHeight = 0;
};
