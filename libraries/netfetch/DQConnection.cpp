#include <netfetch/DQConnection.h>
#include <linkpipe/queue/LocalLink.h>
#include <platform/desktop/Programs.h>

using juce::String;
using desktop::Programs;

static constexpr auto manager = desktop::Program::downloads;

static String asClock (double seconds)
{
    const auto whole = (long long) juce::jlimit (0.0, 1e9, std::isfinite (seconds) ? seconds : 0);
    return String::formatted ("%02lld:%02lld:%02lld", whole / 3600, whole / 60 % 60, whole % 60);
}

String FPBDownloadItem::GetDownloadTime() const     { return asClock (downloadSeconds); }
String FPBDownloadItem::GetTimeRemaining() const    { return secondsRemaining < 60 ? "Less than a minute" : asClock (secondsRemaining); }

DQConnection* DQConnection::instance = nullptr;

DQConnection& DQConnection::GetInstance()
{
    if (instance == nullptr)
        instance = new DQConnection();

    return *instance;
}

void DQConnection::DeleteInstance()    { delete instance; }

DQConnection::DQConnection() = default;
DQConnection::~DQConnection()    { instance = nullptr; }

void DQConnection::removeListener (Listener* listener)
{
    if (instance != nullptr)
        instance->listeners.remove (listener);
}

//---- Connecting

void DQConnection::LaunchDownloadManager()
{
    if (isConnected() || isTimerRunning())
        return;

    attempts = starts = 0;
    startTimer (1);
}

void DQConnection::connectIfRunning()
{
    if (Programs::isRunning (manager))
        LaunchDownloadManager();
}

// One that still runs may be about to end, having lost its last client; so it is looked for again and again.
void DQConnection::timerCallback()
{
    constexpr int attemptsForEachStart = 100, mostStarts = 3;
    startTimer (100);

    if (const auto contact = Programs::contact (manager); contact && contact->port != 0)
        link = LocalLink::connectTo (contact->port, contact->secret);

    if (isConnected())
        return connectionMade();

    if (++attempts > attemptsForEachStart * mostStarts)
        return fail();

    if (attempts > starts * attemptsForEachStart && ! Programs::isRunning (manager))
    {
        ++starts;

        if (! Programs::start (Programs::file (manager), {}))
            fail();
    }
}

void DQConnection::fail()
{
    stopTimer();
    waiting.clear();
    juce::Logger::writeToLog ("The download manager can't be reached.");
    listeners.call (&Listener::downloadFailed, DMMessage::ServerDisconnected);
}

void DQConnection::connectionMade()
{
    stopTimer();
    link->onMessage = [this] (auto& packet) { messageReceived (DMMessage::readReply (packet)); };
    link->onLost = [this] { connectionLost(); };
    SetMaxNoOfDownloads (maxNoOfDownloads);

    for (auto& request : waiting)
        link->send (request.CreateMessagePacket());

    for (const auto list : { DMMessage::queueList, DMMessage::downloadedList, DMMessage::availableList })
        send ({ list });
}

// A manager that has crashed is started again for what it was doing, but not for ever.
void DQConnection::connectionLost()
{
    constexpr int mostRevivals = 5;
    link.reset();
    const bool hadWork = ! waiting.empty() || std::ranges::any_of (queue, &DownloadDescription::isActive);

    if (hadWork && revivals++ < mostRevivals)
        return LaunchDownloadManager();

    for (auto& item : queue)
        item.state = DownloadDescription::kePause;

    tellChange();

    if (hadWork)
        fail();
}

//---- Requests

void DQConnection::send (const DMMessage& request)
{
    if (isConnected())
        return link->send (request.CreateMessagePacket());

    waiting.push_back (request);
    LaunchDownloadManager();
}

void DQConnection::SendEnlistMessage (const String& displayName, const String& address, const juce::File& folder)
{
    send ({ DMMessage::enlist, DMMessage::join ({ displayName, address, folder.getFullPathName(), "", "0" }) });
}

void DQConnection::SendForceMessage (const String& displayName, const String& address, const juce::File& folder)
{
    send ({ DMMessage::enlistAnew, DMMessage::join ({ displayName, address, folder.getFullPathName(), "", "0" }) });
}

void DQConnection::SendEnlistAsAvailableMessage (const DownloadDescription& item)
{
    send ({ DMMessage::enlistAsAvailable,
            DMMessage::join ({ item.displayName, item.destination, item.url, "123", String (int (item.purchaseType)),
                               String (item.size), item.name, item.extraData }) });
}

