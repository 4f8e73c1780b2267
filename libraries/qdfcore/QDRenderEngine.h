// Lays the layers of a document over each other on a thread of its own, for views that go on meanwhile.
#pragma once

#include <qdfcore/ImageReader.h>

class QDRenderEngine : juce::Thread
{
public:
    QDRenderEngine() : Thread ("QDRenderEngine") {}
    ~QDRenderEngine() override    { stop(); }

    // Ends a pass that still runs and begins a new one. The document must stay as it is until `blendingDone`, which is called on this
    // thread once the picture is the document's flat image. A pass that was ended calls nobody.
    void start (ImageReader&, std::function<void()> blendingDone);
    void stop()                   { stopThread (-1); }

    using Thread::isThreadRunning;

    bool useCheckerboard = true;
    juce::File exportPath;        // if set, each pass leaves a thumbnail there

private:
    void run() override;

    ImageReader* image = nullptr;
    std::function<void()> blendingDone;
};
