// The picture of a fill, large, in a window of its own.
#pragma once

#include <widgetry/dialogs/DialogContent.h>

class Fill;

class PatternPreviewComp : public DialogContent
{
public:
    explicit PatternPreviewComp (const Fill&);

    static void runModally (const Fill&);

    void paint (juce::Graphics&) override;

private:
    juce::String caption;
    juce::Image previewImage;
};
