// Shows the draft of a blend of textures. Its package holds no picture, so it is rendered, on another thread.
#pragma once

#include <korvane3/preview/ThumbnailRenderer.h>
#include <korvane3/products/kit/AwaitedPicture.h>

class KvBatchItemDS;

class DraftPreviewer : public AwaitedPicture
{
public:
    DraftPreviewer();

    static bool canShow (const KvBatchItemDS&, const juce::File& preview);

    bool Load (const KvBatchItemDS& draft);    // false: it can't be drawn
    void UnLoad();

private:
    ThumbnailRenderer renderer;
};
