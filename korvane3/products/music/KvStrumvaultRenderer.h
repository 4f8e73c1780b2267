// Converts a music track to the file that the user wants: from the sound file on its disc or, for volumes that came as such, from an
// audio CD.
#pragma once

#include <korvane3/products/kit/SoundRenderer.h>

class KvProductData;
class KvStrumvaultProductData;

class KvStrumvaultRenderer : public SoundRenderer
{
public:
    static bool isOnAudioCd (const KvProductData&);

protected:
    bool renderSound (KvBatchItemDS&, const KvAudioItemSettings&) override;

private:
    static constexpr int sourceRate = 44100;    // of all discs, whatever the header of a file says

    bool convertFromCd (KvBatchItemDS&, const KvStrumvaultProductData&, const KvAudioItemSettings&);    // TracksOnAudioCd.cpp
};
