// The catalog's volumes: what they are, what the user has of them, and where their previews lie. Any thread; what isn't found
// is empty, 0 or false.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

namespace KorvaneDB
{
    // One value of a volume, by name and version
    bool isVolumeValid (const juce::String& volume);                                     // in any version
    bool isVolumeVersionAvailable (const juce::String& volume, const juce::String& version);
    bool isVolumeInstalled (const juce::String& volume, const juce::String& version);
    bool isVolumeInUse (const juce::String& volume, const juce::String& version);
    bool isPreviewsInstalled (const juce::String& volume, const juce::String& version);
    VolumeState getQuilloraVolumeState (const juce::String& volume, const juce::String& version);
    int getVolNumberOnVolume (const juce::String& volume);
    juce::String getKTLVolumeType (const juce::String& volume, const juce::String& version);    // "Frames": numbered frames
    int GetInstalledPreviewsType (const juce::String& volume, const juce::String& version);

    struct ProductOfVolume { juce::String category, previewDiscId; };
    ProductOfVolume getProdDetailOnVolume (const juce::String& volume, const juce::String& version);

    // Or by the disc of its previews
    struct VolumeVersion { juce::String name, version; };
    VolumeVersion getVolumeAndVerForPreviewDiscID (const juce::String& previewDiscId);

    struct VolumeSize { juce::int64 previewBytes, sourceBytes; };
    VolumeSize getTotalPreviewAndSourceSize (const juce::String& previewDiscId);
    juce::String GetNewProdNameForDiscId (const juce::String& previewDiscId);            // of a line that shares its type with another
    bool comesWithoutDisc (const juce::String& discId, const juce::String& volume);      // such a volume. Another one's can be called alike

    // The product of a volume's preview disc, or of a master disc. Nothing: the catalog knows neither.
    std::optional<juce::String> isPreviewDiscExists (const juce::String& discId);

    // Any columns of the volume: the keys name them and get their values. One that doesn't exist leaves all as they are.
    void GetVolumeAttributes (const juce::String& volume, const juce::String& version, juce::StringPairArray& values);
    void GetVolumeAttributes (const juce::String& previewDiscId, juce::StringPairArray& values);

    // Lists. Groups are masks; 0 takes every group.
    std::vector<VolumeInfo> getVolumes (const juce::String& category, bool masterDiscs = false, int groupMask = 0);    // in use
    std::vector<VolumeInfo> getInstalledVolumes (const juce::String& category, bool masterDiscs = false, int groupMask = 0);
    std::vector<VolumeInfo> GetMasterDiscVolumes (const juce::String& category, int group);                            // one for each label
    juce::StringArray GetMasterDiscVolumesOnProductGroupId (const juce::String& label, int group);                     // preview disc ids
    std::vector<VolumeInfo> GetVolumeInfoOnPreviewDiscIds (const juce::StringArray& previewDiscIds);
    std::vector<ContentInformation> GetAllTzFontVolumes();

    int GetNumOfProductsOnProductGroupId (int group, ProductTypes, bool installed);                   // installed, or in use
    bool IsVolInstalledForProd (const juce::String& category, const juce::String& newProductName);

    // A volume may belong to "Moodbench" as well, with a state of its own there.
    bool IsMultiProductLineVolume (const juce::String& previewDiscId);
    std::optional<VolumeInfo> GetMultiProductLineVolume (const juce::String& previewDiscId);

    // Changes
    void SetVolumeState (const juce::String& previewDiscId, VolumeState);
    void SetVolumeState (const juce::String& volume, const juce::String& previewDiscId);    // back to catalogued, when no version is in use
    void SetVolumeAttributes (const juce::String& previewDiscId, const juce::StringPairArray& values);
    void UpdateInstalledPreviewsType (const juce::String& volume, const juce::String& version, int type);
    // Notes that the volume's layer previews have arrived. No version: those of all its versions.
    void updateQuilloraVolumeState (const juce::String& volume, const juce::String& version);
    void upgradeNWX3Version();
    void SetVolumeInstallationState (const juce::String& category);    // tells KvStateManager which volumes of sounds are there

    // For each volume that lies in the old folder, or is it. False when any path could not be changed: then all are as before.
    bool updateDBWithNewCatalogLocation (const juce::String& oldFolder, const juce::String& newFolder);
}
