/*
 * Works through a queue of archives on its own thread: run() takes them one by one from next()
 * until that returns an empty File. The owner may add more meanwhile, as one lock guards queue and
 * folder. A failure clears the success flag, and the next archive follows.
 */
#include <korvane3/catalog/install/UnzipThread.h>

using juce::File;

UnzipThread::~UnzipThread()
{
    // Signalled before the cancel, so that next() drops the rest of the queue; otherwise the
    // unlimited wait below could last for further archives.
    signalThreadShouldExit();
    UnzipThreadShouldExit();
    stopThread (-1);
}

void UnzipThread::AddIntoStrArr (const File& archive, const File& folder)
{
    const std::scoped_lock guard (lock);
    archives.push_back (archive);
    destination = folder;
    status = isThreadRunning() ? status.load() : queued;
}

int UnzipThread::GetStrArrSze() const
{
    const std::scoped_lock guard (lock);
    return (int) archives.size();
}

File UnzipThread::getCurrentArchive() const
{
    const std::scoped_lock guard (lock);
    return current;
}

void UnzipThread::UnzipThreadShouldExit()
{
    status = cancelled;
    unzipper.cancelUnZip();
}

// Archives that are left when the thread shall end stay where they are.
File UnzipThread::next()
{
    const std::scoped_lock guard (lock);

    if (threadShouldExit())
        archives.clear();

    current = archives.empty() ? File() : archives.front();

    if (! archives.empty())
        archives.erase (archives.begin());

    return current;
}

void UnzipThread::run()
{
    success = true;

    for (auto archive = next(); archive != File(); archive = next())
    {
        status = unzipping;
        const auto folder = [&] { const std::scoped_lock guard (lock); return destination; }();

        if (unzipper.startUnZipping (archive, folder, keepExisting, progress) == Unzip_MAC::unpacked)
            archive.deleteFile();
        else
            success = false;
    }

    // A cancel remains visible only from the last archive, as each new one sets unzipping again.
    status = threadShouldExit() ? stopping : status == cancelled ? cancelled : finished;
}
