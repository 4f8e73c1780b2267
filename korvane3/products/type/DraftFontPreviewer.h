// Shows a draft in the browser. Its package holds no picture, so a sample is rendered in its look, on another thread.
#pragma once

#include <korvane3/products/kit/AwaitedPicture.h>

class KvBatchItemDS;
class LettrifySettings;

class DraftFontPreviewer : public AwaitedPicture, juce::Thread, juce::Timer
{
public:
    DraftFontPreviewer();
    ~DraftFontPreviewer() override;

    static bool canShow (const KvBatchItemDS&);

    bool Load (const KvBatchItemDS& draft);        // false: it can't be used, which the user is told
    void UnLoad();

private:
    void run() override;
    void timerCallback() override;

    // The thread's while it runs
    std::unique_ptr<LettrifySettings> sample;
    juce::Image renderedImage;
    std::atomic<double> renderProgress { 0 };
    std::atomic<bool> isCancelled { false };
};
