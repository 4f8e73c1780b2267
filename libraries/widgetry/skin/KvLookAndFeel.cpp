/*
 * Draws the menu bar, tabs, title bars, window buttons and frames out of the skin's pictures, with
 * its colours and fonts asked of SkinSelector at the moment of drawing. Measuring and drawing go
 * in pairs that must agree: getMenuBarItemWidth and drawMenuBarItem look a title up in the same
 * table, and the widths from getTabButtonBestWidth later decide the size of letters in
 * drawTabButton. Window buttons get their size when they are created, and
 * positionDocumentWindowButtons relies on it. The create functions hand over a new button that the
 * caller owns.
 */
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/skin/SkinSelector.h>

using namespace juce;

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

//---- Menu bar. Its titles are pictures, as wide as they are to be; a title without one is written.

namespace
{
    // The pictures stand here as SkinImage because a constexpr table can't own a loaded
    // juce::Image; drawMenuBarItem converts the one it needs.
    struct MenuTitle { const char* text; SkinImage normal, over; };

    constexpr MenuTitle menuTitles[] =
    {
        { "File",    "menu_file01.png"_skin,    "menu_file02.png"_skin },
        { "Edit",    "menu_edit01.png"_skin,    "menu_edit02.png"_skin },
        { "Batch",   "menu_batch01.png"_skin,   "menu_batch02.png"_skin },
        { "Wizards", "menu_wizards01.png"_skin, "menu_wizards02.png"_skin },
        { "Window",  "menu_window01.png"_skin,  "menu_window02.png"_skin },
        { "Help",    "menu_help01.png"_skin,    "menu_help02.png"_skin }
    };

    // The result points into the static table, so nobody frees it and it stays valid. Null means a
    // menu without pictures, which both callers then treat as text.
    const MenuTitle* findMenuTitle (const String& text)
    {
        // The comparison minds upper and lower case: "file" doesn't find "File". A menu that is
        // renamed or translated therefore loses its pictures and is written.
        const auto* found = std::find_if (std::begin (menuTitles), std::end (menuTitles), [&] (auto& title) { return text == title.text; });
        return found != std::end (menuTitles) ? found : nullptr;
    }
}

int KvLookAndFeel::getDefaultMenuBarHeight()    { return 22; }

int KvLookAndFeel::getMenuBarItemWidth (MenuBarComponent&, int, const String& text)
{
    // A picture that can't be had has no width. Without the second test its title would get an
    // item of width 0 and vanish from the bar.
    if (const auto* title = findMenuTitle (text); title != nullptr && title->normal.getWidth() > 0)
        return title->normal.getWidth();

    // Must be the font in which drawMenuBarItem writes. The 16 leaves 8 pixels on either side of
    // the centred text.
    return theSkin().getFont (14.0f).getStringWidth (text) + 16;
}

void KvLookAndFeel::drawMenuBarItem (Graphics& g, int width, int height, int, const String& text, bool isOver, bool isOpen, bool,
                                     MenuBarComponent&)
{
    const bool isLit = isOver || isOpen;
    const auto* title = findMenuTitle (text);

    // An unknown title yields an empty Image, which is as invalid as a missing picture, so both go
    // on to the written form below.
    if (const Image image = title == nullptr ? Image() : isLit ? title->over : title->normal; image.isValid())
        return g.drawImageAt (image, 0, 1);

    const auto area = Rectangle<int> (width, height).reduced (1);

    if (isLit)
    {
        g.setColour (theSkin().getPopUpMenuBackgroundHighlightColour());
        g.fillRoundedRectangle (area.toFloat(), 3);
    }

    g.setColour (isLit ? theSkin().getBrowserHeadingSelectedTextColour() : theSkin().getBrowserHeadingNormalTextColour());
    g.setFont (theSkin().getFont (14.0f));
    g.drawText (text, area, Justification::centred);
}

//---- Tabs

