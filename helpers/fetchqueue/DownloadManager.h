// Serves the queue to its clients: carries out their requests, and tells all of them every answer and what the transfers do.
// Message thread.
#pragma once

#include <fetchqueue/DownloadItemManager.h>
#include <linkpipe/queue/LocalLink.h>

class DownloadManager : juce::Timer, juce::AsyncUpdater
{
public:
    // `quit` is called when the last client has left, or one asks for it.
    DownloadManager (int port, std::function<void()> quit);
    ~DownloadManager() override;

    bool isListening() const    { return listener.isOpen(); }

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
    void deliverLists (std::initializer_list<DMMessage::Code>);
    void timerCallback() override;
    void handleAsyncUpdate() override    { timerCallback(); }

    const std::function<void()> quit;
    LocalLink::Listener listener;
    std::list<Connection> connections;
    std::unique_ptr<DownloadItemManager> queue;    // only with the port: whoever else has it may be writing the same files
};
