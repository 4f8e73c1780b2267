// What servers answer, and what the download manager says.
#pragma once

#include <fuzz/Readers.h>

bool readReply (const Bytes&, const juce::File& folder);
std::vector<Bytes> sampleReplies (const juce::File& folder);

bool readMessage (const Bytes&, const juce::File& folder);
std::vector<Bytes> sampleMessages (const juce::File& folder);
