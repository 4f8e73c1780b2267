/*
 * Paints the heights that setDataSamples has copied as one column for each pixel of width, and
 * turns clicks and drags into a fraction of the song.
 */
#include <korvane3/products/songs/DrawTrack.h>
#include <widgetry/skin/SkinSelector.h>

void DrawTrack::setDataSamples (std::span<const float> heights, bool isBlank)
{
    samples.assign (heights.begin(), heights.end());
    blank = isBlank;
    repaint();
}

void DrawTrack::mouseDown (const juce::MouseEvent& event)
{
    // A drag can leave the component, hence the limits. An x of 150 in a width of 600 gives 0.25.
    if (onClick != nullptr && getWidth() > 0)
        onClick (juce::jlimit (0.0, 1.0, (double) event.x / getWidth()));
}

void DrawTrack::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const float middle = (float) getHeight() * 0.5f, highest = (float) getHeight() - 10;
    g.setColour (isEnabled() ? skin.getLhmButtonsOnColour() : skin.getLhmButtonsOffColour());

    if (blank)
    {
        g.setFont (skin.getFont (12));
        g.drawText ("This track is intentionally left blank.", getLocalBounds(), juce::Justification::centred);
        return;
    }

    juce::RectangleList<float> columns;
    columns.addWithoutMerging ({ 0, middle, (float) getWidth(), 1 });
    const auto step = (double) samples.size() / std::max (1, getWidth());

    for (int x = 0; x < getWidth() && ! samples.empty(); ++x)
    {
        // Rounding down and up skips no sample and leaves no range empty, which max_element needs.
        // With 1000 samples on 400 pixels, step is 2.5 and column 1 takes samples 2 to 4.
        const auto first = samples.begin() + (std::ptrdiff_t) (x * step),
            last = samples.begin() + (std::ptrdiff_t) std::ceil ((x + 1) * step);
        const auto peak = juce::jlimit (0.0f, highest, *std::max_element (first, std::min (last, samples.end())));
        columns.addWithoutMerging ({ (float) x, middle - peak * 0.5f, 1, peak + 1 });
    }

    g.fillRectList (columns);
}
