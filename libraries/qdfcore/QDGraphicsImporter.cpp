/*
 * Runs one loading at a time on a thread and hands the result to a callback. Stopping and telling
 * share a mutex, so after stop() the callback neither runs nor begins.
 */
#include <platform/LeftBehind.h>
#include <qdfcore/QDGraphicsImporter.h>

struct QDGraphicsImporter::Loading : juce::Thread
{
    Loading (const juce::File& f, bool withLayers, std::function<void (std::unique_ptr<ImageReader>)> toTell)
        : Thread ("QDGraphicsImporter"), file (f), loadsLayers (withLayers), done (std::move (toTell))
    {
        // Started last, when the members that run() uses are initialised.
        startThread();
    }

    ~Loading() override    { stopThread (-1); }

    void run() override
    {
        if (! LeftBehind::waitForRoom())
            return;

        const auto goOn = [this] (float) { return ! threadShouldExit(); };
        auto image = ImageReader::forFile (file);
        const auto result = image == nullptr ? -1 : loadsLayers ? image->loadFile (file, goOn) : image->loadPreview (file);

        // Held during the callback as well, so stop() waits for it. The callback must therefore
        // not call stop() or importImage() itself: it would wait for its own lock.
        const std::scoped_lock hold (telling);

        if (! threadShouldExit())
            done (result == 0 ? std::move (image) : nullptr);
    }

    const juce::File file;
    const bool loadsLayers;
    const std::function<void (std::unique_ptr<ImageReader>)> done;
    std::mutex telling;
};

QDGraphicsImporter::QDGraphicsImporter() = default;
QDGraphicsImporter::~QDGraphicsImporter()    { stop(); }

void QDGraphicsImporter::importImage (const juce::File& file, bool withLayers, std::function<void (std::unique_ptr<ImageReader>)> done)
{
    stop();
    loading = std::make_unique<Loading> (file, withLayers, std::move (done));
}

void QDGraphicsImporter::stop()
{
    if (loading == nullptr)
        return;

    {
        const std::scoped_lock hold (loading->telling);
        loading->signalThreadShouldExit();
    }

    // The thread may still be unpacking, so its object is handed over instead of being destroyed
    // here.
    LeftBehind::end (std::move (loading));
}
