#include <widgetry/buttons/KvJuceComboBox.h>

KvJuceComboBox::KvJuceComboBox (const juce::String& name) : ComboBox (name)
{
    lookAndFeelChanged();        // asks for the text part, which the base class couldn't do yet
}

std::unique_ptr<juce::Label> KvJuceComboBox::createTextBox()
{
    auto text = makeText();
    text->setColour (juce::Label::outlineColourId, juce::Colours::transparentBlack);
    text->addChangeListener (this);
    return text;
}

void KvJuceComboBox::setTextBox (std::function<std::unique_ptr<KvMyLabel>()> maker)
{
    makeText = std::move (maker);
    lookAndFeelChanged();
    setEditableText (true);
}

void KvJuceComboBox::setInputRestriction (int maxTextLength, const juce::String& allowedCharacters)
{
    setTextBox ([=]
    {
        auto text = std::make_unique<KvMyLabel> ("", "");
        text->setInputRestriction (maxTextLength, allowedCharacters);
        return text;
    });
}

void KvJuceComboBox::SetValueRange (double minimum, double maximum, double step, int numDecimalPlaces, int dragRatio)
{
    setTextBox ([=, this]
    {
        auto text = std::make_unique<KvDraggableLabel> ("", minimum);
        text->setMinimum (minimum);
        text->setMaximum (maximum);
        text->setDelta (step);
        text->setNumOfDecimalPlaces (numDecimalPlaces);
        text->SetDragRatio (dragRatio);
        text->sendChangeMessageOnMouseUpOnly (silentWhileDragged);
        return text;
    });
}

void KvJuceComboBox::SetToSendMessageOnMouseUpOnly (bool b)
{
    silentWhileDragged = b;
    lookAndFeelChanged();
}

// A drag of the number doesn't open the menu.
void KvJuceComboBox::mouseDrag (const juce::MouseEvent& e)
{
    if (e.eventComponent == this || ! isTextEditable())
        ComboBox::mouseDrag (e);
}

void KvJuceComboBox::changeListenerCallback (juce::ChangeBroadcaster* source)
{
    setText (getText(), juce::dontSendNotification);

    if (auto* text = dynamic_cast<juce::Label*> (source); text != nullptr && text->onTextChange != nullptr)
        text->onTextChange();
}
