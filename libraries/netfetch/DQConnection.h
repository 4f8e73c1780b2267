// The program's one link to the download manager, and its lists as they were last told. Requests never wait: the manager is
// started when one needs it, and they go out as soon as it listens. Message thread.
#pragma once

#include <linkpipe/queue/QueueProtocol.h>

class LocalLink;

struct FPBDownloadItem : DownloadDescription
{
    double progress = 0, secondsRemaining = 0;
    juce::int64 downloadedSize = 0;

    juce::String GetDownloadTime() const;     // "01:02:03"
    juce::String GetTimeRemaining() const;
};

class DQConnection : juce::DeletedAtShutdown, juce::Timer
{
public:
    static DQConnection& GetInstance();
    static void DeleteInstance();

    struct Completion
    {
        juce::String url;
        juce::File file;
        DownloadDescription::PurchaseType purchaseType;
        juce::String extraData;
        std::shared_ptr<bool> isTaken = std::make_shared<bool> (false);    // somebody has waited for it, and puts it into its place
    };

    // Everybody hears of every download: act only on your own. Open no modal window from these.
    struct Listener
    {
        virtual ~Listener() = default;
        virtual void listsChanged() {}                         // also their progress
        virtual void downloadCompleted (const Completion&) {}
        virtual void downloadFailed (const juce::String& message) {}
    };

    void addListener (Listener* listener)          { listeners.add (listener); }
    static void removeListener (Listener*);        // also when the connection is gone

    void LaunchDownloadManager();
    void connectIfRunning();
    bool isConnected() const                       { return link != nullptr; }

    using List = std::vector<FPBDownloadItem>;
    const List& getQueue() const                   { return queue; }
    const List& getDownloaded() const              { return downloaded; }
    const List& getAvailable() const               { return available; }
    const FPBDownloadItem* findInQueue (const juce::String& address) const;

    // The file gets the last part of the address as its name. The first, which nothing in the program calls, leaves an address
    // alone that any list has; the second begins it anew, at the queue's end.
    void SendEnlistMessage (const juce::String& displayName, const juce::String& address, const juce::File& folder);
    void SendForceMessage (const juce::String& displayName, const juce::String& address, const juce::File& folder);
    void SendEnlistAsAvailableMessage (const DownloadDescription&);

    void RequestStartDownload (const juce::String& url);    // nothing in the program calls this
    void RequestPauseDownload (const juce::String& url);
    void RequestResumeDownload (const juce::String& url);
    void RequestStopDownload (const juce::String& url);    // cancels, and takes it off any list
    void RequestSwapPosition (const juce::String& url1, const juce::String& url2);
    void RequestMoveToDownloadQueue (const juce::String& url);
    void SetMaxNoOfDownloads (int);                        // for this and every later connection; starts nothing

private:
    DQConnection();
    ~DQConnection() override;

    void send (const DMMessage&);
    void change (DMMessage::Code, const juce::String& url, DownloadDescription::DownloadItemState shownAtOnce);
    void timerCallback() override;
    void connectionMade();
    void connectionLost();
    void messageReceived (const DMMessage&);
    void takeList (const DMMessage&, List&);
    void takeProgress (const DMMessage&);
    void fail();
    void tellChange();

    std::unique_ptr<LocalLink> link;
    std::vector<DMMessage> waiting;
    List queue, downloaded, available;
    std::map<juce::String, std::size_t> places;    // in the queue, by the items' addresses
    juce::ListenerList<Listener> listeners;
    int maxNoOfDownloads = 3, attempts = 0, starts = 0, revivals = 0;
    static DQConnection* instance;
};
