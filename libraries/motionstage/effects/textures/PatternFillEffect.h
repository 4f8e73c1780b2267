// Covers the picture's shape with copies of a small pattern, which can vary in place, direction and size.
#pragma once

#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// The member initialisers run in the order of declaration and add the attributes as they go,
// opening and closing groups on the way. Moving a member therefore moves its attribute, and may
// put it into another group.
class PatternFillEffect : public Effect
{
public:
    PatternFillEffect() : Effect ({ "Pattern Fill", "Pattern Fill", "Pattern Fill", 0 }) {}

    void render (Canvas&, const FrameContext&) override;

    // The folder or the package that holds the pattern.
    void SetPreviewLocation (const juce::String& location)      { path.value.text = location; }

    void AttributeValueChanged (Attribute&) override;
    void UnloadResources() override;
    // With both above 0, render() makes tiles of this size, scaled to the canvas and centred,
    // instead of tiles as large as the canvas. The values stay until something else sets them.
    void PrepareForGlyph (const GlyphPlace&) override           { width.value = height.value = 2560; }

private:
    // A value for all copies, or one for each, drawn between two limits.
    struct Varied { Attribute &value, &isRandom, &limits; };

    // The first two numbers of the limits are the ends of the range; drawTiles() hands on the
    // third separately.
    Varied varied (Attribute& value, const KeyValueObj& limits, double lowest, double highest, AttributeUnits);
    // The numbers are percentages, which drawTiles() divides by 100. The lower limit is 1 for a
    // cell but 0 for a scale, a case that drawTiles() allows for when it divides.
    Attribute& size (const char* name, double initial, double lowest)
    {
        return add (name, ATTR_LINKED_PAIR, { true, initial, initial }).withLimits ({ false, lowest, lowest }, { false, 100, 100 })
                   .withUnits (AttributeUnits::percent).withoutKeyframes();
    }
    // The limits match the bound of 100 to which drawTiles() cuts these values.
    Attribute& distance (const char* name)
    {
        return point (name, 0, 0).withLimits ({ -100, -100 }, { 100, 100 }).withUnits (AttributeUnits::pixels).withoutKeyframes();
    }

    bool loadPattern();
    void drawTiles (long width, long height, const FrameContext&);

    Attribute& library = add ("Pattern Library", ATTR_CUSTOM).withoutKeyframes();
    Attribute& arrangement = group ("Pattern Attributes").startingGroup();
    Attribute& spacing = distance ("Spacing between tiles");
    Attribute& cell = size ("Tile Size", 10, 1);
    // distance() is an argument and so runs before varied() does: the value stands ahead of its
    // switch and limits in the list.
    const Varied offset = varied (distance ("Offset Position"), { 0, 100, 50 }, -100, 100, AttributeUnits::pixels);
    const Varied rotation = varied (slider ("Rotation", 0, 0, 360).withUnits (AttributeUnits::percent), { 0, 360, 180 }, 0, 360,
                                    AttributeUnits::degrees);
    const Varied scale = varied (size ("Scale", 100, 0), { -100, 100, 0 }, 0, 100, AttributeUnits::pixels);
    // Not read when drawing; the call at this place closes the group that was opened above.
    Attribute& arrangementEnd = group();
    Attribute& composite = checkbox ("Composite with original", false).withoutKeyframes();
    // Has to be absolute, or loadPattern() reads nothing.
    Attribute& path = add ("Folder or TzD path", ATTR_TEXT).withoutKeyframes().keptOnReset();
    Attribute& fileName = add ("Pattern File name", ATTR_TEXT).withoutKeyframes().keptOnReset();
    Attribute& contentType = checkbox ("QFF Content Type", true).withoutKeyframes();         // only kept
    // Below 1 in either of these two means no size of its own.
    Attribute& width = add ("RescaleWidth", ATTR_SLIDER, -1).withUnits (AttributeUnits::pixels).withoutKeyframes().hidden();
    Attribute& height = add ("RescaleHeight", ATTR_SLIDER, -1).withUnits (AttributeUnits::pixels).withoutKeyframes().hidden();
    Attribute& resampleFirst = checkbox ("Use FreeImage Scaling", false).withoutKeyframes();
    Attribute& filter = add ("Scale Filter", ATTR_SLIDER, (int) FILTER_LANCZOS3).withoutKeyframes();

    Canvas pattern;
    // Path and file name of the last attempt, in this order, whether it succeeded or not.
    juce::StringArray loadedFrom;

    Canvas tiles;                               // as drawn last, for these values and this scale
    // Empty means that the tiles have to be drawn again.
    std::vector<KeyValueObj> drawnFor;
    float drawnAt = 0;
};
