/*
 * Turns clicks on a row of buttons into messages for onMessage, and lays those buttons out from
 * the right edge. The constructor registers them in tools, whose order and group bits then drive
 * enabling, layout and separators alike. The buttons do not toggle themselves: their lit state
 * comes from the setters, which send nothing. The box button and the formatter choice differ in
 * that a click changes their state here first and sends the message after. The formatter choice is
 * read from the preferences at the start and goes back there only through storeFormatterChoice().
 */
#include <korvane3/products/type/format/TextToolBar.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/remixer/tools/ToolBarSeparator.h>

using juce::dontSendNotification;

// This also marks the start of a section: paint() draws a separator only before a tool whose gap
// is exactly this wide.
static constexpr int betweenGroups = 12;

static GeneralPreferences& preferences()    { return KvUserPreferences::getInstance()->general(); }

TextToolBar::TextToolBar() : Component ("Text Tool Bar"), formatterOption (preferences().formatTextOption)
{
    // The order of these calls is the order on screen from left to right. The first tool of a
    // section carries the wide gap.
    addTool (leftButton, justificationGroup, " Left Align \n Ctrl + Shift + L\n", "left_align_nor.png"_skin, "left_align_over.png"_skin);
    addTool (centerButton, justificationGroup, " Center Align \n Ctrl + Shift + C\n", "center_align_nor.png"_skin,
             "center_align_over.png"_skin);
    addTool (rightButton, justificationGroup, " Right Align \n Ctrl + Shift + R\n", "right_align_nor.png"_skin,
             "right_align_over.png"_skin);
    addTool (editModeButton, editModeGroup, "Edit Text", "multiline_nor.png"_skin, "multiline_over.png"_skin, betweenGroups);
    addTool (moreOptionsButton, glyphsGroup, "All Glyphs", "more_options_nor.png"_skin, "more_options_over.png"_skin);
    // The tip is empty here because SetBBoxVisibilityState() at the end of the constructor sets
    // the one that fits the state.
    addTool (bboxButton, boxGroup, "", "ShowBox_nor.png"_skin, "ShowBox_over.png"_skin, betweenGroups);
    addTool (resetButton, resetGroup, "Reset Bounding Box", "ResetBox_Nor.png"_skin, "ResetBox_Over.png"_skin);
    add (formatTextButton, formatterGroup, 96, betweenGroups);
    add (popupButton, formatterGroup, 15, 4);

    // onMessage is looked up at the click, not now, so it can be assigned after the bar is built.
    const auto sends = [this] (TextToolBarMsgTypes type)
    {
        return [this, type] { juce::NullCheckedInvocation::invoke (onMessage, type); };
    };

    leftButton.onClick = sends (alignLeft);
    centerButton.onClick = sends (alignCentre);
    rightButton.onClick = sends (alignRight);
    moreOptionsButton.onClick = sends (showGlyphs);
    resetButton.onClick = sends (resetBox);
    // The state is read but not flipped: the button stays as it is until SetTextEditMode() is
    // called. The lambda copies sends, since the local one ends with the constructor.
    editModeButton.onClick = [this, sends] { sends (editModeButton.getToggleState() ? leaveText : editText)(); };
    // The state flips before the message goes out, so a receiver that asks ShouldBBoxVisible()
    // gets the new answer.
    bboxButton.onClick = [this, sends] { SetBBoxVisibilityState (! ShouldBBoxVisible()); sends (toggleBox)(); };
    formatTextButton.justification = juce::Justification::centred;
    formatTextButton.onClick = [this] { showFormatter (! showsFormatter(), formatterOption); };
    popupButton.onClick = [this] { showMenu(); };

    popupButton.setImages ({ "batch_arrow_normal.png"_skin, "batch_arrow_over.png"_skin, "batch_arrow_down.png"_skin });
    formatterIndicator.setImages ({ "Panel_Close.png"_skin }, { "Panel_Open.png"_skin });
    formatterIndicator.setToggleState (preferences().showFormatText, dontSendNotification);
    // The indicator lies on top of the format button and lets clicks through to it. It holds the
    // open state that showsFormatter() reads.
    formatterIndicator.setInterceptsMouseClicks (false, false);
    formatterIndicator.setWantsKeyboardFocus (false);
    formatterIndicator.setBounds (6, 7, 7, 8);
    formatTextButton.addAndMakeVisible (formatterIndicator);

    SetJustification (juce::Justification::left);
    SetBBoxVisibilityState (true);
}

// The keyboard stays with the text.
void TextToolBar::add (juce::Button& button, Groups group, int width, int gapBefore)
{
    button.setClickingTogglesState (false);
    button.setWantsKeyboardFocus (false);
    button.setMouseClickGrabsKeyboardFocus (false);
    // A button starts hidden, and resized() shows it if its group is required.
    addChildComponent (button);
    tools.push_back ({ button, group, width, gapBefore });
}

