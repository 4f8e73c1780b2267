// A document with layers. QDFImage and PSDImage read it from files; it may also be put together layer by layer.
#pragma once

#include <qdfcore/LayerData.h>

class DocumentBytes;

class ImageReader
{
public:
    virtual ~ImageReader()                              { forgetPixels(); }

    // The reader for a file's kind, which its suffix tells. Null for other files.
    static std::unique_ptr<ImageReader> forFile (const juce::File&);

    // Hears how far the work is, 0 to 1, on the thread that loads or one that helps it. False ends the work.
    using Progress = std::function<bool (float)>;

    // 0, or a negative number that says what is wrong with the file. The document is empty then, and also when the work was ended.
    int loadFile (const juce::File&, const Progress& = {});
    int loadPreview (const juce::File&);                // only the size and the embedded picture, if the format has one

    int getImageWidth() const                           { return width; }
    int getImageHeight() const                          { return height; }
    int getLayerCount() const                           { return (int) layers.size(); }
    LayerData* getLayerDataAtIndex (int);               // null outside the document
    const LayerData* getLayerDataAtIndex (int i) const  { return const_cast<ImageReader*> (this)->getLayerDataAtIndex (i); }
    void moveLayer (int from, int to);                  // down

    bool isLayerVisible (int) const;
    void changeLayerVisibility (int);
    bool isLayerVisible (int, LayerData::LayerKind effect) const;        // of a layer's effects, those of this kind
    void changeLayerVisibility (int, LayerData::LayerKind effect);

    int width = 0, height = 0, depth = 8, dpi = 72;
    std::vector<LayerData> layers;                      // the lowest first
    LayerPixels flatImage;                              // all of them together, once that was made
    juce::MemoryBlock previewImage;                     // the same as a JPEG file that came with the document

protected:
    virtual void read (DocumentBytes, const Progress&) = 0;     // throws DamagedDocument
    virtual void readPreview (DocumentBytes);                   // the whole, unless the format has a preview
    virtual int resultOfMissingFile() const                     { return -1; }

    // For sizes that a file states. They are limited, and so is the memory for the layers of all documents that are open.
    void setSize (int64_t newWidth, int64_t newHeight);
    juce::Rectangle<int> makeBounds (int left, int top, int right, int bottom) const;
    FrameMemory newPixels (juce::Rectangle<int>);       // with whatever the memory held
    std::vector<uint8_t> newMask (juce::Rectangle<int>);

    // Calls work (i) for each piece, on all cores, and reports the progress from `done` to 1.
    static void inPieces (int pieces, float done, const Progress&, const std::function<void (int)>& work);

private:
    template <typename Read>
    int load (const juce::File&, Read);
    void countPixels (size_t);
    void forgetPixels();

    std::atomic<size_t> pixelsRead { 0 };
};
