// Rows that hold the editor of one parameter, whichever KvAttributeComponent makes for it.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

struct AttributeInfo : BaseLayerEffectInfo
{
    explicit AttributeInfo (const Attribute& a) : attribute (&a), type (a.type), name (a.name), choices (a.choices) {}

    // An effect may have made its parameters anew, at the same addresses.
    bool isOf (const Attribute& a) const    { return &a == attribute && a.type == type && a.name == name && a.choices == choices; }

    const Attribute* const attribute;
    const ATTRIBUTE_TYPE type;
    const juce::String name;
    const juce::StringArray choices;
};

namespace CreateAttributeCombination
{
    struct Edited
    {
        Layer& layer;
        std::vector<EditedValue> values;        // what the history keeps
        std::function<void()> load, store;      // for an attribute that only stands for a part of that
    };

    // Rows of a group start have an arrow. The depth counts the groups around it.
    Combination::Ptr GetAttributeCombination (K4CompositionModel&, Attribute&, Edited, int depth);

    // Brings the rows below an effect's row, after the first ones, in line with the parameters that it shows.
    void matchParameters (K4CompositionModel&, Combination& effectRow, int numFixed, Layer&, Effect&);
}
