// What a click leads to often follows as a message: the choice from a menu, the answer to a question. A busy program finds the next click
// beside it, and would handle that first: the choice would go to what the second click has chosen.
#pragma once

namespace ClickOrder
{
    // The event that is next in the queue of the display. It is asked for again after the messages.
    bool mustWait (const void* event);

    void wasHandled (const void* event);
}
