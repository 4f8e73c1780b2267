/*
 * Keeps a row of toggle buttons of which the owner offers some. The list is laid out as soon as it
 * is offered: resized shows as many as fit, from the left, and showMore puts the rest in a menu.
 * The two share the buttons' visibility: what resized left hidden is what the menu lists.
 */
#include <korvane3/products/songs/SongToolbar.h>

SongToolbar::SongToolbar()
{
    layeredView.setImages ({ "layeredview_off.png"_skin }, { "layeredview_on.png"_skin });
    clickTrack.setImages ({ "clicktrack_off.png"_skin }, { "clicktrack_on.png"_skin });
    autoExpand.setImages ({ "autoexpand_off.png"_skin }, { "autoexpand_on.png"_skin });
    autoPlay.setImages ({ "autoplay_off.png"_skin }, { "autoplay_on.png"_skin });

    for (const auto& [button, title] : { std::pair { &layeredView, "Layered View" }, { &clickTrack, "Click Track" },
                                         { &autoExpand, "Auto Expand" }, { &autoPlay, "Auto Play" } })
    {
        // The menu takes the text of its entry from this title.
        button->setTitle (title);
        button->setClickingTogglesState (true);
        addChildComponent (button);
    }

    addChildComponent (more);

    for (auto* button : getChildren())
    {
        button->setWantsKeyboardFocus (false);    // the space bar plays
        button->setMouseClickGrabsKeyboardFocus (false);
    }

    clickTrack.setTooltip ("Counts in, and goes with the music");
    autoExpand.setTooltip ("Makes room for all tracks of a song");
    more.setTooltip ("More switches");
    more.onClick = [this] { showMore(); };
}

void SongToolbar::offer (std::vector<juce::Button*> buttons)
{
    offered = std::move (buttons);
    resized();
}

void SongToolbar::resized()
{
    constexpr int moreWidth = 28;
    // Room for the menu button is taken off only if something is left out. Four buttons need 416:
    // at a width of 400, 372 remain, three are shown and the fourth goes to the menu.
    const bool allFit = getNeededWidth() <= getWidth();
    auto area = getLocalBounds().withTrimmedRight (allFit ? 0 : moreWidth);

    for (auto* button : getChildren())
        button->setVisible (false);

    for (auto* button : offered)
        if (area.getWidth() >= itemWidth)
        {
            // Pictures are drawn in the middle of their button. The wide ones have an empty end, and a margin before the box.
            constexpr int widePicture = 130, margin = 7;
            const auto place = area.removeFromLeft (itemWidth);
            button->setBounds (button == &autoPlay ? place.withTrimmedLeft (margin).withWidth (89) : place.withWidth (widePicture));
            button->setVisible (true);
            // A wide picture reaches 26 pixels into the next place, so a later button must lie
            // above the end of the one before.
            button->toFront (false);
        }

    more.setBounds (area.getX(), (height - 17) / 2, moreWidth, 17);
    more.setVisible (! allFit);
    more.toFront (false);
}

void SongToolbar::showMore()
{
    juce::PopupMenu menu;

    // The menu answers later, when the button can be gone, hence the safe pointer. The triggered
    // click toggles and notifies as one by mouse does.
    for (auto* button : offered)
        if (! button->isVisible())
            menu.addItem (button->getTitle(), button->isEnabled(), button->getToggleState(), [chosen = SafePointer (button)]
            {
                if (chosen != nullptr)
                    chosen->triggerClick();
            });

    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (more));
}
