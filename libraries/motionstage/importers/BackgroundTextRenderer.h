// Renders the text of a source anew on a thread of its own, while its earlier picture is still shown.
#pragma once

#include <rasterdeck/Canvas.h>

class CgTextEditor;

struct TextPicture
{
    Canvas canvas;                                  // without the transparent edges
    juce::Point<int> wholeSize;                     // with them
    float scale = 1, downSamplingFactor = 1;        // at which it was made
};

struct TextToRender
{
    std::shared_ptr<const CgTextEditor> text;
    float scale = 1, downSamplingFactor = 1;
};

class BackgroundTextRenderer
{
public:
    using Finished = std::function<void (std::shared_ptr<const TextPicture>)>;

    explicit BackgroundTextRenderer (Finished f) : finished (std::move (f)) {}
    ~BackgroundTextRenderer()                       { CancelRendering(); }

    // Ends a render in progress; only the last one is finished.
    void ReRender (const TextToRender&);
    void CancelRendering();                         // and waits until the thread has ended

    // On the calling thread. Null without a text, or once `cancel` is set.
    static std::shared_ptr<const TextPicture> Render (const TextToRender&, const std::atomic<bool>& cancel);

    // So that the sides of the rendered canvas are no longer than 6000 pixels and, where that is possible, no shorter than 20.
    static float ConstrainScaleFactor (float scale, int canvasWidth, int canvasHeight);

private:
    void run();

    const Finished finished;
    std::mutex mutex;                               // for the next three
    std::optional<TextToRender> next;
    bool isRunning = false;
    std::thread thread;
    std::atomic<bool> haltRendering { false };
};
