/*
 * Keeps the colours of a gradient as attributes, turns them into a juce::ColourGradient and draws
 * that through the alpha of the picture, or takes its brightness as the picture's alpha. Places in
 * the attribute list are computed: the head in front, four places for each colour, and the options
 * counted from the end. So colours must come and go in whole groups of four. render() gets its
 * recipe from gradientIn() and redraws the kept buffer when recipe or size differ from the last
 * ones. Loading first matches the number of colours to the file, then reads by place.
 */
#include <motionstage/effects/textures/GradientEffect.h>

static const Effect::Registration<GradientEffect> fill;

struct GradientMatteEffect : GradientEffect
{
    GradientMatteEffect() : GradientEffect (true) {}
};

static const Effect::Registration<GradientMatteEffect> matte;

GradientEffect::GradientEffect (bool isMatte) : Effect ({ isMatte ? "GradientMatte" : "Gradient_Effect", "" })
{
    add ("Version", ATTR_SLIDER, 2).hidden().keptOnReset();         // of the form in files
    add ("Simple Gradient", ATTR_CUSTOM);

    const auto switchFor = [this] (const char* name, bool isOn) -> Attribute& { return checkbox (name, isOn).withoutKeyframes().hidden(); };
    const auto pixels = [this] (const char* name, double initial)
    {
        add (name, ATTR_SLIDER, initial).withUnits (AttributeUnits::pixels).withoutKeyframes().hidden().keptOnReset();
    };

    // From here on the order must match the Option enum. The options precede the colours because
    // addStop() asks isMatte(), which needs them in place.
    popup ("Gradient Type", 1, { "Linear", "Radial" }).withoutKeyframes().hidden();
    pixels ("Canvas Width", -1);                                    // that of the layer
    pixels ("Canvas Height", -1);
    pixels ("Offset X", 0);
    pixels ("Offset Y", 0);
    switchFor ("Matte", isMatte).keptOnReset();
    add ("Advanced Options", ATTR_GROUP).startingGroup().hidden();
    switchFor ("Invert Matte", false);
    switchFor ("Set all as Solid Bands", false);
    group().hidden();
    switchFor ("Composite with original", false);

    addStop (0, "Start", "Start Position", isMatte ? juce::Colours::white : juce::Colour (245, 240, 180), { 0.5, isMatte ? 0.25 : 0 });
    addStop (1, "End", "End Position", isMatte ? juce::Colours::black : juce::Colour (75, 250, 180), { 0.5, isMatte ? 0.75 : 1 });
}

//---- Colours

GradientEffect::Stop GradientEffect::stopAt (int number) const
{
    const auto first = headSize + stopSize * number;
    return { *attributes[first], *attributes[first + 1], *attributes[first + 2] };
}

void GradientEffect::addStop (int number, const juce::String& name, const char* positionName, juce::Colour stopColour,
                              juce::Point<double> place)
{
    add (name.toRawUTF8(), ATTR_COLOR_STOP, stopColour).startingGroup();
    percentage ("Opacity", 100).withUnits (AttributeUnits::pixels).withoutKeyframes();
    add (positionName, ATTR_POINT, { place.x, place.y }).withoutKeyframes();
    group();

    // They were added behind the options.
    for (int i = 0; i < stopSize; ++i)
    {
        // Each turn takes the last attribute and puts it in front of the one moved before. The
        // group's end goes first and the colour last, which restores their order.
        attributes.getLast()->shown = false;
        attributes.move (attributes.size() - 1, headSize + stopSize * number);
    }

    stopAt (number).colour.isGroupStart = ! isMatte();
}

void GradientEffect::AddColourAttributeAt (int number)
{
    if (number < 1 || number >= getNumberOfColours())
        return;

    // The colour is the mean of the neighbours in the list, but the place follows the positions.
    // With two colours, the first addition at number 1 gets (0 + 1) / 2 = 0.5, the next one there
    // (0.5 + 1) / 2 = 0.75. So the list isn't sorted by position.
    const auto before = stopAt (number - 1).colour.value.colour, after = stopAt (number).colour.value.colour;
    const auto place = isBetween (number) ? stopAt (number).position.value.x : 0;
    const auto mean = [] (int a, int b) { return (uint8_t) ((a + b) / 2); };

    addStop (number, "Color " + juce::String (nextName++), "Position",
             { mean (before.red, after.red), mean (before.green, after.green), mean (before.blue, after.blue),
               mean (before.alpha, after.alpha) },
             { (place + GetNextProportionalValue (place)) / 2, 0 });

    // Unlike the two ends, it has controls in the general panel.
    const auto added = stopAt (number);
    added.colour.shown = true;
    added.opacity.shown = ! isMatte();
    attributes[headSize + stopSize * number + stopSize - 1]->shown = true;
}

