// The folder that an item is written to. Copies of the document that a still comes with may have one of their own.
#pragma once

#include <korvane3/data/records/KvOutputSettings.h>

juce::String getOutputLocation (const KvOutputSettings&);
void setOutputLocation (KvOutputSettings&, const juce::String& folder);
