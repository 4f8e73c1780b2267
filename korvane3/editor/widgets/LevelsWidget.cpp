/*
 * Ties two many-thumbed sliders and a foldable histogram to the attributes of a levels effect. A
 * thumb that moves writes to the effect inside change(), and loadDataFromEngine() brings the
 * effect's values back to the sliders without notification, so loading doesn't set off another
 * write. The middle input thumb stands for gamma on a logarithmic scale between the black and
 * white thumbs, so its place depends on three attributes at once.
 */
#include <korvane3/editor/widgets/LevelsWidget.h>
#include <korvane3/editor/widgets/Histogram.h>

static const KvAttributeComponent::Registration<KvLevelCustomComponent> known { KvLevelCustomComponent::suits };

// The middle thumb stands for a gamma of 10 at the black one, and of a tenth at the white one.
static constexpr double octaves = 3.321;

KvLevelCustomComponent::KvLevelCustomComponent (Attribute& a) : EffectWidget (a)
{
    input.setSliderStyle (juce::Slider::ThreeValueHorizontal);
    output.setSliderStyle (juce::Slider::TwoValueHorizontal);

    for (auto* slider : { &input, &output })
    {
        slider->setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
        slider->setRange (0, 255);
        addAndMakeVisible (slider);
    }

    // The sliders are shown or hidden by resized(), and the height that is announced afterwards
    // follows from the same fold state: 19 when closed, 138 when open, which is the lower edge of
    // the output slider.
    toggle.onClick = [this]
    {
        resized();
        tellHeightChanged();
    };

    addAndMakeVisible (toggle);
    addAndMakeVisible (headerLabel);

    input.onValueChange = [this] { change ([this] { takeInput(); }); };

    output.onValueChange = [this]
    {
        change ([this]
        {
            set (outputBlack, std::round (output.getMinValue()));
            set (outputWhite, std::round (output.getMaxValue()));
        });
    };

    KvLevelCustomComponent::loadDataFromEngine();
}

// One callback serves three thumbs, so the one that moved is found by comparing the outer two with
// the stored values. If either differs, black and white are written and gamma is left alone.
// Otherwise it was the middle thumb: halfway between black and white gives 2^0, a gamma of 1, and
// a quarter of the way gives 2^1.66, about 3.16.
void KvLevelCustomComponent::takeInput()
{
    const auto black = input.getMinValue(), white = input.getMaxValue();

    if (black != get (inputBlack) || white != get (inputWhite))
    {
        set (inputBlack, std::round (black));
        set (inputWhite, std::round (white));
    }
    else if (white > black)
    {
        // With black and white on the same value the mapping would divide by zero, so gamma then
        // stays as it is.
        set (gamma, std::exp2 (juce::jmap (input.getValue(), black, white, octaves, -octaves)));
    }
}

void KvLevelCustomComponent::loadDataFromEngine()
{
    // The floor of 0.01 keeps the logarithm away from zero and negative gammas, and the limits
    // keep the thumb between its neighbours. A gamma of 2 gives 1, which lands at about 89 between
    // 0 and 255.
    const auto middle = juce::jlimit (-octaves, octaves, std::log2 (std::max (0.01, get (gamma))));
    // The outer thumbs go first, because a slider with three values holds the middle one between
    // the current outer two.
    input.setMinAndMaxValues (get (inputBlack), get (inputWhite), juce::dontSendNotification);
    input.setValue (juce::jmap (middle, octaves, -octaves, get (inputBlack), get (inputWhite)), juce::dontSendNotification);
    output.setMinAndMaxValues (get (outputBlack), get (outputWhite), juce::dontSendNotification);
    repaint();
}

void KvLevelCustomComponent::paint (juce::Graphics& g)
{
    constexpr std::array channels { RGB, Red, Green, Blue, Alpha };
    const auto bar = input.getBounds().withTrimmedLeft (5).withTrimmedRight (3).withY (input.getY() - 53).withHeight (65);
    g.fillAll (wellColour);
    g.setColour (juce::Colour (56, 57, 65));
    g.fillRect (getLocalBounds().withHeight (headerHeight - 1));
    g.setColour (juce::Colour (66, 66, 66));
    g.fillRect (0, headerHeight - 1, getWidth(), 1);

    if (! toggle.isOpen())
        return;

    // The channel attribute counts from 1 and the array from 0. Values outside 1 to 5 are pulled
    // to the nearest end, so 0 shows RGB and 7 shows Alpha.
    DrawHistogram (g, bar, *this, channels[(size_t) juce::jlimit (1, 5, (int) get (channel)) - 1]);
    g.setGradientFill (juce::ColourGradient::horizontal (juce::Colours::black, juce::Colours::white, bar));
    g.fillRect (bar.withY (output.getY() + 6).withHeight (6));
}

void KvLevelCustomComponent::resized()
{
    toggle.setBounds (startPosition, 4, 10, 10);
    headerLabel.setBounds (startPosition + 15, 2, 100, 15);
    input.setVisible (toggle.isOpen());
    output.setVisible (toggle.isOpen());
    input.setBounds (20, 90, getWidth() - 40, 24);
    output.setBounds (20, 114, getWidth() - 40, 24);
}
