// Between the user's presets and the community: packages are made ready and shared with all that they use, and what comes from
// there is checked, filed and recorded. Message thread.
#pragma once

#include <korvane3/presets/ParentInfo.h>
#include <kit/ProductTypes.h>
#include <netfetch/ServiceWorker.h>

class BaseController;
class LYPresetData;

namespace PresetUtilities
{
    using UploadEnded = std::function<void (bool isShared)>;

    // `edited` brings name, description and keywords. False: nothing is sent, since nobody is signed in, the package is unusable or
    // on its way already; the caller says so. Later failures are told to the user, and he may try again. Textures of his own go along only
    // if he agrees; otherwise nothing is sent.
    bool UploadFont (const juce::File& package, const juce::String& productId, const juce::String& productDependencies,
                     const LYPresetData* edited, UploadEnded = {});
    bool UploadGrainblend (const juce::File& package, const juce::String& productId, const LYPresetData& edited,
                           const juce::String& productDependencies, UploadEnded = {});

    // For a package that holds its preset in a form of its own, as a layout does.
    bool UploadPreset (const juce::File& package, const juce::String& productId, const juce::String& productDependencies,
                       const LYPresetData& preset,
                       const LYPresetData* edited, UploadEnded = {});

    enum class UploadState { notUploaded, uploading, uploaded };
    UploadState getUploadState (const juce::String& uniqueId);

    // These change what the package says of itself. False: it is as it was.
    bool UpdateGrainblend (const juce::File& package, const LYPresetData& edited);
    bool AddParentInfo (const juce::File& package, ParentDetails);

    juce::String CreateDependencyList (ProductTypes);                    // codes of the installed volumes, with commas between
    juce::String getCommunityProductId (const juce::String& fontVolume);

    // The browser, listing what was shared for that font volume, or the blends of textures. Its downloads are filed from then on.
    BaseController& openCommunityFonts (const juce::String& fontVolume);
    BaseController& openCommunityMix (const juce::String& productId);
    BaseController& getCommunityMix();    // as it is; the catalog keeps records of what it reports

    // Files a preset that has come though nobody waits for it: the program was ended while it was under way.
    void takeLateArrival (const juce::File&, const juce::String& address, ServiceWorker& reader);    // which reads the package
}
