/*
 * Shows the state of a running install by asking for it ten times a second. The timer copies the
 * report into a state of the page's own, which paint() reads, and feeds the bar through a number
 * that it watches. The picture takes the upper part, the texts and the bar a foot of fixed height.
 */
#include <korvane3/catalog/wizard/InstallProgressPage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::Justification;

static constexpr int footHeight = 64, barHeight = 20;

TzFontsProgressTab::TzFontsProgressTab (const juce::String& name, const ProgressReport& r, bool fillsPage)
    : volume (name), report (r), posterFillsPage (fillsPage), shown (r.get())
{
    bar.setPercentageDisplay (false);
    addAndMakeVisible (bar);
    startTimer (100);
}

void TzFontsProgressTab::timerCallback()
{
    // The old picture is kept for comparison: as long as it stays the same, just the foot is
    // painted again. The state needs at least one bar, here and in paint().
    const auto picture = shown.leftImage;
    shown = report.get();
    progress = shown.bars.front().value;
    repaint (picture == shown.leftImage ? getLocalBounds().removeFromBottom (footHeight) : getLocalBounds());
}

void TzFontsProgressTab::resized()
{
    // The texts take 4 to 24 of the foot, the bar 26 to 46.
    bar.setBounds (getLocalBounds().reduced (20, 0).removeFromBottom (footHeight).withTrimmedTop (26).withHeight (barHeight));
}

void TzFontsProgressTab::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    auto area = getLocalBounds().reduced (5, 0);
    auto texts = area.removeFromBottom (footHeight).reduced (15, 0).withTrimmedTop (4).withHeight (20);
    area.setHeight (juce::jmin (345, area.getHeight()));
    g.setColour (skin.getLabelBackgroundColour());
    g.fillRect (area);

    if (shown.leftImage.isValid() && posterFillsPage)
    {
        g.drawImage (shown.leftImage, area.toFloat());
    }
    else if (shown.leftImage.isValid())
    {
        // A small picture keeps its size, a large one shrinks to leave a margin of 10.
        g.drawImageWithin (shown.leftImage, area.getX() + 10, area.getY() + 10, area.getWidth() - 20, area.getHeight() - 20,
                           juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    }
    else
    {
        const juce::Image icon = "icon_install.png"_skin;
        g.drawImageAt (icon, area.getCentreX() - icon.getWidth() / 2, area.getCentreY() - icon.getHeight());
        g.setColour (skin.getLabelTextColour());
        g.setFont (skin.getFont (18.0f));
        g.drawText (volume, area.withTop (area.getCentreY() + 14).withHeight (26), Justification::centred);
    }

    const auto& state = shown.bars.front();
    g.setColour (skin.getDialogboxTextColour());
    g.setFont (skin.getFont (12.0f));
    // Cut, not rounded: 0.456 gives 45%, and 100% appears at 1. A value outside 0 to 1 means that
    // the progress isn't known, so no number is shown.
    const auto percent = state.value >= 0 && state.value <= 1 ? juce::String ((int) (state.value * 100)) + "%" : juce::String();
    g.drawText (state.rightText.isNotEmpty() ? state.rightText + "   " + percent : percent, texts, Justification::centredRight);
    g.drawText (state.leftText, texts.withTrimmedRight (140), Justification::centredLeft);
}
