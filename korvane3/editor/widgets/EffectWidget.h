// The editor of a parameter that stands for more of its effect than one value.
#pragma once

#include <korvane3/remixer/SettingsMessage.h>
#include <korvane3/remixer/effects/attributes/KvAttributeComponent.h>
#include <motionstage/effects/Effect.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/buttons/WordButton.h>

class EffectEditor : public KvAttributeComponent
{
public:
    explicit EffectEditor (Attribute& a) : KvAttributeComponent (a), owner (*static_cast<Effect*> (a.owner)) {}

    void setControlsEnabled (bool) override;

protected:
    void change (const std::function<void()>& edit);

    // A page of the host's tabs in which the effect is worked on, or a window where there are none.
    void openPage (VIDEOSETTINGS_MSG, int swatch = -1);

    // The line at the top with the way to the effect's presets, and the button that makes it one.
    void showLibraryLine (const juce::String& caption, const juce::String& saveTip);
    void placeLibraryLine (std::initializer_list<KvImageToggleButton*> othersFromTheRight = {});
    static constexpr int libraryLineHeight = 27;

    static inline const juce::Colour wellColour { 33, 33, 33 };

private:
    Effect& owner;
    std::unique_ptr<WordButton> browseButton;
    std::unique_ptr<KvImageToggleButton> saveButton;
};

template <typename Kind>
class EffectWidget : public EffectEditor
{
public:
    explicit EffectWidget (Attribute& a) : EffectEditor (a), effect (static_cast<Kind&> (*static_cast<Effect*> (a.owner))) {}

    static bool suits (const Attribute& a)
    {
        return (a.type == ATTR_CUSTOM || a.type == ATTR_CURVES) && dynamic_cast<Kind*> (static_cast<Effect*> (a.owner)) != nullptr;
    }

protected:
    Kind& effect;
};
