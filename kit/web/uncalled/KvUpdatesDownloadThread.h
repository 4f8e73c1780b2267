// A download that is one of several behind a progress window: it moves the first bar through its own share of it.
#pragma once

#include <kit/web/K3URLDownload.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class KvUpdatesDownloadThread : public K3URLDownload
{
public:
    KvUpdatesDownloadThread (TzThreadWithProgressWindow& toDrive, TransferLimit most) : K3URLDownload (most), window (toDrive) {}

    void SetCurrentProgress (double reachedBefore)    { base = reachedBefore; }
    void SetItemPercentage (double shareOfBar)        { share = shareOfBar; }
    bool IsDownloadComplete() const                   { return isComplete; }

private:
    void DownloadProgress (double fraction) override    { window.setProgress (base + fraction * share, 0); }
    void DownloadComplete() override                    { DownloadProgress (1); isComplete = true; }

    TzThreadWithProgressWindow& window;
    double base = 0, share = 0;
    bool isComplete = false;
};
