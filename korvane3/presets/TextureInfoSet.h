// Which packages a preset needs, of textures or of patterns: a record for each effect that draws one.
#pragma once

#include <toolkit/toolkit.h>

struct TextureInfo
{
    static constexpr size_t numberOfSwatches = 9;
    static constexpr int wholeText = -1;                            // in place of a layer: an effect on all of the text

    int layerIndex = 0, effectIndex = 0;
    juce::String effectUniqueName, uniqueId;
    juce::String contents;                                          // others can use the id for another package
    int textureVersion = -1;

    std::array<juce::String, numberOfSwatches> swatchUniqueIds, swatchContents;    // of a texture flip-flop
    std::array<int, numberOfSwatches> swatchVersions {};

    bool hasDependency = false;                                     // the fill draws a blend of textures:
    std::optional<juce::XmlElement> dependencyXml;
};

struct TextureInfoSet
{
    std::vector<TextureInfo> items;                                 // of the composition's layers, and of the whole text
    std::map<int, std::vector<TextureInfo>> groups;                 // of alternates, by the id of their group
    juce::StringArray uniqueIds;                                    // all that the preset needs, each once

    void Clear()                                                    { *this = {}; }
    void AddTextureItemToComposition (const TextureInfo&);
    void AddTextureItemToAG (const TextureInfo& info, int groupId)  { groups[groupId].push_back (info); }
    void AddDependencyUniqueIDs (const juce::XmlElement& blend);
    juce::String contentsOf (const juce::String& uniqueId) const;
    const std::vector<TextureInfo>* GetTextureSetForGroupId (int) const;

    std::unique_ptr<juce::XmlElement> GetXml() const;               // "EFFECT_LINK_INFO"
    void LoadFromXml (const juce::XmlElement* parent);              // of that element

private:
    void addIdsOf (const TextureInfo&);
};
