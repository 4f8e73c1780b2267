// Renders a picture with layers: a copy of the layered document as it is or, flattened, the picture that the item's composition shows,
// with its matte in a second file.
#pragma once

#include <korvane3/products/kit/StillRenderer.h>

class KvQuilloraProductData;

class KvQuilloraRenderer : public StillRenderer, juce::Thread, juce::Timer
{
public:
    KvQuilloraRenderer() : Thread ("CopyPSD") {}
    ~KvQuilloraRenderer() override;

    bool renderItem (KvBatchItemDS&) override;
    void CancelledRendering() override;

protected:
    bool bindMedia (const KvVideoProductData&, const KvVideoItemSettings&, Composition&) override;
    std::vector<Pass> makePasses (const KvVideoProductData&, const KvVideoItemSettings&, KvVideoOutputSettings&) override;

private:
    void run() override;                       // copies the document
    void timerCallback() override;             // reports how far it is

    std::unique_ptr<KvQuilloraProductData> copied;
    std::atomic<double> progress { 0 };
    bool isCopied = false;
};
