/*
 * Checks rating stars and the text forms of times and sizes. Mouse events go to the stars
 * directly, with x deciding the rating, and the readouts are compared as text.
 */
#include <widgetry/values/KvDraggableLabel.h>
#include <widgetry/values/RUiRatingComponent.h>
#include <widgetry/values/Readouts.h>
#include <testkit/TestKit.h>

TEST (Rating, IsGivenInHalvesByThoseWhoAreSignedIn)
{
    RUiRatingComponent stars;
    std::vector<double> given;
    stars.onRated = [&] (double rating) { given.push_back (rating); };
    stars.SetRatingValue (2.7);
    // Without a login the click changes nothing and 2.7 stays. It is drawn rounded to 2.5 below.
    stars.mouseUp (test::mouseAt (stars, 47, 5));
    EXPECT_EQ (stars.GetRatingValue(), 2.7);
    EXPECT_EQ (stars.getTooltip(), "Sign In to Rate");

    stars.SetLoginState (true);
    const auto picture = stars.createComponentSnapshot (stars.getLocalBounds());
    EXPECT_EQ (picture.getPixelAt (50, 7), juce::Colour (245, 208, 12));    // the left half of the third star
    EXPECT_LT (picture.getPixelAt (54, 7).getAlpha(), 128);

    // The rating goes in halves: 47 still gives 2.5 and 48 gives 3. Places beyond either end count
    // as 5 and 0.
    for (const int x : { 44, 47, 48, 300, -5 })
        stars.mouseUp (test::mouseAt (stars, x, 5));

    EXPECT_EQ (given, (std::vector<double> { 2, 2.5, 3, 5, 0 }));
    stars.mouseMove (test::mouseAt (stars, 47, 5));
    EXPECT_EQ (stars.getTooltip(), "Worth Downloading");
}

TEST (Readouts, ShowTimesAndSizes)
{
    RUiTimeDisplayComp display;

    // The last part is hundredths, cut and not rounded: 59999 ms gives 59:99. 6000000 ms are 100
    // minutes, which two digits show as 00.
    for (auto& [milliseconds, text] : { std::pair (61230, "01:01:23"), { 59999, "00:59:99" }, { 6000000, "00:00:00" } })
    {
        display.SetCurrentTime (milliseconds);
        EXPECT_EQ (display.getText(), text);
    }

    RUiTimeBasedDraggableLabel label ("Time", 65007);
    EXPECT_EQ (label.getText(), "01:05:007");
    // Here the last part is milliseconds: 10 minutes, 2 seconds and 30 ms make 602030.
    EXPECT_EQ (label.getValueFromText ("10:02:030"), 602030);
    EXPECT_EQ (RUiProgressBar::describe (1.5 * 1048576, 10 * 1048576), "1.50 MB Of 10.00 MB");
}
