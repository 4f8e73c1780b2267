// The dialog that stands while a worker runs: bars with texts, a picture, a "Please wait" line and, in practice, Cancel.
#pragma once

#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/FakeWindow.h>

// What a worker reports. It writes from its own thread; the dialog looks every tenth of a second.
class ProgressReport
{
public:
    struct Bar
    {
        double value = 0;                     // 0 to 1; anything else: no measure yet
        juce::String leftText, rightText;     // above it
    };

    struct State
    {
        std::vector<Bar> bars;
        juce::Image leftImage;                // instead of the usual one
        juce::String message;                 // with "Please wait" below it
        juce::String statusText;              // a note below the bars; it has room only when it is there from the start
        bool showMessage = false, showImage = false;
        bool progressInDots = false;          // dots run behind the last bar's right text
    };

    State get() const
    {
        const std::scoped_lock guard (lock);
        return state;
    }

    template <typename Change>
    void change (Change change)
    {
        const std::scoped_lock guard (lock);
        change (state);
    }

    // Nothing happens for a bar that there isn't.
    template <typename Change>
    void changeBar (int index, Change change)
    {
        const std::scoped_lock guard (lock);

        if (juce::isPositiveAndBelow (index, (int) state.bars.size()))
            change (state.bars[(std::size_t) index]);
    }

private:
    mutable std::mutex lock;
    State state;
};

class KvCMDialogContent : public DialogContent, juce::Timer
{
public:
    KvCMDialogContent (const juce::String& title, const ProgressReport&);

    void update();                            // shows what was reported since
    int getHeightNeeded() const;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void timerCallback() override    { update(); }

    struct BarView
    {
        double value = 0;                     // the bar watches it
        juce::ProgressBar bar { value };
    };

    juce::Image getLeftImage() const;
    int getLeftEdge() const;
    juce::Rectangle<int> getPlaceOfBar (int index) const;
    void paintMessage (juce::Graphics&);
    void paintTexts (juce::Graphics&, const ProgressReport::Bar&, juce::Rectangle<int> bar, bool withDots);
    juce::String dots (int most) const        { return juce::String::repeatedString (".", dotCounter % (most + 1)); }

    const ProgressReport& report;
    ProgressReport::State shown;
    std::vector<std::unique_ptr<BarView>> bars;
    int dotCounter = 0;
};

class KvCMDialog : public FakeWindow
{
public:
    KvCMDialog (const juce::String& title, const ProgressReport&);
    KvCMDialogContent& body;

    void closeButtonPressed() override {}     // it stands as long as the worker runs
};
