// The buttons above the canvas of a text. It does nothing itself: the player carries out what it asks for, and sets it back.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/buttons/WordButton.h>

// Shows the state of a text's alignment, box, typing mode and formatter as buttons, and reports
// clicks through onMessage. The owner calls the setters to bring the buttons in line with the
// text, and asks the ShouldShow methods which formatter to display. Those two combine the required
// groups, the indicator and formatterOption, so at most one of them is true.
class TextToolBar : public juce::Component
{
public:
    static constexpr int usualHeight = 25;

    enum TextToolBarMsgTypes
    {
        // These values are also menu ids, and showPanel (8) or showBar (10) is what the
        // preferences keep. An entry inserted before showPanel would change the meaning of a
        // stored choice.
        resetBox = 1, alignLeft, alignRight, alignCentre, editText, leaveText, showGlyphs, showPanel, showBar = 10, resetAttributes = 12,
            hideFormatter, toggleBox
    };

    // Each group is one bit and allGroups is their sum, so a new group takes 64 and raises
    // allGroups to 127.
    enum Groups { justificationGroup = 1, editModeGroup = 2, glyphsGroup = 4, resetGroup = 8, formatterGroup = 16, boxGroup = 32,
                  allGroups = 63 };

    TextToolBar();

    std::function<void (TextToolBarMsgTypes)> onMessage;

    // These tell nobody.
    void SetRequiredToolbarButtons (int groups)    { requiredButtons = groups; resized(); }
    void ChangeEnablement (int groups, bool enabled);
    void SetJustification (juce::Justification);
    void SetTextEditMode (bool isTyping)           { editModeButton.setToggleState (isTyping, juce::dontSendNotification); }
    void SetBBoxVisibilityState (bool);

    bool ShouldBBoxVisible() const                 { return bboxButton.getToggleState(); }
    bool ShouldShowTextFromatter() const           { return showsFormatter() && formatterOption != showBar; }
    bool ShouldShowToolBarFormatter() const        { return showsFormatter() && formatterOption == showBar; }

    void storeFormatterChoice() const;             // in the preferences: the next start begins with it

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    // While its group is not required the formatter counts as hidden, but the indicator keeps its
    // state for when the group returns.
    bool showsFormatter() const
    {
        return (requiredButtons & formatterGroup) != 0 && formatterIndicator.getToggleState();
    }

    void showFormatter (bool shown, int option);
    void showMenu();
    void add (juce::Button&, Groups, int width, int gapBefore = 2);
    void addTool (KvImageToggleButton&, Groups, const char* tip, SkinImage normal, SkinImage lit, int gapBefore = 2);

    struct Tool
    {
        // Refers to a member of the bar, which owns the button.
        juce::Button& button;
        Groups group;
        int width, gapBefore;
    };

    KvImageToggleButton leftButton { "Left Justification" }, centerButton { "Center Justification" }, rightButton { "Right Justification" },
                        editModeButton { "Text Edit Mode" }, moreOptionsButton { "More Options" }, bboxButton { "Hide Bounding Box" },
                        resetButton { "Reset Btn" },
                        formatterIndicator { "Show TextFormatter" }, popupButton { "Popup" };
    WordButton formatTextButton { "Format Text", true };
    std::vector<Tool> tools;
    int requiredButtons = allGroups, formatterOption;
};
