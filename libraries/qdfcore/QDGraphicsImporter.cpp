#include <qdfcore/QDGraphicsImporter.h>

void QDGraphicsImporter::importImage (const juce::File& newFile, bool withLayers,
                                      std::function<void (std::unique_ptr<ImageReader>)> newDone)
{
    stop();
    file = newFile;
    loadsLayers = withLayers;
    done = std::move (newDone);
    startThread();
}

void QDGraphicsImporter::run()
{
    auto image = ImageReader::forFile (file);
    const auto result = image == nullptr ? -1
                      : loadsLayers ? image->loadFile (file, [this] (float) { return ! threadShouldExit(); }) : image->loadPreview (file);

    if (! threadShouldExit())
        done (result == 0 ? std::move (image) : nullptr);
}
