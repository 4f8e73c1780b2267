// The pixels of a layer as JPEG 2000 in a temporary file: what is left of them at a quality level.
#pragma once

#include <qdfcore/ImageReader.h>

#include <deque>

class JP2KCache
{
public:
    // Coding takes long, so both only take note: the next reading codes.
    void setData (LayerPixels, int width, int height, int quality);
    void recache (int quality);

    LayerPixels getData();                              // decoded anew; null without pixels, or when that fails
    juce::File getFile() const                          { return cachedFile.getFile(); }

private:
    juce::TemporaryFile cachedFile { ".jp2" };
    LayerPixels original;
    int width = 0, height = 0, quality = 100;
    bool isDirty = true;
};

// Lets a document show its layers as their caches give them back. Layers must neither come, go nor move while it lives.
class LayerCaches
{
public:
    explicit LayerCaches (ImageReader&);
    ~LayerCaches()                                      { disableCacheMode(); }

    void enableCacheMode();                             // again after a change of quality levels
    void disableCacheMode();
    bool isCachedMode() const                           { return isEnabled; }

private:
    struct Cached
    {
        LayerData* layer = nullptr;
        LayerPixels own;
        JP2KCache cache;
    };

    void add (std::vector<LayerData>&);

    std::deque<Cached> cached;
    bool isEnabled = false;
};
