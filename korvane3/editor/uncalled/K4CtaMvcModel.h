// The editor's model of a cut-out.
#pragma once

#include <korvane3/editor/model/CompositionRows.h>

class K4CtaMvcModel : public K4CompositionModel
{
public:
    K4CtaMvcModel (Controller& c, Composition& shown) : K4CompositionModel (c, shown, cutOuts, nullptr) {}
};
