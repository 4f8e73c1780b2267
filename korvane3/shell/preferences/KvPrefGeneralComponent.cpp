/*
 * Shows one of five panels at a time below a row of tab buttons, in a viewport that scrolls it
 * vertically. The panels are all made at the start and live as long as the page, so what was
 * changed on one is kept while another is shown. A click or an arrow key goes through show(),
 * which swaps the panel and its foot and then lays the page out again. OK and Cancel are passed on
 * to all the panels, not just the visible one.
 */
#include <korvane3/shell/preferences/KvPrefGeneralComponent.h>
#include <korvane3/shell/preferences/KvPrefExternalEditorComp.h>
#include <korvane3/shell/preferences/KvPrefModeComponent.h>
#include <korvane3/shell/preferences/KvPrefOptionsComponent.h>
#include <korvane3/shell/preferences/KvPrefPreviewComponent.h>
#include <korvane3/shell/preferences/NoticesPage.h>
#include <widgetry/skin/SkinSelector.h>

// The frame starts at 18 + 28 - 4 = 42, so the tabs, which end at 46, overlap its top edge by 4
// pixels.
static constexpr int tabsTop = 18, tabHeight = 28, frameTop = tabsTop + tabHeight - 4;

KvPrefGeneralComponent::KvPrefGeneralComponent()
{
    const auto add = [this] (const char* caption, int width, std::unique_ptr<PreferencePanel> panel)
    {
        const int index = (int) tabs.size();
        auto& tab = tabs.emplace_back (Tab { std::make_unique<KvImageButton> (caption), std::move (panel) });
        const auto left = index == 0 ? "general_left1_normal.png"_skin : "general_left_normal.png"_skin;
        const auto leftUnlit = index == 0 ? "general_left1_disable.png"_skin : "general_left_disable.png"_skin;
        tab.button->setButtonImages ({ leftUnlit, "general_tile_disable.png"_skin, "general_right_disable.png"_skin },
                                     { left, "general_tile_normal.png"_skin, "general_right_normal.png"_skin });
        tab.button->useToggleLook = true;
        // Captures the index and not the tab, since a later emplace_back may move the tabs in
        // memory.
        tab.button->onClick = [this, index] { show (index); };
        tab.button->setSize (width, tabHeight);
        addAndMakeVisible (*tab.button);

        // The foot becomes a child of the page instead of the viewport, so it stays in place while
        // the panel scrolls. It is hidden until show() picks its tab.
        if (auto* foot = tab.panel->getFoot())
            addChildComponent (foot);
    };

    add ("Options", 65, std::make_unique<KvPrefOptionsComponent>());
    add ("Dialog", 65, std::make_unique<KvPrefDialogComponent>());
    add ("Mode", 50, std::make_unique<KvPrefModeComponent>());
    add ("Previews", 70, std::make_unique<KvPrefPreviewComponent>());
    add ("External Editor", 95, std::make_unique<KvPrefExternalEditorComp>());

    viewport.setScrollBarsShown (true, false);
    addAndMakeVisible (viewport);
    show (0);
}

void KvPrefGeneralComponent::show (int index)
{
    shown = index;

    for (int i = 0; i < (int) tabs.size(); ++i)
    {
        auto& [button, panel] = tabs[(size_t) i];
        button->setToggleState (i == index, juce::dontSendNotification);
        button->setWantsKeyboardFocus (i == index);    // Tab leads on to the panel, the arrows to the other tabs

        if (auto* foot = panel->getFoot())
            foot->setVisible (i == index);
    }

    // False leaves ownership with the tab; otherwise the viewport would delete the panel on the
    // next switch.
    viewport.setViewedComponent (tabs[(size_t) index].panel.get(), false);
    // Panels differ in height and may have a foot, so the layout must follow each switch even
    // though the page keeps its size.
    resized();
}

void KvPrefGeneralComponent::okPressed()
{
    for (auto& tab : tabs)
        tab.panel->update();
}

void KvPrefGeneralComponent::cancelPressed()
{
    for (auto& tab : tabs)
        tab.panel->cancel();
}

bool KvPrefGeneralComponent::keyPressed (const juce::KeyPress& key)
{
    const int step = key == juce::KeyPress::rightKey ? 1 : key == juce::KeyPress::leftKey ? -1 : 0;

    // The arrows count only while the lit tab has the focus; otherwise the key is left for others
    // to handle.
    if (step == 0 || ! tabs[(size_t) shown].button->hasKeyboardFocus (false))
        return false;

    const int count = (int) tabs.size();
    // Adding count keeps the left operand from going negative: with five tabs, left from the first
    // gives (0 - 1 + 5) % 5 = 4, and right from the last gives (4 + 1 + 5) % 5 = 0.
    show ((shown + step + count) % count);
    // Must follow show(), which makes this button focusable and the previous one not.
    tabs[(size_t) shown].button->grabKeyboardFocus();
    return true;
}

void KvPrefGeneralComponent::resized()
{
    int x = 0;

    for (auto& tab : tabs)
    {
        tab.button->setTopLeftPosition (x, tabsTop);
        x += tab.button->getWidth();
    }

    auto area = getLocalBounds().withTrimmedTop (frameTop + 4).reduced (6, 0).withTrimmedBottom (6);

    // The cast holds because show() is the one place that sets the viewed component, and it passes
    // a panel.
    if (auto* panel = static_cast<PreferencePanel*> (viewport.getViewedComponent()))
    {
        // Taken off the area first, so that the viewport ends above the foot.
        if (auto* foot = panel->getFoot())
            foot->setBounds (area.removeFromBottom (foot->getHeight()));

        // The width leaves room for the vertical bar, as there is no horizontal one to reach
        // anything behind it.
        panel->setSize (area.getWidth() - viewport.getScrollBarThickness(), panel->getHeightNeeded());
    }

    viewport.setBounds (area);
}

void KvPrefGeneralComponent::paint (juce::Graphics& g)
{
    auto frame = getLocalBounds().withTrimmedTop (frameTop);
    g.setColour (SkinSelector::getSkinInstance().getPrefGenSelectAreaColour());
    g.fillRect (frame.reduced (2));

    const SkinStrip top { "inbox_toptile.png"_skin, "inbox_toptile.png"_skin, "inbox_topright.png"_skin };
    const SkinStrip foot { "inbox_bottomleft.png"_skin, "inbox_bottomtile.png"_skin, "inbox_bottomright.png"_skin };
    const SkinStrip left { {}, "inbox_left.png"_skin, {} }, right { {}, "inbox_right.png"_skin, {} };
    // Foot and top are cut off first at full width, so the sides span just the height between
    // them.
    foot.drawAcross (g, frame.removeFromBottom (foot.end.getHeight()));
    top.drawAcross (g, frame.removeFromTop (top.end.getHeight()));
    left.drawDown (g, frame);
    right.drawDown (g, frame.removeFromRight (right.tile.getWidth()));
}
