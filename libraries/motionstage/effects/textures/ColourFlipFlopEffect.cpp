/*
 * Colours one glyph at a time with the swatch that the base class has put into currentSwatch
 * through PrepareForGlyph(), which therefore has to run before render(). The class adds nine
 * colours and the way of applying them to the base's state. Resetting, copying, saving and loading
 * each call the base first and then handle these two, so a new field has to be added to all four.
 */
#include <motionstage/effects/textures/ColourFlipFlopEffect.h>
#include <rasterdeck/Canvas.h>

static const Effect::Registration<ColourFlipFlopEffect> colourFlipFlop;

ColourFlipFlopEffect::ColourFlipFlopEffect() : FlipFlopEffect ({ "Color Flip Flop", "Color Flip Flop", "Color Flip Flop" }, "ColorFlipFlop")
{
    // The swatches have no initial colours of their own and get them here.
    Reset();
}

void ColourFlipFlopEffect::render (Canvas& canvas, const FrameContext&)
{
    // currentSwatch is -1 before the first glyph and where the type names no swatch; the glyph
    // then keeps its look.
    if (! juce::isPositiveAndBelow (currentSwatch, numberOfSwatches))
        return;

    const auto colour = getSwatchColor (currentSwatch);

    if (colour.isTransparent())
        return;

    if (kind == EnumColorFlipFlopEffect::simpleColorize)
        canvas.colorize (colour.getRed(), colour.getGreen(), colour.getBlue());
    else if (kind == EnumColorFlipFlopEffect::fill)
        canvas.ColourReplace (colour.getARGB());
}

void ColourFlipFlopEffect::setSwatchColor (int index, juce::Colour colour)
{
    if (juce::isPositiveAndBelow (index, numberOfSwatches))
        swatches[(size_t) index] = colour;
}

void ColourFlipFlopEffect::Reset()
{
    FlipFlopEffect::Reset();
    kind = EnumColorFlipFlopEffect::simpleColorize;
    swatches = { juce::Colour (255, 0, 83), { 164, 255, 136 }, { 190, 0, 16 }, { 0, 255, 11 }, { 255, 233, 85 },
                 { 60, 156, 255 }, { 255, 199, 130 }, { 191, 0, 150 }, { 190, 70, 0 } };
}

void ColourFlipFlopEffect::copyStateTo (Effect& copy) const
{
    FlipFlopEffect::copyStateTo (copy);
    auto& other = static_cast<ColourFlipFlopEffect&> (copy);
    other.kind = kind;
    other.swatches = swatches;
}

std::unique_ptr<juce::XmlElement> ColourFlipFlopEffect::getXmlElement (int id) const
{
    auto element = FlipFlopEffect::getXmlElement (id);
    // The base class has just created this child, so the lookup finds it.
    element->getChildByName ("FlipFlopParams")->setAttribute (prefix + "Effect", (int) kind);

    auto colours = std::make_unique<juce::XmlElement> ("FlipFlopColors");
    colours->setAttribute ("NumColors", numberOfSwatches);

    // Colours are saved as signed numbers: the first initial swatch, 0xFFFF0053, is written as
    // -65453. Loading casts back to unsigned and gets the same bits.
    for (auto& swatch : swatches)
        colours->createNewChildElement ("Value")->setAttribute ("value", (int) swatch.getARGB());

    // Index 1 puts the colours between the parameters and the user's types. The parent element
    // takes ownership.
    element->insertChildElement (colours.release(), 1);
    return element;
}

bool ColourFlipFlopEffect::LoadDataFromXml (const juce::XmlElement& element)
{
    if (! FlipFlopEffect::LoadDataFromXml (element))
        return false;

    if (const auto* params = element.getChildByName ("FlipFlopParams"))
        kind = (EnumColorFlipFlopEffect) params->getIntAttribute (prefix + "Effect");

    // The number of child elements counts here, not "NumColors". Extra colours are ignored, and
    // swatches that the file lacks keep theirs.
    if (const auto* colours = element.getChildByName ("FlipFlopColors"))
        for (int i = 0; i < std::min (numberOfSwatches, colours->getNumChildElements()); ++i)
            setSwatchColor (i, juce::Colour ((uint32_t) colours->getChildElement (i)->getIntAttribute ("value")));

    return true;
}
