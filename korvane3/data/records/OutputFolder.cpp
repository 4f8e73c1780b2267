/*
 * Reads and changes the folders of output settings, where a still may have separate ones for its
 * document and its vectors. What the still is set to render decides which folder is meant.
 */
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/StillValues.h>

juce::String getOutputLocation (const KvOutputSettings& output)
{
    const auto* still = dynamic_cast<const StillOutputValues*> (&output);
    return still != nullptr ? still->getFolderFor (still->getWhatToRender(), output.saveLocation) : output.saveLocation;
}

void setOutputLocation (KvOutputSettings& output, const juce::String& folder)
{
    auto* still = dynamic_cast<StillOutputValues*> (&output);
    // Other outputs count as rendered pictures, so the branches that use the still pointer are
    // reached only when it isn't null.
    const auto what = still != nullptr ? still->getWhatToRender() : kRenderPicture;
    (what == kCopyDocument ? still->documentLocation : what == kCopyVectors ? still->vectorLocation : output.saveLocation) = folder;
}

void changeOutputFolders (KvOutputSettings& output, const std::function<juce::String (const juce::String& folder)>& change)
{
    output.saveLocation = change (output.saveLocation);

    // Both folders are changed whatever the still renders now, so withoutFolder leaves none
    // behind.
    if (auto* still = dynamic_cast<StillOutputValues*> (&output))
        for (auto* own : { &still->documentLocation, &still->vectorLocation })
            *own = change (*own);
}

std::unique_ptr<KvOutputSettings> withoutFolder (const KvOutputSettings& output)
{
    auto copy = output.createCopy();
    changeOutputFolders (*copy, [] (auto&) { return juce::String(); });
    return copy;
}

juce::String chooseStoredFolder (const juce::InputStream& list, const juce::String& stored, const juce::String& usual)
{
    // The stream itself carries its origin as a second base class. One without it gets the usual
    // folder.
    const auto* origin = dynamic_cast<const ListOrigin*> (&list);
    return origin != nullptr && origin->isPutByHere && stored.isNotEmpty() ? stored : usual;
}

juce::String getGivenName (const KvBatchItemDS& item)
{
    const auto name = item.outputSettings != nullptr ? item.outputSettings->saveName : juce::String();
    // A name equal to the item's ID or name doesn't count as given.
    return name == item.productData->getItemID() || name == item.productData->getItemName() ? juce::String() : name;
}
