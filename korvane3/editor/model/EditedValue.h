// Something that an edit changes in place. Whatever it is, its state can be kept and put back, which is all that the history needs.
#pragma once

#include <functional>

class Composition;
class Effect;
class Layer;

struct KeptState
{
    std::function<void()> restore;
    std::function<bool()> isCurrent;        // nothing has changed since
};

using EditedValue = std::function<KeptState()>;

namespace EditedValues
{
    EditedValue ofEffect (Effect&);                     // all of it: one parameter may change others
    EditedValue ofGlyph (Layer&);                       // its fill and stroke
    EditedValue ofTransformation (Layer&);
    EditedValue ofLayers (Composition&);                // their names, sources and visibility, and how they lie over each other
}
