/*
 * Keeps one colour in two forms, RGB and HSV, and shows it in a square, a hue strip, three sliders
 * and a text field. Within the dialog the square and the strip go through setHSV(), the sliders
 * and the text through setCurrentColour(). Both end in update(), which refreshes the controls and
 * sends the change message, unless the input equals the present value. HSV is stored as well
 * because RGB can't hold the hue of a grey.
 */
#include <kit/colours/ColourSelector.h>
#include <kit/colours/ReadDesktopPixels.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using juce::Colour;
using juce::Image;

static constexpr int edge = 7;             // around the colours, so that their outermost ones are easy to hit
static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

// Turns a pixel into 0 to 1 and clamps what lies beyond. With a length of 132, pixel 7 gives 0 and
// pixel 124 gives 1, since (124 - 7) / 117 = 1.
static float fraction (int position, int length)
{
    return juce::jlimit (0.0f, 1.0f, (float) (position - edge) / (float) (length - 2 * edge - 1));
}

static int position (float fraction, int length)    { return edge + juce::roundToInt (fraction * (float) (length - 2 * edge - 1)); }

// Both ends are included, so a pixel gets the same value here as from fraction() on a click. Width
// and height must be above 1, or the division is by zero.
template <typename ColourAt>
static Image paintColours (int width, int height, ColourAt colourAt)
{
    Image image (Image::RGB, width, height, false);
    Image::BitmapData pixels (image, Image::BitmapData::writeOnly);

    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            pixels.setPixelColour (x, y, colourAt ((float) x / (float) (width - 1), (float) y / (float) (height - 1)));

    return image;
}

// From left to right more saturated, from bottom to top brighter.
class CGColourSelector::CGColourSpaceView : public juce::Component
{
public:
    explicit CGColourSpaceView (CGColourSelector& s) : owner (s)    { setMouseCursor (juce::MouseCursor::CrosshairCursor); }

    void paint (juce::Graphics& g) override
    {
        const auto area = getLocalBounds().reduced (edge);

        // The picture is redrawn only for another hue; the null check covers the first paint, as a
        // hue of 0 equals the initial paintedHue.
        if (colours.isNull() || paintedHue != owner.hsv.hue)
        {
            paintedHue = owner.hsv.hue;
            colours = paintColours (area.getWidth(), area.getHeight(),
                                    [this] (float x, float y) { return Colour (paintedHue, x, 1 - y, 1.0f); });
        }

        g.drawImageAt (colours, area.getX(), area.getY());

        const juce::Point<int> at (position (owner.hsv.saturation, getWidth()), position (1 - owner.hsv.value, getHeight()));
        const auto mark = juce::Rectangle<int> (11, 11).withCentre (at).toFloat();
        g.setColour (Colour::greyLevel (0.1f));
        g.drawEllipse (mark, 1);
        g.setColour (Colour::greyLevel (0.9f));
        g.drawEllipse (mark.reduced (1), 1);
    }

    void mouseDown (const juce::MouseEvent& e) override    { mouseDrag (e); }

    // Beyond the dialog it takes the colour that the screen shows there.
    void mouseDrag (const juce::MouseEvent& e) override
    {
        // A drag that began in the square still arrives here when the pointer has left the window.
        // An unreadable pixel leaves the colour as it is.
        if (! getTopLevelComponent()->getScreenBounds().contains (e.getScreenPosition()))
        {
            if (const auto found = ReadDesktopPixels (e.getScreenPosition()))
                owner.setCurrentColour (*found, false);
        }
        else
        {
            // y grows downwards while brightness grows upwards. The hue is passed on as stored, so
            // it survives where the square is grey or black.
            owner.setHSV ({ owner.hsv.hue, fraction (e.x, getWidth()), 1 - fraction (e.y, getHeight()) });
        }
    }

private:
    CGColourSelector& owner;
    Image colours;
    float paintedHue = 0;
};

class CGColourSelector::CGHueSelectorComp : public juce::Component
{
public:
    explicit CGHueSelectorComp (CGColourSelector& s) : owner (s) {}

    void resized() override
    {
        const auto area = getLocalBounds().reduced (edge);
        // The strip doesn't depend on the colour, so it is painted here and not in paint(). It is
        // red at both ends, but hsv keeps 0 and 1 apart, so the arrow stays at the end that was
        // clicked.
        colours = paintColours (area.getWidth(), area.getHeight(), [] (float, float y) { return Colour (y, 1.0f, 1.0f, 1.0f); });
    }

    void paint (juce::Graphics& g) override
    {
        g.drawImageAt (colours, edge, edge);
        const Image arrow = "cp_arrow_right.png"_skin;
        g.drawImageAt (arrow, getWidth() - arrow.getWidth(), position (owner.hsv.hue, getHeight()) - arrow.getHeight() / 2);
    }

    void mouseDown (const juce::MouseEvent& e) override    { mouseDrag (e); }

    void mouseDrag (const juce::MouseEvent& e) override
    {
        owner.setHSV ({ fraction (e.y, getHeight()), owner.hsv.saturation, owner.hsv.value });
    }

private:
    CGColourSelector& owner;
    Image colours;
};

