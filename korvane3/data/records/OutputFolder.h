// The folder that an item is written to, and the name that the user gave it. Copies of the document that a still comes with may have
// a folder of their own.
#pragma once

#include <korvane3/data/records/KvOutputSettings.h>

class KvBatchItemDS;

constexpr int longestOutputName = 64;    // items with a longer one aren't rendered

juce::String getOutputLocation (const KvOutputSettings&);
void setOutputLocation (KvOutputSettings&, const juce::String& folder);
juce::String getGivenName (const KvBatchItemDS&);    // empty: none
