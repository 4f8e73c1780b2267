/*
 * Frames the wizard's content with the skin's images and runs it as a modal window. The content
 * sits in `body`, which owns the pages and buttons; the window adds title, file name and borders.
 * run fills in the texts of the current page, sets the size and then blocks until someone calls
 * exitModalState, whose value it returns.
 */
#include <kit/wizard/WzrdDialog.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>

// The window owns the content; `body` only refers to it.
WzrdDialog::WzrdDialog (const juce::String& title) : FakeWindow (title, true),
    body (setContentComponent (std::make_unique<WzrdDialogContent>())) {}

void WzrdDialog::SetFileName (const juce::String& name)
{
    fileName = name;
    repaint();
}

int WzrdDialog::run (int width, int height)
{
    // Both read the current page, so the pages must have been added before run is called.
    body.updateInfo();
    body.updateButtonNames();
    setBounds (Utilities::getXY (width, height));
    // Held until the modal loop has returned.
    const MenuBarLock lock;
    return Component::runModalLoop();    // its pages look after keys by themselves
}

void WzrdDialog::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const SkinStrip top { "appl_top_left.png"_skin, "appl_top_tile.png"_skin, "appl_top_right.png"_skin };
    const SkinStrip menu { "menu_left_bg.png"_skin, "menu_tile_bg.png"_skin, "menu_right_bg.png"_skin };
    const SkinStrip paneHead { "mngr_topleft.png"_skin, "mngr_toptile.png"_skin, "mngr_topright.png"_skin };
    const SkinStrip paneFoot { "prod_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "slide_bottomright.png"_skin };
    const SkinStrip foot { "appl_bottom_left.png"_skin, "appl_bottom_tilebg.png"_skin, "appl_mngr_bottom_right.png"_skin };
    const SkinStrip left { {}, "appl_left_tilebg.png"_skin, {} }, right { {}, "appl_right_tilebg.png"_skin, {} };

    auto area = getLocalBounds();
    g.fillAll (skin.getBackgroundColour());
    left.drawDown (g, area);
    right.drawDown (g, area.withTrimmedLeft (area.getWidth() - right.tile.getWidth()));
    // Each removeFromTop and removeFromBottom shrinks the area for what follows, so the order of
    // these calls decides where the strips lie. The side borders were drawn over the full height
    // before, and the bars cover their ends.
    KvLookAndFeel::drawTitleBar (g, area.removeFromTop (top.tile.getHeight()), getName(), top, false, 30);

    const auto band = area.removeFromTop (menu.tile.getHeight());
    menu.drawAcross (g, band);
    g.setFont (skin.getFont (12.0f));
    g.setColour (skin.getLabelTextColour());
    g.drawText (fileName, band.reduced (12, 0), juce::Justification::centredRight);

    paneHead.drawAcross (g, area);
    foot.drawAcross (g, area.removeFromBottom (foot.tile.getHeight()));
    paneFoot.drawAcross (g, area.removeFromBottom (paneFoot.tile.getHeight()));

    // Between the page and the buttons.
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.fillRect (17, getHeight() - 87, getWidth() - 33, 1);
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.fillRect (17, getHeight() - 86, getWidth() - 33, 1);
}
