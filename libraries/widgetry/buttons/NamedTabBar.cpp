#include <widgetry/buttons/NamedTabBar.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

static const SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

juce::Image NamedTab::getIcon() const
{
    static constexpr std::pair<const char*, SkinImage> icons[]
    {
        { "Animations", "FilmAndVideoClips_icon.png"_skin }, { "Projects", "AE_sml.png"_skin }, { "Vectors", "Ai_sml.png"_skin },
        { "Static Textures", "textre.png"_skin }, { "AfterEffects", "AE_sml.png"_skin }, { "Motion", "applemotion.png"_skin }
    };

    for (const auto& [name, icon] : icons)
        if (getName().equalsIgnoreCase (name))
            return icon;

    return {};
}

int NamedTab::getBestTabLength (int)
{
    return width > 0 ? width : juce::jmax (90, theSkin().getFont (13).getStringWidth (getName()) + getIcon().getWidth() + 30);
}

void NamedTab::paintButton (juce::Graphics& g, bool isOver, bool)
{
    const float opacity = isFrontTab() ? 1.0f : isOver ? 0.7f : 0.4f;
    const auto icon = getIcon();
    auto area = getLocalBounds();
    g.fillAll (theSkin().getTabButtonBackgroundColour());
    SkinStrip { "settings_tab_left.png"_skin, "settings_tab_tile.png"_skin,
                "settings_tab_right.png"_skin }.drawStretched (g, area, opacity);

    if (icon.isValid())
    {
        g.setOpacity (opacity);
        g.drawImage (icon, area.removeFromLeft (icon.getWidth() + 15).reduced (4, 2).translated (4, 0).toFloat(),
                     juce::RectanglePlacement::onlyReduceInSize);
    }

    g.setFont (theSkin().getFont (13));
    constexpr float alphaOfOthers = 0.85f;    // fainter, they would look disabled
    g.setColour (isFrontTab() || isOver ? theSkin().getSettingsHeadingSelectedTextColour()
                                        : theSkin().getSettingsHeadingNormalTextColour().withMultipliedAlpha (alphaOfOthers));
    g.drawText (getName(), area, icon.isValid() ? juce::Justification::centredLeft : juce::Justification::centred);
}
