// A Photoshop document. Products describe adjustments and effects by layers with certain names, so that the documents open in other
// programs too; here these layers become what they stand for.
#pragma once

#include <qdfcore/ImageReader.h>

class PSDImage : public ImageReader
{
private:
    enum PSDImage_Err { PSD_OK = 0, FILE_NOT_PSD = -1, INVALID_PSD_VERSION = -2, INVALID_PSD_HEADER = -3, INVALID_BLEND_SIGN = -4 };

    struct Channel;

    void read (DocumentBytes, const Progress&) override;
    void readResources (DocumentBytes);
    LayerData readRecord (DocumentBytes&, std::vector<Channel>&);
    void readPictures (DocumentBytes&, std::vector<std::vector<Channel>>&, const Progress&);
    void readFlattened (DocumentBytes file);
};
