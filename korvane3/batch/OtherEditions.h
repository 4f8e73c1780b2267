// Volumes, downloads and textures come in editions, and another machine, or a later install, can have another one under the same name. A list
// notes with which it was saved, and its user is told when that has changed.
#pragma once

#include <korvane3/data/records/PicturesOfDocument.h>

PicturesOfDocument::Editions findEditionsOf (const std::vector<KvBatchItemDS*>&);

// What the items come from, as the user knows it.
std::set<juce::String> originsOf (const std::vector<KvBatchItemDS*>&);

// A line of a list's end, about an edition that can't be looked at now: its drive is away, or it isn't installed any more.
bool isEditionOfAny (const juce::String& line, const std::set<juce::String>& origins);

// Items of others show what they have now. The text is for the user, who is told once. Mostly it is empty.
juce::String takeOtherEditions (const juce::File& list, const PicturesOfDocument&, const juce::OwnedArray<KvBatchItemDS>&);
