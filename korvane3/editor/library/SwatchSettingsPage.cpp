/*
 * Lets the user edit the fill of the selected swatch in an effect panel below the swatches. A new
 * panel is built whenever another swatch is chosen, and it works on the fill in the copy that the
 * base class holds. Its notifications come back here: a new height only moves things, while a
 * changed effect goes on to the base class, which decides when the real effect gets it.
 */
#include <korvane3/editor/library/SwatchSettingsPage.h>
#include <korvane3/editor/widgets/FillChooser.h>

LYTextureCustomizeComp::LYTextureCustomizeComp()
{
    rows.setItemLayout (0, -0.3, -0.5, -0.4);
    rows.setItemLayout (1, 8, 8, 8);
    rows.setItemLayout (2, -0.4, -0.7, -0.5);

    viewport.setScrollBarsShown (true, false);
    // The area is a member, so the viewport must not delete it.
    viewport.setViewedComponent (&effectArea, false);
    addAndMakeVisible (bar);
    addAndMakeVisible (viewport);
}

void LYTextureCustomizeComp::UpdateEffectUIComp()
{
    // The old panel goes first, as it works on a fill of the copy. At the end of a visit the base
    // class calls this with a null copy while the old one still exists, so the panel never
    // outlives its fill.
    effectPanel.reset();

    if (auto* fill = copy != nullptr ? copy->GetTextureFillEffectAtSwatch (matrix.getSelectedIndex()) : nullptr)
    {
        effectPanel = std::make_unique<KvEffectComponent> (*fill, 0);
        effectPanel->SetHeaderXPosition (0);
        effectPanel->SetIndent (10);
        effectPanel->addTarget (this);

        // Textures of the library are assigned on a page of their own.
        if (auto* texture = dynamic_cast<LYCustomPatternComp*> (effectPanel->GetAttributeComponentAtIndex (0)))
            texture->HideBrowseLibrary (true);

        effectArea.addAndMakeVisible (*effectPanel);
    }

    resized();
}

void LYTextureCustomizeComp::handleNotification (VIDEOSETTINGS_MSG code, EventData, bool&)
{
    if (code == SettingsMessage::panelHeightChanged)
        return resized();

    if (code != SettingsMessage::effectChanged)
        return;

    matrix.refresh();
    changed();
}

void LYTextureCustomizeComp::resized()
{
    const auto area = placeButtons();
    Component* stack[] { &matrix, &bar, &viewport };
    rows.layOutComponents (stack, (int) std::size (stack), 0, 0, area.getWidth(), area.getHeight(), true, true);
    // The page paints its background 10 pixels beyond the swatches above and below, which fills
    // the gap made here.
    matrix.setBounds (matrix.getBounds().reduced (0, 10));
    bar.setVisible (effectPanel != nullptr);
    viewport.setVisible (effectPanel != nullptr);

    if (effectPanel == nullptr)
        return;

    const int height = effectPanel->calculateHeight();
    const int width = viewport.getWidth() - (height > viewport.getHeight() ? viewport.getScrollBarThickness() : 0);
    effectArea.setSize (width, height - KvEffectComponent::headerHeight);
    // Starting above the area by the height of the header cuts the header off, and the area is
    // shorter by the same amount.
    effectPanel->setBounds (0, -KvEffectComponent::headerHeight, width, height);
}
