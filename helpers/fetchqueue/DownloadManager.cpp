/*
 * Takes requests from local links, applies them to one queue of downloads, and sends each answer
 * to all the links, not just to the one that asked. A packet goes from its link through carryOut
 * to the queue; the lists come back at once, or are noted in dueLists for the next tick. A timer
 * ticks twice a second, and the end of a transfer brings a tick early. Each tick sends the due
 * lists and moves the queue on, then tells at most one completion, and one error or else the
 * progress.
 */
#include <fetchqueue/DownloadManager.h>

using juce::String;

// Transfers end on threads of their own. The async update brings the news to the message thread,
// where it runs the same code as the timer. Several ends may share one update, so timerCallback
// asks for another after each completion.
DownloadManager::DownloadManager (const String& secret, std::function<void()> onQuit)
    : quit (std::move (onQuit)), listener (secret, [this] (auto link) { welcome (std::move (link)); }),
      queue (std::make_unique<DownloadItemManager> ([this] { triggerAsyncUpdate(); }))
{
    startTimer (500);
}

DownloadManager::~DownloadManager()
{
    // The queue holds the callback that triggers updates, so it goes before the pending one is
    // cancelled. The other way round, a transfer that ends in between could post an update for a
    // manager whose queue is gone.
    queue.reset();
    cancelPendingUpdate();
}

void DownloadManager::welcome (std::unique_ptr<LocalLink> link)
{
    // A std::list leaves its elements where they are while others come and go, so both callbacks
    // can hold a reference to theirs until it is released.
    auto& connection = connections.emplace_back (Connection { std::move (link) });
    connection.link->onMessage = [this, &connection] (auto& packet) { carryOut (DMMessage::readRequest (packet), connection); };
    connection.link->onLost = [this, &connection] { ReleaseConnection (connection); };
}

void DownloadManager::ReleaseConnection (const Connection& connection)
{
    connections.remove_if ([&] (auto& other) { return &other == &connection; });
    queue->SaveDownloadsXML();

    if (connections.empty())
        quit();
}

void DownloadManager::DelieverMessage (const DMMessage& message)
{
    const auto packet = message.CreateMessagePacket();

    for (auto& connection : connections)
        connection.link->send (packet);
}

// The codes are a set, so a list that was noted many times goes out once. An empty set sends and
// saves nothing.
void DownloadManager::deliverLists (const std::set<DMMessage::Code>& codes)
{
    for (const auto code : codes)
    {
        if (code == DMMessage::queueList)
            queue->SaveDownloadsXML();

        DelieverMessage (queue->getList (code));
    }
}

// It was read before anybody could be told.
void DownloadManager::tellOfDamagedList()
{
    // Taking the file empties the field, so this is told once.
    if (const auto kept = queue->takeDamagedList(); kept != juce::File())
        DelieverMessage ({ DMMessage::error, "The list of your downloads could not be read, and begins anew. The damaged file is kept as "
                                                 + kept.getFullPathName() + "." });
}

// A shared look or texture is called like an archive until the program has read it, also where the server doesn't pack it. Under its own
// name it would take the place of what came from there before, and may be another one, or damaged.
static String nameAt (const String& address)
{
    // The slash makes the name an absolute path, as juce::File wants. Bark.tzTexture becomes
    // Bark.tzTexture.zip, while Bark.tzTexture.zip has the extension zip already and stays.
    const auto name = address.fromLastOccurrenceOf ("/", false, false);
    return juce::File ("/" + name).hasFileExtension ("tzfont;tzTexture;tzPattern;tzGrainblend") ? name + ".zip" : name;
}

// A StringArray gives empty text beyond its last field, so a short request yields empty texts and
// type 0.
static DownloadDescription enlisted (const juce::StringArray& f)
{
    return { .displayName = f[0], .name = nameAt (f[1]), .url = DownloadDescription::keyOf (f[1]),
             .destination = f[2], .type = DownloadDescription::DownloadType (f[4].getIntValue()) };
}

static DownloadDescription offered (const juce::StringArray& f)
{
    return { .displayName = f[0], .name = f[6], .url = f[2], .destination = f[1], .size = f[5].getLargeIntValue(),
             .type = DownloadDescription::keAvailableForDownload, .purchaseType = DownloadDescription::PurchaseType (f[4].getIntValue()),
             .extraData = f[7] };
}

