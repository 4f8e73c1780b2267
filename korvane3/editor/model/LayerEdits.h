// All edits of the layer editor. Each leaves one step in the history, unless it changes nothing, and has rows, thumbnails and host
// follow. A step owns the layers and effects that are out, and puts the same objects back, since others point at them.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

class SourceInfoGroup;

namespace MvcCommonFunctions
{
    using Model = K4CompositionModel;

    //---- Values. The layer is the one that looks different afterwards.
    void SetValue (Model&, Layer&, const EditedValue&, const std::function<void()>& change);
    void ChangeEffect (Model&, Layer&, Effect&, const std::function<void()>& change);
    void ChangeLayer (Model&, Layer&, const std::function<void()>& change);      // of EditedValues::ofLayers; the matte below follows

    std::vector<EditedValue> valuesOf (Model&, Effect&);    // what ChangeEffect keeps
    Layer& findOwner (Model&, const Effect&);               // the composite layer, when no other has it

    // The same in steps: all that one widget changes until it says that it is done are one.
    void BeginChange (Model&, Layer&, juce::int64 widgetId, const std::vector<EditedValue>&);
    bool ChangeMade (Model&, Layer&, juce::int64 widgetId, bool isDone);    // true: there is a step
    void GiveUpChange (Model&);                             // all is as it was at its beginning

    //---- Which layers there are, and their order
    struct NewLayer
    {
        std::unique_ptr<Layer> layer;
        const Layer* before;                    // null: on top
    };

    void InsertLayers (Model&, std::vector<NewLayer>, VIDEOSETTINGS_MSG);
    void copyBlends (Model&, const Layer& original, const Layer& copy);
    void DeleteLayers (Model&, const std::vector<Layer*>&);
    void MoveLayers (Model&, const std::vector<Layer*>&, Layer& target);

    //---- Which effects there are, and their order. Each layer gets copies of those that it accepts; false when none was taken.
    // The blends of textures that those draw, and the letters on which they lie, are the text's own, if no others are given.
    bool InsertEffects (Model&, const std::vector<Layer*>&, const std::vector<const Effect*>&, const Effect* before = nullptr,
                        const SourceInfoGroup* blends = nullptr, float heightOfLetters = 0);
    void ReplaceEffects (Model&, const std::map<Layer*, std::vector<const Effect*>>& originals, const SourceInfoGroup& blends,
                         float heightOfLetters);
    void DeleteEffects (Model&, const std::vector<Layer*>&, bool onlySelected);
    void MoveEffects (Model&, Layer&, const std::vector<Effect*>&, Effect& target);
}
