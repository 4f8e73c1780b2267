#include <korvane3/products/type/glyphs/Glyphs.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

GlyphsContentComponent::GlyphsContentComponent (const QFontFace& face, const juce::String& caption) : Component (caption), panel (face)
{
    for (auto* child : std::initializer_list<Component*> { &panel, &okButton, &cancelButton })
        addAndMakeVisible (child);

    okButton.onClick = [this] { findParentComponentOfClass<FakeWindow>()->exitModalState (1); };
    cancelButton.onClick = [this] { findParentComponentOfClass<FakeWindow>()->exitModalState (0); };
}

bool GlyphsContentComponent::keyPressed (const juce::KeyPress& key)
{
    if (key != juce::KeyPress (juce::KeyPress::escapeKey))
        return false;

    cancelButton.triggerClick();
    return true;
}

void GlyphsContentComponent::resized()
{
    panel.setBounds (25, 40, 642, getHeight() - 150);
    okButton.setBounds (getWidth() - 200, getHeight() - 85, 87, 25);
    cancelButton.setBounds (okButton.getBounds().translated (97, 0));
}

void GlyphsContentComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const SkinStrip menu { "menu_left_bg.png"_skin, "menu_tile_bg.png"_skin, "menu_right_bg.png"_skin };
    const SkinStrip head { "mngr_topleft.png"_skin, "mngr_toptile.png"_skin, "mngr_topright.png"_skin };
    const SkinStrip paneFoot { "prod_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "mngr_bottomright.png"_skin };
    const SkinStrip foot { "appl_bottom_left.png"_skin, "appl_bottom_tilebg.png"_skin, "appl_mngr_bottom_right.png"_skin };
    const juce::Image left = "appl_left_tilebg.png"_skin, right = "appl_right_tilebg.png"_skin;

    auto area = getLocalBounds();
    g.fillAll (skin.getDialogboxBackgroundColour());
    menu.drawAcross (g, area.removeFromTop (menu.tile.getHeight()));
    head.drawAcross (g, area.removeFromTop (head.tile.getHeight()));
    foot.drawAcross (g, area.removeFromBottom (foot.tile.getHeight()));
    drawTiled (g, left, area.withWidth (left.getWidth()));
    drawTiled (g, right, area.withLeft (area.getRight() - right.getWidth()));
    paneFoot.drawAcross (g, area.removeFromBottom (paneFoot.tile.getHeight()));

    const auto line = getLocalBounds().withTop (getHeight() - 99).withHeight (1).withTrimmedLeft (17).withTrimmedRight (20);
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.fillRect (line);
    g.setColour (skin.getPrefTabComInnerLineColour());
    g.fillRect (line.translated (0, 1));

    g.setColour (skin.getBrowserHeadingNormalTextColour());
    g.setFont (skin.getFont (13));
    g.drawText (getName(), 20, 2, getWidth() - 100, 15, juce::Justification::centredLeft);
}

Glyphs::Glyphs (const QFontFace& face, const juce::String& caption, const juce::String& title)
    : FakeWindow (title, true), content (setContentComponent (std::make_unique<GlyphsContentComponent> (face, caption)))
{
}

juce::String Glyphs::runModally (const QFontFace& face, const juce::String& caption)
{
    Glyphs window (face, caption, "All Glyphs");
    window.setAlwaysOnTop (true);
    window.setBounds (Utilities::getXY (700, 560));
    const MenuBarLock lock;
    return window.runModalLoop() != 0 ? window.GetText() : juce::String();
}
