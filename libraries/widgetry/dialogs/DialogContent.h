// What all dialogs have below their title bar: the frame of the skin and a row of buttons, each with the answer it gives.
#pragma once

#include <widgetry/buttons/KvImageButton.h>

class DialogContent : public juce::Component
{
public:
    static constexpr int buttonRow = 35;      // from the top of the buttons to the lower edge

    // The button ends the modal run of the window with the answer; so does either key.
    KvImageButton& addButton (const juce::String& caption, int answer, const juce::KeyPress& key1 = {}, const juce::KeyPress& key2 = {});

    int getNumButtons() const    { return (int) choices.size(); }

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

protected:
    explicit DialogContent (const juce::String& title) : Component (title)    { setOpaque (true); }

private:
    struct Choice
    {
        std::unique_ptr<KvImageButton> button;
        juce::KeyPress keys[2];
    };

    std::vector<Choice> choices;
};
