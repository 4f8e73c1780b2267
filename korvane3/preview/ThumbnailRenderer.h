// Draws the first frame of a composition into a picture of fixed size: at once, or on a thread of its own. It works on copies, so the
// composition may change or go meanwhile. All but Render(): message thread.
#pragma once

#include <motionstage/scene/Composition.h>

class Source;

class ThumbnailRenderer : juce::Thread, juce::AsyncUpdater
{
public:
    ThumbnailRenderer() : Thread ("Thumbnail Render Thread") {}
    ~ThumbnailRenderer() override;

    int thumbnailWidth = 160, thumbnailHeight = 120;
    juce::Colour backgroundColour;

    void LoadComposition (const Composition*);          // in place of the one before, whose rendering it ends; null: none
    void Unload()                                       { LoadComposition (nullptr); }

    juce::Image Render() const;                         // invalid when it can't be drawn

    void start();                                       // tells `onFinished` when it is done, unless another one is loaded first
    std::function<void (const juce::Image&)> onFinished;

private:
    juce::Image draw() const;
    void run() override;
    void handleAsyncUpdate() override;

    std::shared_ptr<std::atomic<bool>> isUnwanted = std::make_shared<std::atomic<bool>> (false);
    std::unique_ptr<Composition> compositionCopy;
    std::vector<Source*> copiedSources;
    juce::Image thumbnailImage;                         // the thread's while it runs
};