void GradientEffect::RemoveColourAttributeAt (int number)
{
    if (isBetween (number))
        attributes.removeRange (headSize + stopSize * number, stopSize);
}

void GradientEffect::RemoveAddedAttributes()
{
    while (getNumberOfColours() > 2)
        RemoveColourAttributeAt (1);
}

double GradientEffect::GetNextProportionalValue (double place) const
{
    double next = 1;

    // Goes through the whole list, as it isn't in order. With 0.5, 0.25 and 0.75, the one behind
    // 0.3 is 0.5. Positions above 1 count as 1.
    for (int i = 1; isBetween (i); ++i)
        if (const auto other = stopAt (i).position.value.x; other > place)
            next = std::max (place, std::min (next, other));

    return next;
}

void GradientEffect::AttributeValueChanged (Attribute& changed)
{
    auto& allBands = option (allSolid);

    if (&changed == &allBands)
    {
        for (int i = 0; i < getNumberOfColours(); ++i)
        {
            auto value = stopAt (i).colour.value;
            value.flag = allBands.value.flag;
            stopAt (i).colour.SetValue (value);
        }
    }
    else if (changed.type == ATTR_COLOR_STOP)
    {
        // One colour without a band turns the common switch off; the other colours keep their
        // bands.
        if (! changed.value.flag)
            allBands.value.flag = false;

        if (isMatte())
        {
            const auto c = changed.value.colour;
            // Pure red gives 0.299 * 255 = 76.2, so 76. The tiny addend keeps a sum that rounding
            // leaves just below 255 from being cut to 254, and the minimum keeps it within a byte.
            const auto grey = (uint8_t) std::min (255.0, 0.299 * c.red + 0.587 * c.green + 0.114 * c.blue + 1e-6);
            changed.value.colour = { grey, grey, grey };
        }
    }
}

// It ends at the base line, so that it runs through a whole line of text.
void GradientEffect::PrepareForGlyph (const GlyphPlace& glyph)
{
    constexpr double size = 3200;
    // With a base line at 400 the gradient reaches from -2800 to 400.
    option (canvasWidth).value = option (canvasHeight).value = size;
    option (offsetY).value = glyph.baseLine - size;
}

void GradientEffect::Reset()
{
    // The added colours go before the base class resets the rest, and their names start at "Color
    // 1" again.
    nextName = 1;
    RemoveAddedAttributes();
    Effect::Reset();
}

//---- Pixels

juce::ColourGradient GradientEffect::gradientIn (juce::Rectangle<int> area, const FrameContext& frame) const
{
    const auto colourOf = [&] (const Stop& stop)
    {
        // Inverting flips the 24 colour bits and leaves the alpha: 0x80102030 becomes 0x80efdfcf.
        const auto c = juce::Colour (stop.colour.colour (frame)).withAlpha ((float) (stop.opacity.number (frame) / 100));
        return option (invertMatte).isOn (frame) ? juce::Colour (c.getARGB() ^ 0xffffff) : c;
    };
    const auto place = [&] (const Stop& stop)
    {
        const auto at = stop.position.point (frame);
        return juce::Point ((float) (area.getX() + area.getWidth() * at.x), (float) (area.getY() + area.getHeight() * at.y));
    };

    const auto last = getNumberOfColours() - 1;
    const auto first = stopAt (0), end = stopAt (last);
    juce::ColourGradient result (colourOf (first), place (first), colourOf (end), place (end), option (gradientType).choice (frame) > 1);

    // A band keeps its colour until just before the next one begins.
    for (int i = 0; i < last; ++i)
    {
        const auto stop = stopAt (i);
        // The position of colour 0 is a point in the area, not a fraction of the way, so it counts
        // as 0 here. The last colour has nothing behind it and needs no band.
        const auto at = i == 0 ? 0.0 : juce::jlimit (0.0, 1.0, stop.position.point (frame).x);

        if (i > 0)
            result.addColour (at, colourOf (stop));

        // With colours at 0.2 and 0.5, the first is added again at 0.499. The maximum keeps the
        // repeated one from falling in front of its own colour when the next is closer than 0.001.
        if (stop.colour.GetValueAtFrame (frame.frame).flag)
            result.addColour (std::max (at, GetNextProportionalValue (at) - 0.001), colourOf (stop));
    }

    return result;
}

