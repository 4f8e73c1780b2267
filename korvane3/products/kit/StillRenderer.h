// Renders the items of a line with pictures that don't move: each pass writes one file.
#pragma once

#include <korvane3/data/records/StillValues.h>
#include <korvane3/products/kit/PassRenderer.h>

class StillRenderer : public PassRenderer
{
public:
    bool SetFieldOption (double, float, FieldOptions& option) override    { option = NoField; return true; }

protected:
    std::vector<Pass> makePasses (const KvVideoProductData&, const KvVideoItemSettings&, KvVideoOutputSettings&) override;
    std::unique_ptr<OutputRenderer> makeRenderer() const override;    // one that opens a picture at a time: they are large
    // Batch lists keep no range of stills.
    std::pair<int, int> getFrames (const KvVideoItemSettings&) const override    { return { 0, 1 }; }
    juce::String getReasonOf (RenderStatusCode) const override;

    // The picture for a layer. `name` has a suffix. Without one the caller gives the source its file.
    bool bindStill (Layer&, const KvVideoProductData&, const juce::String& name);
    Source& bindStill (Layer&, const KvVideoProductData&);

    // A file with the item's name and an ending. When one of them is there already, all have the same number.
    Pass makePass (const juce::String& label, const KvVideoOutputSettings&, const juce::String& ending);

private:
    std::optional<StillOutputValues> scaling;      // of the item, where its line has it
    std::shared_ptr<juce::StringArray> endings;    // of all its passes. Each has a part, as it may end without this
};
