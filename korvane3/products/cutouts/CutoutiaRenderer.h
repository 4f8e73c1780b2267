// Renders cut-outs: the picture is read in the size that comes nearest, scaled once and written. One that is wanted in the size in which
// it comes stays as it is. What the user has arranged on its canvas is drawn as it stands there. Or the document that it was made from is
// copied.
#pragma once

#include <korvane3/products/kit/DocumentRenderer.h>

class CutoutiaRenderer : public DocumentRenderer
{
public:
    bool renderItem (KvBatchItemDS&) override;

private:
    bool isDrawn (const KvBatchItemDS&) const override;
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;

    std::shared_ptr<juce::File> unpacked;    // of the last download
};
