// Moves the pixels by how bright another layer is at each place.
#include <motionstage/effects/layers/OtherLayer.h>

// Turns the two distances into canvas pixels, then hands them over with a map read from another
// layer and the channel that steers each direction. Without a chosen map layer the whole picture
// is shifted by those distances instead. If a layer is chosen but can't be found or read, the
// picture stays as it is, without that shift.
class DisplacementMapEffect : public Effect
{
public:
    DisplacementMapEffect() : Effect ({ "ADBE Displacement Map", "Displacement Map", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        if (frame.sizeIsFixed)
            return;

        const auto right = frame.pixelsOnCanvas (maxHorizontal.number (frame)), down = frame.pixelsOnCanvas (maxVertical.number (frame));

        // The remainder drops whole turns and keeps the sign: on a canvas 100 wide, 250 becomes 50
        // and -250 becomes -50. The lower bound of 1 prevents a division by zero on an empty
        // canvas.
        if (mapLayer.choice (frame) == 0)
            return canvas.offset (right % std::max (1L, canvas.getWidth()), down % std::max (1L, canvas.getHeight()));

        auto* layer = OtherLayer::chosenBy (mapLayer, frame);
        Canvas map;

        if (layer != nullptr && OtherLayer::read (*layer, frame, map))
            canvas.displacementMap (&map, channel (horizontal, frame), right, channel (vertical, frame), down, wraps.isOn (frame));
    }

private:
    static ChannelType channel (const Attribute& attribute, const FrameContext& frame)
    {
        const auto choice = attribute.choice (frame);
        // FullBlackChannel has to be caught first, because OtherLayer::channel doesn't list it
        // among the channels it lets through.
        return choice == FullBlackChannel ? FullBlackChannel : OtherLayer::channel (choice);
    }

    // The order of the entries matters: channel() takes the number of the choice as a ChannelType,
    // without a table between them.
    Attribute& use (const char* name)
    {
        return popup (name, 0, { "Red", "Green", "Blue", "Alpha", "Luminance", "Hue", "Lightness", "Saturation", "Full", "Half", "Off" });
    }

    Attribute& mapLayer = add ("Displacement Map Layer", ATTR_LAYER).withoutKeyframes();
    Attribute& horizontal = use ("Use For Horizontal Displacement");
    Attribute& maxHorizontal = slider ("Max Horizontal Displacement", 0, -32000, 32000);
    Attribute& vertical = use ("Use For Vertical Displacement");
    Attribute& maxVertical = slider ("Max Vertical Displacement", 0, -32000, 32000);
    // Whatever is chosen here, the map is stretched.
    Attribute& behavior = popup ("Displacement Map Behavior", 0, { "Center Map", "Stretch Map to Fit", "Tile Map" });
    Attribute& wraps = checkbox ("Edge Behavior", false);
};

static const Effect::Registration<DisplacementMapEffect> displacementMap;
