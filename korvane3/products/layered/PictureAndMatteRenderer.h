// Renders a picture with layers: a copy of the layered document as it is or, flattened, the picture that the item's composition shows,
// with its matte in a second file.
#pragma once

#include <korvane3/products/kit/DocumentRenderer.h>

class KvQuilloraRenderer : public DocumentRenderer
{
public:
    bool renderItem (KvBatchItemDS&) override;

protected:
    bool isDrawn (const KvBatchItemDS&) const override;
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
    std::vector<Pass> makePasses (const KvVideoProductData&, const KvVideoItemSettings&, KvVideoOutputSettings&) override;
    juce::String getReasonOfFailedLoad() const override    { return "Rendering Failed"; }
};
