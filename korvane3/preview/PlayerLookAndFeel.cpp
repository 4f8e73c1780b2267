/*
 * Draws a slider in layers: the track, the filled part, then the knob on top. The slider's name
 * picks a row of images and offsets from a table. The fill reaches up to the knob, unless
 * readyFrames supplies a list; then it marks the runs of finished frames, and the knob alone shows
 * the position.
 */
#include <korvane3/preview/PlayerLookAndFeel.h>
#include <widgetry/skin/SkinDrawing.h>

namespace
{
    struct Bar
    {
        const char* sliderName;
        SkinStrip track;
        SkinImage fill;
        int trackY, fillY;
    };
}

static const Bar& getBarOf (const juce::Slider& slider)
{
    static const Bar bars[]
    {
        { "BrowserMovie", { "downplay_start.png"_skin, "downplay_bg_v_tile.png"_skin, "downplay_last.png"_skin },
          "play_fill.png"_skin, 0, 6 },
        { "RemixerMovie", { "downplay_bg_start.png"_skin, "downplay_bg_tile.png"_skin, "downplay_bg_last.png"_skin },
          "play_fill.png"_skin, 0, 5 },
        { nullptr,        { {}, "vol_default.png"_skin, {} }, "vol_select.png"_skin, 6, 6 }
    };

    auto* bar = bars;

    // The row without a name ends the search and serves every other slider, so it must stay last.
    while (bar->sliderName != nullptr && ! slider.getName().equalsIgnoreCase (bar->sliderName))
        ++bar;

    return *bar;
}

// Runs of frames that are ready.
static void drawReadyFrames (juce::Graphics& g, const SkinImage& fill, juce::Rectangle<int> area, const std::vector<bool>& ready)
{
    // Each edge is worked out from its frame number, so rounding doesn't add up along the bar.
    // With 100 frames on 200 pixels, ready frames 10 to 19 fill x 20 to 40. An empty list never
    // gets here, as the loop below doesn't start.
    const auto xOf = [&] (auto frame) { return area.getX()
                                        + (int) std::lround ((double) (frame - ready.begin()) * area.getWidth() / (double) ready.size()); };

    for (auto start = std::find (ready.begin(), ready.end(), true); start != ready.end();)
    {
        const auto end = std::find (start, ready.end(), false);
        drawTiled (g, fill, area.withLeft (xOf (start)).withRight (xOf (end)));
        start = std::find (end, ready.end(), true);
    }
}

int PlayerLookAndFeel::getSliderThumbRadius (juce::Slider&)    { return "downplay_knob.png"_skin.getWidth() / 2; }

void PlayerLookAndFeel::drawLinearSlider (juce::Graphics& g, int, int, int, int, float position, float, float,
                                          juce::Slider::SliderStyle, juce::Slider& slider)
{
    const auto& bar = getBarOf (slider);
    const bool isVolume = bar.sliderName == nullptr;
    // Null, from a missing callback or from the callback itself, means that the fill shows the
    // position.
    const auto* ready = readyFrames != nullptr && ! isVolume ? readyFrames() : nullptr;
    const int knobCentre = (int) std::lround (position);
    const auto area = slider.getLocalBounds();
    const juce::Graphics::ScopedSaveState saved (g);

    // The layer fades track, fill and knob as one, so they don't show through each other. It must
    // be ended below under the same condition, before the saved state is restored.
    if (! slider.isEnabled())
        g.beginTransparencyLayer (0.2f);

    bar.track.drawAcross (g, area.withTrimmedTop (bar.trackY));
    const auto filled = area.withY (bar.fillY).withHeight (bar.fill.getHeight()).withTrimmedLeft (bar.track.start.getWidth());

    if (ready != nullptr)
        drawReadyFrames (g, bar.fill, filled.withTrimmedRight (bar.track.end.getWidth()), *ready);
    else
        drawTiled (g, bar.fill, filled.withRight (knobCentre));

    const juce::Image knob = (isVolume ? volumeSliderSelected : playButtonSelected) ? "downplay_knob_over.png"_skin
                                                                                    : "downplay_knob.png"_skin;
    // Centred on the position, so half of the knob covers the end of the fill.
    g.drawImageAt (knob, knobCentre - knob.getWidth() / 2, 0);

    if (! slider.isEnabled())
        g.endTransparencyLayer();
}
