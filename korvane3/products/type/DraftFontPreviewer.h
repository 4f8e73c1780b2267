// Shows a draft in the browser. Its package holds no picture, so a sample is rendered in its look, on another thread.
#pragma once

#include <toolkit/toolkit.h>

class KvBatchItemDS;
class LettrifySettings;

class DraftFontPreviewer : public juce::Component, juce::Thread, juce::Timer
{
public:
    DraftFontPreviewer();
    ~DraftFontPreviewer() override;

    static bool canShow (const KvBatchItemDS&);

    bool Load (const KvBatchItemDS& draft);        // false: it can't be used, which the user is told
    void UnLoad();
    const juce::Image& getImage() const            { return shownImage; }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void run() override;
    void timerCallback() override;

    // The thread's while it runs
    std::unique_ptr<LettrifySettings> sample;
    juce::Image renderedImage;
    std::atomic<double> renderProgress { 0 };
    std::atomic<bool> isCancelled { false };

    double progress = 0;
    juce::ProgressBar progressBar { progress };
    juce::Image shownImage;
};
