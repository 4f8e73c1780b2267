// Mixes each colour anew from all three.
#include <motionstage/effects/WithOriginal.h>
#include <rasterdeck/Canvas.h>

// Reads twelve weights at the frame's time, cuts them to whole numbers and passes them with the
// monochrome switch in one argument to the canvas, where the mixing is done. The weights stand in
// one array, four to each resulting colour, and render depends on that order. The second class
// puts the same mixing inside WithOriginal under a name of its own.
class ChannelMixerEffect : public Effect
{
public:
    ChannelMixerEffect() : ChannelMixerEffect (Names { "ADBE CHANNEL MIXER", "Channel Mixer" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // The cast drops the fraction: 99.9 mixes as 99, and -0.5 as 0.
        const auto of = [&] (size_t i) { return (int32_t) weights[i]->number (frame); };
        ChannelMixerArg arg { of (0), of (1), of (2), of (3), of (4), of (5), of (6), of (7), of (8), of (9), of (10), of (11),
                              monochrome.isOn (frame) };
        canvas.run (CanvasFunctions::ChannelMixer_32_LE, arg);
    }

protected:
    explicit ChannelMixerEffect (const Names& names) : Effect (names) {}

private:
    Attribute* weight (const char* name, double initial = 0)    { return &slider (name, initial, -200, 200); }

    // Index is four times the resulting colour plus the source, so 5 is Green-Green and 7 is
    // Green-Const. A new entry in between would shift what render passes on.
    std::array<Attribute*, 12> weights { &weight ("Red-Red", 100)->withStep (0.1),
                                         weight ("Red-Green"),
                                         weight ("Red-Blue"),
                                         weight ("Red-Const"),
                                         weight ("Green-Red"),
                                         weight ("Green-Green", 100),
                                         weight ("Green-Blue"),
                                         weight ("Green-Const"),
                                         weight ("Blue-Red"),
                                         weight ("Blue-Green"),
                                         weight ("Blue-Blue", 100),
                                         weight ("Blue-Const") };
    Attribute& monochrome = checkbox ("Monochrome", false);
};

class cg_ChannelMixerEffect : public WithOriginal<ChannelMixerEffect>
{
public:
    cg_ChannelMixerEffect() : WithOriginal (Names { "CG_ChannelMixer", "CG_ChannelMixer" }) {}
};

static const Effect::Registration<ChannelMixerEffect> channelMixer;
static const Effect::Registration<cg_ChannelMixerEffect> designChannelMixer;
