// The backgrounds of the layer editor's rows. Nothing is painted left of a row's indent.
#pragma once

#include <triadframe/rows/BasePaintRoutine.h>

class EffectMainHeaderPaintRoutine : public BasePaintRoutine
{
public:
    using BasePaintRoutine::BasePaintRoutine;
    void PaintCombination (juce::Graphics&, int width, int height, bool selected) override;
};

class EffectSubHeaderPaintRoutine : public BasePaintRoutine
{
public:
    using BasePaintRoutine::BasePaintRoutine;
    void PaintCombination (juce::Graphics&, int width, int height, bool selected) override;
};

class LayerPaintRoutine : public BasePaintRoutine
{
public:
    using BasePaintRoutine::BasePaintRoutine;
    void PaintCombination (juce::Graphics&, int width, int height, bool selected) override;
};
