// Tells others what happens to plug-ins. Each may keep it from those behind him.
#pragma once

#include <toolkit/toolkit.h>

struct PlugInEventTarget
{
    virtual ~PlugInEventTarget() = default;
    virtual void plugInEvent (int notification, void* data, bool& goesOn) = 0;
};

class PlugInEventNotifier
{
public:
    void addPlugInEventTarget (PlugInEventTarget& target)    { targets.addIfNotAlreadyThere (&target); }    // not owned

    bool notifyPlugInEventTarget (int notification, void* data) const    // false: one of them has stopped it
    {
        bool goesOn = true;

        for (auto* target : targets)
            if (goesOn)
                target->plugInEvent (notification, data, goesOn);

        return goesOn;
    }

private:
    juce::Array<PlugInEventTarget*> targets;
};