void DownloadManager::carryOut (const DMMessage& request, Connection& asker)
{
    const auto fields = request.getFields();
    const auto& key = fields[0];

    switch (request.code)
    {
        case DMMessage::queueList:
            deliverLists ({ DMMessage::queueList });
            return tellOfDamagedList();    // after the queue: clients look there for what has failed
        case DMMessage::downloadedList:
        case DMMessage::availableList:       return deliverLists ({ DMMessage::Code (request.code) });
        case DMMessage::stopReports:         asker.wantsReports = false; return;
        case DMMessage::quit:                return quit();

        case DMMessage::enlist:
        case DMMessage::enlistAnew:
            queue->AddItem (enlisted (fields), request.code);
            dueLists.insert ({ DMMessage::queueList, DMMessage::downloadedList });    // hundreds come in a row, with a preset
            return;
        case DMMessage::enlistAsAvailable:
            queue->AddItem (offered (fields), request.code);
            dueLists.insert ({ DMMessage::queueList, DMMessage::downloadedList, DMMessage::availableList });
            return;
        case DMMessage::moveToQueue:
            queue->MoveToDownloadQueue (key);
            return deliverLists ({ DMMessage::queueList, DMMessage::downloadedList, DMMessage::availableList });
        case DMMessage::moveToDownloaded:
            queue->MoveToDownloadedQueue (key);
            return deliverLists ({ DMMessage::queueList, DMMessage::downloadedList });

        case DMMessage::pause:               queue->StopDownload (key); break;
        case DMMessage::resume:              queue->ResumeDownload (key); break;
        case DMMessage::swap:                queue->SwapItems (key, fields[1]); break;
        case DMMessage::start:               queue->StartDownload (key); break;
        case DMMessage::stop:
            queue->CancelDownload (key);
            dueLists.insert (DMMessage::downloadedList);    // what was to be fetched again is there as before
            break;
        case DMMessage::setLimit:            queue->SetMaxNoOfDownloads (key.getIntValue()); break;
        default:                             return;
    }

    queue->SaveDownloadsXML();    // these have no answer, and must outlast a crash too
}

void DownloadManager::timerCallback()
{
    deliverLists (std::exchange (dueLists, {}));
    queue->goOn();

    // One client that wants reports is enough, and then all get them. With none, completed items
    // stay in the queue until there is somebody to tell.
    if (std::ranges::none_of (connections, &Connection::wantsReports))
        return;

    if (const auto* item = queue->CheckForDownloadCompletion())
    {
        triggerAsyncUpdate();    // for the next one, after what clients have asked meanwhile
        queue->MoveToDownloadedQueue (item->url);
        queue->DownloadItems();
        deliverLists ({ DMMessage::queueList, DMMessage::downloadedList });
        // join ends each field with a line break, so the rest is a line of its own: 1,P7 for
        // purchase type 1 with the extra data P7.
        const auto file = DMMessage::join ({ item->url, item->destination + "/" + item->name });
        DelieverMessage ({ DMMessage::complete, file + String (int (item->purchaseType)) + "," + item->extraData });
    }

    if (const auto* item = queue->CheckErrorStatus())
    {
        // A server out of reach needn't mean that the computer is offline. While something else
        // may still come, or if the item is a silent one, the trouble is put down to that server;
        // otherwise all downloads pause.
        const bool isOnlyItsServer = item->GetErrorStatus() == keInternetDown && (item->isSilent() || queue->mayAnyCome());
        const auto trouble = isOnlyItsServer ? String (DMMessage::ServerDisconnected) : item->tellTrouble();

        // Others have the same trouble, and the user is told once.
        if (item->GetErrorStatus() == keInternetDown && ! isOnlyItsServer)
            queue->PauseAllDownloads();
        else if (item->lacksFolder())
            queue->pauseThoseThat (&DownloadItem::lacksFolder);
        else if (item->lacksRoom())
            queue->pauseThoseThat (&DownloadItem::lacksRoom);

        // Done for each kind of trouble, also one that concerns no other item, so that the next
        // tick doesn't meet the same error again.
        queue->StopDownload (item->url);

        deliverLists ({ DMMessage::queueList });
        DelieverMessage ({ DMMessage::error, trouble });
    }
    else if (const auto report = queue->getList (DMMessage::progress); report.count > 0)
    {
        DelieverMessage (report);
    }
}
