// Packages of stills, as cut-outs and textures come in: a container with the picture, and smaller ones to look at.
#pragma once

#include <makemedia/Item.h>

// scale: the picture's size, as a part of the item's. A texture is described by a document at its end.
void writeStillPackage (const juce::XmlElement& output, const Item&, const juce::File&);
