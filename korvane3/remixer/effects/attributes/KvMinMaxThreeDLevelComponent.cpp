/*
 * Edits a darkest level in x, a brightest level in y and a gamma in z, through a three-thumb
 * slider and three number fields that fold away. The slider runs backwards, with the brightest end
 * at the left, so levels are subtracted from 255 on the way in and out. Slider and fields arrive
 * in separate callbacks; each writes the whole value and then reloads, which brings the other
 * controls into line.
 */
#include <korvane3/remixer/effects/attributes/KvMinMaxThreeDLevelComponent.h>
#include <korvane3/remixer/effects/NumberPair.h>

static constexpr double white = 255, leastRange = 2, lowestGamma = 0.1, highestGamma = 9.99;

KvMinMaxThreeDLevelComponent::KvMinMaxThreeDLevelComponent (Attribute& a) : FoldingAttributeRow (a, false)
{
    slider.setSliderStyle (juce::Slider::ThreeValueHorizontal);
    slider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
    slider.setRange (0, white);
    slider.addChangeListener (this);
    addControl (slider);

    high.setMinimum (leastRange);
    high.setMaximum (white);
    mid.setMinimum (lowestGamma);
    mid.setMaximum (highestGamma);
    mid.setDelta (0.1);
    mid.setNumOfDecimalPlaces (2);
    low.setMinimum (0);
    low.setMaximum (white - leastRange);

    for (auto [caption, number] : { std::pair { "High", &high }, { "Mid", &mid }, { "Low", &low } })
    {
        number->addChangeListener (this);
        addDetail (caption, *number, NumberPair::numberWidth);
    }

    for (auto* level : { &high, &low })
        level->setNumOfDecimalPlaces (0);

    KvMinMaxThreeDLevelComponent::loadDataFromEngine();
}

// The middle thumb stands halfway for a gamma of 1, and at the bright end for the highest one.
static const double gammaRange = std::log2 (highestGamma / lowestGamma);

// Darkest 15, brightest 215 and gamma 1 put the ends at 40 and 240 and the middle thumb at about
// 140. The limit keeps a gamma of 0 from dividing by zero.
static double middleThumb (double darkest, double brightest, double gamma)
{
    const auto place = std::log2 (highestGamma / juce::jlimit (lowestGamma, highestGamma, gamma)) / gammaRange;
    return white - brightest + place * (brightest - darkest);
}

// Undoes the place worked out in middleThumb: 0 gives 9.99 and 1 gives 0.1.
static double gammaAt (double place)    { return highestGamma / std::exp2 (place * gammaRange); }

void KvMinMaxThreeDLevelComponent::loadDataFromEngine()
{
    const auto [darkest, brightest, gamma] = std::tuple { attribute.value.x, attribute.value.y, attribute.value.z };
    slider.setMinAndMaxValues (white - brightest, white - darkest, juce::dontSendNotification);
    slider.setValue (middleThumb (darkest, brightest, gamma), juce::dontSendNotification);

    for (auto [number, value] : { std::pair { &high, brightest }, { &mid, gamma }, { &low, darkest } })
        if (number->getValue() != value)
            number->setValue (value);
}

// Whoever moves an end keeps the gamma.
void KvMinMaxThreeDLevelComponent::changeListenerCallback (const ValueChangeMessage&)
{
    const auto brightest = std::round (white - slider.getMinValue()), darkest = std::round (white - slider.getMaxValue());
    const auto& old = attribute.value;
    // Moving an end also shifts where the old gamma belongs, so the thumb's place is read as a
    // gamma only when both ends stand still. The 0.01 absorbs rounding.
    const bool endsMoved = brightest != old.y || darkest != old.x;
    const bool middleMoved = std::abs (slider.getValue() - middleThumb (old.x, old.y, old.z)) > 0.01;
    const auto gamma = ! endsMoved && middleMoved ? gammaAt ((slider.getValue() - slider.getMinValue()) / (brightest - darkest)) : old.z;

    setValue ({ juce::jmin (darkest, white - leastRange), juce::jmax (brightest, darkest + leastRange), gamma });
    loadDataFromEngine();
}

void KvMinMaxThreeDLevelComponent::changeListenerCallback (juce::ChangeBroadcaster* source)
{
    auto brightest = high.getValue(), darkest = low.getValue();

    // The end just edited pushes the other: High set to 50 with Low at 80 gives Low 48, and Low
    // set to 80 with High at 50 gives High 82.
    if (source == &high)
        darkest = juce::jmin (darkest, brightest - leastRange);
    else
        brightest = juce::jmax (brightest, darkest + leastRange);

    setValue ({ darkest, brightest, mid.getValue() });
    loadDataFromEngine();
}

void KvMinMaxThreeDLevelComponent::placeControls (juce::Rectangle<int> column)
{
    FoldingAttributeRow::placeControls (column);
    // Held to the top row, however tall the column is while the details are open.
    slider.setBounds (column.withHeight (rowHeight).reduced (0, 2));
}
