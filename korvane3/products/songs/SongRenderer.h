// Writes a song: the mix of its tracks as one file, or a folder with a file for each of them.
#pragma once

#include <korvane3/products/kit/SoundRenderer.h>

class KvLayerhumRenderer : public SoundRenderer
{
protected:
    bool renderSound (KvBatchItemDS&, const KvAudioItemSettings&) override;
};
