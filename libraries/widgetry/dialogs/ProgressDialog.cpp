/*
 * Draws a worker's progress from copies of its ProgressReport. A timer calls update() ten times a
 * second; it takes a copy under the report's lock, passes the values to the bars and repaints, so
 * the message thread doesn't touch the worker's state while it draws. Picture, left edge and bar
 * places are derived from that copy, and measuring, layout and painting share these functions so
 * that they agree.
 */
#include <widgetry/dialogs/ProgressDialog.h>
#include <widgetry/ProgramState.h>
#include <widgetry/dialogs/DialogStyle.h>
#include <widgetry/skin/SkinSelector.h>

using juce::Justification;
using juce::Rectangle;

static constexpr int barHeight = 22, textHeight = 20, bottomMargin = 42, messageHeight = 48, noteHeight = 36;

KvCMDialog::KvCMDialog (const juce::String& title, const ProgressReport& report)
    : FakeWindow (title, false), body (setContentComponent (std::make_unique<KvCMDialogContent> (title, report)))
{
    if (DialogStyle::get().progressCanBeMinimised)
        addMinimiseButton();
}

// The focus stays here: on the only button, Return would end hours of work.
KvCMDialogContent::KvCMDialogContent (const juce::String& title, const ProgressReport& r)
        : DialogContent (title, { .toEdge = 38 }), report (r), shown (r.get())
{
    setWantsKeyboardFocus (true);
    startTimer (100);

    // The number of bars is settled here. Later reports must keep at least as many, because
    // update() and paint() go by this count.
    for (std::size_t i = 0; i < shown.bars.size(); ++i)
    {
        // Each view has its own place on the heap: the bar refers to `value` beside it, which
        // mustn't move when the vector grows.
        auto& view = *bars.emplace_back (std::make_unique<BarView>());
        view.value = shown.bars[i].value;
        view.bar.setPercentageDisplay (false);
        addAndMakeVisible (view.bar);
    }
}

void KvCMDialogContent::update()
{
    shown = report.get();
    // Drives the dots, and the spinner when there are no bars.
    ++dotCounter;

    for (std::size_t i = 0; i < bars.size(); ++i)
        bars[i]->value = shown.bars[i].value;

    repaint();
}

// A single bar has a picture in any case; several bars, or none, only when a message or the
// picture was asked for.
juce::Image KvCMDialogContent::getLeftImage() const
{
    if (bars.size() != 1 && ! shown.showMessage && ! shown.showImage)
        return {};

    return shown.leftImage.isValid() ? shown.leftImage : juce::Image ("icon_progress.png"_skin);
}

int KvCMDialogContent::getLeftEdge() const
{
    const auto image = getLeftImage();
    // A picture 100 wide puts the bars at 138, unless the style's own edge is further right.
    // Without one they start at 35.
    return image.isValid() ? juce::jmax (DialogStyle::get().barBesidePicture, image.getWidth() + 38) : 35;
}

// Beside a picture several bars stand closer together, and the numbers behind them have more room.
juce::Rectangle<int> KvCMDialogContent::getPlaceOfBar (int index) const
{
    const bool isOne = bars.size() == 1, hasImage = getLeftImage().isValid();
    const int top = (isOne ? 33 : hasImage ? 27 : 32) + (shown.showMessage ? messageHeight : 0), left = getLeftEdge();
    // The second of two bars beside a picture, without a message, is at 27 + 50 = 77. The 46 or 65
    // kept free on the right hold the percentage, which paintTexts() draws 5 behind the bar and 40
    // wide.
    return { left, top + index * (hasImage ? 50 : 75), getWidth() - left - (hasImage && ! isOne ? 65 : 46), barHeight };
}