// Some take a part of their panel, whatever stands beside them, and one that stands alone takes all. The others are as wide as
// their names.
int KvLookAndFeel::getTabButtonBestWidth (TabBarButton& button, int depth)
{
    static constexpr float third = 1.0f / 3, half = 0.5f;
    static constexpr std::pair<const char*, float> partsOfPanel[]
    {
        { "Browse", third }, { "Edit Font", third }, { "Edit Layout", third }, { "Speed", third }, { "Textures", half }, { "Grainblend", half }
    };
    const auto& bar = button.getTabbedButtonBar();
    // Without trim a name padded with spaces would miss the table and be measured too wide.
    const auto name = button.getName().trim();

    // Comes before the test for a lone tab, so these keep their part even then: in a bar 600 wide
    // "Speed" gets 200 and "Textures" 300.
    for (const auto& [tab, part] : partsOfPanel)
        if (name.equalsIgnoreCase (tab))
            return roundToInt ((float) bar.getWidth() * part);

    if (bar.getNumTabs() == 1)
        return bar.getWidth();

    // The letters are measured at 0.6 of the bar's depth, 18 for a depth of 30, and no margin is
    // added.
    return theSkin().getFont ((float) depth * 0.6f).getStringWidth (name);
}

// All tabs of a bar have letters of one size, for which the narrowest has room.
static float getTabFontHeight (const TabbedButtonBar& bar)
{
    // Starts from the whole bar, so one without visible tabs still gives a usable width.
    int width = bar.getWidth();

    // JUCE hides the tabs that it moves to the extras menu; their widths must not make the letters
    // of the others smaller.
    for (int i = 0; i < bar.getNumTabs(); ++i)
        if (const auto* tab = bar.getTabButton (i); tab->isVisible())
            width = jmin (width, tab->getWidth());

    // Widths of 90, 110, 200 and 201 give 11.5, 13, 17 and 20.
    return width < 100 ? 11.5f : width < 120 ? 13.0f : width <= 200 ? 17.0f : 20.0f;
}

void KvLookAndFeel::drawTabButton (TabBarButton& button, Graphics& g, bool isOver, bool isDown)
{
    const auto area = button.getLocalBounds();
    const bool isFront = button.isFrontTab(), isLit = isFront || isOver || isDown;
    // A disabled tab is faint even in front. Of the enabled ones the front tab is at 1, one under
    // the mouse at 0.7 and the rest at 0.4.
    const auto opacity = ! button.isEnabled() ? 0.4f : isFront ? 1.0f : isLit ? 0.7f : 0.4f;

    // Has to come first: the pictures are drawn over it, and at less than full opacity this colour
    // shows through them.
    g.fillAll (theSkin().getTabButtonBackgroundColour());
    SkinStrip { "settings_tab_left.png"_skin, "settings_tab_tile.png"_skin,
                "settings_tab_right.png"_skin }.drawStretched (g, area, opacity);

    auto& skin = theSkin();
    // The colours named TextBg aren't backgrounds here but the shadow, written one pixel right and
    // down before the text itself covers it.
    const auto shadow = isLit ? skin.getSettingsHeadingSelectedTextBgColour() : skin.getSettingsHeadingNormalTextBgColour();
    const auto text = isLit ? skin.getSettingsHeadingSelectedTextColour() : skin.getSettingsHeadingNormalTextColour();
    const auto textOpacity = ! button.isEnabled() ? 0.4f : isLit ? 1.0f : 0.85f;    // or a tab would look disabled
    g.setFont (skin.getFont (getTabFontHeight (button.getTabbedButtonBar())));
    g.setColour (shadow.withMultipliedAlpha (textOpacity));
    g.drawText (button.getName(), area.translated (1, 1), Justification::centred);
    g.setColour (text.withMultipliedAlpha (textOpacity));
    g.drawText (button.getName(), area, Justification::centred);
}

