/*
 * Draws the strip: a line of text and, during a download, a turning icon before it. The setters
 * store what they get and ask for a repaint; getText then ranks a running download above the item
 * count and the message. While the timer runs, it polls the caller's function for the download's
 * state.
 */
#include <korvane3/frame/StatusBar.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int baseline = 13;

void KvStatusBarComponent::setNumItemstoDisplay (int number)
{
    itemCount = number;
    // A message lasts until the next count, so SetMessage has to come after this call.
    message.clear();
    repaint();
}

void KvStatusBarComponent::SetMessage (const juce::String& text)
{
    message = text;
    repaint();
}

void KvStatusBarComponent::SetStatusBarXLocation (int treePanelWidth)
{
    // A width of 200 puts the text at 410; 0 would give 10, so it has a place of its own.
    textX = treePanelWidth == 0 ? 270 : 2 * treePanelWidth + 10;
    repaint();
}

void KvStatusBarComponent::showStatusForMovieStreaming (std::function<Streaming()> ask)
{
    askForStreaming = std::move (ask);
    startTimer (100);
}

void KvStatusBarComponent::timerCallback()
{
    streaming = askForStreaming();

    if (! streaming.anyLeft)
        stopTimer();

    // Ten ticks a second make three quarters of a turn.
    turns += 0.075f;
    repaint();
}

juce::String KvStatusBarComponent::getText() const
{
    // The percentage is cut, not rounded: 0.259 shows 25 %.
    if (streaming.progress > 0)
        return "Downloading " + streaming.fileName + " from Web " + juce::String ((int) (streaming.progress * 100)) + " %";

    if (itemCount < 1)
        return {};

    return message.isNotEmpty() ? message : "Displaying " + juce::String (itemCount) + " item(s)";
}

void KvStatusBarComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getStatusBarBackgroundColour());
    SkinStrip { "appl_bottom_left.png"_skin, "appl_bottom_tilebg.png"_skin, "appl_bottom_right.png"_skin }.drawAcross (g, getLocalBounds());

    int x = textX;

    if (streaming.progress > 0)
    {
        const juce::Image icon = "Korvane_rotate_icon.png"_skin;
        const auto middle = icon.getBounds().toFloat().getCentre();
        g.drawImageTransformed (icon, juce::AffineTransform::rotation (juce::MathConstants<float>::twoPi * turns, middle.x, middle.y)
                                          .translated ((float) textX, 0));
        x += 30;
    }

    g.setColour (skin.getLabelTextColour());
    g.setFont (skin.getFont (13.0f, juce::Font::italic));
    g.drawSingleLineText (getText(), x, baseline);
}