void TextToolBar::addTool (KvImageToggleButton& button, Groups group, const char* tip, SkinImage normal, SkinImage lit, int gapBefore)
{
    // The lit picture serves twice: under the mouse and for the toggled state.
    button.setImages ({ normal.in ("TzFonts"), lit.in ("TzFonts") }, { lit.in ("TzFonts") });
    button.setTooltip (tip);
    add (button, group, 23, gapBefore);
}

// The groups are bits that can be combined: justificationGroup | boxGroup is 33 and reaches four
// buttons.
void TextToolBar::ChangeEnablement (int groups, bool enabled)
{
    for (auto& tool : tools)
        if ((tool.group & groups) != 0)
            tool.button.setEnabled (enabled);
}

// Flags are tested rather than compared, so a justification that also holds a vertical part still
// works. Left is the fallback: it lights up for whatever is neither centred nor right.
void TextToolBar::SetJustification (juce::Justification chosen)
{
    centerButton.setToggleState (chosen.testFlags (juce::Justification::horizontallyCentred), dontSendNotification);
    rightButton.setToggleState (chosen.testFlags (juce::Justification::right), dontSendNotification);
    leftButton.setToggleState (! centerButton.getToggleState() && ! rightButton.getToggleState(), dontSendNotification);
}

void TextToolBar::SetBBoxVisibilityState (bool visible)
{
    bboxButton.setToggleState (visible, dontSendNotification);
    bboxButton.setTooltip (visible ? "Hide Bounding Box\n (Ctrl + Shift + H)" : "Show Bounding Box\n  (Ctrl + Shift + H)");
}

// Both parts of the choice are stored before the message goes out, so the ShouldShow methods
// already give the new answer. Hiding keeps the option, and the next click opens the same kind
// again. An option other than showBar counts as the panel.
void TextToolBar::showFormatter (bool shown, int option)
{
    formatterOption = option;
    formatterIndicator.setToggleState (shown, dontSendNotification);
    juce::NullCheckedInvocation::invoke (onMessage, ! shown ? hideFormatter : option == showBar ? showBar : showPanel);
}

// A formatter whose button group is not required is stored as not shown, whatever the indicator
// holds.
void TextToolBar::storeFormatterChoice() const
{
    preferences().formatTextOption = formatterOption;
    preferences().showFormatText = showsFormatter();
}

// The message numbers double as item ids, so a chosen id can go straight into showFormatter().
// Zero must stay unused among them, as the menu returns it when it is dismissed.
void TextToolBar::showMenu()
{
    juce::PopupMenu menu;
    menu.addItem (showBar, "Show as Toolbar", true, ShouldShowToolBarFormatter());
    menu.addItem (showPanel, "Show as Panel", true, ShouldShowTextFromatter());
    menu.addSeparator();
    menu.addItem (resetAttributes, "Reset all attributes");

    // The answer comes later, when the bar may be gone, hence the SafePointer. Choosing a kind
    // shows the formatter even if it was hidden.
    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (popupButton), [bar = SafePointer (this)] (int chosen)
    {
        if (bar != nullptr && chosen == resetAttributes)
            juce::NullCheckedInvocation::invoke (bar->onMessage, resetAttributes);
        else if (bar != nullptr && chosen != 0)
            bar->showFormatter (true, chosen);
    });
}

void TextToolBar::resized()
{
    auto area = getLocalBounds().withTrimmedRight (4);

    // Going backwards keeps the last tool at the right edge, and tools that are not required leave
    // no hole. At a width of 400 the arrow takes 381 to 396, the format button 281 to 377 and the
    // reset button 246 to 269.
    for (auto tool = tools.rbegin(); tool != tools.rend(); ++tool)
    {
        tool->button.setVisible ((requiredButtons & tool->group) != 0);

        if (tool->button.isVisible())
        {
            tool->button.setBounds (area.removeFromRight (tool->width).withSizeKeepingCentre (tool->width, std::min (tool->width, 21)));
            area.removeFromRight (tool->gapBefore);
        }
    }
}

void TextToolBar::paint (juce::Graphics& g)
{
    // The order of the conditions matters: a hidden tool must not use up isFirst, while the first
    // visible one must, whatever its gap, since nothing lies left of it to be separated. For a
    // button at 281 the line is drawn at 274, inside the gap from 269 to 281.
    for (bool isFirst = true; auto& tool : tools)
        if (tool.button.isVisible() && ! std::exchange (isFirst, false) && tool.gapBefore == betweenGroups)
            drawSeparator (g, *this, tool.button.getX() - betweenGroups / 2 - 1);
}
