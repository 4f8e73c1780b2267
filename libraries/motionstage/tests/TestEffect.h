// An effect that shows what it was given.
#pragma once

#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Fills the canvas, and has one attribute of every type with a value.
class TestEffect : public Effect
{
public:
    TestEffect() : Effect ({ "Test Effect", "Test_Effect", "Test" }) {}

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // Filling with one colour lets a test read the attribute's value at this frame from any
        // pixel.
        canvas.Fill (juce::Colour (fill.colour (frame)).getARGB());
        // One entry is added for each call, so the list also tells how often and in which order
        // frames were rendered.
        amounts.push_back (amount.number (frame));
    }

    void AttributeValueChanged (Attribute& attribute) override  { lastChanged = &attribute; }

    // Members are initialised in the order they are declared, so moving one of these lines changes
    // the order in which the attributes are made.
    Attribute& fill = colour ("Colour", juce::Colours::red);
    Attribute& amount = slider ("Amount", 5, 0, 10).withStep (0.1).withUnits (AttributeUnits::pixels);
    Attribute& kind = popup ("Kind", 2, { "One", "Two", "Three" });
    Attribute& isStrong = checkbox ("Strong", true);
    Attribute& place = point ("Place", 1, 2);
    Attribute& advanced = group ("Advanced");
    Attribute& path = add ("Path", ATTR_TEXT, "a < b").keptOnReset();
    Attribute& range = add ("Range", ATTR_RANDOM_RANGE, { 1, 2, 3 }).withLimits (0, 9);
    Attribute& band = add ("Band", ATTR_COLOR_STOP, { juce::Colours::blue, true });
    Attribute& edge = add ("Edge", ATTR_EDGE, { true, 0.5 });
    Attribute& size = add ("Size", ATTR_LINKED_PAIR, { true, 10, 20 });

    std::vector<double> amounts;
    Attribute* lastChanged = nullptr;

private:
    // The copy has to be a TestEffect, as the cast does not check it. lastChanged is left out,
    // since it would point to an attribute of the original.
    void copyStateTo (Effect& copy) const override  { static_cast<TestEffect&> (copy).amounts = amounts; }
};
