/*
 * Ties two numbers and their link to an attribute: loading fills them from x, y and the flag, and
 * a change of a number or a click on the link writes all three back as one value.
 */
#include <korvane3/remixer/effects/attributes/KvPositionAttributeComponent.h>

KvPositionAttributeComponent::KvPositionAttributeComponent (Attribute& a)
    : AttributeRow (a), numbers ("Position ", a.type == ATTR_LINKED_PAIR ? NumberPair::linkable : NumberPair::separate)
{
    // Limits are set only if both ends exist, and both numbers share the x components as their
    // range.
    if (attribute.minimum && attribute.maximum)
        numbers.setLimits (attribute.minimum->x, attribute.maximum->x);

    numbers.setDelta (attribute.step);
    numbers.addChangeListener (this);
    numbers.onLinkClick = [this] { changeListenerCallback (&numbers); };
    addControl (numbers);
    KvPositionAttributeComponent::loadDataFromEngine();
}

void KvPositionAttributeComponent::loadDataFromEngine()
{
    numbers.setLinked (attribute.value.flag);
    numbers.setValues (attribute.value.x, attribute.value.y);
}

void KvPositionAttributeComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    setValue ({ numbers.isLinked(), numbers.getX(), numbers.getY() });
}
