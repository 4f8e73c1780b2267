// Something that an edit changes in place. Whatever it is, its state can be kept and put back, which is all that the history needs.
#pragma once

#include <functional>
#include <vector>

class Composition;
class Effect;
class Layer;
class SourceInfoGroup;

struct KeptState
{
    std::function<void()> restore;
    std::function<bool()> isCurrent;        // nothing has changed since
};

using EditedValue = std::function<KeptState()>;

// What an edit may change, and how that was before it
using KeptValues = std::vector<std::pair<EditedValue, KeptState>>;

namespace EditedValues
{
    EditedValue ofEffect (Effect&);                     // all of it: one parameter may change others
    EditedValue ofBlend (SourceInfoGroup&, Effect&);    // which one it draws in place of its texture
    EditedValue ofGlyph (Layer&);                       // its fill and stroke
    EditedValue ofTransformation (Layer&);
    EditedValue ofLayers (Composition&);                // their names, sources and visibility, and how they lie over each other
}
