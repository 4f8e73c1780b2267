// Uses the controls of a panel by their names, as a user would.
#pragma once

#include <testkit/TestKit.h>

// Finds a panel's controls by component name and type, then reads them or sets them with
// synchronous notification, so that the panel has reacted before the call returns and a test can
// check the item on its next line.
inline constexpr auto now = juce::sendNotificationSync;

template <typename Type>
Type& named (juce::Component& panel, const char* name)
{
    return dynamic_cast<Type&> (*test::findComponent (panel, [=] (juce::Component& c) { return c.getName() == name
                                                                                         && dynamic_cast<Type*> (&c) != nullptr; }));
}

inline void type (juce::Component& panel, const char* field, const char* text)
{
    named<juce::Label> (panel, field).setText (text, now);
}

inline juce::String shown (juce::Component& panel, const char* field)               { return named<juce::Label> (panel, field).getText(); }

inline void choose (juce::Component& panel, const char* box, const char* entry)
{
    auto& choices = named<juce::ComboBox> (panel, box);

    for (int i = 0; i < choices.getNumItems(); ++i)
        if (choices.getItemText (i) == entry)
            return choices.setSelectedItemIndex (i, now);

    // Reached when no entry matches; the failure is recorded and the test goes on.
    ADD_FAILURE() << entry;
}
