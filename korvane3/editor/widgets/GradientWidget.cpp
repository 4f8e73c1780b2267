/*
 * Draws a gradient in a square with a handle for each colour stop, and turns mouse actions into
 * changes of the effect. A press picks the nearest handle and notes whether it was hit; dragging
 * and double-clicking rely on that note. Drawing and hit-testing both take their places from
 * getPlaceOf, so they agree. The selected stop is an index shared by the buttons, the mouse and
 * the colour chooser, and has to be adjusted whenever stops come or go.
 */
#include <korvane3/editor/widgets/GradientWidget.h>

static const KvAttributeComponent::Registration<KvGradientCustomComponent> known { KvGradientCustomComponent::suits };
static constexpr float pointSize = 14;

KvGradientCustomComponent::KvGradientCustomComponent (Attribute& a) : EffectWidget (a)
{
    const bool isMatte = effect.GetUniqueEffectName() == "GradientMatte";
    showLibraryLine ("Browse " + (isMatte ? effect.GetEffectNameForDisplay() : "Gradient") + " Library",
                     "Save as Preset to Gradient Library");

    resizerBar.onNewPosition = [this] (int y)
    {
        // The y counts from the bar's own top. With the bar 192 below the library line, 30 gives a
        // height of 222, while 300 gives 492, which is cut to 400.
        const int wanted = juce::jlimit (least, most, resizerBar.getY() + y - libraryLineHeight);

        if (std::exchange (gradientHeight, wanted) != wanted)
            tellHeightChanged();
    };

    addAndMakeVisible (resizerBar);
    addButton.setImages ({ "Add_Nor.png"_skin, "Add_sel.png"_skin });
    addButton.setTooltip ("Add a new swatch to spectrum");
    addButton.onClick = [this] { AddNewPoint(); };
    removeButton.setImages ({ "Sub_Nor.png"_skin, "Sub_sel.png"_skin });
    removeButton.setTooltip ("Remove selected swatch from spectrum");
    removeButton.onClick = [this] { RemoveSelectedPoint(); };

    for (auto* button : { &addButton, &removeButton })
    {
        button->setClickingTogglesState (false);
        addAndMakeVisible (button);
    }

    chooser.addChangeListener (this);
    KvGradientCustomComponent::loadDataFromEngine();
}

void KvGradientCustomComponent::loadDataFromEngine()
{
    // Stops may have gone since the last load, and an index past the end must not reach stopAt.
    selectedPoint = std::min (selectedPoint, getLast());
    addButton.setEnabled (effect.getNumberOfColours() < GradientEffect::mostColours);    // a saved one comes back without more
    removeButton.setEnabled (effect.isBetween (selectedPoint));
    repaint();
}

//---- Colours

void KvGradientCustomComponent::AddNewPoint()
{
    if (! beginChange())
        return;

    // What was selected stays so.
    const int added = std::max (1, selectedPoint);
    constexpr int allSolid = 3;    // counted from the end
    effect.AddColourAttributeAt (added);
    // The flag comes from the third attribute from the end, looked up after the stop is in, so
    // that the count is the current one.
    effect.stopAt (added).colour.value.flag = effect.getAttributeAt (effect.getNumberOfAttribute() - allSolid)->value.flag;
    // The new stop took the place of the selected one and pushed it up: with 2 selected it goes in
    // at 2, and the selection becomes 3. With 0 selected it goes in at 1, and nothing moves. So
    // the two ends remain the ends.
    selectedPoint += selectedPoint > 0 ? 1 : 0;
    tellParametersChanged (kColourStopAdded);
}

void KvGradientCustomComponent::RemoveSelectedPoint()
{
    if (! effect.isBetween (selectedPoint) || ! beginChange())
        return;

    // Removes the old index, then selects the stop before it. An inner stop is at least 1, so the
    // result can't fall below 0.
    effect.RemoveColourAttributeAt (selectedPoint--);
    tellParametersChanged (kColourStopRemoved);
}

void KvGradientCustomComponent::mouseDoubleClick (const juce::MouseEvent&)
{
    if (! isOnPoint)
        return;

    // The chooser has to start from the stop's present colour; what is picked comes back through
    // changeListenerCallback.
    chooser.setCurrentColor (effect.stopAt (selectedPoint).colour.value.colour);
    chooser.clickedShow();
}

void KvGradientCustomComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    change ([this]
    {
        auto& colour = effect.stopAt (selectedPoint).colour;
        colour.SetValue ({ chooser.getColour(), colour.value.flag });
    });
}

//---- Places

juce::Rectangle<int> KvGradientCustomComponent::getSquare() const
{
    // Leaves a margin of 10 on the shorter side: 300 wide and 200 high gives a square of 180, with
    // 60 free at the left and 10 above.
    const int side = std::min (gradientHeight, getWidth()) - 20;
    return getLocalBounds().withTrimmedTop (libraryLineHeight).withSizeKeepingCentre (side, side);
}

juce::Point<float> KvGradientCustomComponent::getPlaceOf (int stop) const
{
    const auto& at = effect.stopAt (stop).position.value;

    // An inner stop uses x alone, as its share of the way between the ends: 0.25 is a quarter
    // along. The ends must not count as between, or this would call itself without end.
    if (effect.isBetween (stop))
        return juce::Line (getPlaceOf (0), getPlaceOf (getLast())).getPointAlongLineProportionally ((float) at.x);

    return getSquare().toFloat().getRelativePoint ((float) at.x, (float) at.y);
}

void KvGradientCustomComponent::mouseDown (const juce::MouseEvent& e)
{
    const auto distance = [&] (int stop) { return getPlaceOf (stop).getDistanceFrom (e.position); };
    int nearest = 0;

    // Of handles at the same place the lowest index wins, which is also the one that paint draws
    // last, on top.
    for (int stop = 1; stop <= getLast(); ++stop)
        if (distance (stop) < distance (nearest))
            nearest = stop;

    // A miss keeps the selection but blocks dragging and double-clicking until the next press.
    if ((isOnPoint = distance (nearest) < pointSize))
        selectedPoint = nearest;

    loadDataFromEngine();
}

void KvGradientCustomComponent::mouseDrag (const juce::MouseEvent& e)
{
    if (! isOnPoint || ! e.mouseWasDraggedSinceMouseDown())    // a click only selects it
        return;

    change ([&]
    {
        const auto square = getSquare().toFloat();
        // Gives shares from 0 to 1 even when the mouse leaves the square. One width serves both
        // axes, as the sides are equal.
        const auto inside = (square.getConstrainedPoint (e.position) - square.getPosition()) / square.getWidth();
        const auto along = juce::Line (getPlaceOf (0), getPlaceOf (getLast())).findNearestProportionalPositionTo (e.position);
        const bool isOnLine = effect.isBetween (selectedPoint);
        effect.stopAt (selectedPoint).position.SetValue (isOnLine ? KeyValueObj (juce::jlimit (0.02f, 0.99f, along))
                                                                  : KeyValueObj (inside.x, inside.y));
    });
}

void KvGradientCustomComponent::paint (juce::Graphics& g)
{
    g.setColour (wellColour);
    g.fillRect (getLocalBounds().withTrimmedTop (libraryLineHeight));
    g.setGradientFill (effect.gradientIn (getSquare(), {}));
    g.fillRect (getSquare());
    g.setColour (juce::Colours::black);
    g.drawLine ({ getPlaceOf (0), getPlaceOf (getLast()) });

    for (int stop = getLast(); stop >= 0; --stop)
    {
        const auto point = juce::Rectangle (pointSize, pointSize).withCentre (getPlaceOf (stop)).toNearestInt();
        g.setColour (effect.stopAt (stop).colour.value.colour);
        g.fillRect (point);
        // The stop's colour may be translucent, and its alpha would carry over to the image.
        g.setOpacity (1);
        g.drawImageAt (stop == selectedPoint ? "Swatch_Normal.png"_skin : "Swatch_Selected.png"_skin, point.getX(), point.getY());
    }
}

void KvGradientCustomComponent::resized()
{
    placeLibraryLine ({ &removeButton, &addButton });
    resizerBar.setBounds (getLocalBounds().removeFromBottom (8));
}
