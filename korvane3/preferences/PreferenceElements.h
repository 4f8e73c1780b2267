// The settings as elements and attributes of the preference file: one description, by which the file is written and read.
#pragma once

#include <korvane3/preferences/GeneralPreferences.h>
#include <variant>

struct PreferenceElement
{
    using Value = std::variant<bool*, int*, float*, double*, juce::String*, GeneralPreferences::RenderMode*,
        GeneralPreferences::RamPreviewMode*>;

    struct Attribute
    {
        const char* name;     // empty: the element's text
        Value value;
    };

    juce::String name;
    std::vector<Attribute> attributes;
    std::vector<PreferenceElement> children;

    void write (juce::XmlElement& parent) const;

    // An attribute that is missing leaves its value as it was. Names ignore case; that of the only attribute, called like its
    // element, doesn't count at all.
    void read (const juce::XmlElement&) const;
    void readByPlace (const juce::XmlElement&) const;
};

// In the order of the file, without the lists of editors, projects, thumbnails and columns, and without product defaults.
std::vector<PreferenceElement> describePreferences (PreferenceData&);

// An entry of the lists of thumbnails and of columns, whose attributes count by their places.
PreferenceElement describeThumbnails (juce::String& productName, GeneralPreferences::ThumbnailView&);
PreferenceElement describeColumn (const juce::String& name, GeneralPreferences::HeaderProp&);

// Only older files have these.
std::vector<PreferenceElement> describeWizardFormat (Wizard::Format&);