int KvCMDialogContent::getHeightNeeded() const
{
    const int numBars = (int) bars.size(), barsEnd = (bars.empty() ? getPlaceOfBar (0).getY()
                                                      : getPlaceOfBar (numBars - 1).getBottom() + 15)
                                                     + (shown.statusText.isNotEmpty() ? noteHeight : 0);
    const int aroundBars = ProgramState::get().hasMainWindow ? 37 : 47;
    // The largest of three needs wins. One bar without message and note ends at 33 + 22 + 15 = 70,
    // and with the margin of 42 needs 112, just what 75 + 37 gives beside a main window.
    return juce::jmax (75 * juce::jmax (1, numBars) + aroundBars, barsEnd + bottomMargin, getLeftImage().getHeight() + 48);
}

void KvCMDialogContent::resized()
{
    DialogContent::resized();

    for (int i = 0; i < (int) bars.size(); ++i)
        bars[(std::size_t) i]->bar.setBounds (getPlaceOfBar (i));
}

void KvCMDialogContent::paint (juce::Graphics& g)
{
    DialogContent::paint (g);

    if (const auto image = getLeftImage(); image.isValid())
        g.drawImageAt (image, DialogStyle::get().picture.x, DialogStyle::get().picture.y);

    g.setColour (SkinSelector::getSkinInstance().getDialogboxTextColour());
    g.setFont (SkinSelector::getSkinInstance().getFont (13.0f));

    if (shown.showMessage)
        paintMessage (g);

    // Dots run only behind the last bar, where the current step is told.
    for (std::size_t i = 0; i < bars.size(); ++i)
        paintTexts (g, shown.bars[i], bars[i]->bar.getBounds(), shown.progressInDots && i + 1 == bars.size());

    g.drawFittedText (shown.statusText, 18, getHeight() - bottomMargin - noteHeight / 2, getWidth() - 36, noteHeight,
                      Justification::topLeft, 2, 1.0f);
}

void KvCMDialogContent::paintMessage (juce::Graphics& g)
{
    const juce::Image spinner = "new_downloaded_cont_icon.png"_skin;
    auto area = Rectangle<int> (getLeftEdge(), 22, getWidth() - getLeftEdge() - 20, 2 * textHeight);

    if (spinner.isValid())
    {
        const auto place = area.removeFromLeft (spinner.getWidth() + 10).toFloat().withTrimmedRight (10);
        const auto centre = spinner.getBounds().toFloat().getCentre();
        // With bars the picture turns once over the whole of the first one, so 0.25 is a quarter
        // turn. Without bars it turns once in 20 updates, about two seconds.
        const auto turn = shown.bars.empty() ? (float) dotCounter / 20.0f : (float) shown.bars.front().value;
        // Turned about its own centre first, then moved; the other way round it would swing about
        // a distant point.
        g.drawImageTransformed (spinner, juce::AffineTransform::rotation (turn * juce::MathConstants<float>::twoPi, centre.x, centre.y)
                                             .translated (place.getCentre() - centre));
    }

    g.drawText (shown.message, area.removeFromTop (textHeight), Justification::centredLeft);
    g.drawText ("Please wait " + dots (5), area, Justification::centredLeft);
}

void KvCMDialogContent::paintTexts (juce::Graphics& g, const ProgressReport::Bar& bar, Rectangle<int> place, bool withDots)
{
    // A value outside 0 to 1 means no measure, hence no number. The fraction is cut off, not
    // rounded: 0.999 is still 99%, and 100% appears only at 1.
    if (bar.value >= 0 && bar.value <= 1)
        g.drawText (juce::String ((int) (bar.value * 100)) + "%", place.withX (place.getRight() + 5).withWidth (40),
                    Justification::centredLeft);

    // The right text keeps its place while the dots behind it come and go.
    const auto font = g.getCurrentFont();
    auto line = place.withY (place.getY() - textHeight).withHeight (textHeight);
    // Room for eight dots, the most that dots (8) gives. The right text gets at most half the
    // line, so the left one isn't pushed out.
    const int rightWidth = font.getStringWidth (bar.rightText + (withDots ? "........" : ""));
    const auto right = line.removeFromRight (juce::jmin (line.getWidth() / 2, rightWidth + 1));
    g.drawText (bar.rightText + (withDots ? dots (8) : juce::String()), right, Justification::centredLeft);
    g.drawText (bar.leftText, line.withTrimmedRight (5), Justification::centredLeft);
}
