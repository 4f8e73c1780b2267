// A document of the program's own format (.qdf). The whole file is scrambled with one byte; each layer's pixels are compressed by
// themselves.
#pragma once

#include <platform/media/Media.h>
#include <qdfcore/ImageReader.h>

class QDFImage : public ImageReader
{
private:
    void read (DocumentBytes, const Progress&) override;
    void readPreview (DocumentBytes) override;
    int resultOfMissingFile() const override    { return 0; }    // a flat preview that is already shown stays

    struct PixelBlock;

    void readHeader (DocumentBytes&);
    void readRecord (DocumentBytes&, LayerData&, std::vector<PixelBlock>&);
    void readChildLayers (DocumentBytes&, LayerData& parent, int count, int depth, std::vector<PixelBlock>&);
    void readMaskBlock (DocumentBytes&, LayerData&);
    FrameMemory unpack (const PixelBlock&, juce::Rectangle<int>);
    static bool unpackInto (media::Pixels, const PixelBlock&);
};
