// What all dialogs have below their title bar: the frame of the skin and a row of buttons, each with the answer it gives.
#pragma once

#include <widgetry/buttons/KvImageButton.h>

// How a dialog's buttons stand. Those with long captions are wider.
struct DialogButtons
{
    int width = 66, height = KvImageButton::usualHeight, gap = 10;
    int toEdge = 35;                          // from their top to the lower edge

    // Forms to fill in and agreements have larger ones, with more room.
    static constexpr DialogButtons ofForm (int width, int height)    { return { width, height, 19, height + 16 }; }
};

class DialogContent : public juce::Component
{
public:
    static constexpr int buttonRow = DialogButtons().toEdge;

    // The button ends the modal run of the window with the answer; so does either key.
    KvImageButton& addButton (const juce::String& caption, int answer, const juce::KeyPress& key1 = {}, const juce::KeyPress& key2 = {});

    int getNumButtons() const    { return (int) choices.size(); }

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;

protected:
    explicit DialogContent (const juce::String& title, const DialogButtons& b = {}) : Component (title), buttons (b)
    {
        setOpaque (true);
    }

    const DialogButtons buttons;

private:
    struct Choice
    {
        std::unique_ptr<KvImageButton> button;
        juce::KeyPress keys[2];
    };

    std::vector<Choice> choices;
};
