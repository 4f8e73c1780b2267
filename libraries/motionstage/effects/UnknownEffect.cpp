#include <motionstage/effects/UnknownEffect.h>

static constexpr auto ownName = "Unknown Effect";

class UnknownEffect : public Effect
{
public:
    UnknownEffect() : Effect ({ ownName, ownName, ownName }) {}

    void render (Canvas&, const FrameContext&) override {}

    juce::String GetUniqueEffectName() const override       { return stored.getStringAttribute ("uniqname", ownName); }
    juce::String GetEffectName() const override             { return stored.getStringAttribute ("name", ownName); }
    juce::String GetEffectNameForDisplay() const override   { return GetEffectName() + " (not installed)"; }

    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override
    {
        auto element = std::make_unique<juce::XmlElement> (stored);
        element->setAttribute ("id", id);
        element->setAttribute ("isEnabled", enabled ? 1 : 0);
        return element;
    }

    bool LoadDataFromXml (const juce::XmlElement& element) override
    {
        if (! element.hasTagName ("EFFECT"))
            return false;

        stored = element;
        enabled = element.getBoolAttribute ("isEnabled");
        return true;
    }

private:
    void copyStateTo (Effect& copy) const override          { static_cast<UnknownEffect&> (copy).stored = stored; }

    juce::XmlElement stored { "EFFECT" };
};

static const Effect::Registration<UnknownEffect> unknown;

std::unique_ptr<Effect> readEffect (const juce::XmlElement& element)
{
    auto effect = Effect::getEffectByName (element.getStringAttribute ("uniqname"));

    if (effect == nullptr)
        effect = std::make_unique<UnknownEffect>();

    return effect->LoadDataFromXml (element) ? std::move (effect) : nullptr;
}
