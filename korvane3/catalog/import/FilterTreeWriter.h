// Adds the filters of a volume to the filter tree of its product line. A filter that the line already has is shared.
#pragma once

#include <toolkit/toolkit.h>

class CTAFilterTableUpdater
{
public:
    using Names = std::set<juce::String>;

    // Empty names are taken from the document.
    explicit CTAFilterTableUpdater (const juce::String& product = {}, const juce::String& volume = {})
        : productName (product), volumeName (volume) {}

    // Inside the calling thread's transaction; false when a statement failed, or the thread should end. Filters that are for certain types
    // of previews only are added when one of the types is in the mask.
    bool add (const juce::XmlElement& filters, int typeMask = 0);

    const juce::String& getVolumeName() const                           { return volumeName; }
    bool isOfVolume (int filterId) const    { return own.contains (filterId); }    // also if it is shared
    bool hasAdded() const                   { return ! own.empty(); }

    // What items call it, in lower case. A volume's own document tells this also of filters that it shares: the catalog has the name that
    // the first volume gave.
    Names namesOf (int filterId, const juce::String& nameInTable) const;

private:
    struct Filter
    {
        int id;
        juce::String volumes;
        std::int64_t row = 0;    // one that is new here has none, and needs none: it is this volume's
    };

    using Place = std::pair<int, juce::String>;    // the parent's number, and the name as it is compared

    size_t load();    // how many letters the line's filters have for the names of their volumes
    bool addChildren (const juce::XmlElement& parent, int parentId, int typeMask);
    std::optional<int> addFilter (const juce::XmlElement&, int parentId);

    juce::String productName, volumeName;
    std::map<Place, Filter> known;
    int lastId = 0;
    std::map<int, Names> own;
};