void GradientEffect::render (Canvas& canvas, const FrameContext& frame)
{
    // The gradient can be larger than the picture, as behind a glyph. Only what can be seen of it is drawn.
    const auto length = [&] (Option o) { return (int) juce::jlimit (-1.0e6, 1.0e6, frame.onCanvas ((int) option (o).number (frame))); };
    // The layer's size is in canvas pixels already, so -1 skips the conversion. The limits in
    // length() keep the casts defined and the rectangle's sums within int.
    const auto size = [&] (Option o, long layerSize) { return option (o).number (frame) == -1 ? (int) layerSize : length (o); };
    const juce::Rectangle<int> picture ((int) canvas.getWidth(), (int) canvas.getHeight()),
                               whole (length (offsetX), length (offsetY), size (canvasWidth, canvas.getWidth()),
                                      size (canvasHeight, canvas.getHeight()));
    const auto visible = whole.getIntersection (picture);

    if (visible.isEmpty())
        return;

    const auto recipe = gradientIn (whole - visible.getPosition(), frame);

    // The size is compared, too, so that a buffer emptied by UnloadResources() is filled again
    // although the recipe is the same.
    if (gradient.getWidth() != visible.getWidth() || gradient.getHeight() != visible.getHeight() || recipe != drawn)
    {
        gradient.setFrameSize (visible.getWidth(), visible.getHeight());
        gradient.CreateGradient (recipe);
        gradient.unPremultiply();
        drawn = recipe;
    }

    const bool matte = isMatte(), composite = option (compositeSwitch).isOn (frame);
    // Must be taken before the gradient is drawn into the canvas.
    auto original = matte || composite ? canvas : Canvas();

    canvas.run (BlendFunctions::Blend_Stencil_Alpha_32_LE, gradient.getFrameBuffer(), 100, gradient.getWidth(), gradient.getHeight(),
                (long) visible.getX(), (long) visible.getY(), nullptr);

    if (! matte && ! composite)
        return;

    // AttributeValueChanged() makes the colours grey, so the red channel alone holds the
    // brightness.
    if (matte)
        original.setMatte (&canvas, RedChannel, false, true, false, Alpha, true, 0, 0, 0, 0);

    if (composite)
        original.BlendNormal (&canvas, 100);

    canvas = std::move (original);
}

//---- Files and copies

void GradientEffect::copyStateTo (Effect& copy) const
{
    auto& other = static_cast<GradientEffect&> (copy);

    while (other.getNumberOfColours() < getNumberOfColours())
        other.AddColourAttributeAt (1);

    // Set after the loop, as each addition counts it up.
    other.nextName = nextName;
}

bool GradientEffect::LoadDataFromXml (const juce::XmlElement& element)
{
    if (! element.hasTagName ("EFFECT"))
        return false;

    enabled = element.getBoolAttribute ("isEnabled");
    const auto* list = element.getFirstChildElement();

    if (list == nullptr || list->getNumChildElements() == 0)
        return true;

    // Older files begin with the gradient editor's attribute, and have five options and colours without bands.
    const bool isOld = ! list->getChildElement (0)->getStringAttribute ("name").equalsIgnoreCase ("version");
    // Two colours make 2 + 8 + 11 = 21 attributes, in an older file 1 + 8 + 5 = 14.
    const auto count = list->getNumChildElements(), head = isOld ? 1 : headSize, options = isOld ? 5 : optionsSize;
    const auto colours = std::min (mostColours, (count - head - options) / stopSize);    // a stranger's file may name any number

    if (colours < 2)
        return true;

    RemoveAddedAttributes();

    while (getNumberOfColours() < colours)
        AddColourAttributeAt (1);

    constexpr int longestName = 100;
    const auto read = [&] (Attribute& attribute, int index)
    {
        // An older colour is read as one without bands. The type is put back, since
        // AttributeValueChanged() recognizes colours by it.
        const auto type = attribute.type;

        if (isOld && type == ATTR_COLOR_STOP)
            attribute.type = ATTR_COLOR;

        attribute.LoadDataFromXml (*list->getChildElement (index));
        attribute.type = type;
        attribute.name = attribute.name.substring (0, longestName);    // a stranger's can have millions of letters, and lists have it, too
    };

    // An older head lacks the version, so its one attribute goes to place 1 and the version keeps
    // its value.
    for (int i = 0; i < head; ++i)
        read (*attributes[headSize - head + i], i);

    for (int i = 0; i < stopSize * colours; ++i)
    {
        read (*attributes[headSize + i], head + i);
        attributes[headSize + i]->shown = false;
    }

    // Counted from the end of the file's list, so that colours beyond the limit are passed over.
    // The five older options are the first five of the enum, without the matte switch.
    for (int i = 0; i < options; ++i)
        read (option ((Option) i), count - options + i);

    if (isOld)
        option (matteSwitch).value.flag = false;

    if (auto& type = option (gradientType).value.x; type < 1 || type > 2)
        type = 1;

    return true;
}
