// Loads a document with layers on a thread of its own.
#pragma once

#include <qdfcore/ImageReader.h>

class QDGraphicsImporter : juce::Thread
{
public:
    QDGraphicsImporter() : Thread ("QDGraphicsImporter") {}
    ~QDGraphicsImporter() override    { stop(); }

    // Ends the loading of an earlier file. `done` is called on this thread, with null when the file is damaged or no document.
    void importImage (const juce::File&, bool withLayers, std::function<void (std::unique_ptr<ImageReader>)> done);
    void stop()                       { stopThread (-1); }

    using Thread::isThreadRunning;

private:
    void run() override;

    juce::File file;
    bool loadsLayers = true;
    std::function<void (std::unique_ptr<ImageReader>)> done;
};
