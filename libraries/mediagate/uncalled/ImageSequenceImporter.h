// Loads the numbered PNG files of a sequence, one at a time: "prefix_00007.png".
#pragma once

#include <toolkit/toolkit.h>

class Canvas;

class ImageSequenceImporter
{
public:
    ImageSequenceImporter();
    ~ImageSequenceImporter();

    // Numbers are written with at least `patternLength` digits.
    void initialize (const juce::String& prefix, long totalFrames, int patternLength = 5);

    // The importer's own canvas, good until the next call; null when the file can't be read.
    const Canvas* importFrameAtIndex (long index);

    long getTotalFrames() const    { return totalFrames; }

private:
    std::mutex mutex;
    std::unique_ptr<Canvas> canvas;
    juce::String prefix;
    long totalFrames = 0;
    int patternLength = 5;
};
