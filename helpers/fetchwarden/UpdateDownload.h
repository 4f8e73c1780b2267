// Downloads the updates that the user chose, by running the list that the check left.
#pragma once

#include <fetchwarden/UpdateJob.h>
#include <markuporders/ScriptJob.h>

class DMDownloadUpdates : ScriptJob
{
public:
    explicit DMDownloadUpdates (DMUpdatesDataManager&);

    // Without a window it runs on the calling thread. The job's download status says how it ended.
    bool download (bool withWindow);

private:
    bool work() override;
    void showProgress() override;
    bool isAnyOfUse();

    DMUpdatesDataManager& data;
};
