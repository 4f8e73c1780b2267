// The editor's models for each kind of item.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

// Of a typeface that brings pictures of its letters.
class K4FontsMvcModel : public K4CompositionModel
{
public:
    K4FontsMvcModel (Controller&, EditedText&);
};

// Of outlines: each layer has a fill and a stroke, and its effects fold away below a heading.
class K4MyFontsModel : public K4CompositionModel
{
public:
    K4MyFontsModel (Controller&, EditedText&);

    void addRowsOfLayer (Combination& layerRow, Layer&) override;

private:
    void addOptionRows (Combination& compositeArea) override;
};
