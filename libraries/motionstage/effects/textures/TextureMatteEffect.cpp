// Makes the picture transparent as a texture is, or as dark as it is.
#include <motionstage/effects/textures/ImageFillEffect.h>

// The base class paints the texture into the shape; the painted picture then serves only as a
// matte for the original, whose colours are kept.
class TextureMatteEffect : public ImageFillEffect
{
public:
    TextureMatteEffect() : ImageFillEffect (Names { "TextureMatteEffect", "TextureMatteEffect", "Alpha Fill" }) {}

    void ShowTextureControls() override
    {
        ImageFillEffect::ShowTextureControls();
        // Set after the base has chosen its controls, so that its choice can't hide this one.
        matteType.shown = true;
    }

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        const auto original = canvas;

        if (! fillShape (canvas, frame, {}))
            return;

        // From here on the canvas holds the original again and matte the painted texture.
        const auto matte = std::exchange (canvas, original);
        const auto set = [&] (ChannelType source, bool inverted)
        {
            canvas.setMatte (&matte, source, inverted, false, inverted, Alpha, true, 0, 0, 0, 0);
        };

        // Any choice outside 1 to 4 leaves the original as it was.
        switch (matteType.choice (frame))
        {
            case 1:     set (AlphaChannel, false); break;
            case 2:     set (LuminanceChannel, false); break;
            // Inverted alpha has a canvas function of its own, while inverted luminance goes
            // through setMatte() like the rest.
            case 3:     canvas.run (CanvasFunctions::SetMatteAlphaInverted, matte.getFrameBuffer(), matte.getWidth(), matte.getHeight(),
                                    100); break;
            case 4:     set (LuminanceChannel, true); break;
            default:    break;
        }
    }
};

static const Effect::Registration<TextureMatteEffect> textureMatte;
