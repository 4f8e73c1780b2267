// All that is asked of the service about shared presets, in the name of one customer or of nobody. A value for a worker to take
// along: each call waits for the service. No result, or false: the service wasn't reached, or refused.
#pragma once

#include <netfetch/Customer.h>
#include <netfetch/FontPresetData.h>
#include <netfetch/WebService.h>

// One file to share.
struct UploadStructure
{
    juce::File file;
    juce::String presetName, description, keywords, productId, fileType, uniqueId;
    juce::String dependencies, productDependencies;    // of a preset: unique ids and codes of volumes, with commas between
    std::vector<UploadStructure> dependencyList;       // those files that go before it
};

class FontPresetManager
{
public:
    enum SortByOption { keRatings, keDownloads, keAge, keCustomerid, keViews };

    explicit FontPresetManager (std::optional<Customer> asker = {}) : customer (std::move (asker)) {}

    std::optional<std::vector<FontPresetData>> GetPresetList (int filterValue, int sortBy, const juce::String& productId,
                                                              const juce::String& installedProducts) const;
    std::vector<FilterStructure> GetFilterList() const;

    struct FileInfo { juce::String uniqueId, name, url; };
    std::optional<FileInfo> GetFileInfoOnUnqiueId (const juce::String& uniqueId) const;
    std::optional<juce::StringArray> GetDependeciesOnUniqueId (const juce::String& uniqueId) const;
    std::optional<bool> CheckFileAvailabilityOnUniqueId (const juce::String& uniqueId) const;
    bool SetAsViewed (const juce::String& uniqueId, const juce::String& actionPerformed) const;

    // These need a customer.
    struct Rating { double average; int count; };
    std::optional<Rating> SetRatingForFonts (const juce::String& presetId, double value) const;
    bool SetCommentsForFonts (const juce::String& presetId, const juce::String& comment) const;
    bool RenamePreset (const juce::String& uniqueId, const juce::String& newName) const;
    bool DeletePreset (const juce::String& uniqueId) const;
    bool DeleteForever (const juce::String& uniqueId) const;
    bool UndoDelete (const juce::String& uniqueId) const;
    bool Upload (const UploadStructure&, bool hasImagesEmbedded) const;    // this one file, and its activation

private:
    using Arguments = std::initializer_list<std::pair<const char*, juce::String>>;
    WebService::Reply ask (const char* action, Arguments) const;
    WebService::Reply askAsCustomer (const char* action, Arguments) const;

    std::optional<Customer> customer;
};
