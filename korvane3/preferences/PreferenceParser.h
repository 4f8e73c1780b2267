// Fills the preference store from a preference file. Elements count wherever they stand, names ignore case, and what the program
// doesn't know is passed over. The defaults of a product are read by the product's own classes.
#pragma once

#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preferences/PreferenceElements.h>

class PreferenceParser
{
public:
    explicit PreferenceParser (KvUserPreferences&);

    void readChildren (const juce::XmlElement& parent);

private:
    void readElement (const juce::String& parent, const juce::XmlElement&);
    bool readListEntry (const juce::String& parent, const juce::XmlElement&);
    void readDefaultSettings (const juce::XmlElement&);

    KvUserPreferences& store;
    GeneralPreferences& general;
    std::map<juce::String, PreferenceElement> elements;      // by name in lower case
};
