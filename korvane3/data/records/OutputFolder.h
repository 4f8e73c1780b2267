// The folder that an item is written to, and the name that the user gave it. Copies of the document that a still comes with may have
// a folder of their own.
#pragma once

#include <korvane3/data/records/KvOutputSettings.h>

class KvBatchItemDS;

constexpr int longestOutputName = 64;    // items with a longer one aren't rendered

juce::String getOutputLocation (const KvOutputSettings&);
void setOutputLocation (KvOutputSettings&, const juce::String& folder);
void changeOutputFolders (KvOutputSettings&, const std::function<juce::String (const juce::String& folder)>&);    // also of other kinds

// Of defaults that keep output settings for several kinds of items
struct OutputsOfKinds
{
    virtual ~OutputsOfKinds() = default;
    virtual void changeOutputFolders (const std::function<juce::String (const juce::String& folder)>&) = 0;
};

juce::String getGivenName (const KvBatchItemDS&);    // empty: none

// Of a stream with a stored list. Folders that it names are the user's only if this machine has put the list by.
struct ListOrigin
{
    bool isPutByHere = false;
};

// For documents that the user may give away. Nobody reads it there, and it can name a client.
std::unique_ptr<KvOutputSettings> withoutFolder (const KvOutputSettings&);

juce::String chooseStoredFolder (const juce::InputStream& list, const juce::String& stored, const juce::String& usual);
