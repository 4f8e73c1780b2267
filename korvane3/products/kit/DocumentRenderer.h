// Renders stills that come with the document they were made from: a copy of that, as it is, or the picture.
#pragma once

#include <korvane3/products/kit/StillRenderer.h>

class DocumentRenderer : public StillRenderer, juce::Timer
{
public:
    void CancelledRendering() override;

protected:
    // On a thread of its own, which may outlast the item.
    class Writing : public juce::Thread
    {
    public:
        using Writer = std::function<bool (Writing&, const juce::File& target)>;    // false: it failed

        Writing (Writer, const juce::File& target, const juce::String& failure);
        ~Writing() override    { stopThread (-1); }

        // For a writer: false, with this behind what the user is told.
        bool failBecause (const juce::String& reason);
        std::atomic<double> progress { 0 };

        //---- Once it has ended

        bool isDone() const                    { return done; }
        const juce::String& getFailure() const { return failure; }

    private:
        void run() override;

        const Writer write;
        const juce::File target;
        juce::String failure;
        bool done = false;
    };

    // The copy ends the item. It gets the document's suffix.
    void copyDocument (const juce::File&, const juce::String& folder, const juce::String& name);

    // The same for one that isn't a file.
    void writeDocument (Writing::Writer, const juce::String& folder, const juce::String& name, const juce::String& suffix,
                        const juce::String& failure = "Copy Failed");

private:
    void timerCallback() override;             // reports how far it is
};
