// A combo box whose text can be restricted, or be a number that is also typed, dragged and stepped. A text that is typed selects
// the item of that name.
#pragma once

#include <widgetry/skin/SkinLookAndFeel.h>
#include <widgetry/values/KvDraggableLabel.h>

class KvJuceComboBox : public juce::ComboBox, public ComboBoxWithOwnText, juce::ChangeListener
{
public:
    explicit KvJuceComboBox (const juce::String& name);

    // Both make the text editable.
    void setInputRestriction (int maxTextLength, const juce::String& allowedCharacters);
    void SetValueRange (double minimum, double maximum, double step, int numDecimalPlaces, int dragRatio);

    void SetToSendMessageOnMouseUpOnly (bool);        // of a number; at first every step of a drag is told

    // While a number is edited it is the one in the editor, which stays open when the same is set.
    juce::String getText() const;
    void setText (const juce::String&, juce::NotificationType = juce::sendNotificationAsync);

    void UpArrowPressed()      { number->stepValue (1); }
    void DownArrowPressed()    { number->stepValue (-1); }

    void mouseDrag (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    std::unique_ptr<juce::Label> createTextBox() override;
    void setTextBox (std::function<std::unique_ptr<KvMyLabel>()> maker);
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    std::function<std::unique_ptr<KvMyLabel>()> makeText = [] { return std::make_unique<KvMyLabel> ("", ""); };
    juce::Component::SafePointer<KvDraggableLabel> number;    // the text part, when it is one
    bool silentWhileDragged = false;
};