CGColourSelector::CGColourSelector() : space (std::make_unique<CGColourSpaceView> (*this)),
    hueStrip (std::make_unique<CGHueSelectorComp> (*this))
{
    addAndMakeVisible (*space);
    addAndMakeVisible (*hueStrip);

    for (auto* channel : { &red, &green, &blue })
    {
        channel->setMinimum (0);
        channel->setMaximum (255);
        channel->setDelta (1);
        channel->setLabelWidth (31);
        channel->getLabel().setNumOfDecimalPlaces (0);
        channel->getLabel().setInputRestriction (3, "0123456789");
        channel->ShouldSendMessageOnDragging (true);
        channel->addChangeListener (this);
        addAndMakeVisible (*channel);

        // Tab leads from number to number.
        for (auto* child : channel->getChildren())
            child->setWantsKeyboardFocus (child == &channel->getLabel());
    }

    html.setInputRestrictions (6, "0123456789ABCDEFabcdef");
    html.setSelectAllWhenFocused (true);
    html.setFont (theSkin().getFont (13.0f));
    html.setIndents (3, 1);
    html.onFocusLost = [this] { takeHtmlColour(); };
    html.onReturnKey = [this]
    {
        takeHtmlColour();

        if (onReturnKey != nullptr)
            onReturnKey();
    };
    html.onEscapeKey = [this]
    {
        update();                                  // or the text would be taken when the focus goes

        if (onEscapeKey != nullptr)
            onEscapeKey();
    };
    addAndMakeVisible (html);

    // Releases over the child controls arrive in mouseUp() this way, which sends the last change
    // message of a drag.
    addMouseListener (this, true);
    setSize (width, height);
    update();
}

CGColourSelector::~CGColourSelector() = default;

//---- The colour

void CGColourSelector::setCurrentColour (Colour newColour, bool isReferenceToo)
{
    newColour = newColour.withAlpha (1.0f);

    if (isReferenceToo)
    {
        reference = newColour;
        repaint();
    }

    if (newColour == colour)
        return;

    colour = newColour;
    // Grey has no hue, so the old one stays: from pure blue to RGB 128, 128, 128 the hue remains
    // 0.667, and raising the saturation leads back to blue.
    hsv = { colour.getSaturation() > 0 ? colour.getHue() : hsv.hue, colour.getSaturation(), colour.getBrightness() };
    update();
}

void CGColourSelector::setHSV (HSV newHSV)
{
    if (std::tie (newHSV.hue, newHSV.saturation, newHSV.value) == std::tie (hsv.hue, hsv.saturation, hsv.value))
        return;

    // The given values are kept instead of being read back from the colour. At value 0 every
    // colour is black, yet hue and saturation remain for when the value rises again.
    hsv = newHSV;
    colour = Colour (hsv.hue, hsv.saturation, hsv.value, 1.0f);
    update();
}

void CGColourSelector::update()
{
    red.setValue (colour.getRed());
    green.setValue (colour.getGreen());
    blue.setValue (colour.getBlue());
    html.setText (colour.toDisplayString (false).toLowerCase(), false);
    repaint();
    // The message is delivered later from the message loop, and several in a row become one, so
    // listeners read the newest colour.
    sendChangeMessage();
}

void CGColourSelector::changeListenerCallback (juce::ChangeBroadcaster*)
{
    // It doesn't matter which slider moved, as all three are read. Their range of 0 to 255 fits
    // the byte.
    const auto byte = [] (const KvDraggableSlider& channel) { return (juce::uint8) juce::roundToInt (channel.getValue()); };
    setCurrentColour (Colour (byte (red), byte (green), byte (blue)), false);
}

// Of three digits each counts twice, as in HTML.
void CGColourSelector::takeHtmlColour()
{
    auto digits = html.getText();

    if (digits.length() == 3)
        digits = juce::String::repeatedString (digits.substring (0, 1), 2) + juce::String::repeatedString (digits.substring (1, 2), 2)
                     + juce::String::repeatedString (digits.substring (2), 2);

    // So f80 has become ff8800. Other lengths count as a plain number: ff is 0000ff, blue. Empty
    // text changes nothing. Six digits carry no alpha, which setCurrentColour() fills in.
    if (digits.isNotEmpty())
        setCurrentColour (Colour ((juce::uint32) digits.getHexValue32()), false);
}

//---- Look

void CGColourSelector::resized()
{
    space->setBounds (1, 5, 182, 132);
    hueStrip->setBounds (183, 5, 33, 132);
    int y = 143;

    for (auto* channel : { &red, &green, &blue })
    {
        channel->setBounds (110, y, 105, 18);
        channel->getLabel().setBounds (0, 0, channel->getLabel().getWidth(), 18);
        y += 22;
    }

    html.setBounds (110, y + 3, 100, 18);
}

void CGColourSelector::paint (juce::Graphics& g)
{
    const juce::Rectangle<int> swatches (7, 143, 40, 60);
    g.setColour (juce::Colours::black);

    for (auto& frame : { space->getBounds().reduced (edge - 1), hueStrip->getBounds().reduced (edge - 1), swatches })
        g.drawRect (frame);

    // The upper 29 of 58 rows show the current colour, the lower ones the reference, so that the
    // two touch.
    auto inside = swatches.reduced (1);
    g.setColour (colour);
    g.fillRect (inside.removeFromTop (inside.getHeight() / 2));
    g.setColour (reference);
    g.fillRect (inside);

    g.setColour (theSkin().getDialogboxTextColour());
    g.setFont (theSkin().getFont (13.0f));

    for (const auto& [field, name] : { std::pair<juce::Component*, const char*> { &red, "Red:" }, { &green, "Green:" }, { &blue, "Blue:" },
                                       { &html, "HTML Color:" } })
        g.drawText (name, 0, field->getY(), field->getX() - 5, field->getHeight(), juce::Justification::centredRight);
}