void KvLookAndFeel::drawTabAreaBehindFrontButton (TabbedButtonBar& bar, Graphics& g, int width, int height)
{
    Rectangle<int> area (width, height);
    g.setColour (theSkin().getTabButtonLineColour());

    // The line lies on the side where the tabs meet their content: for tabs at the top of a bar
    // 300 by 28 it is the row at y = 27.
    switch (bar.getOrientation())
    {
        case TabbedButtonBar::TabsAtTop:       return g.fillRect (area.removeFromBottom (1));
        case TabbedButtonBar::TabsAtBottom:    return g.fillRect (area.removeFromTop (1));
        case TabbedButtonBar::TabsAtLeft:      return g.fillRect (area.removeFromRight (1));
        case TabbedButtonBar::TabsAtRight:     return g.fillRect (area.removeFromLeft (1));
    }
}

// Serves toolbars as well, through createToolbarMissingItemsButton.
Button* KvLookAndFeel::createTabBarExtrasButton()
{
    auto button = std::make_unique<KvImageToggleButton> ("extrasButton");
    button->setImages ({ "batch_arrow_normal.png"_skin, "batch_arrow_over.png"_skin, "batch_arrow_down.png"_skin });
    return button.release();
}

//---- Windows

void KvLookAndFeel::drawTitleBar (Graphics& g, Rectangle<int> bar, const String& title, const SkinStrip& images, bool withLogo,
                                  int roomForButtons)
{
    images.drawAcross (g, bar);

    const Image logo = withLogo ? Image ("tz_logo.png"_skin) : Image();
    const auto font = withLogo ? theSkin().getFont (14.0f, Font::bold) : theSkin().getFont (15.0f);
    // Logo and title are centred as one block, with 13 pixels between them; without a logo the gap
    // is 0 and the title alone is centred.
    const int gap = logo.isValid() ? logo.getWidth() + 13 : 0;

    const auto room = bar.reduced (roomForButtons, 0);
    // With a bar 600 wide, 70 for the buttons, a logo of 20 and a title of 105, the block is 20 +
    // 13 + 105 + 2 = 140 wide and starts at 70 + (460 - 140) / 2 = 230. A longer title gets at
    // most the 460 between the buttons.
    auto text = room.withSizeKeepingCentre (jmin (room.getWidth(), gap + font.getStringWidth (title) + 2), bar.getHeight());
    // drawImageAt draws with the current opacity, which earlier drawing may have lowered.
    g.setOpacity (1.0f);

    // removeFromLeft does two things: it tells where the logo goes and leaves in text what remains
    // for the title.
    if (logo.isValid())
        g.drawImageAt (logo, text.removeFromLeft (gap).getX(), bar.getY() + 2);

    auto& skin = theSkin();
    g.setFont (font);
    // The main window's title sits one pixel lower, with its shadow to the right and below; a
    // dialog's shadow is straight below.
    text.translate (0, withLogo ? 1 : 0);
    g.setColour (withLogo ? skin.getMainWindowTitleTextBgColour() : skin.getDialogWindowTitleTextBgColour());
    g.drawText (title, text.translated (withLogo ? 1 : 0, 1), Justification::centredLeft);
    g.setColour (withLogo ? skin.getMainWindowTitleTextColour() : skin.getDialogWindowTitleTextColour());
    g.drawText (title, text, Justification::centredLeft);
}

void KvLookAndFeel::drawDialogFrame (Graphics& g, Rectangle<int> content)
{
    const SkinStrip left { {}, "left_tile.png"_skin, {} }, right { {}, "right_tile.png"_skin, {} };
    const SkinStrip foot { "bottom_left.png"_skin, "bottom_tile.png"_skin, "bottom_right.png"_skin };
    // The foot is taken off first, as high as its right corner, so that the sides end where it
    // begins. content is a copy, and the caller's rectangle stays whole.
    foot.drawAcross (g, content.removeFromBottom (foot.end.getHeight()));
    left.drawDown (g, content);
    right.drawDown (g, content.removeFromRight (right.tile.getWidth()));
}

