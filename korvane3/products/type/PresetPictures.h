// The pictures by which a saved font or layout is shown.
#pragma once

#include <korvane3/products/type/TextSettings.h>
#include <platform/desktop/Answers.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

// Drawn one after the other, while a window tells how far they are.
class PackagePictureThread : KvThread, juce::Timer
{
public:
    using Drawing = std::function<juce::Image (std::atomic<double>& progress)>;

    PackagePictureThread() : KvThread ("ImageRenderThread") {}
    ~PackagePictureThread() override                     { stopThread (-1); }

    void add (juce::Image& picture, Drawing drawing)     { pictures.emplace_back (&picture, std::move (drawing)); }

    void drawAll()
    {
        window.setThread (this);
        startTimer (100);
        window.runThread();
        stopTimer();
        waitForThreadToExit (-1);
    }

private:
    void run() override
    {
        const desktop::CallLimit limit (desktop::CallLimit::whileUserWaits);

        for (auto& [picture, drawing] : pictures)
        {
            *picture = drawing (progress);
            progress = 0;
            ++numDone;
        }
    }

    void timerCallback() override    { window.setProgress ((numDone + progress) / (double) pictures.size(), 0); }

    std::vector<std::pair<juce::Image*, Drawing>> pictures;
    std::atomic<double> progress { 0 };
    std::atomic<int> numDone { 0 };
    TzThreadWithProgressWindow window { ProgressWindow, false };
};

namespace PresetPictures
{
    // A font is shown by these words, as its volume lays them out (`layouts`, a folder that may be none).
    struct Sample
    {
        const char *file, *words;
        int width, height;
    };
    inline constexpr Sample standard { "Standard.xml", "Aa", 480, 360 }, poster { "Poster.xml", "Quick Fox", 500, 326 };

    PackagePictureThread::Drawing drawingOf (const LettrifySettings&, const juce::File& layouts, Sample, juce::Colour background);
    PackagePictureThread::Drawing drawingWithoutFont (const LettrifySettings&, juce::Colour background);    // the look alone: on a disc
    juce::Image drawLayout (const LettrifySettings&);                                  // as large as the window that saves it shows it
}
