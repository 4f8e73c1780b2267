// What is being typed counts, however the user leaves the field: by a click, a key, a command or the end of the program. The toolkit
// tells a field only later that it lost the keyboard, when what it edits may have gone.
#pragma once

#include <toolkit/toolkit.h>

namespace TypedText
{
    void takeIn (juce::Component& parent);    // every field in it, at any depth, ends its edit and has told its listeners
    void passOn (juce::Label&);                   // whose edit has ended: its listeners are told now; may delete it
    bool isIn (const juce::Component& parent);    // the user is typing there

    // A component that stores changes, its own or those of fields in it, only later, several in a row as one.
    struct Relay
    {
        virtual ~Relay() = default;
        virtual void passOn() = 0;            // what waits, at once; may delete it
    };
}
