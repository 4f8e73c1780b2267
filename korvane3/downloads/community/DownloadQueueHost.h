// The download queue as the page of downloads shows it.
#pragma once

#include <typeshelf/queue/DownloadsPanel.h>

class DownloadQueuePanel : public DQController
{
public:
    DownloadQueuePanel();

    static bool isChosen();    // in the tree
};
