// Paints what lies behind the widgets of a row.
#pragma once

#include <toolkit/toolkit.h>

class Combination;

class BasePaintRoutine
{
public:
    explicit BasePaintRoutine (Combination& r) : row (r) {}
    virtual ~BasePaintRoutine() = default;

    virtual void PaintCombination (juce::Graphics&, int width, int height, bool selected) = 0;

protected:
    Combination& row;
};
