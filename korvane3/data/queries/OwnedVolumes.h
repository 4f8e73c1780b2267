// The volumes that the user owns, and where their previews lie. Any thread.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>
#include <platform/desktop/DriveNumbers.h>

namespace MyProductsDB
{
    std::vector<MyProductData> getMyProducts();    // by product and number, with the downloaded ones
    std::optional<MyProductData> getMyProduct (const juce::String& volume);
    bool isMyProduct (const juce::String& volume, const juce::String& version);
    bool isMyProduct (juce::StringArray& previewDiscIds);    // keeps those that are

    // Both stay as they were when the catalog doesn't know the volume.
    void getPreviewLocation (const juce::String& volume, const juce::String& version, juce::String& catalogFolder, PlayOption&);

    // Likewise, for items that may be of another version than the one here: those show the same.
    void findPreviews (const juce::String& volume, const juce::String& version, juce::String& catalogFolder, PlayOption&);

    // False: nothing was changed. `add` makes the volume the owned one among all versions of its name; `update` stores the folder
    // and option, and owns it too.
    bool addMyProduct (const MyProductData&, const juce::String& category);
    bool updateMyProduct (const MyProductData&);
    void noteDriveOf (const MyProductData&, desktop::Drive);    // on which it lies now
    bool removeMyProduct (const MyProductData&);

    // Jobs of this kind wait for a drive, to remove the previews of a volume that was uninstalled. What lies in a folder stays once a
    // volume is in use there again, wherever the user takes it later.
    static constexpr auto awaitingDrive = "awaited";
    void keepAwaited (const juce::String& folder);
    void keepAwaitedExtras (const juce::String& previewDiscId);

    // The identity that the volume also has in another line. False only when a download has taken its place.
    bool IsMultiProductLineVolumeIsInUse (const juce::String& previewDiscId, const juce::String& volume);
    void UpdateMultiProductLineVolume (const MyProductData&, VolumeState);

    // Why a volume can't be bought; nothing when it can.
    std::optional<juce::String> IsProductForSale (const juce::String& category, const juce::String& volume, const juce::String& version);

    // The folder or the vector file of an animated item.
    juce::String GetSourcePathForProject (const juce::String& category, const juce::String& volume, const juce::String& version,
                                          const juce::String& contentId);
}
