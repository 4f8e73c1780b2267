// Renders stills that come with the document they were made from: a copy of that, as it is, or the picture.
#pragma once

#include <korvane3/products/kit/StillRenderer.h>

class DocumentRenderer : public StillRenderer, juce::Thread, juce::Timer
{
public:
    DocumentRenderer() : Thread ("CopyPSD") {}
    ~DocumentRenderer() override;

    void CancelledRendering() override;

protected:
    // The copy ends the item. It gets the document's suffix.
    void copyDocument (const juce::File&, const juce::String& folder, const juce::String& name);

    // The same for one that isn't a file. On a thread of its own; false: it failed.
    using Writer = std::function<bool (const juce::File& target)>;
    void writeDocument (Writer, const juce::String& folder, const juce::String& name, const juce::String& suffix,
                        const juce::String& failure = "Copy Failed");

    // For a writer: false, with this behind what the user is told.
    bool failBecause (const juce::String& reason);

private:
    void run() override;
    void timerCallback() override;             // reports how far it is

    Writer write;
    juce::String failureText;
    std::atomic<double> progress { 0 };
    bool isCopied = false;
};
