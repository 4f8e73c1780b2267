// The levels that the level editor shows: one set for each channel. It leaves the picture as it is.
#pragma once

#include <motionstage/effects/Effect.h>

class Layer;

class LevelsEffect : public Effect
{
public:
    LevelsEffect();

    void render (Canvas&, const FrameContext&) override     { UpdateChannelsVal(); }

    // The layer whose histogram the editor draws.
    void setLayer (Layer* l)                                { layer = l; }
    Layer* GetLayer() const                                 { return layer; }

    // Channels are "RGB", "RED", "GREEN", "BLUE" and "ALPHA"; any other changes nothing.
    void SetChannelLevelInfo (const juce::String& channel, double black, double white, double gamma, double outBlack, double outWhite);
    void GetChannelLevelInfo (const juce::String& channel, double& black, double& white, double& gamma, double& outBlack,
                              double& outWhite) const;

    void UpdateChannelsVal();                               // keeps the values shown as those of the chosen channel

    void SetAttrValue (Attribute&, const KeyValueObj&) override;
    void Reset() override;
    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override;
    bool LoadDataFromXml (const juce::XmlElement&) override;

private:
    using Levels = std::array<double, 5>;                   // black and white point, gamma, output black and white point
    static constexpr Levels unchanged { 0, 255, 1, 0, 255 };

    struct ChannelLevels
    {
        const char* name;
        const char* suffix;                                 // in files
        int choice;
        Levels levels = unchanged;
    };

    void copyStateTo (Effect&) const override;
    ChannelLevels* find (const juce::String& name);
    void limitInputs();

    std::array<ChannelLevels, 5> channels {
        { { "RED", "R", 2 }, { "GREEN", "G", 3 }, { "BLUE", "B", 4 }, { "RGB", "RGB", 1 }, { "ALPHA", "ALPHA", 5 } }
    };
    Layer* layer = nullptr;

    Attribute& histogram = add ("Histogram", ATTR_CUSTOM).withStep (0).withoutKeyframes();
    Attribute& shownChannel = popup ("Channel:", 1, { "RGB", "RED", "GREEN", "BLUE", "ALPHA" }).withoutKeyframes();
    std::array<Attribute*, 5> shownLevels { &slider ("Input Black", 0, 0, 255), &slider ("Input White", 255, 0, 255),
                                            &slider ("Gamma", 1, 0, 5).withStep (0.01),
                                            &slider ("Output Black", 0, 0, 255), &slider ("Output White", 255, 0, 255) };
    Attribute& original = slider ("Composite With Original", 0, 0, 100);
};
