/*
 * Gives each widget description its id, and sets its custom component, owned or borrowed, and its
 * button pictures.
 */
#include <triadframe/rows/Row.h>

WidgetProperties::WidgetProperties (WidgetKind kind, const juce::String& componentName)
    : widgetKind (kind), name (componentName), widgetUniqueId (Combination::nextUniqueId (true))
{
}

void WidgetProperties::SetCustomComponent (std::unique_ptr<juce::Component> component)
{
    // The pointer is taken first, because the move leaves the argument empty.
    customComponent = component.get();
    ownComponent = std::move (component);
}

void WidgetProperties::BorrowCustomComponent (juce::Component& component)
{
    ownComponent = nullptr;
    customComponent = &component;
}

void WidgetProperties::setImages (SkinImage normal, SkinImage down, SkinImage over)
{
    normalImage = normal;
    downImage = down;
    overImage = over;
    compWidth = normal.getWidth();
    compHeight = normal.getHeight();
}
