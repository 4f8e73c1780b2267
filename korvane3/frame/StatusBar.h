// The strip at the bottom of the main window: how many items the browser shows, a message, or the preview that is being fetched.
#pragma once

#include <toolkit/toolkit.h>

class KvStatusBarComponent : public juce::Component, juce::Timer
{
public:
    static constexpr int height = 22;

    void setNumItemstoDisplay (int);                       // 0: nothing is shown
    void SetMessage (const juce::String&);                 // instead of the number, as long as there are items
    void SetStatusBarXLocation (int treePanelWidth);

    // A preview is on its way. `ask` is called until it answers that none is left.
    struct Streaming { juce::String fileName; double progress = 0; bool anyLeft = false; };
    void showStatusForMovieStreaming (std::function<Streaming()> ask);

    void paint (juce::Graphics&) override;

private:
    void timerCallback() override;
    juce::String getText() const;

    int itemCount = 0, textX = 280;
    juce::String message;
    std::function<Streaming()> askForStreaming;
    Streaming streaming;
    float turns = 0;                                       // of the icon beside the preview's name
};
