/*
 * Keeps check boxes tied to bool settings, paints the framed groups, and steers the keyboard among
 * the boxes. A setting is read once, when its box is added, and written only by updateSwitches();
 * in between the box alone holds the user's choice. The panel also listens to focus changes, so
 * that a control reached by keyboard is scrolled into view.
 */
#include <korvane3/shell/preferences/PreferencePanel.h>
#include <widgetry/skin/SkinSelector.h>

// `setting` is kept by reference and must outlive the panel. The returned box stays valid when
// more are added, because the vector moves only the pointers to them.
CheckButton& PreferencePanel::addSwitch (const juce::String& caption, bool& setting, int y)
{
    auto& box = *switches.emplace_back (Switch { std::make_unique<CheckButton> (caption), setting }).box;
    box.setToggleState (setting, juce::dontSendNotification);
    box.setBounds (indent, y + boxInset, 480, 22 - boxInset);
    addAndMakeVisible (box);
    return box;
}

void PreferencePanel::updateSwitches()
{
    for (auto& each : switches)
        each.setting = each.box->getToggleState();
}

void PreferencePanel::setAllSwitches (bool on)
{
    // Touches the boxes, not the settings, and sends no notification, so click handlers do not
    // run.
    for (auto& each : switches)
        each.box->setToggleState (on, juce::dontSendNotification);
}

// Up and Down lead from one check box to the next. Tab leaves those that only belong to a list of settings.
bool PreferencePanel::keyPressed (const juce::KeyPress& key)
{
    std::vector<juce::Component*> boxes;

    for (auto* child : getChildren())
        if (dynamic_cast<CheckButton*> (child) != nullptr)
            boxes.push_back (child);

    // With no check box focused, `focused` equals `count` and the key is left to others. This also
    // covers a panel without boxes, so the modulo below never divides by zero.
    const int count = (int) boxes.size();
    const int focused = (int) std::distance (boxes.begin(), std::find (boxes.begin(), boxes.end(), getCurrentlyFocusedComponent()));
    const int step = key == juce::KeyPress::downKey ? 1 : key == juce::KeyPress::upKey ? -1 : 0;

    if (focused == count)
        return false;

    // Equal counts mean that every check box here came from addSwitch(). Focus then leaves from
    // the last box, or with Shift from the first, instead of visiting each.
    if (key.isKeyCode (juce::KeyPress::tabKey) && count == (int) switches.size())
    {
        const bool isForward = ! key.getModifiers().isShiftDown();
        (isForward ? boxes.back() : boxes.front())->moveKeyboardFocusToSibling (isForward);
        return true;
    }

    // With three boxes, Up on the first gives (0 - 1 + 3) % 3 = 2 when going round; otherwise it
    // is held at 0, and the key still counts as used.
    if (const int next = arrowsGoRound ? (focused + step + count) % count : juce::jlimit (0, count - 1, focused + step); next != focused)
        boxes[(size_t) next]->grabKeyboardFocus();

    return step != 0;
}

// The keyboard may lead to what is scrolled out of view.
void PreferencePanel::globalFocusChanged (juce::Component* focused)
{
    auto* viewport = findParentComponentOfClass<juce::Viewport>();

    // The desktop reports focus changes of all components, including null when nothing has focus.
    if (viewport == nullptr || ! isParentOf (focused))
        return;

    const auto place = viewport->getViewedComponent()->getLocalArea (focused, focused->getLocalBounds()).expanded (0, margin);
    const auto view = viewport->getViewArea();
    // With a view from 100 to 400, a place ending at 448 moves the view to 148, and one starting
    // at 50 moves it to 50. A place already in view changes nothing.
    viewport->setViewPosition (view.getX(), place.getBottom() > view.getBottom() ? place.getBottom() - view.getHeight()
                                                                                 : juce::jmin (view.getY(), place.getY()));
}

void PreferencePanel::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto font = skin.getFont (captionHeight);
    g.setFont (font);

    for (const auto& group : groups)
    {
        // The last pixel of width is left for the second rectangle, which is drawn one pixel to
        // the right and down.
        const juce::Rectangle<int> frame (margin, group.y, getWidth() - 2 * margin - 1, group.height);
        g.setColour (skin.getPrefTabComInnerLineColour());
        g.drawRect (frame.translated (1, 1));
        g.setColour (skin.getPrefTabComOuterLineColour());
        g.drawRect (frame);

        const juce::Rectangle<int> caption (frame.getX() + 16, group.y - 8, font.getStringWidth (group.caption) + 10, 17);
        g.setColour (skin.getPrefGenSelectAreaColour());
        // Two pixels high, to cover the upper line of both rectangles behind the caption.
        g.fillRect (caption.withY (group.y).withHeight (2));
        g.setColour (skin.getDialogboxTextColour());
        g.drawText (group.caption, caption, juce::Justification::centred, false);
    }
}
