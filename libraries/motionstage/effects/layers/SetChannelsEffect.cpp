// Takes each channel from one of another layer.
#include <motionstage/effects/layers/OtherLayer.h>

// Gathers the pictures of up to four layers, notes in one argument block which channel of which
// picture goes where, and lets the canvas do all of it in a single call. The block holds bare
// pointers into the pictures, so these must live until that call is over.
class SetChannelsEffect : public Effect
{
public:
    SetChannelsEffect() : Effect ({ "ADBE Set Channels", "Set Channels" }) {}

    void Reset() override {}       // keeps its values

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        // Checked for all four before anything is read: one slot naming a layer that can't be
        // found leaves the whole picture alone. A choice of 0 means no layer and is no obstacle.
        for (auto* each : { &red, &green, &blue, &alpha })
            if (each->layer.choice (frame) != 0 && OtherLayer::chosenBy (each->layer, frame) == nullptr)
                return;

        std::map<Layer*, Canvas> pictures;      // a layer that gives several channels is read once

        const auto pictureOf = [&] (const Slot& slot) -> Canvas*
        {
            auto* layer = OtherLayer::chosenBy (slot.layer, frame);

            if (layer == nullptr)
                return nullptr;

            // Makes an empty canvas on the first request for a layer. Later requests find that
            // entry with isNew false, so it is neither read nor scaled twice. Entries of a
            // std::map don't move when others are added, so pointers handed out earlier stay
            // valid.
            const auto [at, isNew] = pictures.try_emplace (layer);
            auto& picture = at->second;

            if (isNew && OtherLayer::read (*layer, frame, picture) && stretch.isOn (frame))
                picture.scale (canvas.getWidth(), canvas.getHeight());

            // An empty picture counts as none, and fill then leaves that channel unset.
            return picture.getWidth() > 0 ? &picture : nullptr;
        };

        // Value-initialised, since fill writes nothing for a slot without a picture.
        SetChannelArg arg {};

        const auto fill = [&] (const Slot& slot, bool& isSet, ChannelType& channel, uint32_t*& image, int32_t& width, int32_t& height)
        {
            if (const auto* picture = pictureOf (slot))
            {
                isSet = true;
                channel = OtherLayer::channel (slot.channel.choice (frame));
                image = picture->getFrameBuffer();
                width = (int32_t) picture->getWidth();
                height = (int32_t) picture->getHeight();
            }
        };

        fill (alpha, arg.setAlphaChannel, arg.channelForAlpha, arg.layerAlphaImage, arg.layerAlphaWidth, arg.layerAlphaHeight);
        fill (red, arg.setRedChannel, arg.channelForRed, arg.layerRedImage, arg.layerRedWidth, arg.layerRedHeight);
        fill (green, arg.setGreenChannel, arg.channelForGreen, arg.layerGreenImage, arg.layerGreenWidth, arg.layerGreenHeight);
        fill (blue, arg.setBlueChannel, arg.channelForBlue, arg.layerBlueImage, arg.layerBlueWidth, arg.layerBlueHeight);
        canvas.setChannels (arg);
    }

private:
    // References to attributes that the effect has added; a slot owns neither of them.
    struct Slot { Attribute &layer, &channel; };

    Slot slot (const char* layer, const char* channel)
    {
        auto& source = add (layer, ATTR_LAYER).withStep (0).withoutKeyframes();
        return { source, popup (channel, 0,
                                { "Red", "Green", "Blue", "Alpha", "Luminance", "Hue", "Lightness", "Saturation", "Full", "Off" }) };
    }

    // Members are initialised in this order, which is also the order in which the attributes are
    // added: red, green, blue, alpha, then the checkbox.
    const Slot red = slot ("Source Layer 1", "Set Red To Source 1's"), green = slot ("Source Layer 2", "Set Green To Source 2's"),
               blue = slot ("Source Layer 3", "Set Blue To Source 3's"), alpha = slot ("Source Layer 4", "Set Alpha To Source 4's");
    Attribute& stretch = checkbox ("If Layer Sizes Differ", false);
};

static const Effect::Registration<SetChannelsEffect> setChannels;
