// The editor of a parameter that stands for more of its effect than one value.
#pragma once

#include <korvane3/remixer/effects/attributes/KvAttributeComponent.h>
#include <motionstage/effects/Effect.h>

template <typename Kind>
class EffectWidget : public KvAttributeComponent
{
public:
    explicit EffectWidget (Attribute& a) : KvAttributeComponent (a), effect (static_cast<Kind&> (*static_cast<Effect*> (a.owner))) {}

    static bool suits (const Attribute& a)
    {
        return (a.type == ATTR_CUSTOM || a.type == ATTR_CURVES) && dynamic_cast<Kind*> (static_cast<Effect*> (a.owner)) != nullptr;
    }

    void setControlsEnabled (bool shouldBe) override
    {
        KvAttributeComponent::setControlsEnabled (shouldBe);
        setEnabled (shouldBe);
    }

protected:
    void change (const std::function<void()>& edit)
    {
        if (! isEnabled() || ! beginChange())
            return;

        edit();
        attribute.changed = true;
        loadDataFromEngine();
        UpdateCanvas();
    }

    static inline const juce::Colour wellColour { 33, 33, 33 };
    Kind& effect;
};
