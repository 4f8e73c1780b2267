/*
 * Turns a time into the digits of a display and a download's progress into a line of text and a
 * bar. The display keeps its time as text: SetCurrentTime formats the milliseconds and asks for a
 * repaint when the text differs, and paint then looks up one skin image for each character. The
 * progress functions keep nothing between calls, so their numbers come in with each one.
 */
#include <widgetry/values/Readouts.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

juce::String RUiTimeDisplayComp::describe (double milliseconds)
{
    const auto whole = (juce::int64) (std::max (0.0, milliseconds) + 1.0e-3);    // 0.29 seconds are a little less than 290 milliseconds
    // 61230 ms become 01:01:23, from 61230 / 60000, 61 % 60 and 6123 % 100. After 99 minutes the
    // first pair begins again at 00.
    return juce::String::formatted ("%02d:%02d:%02d", (int) (whole / 60000 % 100), (int) (whole / 1000 % 60), (int) (whole / 10 % 100));
}

void RUiTimeDisplayComp::SetCurrentTime (double milliseconds)
{
    if (const auto now = describe (milliseconds); std::exchange (text, now) != now)
        repaint();
}

void RUiTimeDisplayComp::paint (juce::Graphics& g)
{
    for (int x = 0; const auto character : text)
    {
        const auto image = skinImage ("Digi-" + (character == ':' ? juce::String ("colon") : juce::String::charToString (character))
                                      + ".png");
        g.drawImageAt (image, x, (getHeight() - image.getHeight()) / 2);
        x += image.getWidth();
    }
}

juce::String RUiProgressBar::describe (double doneBytes, double totalBytes)
{
    constexpr double megabyte = 1 << 20;
    return juce::String::formatted ("%.2f MB Of %.2f MB", doneBytes / megabyte, totalBytes / megabyte);
}

void RUiProgressBar::paint (juce::Graphics& g, juce::Rectangle<int> area, double fractionDone)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getProgressBarBgColour());
    g.fillRect (area);
    g.setColour (skin.getLabelHighlightColour());
    // One pixel of background stays around the bar: an area 102 wide gets a bar of 50 pixels at
    // 0.5, and a fraction above 1 fills no more than 100.
    g.fillRect (area.reduced (1).withWidth (juce::roundToInt ((area.getWidth() - 2) * juce::jlimit (0.0, 1.0, fractionDone))));
}
