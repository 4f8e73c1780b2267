/*
 * Shows the preferences window with a row of buttons, one for each page, and runs it modally when
 * the event asks for it. The pages are all made at the start and only one is visible, so edits on
 * a hidden page are kept while the user moves about. OK takes in typed text, has every page store
 * its settings and then saves them; Cancel and the close button tell every page to cancel. The
 * modal result is 1 for OK and 0 otherwise.
 */
#include <korvane3/shell/preferences/KvPreferenceDialog.h>
#include <korvane3/preferences/SavePreferences.h>
#include <korvane3/shell/preferences/KvPrefCatalogComponent.h>
#include <korvane3/shell/preferences/KvPrefGeneralComponent.h>
#include <korvane3/shell/preferences/KvPrefPresetsComponent.h>
#include <korvane3/shell/preferences/KvPrefTzFontComponent.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/TypedText.h>

static constexpr int stripHeight = 75, statusBarHeight = 22;

// Gives each page class a plain function of the same signature, whose address the constexpr table
// can hold.
template <typename Type>
static std::unique_ptr<KvPrefBaseComponent> make()    { return std::make_unique<Type>(); }

namespace
{
    // As the rest of the program numbers them, whether they are there or not.
    struct PageKind
    {
        // Compared with the wanted number and independent of the position in the table: 3 opens
        // the entry at index 2.
        int number;
        const char* name;
        SkinImage normal, over, down;
        std::unique_ptr<KvPrefBaseComponent> (*makePage)();
    };
}

static constexpr PageKind kinds[] =
{
    { 1, "General", "icon_general_nor.png"_skin, "icon_general_over.png"_skin, "icon_general_down.png"_skin, make<KvPrefGeneralComponent> },
    { 2, "Presets", "icon_presets_nor.png"_skin, "icon_presets_over.png"_skin, "icon_presets_down.png"_skin, make<KvPrefPresetsComponent> },
    { 3, "Catalog", "icon_catalog_nor.png"_skin, "icon_catalog_over.png"_skin, "icon_catalog_down.png"_skin, make<KvPrefCatalogComponent> },
    { 4, "Tz Fonts", "icon_Tzfonts_nor.png"_skin, "icon_Tzfonts_over.png"_skin, "icon_Tzfonts_down.png"_skin, make<KvPrefTzFontComponent> }
};

void KvPrefBaseComponent::drawLowerEdge (juce::Graphics& g) const
{
    auto& skin = SkinSelector::getSkinInstance();
    // One pixel high. In a component 100 pixels high the inner colour fills row 99, and the outer
    // colour row 98 above it.
    const auto line = getLocalBounds().removeFromBottom (1);
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.fillRect (line);
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.fillRect (line.translated (0, -1));
}

KvPreferenceContentComponent::KvPreferenceContentComponent (int wanted)
    : DialogContent ("Preferences"),
      okButton (addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey))),
      cancelButton (addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey)))
{
    // Stays 0 if no entry has the wanted number, so an unknown one opens the first page.
    int first = 0;

    for (const auto& kind : kinds)
    {
        // Taken before the page is added, so it is the position the page will have. The click
        // handler keeps this index and not the reference below, which a later emplace_back() can
        // make invalid by moving the vector's contents.
        const int index = (int) pages.size();
        auto& page = pages.emplace_back (Page { std::make_unique<KvImageToggleButton> (kind.name), kind.makePage() });
        page.button->setImages ({ kind.normal, kind.over, kind.down }, { kind.down });
        page.button->onClick = [this, index] { showPageChange (index); };
        addAndMakeVisible (*page.button);
        addChildComponent (*page.component);

        if (kind.number == wanted)
            first = index;
    }

    okButton.onClick = [this]
    {
        // Before the pages are asked, so that okPressed() finds the text of a field still being
        // edited.
        TypedText::takeIn (*this);

        for (auto& page : pages)
            page.component->okPressed();

        // Only after the loop, when each page has handed over its settings.
        savePreferences();
        getParentComponent()->exitModalState (1);
    };
    cancelButton.onStateChange = [this]    // the press would end the edit of a preset's new name, which stores it
    {
        // Can be null. isParentOf() is then false, so the pointer is not followed below.
        auto* typing = getCurrentlyFocusedComponent();

        // Only a press of Cancel while a label's editor has the focus finds a field; true makes it
        // drop the typed text.
        if (auto* field = cancelButton.isDown() && isParentOf (typing) ? typing->findParentComponentOfClass<juce::Label>() : nullptr)
            field->hideEditor (true);
    };
    cancelButton.onClick = [this]
    {
        cancel();
        getParentComponent()->exitModalState (0);
    };
    showPageChange (first);
}

// The only place that sets the shown page. It keeps button, focus and page in step, so exactly one
// page is visible and only its button accepts the keyboard.
void KvPreferenceContentComponent::showPageChange (int index)
{
    shown = index;

    for (int i = 0; i < (int) pages.size(); ++i)
    {
        pages[(size_t) i].button->setToggleState (i == index, juce::dontSendNotification);
        pages[(size_t) i].button->setWantsKeyboardFocus (i == index);    // Tab leads on to the page, the arrows to the other buttons
        pages[(size_t) i].component->setVisible (i == index);
    }
}

