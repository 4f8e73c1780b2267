#include <korvane3/remixer/effects/attributes/ColorSwatchAttributeComp.h>
#include <korvane3/remixer/effects/attributes/KvCommonAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvCustomAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvFilePathAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvMinMaxThreeDAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvMinMaxThreeDLevelComponent.h>
#include <korvane3/remixer/effects/attributes/KvOverlayAttributeComponent.h>
#include <korvane3/remixer/effects/attributes/KvPositionAttributeComponent.h>
#include <motionstage/effects/Effect.h>

template <typename Editor>
static std::unique_ptr<KvAttributeComponent> make (Attribute& attribute)    { return std::make_unique<Editor> (attribute); }

std::unique_ptr<KvAttributeComponent> KvAttributeComponent::getAttributeComponent (Attribute& attribute)
{
    static const std::map<ATTRIBUTE_TYPE, std::unique_ptr<KvAttributeComponent> (*) (Attribute&)> editors
    {
        { ATTR_POINT,          make<KvPositionAttributeComponent> },
        { ATTR_LINKED_PAIR,    make<KvPositionAttributeComponent> },
        { ATTR_CUSTOM,         make<KvCustomAttributeComponent> },
        { ATTR_TOGGLED_SLIDER, make<KvOverlayAttributeComponent> },
        { ATTR_EDGE,           make<KvOverlayAttributeComponent> },
        { ATTR_TEXT,           make<KvFilePathAttributeComponent> },
        { ATTR_RANDOM_RANGE,   [] (Attribute& a) { return a.units == AttributeUnits::level ? make<KvMinMaxThreeDLevelComponent> (a)
                                                                                           : make<KvMinMaxThreeDAttributeComponent> (a); } },
        { ATTR_COLOR_STOP,     make<ColorSwatchAttributeComp> }
    };

    const auto found = editors.find (attribute.type);
    return found != editors.end() ? found->second (attribute) : make<KvCommonAttributeComponent> (attribute);
}

void KvAttributeComponent::UpdateUI()
{
    loadDataFromEngine();
    setControlsEnabled (controlsEnabled);
}

void KvAttributeComponent::SetStartPosition (int x)
{
    if (std::exchange (startPosition, x) != x)
        resized();
}

void KvAttributeComponent::setValue (const KeyValueObj& value)
{
    if (attribute.owner != nullptr)
        attribute.owner->SetAttrValue (attribute, value);
    else
        attribute.SetValue (value);

    triggerAsyncUpdate();
}
