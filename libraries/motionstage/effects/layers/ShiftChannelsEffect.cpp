// Takes each channel from another one of the same pixel.
#include <motionstage/effects/Effect.h>
#include <rasterdeck/Canvas.h>

// Translates the four choices into channel types through one table and passes them to the canvas
// in a single call. Only the current picture is involved, no other layer.
class ShiftChannelsEffect : public Effect
{
public:
    ShiftChannelsEffect() : Effect ({ "ADBE Shift Channels", "Shift Channels" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto from = [&] (const Attribute& source)
        {
            // Indexed by the number of the choice, so it must follow the order of the popup in
            // source(). Entry 0 stands for no choice; 5, "Luminance", gives LuminanceChannel; 6 to
            // 8, hue, lightness and saturation, give NoChannel.
            static constexpr ChannelType types[] { NoChannel, AlphaChannel, RedChannel, GreenChannel, BlueChannel, LuminanceChannel,
                                                   NoChannel, NoChannel, NoChannel, FullWhiteChannel, FullBlackChannel };
            return types[std::min (source.choice (frame), 10)];
        };

        canvas.shiftChannels (from (alpha), from (red), from (green), from (blue));
    }

private:
    Attribute& source (const char* name)
    {
        return popup (name, 0, { "Alpha", "Red", "Green", "Blue", "Luminance", "Hue", "Lightness", "Saturation", "Full On", "Full Off" });
    }

    Attribute& alpha = source ("Take Alpha From");
    Attribute& red = source ("Take Red From");
    Attribute& green = source ("Take Green From");
    Attribute& blue = source ("Take Blue From");
};

static const Effect::Registration<ShiftChannelsEffect> shiftChannels;
