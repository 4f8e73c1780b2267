// A small modal window about a layer: its picture on the left, "OK" and "Cancel" below.
#pragma once

#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/dialogs/FakeWindow.h>

class ThumbnailDialog : public FakeWindow
{
public:
    int run();      // 1 for "OK"

protected:
    explicit ThumbnailDialog (const juce::String& title);

    void setThumbnail (const juce::Image& picture)    { thumbnail.setImage (picture); }
    void place (juce::Component&, juce::Rectangle<int>);
    juce::Label& addText (const juce::String&, juce::Rectangle<int>);

    static constexpr int left = 150, lineHeight = 16;

private:
    struct Thumbnail : juce::ImageComponent
    {
        void paint (juce::Graphics&) override;
    };

    Thumbnail thumbnail;
    juce::OwnedArray<juce::Label> texts;
};
