// The thumbnail of one item. Each product line derives a class that knows where its thumbnails come from.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;
class KvProductData;

class KvBatchImages
{
public:
    virtual ~KvBatchImages() = default;

    juce::Image  image;
    juce::String label;

    virtual void loadImages (KvBatchItemDS&) = 0;                    // any thread
    virtual void releaseImages()    { image = {}; }
    void updateLookAndFeel (KvBatchItemDS&);    // loads again after a change of skin, except what came from a container

    bool writeBatchImagesToFile (juce::OutputStream& out) const    { return writeImage (image, out); }
    static bool writeImage (const juce::Image&, juce::OutputStream&);
    bool readBatchImagesFromFile (juce::InputStream&);    // keeps the image that is there when the block is damaged

    static juce::Image convert24To32 (const juce::Image&);    // an opaque copy with alpha channel
};
