#include <korvane3/products/kit/VideoItemPreview.h>

VideoItemPreview::VideoItemPreview (std::unique_ptr<KvVideoPlayerComponent> p) : player (std::move (p))    { addAndMakeVisible (*player); }

void VideoItemPreview::setActiveItem (KvBatchItemDS* item)
{
    enum { noFolder, installed, missing };

    if (const auto* settings = item != nullptr ? dynamic_cast<const KvVideoItemSettings*> (item->itemSettings.get()) : nullptr)
    {
        isPreviewsInstalled = settings->previewState != noFolder;
        isInstalledPreviewNotFound = settings->previewState == missing;
    }

    if (! isPreviewsInstalled)
        player->notice = "You do not currently own this product or have elected not to install previews on your hard drive. You will not be able to visually "
                        "see the changes you make to the settings but if you own the product you can still render the final output.";
    else if (isInstalledPreviewNotFound)
        player->notice = "The preview for the item selected was not found in the path where the previews are installed. Please re-install the previews.";
    else
        player->notice = {};

    player->setItem (item);
}
