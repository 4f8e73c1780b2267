// A document can ask for more drawing than anybody waits for: a thousand layers, each with hundreds of effects. While this lives, what its
// thread draws for a window ends after so long, and the rest is left out. Whoever isn't a window has all the time that it takes.
#pragma once

#include <toolkit/toolkit.h>

class DrawingLimit
{
public:
    explicit DrawingLimit (int ms);    // nothing while somebody else may end the drawing: see media::readersEndWhen
    ~DrawingLimit();
    JUCE_DECLARE_NON_COPYABLE (DrawingLimit)

    bool hasEnded() const    { return *wasReached; }    // something was left out

private:
    const std::shared_ptr<std::atomic<bool>> wasReached = std::make_shared<std::atomic<bool>> (false);
    const bool isSet;
};
