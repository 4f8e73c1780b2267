/*
 * Draws the waveform of a track in columns one pixel wide, and turns a click or drag into a
 * fraction of the song. Both forms of setDataSamples store swings up and down, and set through
 * showsMean how paint joins the samples that share a column. Heights are pixels already: another
 * width spreads the samples anew, while the height of the component does no more than cut them
 * off.
 */
#include <korvane3/products/songs/TrackWaveform.h>
#include <widgetry/skin/SkinSelector.h>

void DrawTrack::setDataSamples (std::span<const float> heights, bool isBlank)
{
    samples.clear();
    // A height spans both sides of the middle, so 30 becomes 15 up and 15 down.
    std::transform (heights.begin(), heights.end(), std::back_inserter (samples), [] (float h) { return SoundSwing { h / 2, h / 2 }; });
    blank = isBlank;
    showsMean = false;
    repaint();
}

void DrawTrack::setDataSamples (std::span<const SoundSwing> swings, bool isBlank)
{
    samples.assign (swings.begin(), swings.end());
    blank = isBlank;
    showsMean = true;
    repaint();
}

static SoundSwing loudestOf (std::span<const SoundSwing> swings)
{
    SoundSwing most;

    for (const auto& swing : swings)
        most = { std::max (most.up, swing.up), std::max (most.down, swing.down) };

    return most;
}

static SoundSwing meanOf (std::span<const SoundSwing> swings)
{
    SoundSwing sum;

    for (const auto& swing : swings)
        sum = { sum.up + swing.up, sum.down + swing.down };

    // The span mustn't be empty, or this divides by zero. paint passes at least one sample.
    return { sum.up / (float) swings.size(), sum.down / (float) swings.size() };
}

void DrawTrack::mouseDown (const juce::MouseEvent& event)
{
    // A drag can run past either edge, hence the limits.
    if (onClick != nullptr && getWidth() > 0)
        onClick (juce::jlimit (0.0, 1.0, (double) event.x / getWidth()));
}

void DrawTrack::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const float middle = (float) getHeight() * 0.5f, highest = middle - 5;
    g.setColour (isEnabled() ? skin.getLhmButtonsOnColour() : skin.getLhmButtonsOffColour());

    if (blank)
    {
        g.setFont (skin.getFont (12));
        g.drawText ("This track is intentionally left blank.", getLocalBounds(), juce::Justification::centred);
        return;
    }

    juce::RectangleList<float> columns;
    // The middle line is added first and spans the full width, so a track without samples still
    // shows it.
    columns.addWithoutMerging ({ 0, middle, (float) getWidth(), 1 });
    const auto step = (double) samples.size() / std::max (1, getWidth());

    for (int x = 0; x < getWidth() && ! samples.empty(); ++x)
    {
        // Rounding down at the start and up at the end gives each column at least one sample. With
        // 10 samples on 4 pixels the step is 2.5: column 0 takes samples 0 to 2 and column 1 takes
        // 2 to 4, so a sample on a border counts in both.
        const auto first = (size_t) (x * step), last = std::min (samples.size(), (size_t) std::ceil ((x + 1) * step));
        const auto ofColumn = std::span<const SoundSwing> (samples).subspan (first, last - first);
        const auto swing = showsMean ? meanOf (ofColumn) : loudestOf (ofColumn);
        const auto up = std::min (highest, swing.up), down = std::min (highest, swing.down);
        columns.addWithoutMerging ({ (float) x, middle - up, 1, up + down + 1 });
    }

    g.fillRectList (columns);
}
