// Stands in a player where a picture will be that is still rendered. Message thread.
#pragma once

#include <toolkit/toolkit.h>

class AwaitedPicture : public juce::Component
{
public:
    AwaitedPicture();

    const juce::Image& getImage() const    { return shownImage; }

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    void await();                          // from now on
    void show (const juce::Image&);        // none: there is nothing to wait for

    double progress = 0;

private:
    juce::ProgressBar progressBar { progress };
    juce::Image shownImage;
};
