// Newer bundles that the web offers are fetched in the background, unseen, and put into a copy of the installation. That takes the
// installation's place when the program ends.
#pragma once

#include <kit/database/KorvaneUpdatesDB.h>
#include <markuporders/FileManager.h>
#include <platform/desktop/Installation.h>

class KvKorvaneWebUpdates : juce::Thread
{
public:
    // `state` is -1 while the list is checked, 0 while updates are fetched, and 1 afterwards.
    KvKorvaneWebUpdates (const juce::String& updatesAddress, std::atomic<int>& state);
    ~KvKorvaneWebUpdates() override    { stop(); }

    void stop();
    bool hasUpdates() const            { return isReady; }

    // After stop(). False when there was nothing to install, or the installation is as it was.
    bool UpdateDBVersionAndExchange();

private:
    using itemData = KorvaneUpdatesDB::itemData;

    void run() override;
    std::vector<itemData> CheckForUpdate();
    bool fetch (const juce::String& name, const juce::File&, TransferLimit);
    bool DownloadUpdate (const itemData&);
    void InstallUpdates (const std::vector<itemData>&);

    const juce::String address;
    std::atomic<int>& webUpdateState;
    FileManager files;
    std::optional<desktop::NextInstallation> next;
    std::vector<itemData> installed;    // into that
    std::atomic<bool> isReady = false;
};
