// What the keys write: accents that are typed before their letter, and the desktop's input method, by which Japanese or Chinese is written.
// The toolkit asks here for each event of its windows, while it has the lock of its display.
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace InputMethod
{
    // Where the next key press of a window writes, in its pixels. The input method shows its list below.
    void typesAt (juce::Point<int> belowCaret);

    // True: the event is a part of a letter that comes later, as an event of its own.
    bool takes (void* event);

    // The letters of a key press, whatever the program's locale: none, one, or a whole word. `symbol` gets the key's own.
    juce::String lettersOf (void* keyEvent, unsigned long& symbol);

    void focusGained (void* display, unsigned long window);
    void focusLost (unsigned long window);
    void windowCloses (unsigned long window);
    void displayCloses();
}
