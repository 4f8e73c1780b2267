// A container of texts, as the projects of an item come in: each `entry` is a document or plain text, and its type the container's kind
// of content. Words in braces are replaced as in names of files.
#pragma once

#include <makemedia/Item.h>

void writeContainer (const juce::XmlElement& output, const Item&, const juce::File&);