// The manager doesn't answer these, and may decide otherwise: the list that is asked for puts it right.
void DQConnection::change (DMMessage::Code code, const String& url, DownloadDescription::DownloadItemState shownAtOnce)
{
    send ({ code, url });
    send ({ DMMessage::queueList });

    if (const auto item = std::ranges::find (queue, url, &DownloadDescription::url); item != queue.end())
        item->state = shownAtOnce;

    std::erase_if (queue, [] (auto& item) { return item.state == DownloadDescription::keCancel; });
    tellChange();
}

void DQConnection::RequestStartDownload (const String& url)          { change (DMMessage::start, url, DownloadDescription::keStart); }
void DQConnection::RequestPauseDownload (const String& url)          { change (DMMessage::pause, url, DownloadDescription::kePause); }
void DQConnection::RequestResumeDownload (const String& url)         { change (DMMessage::resume, url, DownloadDescription::keResume); }

void DQConnection::RequestStopDownload (const String& url)
{
    change (DMMessage::stop, String (url), DownloadDescription::keCancel);
}

void DQConnection::RequestMoveToDownloadQueue (const String& url)    { send ({ DMMessage::moveToQueue, url }); }

void DQConnection::RequestSwapPosition (const String& url1, const String& url2)
{
    const auto first = std::ranges::find (queue, url1, &DownloadDescription::url),
        second = std::ranges::find (queue, url2, &DownloadDescription::url);
    send ({ DMMessage::swap, DMMessage::join ({ url1, url2 }), 2 });
    send ({ DMMessage::queueList });

    if (first != queue.end() && second != queue.end())
        std::iter_swap (first, second);

    tellChange();
}

void DQConnection::SetMaxNoOfDownloads (int limit)
{
    maxNoOfDownloads = limit;

    if (! isConnected())
        return;

    send ({ DMMessage::setLimit, DMMessage::join ({ String (limit) }) });

    if (! queue.empty())
        send ({ DMMessage::queueList });
}

//---- Replies

const FPBDownloadItem* DQConnection::findInQueue (const String& address) const
{
    const auto known = places.find (address), found = known != places.end() ? known : places.find (DownloadDescription::keyOf (address));
    return found == places.end() ? nullptr : &queue[found->second];
}

// Windows look for hundreds of files each time that they are told.
void DQConnection::tellChange()
{
    places.clear();

    for (std::size_t i = 0; i < queue.size(); ++i)
        places.emplace (queue[i].url, i);

    listeners.call (&Listener::listsChanged);
}

void DQConnection::takeList (const DMMessage& reply, List& list)
{
    List told;

    for (auto& fields : reply.getRecords (DownloadDescription::numFields))
    {
        const auto* known = findInQueue (fields[2]);
        DownloadDescription& item = told.emplace_back (known != nullptr ? *known : FPBDownloadItem());
        item = DownloadDescription::fromFields (fields);
    }

    list = std::move (told);
    tellChange();
}

void DQConnection::takeProgress (const DMMessage& reply)
{
    for (auto& fields : reply.getRecords (5))
    {
        if (const auto place = places.find (fields[0]); place != places.end())
        {
            auto& item = queue[place->second];
            item.progress = juce::jlimit (0.0, 1.0, fields[1].getDoubleValue());
            item.secondsRemaining = fields[2].getDoubleValue();
            item.size = fields[3].getLargeIntValue();
            item.downloadedSize = fields[4].getLargeIntValue();
        }
    }

    listeners.call (&Listener::listsChanged);
}

void DQConnection::messageReceived (const DMMessage& reply)
{
    waiting.clear();    // kept so far, in case this manager was ending

    switch (reply.code)
    {
        case DMMessage::queueList:         return takeList (reply, queue);
        case DMMessage::downloadedList:    return takeList (reply, downloaded);
        case DMMessage::availableList:     return takeList (reply, available);
        case DMMessage::progress:          return takeProgress (reply);
        case DMMessage::error:             return listeners.call (&Listener::downloadFailed, reply.text);
        case DMMessage::complete:          break;
        default:                           return;
    }

    revivals = 0;

    if (const auto fields = reply.getFields(); fields[1].startsWithChar ('/'))
        listeners.call (&Listener::downloadCompleted,
                        Completion { fields[0], fields[1], DownloadDescription::PurchaseType (fields[2].getIntValue()),
                                     fields[2].fromFirstOccurrenceOf (",", false, false) });
}