void KvLookAndFeel::drawDocumentWindowTitleBar (DocumentWindow& window, Graphics& g, int width, int height, int, int, const Image*, bool)
{
    // SkinnedTitleBar is no base of DocumentWindow, so only a check at run time finds a window
    // that is both; others give null and get the usual strip.
    const auto* own = dynamic_cast<const SkinnedTitleBar*> (&window);
    const SkinStrip usual { "top_left.png"_skin, "top_tile.png"_skin, "top_right.png"_skin };
    // The main window is known by its name alone: under another one it loses the logo and gets the
    // font and colours of a dialog.
    drawTitleBar (g, { width, height }, window.getName(), own != nullptr ? own->getTitleBarImages() : usual,
                  window.getName() == MainDialogWindow);
}

Button* KvLookAndFeel::createDocumentWindowButton (int type)
{
    const struct { int type; const char *name, *tip; ButtonPictures pictures; } buttons[] =
    {
        { DocumentWindow::minimiseButton, "minimize", "Minimize",
          { "mac_mini_normal.png"_skin, "mac_mini_over.png"_skin, "mac_mini_down.png"_skin } },
        { DocumentWindow::maximiseButton, "maximize", "Maximize",
          { "mac_max_normal.png"_skin, "mac_max_over.png"_skin, "mac_max_down.png"_skin } },
        { DocumentWindow::closeButton, "close", "Close",
          { "mac_close_normal.png"_skin, "mac_close_over.png"_skin, "mac_close_down.png"_skin } }
    };

    for (auto& b : buttons)
    {
        if (b.type == type)
        {
            auto button = std::make_unique<KvImageToggleButton> (b.name);
            button->setImages (b.pictures);
            button->setTooltip (b.tip);
            // The size comes from the normal picture, so setImages must have run. A side below 13,
            // or a missing picture, becomes 13: 16 by 12 makes 16 by 13.
            button->setSize (jmax (13, button->getNormalImage().getWidth()), jmax (13, button->getNormalImage().getHeight()));
            return button.release();
        }
    }

    return nullptr;
}

void KvLookAndFeel::positionDocumentWindowButtons (DocumentWindow&, int, int, int, int, Button* minimise, Button* maximise,
                                                   Button* close, bool)
{
    // Three buttons of width 13 start at 11, 30 and 49. One that the window lacks is null and
    // leaves no gap: without minimise, maximise moves to 30.
    int x = 11;

    for (auto* button : { close, minimise, maximise })
    {
        if (button != nullptr)
        {
            button->setTopLeftPosition (x, 8);
            x += button->getWidth() + 6;
        }
    }
}

void KvLookAndFeel::drawResizableFrame (Graphics& g, int width, int height, const BorderSize<int>&)
{
    // One pixel all round, however thick the border is.
    g.setColour (theSkin().getDialogboxBackgroundColour());
    g.drawRect (0, 0, width, height);
}

// An upright bar has a line at either edge, one that lies a grip of two lines in its middle.
void KvLookAndFeel::drawStretchableLayoutResizerBar (Graphics& g, int width, int height, bool isVertical, bool isOver, bool isDragging)
{
    const auto lines = isVertical ? theSkin().getVideoPlayerInBorderColour() : theSkin().getBrowserThumbnailTextNormalColour();

    if (isVertical)
        g.fillAll (theSkin().getRemixer_ToolbarBg());

    // Brightening by 0 leaves the colour as it is.
    g.setColour (lines.brighter (isOver || isDragging ? 0.5f : 0.0f));

    // Upright and 6 wide, the lines are at x = 0 and 5. Lying and 200 wide, they run from x = 90
    // for 20 pixels, at y = 1 and 4. Both arrays need the same length, or the conditional has no
    // common type.
    for (const int at : isVertical ? std::array { 0, width - 1 } : std::array { 1, 4 })
        g.fillRect (isVertical ? Rectangle<int> (at, 0, 1, height) : Rectangle<int> (width / 2 - 10, at, 20, 1));
}