// Serves both the Cancel button and the window's close button. It leaves the modal state to the
// caller.
void KvPreferenceContentComponent::cancel()
{
    for (auto& page : pages)
        page.component->cancelPressed();
}

// Beside the buttons of the row: the keyboard goes there.
void KvPreferenceContentComponent::mouseDown (const juce::MouseEvent& event)
{
    if (event.y < stripHeight)
        pages[(size_t) shown].button->grabKeyboardFocus();
}

// The arrows walk along the row of pages.
bool KvPreferenceContentComponent::keyPressed (const juce::KeyPress& key)
{
    const int step = key == juce::KeyPress::rightKey ? 1 : key == juce::KeyPress::leftKey ? -1 : 0;

    // Other keys, and arrows pressed while the focus is elsewhere, such as in a page's text field,
    // are left to the base class.
    if (step == 0 || ! pages[(size_t) shown].button->hasKeyboardFocus (false))
        return DialogContent::keyPressed (key);

    const int count = (int) pages.size();
    // Adding count keeps the sum from going below zero: with four pages, left from 0 gives (0 - 1
    // + 4) % 4 = 3, and right from 3 gives 8 % 4 = 0.
    showPageChange ((shown + step + count) % count);
    // Has to follow showPageChange(), as a button doesn't accept the focus until its page is the
    // shown one.
    pages[(size_t) shown].button->grabKeyboardFocus();
    return true;
}

// Between the row of pages and the strip at the lower edge.
juce::Rectangle<int> KvPreferenceContentComponent::getPageArea() const
{
    return getLocalBounds().withTrimmedTop (stripHeight).withTrimmedBottom (statusBarHeight);
}

void KvPreferenceContentComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const SkinStrip top { "pre_left_bg.png"_skin, "pre_tile_bg.png"_skin, "pre_right_bg.png"_skin };
    const SkinStrip statusBar { "appl_bottom_left.png"_skin, "appl_bottom_tilebg.png"_skin, "appl_mngr_bottom_right.png"_skin };
    const SkinStrip foot { "prod_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "mngr_bottomright.png"_skin };
    const SkinStrip left { {}, "appl_left_tilebg.png"_skin, {} }, right { {}, "appl_right_tilebg.png"_skin, {} };
    auto page = getPageArea();

    // Painted from back to front: the background, the strips at the top and bottom, then the
    // page's area with its edges on top of them.
    g.fillAll (skin.getStatusBarBackgroundColour());
    top.drawAcross (g, getLocalBounds());
    statusBar.drawAcross (g, getLocalBounds().withTop (page.getBottom()));

    g.setColour (skin.getProductPanelBackgroundColour());
    g.fillRect (page);
    left.drawDown (g, page);
    right.drawDown (g, page.withLeft (page.getRight() - right.tile.getWidth()));
    // removeFromBottom() shortens the rectangle, so the foot is drawn after everything that needs
    // its full height.
    foot.drawAcross (g, page.removeFromBottom (foot.tile.getHeight()));
}

// Drawn after the children, or the button would cover its own outline. The shown page's button is
// the only one of the row that can have the focus.
void KvPreferenceContentComponent::paintOverChildren (juce::Graphics& g)
{
    const auto& lit = *pages[(size_t) shown].button;
    drawFocusOutline (g, lit, lit.getBounds());
}

void KvPreferenceContentComponent::resized()
{
    if (pages.empty())    // its buttons are still being made
        return;

    const auto area = getPageArea();
    // OK ends 112 pixels before the right edge and Cancel starts at 102, which leaves 10 between
    // them.
    okButton.setBounds (area.getRight() - 199, area.getBottom() - 41, 87, KvImageButton::usualHeight);
    cancelButton.setBounds (okButton.getBounds().withX (area.getRight() - 102));
    // The buttons are 70 wide and start every 130 pixels: at 59, 189, 319 and 449 for the four
    // pages.
    int x = 59;

    for (auto& page : pages)
    {
        page.button->setBounds (x, 7, 70, 63);
        // A page starts 7 pixels down and is 55 shorter than the area, so it ends 48 above the
        // lower edge. The buttons start at 41, which leaves 7 pixels free.
        page.component->setBounds (area.getX() + 14, area.getY() + 7, area.getWidth() - 29, area.getHeight() - 55);
        x += 130;
    }
}

//---- The window

KvPreferenceDialog::KvPreferenceDialog (int page)
    : FakeWindow ("Korvane 3 - Preferences", true), content (setContentComponent (std::make_unique<KvPreferenceContentComponent> (page)))
{
    setBounds (Utilities::getXY (578, 440));
}

// Does the same as the Cancel button, so that closing the window can't skip what the pages undo.
void KvPreferenceDialog::closeButtonPressed()
{
    content.cancel();
    exitModalState (0);
}

static void showPreferences (int page)
{
    // Declared before the dialog so that it is held for the whole modal loop and released only
    // after the window is destroyed.
    const MenuBarLock lock;
    KvPreferenceDialog (page).runModalLoop();
}

// An event that carries no page number opens page 1, "General".
static const EventActions actions { { Event::showPreferences, [] (EventData page) { showPreferences (page.valueOr (1)); } } };
