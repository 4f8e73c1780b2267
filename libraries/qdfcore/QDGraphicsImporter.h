// Loads a document with layers on a thread of its own.
#pragma once

#include <qdfcore/ImageReader.h>

class QDGraphicsImporter
{
public:
    QDGraphicsImporter();
    ~QDGraphicsImporter();

    // Ends the loading of an earlier file. `done` is called on the thread, with null when the file is damaged or no document.
    void importImage (const juce::File&, bool withLayers, std::function<void (std::unique_ptr<ImageReader>)> done);

    // `done` isn't called any more. Waits for it, but not for a large layer that is being unpacked.
    void stop();

private:
    struct Loading;
    std::unique_ptr<Loading> loading;
};
