// Serves the queue to its clients: carries out their requests, and tells all of them every answer and what the transfers do.
// Message thread.
#pragma once

#include <fetchqueue/DownloadItemManager.h>
#include <linkpipe/queue/LocalLink.h>

class DownloadManager : juce::Timer, juce::AsyncUpdater
{
public:
    // Clients are those who say the secret. `quit` is called when the last of them has left, or one asks for it.
    DownloadManager (const juce::String& secret, std::function<void()> quit);
    ~DownloadManager() override;

    int getPort() const    { return listener.getPort(); }    // 0: there is none

private:
    struct Connection
    {
        std::unique_ptr<LocalLink> link;
        bool wantsReports = true;
    };

    void welcome (std::unique_ptr<LocalLink>);
    void ReleaseConnection (const Connection&);
    void carryOut (const DMMessage&, Connection&);
    void DelieverMessage (const DMMessage&);
    void deliverLists (const std::set<DMMessage::Code>&);
    void tellOfDamagedList();
    void timerCallback() override;
    void handleAsyncUpdate() override    { timerCallback(); }

    const std::function<void()> quit;
    LocalLink::Listener listener;
    std::list<Connection> connections;
    std::unique_ptr<DownloadItemManager> queue;
    std::set<DMMessage::Code> dueLists;
};
