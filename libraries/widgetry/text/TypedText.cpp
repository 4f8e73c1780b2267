#include <widgetry/text/TypedText.h>

using juce::Component;
using juce::Label;
using juce::TextEditor;

using Fields = std::vector<Component::SafePointer<Component>>;

static void find (Component& parent, Fields& fields)
{
    for (auto* child : parent.getChildren())
        if (dynamic_cast<Label*> (child) != nullptr || dynamic_cast<TextEditor*> (child) != nullptr)
            fields.emplace_back (child);
        else
        {
            find (*child, fields);

            if (dynamic_cast<TypedText::Relay*> (child) != nullptr)
                fields.emplace_back (child);
        }
}

// A slider beside the number, or the pair that it belongs to, passes the value on, and would do so only later, too.
void TypedText::passOn (Label& label)
{
    Component::SafePointer<Component> each (&label);

    while (each != nullptr)
    {
        const Component::SafePointer<Component> parent (each->getParentComponent());

        if (auto* told = dynamic_cast<juce::ChangeBroadcaster*> (each.getComponent()))
            told->dispatchPendingMessages();

        // So does a box with a list. The cast reaches the base that can be asked for it, which is private.
        if (auto* box = dynamic_cast<juce::ComboBox*> (each.getComponent()))
            ((juce::AsyncUpdater&) *box).handleUpdateNowIfNeeded();

        if (auto* relay = dynamic_cast<TypedText::Relay*> (each.getComponent()))
            relay->passOn();

        each = parent;
    }
}

// One that a click has closed already may not have said so yet.
static void endEdit (Label& label)
{
    const Component::SafePointer<Component> stillThere (&label);

    if (label.isBeingEdited())
        label.hideEditor (label.doesLossOfFocusDiscardChanges());

    if (stillThere != nullptr)
        TypedText::passOn (label);
}

// Listeners may remove other fields.
void TypedText::takeIn (Component& parent)
{
    Fields fields;
    find (parent, fields);

    for (auto& field : fields)
        if (auto* label = dynamic_cast<Label*> (field.getComponent()))
            endEdit (*label);
        else if (auto* editor = dynamic_cast<TextEditor*> (field.getComponent()))
            juce::NullCheckedInvocation::invoke (editor->onFocusLost);    // which finds nothing new in one that wasn't touched
        else if (auto* relay = dynamic_cast<TypedText::Relay*> (field.getComponent()))
            relay->passOn();
}

bool TypedText::isIn (const Component& parent)
{
    auto* focused = dynamic_cast<TextEditor*> (Component::getCurrentlyFocusedComponent());
    return focused != nullptr && parent.isParentOf (focused);
}
