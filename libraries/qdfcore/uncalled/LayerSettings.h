// What a user can change of a document's layers, handed out and taken back as a list, the lowest layer first.
#pragma once

#include <qdfcore/ImageReader.h>

struct LayerExportSettings
{
    bool visibility = true;
    LayerData::BlendMode blendMode = LayerData::MODE_NORMAL;
    uint8_t opacity = 255;
    int qualityLevel = 100;
};

std::vector<LayerExportSettings> exportLayerSettings (const ImageReader&);

// A list of another length is that of another document: nothing changes.
void importLayerSetting (ImageReader&, const std::vector<LayerExportSettings>&);

// The quality level, 0 to 100, of a layer and its effects.
void setLayerCompression (ImageReader&, int index, int quality);
void setCompressionToAll (ImageReader&, int quality);
