// The maker's skins on the web: their list with previews, and their archives. One job at a time, in the background. Message thread.
#pragma once

#include <kit/web/K3URLDownload.h>
#include <widgetry/skin/SkinList.h>

class WebSkins : K3URLDownload
{
public:
    WebSkins();

    // Lists those that the user hasn't got and that were made for this version; the answer is how many, or -1 without a list.
    void moreSkins (std::function<void (int added)> done);

    // The archive that is there stays until the new one has arrived whole.
    void downloadSkin (const SkinsData&, std::function<void (bool isThere)> done);

    using K3URLDownload::CancelDownload;
    using K3URLDownload::GetDownloadProgress;

private:
    void fetch (const juce::String& address, const juce::File&, std::function<void (bool)> done);
    void fetchPreviews (std::vector<SkinsData>, std::size_t next, std::function<void (int)> done);

    void DownloadComplete() override           { std::exchange (ended, {}) (true); }
    void DownloadFailedWithError() override    { std::exchange (ended, {}) (false); }

    const juce::String mainUrl;
    std::function<void (bool)> ended;
};
