// A row of stars that shows a rating in halves, and lets a user who is signed in give his own.
#pragma once

#include <toolkit/toolkit.h>

struct StarRow
{
    int starWidth = 15, starHeight = 15, spacing = 5, numStars = 5;    // a gap stands before each star

    int getWidth() const    { return numStars * (starWidth + spacing); }
    double getRatingAt (int x) const;
    static double getShown (double storedRating);                      // a half only for more than that

    // From the left of the area. The stars that the mouse would give are lighter.
    void paint (juce::Graphics&, juce::Rectangle<int> area, double shown, bool isLoggedIn, double underMouse = 0) const;
};

class RUiRatingComponent : public juce::Component, public juce::TooltipClient
{
public:
    explicit RUiRatingComponent (const StarRow& = {});

    void SetRatingValue (double);                  // tells nobody
    double GetRatingValue() const                  { return rating; }
    void SetLoginState (bool);
    std::function<void (double)> onRated;          // when the mouse is let go

    juce::String getTooltip() override;
    void paint (juce::Graphics& g) override        { stars.paint (g, getLocalBounds(), shown, isLoggedIn, underMouse); }
    void mouseMove (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

private:
    const StarRow stars;
    double rating = 0, shown = 0, underMouse = 0;
    bool isLoggedIn = false;
};
