// The ".k3s" file: item settings and output settings of one item, to be loaded onto another of the same kind.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

// For whom a file was written. Older forms say less.
struct SettingsFileHeader
{
    // Starts at the beginning of the file. Nothing for a file of another kind.
    static std::optional<SettingsFileHeader> read (juce::InputStream&);

    bool isCurrentForm = false;                   // only then the rest is known
    ProductTypes type = kNoProductType;           // under which the item was filed
    ProductTypes line = kNoProductType;           // that the item was made for
    juce::String volume, category;
    juce::String part;                            // of transitions: the code of the line they came from
};

bool writeSettings (juce::OutputStream&, const KvBatchItemDS&, const juce::File& document);    // the place that they are for
