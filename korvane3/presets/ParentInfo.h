// The presets that a preset was made from.
#pragma once

#include <toolkit/toolkit.h>

struct ParentDetails
{
    juce::String uniqueId, fileName, presetName;
};

struct ParentInfo
{
    std::vector<ParentDetails> parents;

    void AddParentInfo (const ParentDetails& parent)    { parents.push_back (parent); }

    // The element "PARENTINFO". Reading adds to the list.
    std::unique_ptr<juce::XmlElement> GetXml() const;
    void LoadFromXml (const juce::XmlElement*);
};
