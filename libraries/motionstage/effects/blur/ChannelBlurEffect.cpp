// Softens each channel by itself.
#include <motionstage/effects/blur/BlurDimensions.h>
#include <rasterdeck/Canvas.h>

class ChannelBlurEffect : public Effect
{
public:
    ChannelBlurEffect() : Effect ({ "ADBE Channel Blur", "Channel Blur", "", 0 }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // The sliders hold lengths in source pixels: 10 at a frame scale of 2 is a radius of 5,
        // and with "Horizontal" chosen that gives 5 across and 0 down.
        const auto radii = [&] (const Attribute& channel)
        {
            return BlurDimensions::radii (dimensions.choice (frame), frame.onCanvas (channel.number (frame)));
        };

        // All four share one choice of direction, so either all have radii or none has. Without a
        // valid choice, as with the initial 0, the picture stays as it is.
        if (const auto a = radii (alpha), r = radii (red), g = radii (green), b = radii (blue); a && r && g && b)
        {
            // Filled by position: alpha comes first here, though it is the last of the four
            // sliders.
            ChannelBlurArg arg { a->x, a->y, r->x, r->y, g->x, g->y, b->x, b->y, repeatEdges.isOn (frame) };
            canvas.run (CanvasFunctions::ChannelBlur_32_LE, arg);
        }
    }

private:
    Attribute& red = slider ("Red Blurriness", 0, 0, 32767);
    Attribute& green = slider ("Green Blurriness", 0, 0, 32767);
    Attribute& blue = slider ("Blue Blurriness", 0, 0, 32767);
    Attribute& alpha = slider ("Alpha Blurriness", 0, 0, 32767);
    Attribute& repeatEdges = checkbox ("Edge Behavior", false);
    Attribute& dimensions = popup ("Blur Dimensions", 0, BlurDimensions::names());
};

static const Effect::Registration<ChannelBlurEffect> channelBlur;
