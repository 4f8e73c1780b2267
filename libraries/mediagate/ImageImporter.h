// Reads a still picture, from a file or a container entry, and serves it at the layer's size.
#pragma once

#include <mediagate/PictureImporter.h>

class ImageImporter : public PictureImporter
{
public:
    bool initWithMedia (const MediaAttribute&) override;
    void setMovieBox (long width, long height, bool asPercent) override;

    // The picture's ICC profile; empty when it has none.
    juce::MemoryBlock GetColorProfileHandle() const    { return colourProfile; }

private:
    std::shared_ptr<Canvas> readImage();

    juce::MemoryBlock colourProfile;
};
