/*
 * Surrounds the middle panel with frame pictures, dividers and the title strips of hidden
 * neighbours. layOutHeaders decides which strips are visible and where; paintOverChildren goes by
 * that result, while paintFrame asks for the state of the panels itself.
 */
#include <korvane3/browser/PanelFrame.h>
#include <widgetry/skin/SkinDrawing.h>

MiddlePane::MiddlePane (PanelsType panelOnTheLeft) : leftHeader (panelOnTheLeft)
{
    addChildComponent (leftHeader);
    addChildComponent (rightHeader);
}

juce::Rectangle<int> MiddlePane::layOutHeaders()
{
    // A panel that is shown has its own title, so its strip here gets no width and is made
    // invisible below.
    const auto widthOf = [] (const KvBrowserHeader& header) { return header.isPanelShown()
                                                                  ? 0 : KvGuiManager::GetWidthOnPanelType (header.getPanelType()); };
    const int left = widthOf (leftHeader), right = KvGuiManager::getInstance()->batchPanel != nullptr ? widthOf (rightHeader) : 0;
    auto strip = getLocalBounds().withHeight (KvBrowserHeader::height);

    leftHeader.setVisible (left > 0);
    leftHeader.setBounds (strip.removeFromLeft (left));
    rightHeader.setVisible (right > 0);
    // The gap of 3 comes out of the strip, not out of the rest: with a width of 200 the header
    // gets 197, and the returned strip still loses 200.
    rightHeader.setBounds (strip.removeFromRight (right).withTrimmedLeft (right > 0 ? 3 : 0));
    return strip;
}

// Its corners are round where no panel lies beside it.
void MiddlePane::paintFrame (juce::Graphics& g, juce::Colour background) const
{
    g.fillAll (background);

    SkinStrip top { "slide_topleft.png"_skin, "slide_toptilebg.png"_skin, "prod_topright.png"_skin };
    SkinStrip bottom { "slide_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "prod_bottomright.png"_skin };

    if (! leftHeader.isPanelShown())
    {
        top.start = "prod_topleft.png"_skin;
        bottom.start = "prod_bottomleft.png"_skin;
    }

    // Without a batch panel the right side counts as free, whatever the state says.
    if (! rightHeader.isPanelShown() || KvGuiManager::getInstance()->batchPanel == nullptr)
    {
        top.end = "slide_topright.png"_skin;
        bottom.end = "slide_bottomright.png"_skin;
    }

    top.drawAcross (g, getLocalBounds());
    // The height is that of the end picture, so the pictures have to be chosen before this.
    bottom.drawAcross (g, getLocalBounds().removeFromBottom (bottom.end.getHeight()));
}

void MiddlePane::paintOverChildren (juce::Graphics& g)
{
    const juce::Image divider = "dragbar_01.png"_skin;

    if (leftHeader.isVisible())
        g.drawImageAt (divider, leftHeader.getRight(), 0);

    if (rightHeader.isVisible())
        g.drawImageAt (divider, rightHeader.getX() - divider.getWidth(), 0);
}
