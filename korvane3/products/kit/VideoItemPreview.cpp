#include <korvane3/products/kit/VideoItemPreview.h>
#include <korvane3/remixer/wizard/PreviewComponent.h>

VideoItemPreview::VideoItemPreview (std::unique_ptr<KvVideoPlayerComponent> p) : player (std::move (p))    { addAndMakeVisible (*player); }

void VideoItemPreview::setActiveItem (KvBatchItemDS* item)
{
    enum { noFolder, installed, missing };

    if (const auto* settings = item != nullptr ? dynamic_cast<const KvVideoItemSettings*> (item->itemSettings.get()) : nullptr)
    {
        isPreviewsInstalled = settings->previewState != noFolder;
        isInstalledPreviewNotFound = settings->previewState == missing;
        player->notice = getPreviewNotice (*settings);
    }

    player->setItem (item);
}
