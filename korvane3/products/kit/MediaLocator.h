// Finds the media of an item: a file below the folder that the render queue has found, or an entry of a downloaded package.
#pragma once

#include <motionstage/scene/Source.h>

class KvProductData;

// Tells the source where it is. False when it isn't there, with the reason in the log; the source then has the place where it should be.
bool findMedia (SourceSettings&, const KvProductData& item, const juce::String& rootPath, const juce::String& folder,
                const juce::String& fileName);

// On a disc or among installed sources, whatever the case of its letters. No path when it isn't there.
juce::File findSourceFile (const juce::String& rootPath, const juce::String& folder, const juce::String& fileName);

// The source becomes a plain colour, which what it showed so far cuts.
void cutColourWithClip (Source&, const juce::String& colour);

// The source gets a matte that is like itself; the caller says where that lies.
Source& addMatte (Source&);

// What an element's clip becomes with its matte: that colour, cut by the clip; or without one the clip, with the first matte that is there.
void giveMatte (Source&, const juce::String& colour, std::initializer_list<juce::File> mattes);
