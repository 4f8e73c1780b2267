/*
 * Fetches a file on a pool thread and reports to its owner on the message thread. A Transfer works
 * from its own copies of address, destination and limit, so the worker never reads the owner. It
 * writes to an unfinished file, which takes its final place after all checks have passed.
 * Cancelling sets a flag and lets go of the Transfer, which the running job keeps alive.
 */
#include <kit/web/K3URLDownload.h>
#include <linkpipe/Linkpipe.h>
#include <platform/UnfinishedFile.h>

// Lives on after a cancelled download until the server lets go of it, so that nobody waits for that.
struct K3URLDownload::Transfer : std::enable_shared_from_this<K3URLDownload::Transfer>
{
    explicit Transfer (K3URLDownload& o) : owner (o), address (o.url), destination (o.GetDownloadDestination()), limit (o.limit) {}

    // Transfers end with the program at the latest.
    struct Pool : juce::ThreadPool, juce::DeletedAtShutdown
    {
        // A cancelled transfer holds its thread until its read returns; with eight such threads
        // taken, a further one waits.
        Pool() : ThreadPool (8) {}
        ~Pool() override    { clearSingletonInstance(); }

        JUCE_DECLARE_SINGLETON_SINGLETHREADED (Pool, false)
    };

    void start()
    {
        // The job's own pointer keeps the Transfer alive after CancelDownload() has dropped the
        // owner's. shared_from_this() needs an existing shared_ptr, so this can't be done in the
        // constructor.
        Pool::getInstance()->addJob ([self = shared_from_this()]
        {
            const bool complete = self->fetch();
            self->tell ([complete] (K3URLDownload& o) { complete ? o.DownloadComplete() : o.DownloadFailedWithError(); });
        });
    }

    template <typename Message>
    void tell (Message message)
    {
        juce::MessageManager::callAsync ([self = shared_from_this(), message]
        {
            // Asked on the message thread, where the flag is also set: once cancelled, a message
            // already posted can't reach an owner that may be gone.
            if (! self->cancelled)
                message (self->owner);
        });
    }

    bool fetch()
    {
        if (destination.getParentDirectory().createDirectory().failed())
            return false;

        desktop::UnfinishedFile unfinished (destination);
        juce::FileOutputStream out (unfinished.file());
        auto lastReport = juce::Time::getMillisecondCounter();

        const auto take = [&] (std::string_view bytes, juce::int64 length)
        {
            // Position 0 means the first bytes: a web page sent in place of the file ends the
            // transfer before anything is written.
            if (out.getPosition() == 0 && Linkpipe::isWebPage (bytes))
                return false;

            // Reports come at least 50 ms apart, so they don't flood the message queue, and not at
            // all without a known length. With 3 of 12 MB written, the fraction is 0.25. The
            // unsigned difference stays right when the counter wraps.
            if (const auto now = juce::Time::getMillisecondCounter(); length > 0 && now - lastReport >= 50)
            {
                lastReport = now;
                tell ([fraction = double (out.getPosition()) / double (length)] (K3URLDownload& o) { o.DownloadProgress (fraction); });
            }

            return out.write (bytes.data(), bytes.size());
        };

        if (! Linkpipe::read (address, limit.fittingOnDriveOf (destination), take, [this] { return cancelled.load(); }))
            return false;

        const auto size = out.getPosition();
        out.flush();

        // On a full drive the stream's last write can fall short without an error. And whoever has cancelled may have begun another
        // transfer to the same place.
        if (out.getStatus().failed() || unfinished.file().getSize() != size || cancelled || ! unfinished.finish())
            return false;

        // Posted before start() posts the completion, so the owner sees 1 first.
        tell ([] (K3URLDownload& o) { o.DownloadProgress (1); });
        return true;
    }

    K3URLDownload& owner;                      // message thread, while not cancelled
    const juce::String address;
    const juce::File destination;
    const TransferLimit limit;
    std::atomic<bool> cancelled { false };
};

JUCE_IMPLEMENT_SINGLETON (K3URLDownload::Transfer::Pool)

K3URLDownload::~K3URLDownload()    { CancelDownload(); }

bool K3URLDownload::StartDownload()
{
    // An earlier transfer ends even when the new address is then refused. A refusal is told by the
    // return value alone, with no call to DownloadFailedWithError().
    CancelDownload();
    progress = 0;

    const juce::URL address (url);
    const auto scheme = address.getScheme().toLowerCase();

    if ((scheme != "http" && scheme != "https") || address.getDomain().isEmpty() || fileName.isEmpty())
        return false;

    transfer = std::make_shared<Transfer> (*this);
    transfer->start();
    return true;
}

bool K3URLDownload::CancelDownload()
{
    if (transfer == nullptr)
        return false;

    transfer->cancelled = true;
    transfer.reset();
    return true;
}
