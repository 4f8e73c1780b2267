// Renders cut-outs: the picture is read in the size that comes nearest, scaled once and written. One that is wanted in the size in which
// it comes stays as it is. Or the document that it was made from is copied.
#pragma once

#include <korvane3/products/kit/DocumentRenderer.h>

class CutoutiaRenderer : public DocumentRenderer
{
public:
    bool renderItem (KvBatchItemDS&) override;
};
