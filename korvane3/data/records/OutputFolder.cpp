#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/StillValues.h>

juce::String getOutputLocation (const KvOutputSettings& output)
{
    const auto* still = dynamic_cast<const StillOutputValues*> (&output);
    return still != nullptr ? still->getFolderFor (still->getWhatToRender(), output.saveLocation) : output.saveLocation;
}

void setOutputLocation (KvOutputSettings& output, const juce::String& folder)
{
    auto* still = dynamic_cast<StillOutputValues*> (&output);
    const auto what = still != nullptr ? still->getWhatToRender() : kRenderPicture;
    (what == kCopyDocument ? still->documentLocation : what == kCopyVectors ? still->vectorLocation : output.saveLocation) = folder;
}
