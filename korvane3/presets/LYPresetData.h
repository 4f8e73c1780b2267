// What a preset says about itself and which packages it needs; and the one document, "PRESET", in which a font, a layout, a blend
// of textures or a draft is stored with all its parts.
#pragma once

#include <korvane3/presets/AlternateSets.h>
#include <korvane3/presets/ParentInfo.h>
#include <korvane3/presets/PatternGroup.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <korvane3/presets/TextureInfoSet.h>

class Source;

// The parts of a preset, which belong to the caller. One that is null is neither written nor read.
struct PresetParts
{
    Composition* composition = nullptr;                             // reading sets it to a new one of the project
    std::vector<Source*>* sources = nullptr;
    AlternateSets* sets = nullptr;
    std::vector<std::unique_ptr<Effect>>* effects = nullptr;        // on the whole text, which were read
    PatternGroup* patterns = nullptr;
    PatternGroup* textures = nullptr;
    SourceInfoGroup* sourceInfo = nullptr;
    std::vector<Effect*> onText;                                    // the same effects, to be written or to get their textures
};

// While one lives, looks are read on this thread that the user may have from others. They name none of the textures that he made himself,
// which show his pictures, but those he has shared.
class LookOfOthers
{
public:
    explicit LookOfOthers (const juce::File& look, bool mayBe = true)    { package = mayBe ? look : package; }
    ~LookOfOthers()                                                      { package = before; }
    LookOfOthers (const LookOfOthers&) = delete;

    static bool isRead()    { return package != juce::File(); }
    static inline thread_local juce::File package;

private:
    const juce::File before = package;
};

class LYPresetData
{
public:
    juce::String name, designedBy, description, keywords, UniqueID;
    juce::Colour color;
    int option = 4;                         // of the background
    int PresetBGType = 1;                   // only kept
    TextureInfoSet textureInfo, patternInfo;
    ParentInfo parents;

    // The element "PresetData".
    std::unique_ptr<juce::XmlElement> GetXml() const;
    void LoadFromXml (const juce::XmlElement*);

    // Trimming changes the parts themselves: it is for copies.
    std::unique_ptr<juce::XmlElement> GetPresetXml (const PresetParts&, bool trimLayers = false, bool dropDisabledEffects = false);
    std::unique_ptr<juce::XmlElement> GetGBKPresetXml (Composition*, PatternGroup* patterns, PatternGroup* textures, bool trimLayers,
                                                       bool dropDisabledEffects);

    // From the ids of the sources in the file to their new ones. The fills still have the paths of the machine that saved them.
    std::map<int, int> LoadPresetXml (const juce::XmlElement*, PresetParts&);

    static bool canBeKept (const juce::XmlElement& preset);    // as it is written once it was read

    // Points the fills at the packages of this machine's libraries.
    void SetTzXPathForEffects (const PresetParts&) const;

    static void TrimComposition (const PresetParts&, bool trimLayers, bool dropDisabledEffects);
    void CreateEffectInfoSet (const PresetParts&);
};
