#include <widgetry/values/Readouts.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

void RUiTimeDisplayComp::SetCurrentTime (double milliseconds)
{
    const auto whole = (juce::int64) std::max (0.0, milliseconds);
    const auto now = juce::String::formatted ("%02d:%02d:%02d", (int) (whole / 60000 % 100), (int) (whole / 1000 % 60), (int) (whole / 10 % 100));

    if (std::exchange (text, now) != now)
        repaint();
}

void RUiTimeDisplayComp::paint (juce::Graphics& g)
{
    for (int x = 0; const auto character : text)
    {
        const auto image = skinImage ("Digi-" + (character == ':' ? juce::String ("colon") : juce::String::charToString (character)) + ".png");
        g.drawImageAt (image, x, (getHeight() - image.getHeight()) / 2);
        x += image.getWidth();
    }
}

juce::String RUiProgressBar::describe (double doneBytes, double totalBytes)
{
    constexpr double megabyte = 1 << 20;
    return juce::String::formatted ("%.2f MB Of %.2f MB", doneBytes / megabyte, totalBytes / megabyte);
}

void RUiProgressBar::paint (juce::Graphics& g, juce::Rectangle<int> area, double doneBytes, double totalBytes, bool showsText)
{
    const auto& look = juce::LookAndFeel::getDefaultLookAndFeel();
    const auto inside = area.reduced (1);
    g.setColour (look.findColour (juce::ProgressBar::backgroundColourId));
    g.fillRect (area);
    g.setColour (look.findColour (juce::ProgressBar::foregroundColourId));
    g.fillRect (inside.withWidth (juce::roundToInt (inside.getWidth() * (totalBytes > 0 ? juce::jlimit (0.0, 1.0, doneBytes / totalBytes) : 0))));

    if (showsText)
    {
        const auto& skin = SkinSelector::getSkinInstance();
        g.setColour (skin.getLabelTextColour());
        g.setFont (skin.getFont (0.6f * (float) area.getHeight()));
        g.drawText (describe (doneBytes, totalBytes), area, juce::Justification::centred, false);
    }
}
