// While one lives the user takes a colour from the screen: what only marks a part of a picture must not lie over its colours. Message
// thread.
#pragma once

#include <toolkit/toolkit.h>

class ColoursAreTaken
{
public:
    ColoursAreTaken()          { change (1); }
    ~ColoursAreTaken()         { change (-1); }

    static bool now()          { return number > 0; }

private:
    static void change (int by)
    {
        number += by;

        for (int i = juce::Desktop::getInstance().getNumComponents(); --i >= 0;)
            juce::Desktop::getInstance().getComponent (i)->repaint();
    }

    static inline int number = 0;

    JUCE_DECLARE_NON_COPYABLE (ColoursAreTaken)
};
