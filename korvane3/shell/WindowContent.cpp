/*
 * Lays out the main window: a band on top with the menus and the account area, the status bar at
 * the bottom, and the cards in all that remains. The constructor hands the card layout to
 * KvGuiManager, which in turn owns the status bar that is shown here.
 */
#include <korvane3/shell/WindowContent.h>
#include <korvane3/browser/BrowserCard.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/remixer/SettingsCard.h>
#include <widgetry/skin/SkinDrawing.h>

static constexpr int topBand = 22;

KvContentComponent::KvContentComponent (juce::MenuBarModel& menus) : menuBar (menus)
{
    KvGuiManager::getInstance()->cards = &cards;
    for (auto* child : std::initializer_list<juce::Component*> { &menuBar, &accountArea, &cards, &KvGuiManager::getInstance()->statusBar })
        addAndMakeVisible (*child);

    cards.setExplicitFocusOrder (1);    // when nothing has the keys, they go there and not to the account's links

    cards.addCard (std::make_unique<KvBrowserCard>(), true);
    cards.addCard (std::make_unique<KvRemixerCard>(), false);
}

bool KvContentComponent::openMenuBy (const juce::KeyPress& key)
{
    const auto titles = menuBar.getModel()->getMenuBarNames();
    const auto letter = juce::String::charToString ((juce::juce_wchar) key.getKeyCode());
    int menu = key == juce::KeyPress::F10Key ? 0 : -1;

    // Runs from the last title to the first, so the leftmost wins: if titles 1 and 4 begin with
    // the same letter, menu ends as 1. Alt must be the only modifier held.
    for (int i = titles.size(); --i >= 0;)
        if (key.getModifiers() == juce::ModifierKeys::altModifier && titles[i].startsWithIgnoreCase (letter))
            menu = i;

    if (menu < 0)
        return false;

    menuBar.showMenu (menu);
    return true;
}

void KvContentComponent::RefreshComponentData()
{
    // The signed-in name changes the width that the account area needs, so the layout has to
    // follow the refresh.
    accountArea.refresh();
    resized();
}

void KvContentComponent::paint (juce::Graphics& g)
{
    SkinStrip { "menu_left_bg.png"_skin, "menu_tile_bg.png"_skin, "menu_right_bg.png"_skin }.drawAcross (g, getLocalBounds());
}

// The two lines at the window's edges: the panels reach below them.
void KvContentComponent::paintOverChildren (juce::Graphics& g)
{
    const auto area = cards.getBounds();
    const juce::Image left = "appl_left_tilebg.png"_skin, right = "appl_right_tilebg.png"_skin;
    // Leaves only 2 pixels at either side open to drawing, so wider images don't cover the cards.
    g.excludeClipRegion (area.reduced (2, 0));
    drawTiled (g, left, area.withWidth (left.getWidth()));
    drawTiled (g, right, area.withLeft (area.getRight() - right.getWidth()));
}

void KvContentComponent::resized()
{
    auto area = getLocalBounds();
    auto top = area.removeFromTop (topBand).withTrimmedLeft (12).withTrimmedRight (19);
    // In a window 1031 wide, the band keeps 1000 after its margins, and the account gets at most
    // 500 of them.
    const int widthOfAccount = std::min (accountArea.getWidthNeeded(), top.getWidth() / 2);    // a long name leaves room for the menus
    accountArea.setBounds (top.removeFromRight (widthOfAccount).withTrimmedTop (3).withHeight (15));
    menuBar.setBounds (top);

    KvGuiManager::getInstance()->statusBar.setBounds (area.removeFromBottom (KvStatusBarComponent::height));
    cards.setBounds (area);
}
