// The frame of every dialog: a title bar by which it is dragged, and one content below it.
#pragma once

#include <toolkit/PlaceWhenShown.h>

namespace Utilities
{
    // A place of this size in the middle of the main window's monitor, as far as that reaches.
    juce::Rectangle<int> getXY (int width, int height);
}

class FakeWindow : public juce::Component
{
public:
    // Of the title bar's buttons only the close button is made.
    FakeWindow (const juce::String& title, bool hasCloseButton);
    ~FakeWindow() override;

    // The one before is deleted.
    template <typename Content>
    Content& setContentComponent (std::unique_ptr<Content> newContent)
    {
        auto& added = *newContent;
        takeContent (std::move (newContent));
        return added;
    }

    juce::Component* getContentComponent() const    { return content.get(); }

    void addMinimiseButton();

    int runModalLoop();    // keys that were meant for what was there before answer nothing

    // Ends the modal run with 0.
    virtual void closeButtonPressed()               { exitModalState (0); }

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;
    void userTriedToCloseWindow() override;
    void visibilityChanged() override;

private:
    void takeContent (std::unique_ptr<juce::Component>);

    std::unique_ptr<juce::Component> content;
    std::unique_ptr<juce::Button> closeButton, minimiseButton;
    juce::ComponentDragger dragger;
    juce::ComponentBoundsConstrainer staysReachable;
    PlaceWhenShown place { *this };
};
