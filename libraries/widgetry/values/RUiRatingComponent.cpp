/*
 * Turns mouse positions into ratings and ratings into filled stars. StarRow holds the measures and
 * does both without state, while the component keeps the rating, what is shown of it and what lies
 * under the mouse. Moving only previews; pressing and dragging sets the rating, and letting go
 * reports it through onRated.
 */
#include <widgetry/values/RUiRatingComponent.h>

double StarRow::getRatingAt (int x) const
{
    // Left of the row counts as 0. A gap belongs to the star before it: with the default sizes, x
    // = 43 gives whole 2, rest 3 and so 2 stars.
    const int step = starWidth + spacing, whole = juce::jmax (0, x) / step, rest = x % step;
    return std::min ((double) numStars, whole + (rest <= spacing ? 0 : rest > starWidth / 2 ? 1 : 0.5));
}

double StarRow::getShown (double storedRating)
{
    const auto whole = std::floor (storedRating);
    // 3.5 is shown as 3, 3.6 and 3.9 as 3.5.
    return whole + (storedRating - whole > 0.5 ? 0.5 : 0);
}

void StarRow::paint (juce::Graphics& g, juce::Rectangle<int> area, double shown, bool isLoggedIn, double underMouse) const
{
    const auto colour = isLoggedIn ? juce::Colour (245, 208, 12) : juce::Colour (100, 88, 54);

    for (int i = 0; i < numStars; ++i)
    {
        const auto column = area.removeFromLeft (spacing + starWidth).withTrimmedLeft (spacing);
        const auto place = column.withSizeKeepingCentre (starWidth, starHeight);
        const double hovered = isLoggedIn ? underMouse - i : 0, filled = std::max (hovered, shown - i);
        juce::Path star;
        star.addStar (place.toFloat().getCentre(), 5, (float) starWidth / 4, (float) starWidth / 2);
        g.setColour (colour);
        g.strokePath (star, juce::PathStrokeType (1));

        if (filled > 0)
        {
            const juce::Graphics::ScopedSaveState state (g);
            // With 3.5 shown, the fourth star has 0.5 left and is clipped to its left 8 of 15
            // pixels.
            g.reduceClipRegion (filled > 0.5 ? place : place.withWidth ((starWidth + 1) / 2));
            g.setColour (hovered > 0 ? juce::Colour (248, 232, 119) : colour);
            g.fillPath (star);
        }
    }
}

RUiRatingComponent::RUiRatingComponent (const StarRow& row) : Component ("Rating component"), stars (row)
{
    setMouseCursor (juce::MouseCursor::PointingHandCursor);
    setSize (stars.getWidth(), stars.starHeight);
}

void RUiRatingComponent::SetRatingValue (double value)
{
    rating = value;
    shown = StarRow::getShown (value);
    repaint();
}

void RUiRatingComponent::SetLoginState (bool b)
{
    isLoggedIn = b;
    repaint();
}

juce::String RUiRatingComponent::getTooltip()
{
    static constexpr const char* words[] { "Poor", "Average", "Worth Downloading", "Great", "Awesome" };
    // 3.5 rounds up to 4 and picks index 3, "Great"; 0 would give -1 and is held at the first
    // word.
    return isLoggedIn ? words[juce::jlimit (0, 4, (int) std::ceil (underMouse) - 1)] : "Sign In to Rate";
}

void RUiRatingComponent::mouseMove (const juce::MouseEvent& e)
{
    underMouse = stars.getRatingAt (e.x);
    repaint();
}

void RUiRatingComponent::mouseExit (const juce::MouseEvent&)
{
    underMouse = 0;
    repaint();
}

void RUiRatingComponent::mouseDrag (const juce::MouseEvent& e)
{
    if (! isLoggedIn)
        return;

    // Set directly, as getShown() would take the half from a rating of 3.5.
    rating = shown = underMouse = stars.getRatingAt (e.x);
    repaint();
}

void RUiRatingComponent::mouseUp (const juce::MouseEvent& e)
{
    // Takes the position here too, so that a click without any movement also rates.
    mouseDrag (e);

    if (isLoggedIn && onRated != nullptr)
        onRated (rating);
}
