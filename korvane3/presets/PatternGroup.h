// The named groups of patterns or textures that a preset offers its fills.
#pragma once

#include <toolkit/toolkit.h>

struct PatternInfo
{
    juce::String name, fileName;
    int seamlessOption = 4;
};

struct PatternInfoSet
{
    juce::String name;
    std::vector<PatternInfo> items;

    // A pattern without a name is called like its file.
    void AddPatternItem (const juce::String& itemName, const juce::String& fileName, int seamlessOption);
    PatternInfo GetPatternSetAt (size_t index) const    { return index < items.size() ? items[index] : PatternInfo(); }
    juce::StringArray GetAllPatternNames() const;
    juce::StringArray GetAllPatternFileNames() const;
};

struct PatternGroup
{
    std::vector<PatternInfoSet> items;

    // Of all groups; the two run in parallel.
    juce::StringArray GetAllPatternNames() const;
    juce::StringArray GetAllPatternFileNames() const;

    // The element "Groups". Groups that are there stay, empty, before those that are read.
    std::unique_ptr<juce::XmlElement> GetXml() const;
    void LoadFromXml (const juce::XmlElement*);
};
