// Chooses what is shown behind a preview: a button with the present choice, and a menu of little pictures.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>

// The choices that the button starts with.
enum CanvasBgReferenceOptionsType : int
{
    kBgOptionsNone                  = -1,       // the owner adds them; their numbers from 1 on are their types
    kBgOptionsCheckerAndColour      = 0,
    kBgOptionsReference             = 1,
    kBgOptionsTransitionReference   = 2,
    kBgOptionsCustomWithImage       = 3,
    kBgOptionsCustom                = 4
};

enum CurrentCanvasBgType : int
{
    kCanvasBgNone               = 0,            // nothing was chosen yet
    kCanvasBgCheckerBoard       = 1,
    kCanvasBgColour             = 2,
    kCanvasBgImageReference     = 3,
    kCanvasBgWipeReference      = 4,
    kCanvasBgCustomColour       = 5,
    kCanvasBgWhite              = 6
};

// A click is told after its menu was closed, also without a choice.
class KvCanvasBgReferencePopup : public juce::Button
{
public:
    explicit KvCanvasBgReferencePopup (CanvasBgReferenceOptionsType);

    void setCanvasBgReferenceOptions (CanvasBgReferenceOptionsType);        // instead of all choices there are

    // Choices of the owner, after the others. The result is the choice's number.
    int addItem (juce::Image);
    int addItem (juce::Colour);
    int addCustomColour (juce::Colour);                                     // asks for a colour when it is chosen

    void setSelectedIndex (CurrentCanvasBgType);                            // silent
    CurrentCanvasBgType getCurrentType() const              { return currentType; }
    void SetColourForCustomColourBG (juce::Colour);
    juce::Colour getCustomColour() const                    { return customColour; }

    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;

private:
    struct Choice
    {
        CurrentCanvasBgType type;
        ButtonPicture picture;
        bool isCustomColour = false;
    };

    int add (Choice);
    void clicked() override;
    juce::Image customColourPicture (bool asChosen) const;

    std::vector<Choice> choices;
    CurrentCanvasBgType currentType = kCanvasBgNone;
    juce::Colour customColour { 0, 0, 255 };
};
