// The effects of a layer, the first one applied first. Those of a text's composite layer lie in its text editor.
#pragma once

#include <motionstage/scene/Layer.h>

class CgTextEditor;

class EffectList
{
public:
    using Item = Effect;

    EffectList (Layer& l, CgTextEditor* ofCompositeLayer) : layer (&l), text (ofCompositeLayer) {}

    std::vector<Effect*> getAll() const;
    std::vector<Effect*> getSelected() const;
    bool accepts (const Effect&) const;

    // A copy that had grown with other letters keeps its proportion to these.
    void fit (Effect& copy, float heightOfOthers) const;
    static float heightOfLetters (const CgTextEditor&);

    std::unique_ptr<Effect> take (int index);
    void append (std::unique_ptr<Effect>);

private:
    Layer* layer;
    CgTextEditor* text;
};
